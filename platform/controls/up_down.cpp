// msctls_updown32: a pair of arrows that counts in the box beside it.
#include "controls/classes.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <string>

#include <QPainter>
#include <QStyleOption>

#include "controls/control.h"
#include "kernel/text.h"

namespace platform::controls {

namespace {

constexpr draw::Pixels kWidth{17};
constexpr draw::Pixels kArrow{7};
constexpr UINT_PTR kRepeat = 1;
// Milliseconds: a held arrow waits 400 after its first step, then goes on at 70.
constexpr UINT kFirstRepeat = 400;
constexpr UINT kNextRepeat = 70;
constexpr LPCWSTR kBuddyProcedure = u"platform.updown.procedure";
constexpr LPCWSTR kBuddyOwner = u"platform.updown.owner";
constexpr UINT kStep = WM_USER + 200;  // from the buddy's arrow keys: wParam 1 up, 0 down

/// The arrow keys in the buddy count as well.
LRESULT CALLBACK buddyProcedure(HWND buddy, UINT message, WPARAM wParam, LPARAM lParam) {
    // Fetched before the branches, because WM_NCDESTROY removes the property below and still has
    // to be passed on to this procedure.
    const auto before = reinterpret_cast<WNDPROC>(GetPropW(buddy, kBuddyProcedure));
    if (message == WM_KEYDOWN && (wParam == VK_UP || wParam == VK_DOWN)) {
        // SendMessageW returns once step() has finished, so the selection below meets the
        // rewritten text. Returning 0 without passing the key on keeps an edit box from moving its
        // caret as well.
        SendMessageW(static_cast<HWND>(GetPropW(buddy, kBuddyOwner)), kStep, wParam == VK_UP, 0);
        SendMessageW(buddy, EM_SETSEL, 0, -1);  // the next digit replaces the number
        return 0;
    }
    if (message == WM_NCDESTROY) {
        RemovePropW(buddy, kBuddyProcedure);
        RemovePropW(buddy, kBuddyOwner);
    }
    return CallWindowProcW(before, buddy, message, wParam, lParam);
}

// Groups from the right: -1234567 gives 1234567, then 1234,567, then 1,234,567, and the sign goes
// in front last so that it takes no part in the counting.
std::u16string numberText(int value, bool grouped) {
    // Widened first, since the smallest int has no positive counterpart in an int.
    std::string digits = std::to_string(std::abs(static_cast<long long>(value)));
    for (int place = static_cast<int>(digits.size()) - 3; grouped && place > 0; place -= 3) {
        digits.insert(static_cast<std::size_t>(place), 1, ',');
    }
    return toUtf16((value < 0 ? "-" : "") + digits);
}

class UpDown final : public Control {
public:
    using Control::Control;
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    /// What programs ask and tell (UDM_...); null: the message is another one.
    std::optional<LRESULT> answerProgram(UINT message, WPARAM wParam, LPARAM lParam);

    // The bounds may stand in either order, while std::clamp needs the smaller one first. Code
    // that limits a value goes through low() and high(); lower_ and upper_ themselves tell the
    // direction of counting.
    int low() const { return std::min(lower_, upper_); }
    int high() const { return std::max(lower_, upper_); }
    void setBuddy(HWND buddy);
    void placeAtBuddy();
    bool readBuddy();
    void writeBuddy() const;
    int setPosition(int wanted);
    void step(bool up);
    void press(QPoint mouse);
    void endPress();
    void paint(HDC context) override;

    HWND buddy_ = nullptr;
    int lower_ = 100;  // the range counts downwards until somebody sets it
    int upper_ = 0;
    int position_ = 0;
    int held_ = 0;  // 1: the upper (or right) arrow, -1: the other
};

void UpDown::setBuddy(HWND buddy) {
    buddy_ = buddy;
    if (!buddy_) return;
    placeAtBuddy();
    // A buddy that has the property already runs buddyProcedure. Hooking it again would save
    // buddyProcedure as its own predecessor, and a message passed on would come back to it without
    // end.
    if (!has(UDS_ARROWKEYS) || GetPropW(buddy_, kBuddyProcedure)) return;
    // Both properties come before the new procedure, which looks them up for the messages it gets.
    SetPropW(buddy_, kBuddyOwner, window);
    SetPropW(buddy_, kBuddyProcedure, reinterpret_cast<HANDLE>(GetWindowLongPtrW(buddy_, GWLP_WNDPROC)));
    SetWindowLongPtrW(buddy_, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(&buddyProcedure));
}

/// Takes its room from the buddy, at the side that the style names.
void UpDown::placeAtBuddy() {
    if (!has(UDS_ALIGNLEFT | UDS_ALIGNRIGHT)) return;
    RECT area{};
    GetWindowRect(buddy_, &area);
    // The rectangle goes through as two points. In a mirrored parent left and right can change
    // places, hence the min and abs below.
    MapWindowPoints(nullptr, GetParent(window), reinterpret_cast<POINT*>(&area), 2);
    const int left = std::min(area.left, area.right);
    const int width = std::abs(area.right - area.left) - kWidth;
    const int height = area.bottom - area.top;
    const bool atLeft = has(UDS_ALIGNLEFT);
    SetWindowPos(buddy_, nullptr, atLeft ? left + kWidth : left, area.top, width, height,
                 SWP_NOZORDER | SWP_NOACTIVATE);
    SetWindowPos(window, nullptr, atLeft ? left : left + width, area.top, kWidth, height,
                 SWP_NOZORDER | SWP_NOACTIVATE);
}

/// Takes over what was typed, as far as the range allows. False when the buddy holds no number of it.
bool UpDown::readBuddy() {
    if (!buddy_ || !has(UDS_SETBUDDYINT)) return true;
    WCHAR buffer[32]{};
    GetWindowTextW(buddy_, buffer, 32);
    std::string digits = toUtf8(viewOf(buffer));
    // writeBuddy() may have put commas in, and from_chars would stop at the first one and read
    // 1,234 as 1.
    std::erase(digits, ',');
    int value = 0;
    const auto result = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    if (result.ec != std::errc()) return false;
    // In a range of 0 to 100, a typed 150 makes position_ 100 and returns false; the text stays
    // until the next writeBuddy().
    position_ = std::clamp(value, low(), high());
    return position_ == value;
}

void UpDown::writeBuddy() const {
    if (!buddy_ || !has(UDS_SETBUDDYINT)) return;
    const std::u16string wanted = numberText(position_, !has(UDS_NOTHOUSANDS));
    WCHAR shownNow[32]{};
    GetWindowTextW(buddy_, shownNow, 32);
    // An edit box reports a new text to its parent as a change, and a parent that answers with
    // UDM_SETPOS would come back here; equal text ends that circle.
    if (wanted != shownNow) SetWindowTextW(buddy_, wanted.c_str());
}

int UpDown::setPosition(int wanted) {
    const int before = position_;
    position_ = std::clamp(wanted, low(), high());
    writeBuddy();
    return before;
}

/// One click. The upper arrow leads towards the upper bound, which may be the smaller number.
void UpDown::step(bool up) {
    if (!enabled()) return;
    readBuddy();
    NMUPDOWN question{};
    question.iPos = position_;
    // With the initial range, lower 100 and upper 0, up gives -1 and down gives 1.
    question.iDelta = up == (upper_ >= lower_) ? 1 : -1;
    // The parent may refuse with a non-zero answer or change iDelta, which is why the sum below
    // reads it back from the record.
    if (notifyParent(question.hdr, UDN_DELTAPOS) != 0) return;
    int wanted = position_ + question.iDelta;
    if (has(UDS_WRAP)) {
        if (wanted > high()) wanted = low();
        if (wanted < low()) wanted = high();
    }
    setPosition(wanted);
    // Sent after position_ and the buddy's text have been brought up to date, so a handler finds
    // both current. The message has room for 16 bits: 70000 arrives as 4464.
    SendMessageW(GetParent(window), has(UDS_HORZ) ? WM_HSCROLL : WM_VSCROLL,
                 MAKEWPARAM(SB_THUMBPOSITION, static_cast<WORD>(position_)),
                 reinterpret_cast<LPARAM>(window));
}

void UpDown::press(QPoint mouse) {
    SetCapture(window);
    if (buddy_ && GetFocus() != buddy_) SetFocus(buddy_);
    const QRect area = client();
    const bool up = has(UDS_HORZ) ? mouse.x() >= area.width() / 2 : mouse.y() < area.height() / 2;
    // held_ and the timer are set before step(), whose messages let the parent act at once, for
    // example by opening a dialog that takes the capture. endPress() then finds a press to end;
    // set afterwards, the repeat would go on with no button down.
    held_ = up ? 1 : -1;
    SetTimer(window, kRepeat, kFirstRepeat, nullptr);
    redraw();
    step(up);
}

void UpDown::endPress() {
    // Releasing the capture brings WM_CAPTURECHANGED and with it a second call. held_ makes that
    // one return here, so the parent gets a single SB_ENDSCROLL for a press.
    if (held_ == 0) return;
    held_ = 0;
    KillTimer(window, kRepeat);
    redraw();
    SendMessageW(GetParent(window), has(UDS_HORZ) ? WM_HSCROLL : WM_VSCROLL,
                 MAKEWPARAM(SB_ENDSCROLL, static_cast<WORD>(position_)), reinterpret_cast<LPARAM>(window));
    if (buddy_) SendMessageW(buddy_, EM_SETSEL, 0, -1);  // after the parent's last word on the number
}

std::optional<LRESULT> UpDown::answerProgram(UINT message, WPARAM wParam, LPARAM lParam) {
    const auto packed = static_cast<WPARAM>(lParam);
    switch (message) {
        case UDM_SETBUDDY: {
            const HWND before = buddy_;
            setBuddy(reinterpret_cast<HWND>(wParam));
            return reinterpret_cast<LRESULT>(before);
        }
        case UDM_SETRANGE:
            // The low half is the upper bound, the reverse of UDM_SETRANGE32's order. SHORT brings
            // the sign back: 0xFFF6 becomes -10.
            upper_ = static_cast<SHORT>(LOWORD(packed));
            lower_ = static_cast<SHORT>(HIWORD(packed));
            return 0;
        case UDM_SETRANGE32:
            lower_ = static_cast<int>(wParam);
            upper_ = static_cast<int>(lParam);
            return 0;
        case UDM_SETPOS:
            return MAKELONG(static_cast<WORD>(setPosition(static_cast<SHORT>(LOWORD(packed)))), 0);
        case UDM_SETPOS32:
            return setPosition(static_cast<int>(lParam));
        case UDM_GETPOS: {
            const bool sound = readBuddy();
            return MAKELONG(static_cast<WORD>(position_), sound ? 0 : 1);
        }
        case UDM_GETPOS32: {
            const bool sound = readBuddy();
            if (lParam) *reinterpret_cast<BOOL*>(lParam) = !sound;
            return position_;
        }
        default:
            return std::nullopt;
    }
}

LRESULT UpDown::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    if (const auto result = answerProgram(message, wParam, lParam)) return *result;
    switch (message) {
        case WM_CREATE:
            if (has(UDS_AUTOBUDDY)) setBuddy(GetWindow(window, GW_HWNDPREV));
            return 0;
        case kStep:
            step(wParam != 0);
            return 0;
        case WM_GETDLGCODE:
            return DLGC_STATIC;
        case WM_LBUTTONDOWN:
        // The second of two quick clicks can arrive as a double click and has to count as well.
        case WM_LBUTTONDBLCLK:
            press(seen(lParam));
            return 0;
        case WM_TIMER:
            if (held_ != 0) step(held_ > 0);
            SetTimer(window, kRepeat, kNextRepeat, nullptr);
            return 0;
        case WM_LBUTTONUP:
            endPress();
            // The parent may have taken the capture while it handled SB_ENDSCROLL, and that must
            // stay.
            if (GetCapture() == window) ReleaseCapture();
            return 0;
        case WM_CAPTURECHANGED:
            endPress();
            return 0;
        default:
            return Control::answer(message, wParam, lParam);
    }
}

void UpDown::paint(HDC context) {
    fillBackground(context, WM_CTLCOLORBTN, COLOR_BTNFACE);
    const QRect area = client();
    const bool flat = has(UDS_HORZ);
    const QRect first =
        flat ? area.adjusted(0, 0, -area.width() / 2, 0) : area.adjusted(0, 0, 0, -area.height() / 2);
    const QRect second =
        flat ? area.adjusted(first.width(), 0, 0, 0) : area.adjusted(0, first.height(), 0, 0);
    paintStyled(context, [&](QPainter& painter, QStyle& style) {
        const auto half = [&](const QRect& place, bool up, QStyle::PrimitiveElement arrow) {
            QStyleOptionButton button;
            prepare(button, place);
            button.state.setFlag(QStyle::State_HasFocus, false);
            button.state |= held_ == (up ? 1 : -1) ? QStyle::State_Sunken : QStyle::State_Raised;
            style.drawPrimitive(QStyle::PE_PanelButtonCommand, &button, &painter);
            QStyleOption sign;
            prepare(sign, {});
            sign.rect = QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, QSize(kArrow, kArrow), place);
            style.drawPrimitive(arrow, &sign, &painter);
        };
        // Upright, the first half counts up; lying, the second one does, as press() decides it.
        half(first, !flat, flat ? QStyle::PE_IndicatorArrowLeft : QStyle::PE_IndicatorArrowUp);
        half(second, flat, flat ? QStyle::PE_IndicatorArrowRight : QStyle::PE_IndicatorArrowDown);
    });
}

}  // namespace

void registerUpDowns() {
    registerControl<UpDown>(UPDOWN_CLASSW);
}

}  // namespace platform::controls
