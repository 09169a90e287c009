// Where windows lie: sizes, moves, z-order, showing and hiding, and which one is under a point.
#include <algorithm>

#include "window/core.h"
#include "window/display.h"
#include "window/queue.h"

namespace platform::window {

QRect toRect(const RECT& area) {
    return {area.left, area.top, area.right - area.left, area.bottom - area.top};
}

// QRect::right() is x + width - 1, while a RECT's right edge lies just outside, so the edges are
// worked out from the size.
RECT fromRect(const QRect& area) {
    return {area.x(), area.y(), area.x() + area.width(), area.y() + area.height()};
}

QSize clientSize(const Window& window) {
    const QMargins frame = frameOf(window);
    return {std::max(0, window.area.width() - frame.left() - frame.right()),
            std::max(0, window.area.height() - frame.top() - frame.bottom())};
}

// In a client area 100 wide, an area at 10 with a width of 20 goes to 100 - 10 - 20 = 70. Doing it
// twice gives the first place back, so the same function serves both directions.
QRect flipped(const Window& window, const QRect& area) {
    if (!window.isMirrored()) return area;
    return {clientSize(window).width() - area.x() - area.width(), area.y(), area.width(), area.height()};
}

// Calls clientOnScreen for the parent, which calls this again, up to the desktop, which has no
// parent. `area` is kept as the program gave it, so a mirrored parent flips it here.
QRect screenArea(const Window& window) {
    if (!window.parent) return window.area;
    return flipped(*window.parent, window.area).translated(clientOnScreen(*window.parent).topLeft());
}

QRect clientOnScreen(const Window& window) {
    const QMargins frame = frameOf(window);
    return {screenArea(window).topLeft() + QPoint(frame.left(), frame.top()), clientSize(window)};
}

namespace {

/// Points of a mirrored window count edges from its right side: what lies at its client width is its left
/// edge.
POINT toScreen(const Window& window, POINT point) {
    const QRect client = clientOnScreen(window);
    const int x = window.isMirrored() ? client.width() - point.x : point.x;
    return {client.x() + x, client.y() + point.y};
}

POINT fromScreen(const Window& window, POINT point) {
    const QRect client = clientOnScreen(window);
    const int x = point.x - client.x();
    return {window.isMirrored() ? client.width() - x : x, point.y - client.y()};
}

// Only a window of this thread's queue has its procedure asked; for others hitFrame decides.
int askHit(const WindowPtr& window, POINT position) {
    if (window->queue != thisQueue()) return hitFrame(*window, position);
    return static_cast<int>(callProcedure(
        window, WM_NCHITTEST, 0, MAKELPARAM(static_cast<WORD>(position.x), static_cast<WORD>(position.y))));
}

HWND hitBelow(const WindowPtr& parent, POINT position, int* hit) {
    // The candidates are gathered under the lock and asked without it, since their procedures may
    // change the list. The shared pointers keep them alive meanwhile. They come uppermost first,
    // so the first to claim the point wins.
    std::vector<WindowPtr> children;
    {
        Guard guard(lock());
        for (const auto& child : parent->children)
            if (child->isVisible() && screenArea(*child).contains(position.x, position.y))
                children.push_back(child);
    }
    for (const WindowPtr& child : children) {
        if ((child->style & WS_DISABLED) != 0) {
            if (child->isChild()) continue;  // its parent gets the mouse
            // A disabled top-level window, such as the owner of a modal dialog, still covers what
            // lies behind it: the search ends here.
            if (hit) *hit = HTNOWHERE;
            return child->handle;
        }
        const int found = askHit(child, position);
        if (found == HTTRANSPARENT) continue;
        if (hit) *hit = found;
        if (found != HTCLIENT) return child->handle;
        // Only the client area leads further down. When no child takes the point, `hit` still
        // holds HTCLIENT from above and the window itself is the answer.
        const HWND inner = hitBelow(child, position, hit);
        return inner ? inner : child->handle;
    }
    return nullptr;
}

/// Puts a window behind another among its siblings; what it owns stays above it.
void restack(const WindowPtr& window, HWND after) {
    if (!window->parent) return;
    if (after == HWND_TOPMOST) window->extendedStyle |= WS_EX_TOPMOST;
    if (after == HWND_NOTOPMOST) window->extendedStyle &= ~WS_EX_TOPMOST;
    auto& siblings = window->parent->children;
    const auto own = std::find(siblings.begin(), siblings.end(), window);
    if (own == siblings.end() || after == window->handle) return;
    siblings.erase(own);
    auto place = siblings.end();
    if (after != HWND_BOTTOM) {
        // HWND_TOP and the topmost values match no sibling. A topmost window then goes to the very
        // front, another one in front of the first that isn't topmost: with A topmost, then B and
        // C, HWND_TOP for C gives A, C, B.
        place = std::find_if(siblings.begin(), siblings.end(),
                             [&](const WindowPtr& one) { return one->handle == after; });
        if (place != siblings.end())
            ++place;
        else
            place = std::find_if(siblings.begin(), siblings.end(), [&](const WindowPtr& one) {
                return (window->extendedStyle & WS_EX_TOPMOST) != 0 ||
                       (one->extendedStyle & WS_EX_TOPMOST) == 0;
            });
    }
    siblings.insert(place, window);
    if (window->isChild() || after == HWND_BOTTOM) return;
    // Goes through a copy, because each nested call takes a window out of `siblings` and puts it
    // back, which would spoil the iterators.
    for (const auto& owned : std::vector<WindowPtr>(siblings))
        if (owned->owner == window->handle) restack(owned, HWND_TOP);
}

void applyPlace(const WindowPtr& window, const WINDOWPOS& place) {
    Guard guard(lock());
    // Hidden windows count as an empty rectangle, so showing and hiding look like a change of
    // place to the comparisons below.
    const QRect before = window->isVisible() ? flipped(*window->parent, window->area) : QRect();
    if ((place.flags & SWP_NOMOVE) == 0) window->area.moveTo(place.x, place.y);
    if ((place.flags & SWP_NOSIZE) == 0) window->area.setSize({std::max(place.cx, 0), std::max(place.cy, 0)});
    if ((place.flags & SWP_NOZORDER) == 0) restack(window, place.hwndInsertAfter);
    if ((place.flags & SWP_SHOWWINDOW) != 0) window->style |= WS_VISIBLE;
    if ((place.flags & SWP_HIDEWINDOW) != 0) window->style &= ~WS_VISIBLE;
    const QRect after = window->isVisible() ? flipped(*window->parent, window->area) : QRect();
    // Set even when no pixel changes, as `present` passes on the place along with the picture.
    topLevel(*window).pictureChanged = true;
    if ((place.flags & SWP_NOREDRAW) != 0) return;
    const bool resized = before.size() != after.size() || (place.flags & SWP_FRAMECHANGED) != 0;
    if (!window->isChild()) {  // moving a whole picture changes none of its pixels
        if (resized && window->isVisible()) invalidateAll(*window);
        return;
    }
    if (before == after && !resized && (place.flags & SWP_NOZORDER) != 0) return;
    // The parent repaints the place that was left, then the window paints itself anew at its
    // present one.
    if (!before.isEmpty() && before != after) uncover(*window->parent, before);
    if (window->isVisible()) invalidateAll(*window);
}

}  // namespace

HWND windowUnder(POINT position, int* hit) {
    if (hit) *hit = HTNOWHERE;
    return hitBelow(desktop(), position, hit);
}

}  // namespace platform::window

using namespace platform;
using namespace platform::window;

BOOL SetWindowPos(HWND handle, HWND insertAfter, int x, int y, int width, int height, UINT flags) {
    const WindowPtr window = windowOf(handle);
    if (!window || !window->parent) return FALSE;
    const QRect before = window->area;
    WINDOWPOS place{handle, insertAfter, x, y, width, height, flags};
    // WM_WINDOWPOSCHANGING shows the program real numbers even for what stays. It may change
    // `place`, and applyPlace follows the changed values.
    if ((flags & SWP_NOMOVE) != 0) place.x = before.x(), place.y = before.y();
    if ((flags & SWP_NOSIZE) != 0) place.cx = before.width(), place.cy = before.height();
    if ((flags & SWP_NOSENDCHANGING) == 0)
        SendMessageW(handle, WM_WINDOWPOSCHANGING, 0, reinterpret_cast<LPARAM>(&place));
    // The message may have destroyed the window; the shared pointer would still be valid, so only
    // the handle can tell.
    if (!IsWindow(handle)) return FALSE;
    const bool wasShown = window->isVisible();
    applyPlace(window, place);
    // Compares with the place at the start, so WM_WINDOWPOSCHANGED reports a move or resize only
    // when there was one.
    if (window->area.topLeft() == before.topLeft()) place.flags |= SWP_NOMOVE;
    if (window->area.size() == before.size()) place.flags |= SWP_NOSIZE;
    SendMessageW(handle, WM_WINDOWPOSCHANGED, 0, reinterpret_cast<LPARAM>(&place));
    if (!IsWindow(handle) || window->isChild()) return TRUE;
    if (wasShown && !window->isVisible()) {
        hideOnDisplay(handle);
        activateNext(*window);
    } else if (window->isVisible() && (flags & SWP_NOACTIVATE) == 0 &&
               (!wasShown || (flags & SWP_NOZORDER) == 0)) {
        activate(handle, WA_ACTIVE);
    }
    return TRUE;
}

BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint) {
    return SetWindowPos(window, nullptr, x, y, width, height,
                        SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0 : SWP_NOREDRAW));
}

BOOL ShowWindow(HWND handle, int how) {
    const WindowPtr window = windowOf(handle);
    if (!window || !window->parent) return FALSE;
    const bool was = window->isVisible();
    const bool show = how != SW_HIDE;
    // Quiet showing neither activates the window nor raises it. The result of ShowWindow is the
    // earlier visibility, not success.
    const bool quiet = how == SW_SHOWNA || how == SW_SHOWNOACTIVATE || how == SW_MINIMIZE ||
                       window->isChild() || (window->extendedStyle & WS_EX_NOACTIVATE) != 0;
    if (was == show) {
        if (show && !quiet) activate(handle, WA_ACTIVE);
        return was;
    }
    SendMessageW(handle, WM_SHOWWINDOW, show, 0);
    if (!IsWindow(handle)) return was;
    if (!show && window->isChild()) {
        const HWND focus = GetFocus();
        // The focus can't stay in a child that disappears, nor in anything inside it, so the
        // parent takes it first.
        if (focus && (focus == handle || IsChild(handle, focus))) SetFocus(GetParent(handle));
    }
    const UINT stay = SWP_NOMOVE | SWP_NOSIZE | (quiet || !show ? SWP_NOACTIVATE | SWP_NOZORDER : 0);
    SetWindowPos(handle, HWND_TOP, 0, 0, 0, 0, stay | (show ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
    return was;
}

BOOL GetWindowRect(HWND handle, LPRECT area) {
    const WindowPtr window = windowOf(handle);
    if (!window || !area) return FALSE;
    Guard guard(lock());
    *area = fromRect(screenArea(*window));
    return TRUE;
}

BOOL GetClientRect(HWND handle, LPRECT area) {
    const WindowPtr window = windowOf(handle);
    if (!window || !area) return FALSE;
    Guard guard(lock());
    *area = fromRect({{0, 0}, clientSize(*window)});
    return TRUE;
}

int MapWindowPoints(HWND from, HWND to, LPPOINT points, UINT count) {
    const WindowPtr source = from ? windowOf(from) : desktop();
    const WindowPtr target = to ? windowOf(to) : desktop();
    if (!source || !target || !points) return 0;
    Guard guard(lock());
    const POINT start{};
    // Taken before the points are overwritten; the result packs where the source's origin lands
    // into two 16-bit halves.
    const POINT moved = fromScreen(*target, toScreen(*source, start));
    for (UINT i = 0; i < count; ++i) points[i] = fromScreen(*target, toScreen(*source, points[i]));
    // Two points are a rectangle, which stays one when only one side is mirrored.
    if (count == 2 && source->isMirrored() != target->isMirrored()) std::swap(points[0].x, points[1].x);
    return static_cast<int>(MAKELONG(static_cast<WORD>(moved.x), static_cast<WORD>(moved.y)));
}

BOOL ScreenToClient(HWND window, LPPOINT point) {
    if (!windowOf(window) || !point) return FALSE;
    MapWindowPoints(nullptr, window, point, 1);
    return TRUE;
}

HWND ChildWindowFromPoint(HWND parent, POINT point) {
    const WindowPtr window = windowOf(parent);
    if (!window) return nullptr;
    Guard guard(lock());
    if (!QRect({0, 0}, clientSize(*window)).contains(point.x, point.y)) return nullptr;
    // Both the point and `area` are in the parent's own coordinates, so nothing is flipped. Only
    // direct children are looked at, the uppermost first, and a point on none of them gives the
    // parent.
    for (const auto& child : window->children)  // hidden, disabled and transparent ones as well
        if (child->area.contains(point.x, point.y)) return child->handle;
    return parent;
}
