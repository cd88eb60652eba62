// Runs single pairs through the tests of convex shapes, in every width of lanes that this processor has.
#pragma once

#include <gtest/gtest.h>

#include <vector>

#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/Triangle.h"
#include "physics/testers/ConvexPairTests.h"

namespace TorvekPhysics::CollisionDetection {

inline std::vector<const ConvexPairTests*> AllWidths() {
    std::vector<const ConvexPairTests*> widths{&GetConvexPairTestsInFourLanes()};
#if defined(__x86_64__)
    if (__builtin_cpu_supports("avx2")) widths.push_back(GetConvexPairTestsInEightLanes());
#endif
    return widths;
}

inline std::span<const ConvexContact> Contacts(const ConvexContactManifold& manifold) {
    return {manifold.Contacts, std::size_t(manifold.Count)};
}
inline std::vector<int> FeatureIds(const ConvexContactManifold& manifold) {
    std::vector<int> ids;
    for (const ConvexContact& contact : Contacts(manifold)) ids.push_back(contact.FeatureId);
    return ids;
}

inline void ExpectSameBits(const ConvexContactManifold& a, const ConvexContactManifold& b) {
    ASSERT_EQ(a.Count, b.Count);
    if (a.Count == 0) return;
    EXPECT_EQ(a.Normal, b.Normal);
    EXPECT_EQ(a.OffsetB, b.OffsetB);
    for (int i = 0; i < a.Count; ++i) {
        EXPECT_EQ(a.Contacts[i].Offset, b.Contacts[i].Offset);
        EXPECT_EQ(a.Contacts[i].Depth, b.Contacts[i].Depth);
        EXPECT_EQ(a.Contacts[i].FeatureId, b.Contacts[i].FeatureId);
    }
}

template <class Pair>
ConvexContactManifold Collide(ConvexPairTest<Pair> ConvexPairTests::* test, const Pair& pair) {
    ConvexPairResult first;
    (GetConvexPairTestsInFourLanes().*test)(&pair, 1, &first);
    for (const ConvexPairTests* width : AllWidths()) {
        ConvexPairResult result;
        (width->*test)(&pair, 1, &result);
        ExpectSameBits(first.Manifold, result.Manifold);
    }
    return first.Manifold;
}

}  // namespace TorvekPhysics::CollisionDetection
