// Cylinders with flat ends, one at a time and in wide form.
#pragma once

#include "physics/collision/RoundShapeRays.h"

namespace TorvekPhysics {

template <class Float>
struct CylinderOf;

// Its axis is Y, its caps are flat.
struct Cylinder {
    static constexpr int TypeId = 4;
    template <class Float>
    using Wide = CylinderOf<Float>;

    float Radius = 0;
    float HalfLength = 0;

    BoundingBox ComputeBounds(quaternion orientation) const;
    AngularExpansionData ComputeAngularExpansionData() const;
    std::optional<RayHit> RayTest(const RigidPose& pose, float3 origin, float3 direction) const;
};

template <class Float>
struct CylinderOf {
    static constexpr int MinimumWideRayCount = 2;

    Float Radius, HalfLength;

    [[gnu::always_inline]] void WriteSlot(int index, const Cylinder& source) { WriteShapeSlot(source, index, *this); }
    [[gnu::always_inline]] void Broadcast(const Cylinder& source) {
        Radius = Splat<Float>(source.Radius);
        HalfLength = Splat<Float>(source.HalfLength);
    }

    // A disc with the unit normal y reaches r sqrt(1 - y_i^2) along axis i; the squares of the other two are as much.
    [[gnu::always_inline]] ShapeBoundsOf<Float> GetBounds(const QuaternionOf<Float>& orientations,
                                                          int = LaneCount<Float>) const {
        const Vector3Of<Float> y = TransformUnitY(orientations);
        const Vector3Of<Float> squared = y * y;
        const Vector3Of<Float> disc{Sqrt(squared.Y + squared.Z), Sqrt(squared.X + squared.Z),
                                    Sqrt(squared.X + squared.Y)};
        const Vector3Of<Float> max = disc * Radius + Abs(y * HalfLength);
        const Float maximumRadius = Sqrt(HalfLength * HalfLength + Radius * Radius);
        return {-max, max, maximumRadius, maximumRadius - Min(HalfLength, Radius)};
    }

    [[gnu::always_inline]] RayHitsOf<Float> RayTest(const RigidPosesOf<Float>& poses, const RayOf<Float>& rays) const {
        const auto orientation = Matrix3x3Of<Float>::CreateFromQuaternion(poses.Orientation);
        const ApproachingRays<Float> ray(TransformByTransposed(rays.Origin - poses.Position, orientation),
                                         TransformByTransposed(rays.Direction, orientation), HalfLength + Radius);
        const RoundSideHitsOf<Float> side = TestRoundSide(ray, Radius, HalfLength);

        // Past the side lies the cap nearer to that point. A ray that comes towards the middle hits it within its rim.
        // One that has not left the side before counts as within, or it could slip in between side and cap.
        const Float capHeight = side.Height > HalfLength ? HalfLength : -HalfLength;
        const Float capT = (capHeight - ray.Origin.Y) / ray.Direction.Y;
        const Vector3Of<Float> point = ray.PointAt(capT);
        const IntOf<Float> isWithinRim =
            (point.X * point.X + point.Z * point.Z <= Radius * Radius) | (capT <= side.Exit);
        const IntOf<Float> hitsCap = (ray.Direction.Y * side.Height < 0.0f) & isWithinRim;
        const Float zero = Splat<Float>(0.0f), one = Splat<Float>(1.0f);
        const Vector3Of<Float> capNormal{zero, ray.Direction.Y < 0.0f ? one : -one, zero};

        const Vector3Of<Float> normal = ConditionalSelect(side.IsWithin, side.Hits.Normal, capNormal);
        return ray.InUnitsOfDirection({side.IsWithin ? side.Hits.Intersected : hitsCap,
                                       side.IsWithin ? side.Hits.T : capT, Transform(normal, orientation)});
    }
};
using CylinderWide = CylinderOf<float4>;

}  // namespace TorvekPhysics
