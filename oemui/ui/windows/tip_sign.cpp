#include "windows/tip_sign.h"

#include <memory>
#include <optional>
#include <utility>

#include "child_area.h"
#include "windows/window_tools.h"

namespace {
constexpr ScreenPixels kSignSize{18}, kIconSize{16}, kIconPlace{1}, kPressedPlace{3};

/// Lives as long as its window.
class TipSign {
public:
    /// The one that stands beside the control; null without one.
    static TipSign* of(HWND control) { return in(GetWindow(control, GW_HWNDNEXT)); }
    static TipSign* in(HWND window) {
        const bool isSign =
            window && GetWindowLongPtrW(window, GWLP_WNDPROC) == reinterpret_cast<LONG_PTR>(procedure);
        return isSign ? reinterpret_cast<TipSign*>(GetWindowLongPtrW(window, GWLP_USERDATA)) : nullptr;
    }
    static TipSign* create(HWND control);

    std::u16string tip, title;  // of the message

    void show(HWND control, SignSide side);
    void remove() { DestroyWindow(window); }

private:
    static LRESULT CALLBACK procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    std::optional<LRESULT> answer(UINT message, WPARAM wParam);
    void press(bool down);
    void paint() const;
    void tell() const {
        MessageBoxW(GetParent(window), tip.c_str(), (title + u' ').c_str(), MB_ICONINFORMATION);
    }

    HWND window = nullptr;
    WNDPROC original = nullptr;
    bool pressed = false;
    enum { None, Mouse, Key } pressedBy = None;
};

TipSign* TipSign::create(HWND control) {
    static int lastId = 0x7000;  // above the ids of any page
    auto sign = std::make_unique<TipSign>();
    sign->window = CreateWindowExW(0, u"STATIC", u"", WS_CHILD | WS_TABSTOP | SS_ICON, 0, 0, kSignSize,
                                   kSignSize, GetParent(control),
                                   reinterpret_cast<HMENU>(std::intptr_t{++lastId}), nullptr, nullptr);
    if (!sign->window) return nullptr;
    SetWindowLongPtrW(sign->window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(sign.get()));
    sign->original = reinterpret_cast<WNDPROC>(
        SetWindowLongPtrW(sign->window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(procedure)));
    return sign.release();
}

void TipSign::show(HWND control, SignSide side) {
    const auto area = childArea(GetParent(control), control);
    if (!area) return;
    const int left = side == SignSide::Left ? area->left - kSignSize : area->right;
    // The keyboard reaches it behind the control.
    SetWindowPos(window, control, left, area->top, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

LRESULT CALLBACK TipSign::procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    TipSign* const self = in(window);
    if (!self) return DefWindowProcW(window, message, wParam, lParam);
    if (message == WM_NCDESTROY) {
        const std::unique_ptr<TipSign> gone(self);
        SetWindowLongPtrW(window, GWLP_USERDATA, 0);
        return CallWindowProcW(gone->original, window, message, wParam, lParam);
    }
    const auto answered = self->answer(message, wParam);
    return answered ? *answered : DefWindowProcW(window, message, wParam, lParam);
}

std::optional<LRESULT> TipSign::answer(UINT message, WPARAM wParam) {
    switch (message) {
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            InvalidateRect(window, nullptr, TRUE);
            return 0;
        case WM_PAINT:
            paint();
            return 0;
        case WM_ERASEBKGND: {
            const RECT whole{0, 0, kSignSize, kSignSize};
            FillRect(reinterpret_cast<HDC>(wParam), &whole, GetSysColorBrush(COLOR_BTNFACE));
            return TRUE;
        }
        case WM_KEYDOWN:
            if (wParam != VK_SPACE) break;
            pressedBy = Key;
            press(true);
            return 0;
        case WM_KEYUP:
            press(false);
            if (wParam == VK_SPACE && std::exchange(pressedBy, None) == Key) tell();
            return 0;
        case WM_LBUTTONDOWN: {
            pressedBy = Mouse;
            press(true);
            TRACKMOUSEEVENT leave{.cbSize = sizeof leave, .dwFlags = TME_LEAVE, .hwndTrack = window};
            TrackMouseEvent(&leave);
            SetFocus(window);
            return 0;
        }
        case WM_LBUTTONUP:
            press(false);
            if (std::exchange(pressedBy, None) == Mouse) tell();
            return 0;
        case WM_MOUSELEAVE:
            press(false);
            pressedBy = None;
            return 0;
        default:
            break;
    }
    return {};
}

void TipSign::press(bool down) {
    if (std::exchange(pressed, down) != down) InvalidateRect(window, nullptr, TRUE);
}

void TipSign::paint() const {
    PAINTSTRUCT painting;
    const HDC context = BeginPaint(window, &painting);
    const RECT whole{0, 0, kSignSize, kSignSize};
    if (GetFocus() == window) DrawFocusRect(context, &whole);
    const int place = pressed ? kPressedPlace : kIconPlace;
    DrawIconEx(context, place, place, LoadIconW(nullptr, IDI_INFORMATION), kIconSize, kIconSize, 0, nullptr,
               DI_NORMAL);
    EndPaint(window, &painting);
}
}  // namespace

void showTipSign(HWND control, const std::u16string& tip, SignSide side, const std::u16string& title) {
    TipSign* sign = control ? TipSign::of(control) : nullptr;
    if (sign && tip.empty()) return sign->remove();
    if (!sign && control && !tip.empty()) sign = TipSign::create(control);
    if (!sign) return;
    sign->tip = tip;
    sign->title = title;
    sign->show(control, side);
}

void removeOtherTipSigns(HWND page, HWND control) {
    HWND before = nullptr;
    for (HWND child = GetWindow(page, GW_CHILD); child;) {
        TipSign* const sign = before == control ? nullptr : TipSign::in(child);
        if (!sign) before = child;
        child = GetWindow(child, GW_HWNDNEXT);
        if (sign) sign->remove();
    }
}
