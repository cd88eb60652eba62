// Loads many assets side by side.
#pragma once

#include <functional>
#include <vector>

#include "core/assets/IAsset.h"
#include "engine/Routine.h"

namespace Pendra::Assets {

class AssetDownloaderProcessor {
public:
    using AssetObjects = std::vector<Ref<IAssetObject>>;

    static constexpr int parallelDownloadCount = 10;
    static constexpr float loadingTimeOut = 600;  // seconds

    // Starts one load in each frame while fewer than ten are under way, and ends when all have ended or after the
    // time-out. Then onError hears which assets are missing, if any, and OnLoadFinish is called in every case.
    static Engine::Routine DownloadAssetsParalleled(AssetObjects assets, std::function<void()> OnLoadFinish = {},
                                                    std::function<void(const AssetObjects& missing)> onError = {});
};

}  // namespace Pendra::Assets
