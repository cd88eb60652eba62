// How data assets are read from their files, and named in those of others. For the source files that register types.
#pragma once

#include "base/JsonRecords.h"
#include "engine/DataAsset.h"

namespace Pendra::Engine {

template <class Asset>
DataAssets::Type DataAssetType() {
    return {
        .name = ClassName<Asset>(),
        .create = []() -> std::unique_ptr<DataAsset> { return std::make_unique<Asset>(); },
        .read = [](const JsonValue& json, DataAsset& asset) { ReadJson(json, static_cast<Asset&>(asset)); },
    };
}

// Lets files hold assets of these classes. Each folder does it in the function in which it registers its components.
// Twice is no error, but two classes of one name are.
template <class... Assets>
void RegisterDataAssets() {
    (DataAssets::Register(DataAssetType<Assets>()), ...);
}

}  // namespace Pendra::Engine

namespace Pendra {

// An asset is named; null or an empty name is none.
template <std::derived_from<Engine::DataAsset> Asset>
struct JsonForm<Ref<Asset>> {
    static void Read(const JsonValue& json, Ref<Asset>& value) {
        value = nullptr;
        if (!json.IsNull() && !json.Text().empty()) {
            try {
                value = &Engine::DataAssets::Get<std::remove_const_t<Asset>>(json.Text());
            } catch (const std::runtime_error& error) {
                json.Fail(error.what());
            }
        }
    }
    static void Write(JsonWriter& json, const Ref<Asset>& value) {
        if (value) {
            json.Text(value->Name());
        } else {
            json.Null();
        }
    }
};

}  // namespace Pendra
