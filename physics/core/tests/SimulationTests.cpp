/*
 * Plays whole scenes in TestWorld and checks what comes out: resting stacks, rolling, sliding,
 * repeatability, memory use, stage order and ray casts. Several tests step a scene and compare
 * poses or speeds with values worked out by hand, while others play the same scene again and
 * compare the runs. PlayCrowd is the common scene for repeatability, and Ground supplies its
 * triangle floor. A step lasts 1/60 of a second, so 60 steps make one second.
 */
#include "physics/core/Simulation.h"

#include <gtest/gtest.h>
#include <malloc.h>

#include <map>
#include <random>

#include "physics/collision/Capsule.h"
#include "physics/collision/Mesh.h"
#include "physics/collision/tests/Fingerprint.h"
#include "physics/core/SimulationRayBatcher.h"
#include "physics/core/tests/TestWorld.h"

namespace TorvekPhysics {
namespace {

// The floor's top is at y = 0, so box i must come to rest with its centre at 0.5 + i after falling
// through gaps of 0.1.
TEST(Simulation, BoxesStackOnTheFloorAndStay) {
    TestWorld world;
    world.AddStatic(Box(20, 2, 20), {0, -1, 0});
    BodyHandle boxes[5];
    for (int i = 0; i < 5; ++i) boxes[i] = world.AddBody(Box(1, 1, 1), {0, 0.6f + 1.1f * float(i), 0});
    world.Step(600);
    for (int i = 0; i < 5; ++i) {
        const float3 position = world.Pose(boxes[i]).Position;
        EXPECT_NEAR(position.y, 0.5f + float(i), 0.03f);
        EXPECT_NEAR(Length(float2{position.x, position.z}), 0, 0.02f);
        EXPECT_LT(Length(world.Velocity(boxes[i]).Linear), 0.01f);
    }
}

TEST(Simulation, PyramidOfTwentyRowsStandsForAMinute) {
    TestWorld world({nullptr, 2});
    world.AddStatic(Box(100, 2, 20), {0, -1, 0});
    std::vector<BodyHandle> boxes;
    std::vector<float3> places;
    // Row r has 20 - r boxes, 210 in all, shifted by half a spacing so that each rests on two
    // below. They start in contact, so their starting places are also where they must be a minute
    // later.
    for (int row = 0; row < 20; ++row) {
        for (int i = 0; i < 20 - row; ++i) {
            places.push_back({1.05f * (float(i) + 0.5f * float(row)), 0.5f + float(row), 0});
            boxes.push_back(world.AddBody(Box(1, 1, 1), places.back()));
        }
    }
    world.Step(3600);
    for (std::size_t i = 0; i < boxes.size(); ++i) {
        EXPECT_LT(Distance(world.Pose(boxes[i]).Position, places[i]), 0.1f);
    }
}

// Squares of two triangles about the middle, their corners at height(x, z).
template <class Height>
Mesh Ground(BufferPool& pool, int squares, float size, const Height& height) {
    Buffer<Triangle> triangles = pool.Take<Triangle>(squares * squares * 2);
    // Integer division puts a corner at the origin: 40 squares run from -20 to 20 times size.
    // height gets the grid indices, not positions.
    const auto corner = [&](int x, int z) {
        return float3{size * float(x - squares / 2), height(x, z), size * float(z - squares / 2)};
    };
    for (int i = 0; i < squares * squares; ++i) {
        const int x = i % squares, z = i / squares;
        // Both triangles go round in the same sense and share the edge from (x + 1, z) to (x, z +
        // 1).
        triangles[2 * i] = {corner(x, z), corner(x + 1, z), corner(x, z + 1)};
        triangles[2 * i + 1] = {corner(x + 1, z), corner(x + 1, z + 1), corner(x, z + 1)};
    }
    return Mesh(triangles, {1, 1, 1}, pool);
}

// Inner edges and corners of a flat floor must not be felt, wherever the ball crosses them.
TEST(Simulation, BallRollsOverManyTrianglesWithoutABump) {
    for (const float radius : {0.05f, 0.5f, 3.0f}) {
        for (const float3 velocity : {float3{5, 0, 0}, float3{4, 0, 4}, float3{5, 0, 1.3f}}) {
            TestWorld world;
            world.AddStatic(Ground(world.pool, 40, 1, [](int, int) { return 0.0f; }), {});
            const BodyHandle ball = world.AddBody(Sphere(radius), {0, radius, 0}, velocity);
            // Spin that makes the ball roll without slipping. At 5 along x and radius 0.5 it is
            // -10 about z, which cancels the speed at the lowest point; without it friction would
            // slow the ball and the speed check would fail.
            world.Velocity(ball).Angular = Cross(float3{0, 1, 0}, velocity) * (1 / radius);
            for (int i = 0; i < 180; ++i) {
                world.Step();
                SCOPED_TRACE(testing::Message() << "radius " << radius << ", step " << i);
                ASSERT_NEAR(world.Pose(ball).Position.y, radius, 0.0005f);
                const float3 now = world.Velocity(ball).Linear;
                ASSERT_LT(Distance(float2{now.x, now.z}, float2{velocity.x, velocity.z}), 0.05f);
                if (i > 30) {  // once it has sunk in as far as it does
                    ASSERT_NEAR(now.y, 0, 0.005f);
                }
            }
        }
    }
}

TEST(Simulation, FrictionHoldsABoxThatSlipsWithoutIt) {
    // A slope of one in five, with gravity leaning instead of the floor. Friction works on the mean impulse of the four
    // contacts, so 2 stands for a half.
    const auto distanceWith = [](float friction) {
        TestWorld world({nullptr, friction}, {float3{2, -10, 0}});
        world.AddStatic(Box(100, 2, 20), {0, -1, 0});
        const BodyHandle box = world.AddBody(Box(1, 1, 1), {0, 0.5f, 0});
        world.Step(60);
        return world.Pose(box).Position.x;
    };
    // Without friction a sideways pull of 2 for one second gives 2 / 2 * 1 * 1 = 1. Holding the
    // box needs a coefficient above 2 / 10 = 0.2, which the effective 0.5 exceeds.
    EXPECT_NEAR(distanceWith(0), 1, 0.1f);
    EXPECT_LT(distanceWith(2), 0.01f);
}

// Where balls, capsules and boxes are that fell on rough ground, with how many were awake on the way.
std::vector<float> PlayCrowd(IThreadDispatcher* threads, int bodyCount, int steps) {
    // The result starts with the number of active bodies at every 25th step and ends with three
    // coordinates for each body of the opening crowd: 1000 steps and 500 bodies give 40 + 1500
    // numbers. The balls thrown in later disturb the others but are not listed themselves.
    TestWorld world;
    world.simulation->Deterministic = true;
    world.AllowSleep();
    // Must follow AllowSleep, which sets the threshold to 0.01.
    world.sleepThreshold = 0.1f;
    world.AddStatic(Ground(world.pool, 30, 1.5f, [](int x, int z) { return 0.3f * float((x * 7 + z * 5) % 4); }), {});

    std::vector<BodyHandle> bodies;
    for (int i = 0; i < bodyCount; ++i) {
        // A 16 by 16 grid with spacing 2, filled layer by layer: body 300 has column 12, row 2 and
        // layer 1, so it starts at (9, 3.2, -11).
        const float3 position{2 * float(i % 16) - 15, 2 + 1.2f * float(i / 256), 2 * float(i / 16 % 16) - 15};
        bodies.push_back(i % 3 == 0   ? world.AddBody(Sphere(0.5f), position)
                         : i % 3 == 1 ? world.AddBody(Capsule(0.3f, 0.5f), position)
                                      : world.AddBody(Box(0.9f, 0.8f, 0.7f), position));
    }
    std::vector<float> result;
    for (int i = 0; i < steps; ++i) {
        world.Step(1, threads);
        if (i % 100 == 50) world.AddBody(Sphere(0.4f), {0, 5, 0}, {float(i % 7) - 3, 0, 10});
        if (i % 25 == 0) result.push_back(float(world.simulation->Bodies.ActiveSet().Count));
    }
    for (const BodyHandle body : bodies) {
        const float3 position = world.Pose(body).Position;
        result.insert(result.end(), {position.x, position.y, position.z});
    }
    return result;
}

TEST(Simulation, ThreadsGiveTheSameBitsWhateverTheirNumber) {
    const auto playWith = [](int threadCount) {
        Pendra::Physics::GolfThreadDispatcher threads(threadCount);
        return PlayCrowd(&threads, 500, 1000);
    };
    const std::vector<float> expected = playWith(2);
    EXPECT_EQ(playWith(4), expected);
    EXPECT_EQ(playWith(8), expected);
}

// The number comes from one build, and every other must arrive at it: two phones play the same shot. It changes with
// whatever changes how bodies move.
TEST(Simulation, HasTheSameBitsInEveryBuild) {
    Fingerprint fingerprint;
    // A change to PlayCrowd's scene or to the layout of its result moves the number as well, not
    // just a change to the physics.
    for (const float number : PlayCrowd(nullptr, 200, 400)) fingerprint.Add(number);
    EXPECT_EQ(fingerprint.Value(), 3937242847636063886u);
}

TEST(Simulation, SteadyStepTakesNoMemory) {
    TestWorld world;
    world.AddStatic(Box(20, 2, 20), {0, -1, 0});
    for (int i = 0; i < 60; ++i) {
        world.AddBody(Box(1, 1, 1), {1.2f * float(i % 4), 0.6f + 1.2f * float(i / 16), 1.2f * float(i / 4 % 4)});
    }
    const auto bytesInUse = [] {
        // Bytes in use on the heap plus those in blocks mapped on their own, which malloc uses for
        // large requests and counts separately.
        const struct mallinfo2 heap = mallinfo2();
        return heap.uordblks + heap.hblkhd;
    };
    // Lets the boxes land and the pools grow to what the scene needs; only growth after this
    // counts as a failure.
    world.Step(300);
    const std::size_t before = bytesInUse();
    world.Step(200);
    EXPECT_EQ(bytesInUse(), before);
}

TEST(Simulation, ClearedWorldPlaysLikeANewOne) {
    TestWorld world({}, {}, 8, 2);
    world.AllowSleep();
    std::vector<float3> first;
    for (int round = 0; round < 2; ++round) {
        world.AddStatic(Box(20, 2, 20), {0, -1, 0});
        std::vector<float3> places;
        for (int i = 0; i < 50; ++i) {
            // Handles must start from 0 again in the second round, which shows that Clear gave
            // them back.
            EXPECT_EQ(world.AddBody(Box(1, 1, 1), {1.01f * float(i % 7), 0.5f + float(i / 7), 0}).Value, i);
        }
        world.Step(200);
        for (int i = 0; i < 50; ++i) places.push_back(world.Pose({i}).Position);
        if (round == 0) first = places;
        EXPECT_EQ(places, first);
        world.simulation->Clear();
        EXPECT_EQ(world.ConstraintCount(), 0);
    }
}

TEST(Simulation, StageHandlersAreCalledInTheOrderOfTheStages) {
    std::string calls;
    auto owned = std::make_unique<PositionFirstTimestepper>();
    // Taken before the pointer is moved into the simulation; it stays valid because moving a
    // unique_ptr leaves the object where it is.
    PositionFirstTimestepper& timestepper = *owned;
    const auto note = [&](char name) { return [&calls, name](float, IThreadDispatcher*) { calls += name; }; };
    // Registered in another order than the stages run, so that the expected string can only come
    // from the stages. Handlers of one stage keep the order they were added in, b before B.
    timestepper.ConstraintsSolved.push_back(note('s'));
    timestepper.CollisionsDetected.push_back(note('d'));
    timestepper.BeforeCollisionDetection.push_back(note('b'));
    timestepper.BeforeCollisionDetection.push_back(note('B'));
    timestepper.Slept.push_back(note('z'));
    BufferPool pool;
    const auto simulation = Simulation::Create(pool, TestContacts(), TestMotion(), std::move(owned), 8, 64);
    simulation->Timestep(TestWorld::dt);
    EXPECT_EQ(calls, "bBds");
    // Sleeping comes first in a step, so the second step appends zbBds.
    timestepper.shouldSleep = true;
    simulation->Timestep(TestWorld::dt);
    EXPECT_EQ(calls, "bBdszbBds");
}

// Shortens the ray to each reported hit, so that farther collidables drop out and the last report
// is the nearest. t stays -1 when nothing is hit.
struct NearestHit final : IRayHitHandler {
    CollidableReference ignored{};
    CollidableReference hit{};
    float t = -1;

    bool AllowTest(CollidableReference collidable) override { return collidable != ignored; }
    void OnRayHit(const RayData&, float& maximumT, float distance, float3, CollidableReference collidable,
                  int) override {
        maximumT = t = distance;
        hit = collidable;
    }
};

TEST(Simulation, RayFindsTheNearestThatItsHandlerAllows) {
    TestWorld world;
    const StaticHandle floor = world.AddStatic(Box(20, 2, 20), {0, -1, 0});
    const BodyHandle ball = world.AddBody(Sphere(1), {0, 5, 0});
    NearestHit nearest;
    // Names a collidable that this world does not have, so the first ray skips nothing.
    nearest.ignored = CollidableReference(CollidableMobility::Kinematic, 77);
    world.simulation->RayCast({0, 10, 0}, {0, -1, 0}, 100, nearest);
    EXPECT_EQ(nearest.hit, CollidableReference(CollidableMobility::Dynamic, ball));
    EXPECT_FLOAT_EQ(nearest.t, 4);

    NearestHit behind;
    behind.ignored = nearest.hit;
    // t counts lengths of the direction, not units: the floor is 10 away and the direction 2 long,
    // so t is 5.
    world.simulation->RayCast({0, 10, 0}, {0, -2, 0}, 100, behind);
    EXPECT_EQ(behind.hit, CollidableReference(floor));
    EXPECT_FLOAT_EQ(behind.t, 5);
}

struct AllHits final : IRayHitHandler {
    std::map<int, std::pair<float, std::uint32_t>> nearest;  // by ray

    bool AllowTest(CollidableReference collidable) override { return collidable.RawHandleValue() % 7 != 3; }
    void OnRayHit(const RayData& ray, float& maximumT, float t, float3, CollidableReference collidable, int) override {
        maximumT = t;
        nearest[ray.Id] = {t, collidable.Packed};
    }
};

TEST(SimulationRayBatcher, FindsWhatSingleRaysFind) {
    TestWorld world;
    std::mt19937 random(1);
    std::uniform_real_distribution<float> any(-10, 10);
    for (int i = 0; i < 60; ++i) {
        world.AddStatic(Box(1, 2, 1), {any(random), any(random), any(random)});
        world.AddBody(Sphere(0.7f), {any(random), any(random), any(random)});
    }
    AllHits single, batched;
    {
        SimulationRayBatcher batcher(world.pool, *world.simulation, batched, 64);
        for (int id = 0; id < 200; ++id) {
            const float3 origin{any(random), any(random), any(random)};
            const float3 direction{any(random), any(random), any(random)};
            world.simulation->RayCast(origin, direction, 3, single, id);
            batcher.Add(origin, direction, 3, id);
        }
        batcher.Flush();
    }
    // Guards against a scene in which hardly any ray hits and the comparison proves little.
    EXPECT_GT(single.nearest.size(), 30u);
    ASSERT_EQ(batched.nearest.size(), single.nearest.size());
    for (const auto& [id, hit] : single.nearest) {
        EXPECT_EQ(batched.nearest[id].second, hit.second);
        EXPECT_NEAR(batched.nearest[id].first, hit.first, 1e-5f);
    }
}

}  // namespace
}  // namespace TorvekPhysics
