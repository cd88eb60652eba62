/*
 * Turns the end of a load operation into events and announces a release while the asset is still
 * held.
 */
#include "core/assets/AssetReferenceWrapper.h"

namespace Pendra::Assets {

float AssetReferenceWrapper::LoadProgress() const {
    if (!operation) {
        return 0;
    }
    // Half a download gives 0.25; once it is done, half of the remaining progress gives 0.75.
    return operation->IsDownloadDone() ? 0.5f + operation->Progress() / 2 : operation->DownloadProgress() / 2;
}

void AssetReferenceWrapper::Unload() {
    if (!isLoading && IsLoaded()) {
        ReleaseAsset();
    }
}

void AssetReferenceWrapper::ReleaseAsset() {
    OnAssetUnload.Raise();
    AssetReference::ReleaseAsset();
}

void AssetReferenceWrapper::OnLoadAssetAsyncCompleted(Engine::ContentOperation& completed) {
    // Cleared before the event, so a handler can start the next load.
    isLoading = false;
    (completed.Succeeded() ? OnAssetLoadCompleted : OnAssetError).Raise();
}

}  // namespace Pendra::Assets
