/*
 * Copies an object with everything below it in two passes and wakes the copy at the end. MakeTree
 * builds the objects and components asleep and notes in each original where its copy is.
 * CopyFields then fills the components, while Of can translate references through those notes, and
 * Forget clears them. Instantiate sets the place, if one is given, before Lifecycle calls the
 * first hook.
 */
#include <stdexcept>

#include "base/Text.h"
#include "engine/ComponentRegistry.h"
#include "engine/GameObject.h"
#include "engine/Lifecycle.h"
#include "engine/Scene.h"
#include "engine/SceneManager.h"

namespace Pendra::Engine {

struct CopiedObjects::Steps {
    static GameObject& MakeTree(const GameObject& original, Transform* parent, Scene& scene) {
        GameObject& copy = GameObject::CreateAsleep(original.name, parent, scene);
        original.copy = &copy;
        copy.layer = original.layer;
        copy.activeSelf = original.activeSelf;
        copy.transform.localPosition = original.transform.localPosition;
        copy.transform.localRotation = original.transform.localRotation;
        copy.transform.localScale = original.transform.localScale;
        copy.components.reserve(original.components.size());
        for (const Component* component : original.components) {
            // Adding in the original's order gives a component and its copy the same index, on
            // which CopyFields and Of rely.
            copy.AddAsleep(component->Type());
        }
        copy.transform.children.reserve(original.transform.children.size());
        for (const Transform* child : original.transform.children) {
            MakeTree(child->GameObject(), &copy.transform, scene);
        }
        return copy;
    }

    // Needs the finished tree: a field may refer to an object that comes later in the hierarchy,
    // and its copy must exist by then.
    static void CopyFields(const GameObject& original) {
        for (std::size_t i = 0; i < original.components.size(); ++i) {
            const Component& component = *original.components[i];
            const RegisteredComponent* registered = ComponentRegistry::Find(component.Type());
            if (!registered) {
                throw std::logic_error(Lifecycle::Describe(component) +
                                       " can't be copied: its class is not registered");
            }
            registered->copy(component, *original.copy->components[i]);
        }
        for (const Transform* child : original.transform.children) {
            CopyFields(child->GameObject());
        }
    }

    static void Forget(const GameObject& original) {
        original.copy = nullptr;
        for (const Transform* child : original.transform.children) {
            Forget(child->GameObject());
        }
    }
};

Component* CopiedObjects::Of(Component* original) {
    GameObject& object = original->GameObject();
    // An object without a copy lies outside the copied tree, so the reference keeps pointing at
    // the original.
    if (!object.copy) {
        return original;
    }
    // The transform is a member of its object and is matched directly, not by its place among the
    // components.
    if (original == &object.transform) {
        return &object.copy->transform;
    }
    const auto place = std::ranges::find(object.components, original);
    return object.copy->components[static_cast<std::size_t>(place - object.components.begin())];
}

GameObject& CopiedObjects::Copy(const GameObject& original, Transform* parent, Scene& scene) {
    if (original.destroyed) {
        throw std::logic_error(Quoted(original.Path()) + " can't be copied: it is destroyed");
    }
    // A copy may lie below its original, where the original must not be copied again.
    GameObject& copy = Steps::MakeTree(original, nullptr, scene);
    try {
        Steps::CopyFields(original);
    } catch (...) {
        // The notes must go before the half-filled copy ends, or later lookups would lead to it.
        // No component of it has woken, so none hears OnDestroy.
        Steps::Forget(original);
        Destroy(copy);
        throw;
    }
    Steps::Forget(original);
    if (parent) {
        // The copy was made as a root and has to leave that list while its parent is still null.
        // Its local place isn't touched.
        copy.transform.LeaveSiblings();
        copy.transform.parent = parent;
        copy.transform.JoinSiblings();
    }
    return copy;
}

namespace {

Scene& SceneFor(const Transform* parent) {
    return parent ? parent->GameObject().Scene() : SceneManager::ActiveScene();
}

}  // namespace

GameObject& Instantiate(const GameObject& original, Transform* parent) {
    GameObject& copy = CopiedObjects::Copy(original, parent, SceneFor(parent));
    Lifecycle::UpdateActivity(copy);
    return copy;
}

GameObject& Instantiate(const GameObject& original, float3 position, quaternion rotation, Transform* parent) {
    GameObject& copy = CopiedObjects::Copy(original, parent, SceneFor(parent));
    // Placed while still asleep, so Awake and OnEnable already find it where it belongs.
    copy.Transform().SetPositionAndRotation(position, rotation);
    Lifecycle::UpdateActivity(copy);
    return copy;
}

}  // namespace Pendra::Engine
