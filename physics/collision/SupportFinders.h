// Which point of a convex shape lies furthest along a direction, for four shapes and directions side by side.
//
// Spheres and capsules count as a core, their centre or segment, that is inflated by a margin: their support points lie
// on the core. Lanes that are done are skipped only where that saves work.
#pragma once

#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/ConvexHull.h"
#include "physics/collision/Cylinder.h"
#include "physics/collision/Sphere.h"
#include "physics/collision/Triangle.h"

namespace TorvekPhysics::CollisionDetection {

// The direction needs no unit length. The local support is a point of the shape's own frame, the other one an offset
// from the shape's centre along the world's axes.
template <class Finder>
concept ISupportFinder =
    requires(const typename Finder::ShapeWide& shape, const Matrix3x3Wide& orientation, const Vector3Wide& direction) {
        { Finder::HasMargin } -> std::convertible_to<bool>;
        { Finder::GetMargin(shape) } -> std::same_as<float4>;
        { Finder::ComputeLocalSupport(shape, direction, int4{}) } -> std::same_as<Vector3Wide>;
        { Finder::ComputeSupport(shape, orientation, direction, int4{}) } -> std::same_as<Vector3Wide>;
    };

// A shape without a margin is asked in its own frame.
template <class Finder, class Wide>
struct SurfaceSupportFinder {
    using ShapeWide = Wide;
    static constexpr bool HasMargin = false;

    static float4 GetMargin(const ShapeWide&) { return float4{}; }
    static Vector3Wide ComputeSupport(const ShapeWide& shape, const Matrix3x3Wide& orientation,
                                      const Vector3Wide& direction, int4 terminatedLanes) {
        const Vector3Wide localDirection = TransformByTransposed(direction, orientation);
        return Transform(Finder::ComputeLocalSupport(shape, localDirection, terminatedLanes), orientation);
    }
};

struct SphereSupportFinder {
    using ShapeWide = SphereWide;
    static constexpr bool HasMargin = true;

    static float4 GetMargin(const SphereWide& shape) { return shape.Radius; }
    static Vector3Wide ComputeLocalSupport(const SphereWide&, const Vector3Wide&, int4) {
        return Vector3Wide{float4{}, float4{}, float4{}};
    }
    static Vector3Wide ComputeSupport(const SphereWide&, const Matrix3x3Wide&, const Vector3Wide&, int4) {
        return Vector3Wide{float4{}, float4{}, float4{}};
    }
};

struct CapsuleSupportFinder {
    using ShapeWide = CapsuleWide;
    static constexpr bool HasMargin = true;

    static float4 GetMargin(const CapsuleWide& shape) { return shape.Radius; }
    static Vector3Wide ComputeLocalSupport(const CapsuleWide& shape, const Vector3Wide& direction, int4) {
        return {float4{}, direction.Y < 0.0f ? -shape.HalfLength : shape.HalfLength, float4{}};
    }
    static Vector3Wide ComputeSupport(const CapsuleWide& shape, const Matrix3x3Wide& orientation,
                                      const Vector3Wide& direction, int4) {
        return ConditionallyNegate(Dot(orientation.Y, direction) < 0.0f, orientation.Y * shape.HalfLength);
    }
};

struct BoxSupportFinder : SurfaceSupportFinder<BoxSupportFinder, BoxWide> {
    static Vector3Wide ComputeLocalSupport(const BoxWide& shape, const Vector3Wide& direction, int4) {
        return {direction.X < 0.0f ? -shape.HalfWidth : shape.HalfWidth,
                direction.Y < 0.0f ? -shape.HalfHeight : shape.HalfHeight,
                direction.Z < 0.0f ? -shape.HalfLength : shape.HalfLength};
    }
};

struct TriangleSupportFinder : SurfaceSupportFinder<TriangleSupportFinder, TriangleWide> {
    static Vector3Wide ComputeLocalSupport(const TriangleWide& shape, const Vector3Wide& direction, int4) {
        const float4 a = Dot(shape.A, direction), b = Dot(shape.B, direction), c = Dot(shape.C, direction);
        const float4 furthest = Max(a, Max(b, c));
        return ConditionalSelect(c == furthest, shape.C, ConditionalSelect(a == furthest, shape.A, shape.B));
    }
};

struct CylinderSupportFinder : SurfaceSupportFinder<CylinderSupportFinder, CylinderWide> {
    static Vector3Wide ComputeLocalSupport(const CylinderWide& shape, const Vector3Wide& direction, int4) {
        const float4 across = Sqrt(direction.X * direction.X + direction.Z * direction.Z);
        const float4 scale = across > 1e-8f ? shape.Radius / across : float4{};
        return {direction.X * scale, direction.Y > 0.0f ? shape.HalfLength : -shape.HalfLength, direction.Z * scale};
    }
};

struct ConvexHullSupportFinder : SurfaceSupportFinder<ConvexHullSupportFinder, ConvexHullWide> {
    // Zero in lanes that are done.
    static Vector3Wide ComputeLocalSupport(const ConvexHullWide& shape, const Vector3Wide& direction,
                                           int4 terminatedLanes);
};

}  // namespace TorvekPhysics::CollisionDetection
