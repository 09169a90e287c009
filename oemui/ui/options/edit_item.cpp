/*
 * Fills in what an edit box keeps in its two options: option 0 carries the text behind the box,
 * and the IconID of option 1 tells the room for the input.
 */
#include "options/edit_item.h"

#include <algorithm>

#include "options/option_items.h"
#include "options/tree_memory.h"
#include "text.h"

void setItemText(OPTITEM& item, std::u16string_view text) {
    constexpr std::size_t kMostRoom = 256;
    const OPTPARAM* const room = optionAt(item, 1);
    // Whatever the item claims, no more than 256 counts as room.
    if (item.pSel && room && room->IconID)
        copyText(item.pSel, std::min<std::size_t>(room->IconID, kMostRoom), text);
}

void setItemUnit(OPTITEM& item, HANDLE heap, std::u16string_view unit) {
    OPTPARAM* const behind = optionAt(item, 0);
    if (!behind) return;
    behind->pData = unit.empty() ? nullptr : treeText(heap, unit);
}
