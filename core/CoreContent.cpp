/*
 * Makes the types of the application services known to the engine, so that files can name them.
 * The types are template arguments, so the lists are fixed when the program is built and need the
 * full headers included above. RegisterCoreContent is the one entry point and runs a helper for
 * each subject. Within the helpers, components go to ComponentRegistry::Register and data assets
 * to RegisterDataAssets. A new type therefore needs its header here and a place in the list that
 * fits its kind.
 */
#include "core/CoreContent.h"

#include "core/animation/AnimationEventHandler.h"
#include "core/animation/UISimpleAnimator.h"
#include "core/assets/AssetSystem.h"
#include "core/audio/AudioSystem.h"
#include "core/audio/ScenePlayers.h"
#include "core/authoring/ItemSpriteGenerator.h"
#include "core/authoring/ObjectPainterToolData.h"
#include "core/bounds/BoundsSystem.h"
#include "core/bounds/PolygonCollider.h"
#include "core/debugging/Autorunner.h"
#include "core/debugging/DebugFPSCounter.h"
#include "core/debugging/DebugOptimizationTests.h"
#include "core/debugging/DebugWidgets.h"
#include "core/debugging/DevelopmentPopup.h"
#include "core/debugging/EscapeQuitter.h"
#include "core/debugging/FreemoveCamera.h"
#include "core/debugging/HoleTester.h"
#include "core/debugging/ReleaseBuildDisabler.h"
#include "core/graphics/GraphicsSystem.h"
#include "core/graphics/LightmapLOD.h"
#include "core/pooling/PoolingSystem.h"
#include "core/scenes/LoadingProgress.h"
#include "core/scenes/SceneSystem.h"
#include "core/scenes/SceneUtilities.h"
#include "core/services/AdvertisementController.h"
#include "core/services/AnalyticsEvents.h"
#include "core/services/AnalyticsSystem.h"
#include "core/services/AppleSignInManager.h"
#include "core/services/NotificationSystem.h"
#include "core/settings/SettingsController.h"
#include "core/time/TimeSystem.h"
#include "engine/ComponentRegistry.h"
#include "engine/DataAssetFiles.h"
#include "engine/rendering/LineRenderer.h"
#include "engine/ui/ButtonWidget.h"
#include "engine/ui/TextWidget.h"

namespace Pendra {
namespace {

using Engine::ComponentRegistry;
using Engine::RegisterDataAssets;

// The using directive holds only inside this function, so the short names it opens cannot clash
// with those that the other helpers open from their own namespaces.
void RegisterGeneral() {
    using namespace Utilities;
    ComponentRegistry::Register<AnimationEventHandler, DevelopmentPopup, ReleaseBuildDisabler, UISimpleAnimator,
                                Time::TimeSystem>();
    ComponentRegistry::Register<Pooling::Pooled, Pooling::PoolingSystem>();
    ComponentRegistry::Register<Bounds::BoundsContext, Bounds::BoundsGroup, Bounds::BoundsSystem,
                                Bounds::PolygonCollider>();
}

void RegisterAssetsAndScenes() {
    ComponentRegistry::Register<Assets::AssetSystem, Scenes::LoadingProgress, Scenes::SceneSystem,
                                Puttwave::Utilities::SceneUtilities>();
    // AssetGroupsData is listed because it derives from DataAsset. The groups, entries and bake
    // info inside it are plain values reached through its fields, so they need no entry of their
    // own.
    RegisterDataAssets<Assets::AssetGroupsData, Scenes::GameSceneContextData, Scenes::GameSceneData>();
}

void RegisterEffects() {
    using namespace Audio;
    ComponentRegistry::Register<Graphics::GraphicsSystem, Graphics::LightmapLOD>();
    RegisterDataAssets<Graphics::EffectListData>();
    // The directive above opens Audio but not Puttwave::Audio, so the two players are written with
    // their full names.
    ComponentRegistry::Register<AudioMusicSystem, AudioSoundSystem, AudioSystem, Puttwave::Audio::AmbiencePlayer,
                                Puttwave::Audio::SoundPlayer>();
    RegisterDataAssets<AudioMusic, AudioSound>();
}

void RegisterServices() {
    using namespace Puttwave::GameAnalytics;
    ComponentRegistry::Register<AnalyticsSystem, GameAdvertisements::AdvertisementController,
                                GameServices::AppleSignInManager, Notifications::NotificationSystem>();
    // Each kind of event data is a type of its own, so a new kind has to join this list before
    // files can name it.
    RegisterDataAssets<AnalyticsAdsEventData, AnalyticsEventGroupData, AnalyticsFameRoadEventData,
                       AnalyticsLoaderEventConfigurationData, AnalyticsLoaderEventData, AnalyticsPrivacyPolicyEventData,
                       AnalyticsShopEventData, AnalyticsShotEventData, AnalyticsSimpleEventData,
                       AnalyticsTutorialEventConfigurationData, AnalyticsTutorialEventData, AnalyticsUpgradeEventData,
                       Notifications::NotificationData>();
}

void RegisterSettings() {
    using namespace Puttwave::Settings;
    ComponentRegistry::Register<SettingsController>();
    RegisterDataAssets<GraphicsPreset, PerformancePreset, SettingsData>();
}

void RegisterTools() {
    using namespace Debugging;
    using namespace ItemSpriteGeneration;
    ComponentRegistry::Register<ItemSpriteGenerator, ItemSpriteGeneratorObject>();
    RegisterDataAssets<GenerationSetup, ObjectPainter::ObjectPainterToolData>();
    // Nothing here depends on the kind of build: the debugging components are registered whenever
    // RegisterCoreContent runs.
    ComponentRegistry::Register<DebugFPSCounter, DebugOptimizationTests, UIDebugButton, UIDebugSeparator,
                                UIDebugToggle>();
    // HoleTester appears twice because the type sits in a scope of the same name.
    ComponentRegistry::Register<Puttwave::Debugging::EscapeQuitter, Puttwave::Debugging::FreemoveCamera,
                                Puttwave::Utilities::Autorunner, Puttwave::Utilities::HoleTester::HoleTester>();
}

}  // namespace

// The helpers take no arguments and return nothing, so none hands a result to the next.
void RegisterCoreContent() {
    RegisterGeneral();
    RegisterAssetsAndScenes();
    RegisterEffects();
    RegisterServices();
    RegisterSettings();
    RegisterTools();
}

}  // namespace Pendra
