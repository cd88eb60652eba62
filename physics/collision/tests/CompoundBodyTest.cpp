/*
 * Steps a spinning compound once, without gravity, and compares its box in the broad phase with
 * the places of its children. The box must hold both balls at the pose after the step and after a
 * further turn. It must also stay within a fixed size, however fast the spin, from 0 up to 1000.
 */
#include <gtest/gtest.h>

#include "physics/collision/Compound.h"
#include "physics/core/tests/TestWorld.h"

using namespace TorvekPhysics;

namespace {

// Two balls on a rod that spins about Z.
TEST(CompoundBody, BoxHoldsTheChildrenOnTheirWayRound) {
    for (const float spin : {0.0f, 0.5f, 10.0f, 1000.0f}) {
        TestWorld world({}, {.gravity = {0, 0, 0}});
        Simulation& simulation = *world.simulation;
        const TypedIndex sphere = simulation.Shapes.Add(Sphere{1});
        Compound compound;
        compound.Children = world.pool.Take<CompoundChild>(2);
        compound.Children[0] = {sphere, RigidPose({-2, 0, 0})};
        compound.Children[1] = {sphere, RigidPose({2, 0, 0})};

        BodyInertia inertia;
        inertia.InverseMass = 1;
        BodyDescription description = BodyDescription::CreateDynamic(
            {5, 0, 0}, inertia, {simulation.Shapes.Add(compound), 0, {ContinuousDetectionMode::Passive, 0, 0}},
            {-1, 32});
        description.Velocity.Angular = {0, 0, spin};
        const BodyHandle body = simulation.Bodies.Add(description);  // the first and only one
        world.Step();

        const int leaf = simulation.Bodies.ActiveSet().Collidables[0].BroadPhaseIndex;
        const Trees::NodeChild& box = simulation.BroadPhase.GetActiveBounds(leaf);
        // Capped at half a radian, so at high spins only the first part of the next step's turn is
        // checked.
        const quaternion turnOfNextStep = AxisAngle({0, 0, 1}, std::min(spin * TestWorld::dt, 0.5f));
        for (const quaternion turn : {quaternion{}, turnOfNextStep}) {
            for (const CompoundChild& child : compound.Children) {
                const float3 center =
                    float3{5, 0, 0} + Rotate(turn * world.Pose(body).Orientation, child.LocalPose.Position);
                // The balls have a radius of 1; the missing 0.001 leaves room for rounding.
                EXPECT_LE(box.Min.x, center.x - 0.999f) << spin;
                EXPECT_LE(box.Min.y, center.y - 0.999f) << spin;
                EXPECT_GE(box.Max.x, center.x + 0.999f) << spin;
                EXPECT_GE(box.Max.y, center.y + 0.999f) << spin;
            }
        }
        // No child gets further than across its circle.
        EXPECT_LE(box.Max.x - 5, 2 + 1 + 4.001f) << spin;
        // The arm of 2 and the radius of 1 give the furthest reach without expansion, and 4 is the
        // diameter of the circle that the centres run on. The body stands at y = 0, so nothing is
        // subtracted here.
        EXPECT_LE(box.Max.y, 2 + 1 + 4.001f) << spin;
    }
}

}  // namespace
