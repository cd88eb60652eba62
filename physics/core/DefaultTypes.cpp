#include "physics/core/DefaultTypes.h"

#include "physics/constraints/ContactConstraints.h"
#include "physics/core/Solver.h"
#include "physics/testers/ConvexPairTests.h"

namespace TorvekPhysics::DefaultTypes {

using namespace CollisionDetection;

namespace {

enum ShapeType { SphereType, CapsuleType, BoxType, TriangleType, CylinderType, ConvexHullType };

template <class Pair>
void Register(CollisionTaskRegistry& registry, ShapeType a, ShapeType b, ConvexPairTest<Pair> test) {
    registry.Register(std::make_unique<ConvexCollisionTask<Pair>>(32, a, b, test));
}

template <class... Constraints>
void Register(Solver& solver) {
    (solver.Register<Constraints>(), ...);
}

}  // namespace

void RegisterDefaults(Solver& solver) {
    using namespace Constraints::Contact;
    Register<Contact1OneBody, Contact2OneBody, Contact3OneBody, Contact4OneBody, Contact1, Contact2, Contact3, Contact4,
             Contact2NonconvexOneBody, Contact3NonconvexOneBody, Contact4NonconvexOneBody, Contact2Nonconvex,
             Contact3Nonconvex, Contact4Nonconvex>(solver);
}

CollisionTaskRegistry CreateDefaultCollisionTaskRegistry() {
    const ConvexPairTests* const inEightLanes = GetConvexPairTestsInEightLanes();
    const ConvexPairTests& tests = inEightLanes ? *inEightLanes : GetConvexPairTestsInFourLanes();
    CollisionTaskRegistry registry(9);
    Register(registry, SphereType, TriangleType, tests.SphereTriangle);
    Register(registry, BoxType, BoxType, tests.BoxBox);
    return registry;
}

}  // namespace TorvekPhysics::DefaultTypes
