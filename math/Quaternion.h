// Rotations. `Rotate(q, v)` turns v; `a * b` turns by b first, then by a.
#pragma once

#include "math/Vectors.h"

struct quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    constexpr bool operator==(const quaternion&) const = default;
};

constexpr quaternion operator*(quaternion a, quaternion b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

constexpr float Dot(quaternion a, quaternion b) {
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
}
constexpr quaternion Conjugate(quaternion q) {
    return {-q.x, -q.y, -q.z, q.w};
}

inline quaternion Normalize(quaternion q) {
    const float length = std::sqrt(Dot(q, q));
    return {q.x / length, q.y / length, q.z / length, q.w / length};
}

// The unit axes as a rotation turns them. The quaternion is used as it stands, so it should be of unit length.
struct RotationAxes {
    float3 x, y, z;
};
constexpr RotationAxes TurnedAxes(quaternion q) {
    const float x2 = q.x + q.x, y2 = q.y + q.y, z2 = q.z + q.z;
    return {{1 - q.y * y2 - q.z * z2, q.x * y2 + z2 * q.w, q.x * z2 - y2 * q.w},
            {q.x * y2 - z2 * q.w, 1 - q.x * x2 - q.z * z2, q.y * z2 + x2 * q.w},
            {q.x * z2 + y2 * q.w, q.y * z2 - x2 * q.w, 1 - q.x * x2 - q.y * y2}};
}

constexpr float3 Rotate(quaternion q, float3 v) {
    const RotationAxes axes = TurnedAxes(q);
    return v.x * axes.x + v.y * axes.y + v.z * axes.z;
}

// The angle is in radians, the axis of unit length.
inline quaternion AxisAngle(float3 axis, float angle) {
    const float3 scaled = axis * std::sin(angle / 2);
    return {scaled.x, scaled.y, scaled.z, std::cos(angle / 2)};
}

// Turns about Z first, then X, then Y; in degrees.
inline quaternion EulerDegrees(float3 degrees) {
    constexpr float toRadians = 0.017453292519943295f;
    return AxisAngle({0, 1, 0}, degrees.y * toRadians) * AxisAngle({1, 0, 0}, degrees.x * toRadians) *
           AxisAngle({0, 0, 1}, degrees.z * toRadians);
}

// Each angle from 0 up to 360, X from -90 to 90 seen that way round.
inline float3 ToEulerDegrees(quaternion rotation) {
    const RotationAxes axes = TurnedAxes(rotation);
    const float sineX = std::fmin(std::fmax(-axes.z.y, -1.0f), 1.0f);
    float3 radians{std::asin(sineX), 0, 0};
    if (std::abs(sineX) < 0.999999f) {
        radians.y = std::atan2(axes.z.x, axes.z.z);
        radians.z = std::atan2(axes.x.y, axes.y.y);
    } else {  // looking straight up or down, Y and Z turn about the same axis
        radians.y = std::atan2(-axes.x.z, axes.x.x);
    }
    const auto toDegrees = [](float angle) {
        const float degrees = angle * 57.29577951308232f;
        return degrees < 0 ? degrees + 360 : degrees;
    };
    return {toDegrees(radians.x), toDegrees(radians.y), toDegrees(radians.z)};
}

// Turns from a to b the short way round, at an even pace.
inline quaternion Slerp(quaternion a, quaternion b, float t) {
    const float cosine = Dot(a, b);
    const float side = cosine < 0 ? -1.0f : 1.0f;
    float shareOfA = 1 - t, shareOfB = t;
    if (cosine * side < 0.9995f) {  // nearer than that a straight line is as good
        const float angle = std::acos(cosine * side);
        shareOfA = std::sin(shareOfA * angle) / std::sin(angle);
        shareOfB = std::sin(shareOfB * angle) / std::sin(angle);
    }
    shareOfB *= side;
    return Normalize(quaternion{a.x * shareOfA + b.x * shareOfB, a.y * shareOfA + b.y * shareOfB,
                                a.z * shareOfA + b.z * shareOfB, a.w * shareOfA + b.w * shareOfB});
}

// Turns Z to the direction and keeps Y as near to up as it can. The direction needs no unit length, but some length.
inline quaternion LookRotation(float3 forward, float3 up = {0, 1, 0}) {
    const float3 z = Normalize(forward);
    const float3 side = Cross(up, z);
    const float3 x = LengthSquared(side) > 1e-12f
                         ? Normalize(side)
                         : Normalize(Cross(std::abs(z.x) < 0.9f ? float3{1, 0, 0} : float3{0, 0, 1}, z));
    const float3 y = Cross(z, x);
    // The largest component is found from the diagonal, the others from it.
    const float trace = x.x + y.y + z.z;
    quaternion q;
    if (trace > 0) {
        q = {y.z - z.y, z.x - x.z, x.y - y.x, 1 + trace};
    } else if (x.x >= y.y && x.x >= z.z) {
        q = {1 + x.x - y.y - z.z, x.y + y.x, z.x + x.z, y.z - z.y};
    } else if (y.y >= z.z) {
        q = {x.y + y.x, 1 - x.x + y.y - z.z, y.z + z.y, z.x - x.z};
    } else {
        q = {z.x + x.z, y.z + z.y, 1 - x.x - y.y + z.z, x.y - y.x};
    }
    return Normalize(q);
}
