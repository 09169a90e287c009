// A list box between its owner and the person at it.
#include "controls/list_box.h"

#include <algorithm>

#include "controls/classes.h"
#include "kernel/text.h"

namespace platform::controls {

void ListBox::create(const CREATESTRUCTW& creation) {
    WCHAR name[16]{};
    GetClassNameW(window, name, 16);
    // The class name tells a combo's list from a plain list box. For the former, the creation
    // parameter carries the combo's window, and a set combo_ switches behaviour throughout the
    // class.
    if (equalNoCase(name, kComboListClass)) combo_ = static_cast<HWND>(creation.lpCreateParams);
    if (has(LBS_OWNERDRAWFIXED) && !combo_) {
        // The question starts with the font's row height, so an owner that doesn't answer leaves
        // that in place. An answer of 5000 is cut to 1000, and 0 means the font's height again.
        MEASUREITEMSTRUCT question{ODT_LISTBOX, ownerId(), 0, 0, static_cast<UINT>(ownRowHeight()), 0};
        SendMessageW(owner(), WM_MEASUREITEM, question.CtlID, reinterpret_cast<LPARAM>(&question));
        height_ = static_cast<int>(std::min(question.itemHeight, 1000U));
    }
}

void ListBox::tell(WORD code) const {
    // The combo hears everything whatever the list's styles are; other owners hear only with
    // LBS_NOTIFY.
    if (combo_) {
        SendMessageW(combo_, WM_COMMAND, MAKEWPARAM(kComboListId, code), reinterpret_cast<LPARAM>(window));
    } else if (has(LBS_NOTIFY)) {
        tellParent(code);
    }
}

void ListBox::press(QPoint at, WPARAM keys) {
    if (combo_) {
        // A press inside a combo's list does nothing yet, as the choice is made on release.
        if (!client().contains(at)) tell(kListDismissed);
        return;
    }
    // Focus comes before the pick, so the owner hears LBN_SETFOCUS ahead of what the pick brings
    // about.
    if (!focused()) SetFocus(window);
    SetCapture(window);
    bool outside = false;
    const int index = rowAt(at, &outside);
    if (!outside) pick(index, (keys & MK_SHIFT) != 0, (keys & MK_CONTROL) != 0);
}

void ListBox::move(QPoint at, WPARAM keys) {
    bool outside = false;
    const int index = rowAt(at, &outside);
    if (combo_) {
        // A combo's list follows the mouse without a button held, and the combo isn't told from
        // here until release.
        if (!outside && index != current_) selectOnly(index);
    } else if (!outside && (keys & MK_LBUTTON) && GetCapture() == window && index != current_ &&
               !has(LBS_MULTIPLESEL)) {
        // Dragging extends the range as Shift would with LBS_EXTENDEDSEL, and otherwise moves the
        // selection. Comparing with current_ avoids a new pick for each small movement within one
        // row.
        pick(index, has(LBS_EXTENDEDSEL), false);
    }
}

void ListBox::release(QPoint at) {
    if (!combo_) {
        if (GetCapture() == window) ReleaseCapture();
    } else {
        bool outside = false;
        const int index = rowAt(at, &outside);
        if (!outside) {
            // Select first, so that the combo finds the new entry selected when it hears of the
            // pick.
            selectOnly(index);
            tell(kListPicked);
        }
    }
    redraw();
}

LRESULT ListBox::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    // The scroll bar and the three subjects are asked in turn and the first answer wins. What is
    // left for the switch concerns the window itself.
    if (answerBar(message, wParam, lParam)) return 0;
    if (const auto result = answerEntries(message, wParam, lParam)) return *result;
    if (const auto result = answerSelection(message, wParam, lParam)) return *result;
    if (const auto result = answerRows(message, wParam, lParam)) return *result;
    switch (message) {
        case WM_CREATE:
            create(*reinterpret_cast<const CREATESTRUCTW*>(lParam));
            return 0;
        case WM_DESTROY:
            // Owners still get their WM_DELETEITEM messages here, while the window handle is
            // valid.
            clear();
            return 0;
        case WM_SIZE:
            contentChanged();
            givenHeight_ = client().height();
            showWholeRows();
            return 0;
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS;
        case WM_MOUSEACTIVATE:
            // Clicking in the dropped list must not take activation away from the combo's window.
            return combo_ ? MA_NOACTIVATE : Control::answer(message, wParam, lParam);
        case WM_KEYDOWN:
            if (!keyDown(wParam)) return Control::answer(message, wParam, lParam);
            // A key that moved something ends the typed search; keys not handled here leave it
            // alone.
            search_ = {};
            return 0;
        case WM_CHAR:
            typed(static_cast<char16_t>(wParam));
            return 0;
        case WM_LBUTTONDBLCLK:
            // The second press of a double click arrives as this message in place of
            // WM_LBUTTONDOWN, so it has to do a press's work too.
            press(seen(lParam), wParam);
            if (!combo_ && current_ >= 0) tell(LBN_DBLCLK);
            return 0;
        case WM_LBUTTONDOWN:
            press(seen(lParam), wParam);
            return 0;
        case WM_MOUSEMOVE:
            move(seen(lParam), wParam);
            return 0;
        case WM_LBUTTONUP:
            release(seen(lParam));
            return 0;
        case WM_CAPTURECHANGED:
            // Once the mouse belongs to another window, a combo's list can't notice clicks outside
            // itself, so it asks to be closed.
            if (combo_) tell(kListDismissed);
            return 0;
        case WM_SETFOCUS:
            search_ = {};
            redraw();
            tell(LBN_SETFOCUS);
            return 0;
        case WM_KILLFOCUS:
            redraw();
            tell(LBN_KILLFOCUS);
            return 0;
        default:
            return Control::answer(message, wParam, lParam);
    }
}

void registerListBoxes() {
    registerControl<ListBox>(u"ListBox");
    // Both names make the same class; create() finds out which one it is.
    registerControl<ListBox>(kComboListClass);
}

}  // namespace platform::controls
