// The machine's clock, and the one place where threads wait: tests hold the clock or let it run ahead.
#pragma once

#include <windef.h>

#include <chrono>
#include <functional>
#include <mutex>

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

}  // namespace platform
