// What surrounds a client area: borders, the caption with its buttons, scroll bars.
#include <algorithm>

#include <QPainter>
#include <QStyleOption>

#include "controls/look.h"
#include "window/core.h"
#include "window/queue.h"

namespace platform::window {
namespace {

// Works out borders, caption, buttons and scroll bars from a window's style bits and size whenever
// they are needed; drawing and hit testing share partsOf, so what is seen is what is hit. hitFrame
// names the part under the pointer and mouseOnFrame acts on that name; the drags then stay in
// follow's message loop until they end. Scroll state lives in the window's ScrollParts and is
// changed under lock(), while messages are sent with the lock open. Programs reach the same state
// through SetScrollInfo and its relatives, which may also add or remove a bar.
constexpr draw::Pixels kCaption{28};
constexpr draw::Pixels kButton{34};

bool hasCaption(DWORD style) {
    // WS_CAPTION is two bits, WS_BORDER and WS_DLGFRAME; a test for not zero would give a caption
    // to windows with a plain border.
    return (style & WS_CAPTION) == WS_CAPTION;
}

QMargins borderOf(DWORD style, DWORD extendedStyle) {
    // The first match of the chain counts, then the sunken edges add to it: WS_CAPTION with
    // WS_EX_CLIENTEDGE gives 1 + 2 = 3, and 3 + kCaption at the top. Scroll bars aren't included;
    // frameOf adds them.
    int line = 0;
    if (hasCaption(style) || (style & (WS_BORDER | WS_THICKFRAME)) != 0)
        line = 1;
    else if ((style & WS_DLGFRAME) != 0 || (extendedStyle & WS_EX_DLGMODALFRAME) != 0)
        line = 2;
    if ((extendedStyle & WS_EX_CLIENTEDGE) != 0) line += 2;
    if ((extendedStyle & WS_EX_STATICEDGE) != 0) line += 1;
    return {line, line + (hasCaption(style) ? kCaption : 0), line, line};
}

bool barOnLeft(const Window& window) {
    // Mirroring turns the bit's meaning round: a mirrored window has its bar on the left without
    // WS_EX_LEFTSCROLLBAR and on the right with it.
    return window.isMirrored() != ((window.extendedStyle & WS_EX_LEFTSCROLLBAR) != 0);
}

/// Dialogs that are laid out from the right by their templates alone have the caption of mirrored ones.
bool readsFromRight(const Window& window) {
    return window.isMirrored() || (window.extendedStyle & WS_EX_RTLREADING) != 0;
}

/// The parts of a frame, in pixels of the whole window from its left upper corner.
struct Parts {
    QRect window;
    QRect caption;
    QRect close;
    QRect help;
    QRect horizontal;
    QRect vertical;
};

Parts partsOf(const Window& window) {
    // Parts the window lacks stay empty rectangles, which contain no point and have width 0.
    // hitFrame, paintParts and paintCaption count on that instead of asking the style again.
    Parts parts;
    parts.window = {{0, 0}, window.area.size()};
    const QMargins border = borderOf(window.style, window.extendedStyle);
    QRect inner = parts.window.marginsRemoved(border);
    if (hasCaption(window.style)) {
        parts.caption = {1, 1, parts.window.width() - 2, kCaption};
        // QRect::right() is the last column inside, hence the + 1. In a window 200 wide with
        // buttons of 34, close covers columns 165 to 198 and help 131 to 164; read from the right,
        // they begin at 1 and 35.
        QRect button(parts.caption.right() + 1 - kButton, 1, kButton, kCaption);
        const int step = readsFromRight(window) ? kButton : -kButton;
        if (readsFromRight(window)) button.moveLeft(1);
        if ((window.style & WS_SYSMENU) != 0) {
            parts.close = button;
            if ((window.extendedStyle & WS_EX_CONTEXTHELP) != 0) parts.help = button.translated(step, 0);
        }
    }
    // Each bar gives up the other's thickness, which leaves a free corner that paintParts fills.
    // In a window too small for them a bar's length ends at 0, and it is neither drawn nor hit.
    const int across = (window.style & WS_VSCROLL) != 0 ? GetSystemMetrics(SM_CXVSCROLL) : 0;
    const int down = (window.style & WS_HSCROLL) != 0 ? GetSystemMetrics(SM_CYHSCROLL) : 0;
    if (across > 0) {
        const int x = barOnLeft(window) ? inner.x() : inner.x() + inner.width() - across;
        parts.vertical = {x, inner.y(), across, std::max(0, inner.height() - down)};
    }
    if (down > 0) {
        const int x = inner.x() + (barOnLeft(window) ? across : 0);
        parts.horizontal = {x, inner.y() + inner.height() - down, std::max(0, inner.width() - across), down};
    }
    return parts;
}

QColor colour(int index) {
    return controls::colourOf(GetSysColor(index));
}

/// Where a scroll bar stands, as the style wants to know it.
QStyleOption placeOf(const QRect& bar) {
    QStyleOption place;
    place.rect = bar;
    place.palette = controls::palette();
    place.fontMetrics = controls::metricsOf(controls::fontOf(nullptr));
    place.state = QStyle::State_Active | QStyle::State_Enabled;
    return place;
}

void paintCaption(QPainter& painter, const Window& window, const Parts& parts, bool active) {
    const QColor back = colour(COLOR_BTNFACE);
    painter.fillRect(parts.caption, active ? back.darker(108) : back.lighter(102));
    painter.setPen(colour(COLOR_BTNSHADOW).lighter(120));
    painter.drawLine(parts.caption.bottomLeft(), parts.caption.bottomRight());
    const QColor ink = colour(active ? COLOR_BTNTEXT : COLOR_GRAYTEXT);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(ink, draw::scaled(13) / 10.0));
    if (!parts.close.isEmpty()) {
        const double arm = draw::scaled(9) / 2.0;
        const QPointF middle = QRectF(parts.close).center();
        const QRectF cross(middle.x() - arm, middle.y() - arm, 2 * arm, 2 * arm);
        painter.drawLine(cross.topLeft(), cross.bottomRight());
        painter.drawLine(cross.topRight(), cross.bottomLeft());
    }
    painter.setRenderHint(QPainter::Antialiasing, false);
    painter.setPen(ink);
    painter.setFont(controls::fontOf(nullptr));
    if (!parts.help.isEmpty()) painter.drawText(parts.help, Qt::AlignCenter, QStringLiteral("?"));
    const int buttons = parts.close.width() + parts.help.width();
    const int margin = draw::scaled(10), gap = draw::scaled(4);
    const bool mirrored = readsFromRight(window);
    const QRect room =
        parts.caption.adjusted(mirrored ? buttons + gap : margin, 0, mirrored ? -margin : -buttons - gap, -1);
    const QString title = QString::fromUtf16(window.text.data(), static_cast<qsizetype>(window.text.size()));
    painter.setLayoutDirection(mirrored ? Qt::RightToLeft : Qt::LeftToRight);
    // Without AlignAbsolute Qt would swap left and right under the layout direction set above, and
    // a title read from the right would land at the left.
    painter.drawText(room,
                     Qt::AlignVCenter | (mirrored ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignAbsolute |
                         Qt::TextSingleLine,
                     painter.fontMetrics().elidedText(title, Qt::ElideRight, room.width()));
}

void paintParts(QPainter& painter, QStyle& style, const Window& window, const Parts& parts, bool active) {
    const QMargins border = borderOf(window.style, window.extendedStyle);
    painter.setBrush(Qt::NoBrush);
    for (int line = 0; line < border.left(); ++line) {
        const bool outline = line == 0;
        painter.setPen(
            outline ? colour(COLOR_BTNSHADOW)
                    : colour((window.extendedStyle & WS_EX_CLIENTEDGE) != 0 ? COLOR_WINDOW : COLOR_BTNFACE));
        QRect at = parts.window.adjusted(line, line, -line - 1, -line - 1);
        if (!outline) at.setTop(border.top() - border.left() + line);
        painter.drawRect(at);
    }
    if (!parts.caption.isEmpty()) paintCaption(painter, window, parts, active);
    if (!parts.horizontal.isEmpty()) window.scroll[SB_HORZ].paint(painter, style, placeOf(parts.horizontal));
    if (!parts.vertical.isEmpty()) window.scroll[SB_VERT].paint(painter, style, placeOf(parts.vertical));
    if (!parts.horizontal.isEmpty() && !parts.vertical.isEmpty())
        painter.fillRect(QRect(parts.vertical.x(), parts.horizontal.y(), parts.vertical.width(),
                               parts.horizontal.height()),
                         colour(COLOR_BTNFACE));
}

// --- the mouse

/// Follows the pointer until the button is up; messages go on meanwhile. `held` comes again and again.
void follow(HWND handle, const std::function<void(POINT)>& moved, const std::function<void()>& held = {}) {
    // With the capture set, mouseMessage reports the mouse as client messages of this window
    // wherever the pointer is; so the release comes as WM_LBUTTONUP even after a press on the
    // frame.
    SetCapture(handle);
    // A timer without a window gets its id from SetTimer and its WM_TIMER has no hwnd, which tells
    // it from the program's window timers. Setting it again under that id after held() changes the
    // first delay to the repeating one.
    const UINT_PTR timer =
        held ? SetTimer(nullptr, 0, controls::ScrollPart::kFirstRepeat, nullptr) : UINT_PTR{0};
    MSG message;
    // Ends too when the capture goes elsewhere or WM_QUIT comes. Dispatching runs program code
    // that may destroy the window, so a caller that goes on using the handle has to check it.
    while (GetCapture() == handle && GetMessageW(&message, nullptr, 0, 0)) {
        if (timer && !message.hwnd && message.message == WM_TIMER && message.wParam == timer) {
            held();
            SetTimer(nullptr, timer, controls::ScrollPart::kNextRepeat, nullptr);
            continue;
        }
        const bool mouse =
            message.hwnd == handle && message.message >= WM_MOUSEMOVE && message.message <= WM_RBUTTONUP;
        if (!mouse) {
            TranslateMessage(&message);
            DispatchMessageW(&message);
        } else if (message.message == WM_LBUTTONUP) {
            break;
        } else if (message.message == WM_MOUSEMOVE) {
            moved(message.pt);
        }
    }
    if (timer) KillTimer(nullptr, timer);
    if (GetCapture() == handle) ReleaseCapture();
}

using ScrollCommand = std::optional<controls::ScrollPart::Command>;
using ScrollStep = ScrollCommand (controls::ScrollPart::*)(const QStyleOption&, QPoint);

/// What the pointer at this place means to the bar.
ScrollCommand moveOnBar(Window& window, int bar, ScrollStep step, POINT screen) {
    // The step works on a copy, because the lock is open while the style measures; the result is
    // stored under the lock again. Callers mustn't hold the lock, or unlock() wouldn't really open
    // it and two threads could wait for each other.
    Guard guard(lock());
    controls::ScrollPart& kept = window.scroll[static_cast<std::size_t>(bar)];
    controls::ScrollPart part = kept;
    const Parts parts = partsOf(window);
    const QPoint at = QPoint(screen.x, screen.y) - screenArea(window).topLeft();
    guard.unlock();  // whoever paints has the style first and then asks for windows
    const ScrollCommand command =
        (part.*step)(placeOf(bar == SB_VERT ? parts.vertical : parts.horizontal), at);
    guard.lock();
    kept = part;
    return command;
}

void dragBar(HWND handle, int bar, POINT start) {
    const WindowPtr window = windowOf(handle);
    if (!window) return;
    const auto tell = [&](const ScrollCommand& command) {
        if (command)
            SendMessageW(handle, bar == SB_VERT ? WM_VSCROLL : WM_HSCROLL,
                         MAKEWPARAM(command->code, static_cast<WORD>(command->position)), 0);
    };
    tell(moveOnBar(*window, bar, &controls::ScrollPart::press, start));
    // repeat and release need no style, so they can run under the lock. It is let go before tell
    // sends the command, since the window procedure then runs program code.
    const auto ask = [&](auto question) {
        const Guard guard(lock());
        return (window->scroll[static_cast<std::size_t>(bar)].*question)();
    };
    follow(
        handle, [&](POINT point) { tell(moveOnBar(*window, bar, &controls::ScrollPart::drag, point)); },
        [&] { tell(ask(&controls::ScrollPart::repeat)); });
    // The loop may have outlived the window. Otherwise the release is told first and SB_ENDSCROLL
    // comes last, even if nothing was scrolled.
    if (!IsWindow(handle)) return;
    tell(ask(&controls::ScrollPart::release));
    tell(controls::ScrollPart::Command{SB_ENDSCROLL, 0});
}

void dragWindow(HWND handle, WPARAM hit, POINT start) {
    RECT first{};
    GetWindowRect(handle, &first);
    // Distances count from the press and apply to the first rectangle, so errors don't add up over
    // many moves. A window 400 wide whose right edge is pulled 300 to the left would be 100 and
    // stays at 120.
    follow(handle, [&](POINT point) {
        const int dx = point.x - start.x;
        const int dy = point.y - start.y;
        if (hit == static_cast<WPARAM>(HTCAPTION))
            SetWindowPos(handle, nullptr, first.left + dx, first.top + dy, 0, 0,
                         SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        else
            SetWindowPos(
                handle, nullptr, 0, 0,
                std::max(120, first.right - first.left + (hit == static_cast<WPARAM>(HTBOTTOM) ? 0 : dx)),
                std::max(60, first.bottom - first.top + (hit == static_cast<WPARAM>(HTRIGHT) ? 0 : dy)),
                SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    });
}

controls::ScrollPart* barOf(Window& window, int bar) {
    return bar == SB_HORZ || bar == SB_VERT ? &window.scroll[static_cast<std::size_t>(bar)] : nullptr;
}

}  // namespace

QMargins frameOf(const Window& window) {
    QMargins frame = borderOf(window.style, window.extendedStyle);
    if ((window.style & WS_VSCROLL) != 0) {
        const int bar = GetSystemMetrics(SM_CXVSCROLL);
        barOnLeft(window) ? frame.setLeft(frame.left() + bar) : frame.setRight(frame.right() + bar);
    }
    if ((window.style & WS_HSCROLL) != 0) frame.setBottom(frame.bottom() + GetSystemMetrics(SM_CYHSCROLL));
    return frame;
}

int hitFrame(const Window& window, POINT screen) {
    Guard guard(lock());
    const QRect area = screenArea(window);
    const QPoint point(screen.x - area.x(), screen.y - area.y());
    const Parts parts = partsOf(window);
    if (!parts.window.contains(point)) return HTNOWHERE;
    // The order settles overlaps: client area, buttons and bars come before the resizing edge, so
    // a press on the close button at the caption's right end doesn't resize.
    if (clientOnScreen(window).contains(screen.x, screen.y)) return HTCLIENT;
    if (parts.close.contains(point)) return HTCLOSE;
    if (parts.help.contains(point)) return HTHELP;
    if (parts.vertical.contains(point)) return HTVSCROLL;
    if (parts.horizontal.contains(point)) return HTHSCROLL;
    if ((window.style & WS_THICKFRAME) != 0) {
        const bool right = point.x() >= parts.window.width() - 4;
        const bool bottom = point.y() >= parts.window.height() - 4;
        if (right || bottom) return right && bottom ? HTBOTTOMRIGHT : right ? HTRIGHT : HTBOTTOM;
    }
    return parts.caption.contains(point) ? HTCAPTION : HTBORDER;
}

void paintFrame(HWND handle) {
    const WindowPtr window = windowOf(handle);
    if (!window || frameOf(*window).isNull()) return;
    const HDC context = GetWindowDC(handle);
    if (!context) return;
    // Parts are counted from the left upper corner in mirrored windows too, so the context mustn't
    // mirror them a second time.
    SetLayout(context, 0);
    const QRect client = clientOnScreen(*window).translated(-screenArea(*window).topLeft());
    const Parts parts = partsOf(*window);
    const bool active = GetActiveWindow() == handle || GetForegroundWindow() == handle;
    controls::paintStyled(context, [&](QPainter& painter, QStyle& style) {
        // Cutting out the client area keeps the frame from painting over what the program drew
        // there; intersecting respects a clip the painter already has.
        painter.setClipRegion(QRegion(parts.window) - client, Qt::IntersectClip);
        paintParts(painter, style, *window, parts, active);
    });
    ReleaseDC(handle, context);
}

LRESULT mouseOnFrame(HWND window, UINT message, WPARAM hit, LPARAM position) {
    const POINT point{GET_X_LPARAM(position), GET_Y_LPARAM(position)};
    const auto part = static_cast<int>(hit);
    if (message == WM_NCLBUTTONDOWN || message == WM_NCLBUTTONDBLCLK) {  // quick clicks are clicks
        if (part == HTVSCROLL || part == HTHSCROLL)
            dragBar(window, part == HTVSCROLL ? SB_VERT : SB_HORZ, point);
        else if (part == HTCAPTION || part == HTRIGHT || part == HTBOTTOM || part == HTBOTTOMRIGHT)
            dragWindow(window, hit, point);
    }
    if (message == WM_NCLBUTTONUP) {
        // The hit belongs to the release, so a press that slides off the button first doesn't
        // close the window. Posting lets this message finish before the command is handled.
        if (part == HTCLOSE) PostMessageW(window, WM_SYSCOMMAND, SC_CLOSE, position);
        if (part == HTHELP) PostMessageW(window, WM_SYSCOMMAND, SC_CONTEXTHELP, position);
    }
    return 0;
}

}  // namespace platform::window

using namespace platform;
using namespace platform::window;

BOOL AdjustWindowRectEx(LPRECT area, DWORD style, BOOL, DWORD extendedStyle) {
    // Turns a client rectangle into a window's: 300 by 200 with WS_CAPTION alone becomes 302 by
    // 230 if kCaption is 28. Neither a menu nor scroll bars are counted, whatever the style says.
    if (!area) return FALSE;
    *area = fromRect(toRect(*area).marginsAdded(borderOf(style, extendedStyle)));
    return TRUE;
}

int SetScrollInfo(HWND handle, int bar, const SCROLLINFO* information, BOOL redraw) {
    const WindowPtr window = windowOf(handle);
    if (!window || !information) return 0;
    if (bar == SB_CTL)
        return static_cast<int>(
            SendMessageW(handle, SBM_SETSCROLLINFO, redraw, reinterpret_cast<LPARAM>(information)));
    controls::ScrollPart* part = barOf(*window, bar);
    if (!part) return 0;
    Guard guard(lock());
    part->set(*information);
    const DWORD style = bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL;
    // A bar with nothing to scroll goes, unless it was asked to stay and be grey.
    const bool shown = part->needed() || (information->fMask & SIF_DISABLENOSCROLL) != 0;
    const bool wasShown = (window->style & style) != 0;
    const int position = part->position;
    // A new position alone doesn't show or hide a bar; range or page must be given. As shown and
    // wasShown differ here, the exclusive or sets or clears just this bit.
    if ((information->fMask & (SIF_RANGE | SIF_PAGE)) != 0 && shown != wasShown) {
        window->style ^= style;
        // SetWindowPos can send messages to the window, so the lock is opened first and the
        // position was copied before that. SWP_FRAMECHANGED has the client area worked out anew
        // for the bar that came or went.
        guard.unlock();
        SetWindowPos(handle, nullptr, 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
        return position;
    }
    if (redraw) {
        window->frameDirty = true;
        if (window->queue) window->queue->wakeUp();
    }
    return position;
}

BOOL GetScrollInfo(HWND handle, int bar, SCROLLINFO* information) {
    const WindowPtr window = windowOf(handle);
    if (!window || !information) return FALSE;
    if (bar == SB_CTL)
        return static_cast<BOOL>(
            SendMessageW(handle, SBM_GETSCROLLINFO, 0, reinterpret_cast<LPARAM>(information)));
    const controls::ScrollPart* part = barOf(*window, bar);
    if (!part) return FALSE;
    Guard guard(lock());
    part->tell(*information);
    return TRUE;
}

int GetScrollPos(HWND window, int bar) {
    SCROLLINFO information{sizeof(SCROLLINFO), SIF_POS, 0, 0, 0, 0, 0};
    return GetScrollInfo(window, bar, &information) ? information.nPos : 0;
}

int SetScrollPos(HWND window, int bar, int position, BOOL redraw) {
    // Read first, because SetScrollInfo gives the position after the change, while this call gives
    // the one before.
    const int before = GetScrollPos(window, bar);
    const SCROLLINFO information{sizeof(SCROLLINFO), SIF_POS, 0, 0, 0, position, 0};
    SetScrollInfo(window, bar, &information, redraw);
    return before;
}
