/*
 * Takes one asset through loading, failure and unloading without knowing its type. A request is
 * first noted here and with the registry, then the typed class starts the reference, whose events
 * lead back here. Each outcome reaches the registry before the game's handlers, and the virtual
 * hooks pass it on to handlers that take the concrete type. The download of a group runs beside
 * this with its own flag and callback.
 */
#include "core/assets/AssetObject.h"

#include <stdexcept>
#include <typeinfo>
#include <utility>

#include "core/assets/AssetReport.h"
#include "engine/Log.h"

namespace Pendra::Assets {
namespace {

std::string NameOfObject(const Referable* object) {
    if (const auto* asset = dynamic_cast<const Engine::DataAsset*>(object)) {
        return asset->Name();
    }
    if (const auto* component = dynamic_cast<const Engine::Component*>(object)) {
        return component->Name();
    }
    const auto* gameObject = dynamic_cast<const Engine::GameObject*>(object);
    return gameObject ? gameObject->Name() : "";
}

}  // namespace

AssetObjectBase::AssetObjectBase() {
    ListenToReference();
}

AssetObjectBase::AssetObjectBase(const AssetObjectBase& other)
    : Referable(), assetReference(other.assetReference), isIncludedInBuild(other.isIncludedInBuild) {
    // Copying the reference takes over its group and name but not its handlers, so the copy has to
    // subscribe for itself.
    ListenToReference();
}

AssetObjectBase& AssetObjectBase::operator=(const AssetObjectBase& other) {
    assetReference = other.assetReference;
    isIncludedInBuild = other.isIncludedInBuild;
    // The subscriptions made by the constructor stay, because assigning the reference leaves its
    // events alone.
    assetItself = nullptr;
    return *this;
}

void AssetObjectBase::ListenToReference() {
    assetReference.OnAssetLoadCompleted.Add(this, &AssetObjectBase::ReferenceLoaded);
    assetReference.OnAssetError.Add(this, &AssetObjectBase::ReferenceFailed);
    assetReference.OnAssetUnload.Add(this, &AssetObjectBase::ReferenceUnloaded);
}

std::string AssetObjectBase::AssetName() const {
    const Referable* asset = AnyAsset();
    if (isIncludedInBuild && !asset) {
        throw std::runtime_error("AssetIncludedInBuild must not be null when isIncludedInBuild is set to true!");
    }
    return asset ? NameOfObject(asset) : assetReference.AssetName();
}

bool AssetObjectBase::Initialized() const {
    const auto registry = AssetSystem::Instance();
    return registry && registry->IsAssetInitialized(*this);
}

bool AssetObjectBase::CanLoad() {
    const auto registry = AssetSystem::Instance();
    const bool canLoad = !registry || registry->CanNewAssetBeSafelyLoaded();
    if (!canLoad) {
        Engine::LogError("Cannot load asset due to low memory warnings.");
    }
    return canLoad;
}

void AssetObjectBase::BeginLoading(EventHandle handler, ErrorCallback onError) {
    // A caller without onError is not listed, so its handler outlives a failure.
    if (onError) {
        waiting.push_back({handler, std::move(onError)});
    }
    if (!Initialized()) {
        Report(&AssetSystem::OnAssetInitialize, *this);
    }
    // The typed Load starts the reference only after this call, so the first request finds it idle
    // and is reported; further ones during the same load are not.
    if (!IsLoading()) {
        Report(&AssetSystem::OnAssetLoad, *this);
    }
}

void AssetObjectBase::ReferenceLoaded() {
    try {
        assetItself = AsWanted(*assetReference.Asset());
    } catch (const std::bad_cast&) {
        const std::string error = "The asset " + AssetGUID() + " is of another type than the game expects";
        Engine::LogError(error);
        // The qualified call passes by the wrapper's override, so no unload is announced for an
        // asset that was never announced as loaded.
        assetReference.AssetReference::ReleaseAsset();
        Fail(error);
        return;
    }
    Report(&AssetSystem::OnAssetLoadCompleted, *this);
    // Emptied before the callbacks run, so that an entry added by a new load from within a
    // callback is kept.
    waiting.clear();
    TellLoaded();
}

void AssetObjectBase::Fail(const std::string& error) {
    Report(&AssetSystem::OnAssetLoadError, *this);
    // The list is emptied first, and each handler is removed before its onError runs, so onError
    // may ask for the asset again without disturbing this loop.
    for (const Waiting& failed : std::exchange(waiting, {})) {
        StopWaiting(failed.handler);
        failed.onError(error);
    }
}

void AssetObjectBase::Unload() {
    if (!isIncludedInBuild && IsLoaded()) {
        assetReference.ReleaseAsset();
    }
}

void AssetObjectBase::ReferenceUnloaded() {
    Report(&AssetSystem::OnAssetUnload, *this);
    // Handlers still receive the asset, so the pointer is cleared only after them.
    TellUnloaded();
    assetItself = nullptr;
}

void AssetObjectBase::DownloadDependency(std::function<void(bool)> callback) {
    if (isDependencyDownloading) {
        return;
    }
    if (IsLoaded()) {
        if (callback) {
            callback(true);
        }
        return;
    }
    isDependencyDownloading = true;
    onDependencyDownloaded = std::move(callback);
    Report(&AssetSystem::OnAssetDependencyLoad, *this);
    Engine::Downloads::Download(assetReference.Group())->Completed.Add(this, &AssetObjectBase::DependencyDownloaded);
}

void AssetObjectBase::DependencyDownloaded(Engine::ContentOperation& download) {
    isDependencyDownloading = false;
    Report(
        download.Succeeded() ? &AssetSystem::OnAssetDependencyLoadCompleted : &AssetSystem::OnAssetDependencyLoadError,
        *this);
    // Flag and callback are both reset before the call, so the callback may start another
    // download.
    if (const auto callback = std::exchange(onDependencyDownloaded, {})) {
        callback(download.Succeeded());
    }
}

}  // namespace Pendra::Assets
