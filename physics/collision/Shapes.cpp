/*
 * Creates the batch for a shape type when the first shape of that type is added, and carries the
 * batches' virtual calls over to code made for the type. Convex batches use the wide forms for
 * many bodies or rays at once; compounds and meshes take rays one by one. Compounds are also
 * handed the registry, since their children are shapes in other batches. Bounds for a pose are
 * computed about the shape's own position first and then moved into the world.
 */
#include "physics/collision/Shapes.h"

#include <stdexcept>

#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/Compound.h"
#include "physics/collision/ConvexHull.h"
#include "physics/collision/Cylinder.h"
#include "physics/collision/Mesh.h"
#include "physics/collision/Sphere.h"
#include "physics/collision/Triangle.h"
#include "physics/collision/WideRayTester.h"
#include "physics/core/BoundingBoxBatcher.h"

namespace TorvekPhysics {

// Reached through compound and mesh batches, which do not override it; a caller can look at the
// batch's `Compound` beforehand.
ShapeBounds ShapeBatch::ComputeBounds(int, quaternion) const {
    throw std::logic_error(
        "Nonconvex shapes are not required to have a maximum radius or angular expansion implementation. This should "
        "only ever be called on convexes.");
}

namespace {

BoundingBox MovedBy(float3 offset, const BoundingBox& box) {
    return {box.Min + offset, box.Max + offset};
}

}  // namespace

template <IConvexShape TShape>
void ConvexShapeBatch<TShape>::ComputeBounds(BoundingBoxBatcher& batcher) const {
    // The batcher gets the typed batch and the four-lane form of the shape, both fixed at compile
    // time.
    batcher.ExecuteConvexBatch<typename TShape::template Wide<float4>>(*this);
}

template <IConvexShape TShape>
BoundingBox ConvexShapeBatch<TShape>::ComputeBounds(int shapeIndex, const RigidPose& pose) const {
    return MovedBy(pose.Position, (*this)[shapeIndex].ComputeBounds(pose.Orientation));
}

template <IConvexShape TShape>
ShapeBounds ConvexShapeBatch<TShape>::ComputeBounds(int shapeIndex, quaternion orientation) const {
    const TShape& shape = (*this)[shapeIndex];
    // No position is added here: the box stays relative to the shape, unlike that of the overload
    // that takes a pose.
    return {shape.ComputeBounds(orientation), shape.ComputeAngularExpansionData()};
}

template <IConvexShape TShape>
void ConvexShapeBatch<TShape>::RayTest(int shapeIndex, const RigidPose& pose, const RayData& ray, float& maximumT,
                                       IShapeRayHitHandler& hitHandler) const {
    const std::optional<RayHit> hit = (*this)[shapeIndex].RayTest(pose, ray.Origin, ray.Direction);
    // The shape's own test knows no maximum, so hits that lie too far are dropped here. With a
    // maximum of 5, a hit at 5 is reported and one at 5.1 is not.
    if (hit && hit->T <= maximumT) hitHandler.OnRayHit(ray, maximumT, hit->T, hit->Normal, 0);
}

template <IConvexShape TShape>
void ConvexShapeBatch<TShape>::RayTest(int shapeIndex, const RigidPose& pose, const Trees::RaySource& rays,
                                       IShapeRayHitHandler& hitHandler) const {
    WideRayTester::Test((*this)[shapeIndex], pose, rays, hitHandler);
}

template <class TShape>
void CompoundShapeBatch<TShape>::ComputeBounds(BoundingBoxBatcher& batcher) const {
    batcher.ExecuteCompoundBatch(*this);
}

template <class TShape>
BoundingBox CompoundShapeBatch<TShape>::ComputeBounds(int shapeIndex, const RigidPose& pose) const {
    return MovedBy(pose.Position, (*this)[shapeIndex].ComputeBounds(pose.Orientation, shapeBatches));
}

template <class TShape>
void CompoundShapeBatch<TShape>::RayTest(int shapeIndex, const RigidPose& pose, const RayData& ray, float& maximumT,
                                         IShapeRayHitHandler& hitHandler) const {
    (*this)[shapeIndex].RayTest(pose, ray, maximumT, shapeBatches, hitHandler);
}

template <class TShape>
void CompoundShapeBatch<TShape>::RayTest(int shapeIndex, const RigidPose& pose, const Trees::RaySource& rays,
                                         IShapeRayHitHandler& hitHandler) const {
    // Every ray goes in with its own maximum, so what one ray hits does not shorten the others.
    for (int i = 0; i < rays.RayCount(); ++i) {
        (*this)[shapeIndex].RayTest(pose, rays.GetRay(i), rays.MaximumT(i), shapeBatches, hitHandler);
    }
}

template <class TShape>
void HomogeneousCompoundShapeBatch<TShape>::ComputeBounds(BoundingBoxBatcher& batcher) const {
    batcher.ExecuteHomogeneousCompoundBatch(*this);
}

template <class TShape>
BoundingBox HomogeneousCompoundShapeBatch<TShape>::ComputeBounds(int shapeIndex, const RigidPose& pose) const {
    return MovedBy(pose.Position, (*this)[shapeIndex].ComputeBounds(pose.Orientation));
}

template <class TShape>
void HomogeneousCompoundShapeBatch<TShape>::RayTest(int shapeIndex, const RigidPose& pose, const RayData& ray,
                                                    float& maximumT, IShapeRayHitHandler& hitHandler) const {
    (*this)[shapeIndex].RayTest(pose, ray, maximumT, hitHandler);
}

template <class TShape>
void HomogeneousCompoundShapeBatch<TShape>::RayTest(int shapeIndex, const RigidPose& pose, const Trees::RaySource& rays,
                                                    IShapeRayHitHandler& hitHandler) const {
    for (int i = 0; i < rays.RayCount(); ++i) {
        (*this)[shapeIndex].RayTest(pose, rays.GetRay(i), rays.MaximumT(i), hitHandler);
    }
}

namespace {

// The order of the cases matters little to convex shapes, but Compound and whatever derives from
// it must be caught before the last branch, which takes all the rest. Only the compound batch
// keeps a reference to the registry, so the Shapes object must stay at its address while it holds
// one.
template <class TShape>
std::unique_ptr<ShapeBatch> CreateShapeBatch(BufferPool& pool, int initialCapacity, const Shapes& shapes) {
    if constexpr (IConvexShape<TShape>) {
        return std::make_unique<ConvexShapeBatch<TShape>>(pool, initialCapacity);
    } else if constexpr (std::derived_from<TShape, Compound>) {
        return std::make_unique<CompoundShapeBatch<TShape>>(pool, initialCapacity, shapes);
    } else {
        return std::make_unique<HomogeneousCompoundShapeBatch<TShape>>(pool, initialCapacity);
    }
}

}  // namespace

template <class TShape>
TypedIndex Shapes::Add(const TShape& shape) {
    std::unique_ptr<ShapeBatch>& batch = batches[TShape::TypeId];
    if (!batch) {
        batch = CreateShapeBatch<TShape>(pool, InitialCapacityPerTypeBatch, *this);
        // Types below the span may have no batch: once ids 0 and 5 were added the span is 6, while
        // slots 1 to 4 can still be null.
        registeredTypeSpan = std::max(registeredTypeSpan, TShape::TypeId + 1);
    }
    // The cast is unchecked. It holds because the slot was filled for this very type, so no two
    // shape types may share a TypeId.
    return {TShape::TypeId, static_cast<ShapeBatchOf<TShape>&>(*batch).Add(shape)};
}

// Add is defined in this source file, so other files can link only against the types listed here.
// A new shape type needs its own line, and a TypeId that fits the array of batches.
template TypedIndex Shapes::Add(const Sphere&);
template TypedIndex Shapes::Add(const Capsule&);
template TypedIndex Shapes::Add(const Box&);
template TypedIndex Shapes::Add(const Triangle&);
template TypedIndex Shapes::Add(const Cylinder&);
template TypedIndex Shapes::Add(const ConvexHull&);
template TypedIndex Shapes::Add(const Compound&);
template TypedIndex Shapes::Add(const BigCompound&);
template TypedIndex Shapes::Add(const Mesh&);

// The batches themselves stay, and indices start at 0 again. A TypedIndex from before must not be
// used any more: it would come to name whichever shape is added next in its place.
void Shapes::Clear() {
    for (const std::unique_ptr<ShapeBatch>& batch : batches) {
        if (batch) batch->Clear();
    }
}

void Shapes::Dispose() {
    // Destroying a batch returns its buffer to the pool, so the pool must still be alive. A later
    // Add creates the batch anew.
    batches = {};
}

}  // namespace TorvekPhysics
