// Small vectors for positions, directions, sizes and indices. World space is left-handed: Y up, Z forward, X right.
#pragma once

#include <cmath>
#include <cstdint>

#include "math/Lanes.h"

struct float2 {
    float x = 0, y = 0;

    // Components are compared exactly. 0 equals -0, and a vector with a component that is not a
    // number is unequal even to itself.
    constexpr bool operator==(const float2&) const = default;
};

struct float3 {
    float x = 0, y = 0, z = 0;

    constexpr bool operator==(const float3&) const = default;
};

struct uint2 {
    std::uint32_t x = 0, y = 0;

    constexpr bool operator==(const uint2&) const = default;
};

struct uint3 {
    std::uint32_t x = 0, y = 0, z = 0;

    constexpr bool operator==(const uint3&) const = default;
};

constexpr float2 operator+(float2 a, float2 b) {
    return {a.x + b.x, a.y + b.y};
}
constexpr float2 operator-(float2 a, float2 b) {
    return {a.x - b.x, a.y - b.y};
}
// Multiplies component by component: {2, 3} * {4, 5} is {8, 15}. The sum of these products, 23,
// comes from Dot.
constexpr float2 operator*(float2 a, float2 b) {
    return {a.x * b.x, a.y * b.y};
}
constexpr float2 operator/(float2 a, float2 b) {
    return {a.x / b.x, a.y / b.y};
}
constexpr float2 operator*(float2 a, float s) {
    return {a.x * s, a.y * s};
}
constexpr float2 operator*(float s, float2 a) {
    return a * s;
}
constexpr float2 operator/(float2 a, float s) {
    return {a.x / s, a.y / s};
}
constexpr float2 operator-(float2 a) {
    return {-a.x, -a.y};
}
constexpr float2& operator+=(float2& a, float2 b) {
    return a = a + b;
}
constexpr float2& operator-=(float2& a, float2 b) {
    return a = a - b;
}
constexpr float2& operator*=(float2& a, float s) {
    return a = a * s;
}
constexpr float2& operator/=(float2& a, float s) {
    return a = a / s;
}

constexpr float3 operator+(float3 a, float3 b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
constexpr float3 operator-(float3 a, float3 b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
constexpr float3 operator*(float3 a, float3 b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}
constexpr float3 operator/(float3 a, float3 b) {
    return {a.x / b.x, a.y / b.y, a.z / b.z};
}
constexpr float3 operator*(float3 a, float s) {
    return {a.x * s, a.y * s, a.z * s};
}
constexpr float3 operator*(float s, float3 a) {
    return a * s;
}
constexpr float3 operator/(float3 a, float s) {
    return {a.x / s, a.y / s, a.z / s};
}
constexpr float3 operator-(float3 a) {
    return {-a.x, -a.y, -a.z};
}
constexpr float3& operator+=(float3& a, float3 b) {
    return a = a + b;
}
constexpr float3& operator-=(float3& a, float3 b) {
    return a = a - b;
}
constexpr float3& operator*=(float3& a, float s) {
    return a = a * s;
}
constexpr float3& operator/=(float3& a, float s) {
    return a = a / s;
}

constexpr float Dot(float2 a, float2 b) {
    return a.x * b.x + a.y * b.y;
}
constexpr float Dot(float3 a, float3 b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
// The order of the operands sets the sign. {1, 0, 0} with {0, 1, 0} gives {0, 0, 1}, so right
// cross up is forward; swapped, they give {0, 0, -1}.
constexpr float3 Cross(float3 a, float3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

constexpr float LengthSquared(float2 v) {
    return Dot(v, v);
}
// Comparing squared lengths orders vectors as their lengths would, without the square root. The
// squares leave the range of a float once a component passes about 1.8e19.
constexpr float LengthSquared(float3 v) {
    return Dot(v, v);
}
inline float Length(float2 v) {
    return std::sqrt(LengthSquared(v));
}
inline float Length(float3 v) {
    return std::sqrt(LengthSquared(v));
}
inline float Distance(float2 a, float2 b) {
    return Length(b - a);
}
inline float Distance(float3 a, float3 b) {
    return Length(b - a);
}

// Not a number for a vector of length zero; NormalizeOr names what to take instead.
inline float2 Normalize(float2 v) {
    return v / Length(v);
}
inline float3 Normalize(float3 v) {
    return v / Length(v);
}
inline float2 NormalizeOr(float2 v, float2 otherwise) {
    const float length = Length(v);
    return length > 0 ? v / length : otherwise;
}
// The comparison also fails for a length that is not a number, so such a vector yields otherwise
// too. So does one whose squares are too small for a float, as with components of 1e-23.
inline float3 NormalizeOr(float3 v, float3 otherwise) {
    const float length = Length(v);
    return length > 0 ? v / length : otherwise;
}

// t is not clamped: Lerp(2, 6, 0.25) is 3 and Lerp(2, 6, 1.5) is 8. At t = 1 rounding may miss b
// if a is much larger: Lerp(1e8, 1, 1) gives 0.
constexpr float Lerp(float a, float b, float t) {
    return a + (b - a) * t;
}
constexpr float2 Lerp(float2 a, float2 b, float t) {
    return a + (b - a) * t;
}
constexpr float3 Lerp(float3 a, float3 b, float t) {
    return a + (b - a) * t;
}

// Chosen per component, so the result may equal neither operand: {1, 5, 2} and {3, 4, 2} give {1,
// 4, 2}. Where the comparison fails, by a tie or a value that is not a number, b's component is
// taken.
constexpr float3 Min(float3 a, float3 b) {
    return {a.x < b.x ? a.x : b.x, a.y < b.y ? a.y : b.y, a.z < b.z ? a.z : b.z};
}
constexpr float3 Max(float3 a, float3 b) {
    return {a.x > b.x ? a.x : b.x, a.y > b.y ? a.y : b.y, a.z > b.z ? a.z : b.z};
}
