/*
 * Plays 1000 random shots on each physics level among the data assets and checks that there is
 * ground beneath the ball where each one ends. The solver and the world share one level, so the
 * ray that looks for the ground meets the same hole that the shot was played on. Limits on endless
 * and holed shots catch levels on which balls seldom stop or too often drop in.
 */
#include <gtest/gtest.h>

#include "app/GameContent.h"
#include "bench/RandomShots.h"
#include "engine/Content.h"
#include "engine/DataAsset.h"
#include "engine/TestScene.h"
#include "golf/data/PhysicsLevelData.h"
#include "golf/physics/GolfPhysicsSolver.h"

namespace Pendra::Puttwave {
namespace {

using namespace Physics;

TEST(Holes, EveryShotEndsAboveTheGround) {
    Engine::TestScene scene;
    RegisterGameContent();
    int levels = 0;
    for (const std::string& name : Engine::Content::Names("data")) {
        // The folder holds other data assets as well. The cast gives null for those, and they are
        // passed over.
        const auto* const data = dynamic_cast<PhysicsLevelData*>(&Engine::DataAssets::GetAny(name));
        if (!data) {
            continue;
        }
        ++levels;
        SCOPED_TRACE(name);
        const auto level = std::make_shared<PhysicsLevel>(data->CreatePhysicsLevel());
        const GolfPhysicsWorld world({.physicsLevel = level});
        GolfPhysicsSolver solver(level);
        RandomShots randomShots(world);
        int endless = 0, holed = 0;
        for (int i = 0; i < 1000; ++i) {
            const SolverShotInput shot = SolverShotInput::FromGolfBallShotInput(randomShots.Next());
            const SolverShotOutcome outcome = solver.CalculateShotOutcome(shot);
            ASSERT_FALSE(outcome.IsShotInvalid()) << shot.ToJson();
            // Such a shot was cut off before it ended, so its position is not checked. One in 1000
            // is let pass for each level.
            if (outcome.shotOutcomeType == SolverShotOutcomeType::EXCEEDED_MAX_SIMULATION_STEPS) {
                ++endless;
                continue;
            }
            holed += outcome.shotOutcomeType == SolverShotOutcomeType::BALL_IN_HOLE;
            const auto ground = world.Raycast({outcome.position, {0, -1, 0}, 1, true});
            EXPECT_TRUE(ground) << "fell through: " << shot.ToJson() << "\n" << outcome.ToString();
        }
        EXPECT_LE(endless, 1);
        EXPECT_LE(holed, 20);  // more, and the hole takes balls that pass by
    }
    // Fails if no asset was a level, in which case the loop would have checked nothing.
    EXPECT_GT(levels, 0);
}

}  // namespace
}  // namespace Pendra::Puttwave
