// For tests: shared systems and their settings, as a scene file would hold them.
#pragma once

#include <gtest/gtest.h>

#include <concepts>

#include "core/singletons/SingletonMonoBehaviour.h"
#include "engine/TestScene.h"

namespace Pendra::Utilities {

// Sets what a file would set.
template <HasFields T, class Value>
void SetField(T& object, std::string_view name, Value value) {
    bool found = false;
    ForEachField<T>([&](const auto& field) {
        if constexpr (std::is_assignable_v<decltype(object.*field.member), Value>) {
            if (field.name == name) {
                object.*field.member = value;
                found = true;
            }
        }
    });
    EXPECT_TRUE(found) << "No field of this type is called " << name;
}

// A new component, which wakes when `prepare` has set its fields.
template <class T, std::invocable<T&> Prepare>
T& AddPrepared(Engine::TestScene& scene, Prepare prepare) {
    Engine::GameObject& object = scene.AddObject(std::string(Engine::TypeOf<T>().name));
    object.SetActive(false);
    T& component = object.AddComponent<T>();
    prepare(component);
    object.SetActive(true);
    return component;
}

// The same for a shared system, which becomes the instance.
template <std::derived_from<Engine::Component> T, std::invocable<T&> Prepare>
T& AddSystem(Engine::TestScene& scene, Prepare prepare) {
    return AddPrepared<T>(scene, [&](T& system) {
        SetField(system, "automaticallyAssignAsInstance", true);
        prepare(system);
    });
}
template <std::derived_from<Engine::Component> T>
T& AddSystem(Engine::TestScene& scene) {
    return AddSystem<T>(scene, [](T&) {});
}

}  // namespace Pendra::Utilities
