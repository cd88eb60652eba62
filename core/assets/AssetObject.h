// Handles through which the game loads single assets: a golfer, a club, a ball, a list of offers. A file names either
// an asset that ships with the game or one of a downloadable group.
#pragma once

#include <concepts>
#include <type_traits>
#include <vector>

#include "core/assets/AssetReferenceWrapper.h"
#include "core/assets/IAsset.h"
#include "engine/DataAsset.h"
#include "engine/GameObject.h"

namespace Pendra::Assets {

// What does not depend on the asset's type.
class AssetObjectBase : public Referable, public IAssetObject {
public:
    // Throws for an asset that should ship with the game and is missing.
    std::string AssetName() const override;
    std::string AssetGUID() const override { return assetReference.AssetGUID(); }
    bool IsScene() const override { return false; }

    bool IsLoading() const override { return !isIncludedInBuild && assetReference.IsLoading(); }
    float LoadProgress() const override { return isIncludedInBuild ? 1 : assetReference.LoadProgress(); }
    bool IsLoaded() const override { return isIncludedInBuild || assetReference.IsLoaded(); }
    bool Initialized() const;  // known to the registry

    // An asset that ships with the game stays.
    void Unload() override;
    // Downloads what the asset needs, if anything is missing. The callback hears once how that ended; while a download
    // is under way a further call does nothing.
    void DownloadDependency(std::function<void(bool succeeded)> callback = {});

protected:
    AssetObjectBase();
    AssetObjectBase(const AssetObjectBase& other);
    AssetObjectBase& operator=(const AssetObjectBase& other);

    // False after a low-memory warning.
    static bool CanLoad();
    // Tells the registry and remembers whom to tell of a failure. The handler then no longer waits for the asset.
    void BeginLoading(EventHandle waiting, ErrorCallback onError);

    AssetReferenceWrapper assetReference;
    bool isIncludedInBuild = false;
    Ref<Referable> assetItself;  // what was loaded, as the type that the game asked for

private:
    struct Waiting {
        EventHandle handler;
        ErrorCallback onError;
    };

    // What is loaded as the type that the game wants. Throws when it is something else.
    virtual Referable* AsWanted(Referable& loaded) const = 0;
    virtual void TellLoaded() = 0;
    virtual void TellUnloaded() = 0;
    virtual void StopWaiting(EventHandle handler) = 0;

    void ListenToReference();
    void ReferenceLoaded();
    void ReferenceFailed() { Fail(assetReference.Error()); }
    void ReferenceUnloaded();
    void Fail(const std::string& error);
    void DependencyDownloaded(Engine::ContentOperation& download);

    std::vector<Waiting> waiting;
    bool isDependencyDownloading = false;
    std::function<void(bool)> onDependencyDownloaded;
};

// T is GameObject (a template), a component (on a template's root) or a data asset.
template <class T>
class AssetObject : public AssetObjectBase {
public:
    AssetObject() = default;
    // A copy names the same asset and has not loaded it.
    AssetObject(const AssetObject& other) : AssetObjectBase(other), assetIncludedInBuild(other.assetIncludedInBuild) {}
    AssetObject& operator=(const AssetObject& other) {
        AssetObjectBase::operator=(other);
        assetIncludedInBuild = other.assetIncludedInBuild;
        return *this;
    }

    // Null while nothing is loaded, and when the loaded template lacks the component.
    T* AssetItself() const {
        return isIncludedInBuild ? assetIncludedInBuild.Get() : static_cast<T*>(assetItself.Get());
    }

    // Everybody who asks gets the same asset: at once when it is there, else when it is loaded. When it can't be
    // loaded, onError hears why; without it the callback waits for the next load that succeeds. After a low-memory
    // warning nothing is loaded, and the callback gets what there is.
    void Load(std::function<void(T*)> callback = {}, ErrorCallback onError = {}) {
        if (!CanLoad() || IsLoaded()) {
            if (callback) {
                callback(AssetItself());
            }
            return;
        }
        const EventHandle handler = callback ? OnAssetLoad.Add(std::move(callback)) : EventHandle::None;
        BeginLoading(handler, std::move(onError));
        assetReference.Load<std::conditional_t<std::derived_from<T, Engine::DataAsset>, T, Engine::GameObject>>();
    }

    void LoadAny(std::function<void(Referable*)> callback, ErrorCallback onError) override {
        Load([callback = std::move(callback)](T* asset) { callback(asset); }, std::move(onError));
    }
    Referable* AnyAsset() const override { return AssetItself(); }

    // Each is raised once for the handlers that it has, and then has none.
    Event<T*> OnAssetLoad, OnAssetUnload;

    static constexpr auto Fields() {
        return FieldsOf(Field{"assetReference", &AssetObject::assetReference},
                        Field{"isIncludedInBuild", &AssetObject::isIncludedInBuild},
                        Field{"assetIncludedInBuild", &AssetObject::assetIncludedInBuild});
    }

private:
    Referable* AsWanted(Referable& loaded) const override {
        if constexpr (std::derived_from<T, Engine::Component>) {
            return dynamic_cast<Engine::GameObject&>(loaded).GetComponent<T>();
        } else {
            return &dynamic_cast<T&>(loaded);
        }
    }
    void TellLoaded() override { OnAssetLoad.RaiseOnce(AssetItself()); }
    void TellUnloaded() override { OnAssetUnload.RaiseOnce(AssetItself()); }
    void StopWaiting(EventHandle handler) override { OnAssetLoad.Remove(handler); }

    Ref<T> assetIncludedInBuild;
};

class AssetObjectGameObject : public AssetObject<Engine::GameObject> {};

}  // namespace Pendra::Assets
