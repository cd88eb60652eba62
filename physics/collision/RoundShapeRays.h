// Rays against the round parts of spheres, capsules and cylinders.
#pragma once

#include <limits>

#include "physics/collision/ConvexShape.h"

namespace TorvekPhysics {

// Rays in a shape's own axes, of unit direction, their origins moved up to where the shape can begin: squares of large
// distances would swallow a small shape.
template <class Float>
struct ApproachingRays {
    Vector3Of<Float> Origin, Direction;
    Float Offset;  // how far the origins moved
    Float Length;  // of the direction before

    [[gnu::always_inline]] ApproachingRays(const Vector3Of<Float>& origin, const Vector3Of<Float>& direction,
                                           Float reach)
        : Length(TorvekUtilities::Length(direction)) {
        Direction = direction * (1.0f / Length);
        Offset = Max(-Dot(origin, Direction) - reach, Splat<Float>(0.0f));
        Origin = origin + Direction * Offset;
    }

    // A ray never hits before its true origin, so one that starts inside hits there.
    [[gnu::always_inline]] Float NotBeforeStart(Float t) const { return Max(t, -Offset); }
    [[gnu::always_inline]] Vector3Of<Float> PointAt(Float t) const { return Origin + Direction * t; }
    [[gnu::always_inline]] RayHitsOf<Float> InUnitsOfDirection(const RayHitsOf<Float>& hits) const {
        return {hits.Intersected, (Offset + hits.T) / Length, hits.Normal};
    }
};

// |o + t d|^2 = r^2, with the origins o measured from the sphere's centre. What lies under the root is measured where
// the ray is nearest to the centre: b^2 - c would be the small difference of two squares that grow with the distance.
template <class Float>
[[gnu::always_inline]] inline RayHitsOf<Float> TestSphere(const ApproachingRays<Float>& rays,
                                                          const Vector3Of<Float>& origin, Float radius) {
    const Float b = Dot(origin, rays.Direction);
    const Float c = Dot(origin, origin) - radius * radius;
    const Vector3Of<Float> nearest = origin - rays.Direction * b;
    const Float discriminant = radius * radius - Dot(nearest, nearest);
    const Float t = rays.NotBeforeStart(-b - Sqrt(discriminant));
    return {((b <= 0.0f) | (c <= 0.0f)) & (discriminant >= 0.0f), t, (origin + rays.Direction * t) * (1.0f / radius)};
}

template <class Float>
struct RoundSideHitsOf {
    RayHitsOf<Float> Hits;
    Float Height;           // along the axis, of the point hit
    IntOf<Float> IsWithin;  // whether the point lies between the ends
    Float Exit;             // where the ray leaves the infinite side again; never where it runs along the axis
};

// The infinite cylinder about Y, which capsules and cylinders share between their ends. Where a ray runs along the axis
// the point is its start: inside the shape that is the hit.
template <class Float>
[[gnu::always_inline]] inline RoundSideHitsOf<Float> TestRoundSide(const ApproachingRays<Float>& rays, Float radius,
                                                                   Float halfLength) {
    constexpr float never = -std::numeric_limits<float>::max();
    const Vector3Of<Float>&o = rays.Origin, &d = rays.Direction;
    const Float a = d.X * d.X + d.Z * d.Z;
    const Float b = o.X * d.X + o.Z * d.Z;
    const Float c = (o.X * o.X + o.Z * o.Z) - radius * radius;
    const Float cross = o.X * d.Z - o.Z * d.X;
    const Float discriminant = a * (radius * radius) - cross * cross;  // b^2 - a c, but exact for thin shapes
    const Float root = Sqrt(discriminant);
    const IntOf<Float> isParallel = a <= 1e-8f;
    const IntOf<Float> startsInside = c <= 0.0f;

    const Float t = isParallel ? -rays.Offset : rays.NotBeforeStart((-b - root) / a);
    const Vector3Of<Float> point = rays.PointAt(t);
    const Float inverseRadius = 1.0f / radius;
    const IntOf<Float> intersected = (startsInside | ((b <= 0.0f) & ~isParallel)) & (discriminant >= 0.0f);
    return {{intersected, t, {point.X * inverseRadius, Splat<Float>(0.0f), point.Z * inverseRadius}},
            point.Y,
            (point.Y >= -halfLength) & (point.Y <= halfLength),
            isParallel ? Splat<Float>(never) : (root - b) / a};
}

}  // namespace TorvekPhysics
