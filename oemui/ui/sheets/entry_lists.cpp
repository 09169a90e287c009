/*
 * Fills the combo boxes and list boxes of a dialog and translates between an entry's place and the
 * value it stands for. What was filled last is remembered by control number, so that an unchanged
 * list is left alone. A combo box carries the values as item data; for a list box they are looked
 * up in the remembered entries. A control counts as a list box from its first fillBox on, so that
 * must come before draw, select or selected.
 */
#include "sheets/entry_lists.h"

#include <algorithm>

static int placeOf(HWND list, int value) {
    const auto count = static_cast<int>(SendMessageW(list, CB_GETCOUNT, 0, 0));
    for (int place = 0; place < count; ++place)
        if (SendMessageW(list, CB_GETITEMDATA, static_cast<WPARAM>(place), 0) == value) return place;
    return -1;
}

bool isDroppedDown(HWND list) {
    return SendMessageW(list, CB_GETDROPPEDSTATE, 0, 0) != 0;
}

void EntryLists::fill(HWND list, const ListEntries& entries) {
    ListEntries& before = filled[GetDlgCtrlID(list)];
    // An open list keeps its old record too, so the next call after it closes still sees the
    // difference. Empty entries don't count as unchanged, because a new record is empty as well
    // and the control might hold something.
    if (isDroppedDown(list) || (before == entries && !entries.empty())) return;
    SendMessageW(list, CB_RESETCONTENT, 0, 0);
    for (const ListEntry& entry : entries) {
        // A sorted list puts the text where it belongs, so the value goes to the place that the
        // call answers.
        const LRESULT place =
            SendMessageW(list, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(entry.text.c_str()));
        SendMessageW(list, CB_SETITEMDATA, static_cast<WPARAM>(place), entry.value);
    }
    before = entries;
}

void EntryLists::fillBox(HWND list, const ListEntries& entries, HMODULE pictures, int mark) {
    constexpr int kWarning = 32515;  // the platform's own
    // Set up once for each number: pictures and mark of later calls have no effect until forget.
    const auto [place, isNew] = boxes.try_emplace(GetDlgCtrlID(list));
    OwnerDrawListBox& box = place->second;
    if (isNew) {
        box.attach(list);
        box.setIcon(nullptr, kWarning);
        if (mark) box.setMark(pictures, mark);
    }
    ListEntries& before = filled[GetDlgCtrlID(list)];
    if (before == entries) return;
    // When only marks or possibility changed, the texts stay, and with them the selection and the
    // scrolled position.
    if (!std::ranges::equal(before, entries, {}, &ListEntry::text, &ListEntry::text)) {
        SendMessageW(list, LB_RESETCONTENT, 0, 0);
        for (const ListEntry& entry : entries)
            SendMessageW(list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(entry.text.c_str()));
    }
    for (int i = 0; i < static_cast<int>(entries.size()); ++i) {
        box.setEnabled(i, entries[static_cast<std::size_t>(i)].isPossible);
        box.setMarker(i, entries[static_cast<std::size_t>(i)].isMarked);
    }
    InvalidateRect(list, nullptr, FALSE);
    before = entries;
}

bool EntryLists::draw(const DRAWITEMSTRUCT& entry) const {
    const auto box = boxes.find(static_cast<int>(entry.CtlID));
    if (box != boxes.end()) box->second.draw(entry);
    return box != boxes.end();
}

void EntryLists::select(HWND list, int value) const {
    const int id = GetDlgCtrlID(list);
    if (!boxes.contains(id)) {
        // The -1 for a missing value clears the selection.
        SendMessageW(list, CB_SETCURSEL, static_cast<WPARAM>(placeOf(list, value)), 0);
        return;
    }
    const ListEntries& entries = filled.at(id);
    const auto entry = std::ranges::find(entries, value, &ListEntry::value);
    SendMessageW(list, LB_SETCURSEL,
                 static_cast<WPARAM>(entry == entries.end() ? -1 : entry - entries.begin()), 0);
}

std::optional<int> EntryLists::selected(HWND list) const {
    const int id = GetDlgCtrlID(list);
    const bool isBox = boxes.contains(id);
    const LRESULT place = SendMessageW(list, isBox ? LB_GETCURSEL : CB_GETCURSEL, 0, 0);
    if (place < 0) return {};
    if (!isBox) return static_cast<int>(SendMessageW(list, CB_GETITEMDATA, static_cast<WPARAM>(place), 0));
    const ListEntries& entries = filled.at(id);
    return place < std::ssize(entries) ? std::optional(entries[static_cast<std::size_t>(place)].value)
                                       : std::nullopt;
}
