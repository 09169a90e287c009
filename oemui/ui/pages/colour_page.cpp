#include "pages/colour_page.h"

#include <algorithm>

#include "device/cartridges.h"
#include "dialogs/colour_dialog.h"
#include "dialogs/colour_settings_sheet.h"
#include "options/colour_profile.h"
#include "options/feature_tests.h"
#include "resources/colour_page.h"
#include "resources/page_controls.h"
#include "rules/colour/colour_choice.h"
#include "rules/colour/colour_matching.h"
#include "rules/colour/colour_settings.h"
#include "rules/document_options.h"
#include "rules/feature_questions.h"
#include "rules/layout/two_sided.h"

namespace {
using Sheet = const CZVUiContext&;

/// Which template a row's control stands in.
enum Form : unsigned { kUsual = 1, kSimplified = 2, kWidePostScript = 4, kAll = 7 };

unsigned formOf(Sheet sheet) {
    if (BIsPlotvanePrinter(sheet) && pdlOf(sheet) == kPostScript) return kWidePostScript;
    return exists(sheet.options(), Feature::SimplifiedUI) ? kSimplified : kUsual;
}

bool isWide(Sheet sheet) {
    return BIsPlotvanePrinter(sheet);
}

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
    return formOf(sheet) == kUsual && (hasMode(sheet, u"Color") || hasMode(sheet, u"Mono"));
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
    return isWide(sheet) && pdlOf(sheet) != kPcl3 ? 5294 : 5186;
}
bool haveAdjustmentsChanged(Sheet sheet) {
    return sheet.storedSettings() && !std::ranges::equal(sheet.storedSettings()->colourAdjustments,
                                                         sheet.workingSettings.colourAdjustments);
}

// --- matching

/// The system's own matching asks for an intent, the inks and a profile.
bool canSystemMatch(Sheet sheet) {
    return !isWide(sheet) && sheet.options().indexOfKeyword(u"ICM", Feature::InputColorSpace).has_value();
}
bool systemMatches(Sheet sheet) {
    return sheet.options().option(Feature::InputColorSpace) == u"ICM";
}
bool usesProfiles(Sheet sheet) {
    return sheet.workingSettings.inputProfiles != 0;
}

std::optional<int> readBlackPoint(Sheet sheet) {
    return canKeepBlackPoint(sheet) && sheet.options().selectedIndex(Feature::BlackPoint) == 1;
}

struct FormRow {
    unsigned forms;
    SettingRow row;
};
constexpr FormRow kRows[] = {
    {kUsual | kWidePostScript, {.control = IDC_GB_HLOOM, .text = 792, .kind = RowKind::Group}},
    {kSimplified, {.control = IDC_GB_COLOR_OPTIONS, .text = 792, .kind = RowKind::Group}},
    {kUsual,
     {.control = IDC_RB_AUTO,
      .text = 793,
      .kind = RowKind::Radio,
      .feature = Feature::Hueloom,
      .read = readAutomatic,
      .choose = storeAutomatic,
      .isShown = hasColourSettings,
      .lock = u"Automatic",
      .help = 14012}},
    {kUsual,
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
    {kUsual,
     {.control = IDC_BUT_OPT,
      .text = 895,
      .kind = RowKind::Button,
      .isShown = hasColourSettings,
      .isEnabled = [](Sheet sheet) { return colourChoice(sheet) != ColourChoice::Sepia; },
      .lock = u"Manual",
      .hasChanged = haveColourSettingsChanged,
      .help = 15119}},

    {kSimplified,
     {.control = IDC_RB_PRINTINCOLOR,
      .text = 5289,
      .kind = RowKind::Radio,
      .item = DMPUB_COLOR,
      .read = readColour,
      .choose = storeColour,
      .value = kInColour,
      .lock = kGrayscaleLock,
      .help = 15579}},
    {kUsual,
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
    {kUsual, {.control = IDC_STA_MONO_ICON, .kind = RowKind::Text, .isShown = namesBoth}},
    {kUsual,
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
    {kUsual, {.control = IDC_STA_COLOR_ICON, .kind = RowKind::Text, .isShown = namesBoth}},
    {kAll,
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
    {kUsual | kWidePostScript,
     {.control = IDC_RB_HIGHQUALITY,
      .text = RowText::ofOption(),
      .kind = RowKind::Radio,
      .feature = Feature::PrintInGrayScale,
      .read = grayscaleMode,
      .option = u"HighQuality",
      .isShown = [](Sheet sheet) { return hasMode(sheet, u"HighQuality"); },
      .isEnabled = isGray,
      .lock = kGrayscaleLock,
      .help = 15279}},
    {kUsual | kWidePostScript,
     {.control = IDC_RB_BLACKONLY,
      .text = RowText::ofOption(),
      .kind = RowKind::Radio,
      .feature = Feature::PrintInGrayScale,
      .read = grayscaleMode,
      .option = u"BlackOnly",
      .isShown = [](Sheet sheet) { return hasMode(sheet, u"BlackOnly"); },
      .isEnabled = [](Sheet sheet) { return isGray(sheet) && isGrayscaleModePossible(sheet, u"BlackOnly"); },
      .lock = kGrayscaleLock,
      .help = 15280}},
    {kUsual | kWidePostScript,
     {.control = IDC_RB_PHOTOCOPY,
      .text = RowText::ofOption(),
      .kind = RowKind::Radio,
      .feature = Feature::PrintInGrayScale,
      .read = grayscaleMode,
      .option = u"PhotoCopy",
      .isShown = [](Sheet sheet) { return hasMode(sheet, u"PhotoCopy"); },
      .isEnabled = [](Sheet sheet) { return isGray(sheet) && isGrayscaleModePossible(sheet, u"PhotoCopy"); },
      .lock = kGrayscaleLock,
      .help = 15281}},
    {kSimplified,
     {.control = IDC_CBO_GRAYSCALE,
      .feature = Feature::PrintInGrayScale,
      .read = grayscaleMode,
      .isShown = hasModes,
      .isEnabled = isGray,
      .lock = kGrayscaleLock,
      .help = 15581}},
    {kUsual,
     {.control = IDC_CBO_NEUTRAL_GRAYS,
      .label = IDC_STA_NEUTRAL_GRAYS,
      .text = 5442,
      .feature = Feature::NeutralGrays,
      .help = 15664}},
    {kUsual | kSimplified,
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
    {kAll,
     {.control = IDC_BTN_ADV_COLOR_SETTING,
      .textFor = adjustText,
      .kind = RowKind::Button,
      .isShown =
          [](Sheet sheet) { return sheet.options().selectedIndex(Feature::AdvancedColorSetting) == 0; },
      .isEnabled = canAdjustColours,
      .hasChanged = haveAdjustmentsChanged,
      .help = RowHelp::of(Feature::AdvancedColorSetting)}},

    {kUsual, {.control = IDC_GB_CMYK_INKS, .text = 4840, .kind = RowKind::Group}},
    {kUsual,
     {.control = IDC_CBO_RGB_COLOR, .label = IDC_STA_RGB_COLOR, .text = 4841, .feature = Feature::RGBColor}},
    {kUsual,
     {.control = IDC_CBO_CMYK_INKS, .label = IDC_STA_CMYK_COLOR, .text = 4842, .feature = Feature::CMYKInks}},

    {kUsual | kWidePostScript, {.control = IDC_GB_COLOR_SPACE, .text = 5194, .kind = RowKind::Group}},
    {kSimplified,
     {.control = IDC_STA_COLOR_MANAGEMENT,
      .text = 5194,
      .kind = RowKind::Text,
      .needs = Feature::InputColorSpace}},
    {kSimplified,
     {.control = IDC_RB_APPLN_MANAGED_SUI,
      .text = 4479,
      .kind = RowKind::Radio,
      .feature = Feature::ColorMgmtOptions,
      .option = u"ApplicationManagedColors",
      .isShown = isWide}},
    {kSimplified,
     {.control = IDC_RB_PRINTER_MANAGED,
      .text = 5434,
      .kind = RowKind::Radio,
      .feature = Feature::ColorMgmtOptions,
      .option = u"PrinterManagedColors",
      .isShown = isWide}},
    {kSimplified,
     {.control = IDC_STA_PROFILE,
      .text = 5435,
      .kind = RowKind::Text,
      .needs = Feature::InputColorSpace,
      .isShown = isWide}},
    {kUsual, {.control = IDC_STA_INPUTSPACE, .text = 4955, .kind = RowKind::Text, .isShown = isWide}},
    {kUsual | kSimplified,
     {.control = IDC_INPUT_COLORSPACE,
      .feature = Feature::InputColorSpace,
      .isEnabled = [](Sheet sheet) { return !isMatchedByProgram(sheet); },
      .help = RowHelp::ofItemElse(15454),
      .macro = kMacrosOfFeature}},
    {kUsual | kSimplified,
     {.control = IDC_CBO_EMULATEPRINTER,
      .label = IDC_STA_EMULATEPRINTER,
      .text = 5035,
      .feature = Feature::EmulatedPrinters,
      .applies = imitatesPrinter}},
    {kUsual | kSimplified,
     {.control = IDC_CBO_INTENT,
      .label = IDC_STA_INTENT,
      .textFor = [](Sheet sheet) { return RowText(formOf(sheet) == kSimplified ? 9421 : 9420); },
      .feature = Feature::Intent,
      .isShown = canSystemMatch,
      .applies = systemMatches,
      .help = 15453}},
    {kUsual | kSimplified,
     {.control = IDC_CBO_PRINT_CART,
      .label = IDC_STA_PRINT_CART,
      .text = 5307,
      .feature = Feature::InstalledPrintCartridges,
      .isShown = canSystemMatch,
      .applies = systemMatches,
      .help = 15452}},
    {kUsual | kSimplified,
     {.control = IDC_STA_PROFILENAME,
      .label = IDC_STA_ICM_PROFILE,
      .text = 5304,
      .kind = RowKind::Text,
      .isShown = canSystemMatch,
      .applies = systemMatches,
      .help = 15451}},

    {kWidePostScript,
     {.control = IDC_RB_APP_MANAGED_COLORS,
      .text = 4479,
      .kind = RowKind::Radio,
      .feature = Feature::NKLColorMgmt,
      .field = &PrivateDevmode::inputProfiles,
      .value = 0,
      .help = 15508}},
    {kWidePostScript,
     {.control = IDC_RB_INPUTPROFILES,
      .text = 4480,
      .kind = RowKind::Radio,
      .feature = Feature::NKLColorMgmt,
      .field = &PrivateDevmode::inputProfiles,
      .help = 15509}},
    {kWidePostScript,
     {.control = IDC_CBO_CMYK,
      .label = IDC_STA_CMYK,
      .text = 4481,
      .feature = Feature::CMYK,
      .isEnabled = usesProfiles,
      .help = 15510}},
    {kWidePostScript,
     {.control = IDC_CBO_RGB,
      .label = IDC_STA_RGB,
      .text = 4482,
      .feature = Feature::RGB,
      .isEnabled = usesProfiles,
      .help = 15511}},
    {kWidePostScript,
     {.control = IDC_CBO_INTENT,
      .label = IDC_STA_INTENT,
      .text = 9420,
      .feature = Feature::Intent,
      .isEnabled = usesProfiles,
      .help = 15453}},
    {kWidePostScript,
     {.control = IDC_CHK_BLACK_POINT,
      .text = 4484,
      .kind = RowKind::Check,
      .feature = Feature::BlackPoint,
      .field = &PrivateDevmode::blackPoint,
      .read = readBlackPoint,
      .isEnabled = canKeepBlackPoint,
      .help = 15512}},
    {kWidePostScript,
     {.control = IDC_CHK_PANTONE,
      .text = 4485,
      .kind = RowKind::Check,
      .feature = Feature::Pantone,
      .field = &PrivateDevmode::pantone,
      .isEnabled = [](Sheet sheet) { return !isGray(sheet); },
      .help = 15513}},

};
}  // namespace

ColourPage::ColourPage(CZVUiContext& shared) : Page(shared, SheetPage::Colour), form(formOf(shared)) {
    for (const FormRow& each : kRows)
        if (each.forms & form) table.push_back(each.row);
}

DialogTemplate ColourPage::dialog() const {
    if (form == kWidePostScript) return {IDD_DLG_COLORPAGE_NKL, IDD_DLG_COLORPAGE_NKL_RTL};
    if (form == kSimplified) return {IDD_DLG_COLORPAGE_SUI, IDD_DLG_COLORPAGE_SUI_RTL};
    return {IDD_DLG_COLORPAGE, IDD_DLG_COLORPAGE_RTL};
}

/// The settings of colours stand in a sheet of their own.
std::vector<OPTITEM*> ColourPage::itemsShown() const {
    std::vector<OPTITEM*> items = Page::itemsShown();
    if (form == kUsual) std::ranges::copy(colourSettingItems(sheet), std::back_inserter(items));
    return items;
}

void ColourPage::changeEntries(const SettingRow& row, ListEntries& entries) const {
    if (row.control == IDC_CBO_GRAYSCALE) {
        const auto modes = sheet.options().keywords(Feature::PrintInGrayScale);
        std::erase_if(entries, [&](const ListEntry& entry) {
            const auto place = static_cast<std::size_t>(entry.value);
            return place == 0 || (place < modes.size() && !isGrayscaleModePossible(sheet, modes[place]));
        });
    }
    // Wide printers have a choice of its own for colours that the program matches.
    const auto none = row.control == IDC_INPUT_COLORSPACE && isWide(sheet)
                          ? sheet.options().indexOfKeyword(u"NONE", Feature::InputColorSpace)
                          : std::nullopt;
    if (none && form == kSimplified)
        std::erase_if(entries, [&](const ListEntry& entry) {
            return (entry.value == *none) != isMatchedByProgram(sheet);
        });
}

void ColourPage::onChosen(const SettingRow& row) {
    switch (row.control) {
        case IDC_INPUT_COLORSPACE:
            followColourSpace(sheet);
            break;
        case IDC_RB_APPLN_MANAGED_SUI:
        case IDC_RB_PRINTER_MANAGED:
            followColourManager(sheet);
            break;
        case IDC_RB_APP_MANAGED_COLORS:
            useInstalledProfiles(sheet);
            [[fallthrough]];
        case IDC_CBO_INTENT:
            if (form == kWidePostScript) followIntent(sheet);
            break;
        default:
            break;
    }
}

void ColourPage::onButton(int control) {
    if (control == IDC_BTN_ADV_COLOR_SETTING) CZVAdvColorSettings(sheet).open(window);
    if (control == IDC_BUT_OPT) CZVColorSettingsSheet(sheet).open(window);
}

void ColourPage::onShow() {
    SetWindowTextW(control(IDC_STA_PROFILENAME), colourProfile(sheet.options()).value_or(u"").c_str());
}

bool ColourPage::onLeave() {
    if (hasColourSettings(sheet)) followColourSettings(sheet);
    return true;
}

bool ColourPage::onApply() {
    storeColourMatching(sheet);
    noteCartridges(sheet);
    return true;
}
