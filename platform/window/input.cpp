// From what mouse and keyboard do to the messages that windows get.
#include <algorithm>
#include <cstdlib>

#include "draw/screen.h"
#include "kernel/machine.h"
#include "window/core.h"
#include "window/display.h"
#include "window/queue.h"

namespace platform::window {
namespace {

// Turns raw input into window messages in two steps. postInput stamps an input with the time and
// appends it to the queue of the window's thread; messageFor later makes at most one message of
// it, updating the queue's key state and sending activation and cursor messages on the way. Help
// mode, a modal dialog or a refused activation can use an input up, so it may give no message. The
// pointer's place, tracked window and cursor are shared by all queues and guarded by lock(), which
// a thread may take again while it holds it.
struct Pointer {
    POINT position{};
    HWND tracked = nullptr;  // wants to know when the pointer leaves it
    HCURSOR cursor = nullptr;
};
Pointer pointer;  // guarded by lock()

POINT pointerPlace() {
    Guard guard(lock());
    return pointer.position;
}

DWORD ticks() {
    // Cut to 32 bits, the count starts again after some 49 days. Unsigned differences survive
    // that: from 4294967200 to 100 is 196, so isQuickSecond stays right.
    return static_cast<DWORD>(
        std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now().time_since_epoch()).count());
}

LPARAM packed(POINT point) {
    // The casts keep the low 16 bits, so -5 travels as 0xFFFB and GET_X_LPARAM makes it -5 again.
    return MAKELPARAM(static_cast<WORD>(point.x), static_cast<WORD>(point.y));
}

/// The pixel under the pointer as the window counts it.
POINT inClient(const Window& window, POINT screen) {
    Guard guard(lock());
    const QRect client = clientOnScreen(window);
    const int x = screen.x - client.x();
    return {window.isMirrored() ? client.width() - 1 - x : x, screen.y - client.y()};
}

void leaveTracked(HWND now) {
    Guard guard(lock());
    if (!pointer.tracked || pointer.tracked == now) return;
    // Clearing the field gives one WM_MOUSELEAVE for each request; the window has to call
    // TrackMouseEvent again for another.
    PostMessageW(std::exchange(pointer.tracked, nullptr), WM_MOUSELEAVE, 0, 0);
}

WPARAM heldKeys(const Queue& queue) {
    return (queue.down[VK_LBUTTON] ? MK_LBUTTON : 0) | (queue.down[VK_SHIFT] ? MK_SHIFT : 0) |
           (queue.down[VK_CONTROL] ? MK_CONTROL : 0);
}

UINT clientMessage(const Input& input) {
    const bool left = input.key == VK_LBUTTON;
    switch (input.kind) {
        case Input::ButtonDown:
            return left ? WM_LBUTTONDOWN : WM_RBUTTONDOWN;
        case Input::ButtonUp:
            return left ? WM_LBUTTONUP : WM_RBUTTONUP;
        case Input::Wheel:
            return WM_MOUSEWHEEL;
        default:
            return WM_MOUSEMOVE;
    }
}

/// The same happening on a window's frame.
UINT frameMessage(UINT message) {
    // Works because both ranges have the same order: WM_LBUTTONDOWN is WM_MOUSEMOVE + 1, and
    // WM_NCLBUTTONDOWN is WM_NCMOUSEMOVE + 1.
    return message - WM_MOUSEMOVE + WM_NCMOUSEMOVE;
}

bool isQuickSecond(const MSG& last, const MSG& down) {
    constexpr draw::Pixels kNear{4};
    // Windows aren't compared here: isDoubleClick does that itself, while wasForList needs a pair
    // of presses on two different windows.
    return last.message == down.message && down.time - last.time <= 500 &&
           std::abs(last.pt.x - down.pt.x) <= kNear && std::abs(last.pt.y - down.pt.y) <= kNear;
}

bool isDoubleClick(Queue& queue, const MSG& down) {
    const MSG last = std::exchange(queue.lastDown, down);
    const bool again = last.hwnd == down.hwnd && isQuickSecond(last, down);
    // Of presses at 0, 200 and 400 ms the second is double, the third single, and a fourth at 600
    // double again.
    if (again) queue.lastDown = {};  // a third click starts anew
    return again;
}

/// The first click of a double one closed the list that dropped down: what lies below it isn't meant.
bool wasForList(Queue& queue, const MSG& down) {
    const WindowPtr list = windowOf(queue.lastDown.hwnd);
    Guard guard(lock());
    // The last press must have gone to a top-level window that is hidden by now and whose area
    // holds the new press. mouseMessage has to ask this before isDoubleClick, which overwrites
    // lastDown.
    if (!list || list->isChild() || list->isVisible() || !isQuickSecond(queue.lastDown, down) ||
        !screenArea(*list).contains(down.pt.x, down.pt.y))
        return false;
    queue.lastDown = {};
    return true;
}

/// The innermost window at a place, whether it would take the mouse or not: help is asked about those too.
HWND deepestAt(HWND handle, POINT screen) {
    const WindowPtr window = windowOf(handle);
    Guard guard(lock());
    if (!window) return nullptr;
    HWND found = handle;
    for (const auto& child : window->children) {
        if (!child->isVisible() || !screenArea(*child).contains(screen.x, screen.y)) continue;
        found = deepestAt(child->handle, screen);
        // A group box lies over what it holds: the smaller window is meant.
        for (const auto& other : window->children)
            if (other != child && other->isVisible() && screenArea(*other).contains(screen.x, screen.y) &&
                screenArea(*child).contains(screenArea(*other)))
                found = deepestAt(other->handle, screen);
        break;
    }
    return found;
}

bool takenForHelp(Queue& queue, const Input& input) {
    if (!queue.helpMode || input.kind == Input::Move) return false;
    if (input.kind == Input::ButtonDown) return true;
    // The press was swallowed above; the release or a turn of the wheel ends the mode. It is
    // cleared before askHelp, whose WM_HELP runs program code that may handle more input.
    queue.helpMode = false;
    const HWND target = deepestAt(topLevelOf(windowUnder(input.position, nullptr)), input.position);
    if (target) askHelp(target, input.position);
    return true;
}

/// A click brings its window to the front, unless the window declines. False: the click ends there.
bool activatedBy(HWND target, int hit, UINT message) {
    const HWND top = topLevelOf(target);
    const WindowPtr window = windowOf(top);
    if (!window || GetActiveWindow() == top || (window->extendedStyle & WS_EX_NOACTIVATE) != 0) return true;
    const auto answer = SendMessageW(target, WM_MOUSEACTIVATE, reinterpret_cast<WPARAM>(top),
                                     MAKELPARAM(static_cast<WORD>(hit), static_cast<WORD>(message)));
    // Activating and passing the click on are separate answers: MA_ACTIVATEANDEAT activates but
    // ends the click, MA_NOACTIVATE does the reverse. Any other answer does both.
    if (answer != MA_NOACTIVATE && answer != MA_NOACTIVATEANDEAT) activate(top, WA_CLICKACTIVE);
    return answer != MA_ACTIVATEANDEAT && answer != MA_NOACTIVATEANDEAT;
}

/// A click on a window that waits for a dialog brings that dialog to the front.
void showModalOf(const Queue& queue) {
    if (!queue.modals.empty()) activate(queue.modals.back(), WA_CLICKACTIVE);
    MessageBeep(MB_OK);
}

std::optional<MSG> mouseMessage(Queue& queue, const Input& input) {
    int hit = HTCLIENT;
    const bool captured = queue.capture != nullptr && IsWindow(queue.capture);
    const HWND target = captured ? queue.capture : windowUnder(input.position, &hit);
    // Noted before the early returns, so key state stays right for clicks that are swallowed, and
    // heldKeys has MK_LBUTTON in WM_LBUTTONDOWN but not in WM_LBUTTONUP.
    if (input.kind == Input::ButtonDown || input.kind == Input::ButtonUp)
        queue.down[static_cast<std::size_t>(input.key & 0xFF)] = input.kind == Input::ButtonDown;
    if (!captured) leaveTracked(hit == HTCLIENT ? target : nullptr);
    const WindowPtr window = target ? objectOf<Window>(target) : nullptr;
    if (!window) return {};
    // Capture, focus and key state belong to a queue, so the input is handed on raw and judged
    // anew by the queue that owns the window.
    if (window->queue.get() != &queue) {  // it went to another thread's window on the way
        Guard guard(lock());
        if (window->queue) window->queue->input.push_back(input), window->queue->wakeUp();
        return {};
    }
    if (hit == HTNOWHERE) {
        if (input.kind == Input::ButtonDown) showModalOf(queue);
        return {};
    }
    if (takenForHelp(queue, input)) return {};
    UINT message = clientMessage(input);
    if (input.kind == Input::ButtonDown && !captured && !activatedBy(target, hit, message)) return {};
    if (!captured && input.kind != Input::Wheel)
        SendMessageW(target, WM_SETCURSOR, reinterpret_cast<WPARAM>(target),
                     MAKELPARAM(static_cast<WORD>(hit), static_cast<WORD>(message)));
    // The messages sent above run program code, which may have destroyed the target.
    if (!IsWindow(target)) return {};
    MSG result{target, message, heldKeys(queue), packed(input.position), input.time, input.position};
    if (input.kind == Input::ButtonDown && wasForList(queue, result)) return {};
    const bool doubled = input.kind == Input::ButtonDown && isDoubleClick(queue, result);
    if (input.kind == Input::Wheel) {
        result.wParam = MAKEWPARAM(static_cast<WORD>(heldKeys(queue)), static_cast<WORD>(input.delta));
    } else if (hit == HTCLIENT) {
        result.lParam = packed(inClient(*window, input.position));
        if (doubled && (window->windowClass->style & CS_DBLCLKS) != 0 && message == WM_LBUTTONDOWN)
            result.message = WM_LBUTTONDBLCLK;
    } else {
        result.message = doubled && message == WM_LBUTTONDOWN ? WM_NCLBUTTONDBLCLK : frameMessage(message);
        result.wParam = static_cast<WPARAM>(hit);
    }
    return result;
}

std::optional<MSG> keyMessage(Queue& queue, const Input& input) {
    const bool down = input.kind == Input::KeyDown;
    const bool was = std::exchange(queue.down[static_cast<std::size_t>(input.key & 0xFF)], down);
    if (down) queue.keyText = input.text;
    if (down && input.key == VK_ESCAPE && std::exchange(queue.helpMode, false)) return {};
    const HWND target = queue.focus ? queue.focus : queue.active;
    if (!target) return {};
    // Ctrl with Alt is how AltGr arrives, and that types characters. Alt itself is named apart
    // because on its release it is no longer down.
    const bool system = (queue.down[VK_MENU] && !queue.down[VK_CONTROL]) || input.key == VK_MENU;
    const UINT message = down ? (system ? WM_SYSKEYDOWN : WM_KEYDOWN) : (system ? WM_SYSKEYUP : WM_KEYUP);
    // Bit 0 is a repeat count of 1, bit 29 Alt held, bit 30 down before, bit 31 a release. Alt+F
    // repeating gives 0x60000001, a plain release 0xC0000001.
    const auto flags =
        1u | (system && input.key != VK_MENU ? 1u << 29 : 0) | (was ? 1u << 30 : 0) | (down ? 0 : 1u << 31);
    return MSG{target,     message,       static_cast<WPARAM>(input.key), static_cast<LPARAM>(flags),
               input.time, pointerPlace()};
}

static const bool resetRegistered = onReset([] { pointer = {}; });

}  // namespace

void postInput(HWND topLevel, Input input) {
    const WindowPtr window = topLevel ? objectOf<Window>(topLevel) : nullptr;
    if (!window || !window->queue) return;
    const bool key = input.kind == Input::KeyDown || input.kind == Input::KeyUp;
    input.time = ticks();
    Guard guard(lock());
    if (!key) pointer.position = input.position;
    auto& waiting = window->queue->input;
    // Moves merge only with a move at the very end: move, move, press, move leaves move, press,
    // move, so a press keeps its place in the order.
    if (input.kind == Input::Move && !waiting.empty() && waiting.back().kind == Input::Move)
        waiting.pop_back();
    waiting.push_back(std::move(input));
    window->queue->wakeUp();
}

std::optional<MSG> messageFor(Queue& queue, const Input& input) {
    for (const int key : input.lifted) queue.down[static_cast<std::size_t>(key)] = false;
    return input.kind == Input::KeyDown || input.kind == Input::KeyUp ? keyMessage(queue, input)
                                                                      : mouseMessage(queue, input);
}

void askHelp(HWND about, POINT position) {
    HELPINFO help{sizeof(HELPINFO), HELPINFO_WINDOW, GetDlgCtrlID(about), about, 0, position};
    SendMessageW(about, WM_HELP, 0, reinterpret_cast<LPARAM>(&help));
}

}  // namespace platform::window

using namespace platform;
using namespace platform::window;

SHORT GetKeyState(int key) {
    const auto queue = thisQueue();
    // Tells the state as of the last input taken from the queue, not of the keyboard now. 0x8000
    // makes the SHORT negative, which callers test for.
    return key >= 0 && key < 256 && queue->down[static_cast<std::size_t>(key)] ? static_cast<SHORT>(0x8000)
                                                                               : 0;
}

BOOL GetCursorPos(LPPOINT position) {
    if (!position) return FALSE;
    *position = pointerPlace();
    return TRUE;
}

BOOL TrackMouseEvent(TRACKMOUSEEVENT* event) {
    if (!event || event->cbSize < sizeof(TRACKMOUSEEVENT)) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    if (!windowOf(event->hwndTrack)) return FALSE;
    if ((event->dwFlags & TME_LEAVE) == 0) return TRUE;
    const bool inside = windowUnder(pointerPlace(), nullptr) == event->hwndTrack;
    Guard guard(lock());
    pointer.tracked = event->hwndTrack;
    // If the pointer is already outside, no later move may reveal that it left, so the message is
    // posted at once.
    if (!inside) leaveTracked(nullptr);
    return TRUE;
}

HCURSOR SetCursor(HCURSOR cursor) {
    const HCURSOR old = [&] {
        Guard guard(lock());
        return std::exchange(pointer.cursor, cursor);
    }();
    // mouseMessage sends WM_SETCURSOR for moves too, so the display is told only of changes, and
    // with the lock open.
    if (old != cursor) setDisplayCursor(cursor);
    return old;
}
