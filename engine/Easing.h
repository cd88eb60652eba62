// How values pass smoothly from one to another.
#pragma once

#include <algorithm>

namespace Pendra::Engine {

// From 0 at `from` to 1 at `to`, level at both ends and beyond.
constexpr float SmoothStep(float from, float to, float value) {
    const float share = std::clamp((value - from) / (to - from), 0.0f, 1.0f);
    return share * share * (3 - 2 * share);
}

// The same for a share of the way or of the time that goes from 0 to 1.
constexpr float EaseInAndOut(float share) {
    return SmoothStep(0, 1, share);
}

// Hermite's cubic: leaves one value with a slope and comes to the other with another one. Slopes count over the whole
// way, on which the share goes from 0 to 1.
template <class Value>
constexpr Value Hermite(Value from, Value fromSlope, Value to, Value toSlope, float share) {
    const Value way = to - from;
    const Value bend = way * 3 - fromSlope * 2 - toSlope, twist = fromSlope + toSlope - way * 2;
    return from + (fromSlope + (bend + twist * share) * share) * share;
}

}  // namespace Pendra::Engine
