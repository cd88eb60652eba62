// Clamping and angles, on single numbers and by lane.
#pragma once

#include <cmath>

#include "math/Lanes.h"

namespace TorvekUtilities::MathHelper {

// What is not a number stays so.
constexpr float Clamp(float value, float min, float max) {
    return value < min ? min : value > max ? max : value;
}
// The second operand wins ties and comparisons with what is not a number.
constexpr float Max(float a, float b) {
    return a > b ? a : b;
}
constexpr float Min(float a, float b) {
    return a < b ? a : b;
}
constexpr int Max(int a, int b) {
    return a > b ? a : b;
}

// Within 0.0663 of the arc cosine and exact at -1, 0 and 1; arguments beyond those count as -1 or 1, and what is not
// a number as 1. It follows acos x = 2 asin sqrt((1 - x) / 2), with a straight line in place of the arc sine.
template <FloatLanes Float>
[[gnu::always_inline]] inline Float ApproximateAcos(Float x) {
    const Float magnitude = Abs(x);
    const Float squared = ::Max(2.0f - (magnitude + magnitude), Splat<Float>(0.0f));
    const Float angle = Sqrt(squared) * 1.11072075f;
    return x < 0.0f ? 3.14159274f - angle : angle;
}

// b - a, wrapped into -pi (included) to pi.
template <FloatLanes Float>
[[gnu::always_inline]] inline Float GetSignedAngleDifference(Float a, Float b) {
    const Float turns = (b - a) * 0.15915494f + 0.5f;
    return ((turns - Floor(turns)) - 0.5f) * 6.2831855f;
}

}  // namespace TorvekUtilities::MathHelper

namespace TorvekPhysics {
namespace MathHelper = TorvekUtilities::MathHelper;
}  // namespace TorvekPhysics
