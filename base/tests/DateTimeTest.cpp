/*
 * Pins down how DateTime reads, prints, checks and converts times. The tests share one fixture
 * that sets the process's time zone before each of them, because offsets in the text and the step
 * between local time and UTC depend on it. Most cases go through FromText and ToText, so that a
 * mistake in either shows as a different string.
 */
#include "base/DateTime.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>
#include <stdexcept>
#include <vector>

namespace Pendra {
namespace {

// The zone is one hour ahead of UTC in winter and two in summer, from the last Sunday of March to
// the last Sunday of October. The rule is spelled out, so no zone database is needed.
struct DateTimeTest : testing::Test {
    DateTimeTest() { SetZone("CET-1CEST,M3.5.0,M10.5.0/3"); }
    // The variable belongs to the whole process: later tests see UTC, not the value from before
    // the fixture.
    ~DateTimeTest() override { SetZone("UTC0"); }

    static void SetZone(const char* zone) {
        setenv("TZ", zone, 1);
        tzset();
    }
};

// The texts with an offset come back unchanged only because +01:00 in January and +02:00 in July
// are what the fixture's zone has on those days.
TEST_F(DateTimeTest, PrintsWhatItReads) {
    for (const char* text : {"2024-02-29T12:30:00.25Z", "0001-01-01T00:00:00", "9999-12-31T23:59:59.9999999Z",
                             "1969-12-31T23:59:59.0000001", "2024-01-31T08:00:00+01:00", "2024-07-31T08:00:00+02:00"}) {
        const auto read = DateTime::FromText(text);
        ASSERT_TRUE(read) << text;
        EXPECT_EQ(read->ToText(), text);
    }
    // The last part counts ten-millionths of a second: .25 becomes 2'500'000.
    EXPECT_EQ(DateTime::FromText("2024-02-29T12:30:00.25Z")->Calendar(),
              (CalendarTime{2024, 2, 29, 12, 30, 0, 2'500'000}));
}

// Digits past the seventh are cut, not rounded: .12345678901 gives .1234567. A foreign offset is
// turned into local time: 01:00 at -05:30 is 06:30 UTC, which is 08:30 in summer here.
TEST_F(DateTimeTest, ReadsOtherWaysToWriteATime) {
    for (const auto& [text, same] : std::vector<std::pair<const char*, const char*>>{
             {"2024-02-29", "2024-02-29T00:00:00"},
             {"2024-02-29T10:15Z", "2024-02-29T10:15:00Z"},
             {"2024-02-29T10:15:00.12345678901Z", "2024-02-29T10:15:00.1234567Z"},
             {"2024-07-31T01:00:00-0530", "2024-07-31T08:30:00+02:00"},
         }) {
        const auto read = DateTime::FromText(text);
        ASSERT_TRUE(read) << text;
        EXPECT_EQ(read->ToText(), same);
    }
}

TEST_F(DateTimeTest, RefusesWhatTheCalendarDoesNotHave) {
    for (const char* text : {"", "2023-02-29", "2024-13-01", "0000-01-01", "2024-1-1", "2024-01-01T24:00:00",
                             "2024-01-01T10:00:60", "2024-01-01T10:00:00.", "2024-01-01T10", "2024-01-01T10:00:00-Z",
                             "2024-01-01T10:00:00+24:00", "2024-01-01T10:00:00Z ", "+024-01-01"}) {
        EXPECT_FALSE(DateTime::FromText(text)) << text;
    }
    // 257 would pass as 1 if it were cut to a byte before the check.
    for (const CalendarTime& time : {CalendarTime{.year = 2023, .month = 4, .day = 31}, CalendarTime{.month = 257},
                                     CalendarTime{.day = 257}, CalendarTime{.year = 10000}}) {
        EXPECT_THROW(DateTime{time}, std::out_of_range);
    }
}

TEST_F(DateTimeTest, ConvertsBetweenLocalTimeAndUtc) {
    const DateTime summer({.year = 2024, .month = 7, .day = 1, .hour = 12}, DateTimeKind::Utc);
    EXPECT_EQ(summer.ToLocal().Calendar().hour, 14);
    EXPECT_EQ(summer.ToLocal().ToUtc(), summer);
    EXPECT_EQ(summer.ToLocal().ToUnixMilliseconds(), summer.ToUnixMilliseconds());
}

// Counts before 1970 are negative and must round down to the earlier second: -1 is 999
// milliseconds into the last second of 1969.
TEST_F(DateTimeTest, CountsFromTheUnixEpoch) {
    EXPECT_EQ(DateTime({.year = 1970, .month = 1, .day = 2}, DateTimeKind::Utc).ToUnixMilliseconds(), 86'400'000);
    EXPECT_EQ(DateTime::FromUnixMilliseconds(-1).ToText(), "1969-12-31T23:59:59.999Z");
}

}  // namespace
}  // namespace Pendra
