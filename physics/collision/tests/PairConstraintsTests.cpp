/*
 * Covers how contact constraints last from step to step: impulses move to the new contacts by
 * feature id, pairs that a step does not refresh are dropped, and a pair's constraint changes type
 * with its manifold. The fixture feeds PairConstraints made-up manifolds in the order Prepare,
 * Update, Flush, so the contacts come from the test and not from the spheres' positions.
 */
#include "physics/collision/PairConstraints.h"

#include <gtest/gtest.h>

#include "physics/core/tests/TestWorld.h"

namespace TorvekPhysics {
namespace {

TEST(RedistributeImpulses, FollowContactsByFeature) {
    struct Case {
        std::vector<std::int32_t> oldIds;
        std::vector<float> oldImpulses;
        std::vector<std::int32_t> newIds;
        std::vector<float> expected;
    };
    // A contact with a known id keeps its impulse, and what the vanished ids held is shared evenly
    // by the contacts with new ids. In the first case 20 keeps 2 while 30 and 40 split the 1 of
    // contact 10. An old id is used up by its first match, so the second 10 gets 0.
    const Case cases[] = {
        {{10, 20}, {1, 2}, {20, 30, 40}, {2, 0.5f, 0.5f}},
        {{10, 20}, {1, 2}, {10, 20}, {1, 2}},
        {{10, 20}, {1, 2}, {20}, {2}},
        {{10, 20}, {1, 2}, {10, 10}, {1, 0}},
        {{10, 20, 30}, {1, 2, 3}, {40}, {6}},
    };
    for (Case c : cases) {
        std::vector<float> impulses(c.newIds.size());
        RedistributeImpulses(int(c.oldIds.size()), c.oldIds.data(), c.oldImpulses.data(), int(c.newIds.size()),
                             c.newIds.data(), impulses.data());
        EXPECT_EQ(impulses, c.expected);
    }
}

TEST(PairCache, ForgetsExactlyTheStalePairs) {
    BufferPool pool;
    PairCache cache(pool, 4);
    const auto pair = [](int i) {
        return CollidablePair{{CollidableMobility::Dynamic, i}, {CollidableMobility::Static, i + 1000}};
    };
    for (int i = 0; i < 100; ++i) cache.Add(pair(i), {ConstraintHandle{i}});
    const auto isStale = [](int i) { return i == 0 || i == 99 || i % 7 == 3 || (i >= 40 && i < 56); };
    // From here on a pair counts as stale until Refresh marks it.
    cache.Prepare();
    for (int i = 0; i < 100; ++i) {
        if (!isStale(i)) cache.Refresh(cache.IndexOf(pair(i)));
    }
    std::vector<int> removed, expected;
    cache.RemoveStalePairs([&](ConstraintHandle handle) { removed.push_back(handle.Value); });
    // Runs backwards because the removals are expected from the last pair to the first; the
    // survivors must still be found afterwards.
    for (int i = 99; i >= 0; --i) {
        if (isStale(i)) expected.push_back(i);
        EXPECT_EQ(cache.IndexOf(pair(i)) < 0, isStale(i));
    }
    EXPECT_EQ(removed, expected);
    cache.Dispose();
}

struct PairConstraintsTest : testing::Test {
    TestWorld world;
    PairCache& cache = world.simulation->PairCache;
    PairConstraints constraints{world.simulation->Bodies, world.simulation->Solver, cache, world.simulation->Awakener};
    CollidableReference ball{CollidableMobility::Dynamic, world.AddBody(Sphere(1), {0, 1, 0})};
    CollidableReference other{CollidableMobility::Dynamic, world.AddBody(Sphere(1), {0, 2.9f, 0})};
    CollidableReference platform{CollidableMobility::Kinematic, 7};
    CollidableReference floor{StaticHandle{0}};

    PairConstraintsTest() { constraints.AddWorker(world.pool); }
    ~PairConstraintsTest() override { constraints.Dispose(); }

    template <class Manifold>
    void Step(const CollidablePair& pair, std::vector<int> featureIds) {
        Manifold manifold;
        manifold.Count = int(featureIds.size());
        for (int i = 0; i < manifold.Count; ++i) manifold.Contacts[i].FeatureId = featureIds[std::size_t(i)];
        constraints.Prepare();
        const PairContacts<Manifold> contacts{pair, &manifold, {}};
        // An empty manifold is not passed on, so Flush finds the pair stale and removes its
        // constraint.
        if (manifold.Count > 0) constraints.Update(0, std::span(&contacts, 1));
        constraints.Flush(false);
    }
    ConstraintHandle HandleOf(const CollidablePair& pair) {
        return cache.Mapping.Values[cache.IndexOf(pair)].ConstraintHandle;
    }
    const ConstraintLocation& LocationOf(const CollidablePair& pair) {
        return world.simulation->Solver.HandleToConstraint[HandleOf(pair).Value];
    }
    // Of one contact between two bodies: two tangent impulses, then the penetration's.
    float& OnlyImpulse(const CollidablePair& pair) {
        const ConstraintReference constraint = world.simulation->Solver.GetConstraintReference(HandleOf(pair));
        // Bundles hold four floats, so 8 is lane 0 of the third one. This holds while the
        // constraint is the first in its type batch, and the reference has to be taken anew after
        // a Step, which may change the type.
        return reinterpret_cast<float*>(constraint.TypeBatch().AccumulatedImpulses.Memory)[8];
    }
};

TEST_F(PairConstraintsTest, TypeGoesByContactsBodiesAndNormals) {
    const CollidablePair onFloor{ball, floor}, between{ball, other};
    for (int count = 1; count <= 4; ++count) {
        const std::vector<int> ids{1, 2, 3, 4};
        const std::vector<int> some(ids.begin(), ids.begin() + count);
        Step<ConvexContactManifold>(onFloor, some);
        EXPECT_EQ(LocationOf(onFloor).TypeId, count - 1);
        Step<ConvexContactManifold>(between, some);
        EXPECT_EQ(LocationOf(between).TypeId, count + 3);
        Step<NonconvexContactManifold>(onFloor, some);
        // One contact has a single normal, so it gets the convex type; with 2 to 4 contacts the
        // nonconvex types are 8 to 10 against the floor and 15 to 17 between bodies.
        EXPECT_EQ(LocationOf(onFloor).TypeId, count == 1 ? 0 : count + 6);
        Step<NonconvexContactManifold>(between, some);
        EXPECT_EQ(LocationOf(between).TypeId, count == 1 ? 4 : count + 13);
        EXPECT_EQ(world.ConstraintCount(), 1);  // each step forgets the other pair
    }
    // Neither side is dynamic, so no constraint is made, and the pair of the last round is gone as
    // well.
    Step<ConvexContactManifold>({platform, floor}, {1});
    EXPECT_EQ(world.ConstraintCount(), 0);
}

TEST_F(PairConstraintsTest, ConstraintAndImpulsesStayWithThePair) {
    const CollidablePair pair{ball, other};
    Step<ConvexContactManifold>(pair, {5});
    const ConstraintHandle handle = HandleOf(pair);
    OnlyImpulse(pair) = 3;
    Step<ConvexContactManifold>(pair, {5});
    EXPECT_EQ(OnlyImpulse(pair), 3);

    // Another number of contacts makes another type, and the impulse goes with its contact.
    Step<ConvexContactManifold>(pair, {8, 5, 9});
    Step<ConvexContactManifold>(pair, {5});
    EXPECT_EQ(HandleOf(pair), handle);
    EXPECT_EQ(OnlyImpulse(pair), 3);
    const Bodies& bodies = world.simulation->Bodies;
    // Changing type must replace the body's entry, not add a second one.
    EXPECT_EQ(bodies.ActiveSet().Constraints[0].Count, 1);

    Step<ConvexContactManifold>(pair, {});
    EXPECT_EQ(cache.Mapping.Count, 0);
    EXPECT_EQ(world.ConstraintCount(), 0);
    EXPECT_EQ(bodies.ActiveSet().Constraints[0].Count, 0);
    Step<ConvexContactManifold>(pair, {5});
    EXPECT_EQ(HandleOf(pair), handle);  // free again
    // The handle is reused, but the pair was forgotten, so its impulse starts from zero.
    EXPECT_EQ(OnlyImpulse(pair), 0);
}

}  // namespace
}  // namespace TorvekPhysics
