/*
 * Keeps the loaded scenes and brings new ones to life, at once or over several frames. Either way
 * the objects are built in a scene that is not live, which then goes to Begin; it removes the old
 * scenes if they are to be replaced and wakes the new one. Operations spread over frames wait in a
 * queue, and ContinueLoading advances only the front one, so they finish in the order asked for.
 * Persistent objects stand in a scene outside the list, which a replacing load therefore leaves
 * alone.
 */
#include "engine/SceneManager.h"

#include <algorithm>
#include <deque>
#include <limits>
#include <stdexcept>

#include "base/Text.h"
#include "engine/Clock.h"
#include "engine/Content.h"
#include "engine/Lifecycle.h"
#include "engine/Log.h"
#include "engine/SceneFile.h"
#include "engine/Templates.h"

namespace Pendra::Engine {
namespace {

constexpr int stepsPerFrame = 500;  // about a millisecond

std::vector<std::unique_ptr<Scene>> scenes;
std::unique_ptr<Scene> persistent;
// Turns null when its scene is destroyed; ActiveScene then picks another.
Ref<Scene> active;
std::deque<std::shared_ptr<SceneOperation>> operations;  // one after the other

std::string FileOf(std::string_view name) {
    std::string path = Content::Find("scenes", name);
    if (path.empty()) {
        throw std::runtime_error("No scene is called " + Quoted(name));
    }
    return path;
}

}  // namespace

class SceneManager::Loading final : public SceneOperation {
public:
    Loading(std::string name, LoadMode mode) : name(std::move(name)), mode(mode) {}

private:
    void Continue() override {
        // The file is opened here and not in LoadAsync, so a missing one ends up in Error instead
        // of being thrown at the caller.
        if (!file) {
            loading = std::make_unique<Scene>(name);
            file = std::make_unique<SceneFile>(FileOf(name), *loading);
        }
        if (file->Continue(stepsPerFrame)) {
            scene = &Begin(std::move(loading), mode);
            done = true;
        }
        // A finished file may report less than 1: a single object without any fields to read gives
        // 1/2.
        progress = done ? 1 : file->Progress();
    }

    std::string name;
    LoadMode mode;
    std::unique_ptr<Scene> loading;
    std::unique_ptr<SceneFile> file;
};

class SceneManager::Unloading final : public SceneOperation {
public:
    explicit Unloading(Scene& unloaded) { scene = &unloaded; }

private:
    void Continue() override {
        // Null if the scene went in the meantime, for instance through a replacing load queued
        // earlier; then there is nothing left to do.
        if (scene) {
            Unload(*scene);
        }
        done = true;
        progress = 1;
    }
};

Scene& SceneManager::Load(std::string_view name, LoadMode mode) {
    auto scene = std::make_unique<Scene>(std::string(name));
    SceneFile(FileOf(name), *scene).Continue(std::numeric_limits<int>::max());
    return Begin(std::move(scene), mode);
}

std::shared_ptr<SceneOperation> SceneManager::LoadAsync(std::string name, LoadMode mode) {
    return operations.emplace_back(std::make_shared<Loading>(std::move(name), mode));
}

// The new scene's objects wake when those that it replaces are gone.
Scene& SceneManager::Begin(std::unique_ptr<Scene> scene, LoadMode mode) {
    if (mode == LoadMode::Single) {
        while (!scenes.empty()) {
            Unload(*scenes.back());
        }
        Clock::LevelLoaded();
    }
    // Listed, and made active if it replaces others, before its objects wake, so that their code
    // already finds it.
    Scene& begun = *scenes.emplace_back(std::move(scene));
    if (mode == LoadMode::Single) {
        active = &begun;
    }
    // Has to precede UpdateActivity, since objects may be active only in a live scene.
    begun.live = true;
    Lifecycle::UpdateActivity(begun);
    return begun;
}

Scene& SceneManager::Create(std::string name) {
    return Begin(std::make_unique<Scene>(std::move(name)), LoadMode::Additive);
}

void SceneManager::Unload(Scene& scene) {
    const auto place = std::ranges::find(scenes, &scene, &std::unique_ptr<Scene>::get);
    // Also refuses the persistent scene, which is not in this list.
    if (place == scenes.end()) {
        throw std::invalid_argument("The scene " + Quoted(scene.Name()) + " is not loaded");
    }
    // Taken off the list first, so code that runs during the destruction no longer finds the
    // scene.
    std::unique_ptr<Scene> unloaded = std::move(*place);
    scenes.erase(place);
    Lifecycle::Destroy(std::move(unloaded));
}

std::shared_ptr<SceneOperation> SceneManager::UnloadAsync(Scene& scene) {
    return operations.emplace_back(std::make_shared<Unloading>(scene));
}

std::vector<Scene*> SceneManager::LoadedScenes() {
    std::vector<Scene*> loaded;
    for (const auto& scene : scenes) {
        loaded.push_back(scene.get());
    }
    if (persistent) {
        loaded.push_back(persistent.get());
    }
    return loaded;
}

Scene* SceneManager::Find(std::string_view name) {
    const auto loaded = LoadedScenes();
    const auto found = std::ranges::find(loaded, name, &Scene::Name);
    return found == loaded.end() ? nullptr : *found;
}

Scene& SceneManager::ActiveScene() {
    if (!active) {
        // Create adds a scene beside the others and does not make it active, so that happens here.
        active = scenes.empty() ? &Create("Untitled") : scenes.front().get();
    }
    return *active;
}

void SceneManager::SetActiveScene(Scene& scene) {
    active = &scene;
}

void SceneManager::DontDestroyOnLoad(GameObject& object) {
    if (!persistent) {
        persistent = std::make_unique<Scene>("Persistent");
        persistent->live = true;
    }
    Lifecycle::MoveToScene(object, *persistent);
}

bool SceneManager::IsPersistent(const Scene& scene) {
    return &scene == persistent.get();
}

void SceneManager::ContinueLoading() {
    if (operations.empty()) {
        return;
    }
    // Shared, so that the operation outlives its removal from the queue even if nobody else holds
    // it.
    const std::shared_ptr<SceneOperation> operation = operations.front();
    try {
        operation->Continue();
    } catch (const std::exception& exception) {
        operation->error = exception.what();
        // A failed operation counts as done; otherwise it would block those behind it.
        operation->done = true;
        LogError(operation->error);
    }
    if (operation->done) {
        // Removed by value, since code run by Continue may have changed the queue, and before
        // Completed is raised, so handlers see it without this operation.
        std::erase(operations, operation);
        operation->Completed.Raise(*operation);
    }
}

void SceneManager::Reset() {
    // Operations still waiting are dropped without raising Completed.
    operations.clear();
    while (!scenes.empty()) {
        Unload(*scenes.back());
    }
    if (persistent) {
        Lifecycle::Destroy(std::move(persistent));
    }
    Templates::Reset();
}

}  // namespace Pendra::Engine
