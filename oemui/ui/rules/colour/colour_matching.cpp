/*
 * Keeps the features that hang on the colour space in step with it, and turns space and intent
 * into the ICM fields of the public DEVMODE. followColourSpace does the first: it settles the
 * colour choice, clears adjustments the sheet can't have, then deals with the imitated printer
 * and, for PCL3, with the media. followColourManager may replace the space and then runs it.
 * storeColourMatching and followsColourMatching both derive their values from matchingMethod and
 * kIntents, so what is written and what is recognised as derived stay alike.
 */
#include "rules/colour/colour_matching.h"

#include "devmode_view.h"
#include "options/feature_tests.h"
#include "rules/colour/colour_choice.h"
#include "rules/document_options.h"
#include "rules/excluded.h"
#include "rules/feature_questions.h"
#include "rules/setup/install_time.h"

namespace {
constexpr std::u16string_view kNoSpace = u"NONE", kNoPrinter = u"EmulatedPrinters_dummy_option";

// Grayscale counts as decided only while it is the present choice and also locked for the printer.
// Without a core there is no printer handle to ask with, and the answer is false.
bool isGrayscaleDecided(const CZVUiContext& sheet) {
    return sheet.core && colourChoice(sheet) == ColourChoice::Grayscale &&
           BIsSettingLocked(sheet.core->hPrinter, u"PrintColorAsGray");
}

void chooseImitatedPrinter(CZVUiContext& sheet) {
    ChangeableItems options = sheet.options();
    const auto none = options.indexOfKeyword(kNoPrinter, Feature::EmulatedPrinters);
    // Without the dummy option there is nothing that could stand for "no printer", so the feature
    // is left alone.
    if (!none) return;
    // The last branch needs some option other than the dummy. The comparison serves as the index:
    // with the dummy at place 0 it is true and selects 1, with the dummy at place 3 it is false
    // and selects 0.
    if (!imitatesPrinter(sheet))
        exclude(sheet, Feature::EmulatedPrinters, *none);
    else if (options.selectedIndex(Feature::EmulatedPrinters) == *none &&
             !allow(sheet, Feature::EmulatedPrinters))
        options.select(Feature::EmulatedPrinters, *none == 0);
}

/// Colours that are matched elsewhere need a known paper.
void prepareInkPrinter(CZVUiContext& sheet) {
    ChangeableItems options = sheet.options();
    const auto space = options.option(Feature::InputColorSpace);
    // Narrower than keepsPictures, which counts ADOBERGB as well: that space resets Imprava below
    // but doesn't touch the media.
    const bool isManaged = space == u"MANAGEDBYAPPLN" || space == u"ICM";
    if (!isManaged)
        allow(sheet, Feature::MediaType);
    else if (options.option(Feature::MediaType) == u"AUTOMATIC")
        exclude(sheet, Feature::MediaType, u"PLAIN");
    if (keepsPictures(sheet)) options.select(Feature::Imprava, 0);
}

// None of the DMICM values is 0, so codeOfOption can be given 0 to mean an option that isn't in
// this table.
constexpr KeywordCode kIntents[] = {{u"PERCEPTUAL", DMICM_CONTRAST},
                                    {u"SATURATION", DMICM_SATURATE},
                                    {u"RELCOLORIMETRIC", DMICM_COLORIMETRIC},
                                    {u"ABSCOLORIMETRIC", DMICM_ABS_COLORIMETRIC}};

DWORD matchingMethod(const CZVUiContext& sheet) {
    const auto space = sheet.options().option(Feature::InputColorSpace);
    const int pdl = pdlOf(sheet);
    // The two kinds of printer are judged by different spaces. SRGB gives DMICMMETHOD_SYSTEM on a
    // Plotvane printer with PCL3 but DMICMMETHOD_NONE elsewhere, and ICM does just the opposite.
    const bool matchesItself = BIsPlotvanePrinter(sheet) && (pdl == kPlotterLanguage || pdl == kPcl3);
    const bool bySystem = matchesItself ? space == u"HUELOOM" || space == u"ADOBERGB" || space == u"SRGB" ||
                                              space == u"PRINTEREMULATION"
                                        : space == u"ICM";
    return bySystem ? DMICMMETHOD_SYSTEM : DMICMMETHOD_NONE;
}

bool hasChanged(const CZVUiContext& sheet, Feature feature) {
    // A feature without an item counts as unchanged, so nothing is stored on its account.
    const OPTITEM* const item = sheet.options().find(feature);
    return item && hasChanged(sheet, *item);
}

/// The core's own item would overwrite the field. Its options are in the order of the values, from 1.
void store(CZVUiContext& sheet, BYTE item, DWORD field, DWORD DEVMODEW::*place, DWORD value) {
    // Values start at 1 and places at 0: DMICMMETHOD_SYSTEM is 2 and selects place 1. This comes
    // before the check below, so the item is set even where the DEVMODE lacks the field.
    sheet.options().selectById(item, static_cast<LONG>(value) - 1);
    if (!sheet.publicPart || !hasField(sheet.publicPart, place)) return;
    sheet.publicPart->*place = value;
    // A DEVMODE member counts only when its bit in dmFields is set, so value and bit are written
    // together.
    sheet.publicPart->dmFields |= field;
}
}  // namespace

void followColourSpace(CZVUiContext& sheet) {
    // A colour choice that the new space still allows is kept. Only an impossible one is replaced.
    if (!canChooseColour(sheet, colourChoice(sheet)))
        chooseColour(sheet, isGrayscaleDecided(sheet) ? ColourChoice::Grayscale : ColourChoice::Colour);
    if (!canAdjustColours(sheet)) clearColourAdjustments(sheet);
    chooseImitatedPrinter(sheet);
    if (pdlOf(sheet) == kPcl3) prepareInkPrinter(sheet);
}

bool keepsPictures(const CZVUiContext& sheet) {
    const auto space = sheet.options().option(Feature::InputColorSpace);
    return space == u"MANAGEDBYAPPLN" || space == u"ICM" || space == u"ADOBERGB";
}

bool imitatesPrinter(const CZVUiContext& sheet) {
    return sheet.options().option(Feature::InputColorSpace) == u"PRINTEREMULATION";
}

// --- wide printers

bool isMatchedByProgram(const CZVUiContext& sheet) {
    return BIsPlotvanePrinter(sheet) &&
           sheet.options().option(Feature::ColorMgmtOptions) == u"ApplicationManagedColors";
}

void followColourManager(CZVUiContext& sheet) {
    ChangeableItems options = sheet.options();
    // NONE belongs to matching by the program. Once the program no longer does it, NONE gives way
    // to the first space, while any other space stays as it was chosen.
    if (isMatchedByProgram(sheet))
        options.select(Feature::InputColorSpace, kNoSpace);
    else if (options.option(Feature::InputColorSpace) == kNoSpace)
        options.select(Feature::InputColorSpace, 0);
    // Runs last, because it reads the space that may just have been replaced.
    followColourSpace(sheet);
}

void useInstalledProfiles(CZVUiContext& sheet) {
    for (const Feature profile : {Feature::CMYK, Feature::RGB, Feature::Intent}) {
        const std::u16string usual = VGetInstallTimeOption(sheet, profile);
        // A profile without an install-time option keeps its present selection.
        if (!usual.empty()) sheet.options().select(profile, usual);
    }
}

bool canKeepBlackPoint(const CZVUiContext& sheet) {
    return sheet.workingSettings.inputProfiles &&
           sheet.options().option(Feature::Intent) == u"RELCOLORIMETRIC";
}

void followIntent(CZVUiContext& sheet) {
    if (canKeepBlackPoint(sheet))
        allow(sheet, Feature::BlackPoint);
    else
        exclude(sheet, Feature::BlackPoint, 0);
    // Read back from the item after allow or exclude had their effect, so the setting follows the
    // item. Only place 1 counts as on.
    sheet.workingSettings.blackPoint = sheet.options().selectedIndex(Feature::BlackPoint) == 1;
}

// --- when the sheet is applied

void storeColourMatching(CZVUiContext& sheet) {
    if (hasChanged(sheet, Feature::InputColorSpace))
        store(sheet, DMPUB_ICMMETHOD, DM_ICMMETHOD, &DEVMODEW::dmICMMethod, matchingMethod(sheet));
    const int intent = codeOfOption(sheet.options(), Feature::Intent, kIntents, 0);
    // An intent of 0 has no DMICM value, so the DEVMODE keeps what it had.
    if (intent && hasChanged(sheet, Feature::Intent))
        store(sheet, DMPUB_ICMINTENT, DM_ICMINTENT, &DEVMODEW::dmICMIntent, static_cast<DWORD>(intent));
}

bool followsColourMatching(const CZVUiContext& sheet, std::u16string_view feature) {
    const OptionItems options = sheet.options();
    const auto has = [&](BYTE id, DWORD value) {
        const OPTITEM* const item = options.findById(id);
        // The item must carry the asked keyword and also stand on the derived value, by the same
        // shift of one as in store: for DMICMMETHOD_SYSTEM, which is 2, Sel has to be 1.
        return item && keywordOf(*item) == feature && item->Sel == static_cast<LONG>(value) - 1;
    };
    const int intent = codeOfOption(options, Feature::Intent, kIntents, 0);
    return (options.find(Feature::InputColorSpace) && has(DMPUB_ICMMETHOD, matchingMethod(sheet))) ||
           (intent && has(DMPUB_ICMINTENT, static_cast<DWORD>(intent)));
}
