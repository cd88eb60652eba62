// A scene of a downloadable group.
#pragma once

#include "core/assets/IAsset.h"
#include "engine/AssetReference.h"
#include "engine/SceneManager.h"

namespace Pendra::Assets {

// The operations that it returns may be null: for a scene that was never loaded there is none.
class SceneAssetObject : public Referable, public IAsset {
public:
    std::string AssetName() const override { return assetReference.AssetName(); }
    std::string AssetGUID() const override { return assetReference.AssetGUID(); }
    bool IsScene() const override { return true; }
    bool IsInitialized() const { return isInitialized; }

    bool IsLoading() const { return loading && !loading->IsDone(); }
    bool IsLoaded() const { return LoadedScene() != nullptr; }
    Engine::Scene* LoadedScene() const { return loading && loading->IsDone() ? loading->LoadedScene() : nullptr; }
    // From 0 to 1: how much of the content is on the device, and how much of the scene is loaded after that.
    float DownloadProgress() const;
    float LoadProgress() const { return loading && loading->IsDownloadDone() ? loading->Progress() : 0; }

    // While it is loading, the load under way.
    Engine::ContentOperationHandle Load(Engine::LoadMode mode);
    // When there is nothing to unload, the last operation.
    Engine::ContentOperationHandle Unload();

    // How many bytes DownloadDependency would download.
    Engine::ContentOperationHandle GetDownloadSize() { return Engine::Downloads::GetSize(assetReference.Group()); }
    Engine::ContentOperationHandle DownloadDependency();
    void UnloadDependency();  // deletes what was downloaded

    static constexpr auto Fields() { return FieldsOf(Field{"assetReference", &SceneAssetObject::assetReference}); }

private:
    void Initialize();
    void OnLoadCompleted(Engine::ContentOperation& completed);
    void OnUnload(Engine::ContentOperation& completed);

    Engine::AssetReference assetReference;
    Engine::ContentOperationHandle loading, unloading, downloading;  // the last of each kind
    bool isInitialized = false;
};

}  // namespace Pendra::Assets
