/*
 * Checks how poses advance in a step, from the mathematics of a single body up to the split into
 * jobs. Rotations are compared with a reference computed in double precision, bundles with the
 * same bodies integrated one at a time, and a freely spinning brick shows how well each angular
 * mode keeps momentum. The last test collects the jobs that are handed to workers.
 */
#include "physics/core/PoseIntegration.h"

#include <gtest/gtest.h>

#include <numbers>
#include <random>

#include "physics/core/PoseIntegrator.h"
#include "physics/core/tests/TestWorld.h"

namespace TorvekPhysics {
namespace {

constexpr float dt = TestWorld::dt;

// Compares the components as they are, so a quaternion and its negative count as different
// although they mean the same rotation.
float Difference(quaternion a, quaternion b) {
    return std::max({std::abs(a.x - b.x), std::abs(a.y - b.y), std::abs(a.z - b.z), std::abs(a.w - b.w)});
}

TEST(PoseIntegration, TurnsAboutTheWorldsAxesByAnyAngle) {
    const quaternion start = AxisAngle(Normalize(float3{1, 2, -1}), 0.7f);
    const float3 axis = Normalize(float3{-2, 1, 3});
    for (const float angle : {1e-6f, 0.01f, 0.5f, 1.6f, 3.2f, 4.8f, 6.2f, 50.0f, 1000.0f}) {
        // AxisAngle with the angle in double precision.
        const double half = double(angle) / 2;
        const float3 scaled = axis * float(std::sin(half));
        // The turn stands on the left of the start, which makes it a turn about the world's axes
        // rather than the body's.
        const quaternion expected = quaternion{scaled.x, scaled.y, scaled.z, float(std::cos(half))} * start;
        const quaternion turned = PoseIntegration::Integrate(start, axis * (angle / dt), dt);
        // The allowance grows with the angle, as the rounding of a float does: about 1e-6 for
        // small turns, but 1.01e-4 for 1000 radians.
        EXPECT_LT(Difference(turned, expected), 1e-6f + angle * 1e-7f) << angle;
    }
    EXPECT_EQ(PoseIntegration::Integrate(start, {}, dt), start);
    // A spin this small must neither divide by zero nor change a bit.
    EXPECT_EQ(PoseIntegration::Integrate(start, {0, 1e-15f, 0}, dt), start);
}

TEST(PoseIntegration, ALaneDoesNotDependOnItsNeighbours) {
    std::mt19937 random(1);
    std::uniform_real_distribution<float> any(-5, 5);
    const auto vector = [&] { return float3{any(random), any(random), any(random)}; };
    // Seven bodies make one full bundle of four and one of three, so an unfilled lane is covered
    // too.
    constexpr int count = 7;
    RigidPose poses[count], apart[count];
    BodyVelocity velocities[count];
    BodyInertia local[count], inertias[count], inertiasApart[count];
    BodyActivity activity[count]{};
    for (int i = 0; i < count; ++i) {
        poses[i] = apart[i] = RigidPose(vector(), AxisAngle(Normalize(vector()), any(random)));
        velocities[i] = BodyVelocity(vector(), vector());
        // The tensor's diagonal is 1, 2, 3, which lets the check below expect the factor 2 along
        // the body's y axis.
        local[i].InverseInertiaTensor = {1, 0, 2, 0, 0, 3};
        local[i].InverseMass = 5;
    }
    PoseIntegration::IntegrateBundle({poses, velocities, local, activity, inertias, 4}, dt);
    PoseIntegration::IntegrateBundle({poses + 4, velocities + 4, local + 4, activity + 4, inertias + 4, 3}, dt);
    for (int i = 0; i < count; ++i) {
        PoseIntegration::IntegrateBundle({apart + i, velocities + i, local + i, activity + i, inertiasApart + i, 1},
                                         dt);
        EXPECT_EQ(poses[i].Position, apart[i].Position);
        EXPECT_EQ(poses[i].Orientation, apart[i].Orientation);
        EXPECT_EQ(inertias[i].InverseInertiaTensor.ZX, inertiasApart[i].InverseInertiaTensor.ZX);

        // The tensor turns with its body: what it does to a turned axis is what it did to the axis.
        const float3 axis = Rotate(poses[i].Orientation, {0, 1, 0});
        EXPECT_LT(Distance(Transform(axis, inertias[i].InverseInertiaTensor), 2 * axis), 1e-5f);
        EXPECT_EQ(inertias[i].InverseMass, 5);
    }
}

TEST(PoseIntegration, BodyMaySleepAfterEnoughQuietSteps) {
    BodyActivity activity{0.01f, 32};
    for (int step = 1; step <= 40; ++step) {
        // Motion exactly at the threshold still counts as quiet, so the body becomes a candidate
        // at step 32 and stays one.
        PoseIntegration::UpdateSleepCandidacy(0.01f, activity);
        EXPECT_EQ(activity.SleepCandidate, step >= 32);
    }
    // A single step above the threshold starts the count again from zero.
    PoseIntegration::UpdateSleepCandidacy(0.0101f, activity);
    EXPECT_FALSE(activity.SleepCandidate);
    EXPECT_EQ(activity.TimestepsUnderThresholdCount, 0);
}

// Spins a brick freely, about an axis close to its middle one, and tells how far its angular momentum drifts.
float MomentumDrift(AngularIntegrationMode mode) {
    TestWorld world({}, {{}, mode});
    BodyInertia inertia;
    inertia.InverseMass = 1;
    // Inverse inertias of 1, 0.5 and 0.25 mean inertias of 1, 2 and 4. The spin is mostly about y,
    // the middle one, where free rotation is unstable, so the brick tumbles and puts the
    // integrator to a hard test.
    inertia.InverseInertiaTensor = {1, 0, 0.5f, 0, 0, 0.25f};
    // The negative sleep threshold keeps the brick awake, since no motion is less than -1.
    BodyDescription description = BodyDescription::CreateDynamic({}, inertia, {}, {-1, 32});
    description.Velocity.Angular = {1, 4, 1};
    const BodyHandle brick = world.simulation->Bodies.Add(description);
    // Turns the angular velocity into the brick's axes, multiplies by the inertias there and turns
    // the result back, as momentum is conserved in the world's axes.
    const auto momentum = [&] {
        const quaternion orientation = world.Pose(brick).Orientation;
        const float3 local = Rotate(Conjugate(orientation), world.Velocity(brick).Angular);
        return Rotate(orientation, {local.x, local.y * 2, local.z * 4});
    };
    const float3 before = momentum();
    world.Step(300);
    return Distance(momentum(), before) / Length(before);
}

TEST(PoseIntegration, ConservingModesKeepTheAngularMomentum) {
    // The lower bound shows that the motion is rough enough to tell the modes apart.
    EXPECT_GT(MomentumDrift(AngularIntegrationMode::Nonconserving), 0.3f);
    EXPECT_LT(MomentumDrift(AngularIntegrationMode::ConserveMomentum), 1e-3f);
    EXPECT_LT(MomentumDrift(AngularIntegrationMode::ConserveMomentumWithGyroscopicTorque), 0.2f);
}

TEST(PoseIntegrator, JobsCoverEveryBodyOnce) {
    TestWorld world;
    for (int i = 0; i < 9; ++i) world.AddBody(Sphere(1), {});
    PoseIntegratorJobs jobs(world.simulation->Bodies, world.simulation->Shapes, world.simulation->BroadPhase);
    const auto jobsFor = [&](int workerCount) {
        std::vector<std::pair<int, int>> all;
        jobs.PrepareForMultithreadedExecution(workerCount);
        // Takes jobs until none is left, as a single worker would.
        for (int start = 0, end = 0; jobs.TryGetJob(start, end);) all.push_back({start, end});
        return all;
    };
    // Nine bodies for one worker make jobs of two, handed out from the back, with the odd body
    // first. Four workers get jobs of a single body.
    EXPECT_EQ(jobsFor(1), (std::vector<std::pair<int, int>>{{8, 9}, {6, 8}, {4, 6}, {2, 4}, {0, 2}}));
    EXPECT_EQ(jobsFor(4).size(), 9u);
}

}  // namespace
}  // namespace TorvekPhysics
