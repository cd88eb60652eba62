// References to scene objects in the fields of components: how files name them, and how copies follow them.
#pragma once

#include <type_traits>

#include "base/JsonRecords.h"
#include "base/Text.h"
#include "engine/GameObject.h"

namespace Pendra::Engine {

class DataAsset;

// What a Ref in a component may point to in a scene: an object, a component or an interface of one.
template <class T>
concept InScene = std::is_polymorphic_v<T> && !std::is_base_of_v<DataAsset, T>;

// The scene or template that the names in a file refer to.
class ReferenceReader : public JsonContext {
public:
    virtual GameObject& Find(const JsonValue& name) = 0;
};

// The object that a field names: {"template": "Name"}, or one in the same file. The read fails if there is none.
GameObject& ReferencedObject(const JsonValue& json);

// From the objects that are being copied to their copies.
class CopiedObjects {
public:
    // The copy is asleep, with the original's local place.
    static GameObject& Copy(const GameObject& original, Transform* parent, Scene& scene);

    // The copy of an object, or the object itself if it is not among those that are copied.
    static GameObject* Of(GameObject* original) { return original->copy ? original->copy : original; }
    static Component* Of(Component* original);

private:
    struct Steps;

public:
    template <class T>
    static void Follow(Ref<T>& reference) {
        if constexpr (!InScene<std::remove_const_t<T>>) {
            return;
        } else if constexpr (std::is_same_v<std::remove_const_t<T>, GameObject>) {
            if (reference) {
                reference = Of(const_cast<GameObject*>(reference.Get()));
            }
        } else {
            auto* part = const_cast<std::remove_const_t<T>*>(reference.Get());
            if (auto* original = dynamic_cast<Component*>(part)) {
                Component* copy = Of(original);
                reference = static_cast<T*>(ComponentCast::To<std::remove_const_t<T>>(*copy, copy->Type().index));
            }
        }
    }

    // The references in any value that a field may hold.
    template <class T>
    static void FollowAll(T& value) {
        if constexpr (HasFields<T>) {
            ForEachField<T>([&](const auto& field) { FollowAll(value.*field.member); });
        } else if constexpr (Optional<T> || OwningPointer<T>) {
            if (value) {
                FollowAll(*value);
            }
        } else if constexpr (MapLike<T>) {
            for (auto& [key, element] : value) {
                FollowAll(element);
            }
        } else if constexpr (ListLike<T> || FixedList<T>) {
            if constexpr (!std::is_arithmetic_v<typename T::value_type>) {
                for (auto& element : value) {
                    FollowAll(element);
                }
            }
        }
    }
    template <class T>
    static void FollowAll(Ref<T>& reference) {
        Follow(reference);
    }
};

}  // namespace Pendra::Engine

namespace Pendra {

template <class T>
    requires Engine::InScene<T>
struct JsonForm<Ref<T>> {
    static void Read(const JsonValue& json, Ref<T>& reference) {
        if (json.IsNull()) {
            reference = nullptr;
            return;
        }
        Engine::GameObject& object = Engine::ReferencedObject(json);
        if constexpr (std::is_same_v<T, Engine::GameObject>) {
            reference = &object;
        } else {
            reference = object.GetComponent<T>();
            if (!reference) {
                json.Fail(Quoted(object.Path()) + " has no " + std::string(Engine::ClassName<T>()));
            }
        }
    }
};

}  // namespace Pendra
