#include "pages/colour_page.h"

#include <algorithm>

#include "dialogs/advanced_colour_settings.h"
#include "dialogs/colour_settings_sheet.h"
#include "options/feature_tests.h"
#include "resources/colour_page.h"
#include "rules/colour/colour_choice.h"
#include "rules/colour/colour_settings.h"
#include "rules/document_options.h"
#include "rules/feature_questions.h"
#include "rules/layout/two_sided.h"

namespace {
using Sheet = const CZVUiContext&;

// --- colour, grayscale, sepia

std::optional<int> readColour(Sheet sheet) {
    return static_cast<int>(colourChoice(sheet));
}
void storeColour(CZVUiContext& sheet, int choice) {
    chooseColour(sheet, static_cast<ColourChoice>(choice));
}
template <ColourChoice choice>
bool canChoose(Sheet sheet) {
    return canChooseColour(sheet, choice);
}
constexpr int kInColour = static_cast<int>(ColourChoice::Colour);
constexpr int kInGrayscale = static_cast<int>(ColourChoice::Grayscale);
constexpr int kInSepia = static_cast<int>(ColourChoice::Sepia);
constexpr WCHAR kGrayscaleLock[] = u"PrintColorAsGray";
constexpr Feature kGrayscale[] = {Feature::PrintInGrayScale};

bool hasMode(Sheet sheet, std::u16string_view mode) {
    return sheet.options().indexOfKeyword(mode, Feature::PrintInGrayScale).has_value();
}
/// Some drivers name both, colour and what it is otherwise, in place of something to switch on.
bool namesBoth(Sheet sheet) {
    return colourFormOf(sheet) == kUsualForm && (hasMode(sheet, u"Color") || hasMode(sheet, u"Mono"));
}
bool namesGrayscale(Sheet sheet) {
    return exists(sheet.options(), Feature::PrintInGrayScale) && !namesBoth(sheet);
}
bool hasModes(Sheet sheet) {
    return exists(sheet.options(), Feature::PrintInGrayScale) && !BIsGrayscaleCheckbox(sheet);
}
bool isGray(Sheet sheet) {
    return colourChoice(sheet) == ColourChoice::Grayscale;
}

// The ways of printing in grayscale that have buttons.
constexpr WCHAR kBestMode[] = u"HighQuality", kBlackMode[] = u"BlackOnly", kCopyMode[] = u"PhotoCopy";
template <const auto& mode>
constexpr SettingRow grayscaleButton(int control, int help) {
    return {.control = control,
            .text = RowText::ofOption(),
            .kind = RowKind::Radio,
            .feature = Feature::PrintInGrayScale,
            .read = grayscaleMode,
            .option = mode,
            .isShown = [](Sheet sheet) { return hasMode(sheet, mode); },
            .isEnabled = [](Sheet sheet) { return isGray(sheet) && isGrayscaleModePossible(sheet, mode); },
            .lock = kGrayscaleLock,
            .help = help};
}

// --- adjustments

std::optional<int> readAutomatic(Sheet sheet) {
    return sheet.workingSettings.automaticColour == 1;
}
void storeAutomatic(CZVUiContext& sheet, int automatic) {
    automatic ? adjustColoursAutomatically(sheet) : adjustColoursByHand(sheet);
}
bool hasColourSettings(Sheet sheet) {
    return BHasHueloom(sheet) && !colourSettings(sheet).empty();
}
bool haveColourSettingsChanged(Sheet sheet) {
    return std::ranges::any_of(colourSettingItems(sheet),
                               [&](const OPTITEM* item) { return hasChanged(sheet, *item); });
}
RowText adjustText(Sheet sheet) {
    return BIsPlotvanePrinter(sheet) && pdlOf(sheet) != kPcl3 ? 5294 : 5186;
}
bool haveAdjustmentsChanged(Sheet sheet) {
    return sheet.storedSettings() && !std::ranges::equal(sheet.storedSettings()->colourAdjustments,
                                                         sheet.workingSettings.colourAdjustments);
}

constexpr ColourRow kRows[] = {
    {kUsualForm | kWideForm,
     {.control = IDC_GB_HLOOM,
      .text = 792,
      .kind = RowKind::Group,
      .helpFor = [](Sheet sheet) -> RowHelp { return BHasHueloom(sheet) ? 15135 : -1; }}},
    {kSimplifiedForm, {.control = IDC_GB_COLOR_OPTIONS, .text = 792, .kind = RowKind::Group}},
    {kUsualForm,
     {.control = IDC_RB_AUTO,
      .text = 793,
      .kind = RowKind::Radio,
      .feature = Feature::Hueloom,
      .read = readAutomatic,
      .choose = storeAutomatic,
      .isShown = hasColourSettings,
      .lock = u"Automatic",
      .help = 14012}},
    {kUsualForm,
     {.control = IDC_RB_MANUAL,
      .text = 794,
      .kind = RowKind::Radio,
      .feature = Feature::Hueloom,
      .read = readAutomatic,
      .choose = storeAutomatic,
      .value = 0,
      .isShown = hasColourSettings,
      .lock = u"Manual",
      .help = 13002}},
    {kUsualForm,
     {.control = IDC_BUT_OPT,
      .text = 895,
      .kind = RowKind::Button,
      .isShown = hasColourSettings,
      .isEnabled = [](Sheet sheet) { return colourChoice(sheet) != ColourChoice::Sepia; },
      .lock = u"Manual",
      .hasChanged = haveColourSettingsChanged,
      .help = 15119}},

    {kSimplifiedForm,
     {.control = IDC_RB_PRINTINCOLOR,
      .text = 5289,
      .kind = RowKind::Radio,
      .item = DMPUB_COLOR,
      .read = readColour,
      .choose = storeColour,
      .value = kInColour,
      .lock = kGrayscaleLock,
      .help = 15579}},
    {kUsualForm,
     {.control = IDC_RB_MONO,
      .text = 5440,
      .kind = RowKind::Radio,
      .item = DMPUB_COLOR,
      .alsoShows = kGrayscale,
      .read = readColour,
      .choose = storeColour,
      .value = kInGrayscale,
      .isShown = namesBoth,
      .isEnabled = canChoose<ColourChoice::Grayscale>,
      .lock = kGrayscaleLock,
      .help = 15662}},
    {kUsualForm, {.control = IDC_STA_MONO_ICON, .kind = RowKind::Text, .isShown = namesBoth}},
    {kUsualForm,
     {.control = IDC_RB_COLOR,
      .text = 5441,
      .kind = RowKind::Radio,
      .item = DMPUB_COLOR,
      .read = readColour,
      .choose = storeColour,
      .value = kInColour,
      .isShown = namesBoth,
      .lock = kGrayscaleLock,
      .help = 15663}},
    {kUsualForm, {.control = IDC_STA_COLOR_ICON, .kind = RowKind::Text, .isShown = namesBoth}},
    {kAllForms,
     {.control = IDC_CHK_GRAYSCALE,
      .text = 5290,
      .kind = RowKind::Check,
      .item = DMPUB_COLOR,
      .alsoShows = kGrayscale,
      .read = readColour,
      .choose = storeColour,
      .value = kInGrayscale,
      .isShown = namesGrayscale,
      .isEnabled = canChoose<ColourChoice::Grayscale>,
      .lock = kGrayscaleLock,
      .help = 14013}},
    {kUsualForm | kWideForm, grayscaleButton<kBestMode>(IDC_RB_HIGHQUALITY, 15279)},
    {kUsualForm | kWideForm, grayscaleButton<kBlackMode>(IDC_RB_BLACKONLY, 15280)},
    {kUsualForm | kWideForm, grayscaleButton<kCopyMode>(IDC_RB_PHOTOCOPY, 15281)},
    {kSimplifiedForm,
     {.control = IDC_CBO_GRAYSCALE,
      .feature = Feature::PrintInGrayScale,
      .read = grayscaleMode,
      .isShown = hasModes,
      .isEnabled = isGray,
      .lock = kGrayscaleLock,
      .help = 15581}},
    {kUsualForm,
     {.control = IDC_CBO_NEUTRAL_GRAYS,
      .label = IDC_STA_NEUTRAL_GRAYS,
      .text = 5442,
      .feature = Feature::NeutralGrays,
      .help = 15664}},
    {kUsualForm | kSimplifiedForm,
     {.control = IDC_CHK_PRINTINSEPIA,
      .text = 5296,
      .kind = RowKind::Check,
      .feature = Feature::PrintInSepia,
      .read = readColour,
      .choose = storeColour,
      .value = kInSepia,
      .needs = Feature::PrintInSepia,
      .isEnabled = canChoose<ColourChoice::Sepia>,
      .lock = kGrayscaleLock,
      .help = 15497}},
    {kAllForms,
     {.control = IDC_BTN_ADV_COLOR_SETTING,
      .textFor = adjustText,
      .kind = RowKind::Button,
      .isShown =
          [](Sheet sheet) { return sheet.options().selectedIndex(Feature::AdvancedColorSetting) == 0; },
      .isEnabled = canAdjustColours,
      .hasChanged = haveAdjustmentsChanged,
      .help = RowHelp::of(Feature::AdvancedColorSetting)}},

    {kUsualForm, {.control = IDC_GB_CMYK_INKS, .text = 4840, .kind = RowKind::Group}},
    {kUsualForm,
     {.control = IDC_CBO_RGB_COLOR, .label = IDC_STA_RGB_COLOR, .text = 4841, .feature = Feature::RGBColor}},
    {kUsualForm,
     {.control = IDC_CBO_CMYK_INKS, .label = IDC_STA_CMYK_COLOR, .text = 4842, .feature = Feature::CMYKInks}},
};
}  // namespace

ColourPage::ColourPage(CZVUiContext& shared)
    : Page(shared, SheetPage::Colour), form(colourFormOf(shared)), table(rowsOf(form, kRows)) {}

DialogTemplate ColourPage::dialogTemplate() const {
    if (form == kWideForm) return {IDD_DLG_COLORPAGE_NKL, IDD_DLG_COLORPAGE_NKL_RTL};
    if (form == kSimplifiedForm) return {IDD_DLG_COLORPAGE_SUI, IDD_DLG_COLORPAGE_SUI_RTL};
    return {IDD_DLG_COLORPAGE, IDD_DLG_COLORPAGE_RTL};
}

/// The settings of colours stand in a sheet of their own.
std::vector<const OPTITEM*> ColourPage::itemsShown() const {
    std::vector<const OPTITEM*> items = Page::itemsShown();
    if (form == kUsualForm) std::ranges::copy(colourSettingItems(sheet), std::back_inserter(items));
    return items;
}

void ColourPage::changeEntries(const SettingRow& row, ListEntries& entries) const {
    if (row.control != IDC_CBO_GRAYSCALE) return;
    const auto modes = sheet.options().keywords(Feature::PrintInGrayScale);
    std::erase_if(entries, [&](const ListEntry& entry) {
        const auto place = static_cast<std::size_t>(entry.value);
        return place == 0 || (place < modes.size() && !isGrayscaleModePossible(sheet, modes[place]));
    });
}

void ColourPage::onButton(int control) {
    if (control == IDC_BTN_ADV_COLOR_SETTING) CZVAdvColorSettings(sheet).open(window);
    if (control == IDC_BUT_OPT) CZVColorSettingsSheet(sheet).open(window);
}

bool ColourPage::onLeave() {
    if (hasColourSettings(sheet)) followColourSettings(sheet);
    return true;
}
