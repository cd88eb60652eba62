// What holds for every pair of convex shapes, tried on many random placements, and the values that are known exactly.
#include "physics/collision/tests/Fingerprint.h"
#include "physics/testers/tests/PairFixture.h"

namespace TorvekPhysics::CollisionDetection {
namespace {

using testing::ElementsAre;

// Checks the pair testers in three ways: random placements must give a depth that is truly the way
// out, a fingerprint over many results must match a stored number, and hand-made placements must
// give known contacts. Pairs are built from two shapes and a placement and go through Collide,
// alone or as a batch. The normal points from B to A, so subtracting it from OffsetB moves the
// shapes apart.
constexpr int faceFlag = 32768;

// Its front looks up, and no shape of these tests reaches past it.
const Triangle ground{{-9, 0, -9}, {27, 0, -9}, {-9, 0, 27}};

// Compares by the length of the difference, and prints the actual vector because a distance alone
// would not show which way it is off.
void ExpectNear(float3 actual, float3 expected) {
    EXPECT_NEAR(Distance(actual, expected), 0, 1e-5f) << actual.x << " " << actual.y << " " << actual.z;
}

// Pushing a pair apart along the normal takes just as much off its depth. Between capsules, where two contacts melt
// into one, a few depths are a little overstated.
template <class Pair, class ShapeA, class ShapeB>
void ExpectDepthToBeTheWayOut(ConvexPairTest<Pair> ConvexPairTests::* test, const ShapeA& a, const ShapeB& b,
                              float reach) {
    Dice dice;
    std::vector<Pair> pairs;
    for (int i = 0; i < 500; ++i) {
        pairs.push_back(MakePair<Pair>(a, b, {dice.Vector(reach), dice.Turn(), dice.Turn(), 0.1f}));
    }
    const auto manifolds = Collide(test, pairs);
    std::vector<Pair> apart = pairs;
    for (std::size_t i = 0; i < pairs.size(); ++i) {
        // Half the depth, so that the pair still touches afterwards and has a normal to compare. A
        // depth of 0.2 moves B by 0.1 and must leave 0.1.
        if (manifolds[i].Count > 0) apart[i].OffsetB -= manifolds[i].Normal * (DeepestDepth(manifolds[i]) * 0.5f);
    }
    const auto pushed = Collide(test, apart);

    int touching = 0, different = 0;
    for (std::size_t i = 0; i < pairs.size(); ++i) {
        const float depth = DeepestDepth(manifolds[i]);
        // Contacts across a gap, which the margin lets through, are not judged.
        if (!(depth > 0)) continue;
        ++touching;
        EXPECT_NEAR(Length(manifolds[i].Normal), 1, 1e-5f);
        // A pair counts once, whether its depth, its normal or both are off.
        different += std::abs(DeepestDepth(pushed[i]) - depth * 0.5f) > 1e-5f ||
                     Distance(pushed[i].Normal, manifolds[i].Normal) > 1e-3f;
    }
    // Guards against a test that passes because hardly any pair met.
    EXPECT_GT(touching, 100);
    // Applies where the first shape is a capsule and the second no triangle: one pair in twenty
    // may then differ, so 6 of 120. The rest must have none.
    const bool hasCapsule = std::is_same_v<ShapeA, Capsule> && !std::is_same_v<ShapeB, Triangle>;
    EXPECT_LE(different, hasCapsule ? touching / 20 : 0);
}

TEST(ConvexPairs, DepthIsTheWayOut) {
    const Sphere ball{0.4f};
    const Capsule rod(0.3f, 1);
    const Box box(1, 0.6f, 0.8f);
    const Cylinder can{0.5f, 0.45f};
    // The last argument sets the reach of the random offsets; it has to leave more than 100 of the
    // 500 pairs overlapping.
    ExpectDepthToBeTheWayOut(&ConvexPairTests::SphereSphere, ball, ball, 0.6f);
    ExpectDepthToBeTheWayOut(&ConvexPairTests::SphereCapsule, ball, rod, 0.8f);
    ExpectDepthToBeTheWayOut(&ConvexPairTests::SphereBox, ball, box, 0.8f);
    ExpectDepthToBeTheWayOut(&ConvexPairTests::SphereCylinder, ball, can, 0.8f);
    ExpectDepthToBeTheWayOut(&ConvexPairTests::SphereTriangle, ball, ground, 0.6f);
    ExpectDepthToBeTheWayOut(&ConvexPairTests::CapsuleCapsule, rod, rod, 0.8f);
    ExpectDepthToBeTheWayOut(&ConvexPairTests::CapsuleBox, rod, box, 1);
    ExpectDepthToBeTheWayOut(&ConvexPairTests::CapsuleTriangle, rod, ground, 0.8f);
    ExpectDepthToBeTheWayOut(&ConvexPairTests::BoxBox, box, box, 1);
    ExpectDepthToBeTheWayOut(&ConvexPairTests::BoxTriangle, box, ground, 0.8f);
}

// The number comes from one build; every compiler, instruction set and optimisation must arrive at it.
TEST(ConvexPairs, HaveTheSameBitsInEveryBuild) {
    const Sphere ball{0.4f};
    const Capsule rod(0.3f, 1);
    const Box box(1, 0.6f, 0.8f);
    const Cylinder can{0.5f, 0.45f};
    // One set of dice serves all the pairs below, so an added call or another count shifts the
    // rolls of those that follow.
    Dice dice;
    Fingerprint fingerprint;
    // Pair is deduced from the member pointer, so a call names the test alone.
    const auto add = [&]<class Pair>(ConvexPairTest<Pair> ConvexPairTests::* test, const auto& a, const auto& b) {
        std::vector<Pair> pairs;
        for (int i = 0; i < 200; ++i) {
            // Within braces the rolls are evaluated from left to right. As plain function
            // arguments their order would be up to the compiler, and the number with it.
            pairs.push_back(MakePair<Pair>(a, b, {dice.Vector(0.8f), dice.Turn(), dice.Turn(), 0.2f}));
        }
        for (const ConvexContactManifold& manifold : Collide(test, pairs)) {
            fingerprint.Add(manifold.Count);
            // An empty manifold adds its count alone, so the number does not rest on a normal that
            // belongs to no contact.
            if (manifold.Count > 0) fingerprint.Add(manifold.Normal);
            for (const ConvexContact& contact : Contacts(manifold)) fingerprint.Add(contact);
        }
    };
    add(&ConvexPairTests::SphereSphere, ball, ball);
    add(&ConvexPairTests::SphereCapsule, ball, rod);
    add(&ConvexPairTests::SphereBox, ball, box);
    add(&ConvexPairTests::SphereCylinder, ball, can);
    add(&ConvexPairTests::SphereTriangle, ball, ground);
    add(&ConvexPairTests::CapsuleCapsule, rod, rod);
    add(&ConvexPairTests::CapsuleBox, rod, box);
    add(&ConvexPairTests::CapsuleTriangle, rod, ground);
    add(&ConvexPairTests::BoxBox, box, box);
    add(&ConvexPairTests::BoxTriangle, box, ground);
    add(&ConvexPairTests::TriangleTriangle, ground, ground);
    // Covers the order of the contacts as well as their values. A deliberate change to a tester, a
    // shape or the order of calls needs a new number.
    EXPECT_EQ(fingerprint.Value(), 18132092293753338746u);
}

// Where the sphere's centre is nowhere outside, a direction is agreed on.
TEST(SpherePairs, HaveANormalFromWithin) {
    const Sphere ball{0.5f};
    struct Case {
        ConvexContactManifold Manifold;
        float3 Normal;
        float Depth;
    };
    const Box cube(2, 2, 2), flat(4, 2, 2);
    // In the middle of the cube all faces are 1 away; X wins the tie and a zero coordinate counts
    // as negative, hence -X and 0.5 + 1. The flat box is only 1 high from its middle, so Y wins.
    // In the fifth case the centre lies on the top face and just the radius remains. The first
    // cylinder ties between cap and side and takes the cap; the long one leaves by its side.
    const Case cases[] = {
        {Collide(&ConvexPairTests::SphereSphere, ball, ball, {}), {0, 1, 0}, 1},
        {Collide(&ConvexPairTests::SphereCapsule, ball, Capsule(0.3f, 2), {.OffsetB = {0, 0.5f, 0}}), {1, 0, 0}, 0.8f},
        {Collide(&ConvexPairTests::SphereBox, ball, cube, {}), {-1, 0, 0}, 1.5f},
        {Collide(&ConvexPairTests::SphereBox, ball, flat, {}), {0, -1, 0}, 1.5f},
        {Collide(&ConvexPairTests::SphereBox, ball, cube, {.OffsetB = {0, -1, 0}}), {0, 1, 0}, 0.5f},
        {Collide(&ConvexPairTests::SphereCylinder, ball, Cylinder{1, 1}, {}), {0, -1, 0}, 1.5f},
        {Collide(&ConvexPairTests::SphereCylinder, ball, Cylinder{1, 4}, {}), {1, 0, 0}, 1.5f},
    };
    for (const Case& expected : cases) {
        ASSERT_EQ(expected.Manifold.Count, 1);
        ExpectNear(expected.Manifold.Normal, expected.Normal);
        EXPECT_FLOAT_EQ(expected.Manifold.Contacts[0].Depth, expected.Depth);
    }
}

TEST(SphereTriangle, TouchesTheFrontAlone) {
    const Sphere ball{0.5f};
    // The triangle stays at the origin and `center` is the ball's place, so B's offset from A is
    // its opposite.
    const auto collide = [&](const Triangle& triangle, float3 center, float margin = 0.1f) {
        return Collide(&ConvexPairTests::SphereTriangle, ball, triangle,
                       {.OffsetB = -center, .SpeculativeMargin = margin});
    };
    const auto onFace = collide(ground, {1, 0.4f, 2});
    ASSERT_EQ(onFace.Count, 1);
    // Exact on purpose: over the face the normal must not pick up rounding.
    EXPECT_EQ(onFace.Normal, (float3{0, 1, 0}));
    EXPECT_EQ(onFace.Contacts[0].FeatureId, faceFlag);
    EXPECT_FLOAT_EQ(onFace.Contacts[0].Depth, 0.1f);
    EXPECT_EQ(onFace.Contacts[0].Offset, (float3{0, -0.4f, 0}));

    // The centre is just behind the plane, so there is no contact although the ball reaches well
    // through the front.
    EXPECT_EQ(collide(ground, {1, -0.01f, 2}).Count, 0);
    // Depth is 0 and the margin 0, so the comparison must include equality; 0.501 leaves a gap of
    // 0.001.
    EXPECT_EQ(collide(ground, {1, 0.5f, 2}, 0).Count, 1);  // just touching
    EXPECT_EQ(collide(ground, {1, 0.501f, 2}, 0).Count, 0);
    EXPECT_EQ(collide({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}}, {0.5f, 0.1f, 0}).Count, 0);  // no area

    // The nearest point is (-9, 0, 2) on the edge, so the normal leans half outwards and half up,
    // and the id lacks the face flag.
    const auto onEdge = collide(ground, {-9.3f, 0.3f, 2});
    ASSERT_EQ(onEdge.Count, 1);
    EXPECT_EQ(onEdge.Contacts[0].FeatureId, 0);
    ExpectNear(onEdge.Normal, Normalize(float3{-1, 1, 0}));

    // Beside an obtuse corner the corner itself is taken, though an edge is nearer.
    const Triangle obtuse{{0, 0, 0}, {1, 0, 0}, {-1, 0, 1}};
    // The centre, at (0.5, 0.3, -0.866), is beyond both AB and AC. The tester prefers AC, and the
    // clamp brings the point back to its start, corner A, which is 1.04 away; AB would be 0.92
    // away.
    const auto onCorner =
        Collide(&ConvexPairTests::SphereTriangle, Sphere{2}, obtuse, {.OffsetB = {-0.5f, -0.3f, 0.866f}});
    ASSERT_EQ(onCorner.Count, 1);
    ExpectNear(onCorner.Contacts[0].Offset, {-0.5f, -0.3f, 0.866f});
}

// The normal may not depend on how far from the world's middle a ball rolls, nor on the triangle under it.
TEST(SphereTriangle, KeepsItsNormalFarAway) {
    // The ball's centre is 0.049 above the plane with a radius of 0.05. Floats near 140 are about
    // 0.000015 apart, enough to tilt a normal taken from absolute positions.
    const Triangle far{{-140, 3, 50}, {-137.1f, 3, 50}, {-140, 3, 52.9f}};
    const auto manifold =
        Collide(&ConvexPairTests::SphereTriangle, Sphere{0.05f}, far, {.OffsetB = {139.013f, -3.049f, -51.027f}});
    ASSERT_EQ(manifold.Count, 1);
    EXPECT_EQ(manifold.Normal, (float3{0, 1, 0}));
}

TEST(CapsulePairs, TouchAtBothEndsWhereTheyLieSideBySide) {
    const Capsule rod(0.6f, 2);
    // A spans heights -1 to 1 and B -0.5 to 1.5, so the contacts mark the ends of the shared
    // stretch, -0.5 and 1. Depth is 0.6 + 0.6 - 1.
    const auto side = Collide(&ConvexPairTests::CapsuleCapsule, rod, rod, {.OffsetB = {1, 0.5f, 0}});
    ASSERT_EQ(side.Count, 2);
    ExpectNear(side.Normal, {-1, 0, 0});
    ExpectNear(side.Contacts[0].Offset, {0.5f, -0.5f, 0});
    ExpectNear(side.Contacts[1].Offset, {0.5f, 1, 0});
    EXPECT_NEAR(side.Contacts[0].Depth, 0.2f, 1e-6f);
    EXPECT_NEAR(side.Contacts[1].Depth, 0.2f, 1e-6f);

    const quaternion lying = AxisAngle({0, 0, 1}, 1.5707964f);
    // Crossing at right angles, the segments share no stretch, so a single contact is left.
    const auto crossed =
        Collide(&ConvexPairTests::CapsuleCapsule, rod, rod, {.OffsetB = {0, 0, 1}, .OrientationB = lying});
    ASSERT_EQ(crossed.Count, 1);
    EXPECT_NEAR(crossed.Contacts[0].Depth, 0.2f, 1e-6f);

    const auto onBox =
        Collide(&ConvexPairTests::CapsuleBox, rod, Box(6, 2, 6), {.OffsetB = {0, -1.5f, 0}, .OrientationA = lying});
    ASSERT_EQ(onBox.Count, 2);
    ExpectNear(onBox.Normal, {0, 1, 0});
    // The whole segment of length 2 lies over the box, so its two ends are the contacts. Depth is
    // 1 + 0.6 - 1.5.
    EXPECT_NEAR(std::abs(onBox.Contacts[0].Offset.x - onBox.Contacts[1].Offset.x), 2, 1e-4f);
    EXPECT_NEAR(onBox.Contacts[0].Depth, 0.1f, 1e-5f);
}

TEST(CapsuleTriangle, MeasuresUnderItsLowerEnd) {
    const Capsule rod(0.5f, 2);
    // From upright to a hair off it, the depth stays that of the end.
    for (const float angle : {0.0f, 1e-6f, 1e-5f, 3e-5f, 2e-4f, 1e-3f}) {
        const auto manifold = Collide(&ConvexPairTests::CapsuleTriangle, rod, ground,
                                      {.OffsetB = {-1, -1.4f, -1}, .OrientationA = AxisAngle({0, 0, 1}, angle)});
        ASSERT_GE(manifold.Count, 1);
        EXPECT_NEAR(DeepestDepth(manifold), 0.1f, 1e-4f) << angle;
        EXPECT_TRUE(manifold.Contacts[0].FeatureId & faceFlag);
    }
    // The capsule's middle is below the ground while its upper half sticks out of the front; that
    // makes no contact.
    EXPECT_EQ(Collide(&ConvexPairTests::CapsuleTriangle, rod, ground, {.OffsetB = {-1, 0.1f, -1}}).Count, 0);
}

TEST(BoxTriangle, RestsOnTheFrontAlone) {
    const Box box(2, 1, 2);
    const auto resting = Collide(&ConvexPairTests::BoxTriangle, box, ground, {.OffsetB = {-1, -0.4f, -1}});
    // Exactly four contacts, one of them with the face flag; which corner gets it is left open.
    EXPECT_THAT(FeatureIds(resting),
                testing::UnorderedElementsAre(testing::Ge(faceFlag), testing::Le(3), testing::Le(3), testing::Le(3)));
    EXPECT_TRUE(resting.Contacts[0].FeatureId & faceFlag);
    ExpectNear(resting.Normal, {0, 1, 0});
    EXPECT_NEAR(DeepestDepth(resting), 0.1f, 1e-5f);
    // The box's centre is 0.4 under the ground and its top 0.1 above; coming from behind counts
    // for nothing.
    EXPECT_EQ(Collide(&ConvexPairTests::BoxTriangle, box, ground, {.OffsetB = {-1, 0.4f, -1}}).Count, 0);

    // A triangle smaller than the box's face touches with its own corners.
    const Triangle small{{0, 0, 0}, {0.5f, 0, 0}, {0, 0, 0.5f}};
    const auto onSmall = Collide(&ConvexPairTests::BoxTriangle, box, small, {.OffsetB = {0, -0.4f, 0}});
    EXPECT_THAT(FeatureIds(onSmall),
                testing::UnorderedElementsAre(testing::AnyOf(12 + faceFlag, 13 + faceFlag, 14 + faceFlag),
                                              testing::AnyOf(12, 13, 14), testing::AnyOf(12, 13, 14)));
}

TEST(TrianglePairs, TouchFrontToFront) {
    // The order of the corners makes the lid look down and the floor up.
    const Triangle lid{{-1, 0, -1}, {-1, 0, 1}, {1, 0, -1}}, floor{{-3, 0, -2}, {4, 0, -3}, {-2, 0, 4}};
    const auto closed = Collide(&ConvexPairTests::TriangleTriangle, lid, floor, {.OffsetB = {0, -0.05f, 0}});
    // The lid lies wholly over the floor, so its three corners are the contacts, at a gap of 0.05
    // and thus a negative depth.
    EXPECT_EQ(closed.Count, 3);
    ExpectNear(closed.Normal, {0, 1, 0});
    EXPECT_NEAR(DeepestDepth(closed), -0.05f, 1e-5f);
    // Two floors both look up; the upper one shows its back to the lower, so nothing touches.
    EXPECT_EQ(Collide(&ConvexPairTests::TriangleTriangle, floor, floor, {.OffsetB = {0, -0.05f, 0}}).Count, 0);
}

}  // namespace
}  // namespace TorvekPhysics::CollisionDetection
