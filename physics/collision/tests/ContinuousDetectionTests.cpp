/*
 * Sends fast bodies against rough ground, thin walls and floors, and checks that continuous
 * detection stops them at the surface without holding back those that should move on.
 * AddContinuousBody gives each test its body. The ground tests place that body anew for each
 * throw, forget the old contacts and step the world through StaysAbove. The expected positions
 * elsewhere follow from steps of 1/60 second, so 60 steps make one second.
 */
#include <gtest/gtest.h>

#include "physics/collision/Capsule.h"
#include "physics/collision/tests/RoughGround.h"
#include "physics/core/tests/TestWorld.h"

namespace TorvekPhysics {
namespace {

template <class Shape>
BodyReference AddContinuousBody(Simulation& simulation, const Shape& shape) {
    BodyInertia inertia;
    inertia.InverseMass = 1;
    inertia.InverseInertiaTensor = {1000, 0, 1000, 0, 0, 1000};
    const CollidableDescription collidable{simulation.Shapes.Add(shape), 0.001f,
                                           ContinuousDetectionSettings::Continuous(0.001f, 0.001f)};
    return simulation.Bodies.GetBodyReference(
        simulation.Bodies.Add(BodyDescription::CreateDynamic({}, inertia, collidable, {-1, 32})));
}

void AddGround(TestWorld& world, const RoughGround& ground) {
    const TypedIndex mesh = world.simulation->Shapes.Add(Mesh(ground.MakeTriangles(world.pool), {1, 1, 1}, world.pool));
    world.simulation->Statics.Add({RigidPose(), {mesh, 0.1f, {}}});
}

// For that many steps, or until the body leaves the ground's sides.
bool StaysAbove(const RoughGround& ground, TestWorld& world, const BodyReference& body, int steps) {
    for (int step = 0; step < steps; ++step) {
        world.Step();
        const float3 now = body.Pose().Position;
        // Beyond the sides there is no ground to compare with, so a body that leaves them counts
        // as having stayed above.
        if (now.x < 0 || now.z < 0 || now.x > ground.Size().x || now.z > ground.Size().y) break;
        // A y that is not a number counts as fallen through too, since the comparison is then
        // false.
        if (!(now.y > ground.Height(now.x, now.z))) return false;
    }
    return true;
}

struct Impacts {
    int Count = 0, Touched = 0, Lost = 0;
};

// Thrown onto ten grounds, from flat to steep.
template <class Shape>
Impacts ThrowDown(const Shape& shape, int impactsOnEachGround) {
    // The seed is fixed, so each shape starts from the same random sequence and a failing throw
    // can be repeated.
    std::mt19937 random(11);
    const auto uniform = [&](float from, float to) { return std::uniform_real_distribution<float>(from, to)(random); };
    Impacts impacts;
    for (int i = 0; i < 10; ++i) {
        const RoughGround ground(unsigned(i), 40, 0.2f * float(i));
        const float2 size = ground.Size();
        std::vector<CollidablePair> touching;
        // The world gets the address of `touching`, which is declared first and so outlives it.
        TestWorld world(i % 2 == 0 ? TestContacts{&touching, 0, {60, 1}} : TestContacts{&touching, 0.5f, {30, 1}});
        Simulation& simulation = *world.simulation;
        AddGround(world, ground);
        const BodyReference body = AddContinuousBody(simulation, shape);

        for (int impact = 0; impact < impactsOnEachGround; ++impact) {
            // Throws start over the middle 40 percent of the ground along both axes, which leaves
            // them room before they reach a side.
            const float x = uniform(0.3f, 0.7f) * size.x, z = uniform(0.3f, 0.7f) * size.y;
            const float3 start{x, ground.Height(x, z) + uniform(0.06f, 4), z};
            const float3 direction = Normalize(float3{uniform(-1, 1), uniform(-2, 0), uniform(-1, 1)});
            body.Pose() = RigidPose(start);
            body.Velocity() = BodyVelocity(direction * uniform(5, 70));
            // The one body is used again and has just been moved by hand, so the contacts of the
            // last throw say nothing about its new place. `touching` is emptied as well, or
            // Touched would count hits of earlier throws.
            simulation.NarrowPhase->ForgetContacts();
            touching.clear();

            impacts.Lost += !StaysAbove(ground, world, body, 30);
            ++impacts.Count;
            impacts.Touched += !touching.empty();
        }
    }
    return impacts;
}

TEST(ContinuousDetection, NothingFallsThroughTheGround) {
    for (const Impacts& impacts : {ThrowDown(Sphere{0.05f}, 300), ThrowDown(Box(0.1f, 0.1f, 0.1f), 50)}) {
        EXPECT_EQ(impacts.Lost, 0);
        // Gives the check above its weight, as a body that never meets the ground can't fall
        // through it. Of 3000 balls more than 2700 must touch, and of 500 boxes more than 450.
        EXPECT_GT(float(impacts.Touched), 0.9f * float(impacts.Count));
    }
}

// The shortest way out of a small triangle leads sideways, so contacts alone don't hold a box up.
TEST(ContinuousDetection, BoxesDoNotSinkInBetweenSmallTriangles) {
    const RoughGround ground(3, 40, 1.5f);
    TestWorld world;
    AddGround(world, ground);
    const BodyReference box = AddContinuousBody(*world.simulation, Box(0.3f, 0.1f, 0.2f));
    // Makes 160 drops along the ground's diagonal, from 0.1 to 0.895 of each side.
    for (int i = 20; i < 180; ++i) {
        const float x = ground.Size().x * float(i) / 200, z = ground.Size().y * float(i) / 200;
        box.Pose() = RigidPose({x, ground.Height(x, z) + 0.5f, z});
        box.Velocity() = BodyVelocity({0, -5, 0});
        world.simulation->NarrowPhase->ForgetContacts();
        EXPECT_TRUE(StaysAbove(ground, world, box, 60)) << "dropped at " << x << ", " << z;
    }
}

TEST(ContinuousDetection, ThinWallStopsFastBodies) {
    const auto distanceOf = [](const auto& shape, bool mesh) {
        TestWorld world({nullptr, 0, {60, 1}}, {});
        Simulation& simulation = *world.simulation;
        if (mesh) {
            Buffer<Triangle> wall = world.pool.Take<Triangle>(1);
            // Lies in the plane x = 10 with its front towards -X, where the bodies come from, as
            // Cross(C - A, B - A) points that way.
            wall[0] = {{10, -50, -50}, {10, 100, 0}, {10, -50, 50}};
            const TypedIndex index = simulation.Shapes.Add(Mesh(wall, {1, 1, 1}, world.pool));
            simulation.Statics.Add({RigidPose(), {index, 0.1f, {}}});
        } else {
            world.AddStatic(Box(0.02f, 100, 100), {10, 0, 0});
        }
        const BodyReference body = AddContinuousBody(simulation, shape);
        // This is about 1.017 a step, some fifty times the thickness of the box wall. Steps alone
        // would carry a body from x = 9.15 to 10.17, past the wall without ever overlapping it.
        body.Velocity() = BodyVelocity({61, 0, 0}, {0, 0, 3});
        world.Step(60);
        return body.Pose().Position.x;
    };
    for (const bool mesh : {false, true}) {
        for (const float distance : {distanceOf(Sphere{0.05f}, mesh), distanceOf(Box(0.1f, 0.1f, 0.1f), mesh),
                                     distanceOf(Capsule(0.05f, 0.1f), mesh)}) {
            EXPECT_GT(distance, 8.9f);  // pushed out of the wall, it moves away slowly
            // Both walls are centred on x = 10, so the centre of a stopped body has to be short of
            // that.
            EXPECT_LT(distance, 10);
        }
    }
}

// The soft contact lets the ball sink in by half. That must not hold it back, nor must a floor's distant centre.
TEST(ContinuousDetection, BallThatHitsTheFloorHardSlidesOn) {
    for (const bool mesh : {false, true}) {
        TestWorld world({nullptr, 0, {30, 1}});
        Simulation& simulation = *world.simulation;
        if (mesh) {
            Buffer<Triangle> floor = world.pool.Take<Triangle>(1);
            // The front is up, and there is room for the whole slide: at z = 0 the triangle
            // reaches from about x = -133 to 133.
            floor[0] = {{-200, 0, -100}, {200, 0, -100}, {0, 0, 200}};
            simulation.Statics.Add(
                {RigidPose(), {simulation.Shapes.Add(Mesh(floor, {1, 1, 1}, world.pool)), 0.1f, {}}});
        } else {
            world.AddStatic(Box(400, 2, 400), {0, -1, 0});
        }
        const BodyReference ball = AddContinuousBody(simulation, Sphere{0.05f});
        ball.Pose().Position = {60, 2, 0};
        ball.Velocity() = BodyVelocity({-40, -68, 0});
        world.Step(60);
        // One second at -40 leads from 60 to 20, which the ball reaches only if the impact takes
        // none of its speed along X. In Y it ends one radius above the floor's surface at 0.
        EXPECT_NEAR(ball.Pose().Position.x, 20, 0.01f);
        EXPECT_NEAR(ball.Pose().Position.y, 0.05f, 0.001f);
    }
}

TEST(ContinuousDetection, BodyThatStartsInsideAStaticMayLeaveIt) {
    TestWorld world;
    world.AddStatic(Box(2, 2, 2), {0, 0, 0});
    const BodyReference ball = AddContinuousBody(*world.simulation, Sphere{0.05f});
    // At 1 + 0.05 the ball just touches the top of the box during the first step. Then it is put
    // 0.08 lower by hand, which brings its centre inside.
    ball.Pose().Position = {0, 1.05f, 0};
    world.Step();
    ball.Pose().Position = {0, 0.97f, 0};
    ball.Velocity() = BodyVelocity({0, 30, 0});
    world.Step();
    // The full way of one step, 0.97 + 30 / 60 = 1.47. A body held back at the surface would end
    // lower.
    EXPECT_NEAR(ball.Pose().Position.y, 1.47f, 0.001f);
}

}  // namespace
}  // namespace TorvekPhysics
