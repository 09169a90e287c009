// msctls_trackbar32: a slider over a range of whole numbers.
#include "controls/classes.h"

#include <algorithm>
#include <optional>

#include <QPainter>
#include <QStyleOption>

#include "controls/control.h"

namespace platform::controls {

namespace {

// Keeps position_ between minimum_ and maximum_. Programs change it through answerProgram(), which
// does not notify the parent; keys and mouse go through moveTo(), which tells the parent by scroll
// messages. Painting and mouse handling both take their geometry from slider(), so what is drawn
// is also what can be gripped.
class Trackbar final : public Control {
public:
    using Control::Control;
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    /// What programs ask and tell (TBM_...); null: the message is another one.
    std::optional<LRESULT> answerProgram(UINT message, WPARAM wParam, LPARAM lParam);

    bool vertical() const { return has(TBS_VERT); }
    // A fifth of the range, but at least 1: 0 to 100 gives 20, while 0 to 3 would give 0 and leave
    // the page keys without effect.
    int page() const { return std::max((maximum_ - minimum_) / 5, 1); }
    void setRange(int minimum, int maximum, bool paintNow);
    void moveTo(int wanted, WORD code);
    void tell(WORD code) const;
    bool keyDown(WPARAM key);
    QStyleOptionSlider slider() const;
    int valueAt(QPoint mouse) const;
    void press(QPoint mouse);
    void endPress();
    void paint(HDC context) override;

    int minimum_ = 0;
    int maximum_ = 100;
    int position_ = 0;
    int ticks_ = 1;
    bool dragging_ = false;
    // Distance from the handle's left or upper edge to the mouse at the press. valueAt() subtracts
    // it, so the handle does not jump when a drag begins.
    int grip_ = 0;
};

void Trackbar::setRange(int minimum, int maximum, bool paintNow) {
    minimum_ = minimum;
    // std::clamp needs its lower bound not to exceed the upper one, so a maximum below the minimum
    // is raised to it first.
    maximum_ = std::max(minimum, maximum);
    position_ = std::clamp(position_, minimum_, maximum_);
    if (paintNow) redraw();
}

void Trackbar::tell(WORD code) const {
    const bool thumb = code == SB_THUMBPOSITION || code == SB_THUMBTRACK;
    SendMessageW(GetParent(window), vertical() ? WM_VSCROLL : WM_HSCROLL,
                 MAKEWPARAM(code, thumb ? static_cast<WORD>(position_) : 0),
                 reinterpret_cast<LPARAM>(window));
}

void Trackbar::moveTo(int wanted, WORD code) {
    const int before = position_;
    position_ = std::clamp(wanted, minimum_, maximum_);
    if (position_ != before) redraw();
    // A step against the end of the range is still reported: at 100 of 0 to 100, VK_RIGHT wants
    // 101, stays at 100 and sends SB_LINEDOWN. Drag moves that change nothing are left out, as the
    // mouse sends many of them for one value.
    if (position_ != before || code != SB_THUMBTRACK) tell(code);
}

bool Trackbar::keyDown(WPARAM key) {
    // In a right-to-left control the minimum is at the right, so the two arrows change places. Up
    // and down keep their meaning.
    const bool backwards = rightToLeft() && !vertical();
    if (backwards && key == VK_LEFT)
        key = VK_RIGHT;
    else if (backwards && key == VK_RIGHT)
        key = VK_LEFT;
    switch (key) {
        case VK_LEFT:
        case VK_UP:
            moveTo(position_ - 1, SB_LINEUP);
            break;
        case VK_RIGHT:
        case VK_DOWN:
            moveTo(position_ + 1, SB_LINEDOWN);
            break;
        case VK_PRIOR:
            moveTo(position_ - page(), SB_PAGEUP);
            break;
        case VK_NEXT:
            moveTo(position_ + page(), SB_PAGEDOWN);
            break;
        case VK_HOME:
            moveTo(minimum_, SB_TOP);
            break;
        case VK_END:
            moveTo(maximum_, SB_BOTTOM);
            break;
        default:
            // Leaves the key to Control::answer() and sends no SB_ENDSCROLL, as nothing was
            // scrolled.
            return false;
    }
    tell(SB_ENDSCROLL);
    return true;
}

QStyleOptionSlider Trackbar::slider() const {
    QStyleOptionSlider option;
    prepare(option, client());
    option.orientation = vertical() ? Qt::Vertical : Qt::Horizontal;
    option.state.setFlag(QStyle::State_Horizontal, !vertical());
    option.minimum = minimum_;
    option.maximum = maximum_;
    option.sliderPosition = option.sliderValue = position_;
    // A vertical slider has its minimum at the top, which agrees with VK_UP lowering the value and
    // with press() paging back above the handle.
    option.upsideDown = !vertical() && rightToLeft();
    option.direction = Qt::LeftToRight;  // or it would be turned round twice
    option.subControls = QStyle::SC_SliderGroove | QStyle::SC_SliderHandle;
    if (!has(TBS_NOTICKS)) {
        option.subControls |= QStyle::SC_SliderTickmarks;
        option.tickPosition = QSlider::TicksBelow;
        option.tickInterval = ticks_;
    }
    return option;
}

int Trackbar::valueAt(QPoint mouse) const {
    const QStyleOptionSlider option = slider();
    int value = position_;
    askStyle([&](QStyle& style) {
        const QRect groove = style.subControlRect(QStyle::CC_Slider, &option, QStyle::SC_SliderGroove);
        const QRect handle = style.subControlRect(QStyle::CC_Slider, &option, QStyle::SC_SliderHandle);
        const int at = vertical() ? mouse.y() - grip_ - groove.top() : mouse.x() - grip_ - groove.left();
        // The handle's edge can travel the groove's length less its own. With a groove of 210 and
        // a handle of 10, way is 200; a mouse at 54 with a grip of 4 gives 50, so 25 of 0 to 100,
        // or 75 when upside down. Positions beyond the ends give the end values.
        const int way = vertical() ? groove.height() - handle.height() : groove.width() - handle.width();
        value = QStyle::sliderValueFromPosition(minimum_, maximum_, at, way, option.upsideDown);
    });
    return value;
}

void Trackbar::press(QPoint mouse) {
    SetFocus(window);
    // Capture keeps moves and the release coming when the mouse leaves the control.
    SetCapture(window);
    const QStyleOptionSlider option = slider();
    QRect handle;
    askStyle([&](QStyle& style) {
        handle = style.subControlRect(QStyle::CC_Slider, &option, QStyle::SC_SliderHandle);
    });
    if (handle.contains(mouse)) {
        grip_ = vertical() ? mouse.y() - handle.top() : mouse.x() - handle.left();
        dragging_ = true;
        return;
    }
    // Right to left turns the comparison round: a click left of the handle gives true != true, so
    // false, and the value goes up by a page.
    const bool before = vertical() ? mouse.y() < handle.top() : (mouse.x() < handle.left()) != rightToLeft();
    moveTo(position_ + (before ? -page() : page()), before ? SB_PAGEUP : SB_PAGEDOWN);
}

void Trackbar::endPress() {
    // The final position goes out before SB_ENDSCROLL. A click beside the handle has no drag to
    // finish and sends SB_ENDSCROLL alone.
    if (dragging_) tell(SB_THUMBPOSITION);
    dragging_ = false;
    tell(SB_ENDSCROLL);
    redraw();
}

std::optional<LRESULT> Trackbar::answerProgram(UINT message, WPARAM wParam, LPARAM lParam) {
    const int value = static_cast<int>(lParam);
    switch (message) {
        case TBM_GETPOS:
            return position_;
        case TBM_GETRANGEMIN:
            return minimum_;
        case TBM_GETRANGEMAX:
            return maximum_;
        case TBM_SETPOS:
            position_ = std::clamp(value, minimum_, maximum_);
            redraw();
            return 0;
        case TBM_SETRANGE:
            // Both ends are packed as signed 16-bit numbers. Without the cast to SHORT a minimum
            // of -10 would arrive as 65526.
            setRange(static_cast<SHORT>(LOWORD(static_cast<WPARAM>(lParam))),
                     static_cast<SHORT>(HIWORD(static_cast<WPARAM>(lParam))), wParam != 0);
            return 0;
        case TBM_SETRANGEMIN:
            setRange(value, std::max(value, maximum_), wParam != 0);
            return 0;
        case TBM_SETRANGEMAX:
            // A new maximum below the minimum takes the minimum down with it: -5 on 0 to 100 gives
            // -5 to -5. Otherwise setRange() would raise it back to 0.
            setRange(std::min(value, minimum_), value, wParam != 0);
            return 0;
        case TBM_SETTICFREQ:
            ticks_ = std::max(static_cast<int>(wParam), 1);
            redraw();
            return 0;
        default:
            return std::nullopt;
    }
}

LRESULT Trackbar::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    // The optional is tested and not its value, because 0 is a proper answer, such as a position
    // of 0.
    if (const auto result = answerProgram(message, wParam, lParam)) return *result;
    switch (message) {
        case WM_GETDLGCODE:
            // A dialog would otherwise use the arrow keys to move between its controls.
            return DLGC_WANTARROWS;
        case WM_KEYDOWN:
            return keyDown(wParam) ? 0 : Control::answer(message, wParam, lParam);
        case WM_LBUTTONDOWN:
        // The second of two quick clicks comes as a double click; it has to page as well.
        case WM_LBUTTONDBLCLK:
            press(seen(lParam));
            return 0;
        case WM_MOUSEMOVE:
            if (dragging_) moveTo(valueAt(seen(lParam)), SB_THUMBTRACK);
            return 0;
        case WM_LBUTTONUP:
            if (GetCapture() == window) {
                // endPress() clears dragging_ before the capture is released, since
                // ReleaseCapture() sends WM_CAPTURECHANGED, which would otherwise end the press a
                // second time.
                endPress();
                ReleaseCapture();
            }
            return 0;
        case WM_CAPTURECHANGED:
            // Another window may take the capture in the middle of a drag, and then no
            // WM_LBUTTONUP need follow.
            if (dragging_) endPress();
            return 0;
        default:
            return Control::answer(message, wParam, lParam);
    }
}

void Trackbar::paint(HDC context) {
    fillBackground(context, WM_CTLCOLORSTATIC, COLOR_BTNFACE);
    paintStyled(context, [&](QPainter& painter, QStyle& style) {
        QStyleOptionSlider option = slider();
        // The marks take whatever pen the rest has left.
        const auto marks = option.subControls & QStyle::SC_SliderTickmarks;
        // Groove and handle are drawn first without the marks, then the marks alone, so the pen
        // set in between colours them and nothing else.
        option.subControls &= ~marks;
        style.drawComplexControl(QStyle::CC_Slider, &option, &painter);
        if (!marks) return;
        option.subControls = marks;
        painter.setPen(option.palette.color(QPalette::Window).darker(150));
        style.drawComplexControl(QStyle::CC_Slider, &option, &painter);
    });
}

}  // namespace

void registerTrackbars() {
    registerControl<Trackbar>(TRACKBAR_CLASSW);
}

}  // namespace platform::controls
