// Symmetric 5 x 5 matrices in blocks, for several elements at once. B lies below A:
//
//     A  B'
//     B  D
#pragma once

#include "physics/math/Symmetric2x2Wide.h"

namespace TorvekUtilities {

template <class Float>
struct Symmetric5x5Of {
    Symmetric3x3Of<Float> A;
    Matrix2x3Of<Float> B;
    Symmetric2x2Of<Float> D;
};
using Symmetric5x5Wide = Symmetric5x5Of<float4>;

template <class Float>
[[gnu::always_inline]] inline Symmetric5x5Of<Float> operator*(const Symmetric5x5Of<Float>& m, Float scale) {
    return {m.A * scale, m.B * scale, m.D * scale};
}

// By the Schur complement of D, which must itself have an inverse.
template <class Float>
[[gnu::always_inline]] inline Symmetric5x5Of<Float> Invert(const Symmetric5x5Of<Float>& m) {
    const Symmetric2x2Of<Float> inverseD = Invert(m.D);
    const Matrix2x3Of<Float> p = Multiply(inverseD, m.B);
    const Symmetric3x3Of<Float> inverseA = Invert(m.A - Symmetric3x3Of<Float>::CompleteMatrixSandwich(m.B, p));
    const Matrix2x3Of<Float> pInverseA = Multiply(p, inverseA);
    return {inverseA, -pInverseA, inverseD + Symmetric2x2Of<Float>::CompleteMatrixSandwich(pInverseA, p)};
}

// A row vector of five, in two parts.
template <class Float>
struct Vector5Of {
    Vector3Of<Float> First;
    Vector2Of<Float> Last;
};
template <class Float>
[[gnu::always_inline]] inline Vector5Of<Float> Transform(const Vector3Of<Float>& first, const Vector2Of<Float>& last,
                                                         const Symmetric5x5Of<Float>& m) {
    return {Transform(first, m.A) + Transform(last, m.B), TransformByTransposed(first, m.B) + Transform(last, m.D)};
}

}  // namespace TorvekUtilities

namespace TorvekPhysics {
using TorvekUtilities::Symmetric5x5Of;
using TorvekUtilities::Symmetric5x5Wide;
}  // namespace TorvekPhysics
