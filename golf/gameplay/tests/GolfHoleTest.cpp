/*
 * Checks the hole's ray test and flag, and how the ball's look follows its movement. Each test
 * builds a scene of its own and fills private fields by name through SetField.
 */
#include "golf/gameplay/GolfHole.h"

#include <gtest/gtest.h>

#include "core/singletons/TestSystems.h"
#include "engine/rendering/MeshRenderer.h"
#include "golf/gameplay/GolfBall.h"

namespace Pendra::Puttwave {
namespace {

using Utilities::AddPrepared;
using Utilities::SetField;

TEST(GolfHole, IsMetByRaysNearItsTarget) {
    Engine::TestScene scene;
    Engine::Transform& target = scene.AddObject().Transform();
    target.SetPosition({0, 2, 0});
    auto& hole = scene.Add<GolfHole>();
    SetField(hole, "targetTransform", Ref(&target));
    float3 place;
    // The target lies at height 2, so a ray straight down meets it there. The reach sideways ends
    // between 0.39 and 0.41.
    EXPECT_TRUE(hole.Raycast({{0.39f, 5, 0}, {0, -1, 0}}, place));
    EXPECT_EQ(place, (float3{0.39f, 2, 0}));
    EXPECT_FALSE(hole.Raycast({{0.41f, 5, 0}, {0, -1, 0}}, place));
    // A level ray stays at height 5 and an upward one leads away. Neither meets the hole, and the
    // place is zeroed, not left from the hit above.
    for (const float3 direction : {float3{1, 0, 0}, float3{0, 1, 0}}) {
        EXPECT_FALSE(hole.Raycast({{0, 5, 0}, direction}, place));
        EXPECT_EQ(place, float3());
    }
}

TEST(GolfHole, TurnsItsFlagWithTheWind) {
    Engine::TestScene scene;
    Engine::Transform& flag = scene.AddObject().Transform();
    auto& hole = scene.Add<GolfHole>();
    SetField(hole, "flagTransform", Ref(&flag));
    hole.SetFlagInWindDirection(3, 4);
    // The wind (3, 4) has length 5, which gives (0.6, 0.8); the flag's right side points against
    // it.
    EXPECT_LT(Distance(flag.Right(), {-0.6f, 0, -0.8f}), 1e-5f);
    // No wind has no direction, so the flag keeps its turn.
    hole.SetFlagInWindDirection(0, 0);
    EXPECT_LT(Distance(flag.Right(), {-0.6f, 0, -0.8f}), 1e-5f);
}

TEST(GolfBall, RollsAsItMoves) {
    Engine::TestScene scene;
    auto& look = scene.Add<Engine::MeshRenderer>();
    auto& ball = AddPrepared<GolfBall>(
        scene, [&](GolfBall& prepared) { SetField(prepared, "ballRenderer", Ref<Engine::Renderer>(&look)); });
    ball.SetPosition({1, 0, 0});
    scene.PlayFrame();
    // One unit along x turns the ball by 50 degrees about z.
    EXPECT_LT(Distance(ball.Transform().Up(), Rotate(EulerDegrees({0, 0, -50}), {0, 1, 0})), 1e-5f);
    // Without a further move a second frame must add no turn.
    scene.PlayFrame();
    EXPECT_LT(Distance(ball.Transform().Up(), Rotate(EulerDegrees({0, 0, -50}), {0, 1, 0})), 1e-5f);
}

}  // namespace
}  // namespace Pendra::Puttwave
