// Threads: those that CreateThread makes, and any other of the program that a handle is wanted for.
#pragma once

#include <memory>

#include "kernel/machine.h"
#include "kernel/waits.h"

namespace platform {

class Thread : public Waitable {
public:
    bool signalled() const override { return ended; }

    DWORD id = 0;
    unsigned machine = machineNumber();  // the one that it works on
    // Changed with waitLock() held.
    bool ended = false;
    DWORD exitCode = STILL_ACTIVE;
    std::uint64_t created = 0;  // time of day
    LPTHREAD_START_ROUTINE routine = nullptr;
};

std::shared_ptr<Thread> currentThread();

/// Waits for the end of all work that was begun on this machine by CreateThread().
void waitForThreads();
/// Whether this library's own part of it goes on.
bool isAtWork(HMODULE library);

}  // namespace platform
