/*
 * Checks that the boxes given to moving shapes hold them for a whole step. The first test compares
 * the expansion with worked numbers, the next two sample the motion of a point between the start
 * and the end of a step and look for it in the box, and the last sends a mix of shapes through the
 * world's own update.
 */
#include <gtest/gtest.h>

#include "physics/collision/Capsule.h"
#include "physics/collision/SweepBounds.h"
#include "physics/core/BoundingBoxBatcher.h"
#include "physics/core/tests/TestWorld.h"

namespace TorvekPhysics {
namespace {

// Stands for no cap on the expansion.
constexpr float largest = std::numeric_limits<float>::max();

void ExpectNear(float3 actual, float3 expected, float tolerance = 1e-5f) {
    EXPECT_LT(Distance(actual, expected), tolerance) << actual.x << ' ' << actual.y << ' ' << actual.z;
}

TEST(BoundsExpansion, CoversTheMotionOfOneStep) {
    struct Case {
        float3 linear, angular;
        float dt, radius, angularLimit, cap;
        float3 min, max;
    };
    // Linear motion stretches one side, turning stretches all of them. In the third case a turn of
    // 0.1 at radius 1 moves a point by at most the chord 2 * sin(0.05) = 0.0999583, and the fall
    // of 0.2 adds to that below: -0.2999583. In the last case 0.2 + 0.0999583 exceeds the cap and
    // becomes 0.15, while the other sides stay under it.
    const Case cases[] = {
        {{}, {}, 1, 1, 1, largest, {}, {}},
        {{2, 0, 0}, {}, 0.5f, 1, 1, largest, {}, {1, 0, 0}},
        {{0, -2, 0},
         {0, 1, 0},
         0.1f,
         1,
         1,
         largest,
         {-0.0999583f, -0.2999583f, -0.0999583f},
         {0.0999583f, 0.0999583f, 0.0999583f}},
        {{},
         {9, 0, 0},
         1,
         2,
         5,
         largest,
         {-2.0000708f, -2.0000708f, -2.0000708f},
         {2.0000708f, 2.0000708f, 2.0000708f}},
        {{}, {9, 0, 0}, 1, 2, 0, largest, {}, {}},  // a sphere
        {{2, 0, 0},
         {0, 1, 0},
         0.1f,
         1,
         1,
         0.15f,
         {-0.0999583f, -0.0999583f, -0.0999583f},
         {0.15f, 0.0999583f, 0.0999583f}},
    };
    for (const Case& c : cases) {
        const auto expansion =
            BoundingBoxHelpers::GetBoundsExpansion(c.linear, c.angular, c.dt, c.radius, c.angularLimit, c.cap);
        ExpectNear(expansion.Min, c.min);
        ExpectNear(expansion.Max, c.max);
    }
}

TEST(BoundsExpansion, LocalBoxHoldsAShapeWhileBothBodiesTurn) {
    // A point of body A, seen from body B. Both turn, and A flies past.
    const float3 positionA{2, 1, -1}, velocityA{1, -3, 2}, point{0.5f, 0.2f, 0.1f};
    const float3 spinA{2, 5, -1}, spinB{-1, 2, 3};
    constexpr float dt = 0.1f;
    const float radius = Length(point);
    // The box starts as the bare point, so whatever room it has afterwards comes from the
    // expansion.
    Vector3Wide min = Broadcast(positionA + point), max = min;
    BoundingBoxHelpers::ExpandLocalBoundingBoxes(min, max, Splat(0.0f), Broadcast(positionA), Broadcast(velocityA),
                                                 Broadcast(spinA), Broadcast(spinB), dt, Splat(radius), Splat(radius),
                                                 Splat(largest));
    for (float t = 0; t <= dt; t += dt / 16) {
        const float3 world = positionA + velocityA * t + Rotate(AxisAngle(Normalize(spinA), Length(spinA) * t), point);
        // B stays at the origin and starts unturned, so seeing the point from B means turning it
        // back by B's own turn.
        const float3 local = Rotate(AxisAngle(Normalize(spinB), -Length(spinB) * t), world);
        // The minimum equals the box's corner just when no coordinate lies beyond it. There is no
        // tolerance, since a box that is too small by a little could miss a contact.
        EXPECT_EQ(Min(local, ReadFirst(min)), ReadFirst(min)) << t;
        EXPECT_EQ(Max(local, ReadFirst(max)), ReadFirst(max)) << t;
    }
}

TEST(BoundsExpansion, SweptBoxHoldsAChildWhileBothBodiesTurn) {
    // A point of a child of body A, seen from body B.
    const BodyVelocity velocityA({1, -3, 2}, {2, 5, -1}), velocityB({2, 1, 0}, {-1, 2, 3});
    const quaternion orientationB = AxisAngle(Normalize(float3{3, 1, 2}), 0.8f);
    const float3 offsetB{1, 2, -1}, point{0.05f, 0.02f, 0.01f};
    constexpr float dt = 0.15f;
    const auto turned = [](float3 spin, float t, float3 v) {
        return Rotate(AxisAngle(Normalize(spin), Length(spin) * t), v);
    };
    // The children lie at A's centre, beside it, right at the centre of B, and away from B.
    for (const float3 child : {float3{}, float3{0, 1, 0}, offsetB, float3{-3, 1, 2}}) {
        const float radius = Length(point);
        // The child's box is a single point, given in the axes that B has at the start.
        const float3 pointInB = Rotate(Conjugate(orientationB), point);
        const auto [box, sweep] = BoundingBoxHelpers::GetLocalBoundingBoxForSweep(
            {{pointInB, pointInB}, {radius, radius}}, child, velocityA, offsetB, orientationB, velocityB, dt);
        for (float t = 0; t <= dt; t += dt / 16) {
            // Where the point is from B's centre, in the world's axes: the relative linear motion,
            // plus the child carried around by A's spin.
            const float3 fromB =
                (velocityA.Linear - velocityB.Linear) * t + turned(velocityA.Angular, t, child + point) - offsetB;
            // The box covers the turning, while the linear part is returned apart as the sweep, so
            // the sweep up to t is taken off before the comparison.
            const float3 local = Rotate(Conjugate(orientationB), turned(velocityB.Angular, -t, fromB)) - sweep * t;
            EXPECT_EQ(Min(local, box.Min), box.Min) << t;
            EXPECT_EQ(Max(local, box.Max), box.Max) << t;
        }
    }
}

TEST(BoundingBoxBatcher, GivesEveryBodyItsBoxWhateverTheMixOfShapes) {
    TestWorld world({}, {{}});
    std::vector<BodyHandle> bodies;
    // Makes 17 spheres, 17 boxes and 16 capsules in turn. Since 17 is no multiple of four, some
    // bundles of four lanes stay partly filled.
    for (int i = 0; i < 50; ++i) {
        const float3 position{float(i), 0, 0};
        bodies.push_back(i % 3 == 0   ? world.AddBody(Sphere(0.5f), position)
                         : i % 3 == 1 ? world.AddBody(Box(1, 2, 3), position, {0, 600, 0})
                                      : world.AddBody(Capsule(0.5f, 2), position, {0, 0, -0.6f}));
    }
    world.simulation->IntegrateBodiesAndUpdateBoundingBoxes(TestWorld::dt, nullptr);
    for (int i = 0; i < 50; ++i) {
        // The handle can serve as the index here because no body has been removed or moved.
        const Collidable& collidable = world.simulation->Bodies.ActiveSet().Collidables[bodies[i].Value];
        const Trees::NodeChild& box = world.simulation->BroadPhase.GetActiveBounds(collidable.BroadPhaseIndex);
        const float3 centre = world.Pose(bodies[i]).Position;
        // A discrete body's box grows by its margin at most, on the leading side only.
        const float3 half = i % 3 == 0   ? float3{0.5f, 0.5f, 0.5f}
                            : i % 3 == 1 ? float3{0.5f, 1, 1.5f}
                                         : float3{0.5f, 1.5f, 0.5f};
        // At a sixtieth of a second per step, the boxes' speed of 600 would add 10 units, which
        // the margin cuts short. The capsules' 0.6 adds just 0.01 and stays whole.
        const float3 ahead = i % 3 == 1 ? float3{0, TestWorld::margin, 0} : float3{};
        const float3 behind = i % 3 == 2 ? float3{0, 0, 0.01f} : float3{};
        ExpectNear(box.Min, centre - half - behind);
        ExpectNear(box.Max, centre + half + ahead);
    }
}

}  // namespace
}  // namespace TorvekPhysics
