// How assets report to the registry. For the source files of this folder.
#pragma once

#include "core/assets/AssetSystem.h"

namespace Pendra::Assets {

// Without a registry, as in a scene that is looked at by itself, nobody is told.
inline void Report(void (AssetSystem::*event)(const IAsset&), const IAsset& asset) {
    if (const auto registry = AssetSystem::Instance()) {
        ((*registry).*event)(asset);
    }
}

}  // namespace Pendra::Assets
