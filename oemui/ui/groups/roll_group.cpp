/*
 * Shows the check boxes for paper on a roll, on one of two pages depending on the printer. The
 * constructor copies the constant rows into a table of the group's own, because it sets there
 * which kind of printer shows them, and one text.
 */
#include "groups/roll_group.h"

#include "resources/group_controls.h"
#include "rules/feature_questions.h"
#include "rules/layout/rolls.h"

namespace {
bool isOnRoll(const CZVUiContext& sheet) {
    return !takesSheets(sheet);
}
/// Nor does the description exclude it for what comes from elsewhere.
template <Feature choice>
bool suitsSource(const CZVUiContext& sheet) {
    // A feature that the options don't have leaves only the question of the roll; otherwise a mark
    // on its option at index 1 closes the box.
    const OPTITEM* const item = sheet.options().find(choice);
    return isOnRoll(sheet) && !(item && isMarked(optionAt(*item, 1)));
}
bool isNotWide(const CZVUiContext& sheet) {
    return !BIsPlotvanePrinter(sheet);
}

constexpr SettingRow kRows[] = {
    {.control = IDC_CHK_SAVE_ROLL_PAPER,
     .text = 4473,
     .kind = RowKind::Check,
     .feature = Feature::SaveRollPaper,
     .isEnabled = suitsSource<Feature::SaveRollPaper>},
    {.control = IDC_CHK_DISABLE_AUTO_CUTTER,
     .text = 4474,
     .kind = RowKind::Check,
     .feature = Feature::DisableAutoCutter,
     .isEnabled = suitsSource<Feature::DisableAutoCutter>},
    {.control = IDC_CHK_REMOVE_MARGINS,
     .text = 5942,
     .kind = RowKind::Check,
     .feature = Feature::RemoveMarginsBetweenPages,
     .isEnabled = isOnRoll,
     .help = -1},
    {.control = IDC_CHK_AUTOROTATE,
     .text = 4957,
     .kind = RowKind::Check,
     .feature = Feature::Autorotate,
     .field = &PrivateDevmode::autoRotate,
     .isEnabled = canAutorotate},
};
}  // namespace

RollGroup::RollGroup(SettingsDialog& owner, Place place)
    : SettingsGroup(owner), table(std::begin(kRows), std::end(kRows)) {
    const bool isWide = place == WidePrinters;
    // With WidePrinters on any other printer, all rows are hidden, and the other way round.
    for (SettingRow& row : table) row.isShown = isWide ? BIsPlotvanePrinter : isNotWide;
    // This means the row for saving the roll, which therefore has to stay first in kRows.
    if (isWide) table.front().text.english = u"R&emove Top/Bottom Blank Areas";
}

void RollGroup::onActivate() {
    settleRollOptions(sheet);
}
