/*
 * Defines a small joint outside the engine's own constraint types and checks that it works like a
 * built-in one. Rod is the description that a user fills in, and RodFunctions holds the
 * mathematics: Prestep prepares a projection, WarmStart applies the pull remembered from before,
 * and Solve corrects it. The fixture registers the type, strings five balls together and runs with
 * different thresholds for the fallback batch.
 */
#include <gtest/gtest.h>

#include "physics/constraints/BundleLoops.h"
#include "physics/core/tests/TestWorld.h"

namespace TorvekPhysics {
namespace {

using Constraints::SpringSettingsOf;

// The simplest joint: keeps the centres of two bodies at a distance.
struct Rod {
    float Length = 0;
    Constraints::SpringSettings SpringSettings{};

    static constexpr int ConstraintTypeId = 35;
    static constexpr std::string_view Name = "Rod";
    static const Constraints::TypeProcessor& TypeProcessor();
    void ApplyDescription(TypeBatch& batch, int bundleIndex, int innerIndex) const;
};

// Written for any Float, so that a wide type such as float4 handles several rods at once, one per
// lane.
struct RodFunctions {
    static constexpr int BodyCount = 2;

    // Has the fields of Rod in the same order, widened to one lane per rod.
    template <class Float>
    struct PrestepData {
        Float Length;
        SpringSettingsOf<Float> SpringSettings;
    };
    template <class Float>
    struct AccumulatedImpulses {
        // The sum of the pulls that Solve has applied, positive where the bodies are drawn
        // together. WarmStart begins from it.
        Float Pull;
    };
    template <class Float>
    struct Projection {
        Vector3Of<Float> Direction;  // from A to B
        Float InverseMasses[2];
        Float EffectiveMass, BiasVelocity, SoftnessImpulseScale;
    };

    template <class Float>
    static void Prestep(const RigidPosesOf<Float> (&poses)[2], const BodyInertiasOf<Float> (&inertias)[2],
                        const PrestepData<Float>& prestep, float dt, float, Projection<Float>& projection) {
        const Vector3Of<Float> toB = poses[1].Position - poses[0].Position;
        const Float distance = Length(toB);
        const auto springiness = prestep.SpringSettings.ComputeSpringiness(dt);
        projection.Direction = toB * (1.0f / distance);
        for (int body = 0; body < 2; ++body) projection.InverseMasses[body] = inertias[body].InverseMass;
        // The pull runs along the line through both centres and so turns neither body. That is why
        // the inverse masses are enough and no inertia tensor appears.
        projection.EffectiveMass =
            springiness.EffectiveMassCFMScale / (inertias[0].InverseMass + inertias[1].InverseMass);
        // Positive when the rod is too long: at a distance of 1 and a length of 0.9 the error is
        // 0.1, and the bodies have to approach.
        projection.BiasVelocity = (distance - prestep.Length) * springiness.PositionErrorToVelocity;
        projection.SoftnessImpulseScale = springiness.SoftnessImpulseScale;
    }
    template <class Float>
    static void WarmStart(const Projection<Float>& projection, const AccumulatedImpulses<Float>& impulses,
                          BodyVelocitiesOf<Float> (&velocities)[2]) {
        Apply(projection, impulses.Pull, velocities);
    }
    template <class Float>
    static void Solve(const Projection<Float>& projection, AccumulatedImpulses<Float>& impulses,
                      BodyVelocitiesOf<Float> (&velocities)[2]) {
        // The speed at which the bodies approach each other, negative while they part.
        const Float closing = Dot(velocities[0].Linear - velocities[1].Linear, projection.Direction);
        // Asks for the part of the wanted speed that is still lacking: with a bias of 2 and a
        // closing speed of 0.5, that is 1.5 times the effective mass. The last term gives way in
        // proportion to the pull so far, which makes the rod springy. The result may be negative,
        // as a rod also pushes.
        const Float pull = (projection.BiasVelocity - closing) * projection.EffectiveMass -
                           impulses.Pull * projection.SoftnessImpulseScale;
        Apply(projection, pull, velocities);
        impulses.Pull += pull;
    }

private:
    template <class Float>
    static void Apply(const Projection<Float>& projection, Float pull, BodyVelocitiesOf<Float> (&velocities)[2]) {
        // Both bodies get the same impulse with opposite signs, which leaves their total momentum
        // unchanged.
        velocities[0].Linear += projection.Direction * (pull * projection.InverseMasses[0]);
        velocities[1].Linear -= projection.Direction * (pull * projection.InverseMasses[1]);
    }
};

const Constraints::TypeProcessor& Rod::TypeProcessor() {
    static constexpr Constraints::BundleLoops<RodFunctions, float4> loops;
    static const Constraints::TypeProcessor processor(Name, ConstraintTypeId, Constraints::LayoutOf<RodFunctions>(),
                                                      loops, loops);
    return processor;
}

void Rod::ApplyDescription(TypeBatch& batch, int bundleIndex, int innerIndex) const {
    Constraints::WriteLane<RodFunctions::PrestepData<float4>>(*this, batch.PrestepData, bundleIndex, innerIndex);
}

// Five balls on a string, which lie on the ground and sleep.
struct JointTest : testing::TestWithParam<int> {
    // The parameter is the threshold of the fallback batch. At 0 all constraints go there.
    TestWorld world{{}, {}, 8, GetParam()};
    BodyHandle balls[5];
    ConstraintHandle rods[4];

    JointTest() {
        // The solver has to know the type before the first rod is added below.
        world.simulation->Solver.Register<Rod>();
        world.AllowSleep();
        world.AddStatic(Box(20, 2, 20), {0, -1, 0});
        for (int i = 0; i < 5; ++i) balls[i] = world.AddBody(Sphere{0.2f}, {float(i), 1, 0});
        // Rod i joins balls i and i + 1. They start 1 apart and the rods are 0.9 long, so the rods
        // must pull at once.
        for (int i = 0; i < 4; ++i) rods[i] = world.simulation->Solver.Add({balls + i, 2}, Rod{0.9f, {30, 1}});
    }
    float DistanceAfter(int ball) {
        return Distance(world.Pose(balls[ball]).Position, world.Pose(balls[ball + 1]).Position);
    }
};

TEST_P(JointTest, HoldsBodiesTogetherUntilItIsRemoved) {
    world.Step(120);
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(DistanceAfter(i), 0.9f, 0.01f);
    world.simulation->Bodies.GetBodyReference(balls[0]).SetAwake(false);
    EXPECT_EQ(world.simulation->Bodies.ActiveSet().Count, 0) << "a joint did not keep the island together";

    world.simulation->Solver.Remove(rods[2]);
    // Taking a rod out of a sleeping island wakes all of it, including the balls that the rod did
    // not touch.
    EXPECT_EQ(world.simulation->Bodies.ActiveSet().Count, 5);
    // Ball 4 drags ball 3 along by the last rod, so the gap opens between balls 2 and 3, where the
    // rod is gone.
    world.Velocity(balls[4]).Linear = {3, 0, 0};
    world.Step(60);
    EXPECT_GT(DistanceAfter(2), 1.2f);
    for (const int i : {0, 1, 3}) EXPECT_NEAR(DistanceAfter(i), 0.9f, 0.01f);
}

INSTANTIATE_TEST_SUITE_P(InBatchesAndInTheFallbackBatch, JointTest, testing::Values(64, 0));

}  // namespace
}  // namespace TorvekPhysics
