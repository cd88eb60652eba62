// A date and time of day in UTC as plain numbers, for records and data assets.
#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Fields.h"
#include "base/JsonForm.h"

namespace Pendra::Time {

// All zeros, which is no date, until it is filled.
class TimeData {
public:
    TimeData() = default;
    // Values are taken as they are.
    TimeData(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, int milisecond = 0)
        : year(year), month(month), day(day), hour(hour), minute(minute), second(second), milisecond(milisecond) {}
    // The date and time that the value shows, whatever its time zone.
    explicit TimeData(const Pendra::DateTime& time);
    // On the first day of the year 1.
    static TimeData OfDay(int hour, int minute, int second, int milisecond) {
        return {1, 1, 1, hour, minute, second, milisecond};
    }
    static TimeData UtcNow();

    int Year() const { return year; }
    int Month() const { return month; }
    int Day() const { return day; }
    int Hour() const { return hour; }
    int Minute() const { return minute; }
    int Second() const { return second; }
    int Milisecond() const { return milisecond; }

    // These throw std::out_of_range when there is no such date and time.
    Pendra::DateTime DateTime() const;
    TimeSpan TimeDifference(const TimeData& other) const { return DateTime() - other.DateTime(); }

    // Takes the nearest values that the calendar has; files only ever hold such.
    void MakeValid();

    bool operator==(const TimeData&) const = default;

    static constexpr auto Fields() {
        return FieldsOf(Field{"year", &TimeData::year}, Field{"month", &TimeData::month}, Field{"day", &TimeData::day},
                        Field{"hour", &TimeData::hour}, Field{"minute", &TimeData::minute},
                        Field{"second", &TimeData::second}, Field{"milisecond", &TimeData::milisecond});
    }

private:
    std::int32_t year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, milisecond = 0;
};

}  // namespace Pendra::Time

namespace Pendra {

template <>
struct JsonForm<Time::TimeData> {
    static void Read(const JsonValue& json, Time::TimeData& time);
    static void Write(JsonWriter& json, const Time::TimeData& time);
};

}  // namespace Pendra
