// The one place in which the game reads clocks. All of it is static and works without the component.
#pragma once

#include <cstdint>

#include "core/singletons/SingletonMonoBehaviour.h"
#include "engine/Clock.h"

namespace Pendra::Time {

class TimeSystem : public Utilities::SingletonMonoBehaviour<TimeSystem> {
    using Clock = Engine::Clock;

public:
    // In seconds; the scaled ones stand still while the time scale is 0.
    static float DeltaTime() { return Clock::DeltaTime(); }
    static float UnscaledDeltaTime() { return Clock::UnscaledDeltaTime(); }
    static float SmoothDeltaTime() { return Clock::SmoothDeltaTime(); }
    static double Time() { return Clock::Time(); }
    static double UnscaledTime() { return Clock::UnscaledTime(); }
    static double RealtimeSinceStartup() { return Clock::RealtimeSinceStartup(); }
    static double TimeSinceLevelLoad() { return Clock::TimeSinceLevelLoad(); }

    static float TimeScale() { return Clock::TimeScale(); }
    static void SetTimeScale(float scale) { Clock::SetTimeScale(scale); }
    static float MaximumDeltaTime() { return Clock::MaximumDeltaTime(); }
    static void SetMaximumDeltaTime(float seconds) { Clock::SetMaximumDeltaTime(seconds); }
    static float MaximumParticleDeltaTime() { return Clock::MaximumDeltaTime(); }  // particles move in whole frames

    static float FixedDeltaTime() { return Clock::FixedDeltaTime(); }
    static void SetFixedDeltaTime(float seconds) { Clock::SetFixedDeltaTime(seconds); }
    static double FixedTime() { return Clock::FixedTime(); }
    static float FixedUnscaledDeltaTime() { return Clock::FixedUnscaledDeltaTime(); }
    static double FixedUnscaledTime() { return Clock::FixedUnscaledTime(); }
    static bool InFixedTimeStep() { return Clock::InFixedTimeStep(); }

    static std::int64_t FrameCount() { return Clock::FrameCount(); }
    static std::int64_t RenderedFrameCount() { return Clock::FrameCount(); }  // each frame is drawn

    // How long every frame lasts while frames are captured; 0 when they are not.
    static float CaptureDeltaTime() { return Clock::CaptureDeltaTime(); }
    static void SetCaptureDeltaTime(float seconds) { Clock::SetCaptureDeltaTime(seconds); }
    static int CaptureFramerate();
    static void SetCaptureFramerate(int framesPerSecond);

    // The device's calendar and clock.
    static DateTime Now() { return Clock::Now(); }  // local
    static std::int64_t NowAsEpoch() { return Clock::UtcNow().ToUnixMilliseconds(); }
    static DateTime GetDelayedTime(DateTime dateTime, std::int64_t milisecondsOffset) {
        return dateTime + TimeSpan::Milliseconds(milisecondsOffset);
    }
};

}  // namespace Pendra::Time
