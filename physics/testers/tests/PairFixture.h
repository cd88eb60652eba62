// Runs single pairs through the tests of convex shapes, in every width of lanes that this processor has.
#pragma once

#include <gmock/gmock-matchers.h>

#include <algorithm>
#include <random>
#include <vector>

#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/Cylinder.h"
#include "physics/collision/Triangle.h"
#include "physics/testers/ConvexPairTests.h"

namespace TorvekPhysics::CollisionDetection {

// The defaults put both shapes at the same place, unturned.
struct Placement {
    float3 OffsetB{};
    quaternion OrientationA{}, OrientationB{};
    float SpeculativeMargin = 0.5f;
};

// Spheres are copied into the pair, while other shapes are only pointed to, so a and b must
// outlive the pair.
template <class Pair, class ShapeA, class ShapeB>
Pair MakePair(const ShapeA& a, const ShapeB& b, const Placement& placement) {
    Pair pair;
    if constexpr (std::is_same_v<decltype(pair.A), Sphere>) {
        pair.A = a;
    } else {
        pair.A = &a;
    }
    if constexpr (std::is_same_v<decltype(pair.B), Sphere>) {
        pair.B = b;
    } else {
        pair.B = &b;
    }
    // Pair types without such a field still compile, and the placement's turn is then ignored.
    if constexpr (requires { pair.OrientationA; }) pair.OrientationA = placement.OrientationA;
    if constexpr (requires { pair.OrientationB; }) pair.OrientationB = placement.OrientationB;
    pair.OffsetB = placement.OffsetB;
    pair.SpeculativeMargin = placement.SpeculativeMargin;
    return pair;
}

// A view into the manifold, which must outlive it. Entries from Count on are left out.
inline std::span<const ConvexContact> Contacts(const ConvexContactManifold& manifold) {
    return {manifold.Contacts, std::size_t(manifold.Count)};
}
inline std::vector<int> FeatureIds(const ConvexContactManifold& manifold) {
    std::vector<int> ids;
    for (const ConvexContact& contact : Contacts(manifold)) ids.push_back(contact.FeatureId);
    return ids;
}
// An empty manifold gives -1e30, which fails a check for a least depth.
inline float DeepestDepth(const ConvexContactManifold& manifold) {
    float deepest = -1e30f;
    for (const ConvexContact& contact : Contacts(manifold)) deepest = std::max(deepest, contact.Depth);
    return deepest;
}

// Compares without tolerance. A different count ends only this function, not the calling test, and
// keeps the loop from reading contacts that one side doesn't have.
inline void ExpectSameBits(const ConvexContactManifold& a, const ConvexContactManifold& b) {
    ASSERT_EQ(a.Count, b.Count);
    // Without contacts, the normal and the offset don't matter and may differ.
    if (a.Count == 0) return;
    EXPECT_EQ(a.Normal, b.Normal);
    EXPECT_EQ(a.OffsetB, b.OffsetB);
    for (int i = 0; i < a.Count; ++i) {
        EXPECT_EQ(a.Contacts[i].Offset, b.Contacts[i].Offset);
        EXPECT_EQ(a.Contacts[i].Depth, b.Contacts[i].Depth);
        EXPECT_EQ(a.Contacts[i].FeatureId, b.Contacts[i].FeatureId);
    }
}

// The pairs in order. Each width must find the same bits, whatever stands in the neighbouring lanes.
template <class Pair>
std::vector<ConvexContactManifold> Collide(ConvexPairTest<Pair> ConvexPairTests::* test,
                                           const std::vector<Pair>& pairs) {
    // The reference: each pair runs alone through the four lanes, so no other pair can influence
    // it. The results are sized first because the test writes through the pointer.
    std::vector<ConvexPairResult> results(pairs.size());
    for (std::size_t i = 0; i < pairs.size(); ++i) (FourLanePairTests.*test)(&pairs[i], 1, &results[i]);

    // The four lanes run once more, now with all pairs together, which shows whether neighbours
    // change a result.
    std::vector<const ConvexPairTests*> widths{&FourLanePairTests};
#if defined(__x86_64__)
    // Asked at run time, since a processor without these instructions would fail on the eight-lane
    // code.
    if (__builtin_cpu_supports("avx2")) widths.push_back(&EightLanePairTests);
#endif
    widths.push_back(&WidestPairTests());
    for (const ConvexPairTests* width : widths) {
        std::vector<ConvexPairResult> together(pairs.size());
        (width->*test)(pairs.data(), int(pairs.size()), together.data());
        for (std::size_t i = 0; i < pairs.size(); ++i) ExpectSameBits(results[i].Manifold, together[i].Manifold);
    }

    // The manifolds returned are those of the pairs that ran alone.
    std::vector<ConvexContactManifold> manifolds;
    for (const ConvexPairResult& result : results) manifolds.push_back(result.Manifold);
    return manifolds;
}

// Pair follows from the test that is passed, so callers needn't name it.
template <class Pair, class ShapeA, class ShapeB>
ConvexContactManifold Collide(ConvexPairTest<Pair> ConvexPairTests::* test, const ShapeA& a, const ShapeB& b,
                              const Placement& placement) {
    return Collide(test, std::vector<Pair>{MakePair<Pair>(a, b, placement)})[0];
}

// The same numbers on every machine.
class Dice {
public:
    // The upper 24 bits fit a float exactly and give a share from 0 to just below 1: a draw of
    // 2^31 becomes 2^23, a half, and thus 0 between -1 and 1. The standard distributions may
    // differ from library to library, the engine's numbers don't.
    float Within(float min, float max) { return min + (max - min) * float(engine() >> 8) / float(1 << 24); }
    // Braces evaluate from left to right, so X, Y and Z take their draws in a fixed order.
    float3 Vector(float size) { return {Within(-size, size), Within(-size, size), Within(-size, size)}; }
    quaternion Turn() {
        // Four draws of 0 would leave no length to divide by, which the small addition to the last
        // part prevents.
        return Normalize(quaternion{Within(-1, 1), Within(-1, 1), Within(-1, 1), Within(-1, 1) + 0.001f});
    }

private:
    // Each new Dice repeats the same sequence, so an added draw shifts all later ones of that
    // object.
    std::mt19937 engine{12345};
};

}  // namespace TorvekPhysics::CollisionDetection
