// Instantiates every test of two convex shapes for one width of lanes.
#pragma once

#include "physics/testers/BoxPairTester.h"
#include "physics/testers/BoxTriangleTester.h"
#include "physics/testers/CapsuleBoxTester.h"
#include "physics/testers/CapsulePairTester.h"
#include "physics/testers/CapsuleTriangleTester.h"
#include "physics/testers/ConvexPairTests.h"
#include "physics/testers/PairLanes.h"
#include "physics/testers/SpherePairTesters.h"
#include "physics/testers/SphereTriangleTester.h"
#include "physics/testers/TrianglePairTester.h"

namespace TorvekPhysics::CollisionDetection {

// Each entry is the address of a TestPairs instantiated for `Float`, which sets how many pairs a
// bundle takes. With float8, 20 pairs run as bundles of 8, 8 and 4, the last one repeating its
// last pair in the four spare lanes. Being constexpr, the table can initialise a constinit
// constant.
template <class Float>
constexpr ConvexPairTests MakeConvexPairTests() {
    // The two shapes stand in the order in which the tester takes them, and the pair type decides
    // which orientations TestPairs reads and hands over. Entries must keep the order of the
    // struct's members; one left out would silently be null.
    return {
        .SphereSphere = TestPairs<Float, SpherePairTester, Sphere, Sphere, SpherePair>,
        .SphereCapsule = TestPairs<Float, SphereCapsuleTester, Sphere, Capsule, SphereIncludingPair>,
        .SphereBox = TestPairs<Float, SphereBoxTester, Sphere, Box, SphereIncludingPair>,
        .SphereTriangle = TestPairs<Float, SphereTriangleTester, Sphere, Triangle, SphereIncludingPair>,
        .SphereCylinder = TestPairs<Float, SphereCylinderTester, Sphere, Cylinder, SphereIncludingPair>,
        .CapsuleCapsule = TestPairs<Float, CapsulePairTester, Capsule, Capsule, FliplessPair>,
        .CapsuleBox = TestPairs<Float, CapsuleBoxTester, Capsule, Box, CollisionPair>,
        .CapsuleTriangle = TestPairs<Float, CapsuleTriangleTester, Capsule, Triangle, CollisionPair>,
        .BoxBox = TestPairs<Float, BoxPairTester, Box, Box, FliplessPair>,
        .BoxTriangle = TestPairs<Float, BoxTriangleTester, Box, Triangle, CollisionPair>,
        .TriangleTriangle = TestPairs<Float, TrianglePairTester, Triangle, Triangle, FliplessPair>,
    };
}

}  // namespace TorvekPhysics::CollisionDetection
