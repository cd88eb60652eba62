// Vectors of four components for several elements at once; see Vector3Wide.h.
#pragma once

#include "math/Lanes.h"

namespace TorvekUtilities {

template <class Float>
struct Vector4Of {
    Float X, Y, Z, W;
};
using Vector4Wide = Vector4Of<float4>;

template <class Float>
[[gnu::always_inline]] inline Vector4Of<Float> operator-(const Vector4Of<Float>& a, const Vector4Of<Float>& b) {
    return {a.X - b.X, a.Y - b.Y, a.Z - b.Z, a.W - b.W};
}
template <class Float>
[[gnu::always_inline]] inline Vector4Of<Float> operator*(const Vector4Of<Float>& v, Float s) {
    return {v.X * s, v.Y * s, v.Z * s, v.W * s};
}

}  // namespace TorvekUtilities

namespace TorvekPhysics {
using TorvekUtilities::Vector4Of;
using TorvekUtilities::Vector4Wide;
}  // namespace TorvekPhysics
