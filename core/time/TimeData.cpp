/*
 * Converts between separate calendar numbers and Pendra::DateTime, and reads and writes those
 * numbers as JSON. MakeValid holds the ranges for both uses: JSON is corrected by it on the way in
 * and on the way out, while DateTime only checks against it and throws instead of correcting.
 */
#include "core/time/TimeData.h"

#include <algorithm>
#include <stdexcept>

#include "base/JsonRecords.h"
#include "engine/Clock.h"

namespace Pendra::Time {
namespace {

bool IsLeapYear(int year) {
    // Of the full centuries only every fourth counts: 2000 is a leap year, 1900 is not.
    return (year % 4 == 0 && year % 100 != 0) || year % 400 == 0;
}

// A day past the end of February becomes the 28th, also in a leap year; only the 29th itself is kept there.
int ValidDay(int year, int month, int day) {
    if (month == 2) {
        return day == 29 && IsLeapYear(year) ? 29 : std::clamp(day, 1, 28);
    }
    const bool isShort = month == 4 || month == 6 || month == 9 || month == 11;
    return std::clamp(day, 1, isShort ? 30 : 31);
}

}  // namespace

TimeData::TimeData(const Pendra::DateTime& time) {
    const CalendarTime parts = time.Calendar();
    *this = {parts.year, parts.month, parts.day, parts.hour, parts.minute, parts.second, parts.Millisecond()};
}

TimeData TimeData::UtcNow() {
    return TimeData(Engine::Clock::UtcNow());
}

Pendra::DateTime TimeData::DateTime() const {
    TimeData valid = *this;
    // Correcting a copy and comparing it finds a value out of range without changing this object.
    valid.MakeValid();
    if (valid != *this) {
        throw std::out_of_range("There is no such date and time");
    }
    // The check has to come first: 999 milliseconds give 9,990,000 ticks, but 500,000 would
    // overflow an int.
    const int fraction = milisecond * static_cast<int>(TimeSpan::TicksPerMillisecond);
    return Pendra::DateTime({year, month, day, hour, minute, second, fraction}, DateTimeKind::Utc);
}

void TimeData::MakeValid() {
    year = std::max(year, 1);
    month = std::clamp(month, 1, 12);
    // Needs the corrected year and month: for {2024, 13, 40} the month is first 12, and then the
    // day 31.
    day = ValidDay(year, month, day);
    hour = std::clamp(hour, 0, 23);
    minute = std::clamp(minute, 0, 59);
    second = std::clamp(second, 0, 59);
    milisecond = std::clamp(milisecond, 0, 999);
}

}  // namespace Pendra::Time

namespace Pendra {

void JsonForm<Time::TimeData>::Read(const JsonValue& json, Time::TimeData& time) {
    ReadFields(json, time);
    time.MakeValid();
}

void JsonForm<Time::TimeData>::Write(JsonWriter& json, const Time::TimeData& time) {
    Time::TimeData valid = time;
    valid.MakeValid();
    json.BeginObject();
    WriteFields(json, valid);
    json.EndObject();
}

}  // namespace Pendra
