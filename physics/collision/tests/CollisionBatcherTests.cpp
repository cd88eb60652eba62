/*
 * Checks the registry of collision tasks, then sends pairs of real shapes through the batcher and
 * looks at what comes back. The fixture itself receives the callbacks: Add queues a pair, a full
 * batch or a flush runs the tests, and convex and nonconvex manifolds alike end up as entries of
 * `reports`. Collide does the whole round for one pair. Offsets lead from A to B and normals from
 * B to A, so a ball that stands on something as A gets a normal along +Y.
 */
#include "physics/collision/CollisionBatcher.h"

#include <gmock/gmock-matchers.h>

#include <random>

#include "physics/collision/Box.h"
#include "physics/collision/Compound.h"
#include "physics/collision/Cylinder.h"
#include "physics/collision/Mesh.h"
#include "physics/core/DefaultTypes.h"

namespace TorvekPhysics::CollisionDetection {
namespace {

struct IdleTask final : CollisionTask {
    IdleTask(int typeA, int typeB, bool subtaskGenerator = false) {
        BatchSize = 32;
        ShapeTypeIndexA = typeA;
        ShapeTypeIndexB = typeB;
        SubtaskGenerator = subtaskGenerator;
    }
    // Does nothing, as the registry's order and lookup can be checked without running a batch.
    void ExecuteBatch(const UntypedList&, CollisionBatcher&) const override {}
};

TEST(CollisionTaskRegistry, PutsTasksThatMakeSubtasksFirst) {
    CollisionTaskRegistry registry(9);
    EXPECT_EQ(registry.Register(std::make_unique<IdleTask>(0, 1)), 0);
    EXPECT_EQ(registry.Register(std::make_unique<IdleTask>(1, 1)), 1);
    // Goes to the front and pushes the two earlier tasks from 0 and 1 to 1 and 2. An index
    // returned by Register may therefore go stale, while a lookup by types stays right.
    EXPECT_EQ(registry.Register(std::make_unique<IdleTask>(2, 7, true)), 0);
    // Type 12 lies outside the 9 types asked for at first, so the registry has to grow, and still
    // answer for pairs without a task, such as 0 and 12.
    EXPECT_EQ(registry.Register(std::make_unique<IdleTask>(3, 12)), 3);

    EXPECT_EQ(registry.GetTaskReference(1, 0).TaskIndex, 1);
    EXPECT_EQ(registry.GetTaskReference(1, 1).TaskIndex, 2);
    EXPECT_EQ(registry.GetTaskReference(7, 2), registry.GetTaskReference(2, 7));
    EXPECT_EQ(registry.GetTaskReference(7, 2).ExpectedFirstTypeId, 2);
    EXPECT_EQ(registry.GetTaskReference(12, 3).TaskIndex, 3);
    EXPECT_EQ(registry.GetTaskReference(12, 12), CollisionTaskReference{});
    EXPECT_EQ(registry.GetTaskReference(0, 12), CollisionTaskReference{});
}

// Everything that a pair came back with.
struct Report {
    int PairId = 0;
    float3 OffsetB{};
    std::vector<NonconvexContact> Contacts;
};

class CollisionBatcherTest : public testing::Test, protected CollisionCallbacks {
protected:
    void OnPairsCompleted(std::span<ConvexPairResult> pairs) override {
        for (const auto& [manifold, continuation] : pairs) Record(continuation.PairId, manifold);
    }
    void OnPairCompleted(int pairId, NonconvexContactManifold& manifold) override { Record(pairId, manifold); }
    // The default of -1 forbids nothing, as children count from 0.
    bool AllowCollisionTesting(int, int, int childB) override { return childB != forbiddenChild; }
    void OnChildPairCompleted(int, int, int, ConvexContactManifold&) override { ++testedChildren; }

    template <class Manifold>
    void Record(int pairId, const Manifold& manifold) {
        Report report{pairId, manifold.OffsetB, {}};
        for (int i = 0; i < manifold.Count; ++i) {
            const auto& contact = manifold.Contacts[i];
            report.Contacts.push_back({contact.Offset, contact.Depth, manifold.ContactNormal(i), contact.FeatureId});
        }
        reports.push_back(report);
    }

    void Add(TypedIndex a, TypedIndex b, float3 offsetB, int pairId = 0) {
        batcher.Add(a, b, offsetB, {}, {}, BodyVelocity{}, BodyVelocity{}, 0.1f, 0.1f, PairContinuation(pairId));
    }
    Report Collide(TypedIndex a, TypedIndex b, float3 offsetB) {
        reports.clear();
        Add(a, b, offsetB);
        batcher.Flush();
        // The id -1 marks a pair that was never reported. One that came back without contacts
        // keeps its id of 0, so a test can tell the two apart.
        return reports.empty() ? Report{-1, {}, {}} : reports[0];
    }

    // Squares of two triangles in the plane y = 0, with the front up.
    TypedIndex AddFloor(int width) {
        Buffer<Triangle> triangles = pool.Take<Triangle>(2 * width * width);
        int next = 0;
        for (int x = 0; x < width; ++x) {
            for (int z = 0; z < width; ++z) {
                const float3 a{float(x), 0, float(z)}, b{float(x + 1), 0, float(z)}, c{float(x), 0, float(z + 1)},
                    d{float(x + 1), 0, float(z + 1)};
                // A front faces along Cross(C - A, B - A), here {0, 0, 1} x {1, 0, 0} = {0, 1, 0}.
                // The second triangle starts from the opposite corner and comes out the same way
                // up.
                triangles[next++] = {a, b, c};
                triangles[next++] = {d, c, b};
            }
        }
        return shapes.Add(Mesh(triangles, {1, 1, 1}, pool));
    }

    BufferPool pool;
    Shapes shapes{pool, 8};
    CollisionTaskRegistry registry = DefaultTypes::CreateDefaultCollisionTaskRegistry();
    // Built from the three members above, so it has to be declared after them.
    CollisionBatcher batcher{pool, shapes, registry, *this};
    std::vector<Report> reports;
    int testedChildren = 0;
    int forbiddenChild = -1;
};

TEST_F(CollisionBatcherTest, TestsFullBatchesAtOnceAndTheRestAtTheFlush) {
    const TypedIndex ball = shapes.Add(Sphere{0.5f}), box = shapes.Add(Box(1, 1, 1));
    for (int i = 0; i < 33; ++i) {
        // Looked at before the pair is added: at i = 32, pairs 0 to 31 have filled a batch and
        // come back, while pair 32 will wait for the flush.
        EXPECT_EQ(reports.size(), i == 32 ? 32u : 0u);
        Add(ball, box, {0, -0.9f, 0}, i);
    }
    Add(shapes.Add(Cylinder{1, 1}), box, {}, 33);  // nobody tests these
    EXPECT_EQ(reports.size(), 33u);
    batcher.Flush();
    ASSERT_EQ(reports.size(), 34u);
    for (int i = 0; i < 32; ++i) {
        EXPECT_EQ(reports[std::size_t(i)].PairId, i);
        EXPECT_EQ(reports[std::size_t(i)].Contacts.size(), 1u);
    }
    // Pair 33 has no task and is answered at once, without contacts. It thus overtakes pair 32,
    // which takes the last place at the flush.
    EXPECT_TRUE(reports[32].Contacts.empty());
    // A second flush finds nothing left, and no pair is reported twice.
    batcher.Flush();
    EXPECT_EQ(reports.size(), 34u);
}

TEST_F(CollisionBatcherTest, ReportsPairsInTheOrderInWhichTheyCame) {
    const TypedIndex ball = shapes.Add(Sphere{0.5f}), box = shapes.Add(Box(1, 1, 1)), floor = AddFloor(4);
    for (const TypedIndex other : {box, floor}) {
        // Both overlap by 0.1: 0.5 + 0.5 - 0.9 over the box and 0.5 - 0.4 over the floor. The ball
        // stands over {1.3, 0, 1.2}, inside a triangle and away from its edges.
        const float3 ballToOther = other == box ? float3{0, -0.9f, 0} : float3{-1.3f, -0.4f, -1.2f};
        const Report asA = Collide(ball, other, ballToOther), asB = Collide(other, ball, -ballToOther);
        EXPECT_EQ(asA.OffsetB, ballToOther);
        EXPECT_EQ(asB.OffsetB, -ballToOther);
        ASSERT_EQ(asA.Contacts.size(), asB.Contacts.size());
        ASSERT_GT(asA.Contacts.size(), 0u);
        for (std::size_t i = 0; i < asA.Contacts.size(); ++i) {
            EXPECT_NEAR(asA.Contacts[i].Normal.y, 1, 1e-5f);
            EXPECT_EQ(asA.Contacts[i].Normal, -asB.Contacts[i].Normal);
            EXPECT_EQ(asA.Contacts[i].Depth, asB.Contacts[i].Depth);
            // Contact offsets are measured from A, so one and the same point differs by the offset
            // between the bodies once they change places.
            EXPECT_NEAR(Distance(asA.Contacts[i].Offset - ballToOther, asB.Contacts[i].Offset), 0, 1e-6f);
        }
    }
}

// A smooth floor stays smooth, wherever its triangles meet.
TEST_F(CollisionBatcherTest, BallOnAFloorOfTrianglesFeelsNoEdges) {
    const TypedIndex ball = shapes.Add(Sphere{0.4f}), floor = AddFloor(8);
    std::mt19937 random(1);
    std::uniform_real_distribution<float> place(1, 7);
    for (int i = 0; i < 2000; ++i) {
        float3 center{place(random), 0.35f, place(random)};
        // Every fourth ball stands over a line between squares, and every eighth over a corner
        // too, where six triangles meet. Random places would hardly ever hit these exactly.
        if (i % 4 == 0) center.x = std::round(center.x);
        if (i % 8 == 0) center.z = std::round(center.z);
        const Report report = Collide(ball, floor, -center);
        ASSERT_GE(report.Contacts.size(), 1u) << center.x << " " << center.z;
        for (const NonconvexContact& contact : report.Contacts) {
            EXPECT_NEAR(contact.Normal.y, 1, 1e-5f) << center.x << " " << center.z;
            EXPECT_LE(contact.Depth, 0.05001f);
        }
    }
    EXPECT_EQ(Collide(ball, floor, {-3, -2, -3}).PairId, -1);  // far away: never heard of again
}

TEST_F(CollisionBatcherTest, MergesTheChildrenOfCompounds) {
    const TypedIndex small = shapes.Add(Sphere{0.5f}), slab = shapes.Add(Box(10, 1, 10));
    Buffer<CompoundChild> feet = pool.Take<CompoundChild>(6);
    for (int i = 0; i < 6; ++i) {
        // Two rows of three: X is 0, 1.5 or 3 and Z is 0 or 1, which puts child 0 at {0, 0, 0} and
        // child 5 at {3, 0, 1}.
        feet[i] = {small, RigidPose({float(i % 3) * 1.5f, 0, float(i / 3)})};
    }
    const TypedIndex table = shapes.Add(Compound{feet});
    const Report standing = Collide(table, slab, {0, -0.9f, 0});
    EXPECT_EQ(testedChildren, 6);
    // Six feet touch the slab, each 0.5 + 0.5 - 0.9 = 0.1 deep, but only four contacts stay, so
    // merging has to choose among them.
    ASSERT_EQ(standing.Contacts.size(), 4u);
    std::vector<int> children;
    for (const NonconvexContact& contact : standing.Contacts) {
        EXPECT_EQ(contact.Normal, (float3{0, 1, 0}));
        EXPECT_NEAR(contact.Depth, 0.1f, 1e-6f);
        // The child that it belongs to.
        const int child = contact.FeatureId >> 8;
        // The normal is vertical and the offset is measured from the table, so in X and Z a
        // contact lies where the centre of its foot does.
        EXPECT_NEAR(contact.Offset.x, feet[child].LocalPose.Position.x, 1e-6f);
        EXPECT_NEAR(contact.Offset.z, feet[child].LocalPose.Position.z, 1e-6f);
        children.push_back(child);
    }
    EXPECT_THAT(children, testing::IsSupersetOf({0, 5})) << "the two farthest from each other";

    const TypedIndex floor = AddFloor(8);
    // The feet stand over X from 2 to 5 and Z from 3 to 4, well within the floor of 8 by 8, and
    // again 0.1 deep.
    const Report onFloor = Collide(table, floor, {-2, -0.4f, -3});
    EXPECT_EQ(onFloor.Contacts.size(), 4u);
    for (const NonconvexContact& contact : onFloor.Contacts) EXPECT_NEAR(contact.Normal.y, 1, 1e-5f);
}

TEST_F(CollisionBatcherTest, CompletesPairsWhoseLastChildIsNotAllowed) {
    const TypedIndex ball = shapes.Add(Sphere{0.5f}), box = shapes.Add(Box(1, 1, 1));
    Buffer<CompoundChild> children = pool.Take<CompoundChild>(2);
    children[0] = {box, RigidPose({0, 0, 0})};
    children[1] = {box, RigidPose({1, 0, 0})};
    const TypedIndex wall = shapes.Add(Compound{children});
    for (const int forbidden : {0, 1}) {
        forbiddenChild = forbidden;
        // The ball's centre is over the face that the boxes share, so it touches both, and one
        // contact is left whichever is forbidden. Forbidding each in turn covers the last child in
        // either order of visiting. If the pair were never completed, Collide would return no
        // contacts.
        EXPECT_EQ(Collide(ball, wall, {-0.5f, -0.9f, 0}).Contacts.size(), 1u);
    }
}

}  // namespace
}  // namespace TorvekPhysics::CollisionDetection
