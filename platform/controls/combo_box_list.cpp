// What a combo box shares with its list: the entries, the selected one, and how the list drops down.
#include "controls/combo_box.h"

#include <algorithm>

namespace platform::controls {

namespace {

// It is also the step of the Page Up and Page Down keys in keyDown().
constexpr int kFewestRows = 12;  // the list shows so many, however little room the dialog gave it

/// Messages that the list answers as they are.
struct ListMessage {
    UINT combo;
    UINT list;
    // True where the call can alter what the field shows; answerList() then redraws and looks
    // after the edit box.
    bool changes;
};
// Both parameters pass through unchanged, so only pairs that agree in their meaning belong here.
// CB_SETCURSEL does not, because select() must also bring the field up to date. New item data
// counts as a change, since an owner may draw the field from it.
constexpr ListMessage kListMessages[] = {
    {CB_ADDSTRING, LB_ADDSTRING, true},       {CB_INSERTSTRING, LB_INSERTSTRING, true},
    {CB_DELETESTRING, LB_DELETESTRING, true}, {CB_GETCOUNT, LB_GETCOUNT, false},
    {CB_GETLBTEXT, LB_GETTEXT, false},        {CB_GETLBTEXTLEN, LB_GETTEXTLEN, false},
    {CB_FINDSTRING, LB_FINDSTRING, false},    {CB_FINDSTRINGEXACT, LB_FINDSTRINGEXACT, false},
    {CB_GETITEMDATA, LB_GETITEMDATA, false},  {CB_SETITEMDATA, LB_SETITEMDATA, true},
    {CB_GETCURSEL, LB_GETCURSEL, false},
};

}  // namespace

// Without a list the answer is -1, the same as the list's own error, so callers need only one
// check.
LRESULT ComboBox::list(UINT message, WPARAM wParam, LPARAM lParam) const {
    return list_ ? SendMessageW(list_, message, wParam, lParam) : CB_ERR;
}

std::u16string ComboBox::entryText(int index) const {
    const LRESULT length = list(LB_GETTEXTLEN, static_cast<WPARAM>(index));
    // Owner-drawn entries without CBS_HASSTRINGS are bare item data, and there is no text to
    // fetch.
    const bool texts = !ownerDrawn() || has(CBS_HASSTRINGS);
    if (index < 0 || length <= 0 || !texts) return {};
    std::u16string result(static_cast<std::size_t>(length), u'\0');
    list(LB_GETTEXT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(result.data()));
    return result;
}

RECT ComboBox::droppedRect() const {
    RECT own{};
    GetWindowRect(window, &own);
    // The middle of the box decides on which screen the list opens.
    const RECT screen = draw::screenAt({(own.left + own.right) / 2, (own.top + own.bottom) / 2});
    const int row = std::max(static_cast<int>(list(LB_GETITEMHEIGHT)), 1);
    // droppedHeight_ includes the field, so that is taken off. With 150 given, a closed height of
    // 24 and rows of 16, 126 is less than 12 * 16 + 2 = 194, and 194 is wanted.
    const int wanted = std::max(droppedHeight_ - closedHeight(), kFewestRows * row + 2);
    const int below = screen.bottom - own.bottom;
    const int above = own.top - screen.top;
    int height = static_cast<int>(list(kListFitRows, static_cast<WPARAM>(wanted)));
    // The list goes up only if it does not fit below and there is more room above. With a height
    // of 194, 100 below and 600 above, it opens upwards.
    const bool upwards = height > below && above > below;
    // If it fits on neither side, it is cut to the chosen one, but one row stays visible even
    // then.
    height = std::min(height, std::max(upwards ? above : below, row + 2));
    const int width = std::max<int>(own.right - own.left, droppedWidth_);
    const int wantedLeft = rightToLeft() ? own.right - width : own.left;
    // The inner maximum keeps the upper bound from falling under the lower one, which std::clamp
    // forbids. A list wider than the screen starts at the screen's left edge.
    const int left =
        std::clamp<int>(wantedLeft, screen.left, std::max<int>(screen.right - width, screen.left));
    const int top = upwards ? own.top - height : own.bottom;
    return {left, top, left + width, top + height};
}

void ComboBox::showText(const std::u16string& text) {
    if (edit_) {
        silent_ = true;
        SetWindowTextW(edit_, text.c_str());
        silent_ = false;
        if (GetFocus() == edit_) SendMessageW(edit_, EM_SETSEL, 0, -1);
    }
    redraw();
}

// An index outside the list clears the selection and gives CB_ERR, so -1 is the way to select
// nothing. The parent is not told here; that is left to selectByPerson() and close().
LRESULT ComboBox::select(int index) {
    const bool exists = index >= 0 && index < list(LB_GETCOUNT);
    list(LB_SETCURSEL, static_cast<WPARAM>(exists ? index : -1));
    showSelection();
    return exists ? index : CB_ERR;
}

void ComboBox::selectByPerson(int index) {
    // Choosing the same entry again is no change and tells the parent nothing. Bad indexes stop
    // here too, so keyDown() may pass -1 for an empty list.
    if (index < 0 || index >= list(LB_GETCOUNT) || index == current()) return;
    select(index);
    if (dropped_) return;  // decided when the list closes
    tellParent(CBN_SELENDOK);
    tellParent(CBN_SELCHANGE);
}

/// The top-level window that the combo box stands in.
HWND ComboBox::dialogWindow() const {
    HWND top = window;
    while (GetWindowLongW(top, GWL_STYLE) & static_cast<LONG>(WS_CHILD)) top = GetParent(top);
    return top;
}

void ComboBox::open() {
    if (dropped_ || !enabled()) return;
    tellParent(CBN_DROPDOWN);  // often fills the list
    dropped_ = true;
    // What close() puts back when the person does not decide. It is read after the notification
    // above, because the parent may have changed entries and selection in it.
    beforeDrop_ = current();
    ownText_ = editText();
    const RECT area = droppedRect();
    // Owned only while it is seen: the entries must outlive the dialog's other windows when it closes.
    SetWindowLongPtrW(list_, GWLP_HWNDPARENT, reinterpret_cast<LONG_PTR>(dialogWindow()));
    SetWindowPos(list_, HWND_TOPMOST, area.left, area.top, area.right - area.left, area.bottom - area.top,
                 SWP_SHOWWINDOW | SWP_NOACTIVATE);
    if (beforeDrop_ >= 0) list(LB_SETCARETINDEX, static_cast<WPARAM>(beforeDrop_));
    // The list gets the mouse from now on, so that it also learns of clicks outside itself.
    SetCapture(list_);
    redraw();
}

void ComboBox::close(bool decided) {
    if (!dropped_) return;
    // Cleared before anything else, so that a second call arising from the steps below returns at
    // once.
    dropped_ = false;
    if (GetCapture() == list_) ReleaseCapture();
    ShowWindow(list_, SW_HIDE);
    SetWindowLongPtrW(list_, GWLP_HWNDPARENT, 0);
    const int chosen = current();
    if (decided) {
        if (chosen >= 0) showSelection();
    } else if (chosen != beforeDrop_) {
        list(LB_SETCURSEL, static_cast<WPARAM>(beforeDrop_));
        // Written only if it differs, because showText() would also select all of the text.
        if (editText() != ownText_) showText(ownText_);
    }
    redraw();
    // The parent hears of it only when the list is hidden and the selection is final, so it can
    // read the result from any of these notifications.
    tellParent(decided ? CBN_SELENDOK : CBN_SELENDCANCEL);
    tellParent(CBN_CLOSEUP);
    // Reopening and confirming the same entry, say 2 and again 2, is no change of selection.
    if (decided && chosen >= 0 && chosen != beforeDrop_) tellParent(CBN_SELCHANGE);
}

// True means that the key was used, even where it had no effect, as Return and Escape with the
// list closed.
bool ComboBox::keyDown(WPARAM key) {
    const int index = current();
    const int last = static_cast<int>(list(LB_GETCOUNT)) - 1;
    const bool alt = GetKeyState(VK_MENU) < 0;
    switch (key) {
        case VK_F4:
            dropped_ ? close(true) : open();
            return true;
        case VK_RETURN:
            close(true);
            return true;
        case VK_ESCAPE:
            close(false);
            return true;
        case VK_UP:
        case VK_DOWN:
            if (alt) {
                dropped_ ? close(true) : open();
            } else {
                // With nothing selected, index is -1 and Down leads to 0. In an empty list last is
                // -1; raising it to 0 keeps the bounds in order, and selectByPerson() then refuses
                // 0.
                selectByPerson(std::clamp(index + (key == VK_UP ? -1 : 1), 0, std::max(last, 0)));
            }
            return true;
        case VK_LEFT:
            selectByPerson(std::max(index - 1, 0));
            return true;
        case VK_RIGHT:
            selectByPerson(std::min(index + 1, last));
            return true;
        case VK_PRIOR:
            selectByPerson(std::max(index - kFewestRows, 0));
            return true;
        case VK_NEXT:
            // Counted from entry 0 if nothing is selected, so the first press leads to 12 and not
            // to 11.
            selectByPerson(std::min(std::max(index, 0) + kFewestRows, last));
            return true;
        case VK_HOME:
            selectByPerson(0);
            return true;
        case VK_END:
            selectByPerson(last);
            return true;
        default:
            return false;
    }
}

std::optional<LRESULT> ComboBox::answerList(UINT message, WPARAM wParam, LPARAM lParam) {
    for (const ListMessage& entry : kListMessages) {
        if (entry.combo != message) continue;
        const int before = entry.changes ? current() : 0;
        const LRESULT result = list(entry.list, wParam, lParam);
        if (entry.changes) redraw();
        // If the selected entry has gone, as when it is deleted, the edit box would otherwise go
        // on showing it.
        if (entry.changes && edit_ && before >= 0 && current() < 0) showSelection();
        return result;
    }
    switch (message) {
        case CB_RESETCONTENT:
            list(LB_RESETCONTENT);
            showSelection();
            return 0;
        case CB_SETCURSEL:
            return select(static_cast<int>(wParam));
        case CB_SELECTSTRING: {
            const LRESULT found = list(LB_FINDSTRING, wParam, lParam);
            // If nothing is found, the selection stays as it was, unlike with a bad index in
            // select().
            return found < 0 ? CB_ERR : select(static_cast<int>(found));
        }
        case CB_SHOWDROPDOWN:
            // Closing by message counts as undecided: the earlier selection and text come back.
            wParam ? open() : close(false);
            return TRUE;
        case CB_GETDROPPEDSTATE:
            return dropped_;
        case CB_GETDROPPEDWIDTH:
            // The list is never narrower than its box; droppedRect() applies the same rule when it
            // opens.
            return std::max(client().width(), droppedWidth_);
        case CB_SETDROPPEDWIDTH:
            droppedWidth_ = static_cast<int>(wParam);
            return std::max(client().width(), droppedWidth_);
        default:
            return std::nullopt;
    }
}

}  // namespace platform::controls
