// Matrices for several elements at once, stored by rows; a vector is a row that multiplies from the left.
#pragma once

#include "physics/math/Matrix3x3.h"
#include "physics/math/QuaternionWide.h"
#include "physics/math/Vector2Wide.h"

namespace TorvekUtilities {

// Does matrix arithmetic lane by lane, so that lane i of a result depends only on lane i of the
// operands. Transform combines the rows weighted by the vector's components, and
// TransformByTransposed takes a dot product with each row, which spares building a transpose.
// ReadSlot leads back from the lanes to a matrix of one element.
template <class Float>
struct Matrix3x3Of {
    Vector3Of<Float> X, Y, Z;

    [[gnu::always_inline]] static Matrix3x3Of CreateIdentity() {
        const Float zero = Splat<Float>(0.0f), one = Splat<Float>(1.0f);
        return {{one, zero, zero}, {zero, one, zero}, {zero, zero, one}};
    }
    // Its rows are the turned unit axes.
    [[gnu::always_inline]] static Matrix3x3Of CreateFromQuaternion(const QuaternionOf<Float>& rotation) {
        // Nothing is normalized here. Only a unit quaternion gives perpendicular unit rows, and
        // only with those does TransformByTransposed undo Transform.
        const RotatedAxes<Float> axes = TransformUnitAxes(rotation);
        return {axes.X, axes.Y, axes.Z};
    }
    // Transform(a, skew) is Cross(a, v).
    [[gnu::always_inline]] static Matrix3x3Of CreateCrossProduct(const Vector3Of<Float>& v) {
        const Float zero = Splat<Float>(0.0f);
        // With a = (1, 0, 0) and v = (0, 1, 0), Transform picks the first row, (0, -v.Z, v.Y) =
        // (0, 0, 1), which is x cross y. Swapping the signs would give Cross(v, a).
        return {{zero, -v.Z, v.Y}, {v.Z, zero, -v.X}, {-v.Y, v.X, zero}};
    }
};
using Matrix3x3Wide = Matrix3x3Of<float4>;

// Two rows of three.
template <class Float>
struct Matrix2x3Of {
    Vector3Of<Float> X, Y;
};
using Matrix2x3Wide = Matrix2x3Of<float4>;

template <class Float>
[[gnu::always_inline]] inline Matrix3x3Of<Float> operator-(const Matrix3x3Of<Float>& m) {
    return {-m.X, -m.Y, -m.Z};
}
// The scale is a vector of lanes too, so each element has its own factor.
template <class Float>
[[gnu::always_inline]] inline Matrix3x3Of<Float> operator*(const Matrix3x3Of<Float>& m, Float scale) {
    return {m.X * scale, m.Y * scale, m.Z * scale};
}
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> Transform(const Vector3Of<Float>& v, const Matrix3x3Of<Float>& m) {
    return v.X * m.X + v.Y * m.Y + v.Z * m.Z;
}
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> TransformByTransposed(const Vector3Of<Float>& v,
                                                                     const Matrix3x3Of<Float>& m) {
    return {Dot(v, m.X), Dot(v, m.Y), Dot(v, m.Z)};
}
// a times the transpose of b.
template <class Float>
[[gnu::always_inline]] inline Matrix3x3Of<Float> MultiplyByTranspose(const Matrix3x3Of<Float>& a,
                                                                     const Matrix3x3Of<Float>& b) {
    // Row i, column j is the dot product of row i of a and row j of b. A vector sent through the
    // result goes through a first, then through the transpose of b.
    return {TransformByTransposed(a.X, b), TransformByTransposed(a.Y, b), TransformByTransposed(a.Z, b)};
}
[[gnu::always_inline]] inline Matrix3x3 ReadSlot(const Matrix3x3Wide& wide, int slotIndex) {
    return {ReadSlot(wide.X, slotIndex), ReadSlot(wide.Y, slotIndex), ReadSlot(wide.Z, slotIndex)};
}
[[gnu::always_inline]] inline Matrix3x3 ReadFirst(const Matrix3x3Wide& source) {
    return ReadSlot(source, 0);
}

template <class Float>
[[gnu::always_inline]] inline Matrix2x3Of<Float> operator-(const Matrix2x3Of<Float>& m) {
    return {-m.X, -m.Y};
}
template <class Float>
[[gnu::always_inline]] inline Matrix2x3Of<Float> operator*(const Matrix2x3Of<Float>& m, Float scale) {
    return {m.X * scale, m.Y * scale};
}
// Takes two components to three: v = (2, 3) gives twice the first row plus three times the second.
template <class Float>
[[gnu::always_inline]] inline Vector3Of<Float> Transform(const Vector2Of<Float>& v, const Matrix2x3Of<Float>& m) {
    return v.X * m.X + v.Y * m.Y;
}
// Takes three components to two, by measuring v along each row. If the rows are perpendicular unit
// vectors, Transform on the result restores the part of v in their plane, and what is normal to it
// is lost.
template <class Float>
[[gnu::always_inline]] inline Vector2Of<Float> TransformByTransposed(const Vector3Of<Float>& v,
                                                                     const Matrix2x3Of<Float>& m) {
    return {Dot(v, m.X), Dot(v, m.Y)};
}

}  // namespace TorvekUtilities

namespace TorvekPhysics {
using TorvekUtilities::Matrix2x3Of;
using TorvekUtilities::Matrix2x3Wide;
using TorvekUtilities::Matrix3x3Of;
using TorvekUtilities::Matrix3x3Wide;
}  // namespace TorvekPhysics
