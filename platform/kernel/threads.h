// Threads: those that CreateThread makes, and any other of the program that a handle is wanted for.
#pragma once

#include <ctime>
#include <memory>

#include "kernel/waits.h"

namespace platform {

class Thread : public Waitable {
public:
    bool signalled() const override { return ended; }

    DWORD id = 0;
    // Changed with waitLock() held.
    bool ended = false;
    DWORD exitCode = STILL_ACTIVE;
    clockid_t processorClock{};
    std::uint64_t created = 0;        // time of day
    std::uint64_t finished = 0;       // time of day
    std::uint64_t processorTime = 0;  // once it has ended, in ticks of 100 ns
};

std::shared_ptr<Thread> currentThread();

}  // namespace platform
