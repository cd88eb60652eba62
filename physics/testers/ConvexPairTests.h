// The tests of all pairs of convex shapes, compiled for several widths of lanes. All give the same bits.
#pragma once

#include "physics/testers/ConvexCollisionTask.h"

namespace TorvekPhysics::CollisionDetection {

struct ConvexPairTests {
    ConvexPairTest<SpherePair> SphereSphere;
    ConvexPairTest<SphereIncludingPair> SphereCapsule, SphereBox, SphereTriangle, SphereCylinder;
    ConvexPairTest<FliplessPair> CapsuleCapsule;
    ConvexPairTest<CollisionPair> CapsuleBox, CapsuleTriangle;
    ConvexPairTest<FliplessPair> BoxBox;
    ConvexPairTest<CollisionPair> BoxTriangle;
    ConvexPairTest<FliplessPair> TriangleTriangle;
};

extern const ConvexPairTests FourLanePairTests;
// For processors with AVX2 and with AVX-512 only; all null where they aren't built in.
extern const ConvexPairTests EightLanePairTests, SixteenLanePairTests;

// The widest that this processor can run.
const ConvexPairTests& WidestPairTests();

}  // namespace TorvekPhysics::CollisionDetection
