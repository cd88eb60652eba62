/*
 * Matches a path against the file that the content system finds under the same name, and only then
 * fetches the template or data asset.
 */
#include "core/assets/AssetValidatorData.h"

#include <filesystem>

#include "engine/Content.h"
#include "engine/Templates.h"

namespace Pendra::Assets {
namespace {

std::string NameIn(std::string_view path) {
    return std::filesystem::path(path).stem().string();
}

// With a file at "templates/clubs/Driver.json", the path "templates/Driver.json" yields the same
// name but is refused, since the found file does not end with it.
bool IsIn(std::string_view part, std::string_view path) {
    const std::string file = Engine::Content::Find(part, NameIn(path));
    return path.starts_with(part) && file.ends_with(path);
}

}  // namespace

bool AssetValidatorData::IsTheAssetScene(std::string_view path) {
    return IsIn("scenes", path);
}

const Engine::GameObject* AssetValidatorData::Template(std::string_view path) {
    return IsIn("templates", path) ? Engine::Templates::Find(NameIn(path)) : nullptr;
}

const Engine::DataAsset* AssetValidatorData::Data(std::string_view path) {
    // GetAny returns a reference and can't express "none", so the path is checked first.
    return IsIn("data", path) ? &Engine::DataAssets::GetAny(NameIn(path)) : nullptr;
}

}  // namespace Pendra::Assets
