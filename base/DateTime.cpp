/*
 * Converts between ticks counted from the first day of the year 1, calendar parts, Unix time, ISO
 * 8601 text and the device's local clock. Both the constructor from parts and the parser go
 * through TicksAt, which decides whether a date exists. Zone conversions share LocalOffsetAt and
 * are clamped to the calendar by Within. The parser reads through a Scanner that remembers its
 * first failure, so its result is checked once at the end.
 */
#include "base/DateTime.h"

#include <chrono>
#include <cstdio>
#include <ctime>
#include <stdexcept>

namespace Pendra {
namespace {

using std::chrono::sys_days;

constexpr sys_days firstDay{std::chrono::year{1} / 1 / 1};
constexpr std::int64_t unixEpoch = (sys_days{} - firstDay).count() * TimeSpan::TicksPerDay;
// Exclusive: the last valid tick is one less.
constexpr std::int64_t endOfCalendar =
    (sys_days{std::chrono::year{10000} / 1 / 1} - firstDay).count() * TimeSpan::TicksPerDay;

std::optional<std::int64_t> TicksAt(const CalendarTime& time) {
    const std::chrono::year_month_day date{std::chrono::year{time.year}, std::chrono::month(time.month),
                                           std::chrono::day(time.day)};
    // Month 0 and day 0 pass this check and are refused by date.ok(), as is 30 February.
    const auto isWithin = [](int value, std::int64_t end) { return value >= 0 && value < end; };
    // The library keeps a month and a day in one byte each, where 257 would pass for 1.
    if (time.year < 1 || time.year > 9999 || !isWithin(time.month, 13) || !isWithin(time.day, 32) || !date.ok() ||
        !isWithin(time.hour, 24) || !isWithin(time.minute, 60) || !isWithin(time.second, 60) ||
        !isWithin(time.fraction, TimeSpan::TicksPerSecond)) {
        return std::nullopt;
    }
    return (sys_days(date) - firstDay).count() * TimeSpan::TicksPerDay + time.hour * TimeSpan::TicksPerHour +
           time.minute * TimeSpan::TicksPerMinute + time.second * TimeSpan::TicksPerSecond + time.fraction;
}

std::int64_t FloorDivide(std::int64_t value, std::int64_t by) {
    // Rounds down where plain division rounds toward zero, for a positive divisor: -1 by 10,000
    // gives 0 - 1 = -1.
    return value / by - (value % by < 0);
}

// Ends of the calendar are where a conversion of zones stops.
DateTime Within(std::int64_t ticks, DateTimeKind kind) {
    return DateTime(ticks < 0 ? 0 : ticks >= endOfCalendar ? endOfCalendar - 1 : ticks, kind);
}

// How far the device's local clock is ahead of UTC at a moment.
std::int64_t LocalOffsetAt(std::int64_t utcTicks) {
    // Rounding down puts a moment before 1970 in the second that contains it.
    const std::time_t seconds = FloorDivide(utcTicks - unixEpoch, TimeSpan::TicksPerSecond);
    std::tm local{};
    return localtime_r(&seconds, &local) ? local.tm_gmtoff * TimeSpan::TicksPerSecond : 0;
}

// The offset depends on the UTC moment, which is what is sought, so a first guess reads the local
// time as UTC and the second lookup corrects it. Say a zone goes from +1 to +2 hours at 01:00 UTC:
// local 01:30 first gets +2, giving the guess 23:30 of the day before; there the offset is +1, and
// the result is 00:30.
std::int64_t LocalToUtc(std::int64_t localTicks) {
    const std::int64_t guess = localTicks - LocalOffsetAt(localTicks);
    return localTicks - LocalOffsetAt(guess);
}

// Takes a text apart from its beginning; once something did not fit, nothing fits any more.
class Scanner {
public:
    explicit Scanner(std::string_view text) : rest(text) {}

    // A letter that does not fit is left in place and is no failure, which lets callers try
    // optional parts; Expect makes it one.
    bool Take(char letter) {
        const bool fits = !failed && !rest.empty() && rest.front() == letter;
        rest.remove_prefix(fits);
        return fits;
    }
    void Expect(char letter) { failed |= !Take(letter); }

    int Digits(int count) {
        int value = 0;
        for (int i = 0; i < count; ++i) {
            failed |= !HasDigit();
            // After a failure Digit must not run, since it reads the front of a text that may be
            // empty.
            value = failed ? 0 : value * 10 + Digit();
        }
        return value;
    }

    // The digits after the point of a second, in ticks.
    int Fraction() {
        failed |= !HasDigit();
        int value = 0;
        // The unit falls from 1,000,000 to 1 and then to 0, so "25" gives 2,500,000 and digits
        // after the seventh are consumed without counting.
        for (int unit = TimeSpan::TicksPerSecond / 10; HasDigit(); unit /= 10) {
            value += unit * Digit();
        }
        return value;
    }

    bool AtEnd() const { return rest.empty(); }
    bool Succeeded() const { return !failed && rest.empty(); }

private:
    bool HasDigit() const { return !failed && !rest.empty() && rest.front() >= '0' && rest.front() <= '9'; }
    int Digit() {
        const int digit = rest.front() - '0';
        rest.remove_prefix(1);
        return digit;
    }

    std::string_view rest;
    bool failed = false;
};

}  // namespace

DateTime::DateTime(const CalendarTime& time, DateTimeKind kind) : kind(kind) {
    const auto valid = TicksAt(time);
    if (!valid) {
        throw std::out_of_range("The calendar has no such date and time");
    }
    ticks = *valid;
}

DateTime DateTime::FromSystemClock() {
    using Tick = std::chrono::duration<std::int64_t, std::ratio<1, TimeSpan::TicksPerSecond>>;
    const auto sinceEpoch = std::chrono::system_clock::now().time_since_epoch();
    return DateTime(unixEpoch + std::chrono::duration_cast<Tick>(sinceEpoch).count(), DateTimeKind::Utc);
}

DateTime DateTime::FromUnixMilliseconds(std::int64_t milliseconds) {
    return DateTime(unixEpoch + milliseconds * TimeSpan::TicksPerMillisecond, DateTimeKind::Utc);
}

std::int64_t DateTime::ToUnixMilliseconds() const {
    // One tick before 1970 is millisecond -1, not 0.
    return FloorDivide(ToUtc().ticks - unixEpoch, TimeSpan::TicksPerMillisecond);
}

CalendarTime DateTime::Calendar() const {
    // Rounding down keeps the time of day from going negative even when arithmetic has led before
    // the year 1.
    const std::int64_t days = FloorDivide(ticks, TimeSpan::TicksPerDay);
    const std::int64_t ofDay = ticks - days * TimeSpan::TicksPerDay;
    const std::chrono::year_month_day date(firstDay + std::chrono::days(days));
    return {.year = int(date.year()),
            .month = int(unsigned(date.month())),
            .day = int(unsigned(date.day())),
            .hour = int(ofDay / TimeSpan::TicksPerHour),
            .minute = int(ofDay / TimeSpan::TicksPerMinute % 60),
            .second = int(ofDay / TimeSpan::TicksPerSecond % 60),
            .fraction = int(ofDay % TimeSpan::TicksPerSecond)};
}

DateTime DateTime::ToLocal() const {
    // Only a local reading is returned as it is; an unspecified one counts as UTC here and as
    // local in ToUtc.
    return kind == DateTimeKind::Local ? *this : Within(ticks + LocalOffsetAt(ticks), DateTimeKind::Local);
}

DateTime DateTime::ToUtc() const {
    return kind == DateTimeKind::Utc ? *this : Within(LocalToUtc(ticks), DateTimeKind::Utc);
}

std::string DateTime::ToText() const {
    const CalendarTime time = Calendar();
    char written[64];
    std::snprintf(written, sizeof written, "%04d-%02d-%02dT%02d:%02d:%02d", time.year, time.month, time.day, time.hour,
                  time.minute, time.second);
    std::string text = written;
    if (time.fraction != 0) {
        // The padding keeps leading zeros: 2,500,000 becomes ".2500000", then ".25". As the
        // fraction is not 0, the trimming stops before the point.
        std::snprintf(written, sizeof written, ".%07d", time.fraction);
        text += written;
        text.erase(text.find_last_not_of('0') + 1);
    }
    if (kind == DateTimeKind::Utc) {
        text += 'Z';
    } else if (kind == DateTimeKind::Local) {
        // The offset is recovered as local minus UTC. The sign is written apart from the digits,
        // so -210 minutes gives "-03:30".
        const auto minutes = int((ticks - LocalToUtc(ticks)) / TimeSpan::TicksPerMinute);
        std::snprintf(written, sizeof written, "%c%02d:%02d", minutes < 0 ? '-' : '+', std::abs(minutes) / 60,
                      std::abs(minutes) % 60);
        text += written;
    }
    return text;
}

std::optional<DateTime> DateTime::FromText(std::string_view text) {
    Scanner scanner(text);
    CalendarTime time;
    time.year = scanner.Digits(4);
    scanner.Expect('-');
    time.month = scanner.Digits(2);
    scanner.Expect('-');
    time.day = scanner.Digits(2);

    auto kind = DateTimeKind::Unspecified;
    std::int64_t offset = 0;
    // A date alone is accepted and means midnight, of unspecified kind.
    if (!scanner.AtEnd()) {
        scanner.Expect('T');
        time.hour = scanner.Digits(2);
        scanner.Expect(':');
        time.minute = scanner.Digits(2);
        if (scanner.Take(':')) {
            time.second = scanner.Digits(2);
            time.fraction = scanner.Take('.') ? scanner.Fraction() : 0;
        }
        if (scanner.Take('Z')) {
            // Whatever follows the Z is left in the scanner, and Succeeded then refuses the text.
            kind = DateTimeKind::Utc;
        } else if (!scanner.AtEnd()) {
            kind = DateTimeKind::Local;
            const bool isBehind = scanner.Take('-');
            if (!isBehind) {
                scanner.Expect('+');
            }
            const int hours = scanner.Digits(2);
            // The colon is optional: "+05:30" and "+0530" read the same.
            scanner.Take(':');
            const int minutes = scanner.Digits(2);
            // TicksAt sees only the clock reading, so the offset needs its own limits.
            if (hours > 23 || minutes > 59) {
                return std::nullopt;
            }
            offset = (isBehind ? -1 : 1) * (hours * TimeSpan::TicksPerHour + minutes * TimeSpan::TicksPerMinute);
        }
    }

    const auto ticks = TicksAt(time);
    if (!scanner.Succeeded() || !ticks) {
        return std::nullopt;
    }
    // Subtracting the offset gives UTC: 12:00+02:00 is 10:00Z, which then moves to the device's
    // zone. The offset in the text is not kept.
    return kind == DateTimeKind::Local ? Within(*ticks - offset, DateTimeKind::Utc).ToLocal() : DateTime(*ticks, kind);
}

}  // namespace Pendra
