#include "kernel/clock.h"

#include <windows.h>

#include <condition_variable>
#include <thread>

#include "kernel/machine.h"
#include "kernel/times.h"

using namespace std::chrono;

namespace platform {
namespace {

constexpr auto kMomentForOthers = milliseconds(20);

struct Clock {
    std::mutex lock;
    std::condition_variable bell;
    const steady_clock::time_point start = steady_clock::now();
    ClockMode mode = ClockMode::Real;
    microseconds skipped{0};  // by which the clock runs ahead of the host's
    microseconds heldAt{0};
    std::uint64_t dayAtStart = hostTimeOfDay();
    std::vector<DWORD> sleeps;

    microseconds now() const {
        return mode == ClockMode::Held ? heldAt
                                       : duration_cast<microseconds>(steady_clock::now() - start) + skipped;
    }
    void skipTo(microseconds moment) {
        if (mode == ClockMode::Held)
            heldAt = std::max(heldAt, moment);
        else
            skipped += std::max(moment - now(), microseconds(0));
    }
    void use(ClockMode next) {
        const microseconds before = now();
        mode = next;
        heldAt = before;
        skipped += next == ClockMode::Held ? microseconds(0) : before - now();
    }
};

Clock& theClock() {
    static auto* const one = new Clock;  // threads may still wait while the process ends
    return *one;
}

const bool registered = onReset([] {
    std::lock_guard guard(theClock().lock);
    theClock().use(ClockMode::Real);
    theClock().dayAtStart = hostTimeOfDay() - static_cast<std::uint64_t>(theClock().now().count()) * 10;
    theClock().sleeps.clear();
    theClock().bell.notify_all();
});

}  // namespace

microseconds uptime() {
    std::lock_guard guard(theClock().lock);
    return theClock().now();
}

std::uint64_t timeOfDay() {
    std::lock_guard guard(theClock().lock);
    return theClock().dayAtStart + static_cast<std::uint64_t>(theClock().now().count()) * 10;
}

std::mutex& waitLock() {
    return theClock().lock;
}
void wakeWaiters() {
    theClock().bell.notify_all();
}

bool waitUntil(std::unique_lock<std::mutex>& lock, DWORD time, const std::function<bool()>& ready) {
    Clock& one = theClock();
    const microseconds deadline = one.now() + milliseconds(time);
    while (!ready()) {
        if (time == 0) return false;
        if (time == INFINITE) {
            one.bell.wait(lock);
        } else if (one.now() >= deadline) {
            return false;
        } else if (one.mode == ClockMode::Held) {
            one.bell.wait(lock);
        } else if (one.mode == ClockMode::Real) {
            one.bell.wait_for(lock, deadline - one.now());
        } else if (!one.bell.wait_for(lock, kMomentForOthers, ready)) {
            if (one.mode == ClockMode::Instant) one.skipTo(deadline);
        } else {
            return true;
        }
    }
    return true;
}

void useClock(ClockMode mode) {
    std::lock_guard guard(theClock().lock);
    theClock().use(mode);
    theClock().bell.notify_all();
}

void advanceClock(milliseconds time) {
    std::lock_guard guard(theClock().lock);
    theClock().skipTo(theClock().now() + time);
    theClock().bell.notify_all();
}

void setSystemTime(const SYSTEMTIME& time) {
    std::lock_guard guard(theClock().lock);
    FILETIME moment{};
    SystemTimeToFileTime(&time, &moment);
    theClock().dayAtStart = ticksOf(moment) - static_cast<std::uint64_t>(theClock().now().count()) * 10;
}

std::vector<DWORD> sleeps() {
    std::lock_guard guard(theClock().lock);
    return theClock().sleeps;
}

}  // namespace platform

using namespace platform;

void Sleep(DWORD time) {
    {
        std::unique_lock lock(theClock().lock);
        theClock().sleeps.push_back(time);
        if (theClock().mode == ClockMode::Instant && time != INFINITE)
            theClock().skipTo(theClock().now() + milliseconds(time));
        else
            waitUntil(lock, time, [] { return false; });
    }
    if (time == 0) std::this_thread::yield();
}

DWORD GetTickCount() {
    return static_cast<DWORD>(duration_cast<milliseconds>(uptime()).count());
}

BOOL QueryPerformanceCounter(LARGE_INTEGER* count) {
    count->QuadPart = uptime().count();
    return TRUE;
}

BOOL QueryPerformanceFrequency(LARGE_INTEGER* frequency) {
    frequency->QuadPart = 1'000'000;
    return TRUE;
}
