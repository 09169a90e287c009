/*
 * Runs the questions on a background thread while the caller waits for an event that each sign of
 * life sets.
 */
#include "device/patience.h"

#include <exception>

#include "own_module.h"

bool SignsOfLife::give() {
    SetEvent(sign.get());
    return !isAbandoned;
}

bool askPatiently(std::function<void(SignsOfLife&)> ask) {
    const auto life = std::make_shared<SignsOfLife>();
    const bool started = life->sign && runInBackground([life, ask = std::move(ask)] {
                             try {
                                 ask(*life);
                             } catch (const std::exception& error) {
                                 OutputDebugStringA(error.what());
                             }
                             // Set before the last sign, so that the waiter it wakes sees the end.
                             life->isDone = true;
                             life->give();
                         });
    // Each sign starts the wait anew: silence is limited, not the total time.
    while (started && WaitForSingleObject(life->sign.get(), kPatience) == WAIT_OBJECT_0)
        if (life->isDone) return true;
    life->isAbandoned = true;
    return false;
}
