// Names one asset of a downloadable group and keeps hold of it once it is loaded.
#pragma once

#include <concepts>

#include "base/Fields.h"
#include "engine/Downloads.h"

namespace Pendra::Engine {

class AssetReference {
public:
    AssetReference() = default;
    AssetReference(std::string group, std::string asset) : group(std::move(group)), asset(std::move(asset)) {}
    virtual ~AssetReference() = default;

    const std::string& Group() const { return group; }
    const std::string& AssetName() const { return asset; }
    // Tells assets of all groups apart; empty if none is named.
    std::string AssetGUID() const { return asset.empty() ? "" : group + "/" + asset; }

    // A template (for GameObject) or a data asset. Its class is not checked before somebody casts it.
    template <class T>
    ContentOperationHandle LoadAssetAsync() {
        if constexpr (std::same_as<T, GameObject>) {
            loading = Downloads::LoadTemplate(group, asset);
        } else {
            static_assert(std::derived_from<T, DataAsset>);
            loading = Downloads::LoadDataAsset(group, asset);
        }
        return loading;
    }
    // The loaded asset, or null.
    Referable* Asset() const { return loading ? loading->Asset() : nullptr; }
    // The asset itself stays in memory: others may have it by name.
    virtual void ReleaseAsset() { loading = nullptr; }

    static constexpr auto Fields() {
        return FieldsOf(Field{"group", &AssetReference::group}, Field{"asset", &AssetReference::asset});
    }

private:
    std::string group;
    std::string asset;
    ContentOperationHandle loading;
};

}  // namespace Pendra::Engine
