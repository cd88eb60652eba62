/*
 * Builds the table of sweeps between shape types, one task for each listed pair. Convex pairs
 * share one sweep and differ in the distance tester that it samples: a formula made for the pair
 * where there is one, otherwise GJK over the support finders of both shapes. Pairs with a
 * compound, and most with a mesh, go to the compound sweep instead. Each pair is entered in one
 * order only, and that order settles which shape the task takes as A.
 */
#include "physics/collision/CompoundPairSweep.h"
#include "physics/collision/ConvexPairSweep.h"
#include "physics/collision/GJKDistanceTester.h"
#include "physics/collision/SphereMeshSweep.h"
#include "physics/core/DefaultTypes.h"

namespace TorvekPhysics {

using namespace CollisionDetection;
using namespace CollisionDetection::SweepTasks;

namespace {

template <class ShapeA, class ShapeB, class DistanceTester>
void AddConvex(SweepTaskRegistry& registry) {
    registry.Register(std::make_unique<ConvexPairSweepTask<ShapeA, ShapeB, DistanceTester>>());
}

// Declared but not defined, so a shape without an entry below fails to compile as soon as it is
// used in a general pair.
template <class Shape>
struct SupportFinderOf;
template <>
struct SupportFinderOf<Sphere> : SphereSupportFinder {};
template <>
struct SupportFinderOf<Capsule> : CapsuleSupportFinder {};
template <>
struct SupportFinderOf<Box> : BoxSupportFinder {};
template <>
struct SupportFinderOf<Triangle> : TriangleSupportFinder {};
template <>
struct SupportFinderOf<Cylinder> : CylinderSupportFinder {};
template <>
struct SupportFinderOf<ConvexHull> : ConvexHullSupportFinder {};

// Pairs without a formula of their own.
template <class ShapeA, class... ShapesB>
void AddGeneral(SweepTaskRegistry& registry) {
    (AddConvex<ShapeA, ShapesB, GJKDistanceTester<SupportFinderOf<ShapeA>, SupportFinderOf<ShapesB>>>(registry), ...);
}

// The first type is A in every task, and those after it are the compounds or meshes it is swept
// against.
template <class ShapeA, class... ShapesB>
void AddCompounds(SweepTaskRegistry& registry) {
    (registry.Register(std::make_unique<CompoundPairSweepTask<ShapeA, ShapesB>>()), ...);
}

}  // namespace

SweepTaskRegistry DefaultTypes::CreateDefaultSweepTaskRegistry() {
    SweepTaskRegistry registry(ShapeTypeCount);

    // Each block leaves out the pairs with types of earlier blocks, as those are entered there
    // already: Capsule against Sphere stands here as Sphere against Capsule.
    AddConvex<Sphere, Sphere, SpherePairDistanceTester>(registry);
    AddConvex<Sphere, Capsule, SphereCapsuleDistanceTester>(registry);
    AddConvex<Sphere, Cylinder, SphereCylinderDistanceTester>(registry);
    AddConvex<Sphere, Box, SphereBoxDistanceTester>(registry);
    AddConvex<Sphere, Triangle, SphereTriangleDistanceTester>(registry);
    AddGeneral<Sphere, ConvexHull>(registry);
    AddCompounds<Sphere, Compound, BigCompound>(registry);
    // The sphere has a mesh sweep of its own, while the other convex shapes meet a mesh through
    // the compound sweep.
    registry.Register(std::make_unique<SphereMeshSweepTask>());

    AddConvex<Capsule, Capsule, CapsulePairDistanceTester>(registry);
    AddGeneral<Capsule, Cylinder>(registry);
    AddConvex<Capsule, Box, CapsuleBoxDistanceTester>(registry);
    AddGeneral<Capsule, Triangle, ConvexHull>(registry);
    AddCompounds<Capsule, Compound, BigCompound, Mesh>(registry);

    // From here on every convex pair uses GJK.
    AddGeneral<Cylinder, Cylinder, Box, Triangle, ConvexHull>(registry);
    AddCompounds<Cylinder, Compound, BigCompound, Mesh>(registry);

    AddGeneral<Box, Box, Triangle, ConvexHull>(registry);
    AddCompounds<Box, Compound, BigCompound, Mesh>(registry);

    AddGeneral<Triangle, Triangle, ConvexHull>(registry);
    AddCompounds<Triangle, Compound, BigCompound, Mesh>(registry);

    AddGeneral<ConvexHull, ConvexHull>(registry);
    AddCompounds<ConvexHull, Compound, BigCompound, Mesh>(registry);

    AddCompounds<Compound, Compound, BigCompound, Mesh>(registry);
    // Mesh is only ever the second type; Mesh against Mesh gets no task.
    AddCompounds<BigCompound, BigCompound, Mesh>(registry);
    return registry;
}

}  // namespace TorvekPhysics
