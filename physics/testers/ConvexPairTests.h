// The tests of all pairs of convex shapes, for one width of lanes.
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

const ConvexPairTests& GetConvexPairTestsInFourLanes();
// Only processors with AVX2 can run them; null where the program is built for others.
const ConvexPairTests* GetConvexPairTestsInEightLanes();

}  // namespace TorvekPhysics::CollisionDetection
