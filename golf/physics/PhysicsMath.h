// Ratios, turns by degrees and bounded moves.
#pragma once

#include <algorithm>
#include <cmath>

#include "math/PortableMath.h"
#include "math/Vectors.h"

namespace Pendra::Physics::PhysicsMath {

inline constexpr float deg2Rad = 0.0174532924f;
inline constexpr float rad2Deg = 57.29578f;

// Ratios outside 0 to 1 lead beyond the ends: from 10 to 20, a ratio of 1.5 gives 25.
constexpr float Lerp(float a, float b, float ratio) {
    return (b - a) * ratio + a;
}
constexpr float LerpClamp(float a, float b, float ratio) {
    return ratio < 0 ? a : ratio > 1 ? b : Lerp(a, b, ratio);
}
// The inverse of Lerp. The ends must differ, or this divides by zero.
constexpr float Ratio(float value, float a, float b) {
    return (value - a) / (b - a);
}
// Expects a below b: 7 between 5 and 10 gives 0.4. Equal ends never reach the division, as any
// number is then caught by one of the two comparisons.
constexpr float RatioClamp(float value, float a, float b) {
    return value <= a ? 0 : value >= b ? 1 : Ratio(value, a, b);
}

// From X towards Y.
inline float2 Rotate(float2 vector, float degrees) {
    const float sine = Sin(degrees * deg2Rad), cosine = Cos(degrees * deg2Rad);
    return {vector.x * cosine - vector.y * sine, vector.x * sine + vector.y * cosine};
}
// About the vertical axis, clockwise as seen from above.
inline float3 RotateY(float3 vector, float degrees) {
    // The negated angle makes the turn clockwise: 90 degrees take {0, 0, 1} to {1, 0, 0}.
    const float sine = Sin(degrees * -deg2Rad), cosine = Cos(degrees * -deg2Rad);
    return {vector.x * cosine - vector.z * sine, vector.y, vector.x * sine + vector.z * cosine};
}

// Lands on the end rather than passing it: from 5 towards 2 by at most 1 gives 4, by at most 4
// gives 2.
inline float MoveTowards(float start, float end, float maxChange) {
    return maxChange >= std::abs(end - start) ? end : start + std::copysign(maxChange, end - start);
}
inline float3 MoveTowards(float3 start, float3 end, float maxChange) {
    const float distance = Length(end - start);
    // With a maxChange of zero or more, equal points return here before the division by their
    // distance.
    return maxChange >= distance ? end : start + (end - start) / distance * maxChange;
}

// Between two unit vectors.
inline float AngleFastRad(float3 from, float3 to) {
    const double cosine = std::clamp(static_cast<double>(Dot(from, to)), -1.0, 1.0);  // rounding may lead beyond
    return Acos(cosine);
}
inline float AngleFastDeg(float3 from, float3 to) {
    return AngleFastRad(from, to) * rad2Deg;
}
// Takes vectors of any length but zero, which has no direction to normalize.
inline float AngleRad(float3 from, float3 to) {
    return AngleFastRad(Normalize(from), Normalize(to));
}
inline float AngleDeg(float3 from, float3 to) {
    return AngleRad(from, to) * rad2Deg;
}

}  // namespace Pendra::Physics::PhysicsMath
