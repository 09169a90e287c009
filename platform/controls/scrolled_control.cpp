/*
 * Turns mouse, wheel, timer and WM_VSCROLL messages into moves of one scroll bar, and draws rows,
 * bar and frame. answerBar sorts the messages: a press takes the capture and starts a timer, drags
 * and repeats end in scrollTo, and release undoes what the press set up. The position in bar_ is
 * what they share. The bar's place is worked out afresh from the client area for each use, so
 * painting and hit testing agree.
 */
#include "controls/scrolled_control.h"

#include <QPainter>
#include <QStyleOption>

namespace platform::controls {

namespace {

constexpr UINT_PTR kRepeat = 0x5C;
constexpr int kWheelStep = 40;  // of 120 for a notch: three rows

// A coarse sieve, so that settle() doesn't run for messages that can't reach the bar. The range
// also lets other mouse buttons through; answerBar's switch turns those away.
bool mayConcernBar(UINT message) {
    return (message >= WM_MOUSEMOVE && message <= WM_MOUSEWHEEL) || message == WM_TIMER ||
           message == WM_VSCROLL;
}

}  // namespace

QRect ScrolledControl::inner(int frame) const {
    return framed() ? client().adjusted(frame, frame, -frame, -frame) : client();
}

QRect ScrolledControl::besideBar() const {
    const QRect area = inner();
    if (!barShown()) return area;
    const int width = bar_.thickness();
    return rightToLeft() ? area.adjusted(width, 0, 0, 0) : area.adjusted(0, 0, -width, 0);
}

QStyleOption ScrolledControl::barPlace() const {
    const QRect area = inner();
    const int width = bar_.thickness();
    QStyleOption option;
    // QRect::right() is the last column inside, hence the + 1: an area over columns 1 to 100 puts
    // a bar 16 wide at 85 to 100.
    prepare(option,
            {rightToLeft() ? area.left() : area.right() + 1 - width, area.top(), width, area.height()});
    return option;
}

void ScrolledControl::scrollTo(int top) {
    const int before = bar_.position;
    bar_.moveTo(top);
    if (bar_.position != before) redraw();
}

bool ScrolledControl::press(QPoint at) {
    const QStyleOption place = barPlace();
    if (!barShown() || !place.rect.contains(at)) return false;
    if (takesMouse()) {
        if (!focused()) SetFocus(window);
        SetCapture(window);
    }
    // The first step is taken at once; the timer then waits kFirstRepeat before it brings the
    // next.
    if (const auto command = bar_.press(place, at)) {
        scrollTo(bar_.after(command->code));
        SetTimer(window, kRepeat, ScrollPart::kFirstRepeat, nullptr);
    }
    redraw();
    return true;
}

void ScrolledControl::release() {
    KillTimer(window, kRepeat);
    if (const auto command = bar_.release()) scrollTo(command->position);
    // Where takesMouse() is false the capture was not set here, so it must not be given up here
    // either.
    if (takesMouse() && GetCapture() == window) ReleaseCapture();
    redraw();
}

bool ScrolledControl::answerBar(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!mayConcernBar(message)) return false;
    settle();
    switch (message) {
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            return press(seen(lParam));
        case WM_MOUSEMOVE:
            if (!bar_.pressed()) return false;
            if (const auto command = bar_.drag(barPlace(), seen(lParam))) scrollTo(command->position);
            return true;
        case WM_LBUTTONUP:
            if (!bar_.pressed()) return false;
            release();
            return true;
        case WM_TIMER:
            // Other timers of the control stay its own business.
            if (wParam != kRepeat) return false;
            if (const auto command = bar_.repeat()) scrollTo(bar_.after(command->code));
            // Setting a timer with the same number replaces the running one, so the long first
            // wait gives way to the short one.
            SetTimer(window, kRepeat, ScrollPart::kNextRepeat, nullptr);
            return true;
        case WM_MOUSEWHEEL:
            // The wheel's turn is signed, and positive means up: 120 leads from position 10 to 7,
            // -120 to 13.
            scrollTo(bar_.position - static_cast<SHORT>(HIWORD(wParam)) / kWheelStep);
            return true;
        case WM_VSCROLL:
            scrollTo(bar_.after(LOWORD(wParam), HIWORD(wParam)));
            return true;
        default:
            return false;
    }
}

void ScrolledControl::paintBar(QPainter& painter, QStyle& style) const {
    if (barShown()) bar_.paint(painter, style, barPlace());
}

void ScrolledControl::paintRows(HDC context, const std::function<void()>& rows) {
    // The clip must be gone before the bar and the frame are drawn, as both lie outside it.
    const int saved = SaveDC(context);
    const RECT clip = counted(besideBar());
    IntersectClipRect(context, clip.left, clip.top, clip.right, clip.bottom);
    rows();
    RestoreDC(context, saved);
    paintStyled(context, [&](QPainter& painter, QStyle& style) {
        paintBar(painter, style);
        if (!framed()) return;
        QStyleOptionFrame frame;
        prepare(frame, client());
        frame.lineWidth = 1;
        frame.frameShape = QFrame::StyledPanel;
        style.drawPrimitive(QStyle::PE_Frame, &frame, &painter);
    });
}

}  // namespace platform::controls
