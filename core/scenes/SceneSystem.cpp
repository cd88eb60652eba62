/*
 * Keeps the catalogue of scenes by name and runs one switch of context at a time, either through a
 * SceneLoader that Update drives or through the routine LoadAtOnce. Begin stores the context and
 * the callbacks, and a stored context is what marks a switch as under way. Both ways end in
 * Complete or Fail, which clear that state before they call anybody.
 */
#include "core/scenes/SceneSystem.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "base/Text.h"
#include "engine/Log.h"

namespace Pendra::Scenes {

using Engine::LoadMode;
using Engine::SceneManager;

// --- The catalogue

void SceneSystem::UpdateSceneNamesToDatas() {
    // Built anew each time, so that names of replaced entries do not linger.
    sceneNameToDatas.clear();
    for (const auto& data : sceneDatas) {
        if (!sceneNameToDatas.emplace(data->SceneName(), data).second) {
            throw std::invalid_argument("Two scenes are called " + Quoted(data->SceneName()));
        }
    }
}

// Loaded scenes that are not in the catalogue are left out, so a switch over several frames does
// not unload them.
std::vector<Ref<GameSceneData>> SceneSystem::GetLoadedScenes() const {
    std::vector<Ref<GameSceneData>> loaded;
    for (const Engine::Scene* scene : SceneManager::LoadedScenes()) {
        if (const auto data = sceneNameToDatas.find(scene->Name()); data != sceneNameToDatas.end()) {
            loaded.push_back(data->second);
        }
    }
    return loaded;
}

// --- Any switch

void SceneSystem::Begin(GameSceneContextData& context, std::function<void()> onEnd, Assets::ErrorCallback onError) {
    currentSceneContext = &context;
    onLoadEnd = std::move(onEnd);
    onLoadError = std::move(onError);
}

// Whoever hears of the end may begin the next switch, so this one is forgotten first.
void SceneSystem::Complete() {
    const auto context = std::exchange(currentSceneContext, nullptr);
    const auto callback = std::exchange(onLoadEnd, {});
    runningSceneLoader = nullptr;
    OnLoadComplete.Raise(*context);
    if (callback) {
        callback();
    }
}

// OnLoadComplete is not raised here; a failure is told through the log and onError.
void SceneSystem::Fail(const std::string& error) {
    const auto context = std::exchange(currentSceneContext, nullptr);
    const auto callback = std::exchange(onLoadError, {});
    runningSceneLoader = nullptr;
    Engine::LogError("The scenes of " + context->Name() + " can't be loaded: " + error);
    if (callback) {
        callback(error);
    }
}

// --- Over several frames

void SceneSystem::LoadAsync(GameSceneContextData& context, std::function<void()> onEnd,
                            std::unique_ptr<SceneLoaderTask> task, Assets::ErrorCallback onError) {
    if (IsLoading()) {
        return;
    }
    auto loader = std::make_shared<SceneLoader>(context, std::move(task));
    // Run merely sorts out the work and raises nothing, so the handlers added after it miss no
    // event.
    loader->Run(GetLoadedScenes());
    loader->OnLoadComplete.Add(this, &SceneSystem::Complete);
    loader->OnLoadError.Add(this, &SceneSystem::Fail);
    runningSceneLoader = std::move(loader);
    Begin(context, std::move(onEnd), std::move(onError));
    // Raised last, so that listeners already find IsLoading true and the loader in place.
    OnLoadStart.Raise(context);
}

void SceneSystem::Update() {
    if (const auto loader = runningSceneLoader) {  // held, since it ends when it tells that it is done
        loader->Update();
    }
}

// --- At once

void SceneSystem::Load(GameSceneContextData& context, std::function<void()> onEnd, Assets::ErrorCallback onError) {
    // Begin comes before the routine, because Complete and Fail use the stored context.
    if (!IsLoading()) {
        Begin(context, std::move(onEnd), std::move(onError));
        StartRoutine(LoadAtOnce(&context));
    }
}

namespace {

// Shows the loading screen. True if it was not there yet.
bool ShowLoader(const Ref<GameSceneData>& loader) {
    const bool isNew = loader && !loader->IsLoaded();
    if (isNew) {
        loader->Load(LoadMode::Additive);
    }
    return isNew;
}

// Unloads these scenes except those that are needed. False if none is left.
bool UnloadOthers(const std::vector<Ref<Engine::Scene>>& loaded, const std::vector<Ref<GameSceneData>>& needed) {
    bool isAnyLeft = false;
    for (const auto& scene : loaded) {
        if (!scene) {
            continue;
        }
        // Compared by name. If A and X are loaded and A and M needed, X goes and the result is
        // true; if X alone was loaded, it is false.
        if (std::ranges::find(needed, scene->Name(), [](const auto& data) { return data->SceneName(); }) !=
            needed.end()) {
            isAnyLeft = true;
        } else if (!SceneManager::IsPersistent(*scene)) {
            SceneManager::Unload(*scene);
        }
    }
    return isAnyLeft;
}

// The first missing scene gets the given mode, and those after it are added beside it. A scene
// that does not ship with the game ignores Load, so the second check finds it still missing and
// throws.
void LoadMissing(const std::vector<Ref<GameSceneData>>& needed, LoadMode modeOfFirst) {
    LoadMode mode = modeOfFirst;
    for (const auto& scene : needed) {
        if (!scene->IsLoaded()) {
            scene->Load(mode);
            mode = LoadMode::Additive;
        }
        if (!scene->IsLoaded()) {
            throw std::runtime_error("The scene " + Quoted(scene->SceneName()) + " does not ship with the game");
        }
    }
}

}  // namespace

// The context is held by value, since the routine goes on after Load has returned.
Engine::Routine SceneSystem::LoadAtOnce(Ref<GameSceneContextData> context) {
    const Ref<GameSceneData> loader = context->LoaderScene();
    std::string error;
    try {
        OnLoadStart.Raise(*context);
        const auto scenes = SceneManager::LoadedScenes();
        // Copied before the loading screen is shown, so that a newly shown one is not among the
        // scenes to unload.
        const std::vector<Ref<Engine::Scene>> loaded(scenes.begin(), scenes.end());
        auto needed = context->DependencyScenes();
        needed.push_back(context->MainScene());
        if (ShowLoader(loader)) {
            // Gives the new loading screen a frame before the loading that holds up the game.
            co_await NextFrame();
        }
        if (loader) {
            loader->SetAsActive();
        }
        const bool isAnyLeft = UnloadOthers(loaded, needed);
        // If no needed scene was left, the first one is loaded as Single.
        LoadMissing(needed, isAnyLeft ? LoadMode::Additive : LoadMode::Single);
        co_await NextFrame();
        context->MainScene()->SetAsActive();
    } catch (const std::exception& exception) {
        // The error is kept for later, since the loading screen is unloaded after success and
        // failure alike. An exception from a listener of OnLoadStart ends up here too.
        error = exception.what();
    }
    if (loader) {
        loader->Unload();
    }
    // Outside the try block, so an exception from a callback is not taken for a failed load.
    if (error.empty()) {
        Complete();
    } else {
        Fail(error);
    }
}

}  // namespace Pendra::Scenes
