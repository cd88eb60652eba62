/*
 * Checks that bodies and statics can still be found by their handles, and that what is stored
 * about them agrees with the broad phase and the solver. A body's handle stays the same while its
 * index in the active set changes through swaps, removals and the layout optimizer, so the tests
 * go from handle to location to leaf and back. Each test builds a world of its own, in which
 * handles count up from zero.
 */
#include "physics/core/Bodies.h"

#include <gtest/gtest.h>

#include "physics/core/tests/TestWorld.h"

namespace TorvekPhysics {
namespace {

TEST(Bodies, HandlesFollowBodiesThatMoveInMemory) {
    TestWorld world;
    Bodies& bodies = world.simulation->Bodies;
    BodyHandle handles[9];  // more than the first capacity
    for (int i = 0; i < 9; ++i) {
        handles[i] = world.AddBody(Sphere(0.5f), {3 * float(i), 0, 0});
        EXPECT_EQ(handles[i].Value, i);
    }
    EXPECT_EQ(bodies.ActiveSet().IndexToHandle.Length(), 16);

    // Makes handle and index differ: handle 7 now lies at index 1 and handle 1 at index 7. Without
    // this, code that mixes the two up would still pass.
    bodies.ActiveSet().Swap(1, 7, bodies.HandleToLocation);
    const int removedLeaf = bodies.ActiveSet().Collidables[3].BroadPhaseIndex;
    EXPECT_EQ(bodies.RemoveFromActiveSet(3), handles[3]);
    EXPECT_EQ(bodies.ActiveSet().Count, 8);
    // The last body fills the hole, so handle 8 moves from index 8 to index 3.
    EXPECT_EQ(bodies.HandleToLocation[handles[8].Value], (BodyLocation{0, 3}));
    for (const int i : {0, 1, 2, 4, 5, 6, 7, 8}) {
        EXPECT_EQ(world.Pose(handles[i]).Position.x, 3 * float(i));
        const int index = bodies.HandleToLocation[i].Index;
        const int leaf = bodies.ActiveSet().Collidables[index].BroadPhaseIndex;
        EXPECT_EQ(world.simulation->BroadPhase.activeLeaves[leaf],
                  CollidableReference(CollidableMobility::Dynamic, handles[i]));
    }
    // The tree closes its hole in the same way: body 8 also had the last leaf, which takes over
    // the index of the removed one.
    EXPECT_EQ(bodies.ActiveSet().Collidables[3].BroadPhaseIndex, removedLeaf);
}

TEST(Bodies, OnlyBodiesWithoutAnyInertiaAreKinematic) {
    TestWorld world;
    Bodies& bodies = world.simulation->Bodies;
    BodyDescription description;
    description.Collidable.Shape = world.simulation->Shapes.Add(Sphere(1));
    // Adds one more body to the world at each call and reads its mobility back from its leaf,
    // where the broad phase keeps it. A single nonzero entry of the tensor is enough to make a
    // body dynamic.
    const auto mobilityWith = [&](float inverseMass, float inverseInertia) {
        description.LocalInertia.InverseMass = inverseMass;
        description.LocalInertia.InverseInertiaTensor.ZZ = inverseInertia;
        const int leaf = bodies.ActiveSet()
                             .Collidables[bodies.HandleToLocation[bodies.Add(description).Value].Index]
                             .BroadPhaseIndex;
        return world.simulation->BroadPhase.activeLeaves[leaf].Mobility();
    };
    EXPECT_EQ(mobilityWith(0, 0), CollidableMobility::Kinematic);
    EXPECT_EQ(mobilityWith(1, 0), CollidableMobility::Dynamic);
    EXPECT_EQ(mobilityWith(0, 1), CollidableMobility::Dynamic);

    // A body without a shape gets no leaf: the tree keeps the three from the calls above, and the
    // body's leaf index is -1.
    description.Collidable.Shape = {};
    const BodyHandle ghost = bodies.Add(description);
    EXPECT_EQ(world.simulation->BroadPhase.ActiveTree.LeafCount(), 3);
    EXPECT_EQ(bodies.ActiveSet().Collidables[bodies.HandleToLocation[ghost.Value].Index].BroadPhaseIndex, -1);
}

TEST(Bodies, ConnectedBodiesAreThoseOfTheBodysConstraints) {
    TestWorld world;
    world.AddStatic(Box(20, 2, 20), {0, -1, 0});
    for (int i = 0; i < 3; ++i) world.AddBody(Box(1, 1, 1), {0, 0.5f + float(i), 0});
    // The contacts between the stacked boxes become constraints during a step, so before it there
    // would be nothing to enumerate.
    world.Step();
    const Bodies& bodies = world.simulation->Bodies;
    std::vector<int> connected;
    bodies.EnumerateConnectedBodyIndices(1, [&](int index) { connected.push_back(index); });
    // The order in which the neighbours are reported is not part of what is tested.
    std::sort(connected.begin(), connected.end());
    EXPECT_EQ(connected, (std::vector{0, 2}));
    connected.clear();
    bodies.EnumerateConnectedBodyIndices(0, [&](int index) { connected.push_back(index); });
    EXPECT_EQ(connected, std::vector{1});  // the floor is no body
}

TEST(BodyLayoutOptimizer, BringsNeighboursTogetherWithoutDisturbingThem) {
    TestWorld world;
    world.AddStatic(Box(100, 2, 20), {0, -1, 0});
    // Five towers whose boxes lie far from each other in memory.
    std::vector<BodyHandle> boxes;
    for (int i = 0; i < 25; ++i) {
        boxes.push_back(world.AddBody(Box(1, 1, 1), {3 * float(i % 5), 0.5f + float(i / 5), 0}));
    }
    world.Step();
    Bodies& bodies = world.simulation->Bodies;
    // Box i stands right below box i + 5, so this sums the gaps of the 20 touching pairs. As
    // added, they lie five places apart, which makes 20 * 5 = 100.
    const auto distanceInMemory = [&] {
        int sum = 0;
        for (int i = 0; i < 20; ++i) {
            sum += std::abs(bodies.HandleToLocation[i].Index - bodies.HandleToLocation[i + 5].Index);
        }
        return sum;
    };
    const int before = distanceInMemory();
    BodyLayoutOptimizer(bodies, world.simulation->Solver, 1).IncrementalOptimize();
    EXPECT_LT(distanceInMemory(), before);

    // Constraints refer to bodies by index, so one that was not updated when its body moved would
    // pull at the wrong box and disturb the towers in these steps.
    world.Step(100);
    for (int i = 0; i < 25; ++i) {
        EXPECT_NEAR(world.Pose(boxes[i]).Position.x, 3 * float(i % 5), 0.01f);
        EXPECT_NEAR(world.Pose(boxes[i]).Position.y, 0.5f + float(i / 5), 0.03f);
    }
}

TEST(Statics, GiveBackTheirDescription) {
    TestWorld world;
    for (int i = 0; i < 6; ++i) {
        const StaticHandle handle = world.AddStatic(Box(1, 1, 1), {float(i), 0, 0}, AxisAngle({0, 1, 0}, float(i)));
        EXPECT_EQ(handle.Value, i);
        const StaticDescription description = world.simulation->Statics.GetDescription(handle);
        EXPECT_EQ(description.Pose.Position.x, float(i));
        EXPECT_EQ(description.Pose.Orientation, AxisAngle({0, 1, 0}, float(i)));
        // Each static brings a box of its own, so the shape's index counts up along with the
        // handle.
        EXPECT_EQ(description.Collidable.Shape, TypedIndex(Box::TypeId, i));
        EXPECT_EQ(description.Collidable.SpeculativeMargin, TestWorld::margin);
    }
}

}  // namespace
}  // namespace TorvekPhysics
