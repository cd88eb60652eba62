/*
 * Loads and unloads single scenes, whether they ship with the game or are downloaded, and hands
 * whole contexts on to the scene system. Shipped scenes go through the SceneManager by name, the
 * others through their scene asset. Both kinds of asynchronous work come back wrapped as one
 * ISceneOperation, so that callers such as the SceneLoader need not tell them apart.
 */
#include "core/scenes/GameSceneData.h"

#include "core/scenes/SceneSystem.h"

namespace Pendra::Scenes {
namespace {

using Engine::SceneManager;

// Tells the caller how the load ended, before whoever waits for the returned operation hears of it.
template <class Operation>
std::shared_ptr<ISceneOperation> TellWhenLoaded(const std::shared_ptr<Operation>& operation,
                                                GameSceneData::SceneCallback callback, Assets::ErrorCallback onError) {
    // This handler is added before SceneOperationOf adds its own, and the order matters: the
    // callback has to run ahead of OnComplete. A missing scene counts as the failure.
    operation->Completed.Add([callback = std::move(callback), onError = std::move(onError)](Operation& completed) {
        if (Engine::Scene* scene = completed.LoadedScene()) {
            if (callback) {
                callback(*scene);
            }
        } else if (onError) {
            onError(completed.Error());
        }
    });
    return std::make_shared<SceneOperationOf<Operation>>(operation);
}

template <class Operation>
std::shared_ptr<ISceneOperation> TellWhenUnloaded(const std::shared_ptr<Operation>& operation,
                                                  std::function<void()> callback) {
    if (callback) {
        operation->Completed.Add([callback = std::move(callback)](Operation&) { callback(); });
    }
    return std::make_shared<SceneOperationOf<Operation>>(operation);
}

}  // namespace

// The asset is asked first; a scene that it has not loaded is looked up by name.
Engine::Scene* GameSceneData::GetScene() const {
    Engine::Scene* downloaded = sceneAsset.LoadedScene();
    return downloaded ? downloaded : SceneManager::Find(sceneName);
}

void GameSceneData::SetAsActive() {
    if (Engine::Scene* scene = GetScene()) {
        SceneManager::SetActiveScene(*scene);
    }
}

void GameSceneData::Load(Engine::LoadMode mode) {
    if (IsInBuild()) {
        SceneManager::Load(sceneName, mode);
    }
}

void GameSceneData::Unload() {
    if (Engine::Scene* scene = GetScene()) {
        SceneManager::Unload(*scene);
    }
}

// One branch alone is evaluated, so moving the callbacks in both is fine.
std::shared_ptr<ISceneOperation> GameSceneData::LoadAsync(SceneCallback callback, Assets::ErrorCallback onError) {
    constexpr auto mode = Engine::LoadMode::Additive;
    return IsInBuild()
               ? TellWhenLoaded(SceneManager::LoadAsync(sceneName, mode), std::move(callback), std::move(onError))
               : TellWhenLoaded(sceneAsset.Load(mode), std::move(callback), std::move(onError));
}

// When there is no scene, the callback is dropped without being called; the null result is the
// caller's sign that nothing will follow. A scene loaded through the asset must also be unloaded
// through it.
std::shared_ptr<ISceneOperation> GameSceneData::UnloadAsync(std::function<void()> callback) {
    Engine::Scene* scene = GetScene();
    if (!scene) {
        return nullptr;
    }
    return sceneAsset.IsLoaded() ? TellWhenUnloaded(sceneAsset.Unload(), std::move(callback))
                                 : TellWhenUnloaded(SceneManager::UnloadAsync(*scene), std::move(callback));
}

// A SceneSystem must exist by now, as its instance is used without a check.
void GameSceneContextData::Load(std::function<void()> onLoadEnd, Assets::ErrorCallback onError) {
    SceneSystem::Instance()->Load(*this, std::move(onLoadEnd), std::move(onError));
}

void GameSceneContextData::LoadAsync(std::function<void()> onLoadEnd, std::unique_ptr<SceneLoaderTask> task,
                                     Assets::ErrorCallback onError) {
    SceneSystem::Instance()->LoadAsync(*this, std::move(onLoadEnd), std::move(task), std::move(onError));
}

}  // namespace Pendra::Scenes
