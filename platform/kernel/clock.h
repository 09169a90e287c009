// The machine's clock, and the one place where threads wait: tests hold the clock or let it run ahead.
#pragma once

#include <winbase.h>

#include <chrono>
#include <functional>
#include <mutex>
#include <vector>

namespace platform {

/// Time since the machine started.
std::chrono::microseconds uptime();
/// The time of day in UTC, in the 100-nanosecond steps since 1601 that file times count.
std::uint64_t timeOfDay();

/// Guards the state of everything that threads wait for. Hold it to change such a state, then wakeWaiters().
std::mutex& waitLock();
void wakeWaiters();
/// Blocks until ready() answers true (it is asked with the lock held), or until the time is over: then false.
bool waitUntil(std::unique_lock<std::mutex>& lock, DWORD milliseconds, const std::function<bool()>& ready);

// --- sleeps, timed waits, timers and the time of day follow the clock, which a fresh machine lets run
enum class ClockMode {
    Real,
    Instant,  // a sleep is over at once; a timed wait gives others a moment, then its time is over
    Held,     // time stands still until advanceClock()
};
void useClock(ClockMode mode);
void advanceClock(std::chrono::milliseconds time);
/// The time of day, UTC. Hold the clock to keep it there.
void setSystemTime(const SYSTEMTIME& time);
/// Every Sleep() since the start of the machine, in milliseconds, in order, from all threads.
std::vector<DWORD> sleeps();

}  // namespace platform
