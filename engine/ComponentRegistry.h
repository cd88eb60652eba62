// The components that scene files may name and Instantiate may copy. Each folder has one function that registers its
// own, and the application calls them all:
//
//     void RegisterPresentationComponents() { ComponentRegistry::Register<HoleFlag, Golfer>(); }
//
// Included only by the source files with these functions: it reads and copies the fields of each class.
#pragma once

#include <string_view>
#include <vector>

#include "engine/DataAssetFiles.h"
#include "engine/ObjectReferences.h"

namespace Pendra::Engine {

struct RegisteredComponent {
    const ComponentType* type = nullptr;
    // All fields of an object, or the one that is named; false if there is no such field.
    void (*read)(const JsonValue& json, Component& component) = nullptr;
    bool (*readField)(const JsonValue& json, Component& component, std::string_view field) = nullptr;
    // References inside the copied objects are made to point to the copies.
    void (*copy)(const Component& from, Component& to) = nullptr;
};

class ComponentRegistry {
public:
    // Twice is no error, but two classes of one name are.
    template <class... Components>
    static void Register() {
        (Add({&TypeOf<Components>(), &ReadAll<Components>, &ReadOne<Components>, &Copy<Components>}), ...);
    }

    // Null if there is none.
    static const RegisteredComponent* Find(std::string_view name);
    static const RegisteredComponent* Find(const ComponentType& type);
    static std::vector<std::string_view> Names();

private:
    static void Add(const RegisteredComponent& component);

    template <class T>
    static void ReadAll(const JsonValue& json, Component& component) {
        ReadFields(json, static_cast<T&>(component));
    }

    template <class T>
    static bool ReadOne(const JsonValue& json, Component& component, std::string_view name) {
        bool found = false;
        ForEachField<T>([&](const auto& field) {
            if (field.name == name) {
                found = true;
                auto& value = static_cast<T&>(component).*field.member;
                ReadJson(json, value);
                RefuseNumbersOutside(json, value, field.rules);
            }
        });
        return found;
    }

    template <class T>
    static void Copy(const Component& from, Component& to) {
        const T& original = static_cast<const T&>(from);
        T& copy = static_cast<T&>(to);
        ForEachField<T>([&](const auto& field) {
            copy.*field.member = original.*field.member;
            CopiedObjects::FollowAll(copy.*field.member);
        });
    }
};

}  // namespace Pendra::Engine
