#include "core/CoreContent.h"

#include "core/DevelopmentPopup.h"
#include "core/ReleaseBuildDisabler.h"
#include "core/TimeSystem.h"
#include "core/UISimpleAnimator.h"
#include "core/assets/AssetSystem.h"
#include "core/bounds/BoundsSystem.h"
#include "core/bounds/PolygonCollider.h"
#include "core/pooling/PoolingSystem.h"
#include "core/scenes/SceneSystem.h"
#include "core/scenes/SceneUtilities.h"
#include "engine/ComponentRegistry.h"
#include "engine/rendering/LineRenderer.h"
#include "engine/ui/ButtonWidget.h"
#include "engine/ui/TextWidget.h"

namespace Pendra {

void RegisterCoreContent() {
    Engine::ComponentRegistry::Register<
        Bounds::BoundsContext, Bounds::BoundsGroup, Bounds::BoundsSystem, Bounds::PolygonCollider, Pooling::Pooled,
        Pooling::PoolingSystem, Puttwave::Utilities::SceneUtilities, Scenes::SceneSystem, Time::TimeSystem,
        Utilities::DevelopmentPopup, Utilities::ReleaseBuildDisabler, Utilities::UISimpleAnimator>();
    Engine::RegisterDataAssets<Assets::AssetGroupsData, Scenes::GameSceneContextData, Scenes::GameSceneData>();
}

}  // namespace Pendra
