// The forms that the page of colours has, each with a template of its own.
#pragma once

#include <vector>

#include "sheets/setting_row.h"

enum ColourForm : unsigned { kUsualForm = 1, kSimplifiedForm = 2, kWideForm = 4, kAllForms = 7 };
ColourForm colourFormOf(const CZVUiContext& sheet);

struct ColourRow {
    unsigned forms;  // that have its control
    SettingRow row;
};
std::vector<SettingRow> rowsOf(ColourForm form, std::span<const ColourRow> all);
