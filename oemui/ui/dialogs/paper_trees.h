// Papers and their types in trees with groups, behind lists that don't show all of them.
#pragma once

#include "sheets/setting_rows.h"

/// Shows the row's tree over a page. Answers the place of the option that was chosen, nothing for none.
std::optional<int> choosePaperFromTree(CZVUiContext& sheet, const SettingRow& row, HWND owner);
