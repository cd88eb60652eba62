// Game objects: what a scene is made of.
#pragma once

#include <algorithm>
#include <concepts>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/Component.h"
#include "engine/Layer.h"
#include "engine/Transform.h"

namespace Pendra::Engine {

class Scene;

// A named place in the world that carries components and other objects. Its scene owns it, or its parent object.
class GameObject final : public Referable {
public:
    // A new object under the parent, or without one at the root of the active scene.
    static GameObject& Create(std::string name, Engine::Transform* parent = nullptr);
    GameObject(const GameObject&) = delete;
    ~GameObject() override;

    const std::string& Name() const { return name; }
    void SetName(std::string newName) { name = std::move(newName); }
    // The names from the scene's root down, for messages.
    std::string Path() const;
    Engine::Transform& Transform() const { return transform; }
    Engine::Scene& Scene() const { return *scene; }
    Engine::Layer Layer() const { return layer; }
    void SetLayer(Engine::Layer newLayer) { layer = newLayer; }

    // Switched off, an object takes its children with it: none of them is seen, called or found.
    void SetActive(bool active);
    bool ActiveSelf() const { return activeSelf; }
    bool ActiveInHierarchy() const { return activeInHierarchy; }

    // On an active object, the component is awake and enabled when this returns.
    template <class T>
    T& AddComponent() {
        static_assert(!std::is_abstract_v<T>);
        return static_cast<T&>(AddComponent(TypeOf<T>()));
    }
    Component& AddComponent(const ComponentType& type);

    // The first component that is a T, which may be a base class or an interface; null if there is none.
    template <class T>
    T* GetComponent() const {
        return Search::First<T>(*this, Search::Where::Self, Inactive::Include);
    }
    template <class T>
    std::vector<T*> GetComponents() const {
        return Search::All<T>(*this, Search::Where::Self, Inactive::Include);
    }
    // On this object and below it, parents before their children.
    template <class T>
    T* GetComponentInChildren(Inactive inactive = Inactive::Skip) const {
        return Search::First<T>(*this, Search::Where::Children, inactive);
    }
    template <class T>
    std::vector<T*> GetComponentsInChildren(Inactive inactive = Inactive::Skip) const {
        return Search::All<T>(*this, Search::Where::Children, inactive);
    }
    // On this object and above it, the nearest first.
    template <class T>
    T* GetComponentInParent(Inactive inactive = Inactive::Skip) const {
        return Search::First<T>(*this, Search::Where::Parents, inactive);
    }
    template <class T>
    std::vector<T*> GetComponentsInParent(Inactive inactive = Inactive::Skip) const {
        return Search::All<T>(*this, Search::Where::Parents, inactive);
    }

    // In the order in which they were added, the transform first.
    const std::vector<Component*>& Components() const { return components; }

private:
    friend class CopiedObjects;
    friend class Lifecycle;
    friend class Scene;
    friend class SceneFile;
    friend class Engine::Transform;

    GameObject(std::string name, Engine::Scene& scene);

    // As Create and AddComponent, but nothing wakes before Lifecycle is told to look at the object.
    static GameObject& CreateAsleep(std::string name, Engine::Transform* parent, Engine::Scene& scene);
    Component& AddAsleep(const ComponentType& type);

    std::string name;
    Engine::Scene* scene;
    std::vector<Component*> components;
    mutable GameObject* copy = nullptr;  // while it is being copied
    Engine::Layer layer = Engine::Layer::Default;
    bool activeSelf = true;
    bool activeInHierarchy = false;
    bool destroyed = false;
    mutable Engine::Transform transform;
};

// Ends the hooks of the object and everything below it and makes every Ref to them null, at once. Their memory is
// freed at the frame's end, so that an object may destroy itself. A null reference is no error.
void Destroy(GameObject& object);
void Destroy(Component& component);
void Destroy(GameObject& object, float seconds);  // of game time from now

template <class T>
void Destroy(const Ref<T>& object) {
    if (object) {
        Destroy(*object);
    }
}

// A copy of the object with everything below it; references inside it point into the copy. The original may be a
// template or a living object. Under its new parent the copy keeps the original's local place. What its components
// keep are their Fields, so their classes must be registered (ComponentRegistry.h).
GameObject& Instantiate(const GameObject& original, Transform* parent = nullptr);
GameObject& Instantiate(const GameObject& original, float3 position, quaternion rotation, Transform* parent = nullptr);

// The same component on a copy of the original's object.
template <std::derived_from<Component> T, class... Place>
T& Instantiate(const T& original, const Place&... place) {
    const std::vector<T*> all = original.GameObject().template GetComponents<T>();
    const auto index = std::find(all.begin(), all.end(), &original) - all.begin();
    return *Instantiate(original.GameObject(), place...).template GetComponents<T>()[index];
}

// The object in the file content/templates/.../name.json. It never wakes; instantiate it.
GameObject& FindTemplate(std::string_view name);

}  // namespace Pendra::Engine
