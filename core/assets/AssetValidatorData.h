// Tells whether an asset is of the kind that a reference expects, for tools that check the game's content. An asset is
// told by the path of its file below the content folder, such as "templates/clubs/DriverClub.json".
#pragma once

#include <string_view>

#include "engine/DataAsset.h"
#include "engine/GameObject.h"

namespace Pendra::Assets {

class AssetValidatorData : public Engine::DataAsset {
public:
    virtual bool ValidateAsset(std::string_view /*path*/) const { return false; }

    static constexpr auto Fields() { return FieldsOf<DataAsset>(); }

    static bool IsTheAssetGameObject(std::string_view path) { return Template(path) != nullptr; }
    static bool IsTheAssetScene(std::string_view path);
    template <std::derived_from<Engine::Component> T>
    static bool IsTheAssetPrefabAndContainsComponent(std::string_view path) {
        const Engine::GameObject* found = Template(path);
        return found && found->GetComponent<T>();
    }
    template <std::derived_from<DataAsset> T>
    static bool IsTheAssetScriptableObject(std::string_view path) {
        return dynamic_cast<const T*>(Data(path)) != nullptr;
    }

private:
    // Null if there is none; a file with something wrong in it throws.
    static const Engine::GameObject* Template(std::string_view path);
    static const DataAsset* Data(std::string_view path);
};

}  // namespace Pendra::Assets

namespace Pendra::Characters {

class AssetValidatorDataGameObject : public Assets::AssetValidatorData {
public:
    bool ValidateAsset(std::string_view path) const override { return IsTheAssetGameObject(path); }
};

}  // namespace Pendra::Characters
