/*
 * Loads data assets by name and keeps them in a map that owns them, so later requests get the same
 * object. GetAny finds the file through Content, takes the class from the name of its single
 * member, and lets the registered functions create and read the object. Classes must therefore be
 * registered before a file that uses them is loaded.
 */
#include "engine/DataAsset.h"

#include <map>

#include "base/Json.h"
#include "base/Text.h"
#include "engine/Content.h"

namespace Pendra::Engine {
namespace {

using AssetsByName = std::map<std::string, std::unique_ptr<DataAsset>, std::less<>>;

AssetsByName& Loaded() {
    static AssetsByName assets;
    return assets;
}

std::map<std::string_view, DataAssets::Type>& Types() {
    static std::map<std::string_view, DataAssets::Type> types;
    return types;
}

}  // namespace

DataAsset& DataAssets::GetAny(std::string_view name) {
    if (const auto known = Loaded().find(name); known != Loaded().end()) {
        return *known->second;
    }
    const std::string path = Content::Find("data", name);
    if (path.empty()) {
        throw std::runtime_error("There is no data asset " + Quoted(name));
    }

    const JsonDocument document(Content::Read(path), {.source = path, .strict = true});
    const JsonValue file = document.Root();
    if (!file.IsObject() || file.Size() != 1) {
        file.Fail("expected an object with one member, named after the asset's class");
    }
    const auto type = Types().find(file.NameOfMember(0));
    if (type == Types().end()) {
        file[0].Fail("is no known class of data assets");
    }

    // Known before it is read, because assets may refer to one another in a circle.
    const auto place = Loaded().emplace(name, type->second.create()).first;
    DataAsset& asset = *place->second;
    // Set before reading, so that an asset which refers back to this one already finds its name.
    asset.SetName(place->first);
    try {
        type->second.read(file[0], asset);
    } catch (...) {
        // Without this, the next request would be given the half-read asset instead of trying
        // again. The iterator is still valid even if reading has loaded other assets, because
        // inserting into a map does not disturb its iterators.
        Loaded().erase(place);
        throw;
    }
    return asset;
}

void DataAssets::Clear() {
    Loaded().clear();
}

void DataAssets::Register(const Type& type) {
    const Type& known = Types().emplace(type.name, type).first->second;
    // The first registration stays in the map. The same class brings the same create function and
    // passes; a different one under that name does not.
    if (known.create != type.create) {
        throw std::logic_error("Two classes of data assets are called " + std::string(type.name));
    }
}

}  // namespace Pendra::Engine
