// Vectors of three components for several elements at once: lane i of X, Y and Z belongs to element i. No function
// branches on data, and no lane's result depends on its neighbours.
#pragma once

#include "math/Vectors.h"
#include "physics/math/GatherScatter.h"

namespace TorvekUtilities {

// The functions on single lane vectors and on narrow vectors keep their names beside those on wide ones.
using ::Abs;
using ::ConditionallyNegate;
using ::Cross;
using ::Distance;
using ::Dot;
using ::Join;
using ::Length;
using ::LengthSquared;
using ::Max;
using ::Min;
using ::Normalize;

// Element 2 is made of X[2], Y[2] and Z[2], not of three neighbouring floats. It is an aggregate
// filled by position, so the functions below rely on the order X, Y, Z.
template <class Float>
struct Vector3Of {
    Float X, Y, Z;
};
using Vector3Wide = Vector3Of<float4>;

template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> operator+(const Vector3Of<Float>& a, const Vector3Of<Float>& b) {
    return {a.X + b.X, a.Y + b.Y, a.Z + b.Z};
}
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> operator-(const Vector3Of<Float>& a, const Vector3Of<Float>& b) {
    return {a.X - b.X, a.Y - b.Y, a.Z - b.Z};
}
// Multiplies component by component, which is neither Dot nor Cross: (1, 2, 3) and (4, 5, 6) give
// (4, 10, 18).
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> operator*(const Vector3Of<Float>& a, const Vector3Of<Float>& b) {
    return {a.X * b.X, a.Y * b.Y, a.Z * b.Z};
}
// Adds s to all three components; s may differ from lane to lane, as it is itself a bundle of
// lanes.
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> operator+(const Vector3Of<Float>& v, Float s) {
    return {v.X + s, v.Y + s, v.Z + s};
}
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> operator-(const Vector3Of<Float>& v, Float s) {
    return {v.X - s, v.Y - s, v.Z - s};
}
// The scalar is the minuend: s = 1 and v = (0, 2, 3) give (1, -1, -2).
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> operator-(Float s, const Vector3Of<Float>& v) {
    return {s - v.X, s - v.Y, s - v.Z};
}
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> operator*(const Vector3Of<Float>& v, Float s) {
    return {v.X * s, v.Y * s, v.Z * s};
}
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> operator*(Float s, const Vector3Of<Float>& v) {
    return v * s;
}
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> operator-(const Vector3Of<Float>& v) {
    return {-v.X, -v.Y, -v.Z};
}
// The whole sum exists before a is overwritten, so a and b may be the same object.
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float>& operator+=(Vector3Of<Float>& a, const Vector3Of<Float>& b) {
    return a = a + b;
}
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float>& operator-=(Vector3Of<Float>& a, const Vector3Of<Float>& b) {
    return a = a - b;
}
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float>& operator*=(Vector3Of<Float>& v, Float s) {
    return v = v * s;
}

// X and Y are summed before Z is added. Regrouping the terms can change the last bits, which
// matters wherever results are compared exactly.
template <class Float>
[[gnu::always_inline]] inline Float Dot(const Vector3Of<Float>& a, const Vector3Of<Float>& b) {
    return a.X * b.X + a.Y * b.Y + a.Z * b.Z;
}
// Swapping the arguments flips the sign: the x axis crossed with the y axis gives 1 * 1 - 0 * 0 =
// 1 in Z, hence the z axis.
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> Cross(const Vector3Of<Float>& a, const Vector3Of<Float>& b) {
    return {a.Y * b.Z - a.Z * b.Y, a.Z * b.X - a.X * b.Z, a.X * b.Y - a.Y * b.X};
}
template <class Float>
[[gnu::always_inline]] inline Float LengthSquared(const Vector3Of<Float>& v) {
    return Dot(v, v);
}
// The squares are formed in Float, so a component beyond about 1.8e19 overflows to infinity
// although the length itself would fit.
template <class Float>
[[gnu::always_inline]] inline Float Length(const Vector3Of<Float>& v) {
    return Sqrt(LengthSquared(v));
}
template <class Float>
[[gnu::always_inline]] inline Float Distance(const Vector3Of<Float>& a, const Vector3Of<Float>& b) {
    return Length(b - a);
}
// Not a number in the lanes whose vector has no length.
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> Normalize(const Vector3Of<Float>& v) {
    // One division serves three products: (0, 3, 4) has length 5, so it is scaled by 0.2 to about
    // (0, 0.6, 0.8). A zero vector gets the factor 1 / 0 = infinity, and 0 times infinity is not a
    // number; this stays within its lane.
    return v * (1.0f / Length(v));
}

// The inner calls pass lanes instead of a vector, so they choose the overloads for lanes and do
// not recurse. The using declarations at the top keep those overloads visible beside the functions
// of this namespace.
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> Abs(const Vector3Of<Float>& v) {
    return {Abs(v.X), Abs(v.Y), Abs(v.Z)};
}
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> Min(const Vector3Of<Float>& a, const Vector3Of<Float>& b) {
    return {Min(a.X, b.X), Min(a.Y, b.Y), Min(a.Z, b.Z)};
}
// Bounds all three components from above by the same s: s = 2 and v = (1, 2, 3) give (1, 2, 2).
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> Min(Float s, const Vector3Of<Float>& v) {
    return {Min(s, v.X), Min(s, v.Y), Min(s, v.Z)};
}
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> Max(const Vector3Of<Float>& a, const Vector3Of<Float>& b) {
    return {Max(a.X, b.X), Max(a.Y, b.Y), Max(a.Z, b.Z)};
}
// Bounds all three components from below by s, again with a separate bound for each lane.
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> Max(Float s, const Vector3Of<Float>& v) {
    return {Max(s, v.X), Max(s, v.Y), Max(s, v.Z)};
}

// All components see the same mask, so an element is either reversed as a whole or left alone.
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> ConditionallyNegate(IntOf<Float> shouldNegate,
                                                                   const Vector3Of<Float>& v) {
    return {ConditionallyNegate(shouldNegate, v.X), ConditionallyNegate(shouldNegate, v.Y),
            ConditionallyNegate(shouldNegate, v.Z)};
}
// The mask is applied to X, Y and Z alike, so no element can end up with components from both
// sides.
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> ConditionalSelect(IntOf<Float> condition, const Vector3Of<Float>& left,
                                                                 const Vector3Of<Float>& right) {
    return {condition ? left.X : right.X, condition ? left.Y : right.Y, condition ? left.Z : right.Z};
}

// The same vector in every lane: Broadcast(v), or Broadcast<Float>(v) in code that serves both widths.
template <class Float = float4>
[[gnu::always_inline]] inline Vector3Of<Float> Broadcast(float3 source) {
    return {Splat<Float>(source.x), Splat<Float>(source.y), Splat<Float>(source.z)};
}
// One lane's vector in every lane.
[[gnu::always_inline]] inline Vector3Wide Rebroadcast(const Vector3Wide& source, int slotIndex) {
    // The index must name one of the four lanes. The result has the chosen element everywhere,
    // ready to be combined with four others at once.
    return {Splat(source.X[slotIndex]), Splat(source.Y[slotIndex]), Splat(source.Z[slotIndex])};
}

// Gathers one element out of three separate bundles; WriteSlot is its counterpart. The index must
// lie below the number of lanes in Float.
template <class Float>
[[gnu::always_inline]] inline float3 ReadSlot(const Vector3Of<Float>& wide, int slotIndex) {
    return {GatherScatter::Get(wide.X, slotIndex), GatherScatter::Get(wide.Y, slotIndex),
            GatherScatter::Get(wide.Z, slotIndex)};
}
template <class Float>
[[gnu::always_inline]] inline void WriteSlot(float3 source, int slotIndex, Vector3Of<Float>& target) {
    // Get yields a reference into the bundle, so the assignment changes this lane and the other
    // elements keep their values.
    GatherScatter::Get(target.X, slotIndex) = source.x;
    GatherScatter::Get(target.Y, slotIndex) = source.y;
    GatherScatter::Get(target.Z, slotIndex) = source.z;
}
// Enough where all lanes hold the same vector, or where just the first element is wanted.
template <class Float>
[[gnu::always_inline]] inline float3 ReadFirst(const Vector3Of<Float>& source) {
    return {source.X[0], source.Y[0], source.Z[0]};
}
template <class Float>
[[gnu::always_inline]] inline void WriteFirst(float3 source, Vector3Of<Float>& target) {
    WriteSlot(source, 0, target);
}
// The two lane numbers are independent, so an element can move to another position on the way.
// Unlike ReadSlot, this accepts bundles of four lanes only.
[[gnu::always_inline]] inline void CopySlot(const Vector3Wide& source, int sourceSlotIndex, Vector3Wide& target,
                                            int targetSlotIndex) {
    GatherScatter::CopyLane(source, sourceSlotIndex, target, targetSlotIndex);
}

}  // namespace TorvekUtilities

namespace TorvekPhysics {
using TorvekUtilities::Broadcast;
using TorvekUtilities::Vector3Of;
using TorvekUtilities::Vector3Wide;
}  // namespace TorvekPhysics
