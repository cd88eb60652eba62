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

}  // namespace Pendra::Engine
