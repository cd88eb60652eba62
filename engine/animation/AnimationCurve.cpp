/*
 * Evaluates curves piece by piece between neighbouring keys, and works out slopes for keys that
 * come without them. Smooth sets the slopes once, and Evaluate then only reads them.
 */
#include "engine/animation/AnimationCurve.h"

#include <algorithm>
#include <utility>

#include "engine/Easing.h"

namespace Pendra::Engine {

namespace {

// Flat where the curve turns round; elsewhere between the slopes on both sides, nearer to the gentler one.
float SlopeThrough(const AnimationCurve::Key& before, const AnimationCurve::Key& key,
                   const AnimationCurve::Key& after) {
    // Both steps must be above 0, so no two neighbouring keys may share a time.
    const float stepBefore = key.time - before.time, stepAfter = after.time - key.time;
    const float slopeBefore = (key.value - before.value) / stepBefore;
    const float slopeAfter = (after.value - key.value) / stepAfter;
    if (!(slopeBefore * slopeAfter > 0)) return 0;
    const float weightBefore = 2 * stepAfter + stepBefore, weightAfter = stepAfter + 2 * stepBefore;
    // A weighted harmonic mean. With equal steps and slopes of 1 and 3 it gives 6 / (3 + 1) = 1.5,
    // where the plain mean would be 2.
    return (weightBefore + weightAfter) / (weightBefore / slopeBefore + weightAfter / slopeAfter);
}

}  // namespace

float AnimationCurve::Evaluate(float time) const {
    if (keys.empty()) return 0;
    // The first key after the time, so that a time right on a key starts the piece behind it and
    // the length is never 0.
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    const Key &from = *(next - 1), &to = *next;
    const float length = to.time - from.time;
    // Slopes are per time, but the piece runs from 0 to 1, hence the factor.
    return Hermite(from.value, from.outSlope * length, to.value, to.inSlope * length, (time - from.time) / length);
}

AnimationCurve AnimationCurve::Linear(float startTime, float startValue, float endTime, float endValue) {
    const float slope = (endValue - startValue) / (endTime - startTime);
    return {{{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}}};
}

AnimationCurve AnimationCurve::Smooth(std::vector<Key> keys, std::optional<float> period) {
    if (period) {
        // The rounds before and after give the outermost keys their slopes.
        std::vector<Key> rounds;
        // Keys at 0 and 0.6 with a period of 1.2 become -1.2, -0.6, 0, 0.6, 1.2 and 1.8. All stay
        // in the curve, so that after 0.6 it runs on to the copy at 1.2. The keys must lie within
        // one period, or the order breaks.
        for (const float shift : {-*period, 0.0f, *period}) {
            for (const Key& key : keys) rounds.push_back({key.time + shift, key.value});
        }
        keys = std::move(rounds);
    }
    for (std::size_t i = 1; i + 1 < keys.size(); ++i) {
        keys[i].inSlope = keys[i].outSlope = SlopeThrough(keys[i - 1], keys[i], keys[i + 1]);
    }
    return {std::move(keys)};
}

}  // namespace Pendra::Engine
