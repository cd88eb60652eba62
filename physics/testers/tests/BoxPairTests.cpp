/*
 * Pins down the contacts of two boxes: which feature ids they carry, in which order, how deep they
 * are and at what gap they vanish. B is placed above A throughout, so the expected normal points
 * down, from B to A.
 */
#include "physics/testers/tests/PairFixture.h"

namespace TorvekPhysics::CollisionDetection {
namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAreArray;

const quaternion quarterTurnAboutZ = AxisAngle({0, 0, 1}, 1.5707964f);
const quaternion eighthTurnAboutY = AxisAngle({0, 1, 0}, 0.78539816f);

TEST(BoxPair, NamesTheFeaturesThatTouch) {
    const Box cube(2, 2, 2), large(4, 4, 4), small(0.6f, 1, 1.4f), lying(1, 1.4f, 1.8f);
    struct Case {
        Box A, B;
        Placement Place;
        std::vector<int> FeatureIds;
    };
    // Each placement overlaps by 0.1: 1 + 1 - 1.9, then 0.5 + 2 - 2.4. In the third the quarter
    // turn stands the width of 1 upright, so 1 + 0.5 - 1.4.
    const Case cases[] = {
        {cube, cube, {.OffsetB = {0, 1.9f, 0}}, {111, 109, 94, 126}},         // corners of B
        {small, large, {.OffsetB = {0.1f, 2.4f, 0.2f}}, {-21, -4, -20, -5}},  // corners of A
        {cube, lying, {.OffsetB = {0.2f, 1.4f, -0.1f}, .OrientationB = quarterTurnAboutZ}, {123, 91, 103, 111}},
    };
    for (const Case& expected : cases) {
        const auto manifold = Collide(&ConvexPairTests::BoxBox, expected.A, expected.B, expected.Place);
        EXPECT_THAT(FeatureIds(manifold), UnorderedElementsAreArray(expected.FeatureIds));
        EXPECT_NEAR(Distance(manifold.Normal, {0, -1, 0}), 0, 1e-6f);
        for (const ConvexContact& contact : Contacts(manifold)) EXPECT_NEAR(contact.Depth, 0.1f, 1e-6f);
    }
    // The loop ignores order; this fixes it for one case.
    EXPECT_THAT(FeatureIds(Collide(&ConvexPairTests::BoxBox, cube, cube, cases[0].Place)),
                ElementsAre(111, 109, 94, 126));
    // Four of the eight places where the edges cross.
    const auto crossed =
        Collide(&ConvexPairTests::BoxBox, cube, cube, {.OffsetB = {0, 1.9f, 0}, .OrientationB = eighthTurnAboutY});
    // Which four are kept is left open.
    EXPECT_THAT(FeatureIds(crossed), testing::Each(testing::AnyOf(30, 94, 47, 111, 62, 126, 45, 109)));
    EXPECT_EQ(crossed.Count, 4);
}

TEST(BoxPair, TouchesOnlyWithinTheMargin) {
    const Box cube(2, 2, 2);
    // Gaps of 0.49 and 0.51, on either side of the default margin.
    EXPECT_EQ(Collide(&ConvexPairTests::BoxBox, cube, cube, {.OffsetB = {0, 2.49f, 0}}).Count, 4);
    EXPECT_EQ(Collide(&ConvexPairTests::BoxBox, cube, cube, {.OffsetB = {0, 2.51f, 0}}).Count, 0);
}

}  // namespace
}  // namespace TorvekPhysics::CollisionDetection
