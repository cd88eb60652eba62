#include "physics/collision/Shapes.h"

#include <stdexcept>

#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/Cylinder.h"
#include "physics/collision/Sphere.h"
#include "physics/collision/Triangle.h"
#if __has_include("physics/core/BoundingBoxBatcher.h")
#include "physics/core/BoundingBoxBatcher.h"
#endif

namespace TorvekPhysics {

ShapeBounds ShapeBatch::ComputeBounds(int, quaternion) const {
    throw std::logic_error(
        "Nonconvex shapes are not required to have a maximum radius or angular expansion implementation. This should "
        "only ever be called on convexes.");
}

template <IConvexShape TShape>
void ConvexShapeBatch<TShape>::ComputeBounds([[maybe_unused]] BoundingBoxBatcher& batcher) const {
#if __has_include("physics/core/BoundingBoxBatcher.h")
    batcher.ExecuteConvexBatch<typename TShape::template Wide<float4>>(*this);
#endif
}

template <IConvexShape TShape>
BoundingBox ConvexShapeBatch<TShape>::ComputeBounds(int shapeIndex, const RigidPose& pose) const {
    const BoundingBox bounds = (*this)[shapeIndex].ComputeBounds(pose.Orientation);
    return {bounds.Min + pose.Position, bounds.Max + pose.Position};
}

template <IConvexShape TShape>
ShapeBounds ConvexShapeBatch<TShape>::ComputeBounds(int shapeIndex, quaternion orientation) const {
    const TShape& shape = (*this)[shapeIndex];
    return {shape.ComputeBounds(orientation), shape.ComputeAngularExpansionData()};
}

template <IConvexShape TShape>
void ConvexShapeBatch<TShape>::RayTest(int shapeIndex, const RigidPose& pose, const RayData& ray, float& maximumT,
                                       IShapeRayHitHandler& hitHandler) const {
    const std::optional<RayHit> hit = (*this)[shapeIndex].RayTest(pose, ray.Origin, ray.Direction);
    if (hit && hit->T <= maximumT) hitHandler.OnRayHit(ray, maximumT, hit->T, hit->Normal, 0);
}

namespace {

template <IConvexShape TShape>
std::unique_ptr<ShapeBatchOf<TShape>> CreateShapeBatch(BufferPool& pool, int initialCapacity) {
    return std::make_unique<ConvexShapeBatch<TShape>>(pool, initialCapacity);
}

}  // namespace

template <class TShape>
TypedIndex Shapes::Add(const TShape& shape) {
    std::unique_ptr<ShapeBatch>& batch = batches[TShape::TypeId];
    if (!batch) {
        batch = CreateShapeBatch<TShape>(pool, InitialCapacityPerTypeBatch);
        registeredTypeSpan = std::max(registeredTypeSpan, TShape::TypeId + 1);
    }
    return {TShape::TypeId, static_cast<ShapeBatchOf<TShape>&>(*batch).Add(shape)};
}

template TypedIndex Shapes::Add(const Sphere&);
template TypedIndex Shapes::Add(const Capsule&);
template TypedIndex Shapes::Add(const Box&);
template TypedIndex Shapes::Add(const Triangle&);
template TypedIndex Shapes::Add(const Cylinder&);

void Shapes::Clear() {
    for (const std::unique_ptr<ShapeBatch>& batch : batches) {
        if (batch) batch->Clear();
    }
}

void Shapes::Dispose() {
    batches = {};
}

}  // namespace TorvekPhysics
