// The loaded scenes.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Event.h"
#include "engine/Scene.h"

namespace Pendra::Engine {

enum class LoadMode : bool { Single, Additive };  // in place of all other scenes, or beside them

// A scene that is loaded or unloaded over several frames. A routine waits for it with
// `co_await Until([operation] { return operation->IsDone(); })`.
class SceneOperation {
public:
    virtual ~SceneOperation() = default;

    bool IsDone() const { return done; }
    float Progress() const { return progress; }  // from 0 to 1
    // Why it failed; empty if it did not.
    const std::string& Error() const { return error; }
    // The loaded scene; null before, after a failure and once it is unloaded again.
    Scene* LoadedScene() const { return scene.Get(); }

    // Raised once, also after a failure.
    Event<SceneOperation&> Completed;

protected:
    friend class SceneManager;

    virtual void Continue() = 0;  // in each frame until it is done

    bool done = false;
    float progress = 0;
    std::string error;
    Ref<Scene> scene;
};

class SceneManager {
public:
    // The scene in the file content/scenes/.../name.json. At once: its objects are awake when this returns. Throws if
    // there is no such file or something is wrong in it; then the other scenes stay.
    static Scene& Load(std::string_view name, LoadMode mode = LoadMode::Single);
    static std::shared_ptr<SceneOperation> LoadAsync(std::string name, LoadMode mode = LoadMode::Single);
    // An empty scene beside the others.
    static Scene& Create(std::string name);

    static void Unload(Scene& scene);
    static std::shared_ptr<SceneOperation> UnloadAsync(Scene& scene);

    // In the order in which they were loaded; the scene of persistent objects comes last.
    static std::vector<Scene*> LoadedScenes();
    static Scene* Find(std::string_view name);

    // New objects without a parent stand here. There always is one: if need be an empty scene is made.
    static Scene& ActiveScene();
    static void SetActiveScene(Scene& scene);

    // Moves the object with all below it to a scene that stays when others are replaced.
    static void DontDestroyOnLoad(GameObject& object);
    static bool IsPersistent(const Scene& scene);

private:
    friend class Application;
    class Loading;
    class Unloading;

    static Scene& Begin(std::unique_ptr<Scene> scene, LoadMode mode);
    static void ContinueLoading();
    static void Reset();
};

}  // namespace Pendra::Engine
