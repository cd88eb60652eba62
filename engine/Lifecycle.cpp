/*
 * Drives components through their hooks, from Awake to OnDestroy. A change of activity is first
 * marked through the whole tree and then applied, so hooks meet consistent flags. UpdateEnabled
 * derives whether a component is live and enters it in the hook lists or takes it out; the frame
 * functions run pending starts and then their list. Destruction calls the last hooks and ends
 * references at once, but parks the memory until FreeDestroyed, so pointers held by running loops
 * stay valid until then.
 */
#include "engine/Lifecycle.h"

#include <algorithm>
#include <stdexcept>
#include <vector>

#include "base/Text.h"
#include "engine/Clock.h"
#include "engine/HookList.h"
#include "engine/Log.h"
#include "engine/Routines.h"
#include "engine/Scene.h"
#include "engine/SceneManager.h"

namespace Pendra::Engine {
namespace {

// The numbers pick the slot in which a component remembers its place, so no two lists may share
// one.
HookList fixedUpdates{0}, updates{1}, lateUpdates{2};
// May hold a component twice, or one that is no longer live; RunStarts sorts that out.
std::vector<Component*> toStart;

struct DelayedDestruction {
    // Becomes null if the object is destroyed earlier by other means, and the entry then lapses.
    Ref<GameObject> object;
    double time;
};
std::vector<DelayedDestruction> toDestroyLater;

// Destroyed objects and components wait here for the frame's end.
std::vector<std::unique_ptr<GameObject>> endedObjects;
std::vector<std::unique_ptr<Component>> endedComponents;
std::vector<std::unique_ptr<Scene>> endedScenes;

void SortByExecutionOrder(std::vector<Component*>& components) {
    const auto order = [](const Component* component) { return component->Type().executionOrder; };
    if (!std::ranges::is_sorted(components, {}, order)) {
        // Must be stable: components of equal order keep their hierarchy order. Orders 0, -5, 0
        // become -5 and then the two zeros as they stood.
        std::stable_sort(components.begin(), components.end(),
                         [&](const Component* a, const Component* b) { return order(a) < order(b); });
    }
}

}  // namespace

// Catches whatever a hook throws and logs it, so that one failing component doesn't keep the
// others from their turn.
template <class Hook>
void Lifecycle::Call(Component& component, const char* name, Hook hook) {
    try {
        hook(component);
    } catch (...) {
        LogException(component, name, std::current_exception());
    }
}

// The components of the objects whose activity changed, in hierarchy order.
struct Lifecycle::Change {
    std::vector<Component*> components;
};

// Looks at the parent's flag alone, which already sums up everything above it.
bool Lifecycle::ShouldBeActive(const GameObject& object) {
    const Transform* parent = object.transform.parent;
    return object.activeSelf && !object.destroyed && object.scene->live &&
           (!parent || parent->GameObject().activeInHierarchy);
}

// Calls no hooks, so the tree can't change under the recursion. It enters only children whose
// state changes; below an unchanged child nothing changes either.
void Lifecycle::MarkActivity(GameObject& object, bool active, Change& change) {
    object.activeInHierarchy = active;
    change.components.insert(change.components.end(), object.components.begin(), object.components.end());
    for (Transform* child : object.transform.children) {
        GameObject& childObject = child->GameObject();
        // A child that is just being destroyed must not come back to life with its parent.
        const bool childActive = active && childObject.activeSelf && !childObject.destroyed;
        if (childObject.activeInHierarchy != childActive) {
            MarkActivity(childObject, childActive, change);
        }
    }
}

// Any hook may switch, move or destroy any of the objects, so each component's state is looked at when its turn comes.
void Lifecycle::Apply(Change& change) {
    SortByExecutionOrder(change.components);
    // Two passes, so that all Awake hooks of the change have run before the first OnEnable.
    for (Component* component : change.components) {
        CallAwake(*component);
    }
    for (Component* component : change.components) {
        UpdateEnabled(*component);
        if (!component->gameObject->activeInHierarchy) {
            // Routines end with the object's activity; disabling just the component doesn't stop
            // them here.
            Routines::StopAll(*component);
        }
    }
}

void Lifecycle::CallAwake(Component& component) {
    if (!component.awake && !component.destroyed && component.gameObject->activeInHierarchy) {
        // Set before the hook, so that a hook which switches its own object off and on doesn't get
        // a second Awake.
        component.awake = true;
        if (component.type->hooks.awake) {
            Call(component, "Awake", [](Component& c) { c.Awake(); });
        }
    }
}

void Lifecycle::Wake(Component& component) {
    CallAwake(component);
    UpdateEnabled(component);
}

// Compares what should be with what is, so calling it without need is harmless. An object switched
// on below an inactive parent stays as it is.
void Lifecycle::UpdateActivity(GameObject& object) {
    const bool active = ShouldBeActive(object);
    if (active != object.activeInHierarchy) {
        Change change;
        MarkActivity(object, active, change);
        Apply(change);
    }
}

void Lifecycle::UpdateActivity(Scene& scene) {
    // One change for all roots, so that objects of different roots also wake together before any
    // is enabled.
    Change change;
    for (Transform* root : scene.roots) {
        GameObject& object = root->GameObject();
        const bool active = ShouldBeActive(object);
        if (active != object.activeInHierarchy) {
            MarkActivity(object, active, change);
        }
    }
    Apply(change);
}

void Lifecycle::UpdateEnabled(Component& component) {
    const bool live =
        component.awake && component.enabled && !component.destroyed && component.gameObject->activeInHierarchy;
    if (live == component.live) {
        return;
    }
    // Set before the hooks, which may disable or destroy the component and so come back here; the
    // inner call then sees the true state.
    component.live = live;
    const Hooks& hooks = component.type->hooks;
    if (live) {
        // Entering before OnEnable lets a hook that disables its own component find it in the
        // lists to be taken out.
        EnterFrame(component);
        if (hooks.onEnable) {
            Call(component, "OnEnable", [](Component& c) { c.OnEnable(); });
        }
    } else {
        LeaveFrame(component);
        if (hooks.onDisable) {
            Call(component, "OnDisable", [](Component& c) { c.OnDisable(); });
        }
    }
}

void Lifecycle::EnterFrame(Component& component) {
    const Hooks& hooks = component.type->hooks;
    // A component that was disabled before its start is queued again when it is enabled, as it
    // still hasn't started.
    if (hooks.start && !component.started) {
        toStart.push_back(&component);
    }
    if (hooks.fixedUpdate) {
        fixedUpdates.Add(component);
    }
    if (hooks.update) {
        updates.Add(component);
    }
    if (hooks.lateUpdate) {
        lateUpdates.Add(component);
    }
}

// A pending start is left in toStart, where RunStarts passes over components that aren't live.
void Lifecycle::LeaveFrame(Component& component) {
    const Hooks& hooks = component.type->hooks;
    if (hooks.fixedUpdate) {
        fixedUpdates.Remove(component);
    }
    if (hooks.update) {
        updates.Remove(component);
    }
    if (hooks.lateUpdate) {
        lateUpdates.Remove(component);
    }
}

void Lifecycle::RunStarts() {
    while (!toStart.empty()) {  // a start may bring further objects to life
        // The queue is emptied first, because the hooks may add to it while this batch runs. What
        // they add gets its turn in the next round.
        auto starting = std::exchange(toStart, {});
        SortByExecutionOrder(starting);
        for (Component* component : starting) {
            // Checked at its turn, since an earlier start may have disabled it, and a component
            // queued twice must start once.
            if (component->live && !component->started) {
                component->started = true;
                Call(*component, "Start", [](Component& c) { c.Start(); });
            }
        }
    }
}

void Lifecycle::FixedUpdate() {
    // Starts run before each kind of update, so a component made in Update has started before the
    // next LateUpdate.
    RunStarts();
    fixedUpdates.ForEach(
        [](Component& component) { Call(component, "FixedUpdate", [](Component& c) { c.FixedUpdate(); }); });
}

void Lifecycle::Update() {
    RunStarts();
    updates.ForEach([](Component& component) { Call(component, "Update", [](Component& c) { c.Update(); }); });
}

void Lifecycle::LateUpdate() {
    RunStarts();
    lateUpdates.ForEach(
        [](Component& component) { Call(component, "LateUpdate", [](Component& c) { c.LateUpdate(); }); });
}

void Lifecycle::ApplicationPause(bool paused) {
    for (Component* component : FindObjectsOfType<Component>()) {
        // The list was made beforehand, and a hook called earlier in the loop may have disabled or
        // destroyed this component.
        if (component->live) {
            Call(*component, "OnApplicationPause", [&](Component& c) { c.OnApplicationPause(paused); });
        }
    }
}

void Lifecycle::ApplicationQuit() {
    for (Component* component : FindObjectsOfType<Component>()) {
        if (component->live) {
            Call(*component, "OnApplicationQuit", [](Component& c) { c.OnApplicationQuit(); });
        }
    }
}

void Lifecycle::SetScene(GameObject& object, Scene& scene) {
    object.scene = &scene;
    for (Transform* child : object.transform.children) {
        SetScene(child->GameObject(), scene);
    }
}

void Lifecycle::MoveToScene(GameObject& object, Scene& scene) {
    if (object.destroyed) {
        throw std::logic_error(Quoted(object.Path()) + " can't be moved: it is destroyed");
    }
    object.transform.SetParent(nullptr);  // may wake it, and then its hooks may destroy it or move it elsewhere
    if (!object.destroyed && !object.transform.parent && object.scene != &scene) {
        // Roots are listed in their scene, so the object has to leave the old list before its
        // scene changes and join the new one after.
        object.transform.LeaveSiblings();
        SetScene(object, scene);
        object.transform.JoinSiblings();
        // The two scenes may differ in whether they are live, which can wake the object or put it
        // to sleep.
        UpdateActivity(object);
    }
}

// Marks the whole tree before any hook runs, so that none of it can be reactivated or destroyed
// anew by a hook.
void Lifecycle::MarkDestroyed(GameObject& object) {
    object.destroyed = true;
    for (Transform* child : object.transform.children) {
        MarkDestroyed(child->GameObject());
    }
}

void Lifecycle::CollectToDestroy(const GameObject& object, std::vector<Component*>& components) {
    for (Component* component : object.components) {
        // A component that never woke doesn't hear of its end either.
        if (component->awake && component->type->hooks.onDestroy) {
            components.push_back(component);
        }
    }
    for (const Transform* child : object.transform.children) {
        CollectToDestroy(child->GameObject(), components);
    }
}

void Lifecycle::CallOnDestroy(const std::vector<Component*>& components) {
    for (Component* component : components) {
        // A hook may have destroyed an object further up, which has ended this component in the
        // meantime.
        if (!component->destroyed) {
            Call(*component, "OnDestroy", [](Component& c) { c.OnDestroy(); });
        }
    }
}

// Also for what the last hooks may have added below the object.
void Lifecycle::EndTree(GameObject& object) {
    // Repeats the mark, because objects added by hooks came after MarkDestroyed.
    object.destroyed = true;
    object.EndRefs();
    object.transform.EndRefs();
    for (Component* component : object.components) {
        component->destroyed = true;
        component->EndRefs();
    }
    for (Transform* child : object.transform.children) {
        EndTree(child->GameObject());
    }
}

void Lifecycle::Destroy(GameObject& object) {
    if (object.destroyed) {
        return;
    }
    std::vector<Component*> components;
    // The order matters: mark the tree, note who wants OnDestroy, switch off with OnDisable, then
    // call OnDestroy. References end only after that, so hooks can still use them.
    MarkDestroyed(object);
    CollectToDestroy(object, components);
    UpdateActivity(object);
    CallOnDestroy(components);
    // Once out of its parent's list, the object belongs to endedObjects alone and isn't deleted a
    // second time with the parent.
    object.transform.LeaveSiblings();
    object.transform.parent = nullptr;
    EndTree(object);
    endedObjects.emplace_back(&object);
}

// All objects of a scene hear of their end together, as they do when it begins.
void Lifecycle::Destroy(std::unique_ptr<Scene> scene) {
    std::vector<Component*> components;
    // With this false, ShouldBeActive fails for all its roots, and the update below switches them
    // off.
    scene->live = false;
    for (const Transform* root : scene->roots) {
        MarkDestroyed(root->GameObject());
        CollectToDestroy(root->GameObject(), components);
    }
    UpdateActivity(*scene);
    CallOnDestroy(components);
    for (const Transform* root : scene->roots) {
        EndTree(root->GameObject());
    }
    scene->EndRefs();
    endedScenes.push_back(std::move(scene));
}

void Lifecycle::Destroy(Component& component) {
    // Components of a destroyed object are ended by EndTree, so a hook that asks for it during
    // that time changes nothing.
    if (component.destroyed || component.gameObject->destroyed) {
        return;
    }
    if (&component == &component.Transform()) {
        throw std::invalid_argument("A transform ends only with its object: " + Describe(component));
    }
    // Makes UpdateEnabled find the component no longer live, which takes it out of the lists and
    // calls OnDisable before OnDestroy.
    component.destroyed = true;
    UpdateEnabled(component);
    if (component.awake && component.type->hooks.onDestroy) {
        Call(component, "OnDestroy", [](Component& c) { c.OnDestroy(); });
    }
    Routines::StopAll(component);
    component.EndRefs();
    // The object's destructor deletes what is in its list, so the component must leave it before
    // endedComponents takes it over.
    std::erase(component.gameObject->components, &component);
    endedComponents.emplace_back(&component);
}

void Lifecycle::DestroyLater(GameObject& object, float seconds) {
    // The due time is fixed on the game clock now: 2 seconds asked for at time 10 make it due at
    // 12.
    toDestroyLater.push_back({&object, Clock::Time() + seconds});
}

void Lifecycle::FreeDestroyed() {
    const auto isDue = [](const DelayedDestruction& delayed) {
        return !delayed.object || delayed.time <= Clock::Time();
    };
    // Goes by index, because hooks may call DestroyLater and so move the vector's storage.
    for (std::size_t i = 0; i < toDestroyLater.size(); ++i) {
        if (isDue(toDestroyLater[i])) {
            Engine::Destroy(toDestroyLater[i].object);
        }
    }
    // Entries destroyed above are due by now, as are those whose object ended otherwise.
    std::erase_if(toDestroyLater, isDue);

    Routines::FreeEnded();
    while (!endedObjects.empty() || !endedComponents.empty() || !endedScenes.empty()) {  // destructors may destroy more
        Routines::FreeEnded();  // what a routine holds may refer to its component
        // Must come before the deletion, as it reads the components, and no pointer to a freed one
        // may stay in the queue.
        std::erase_if(toStart, [](const Component* component) { return component->destroyed; });
        const auto scenes = std::exchange(endedScenes, {});  // the last to go
        const auto components = std::exchange(endedComponents, {});
        // Locals are destroyed in reverse order, so objects go first, then components, then
        // scenes. What their destructors destroy lands in the emptied lists and is freed in the
        // next round.
        const auto objects = std::exchange(endedObjects, {});
    }
}

std::string Lifecycle::Describe(const Component& component) {
    return std::string(component.type->name) + " on " + Quoted(component.gameObject->Path());
}

void Lifecycle::LogException(const Component& component, const char* where, const std::exception_ptr& exception) {
    // Names the class, the object's path and the hook in front of the exception, as in "Mover on
    // "Pitch/Ball", Update".
    Engine::LogException(Describe(component) + ", " + where, exception);
}

}  // namespace Pendra::Engine
