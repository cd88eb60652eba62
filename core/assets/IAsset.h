// What the asset registry and the downloader know of any asset.
#pragma once

#include <functional>
#include <string>

#include "base/Ref.h"

namespace Pendra::Assets {

// Why something could not be loaded, for developers.
using ErrorCallback = std::function<void(const std::string& error)>;

class IAsset {
public:
    virtual ~IAsset() = default;

    virtual std::string AssetName() const = 0;
    virtual std::string AssetGUID() const = 0;
    virtual bool IsScene() const = 0;
};

class IAssetObject : public IAsset {
public:
    virtual bool IsLoading() const = 0;
    virtual float LoadProgress() const = 0;  // from 0 to 1
    virtual bool IsLoaded() const = 0;

    // As Load and AssetItself of the asset object, for those who don't know its type.
    virtual void LoadAny(std::function<void(Referable* asset)> callback, ErrorCallback onError) = 0;
    virtual Referable* AnyAsset() const = 0;  // null while nothing is loaded
    virtual void Unload() = 0;
};

}  // namespace Pendra::Assets
