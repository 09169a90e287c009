/*
 * Shows one of two ways to set quality, split by whether the sheet has the NKLPQSettings feature:
 * a list, or a slider with standard and custom options. A choice in the list or on the slider is
 * followed by the rules that belong to it. Two buttons open dialogs for photos and for custom
 * quality. Each show rewrites the photo button's text and the resolutions, and leaving the group
 * notes the quality.
 */
#include "groups/print_quality_group.h"

#include <algorithm>

#include "dialogs/custom_print_quality_dialog.h"
#include "dialogs/image_enhancement_dialog.h"
#include "options/feature_tests.h"
#include "resources/group_controls.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "rules/paper/paper_choice.h"
#include "rules/quality/photo_settings.h"

namespace {
using Sheet = const CZVUiContext&;

/// Wide printers offer a slider between speed and quality, and settings of one's own.
bool hasQualitySlider(Sheet sheet) {
    // The test is for the feature and not for the kind of printer. hasQualityList is its exact
    // opposite, so rows tied to one are hidden when those tied to the other may show.
    return exists(sheet.options(), Feature::NKLPQSettings);
}
bool hasQualityList(Sheet sheet) {
    return !hasQualitySlider(sheet);
}

// RedEyeReduction must stay first: hasPhotoSettings skips it by position.
constexpr Feature kPhoto[] = {Feature::RedEyeReduction, Feature::Contrast, Feature::Litheglow,
                              Feature::Sharpness,       Feature::Keenview, Feature::ZVSmoothing};
constexpr Feature kOwnQuality[] = {Feature::PrintQualityGroup, Feature::PrintQuality, Feature::MaximumDetail,
                                   Feature::MorePasses, Feature::NKLGlossEnhancer};

bool hasPhotoSettings(Sheet sheet) {
    const auto has = [&](Feature feature) { return sheet.options().find(feature) != nullptr; };
    // Red-eye reduction is enough by itself; without it all five others must be there. A sheet
    // with contrast and sharpness alone gets no button.
    return sheet.workingSettings.spoolingMode == kAllLayoutFunctions && hasQualityList(sheet) &&
           (has(Feature::RedEyeReduction) || std::ranges::all_of(std::span(kPhoto).subspan(1), has));
}
bool canImprovePhotos(Sheet sheet) {
    // Printing in grey disables the button but leaves it in view, as hasPhotoSettings doesn't ask
    // about it.
    return !sheet.workingSettings.grayscale && canCorrectPhotos(sheet);
}

// Radio buttons that share a feature are told apart by their option. The PQDPI rows at the end get
// no values from here: showResolutions writes them by control id, so an id changed here must
// change there too.
constexpr SettingRow kRows[] = {
    {.control = IDC_IMAGE_ENHANCEMENT,
     .kind = RowKind::Button,
     .inDialog = kPhoto,
     .isShown = hasPhotoSettings,
     .isEnabled = canImprovePhotos,
     .help = RowHelp::of(Feature::Quenrath)},
    {.control = IDC_CBO_PRINT_QUALITY,
     .label = IDC_STA_PRINT_QUALITY,
     .text = 6195,
     .feature = Feature::PrintQualityGroup,
     .isShown = hasQualityList,
     .lock = u"Resolution",
     .help = RowHelp::ofItemElse(15131),
     .macro = kMacrosOfFeature},
    {.control = IDC_RB_STNDARD_OPTIONS,
     .text = 5945,
     .kind = RowKind::Radio,
     .feature = Feature::NKLPQSettings,
     .option = u"StandardOptions",
     .help = 15699},
    {.control = IDC_STATIC_PQ_SPEED,
     .text = 5772,
     .kind = RowKind::Text,
     .isShown = hasQualitySlider,
     .isEnabled = usesStandardQuality},
    {.control = IDC_STATIC_PQ_QUALITY,
     .text = 5773,
     .kind = RowKind::Text,
     .isShown = hasQualitySlider,
     .isEnabled = usesStandardQuality},
    {.control = IDC_SLIDER_PQ_SETTINGS,
     .kind = RowKind::Slider,
     .feature = Feature::StandardPrintQuality,
     .isShown = hasQualitySlider,
     .isEnabled = usesStandardQuality,
     .help = RowHelp::of(Feature::NKLPQSettings)},
    {.control = IDC_RB_CUSTOM_OPTIONS,
     .text = 5944,
     .kind = RowKind::Radio,
     .feature = Feature::NKLPQSettings,
     .option = u"CustomOptions",
     .help = 15700},
    {.control = IDC_BTN_PAPERMEDIA_PQ_SETTINGS,
     .text = 895,
     .kind = RowKind::Button,
     .inDialog = kOwnQuality,
     .isShown = hasQualitySlider,
     .isEnabled = [](Sheet sheet) { return !usesStandardQuality(sheet); },
     .help = RowHelp::of(Feature::NKLPQSettings)},
    {.control = IDC_OPTIMIZE_FOR,
     .text = 91,
     .kind = RowKind::Text,
     .needs = Feature::OptimizeFor,
     .isShown = hasQualityList},
    {.control = IDC_RB_DRAWING_TEXT,
     .text = 4477,
     .kind = RowKind::Radio,
     .feature = Feature::OptimizeFor,
     .option = u"OptimizeText",
     .isShown = hasQualityList,
     .help = RowHelp::ofItemElse(15470),
     .macro = u"macro_ZVOptimizeFor"},
    {.control = IDC_RB_IMAGES,
     .text = 4620,
     .kind = RowKind::Radio,
     .feature = Feature::OptimizeFor,
     .option = u"OptimizeImage",
     .isShown = hasQualityList,
     .help = RowHelp::ofItemElse(15470),
     .macro = u"macro_ZVOptimizeFor"},
    {.control = IDC_CHK_THRIFTMODE,
     .text = 3052,
     .kind = RowKind::Check,
     .feature = Feature::Thriftmode,
     .onlyPossible = true,
     .isShown = hasQualityList,
     .lock = u"Thriftmode"},
    {.control = IDC_CHK_GLOSS,
     .text = 825,
     .kind = RowKind::Check,
     .feature = Feature::PrintFinish,
     .onlyPossible = true,
     .isShown = hasQualityList,
     .lock = u"PrintFinish"},
    {.control = IDC_CHK_OHTINTERLEAVE,
     .text = 5433,
     .kind = RowKind::Check,
     .feature = Feature::OHTInterleave,
     .onlyPossible = true,  // between films
     .isShown = [](Sheet sheet) { return !BIsPlotvanePrinter(sheet); }},
    {.control = IDC_CHK_MAX_DETAILS,
     .text = 4478,
     .kind = RowKind::Check,
     .feature = Feature::MaximumDetail,
     .onlyPossible = true,
     .isShown = hasQualityList,
     .help = RowHelp::ofItemElse(15468),
     .macro = u"macro_ZVOptimizeFor"},
    {.control = IDC_STA_RENDER,
     .label = IDC_STA_RENDER_DPI,
     .text = 3991,
     .kind = RowKind::Text,
     .needs = Feature::PQDPI,
     .help = 15307},
    {.control = IDC_COLOR_INPUT,
     .label = IDC_COLOR_INPUT_DPI,
     .text = 3992,
     .kind = RowKind::Text,
     .needs = Feature::PQDPI,
     .help = 15307},
    {.control = IDC_COLOR_OUTPUT_DPI,
     .label = IDC_COLOR_OUTPUT,
     .text = 3993,
     .kind = RowKind::Text,
     .needs = Feature::PQDPI,
     .help = 15308},
};
}  // namespace

std::span<const SettingRow> PrintQualityGroup::rows() const {
    return kRows;
}

/// Qualities that the chosen paper can't have aren't offered.
void PrintQualityGroup::changeEntries(const SettingRow& row, ListEntries& entries) const {
    if (row.control != IDC_CBO_PRINT_QUALITY) return;
    // The item is fetched only for the quality row, as other rows may have none to refer to.
    const OPTITEM& item = *itemOf(sheet, row);
    std::erase_if(entries, [&](const ListEntry& entry) {
        // The chosen quality stays even when it is marked, or the list couldn't show what is set.
        // With 2 chosen and both 1 and 2 marked, 1 goes and 2 stays. Entry values serve as option
        // indexes here.
        return entry.value != item.Sel && isMarked(optionAt(item, entry.value));
    });
}

void PrintQualityGroup::onChosen(const SettingRow& row) {
    if (row.control == IDC_CBO_PRINT_QUALITY) applyQualityChoice(sheet);
    // The slider and the return to standard options end in the same rule; choosing
    // IDC_RB_CUSTOM_OPTIONS calls neither rule.
    if (row.control == IDC_SLIDER_PQ_SETTINGS || row.control == IDC_RB_STNDARD_OPTIONS)
        applyStandardQuality(sheet);
}

void PrintQualityGroup::onButton(int control) {
    if (control == IDC_IMAGE_ENHANCEMENT) CZVImageEnhancementDlg(sheet).open(window());
    if (control == IDC_BTN_PAPERMEDIA_PQ_SETTINGS) CZVCustomPrintQualityDlg(sheet).open(window());
}

void PrintQualityGroup::onShow() {
    constexpr int kPhotos = 4858, kBusinessPictures = 4831;
    // The button's row has no text of its own because it depends on the settings, so it is set at
    // each show.
    SetWindowTextW(control(IDC_IMAGE_ENHANCEMENT),
                   sheet.text(isForBusinessPictures(sheet) ? kBusinessPictures : kPhotos).c_str());
    showResolutions();
}

/// What the description's rules found out about black, colours in the picture, and colours on paper.
void PrintQualityGroup::showResolutions() const {
    // The order here must match that of results.messages, as one index serves both.
    constexpr int kValues[] = {IDC_STA_RENDER, IDC_COLOR_INPUT, IDC_COLOR_OUTPUT_DPI}, kSeparator = 3994;
    // Without a description the texts stay as they are.
    if (!sheet.description) return;
    for (std::size_t i = 0; i < std::size(kValues); ++i) {
        const int text = sheet.description->results.messages[i];
        // A message of 0 stands for no text, and then the separator is written alone, which also
        // clears a value from an earlier show.
        SetWindowTextW(
            control(kValues[i]),
            (sheet.text(kSeparator) + (text ? u' ' + sheet.text(text) : std::u16string())).c_str());
    }
}

void PrintQualityGroup::onLeave() {
    noteQuality(sheet);
}
