// For what another thread or program does in its own time.
#pragma once

#include <chrono>
#include <thread>

namespace platform::testing {

/// Waits until it is so. False when that takes longer than even a busy machine needs.
template <class Condition>
bool soon(Condition isSo) {
    using namespace std::chrono;
    const auto end = steady_clock::now() + minutes(2);
    while (!isSo()) {
        if (steady_clock::now() > end) return false;
        std::this_thread::sleep_for(milliseconds(1));
    }
    return true;
}

}  // namespace platform::testing
