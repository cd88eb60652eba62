// When components wake, are called and end; for the engine itself.
#pragma once

#include <exception>
#include <memory>
#include <string>

#include "engine/GameObject.h"

namespace Pendra::Engine {

class Lifecycle {
public:
    // Brings the object and all below it to the state that its parents, its scene and its own switch ask for.
    static void UpdateActivity(GameObject& object);
    // The same for all objects of a scene together, so that all are awake before the first is enabled.
    static void UpdateActivity(Scene& scene);
    static void UpdateEnabled(Component& component);
    // For a component that was added to an object which may be active already.
    static void Wake(Component& component);

    static void SetScene(GameObject& object, Scene& scene);
    static void MoveToScene(GameObject& object, Scene& scene);

    static void Destroy(GameObject& object);
    static void Destroy(Component& component);
    static void Destroy(std::unique_ptr<Scene> scene);
    static void DestroyLater(GameObject& object, float seconds);
    // Frees what was destroyed; call it only where no code of a game object can be running.
    static void FreeDestroyed();

    // The hooks of a frame.
    static void FixedUpdate();
    static void Update();
    static void LateUpdate();

    static void ApplicationPause(bool paused);
    static void ApplicationQuit();

    static std::string Describe(const Component& component);
    static void LogException(const Component& component, const char* where, const std::exception_ptr& exception);

private:
    struct Change;
    friend class Scene;

    static bool ShouldBeActive(const GameObject& object);
    static void MarkActivity(GameObject& object, bool active, Change& change);
    static void Apply(Change& change);
    static void CallAwake(Component& component);
    static void MarkDestroyed(GameObject& object);
    static void CollectToDestroy(const GameObject& object, std::vector<Component*>& components);
    static void CallOnDestroy(const std::vector<Component*>& components);
    static void EndTree(GameObject& object);
    static void RunStarts();
    static void EnterFrame(Component& component);
    static void LeaveFrame(Component& component);

    template <class Hook>
    static void Call(Component& component, const char* name, Hook hook);
};

}  // namespace Pendra::Engine
