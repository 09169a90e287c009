// What a window does when its own procedure leaves a message to the system.
#include <algorithm>
#include <optional>

#include "kernel/text.h"
#include "window/core.h"
#include "window/queue.h"

namespace platform::window {

LRESULT controlColour(UINT message, HDC context) {
    // The brush returned has the same colour as the text background set in the context, so letters
    // don't stand in boxes of another shade.
    const bool field = message == WM_CTLCOLOREDIT || message == WM_CTLCOLORLISTBOX;
    const int back = field ? COLOR_WINDOW : message == WM_CTLCOLORSCROLLBAR ? COLOR_SCROLLBAR : COLOR_BTNFACE;
    SetTextColor(context, GetSysColor(COLOR_WINDOWTEXT));
    SetBkColor(context, GetSysColor(back));
    return reinterpret_cast<LRESULT>(GetSysColorBrush(back));
}

namespace {

void setText(Window& window, LPCWSTR text) {
    Guard guard(lock());
    // Null counts as a resource number too, so both null and a number give an empty text.
    window.text = IS_INTRESOURCE(text) ? std::u16string() : std::u16string(text);
    // WS_CAPTION is made of two bits, one of them WS_BORDER, so the whole mask is compared; a
    // window with just a border has no title to repaint. The desktop has no queue.
    if ((window.style & WS_CAPTION) != WS_CAPTION || !window.queue) return;
    // Nothing is painted here, because the lock is held and painting may run window procedures.
    // The window and its queue are only marked.
    window.frameDirty = true;
    window.queue->paintPending = true;
    window.queue->wakeUp();
}

LRESULT getText(const Window& window, WPARAM room, LPARAM buffer) {
    if (room == 0 || buffer == 0) return 0;
    Guard guard(lock());
    auto* target = reinterpret_cast<WCHAR*>(buffer);
    // The room includes the closing zero: "Hello" with room for 4 gives "Hel", the zero and a
    // result of 3. Room 0 was turned away above, as room - 1 would wrap round.
    const std::size_t count = std::min<std::size_t>(window.text.size(), room - 1);
    std::copy_n(window.text.begin(), count, target);
    target[count] = 0;
    return static_cast<LRESULT>(count);
}

LRESULT eraseBackground(const Window& window, HDC context) {
    HBRUSH brush = window.windowClass ? window.windowClass->background : nullptr;
    // The 0 tells the sender that the background was not erased.
    if (!brush) return 0;
    // A small value is a system colour plus one, as registerOwn stores it: 16 stands for colour
    // index 15.
    if (IS_INTRESOURCE(brush))
        brush = GetSysColorBrush(static_cast<int>(reinterpret_cast<std::intptr_t>(brush)) - 1);
    RECT area{};
    GetClientRect(window.handle, &area);
    FillRect(context, &area, brush);
    return 1;
}

void tellMovedAndSized(HWND window, const WINDOWPOS& place) {
    // WM_MOVE and WM_SIZE arise only from this answer to WM_WINDOWPOSCHANGED, as far as this
    // procedure goes. A window procedure that keeps that message to itself doesn't get them from
    // here.
    RECT client{};
    GetClientRect(window, &client);
    if ((place.flags & SWP_NOMOVE) == 0)
        SendMessageW(window, WM_MOVE, 0, MAKELPARAM(static_cast<WORD>(place.x), static_cast<WORD>(place.y)));
    // A changed frame can alter the client area while the outer size stays, so SWP_FRAMECHANGED
    // brings a WM_SIZE even with SWP_NOSIZE.
    if ((place.flags & SWP_NOSIZE) == 0 || (place.flags & SWP_FRAMECHANGED) != 0)
        SendMessageW(window, WM_SIZE, 0,
                     MAKELPARAM(static_cast<WORD>(client.right), static_cast<WORD>(client.bottom)));
}

LRESULT setCursor(const Window& window, WPARAM about, LPARAM where) {
    const HWND parent = window.isChild() ? GetParent(window.handle) : nullptr;
    // The parent is asked first, and its default answer asks its own parent in turn, so the
    // outermost window has the first say. A nonzero answer means the cursor is settled.
    if (parent && SendMessageW(parent, WM_SETCURSOR, about, where) != 0) return TRUE;
    if (reinterpret_cast<HWND>(about) != window.handle) return FALSE;  // only asked for one of its children
    const HCURSOR own = window.windowClass ? window.windowClass->cursor : nullptr;
    // The low word is the hit-test code. The class cursor holds only in the client area; over the
    // frame, or with no class cursor, it is the arrow.
    SetCursor(static_cast<SHORT>(LOWORD(where)) == HTCLIENT && own ? own : LoadCursorW(nullptr, IDC_ARROW));
    return FALSE;
}

LRESULT systemCommand(HWND window, WPARAM command) {
    // The low four bits of a system command are used by the system itself, so they are masked off
    // before comparing.
    if ((command & 0xFFF0) == SC_CLOSE) {
        // The desktop can ask a window to close that waits for its dialog.
        if (!IsWindowEnabled(window)) return MessageBeep(MB_OK), 0;
        SendMessageW(window, WM_CLOSE, 0, 0);
    }
    if ((command & 0xFFF0) == SC_CONTEXTHELP) thisQueue()->helpMode = true;
    return 0;
}

LRESULT key(const Window& window, UINT message, WPARAM pressed) {
    if (message == WM_KEYDOWN && pressed == VK_F1) {
        POINT position{};
        GetCursorPos(&position);
        askHelp(window.handle, position);
    }
    // The focus is often in a child, hence the way up to the top-level window. The command is
    // posted, so this key message is finished before the closing starts.
    if (message == WM_SYSKEYDOWN && pressed == VK_F4)
        PostMessageW(topLevelOf(window.handle), WM_SYSCOMMAND, SC_CLOSE, 0);
    return 0;
}

/// What a window doesn't know itself its parent may.
LRESULT passUp(const Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    // GetParent would give the owner of a popup, so only real children pass a message on. Since
    // each parent's default does the same, a message climbs until someone handles it or a
    // top-level window ends it with 0.
    const HWND parent = window.isChild() ? GetParent(window.handle) : nullptr;
    return parent ? SendMessageW(parent, message, wParam, lParam) : 0;
}

LRESULT exchangeIcon(Window& window, LPARAM icon) {
    // The former icon goes back to the sender and is not destroyed here.
    return reinterpret_cast<LRESULT>(std::exchange(window.icon, reinterpret_cast<HICON>(icon)));
}

// Each answers the messages of its subject; null: the message is about something else.

std::optional<LRESULT> answerState(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_NCCREATE:
            setText(window, reinterpret_cast<CREATESTRUCTW*>(lParam)->lpszName);
            // FALSE would refuse the creation of the window.
            return TRUE;
        case WM_SETTEXT:
            setText(window, reinterpret_cast<LPCWSTR>(lParam));
            return TRUE;
        case WM_GETTEXT:
            return getText(window, wParam, lParam);
        case WM_GETTEXTLENGTH:
            return static_cast<LRESULT>(window.text.size());
        case WM_SETICON:
            return exchangeIcon(window, lParam);
        case WM_CLOSE:
            DestroyWindow(window.handle);
            return 0;
        case WM_SYSCOMMAND:
            return systemCommand(window.handle, wParam);
        case WM_WINDOWPOSCHANGED:
            tellMovedAndSized(window.handle, *reinterpret_cast<const WINDOWPOS*>(lParam));
            return 0;
        default:
            return std::nullopt;
    }
}

std::optional<LRESULT> answerPainting(Window& window, UINT message, WPARAM wParam, LPARAM) {
    switch (message) {
        case WM_PAINT: {
            PAINTSTRUCT paint;
            // The pair marks the update region as painted; without it the window would be asked to
            // paint again and again. BeginPaint also has the background erased where that is due.
            BeginPaint(window.handle, &paint);
            EndPaint(window.handle, &paint);
            return 0;
        }
        case WM_NCPAINT:
            paintFrame(window.handle);
            return 0;
        case WM_ERASEBKGND:
            return eraseBackground(window, reinterpret_cast<HDC>(wParam));
        case WM_CTLCOLOREDIT:
        case WM_CTLCOLORLISTBOX:
        case WM_CTLCOLORBTN:
        case WM_CTLCOLORDLG:
        case WM_CTLCOLORSCROLLBAR:
        case WM_CTLCOLORSTATIC:
            return controlColour(message, reinterpret_cast<HDC>(wParam));
        default:
            return std::nullopt;
    }
}

std::optional<LRESULT> answerInput(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_NCACTIVATE:
            return TRUE;
        case WM_ACTIVATE:
            // Only the low word tells the kind of activation; the high word tells whether the
            // window is minimised.
            if (LOWORD(wParam) != WA_INACTIVE) SetFocus(window.handle);
            return 0;
        case WM_MOUSEACTIVATE: {
            const LRESULT above = passUp(window, message, wParam, lParam);
            // Zero means that no parent decided. An answer such as MA_NOACTIVATE from above wins
            // over the default.
            return above != 0 ? above : MA_ACTIVATE;
        }
        case WM_NCHITTEST:
            // The coordinates are read as signed, since a screen left of or above the main one has
            // negative places.
            return hitFrame(window, {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
        case WM_SETCURSOR:
            return setCursor(window, wParam, lParam);
        case WM_CANCELMODE:
            if (GetCapture() == window.handle) ReleaseCapture();
            return 0;
        case WM_NCLBUTTONDOWN:
        case WM_NCLBUTTONDBLCLK:
        case WM_NCLBUTTONUP:
            return mouseOnFrame(window.handle, message, wParam, lParam);
        case WM_RBUTTONUP:
        case WM_NCRBUTTONUP: {
            POINT position{};
            // WM_CONTEXTMENU carries screen coordinates while WM_RBUTTONUP carries client ones, so
            // the place is asked anew instead of being taken from lParam.
            GetCursorPos(&position);
            SendMessageW(window.handle, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window.handle),
                         MAKELPARAM(static_cast<WORD>(position.x), static_cast<WORD>(position.y)));
            return 0;
        }
        case WM_CONTEXTMENU:
        case WM_HELP:
        case WM_MOUSEWHEEL:
            return passUp(window, message, wParam, lParam);
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            return key(window, message, wParam);
        default:
            return std::nullopt;
    }
}

}  // namespace
}  // namespace platform::window

using namespace platform;
using namespace platform::window;

LRESULT DefWindowProcW(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    // This shared pointer keeps the record alive to the end of the call, even when an answer such
    // as the one to WM_CLOSE destroys the window.
    const WindowPtr window = windowOf(handle);
    if (!window) return 0;
    // The three functions share no message, so their order doesn't matter. An answer of 0 is still
    // an answer; only an empty optional moves on to the next.
    for (const auto answer : {answerState, answerPainting, answerInput}) {
        if (const auto result = answer(*window, message, wParam, lParam)) return *result;
    }
    return 0;
}
