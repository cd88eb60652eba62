/*
 * Fills the registry with a task for each supported combination of shapes. Two convex shapes get a
 * batched task with a narrow and a wide test, while anything against a compound, big compound or
 * mesh gets a compound task. Each combination is registered once, in one order only.
 */
#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/Cylinder.h"
#include "physics/core/DefaultTypes.h"
#include "physics/testers/CompoundPairCollisionTask.h"
#include "physics/testers/ConvexPairTests.h"

namespace TorvekPhysics {

using namespace CollisionDetection;

namespace {

// The member pointer picks the same test from both tables, so the narrow and the wide one always
// belong to the same two shapes.
template <class ShapeA, class ShapeB, class Pair>
void AddConvex(CollisionTaskRegistry& registry, ConvexPairTest<Pair> ConvexPairTests::* test) {
    // The batch size may not exceed MaximumBatchSize, also 32, which sizes the result buffer on
    // the task's stack.
    registry.Register(std::make_unique<ConvexCollisionTask<Pair>>(32, ShapeA::TypeId, ShapeB::TypeId,
                                                                  FourLanePairTests.*test, WidestPairTests().*test));
}

template <class ShapeA, class... ShapesB>
void AddCompounds(CollisionTaskRegistry& registry) {
    (registry.Register(std::make_unique<CompoundPairCollisionTask<ShapeA, ShapesB>>()), ...);
}

}  // namespace

CollisionTaskRegistry DefaultTypes::CreateDefaultCollisionTaskRegistry() {
    CollisionTaskRegistry registry(ShapeTypeCount);

    AddConvex<Sphere, Sphere>(registry, &ConvexPairTests::SphereSphere);
    AddConvex<Sphere, Capsule>(registry, &ConvexPairTests::SphereCapsule);
    AddConvex<Sphere, Box>(registry, &ConvexPairTests::SphereBox);
    AddConvex<Sphere, Triangle>(registry, &ConvexPairTests::SphereTriangle);
    AddConvex<Sphere, Cylinder>(registry, &ConvexPairTests::SphereCylinder);
    AddCompounds<Sphere, Compound, BigCompound, Mesh>(registry);

    AddConvex<Capsule, Capsule>(registry, &ConvexPairTests::CapsuleCapsule);
    AddConvex<Capsule, Box>(registry, &ConvexPairTests::CapsuleBox);
    AddConvex<Capsule, Triangle>(registry, &ConvexPairTests::CapsuleTriangle);
    AddCompounds<Capsule, Compound, BigCompound, Mesh>(registry);

    AddConvex<Box, Box>(registry, &ConvexPairTests::BoxBox);
    AddConvex<Box, Triangle>(registry, &ConvexPairTests::BoxTriangle);
    AddCompounds<Box, Compound, BigCompound, Mesh>(registry);

    AddConvex<Triangle, Triangle>(registry, &ConvexPairTests::TriangleTriangle);
    AddCompounds<Triangle, Compound, BigCompound, Mesh>(registry);

    // Among convex shapes, cylinders have a task only with spheres, registered above.
    AddCompounds<Cylinder, Compound, BigCompound, Mesh>(registry);

    // From here on the lists shrink, since Compound against BigCompound already covers the
    // reverse.
    AddCompounds<Compound, Compound, BigCompound, Mesh>(registry);
    AddCompounds<BigCompound, BigCompound, Mesh>(registry);
    AddCompounds<Mesh, Mesh>(registry);
    return registry;
}

}  // namespace TorvekPhysics
