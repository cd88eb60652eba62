/*
 * Fills level data by hand and checks what CreatePhysicsLevel makes of it, including its refusal
 * of incomplete data. The tests start from the least data that still converts and add or remove
 * single parts. The last one looks at how spawn points are grouped before and after conversion.
 */
#include "golf/data/PhysicsLevelData.h"

#include <gmock/gmock-matchers.h>
#include <gtest/gtest.h>

#include "engine/TestScene.h"
#include "golf/data/SpawnPoint.h"

namespace Pendra::Physics {
namespace {

using testing::ElementsAre;

// These three parts are optional values and are filled with defaults here, so that a test can take
// one away.
PhysicsLevelData EmptyLevel() {
    PhysicsLevelData data;
    data.spawnPointsData.emplace();
    data.bounds.emplace();
    data.physicsHoleData.emplace();
    return data;
}

TEST(PhysicsLevelData, BecomesALevel) {
    PhysicsMaterialData sand;
    sand.materialName = "Sand";
    sand.clubType = Puttwave::ClubType::Sand;
    sand.afterFirstBounceVelocityDamping = 0.5f;

    PhysicsLevelData data = EmptyLevel();
    // Holds the address of the local material, which must outlive the conversion.
    data.materialDatas = {&sand};
    data.physicsLevelSurfaceDatas = {{"Bunker", {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}, {1, 1, 1}, {2, 1, 0}, {}, 0}};
    data.capsuleShapeDatas = {{{1, 2, 3}, {0, 1, 0, 0}, 0.5f, 4, 0}};
    data.foliageDatas = {{-2, 0.5f, {{{1, 1, 1}, 3}}}};
    data.spawnPointsData->spawnPointDatas = {{"3", "Tee", {4, 5, 6}, 0, true, false}};
    data.bounds = {{{{0, 0, 0}, {8, 0, 0}, {0, 0, 8}}}};
    data.physicsHoleData = {0.25f, {1, -1, 1}, {1, 0, 1}};

    const PhysicsLevel level = data.CreatePhysicsLevel();
    EXPECT_EQ(level.physicsMaterials[0].clubTypeByte, 3);
    EXPECT_EQ(level.physicsMaterials[0].afterTheFirstBounceVelocityDamping, 0.5f);
    EXPECT_EQ(level.levelSurfaces[0].vertices, data.physicsLevelSurfaceDatas[0].vertices);
    EXPECT_THAT(level.levelSurfaces[0].indices, ElementsAre(2, 1, 0));
    EXPECT_EQ(level.levelSurfaces[0].tranlsation, (float3{1, 1, 1}));
    EXPECT_EQ(level.capsuleShapes[0].length, 4);
    EXPECT_EQ(level.foliages[0].Fragments[0].Acceleration(), -2);
    // The point is found by its group and name joined: Tee and 3.
    EXPECT_EQ(level.spawnPoints.GetPoint("Tee3")->position, (float3{4, 5, 6}));
    // Within the triangle of the bounds, whose long side runs where x + z = 8.
    EXPECT_TRUE(level.bounds.IsInBounds({1, 0, 1}));
    EXPECT_EQ(level.physicsHole.entrancePosition, (float3{1, 0, 1}));
}

TEST(PhysicsLevelData, TellsWhatItLacks) {
    EXPECT_NO_THROW(EmptyLevel().CreatePhysicsLevel());
    PhysicsLevelData withoutHole = EmptyLevel(), withoutMaterial = EmptyLevel();
    withoutHole.physicsHoleData.reset();
    // An entry that refers to no material, unlike the empty list, which converts.
    withoutMaterial.materialDatas.emplace_back();
    EXPECT_THROW(withoutHole.CreatePhysicsLevel(), std::invalid_argument);
    EXPECT_THROW(withoutMaterial.CreatePhysicsLevel(), std::invalid_argument);
}

TEST(SpawnPointManagerData, TellsGroupsApartByTheirWholeName) {
    const SpawnPointManagerData data{{{"1", "Tee"}, {"2", "Tee1"}, {"3", "Tee"}}};
    EXPECT_EQ(data.GetGroup("Tee").size(), 2u);
    // Once converted, the group Tee takes in the point of Tee1 as well, hence three and not two.
    EXPECT_EQ(data.ToPhysicsSpawnPoints().GetGroup("Tee").size(), 3u);
}

}  // namespace
}  // namespace Pendra::Physics
