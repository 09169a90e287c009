#include "pages/finishing_page.h"

#include "resources/finishing_page.h"
#include "rules/feature_questions.h"
#include "rules/layout/two_sided_choice.h"

namespace {
constexpr SettingRow kRows[] = {
    {.control = IDC_GB_DOC_OPTIONS, .text = 814, .kind = RowKind::Group},
    {.control = IDC_CHK_STRAIGHT_PAPER_PATH,
     .text = RowText::ofFeature(),
     .kind = RowKind::Check,
     .feature = Feature::StraightPaperPath,
     .choose = [](CZVUiContext& sheet, int on) { VSetStraightPaperPath(sheet, on != 0); },
     .isShown =
         [](const CZVUiContext& sheet) { return sheet.workingSettings.spoolingMode != kNoLayoutFunctions; },
     .isEnabled = canGoStraight},
    {.control = IDC_GB_PREVIEW_PRINT_FIN, .text = 4337, .kind = RowKind::Group},
};
}  // namespace

DialogTemplate FinishingPage::dialogTemplate() const {
    if (BIsPlotvanePrinter(sheet)) return {IDD_DLG_FINISHINGPAGE_WIDE, IDD_DLG_FINISHINGPAGE_WIDE_RTL};
    return {IDD_DLG_FINISHINGPAGE, IDD_DLG_FINISHINGPAGE_RTL};
}

std::span<const SettingRow> FinishingPage::rows() const {
    return kRows;
}
