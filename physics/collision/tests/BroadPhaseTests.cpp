/*
 * Checks that a removal from the broad phase leaves no gap among the leaves and names the one that
 * moved, and that a ray shortened by an active body stays short for the statics.
 */
#include "physics/collision/BroadPhase.h"

#include <gtest/gtest.h>

namespace TorvekPhysics {
namespace {

struct BroadPhaseTest : testing::Test {
    BufferPool pool;
    BroadPhase broadPhase{pool, 1, 1};

    ~BroadPhaseTest() override { broadPhase.Dispose(); }

    static CollidableReference Body(int handle) { return {CollidableMobility::Dynamic, handle}; }
    static BoundingBox BoxAt(float x) { return {{x - 1, -1, -1}, {x + 1, 1, 1}}; }
};

TEST_F(BroadPhaseTest, RemovalTellsWhoMovedIntoTheHole) {
    for (int i = 0; i < 5; ++i) EXPECT_EQ(broadPhase.AddActive(Body(i), BoxAt(4 * float(i))), i);
    CollidableReference moved;
    // Leaf 4, the last, fills the hole and brings its box along, whose lower end is 4 * 4 - 1 =
    // 15. Leaves 0 to 3 remain, so removing 3 moves nobody and `moved` is reset.
    EXPECT_TRUE(broadPhase.RemoveActiveAt(1, moved));
    EXPECT_EQ(moved, Body(4));
    EXPECT_EQ(broadPhase.activeLeaves[1], Body(4));
    EXPECT_EQ(broadPhase.GetActiveBounds(1).Min.x, 15);
    EXPECT_FALSE(broadPhase.RemoveActiveAt(3, moved));
    EXPECT_EQ(moved, CollidableReference());
}

TEST_F(BroadPhaseTest, RayShortenedAmongAwakeBodiesStaysShortForTheOthers) {
    struct Tester {
        std::vector<CollidableReference> seen;

        void RayTest(CollidableReference collidable, const RayData& ray, float& maximumT) {
            EXPECT_EQ(ray.Id, 9);
            seen.push_back(collidable);
            // The statics' boxes begin at 4 and 7, so only the first is still within reach.
            maximumT = 5;
        }
    } tester;
    broadPhase.AddActive(Body(1), BoxAt(4));
    broadPhase.AddStatic(CollidableReference(StaticHandle{1}), BoxAt(5));
    broadPhase.AddStatic(CollidableReference(StaticHandle{2}), BoxAt(8));
    broadPhase.RayCast({}, {1, 0, 0}, 100, tester, 9);
    EXPECT_EQ(tester.seen, (std::vector{Body(1), CollidableReference(StaticHandle{1})}));
}

}  // namespace
}  // namespace TorvekPhysics
