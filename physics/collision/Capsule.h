// Cylinders with round ends, one at a time and in wide form.
#pragma once

#include "physics/collision/RoundShapeRays.h"

namespace TorvekPhysics {

template <class Float>
struct CapsuleOf;

// All points within `Radius` of a segment along Y.
struct Capsule {
    static constexpr int TypeId = 1;
    template <class Float>
    using Wide = CapsuleOf<Float>;

    float Radius = 0;
    float HalfLength = 0;  // of the segment, without the round ends

    Capsule() = default;
    // length is that of the segment alone. Capsule(0.5, 2) has HalfLength 1 and measures 3 from
    // end to end.
    constexpr Capsule(float radius, float length) : Radius(radius), HalfLength(length * 0.5f) {}

    BoundingBox ComputeBounds(quaternion orientation) const;
    AngularExpansionData ComputeAngularExpansionData() const { return {HalfLength + Radius, HalfLength}; }
    std::optional<RayHit> RayTest(const RigidPose& pose, float3 origin, float3 direction) const;
};

template <class Float>
struct CapsuleOf {
    static constexpr int MinimumWideRayCount = 2;

    Float Radius, HalfLength;

    [[gnu::always_inline]] void WriteSlot(int index, const Capsule& source) { WriteShapeSlot(source, index, *this); }
    [[gnu::always_inline]] void Broadcast(const Capsule& source) {
        Radius = Splat<Float>(source.Radius);
        HalfLength = Splat<Float>(source.HalfLength);
    }

    [[gnu::always_inline]] ShapeBoundsOf<Float> GetBounds(const QuaternionOf<Float>& orientations,
                                                          int = LaneCount<Float>) const {
        // The reach of the segment's end on each axis, plus the ball around it. Lying along X with
        // HalfLength 1 and Radius 0.5, the capsule reaches 1.5, 0.5 and 0.5.
        const Vector3Of<Float> max = Abs(TransformUnitY(orientations) * HalfLength) + Radius;
        return {-max, max, HalfLength + Radius, HalfLength};
    }

    [[gnu::always_inline]] RayHitsOf<Float> RayTest(const RigidPosesOf<Float>& poses, const RayOf<Float>& rays) const {
        const auto orientation = Matrix3x3Of<Float>::CreateFromQuaternion(poses.Orientation);
        // The ray is turned into the capsule's space, where the segment runs along Y. The
        // transpose of a rotation is its inverse.
        const ApproachingRays<Float> ray(TransformByTransposed(rays.Origin - poses.Position, orientation),
                                         TransformByTransposed(rays.Direction, orientation), HalfLength + Radius);
        const RoundSideHitsOf<Float> side = TestRoundSide(ray, Radius, HalfLength);

        // Past the side lies the round end nearer to that point.
        const Float endHeight = side.Height > HalfLength ? HalfLength : -HalfLength;
        // Moving the origin by endHeight puts the centre of the round end at 0: from Y = 3 and an
        // end at 1, the ray starts at 2.
        const RayHitsOf<Float> end = TestSphere(ray, {ray.Origin.X, ray.Origin.Y - endHeight, ray.Origin.Z}, Radius);

        // Lanes can't branch one by one, so side and end are computed for all of them and chosen
        // here. The normal stays in the capsule's space until Transform turns it back.
        const Vector3Of<Float> normal = ConditionalSelect(side.IsWithin, side.Hits.Normal, end.Normal);
        return ray.InUnitsOfDirection({side.IsWithin ? side.Hits.Intersected : end.Intersected,
                                       side.IsWithin ? side.Hits.T : end.T, Transform(normal, orientation)});
    }
};
using CapsuleWide = CapsuleOf<float4>;

}  // namespace TorvekPhysics
