/*
 * Puts together the page for paper and quality, mostly from groups that are members of the class.
 * The table here adds the rows that belong to no group: orientation, quiet printing and the help
 * button. Opening the page attaches tips to two lists, and each activation brings the duplex item
 * into line with the sheet.
 */
#include "pages/paper_page.h"

#include "components/product_help.h"
#include "options/feature_tests.h"
#include "resources/page_controls.h"
#include "resources/paper_page.h"
#include "rules/feature_questions.h"
#include "rules/layout/orientation.h"
#include "rules/layout/two_sided.h"
#include "windows/control_tips.h"

namespace {
using Sheet = const CZVUiContext&;

// Both orientation rows use the same item and the same pair of functions; value tells them apart,
// 0 for upright and 1 for on its side. The help button appears when a help command can be found
// for this printer.
constexpr SettingRow kRows[] = {
    {.control = IDC_GB_MEDIA_PAPER_OPTIONS, .text = 827, .kind = RowKind::Group},
    {.control = IDC_GB_ORIENTATION,
     .text = 3021,
     .kind = RowKind::Group,
     .isShown = BIsPlotvanePrinter,
     .help = 15200},
    {.control = IDC_RB_PORTRAIT,
     .text = 4150,
     .kind = RowKind::Radio,
     .item = DMPUB_ORIENTATION,
     .read = liesOnSide,
     .choose = layOnSide,
     .value = 0,
     .isShown = BIsPlotvanePrinter,
     .help = 15420},
    {.control = IDC_RB_LANDSCAPE,
     .text = 6049,
     .kind = RowKind::Radio,
     .item = DMPUB_ORIENTATION,
     .read = liesOnSide,
     .choose = layOnSide,
     .value = 1,
     .isShown = BIsPlotvanePrinter,
     .help = 15421},
    {.control = IDC_GB_PRINT_QUALITY, .text = 823, .kind = RowKind::Group},
    {.control = IDC_CHK_QUIET_PRINTING,
     .text = 5802,
     .kind = RowKind::Check,
     .feature = Feature::QuietPrinting,
     .help = 15564},
    {.control = IDC_BTN_PAPERMEDIA_PRINTINGHELP,
     .text = 4219,
     .kind = RowKind::Button,
     .isShown = [](Sheet sheet) { return productHelpCommand(sheet.core, kPaperQualityHelp).has_value(); },
     .help = 15499},
};
}  // namespace

DialogTemplate PaperPage::dialogTemplate() const {
    return {IDD_DLG_PAPER_MEDIA, IDD_DLG_PAPER_MEDIA_RTL};
}
std::span<const SettingRow> PaperPage::rows() const {
    return kRows;
}

/// Others have a page for how sheets look, with room for it.
bool PaperPage::isShown(const SettingRow& row) const {
    // The preview box is not in this page's own table, so the test is for rows that come from
    // elsewhere. Rows with other controls pass at once.
    return row.control != IDC_CHK_SHOW_PREVIEW_FIN || BIsPlotvanePrinter(sheet);
}

// --- the sheet

void PaperPage::onOpen() {
    constexpr int kSizeTip = 5027, kTypeTip = 5028;
    // Both conditions must hold for the tips: the right kind of printer, and no simplified
    // interface.
    if (!BIsPlotvanePrinter(sheet) || exists(sheet.options(), Feature::SimplifiedUI)) return;
    const ControlTips tips(window);
    tips.add(control(IDC_CBO_MEDIA_SIZE_IS), sheet.text(kSizeTip));
    tips.add(control(IDC_CBO_MEDIA_TYPE_IS), sheet.text(kTypeTip));
}

void PaperPage::onActivate() {
    BSyncDuplexItem(sheet);
}
