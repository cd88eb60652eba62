// The symmetric matrix of a single element, such as a body's inverse inertia tensor. An entry is named by row and
// column, and only the lower triangle is stored.
#pragma once

#include "physics/math/Matrix3x3.h"

namespace TorvekUtilities {

struct Symmetric3x3 {
    float XX = 0, YX = 0, YY = 0, ZX = 0, ZY = 0, ZZ = 0;

    constexpr bool operator==(const Symmetric3x3&) const = default;
};

// Cofactors over the determinant, for one matrix as for several in lanes. A singular matrix gives infinities or what is
// not a number, in its own lane only.
template <class Symmetric>
[[gnu::always_inline]] constexpr Symmetric InvertByCofactors(const Symmetric& m) {
    const auto xx = m.YY * m.ZZ - m.ZY * m.ZY;
    const auto zx = m.ZY * m.YX - m.YY * m.ZX;
    const auto yx = m.ZY * m.ZX - m.ZZ * m.YX;
    const auto d = 1.0f / (m.ZX * zx + (m.YX * yx + xx * m.XX));
    return {xx * d,
            yx * d,
            (m.ZZ * m.XX - m.ZX * m.ZX) * d,
            zx * d,
            (m.ZX * m.YX - m.ZY * m.XX) * d,
            (m.YY * m.XX - m.YX * m.YX) * d};
}
constexpr Symmetric3x3 Invert(const Symmetric3x3& m) {
    return InvertByCofactors(m);
}

constexpr Matrix3x3 operator+(const Matrix3x3& a, const Symmetric3x3& m) {
    return {a.X + float3{m.XX, m.YX, m.ZX}, a.Y + float3{m.YX, m.YY, m.ZY}, a.Z + float3{m.ZX, m.ZY, m.ZZ}};
}
constexpr float3 Transform(float3 v, const Symmetric3x3& m) {
    return {v.x * m.XX + v.y * m.YX + v.z * m.ZX, v.x * m.YX + v.y * m.YY + v.z * m.ZY,
            v.x * m.ZX + v.y * m.ZY + v.z * m.ZZ};
}
constexpr Matrix3x3 Multiply(const Matrix3x3& a, const Symmetric3x3& m) {
    return {Transform(a.X, m), Transform(a.Y, m), Transform(a.Z, m)};
}

// r' m r: with a rotation matrix r, the tensor of a turned body.
constexpr Symmetric3x3 RotationSandwich(const Matrix3x3& r, const Symmetric3x3& m) {
    const Matrix3x3 columns = Transpose(r);
    const Matrix3x3 turned = Multiply(columns, m);
    return {Dot(turned.X, columns.X), Dot(turned.Y, columns.X), Dot(turned.Y, columns.Y),
            Dot(turned.Z, columns.X), Dot(turned.Z, columns.Y), Dot(turned.Z, columns.Z)};
}

}  // namespace TorvekUtilities

namespace TorvekPhysics {
using TorvekUtilities::Symmetric3x3;
}  // namespace TorvekPhysics
