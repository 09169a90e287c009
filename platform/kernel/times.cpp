/*
 * Converts between file times, calendar dates and local time, and answers the current time in UTC
 * or local form. Everything goes through one unsigned count of 100-nanosecond ticks since 1601,
 * with the calendar arithmetic left to std::chrono, whose days start at 1970. The current time
 * comes from timeOfDay(), local time from an offset that the system settings may fix.
 */
#include "kernel/times.h"

#include <windows.h>

#include <chrono>
#include <ctime>

#include "kernel/clock.h"
#include "kernel/system_settings.h"

using namespace std::chrono;
using namespace platform;

namespace platform {

std::uint64_t hostTimeOfDay() {
    const auto since1970 = duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
    // A microsecond is ten ticks.
    return kTicksAt1970 + static_cast<std::uint64_t>(since1970) * 10;
}

namespace {

constexpr int kFirstYear = 1601;
constexpr int kLastYear = 30827;
// Has to agree with kTicksAt1970: 134,774 days of 864,000,000,000 ticks each are exactly that
// number.
constexpr std::int64_t kDaysFrom1601To1970 = 134'774;

std::int64_t minutesAheadOfUtc() {
    // A chosen 0 means UTC and doesn't fall through to the host's zone, since only an empty
    // optional does.
    if (const auto chosen = systemSettings().minutesAheadOfUtc) return *chosen;
    // The host's offset is the one in force now, not at the time being converted: a date in July
    // converted in January gets the winter offset.
    const std::time_t now = static_cast<std::time_t>((timeOfDay() - kTicksAt1970) / kTicksPerSecond);
    std::tm local{};
    localtime_r(&now, &local);
    return local.tm_gmtoff / 60;
}

FILETIME toLocal(const FILETIME& utc) {
    const std::int64_t shift = minutesAheadOfUtc() * 60 * static_cast<std::int64_t>(kTicksPerSecond);
    // A negative shift wraps round as an unsigned number, and the addition wraps back, so zones
    // west of UTC are subtracted correctly.
    return fileTimeOf(ticksOf(utc) + static_cast<std::uint64_t>(shift));
}

}  // namespace
}  // namespace platform

BOOL FileTimeToSystemTime(const FILETIME* fileTime, SYSTEMTIME* result) {
    const std::uint64_t ticks = ticksOf(*fileTime);
    // Times with the highest bit set are refused, as a signed count would be negative there.
    if (ticks >> 63) return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
    const auto day = static_cast<std::int64_t>(ticks / kTicksPerSecond / 86400);
    const year_month_day date{sys_days{days{day - kDaysFrom1601To1970}}};
    const std::uint64_t inDay = ticks / 10'000 % 86'400'000;
    result->wYear = static_cast<WORD>(static_cast<int>(date.year()));
    result->wMonth = static_cast<WORD>(static_cast<unsigned>(date.month()));
    result->wDay = static_cast<WORD>(static_cast<unsigned>(date.day()));
    // Sunday is 0. Day 134,774, which is 1 January 1970, gives 134,775 % 7 = 4, a Thursday.
    result->wDayOfWeek = static_cast<WORD>((day + 1) % 7);  // 1 January 1601 was a Monday
    result->wHour = static_cast<WORD>(inDay / 3'600'000);
    result->wMinute = static_cast<WORD>(inDay / 60'000 % 60);
    result->wSecond = static_cast<WORD>(inDay / 1000 % 60);
    result->wMilliseconds = static_cast<WORD>(inDay % 1000);
    return TRUE;
}

BOOL SystemTimeToFileTime(const SYSTEMTIME* time, FILETIME* result) {
    const year_month_day date{year{time->wYear}, month{time->wMonth}, day{time->wDay}};
    // date.ok() catches days that the month doesn't have, such as 30 February. wDayOfWeek isn't
    // looked at.
    if (time->wYear < kFirstYear || time->wYear > kLastYear || !date.ok() || time->wHour > 23 ||
        time->wMinute > 59 || time->wSecond > 59 || time->wMilliseconds > 999)
        return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
    const std::int64_t day = sys_days{date}.time_since_epoch().count() + kDaysFrom1601To1970;
    const std::int64_t seconds = ((day * 24 + time->wHour) * 60 + time->wMinute) * 60 + time->wSecond;
    *result =
        fileTimeOf(static_cast<std::uint64_t>(seconds) * kTicksPerSecond + time->wMilliseconds * 10'000ull);
    return TRUE;
}

BOOL FileTimeToLocalFileTime(const FILETIME* utc, FILETIME* local) {
    *local = toLocal(*utc);
    return TRUE;
}

LONG CompareFileTime(const FILETIME* first, const FILETIME* second) {
    const std::uint64_t one = ticksOf(*first), other = ticksOf(*second);
    return one < other ? -1 : one > other;
}

void GetSystemTime(SYSTEMTIME* time) {
    const FILETIME now = fileTimeOf(timeOfDay());
    FileTimeToSystemTime(&now, time);
}

void GetLocalTime(SYSTEMTIME* time) {
    const FILETIME now = toLocal(fileTimeOf(timeOfDay()));
    FileTimeToSystemTime(&now, time);
}
