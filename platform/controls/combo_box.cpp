// A combo box as a window: what it is made of, what its parts, its owner and people tell it.
#include "controls/combo_box.h"

#include <algorithm>

#include "controls/classes.h"

namespace platform::controls {

namespace {

/// In an edit box of a combo box some keys are the combo box's.
LRESULT CALLBACK editProcedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam) {
    const HWND combo = GetParent(edit);
    // With lParam set, a dialog asks about one certain key. While the list is down the combo box
    // answers for the edit box, since only it knows that Enter and Escape are needed to close the
    // list.
    if (message == WM_GETDLGCODE && lParam && SendMessageW(combo, CB_GETDROPPEDSTATE, 0, 0)) {
        return SendMessageW(combo, message, wParam, lParam);
    }
    if (message == WM_KEYDOWN || message == WM_SYSKEYDOWN) {
        constexpr WPARAM kOurs[] = {VK_UP, VK_DOWN, VK_PRIOR, VK_NEXT, VK_F4, VK_RETURN, VK_ESCAPE};
        // The edit box never sees these keys. WM_SYSKEYDOWN is included so that Alt with an arrow
        // key arrives too.
        if (std::find(std::begin(kOurs), std::end(kOurs), wParam) != std::end(kOurs)) {
            return SendMessageW(combo, message, wParam, lParam);
        }
    }
    // createParts replaced the procedure of this one window only, so the class still holds the
    // edit box's own, and all other messages go on to it.
    const auto own = reinterpret_cast<WNDPROC>(GetClassLongPtrW(edit, GCLP_WNDPROC));
    return CallWindowProcW(own, edit, message, wParam, lParam);
}

}  // namespace

ComboBox::ComboBox(HWND window) : Control(window) {
    takeFrame(window);
}

void ComboBox::create(const CREATESTRUCTW& creation) {
    // The height given at creation is that with the list open; the field's own height comes from
    // closedHeight().
    droppedHeight_ = creation.cy;
    createParts(creation.hInstance);
    measureItems();
    fitHeight();
}

void ComboBox::createParts(HINSTANCE module) {
    DWORD listStyle = WS_POPUP | WS_CLIPSIBLINGS | LBS_NOTIFY;
    if (has(CBS_SORT)) listStyle |= LBS_SORT;
    if (ownerDrawn()) listStyle |= has(CBS_OWNERDRAWVARIABLE) ? LBS_OWNERDRAWVARIABLE : LBS_OWNERDRAWFIXED;
    // Without owner drawing the list always holds strings; an owner-drawn one does so only if
    // CBS_HASSTRINGS asks for it.
    if (!ownerDrawn() || has(CBS_HASSTRINGS)) listStyle |= LBS_HASSTRINGS;
    const auto direction =
        static_cast<DWORD>(GetWindowLongW(window, GWL_EXSTYLE)) & (WS_EX_LAYOUTRTL | WS_EX_RTLREADING);
    // A popup can reach beyond the combo box and its parent, and WS_EX_NOACTIVATE leaves the
    // active window as it is. The list has no owner window, so this window is handed over as the
    // creation parameter, and WM_DESTROY has to destroy the list.
    list_ = CreateWindowExW(WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE | direction, kComboListClass,
                            u"", listStyle, 0, 0, 0, 0, nullptr, nullptr, module, window);
    // For CBS_DROPDOWNLIST edit_ stays null, which is how other methods tell that the field itself
    // takes the focus.
    if (!editable()) return;
    const DWORD editStyle = WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL | (enabled() ? 0 : WS_DISABLED);
    edit_ = CreateWindowExW(direction & WS_EX_RTLREADING, u"Edit", u"", editStyle, 0, 0, 0, 0, window,
                            reinterpret_cast<HMENU>(std::intptr_t{kComboEditId}), module, nullptr);
    SetWindowLongPtrW(edit_, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(&editProcedure));
}

LRESULT ComboBox::fromPart(WORD id, WORD code) {
    if (id == kComboListId) {
        // Picking closes the list with the choice decided, dismissing closes it undecided; other
        // codes from the list are ignored.
        if (code == kListPicked || code == kListDismissed) close(code == kListPicked);
        return 0;
    }
    switch (code) {
        case EN_SETFOCUS:
            focusChanged(true);
            break;
        case EN_KILLFOCUS:
            focusChanged(false);
            break;
        case EN_UPDATE:
            // Text set by program is not reported to the parent as typing.
            if (!silent_) tellParent(CBN_EDITUPDATE);
            break;
        case EN_CHANGE:
            editChanged();
            break;
        default:
            break;
    }
    return 0;
}

void ComboBox::focusChanged(bool gained) {
    // A repeated report changes nothing, so the parent gets CBN_SETFOCUS and CBN_KILLFOCUS
    // strictly in turn.
    if (gained == hasFocus_) return;
    search_ = {};
    hasFocus_ = gained;
    // Leaving counts as a decision, and the list is closed before the parent hears CBN_KILLFOCUS.
    if (!gained) close(true);
    redraw();
    tellParent(gained ? CBN_SETFOCUS : CBN_KILLFOCUS);
}

std::optional<LRESULT> ComboBox::answerPerson(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_GETDLGCODE: {
            const auto* key = reinterpret_cast<const MSG*>(lParam);
            // Claiming the key keeps the dialog from pressing its default or cancel button. With
            // the list closed, Enter and Escape stay with the dialog.
            const bool closes = dropped_ && key && key->message == WM_KEYDOWN &&
                                (key->wParam == VK_RETURN || key->wParam == VK_ESCAPE);
            return DLGC_WANTARROWS | DLGC_WANTCHARS | (closes ? DLGC_WANTMESSAGE : 0);
        }
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            SetFocus(edit_ ? edit_ : window);
            dropped_ ? close(false) : open();
            return 0;
        case WM_MOUSEWHEEL:
            if (dropped_) return list(message, wParam, lParam);
            if (!hasFocus_) return std::nullopt;  // the pointer only passes
            // The high word is signed: a turn towards the user gives 0xFF88, which is -120 only
            // after the cast. Each message moves one entry, however large the turn.
            keyDown(static_cast<SHORT>(HIWORD(wParam)) > 0 ? VK_UP : VK_DOWN);
            return 0;
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            // A key that keyDown has no use for goes on to Control::answer.
            if (!keyDown(wParam)) return std::nullopt;
            return 0;
        case WM_CHAR: {
            // Control characters such as those of Enter, Escape and Backspace are no search text.
            if (wParam < 0x20) return 0;
            const auto [start, mayStay] = search_.add(static_cast<char16_t>(wParam));
            // LB_FINDSTRING starts behind the given index. With entry 3 current, passing 2 lets
            // entry 3 match again, while passing 3 moves on to entry 4 first.
            selectByPerson(
                static_cast<int>(list(LB_FINDSTRING, static_cast<WPARAM>(mayStay ? current() - 1 : current()),
                                      reinterpret_cast<LPARAM>(start.c_str()))));
            return 0;
        }
        case WM_SETFOCUS:
            // The focus is passed on, and hasFocus_ changes only when EN_SETFOCUS comes back. For
            // the same reason WM_KILLFOCUS is ignored if there is an edit box: the focus merely
            // went inside.
            if (edit_) {
                SetFocus(edit_);
            } else {
                focusChanged(true);
            }
            return 0;
        case WM_KILLFOCUS:
            if (!edit_) focusChanged(false);
            return 0;
        default:
            return std::nullopt;
    }
}

LRESULT ComboBox::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    // The first group that knows the message settles it; what none of them takes is handled below
    // or by Control.
    if (const auto result = answerList(message, wParam, lParam)) return *result;
    if (const auto result = answerField(message, wParam, lParam)) return *result;
    if (const auto result = answerPerson(message, wParam, lParam)) return *result;
    switch (message) {
        case WM_CREATE:
            create(*reinterpret_cast<const CREATESTRUCTW*>(lParam));
            return 0;
        case WM_DESTROY:
            if (list_) DestroyWindow(list_);
            list_ = nullptr;
            return 0;
        case WM_WINDOWPOSCHANGING: {
            auto& position = *reinterpret_cast<WINDOWPOS*>(lParam);
            // The window itself keeps the closed height, and a larger request sets the height with
            // the list open. With closedHeight() at 26, a request for 200 stores 200 and yields
            // 26; a request for 20 yields 26 and stores nothing. Until fieldHeight_ is known,
            // sizes pass unchanged.
            if (!(position.flags & SWP_NOSIZE) && fieldHeight_ > 0) {
                if (position.cy > closedHeight()) droppedHeight_ = position.cy;
                position.cy = closedHeight();
            }
            return 0;
        }
        case WM_SIZE:
            placeEdit();
            redraw();
            return 0;
        case WM_ENABLE:
            if (edit_) EnableWindow(edit_, wParam != 0);
            // A disabled combo box can't keep its list open; the choice is left undecided.
            if (!wParam) close(false);
            redraw();
            return 0;
        case WM_COMMAND:
            return fromPart(LOWORD(wParam), HIWORD(wParam));
        case WM_DRAWITEM:
            SendMessageW(GetParent(window), WM_DRAWITEM,
                         reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)->CtlID, lParam);
            return TRUE;
        case WM_MEASUREITEM:
        case WM_COMPAREITEM:
        case WM_DELETEITEM:
        case WM_CTLCOLORLISTBOX:
        case WM_CTLCOLOREDIT:
            // The parts ask their parent, but the program's window is one level up. Its result
            // must go back, as a comparison or a brush depends on it.
            return SendMessageW(GetParent(window), message, wParam, lParam);
        default:
            return Control::answer(message, wParam, lParam);
    }
}

void registerComboBoxes() {
    registerControl<ComboBox>(u"ComboBox");
}

}  // namespace platform::controls

PLATFORM_API BOOL GetComboBoxInfo(HWND combo, COMBOBOXINFO* information) {
    // Without a structure nothing is sent; any answer other than TRUE, such as 0 from another kind
    // of window, counts as failure.
    return information &&
           SendMessageW(combo, CB_GETCOMBOBOXINFO, 0, reinterpret_cast<LPARAM>(information)) == TRUE;
}
