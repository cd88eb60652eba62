/*
 * Loads and unloads a scene through the engine's download operations and reports the results to
 * the registry. The handles of the last load, unload and download are kept, and state and progress
 * are read from them rather than stored.
 */
#include "core/assets/SceneAssetObject.h"

#include "core/assets/AssetReport.h"

namespace Pendra::Assets {

float SceneAssetObject::DownloadProgress() const {
    // A separate download takes precedence over the load, even when finished, until
    // UnloadDependency clears it.
    const auto& followed = downloading ? downloading : loading;
    return followed ? followed->DownloadProgress() : 0;
}

void SceneAssetObject::Initialize() {
    Report(&AssetSystem::OnAssetInitialize, *this);
    isInitialized = true;
}

Engine::ContentOperationHandle SceneAssetObject::Load(Engine::LoadMode mode) {
    if (!isInitialized) {
        Initialize();
    }
    // A load that is done, whether it succeeded or not, is replaced by a new one.
    if (!IsLoading()) {
        loading = Engine::Downloads::LoadScene(assetReference.Group(), assetReference.AssetName(), mode);
        loading->Completed.Add(this, &SceneAssetObject::OnLoadCompleted);
    }
    return loading;
}

void SceneAssetObject::OnLoadCompleted(Engine::ContentOperation& completed) {
    // The start is reported only now, so the scene enters the registry's loading list and leaves
    // it again within this call.
    Report(&AssetSystem::OnAssetLoad, *this);
    Report(completed.Succeeded() ? &AssetSystem::OnAssetLoadCompleted : &AssetSystem::OnAssetLoadError, *this);
}

Engine::ContentOperationHandle SceneAssetObject::Unload() {
    Engine::Scene* scene = LoadedScene();
    if (!scene) {
        // Null when the scene was never loaded or unloaded.
        return unloading ? unloading : loading;
    }
    unloading = Engine::Downloads::UnloadScene(*scene);
    unloading->Completed.Add(this, &SceneAssetObject::OnUnload);
    return unloading;
}

void SceneAssetObject::OnUnload(Engine::ContentOperation& completed) {
    // After a failed unload the scene stays listed as loaded.
    if (completed.Succeeded()) {
        Report(&AssetSystem::OnAssetUnload, *this);
    }
}

Engine::ContentOperationHandle SceneAssetObject::DownloadDependency() {
    return downloading = Engine::Downloads::Download(assetReference.Group());
}

void SceneAssetObject::UnloadDependency() {
    Engine::Downloads::Delete(assetReference.Group());
    downloading = nullptr;
}

}  // namespace Pendra::Assets
