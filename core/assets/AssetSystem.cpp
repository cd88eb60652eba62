/*
 * Keeps lists of which assets are loading, loaded or failed, and the same for the downloads they
 * need. Assets report each change themselves, and a report moves the asset's address from one list
 * to another. A separate log records when each asset was first used. A low-memory warning sets a
 * flag that asset objects ask for before they load. The rest turns these lists and the content
 * folder into text for developers.
 */
#include "core/assets/AssetSystem.h"

#include <execinfo.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

#include "core/services/MemoryUtilities.h"
#include "core/time/TimeSystem.h"
#include "engine/Content.h"

namespace Pendra::Assets {
namespace {

using Puttwave::Utilities::MemoryUtilities;

// Takes out the first entry only, and does nothing when the asset is not listed. Assets are told
// apart by address, not by name.
void Remove(AssetSystem::AssetList& list, const IAsset& asset) {
    if (const auto found = std::ranges::find(list, &asset); found != list.end()) {
        list.erase(found);
    }
}

// The asset is added to the second list even if it was missing from the first.
void Move(const IAsset& asset, AssetSystem::AssetList& from, AssetSystem::AssetList& to) {
    Remove(from, asset);
    to.push_back(&asset);
}

std::string CallStack() {
    void* addresses[64];
    const int count = backtrace(addresses, 64);
    // The names come as one allocated block, so a single free releases them all. The pointer is
    // null when that allocation fails, which the loop below checks.
    const std::unique_ptr<char*, decltype(&std::free)> names(backtrace_symbols(addresses, count), std::free);
    std::string text;
    for (int i = 0; names && i < count; ++i) {
        text.append(names.get()[i]).append("\n");
    }
    return text;
}

std::string Numbered(std::size_t index) {
    return "[" + std::to_string(index) + "] ";
}

void AppendList(std::string& text, const char* name, const AssetSystem::AssetList& list) {
    text.append(name).append(" (" + std::to_string(list.size()) + ")\n");
    for (std::size_t i = 0; i < list.size(); ++i) {
        // An asset destroyed in the meantime keeps its number but has no name. A living one reads
        // like "[0] : Driver - Clubs/Driver".
        text += Numbered(i) + ": " + (list[i] ? list[i]->AssetName() + " - " + list[i]->AssetGUID() : "") + "\n";
    }
}

}  // namespace

void AssetSystem::OnEnable() {
    MemoryUtilities::OnLowMemory().Add(this, &AssetSystem::StopLoading);
}

// Only the subscription ends here; a warning that was already received stays in force.
void AssetSystem::OnDisable() {
    MemoryUtilities::OnLowMemory().Remove(this, &AssetSystem::StopLoading);
}

// Adds an entry on every call. Callers keep it to one per asset by asking IsAssetInitialized or by
// a flag of their own.
void AssetSystem::OnAssetInitialize(const IAsset& asset) {
    assetObjectInitializationLogs.push_back(
        {Time::TimeSystem::FrameCount(), Time::TimeSystem::Now(), logStackTraces ? CallStack() : "", &asset});
}

// Searches by address through the whole log, so a copy of an asset object counts as unknown.
bool AssetSystem::IsAssetInitialized(const IAsset& asset) const {
    return std::ranges::find(assetObjectInitializationLogs, &asset, &AssetObjectInitializationLog::assetObject) !=
           assetObjectInitializationLogs.end();
}

void AssetSystem::OnAssetLoad(const IAsset& asset) {
    loadingAssets.push_back(&asset);
}

void AssetSystem::OnAssetLoadCompleted(const IAsset& asset) {
    Move(asset, loadingAssets, loadCompletedAssets);
    // A success wipes out the record of an earlier failure.
    Remove(loadErrorAssets, asset);
}

void AssetSystem::OnAssetLoadError(const IAsset& asset) {
    // Removed first, so that an asset which fails twice in a row is listed once, at the end.
    Remove(loadErrorAssets, asset);
    Move(asset, loadingAssets, loadErrorAssets);
}

void AssetSystem::OnAssetUnload(const IAsset& asset) {
    Remove(loadCompletedAssets, asset);
}

void AssetSystem::OnAssetDependencyLoad(const IAsset& asset) {
    loadingAssetDependencies.push_back(&asset);
}

void AssetSystem::OnAssetDependencyLoadCompleted(const IAsset& asset) {
    Move(asset, loadingAssetDependencies, loadCompletedAssetDependencies);
}

void AssetSystem::OnAssetDependencyLoadError(const IAsset& asset) {
    Move(asset, loadingAssetDependencies, loadErrorAssetDependencies);
}

void AssetSystem::OnAssetDependencyUnload(const IAsset& asset) {
    Remove(loadCompletedAssetDependencies, asset);
}

std::string AssetSystem::DebugPrintAssetsState() const {
    std::string text = "Assets dump:\n";
    AppendList(text, "Loading Assets", loadingAssets);
    AppendList(text, "Load Completed Assets", loadCompletedAssets);
    AppendList(text, "Error Assets", loadErrorAssets);
    return text;
}

std::string AssetSystem::DebugPrintInitializedAssets() const {
    const auto& logs = assetObjectInitializationLogs;
    std::string text = "There are " + std::to_string(logs.size()) + " AssetObjects initialized: \n";
    for (std::size_t i = 0; i < logs.size(); ++i) {
        const auto& asset = logs[i].assetObject;
        text += Numbered(i) + std::to_string(logs[i].frame) + " - " + logs[i].dateTime.ToText() + " - " +
                (asset ? asset->AssetGUID() + " - " + asset->AssetName() : " - ") + " \n " + logs[i].callStack + " \n";
    }
    return text;
}

std::string AssetSystem::DebugPrintInternalState() {
    std::string keys = "\n  Keys:\n", locations = "\n  Locations:\n";
    std::size_t index = 0;
    for (const std::string part : {"data", "scenes", "templates"}) {
        for (const std::string& name : Engine::Content::Names(part)) {
            const std::string key = part + "/" + name;
            keys += "    " + Numbered(index) + key + "\n";
            // The index moves on only here, after the key has used it, so a key and its location
            // carry the same number. The inner number is always 0 because each key gets one
            // location.
            locations += "    " + Numbered(index++) + "[" + key + "]\n        " + Numbered(0) + "[" +
                         Engine::Content::Find(part, name) + "]\n              [Content]\n              [" + name +
                         "]\n              [" + part + "]\n";
        }
    }
    return "Internal state of the content system:\n[" + Engine::Content::Folder() + "]\n" + keys + locations + "\n";
}

}  // namespace Pendra::Assets
