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
