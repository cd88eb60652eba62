/*
 * Turns the bounds of one child of A into the box that it may sweep through during dt, seen from
 * B. Position and velocity are rotated into B's frame, the box is widened there for the motion of
 * both bodies, and finally moved to the child's place.
 */
#include "physics/testers/CompoundPairCollisionTask.h"

#include "physics/core/BoundingBoxHelpers.h"

namespace TorvekPhysics::CollisionDetection {

BoundingBox ComputeQueryBounds(const BoundsTestedPair& pair, float3 childPosition, const ShapeBounds& bounds,
                               float dt) {
    const quaternion toB = Conjugate(pair.OrientationB);
    const float3 localPositionA = Rotate(toB, -pair.OffsetB);
    const float3 localChildPosition = localPositionA + Rotate(toB, childPosition);
    Vector3Wide min = Broadcast(bounds.Bounds.Min), max = Broadcast(bounds.Bounds.Max);
    // The child's distance from A's centre goes in because A's spin swings the child around that
    // centre.
    BoundingBoxHelpers::ExpandLocalBoundingBoxes(
        min, max, Splat(Length(childPosition)), Broadcast(localChildPosition),
        Broadcast(Rotate(toB, pair.RelativeLinearVelocityA)), Broadcast(pair.AngularVelocityA),
        Broadcast(pair.AngularVelocityB), dt, Splat(bounds.AngularExpansion.MaximumRadius),
        Splat(bounds.AngularExpansion.MaximumAngularExpansion), Splat(pair.MaximumExpansion));
    return {ReadFirst(min) + localChildPosition, ReadFirst(max) + localChildPosition};
}

}  // namespace TorvekPhysics::CollisionDetection
