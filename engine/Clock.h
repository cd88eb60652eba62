// The game's clocks. All of them can be handed in, so that a test plays a minute in a blink.
#pragma once

#include <cstdint>

#include "base/DateTime.h"

namespace Pendra::Engine {

// Times are in seconds since the start. Inside a fixed step, Time and DeltaTime are those of the step.
class Clock {
public:
    static double Time();
    static float DeltaTime();
    static double UnscaledTime();
    static float UnscaledDeltaTime();
    static float SmoothDeltaTime();  // DeltaTime without its jumps from frame to frame
    // Goes on while no frames are played, on a device; otherwise it is the unscaled time.
    static double RealtimeSinceStartup();
    static double TimeSinceLevelLoad();

    // How fast game time passes; 0 stands still.
    static float TimeScale();
    static void SetTimeScale(float scale);
    // A frame that took longer counts as this long for game time.
    static float MaximumDeltaTime();
    static void SetMaximumDeltaTime(float seconds);

    // Not 0: every frame lasts so long, however long it took, as for a film. 0 is the usual state.
    static float CaptureDeltaTime();
    static void SetCaptureDeltaTime(float seconds);

    static float FixedDeltaTime();
    static void SetFixedDeltaTime(float seconds);
    static double FixedTime();
    static float FixedUnscaledDeltaTime();
    static double FixedUnscaledTime();
    static bool InFixedTimeStep();

    static std::int64_t FrameCount();

    // The date and time of day: the device's, or from the moment set on with the real time.
    static DateTime Now();  // local
    static DateTime UtcNow();
    static void SetNow(DateTime now);

private:
    friend class Application;
    friend class SceneManager;

    static void Reset();
    static void UseDeviceTime();
    static void BeginFrame(float seconds);
    static bool BeginFixedStep();  // false when game time has caught up; then the frame's own times hold again
    static void LevelLoaded();
};

}  // namespace Pendra::Engine
