/*
 * Turns a capture rate into seconds per frame and back, rounding so that 25 survives the way
 * through 0.04 seconds.
 */
#include "core/time/TimeSystem.h"

#include <cmath>

namespace Pendra::Time {

int TimeSystem::CaptureFramerate() {
    const float seconds = CaptureDeltaTime();
    return seconds > 0 ? static_cast<int>(std::lround(1 / seconds)) : 0;
}

void TimeSystem::SetCaptureFramerate(int framesPerSecond) {
    SetCaptureDeltaTime(framesPerSecond > 0 ? 1.0f / static_cast<float>(framesPerSecond) : 0);
}

}  // namespace Pendra::Time
