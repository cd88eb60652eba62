// Components give game objects their behaviour. Derive a class, override the hooks that it needs, and add it to an
// object in a scene file or with GameObject::AddComponent.
#pragma once

#include <string>
#include <vector>

#include "base/Fields.h"
#include "base/Ref.h"
#include "engine/ComponentType.h"

namespace Pendra::Engine {

class EndOfFrame;
class GameObject;
class NextFrame;
class RealSeconds;
class Routine;
class RoutineHandle;
class Seconds;
class Transform;
class Until;

// Whether a search takes in objects that are switched off.
enum class Inactive : bool { Skip, Include };

// An object owns its components and frees them. Once destroyed, a component still stands until the frame's end, so
// that it may be destroyed by what it calls.
class Component : public Referable {
public:
    Component(const Component&) = delete;
    ~Component() override;

    Engine::GameObject& GameObject() const { return *gameObject; }
    Engine::Transform& Transform() const;
    const std::string& Name() const;  // the object's

    // Switched off, a component gets no hooks of the frame; its routines go on.
    bool Enabled() const { return enabled; }
    void SetEnabled(bool enabled);
    // Enabled, on an object that is switched on with all its parents.
    bool IsActiveAndEnabled() const;

    // As the functions of the object.
    template <class T>
    T* GetComponent() const;
    template <class T>
    std::vector<T*> GetComponents() const;
    template <class T>
    T* GetComponentInChildren(Inactive inactive = Inactive::Skip) const;
    template <class T>
    std::vector<T*> GetComponentsInChildren(Inactive inactive = Inactive::Skip) const;
    template <class T>
    T* GetComponentInParent(Inactive inactive = Inactive::Skip) const;

    // Runs the routine to its first wait. It ends with this component, and when the object is switched off.
    RoutineHandle StartRoutine(Routine routine);
    void StopRoutine(const RoutineHandle& routine);
    void StopAllRoutines();

    const ComponentType& Type() const { return *type; }

    // What scene files set and copies keep; a derived class lists its own with FieldsOf<Component>(...).
    static constexpr auto Fields() { return FieldsOf(Field{"enabled", &Component::enabled}); }

protected:
    Component();
    Component(Engine::GameObject& object, const ComponentType& type) : gameObject(&object), type(&type) {}

    // The hooks. An exception that leaves one is logged, and the frame goes on.
    virtual void Awake() {}        // once, when the object is first active, before the call that made it so returns
    virtual void OnEnable() {}     // after all components that woke together are awake
    virtual void Start() {}        // once, before the first hook of a frame
    virtual void FixedUpdate() {}  // in each fixed step
    virtual void Update() {}       // in each frame
    virtual void LateUpdate() {}   // in each frame after animation
    virtual void OnDisable() {}
    virtual void OnDestroy() {}  // only if it was ever awake
    virtual void OnApplicationPause(bool /*paused*/) {}
    virtual void OnApplicationQuit() {}

    // The waits of routines (Routine.h), so that a component can name them as they are.
    using EndOfFrame = Engine::EndOfFrame;
    using NextFrame = Engine::NextFrame;
    using RealSeconds = Engine::RealSeconds;
    using Seconds = Engine::Seconds;
    using Until = Engine::Until;

private:
    friend class GameObject;
    friend class HookList;
    friend class Lifecycle;
    friend class Routines;
    friend struct Hooks;

    // What the constructor finds out about itself, so that derived classes need none.
    struct Birth {
        static inline Engine::GameObject* object = nullptr;
        static inline const ComponentType* type = nullptr;
    };

    Engine::GameObject* gameObject;
    const ComponentType* type;
    std::uint32_t places[3] = {};  // in the lists of those that are called in each frame
    bool enabled = true;
    bool awake = false;
    bool live = false;  // between OnEnable and OnDisable
    bool started = false;
    bool destroyed = false;
    bool hasRoutines = false;
};

template <class T>
consteval Hooks Hooks::Of() {
    // An inherited hook has the type of a member of Component. One that the class or a base overrides has not, or is
    // private there, which counts as no match too.
#define IS_OVERRIDDEN(hook) (!requires { requires std::is_same_v<decltype(&T::hook), void (Component::*)()>; })
    return {.awake = IS_OVERRIDDEN(Awake),
            .onEnable = IS_OVERRIDDEN(OnEnable),
            .start = IS_OVERRIDDEN(Start),
            .fixedUpdate = IS_OVERRIDDEN(FixedUpdate),
            .update = IS_OVERRIDDEN(Update),
            .lateUpdate = IS_OVERRIDDEN(LateUpdate),
            .onDisable = IS_OVERRIDDEN(OnDisable),
            .onDestroy = IS_OVERRIDDEN(OnDestroy)};
#undef IS_OVERRIDDEN
}

// Searches over objects, in hierarchy order; GameObject and Component offer them by type.
namespace Search {

enum class Where : unsigned char { Self, Children, Parents };  // children and parents include the object itself

void* First(const GameObject& from, Where where, Inactive inactive, const ComponentCast& cast);
void All(const GameObject& from, Where where, Inactive inactive, const ComponentCast& cast, void* found,
         void (*add)(void* found, void* component));

void AllInScenes(Inactive inactive, const ComponentCast& cast, void* found, void (*add)(void* found, void* component));

template <class T>
T* First(const GameObject& from, Where where, Inactive inactive) {
    return static_cast<T*>(First(from, where, inactive, ComponentCast::To<T>));
}

template <class T>
void AddTo(void* found, void* component) {
    static_cast<std::vector<T*>*>(found)->push_back(static_cast<T*>(component));
}

template <class T>
std::vector<T*> All(const GameObject& from, Where where, Inactive inactive) {
    std::vector<T*> found;
    All(from, where, inactive, ComponentCast::To<T>, &found, AddTo<T>);
    return found;
}

}  // namespace Search

// All components of a kind in the loaded scenes, in hierarchy order.
template <class T>
std::vector<T*> FindObjectsOfType(Inactive inactive = Inactive::Skip) {
    std::vector<T*> found;
    Search::AllInScenes(inactive, ComponentCast::To<T>, &found, Search::AddTo<T>);
    return found;
}
// The first of them, or null.
template <class T>
T* FindObjectOfType(Inactive inactive = Inactive::Skip) {
    const std::vector<T*> found = FindObjectsOfType<T>(inactive);
    return found.empty() ? nullptr : found.front();
}

template <class T>
T* Component::GetComponent() const {
    return Search::First<T>(*gameObject, Search::Where::Self, Inactive::Include);
}
template <class T>
std::vector<T*> Component::GetComponents() const {
    return Search::All<T>(*gameObject, Search::Where::Self, Inactive::Include);
}
template <class T>
T* Component::GetComponentInChildren(Inactive inactive) const {
    return Search::First<T>(*gameObject, Search::Where::Children, inactive);
}
template <class T>
std::vector<T*> Component::GetComponentsInChildren(Inactive inactive) const {
    return Search::All<T>(*gameObject, Search::Where::Children, inactive);
}
template <class T>
T* Component::GetComponentInParent(Inactive inactive) const {
    return Search::First<T>(*gameObject, Search::Where::Parents, inactive);
}

}  // namespace Pendra::Engine
