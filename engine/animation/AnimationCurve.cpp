#include "engine/animation/AnimationCurve.h"

#include <algorithm>

#include "engine/Easing.h"

namespace Pendra::Engine {

float AnimationCurve::Evaluate(float time) const {
    if (keys.empty()) return 0;
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    const Key &from = *(next - 1), &to = *next;
    const float length = to.time - from.time;
    return Hermite(from.value, from.outSlope * length, to.value, to.inSlope * length, (time - from.time) / length);
}

AnimationCurve AnimationCurve::Linear(float startTime, float startValue, float endTime, float endValue) {
    const float slope = (endValue - startValue) / (endTime - startTime);
    return {{{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}}};
}

}  // namespace Pendra::Engine
