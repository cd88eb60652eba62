// Where a shape of body A gets to within a time, as compound or mesh B sees it.
#pragma once

#include "physics/collision/Shapes.h"
#include "physics/core/BoundingBoxHelpers.h"

namespace TorvekPhysics::BoundingBoxHelpers {

// A box in B's frame that moves along `Sweep`, in lengths per second, and holds the shape all the while.
struct SweptBounds {
    BoundingBox Bounds;
    float3 Sweep;
};

// `position` is the shape's in the world's axes, measured from A. The bounds are the shape's own, as it lies in B's
// frame.
inline SweptBounds GetLocalBoundingBoxForSweep(const ShapeBounds& shape, float3 position, const BodyVelocity& velocityA,
                                               float3 offsetB, quaternion orientationB, const BodyVelocity& velocityB,
                                               float dt) {
    const quaternion toB = Conjugate(orientationB);
    const float3 sweep = Rotate(toB, velocityA.Linear - velocityB.Linear);
    const auto& [maximumRadius, maximumAngularExpansion] = shape.AngularExpansion;
    // By a radian or less, a turn carries nothing further than its distance from the centre; by more, up to twice that.
    const auto reachOfTurn = [&](float3 angularVelocity, float distance) {
        const float speed = Length(angularVelocity);
        const float reach = speed * dt <= 1 ? distance : 2 * distance;
        return GetAngularBoundsExpansion(Splat(speed), Splat(dt), Splat(reach + maximumRadius),
                                         Splat(reach + maximumAngularExpansion))[0];
    };
    const float furthestFromB = Length(sweep) * dt + Length(offsetB - position);
    const float expansion =
        reachOfTurn(velocityA.Angular, Length(position)) + reachOfTurn(velocityB.Angular, furthestFromB);
    const float3 center = Rotate(toB, position - offsetB), margin{expansion, expansion, expansion};
    return {{center + shape.Bounds.Min - margin, center + shape.Bounds.Max + margin}, sweep};
}

}  // namespace TorvekPhysics::BoundingBoxHelpers
