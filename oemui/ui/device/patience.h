// Questions to a device that may never answer. They are asked on a thread of their own, and whoever needs the
// answer waits only as long as the device goes on giving signs of life.
#pragma once

#include <windows.h>
#include <atomic>
#include <functional>
#include <memory>
#include <optional>

#include "owned.h"

/// The longest silence in milliseconds, a little more than the maker's server waits for a printer itself.
inline constexpr DWORD kPatience = 8000;
/// Whoever fails after so long was silent, and would be again. A printer that is switched off, or refuses a
/// question, says so at once.
inline constexpr DWORD kSilence = 2000;

class SignsOfLife {
public:
    /// The device answered something. False: nobody waits any more, and further questions are in vain.
    bool give();

private:
    friend bool askPatiently(std::function<void(SignsOfLife&)> ask);

    KernelHandle sign{CreateEventW(nullptr, FALSE, FALSE, nullptr)};
    std::atomic<bool> isDone = false, isAbandoned = false;
};

/// False when the device fell silent. What `ask` refers to must then outlive its thread, so it owns that.
bool askPatiently(std::function<void(SignsOfLife&)> ask);

/// The result of the questions; nothing when the device fell silent.
template <class Ask>
auto answerWithin(Ask ask) -> std::optional<decltype(ask(std::declval<SignsOfLife&>()))> {
    auto answer = std::make_shared<std::optional<decltype(ask(std::declval<SignsOfLife&>()))>>();
    const bool done =
        askPatiently([answer, ask = std::move(ask)](SignsOfLife& life) { *answer = ask(life); });
    return done ? std::move(*answer) : std::nullopt;
}
