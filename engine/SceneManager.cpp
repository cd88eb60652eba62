#include "engine/SceneManager.h"

#include <algorithm>
#include <memory>
#include <stdexcept>

#include "engine/Lifecycle.h"

namespace Pendra::Engine {
namespace {

std::vector<std::unique_ptr<Scene>> scenes;
std::unique_ptr<Scene> persistent;
Ref<Scene> active;

}  // namespace

Scene& SceneManager::Create(std::string name) {
    Scene& scene = *scenes.emplace_back(std::make_unique<Scene>(std::move(name)));
    scene.live = true;
    return scene;
}

void SceneManager::Unload(Scene& scene) {
    const auto place = std::ranges::find(scenes, &scene, &std::unique_ptr<Scene>::get);
    if (place == scenes.end()) {
        throw std::invalid_argument("The scene " + scene.Name() + " is not loaded");
    }
    Lifecycle::Destroy(std::move(*place));
    std::erase(scenes, nullptr);
}

std::vector<Scene*> SceneManager::LoadedScenes() {
    std::vector<Scene*> loaded;
    for (const auto& scene : scenes) {
        if (scene->live) {
            loaded.push_back(scene.get());
        }
    }
    if (persistent) {
        loaded.push_back(persistent.get());
    }
    return loaded;
}

Scene* SceneManager::Find(const std::string& name) {
    const auto loaded = LoadedScenes();
    const auto found = std::ranges::find(loaded, name, &Scene::Name);
    return found == loaded.end() ? nullptr : *found;
}

Scene& SceneManager::ActiveScene() {
    if (!active) {
        const auto live = std::ranges::find_if(scenes, [](const auto& scene) { return scene->live; });
        active = live == scenes.end() ? &Create("Untitled") : live->get();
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

void SceneManager::ContinueLoading() {}

void SceneManager::Reset() {
    while (!scenes.empty()) {
        Unload(*scenes.back());
    }
    if (persistent) {
        Lifecycle::Destroy(std::move(persistent));
    }
}

}  // namespace Pendra::Engine
