/*
 * Compares what the hole scenes would export now with the data assets that the game plays with.
 * For each scene whose name ends in "Hole", the test exports the level and gets the stored one of
 * the same name. A difference means that the stored file is out of date, and the message names the
 * command that writes it again.
 */
#include <gtest/gtest.h>

#include "app/GameContent.h"
#include "engine/Content.h"
#include "engine/TestScene.h"
#include "golf/gameplay/PhysicsLevelExporter.h"

namespace Pendra::Puttwave {
namespace {

using Physics::FoliageData, Physics::PhysicsLevelData, Physics::PhysicsLevelExporter;

// Turned trees may stand a hair elsewhere on another machine.
bool AreNear(const std::vector<FoliageData>& a, const std::vector<FoliageData>& b) {
    return std::ranges::equal(a, b, [](const FoliageData& x, const FoliageData& y) {
        return x.Acceleration == y.Acceleration && x.SpeedMultiplier == y.SpeedMultiplier &&
               std::ranges::equal(x.Fragments, y.Fragments, [](const auto& one, const auto& other) {
                   // Both differences share one limit: 0.0006 in position and 0.0005 in radius
                   // make 0.0011 and are too much. Fragments are compared pairwise, so their
                   // number and order have to agree.
                   return Distance(one.Position, other.Position) + std::abs(one.Radius - other.Radius) < 0.001f;
               });
    });
}

TEST(LevelExport, HolesFeelAsTheyLook) {
    RegisterGameContent();
    int holes = 0;
    for (const std::string& name : Engine::Content::Names("scenes")) {
        if (!name.ends_with("Hole")) {
            continue;
        }
        Engine::TestScene scene;
        Engine::SceneManager::Load(name);
        const auto* exporter = Engine::FindObjectOfType<PhysicsLevelExporter>();
        if (!exporter) {
            continue;
        }
        PhysicsLevelData seen = exporter->Export();
        const auto& felt = Engine::DataAssets::Get<PhysicsLevelData>(seen.Name());
        EXPECT_TRUE(AreNear(seen.foliageDatas, felt.foliageDatas)) << "Run export-levels " << name;
        // The foliage has passed its looser comparison by now or been reported, so it is made
        // equal to keep it out of the exact one.
        seen.foliageDatas = felt.foliageDatas;
        EXPECT_TRUE(Same(seen, felt)) << "Run export-levels " << name;
        ++holes;
    }
    EXPECT_GE(holes, 3);
}

}  // namespace
}  // namespace Pendra::Puttwave
