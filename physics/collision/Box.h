// Boxes, one at a time and in wide form.
#pragma once

#include "physics/collision/ConvexShape.h"

namespace TorvekPhysics {

template <class Float>
struct BoxOf;

struct Box {
    static constexpr int TypeId = 2;
    template <class Float>
    using Wide = BoxOf<Float>;

    float HalfWidth = 0, HalfHeight = 0, HalfLength = 0;  // along X, Y and Z

    Box() = default;
    // Takes full sizes and stores halves: Box(2, 4, 6) reaches 1, 2 and 3 from its centre.
    constexpr Box(float width, float height, float length)
        : HalfWidth(width * 0.5f), HalfHeight(height * 0.5f), HalfLength(length * 0.5f) {}

    BoundingBox ComputeBounds(quaternion orientation) const;
    AngularExpansionData ComputeAngularExpansionData() const;
    std::optional<RayHit> RayTest(const RigidPose& pose, float3 origin, float3 direction) const;
};

template <class Float>
struct BoxOf {
    static constexpr int MinimumWideRayCount = 3;

    Float HalfWidth, HalfHeight, HalfLength;

    [[gnu::always_inline]] void WriteSlot(int index, const Box& source) { WriteShapeSlot(source, index, *this); }
    [[gnu::always_inline]] void Broadcast(const Box& source) {
        HalfWidth = Splat<Float>(source.HalfWidth);
        HalfHeight = Splat<Float>(source.HalfHeight);
        HalfLength = Splat<Float>(source.HalfLength);
    }

    [[gnu::always_inline]] ShapeBoundsOf<Float> GetBounds(const QuaternionOf<Float>& orientations,
                                                          int = LaneCount<Float>) const {
        const auto axes = TorvekUtilities::TransformUnitAxes(orientations);
        // An axis of the box reaches along a world axis by its absolute component times the half
        // extent, and the sum is the farthest corner. Turned by 45 degrees about Y, halves of 1
        // along X and Z reach 0.71 + 0.71 = 1.41 along X.
        const Vector3Of<Float> max = Abs(axes.X) * HalfWidth + Abs(axes.Y) * HalfHeight + Abs(axes.Z) * HalfLength;
        // The distance to a corner. Less the smallest half extent, it tells how far the box
        // reaches beyond the largest ball inside: for halves 1, 2 and 2 that is 3 - 1 = 2.
        const Float maximumRadius = Sqrt(HalfWidth * HalfWidth + HalfHeight * HalfHeight + HalfLength * HalfLength);
        return {-max, max, maximumRadius, maximumRadius - Min(HalfWidth, Min(HalfHeight, HalfLength))};
    }

    // The ray is inside while it is between each pair of opposite faces.
    [[gnu::always_inline]] RayHitsOf<Float> RayTest(const RigidPosesOf<Float>& poses, const RayOf<Float>& rays) const {
        const auto orientation = Matrix3x3Of<Float>::CreateFromQuaternion(poses.Orientation);
        const Vector3Of<Float> offset = rays.Origin - poses.Position;
        const Vector3Of<Float> origin = TransformByTransposed(offset, orientation);
        const Vector3Of<Float> direction = TransformByTransposed(rays.Direction, orientation);

        const Vector3Of<Float> inverse{MinusOneOver(direction.X), MinusOneOver(direction.Y), MinusOneOver(direction.Z)};
        const Vector3Of<Float> halfExtents{HalfWidth, HalfHeight, HalfLength};
        // Times at which the ray crosses the two faces of each axis. From -5 with direction 2 and
        // half 1, inverse is -0.5, so t1 = -0.5 * -4 = 2 and t2 = -0.5 * -6 = 3.
        const Vector3Of<Float> t1 = inverse * (origin + halfExtents), t2 = inverse * (origin - halfExtents);
        const Vector3Of<Float> entries = Min(t1, t2), exits = Max(t1, t2);
        const Float entry = Max(entries.X, Max(entries.Y, entries.Z));
        const Float exit = Min(exits.X, Min(exits.Y, exits.Z));
        // A ray that begins inside hits at 0. A box behind the ray has a negative exit, which
        // fails exit >= t.
        const Float t = Max(entry, Splat<Float>(0.0f));

        const Vector3Of<Float> face = ConditionalSelect(
            entry == entries.X, orientation.X, ConditionalSelect(entry == entries.Y, orientation.Y, orientation.Z));
        return {exit >= t, t, ConditionallyNegate(Dot(face, offset) < 0.0f, face)};
    }

private:
    [[gnu::always_inline]] static Float MinusOneOver(Float component) {
        const Float one = Splat<Float>(1.0f);
        // Keeps the divisor from 0. A ray parallel to a face gets a factor of 1e15 in size, so an
        // origin on the face yields 0 instead of 0 * infinity, which is not a number.
        return (component > 0.0f ? -one : one) / Max(Abs(component), Splat<Float>(1e-15f));
    }
};
using BoxWide = BoxOf<float4>;

}  // namespace TorvekPhysics
