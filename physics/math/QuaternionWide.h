// Rotations for several elements at once: unit quaternions, with (X, Y, Z) the vector part.
#pragma once

#include "math/Quaternion.h"
#include "physics/math/MathHelper.h"
#include "physics/math/Vector3Wide.h"

namespace TorvekUtilities {

using ::Conjugate;
using ::Normalize;

template <class Float>
struct QuaternionOf {
    Float X, Y, Z, W;
};
using QuaternionWide = QuaternionOf<float4>;

// The local axes as a rotation turns them: the rows of its matrix.
template <class Float>
struct RotatedAxes {
    Vector3Of<Float> X, Y, Z;
};

// The quaternion is used as it stands: one that is not of unit length scales and shears. Axes that the caller leaves
// alone cost nothing.
template <class Float>
[[gnu::always_inline]] inline RotatedAxes<Float> TransformUnitAxes(const QuaternionOf<Float>& q) {
    const Float x2 = q.X + q.X, y2 = q.Y + q.Y, z2 = q.Z + q.Z;
    const Float xx2 = q.X * x2, yy2 = q.Y * y2, zz2 = q.Z * z2;
    const Float xy2 = q.X * y2, xz2 = q.X * z2, yz2 = q.Y * z2;
    const Float xw2 = x2 * q.W, yw2 = y2 * q.W, zw2 = z2 * q.W;
    return {{1.0f - yy2 - zz2, xy2 + zw2, xz2 - yw2},
            {xy2 - zw2, 1.0f - xx2 - zz2, yz2 + xw2},
            {xz2 + yw2, yz2 - xw2, 1.0f - xx2 - yy2}};
}
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> TransformUnitY(const QuaternionOf<Float>& rotation) {
    return TransformUnitAxes(rotation).Y;
}

template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> Transform(const Vector3Of<Float>& v,
                                                         const QuaternionOf<Float>& rotation) {
    const RotatedAxes<Float> axes = TransformUnitAxes(rotation);
    return v.X * axes.X + v.Y * axes.Y + v.Z * axes.Z;
}

// Turns by a first, then by b.
template <class Float>
[[gnu::always_inline]] inline QuaternionOf<Float> Concatenate(const QuaternionOf<Float>& a,
                                                              const QuaternionOf<Float>& b) {
    return {a.W * b.X + a.X * b.W + a.Z * b.Y - a.Y * b.Z, a.W * b.Y + a.Y * b.W + a.X * b.Z - a.Z * b.X,
            a.W * b.Z + a.Z * b.W + a.Y * b.X - a.X * b.Y, a.W * b.W - a.X * b.X - a.Y * b.Y - a.Z * b.Z};
}

// The inverse rotation. The scalar part changes its sign here, where the narrow function negates the vector part.
template <class Float>
[[gnu::always_inline]] inline QuaternionOf<Float> Conjugate(const QuaternionOf<Float>& q) {
    return {q.X, q.Y, q.Z, -q.W};
}

template <class Float>
[[gnu::always_inline]] inline QuaternionOf<Float> Normalize(const QuaternionOf<Float>& q) {
    const Float scale = 1.0f / Sqrt(q.X * q.X + q.Y * q.Y + q.Z * q.Z + q.W * q.W);
    return {q.X * scale, q.Y * scale, q.Z * scale, q.W * scale};
}

// The shortest turn that takes one unit vector to the other; a half turn about any perpendicular axis where they are
// opposite.
template <class Float>
[[gnu::always_inline]] inline QuaternionOf<Float> GetQuaternionBetweenNormalizedVectors(const Vector3Of<Float>& v1,
                                                                                        const Vector3Of<Float>& v2) {
    const Float dot = Dot(v1, v2);
    const Vector3Of<Float> cross = Cross(v1, v2);
    const IntOf<Float> isRegular = dot > -0.999998987f;

    // Perpendicular to v1, away from its smallest component.
    const Float zero = Splat<Float>(0.0f);
    const Vector3Of<Float> magnitude = Abs(v1);
    const IntOf<Float> xIsSmallest = (magnitude.X < magnitude.Y) & (magnitude.X < magnitude.Z);
    const IntOf<Float> yIsSmaller = magnitude.Y < magnitude.Z;
    const Vector3Of<Float> perpendicular{xIsSmallest ? zero : (yIsSmaller ? -v1.Z : -v1.Y),
                                         xIsSmallest ? -v1.Z : (yIsSmaller ? zero : v1.X),
                                         xIsSmallest ? v1.Y : (yIsSmaller ? v1.X : zero)};

    const Vector3Of<Float> axis = ConditionalSelect(isRegular, cross, perpendicular);
    return Normalize(QuaternionOf<Float>{axis.X, axis.Y, axis.Z, isRegular ? dot + 1.0f : zero});
}

template <class Float>
struct AxisAngleOf {
    Vector3Of<Float> Axis;
    Float Angle;  // 0 to pi
};

// The angle carries twice the error of ApproximateAcos and is exact at 0 and pi; no turn at all has the axis (1, 0, 0).
template <class Float>
[[gnu::always_inline]] inline AxisAngleOf<Float> GetApproximateAxisAngleFromQuaternion(const QuaternionOf<Float>& q) {
    const IntOf<Float> shouldNegate = q.W < 0.0f;
    const Vector3Of<Float> vectorPart = ConditionallyNegate(shouldNegate, Vector3Of<Float>{q.X, q.Y, q.Z});
    const Float length = Length(vectorPart);
    const Vector3Of<Float> unitX{Splat<Float>(1.0f), Splat<Float>(0.0f), Splat<Float>(0.0f)};
    const Float halfAngle = MathHelper::ApproximateAcos(ConditionallyNegate(shouldNegate, q.W));
    return {ConditionalSelect(length < 1e-14f, unitX, vectorPart * (1.0f / length)), halfAngle + halfAngle};
}

template <class Float = float4>
[[gnu::always_inline]] inline QuaternionOf<Float> Broadcast(quaternion source) {
    return {Splat<Float>(source.x), Splat<Float>(source.y), Splat<Float>(source.z), Splat<Float>(source.w)};
}
[[gnu::always_inline]] inline QuaternionWide Rebroadcast(const QuaternionWide& source, int slotIndex) {
    return {Splat(source.X[slotIndex]), Splat(source.Y[slotIndex]), Splat(source.Z[slotIndex]),
            Splat(source.W[slotIndex])};
}
template <class Float>
[[gnu::always_inline]] inline quaternion ReadSlot(const QuaternionOf<Float>& wide, int slotIndex) {
    return {GatherScatter::Get(wide.X, slotIndex), GatherScatter::Get(wide.Y, slotIndex),
            GatherScatter::Get(wide.Z, slotIndex), GatherScatter::Get(wide.W, slotIndex)};
}
template <class Float>
[[gnu::always_inline]] inline void WriteSlot(quaternion source, int slotIndex, QuaternionOf<Float>& target) {
    GatherScatter::Get(target.X, slotIndex) = source.x;
    GatherScatter::Get(target.Y, slotIndex) = source.y;
    GatherScatter::Get(target.Z, slotIndex) = source.z;
    GatherScatter::Get(target.W, slotIndex) = source.w;
}
template <class Float>
[[gnu::always_inline]] inline quaternion ReadFirst(const QuaternionOf<Float>& source) {
    return {source.X[0], source.Y[0], source.Z[0], source.W[0]};
}
template <class Float>
[[gnu::always_inline]] inline void WriteFirst(quaternion source, QuaternionOf<Float>& target) {
    WriteSlot(source, 0, target);
}

// The same turns on single elements.
constexpr float3 Transform(float3 v, quaternion rotation) {
    return Rotate(rotation, v);
}
constexpr quaternion Concatenate(quaternion a, quaternion b) {
    return b * a;
}

}  // namespace TorvekUtilities

namespace TorvekPhysics {
using TorvekUtilities::Broadcast;
using TorvekUtilities::Concatenate;
using TorvekUtilities::QuaternionOf;
using TorvekUtilities::QuaternionWide;
using TorvekUtilities::Transform;
}  // namespace TorvekPhysics
