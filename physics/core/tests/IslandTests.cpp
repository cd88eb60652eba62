/*
 * Checks that bodies fall asleep and wake as whole islands and that nothing loses track of them on
 * the way. Bodies of a sleeping island move from set 0 into another set and their leaves into the
 * static tree; waking brings them back. Towers builds separate islands, ExpectConsistent follows
 * the references between bodies, solver, pair cache and broad phase after such moves, and
 * ConstraintData takes a snapshot to compare before and after.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <map>
#include <random>

#include "physics/constraints/ContactConstraints.h"
#include "physics/core/tests/TestWorld.h"

namespace TorvekPhysics {
namespace {

// Towers on a floor, each an island.
struct Towers : TestWorld {
    static constexpr int height = 4;

    // These can refer to the simulation because the base TestWorld is built before the members.
    Bodies& bodies = simulation->Bodies;
    Solver& solver = simulation->Solver;
    std::vector<BodyHandle> boxes;

    explicit Towers(int count, int fallbackBatchThreshold = 64) : TestWorld({}, {}, 8, fallbackBatchThreshold) {
        AllowSleep();
        AddStatic(Box(100, 2, 20), {0, -1, 0});
        // Boxes of one tower follow each other, so floor 2 of tower 3 is box 3 * 4 + 2 = 14.
        // Towers stand 3 apart with boxes 1 wide, and share just the floor, which is static and
        // joins no islands.
        for (int i = 0; i < count * height; ++i) {
            boxes.push_back(AddBody(Box(1, 1, 1), {3 * float(i / height), 0.5f + float(i % height), 0}));
        }
    }

    BodyReference Body(BodyHandle handle) { return bodies.GetBodyReference(handle); }
    BodyReference BoxOf(int tower, int floor = 0) { return Body(boxes[std::size_t(tower * height + floor)]); }
    // Asleep or awake as a whole.
    bool Awake(int tower) {
        const bool awake = BoxOf(tower).Awake();
        for (int floor = 1; floor < height; ++floor) EXPECT_EQ(BoxOf(tower, floor).Awake(), awake);
        return awake;
    }

    void ExpectConsistent();
    std::map<int, std::vector<std::int32_t>> ConstraintData();
};

// Whatever names a body, a constraint, a pair or a leaf finds it where it lies.
void Towers::ExpectConsistent() {
    const BroadPhase& broadPhase = simulation->BroadPhase;
    int sleepingLeaves = 0, awakeConstraints = 0;
    // Set 0 holds the bodies that are awake, the sets after it those that sleep.
    for (int setIndex = 0; setIndex < bodies.Sets.Length(); ++setIndex) {
        const BodySet& set = bodies.Sets[setIndex];
        if (setIndex > 0) sleepingLeaves += set.Count;
        for (int i = 0; i < set.Count; ++i) {
            const BodyHandle body = set.IndexToHandle[i];
            EXPECT_EQ(bodies.HandleToLocation[body.Value], (BodyLocation{setIndex, i}));
            const auto& leaves = setIndex == 0 ? broadPhase.activeLeaves : broadPhase.staticLeaves;
            EXPECT_EQ(leaves[set.Collidables[i].BroadPhaseIndex].RawHandleValue(), body.Value);
            for (const BodyConstraintReference& reference : set.Constraints[i]) {
                const ConstraintHandle handle = reference.ConnectingConstraintHandle;
                const ConstraintLocation& location = solver.HandleToConstraint[handle.Value];
                EXPECT_EQ(location.SetIndex, setIndex);
                const ConstraintReference slot = solver.GetConstraintReference(handle);
                EXPECT_EQ(slot.TypeBatch().IndexToHandle[slot.IndexInTypeBatch], handle);
                int connected[4];
                solver.EnumerateConnectedBodies(handle, connected);
                // Awake constraints name their bodies by index in the active set. Sleeping ones
                // name them by handle, which stays valid while the active set is rearranged.
                EXPECT_EQ(connected[reference.BodyIndexInConstraint], setIndex == 0 ? i : body.Value);
                // The checks below concern batches and pairs of awake constraints, so sleeping
                // sets stop here.
                if (setIndex > 0) continue;
                // Counts a constraint at its first body, as one between two bodies turns up in the
                // lists of both.
                awakeConstraints += reference.BodyIndexInConstraint == 0;
                // An ordinary batch records its bodies by handle, the fallback batch by index in
                // the active set.
                if (location.BatchIndex < solver.FallbackBatchThreshold()) {
                    EXPECT_TRUE(solver.batchReferencedHandles[location.BatchIndex].Contains(body.Value));
                } else {
                    EXPECT_GE(solver.ActiveSet().Fallback.bodyConstraintReferences.IndexOf(i), 0);
                }
            }
        }
    }
    EXPECT_EQ(broadPhase.ActiveTree.LeafCount(), bodies.ActiveSet().Count);
    EXPECT_EQ(broadPhase.StaticTree.LeafCount(), sleepingLeaves + simulation->Statics.Count);
    // The floor shares its tree with the sleeping leaves that come and go, so its own leaf index
    // has to follow when leaves move.
    const int floorLeaf = simulation->Statics.Collidables[0].BroadPhaseIndex;
    EXPECT_EQ(broadPhase.staticLeaves[floorLeaf], CollidableReference(StaticHandle{0}));
    EXPECT_EQ(simulation->PairCache.Mapping.Count, awakeConstraints);
    EXPECT_EQ(ConstraintCount(), awakeConstraints);
}

// By handle, what the active constraints and the memory of their pairs say.
std::map<int, std::vector<std::int32_t>> Towers::ConstraintData() {
    // Keyed by handle, because sleeping and waking may change the order of the pairs and the slots
    // of the constraints.
    std::map<int, std::vector<std::int32_t>> data;
    for (int i = 0; i < simulation->PairCache.Mapping.Count; ++i) {
        const ConstraintCache& cache = simulation->PairCache.Mapping.Values[i];
        const CollidablePair& pair = simulation->PairCache.Mapping.Keys[i];
        const ConstraintReference slot = solver.GetConstraintReference(cache.ConstraintHandle);
        const auto& layout = solver.GetTypeProcessor(slot.TypeBatch().TypeId).Layout();
        auto& words = data[cache.ConstraintHandle.Value];
        words = {slot.TypeBatch().TypeId, std::int32_t(pair.A.Packed), std::int32_t(pair.B.Packed)};
        words.insert(words.end(), std::begin(cache.FeatureIds), std::end(cache.FeatureIds));
        for (const auto& [buffer, values] : {std::pair(slot.TypeBatch().PrestepData, layout.PrestepData),
                                             {slot.TypeBatch().AccumulatedImpulses, layout.AccumulatedImpulses}}) {
            // Four constraints share a bundle, in which each value takes four words, one per lane.
            // With 3 values, slot 6 lies in the bundle from word 1 * 4 * 3 = 12, in lane 2, at
            // words 14, 18 and 22. Reading them as integers compares bits rather than numbers.
            const auto* const bundle =
                reinterpret_cast<const std::int32_t*>(buffer.Memory) + slot.IndexInTypeBatch / 4 * 4 * values;
            for (int value = 0; value < values; ++value) words.push_back(bundle[4 * value + slot.IndexInTypeBatch % 4]);
        }
    }
    return data;
}

TEST(Islands, BodySleepsInTheStepAfterItsLastOneOfRest) {
    // Without gravity the ball is at rest from the first step, so the steps of rest can be counted
    // exactly.
    TestWorld world({}, {float3{}});
    world.AllowSleep();
    const BodyReference ball = world.simulation->Bodies.GetBodyReference(world.AddBody(Sphere(1), {0, 0, 0}));
    world.Step(32);
    EXPECT_TRUE(ball.Awake());
    world.Step();
    EXPECT_FALSE(ball.Awake());
}

TEST(Islands, SleepingAndWakingChangeNoBit) {
    // A box in the middle of a tower touches two others, so its contacts cannot share a batch.
    // With a threshold of 1 the second batch is already the fallback, which puts both kinds of
    // storage to the test.
    for (const int fallbackBatchThreshold : {64, 1}) {
        Towers world(5, fallbackBatchThreshold);
        world.Step(20);
        const auto constraintsBefore = world.ConstraintData();
        std::vector<std::pair<RigidPose, BodyVelocity>> before;
        for (const BodyHandle box : world.boxes) before.emplace_back(world.Pose(box), world.Velocity(box));

        // Not in the order in which they fell asleep.
        for (const int tower : {1, 3, 4}) world.BoxOf(tower, tower % 4).SetAwake(false);
        for (int tower = 0; tower < 5; ++tower) EXPECT_EQ(world.Awake(tower), tower % 2 == 0 && tower < 4);
        world.ExpectConsistent();
        for (const int tower : {3, 4, 1}) {
            world.BoxOf(tower, 3).SetAwake(true);
            EXPECT_TRUE(world.Awake(tower));
            world.ExpectConsistent();
        }

        // No step runs between the two snapshots, so even the smallest difference comes from the
        // moves themselves.
        EXPECT_EQ(world.ConstraintData(), constraintsBefore);
        for (std::size_t i = 0; i < before.size(); ++i) {
            EXPECT_EQ(std::memcmp(&world.Pose(world.boxes[i]), &before[i].first, sizeof(RigidPose)), 0);
            EXPECT_EQ(std::memcmp(&world.Velocity(world.boxes[i]), &before[i].second, sizeof(BodyVelocity)), 0);
        }
    }
}

TEST(Islands, WakeOnceHoweverOftenTheyAreNamed) {
    Towers world(3);
    world.Step(20);
    for (int tower = 0; tower < 3; ++tower) world.BoxOf(tower).SetAwake(false);
    // Names tower 2 twice and includes set 0, which is awake already. Neither may wake a set a
    // second time or disturb the others.
    const int sets[] = {world.BoxOf(2).Location().SetIndex, 0, world.BoxOf(0).Location().SetIndex,
                        world.BoxOf(2).Location().SetIndex};
    world.simulation->Awakener.AwakenSets(sets);
    EXPECT_TRUE(world.Awake(0) && !world.Awake(1) && world.Awake(2));
    world.ExpectConsistent();
}

// Each way wakes the whole first tower and leaves the second alone.
TEST(Islands, WakeWhenSomethingReachesThem) {
    using Waker = void (*)(Towers&);
    const std::pair<const char*, Waker> wakers[] = {
        {"a ball that falls on it",
         [](Towers& world) {
             // The ball's lowest point starts 0.1 above the tower's top, and a speed of 3 covers 3
             // / 60 = 0.05 per step, so two steps bring it there.
             world.AddBody(Sphere(0.5f), {0, Towers::height + 0.6f, 0}, {0, -3, 0});
             world.Step(2);
         }},
        {"a static that comes to where it is", [](Towers& world) { world.AddStatic(Box(0.2f, 1, 1), {0.5f, 1, 0}); }},
        {"a constraint between it and another body",
         [](Towers& world) {
             // The new ball hangs far above everything, which leaves the constraint as the reason
             // for waking.
             const BodyHandle handles[2] = {world.boxes[2], world.AddBody(Sphere(0.5f), {0, 50, 0})};
             world.solver.Add(handles, Constraints::Contact::Contact1{});
         }},
    };
    for (const auto& [name, wake] : wakers) {
        SCOPED_TRACE(name);
        Towers world(2);
        // Ends as soon as both towers sleep; the limit keeps a tower that stays awake from running
        // the test forever.
        for (int step = 0; step < 200 && (world.Awake(0) || world.Awake(1)); ++step) world.Step();
        ASSERT_FALSE(world.Awake(0) || world.Awake(1));
        EXPECT_EQ(world.bodies.ActiveSet().Count, 0);
        wake(world);
        EXPECT_TRUE(world.Awake(0));
        EXPECT_FALSE(world.Awake(1));
    }
}

// Balls keep hitting towers that fall asleep again.
TEST(Islands, KeepOrderThroughManySleeps) {
    Towers world(12);
    std::mt19937 random(1);
    std::vector<BodyHandle> balls;
    int sleeps = 0;
    for (int round = 0; round < 60; ++round) {
        // The generator has a fixed seed and its raw numbers are the same on each platform, so the
        // balls hit the same towers in each run.
        balls.push_back(world.AddBody(Sphere(0.3f), {3 * float(random() % 12), 6, 0}, {0, -4, 0}));
        const int awakeBefore = world.bodies.ActiveSet().Count;
        world.Step(30);
        // Counts rounds that end with fewer awake bodies than they began with. A sleep offset by
        // another island's waking goes uncounted, so the number is a lower bound.
        sleeps += world.bodies.ActiveSet().Count < awakeBefore;
        world.ExpectConsistent();
    }
    EXPECT_GT(sleeps, 10);
    world.simulation->Clear();
    // After clearing, handles start from zero again.
    EXPECT_EQ(world.AddBody(Sphere(1), {}).Value, 0);
    world.Step();
}

}  // namespace
}  // namespace TorvekPhysics
