/*
 * Moves messages between threads and windows through one queue per thread. A message sent within a
 * thread calls the window procedure directly; one for another thread goes into that thread's sent
 * list, while the sender waits and answers whatever is sent to it. The rest (posted messages,
 * input, quit, painting, timers) is pulled by GetMessageW and PeekMessageW through take, which
 * sets the order. The queues share one lock, let go here before a window procedure runs, and a
 * change counter keeps a thread from sleeping through news.
 */
#include "window/queue.h"

#include <algorithm>

#include "kernel/machine.h"
#include "kernel/text.h"

namespace platform::window {
namespace {

// Weak entries, so that the list keeps no ended thread's queue alive. The vector is never deleted,
// so it is still there while statics are torn down.
std::vector<std::weak_ptr<Queue>>& queues() {
    static auto* const all = new std::vector<std::weak_ptr<Queue>>;
    return *all;
}

IdleHook idleHook = nullptr;

// Wraps after 2^32 ms, about 49.7 days: the distance between two stamps holds only as an unsigned
// difference.
DWORD ticks() {
    return static_cast<DWORD>(
        std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now().time_since_epoch()).count());
}

/// A thread's windows go with it, without a word to them; who waits for an answer gets none.
void endQueue(const std::shared_ptr<Queue>& queue) {
    Guard guard(lock());
    // Senders check this under the same lock before they hand anything over, so nothing can enter
    // the list once it is cleared below and leave its sender waiting for good.
    queue->ended = true;
    for (const auto& message : queue->sent) {
        message->done = true;
        // A sender sleeps on the condition of its own queue, not on this one. Its result is still
        // 0.
        if (message->sender) message->sender->wake.notify_all();
    }
    queue->sent.clear();
    auto& windows = desktop()->children;
    // Holds the windows while their trees are walked; the desktop's list may have had the last
    // reference.
    std::vector<WindowPtr> leaving;
    std::copy_if(windows.begin(), windows.end(), std::back_inserter(leaving),
                 [&](const WindowPtr& window) { return window->queue == queue; });
    std::erase_if(windows, [&](const WindowPtr& window) { return window->queue == queue; });
    for (const WindowPtr& top : leaving)
        forEachBelow(*top, [](Window& window) {
            removeObject(reinterpret_cast<std::uintptr_t>(window.handle));
            window.parent = nullptr;
        });
}

// Lives in thread-local storage, so its destructor ends the queue when the thread exits.
struct ThreadQueue {
    std::shared_ptr<Queue> queue;
    ~ThreadQueue() {
        if (queue) endQueue(queue);
    }
};

// A window filter lets its descendants through too, but no thread message, whose window is null.
// The range includes both ends, and 0 to 0 means no range: 0x100 to 0x102 passes 0x101 and holds
// back 0x200.
bool matches(const MSG& message, HWND window, UINT first, UINT last) {
    if (window && message.hwnd != window && !IsChild(window, message.hwnd)) return false;
    return (first == 0 && last == 0) || (message.message >= first && message.message <= last);
}

// Stamps the present time and cursor position. For quit, paint and timer messages that is the
// moment they are looked at, since they are made up only then.
MSG make(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
    POINT position{};
    GetCursorPos(&position);
    return {window, message, wParam, lParam, ticks(), position};
}

bool takePosted(Queue& queue, MSG& message, HWND window, UINT first, UINT last, bool remove) {
    Guard guard(lock());
    const auto found = std::find_if(queue.posted.begin(), queue.posted.end(),
                                    [&](const MSG& one) { return matches(one, window, first, last); });
    if (found == queue.posted.end()) return false;
    message = *found;
    if (remove) queue.posted.erase(found);
    return true;
}

// Input becomes a message once, in messageFor, and then stays in ready until it is taken. While a
// filter holds ready back, later input waits behind it, which keeps the order of keys and clicks.
bool takeInput(Queue& queue, MSG& message, HWND window, UINT first, UINT last, bool remove) {
    while (true) {
        Guard guard(lock());
        // The window may have ended since an earlier look left this message here.
        if (queue.ready && !IsWindow(queue.ready->hwnd)) queue.ready.reset();
        if (!queue.ready) {
            if (queue.input.empty()) return false;
            const Input input = queue.input.front();
            queue.input.pop_front();
            // Window procedures are asked during the translation, so the lock must be free. The
            // input is already off the list, so a message loop run by one of them can't take it
            // again.
            guard.unlock();
            auto next = messageFor(queue, input);
            guard.lock();
            queue.ready = std::move(next);
            if (!queue.ready) continue;
        }
        if (!matches(*queue.ready, window, first, last)) return false;
        message = *queue.ready;
        if (remove) queue.ready.reset();
        return true;
    }
}

// Picks the first due timer in list order that passes the filter. The procedure travels in lParam,
// where DispatchMessageW finds it.
bool takeTimer(Queue& queue, MSG& message, HWND window, UINT first, UINT last, bool remove) {
    Guard guard(lock());
    const auto now = Clock::now();
    for (Timer& timer : queue.timers) {
        if (timer.due > now) continue;
        const MSG due = make(timer.window, WM_TIMER, timer.id, reinterpret_cast<LPARAM>(timer.procedure));
        if (!matches(due, window, first, last)) continue;
        message = due;
        // Counts from now, so missed ticks aren't made up: with an interval of 100, a tick due at
        // 1000 but taken at 1350 gives one message, and the next is due at 1450.
        if (remove) timer.due = now + timer.interval;
        return true;
    }
    return false;
}

// The order is the contract: sent messages, posted ones, quit, input, painting, timers. Sent ones
// are answered on the spot, whatever the filter, and are not returned.
bool take(Queue& queue, MSG& message, HWND window, UINT first, UINT last, bool remove) {
    answerSent(queue);
    if (takePosted(queue, message, window, first, last, remove)) return true;
    {
        Guard guard(lock());
        // Quit ignores the filter, but comes only when no posted message that passes it is left.
        if (queue.quit) {
            message = make(nullptr, WM_QUIT, static_cast<WPARAM>(*queue.quit));
            if (remove) queue.quit.reset();
            return true;
        }
    }
    if (takeInput(queue, message, window, first, last, remove)) return true;
    if (takePosted(queue, message, window, first, last, remove)) return true;  // what the input led to
    if (const HWND dirty = nextToPaint(queue)) {
        const MSG paint = make(dirty, WM_PAINT);
        if (matches(paint, window, first, last)) {
            message = paint;
            return true;
        }
    }
    return takeTimer(queue, message, window, first, last, remove);
}

/// Waits for something new: what a filter passed over earlier doesn't count.
void waitForWork(Queue& queue, std::uint64_t seen, std::chrono::milliseconds atMost) {
    Guard guard(lock());
    // The cap also keeps a huge duration from overflowing the time point. With atMost at 500 ms
    // and a timer due in 120 ms, the wait ends after 120.
    auto until = Clock::now() + std::min<std::chrono::milliseconds>(atMost, std::chrono::hours(1));
    for (const Timer& timer : queue.timers) until = std::min(until, timer.due);
    queue.waiting = true;
    // Comparing with seen catches a change made between the caller's last look and this lock, and
    // ignores spurious wake-ups. The wait gives up one level of the recursive lock, so callers
    // must not hold it.
    queue.wake.wait_until(guard, until, [&] { return queue.changes != seen; });
    queue.waiting = false;
}

// The caller holds the lock and has checked that the queue hasn't ended.
void hand(const std::shared_ptr<Queue>& queue, const std::shared_ptr<Sent>& message) {
    queue->sent.push_back(message);
    queue->wakeUp();
}

/// Waits until another thread has answered, and answers what others send here meanwhile.
void waitForAnswer(Queue& own, const Sent& message) {
    while (true) {
        // Two threads may send to each other at once; if neither answered while waiting, both
        // would wait forever.
        answerSent(own);
        Guard guard(lock());
        // Posted messages and input wake the thread too, but it goes back to sleep: only an answer
        // or another sent message counts here.
        own.wake.wait(guard, [&] { return message.done || !own.sent.empty(); });
        if (message.done) return;
    }
}

// Shared by the threads and counted under the lock, so that windowless timers get distinct
// numbers, the first being 0x8000.
UINT_PTR nextTimerId = 0x8000;

}  // namespace

// Makes the queue at a thread's first call. Only the shared list needs the lock, as the holder
// belongs to the thread.
std::shared_ptr<Queue> thisQueue() {
    thread_local ThreadQueue mine;
    if (!mine.queue) {
        mine.queue = std::make_shared<Queue>();
        mine.queue->thread = GetCurrentThreadId();
        Guard guard(lock());
        // Without this the list would grow by an entry for each thread that has come and gone.
        std::erase_if(queues(), [](const auto& queue) { return queue.expired(); });
        queues().push_back(mine.queue);
    }
    return mine.queue;
}

// The result holds strong references, so it can be used after the lock is released. Windows may
// still hold an ended queue, hence the second test.
std::vector<std::shared_ptr<Queue>> allQueues() {
    Guard guard(lock());
    std::vector<std::shared_ptr<Queue>> result;
    for (const auto& queue : queues())
        if (auto alive = queue.lock(); alive && !alive->ended) result.push_back(std::move(alive));
    return result;
}

std::shared_ptr<Queue> queueOfThread(DWORD thread) {
    for (auto& queue : allQueues())
        if (queue->thread == thread) return queue;
    return nullptr;
}

void setIdleHook(IdleHook hook) {
    idleHook = hook;
}

// Runs on the calling thread, so the caller must have picked the right one. The lock covers only
// the reading of the procedure, which may itself send to a thread that needs the lock. The
// caller's reference keeps the record alive if the procedure destroys the window.
LRESULT callProcedure(const WindowPtr& window, UINT message, WPARAM wParam, LPARAM lParam) {
    WNDPROC procedure;
    {
        Guard guard(lock());
        procedure = window->procedure;
    }
    return procedure ? procedure(window->handle, message, wParam, lParam) : 0;
}

void answerSent(Queue& queue) {
    while (true) {
        std::shared_ptr<Sent> next;
        {
            Guard guard(lock());
            if (queue.sent.empty()) return;
            next = queue.sent.front();
            // Taken off before it runs: a procedure that sends or pumps messages gets back into
            // this function and must not find it again.
            queue.sent.pop_front();
        }
        LRESULT result = 0;
        if (next->work)
            next->work();
        else if (const WindowPtr window = objectOf<Window>(next->window))
            result = callProcedure(window, next->message, next->wParam, next->lParam);
        // Done is set even if the window is gone, with result 0, or the sender would not wake.
        Guard guard(lock());
        next->result = result;
        next->done = true;
        queue.lastWork = Clock::now();
        if (next->sender) next->sender->wake.notify_all();
    }
}

// Runs the work directly for a window of this thread, an unknown one or one without a queue.
// Otherwise it returns once the work is done, so the work may refer to the caller's locals. If the
// other thread has ended, the work is dropped.
void runOn(HWND window, std::function<void()> work) {
    const WindowPtr target = windowOf(window);
    const auto own = thisQueue();
    if (!target || !target->queue || target->queue == own) return work();
    const auto message = std::make_shared<Sent>();
    message->work = std::move(work);
    message->sender = own;
    {
        Guard guard(lock());
        if (target->queue->ended) return;
        hand(target->queue, message);
    }
    waitForAnswer(*own, *message);
}

// Queued even for a window of the calling thread, and run at that thread's next answerSent. What
// the work refers to must outlive this call.
void postWork(HWND window, std::function<void()> work) {
    const WindowPtr target = windowOf(window);
    if (!target || !target->queue) return;
    const auto message = std::make_shared<Sent>();
    message->work = std::move(work);
    Guard guard(lock());
    if (!target->queue->ended) hand(target->queue, message);
}

// Empties the queues but leaves them in place. Sent entries stay, because their senders are still
// waiting for done.
static const bool resetRegistered = onReset([] {
    for (const auto& queue : allQueues()) {
        Guard guard(lock());
        queue->posted.clear();
        queue->input.clear();
        queue->ready.reset();
        queue->timers.clear();
        queue->quit.reset();
        queue->modals.clear();
        queue->focus = queue->active = queue->capture = nullptr;
        queue->down.fill(false);
        queue->helpMode = false;
    }
});

}  // namespace platform::window

using namespace platform;
using namespace platform::window;

// A window without a queue, such as the desktop, is called directly on any thread. The answer is 0
// for an unknown window, or when the other thread ends before it replies.
LRESULT SendMessageW(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const WindowPtr target = windowOf(window);
    if (!target) return 0;
    const auto own = thisQueue();
    if (!target->queue || target->queue == own) return callProcedure(target, message, wParam, lParam);
    const auto sent = std::make_shared<Sent>();
    sent->window = window;
    sent->message = message;
    sent->wParam = wParam;
    sent->lParam = lParam;
    sent->sender = own;
    {
        Guard guard(lock());
        if (target->queue->ended) return 0;
        hand(target->queue, sent);
    }
    waitForAnswer(*own, *sent);
    return sent->result;
}

BOOL PostMessageW(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!window) return PostThreadMessageW(GetCurrentThreadId(), message, wParam, lParam);
    const WindowPtr target = windowOf(window);
    if (!target || !target->queue) return FALSE;
    Guard guard(lock());
    target->queue->posted.push_back(make(window, message, wParam, lParam));
    target->queue->wakeUp();
    return TRUE;
}

// The calling thread gets a queue if it has none; another thread must already have one. The window
// is null, so DispatchMessageW does nothing with such a message and the loop must look at it
// itself.
BOOL PostThreadMessageW(DWORD thread, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto queue = thread == GetCurrentThreadId() ? thisQueue() : queueOfThread(thread);
    if (!queue) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    Guard guard(lock());
    queue->posted.push_back(make(nullptr, message, wParam, lParam));
    queue->wakeUp();
    return TRUE;
}

// Only notes the code, which take later turns into WM_QUIT. A second call before that replaces the
// first.
void PostQuitMessage(int exitCode) {
    Guard guard(lock());
    thisQueue()->quit = exitCode;
}

BOOL GetMessageW(LPMSG message, HWND window, UINT first, UINT last) {
    const auto queue = thisQueue();
    while (true) {
        // Must be read before take: a message that arrives after the look then differs from this
        // number, and waitForWork returns at once.
        const std::uint64_t seen = queue->changes;
        if (take(*queue, *message, window, first, last, true)) break;
        present();
        // Without a hook the default answer applies: nothing done, sleep for an hour at most.
        const IdleAnswer idle = idleHook ? idleHook(*queue) : IdleAnswer{};
        if (!idle.acted) {
            waitForWork(*queue, seen, idle.sleep);
        } else if (first == 0 && last == 0) {  // the loop around this call looks at what has changed
            *message = make(nullptr, WM_NULL);
            break;
        }
    }
    // Timers and painting don't count as work, so a ticking timer alone leaves lastWork as it is.
    if (message->message != WM_TIMER && message->message != WM_PAINT) queue->lastWork = Clock::now();
    return message->message != WM_QUIT;
}

BOOL PeekMessageW(LPMSG message, HWND window, UINT first, UINT last, UINT remove) {
    const auto queue = thisQueue();
    const bool found = take(*queue, *message, window, first, last, (remove & PM_REMOVE) != 0);
    if (!found) present();
    return found;
}

BOOL TranslateMessage(const MSG* message) {
    if (message->message != WM_KEYDOWN && message->message != WM_SYSKEYDOWN) return FALSE;
    const auto queue = thisQueue();
    Guard guard(lock());
    // Taking the text out makes a second call for the same key add nothing.
    const std::u16string text = std::exchange(queue->keyText, {});
    const UINT kind = message->message == WM_KEYDOWN ? WM_CHAR : WM_SYSCHAR;
    // Backwards, because each unit goes to the front: for "ab", b is put first and a before it, so
    // a is read first. A character of two UTF-16 units makes two messages.
    for (auto unit = text.rbegin(); unit != text.rend(); ++unit)  // before all else that waits
        queue->posted.push_front(make(message->hwnd, kind, *unit, message->lParam));
    return !text.empty();
}

LRESULT DispatchMessageW(const MSG* message) {
    if (message->message == WM_TIMER && message->lParam != 0) {
        const auto procedure = reinterpret_cast<TIMERPROC>(message->lParam);
        const auto queue = thisQueue();
        {
            Guard guard(lock());  // only a procedure that a timer really has is called
            if (std::none_of(queue->timers.begin(), queue->timers.end(),
                             [&](const Timer& timer) { return timer.procedure == procedure; }))
                return 0;
        }
        procedure(message->hwnd, WM_TIMER, message->wParam, ticks());
        return 0;
    }
    // Comes after the timer branch, since a timer without a window has only its procedure to go
    // to.
    if (!message->hwnd) return 0;
    if (message->message == WM_PAINT) {
        paintNow(message->hwnd);
        return 0;
    }
    const WindowPtr window = windowOf(message->hwnd);
    return window ? callProcedure(window, message->message, message->wParam, message->lParam) : 0;
}

LRESULT CallWindowProcW(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return procedure ? procedure(window, message, wParam, lParam) : 0;
}

UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC procedure) {
    const WindowPtr target = window ? windowOf(window) : nullptr;
    if (window && !target) return 0;
    Guard guard(lock());
    // A timer belongs to the window's thread, which need not be the caller's.
    const auto queue = target && target->queue ? target->queue : thisQueue();
    const auto same = [&](const Timer& timer) { return timer.window == window && timer.id == id; };
    // Without a window, an id that matches a running timer replaces it, and any other gets a new
    // number.
    if (!window && std::none_of(queue->timers.begin(), queue->timers.end(), same)) id = nextTimerId++;
    std::erase_if(queue->timers, same);
    // At least 10 ms: an interval of 0 would be due at every look.
    const auto interval = std::chrono::milliseconds(std::max(milliseconds, 10u));
    queue->timers.push_back({window, id, interval, Clock::now() + interval, procedure});
    // A sleeping thread worked out its deadline without this timer and must do so again.
    queue->wakeUp();
    // 0 would mean failure, so a window's timer 0 reports 1, though it is stored under 0.
    return id != 0 ? id : 1;
}

BOOL KillTimer(HWND window, UINT_PTR id) {
    Guard guard(lock());
    for (const auto& queue : allQueues())
        if (std::erase_if(queue->timers,
                          [&](const Timer& timer) { return timer.window == window && timer.id == id; }) > 0) {
            // takeTimer doesn't queue its messages, so this removes WM_TIMER messages that were
            // posted explicitly.
            std::erase_if(queue->posted, [&](const MSG& message) {
                return message.hwnd == window && message.message == WM_TIMER && message.wParam == id;
            });
            return TRUE;
        }
    return FALSE;
}
