#include "pages/colour_matching_group.h"

#include <algorithm>

#include "options/colour_profile.h"
#include "resources/colour_page.h"
#include "rules/colour/colour_choice.h"
#include "rules/colour/colour_matching.h"
#include "rules/feature_questions.h"

namespace {
using Sheet = const CZVUiContext&;

/// The system's own matching asks for an intent, the inks and a profile.
bool canSystemMatch(Sheet sheet) {
    return !BIsPlotvanePrinter(sheet) &&
           sheet.options().indexOfKeyword(u"ICM", Feature::InputColorSpace).has_value();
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

RowHelp colourSpaceHelp(Sheet sheet) {
    if (BIsPlotvanePrinter(sheet) && pdlOf(sheet) == kPlotterLanguage) return 15729;
    if (BIsPlotvanePrinter(sheet) && pdlOf(sheet) == kPcl3) return 15740;
    return RowHelp::ofItemElse(15454);
}

constexpr ColourRow kRows[] = {
    {kUsualForm | kWideForm, {.control = IDC_GB_COLOR_SPACE, .text = 5194, .kind = RowKind::Group}},
    {kSimplifiedForm,
     {.control = IDC_STA_COLOR_MANAGEMENT,
      .text = 5194,
      .kind = RowKind::Text,
      .needs = Feature::InputColorSpace}},
    {kSimplifiedForm,
     {.control = IDC_RB_APPLN_MANAGED_SUI,
      .text = 4479,
      .kind = RowKind::Radio,
      .feature = Feature::ColorMgmtOptions,
      .option = u"ApplicationManagedColors",
      .isShown = BIsPlotvanePrinter,
      .help = 15508}},
    {kSimplifiedForm,
     {.control = IDC_RB_PRINTER_MANAGED,
      .text = 5434,
      .kind = RowKind::Radio,
      .feature = Feature::ColorMgmtOptions,
      .option = u"PrinterManagedColors",
      .isShown = BIsPlotvanePrinter,
      .help = 15509}},
    {kSimplifiedForm,
     {.control = IDC_STA_PROFILE,
      .text = 5435,
      .kind = RowKind::Text,
      .needs = Feature::InputColorSpace,
      .isShown = BIsPlotvanePrinter}},
    {kUsualForm,
     {.control = IDC_STA_INPUTSPACE, .text = 4955, .kind = RowKind::Text, .isShown = BIsPlotvanePrinter}},
    {kUsualForm | kSimplifiedForm,
     {.control = IDC_INPUT_COLORSPACE,
      .feature = Feature::InputColorSpace,
      .isEnabled = [](Sheet sheet) { return !isMatchedByProgram(sheet); },
      .helpFor = colourSpaceHelp,
      .macro = kMacrosOfFeature}},
    {kUsualForm | kSimplifiedForm,
     {.control = IDC_CBO_EMULATEPRINTER,
      .label = IDC_STA_EMULATEPRINTER,
      .text = 5035,
      .feature = Feature::EmulatedPrinters,
      .applies = imitatesPrinter}},
    {kUsualForm | kSimplifiedForm,
     {.control = IDC_CBO_INTENT,
      .label = IDC_STA_INTENT,
      .textFor = [](Sheet sheet) { return RowText(colourFormOf(sheet) == kSimplifiedForm ? 9421 : 9420); },
      .feature = Feature::Intent,
      .isShown = canSystemMatch,
      .applies = systemMatches,
      .help = 15453}},
    {kUsualForm | kSimplifiedForm,
     {.control = IDC_CBO_PRINT_CART,
      .label = IDC_STA_PRINT_CART,
      .text = 5307,
      .feature = Feature::InstalledPrintCartridges,
      .isShown = canSystemMatch,
      .applies = systemMatches,
      .help = 15452}},
    {kUsualForm | kSimplifiedForm,
     {.control = IDC_STA_PROFILENAME,
      .label = IDC_STA_ICM_PROFILE,
      .text = 5304,
      .kind = RowKind::Text,
      .isShown = canSystemMatch,
      .applies = systemMatches,
      .help = 15451}},

    {kWideForm,
     {.control = IDC_RB_APP_MANAGED_COLORS,
      .text = 4479,
      .kind = RowKind::Radio,
      .feature = Feature::NKLColorMgmt,
      .field = &PrivateDevmode::inputProfiles,
      .value = 0,
      .help = 15508}},
    {kWideForm,
     {.control = IDC_RB_INPUTPROFILES,
      .text = 4480,
      .kind = RowKind::Radio,
      .feature = Feature::NKLColorMgmt,
      .field = &PrivateDevmode::inputProfiles,
      .help = 15509}},
    {kWideForm,
     {.control = IDC_CBO_CMYK,
      .label = IDC_STA_CMYK,
      .text = 4481,
      .feature = Feature::CMYK,
      .isEnabled = usesProfiles,
      .help = 15510}},
    {kWideForm,
     {.control = IDC_CBO_RGB,
      .label = IDC_STA_RGB,
      .text = 4482,
      .feature = Feature::RGB,
      .isEnabled = usesProfiles,
      .help = 15511}},
    {kWideForm,
     {.control = IDC_CBO_INTENT,
      .label = IDC_STA_INTENT,
      .text = 9420,
      .feature = Feature::Intent,
      .isEnabled = usesProfiles,
      .help = 15453}},
    {kWideForm,
     {.control = IDC_CHK_BLACK_POINT,
      .text = 4484,
      .kind = RowKind::Check,
      .feature = Feature::BlackPoint,
      .field = &PrivateDevmode::blackPoint,
      .read = readBlackPoint,
      .isEnabled = canKeepBlackPoint,
      .help = 15512}},
    {kWideForm,
     {.control = IDC_CHK_PANTONE,
      .text = 4485,
      .kind = RowKind::Check,
      .feature = Feature::Pantone,
      .field = &PrivateDevmode::pantone,
      .isEnabled = [](Sheet sheet) { return colourChoice(sheet) != ColourChoice::Grayscale; },
      .help = 15513}},
};
}  // namespace

ColourMatchingGroup::ColourMatchingGroup(SettingsDialog& page)
    : SettingsGroup(page), form(colourFormOf(sheet)), table(rowsOf(form, kRows)) {}

/// Wide printers have a choice of its own for colours that the program matches.
void ColourMatchingGroup::changeEntries(const SettingRow& row, ListEntries& entries) const {
    if (row.control != IDC_INPUT_COLORSPACE || form != kSimplifiedForm || !BIsPlotvanePrinter(sheet)) return;
    const auto none = sheet.options().indexOfKeyword(u"NONE", Feature::InputColorSpace);
    std::erase_if(entries, [&](const ListEntry& entry) {
        return none && (entry.value == *none) != isMatchedByProgram(sheet);
    });
}

void ColourMatchingGroup::onChosen(const SettingRow& row) {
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
        case IDC_RB_INPUTPROFILES:
        case IDC_CBO_INTENT:
            if (form == kWideForm) followIntent(sheet);
            break;
        default:
            break;
    }
}

void ColourMatchingGroup::onShow() {
    SetWindowTextW(control(IDC_STA_PROFILENAME), colourProfile(sheet.options()).value_or(u"").c_str());
}
