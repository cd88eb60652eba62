#include <gmock/gmock.h>

#include "physics/testers/tests/PairFixture.h"

namespace TorvekPhysics::CollisionDetection {
namespace {

using testing::ElementsAre;

FliplessPair Pair(const Box& a, const Box& b, float3 offsetB, quaternion orientationB = {}, float margin = 0.5f) {
    FliplessPair pair;
    pair.A = &a;
    pair.B = &b;
    pair.OffsetB = offsetB;
    pair.OrientationB = orientationB;
    pair.SpeculativeMargin = margin;
    return pair;
}

const quaternion quarterTurnAboutZ = AxisAngle({0, 0, 1}, 1.5707964f);

TEST(BoxPair, GivesTheKnownFeaturesOfRestingBoxes) {
    const Box cube(2, 2, 2), large(4, 4, 4), small(0.6f, 1, 1.4f), other(1, 1.4f, 1.8f);
    struct Case {
        FliplessPair Pair;
        float3 Normal;
        float Depth;
        std::vector<int> FeatureIds;
    };
    const Case cases[] = {
        {Pair(cube, cube, {0, 1.9f, 0}), {0, -1, 0}, 0.1f, {111, 109, 94, 126}},
        {Pair(small, large, {0.1f, 2.4f, 0.2f}), {0, -1, 0}, 0.1f, {-21, -4, -20, -5}},
        {Pair(cube, other, {0.2f, 1.4f, -0.1f}, quarterTurnAboutZ), {0, -1, 0}, 0.1f, {123, 91, 103, 111}},
    };
    for (const Case& expected : cases) {
        const ConvexContactManifold manifold = Collide(&ConvexPairTests::BoxBox, expected.Pair);
        EXPECT_THAT(FeatureIds(manifold), testing::UnorderedElementsAreArray(expected.FeatureIds));
        EXPECT_NEAR(Distance(manifold.Normal, expected.Normal), 0, 1e-6f);
        for (const ConvexContact& contact : Contacts(manifold)) EXPECT_NEAR(contact.Depth, expected.Depth, 1e-6f);
    }
    EXPECT_THAT(FeatureIds(Collide(&ConvexPairTests::BoxBox, cases[0].Pair)), ElementsAre(111, 109, 94, 126));
}

}  // namespace
}  // namespace TorvekPhysics::CollisionDetection
