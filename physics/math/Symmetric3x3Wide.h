// Symmetric 3 x 3 matrices, such as inverse inertia tensors. An entry is named by row and column, and only the lower
// triangle is stored. What makes a symmetric matrix out of others is a static function of its type; its caller knows
// that the product is symmetric, so the upper triangle is never computed.
#pragma once

#include "physics/math/Matrix3x3Wide.h"
#include "physics/math/Symmetric3x3.h"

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

template <class Float>
[[gnu::always_inline]] inline Symmetric3x3Of<Float> operator+(const Symmetric3x3Of<Float>& a,
                                                              const Symmetric3x3Of<Float>& b) {
    return {a.XX + b.XX, a.YX + b.YX, a.YY + b.YY, a.ZX + b.ZX, a.ZY + b.ZY, a.ZZ + b.ZZ};
}
template <class Float>
[[gnu::always_inline]] inline Symmetric3x3Of<Float> operator-(const Symmetric3x3Of<Float>& a,
                                                              const Symmetric3x3Of<Float>& b) {
    return {a.XX - b.XX, a.YX - b.YX, a.YY - b.YY, a.ZX - b.ZX, a.ZY - b.ZY, a.ZZ - b.ZZ};
}
template <class Float>
[[gnu::always_inline]] inline Symmetric3x3Of<Float> operator*(const Symmetric3x3Of<Float>& m, Float scale) {
    return {m.XX * scale, m.YX * scale, m.YY * scale, m.ZX * scale, m.ZY * scale, m.ZZ * scale};
}

template <class Float>
[[gnu::always_inline]] inline Symmetric3x3Of<Float> Invert(const Symmetric3x3Of<Float>& m) {
    return InvertByCofactors(m);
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

}  // namespace TorvekUtilities

namespace TorvekPhysics {
using TorvekUtilities::Symmetric3x3Of;
using TorvekUtilities::Symmetric3x3Wide;
}  // namespace TorvekPhysics
