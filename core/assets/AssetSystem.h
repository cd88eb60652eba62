// The registry to which every asset reports its life.
#pragma once

#include <string>
#include <vector>

#include "core/assets/AssetGroupsData.h"
#include "core/assets/IAsset.h"
#include "core/singletons/SingletonMonoBehaviour.h"

namespace Pendra::Assets {

class AssetSystem : public Utilities::SingletonMonoBehaviour<AssetSystem> {
public:
    // An asset may be in a list more than once, and reads as null when it is destroyed.
    using AssetList = std::vector<Ref<const IAsset>>;

    struct AssetObjectInitializationLog {
        std::int64_t frame;
        DateTime dateTime;
        std::string callStack;  // only with logStackTraces
        Ref<const IAsset> assetObject;
    };

    void OnAssetInitialize(const IAsset& asset);
    bool IsAssetInitialized(const IAsset& asset) const;

    void OnAssetLoad(const IAsset& asset);
    void OnAssetLoadCompleted(const IAsset& asset);
    void OnAssetLoadError(const IAsset& asset);
    void OnAssetUnload(const IAsset& asset);

    // The same for the download of what an asset needs.
    void OnAssetDependencyLoad(const IAsset& asset);
    void OnAssetDependencyLoadCompleted(const IAsset& asset);
    void OnAssetDependencyLoadError(const IAsset& asset);
    void OnAssetDependencyUnload(const IAsset& asset);

    const AssetList& LoadingAssets() const { return loadingAssets; }
    const AssetList& LoadCompletedAssets() const { return loadCompletedAssets; }
    const AssetList& LoadErrorAssets() const { return loadErrorAssets; }  // whose last load failed

    // False from the first low-memory warning on. Then nothing more is loaded.
    bool CanNewAssetBeSafelyLoaded() const { return canNewAssetBeSafelyLoaded; }
    void SetCanNewAssetBeSafelyLoaded(bool value) { canNewAssetBeSafelyLoaded = value; }

    const Ref<Assets::AssetGroupsData>& AssetGroupsData() const { return assetGroupsData; }

    // Reports for developers.
    std::string DebugPrintAssetsState() const;
    std::string DebugPrintInitializedAssets() const;
    static std::string DebugPrintInternalState();  // what the content system finds, and where

    static constexpr auto Fields() {
        return FieldsOf<SingletonMonoBehaviour>(Field{"logStackTraces", &AssetSystem::logStackTraces},
                                                Field{"assetGroupsData", &AssetSystem::assetGroupsData});
    }

private:
    void OnEnable() override;
    void OnDisable() override;
    void StopLoading() { canNewAssetBeSafelyLoaded = false; }

    AssetList loadingAssetDependencies, loadCompletedAssetDependencies, loadErrorAssetDependencies;
    AssetList loadingAssets, loadCompletedAssets, loadErrorAssets;
    std::vector<AssetObjectInitializationLog> assetObjectInitializationLogs;
    bool logStackTraces = false;
    Ref<Assets::AssetGroupsData> assetGroupsData;
    bool canNewAssetBeSafelyLoaded = true;
};

}  // namespace Pendra::Assets
