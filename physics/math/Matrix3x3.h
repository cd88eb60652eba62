// The matrix of a single element. Matrices are stored by rows, and a vector is a row that multiplies from the left.
#pragma once

#include "math/Quaternion.h"

namespace TorvekUtilities {

struct Matrix3x3 {
    float3 X, Y, Z;

    constexpr bool operator==(const Matrix3x3&) const = default;

    // Its rows are the turned unit axes.
    static constexpr Matrix3x3 CreateFromQuaternion(quaternion rotation) {
        const RotationAxes axes = TurnedAxes(rotation);
        return {axes.x, axes.y, axes.z};
    }
    // Transform(a, result) is Cross(a, v).
    static constexpr Matrix3x3 CreateCrossProduct(float3 v) { return {{0, -v.z, v.y}, {v.z, 0, -v.x}, {-v.y, v.x, 0}}; }
};

constexpr Matrix3x3 operator*(const Matrix3x3& m, float scale) {
    return {m.X * scale, m.Y * scale, m.Z * scale};
}
constexpr Matrix3x3 operator-(const Matrix3x3& a, const Matrix3x3& b) {
    return {a.X - b.X, a.Y - b.Y, a.Z - b.Z};
}
constexpr Matrix3x3 Transpose(const Matrix3x3& m) {
    return {{m.X.x, m.Y.x, m.Z.x}, {m.X.y, m.Y.y, m.Z.y}, {m.X.z, m.Y.z, m.Z.z}};
}

// The adjugate over the determinant; a singular matrix gives infinities or what is not a number.
constexpr Matrix3x3 Invert(const Matrix3x3& m) {
    const auto& [X, Y, Z] = m;
    const float c0 = Y.y * Z.z - Y.z * Z.y;
    const float c1 = Y.z * Z.x - Y.x * Z.z;
    const float c2 = Y.x * Z.y - Y.y * Z.x;
    const float d = 1 / (c2 * X.z + X.x * c0 + X.y * c1);
    return Matrix3x3{{c0, Z.y * X.z - Z.z * X.y, Y.z * X.y - Y.y * X.z},
                     {c1, Z.z * X.x - Z.x * X.z, Y.x * X.z - Y.z * X.x},
                     {c2, Z.x * X.y - Z.y * X.x, Y.y * X.x - Y.x * X.y}} *
           d;
}

constexpr float3 Transform(float3 v, const Matrix3x3& m) {
    return v.x * m.X + v.y * m.Y + v.z * m.Z;
}
constexpr float3 TransformTranspose(float3 v, const Matrix3x3& m) {
    return {Dot(m.X, v), Dot(m.Y, v), Dot(m.Z, v)};
}

}  // namespace TorvekUtilities

namespace TorvekPhysics {
using TorvekUtilities::Matrix3x3;
}  // namespace TorvekPhysics
