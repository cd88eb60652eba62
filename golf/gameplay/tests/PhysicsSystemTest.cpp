/*
 * Checks how ground materials are linked to the game's data, what a grid of debug rays meets on
 * the same ground, and how level documents are read. Both tests start from TwoSquares, a small
 * level with two flat surfaces, one for each material.
 */
#include "golf/gameplay/PhysicsSystem.h"

#include <gtest/gtest.h>

#include "core/singletons/TestSystems.h"
#include "engine/rendering/RenderingContent.h"
#include "engine/tests/TestFolder.h"
#include "golf/gameplay/PhysicsGridDebugRaycaster.h"

namespace Pendra::Physics {
namespace {

using Utilities::AddPrepared;
using Utilities::SetField;

// Level grass and sand around the origin.
PhysicsLevelData TwoSquares(PhysicsMaterialData& grass, PhysicsMaterialData& sand) {
    PhysicsLevelData level;
    // The level refers to the caller's materials, which must stay alive while it is used.
    level.materialDatas = {&grass, &sand};
    for (const int material : {0, 1}) {
        // Grass spans x from -20 to 0 and sand from 0 to 20, both with z from -9 to 9.
        const float x = material * 20.0f;
        PhysicsLevelSurfaceData& surface = level.physicsLevelSurfaceDatas.emplace_back();
        surface.vertices = {{x - 20, 0, -9}, {x, 0, -9}, {x, 0, 9}, {x - 20, 0, 9}};
        // Two triangles share the diagonal from 0 to 2, wound so that the cross product of their
        // edges points up.
        surface.indices = {0, 2, 1, 0, 3, 2};
        surface.materialIndex = material;
    }
    level.bounds.emplace();
    level.physicsHoleData.emplace().position.y = -50;
    level.spawnPointsData.emplace().spawnPointDatas = {{"0", "Tee", {-7, 0.05f, 3}}};
    return level;
}

TEST(PhysicsSystem, KnowsTheMaterialsOfTheGround) {
    Engine::TestScene scene;
    PhysicsMaterialData grass, sand, anything, ownSand;
    grass.materialName = "Grass";
    sand.materialName = ownSand.materialName = "Sand";
    auto& system = AddPrepared<PhysicsSystem>(scene, [&](PhysicsSystem& prepared) {
        SetField(prepared, "automaticallyAssignAsInstance", true);
        // Nothing here is named "Grass", so grass falls back to the first entry, while "Sand"
        // finds its own.
        SetField(prepared, "physicsMaterialDatas", std::vector<Ref<PhysicsMaterialData>>{&anything, &ownSand});
    });
    system.CreatePhysicsWorld({}, TwoSquares(grass, sand));
    const auto& materials = system.GolfPhysics()->PhysicsLevel().physicsMaterials;
    EXPECT_EQ(system.ToPhysicsMaterialData(materials[0]), Ref(&anything));
    EXPECT_EQ(system.ToPhysicsMaterialData(materials[1]), Ref(&ownSand));
    // The fallback serves only names on the ground; a material with another name gives null.
    EXPECT_FALSE(system.ToPhysicsMaterialData({}));

    Engine::RegisterRenderingContent();
    Engine::LineRenderer& line = scene.Add<Engine::LineRenderer>();
    auto& grid = AddPrepared<Debug::PhysicsGridDebugRaycaster>(scene, [&](Debug::PhysicsGridDebugRaycaster& prepared) {
        prepared.Transform().SetPosition({-15, 4, 0});
        SetField(prepared, "size", float2{40, 40});
        SetField(prepared, "lineRendererPrefab", Ref(&line));
    });
    grid.RaycastGrid();
    const auto rays = grid.GetComponentsInChildren<Engine::LineRenderer>();
    // Sixteen lines are four by four, 10 apart on a grid of 40 by 40. The second starts at x = -15
    // + 10 = -5, above the grass, and ends on it at height 0.
    ASSERT_EQ(rays.size(), 16u);
    EXPECT_EQ(rays[1]->Name(), "[1] Line Renderer");
    EXPECT_EQ(rays[1]->Positions()[0], (float3{-5, 4, 0}));
    EXPECT_NEAR(rays[1]->Positions()[1].y, 0, 1e-4f);
    // The last one meets no ground and ends 10 below its start, at 4 - 10 = -6.
    EXPECT_NEAR(rays[15]->Positions()[1].y, -6, 1e-4f);
}

TEST(PhysicsSystem, ImportsLevelDocuments) {
    const Engine::TestFolder folder;
    PhysicsMaterialData grass, sand;
    // Written by the exporter and read back, so both surfaces must survive the round trip.
    folder.Write("Level.json", PhysicsLevel::Export(TwoSquares(grass, sand).CreatePhysicsLevel()));
    folder.Write("Broken.json", "{");
    EXPECT_EQ(PhysicsSystem::ImportFromFile(folder / "Level.json")->levelSurfaces.size(), 2u);
    // A document that can't be parsed and a file that isn't there both give none, not an
    // exception.
    EXPECT_FALSE(PhysicsSystem::ImportFromFile(folder / "Broken.json"));
    EXPECT_FALSE(PhysicsSystem::ImportFromFile(folder / "Missing.json"));
}

}  // namespace
}  // namespace Pendra::Physics
