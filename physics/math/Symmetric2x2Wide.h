// Symmetric 2 x 2 matrices for several elements at once; see Symmetric3x3Wide.h.
#pragma once

#include "physics/math/Symmetric3x3Wide.h"

namespace TorvekUtilities {

template <class Float>
struct Symmetric2x2Of {
    // YX also serves as the entry above the diagonal.
    Float XX, YX, YY;

    // a times the transpose of b.
    [[gnu::always_inline]] static Symmetric2x2Of CompleteMatrixSandwich(const Matrix2x3Of<Float>& a,
                                                                        const Matrix2x3Of<Float>& b) {
        // The entry a.X times b.Y is dropped, so a and b must be such that it equals a.Y times
        // b.X.
        return {Dot(a.X, b.X), Dot(a.Y, b.X), Dot(a.Y, b.Y)};
    }
    // m times its own transpose, scaled.
    [[gnu::always_inline]] static Symmetric2x2Of SandwichScale(const Matrix2x3Of<Float>& m, Float scale) {
        // With rows (1, 0, 2) and (0, 3, 1) and scale 2 this gives XX 10, YX 4 and YY 20.
        return {scale * Dot(m.X, m.X), scale * Dot(m.Y, m.X), scale * Dot(m.Y, m.Y)};
    }
};
using Symmetric2x2Wide = Symmetric2x2Of<float4>;

template <class Float>
[[gnu::always_inline]] inline Symmetric2x2Of<Float> operator+(const Symmetric2x2Of<Float>& a,
                                                              const Symmetric2x2Of<Float>& b) {
    return {a.XX + b.XX, a.YX + b.YX, a.YY + b.YY};
}
template <class Float>
[[gnu::always_inline]] inline Symmetric2x2Of<Float> operator*(const Symmetric2x2Of<Float>& m, Float scale) {
    return {m.XX * scale, m.YX * scale, m.YY * scale};
}

// Here d is minus one over the determinant, which is why the diagonal entries are negated and YX
// is not. For XX 2, YX 1, YY 3, d is -0.2 and the inverse is 0.6, -0.2, 0.4. Nothing checks for a
// zero determinant; such a lane gets no finite inverse.
template <class Float>
[[gnu::always_inline]] inline Symmetric2x2Of<Float> Invert(const Symmetric2x2Of<Float>& m) {
    const Float d = 1.0f / (m.YX * m.YX - m.XX * m.YY);
    return {-(m.YY * d), d * m.YX, -(d * m.XX)};
}
template <class Float>
[[gnu::always_inline]] inline Vector2Of<Float> Transform(const Vector2Of<Float>& v, const Symmetric2x2Of<Float>& m) {
    return {v.X * m.XX + v.Y * m.YX, v.X * m.YX + v.Y * m.YY};
}
// Each row of the result mixes the two rows of a. Inverting a 5 x 5 matrix uses this for the
// inverse of D times B.
template <class Float>
[[gnu::always_inline]] inline Matrix2x3Of<Float> Multiply(const Symmetric2x2Of<Float>& m, const Matrix2x3Of<Float>& a) {
    return {m.XX * a.X + m.YX * a.Y, m.YX * a.X + m.YY * a.Y};
}

// m T m'
template <class Float>
[[gnu::always_inline]] inline Symmetric2x2Of<Float> MatrixSandwich(const Matrix2x3Of<Float>& m,
                                                                   const Symmetric3x3Of<Float>& t) {
    // With t symmetric the whole product is too, so computing the lower triangle is enough.
    return Symmetric2x2Of<Float>::CompleteMatrixSandwich(Multiply(m, t), m);
}

}  // namespace TorvekUtilities

namespace TorvekPhysics {
using TorvekUtilities::Symmetric2x2Of;
using TorvekUtilities::Symmetric2x2Wide;
}  // namespace TorvekPhysics
