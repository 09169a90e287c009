// The lists of a dialog, drop-down lists as well as list boxes: what their entries stand for.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "windows/owner_drawn_list.h"

/// Each entry knows its option or value, so that equal names do no harm. Values below 0 are the page's own.
struct ListEntry {
    std::u16string text;
    int value;
    bool isMarked = false, isPossible = true;  // in open lists
    bool operator==(const ListEntry&) const = default;
};
using ListEntries = std::vector<ListEntry>;
/// The entries of one's own in lists of papers and of their types. Several groups add theirs to one list.
enum OwnPaperEntry : int {
    kCustomPaperEntry = -1,  // a size of one's own, where the simplified interface offers that
    kMorePapersEntry = -2,
    kAddPaperEntry = -3,
    kRefreshPapersEntry = -4,
};

class EntryLists {
public:
    /// What didn't change isn't filled anew, and an open list stays as it is.
    void fill(HWND list, const ListEntries& entries);
    /// The same for a list box, whose marked entries have that icon; 0 for "»".
    void fillBox(HWND list, const ListEntries& entries, HMODULE pictures, int mark);
    /// False for what isn't an entry of these.
    bool draw(const DRAWITEMSTRUCT& entry) const;

    /// No entry for a value that none has.
    void select(HWND list, int value) const;
    std::optional<int> selected(HWND list) const;

    /// Their windows may be others of the same number from now on.
    void forget() { *this = {}; }

private:
    std::map<int, ListEntries> filled;
    std::map<int, OwnerDrawListBox> boxes;
};
/// Whoever chooses in it mustn't lose it.
bool isDroppedDown(HWND list);
