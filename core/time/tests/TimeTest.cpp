/*
 * Checks the calendar corrections, the time differences, the clock facade and the trigger. The
 * tests that need a clock make a TestScene and set the date or play frames of a chosen length, so
 * their results don't depend on how long the test takes.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/JsonRecords.h"
#include "core/time/TimeData.h"
#include "core/time/TimeSystem.h"
#include "core/time/TimedTrigger.h"
#include "engine/TestScene.h"

namespace Pendra::Time {
namespace {

using testing::ElementsAre;

TEST(TimeData, TakesTheNearestDayOfTheCalendarIntoFiles) {
    struct {
        TimeData time, stored;
    } const cases[] = {
        {{2024, 4, 31}, {2024, 4, 30}},
        {{2024, 3, 0}, {2024, 3, 1}},
        {{2024, 13, 40}, {2024, 12, 31}},
        {{2024, 2, 29}, {2024, 2, 29}},
        {{2023, 2, 29}, {2023, 2, 28}},
        {{2024, 2, 30}, {2024, 2, 28}},
        {{1900, 2, 29}, {1900, 2, 28}},
        {{-5, 1, 1}, {1, 1, 1}},
        {{}, {1, 1, 1}},
        {{2024, 1, 1, 24, 60, -1, 1000}, {2024, 1, 1, 23, 59, 0, 999}},
    };
    // Each value goes through writing and reading, both of which correct it; the JSON is printed
    // if a case fails.
    for (const auto& [time, stored] : cases) {
        EXPECT_EQ(FromJson<TimeData>(ToJson(time)), stored) << ToJson(time);
    }
}

TEST(TimeData, TellsHowLongItIsUntilAnotherTime) {
    const TimeData earlier = TimeData::OfDay(9, 59, 59, 500), later = TimeData::OfDay(10, 0, 0, 0);
    // Half a second, at 10,000 ticks per millisecond.
    EXPECT_EQ(later.TimeDifference(earlier).ticks, 5'000'000);
    EXPECT_EQ(earlier.TimeDifference(later).ticks, -5'000'000);
    // Values that a narrower type could hide: 257 cut to a byte is 1, and 500,000 milliseconds in
    // ticks don't fit into 32 bits.
    for (const TimeData& none : {TimeData(), TimeData(2024, 257, 1), TimeData(2024, 1, 1, 0, 0, 0, 500'000)}) {
        EXPECT_THROW(none.DateTime(), std::out_of_range);
    }
}

TEST(TimeSystem, ReadsTheDevicesCalendar) {
    Engine::TestScene scene;
    // One day after the Unix epoch, hence 86,400,000 milliseconds.
    Engine::Clock::SetNow(DateTime({.year = 1970, .month = 1, .day = 2}, DateTimeKind::Utc));
    EXPECT_EQ(TimeSystem::NowAsEpoch(), 86'400'000);
    EXPECT_EQ(TimeData::UtcNow(), TimeData(1970, 1, 2));
    EXPECT_EQ((TimeSystem::GetDelayedTime(TimeSystem::Now(), 1500) - TimeSystem::Now()).TotalSeconds(), 1.5);

    TimeSystem::SetCaptureFramerate(25);
    EXPECT_FLOAT_EQ(TimeSystem::CaptureDeltaTime(), 0.04f);
    EXPECT_EQ(TimeSystem::CaptureFramerate(), 25);
    TimeSystem::SetCaptureFramerate(0);
    EXPECT_EQ(TimeSystem::CaptureFramerate(), 0);
}

TEST(TimedTrigger, TellsOnceThatTheLimitIsReachedAndOnceThatItIsReset) {
    Engine::TestScene scene;
    Utilities::TimedTrigger trigger;
    trigger.triggerTime = 2;
    std::vector<bool> heard;
    trigger.OnTrigger.Add([&](bool triggered) { heard.push_back(triggered); });
    // A quarter of a second is below the default maximum frame time of a third, so game time gets
    // all of it.
    const auto play = [&](int quarters) {
        for (int i = 0; i < quarters; ++i) {
            scene.PlayFrame(0.25f);
            trigger.Update();
        }
    };
    play(20);
    EXPECT_THAT(heard, ElementsAre()) << "It does not run yet";

    trigger.SetIsRunning(true);
    // 7 quarters are 1.75 seconds, just short of the limit of 2. The next 7 pass while the trigger
    // is stopped and add nothing; after that the count goes on from 1.75 and reaches 2 with the
    // first frame.
    play(7);
    trigger.SetIsRunning(false);
    play(7);
    EXPECT_THAT(heard, ElementsAre());
    trigger.SetIsRunning(true);
    play(7);
    EXPECT_THAT(heard, ElementsAre(true));

    trigger.ResetTrigger();
    // The second reset changes no state and so must not be heard.
    trigger.ResetTrigger();
    EXPECT_THAT(heard, ElementsAre(true, false));
}

}  // namespace
}  // namespace Pendra::Time
