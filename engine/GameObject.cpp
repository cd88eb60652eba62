/*
 * Builds and links game objects and leaves their waking and ending to Lifecycle. CreateAsleep
 * enters an object among its parent's children or its scene's roots and AddAsleep gives it
 * components, neither calling a hook. Create and AddComponent add the waking step; code that needs
 * a complete tree first uses the asleep forms and wakes it afterwards.
 */
#include "engine/GameObject.h"

#include <stdexcept>

#include "engine/Lifecycle.h"
#include "engine/Scene.h"
#include "engine/SceneManager.h"

namespace Pendra::Engine {

GameObject::GameObject(std::string name, Engine::Scene& scene)
    : name(std::move(name)), scene(&scene), transform(*this) {}

GameObject::~GameObject() {
    // The list holds what type.create made, so it is deleted here; the transform is a member and
    // goes with the object.
    for (Component* component : components) {
        delete component;
    }
    for (Engine::Transform* child : transform.children) {
        delete &child->GameObject();
    }
}

GameObject& GameObject::Create(std::string name, Engine::Transform* parent) {
    GameObject& object =
        CreateAsleep(std::move(name), parent, parent ? parent->GameObject().Scene() : SceneManager::ActiveScene());
    // A new object starts inactive, so this switches it on if its parent is active or it is a root
    // of a live scene.
    Lifecycle::UpdateActivity(object);
    return object;
}

GameObject& GameObject::CreateAsleep(std::string name, Engine::Transform* parent, Engine::Scene& scene) {
    GameObject& object = *new GameObject(std::move(name), scene);
    object.transform.parent = parent;
    auto& siblings = parent ? parent->children : scene.roots;
    // The index is taken before the push, so it equals the transform's place in the list.
    object.transform.siblingIndex = static_cast<int>(siblings.size());
    siblings.push_back(&object.transform);
    return object;
}

std::string GameObject::Path() const {
    const Engine::Transform* parent = transform.Parent();
    return parent ? parent->GameObject().Path() + "/" + name : name;
}

void GameObject::SetActive(bool active) {
    activeSelf = active;
    Lifecycle::UpdateActivity(*this);
}

Component& GameObject::AddComponent(const ComponentType& type) {
    Component& component = AddAsleep(type);
    Lifecycle::Wake(component);
    return component;
}

Component& GameObject::AddAsleep(const ComponentType& type) {
    if (!type.create) {
        throw std::invalid_argument("No component can be made of the class " + std::string(type.name));
    }
    // Birth hands the object and the type to the code that create runs, so both must be set before
    // the call.
    Component::Birth::object = this;
    Component::Birth::type = &type;
    Component* component = type.create();
    components.push_back(component);
    return *component;
}

void Destroy(GameObject& object) {
    Lifecycle::Destroy(object);
}
void Destroy(Component& component) {
    Lifecycle::Destroy(component);
}
void Destroy(GameObject& object, float seconds) {
    Lifecycle::DestroyLater(object, seconds);
}

}  // namespace Pendra::Engine
