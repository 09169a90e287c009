#include "pages/features_page.h"

#include <algorithm>

#include "options/feature_tests.h"
#include "resources/features_page.h"
#include "rules/layout/layout_choices.h"
#include "rules/paper/page_papers.h"
#include "rules/quality/custom_quality.h"
#include "rules/quality/photo_settings.h"

namespace {
constexpr ControlText kCaptions[] = {
    {IDC_STA_MEDIA_SIZE_IS, 5309}, {IDC_CHECK_BORDERLESS_PHOTO, 5293}, {IDC_RB_ACTUAL_SIZE, 5983},
    {IDC_RB_PRINT_DOC_ON, 5984},   {IDC_STA_MEDIA_SOURCE_IS, 5331},    {IDC_RB_PORTRAIT, 5981},
    {IDC_RB_LANDSCAPE, 5982},      {IDC_CHK_PRESERVE_LAYOUT, 5300},    {IDC_STA_PAGES_PER_SHEET, 4176},
};
constexpr ControlHelp kHelpTopics[] = {
    {IDC_RB_PRINT_DOC_ON, 15632},
    {IDC_CBO_DEST_PAPER_SIZE, 15633},
    {IDC_CBO_BOOKLET_PRINTING, 15634},
};

RowText resizingTitle(const CZVUiContext& sheet) {
    return exists(sheet.options(), Feature::HideResizingOption) ? 5408 : 3038;
}

constexpr SettingRow kRows[] = {
    {.control = IDC_GB_BASIC_OPTIONS, .text = 5199, .kind = RowKind::Group},
    {.control = IDC_GB_RESIZING_OPTIONS, .textFor = resizingTitle, .kind = RowKind::Group},
    {.control = IDC_GB_VIVIDCORE_TECH, .text = 5627, .kind = RowKind::Group},
    {.control = IDC_GB_PAPER_SAVING, .text = 5154, .kind = RowKind::Group},
    {.control = IDC_CBO_IMPRAVA,
     .label = IDC_STA_IMPRAVA,
     .text = 5628,
     .feature = Feature::Imprava,
     .isEnabled = canChooseCorrection,
     .help = 15637,
     .macro = kMacrosOfFeature},
    {.control = IDC_BTN_RESOLUTION,
     .text = 5495,
     .kind = RowKind::Button,
     .needs = Feature::PQDPI,
     .help = 15665},
};

bool isResizing(int control) {
    return control == IDC_RB_ACTUAL_SIZE || control == IDC_RB_PRINT_DOC_ON ||
           control == IDC_CBO_DEST_PAPER_SIZE;
}
}  // namespace

DialogTemplate FeaturesPage::dialogTemplate() const {
    return {IDD_DLG_FEATURESPAGE, IDD_DLG_FEATURESPAGE_RTL};
}
std::span<const ControlText> FeaturesPage::captions() const {
    return kCaptions;
}
std::span<const ControlHelp> FeaturesPage::helpTopics() const {
    return kHelpTopics;
}
std::span<const SettingRow> FeaturesPage::rows() const {
    return kRows;
}

/// Without the layout functions pages fill their paper as they come.
bool FeaturesPage::isShown(const SettingRow& row) const {
    const bool hasLayout = sheet.workingSettings.spoolingMode != kNoLayoutFunctions;
    if (row.control == IDC_CHECK_BORDERLESS_PHOTO) return hasLayout;
    return !isResizing(row.control) || (hasLayout && !exists(sheet.options(), Feature::HideResizingOption));
}

void FeaturesPage::onChosen(const SettingRow& row) {
    if (row.control == IDC_RB_ACTUAL_SIZE) dropBooklet(sheet);
}

void FeaturesPage::onButton(int control) {
    if (control == IDC_BTN_RESOLUTION) tellResolutions();
}

/// How finely black is printed, how finely colours are read, and how they come out.
void FeaturesPage::tellResolutions() {
    constexpr int kTitle = 3024, kLabels[] = {3991, 3992, 3993}, kSeparator = 3994;
    const auto values = resolutionTexts(sheet);
    std::u16string message;
    for (std::size_t i = 0; i < values.size(); ++i)
        message += sheet.text(kLabels[i]) + sheet.text(kSeparator) +
                   (sheet.rightToLeft ? u"        " : u"\t\t") +
                   (values[i] ? sheet.text(values[i]) : std::u16string()) + u'\n';
    MessageBoxW(window, message.c_str(), sheet.text(kTitle).c_str(), MB_OK);
}

/// All pages have one paper here.
void FeaturesPage::onActivate() {
    if (havePagesOwnPaper(sheet)) letPagesDiffer(sheet, false);
}
