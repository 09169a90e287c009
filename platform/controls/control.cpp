/*
 * Ties a C++ object to a window and gives it the behaviour that controls have in common.
 * dispatch() makes the object at WM_NCCREATE, keeps a shared pointer to it in the window's extra
 * bytes, hands messages to its answer() and lets go of it at WM_NCDESTROY. Control::answer() is
 * where messages end that a derived class passes on: it keeps the font, leads painting to paint()
 * and gives the rest to DefWindowProcW. Window classes have to come from registerClass(), which
 * reserves the bytes that dispatch() reads. The remaining helpers convert places in mirrored
 * windows, prepare styles and colours, and talk to the parent.
 */
#include "controls/control.h"

namespace platform::controls {

namespace {

using Slot = std::shared_ptr<Control>;

}  // namespace

LRESULT dispatch(Maker make, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* slot = reinterpret_cast<Slot*>(GetWindowLongPtrW(window, 0));
    if (!slot) {
        // Some messages, such as WM_GETMINMAXINFO, can arrive before WM_NCCREATE, when there is no
        // object yet.
        if (message != WM_NCCREATE) return DefWindowProcW(window, message, wParam, lParam);
        slot = new Slot(make(window));
        SetWindowLongPtrW(window, 0, reinterpret_cast<LONG_PTR>(slot));
    }
    // A notification may destroy the window while its message is being answered.
    const Slot control = *slot;
    // After this call slot may already be deleted by a nested WM_NCDESTROY. Only the copy in
    // control is sure to live until the return.
    const LRESULT result = control->answer(message, wParam, lParam);
    if (message == WM_NCDESTROY) {
        // Emptied before the deletion, so that a message arriving meanwhile finds no object rather
        // than a dying one.
        SetWindowLongPtrW(window, 0, 0);
        delete slot;
    }
    return result;
}

void registerClass(LPCWSTR name, WNDPROC procedure, UINT style) {
    WNDCLASSW record{};
    record.style = style | CS_GLOBALCLASS;
    record.lpfnWndProc = procedure;
    // Room for the pointer that dispatch() keeps at offset 0.
    record.cbWndExtra = sizeof(void*);
    record.hCursor = LoadCursorW(nullptr, IDC_ARROW);
    record.lpszClassName = name;
    RegisterClassW(&record);
}

DWORD takeFrame(HWND window) {
    const auto style = static_cast<DWORD>(GetWindowLongW(window, GWL_STYLE));
    const auto extended = static_cast<DWORD>(GetWindowLongW(window, GWL_EXSTYLE));
    SetWindowLongW(window, GWL_STYLE, static_cast<LONG>(style & ~(WS_BORDER | WS_VSCROLL | WS_HSCROLL)));
    SetWindowLongW(window, GWL_EXSTYLE, static_cast<LONG>(extended & ~(WS_EX_CLIENTEDGE | WS_EX_STATICEDGE)));
    // A client edge is reported as WS_BORDER, so the caller has one flag to look at for both.
    return extended & WS_EX_CLIENTEDGE ? style | WS_BORDER : style;
}

Control::Control(HWND window) : window(window) {}

DWORD Control::style() const {
    return static_cast<DWORD>(GetWindowLongW(window, GWL_STYLE));
}

bool Control::mirrored() const {
    return (GetWindowLongW(window, GWL_EXSTYLE) & WS_EX_LAYOUTRTL) != 0;
}

bool Control::rightToLeft() const {
    return (GetWindowLongW(window, GWL_EXSTYLE) & (WS_EX_LAYOUTRTL | WS_EX_RTLREADING)) != 0;
}

std::u16string Control::text() const {
    // Asks DefWindowProcW directly, so a derived class's own answer to WM_GETTEXT is not involved.
    std::u16string result(static_cast<std::size_t>(DefWindowProcW(window, WM_GETTEXTLENGTH, 0, 0)), u'\0');
    const auto copied =
        DefWindowProcW(window, WM_GETTEXT, result.size() + 1, reinterpret_cast<LPARAM>(result.data()));
    // The length asked for may be more than what is copied; the rest would be zeros in the string.
    result.resize(static_cast<std::size_t>(copied));
    return result;
}

QRect Control::client() const {
    RECT area{};
    GetClientRect(window, &area);
    return {0, 0, area.right - area.left, area.bottom - area.top};
}

QPoint Control::seen(LPARAM mouse) const {
    const int x = GET_X_LPARAM(mouse);
    // In a mirrored window 100 wide, x = 0 is seen at 99.
    return {mirrored() ? client().width() - 1 - x : x, GET_Y_LPARAM(mouse)};
}

RECT Control::counted(const QRect& seen) const {
    // A RECT's right edge lies outside it, so nothing is subtracted here as in seen(): in a width
    // of 100, a rectangle at 10 that is 20 wide counts from 70 to 90.
    const int left = mirrored() ? client().width() - seen.x() - seen.width() : seen.x();
    return {left, seen.y(), left + seen.width(), seen.y() + seen.height()};
}

void Control::prepare(QStyleOption& option, const QRect& area) const {
    option.rect = area;
    option.palette = palette();
    option.fontMetrics = metricsOf(font());
    option.direction = rightToLeft() ? Qt::RightToLeft : Qt::LeftToRight;
    // This starts the state afresh; callers add their own flags after prepare(), not before.
    option.state = QStyle::State_Active;
    if (enabled()) {
        option.state |= QStyle::State_Enabled;
    } else {
        option.palette.setCurrentColorGroup(QPalette::Disabled);
    }
    if (focused()) option.state |= QStyle::State_HasFocus | QStyle::State_KeyboardFocusChange;
}

QColor Control::fillBackground(HDC context, UINT message, int systemColour) const {
    // The usual colours are set before the question, because the parent answers by changing them
    // in this very context. What it leaves alone stays usual, and the text colour is read back at
    // the end.
    SetTextColor(context, GetSysColor(COLOR_WINDOWTEXT));
    SetBkColor(context, GetSysColor(systemColour));
    auto brush = reinterpret_cast<HBRUSH>(SendMessageW(
        GetParent(window), message, reinterpret_cast<WPARAM>(context), reinterpret_cast<LPARAM>(window)));
    const RECT all = counted(client());
    FillRect(context, &all, brush ? brush : GetSysColorBrush(systemColour));
    return enabled() ? colourOf(GetTextColor(context)) : colourOf(GetSysColor(COLOR_GRAYTEXT));
}

LRESULT Control::tellParent(WORD code) const {
    return SendMessageW(GetParent(window), WM_COMMAND,
                        MAKEWPARAM(static_cast<WORD>(GetDlgCtrlID(window)), code),
                        reinterpret_cast<LPARAM>(window));
}

LRESULT Control::notifyParent(NMHDR& header, UINT code) const {
    // The id is widened with its sign, so a control with id -1 has all bits set in idFrom and in
    // wParam alike.
    header = {window, static_cast<UINT_PTR>(static_cast<LONG_PTR>(GetDlgCtrlID(window))), code};
    return SendMessageW(GetParent(window), WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
}

LRESULT Control::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_PAINT: {
            PAINTSTRUCT record{};
            if (const HDC context = BeginPaint(window, &record)) paint(context);
            // BeginPaint and EndPaint belong together; they also mark the area as painted, without
            // which WM_PAINT would come again and again.
            EndPaint(window, &record);
            return 0;
        }
        case WM_ERASEBKGND:
            return TRUE;  // painting covers everything
        case WM_SETFONT:
            // Stored before fontChanged(), which measures with font(). The handle still belongs to
            // the sender and is not deleted here.
            font_ = reinterpret_cast<HFONT>(wParam);
            fontChanged();
            if (lParam) redraw();
            return 0;
        case WM_GETFONT:
            return reinterpret_cast<LRESULT>(font_);
        case WM_ENABLE:
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            redraw();
            return 0;
        case WM_SETTEXT: {
            // DefWindowProcW keeps the text, and text() reads it from there.
            const LRESULT result = DefWindowProcW(window, message, wParam, lParam);
            redraw();
            return result;
        }
        default:
            return DefWindowProcW(window, message, wParam, lParam);
    }
}

}  // namespace platform::controls
