// Symmetric 3 x 3 matrices, such as inverse inertia tensors. An entry is named by row and column, and only the lower
// triangle is stored. What makes a symmetric matrix out of others is a static function of its type; its caller knows
// that the product is symmetric, so the upper triangle is never computed.
#pragma once

#include "physics/math/Matrix3x3Wide.h"

namespace TorvekUtilities {

template <class Float>
struct Symmetric3x3Of {
    Float XX, YX, YY, ZX, ZY, ZZ;

    // The transpose of a, times b.
    [[gnu::always_inline]] static Symmetric3x3Of CompleteMatrixSandwich(const Matrix2x3Of<Float>& a,
                                                                        const Matrix2x3Of<Float>& b) {
        return {a.X.X * b.X.X + a.Y.X * b.Y.X, a.X.Y * b.X.X + a.Y.Y * b.Y.X, a.X.Y * b.X.Y + a.Y.Y * b.Y.Y,
                a.X.Z * b.X.X + a.Y.Z * b.Y.X, a.X.Z * b.X.Y + a.Y.Z * b.Y.Y, a.X.Z * b.X.Z + a.Y.Z * b.Y.Z};
    }
    // a times the transpose of b.
    [[gnu::always_inline]] static Symmetric3x3Of CompleteMatrixSandwichByTranspose(const Matrix3x3Of<Float>& a,
                                                                                   const Matrix3x3Of<Float>& b) {
        return {Dot(a.X, b.X), Dot(a.Y, b.X), Dot(a.Y, b.Y), Dot(a.Z, b.X), Dot(a.Z, b.Y), Dot(a.Z, b.Z)};
    }
    // The transpose of a, times b.
    [[gnu::always_inline]] static Symmetric3x3Of CompleteMatrixSandwichTranspose(const Matrix3x3Of<Float>& a,
                                                                                 const Matrix3x3Of<Float>& b) {
        return {a.X.X * b.X.X + a.Y.X * b.Y.X + a.Z.X * b.Z.X, a.X.Y * b.X.X + a.Y.Y * b.Y.X + a.Z.Y * b.Z.X,
                a.X.Y * b.X.Y + a.Y.Y * b.Y.Y + a.Z.Y * b.Z.Y, a.X.Z * b.X.X + a.Y.Z * b.Y.X + a.Z.Z * b.Z.X,
                a.X.Z * b.X.Y + a.Y.Z * b.Y.Y + a.Z.Z * b.Z.Y, a.X.Z * b.X.Z + a.Y.Z * b.Y.Z + a.Z.Z * b.Z.Z};
    }
};
using Symmetric3x3Wide = Symmetric3x3Of<float4>;

// That of a single element.
using Symmetric3x3 = Symmetric3x3Of<float>;

template <class Float>
[[gnu::always_inline]] constexpr Symmetric3x3Of<Float> operator+(const Symmetric3x3Of<Float>& a,
                                                                 const Symmetric3x3Of<Float>& b) {
    return {a.XX + b.XX, a.YX + b.YX, a.YY + b.YY, a.ZX + b.ZX, a.ZY + b.ZY, a.ZZ + b.ZZ};
}
template <class Float>
[[gnu::always_inline]] constexpr Symmetric3x3Of<Float> operator-(const Symmetric3x3Of<Float>& a,
                                                                 const Symmetric3x3Of<Float>& b) {
    return {a.XX - b.XX, a.YX - b.YX, a.YY - b.YY, a.ZX - b.ZX, a.ZY - b.ZY, a.ZZ - b.ZZ};
}
template <class Float>
[[gnu::always_inline]] constexpr Symmetric3x3Of<Float> operator*(const Symmetric3x3Of<Float>& m, Float scale) {
    return {m.XX * scale, m.YX * scale, m.YY * scale, m.ZX * scale, m.ZY * scale, m.ZZ * scale};
}

// Cofactors over the determinant. A singular matrix gives infinities or what is not a number, in its own lane only.
template <class Float>
[[gnu::always_inline]] constexpr Symmetric3x3Of<Float> Invert(const Symmetric3x3Of<Float>& m) {
    const Float xx = m.YY * m.ZZ - m.ZY * m.ZY;
    const Float zx = m.ZY * m.YX - m.YY * m.ZX;
    const Float yx = m.ZY * m.ZX - m.ZZ * m.YX;
    const Float d = 1.0f / (m.ZX * zx + (m.YX * yx + xx * m.XX));
    return {xx * d,
            yx * d,
            (m.ZZ * m.XX - m.ZX * m.ZX) * d,
            zx * d,
            (m.ZX * m.YX - m.ZY * m.XX) * d,
            (m.YY * m.XX - m.YX * m.YX) * d};
}

template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> Transform(const Vector3Of<Float>& v, const Symmetric3x3Of<Float>& m) {
    return {v.X * m.XX + v.Y * m.YX + v.Z * m.ZX, v.X * m.YX + v.Y * m.YY + v.Z * m.ZY,
            v.X * m.ZX + v.Y * m.ZY + v.Z * m.ZZ};
}

// v M v'
template <class Float>
[[gnu::always_inline]] inline Float VectorSandwich(const Vector3Of<Float>& v, const Symmetric3x3Of<Float>& m) {
    return Dot(v, Transform(v, m));
}

// S' M S with the skew matrix S of v, so that p S' M S p' is the sandwich of v x p.
template <class Float>
[[gnu::always_inline]] inline Symmetric3x3Of<Float> SkewSandwich(const Vector3Of<Float>& v,
                                                                 const Symmetric3x3Of<Float>& m) {
    const Float xzy = v.X * m.ZY, yzx = v.Y * m.ZX, zyx = v.Z * m.YX;
    // The columns of M S, as far as the lower triangle needs them.
    const Float xx = zyx - yzx, yx = v.Z * m.YY - v.Y * m.ZY, zx = v.Z * m.ZY - v.Y * m.ZZ;
    const Float xy = v.X * m.ZX - v.Z * m.XX, yy = xzy - zyx, zy = v.X * m.ZZ - v.Z * m.ZX;
    const Float xz = v.Y * m.XX - v.X * m.YX, yz = v.Y * m.YX - v.X * m.YY;
    return {v.Z * yx - v.Y * zx, v.X * zx - v.Z * xx, v.X * zy - v.Z * xy,
            v.Y * xx - v.X * yx, v.Y * xy - v.X * yy, v.Y * xz - v.X * yz};
}

template <class Float>
[[gnu::always_inline]] inline Matrix2x3Of<Float> Multiply(const Matrix2x3Of<Float>& a, const Symmetric3x3Of<Float>& b) {
    return {Transform(a.X, b), Transform(a.Y, b)};
}
template <class Float>
[[gnu::always_inline]] inline Matrix3x3Of<Float> Multiply(const Matrix3x3Of<Float>& a, const Symmetric3x3Of<Float>& b) {
    return {Transform(a.X, b), Transform(a.Y, b), Transform(a.Z, b)};
}
template <class Float>
[[gnu::always_inline]] inline Matrix3x3Of<Float> Multiply(const Symmetric3x3Of<Float>& a, const Matrix3x3Of<Float>& b) {
    return {a.XX * b.X + a.YX * b.Y + a.ZX * b.Z, a.YX * b.X + a.YY * b.Y + a.ZY * b.Z,
            a.ZX * b.X + a.ZY * b.Y + a.ZZ * b.Z};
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
// r' M r: with a rotation matrix r, the tensor of a turned body.
constexpr Symmetric3x3 RotationSandwich(const Matrix3x3& r, const Symmetric3x3& m) {
    const Matrix3x3 columns = Transpose(r);
    const Matrix3x3 turned = Multiply(columns, m);
    return {Dot(turned.X, columns.X), Dot(turned.Y, columns.X), Dot(turned.Y, columns.Y),
            Dot(turned.Z, columns.X), Dot(turned.Z, columns.Y), Dot(turned.Z, columns.Z)};
}

}  // namespace TorvekUtilities

namespace TorvekPhysics {
using TorvekUtilities::Symmetric3x3;
using TorvekUtilities::Symmetric3x3Of;
using TorvekUtilities::Symmetric3x3Wide;
}  // namespace TorvekPhysics
