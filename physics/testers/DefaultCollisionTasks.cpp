#include "physics/testers/DefaultCollisionTasks.h"

#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/Cylinder.h"
#include "physics/testers/CompoundPairCollisionTask.h"
#include "physics/testers/ConvexPairTests.h"

namespace TorvekPhysics::CollisionDetection {

namespace {

template <class ShapeA, class ShapeB, class Pair>
void AddConvex(CollisionTaskRegistry& registry, ConvexPairTest<Pair> test) {
    registry.Register(std::make_unique<ConvexCollisionTask<Pair>>(32, ShapeA::TypeId, ShapeB::TypeId, test));
}

template <class ShapeA, class... ShapesB>
void AddCompounds(CollisionTaskRegistry& registry) {
    (registry.Register(std::make_unique<CompoundPairCollisionTask<ShapeA, ShapesB>>()), ...);
}

}  // namespace

CollisionTaskRegistry CreateDefaultCollisionTaskRegistry() {
    constexpr int shapeTypeCount = 9;
    const ConvexPairTests& tests = WidestPairTests();
    CollisionTaskRegistry registry(shapeTypeCount);

    AddConvex<Sphere, Sphere>(registry, tests.SphereSphere);
    AddConvex<Sphere, Capsule>(registry, tests.SphereCapsule);
    AddConvex<Sphere, Box>(registry, tests.SphereBox);
    AddConvex<Sphere, Triangle>(registry, tests.SphereTriangle);
    AddConvex<Sphere, Cylinder>(registry, tests.SphereCylinder);
    AddCompounds<Sphere, Compound, BigCompound, Mesh>(registry);

    AddConvex<Capsule, Capsule>(registry, tests.CapsuleCapsule);
    AddConvex<Capsule, Box>(registry, tests.CapsuleBox);
    AddConvex<Capsule, Triangle>(registry, tests.CapsuleTriangle);
    AddCompounds<Capsule, Compound, BigCompound, Mesh>(registry);

    AddConvex<Box, Box>(registry, tests.BoxBox);
    AddConvex<Box, Triangle>(registry, tests.BoxTriangle);
    AddCompounds<Box, Compound, BigCompound, Mesh>(registry);

    AddConvex<Triangle, Triangle>(registry, tests.TriangleTriangle);
    AddCompounds<Triangle, Compound, BigCompound, Mesh>(registry);

    AddCompounds<Cylinder, Compound, BigCompound, Mesh>(registry);

    AddCompounds<Compound, Compound, BigCompound, Mesh>(registry);
    AddCompounds<BigCompound, BigCompound, Mesh>(registry);
    AddCompounds<Mesh, Mesh>(registry);
    return registry;
}

}  // namespace TorvekPhysics::CollisionDetection
