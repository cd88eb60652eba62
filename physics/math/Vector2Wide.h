// Vectors of two components for several elements at once; see Vector3Wide.h.
#pragma once

#include "physics/math/Vector3Wide.h"

namespace TorvekUtilities {

// Does arithmetic on pairs of components, with each lane holding one element, so a single call
// works on as many elements as Float has lanes. The operators build new values from whole lanes,
// and the compound forms assign such a value back. Lengths are all reduced to Dot, and
// ConditionalSelect takes the place of branching on data.
template <class Float>
struct Vector2Of {
    Float X, Y;
};
using Vector2Wide = Vector2Of<float4>;

template <class Float>
[[gnu::always_inline]] inline Vector2Of<Float> operator+(const Vector2Of<Float>& a, const Vector2Of<Float>& b) {
    return {a.X + b.X, a.Y + b.Y};
}
template <class Float>
[[gnu::always_inline]] inline Vector2Of<Float> operator-(const Vector2Of<Float>& a, const Vector2Of<Float>& b) {
    return {a.X - b.X, a.Y - b.Y};
}
template <class Float>
[[gnu::always_inline]] inline Vector2Of<Float> operator*(const Vector2Of<Float>& v, Float s) {
    return {v.X * s, v.Y * s};
}
// Forwards to the form with the scalar on the right, so both orders give the same bits.
template <class Float>
[[gnu::always_inline]] inline Vector2Of<Float> operator*(Float s, const Vector2Of<Float>& v) {
    return v * s;
}
template <class Float>
[[gnu::always_inline]] inline Vector2Of<Float> operator-(const Vector2Of<Float>& v) {
    return {-v.X, -v.Y};
}
template <class Float>
[[gnu::always_inline]] inline Vector2Of<Float>& operator+=(Vector2Of<Float>& a, const Vector2Of<Float>& b) {
    return a = a + b;
}
template <class Float>
[[gnu::always_inline]] inline Vector2Of<Float>& operator-=(Vector2Of<Float>& a, const Vector2Of<Float>& b) {
    return a = a - b;
}

template <class Float>
[[gnu::always_inline]] inline Float Dot(const Vector2Of<Float>& a, const Vector2Of<Float>& b) {
    return a.X * b.X + a.Y * b.Y;
}
template <class Float>
[[gnu::always_inline]] inline Float LengthSquared(const Vector2Of<Float>& v) {
    return Dot(v, v);
}
// The root is taken lane by lane: (3, 4) in one lane gives 9 + 16 = 25 and then 5.
template <class Float>
[[gnu::always_inline]] inline Float Length(const Vector2Of<Float>& v) {
    return Sqrt(LengthSquared(v));
}
// One mask lane steers both components, so an element comes whole from left or whole from right.
// Both arguments are computed beforehand whichever is picked.
template <class Float>
[[gnu::always_inline]] inline Vector2Of<Float> ConditionalSelect(IntOf<Float> condition, const Vector2Of<Float>& left,
                                                                 const Vector2Of<Float>& right) {
    return {condition ? left.X : right.X, condition ? left.Y : right.Y};
}

}  // namespace TorvekUtilities

namespace TorvekPhysics {
using TorvekUtilities::Vector2Of;
using TorvekUtilities::Vector2Wide;
}  // namespace TorvekPhysics
