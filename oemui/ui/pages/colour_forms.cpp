#include "pages/colour_forms.h"

#include "options/feature_tests.h"
#include "rules/feature_questions.h"

ColourForm colourFormOf(const CZVUiContext& sheet) {
    if (BIsPlotvanePrinter(sheet) && pdlOf(sheet) == kPostScript) return kWideForm;
    return exists(sheet.options(), Feature::SimplifiedUI) ? kSimplifiedForm : kUsualForm;
}

std::vector<SettingRow> rowsOf(ColourForm form, std::span<const ColourRow> all) {
    std::vector<SettingRow> rows;
    for (const ColourRow& each : all)
        if (each.forms & form) rows.push_back(each.row);
    return rows;
}
