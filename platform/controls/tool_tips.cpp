// tooltips_class32: a short text that appears when the mouse rests on a control.
#include "controls/classes.h"

#include <algorithm>
#include <string>
#include <vector>

#include <QPainter>

#include "controls/control.h"
#include "kernel/text.h"

namespace platform::controls {

namespace {

// Both timers live on the tip's own window: kAppear runs while the mouse rests, kDisappear while
// the text is shown. The WM_TIMER branch of answer() tells them apart by these ids.
constexpr UINT_PTR kAppear = 1;
constexpr UINT_PTR kDisappear = 2;
constexpr draw::Pixels kPadding{5};
constexpr LPCWSTR kToolProcedure = u"platform.tooltip.procedure";
constexpr LPCWSTR kToolTip = u"platform.tooltip.window";
// The number has to stay clear of the TTM_ messages, as answer() handles them in the same switch.
constexpr UINT kToolMessage = WM_USER + 200;  // wParam: the message, lParam: the tool's window

/// A tool with TTF_SUBCLASS tells the tip of its mouse by itself.
LRESULT CALLBACK toolProcedure(HWND tool, UINT message, WPARAM wParam, LPARAM lParam) {
    // Both properties are read before anything else, because WM_NCDESTROY removes them below and
    // the last line still needs the earlier procedure.
    const auto before = reinterpret_cast<WNDPROC>(GetPropW(tool, kToolProcedure));
    const auto tip = static_cast<HWND>(GetPropW(tool, kToolTip));
    const bool mouse = message == WM_MOUSEMOVE || message == WM_MOUSELEAVE || message == WM_LBUTTONDOWN ||
                       message == WM_RBUTTONDOWN;
    // The tip may be destroyed before its tool, so the stored handle is tested each time. The tip
    // reacts before the tool itself sees the message.
    if (mouse && IsWindow(tip)) SendMessageW(tip, kToolMessage, message, reinterpret_cast<LPARAM>(tool));
    if (message == WM_NCDESTROY) {
        RemovePropW(tool, kToolProcedure);
        RemovePropW(tool, kToolTip);
    }
    return CallWindowProcW(before, tool, message, wParam, lParam);
}

struct Tool {
    HWND window;  // where the mouse must be
    std::u16string text;
};

// Shows one text at a time for the tools in tools_. Mouse messages reach mouse() through
// toolProcedure and kToolMessage; the first move over a tool starts the waiting timer, appear()
// then looks up the text and places the window, and disappear() ends both timers and hides it.
class ToolTip final : public Control {
public:
    using Control::Control;
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    LRESULT add(const TOOLINFOW& wanted);
    void mouse(UINT message, HWND tool);
    void appear();
    void disappear();
    void paint(HDC context) override;

    std::vector<Tool> tools_;
    std::u16string shown_;
    // The tool the mouse is over. A button press leaves it set, so the tip stays away until the
    // mouse has left the tool and come back.
    HWND over_ = nullptr;
    int widest_ = 0;
    UINT wait_ = 500;
    UINT stay_ = 5000;
};

LRESULT ToolTip::add(const TOOLINFOW& wanted) {
    const HWND target = wanted.uFlags & TTF_IDISHWND ? reinterpret_cast<HWND>(wanted.uId) : wanted.hwnd;
    // A text given as a resource number is refused, and so is a null pointer, which the macro also
    // takes for a number.
    if (!IsWindow(target) || IS_INTRESOURCE(wanted.lpszText)) return FALSE;
    tools_.push_back({target, std::u16string(viewOf(wanted.lpszText))});
    // A tool that already has toolProcedure must not get it again: it would be stored as its own
    // predecessor and call itself without end.
    if (!(wanted.uFlags & TTF_SUBCLASS) || GetPropW(target, kToolProcedure)) return TRUE;
    // The properties are set before the procedure is exchanged, since toolProcedure depends on
    // them from its first message.
    SetPropW(target, kToolTip, window);
    SetPropW(target, kToolProcedure, reinterpret_cast<HANDLE>(GetWindowLongPtrW(target, GWLP_WNDPROC)));
    SetWindowLongPtrW(target, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(&toolProcedure));
    return TRUE;
}

void ToolTip::mouse(UINT message, HWND tool) {
    if (message != WM_MOUSEMOVE) {
        disappear();
        if (message == WM_MOUSELEAVE) over_ = nullptr;
        return;
    }
    // Further moves over the same tool must not set the timer again, or the tip would wait until
    // the mouse stood quite still.
    if (over_ == tool) return;
    over_ = tool;
    // Windows sends WM_MOUSELEAVE once per request, so it is asked for anew on each entry. It goes
    // to the tool, whose toolProcedure passes it back here.
    TRACKMOUSEEVENT leave{sizeof leave, TME_LEAVE, tool, 0};
    TrackMouseEvent(&leave);
    SetTimer(window, kAppear, wait_, nullptr);
}

void ToolTip::appear() {
    // A window timer repeats until it is killed. With several entries for one window, the first
    // one added gives the text.
    KillTimer(window, kAppear);
    const auto tool =
        std::find_if(tools_.begin(), tools_.end(), [&](const Tool& each) { return each.window == over_; });
    if (tool == tools_.end() || tool->text.empty()) return;
    shown_ = tool->text;
    const QSize text = textSize(font(), shown_, widest_);
    const QSize size(text.width() + 2 * kPadding, text.height() + 2 * kPadding - 2);
    POINT at{};
    GetCursorPos(&at);
    const int below = draw::scaled(20);  // the pointer is so large
    const RECT screen = draw::screenAt(at);
    // For example, with the pointer at 1000, an offset of 20, a height of 24 and a screen ending
    // at 1040, 1044 is too low, so the top becomes 1000 - 24 - 4 = 972.
    const bool above = at.y + below + size.height() > screen.bottom;
    const int top = above ? at.y - size.height() - 4 : at.y + below;
    const RECT place = draw::movedOnto(screen, {at.x, top, at.x + size.width(), top + size.height()});
    SetWindowPos(window, HWND_TOPMOST, place.left, place.top, size.width(), size.height(),
                 SWP_SHOWWINDOW | SWP_NOACTIVATE);
    SetTimer(window, kDisappear, stay_, nullptr);
}

void ToolTip::disappear() {
    KillTimer(window, kAppear);
    KillTimer(window, kDisappear);
    ShowWindow(window, SW_HIDE);
}

LRESULT ToolTip::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case TTM_SETDELAYTIME:
            if (wParam == TTDT_INITIAL) wait_ = LOWORD(static_cast<WPARAM>(lParam));
            // LOWORD keeps times within 0 to 65535 milliseconds. Other kinds of delay change
            // nothing.
            if (wParam == TTDT_AUTOPOP) stay_ = LOWORD(static_cast<WPARAM>(lParam));
            return 0;
        case TTM_SETMAXTIPWIDTH:
            return std::exchange(widest_, static_cast<int>(lParam));
        case TTM_ADDTOOLW:
            return add(*reinterpret_cast<const TOOLINFOW*>(lParam));
        case kToolMessage:
            mouse(static_cast<UINT>(wParam), reinterpret_cast<HWND>(lParam));
            return 0;
        case WM_TIMER:
            wParam == kAppear ? appear() : disappear();
            return 0;
        case WM_MOUSEACTIVATE:
            return MA_NOACTIVATE;
        case WM_NCHITTEST:
            // The mouse goes through to the window below, so a tip under the pointer does not take
            // the mouse from its tool.
            return HTTRANSPARENT;
        default:
            return Control::answer(message, wParam, lParam);
    }
}

void ToolTip::paint(HDC context) {
    paintStyled(context, [&](QPainter& painter, QStyle&) {
        const QRect area = client();
        painter.fillRect(area, colourOf(GetSysColor(COLOR_INFOBK)));
        painter.setPen(palette().color(QPalette::Window).darker(160));
        painter.drawRect(area.adjusted(0, 0, -1, -1));
        painter.setFont(font());
        painter.setPen(colourOf(GetSysColor(COLOR_INFOTEXT)));
        painter.setLayoutDirection(rightToLeft() ? Qt::RightToLeft : Qt::LeftToRight);
        // The area is one pixel wider than the measured text: with a padding of 5, a text 100 wide
        // gets a window of 110, and 110 - 5 - 4 leaves 101.
        painter.drawText(area.adjusted(kPadding, kPadding - 1, -kPadding + 1, 0), Qt::TextWordWrap,
                         shown(shown_));
    });
}

}  // namespace

void registerToolTips() {
    registerControl<ToolTip>(TOOLTIPS_CLASSW);
}

}  // namespace platform::controls
