/*
 * Loads a list of assets from a routine that looks at its work once in each frame. A counter
 * shared with the load callbacks tells it how many loads are under way, and a clock built from
 * frame times bounds the wait. When the loop ends, the assets themselves are asked whether they
 * are loaded, so failed and unfinished loads are reported alike.
 */
#include "core/assets/AssetDownloaderProcessor.h"

#include <memory>

#include "core/debugging/DevelopmentPopup.h"
#include "core/time/TimeSystem.h"
#include "engine/Log.h"

namespace Pendra::Assets {
namespace {

using AssetObjects = AssetDownloaderProcessor::AssetObjects;

// Loads may end after the routine that started them, so the count is theirs, too.
void Load(IAssetObject& asset, const std::shared_ptr<int>& inFlight) {
    // Counted before the call, so that a callback that runs at once finds its load already
    // counted.
    ++*inFlight;
    asset.LoadAny([inFlight](Referable*) { --*inFlight; }, [inFlight](const std::string&) { --*inFlight; });
}

void ShowTimeOut(float seconds, std::size_t started, std::size_t count) {
    Utilities::DevelopmentPopup::Show("AssetDownloaderProcessor",
                                      "Timed out after " + std::to_string(static_cast<int>(seconds)) + "s! " +
                                          std::to_string(started) + "/" + std::to_string(count) +
                                          " assets loaded.\nThis is critical, do not expect the game to work if you "
                                          "see this.",
                                      "OK");
}

AssetObjects Missing(const AssetObjects& assets) {
    AssetObjects missing;
    std::string names;
    for (const auto& asset : assets) {
        // Null entries are passed over and do not count as missing.
        if (asset && !asset->IsLoaded()) {
            missing.push_back(asset);
            names += " " + asset->AssetGUID();
        }
    }
    if (!missing.empty()) {
        Engine::LogWarning("Assets that could not be loaded:" + names);
    }
    return missing;
}

}  // namespace

// The list is taken by value, so the routine keeps its own references to the assets across frames.
Engine::Routine AssetDownloaderProcessor::DownloadAssetsParalleled(
    AssetObjects assets, std::function<void()> OnLoadFinish, std::function<void(const AssetObjects& missing)> onError) {
    const auto inFlight = std::make_shared<int>(0);
    std::size_t next = 0;
    float elapsed = 0;
    for (bool isLoading = true; isLoading;) {
        if (next < assets.size()) {
            if (*inFlight < parallelDownloadCount) {
                // The index moves on even for a null entry, which uses up its frame without
                // starting a load.
                if (const Ref<IAssetObject> asset = assets[next++]) {
                    Load(*asset, inFlight);
                }
            }
        } else if (*inFlight == 0) {
            isLoading = false;
        }
        if (elapsed < loadingTimeOut) {
            elapsed += Time::TimeSystem::DeltaTime();
        } else {
            ShowTimeOut(elapsed, next, assets.size());
            isLoading = false;
        }
        // Also reached in the last pass: an empty list still waits one frame before OnLoadFinish.
        co_await Engine::EndOfFrame();
    }

    const AssetObjects missing = Missing(assets);
    if (!missing.empty() && onError) {
        onError(missing);
    }
    if (OnLoadFinish) {
        OnLoadFinish();
    }
}

}  // namespace Pendra::Assets
