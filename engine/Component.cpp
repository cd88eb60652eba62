/*
 * Ties a component to its object at birth, passes enabling and routines on to Lifecycle and
 * Routines, and searches the hierarchy for components. The searches share one walk: Everywhere
 * picks the direction, OnObject tests a single object, and a visitor decides by its result whether
 * to stop. Types are erased to a cast and void pointers here; the templates in the header put them
 * back.
 */
#include "engine/Component.h"

#include <stdexcept>

#include "engine/GameObject.h"
#include "engine/Lifecycle.h"
#include "engine/Routines.h"
#include "engine/Scene.h"
#include "engine/SceneManager.h"

namespace Pendra::Engine {

// Object and type come from the static Birth fields, which have to be filled before construction,
// so derived classes need no constructor arguments.
Component::Component() : gameObject(Birth::object), type(Birth::type) {
    if (!gameObject) {
        throw std::logic_error("A component is made with GameObject::AddComponent");
    }
    // Cleared at once, so that a component made later in some other way throws instead of
    // attaching itself to this object.
    Birth::object = nullptr;
}

Component::~Component() = default;

Transform& Component::Transform() const {
    return gameObject->Transform();
}

const std::string& Component::Name() const {
    return gameObject->Name();
}

void Component::SetEnabled(bool newEnabled) {
    enabled = newEnabled;
    // Must follow the assignment, since the component is handed over without the new value.
    Lifecycle::UpdateEnabled(*this);
}

bool Component::IsActiveAndEnabled() const {
    return enabled && !destroyed && gameObject->ActiveInHierarchy();
}

RoutineHandle Component::StartRoutine(Routine routine) {
    return Routines::Start(*this, std::move(routine));
}

void Component::StopRoutine(const RoutineHandle& routine) {
    routine.Stop();
}

void Component::StopAllRoutines() {
    Routines::StopAll(*this);
}

namespace Search {
namespace {

// Calls visit with each component that the cast accepts, until it returns true.
template <class Visit>
bool OnObject(const GameObject& object, const ComponentCast& cast, Visit visit) {
    // The transform is tested on its own, ahead of the component list, so a search that accepts
    // both finds it first.
    if (void* found = cast(object.Transform(), object.Transform().Type().index)) {
        if (visit(found)) {
            return true;
        }
    }
    for (Component* component : object.Components()) {
        if (void* found = cast(*component, component->Type().index)) {
            if (visit(found)) {
                return true;
            }
        }
    }
    return false;
}

template <class Visit>
bool Below(const GameObject& object, Inactive inactive, const ComponentCast& cast, Visit visit) {
    // Ends the whole branch: nothing below a switched-off object can be active in the hierarchy.
    if (inactive == Inactive::Skip && !object.ActiveInHierarchy()) {
        return false;
    }
    if (OnObject(object, cast, visit)) {
        return true;
    }
    // Depth first, with an object before its children and the children by index; this gives the
    // hierarchy order that callers are promised.
    for (int i = 0; i < object.Transform().ChildCount(); ++i) {
        if (Below(object.Transform().Child(i).GameObject(), inactive, cast, visit)) {
            return true;
        }
    }
    return false;
}

template <class Visit>
bool Everywhere(const GameObject& from, Where where, Inactive inactive, const ComponentCast& cast, Visit visit) {
    switch (where) {
        case Where::Self:
            // The inactive setting is not looked at here: an object always finds its own
            // components.
            return OnObject(from, cast, visit);
        case Where::Children:
            return Below(from, inactive, cast, visit);
        case Where::Parents:
            for (const Transform* place = &from.Transform(); place; place = place->Parent()) {
                const GameObject& object = place->GameObject();
                // A switched-off object is passed over but the climb goes on, because its parents
                // may still be active.
                if ((inactive == Inactive::Include || object.ActiveInHierarchy()) && OnObject(object, cast, visit)) {
                    return true;
                }
            }
            return false;
    }
    return false;
}

}  // namespace

// The visitor returns true at the first match, which ends the walk at every level. Null means that
// nothing matched.
void* First(const GameObject& from, Where where, Inactive inactive, const ComponentCast& cast) {
    void* first = nullptr;
    Everywhere(from, where, inactive, cast, [&](void* component) {
        first = component;
        return true;
    });
    return first;
}

// The visitor returns false each time, so the walk covers everything. The caller's add function
// knows the real type behind found.
void All(const GameObject& from, Where where, Inactive inactive, const ComponentCast& cast, void* found,
         void (*add)(void* found, void* component)) {
    Everywhere(from, where, inactive, cast, [&](void* component) {
        add(found, component);
        return false;
    });
}

void AllInScenes(Inactive inactive, const ComponentCast& cast, void* found, void (*add)(void* found, void* component)) {
    for (const Scene* scene : SceneManager::LoadedScenes()) {
        for (const GameObject* root : scene->RootObjects()) {
            // Starting from each root with Children covers a whole scene, roots included, and
            // leaves out inactive branches if asked to.
            All(*root, Where::Children, inactive, cast, found, add);
        }
    }
}

}  // namespace Search
}  // namespace Pendra::Engine
