// Symmetric 6 x 6 matrices in blocks, for several elements at once. B lies right of A, unlike in the 5 x 5 type:
//
//     A   B
//     B'  D
#pragma once

#include "physics/math/Symmetric3x3Wide.h"

namespace TorvekUtilities {

template <class Float>
struct Symmetric6x6Of {
    Symmetric3x3Of<Float> A;
    Matrix3x3Of<Float> B;
    Symmetric3x3Of<Float> D;
};
using Symmetric6x6Wide = Symmetric6x6Of<float4>;

template <class Float>
[[gnu::always_inline]] inline Symmetric6x6Of<Float> operator*(const Symmetric6x6Of<Float>& m, Float scale) {
    return {m.A * scale, m.B * scale, m.D * scale};
}

// By the Schur complement of D, which must itself have an inverse.
template <class Float>
[[gnu::always_inline]] inline Symmetric6x6Of<Float> Invert(const Symmetric6x6Of<Float>& m) {
    using Symmetric = Symmetric3x3Of<Float>;
    const Symmetric inverseD = Invert(m.D);
    const Matrix3x3Of<Float> q = Multiply(m.B, inverseD);
    const Symmetric inverseA = Invert(m.A - Symmetric::CompleteMatrixSandwichByTranspose(q, m.B));
    const Matrix3x3Of<Float> inverseAq = Multiply(inverseA, q);
    return {inverseA, -inverseAq, inverseD + Symmetric::CompleteMatrixSandwichTranspose(q, inverseAq)};
}

// A row vector of six, in two halves.
template <class Float>
struct Vector6Of {
    Vector3Of<Float> First, Last;
};
template <class Float>
[[gnu::always_inline]] inline Vector6Of<Float> Transform(const Vector3Of<Float>& first, const Vector3Of<Float>& last,
                                                         const Symmetric6x6Of<Float>& m) {
    return {Transform(first, m.A) + TransformByTransposed(last, m.B), Transform(first, m.B) + Transform(last, m.D)};
}

}  // namespace TorvekUtilities

namespace TorvekPhysics {
using TorvekUtilities::Symmetric6x6Of;
using TorvekUtilities::Symmetric6x6Wide;
}  // namespace TorvekPhysics
