/*
 * Offers the print quality choices of the custom mode, bound to printer features by a fixed table
 * of rows. On opening and after each choice followCustomQuality brings dependent settings into
 * line, and onShow then writes the resulting resolution.
 */
#include "dialogs/custom_print_quality_dialog.h"

#include "resources/option_dialogs.h"
#include "rules/description/constraints.h"
#include "rules/quality/custom_quality.h"

namespace {
// The resolution has no feature because it is only shown. More passes can't be changed where they
// don't apply or are forced anyway.
constexpr SettingRow kRows[] = {
    {.control = IDC_PQ_GROUPBOX, .text = 6159, .kind = RowKind::Group},
    {.control = IDC_PQ_CBO_QUALITY_LEVEL,
     .label = IDC_PQ_STATIC_QUALITY_LEVEL,
     .text = 5948,
     .feature = Feature::PrintQualityGroup},
    {.control = IDC_PQ_CHECK_MAX_DETAIL,
     .text = 4478,
     .kind = RowKind::Check,
     .feature = Feature::MaximumDetail},
    {.control = IDC_PQ_STATIC_RENDER_DPI, .kind = RowKind::Text},
    {.control = IDC_PQ_CHECK_MORE_PASSES,
     .text = 6056,
     .kind = RowKind::Check,
     .feature = Feature::MorePasses,
     .isEnabled =
         [](const CZVUiContext& sheet) { return BMorePassesApplies(sheet) && !areMorePassesForced(sheet); }},
    {.control = IDC_PQ_CBO_GLOSS_ENHANCER,
     .label = IDC_PQ_STATIC_GLOSS_ENHANCER,
     .text = 5949,
     .feature = Feature::NKLGlossEnhancer,
     .isShown = BIsMediaInGlossGroup,
     .isEnabled = BGlossEnhancerApplies},
    kOkButton,
    kCancelButton,
};
}  // namespace

DialogTemplate CZVCustomPrintQualityDlg::dialogTemplate() const {
    return {IDD_DLG_CUSTOM_PRINT_QUALITY_OPTIONS, IDD_DLG_CUSTOM_PRINT_QUALITY_OPTIONS_RTL};
}

std::span<const SettingRow> CZVCustomPrintQualityDlg::rows() const {
    return kRows;
}

void CZVCustomPrintQualityDlg::onOpen() {
    OptionDialog::onOpen();
    followCustomQuality(sheet);
    // Comes last, after the settings have been brought into line; there may be no constraints at
    // all.
    if (sheet.constraints) sheet.constraints->restore();
}

void CZVCustomPrintQualityDlg::onChosen(const SettingRow&) {
    followCustomQuality(sheet);
}

void CZVCustomPrintQualityDlg::onShow() {
    // Worked out anew at each showing, so it matches the current choices.
    SetWindowTextW(control(IDC_PQ_STATIC_RENDER_DPI), renderResolutionText(sheet).c_str());
}

/// The cross in the corner leaves what was chosen, as OK does.
INT_PTR CZVCustomPrintQualityDlg::onMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_CLOSE) return OptionDialog::onMessage(message, wParam, lParam);
    // The usual handling of WM_CLOSE would act as Cancel, so the message is kept from the base
    // class, and TRUE reports it as handled.
    EndDialog(window, IDOK);
    return TRUE;
}
