/*
 * Keeps all clocks in one record that BeginFrame moves once per frame. Game time is the real frame
 * time, capped and then scaled; it also fills a store from which BeginFixedStep takes equal steps
 * until too little is left. While a step runs, the general getters answer with the step's times,
 * so the same code works in both kinds of hooks. There is no lock here.
 */
#include "engine/Clock.h"

#include <algorithm>
#include <chrono>
#include <optional>
#include <stdexcept>

namespace Pendra::Engine {
namespace {

using SteadyClock = std::chrono::steady_clock;

struct Times {
    double time = 0, unscaledTime = 0, fixedTime = 0, fixedUnscaledTime = 0, levelLoaded = 0;
    float deltaTime = 0, unscaledDeltaTime = 0, smoothDeltaTime = 0;
    float timeScale = 1, maximumDeltaTime = 1.0f / 3, fixedDeltaTime = 1.0f / 60, captureDeltaTime = 0;
    double notYetStepped = 0;  // game time that the fixed steps are behind
    bool inFixedStep = false;
    std::int64_t frameCount = 0;
    std::optional<SteadyClock::time_point> deviceStart;
    std::optional<DateTime> dateAtStart;  // none: the device's
};

Times now;

float Checked(float seconds, const char* what) {
    // Written as a negation so that NaN is refused as well.
    if (!(seconds > 0)) {
        throw std::invalid_argument(what);
    }
    return seconds;
}

}  // namespace

double Clock::Time() {
    return now.inFixedStep ? now.fixedTime : now.time;
}
float Clock::DeltaTime() {
    return now.inFixedStep ? now.fixedDeltaTime : now.deltaTime;
}
double Clock::UnscaledTime() {
    return now.inFixedStep ? now.fixedUnscaledTime : now.unscaledTime;
}
float Clock::UnscaledDeltaTime() {
    return now.inFixedStep ? FixedUnscaledDeltaTime() : now.unscaledDeltaTime;
}
float Clock::SmoothDeltaTime() {
    return now.smoothDeltaTime;
}
double Clock::RealtimeSinceStartup() {
    // Without a device start the sum of the frames serves as real time, which lets tests decide
    // how it passes.
    return now.deviceStart ? std::chrono::duration<double>(SteadyClock::now() - *now.deviceStart).count()
                           : now.unscaledTime;
}
double Clock::TimeSinceLevelLoad() {
    return Time() - now.levelLoaded;
}

float Clock::TimeScale() {
    return now.timeScale;
}
void Clock::SetTimeScale(float scale) {
    if (!(scale >= 0)) {
        throw std::invalid_argument("The time scale must not be negative");
    }
    now.timeScale = scale;
}
float Clock::MaximumDeltaTime() {
    return now.maximumDeltaTime;
}
void Clock::SetMaximumDeltaTime(float seconds) {
    now.maximumDeltaTime = Checked(seconds, "The maximum frame time must be positive");
}

float Clock::CaptureDeltaTime() {
    return now.captureDeltaTime;
}
void Clock::SetCaptureDeltaTime(float seconds) {
    now.captureDeltaTime = std::max(seconds, 0.0f);
}

float Clock::FixedDeltaTime() {
    return now.fixedDeltaTime;
}
void Clock::SetFixedDeltaTime(float seconds) {
    now.fixedDeltaTime = Checked(seconds, "The fixed step must be positive");
}
double Clock::FixedTime() {
    return now.fixedTime;
}
float Clock::FixedUnscaledDeltaTime() {
    // A step of 1/60 at half speed takes 1/30 of a second of real time. At scale 0 the plain step
    // is returned, which avoids a division by zero.
    return now.timeScale > 0 ? now.fixedDeltaTime / now.timeScale : now.fixedDeltaTime;
}
double Clock::FixedUnscaledTime() {
    return now.fixedUnscaledTime;
}
bool Clock::InFixedTimeStep() {
    return now.inFixedStep;
}

std::int64_t Clock::FrameCount() {
    return now.frameCount;
}

DateTime Clock::Now() {
    return UtcNow().ToLocal();
}
DateTime Clock::UtcNow() {
    return now.dateAtStart ? *now.dateAtStart + TimeSpan::Seconds(RealtimeSinceStartup()) : DateTime::FromSystemClock();
}
void Clock::SetNow(DateTime date) {
    // Takes off the real time that has already passed, because UtcNow adds it again: set after 100
    // seconds, the stored start lies 100 seconds before the date.
    now.dateAtStart = date.ToUtc() - TimeSpan::Seconds(RealtimeSinceStartup());
}

void Clock::Reset() {
    // Also forgets a date that was set and the device start, so real time is the sum of the frames
    // again.
    now = {};
}

void Clock::UseDeviceTime() {
    now.deviceStart = SteadyClock::now();
}

void Clock::BeginFrame(float seconds) {
    ++now.frameCount;
    now.inFixedStep = false;
    now.unscaledDeltaTime = now.captureDeltaTime > 0 ? now.captureDeltaTime : std::max(seconds, 0.0f);
    now.unscaledTime += now.unscaledDeltaTime;
    // The cap comes before the scale: a frame of 0.5 seconds counts as 1/3 at scale 1 and as 2/3
    // at scale 2. Unscaled time keeps the full 0.5.
    now.deltaTime = std::min(now.unscaledDeltaTime, now.maximumDeltaTime) * now.timeScale;
    now.time += now.deltaTime;
    now.notYetStepped += now.deltaTime;
    // The first frame has nothing to blend with. Later ones move a fifth of the way: from 0.010
    // towards 0.020 gives 0.012.
    now.smoothDeltaTime =
        now.frameCount == 1 ? now.deltaTime : now.smoothDeltaTime + 0.2f * (now.deltaTime - now.smoothDeltaTime);
}

// With steps of 1/60, a frame of 0.04 seconds brings two steps and leaves about 0.0067 for later
// frames.
bool Clock::BeginFixedStep() {
    // Frames as long as a step bring one step each, whatever the sums were rounded to.
    now.inFixedStep = now.notYetStepped > now.fixedDeltaTime * 0.9999;
    if (now.inFixedStep) {
        now.notYetStepped -= now.fixedDeltaTime;
        // Derived from the frame's time rather than summed, so each step lies where it falls
        // within the frame: in a first frame of 0.04 seconds, at about 0.0167 and 0.0333.
        now.fixedTime = now.time - now.notYetStepped;
        now.fixedUnscaledTime += FixedUnscaledDeltaTime();
    }
    return now.inFixedStep;
}

void Clock::LevelLoaded() {
    now.levelLoaded = now.time;
}

}  // namespace Pendra::Engine
