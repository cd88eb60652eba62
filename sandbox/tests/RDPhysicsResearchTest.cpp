/*
 * Plays the research component frame by frame in a test scene, with a level built in memory. The
 * fixture sets up ground, physics system, ball and target; each test then adds the component
 * through Add, with or without a line for the path, and checks the ball or that line after some
 * frames.
 */
#include "sandbox/RDPhysicsResearch.h"

#include <gtest/gtest.h>

#include "core/singletons/TestSystems.h"
#include "engine/input/Input.h"
#include "engine/rendering/LineRenderer.h"
#include "golf/gameplay/PhysicsSystem.h"

namespace Pendra::RD::Oskrel {
namespace {

using namespace Physics;
using Utilities::AddPrepared;
using Utilities::SetField;

// A ball on wide level ground, with a target 30 metres ahead.
class PhysicsResearch : public testing::Test {
protected:
    PhysicsResearch() {
        level.materialDatas = {&grass};
        PhysicsLevelSurfaceData& surface = level.physicsLevelSurfaceDatas.emplace_back();
        surface.vertices = {{-90, 0, -90}, {90, 0, -90}, {90, 0, 90}, {-90, 0, 90}};
        // Both triangles are wound so that the cross product of their first two edges from vertex
        // 0 points up.
        surface.indices = {0, 2, 1, 0, 3, 2};
        level.bounds.emplace().push_back({surface.vertices});
        // Far below the ground at height 0, which keeps the hole out of the shot's way.
        level.physicsHoleData.emplace().position.y = -50;
        level.killZoneYPosition = -10;
        level.spawnPointsData.emplace().spawnPointDatas = {{"0", "Tee", {0, 0.05f, 0}}};
        // Added in the constructor, so the system is there before a test adds the research.
        AddPrepared<PhysicsSystem>(scene, [&](PhysicsSystem& system) {
            SetField(system, "automaticallyAssignAsInstance", true);
            SetField(system, "physicsMaterialDatas", std::vector<Ref<PhysicsMaterialData>>{&grass});
        });
        target.SetPosition({0, 0, 30});
    }

    RDPhysicsResearch& Add(Ref<Engine::LineRenderer> path) {
        return AddPrepared<RDPhysicsResearch>(scene, [&](RDPhysicsResearch& research) {
            SetField(research, "ballTransform", Ref(&ball));
            SetField(research, "targetTransform", Ref(&target));
            SetField(research, "simulationLineRenderer", path);
            // Set during preparation, so that the level is there before the first frame is played.
            research.SetPhysicsLevelData(&level);
        });
    }

    // Must stay above ball and target, whose initialisers add objects to it.
    Engine::TestScene scene;
    PhysicsMaterialData grass;
    PhysicsLevelData level;
    Engine::Transform& ball = scene.AddObject().Transform();
    Engine::Transform& target = scene.AddObject().Transform();
};

TEST_F(PhysicsResearch, ShootsAtTheTargetWhenSpaceIsPressed) {
    const RDPhysicsResearch& research = Add(nullptr);
    scene.PlayFrame();
    EXPECT_TRUE(research.IsBallReady());
    auto& input = Engine::Input::Devices();
    input.Feed({.kind = Engine::InputEvent::Kind::KeyPressed, .key = Engine::Key::Space});
    scene.PlayFrame();
    // The key is down for a single frame, so the long play that follows runs without it.
    input.ReleaseAll();
    input.BeginFrame(1, {64, 64});
    scene.PlaySeconds(1);
    EXPECT_FALSE(research.IsBallReady());
    // After one second the ball is still in flight, well above the ground.
    EXPECT_GT(ball.Position().y, 3);
    EXPECT_EQ(ball.Position(), research.GolfPhysics().BallPosition());
    scene.PlaySeconds(20);
    EXPECT_TRUE(research.IsBallReady());
    // The target stands at 30, but the ball comes to rest beyond it.
    EXPECT_GT(ball.Position().z, 30);
}

TEST_F(PhysicsResearch, DrawsThePredictedPathFromTheFourthStepOn) {
    auto& path = scene.Add<Engine::LineRenderer>();
    const RDPhysicsResearch& research = Add(&path);
    scene.PlayFrames(3);
    EXPECT_EQ(path.PositionCount(), 0);
    scene.PlayFrames(1);
    // The simulation may need more than one frame, so after the fourth either a running one or a
    // drawn path will do.
    EXPECT_TRUE(research.GolfPhysics().GolfBallShotSimulator().IsSimulating() || path.PositionCount() > 0);
    scene.PlayFrames(120);
    ASSERT_GT(path.PositionCount(), 100);
    EXPECT_EQ(path.Positions()[0], ball.Position());
    // The line has one point for each entry of the simulated path, beginning at the ball.
    EXPECT_EQ(path.PositionCount(), research.GolfPhysics().GolfBallShotSimulator().GolfBallPath().Count());
}

}  // namespace
}  // namespace Pendra::RD::Oskrel
