// Which entries of a list box are selected: by programs, with the mouse and the keys.
#include "controls/list_box.h"

#include <algorithm>

namespace platform::controls {

// Any negative index clears the current entry and still returns LB_ERR, while an index past the
// end returns LB_ERR and changes nothing. With three entries, 2 becomes current, 3 is refused and
// -5 is stored as -1. Unlike pick(), this sends no LBN_SELCHANGE.
LRESULT ListBox::selectOnly(int index) {
    if (index >= count()) return LB_ERR;
    current_ = std::max(index, -1);
    if (current_ >= 0) show(current_);
    redraw();
    return current_ < 0 ? LB_ERR : current_;
}

// Both ends are cut to the existing entries, and a range with first above last touches nothing.
// current_ and anchor_ stay as they are, so pick() can clear and refill without losing its
// starting point.
LRESULT ListBox::selectRange(int first, int last, bool on) {
    if (!several()) return LB_ERR;
    for (int index = std::max(first, 0); index <= std::min(last, count() - 1); ++index) {
        entries_[static_cast<std::size_t>(index)].selected = on;
    }
    redraw();
    return 0;
}

LRESULT ListBox::selectedEntries(WPARAM room, int* result) const {
    if (!several()) return LB_ERR;
    WPARAM found = 0;
    for (int index = 0; index < count(); ++index) {
        if (!entries_[static_cast<std::size_t>(index)].selected) continue;
        // Without a result array everything is counted; with one, counting stops when it is full.
        // Three selected entries and room for two give 2.
        if (result && found >= room) break;
        if (result) result[found] = index;
        ++found;
    }
    return static_cast<LRESULT>(found);
}

/// What a click or an arrow key does to the selection.
void ListBox::pick(int index, bool extending, bool adding) {
    if (index < 0 || index >= count() || has(LBS_NOSEL)) return;
    const int before = current_;
    if (several()) {
        ListEntry& entry = entries_[static_cast<std::size_t>(index)];
        if (has(LBS_MULTIPLESEL)) {
            entry.selected = !entry.selected;
        } else if (adding && !extending) {
            entry.selected = !entry.selected;
            anchor_ = index;
        } else {
            // The anchor stays put while a selection is extended. From anchor 5, extending to 2
            // selects 2 to 5, and extending next to 7 selects 5 to 7. Clearing comes first, or
            // entries of the earlier range would remain.
            if (!extending || anchor_ < 0) anchor_ = index;
            selectRange(0, count() - 1, false);
            selectRange(std::min(anchor_, index), std::max(anchor_, index), true);
        }
    }
    current_ = index;
    show(index);
    redraw();
    // A single selection is reported only when it moves, but with several a pick of the same index
    // can still toggle its entry.
    if (!combo_ && (several() || index != before)) tell(LBN_SELCHANGE);
}

bool ListBox::keyDown(WPARAM key) {
    const int last = count() - 1;
    int wanted;
    switch (key) {
        case VK_UP:
        case VK_LEFT:
            wanted = std::max(current_ - 1, 0);
            break;
        case VK_DOWN:
        case VK_RIGHT:
            wanted = std::min(current_ + 1, last);
            break;
        case VK_PRIOR:
            // One row of the old page stays in view: with ten rows a page, entry 20 leads to 11,
            // and the next case leads from 20 to 29.
            wanted = std::max(current_ - pageRows() + 1, 0);
            break;
        case VK_NEXT:
            wanted = std::min(std::max(current_, 0) + pageRows() - 1, last);
            break;
        case VK_HOME:
            wanted = 0;
            break;
        case VK_END:
            wanted = last;
            break;
        case VK_SPACE:
            // A list with a single selection swallows the space bar without effect. With
            // LBS_MULTIPLESEL or Ctrl it toggles the entry; otherwise it selects that entry alone.
            if (several())
                pick(std::max(current_, 0), false, has(LBS_MULTIPLESEL) || GetKeyState(VK_CONTROL) < 0);
            return true;
        default:
            return false;
    }
    if (has(LBS_MULTIPLESEL)) {  // only the caret moves; the space bar selects
        current_ = wanted;
        if (wanted >= 0) show(wanted);
        redraw();
    } else if (wanted != current_) {
        pick(wanted, GetKeyState(VK_SHIFT) < 0, false);
    }
    return true;
}

void ListBox::typed(char16_t character) {
    if (character < 0x20 || !hasTexts()) return;
    const auto [start, mayStay] = search_.add(character);
    // findEntry() begins one past the index it gets, so current_ - 1 tests the present entry first
    // and current_ tests it last.
    const int found = findEntry(entries_, start, mayStay ? current_ - 1 : current_, Match::Start);
    if (found >= 0 && found != current_) pick(found, false, false);
}

std::optional<LRESULT> ListBox::answerSelection(UINT message, WPARAM wParam, LPARAM lParam) {
    // The cast turns the all-ones WPARAM that programs pass to clear the selection into -1.
    const int index = static_cast<int>(wParam);
    switch (message) {
        case LB_SETCURSEL:
            return several() ? LB_ERR : selectOnly(index);
        case LB_GETCURSEL:
            return current_;
        case LB_GETSELCOUNT:
            return selectedEntries(0, nullptr);
        case LB_GETSELITEMS:
            return selectedEntries(wParam, reinterpret_cast<int*>(lParam));
        case LB_SETCARETINDEX:
            if (!valid(wParam)) return LB_ERR;
            // With a single selection current_ is also the selected entry, so here it is only
            // brought into view.
            if (several()) current_ = index;
            show(index);
            redraw();
            return 0;
        default:
            return std::nullopt;
    }
}

}  // namespace platform::controls
