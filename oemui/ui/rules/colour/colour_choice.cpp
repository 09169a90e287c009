/*
 * Keeps the choice of colour, grayscale or sepia in step between the working settings and the
 * driver's items. readColourChoice takes it from the items, chooseColour changes both, and
 * showColourChoice writes it back to the items of colour. The settings are the reference in
 * between: colourChoice and the test for adjustments read them and not the items. What conflicts
 * with a new choice, such as a colour space, adjustments or a quality, is reset along the way.
 */
#include "rules/colour/colour_choice.h"

#include <algorithm>

#include "options/feature_tests.h"
#include "rules/colour/colour_matching.h"
#include "rules/description/feature_xml.h"
#include "rules/excluded.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/paper_rules.h"

namespace {
constexpr std::u16string_view kBlackOnly = u"BlackOnly", kPhotoCopy = u"PhotoCopy",
                              kHighQuality = u"HighQuality";

int usualMode(const CZVUiContext& sheet) {
    // Option 0 is "off", so 1 is the first real way of printing when the keyword is missing.
    return sheet.options().indexOfKeyword(kHighQuality, Feature::PrintInGrayScale).value_or(1);
}

/// The quality gives way when it doesn't go with the colours any more.
void settleQuality(CZVUiContext& sheet) {
    const OPTITEM* const quality = sheet.options().find(Feature::PrintQualityGroup);
    if (!isInConflict(quality)) return;
    // The first option without a conflict is taken. If all are marked, the quality stays as it is.
    for (int i = 0; i < optionCount(*quality); ++i)
        if (!isMarked(optionAt(*quality, i))) {
            sheet.options().select(Feature::PrintQualityGroup, i);
            return runNodeMacros(sheet, Feature::PrintQualityGroup);
        }
}
}  // namespace

// --- colour, grayscale, sepia

ColourChoice colourChoice(const CZVUiContext& sheet) {
    return sheet.workingSettings.grayscale ? ColourChoice::Grayscale
           : sheet.workingSettings.sepia   ? ColourChoice::Sepia
                                           : ColourChoice::Colour;
}

void readColourChoice(CZVUiContext& sheet) {
    const OptionItems options = sheet.options();
    const OPTITEM* const colour = options.findById(DMPUB_COLOR);
    if (!colour) return;
    const auto isChosen = [&](Feature feature) { return options.selectedIndex(feature).value_or(0) > 0; };
    // Gray wins when both are chosen: with the colour item at 0 and sepia on, the result is
    // grayscale. Without a colour item the settings aren't touched.
    const bool gray = colour->Sel == 0 || isChosen(Feature::PrintInGrayScale);
    sheet.workingSettings.grayscale = gray;
    sheet.workingSettings.sepia = !gray && isChosen(Feature::PrintInSepia);
}

bool canChooseColour(const CZVUiContext& sheet, ColourChoice choice) {
    const auto space = sheet.options().option(Feature::InputColorSpace);
    // A printer without this item has no restriction. The two spaces below rule out both other
    // choices, and "ADOBERGB" rules out sepia alone.
    if (!space || choice == ColourChoice::Colour) return true;
    return space != u"MANAGEDBYAPPLN" && space != u"ICM" &&
           !(choice == ColourChoice::Sepia && space == u"ADOBERGB");
}

void chooseColour(CZVUiContext& sheet, ColourChoice choice) {
    ChangeableItems options = sheet.options();
    const bool gray = choice == ColourChoice::Grayscale, sepia = choice == ColourChoice::Sepia;
    for (const Feature shades : {Feature::PrintInGrayScale, Feature::PrintInSepia})
        forgetExcluded(sheet, shades);
    if (choice != ColourChoice::Colour) forgetExcluded(sheet, Feature::InputColorSpace);
    // The colour space gives way to the choice, not the other way round.
    if (!canChooseColour(sheet, choice)) {
        options.select(Feature::InputColorSpace, 0);
        followColourSpace(sheet);
    }
    // A way of printing already in use is kept: option 2 stays 2, while "off" becomes the usual
    // one. A printer without the item gets 0.
    const int mode = gray ? grayscaleMode(sheet).value_or(0) : 0;
    sheet.workingSettings.grayscale = gray;
    sheet.workingSettings.sepia = sepia;
    // What is left first, so that the driver never sees both.
    if (!sepia) options.select(Feature::PrintInSepia, 0);
    options.select(Feature::PrintInGrayScale, mode);
    if (gray && options.select(Feature::Pantone, 0)) sheet.workingSettings.pantone = 0;
    if (sepia) options.select(Feature::PrintInSepia, 1);
    showColourChoice(sheet);
    // This reads the choice from the settings, so it has to follow their change above.
    if (!canAdjustColours(sheet)) clearColourAdjustments(sheet);
    // It comes last because the conflicts of the quality depend on all the selections before it.
    settleQuality(sheet);
}

void showColourChoice(CZVUiContext& sheet) {
    // Sepia counts as colour here. Grayscale gives 0, 0, 1 and "Gray"; the third item is the
    // reverse of the others.
    const int colour = sheet.workingSettings.grayscale ? 0 : 1;
    sheet.options().selectById(DMPUB_COLOR, colour);
    sheet.options().select(Feature::ColorMode, colour);
    sheet.options().select(Feature::ColorasGray, 1 - colour);
    sheet.options().select(Feature::ColorOptions, colour ? u"Color" : u"Gray");
}

// --- ways of printing in grayscale

std::optional<int> grayscaleMode(const CZVUiContext& sheet) {
    const auto chosen = sheet.options().selectedIndex(Feature::PrintInGrayScale);
    // An absent item isn't equal to 0, so it comes back empty and gets no usual mode.
    return chosen == 0 ? std::optional(usualMode(sheet)) : chosen;
}

bool isGrayscaleModePossible(const CZVUiContext& sheet, std::u16string_view mode) {
    if (mode != kBlackOnly && mode != kPhotoCopy) return true;
    const OptionItems options = sheet.options();
    const PrivateDevmode& settings = sheet.workingSettings;
    // Printers with the simplified interface let black ink dry before they turn the sheet.
    const bool waits = exists(options, Feature::SimplifiedUI) &&
                       (!settings.manualTwoSided || exists(options, Feature::DuplexForBPD));
    // Both sides are possible only if the ink has time to dry. When the user turns the sheets by
    // hand, the simplified interface isn't enough and DuplexForBPD is needed too.
    if (hasBothSides(settings) && !waits) return false;
    if (isOn(options, Feature::BorderLessPhoto) || BIsBorderlessPaperSelected(sheet)) return false;
    const OPTITEM* const modes = options.find(Feature::PrintInGrayScale);
    const auto place = options.indexOfKeyword(mode, Feature::PrintInGrayScale);
    if (modes && place && isMarked(optionAt(*modes, *place))) return false;
    const auto medium = options.option(Feature::MediaType);
    // The paper matters to kBlackOnly alone, and only where BlackOnlyWithPlain is on. An unknown
    // paper type passes.
    return mode == kPhotoCopy || !isOn(options, Feature::BlackOnlyWithPlain) || !medium || medium == u"PLAIN";
}

void VReplaceBlackOnlyGrayscale(CZVUiContext& sheet) {
    const auto mode = sheet.options().option(Feature::PrintInGrayScale);
    if (mode && !isGrayscaleModePossible(sheet, *mode))
        sheet.options().select(Feature::PrintInGrayScale, kHighQuality);
}

// --- adjustments

bool canAdjustColours(const CZVUiContext& sheet) {
    return colourChoice(sheet) == ColourChoice::Colour && !keepsPictures(sheet);
}

void clearColourAdjustments(CZVUiContext& sheet) {
    std::ranges::fill(sheet.workingSettings.colourAdjustments, 0);
    // The driver has its own copies of the ink amounts, which would otherwise keep the old values.
    storeInkAmounts(sheet);
}

void storeInkAmounts(CZVUiContext& sheet) {
    constexpr Feature kInks[] = {Feature::CyanBrightness, Feature::MagentaBrightness,
                                 Feature::YellowBrightness, Feature::BlackBrightness};
    // Places 3 to 6 hold the amounts in the order of kInks, so the two orders must change
    // together. An amount of -5 selects the option "-5".
    const std::int32_t* amount = &sheet.workingSettings.colourAdjustments[3];
    for (const Feature ink : kInks) sheet.options().select(ink, formatText(u"%d", {*amount++}));
}

// --- the driver's items

void BRefreshConstrainedColorItems(CZVUiContext& sheet) {
    const OPTITEM* const space = sheet.options().find(Feature::InputColorSpace);
    OPTITEM* const medium = sheet.options().find(Feature::MediaType);
    OPTITEM* const quality = sheet.options().find(Feature::PrintQuality);
    if (!medium || !quality || !isInConflict(space)) return;
    for (OPTITEM* const item : {medium, quality}) {
        if (!isInConflict(item)) continue;
        sheet.options().apply(*item, {.set = 0});
        // At most one item is handled in a call, and the paper type comes before the quality.
        return;
    }
}

void VSetBppForPrintQualityGroup(CZVUiContext& sheet) {
    if (!exists(sheet.options(), Feature::SetBPPForSelectedPQGroup)) return;
    const auto group = sheet.options().option(Feature::PrintQualityGroup);
    if (!group) return;
    // The colour depth follows the quality group here, so the item is hidden once it is set.
    // Groups other than the first print in "Mono".
    sheet.options().select(Feature::ColorMode, equalNoCase(*group, u"PQGroup_1") ? u"24bpp" : u"Mono");
    sheet.options().hide(Feature::ColorMode);
}
