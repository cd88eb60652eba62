// The ball, one at a time and in wide form.
#pragma once

#include "physics/collision/RoundShapeRays.h"

namespace TorvekPhysics {

// Declared ahead because Sphere names its wide form, which in turn takes a Sphere.
template <class Float>
struct SphereOf;

struct Sphere {
    static constexpr int TypeId = 0;
    template <class Float>
    using Wide = SphereOf<Float>;

    float Radius = 0;

    BodyInertia ComputeInertia(float mass) const;

    BoundingBox ComputeBounds(quaternion orientation) const;
    // The zero says that turning a ball about its centre carries nothing beyond its bounds.
    AngularExpansionData ComputeAngularExpansionData() const { return {Radius, 0}; }
    std::optional<RayHit> RayTest(const RigidPose& pose, float3 origin, float3 direction) const;
};

template <class Float>
struct SphereOf {
    static constexpr int MinimumWideRayCount = 2;

    Float Radius;

    [[gnu::always_inline]] void WriteSlot(int index, const Sphere& source) { WriteShapeSlot(source, index, *this); }
    [[gnu::always_inline]] void Broadcast(const Sphere& source) { Radius = Splat<Float>(source.Radius); }

    [[gnu::always_inline]] ShapeBoundsOf<Float> GetBounds(const QuaternionOf<Float>&, int = LaneCount<Float>) const {
        const Float zero = Splat<Float>(0.0f);
        return {{-Radius, -Radius, -Radius}, {Radius, Radius, Radius}, zero, zero};
    }

    [[gnu::always_inline]] RayHitsOf<Float> RayTest(const RigidPosesOf<Float>& poses, const RayOf<Float>& rays) const {
        // Only the position is taken off, as a ball looks the same however it is turned. For
        // radius 1, an origin at z = -100 and direction (0, 0, 2), the start moves up by 99 to z =
        // -1, the hit there has t = 0, and the result is 99 / 2 = 49.5.
        const ApproachingRays<Float> ray(rays.Origin - poses.Position, rays.Direction, Radius);
        return ray.InUnitsOfDirection(TestSphere(ray, ray.Origin, Radius));
    }
};
using SphereWide = SphereOf<float4>;

}  // namespace TorvekPhysics
