// 4 x 4 matrices for drawing: columns, applied to column vectors, so `a * b` applies b first.
#pragma once

#include "math/Quaternion.h"

namespace Pendra::Engine {

struct Matrix {
    float4 columns[4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
};

inline float4 operator*(const Matrix& m, float4 v) {
    return m.columns[0] * v[0] + m.columns[1] * v[1] + m.columns[2] * v[2] + m.columns[3] * v[3];
}
inline Matrix operator*(const Matrix& a, const Matrix& b) {
    return {{a * b.columns[0], a * b.columns[1], a * b.columns[2], a * b.columns[3]}};
}

inline float3 TransformPoint(const Matrix& m, float3 point) {
    const float4 result = m * float4{point.x, point.y, point.z, 1};
    return {result[0], result[1], result[2]};
}
inline float3 TransformDirection(const Matrix& m, float3 direction) {
    const float4 result = m * float4{direction.x, direction.y, direction.z, 0};
    return {result[0], result[1], result[2]};
}

inline Matrix Placement(float3 position, quaternion rotation, float3 scale = {1, 1, 1}) {
    const float3 x = Rotate(rotation, {1, 0, 0}) * scale.x;
    const float3 y = Rotate(rotation, {0, 1, 0}) * scale.y;
    const float3 z = Rotate(rotation, {0, 0, 1}) * scale.z;
    return {{{x.x, x.y, x.z, 0}, {y.x, y.y, y.z, 0}, {z.x, z.y, z.z, 0}, {position.x, position.y, position.z, 1}}};
}

// For matrices whose last row is (0, 0, 0, 1); all zeros where the matrix flattens space.
Matrix InverseOfPlacement(const Matrix& m);
Matrix Inverse(const Matrix& m);

// By how much the upper edge of a view with perspective rises with each metre ahead.
float ViewSlope(float verticalFieldOfViewDegrees);

// What lies between the near and far plane in front of a viewer looking along +Z, onto the cube from -1 to 1.
Matrix Perspective(float verticalFieldOfViewDegrees, float aspect, float near, float far);
Matrix Orthographic(float halfWidth, float halfHeight, float near, float far);

}  // namespace Pendra::Engine
