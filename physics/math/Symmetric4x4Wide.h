// Symmetric 4 x 4 matrices for several elements at once; see Symmetric3x3Wide.h.
#pragma once

#include "physics/math/Symmetric3x3Wide.h"
#include "physics/math/Vector4Wide.h"

namespace TorvekUtilities {

template <class Float>
struct Symmetric4x4Of {
    // The W row comes last. WW belongs to neither of the blocks set below and starts without a
    // value, so whoever fills the matrix by blocks must set it as well.
    Float XX, YX, YY, ZX, ZY, ZZ, WX, WY, WZ, WW;

    [[gnu::always_inline]] void SetUpperLeft3x3Block(const Symmetric3x3Of<Float>& block) {
        XX = block.XX, YX = block.YX, YY = block.YY, ZX = block.ZX, ZY = block.ZY, ZZ = block.ZZ;
    }
    // The last column above the diagonal, which is also the last row before it.
    [[gnu::always_inline]] void SetUpperRight3x1Block(const Vector3Of<Float>& block) {
        WX = block.X, WY = block.Y, WZ = block.Z;
    }
};
using Symmetric4x4Wide = Symmetric4x4Of<float4>;

template <class Float>
[[gnu::always_inline]] inline Symmetric4x4Of<Float> operator*(const Symmetric4x4Of<Float>& m, Float scale) {
    return {m.XX * scale, m.YX * scale, m.YY * scale, m.ZX * scale, m.ZY * scale,
            m.ZZ * scale, m.WX * scale, m.WY * scale, m.WZ * scale, m.WW * scale};
}

// From eleven minors of 2 x 2, each used several times; one division.
template <class Float>
[[gnu::always_inline]] inline Symmetric4x4Of<Float> Invert(const Symmetric4x4Of<Float>& m) {
    // The names bind by position, so they must follow the order in which the fields are declared.
    const auto& [XX, YX, YY, ZX, ZY, ZZ, WX, WY, WZ, WW] = m;
    // The minors t, u, v, o and e come from the last two rows, p, q, c, a and b from the first
    // two. By symmetry w occurs in both sets, which makes eleven instead of twelve.
    const Float t = ZY * WZ - WY * ZZ;
    const Float u = ZZ * WW - WZ * WZ;
    const Float v = ZY * WW - WY * WZ;
    const Float w = ZX * WY - ZY * WX;
    const Float p = YX * ZY - YY * ZX;
    const Float o = ZX * WW - WX * WZ;
    const Float q = XX * WY - YX * WX;
    const Float c = XX * YY - YX * YX;
    const Float a = XX * ZY - YX * ZX;
    const Float b = YX * WY - YY * WX;
    const Float e = ZX * WZ - WX * ZZ;
    // The determinant, expanded by pairs of rows: each minor of the first two times its complement
    // in the last two, with w paired with itself. For the diagonal 2, 3, 4, 5, c is 6 and u is 20,
    // so r is 1/120 and the first entry becomes 3 * 20 / 120 = 0.5. A singular lane is not caught.
    const Float r = 1.0f / (w * w + ((p * o + (q * t + (c * u - a * v))) - b * e));
    return {(WY * t + (YY * u - ZY * v)) * r, r * (o * ZY - u * YX - e * WY), r * (u * XX - o * ZX + e * WX),
            r * (v * YX - o * YY + w * WY),   r * (o * YX - v * XX - w * WX), r * (b * WX - q * WY + c * WW),
            r * (e * YY - t * YX - w * ZY),   r * (t * XX - e * YX + w * ZX), r * (a * WY - p * WX - c * WZ),
            r * (p * ZX - a * ZY + c * ZZ)};
}

// Treats v as a row; by symmetry a column would give the same numbers.
template <class Float>
[[gnu::always_inline]] inline Vector4Of<Float> Transform(const Vector4Of<Float>& v, const Symmetric4x4Of<Float>& m) {
    return {v.X * m.XX + v.Y * m.YX + v.Z * m.ZX + v.W * m.WX, v.X * m.YX + v.Y * m.YY + v.Z * m.ZY + v.W * m.WY,
            v.X * m.ZX + v.Y * m.ZY + v.Z * m.ZZ + v.W * m.WZ, v.X * m.WX + v.Y * m.WY + v.Z * m.WZ + v.W * m.WW};
}

}  // namespace TorvekUtilities

namespace TorvekPhysics {
using TorvekUtilities::Symmetric4x4Of;
using TorvekUtilities::Symmetric4x4Wide;
}  // namespace TorvekPhysics
