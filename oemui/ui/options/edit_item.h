// Items that people type a text into.
#pragma once

#include <prcomoem.h>
#include <string_view>

/// Cut to the room that the item has.
void setItemText(OPTITEM& item, std::u16string_view text);
/// What stands behind the box, such as "inches"; empty for nothing. Memory comes from the tree's heap.
void setItemUnit(OPTITEM& item, HANDLE heap, std::u16string_view unit);
