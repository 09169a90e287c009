#include "options/edit_item.h"

#include <algorithm>
#include <cstring>

#include "options/option_items.h"
#include "text.h"

void setItemText(OPTITEM& item, std::u16string_view text) {
    constexpr std::size_t kMostRoom = 256;
    const OPTPARAM* const room = optionAt(item, 1);
    if (item.pSel && room && room->IconID)
        copyText(item.pSel, std::min<std::size_t>(room->IconID, kMostRoom), text);
}

void setItemUnit(OPTITEM& item, HANDLE heap, std::u16string_view unit) {
    OPTPARAM* const behind = optionAt(item, 0);
    if (!behind) return;
    behind->pData = nullptr;
    if (unit.empty()) return;
    const std::size_t characters = unit.size() + 1;
    behind->pData = static_cast<WCHAR*>(HeapAlloc(heap, HEAP_ZERO_MEMORY, characters * sizeof(WCHAR)));
    if (behind->pData) copyText(behind->pData, characters, unit);
}
