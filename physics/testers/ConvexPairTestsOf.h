// Instantiates every test of two convex shapes for one width of lanes.
#pragma once

#include "physics/testers/BoxPairTester.h"
#include "physics/testers/ConvexPairTests.h"
#include "physics/testers/PairLanes.h"
#include "physics/testers/SphereTriangleTester.h"

namespace TorvekPhysics::CollisionDetection {

template <class Float>
constexpr ConvexPairTests ConvexPairTestsOf{
    .SphereTriangle = TestPairs<Float, SphereTriangleTester, Sphere, Triangle, SphereIncludingPair>,
    .BoxBox = TestPairs<Float, BoxPairTester, Box, Box, FliplessPair>,
};

}  // namespace TorvekPhysics::CollisionDetection
