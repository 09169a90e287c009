// Which window is active, which has the focus, which holds the mouse.
#include <algorithm>
#include <atomic>

#include "kernel/machine.h"
#include "window/core.h"
#include "window/queue.h"

namespace platform::window {
namespace {

// Shared by all threads, while the active window, focus and capture are kept in each thread's own
// queue.
std::atomic<HWND> foreground = nullptr;

void captionChanged(HWND handle) {
    const WindowPtr window = handle ? objectOf<Window>(handle) : nullptr;
    Guard guard(lock());
    // A window without a frame has no caption to repaint.
    if (!window || !window->queue || frameOf(*window).isNull()) return;
    window->frameDirty = true;
    window->queue->paintPending = true;
    // The window may belong to a thread that is waiting; without this it would paint its new
    // caption only at its next message.
    window->queue->wakeUp();
}

bool canTakeFocus(const Window& window) {
    return isUsable(window) && !window.beingDestroyed;
}

/// A dialog that the focus leaves remembers where it was.
void rememberFocus(HWND focus, HWND next) {
    const WindowPtr window = focus ? objectOf<Window>(focus) : nullptr;
    Guard guard(lock());
    // A move within the same top-level window is not remembered, only one that leaves it.
    if (!window || topLevelOf(next) == topLevelOf(focus)) return;
    if (const auto& dialog = topLevel(*window).dialog; dialog && window->isChild())
        dialog->savedFocus = focus;
}

// Sets the new focus before it sends a message, so handlers that ask for the focus already see it.
// A handler may move the focus again; the nested call then finishes its own work, and the checks
// against next keep this one from announcing a focus that has gone.
void moveFocus(Queue& queue, HWND next) {
    const HWND old = std::exchange(queue.focus, next);
    if (old == next) return;
    rememberFocus(old, next);
    if (IsWindow(old)) SendMessageW(old, WM_KILLFOCUS, reinterpret_cast<WPARAM>(next), 0);
    if (next && queue.focus == next) SendMessageW(next, WM_SETFOCUS, reinterpret_cast<WPARAM>(old), 0);
    if (next && queue.focus == next) showDefaultButton(next);
}

/// Another thread's window took over: this thread has neither an active window nor a focus now.
void deactivate(HWND handle) {
    const auto queue = thisQueue();
    // Runs as posted work, so things may have changed since: the thread may have another active
    // window by now, or this one may be in front again. Either way there is nothing left to do.
    if (queue->active != handle || foreground == handle) return;
    queue->active = nullptr;
    SendMessageW(handle, WM_NCACTIVATE, FALSE, 0);
    SendMessageW(handle, WM_ACTIVATE, WA_INACTIVE, 0);
    // One of the two messages may have led to a new active window, whose focus must stay.
    if (!queue->active) moveFocus(*queue, nullptr);
}

static const bool resetRegistered = onReset([] { foreground = nullptr; });

}  // namespace

// Brings a top-level window to the front and makes it its thread's active one; how goes into
// WM_ACTIVATE. Child, hidden and unusable windows are passed over without a sign to the caller.
void activate(HWND handle, int how) {
    const WindowPtr window = handle ? objectOf<Window>(handle) : nullptr;
    if (!window || window->isChild() || !window->queue || !window->isVisible() || !isUsable(*window)) return;
    // Queue state is changed by its own thread, so the whole call is repeated there, checks
    // included. Until then the foreground stays as it was.
    if (window->queue != thisQueue()) return postWork(handle, [=] { activate(handle, how); });
    Queue& queue = *window->queue;
    const HWND old = queue.active;
    const HWND before = foreground.exchange(handle);
    if (before != handle) captionChanged(before), captionChanged(handle);
    // If the window in front before was this thread's active one, it hears of the change directly
    // below. Otherwise its own thread has to be told.
    if (before != handle && before != old && IsWindow(before)) postWork(before, [=] { deactivate(before); });
    // The window can be active in its thread and yet not in front. Then only the foreground
    // changes, and a deactivate still on its way finds the window in front again and does nothing.
    if (old == handle) return;
    queue.active = handle;
    if (IsWindow(old)) {
        SendMessageW(old, WM_NCACTIVATE, FALSE, 0);
        SendMessageW(old, WM_ACTIVATE, WA_INACTIVE, reinterpret_cast<LPARAM>(handle));
    }
    // A handler of the old window may have activated another one, which then wins.
    if (queue.active != handle) return;
    // Only raises the window: SWP_NOACTIVATE keeps this from starting another activation.
    SetWindowPos(handle, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | SWP_NOSENDCHANGING);
    SendMessageW(handle, WM_NCACTIVATE, TRUE, 0);
    SendMessageW(handle, WM_ACTIVATE, static_cast<WPARAM>(how), reinterpret_cast<LPARAM>(old));
}

// Finds a successor for an active window that is going away: its owner if that fits, else the
// first fitting top-level window. The choice is made under the lock, the messages go out after it.
void activateNext(Window& leaving) {
    HWND next = nullptr;
    const auto queue = leaving.queue;
    {
        Guard guard(lock());
        if (!queue || queue->active != leaving.handle) return;
        const auto fits = [&](const Window& one) {
            return &one != &leaving && one.queue && one.isVisible() && isUsable(one) && !one.beingDestroyed &&
                   !one.isPassing();
        };
        const WindowPtr owner = leaving.owner ? objectOf<Window>(leaving.owner) : nullptr;
        const auto& all = desktop()->children;
        const auto found =
            std::find_if(all.begin(), all.end(), [&](const WindowPtr& one) { return fits(*one); });
        if (owner && fits(*owner))
            next = owner->handle;
        else if (found != all.end())
            next = (*found)->handle;
        // With a successor the old value stays, because activate compares against it to see whom
        // to tell.
        if (foreground == leaving.handle && !next) foreground = nullptr;
    }
    const WindowPtr window = next ? objectOf<Window>(next) : nullptr;
    // When the successor lives in another thread, activate only posts work there, so this thread
    // gives up its active window and focus at once.
    if (queue == thisQueue() && (!window || window->queue != queue)) {
        queue->active = nullptr;
        moveFocus(*queue, nullptr);
    }
    if (window) activate(next, WA_ACTIVE);
}

void releaseInput(Window& leaving) {
    for (HWND* held : {&leaving.queue->focus, &leaving.queue->active, &leaving.queue->capture})
        if (*held == leaving.handle) *held = nullptr;
    // A failed exchange writes the current foreground into its first argument, so a copy is passed
    // to keep leaving.handle intact.
    HWND inFront = leaving.handle;
    foreground.compare_exchange_strong(inFront, nullptr);
}

}  // namespace platform::window

using namespace platform;
using namespace platform::window;

HWND GetFocus() {
    return thisQueue()->focus;
}

HWND SetFocus(HWND handle) {
    const auto queue = thisQueue();
    const HWND old = queue->focus;
    if (!handle) {
        moveFocus(*queue, nullptr);
        return old;
    }
    const WindowPtr window = windowOf(handle);
    // Focus can't be given to another thread's window; such a call changes nothing and returns
    // null.
    if (!window || window->queue != queue || !canTakeFocus(*window)) return nullptr;
    const HWND top = topLevelOf(handle);
    // Activation comes first, as its messages may set a focus of their own; moveFocus then has the
    // last word.
    if (queue->active != top && IsWindowVisible(top)) activate(top, WA_ACTIVE);
    moveFocus(*queue, handle);
    return old;
}

HWND GetActiveWindow() {
    return thisQueue()->active;
}

HWND GetForegroundWindow() {
    if (const HWND inFront = foreground; IsWindow(inFront)) return inFront;
    Guard guard(lock());
    for (const auto& window : desktop()->children)
        if (window->isVisible()) return window->handle;
    return desktop()->handle;  // somebody always is in front
}

BOOL SetForegroundWindow(HWND window) {
    const HWND top = topLevelOf(window);
    if (!IsWindowVisible(top)) return FALSE;
    activate(top, WA_ACTIVE);
    return TRUE;
}

BOOL EnableWindow(HWND handle, BOOL enable) {
    const WindowPtr window = windowOf(handle);
    if (!window) return FALSE;
    const auto tell = [=] {
        if (!enable) SendMessageW(handle, WM_CANCELMODE, 0, 0);
        if (!enable && window->isChild() && GetFocus() == handle) SetFocus(nullptr);
        SendMessageW(handle, WM_ENABLE, enable != FALSE, 0);
    };
    bool wasDisabled = false;
    {
        Guard guard(lock());
        wasDisabled = (window->style & WS_DISABLED) != 0;
        // No change, no messages: enabling an enabled window compares false with false and returns
        // FALSE.
        if (wasDisabled == !enable) return wasDisabled;
        // Set before tell runs, so the handlers already see the new state.
        window->style = enable ? window->style & ~WS_DISABLED : window->style | WS_DISABLED;
    }
    // The owner's thread may be waiting for the very dialog that disables it: it hears of it later.
    if (window->queue && window->queue != thisQueue())
        postWork(handle, tell);
    else
        tell();
    return wasDisabled;
}

HWND GetCapture() {
    return thisQueue()->capture;
}

HWND SetCapture(HWND window) {
    const auto queue = thisQueue();
    // Exchanged before the message, so that GetCapture gives the new holder inside
    // WM_CAPTURECHANGED.
    const HWND old = std::exchange(queue->capture, window);
    if (old && old != window && IsWindow(old))
        SendMessageW(old, WM_CAPTURECHANGED, 0, reinterpret_cast<LPARAM>(window));
    return old;
}

BOOL ReleaseCapture() {
    SetCapture(nullptr);
    return TRUE;
}
