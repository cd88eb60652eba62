// Dates and times of the calendar, exact to 100 nanoseconds, and the spans between them.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Pendra {

// A length of time, negative when it leads back. One tick is 100 nanoseconds.
struct TimeSpan {
    static constexpr std::int64_t TicksPerMillisecond = 10'000;
    static constexpr std::int64_t TicksPerSecond = 1000 * TicksPerMillisecond;
    static constexpr std::int64_t TicksPerMinute = 60 * TicksPerSecond;
    static constexpr std::int64_t TicksPerHour = 60 * TicksPerMinute;
    static constexpr std::int64_t TicksPerDay = 24 * TicksPerHour;

    std::int64_t ticks = 0;

    static constexpr TimeSpan Milliseconds(std::int64_t count) { return {count * TicksPerMillisecond}; }
    static constexpr TimeSpan Seconds(double count) { return {static_cast<std::int64_t>(count * TicksPerSecond)}; }
    static constexpr TimeSpan Minutes(std::int64_t count) { return {count * TicksPerMinute}; }
    static constexpr TimeSpan Hours(std::int64_t count) { return {count * TicksPerHour}; }
    static constexpr TimeSpan Days(std::int64_t count) { return {count * TicksPerDay}; }

    constexpr double TotalSeconds() const { return static_cast<double>(ticks) / TicksPerSecond; }

    constexpr auto operator<=>(const TimeSpan&) const = default;
    constexpr TimeSpan operator-() const { return {-ticks}; }
    constexpr TimeSpan operator+(TimeSpan other) const { return {ticks + other.ticks}; }
    constexpr TimeSpan operator-(TimeSpan other) const { return {ticks - other.ticks}; }
};

// What the clock reading of a DateTime refers to.
enum class DateTimeKind : std::uint8_t { Unspecified, Utc, Local };

// The parts of a date as the calendar names them, from the year 1 to 9999.
struct CalendarTime {
    int year = 1, month = 1, day = 1;
    int hour = 0, minute = 0, second = 0;
    int fraction = 0;  // of the second, in ticks

    constexpr int Millisecond() const { return fraction / static_cast<int>(TimeSpan::TicksPerMillisecond); }
    bool operator==(const CalendarTime&) const = default;
};

// A reading of calendar and clock. Two are equal, earlier or later by that reading alone, whatever their kinds.
class DateTime {
public:
    constexpr DateTime() = default;  // the first moment of the year 1
    constexpr explicit DateTime(std::int64_t ticks, DateTimeKind kind = DateTimeKind::Unspecified)
        : ticks(ticks), kind(kind) {}
    // Throws std::out_of_range when the calendar has no such time.
    explicit DateTime(const CalendarTime& time, DateTimeKind kind = DateTimeKind::Unspecified);

    // What the device's clock says, in UTC. The game asks the engine's clock, which tests can set.
    static DateTime FromSystemClock();
    static DateTime FromUnixMilliseconds(std::int64_t milliseconds);

    constexpr std::int64_t Ticks() const { return ticks; }
    constexpr DateTimeKind Kind() const { return kind; }
    CalendarTime Calendar() const;

    // The same moment on the device's local clock or on that of UTC; an unspecified reading is taken as the other.
    DateTime ToLocal() const;
    DateTime ToUtc() const;
    std::int64_t ToUnixMilliseconds() const;

    // ISO 8601, such as 2024-02-29T12:30:00.25Z: Z for UTC, an offset for a local time, nothing for an unspecified one.
    std::string ToText() const;
    // A text with an offset gives the equivalent local time. Digits beyond the tick are dropped.
    static std::optional<DateTime> FromText(std::string_view text);

    constexpr bool operator==(const DateTime& other) const { return ticks == other.ticks; }
    constexpr auto operator<=>(const DateTime& other) const { return ticks <=> other.ticks; }
    constexpr TimeSpan operator-(const DateTime& other) const { return {ticks - other.ticks}; }
    constexpr DateTime operator+(TimeSpan span) const { return DateTime(ticks + span.ticks, kind); }
    constexpr DateTime operator-(TimeSpan span) const { return DateTime(ticks - span.ticks, kind); }

private:
    std::int64_t ticks = 0;  // since the first moment of the year 1
    DateTimeKind kind = DateTimeKind::Unspecified;
};

}  // namespace Pendra
