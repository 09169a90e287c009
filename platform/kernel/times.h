// File times: 100-nanosecond steps since 1601, in UTC.
#pragma once

#include <winbase.h>

namespace platform {

constexpr std::uint64_t kTicksPerSecond = 10'000'000;
constexpr std::uint64_t kTicksAt1970 = 116'444'736'000'000'000;

constexpr std::uint64_t ticksOf(const FILETIME& time) {
    return (static_cast<std::uint64_t>(time.dwHighDateTime) << 32) | time.dwLowDateTime;
}
constexpr FILETIME fileTimeOf(std::uint64_t ticks) {
    return {static_cast<DWORD>(ticks), static_cast<DWORD>(ticks >> 32)};
}
/// The host's own time of day.
std::uint64_t hostTimeOfDay();

}  // namespace platform
