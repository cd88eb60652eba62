// The tests of all pairs of convex shapes, for one width of lanes.
#pragma once

#include "physics/testers/ConvexCollisionTask.h"

namespace TorvekPhysics::CollisionDetection {

struct ConvexPairTests {
    ConvexPairTest<SphereIncludingPair> SphereTriangle = nullptr;
    ConvexPairTest<FliplessPair> BoxBox = nullptr;
};

const ConvexPairTests& GetConvexPairTestsInFourLanes();
// Only processors with AVX2 can run them; null where the program is built for others.
const ConvexPairTests* GetConvexPairTestsInEightLanes();

}  // namespace TorvekPhysics::CollisionDetection
