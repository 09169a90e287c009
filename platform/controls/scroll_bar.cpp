// The scroll bar that is a control of its own. It tells its parent what is wanted; the parent moves it.
#include "controls/classes.h"

#include <QStyleOption>

#include "controls/control.h"
#include "controls/scroll_part.h"

namespace platform::controls {

namespace {

constexpr UINT_PTR kRepeat = 1;

struct KeyCommand {
    WPARAM key;
    WORD code;
};
// The codes for left and up are equal, as are those for right and down, so all four arrows work on
// either kind of bar.
constexpr KeyCommand kKeys[] = {
    {VK_LEFT, SB_LINELEFT}, {VK_UP, SB_LINEUP},     {VK_RIGHT, SB_LINERIGHT}, {VK_DOWN, SB_LINEDOWN},
    {VK_PRIOR, SB_PAGEUP},  {VK_NEXT, SB_PAGEDOWN}, {VK_HOME, SB_TOP},        {VK_END, SB_BOTTOM},
};

// Translates window messages into calls on bar_ and sends the commands it returns to the parent.
// Mouse and keys leave the position alone; it changes when SBM_SETSCROLLINFO arrives.
class ScrollBar final : public Control {
public:
    explicit ScrollBar(HWND window)
        : Control(window), bar_((GetWindowLongW(window, GWL_STYLE) & SBS_VERT) != 0) {}
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool vertical() const { return has(SBS_VERT); }
    void tell(const std::optional<ScrollPart::Command>& command);
    void tell(WORD code, int position = 0);
    void endPress();
    QStyleOption place() const;
    void paint(HDC context) override;

    ScrollPart bar_;
};

QStyleOption ScrollBar::place() const {
    QStyleOption option;
    prepare(option, client());
    return option;
}

// Only 16 bits of the position fit beside the code: 70000 arrives as 4464. The full value can be
// had through SBM_GETSCROLLINFO with SIF_TRACKPOS.
void ScrollBar::tell(WORD code, int position) {
    SendMessageW(GetParent(window), vertical() ? WM_VSCROLL : WM_HSCROLL,
                 MAKEWPARAM(code, static_cast<WORD>(position)), reinterpret_cast<LPARAM>(window));
}

void ScrollBar::tell(const std::optional<ScrollPart::Command>& command) {
    if (command) tell(command->code, command->position);
}

// Letting go of the button gets here twice, since ReleaseCapture() sends WM_CAPTURECHANGED before
// the direct call. The check lets only the first pass, so the parent hears one SB_ENDSCROLL.
void ScrollBar::endPress() {
    if (!bar_.pressed()) return;
    KillTimer(window, kRepeat);
    tell(bar_.release());
    tell(SB_ENDSCROLL);
    redraw();
}

LRESULT ScrollBar::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case SBM_SETSCROLLINFO:
            bar_.set(*reinterpret_cast<const SCROLLINFO*>(lParam));
            if (wParam) redraw();
            // This is the position after limiting, which may differ from the one asked for.
            return bar_.position;
        case SBM_GETSCROLLINFO:
            bar_.tell(*reinterpret_cast<SCROLLINFO*>(lParam));
            return TRUE;
        case WM_GETDLGCODE:
            // Without this a dialog would use the arrow keys to move the focus.
            return DLGC_WANTARROWS;
        case WM_LBUTTONDOWN:
        // The second of two quick clicks arrives as a double click and has to count as a press
        // too.
        case WM_LBUTTONDBLCLK:
            if (has(WS_TABSTOP)) SetFocus(window);
            // Capture keeps mouse messages coming when a drag leaves the window.
            SetCapture(window);
            tell(bar_.press(place(), seen(lParam)));
            // A held thumb has no command to repeat, so it gets no timer. Asking after tell() also
            // covers a parent that took the capture and so ended the press.
            if (bar_.repeat()) SetTimer(window, kRepeat, ScrollPart::kFirstRepeat, nullptr);
            redraw();
            return 0;
        case WM_MOUSEMOVE:
            // Empty when no thumb is dragged or its value is unchanged, so the parent isn't told
            // of every small movement.
            if (const auto command = bar_.drag(place(), seen(lParam))) {
                redraw();
                tell(command);
            }
            return 0;
        case WM_TIMER:
            tell(bar_.repeat());
            SetTimer(window, kRepeat, ScrollPart::kNextRepeat, nullptr);
            return 0;
        case WM_LBUTTONUP:
            if (GetCapture() == window) ReleaseCapture();
            endPress();
            return 0;
        case WM_CAPTURECHANGED:
            endPress();
            return 0;
        case WM_KEYDOWN:
            for (const KeyCommand& key : kKeys) {
                if (key.key != wParam) continue;
                const bool backwards = rightToLeft() && (wParam == VK_LEFT || wParam == VK_RIGHT);
                // The paired codes differ in their lowest bit: SB_LINELEFT is 0 and SB_LINERIGHT
                // is 1, so this swaps them.
                tell(backwards ? static_cast<WORD>(key.code ^ 1) : key.code);
                tell(SB_ENDSCROLL);
                return 0;
            }
            return Control::answer(message, wParam, lParam);
        default:
            return Control::answer(message, wParam, lParam);
    }
}

void ScrollBar::paint(HDC context) {
    fillBackground(context, WM_CTLCOLORSCROLLBAR, COLOR_BTNFACE);
    paintStyled(context, [&](QPainter& painter, QStyle& style) { bar_.paint(painter, style, place()); });
}

}  // namespace

void registerScrollBars() {
    registerControl<ScrollBar>(u"ScrollBar");
}

}  // namespace platform::controls
