// Message queues: one for each thread that has windows or asks for messages.
#pragma once

#include <atomic>

#include "window/core.h"

namespace platform::window {

/// A message or a piece of work that another thread waits for.
struct Sent {
    HWND window = nullptr;
    UINT message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    std::function<void()> work;  // in place of a message
    LRESULT result = 0;
    bool done = false;
    std::shared_ptr<Queue> sender;  // none when nobody waits
};

/// What the mouse or the keyboard did, before it is known which window it concerns.
struct Input {
    enum Kind { Move, ButtonDown, ButtonUp, Wheel, KeyDown, KeyUp } kind = Move;
    POINT position{};
    int key = 0;          // a virtual key; VK_LBUTTON and VK_RBUTTON for the mouse
    int delta = 0;        // of the wheel
    std::u16string text;  // what the key writes
    /// Keys such as Alt that are up by now. Nobody here hears of one that is let go over another program's
    /// window, or over one that it has just closed.
    std::vector<int> lifted;
    DWORD time = 0;  // when it was posted, however late it is looked at
};

struct Timer {
    HWND window = nullptr;
    UINT_PTR id = 0;
    std::chrono::milliseconds interval{};
    Clock::time_point due;
    TIMERPROC procedure = nullptr;
};

struct Queue {
    DWORD thread = 0;
    std::condition_variable_any wake;
    std::deque<std::shared_ptr<Sent>> sent;
    std::deque<MSG> posted;
    std::deque<Input> input;
    std::optional<MSG> ready;  // an input message that was looked at but not taken
    std::vector<Timer> timers;
    std::optional<int> quit;
    HWND focus = nullptr;
    HWND active = nullptr;
    HWND capture = nullptr;
    std::array<bool, 256> down{};
    std::u16string keyText;  // of the last key message, for TranslateMessage
    bool helpMode = false;   // the next click asks for help about what it hits
    MSG lastDown{};          // for double clicks
    std::vector<HWND> modals;
    bool paintPending = false;  // some window of the thread may have something to paint
    bool waiting = false;
    bool ended = false;
    Clock::time_point lastWork = Clock::now();

    std::atomic<std::uint64_t> changes = 0;  // grows with everything that a waiting thread should look at

    bool hasWork() const { return !sent.empty() || !posted.empty() || !input.empty() || ready || quit; }
    void wakeUp() {
        ++changes;
        wake.notify_all();
    }
};

std::shared_ptr<Queue> thisQueue();
std::shared_ptr<Queue> queueOfThread(DWORD thread);
std::vector<std::shared_ptr<Queue>> allQueues();

LRESULT callProcedure(const WindowPtr& window, UINT message, WPARAM wParam, LPARAM lParam);
void answerSent(Queue& queue);
/// Runs work on the thread of a window and waits for it, answering that thread's messages meanwhile.
void runOn(HWND window, std::function<void()> work);
/// The same without waiting.
void postWork(HWND window, std::function<void()> work);

void postInput(HWND topLevel, Input input);
/// The message that input leads to, if it reaches a window; window procedures are asked on the way.
std::optional<MSG> messageFor(Queue& queue, const Input& input);

/// Called when a thread has nothing left to do and is about to wait for messages. Answers whether it did
/// something, and otherwise how long the thread may sleep at most.
struct IdleAnswer {
    bool acted = false;
    std::chrono::milliseconds sleep = std::chrono::hours(1);
};
using IdleHook = IdleAnswer (*)(Queue& queue);
void setIdleHook(IdleHook hook);

}  // namespace platform::window
