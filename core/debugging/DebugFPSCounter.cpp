/*
 * Averages the frame rate over a sliding window of frame times, whose running sum spares adding
 * them all up each frame.
 */
#include "core/debugging/DebugFPSCounter.h"

#include <cstdio>

#include "core/time/TimeSystem.h"

namespace Pendra::Debugging {

using Time::TimeSystem;

float DebugFPSCounter::FrameRate() const {
    // Multiplying by the time scale undoes its effect on the frame times: 30 frames summing to
    // 0.25 at half speed give 60. A sum of zero gives 0.
    return framesSum > 0 ? static_cast<float>(frameCacheSize) / framesSum * TimeSystem::TimeScale() : 0;
}

void DebugFPSCounter::Update() {
    const auto size = static_cast<std::size_t>(frameCacheSize);
    while (cachedFrameTimes.size() >= size) {
        framesSum -= cachedFrameTimes.front();
        cachedFrameTimes.pop_front();
    }
    while (cachedFrameTimes.size() < size) {  // more than once only in the first frame
        framesSum += TimeSystem::DeltaTime();
        cachedFrameTimes.push_back(TimeSystem::DeltaTime());
    }
    char text[32];
    std::snprintf(text, sizeof text, "%.1f", static_cast<double>(FrameRate()));
    fpsText->SetText(text);
}

}  // namespace Pendra::Debugging
