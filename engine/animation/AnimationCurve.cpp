#include "engine/animation/AnimationCurve.h"

#include <algorithm>

namespace Pendra::Engine {

float AnimationCurve::Evaluate(float time) const {
    if (keys.empty()) return 0;
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    const Key &from = *(next - 1), &to = *next;
    const float length = to.time - from.time, t = (time - from.time) / length;
    const float t2 = t * t, t3 = t2 * t;
    // Hermite's cubic: it meets both values with both slopes.
    return (2 * t3 - 3 * t2 + 1) * from.value + (t3 - 2 * t2 + t) * length * from.outSlope +
           (3 * t2 - 2 * t3) * to.value + (t3 - t2) * length * to.inSlope;
}

AnimationCurve AnimationCurve::Linear(float startTime, float startValue, float endTime, float endValue) {
    const float slope = (endValue - startValue) / (endTime - startTime);
    return {{{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}}};
}

}  // namespace Pendra::Engine
