/*
 * Checks that effects are found by name and taken from their pools, that a list refuses missing or
 * repeated names, and that baked light passes between levels of detail. The first test needs both
 * systems in the scene, since a request goes from GraphicsSystem through its list to the
 * PoolingSystem instance. The other two work without them.
 */
#include <gtest/gtest.h>

#include "core/graphics/GraphicsSystem.h"
#include "core/graphics/LightmapLOD.h"
#include "core/singletons/TestSystems.h"
#include "engine/ComponentRegistry.h"
#include "engine/rendering/DetailGroup.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/rendering/RenderingContent.h"

namespace Pendra::Graphics {
namespace {

using Engine::ParticleSystem;
using Engine::TrailRenderer;
using Utilities::AddSystem;
using Utilities::SetField;

TEST(GraphicsSystem, GivesAPooledEffectByItsName) {
    Engine::TestScene scene;
    Engine::RegisterRenderingContent();
    Engine::ComponentRegistry::Register<Pooling::Pooled>();
    AddSystem<Pooling::PoolingSystem>(scene);
    auto& dust = scene.Add<ParticleSystem>(scene.AddObject("Dust"));
    auto& splash = scene.Add<ParticleSystem>(scene.AddObject("Splash"));
    EffectListData effects;
    // The blank name falls back to that of the object, so the keys are Dust and Water; Splash is
    // not one, as an alias replaces the object's name.
    SetField(effects, "particles", std::vector<ParticleAliased>{{" ", &dust}, {"Water", &splash}});
    auto& system = AddSystem<GraphicsSystem>(scene, [&](auto& graphics) { SetField(graphics, "effects", &effects); });

    auto& water = system.Get<ParticleSystem>("Water", float3{1, 2, 3}, quaternion{});
    EXPECT_EQ(water.Transform().Position(), (float3{1, 2, 3}));
    EXPECT_NE(&water, &splash);
    Pooling::Pool::RecycleOrDestroy(water);
    EXPECT_EQ(&system.Get<ParticleSystem>("Water"), &water);

    EXPECT_NO_THROW(system.Get<ParticleSystem>("Dust", dust.Transform()));
    EXPECT_THROW(system.Get<ParticleSystem>("Splash"), std::out_of_range);
    EXPECT_THROW(system.Get<TrailRenderer>("Water"), std::out_of_range);
    EXPECT_THROW(system.Get<Engine::MeshRenderer>("Water"), std::invalid_argument);
}

TEST(EffectListData, NeedsANameOfItsOwnForEachEffect) {
    EffectListData effects;
    SetField(effects, "trails", std::vector<TrailAliased>{{"Ball", nullptr}, {"Ball", nullptr}});
    EXPECT_THROW(effects.Trails(), std::invalid_argument);
    // The failed call emptied its half-filled dictionary; otherwise Ball would still be in it and
    // the next call would return it without reading the new list.
    SetField(effects, "trails", std::vector<TrailAliased>{{"", nullptr}});
    EXPECT_THROW(effects.Trails(), std::invalid_argument);
}

TEST(LightmapLOD, SingleRenderersTakeOverTheLightOfTheBestLevel) {
    // With one renderer the best level passes on index 7 to levels 1 and 3; with two nothing is
    // copied. Level 2 has two renderers and is passed over both times.
    for (const std::size_t renderersOfBest : {1, 2}) {
        Engine::TestScene scene;
        std::vector<Engine::DetailGroup::Level> levels(4);
        const std::size_t counts[] = {renderersOfBest, 1, 2, 1};
        for (std::size_t i = 0; i < levels.size(); ++i) {
            while (levels[i].renderers.size() < counts[i]) {
                levels[i].renderers.push_back(&scene.Add<Engine::MeshRenderer>());
            }
        }
        levels[0].renderers[0]->BakedLighting.lightmapIndex = 7;
        Engine::GameObject& tree = scene.AddObject("Tree");
        tree.AddComponent<Engine::DetailGroup>().SetLevels(levels);
        // Added last, because it copies in Awake and must find the levels set by then.
        tree.AddComponent<LightmapLOD>();

        const int copied = renderersOfBest == 1 ? 7 : -1;
        EXPECT_EQ(levels[1].renderers[0]->BakedLighting.lightmapIndex, copied);
        EXPECT_EQ(levels[2].renderers[0]->BakedLighting.lightmapIndex, -1);
        EXPECT_EQ(levels[3].renderers[0]->BakedLighting.lightmapIndex, copied);
    }
}

}  // namespace
}  // namespace Pendra::Graphics
