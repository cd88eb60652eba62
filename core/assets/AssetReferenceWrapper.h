// An asset reference that tells what becomes of its asset.
#pragma once

#include "base/Event.h"
#include "engine/AssetReference.h"

namespace Pendra::Assets {

class AssetReferenceWrapper : public Engine::AssetReference, public Referable {
public:
    AssetReferenceWrapper() = default;
    using AssetReference::AssetReference;
    // A copy names the same asset and has not loaded it.
    AssetReferenceWrapper(const AssetReferenceWrapper& other) : AssetReference(other.Group(), other.AssetName()) {}
    AssetReferenceWrapper& operator=(const AssetReferenceWrapper& other) {
        AssetReference::operator=(AssetReference(other.Group(), other.AssetName()));
        return *this;
    }

    bool IsLoaded() const { return Asset() != nullptr; }
    bool IsLoading() const { return isLoading; }
    // From 0 to 1; the download is the first half.
    float LoadProgress() const;
    // Why the last load failed.
    std::string Error() const { return operation ? operation->Error() : ""; }

    // One load at a time.
    template <class T>
    void Load() {
        if (!isLoading) {
            OnAssetLoadStart.Raise();
            isLoading = true;
            operation = LoadAssetAsync<T>();
            operation->Completed.Add(this, &AssetReferenceWrapper::OnLoadAssetAsyncCompleted);
        }
    }
    void Unload();
    void ReleaseAsset() override;

    Event<> OnAssetLoadStart, OnAssetUnload, OnAssetLoadCompleted, OnAssetError;

private:
    void OnLoadAssetAsyncCompleted(Engine::ContentOperation& completed);

    bool isLoading = false;
    Engine::ContentOperationHandle operation;  // the last load
};

}  // namespace Pendra::Assets
