/*
 * Puts three margin boxes and a centring box on the sheet as a constant table of rows. The margin
 * rows are recognised by their feature: rules outside the group decide whether they can be chosen
 * and settle each choice, while the centring row stays enabled and needs no settling.
 */
#include "groups/margins_group.h"

#include <algorithm>

#include "resources/group_controls.h"
#include "rules/layout/margin_options.h"

namespace {
constexpr SettingRow margins(int control, int text, Feature feature, RowHelp help = {}) {
    return {.control = control,
            .text = text,
            .kind = RowKind::Check,
            .feature = feature,
            .applies =
                [](const CZVUiContext& sheet) {
                    // The box applies only in this spooling mode; the centring row below sets no
                    // such condition.
                    return sheet.workingSettings.spoolingMode == kAllLayoutFunctions;
                },
            .help = help};
}

constexpr SettingRow kRows[] = {
    margins(IDC_CHECK_EMULATE_MARGINS, 896, Feature::EmulateTonvrelMargins),
    margins(IDC_CHECK_SYMMETRICAL_MARGINS, 897, Feature::SymmetricMargins),
    margins(IDC_CHECK_MINIMIZE_MARGINS, 4038, Feature::MinimizeMargins, RowHelp::ofItemElse(15318)),
    {.control = IDC_CHECK_CENTER_ON_PAGE,
     .text = 4747,
     .kind = RowKind::Check,
     .feature = Feature::CenterOnPage,
     .help = RowHelp::ofItemElse(15475)},
};

bool isMargins(const SettingRow& row) {
    // The feature is tested first because a row may have none to look up.
    return row.feature && std::ranges::find(kMarginOptions, *row.feature) != std::end(kMarginOptions);
}
}  // namespace

std::span<const SettingRow> MarginsGroup::rows() const {
    return kRows;
}

void MarginsGroup::onLeave() {
    reportMargins(sheet);
}

bool MarginsGroup::isEnabled(const SettingRow& row) const {
    return !isMargins(row) || canChooseMargins(sheet, *row.feature);
}

void MarginsGroup::onChosen(const SettingRow& row) {
    if (isMargins(row)) settleMarginChoice(sheet, *row.feature);
}
