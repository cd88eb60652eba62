// Triangles, which are mostly the children of a mesh, one at a time and in wide form.
#pragma once

#include "physics/collision/ConvexShape.h"

namespace TorvekPhysics {

template <class Float>
struct TriangleOf;

// It has one side: the front, from where A, B, C go round clockwise.
struct Triangle {
    static constexpr int TypeId = 3;
    static constexpr int Id = TypeId;
    template <class Float>
    using Wide = TriangleOf<Float>;

    float3 A{}, B{}, C{};

    BoundingBox ComputeBounds(quaternion orientation) const;
    AngularExpansionData ComputeAngularExpansionData() const;
    std::optional<RayHit> RayTest(const RigidPose& pose, float3 origin, float3 direction) const;
    // All in one frame.
    static std::optional<RayHit> RayTest(float3 a, float3 b, float3 c, float3 origin, float3 direction);
};

template <class Float>
struct TriangleOf {
    static constexpr int MinimumWideRayCount = 2;

    Vector3Of<Float> A, B, C;

    [[gnu::always_inline]] void WriteSlot(int index, const Triangle& source) { WriteShapeSlot(source, index, *this); }
    [[gnu::always_inline]] void Broadcast(const Triangle& source) {
        A = TorvekPhysics::Broadcast<Float>(source.A);
        B = TorvekPhysics::Broadcast<Float>(source.B);
        C = TorvekPhysics::Broadcast<Float>(source.C);
    }

    [[gnu::always_inline]] ShapeBoundsOf<Float> GetBounds(const QuaternionOf<Float>& orientations,
                                                          int = LaneCount<Float>) const {
        const auto orientation = Matrix3x3Of<Float>::CreateFromQuaternion(orientations);
        const Vector3Of<Float> a = Transform(A, orientation), b = Transform(B, orientation),
                               c = Transform(C, orientation);
        const Float maximumRadius = Sqrt(Max(LengthSquared(A), Max(LengthSquared(B), LengthSquared(C))));
        return {Min(a, Min(b, c)), Max(a, Max(b, c)), maximumRadius, maximumRadius};
    }

    // The longest side of its box: what tolerances are measured by.
    [[gnu::always_inline]] Float EstimateEpsilonScale() const {
        const Vector3Of<Float> extent = Max(A, Max(B, C)) - Min(A, Min(B, C));
        return Max(extent.X, Max(extent.Y, extent.Z));
    }

    [[gnu::always_inline]] RayHitsOf<Float> RayTest(const RigidPosesOf<Float>& poses, const RayOf<Float>& rays) const {
        const auto orientation = Matrix3x3Of<Float>::CreateFromQuaternion(poses.Orientation);
        RayHitsOf<Float> hits = RayTest(A, B, C, TransformByTransposed(rays.Origin - poses.Position, orientation),
                                        TransformByTransposed(rays.Direction, orientation));
        hits.Normal = Transform(hits.Normal, orientation);
        return hits;
    }
    // All in one frame. Triangles side by side leave no gap between them: each corner and edge is seen in the same way
    // from both, in a plane across the ray whose zero point is the ray.
    [[gnu::always_inline]] static RayHitsOf<Float> RayTest(const Vector3Of<Float>& a, const Vector3Of<Float>& b,
                                                           const Vector3Of<Float>& c, const Vector3Of<Float>& origin,
                                                           const Vector3Of<Float>& direction) {
        const Vector3Of<Float> normal = Cross(c - a, b - a);
        const Float denominator = -Dot(normal, direction);
        const Float t = Dot(normal, origin - a) / denominator;

        const auto alongX = Abs(direction.X) > Abs(direction.Z);
        const Float zero{};
        const Vector3Of<Float> right{alongX ? -direction.Y : zero, alongX ? direction.X : -direction.Z,
                                     alongX ? zero : direction.Y};
        const Vector3Of<Float> up = Cross(direction, right);
        const auto seen = [&](const Vector3Of<Float>& corner) {
            return Vector2Of<Float>{Dot(right, corner - origin), Dot(up, corner - origin)};
        };
        const auto isInside = [](const Vector2Of<Float>& from, const Vector2Of<Float>& to) {
            return from.X * to.Y >= from.Y * to.X;
        };
        const Vector2Of<Float> seenA = seen(a), seenB = seen(b), seenC = seen(c);
        return {(t >= 0.0f) & (denominator > 0.0f) & isInside(seenA, seenB) & isInside(seenB, seenC) &
                    isInside(seenC, seenA),
                t, Normalize(normal)};
    }
};
using TriangleWide = TriangleOf<float4>;

}  // namespace TorvekPhysics
