// Entries of a list that its page draws itself, so that options in conflict carry a sign.
#pragma once

#include "rules/ui_context.h"

/// One entry, with the sign of a conflict. The list's entries know their options, see SettingRows::fill.
bool VDrawOptionListItem(const CZVUiContext& sheet, const OPTITEM* item, const DRAWITEMSTRUCT& entry,
                         HWND combo);
