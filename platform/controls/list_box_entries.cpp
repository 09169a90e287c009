// What a list box holds.
#include "controls/list_box.h"

#include <algorithm>
#include <cstring>

#include "kernel/text.h"

namespace platform::controls {

bool ListBox::belongsBefore(const ListEntry& first, const ListEntry& second) const {
    if (hasTexts()) return comesBefore(first.text, second.text);
    // The entries are described by their data alone, with -1 for their numbers, since the one
    // being added has no place yet.
    COMPAREITEMSTRUCT question{kindForOwner(),        ownerId(),   window, static_cast<UINT>(-1), first.data,
                               static_cast<UINT>(-1), second.data, 0};
    return SendMessageW(owner(), WM_COMPAREITEM, question.CtlID, reinterpret_cast<LPARAM>(&question)) < 0;
}

LRESULT ListBox::insert(int index, LPARAM text) {
    if (index > count()) return LB_ERR;
    // A negative index appends. From here on index lies between 0 and count().
    if (index < 0) index = count();
    ListEntry entry;
    if (hasTexts()) {
        entry.text = viewOf(reinterpret_cast<LPCWSTR>(text));
    } else {
        // Without texts, the parameter itself is the entry's data and isn't read as a pointer.
        entry.data = static_cast<ULONG_PTR>(text);
    }
    entries_.insert(entries_.begin() + index, std::move(entry));
    // Entries from index on move down by one: with entry 2 current, inserting at 1 makes it 3. The
    // value -1 for none stays, as index isn't negative here.
    if (current_ >= index) ++current_;
    if (anchor_ >= index) ++anchor_;
    // The entry must be in the vector already, because askHeight reads its data from there, and
    // its height must be known before contentChanged adds up the rows.
    if (has(LBS_OWNERDRAWVARIABLE)) entries_[static_cast<std::size_t>(index)].height = askHeight(index);
    contentChanged();
    return index;
}

LRESULT ListBox::add(LPARAM text) {
    if (!has(LBS_SORT)) return insert(-1, text);
    ListEntry wanted;
    if (hasTexts()) {
        wanted.text = viewOf(reinterpret_cast<LPCWSTR>(text));
    } else {
        wanted.data = static_cast<ULONG_PTR>(text);
    }
    const auto place =
        std::upper_bound(entries_.begin(), entries_.end(), wanted,
                         [&](const ListEntry& a, const ListEntry& b) { return belongsBefore(a, b); });
    return insert(static_cast<int>(place - entries_.begin()), text);
}

/// Owners that keep something behind an entry's number hear when it goes.
void ListBox::forget(int index) {
    const ListEntry& entry = entries_[static_cast<std::size_t>(index)];
    // Data of 0 means that the owner keeps nothing behind the entry, so no message is sent.
    if (!has(kOwnerDrawn) || entry.data == 0) return;
    DELETEITEMSTRUCT farewell{kindForOwner(), ownerId(), static_cast<UINT>(index), combo_ ? combo_ : window,
                              entry.data};
    SendMessageW(owner(), WM_DELETEITEM, farewell.CtlID, reinterpret_cast<LPARAM>(&farewell));
}

LRESULT ListBox::remove(WPARAM index) {
    if (!valid(index)) return LB_ERR;
    const int gone = static_cast<int>(index);
    // Before the erase, while the number and the data still belong to this entry.
    forget(gone);
    entries_.erase(entries_.begin() + gone);
    for (int* place : {&current_, &anchor_}) {
        // The removed entry leaves -1 behind, and places after it move up: removing 2 turns 4 into
        // 3. As gone is at least 0, a fresh -1 isn't lowered by the next line.
        if (*place == gone) *place = -1;
        if (*place > gone) --*place;
    }
    contentChanged();
    return count();
}

void ListBox::clear() {
    // Entries are erased only after this loop, so each owner message carries the number that the
    // entry had.
    for (int index = 0; index < count(); ++index) forget(index);
    entries_.clear();
    current_ = anchor_ = -1;
    // Back to the top before contentChanged, which hands this position to the bar again.
    bar_.position = 0;
    contentChanged();
}

LRESULT ListBox::copyText(WPARAM index, LPARAM buffer) const {
    if (!valid(index) || !buffer) return LB_ERR;
    const ListEntry& entry = entries_[index];
    if (!hasTexts()) {
        // The caller's buffer receives the data value, not a text, and the result is its size in
        // bytes.
        std::memcpy(reinterpret_cast<void*>(buffer), &entry.data, sizeof entry.data);
        return sizeof entry.data;
    }
    // The terminating null is copied but not counted in the result, so the buffer needs one
    // character more than LB_GETTEXTLEN reports.
    std::copy_n(entry.text.c_str(), entry.text.size() + 1, reinterpret_cast<LPWSTR>(buffer));
    return static_cast<LRESULT>(entry.text.size());
}

LRESULT ListBox::find(WPARAM after, LPARAM text, Match match) const {
    if (!hasTexts() || !text) return LB_ERR;
    return findEntry(entries_, viewOf(reinterpret_cast<LPCWSTR>(text)), static_cast<int>(after), match);
}

std::optional<LRESULT> ListBox::answerEntries(UINT message, WPARAM wParam, LPARAM lParam) {
    // The signed form lets -1 mean the end for LB_INSERTSTRING. Checks with valid() use the
    // unsigned wParam, where -1 is huge and therefore refused.
    const int index = static_cast<int>(wParam);
    switch (message) {
        case LB_ADDSTRING:
            return add(lParam);
        case LB_INSERTSTRING:
            return insert(index, lParam);
        case LB_DELETESTRING:
            return remove(wParam);
        case LB_RESETCONTENT:
            clear();
            return 0;
        case LB_GETCOUNT:
            return count();
        case LB_GETTEXT:
            return copyText(wParam, lParam);
        case LB_GETTEXTLEN:
            return !valid(wParam)
                       ? LB_ERR
                       : static_cast<LRESULT>(hasTexts() ? entries_[wParam].text.size() : sizeof(ULONG_PTR));
        case LB_GETITEMDATA:
            return valid(wParam) ? static_cast<LRESULT>(entries_[wParam].data) : LB_ERR;
        case LB_SETITEMDATA:
            if (!valid(wParam)) return LB_ERR;
            entries_[wParam].data = static_cast<ULONG_PTR>(lParam);
            // An owner may draw from this value, so the rows have to be painted again.
            redraw();
            return TRUE;
        case LB_FINDSTRING:
            return find(wParam, lParam, Match::Start);
        case LB_FINDSTRINGEXACT:
            return find(wParam, lParam, Match::Whole);
        case LB_SELECTSTRING: {
            const LRESULT found = find(wParam, lParam, Match::Start);
            // The start of the text is enough for a match, and the selection stays as it was when
            // nothing is found.
            return found < 0 ? LB_ERR : selectOnly(static_cast<int>(found));
        }
        default:
            return std::nullopt;
    }
}

}  // namespace platform::controls
