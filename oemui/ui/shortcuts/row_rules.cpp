/*
 * Tells how each row of a type of document maps onto the driver, and how a choice in it is read
 * and made. Descriptions name options by words, while rows work with numbers, so most rows with
 * numbers of their own bring one function from word to number and one back, besides reading and
 * choosing. The functions are plugged into one constant table, and all those of a row must agree
 * on what its numbers mean. A lookup first brings the row's name to the name used in the table,
 * then takes the matching rule or a general one for everything else. The functions keep no state:
 * what they read and change lies in the sheet.
 */
#include "shortcuts/row_rules.h"

#include <algorithm>

#include "cells.h"
#include "options/feature_tests.h"
#include "rules/colour/colour_choice.h"
#include "rules/colour/colour_matching.h"
#include "rules/feature_questions.h"
#include "rules/finishing/finishing.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/orientation.h"
#include "rules/layout/pages_per_sheet.h"
#include "rules/layout/resizing.h"
#include "rules/layout/two_sided.h"
#include "rules/layout/two_sided_choice.h"
#include "rules/paper/borderless.h"
#include "rules/paper/paper_choice.h"
#include "rules/paper/paper_rules.h"
#include "rules/quality/photo_settings.h"
#include "rules/setup/install_time.h"

namespace {
using Sheet = const CZVUiContext&;

// A place outside the list, negative ones included, gives an empty word, so callers needn't check
// it. With three keywords, 0 to 2 give a word, while -1 and 3 give none.
std::u16string wordAt(Sheet sheet, Feature feature, int place) {
    const auto keywords = sheet.options().keywords(feature);
    return place >= 0 && place < std::ssize(keywords) ? keywords[static_cast<std::size_t>(place)]
                                                      : std::u16string();
}

// The number is ignored: the word is that of the paper selected on the sheet at this moment. Sizes
// that people made have no keyword of the driver's and get their word from wordOfOwnSize.
std::u16string wordOfPaper(Sheet sheet, int) {
    return isOwnSizeSelected(sheet)
               ? wordOfOwnSize(sheet, sheet.options().selectedName(DMPUB_FORMNAME).value_or(u""))
               : sheet.options().option(Feature::PaperSize).value_or(u"");
}

/// Groups of qualities are called like the best of each; those without a namesake go by their own keyword.
std::optional<int> qualityNamed(Sheet sheet, std::u16string_view option) {
    // A group's own keyword wins. Otherwise the option is taken for a single quality: its keyword
    // is turned into the name that people read, and the group of that name is looked up. An option
    // that is no quality's keyword is itself tried as such a name.
    if (const auto group = sheet.options().indexOfKeyword(option, Feature::PrintQualityGroup)) return group;
    const OPTITEM* const groups = sheet.options().find(Feature::PrintQualityGroup);
    const auto name = sheet.options().nameOfKeyword(Feature::PrintQuality, option);
    return groups ? optionNamed(*groups, name ? *name : option) : std::nullopt;
}
// Goes the way of qualityNamed backwards: from the group to its name, from there to the quality of
// the same name and its keyword. The group's own keyword serves only when no quality has that
// name.
std::u16string wordOfQuality(Sheet sheet, int group) {
    const OPTITEM* const groups = sheet.options().find(Feature::PrintQualityGroup);
    const OPTPARAM* const option = groups ? optionAt(*groups, group) : nullptr;
    const std::u16string name(option ? textAt(nameOf(*option)) : std::u16string_view());
    return sheet.options()
        .keywordOfName(Feature::PrintQuality, name)
        .value_or(wordAt(sheet, Feature::PrintQualityGroup, group));
}

// There is no "unknown" here: any word but these two, even an empty one, counts as landscape.
std::optional<int> orientationNamed(Sheet, std::u16string_view option) {
    const bool stands = equalNoCase(option, u"PORTRAIT") || equalNoCase(option, u"ZVOrientationPortrait");
    return stands ? DMORIENT_PORTRAIT : DMORIENT_LANDSCAPE;
}
std::optional<int> currentOrientation(Sheet sheet) {
    return sheet.workingSettings.orientation;
}
// switchOrientation isn't told which way to turn, so it may only be called when the sheet lies
// differently. Calling it for the orientation at hand would turn the sheet away from what was
// asked.
void chooseOrientation(CZVUiContext& sheet, int orientation) {
    if (orientation != sheet.workingSettings.orientation) switchOrientation(sheet);
}

// --- both sides

enum Sides : int { kOneSide, kByUnit, kByHand, kLeftBooklet, kRightBooklet, kLikeNotepad };

// The order within one value matters: sidesNamed accepts each word, but wordOfSides gives back the
// first one. So kByUnit is written "Automatically" though "Vertical" and "DuplexNoTumble" are
// understood as well, and kLikeNotepad is written "Horizontal". A new value of Sides needs a row
// here.
constexpr struct {
    std::u16string_view option;
    Sides sides;
} kSides[] = {{u"None", kOneSide},
              {u"Automatically", kByUnit},
              {u"Vertical", kByUnit},
              {u"DuplexNoTumble", kByUnit},
              {u"Manually", kByHand},
              {u"LeftEdgeBinding", kLeftBooklet},
              {u"RightEdgeBinding", kRightBooklet},
              {u"Horizontal", kLikeNotepad},
              {u"DuplexTumble", kLikeNotepad}};

std::optional<int> sidesNamed(Sheet, std::u16string_view option) {
    for (const auto& row : kSides)
        if (equalNoCase(row.option, option)) return row.sides;
    return {};
}
// Takes values of Sides only. The result of the search is used unchecked, which works because each
// of them has a row in kSides.
std::u16string wordOfSides(Sheet, int sides) {
    return std::u16string(
        std::ranges::find(kSides, sides, [](const auto& row) { return int{row.sides}; })->option);
}
// The order of the tests decides when several settings are on. A booklet comes first, however its
// second sides are printed; printing by hand hides flipPagesUp. With booklet 2 and manualTwoSided
// set, the answer is kRightBooklet.
std::optional<int> currentSides(Sheet sheet) {
    const PrivateDevmode& settings = sheet.workingSettings;
    return !hasBothSides(settings)   ? kOneSide
           : settings.booklet == 1   ? kLeftBooklet
           : settings.booklet        ? kRightBooklet
           : settings.manualTwoSided ? kByHand
           : settings.flipPagesUp    ? kLikeNotepad
                                     : kByUnit;
}
bool canPrintSides(Sheet sheet, int sides) {
    const bool unit = BIsDuplexUnitInstalled(sheet);
    // Some printers leave no choice between the two.
    const bool byHand =
        BIsManualDuplexAvailable(sheet) && (!unit || exists(sheet.options(), Feature::UseAutoDuplexUnit));
    // Booklets and the notepad layout need only one of the two ways, whichever it is. On a printer
    // without a unit where turning by hand is possible, kByUnit is refused, while kByHand, both
    // booklets and kLikeNotepad are allowed.
    return sides == kOneSide || (sides == kByUnit ? unit : sides == kByHand ? byHand : unit || byHand);
}
/// Whoever has to print on both sides may bind them or turn them by hand.
bool areSidesWithinLock(Sheet sheet, int sides) {
    // While the lock holds, a sheet with both sides can move between all values but kOneSide, and
    // a sheet with one side can't leave it.
    return hasBothSides(sheet) && sides != kOneSide;
}
/// A printer without a unit leaves the paper to a person, where that is possible.
void chooseSides(CZVUiContext& sheet, int sides) {
    // What was asked for and what the printer can do are kept apart: kByUnit on a printer that
    // only prints by hand still makes `both` true and so gives two sides, by hand. If neither way
    // exists, each request ends as one side.
    const bool unit = canPrintSides(sheet, kByUnit), hand = canPrintSides(sheet, kByHand);
    const bool both = sides != kOneSide && (unit || hand);
    if (both && (sides == kLeftBooklet || sides == kRightBooklet)) {
        // The booklet's code comes from the order of Sides: kByHand is 2, so kLeftBooklet, 3,
        // gives 1 and kRightBooklet, 4, gives 2. currentSides tells left from right by that 1, so
        // reordering the enumeration would break both.
        chooseBooklet(sheet, sides - kByHand);
        if (unit && hand) chooseUnit(sheet, true);  // "Manually" may have been passed
        return;
    }
    // A booklet left on would hide the new choice, since currentSides asks for it before it looks
    // at the unit, the hand or the flipping.
    dropBooklet(sheet);
    chooseBothSides(sheet, both);
    if (!both) {
        // With one side the scaling for both sides goes back to what it was at installation.
        // Callers also get here when they asked for two sides that the printer can't print.
        sheet.options().select(Feature::AutoDuplexScaling,
                               VGetInstallTimeOption(sheet, Feature::AutoDuplexScaling));
        return;
    }
    chooseToKeepLayout(sheet, true);
    // Only where both ways exist is there a unit to choose or refuse. The notepad layout takes the
    // unit, as everything but kByHand does.
    if (unit && hand) chooseUnit(sheet, sides != kByHand);
    // Set for each two-sided choice that isn't a booklet, so that leaving the notepad layout also
    // clears the flipping. Under the lock on Duplex the flipping stays as it is, although
    // areSidesWithinLock still lets other values through.
    if (!BIsSettingLocked(sheet.core->hPrinter, u"Duplex")) chooseFlipPagesUp(sheet, sides == kLikeNotepad);
}
int textOfSides(int sides) {
    // One text for each value, in the order of Sides. kByUnit, 1, and kLikeNotepad, 5, share 4266.
    // The index isn't checked, so only values of Sides may come in.
    constexpr int kTexts[] = {1117, 4266, 4267, 4268, 4269, 4266};
    return kTexts[sides];
}

// --- pages on sheets

std::optional<int> currentPages(Sheet sheet) {
    return pagesOfCode(sheet.workingSettings.pagesPerSheetCode);
}
// The texts follow the order of the codes, not the numbers of pages: code 1 has text 3300, code 3
// has 3302.
int textOfPages(int pages) {
    constexpr int kFirstText = 3300;
    return kFirstText + codeOfPages(pages) - 1;
}

/// The place among the driver's sizes, from 1; 0 for none.
std::optional<int> posterNamed(Sheet sheet, std::u16string_view option) {
    // Any word that isn't one of the driver's sizes means no poster, not an unknown option. The
    // first size gives 1, as 0 is taken.
    const auto place = sheet.options().indexOfKeyword(option, Feature::PosterPrintingOption);
    return place ? *place + 1 : 0;
}
std::u16string wordOfPoster(Sheet sheet, int poster) {
    // The reverse of posterNamed: 1 stands for the driver's place 0.
    return poster ? wordAt(sheet, Feature::PosterPrintingOption, poster - 1) : u"Off";
}
std::optional<int> currentPoster(Sheet sheet) {
    if (!isOn(sheet.options(), Feature::PosterPrinting)) return 0;
    // A poster that is on without a selected size counts as the first size, 1, so that it isn't
    // mistaken for 0, no poster.
    return sheet.options().selectedIndex(Feature::PosterPrintingOption).value_or(0) + 1;
}

// --- colour

constexpr int kSepia = 100;  // behind the places of all grayscales

std::optional<int> shadesNamed(Sheet sheet, std::u16string_view option) {
    // Sepia is a feature of its own and no option of the grayscale item, so the feature's keyword
    // serves as the option's word and kSepia as its number.
    if (equalNoCase(option, keywordOf(Feature::PrintInSepia))) return kSepia;
    return sheet.options().indexOfKeyword(option, Feature::PrintInGrayScale);
}
std::u16string wordOfShades(Sheet sheet, int shades) {
    return shades == kSepia ? std::u16string(keywordOf(Feature::PrintInSepia))
                            : wordAt(sheet, Feature::PrintInGrayScale, shades);
}
// Only sepia needs a name from here, taken from its own item. For other values, or when the driver
// has no such item, the text is empty.
std::u16string nameOfShades(Sheet sheet, int shades) {
    const OPTITEM* const sepia = shades == kSepia ? sheet.options().find(Feature::PrintInSepia) : nullptr;
    return std::u16string(sepia ? textAt(sepia->pName) : std::u16string_view());
}
std::optional<int> currentShades(Sheet sheet) {
    const ColourChoice colour = colourChoice(sheet);
    // Colour is 0 and sepia kSepia, whatever the grayscale item says; its mode counts only for a
    // sheet in grayscale.
    return colour == ColourChoice::Colour ? 0 : colour == ColourChoice::Sepia ? kSepia : grayscaleMode(sheet);
}
void chooseShades(CZVUiContext& sheet, int shades) {
    chooseColour(sheet, shades == 0        ? ColourChoice::Colour
                        : shades == kSepia ? ColourChoice::Sepia
                                           : ColourChoice::Grayscale);
    if (shades > 0) sheet.options().select(Feature::PrintInGrayScale, shades);
    VReplaceBlackOnlyGrayscale(sheet);
}

void chooseColourOption(CZVUiContext& sheet, int option) {
    sheet.options().select(Feature::ColorOptions, option);
    // The keyword is read back after selecting, because the place alone doesn't tell what the
    // option means. Everything but "Gray" counts as colour, also when no option can be read.
    const auto chosen = sheet.options().option(Feature::ColorOptions);
    chooseColour(sheet,
                 chosen && equalNoCase(*chosen, u"Gray") ? ColourChoice::Grayscale : ColourChoice::Colour);
}

// --- other sizes

constexpr int kAsItIs = 0, kOff = 1117;

std::optional<int> outputPaperNamed(Sheet sheet, std::u16string_view option) {
    // The papers are listed by name, so the word is first brought to a name: as a size that people
    // made, else as the driver's keyword. If that gives no name, or the name isn't listed, only
    // "False" and "Off" are still understood, as no other paper.
    const auto own = ownSizeOfWord(sheet, option);
    const auto name = own ? own : sheet.options().nameOfKeyword(Feature::PaperSize, option);
    for (const OutputPaper& paper : name ? outputPapers(sheet) : std::vector<OutputPaper>())
        if (equalNoCase(paper.name, *name)) return paper.number;
    return equalNoCase(option, u"False") || equalNoCase(option, u"Off") ? std::optional(kAsItIs)
                                                                        : std::nullopt;
}
std::u16string wordOfOutputPaper(Sheet sheet, int number) {
    // Leaves the list of papers alone when there is nothing to look up. A paper without a keyword
    // goes by its name, and a number that is no longer listed ends as "False", like kAsItIs.
    for (const OutputPaper& paper : number == kAsItIs ? std::vector<OutputPaper>() : outputPapers(sheet))
        if (paper.number == number)
            return isUsersForm(sheet, paper.name)
                       ? wordOfOwnSize(sheet, paper.name)
                       : sheet.options().keywordOfName(Feature::PaperSize, paper.name).value_or(paper.name);
    return u"False";
}
std::u16string nameOfOutputPaper(Sheet sheet, int number) {
    for (const OutputPaper& paper : number == kAsItIs ? std::vector<OutputPaper>() : outputPapers(sheet))
        if (paper.number == number) return paper.name;
    return sheet.text(kOff);
}
std::optional<int> currentOutputPaper(Sheet sheet) {
    // A paper noted in the settings counts only while pages are brought to another paper. With a
    // percentage or no resizing the row shows kAsItIs.
    return resizingOf(sheet.workingSettings) == Resizing::OtherPaper ? outputPaper(sheet) : kAsItIs;
}
void chooseOtherPaper(CZVUiContext& sheet, int paper) {
    if (paper == kAsItIs) return chooseResizing(sheet, Resizing::None);
    // Both steps are needed: without the kind of resizing, currentOutputPaper would go on
    // answering kAsItIs whatever paper is chosen.
    chooseResizing(sheet, Resizing::OtherPaper);
    chooseOutputPaper(sheet, paper);
}
void chooseScaling(CZVUiContext& sheet, int percent) {
    constexpr int kUsual = 100;
    // The usual 100 percent doesn't make this a resizing by percentage; only the number is passed
    // on. At 70, the kind is set first and then the number.
    if (percent != kUsual) chooseResizing(sheet, Resizing::Percentage);
    chooseScale(sheet, percent);
}

std::optional<int> number(Sheet, std::u16string_view option) {
    return leadingNumber(option);
}
std::u16string wordOfNumber(Sheet, int number) {
    return formatText(u"%d", {number});
}

// Gives 1 for "Enabled" and 0 for any other word, so an unknown word switches off instead of being
// refused.
std::optional<int> switchNamed(Sheet, std::u16string_view option) {
    return equalNoCase(option, u"Enabled");
}
// The table holds plain function pointers, which can't carry a feature along. As a template
// argument it gives each finishing row a function of its own.
template <Feature feature>
void finish(CZVUiContext& sheet, std::u16string_view) {
    applyFinishingChoice(sheet, feature);
}

// Designated initializers must keep the order of RowRule's fields. Fields left out keep their
// defaults, so a null function means that the row needs nothing special there. Names must be those
// that commonName gives, or the rule isn't found. The two poster rows count differently: in
// PosterPrinting 1 is the driver's place 0, while ZVPosterPrintingOptionSUI passes its number on
// unchanged; 0 drops the poster in both.
constexpr RowRule kRules[] = {
    {.name = u"PaperSize",
     .item = DMPUB_FORMNAME,
     .lock = u"PaperSize",
     .hasMacros = true,
     .valueOf = paperOfWord,
     .wordOf = wordOfPaper,
     .follow = applyPaperChoice},
    {.name = u"MediaType",
     .item = DMPUB_MEDIATYPE,
     .lock = u"MediaType",
     .hasMacros = true,
     .follow = applyMediaChoice},
    {.name = u"InputBin",
     .item = DMPUB_DEFSOURCE,
     .lock = u"InputBin",
     .onlyFitting = true,
     .follow = [](CZVUiContext& sheet, std::u16string_view) { applySourceChoice(sheet); }},
    {.name = u"PrintQuality",
     .feature = Feature::PrintQualityGroup,
     .lock = u"Resolution",
     .hasMacros = true,
     .onlyFitting = true,
     .valueOf = qualityNamed,
     .wordOf = wordOfQuality,
     .follow =
         [](CZVUiContext& sheet, std::u16string_view) {
             applyQualityChoice(sheet);
             correctByQuality(sheet);
         }},
    {.name = u"StandardPrintQuality",
     .feature = Feature::StandardPrintQuality,
     .lock = u"Resolution",
     .follow = [](CZVUiContext& sheet, std::u16string_view) { applyStandardQuality(sheet); }},
    {.name = u"Orientation",
     .item = DMPUB_ORIENTATION,
     .read = currentOrientation,
     .choose = chooseOrientation,
     .valueOf = orientationNamed},
    {.name = u"Duplex",
     .item = DMPUB_DUPLEX,
     .lock = u"Duplex",
     .read = currentSides,
     .choose = chooseSides,
     .valueOf = sidesNamed,
     .wordOf = wordOfSides,
     .isPossible = canPrintSides,
     .isWithinLock = areSidesWithinLock,
     .textOf = textOfSides},
    {.name = u"PagesPerSheet",
     .item = DMPUB_NUP,
     .lock = u"NUpChoice",
     .read = currentPages,
     .choose = [](CZVUiContext& sheet, int pages) { choosePagesPerSheet(sheet, codeOfPages(pages)); },
     .valueOf = number,
     .wordOf = wordOfNumber,
     .textOf = textOfPages},
    {.name = u"PosterPrinting",
     .feature = Feature::PosterPrintingOption,
     .read = currentPoster,
     .choose = [](CZVUiContext& sheet,
                  int poster) { poster ? choosePoster(sheet, poster - 1) : dropPoster(sheet); },
     .valueOf = posterNamed,
     .wordOf = wordOfPoster},
    {.name = u"ZVPosterPrintingOptionSUI",
     .feature = Feature::PosterPrintingOptionSUI,
     .choose = [](CZVUiContext& sheet,
                  int poster) { poster ? choosePoster(sheet, poster) : dropPoster(sheet); }},
    {.name = u"ZVPrintInGrayScale",
     .feature = Feature::PrintInGrayScale,
     .lock = u"PrintColorAsGray",
     .read = currentShades,
     .choose = chooseShades,
     .valueOf = shadesNamed,
     .wordOf = wordOfShades,
     .nameOf = nameOfShades},
    {.name = u"Scaling",
     .lock = u"FitToOtherSizeChoice",
     .read = [](Sheet sheet) { return std::optional<int>(sheet.workingSettings.scalePercent); },
     .choose = chooseScaling,
     .valueOf = number,
     .wordOf = wordOfNumber},
    {.name = u"ZVScaleToPaper",
     .lock = u"FitToOtherSizeChoice",
     .read = currentOutputPaper,
     .choose = chooseOtherPaper,
     .valueOf = outputPaperNamed,
     .wordOf = wordOfOutputPaper,
     .nameOf = nameOfOutputPaper},
    {.name = u"ZVColorMgmt",
     .feature = Feature::ColorMgmt,
     .follow = [](CZVUiContext& sheet, std::u16string_view) { followColourManager(sheet); }},
    {.name = u"ZVInputColorSpace",
     .feature = Feature::InputColorSpace,
     .follow = [](CZVUiContext& sheet, std::u16string_view) { followColourSpace(sheet); }},
    {.name = u"OutputBin",
     .feature = Feature::OutputBin,
     .lock = u"OutputBin",
     .onlyFitting = true,
     .follow = finish<Feature::OutputBin>},
    {.name = u"Stapling",
     .feature = Feature::Stapling,
     .onlyFitting = true,
     .follow = finish<Feature::Stapling>},
    {.name = u"Punching",
     .feature = Feature::Punching,
     .onlyFitting = true,
     .follow = finish<Feature::Punching>},
    {.name = u"Folding",
     .feature = Feature::Folding,
     .onlyFitting = true,
     .follow = finish<Feature::Folding>},
    {.name = u"FaceControl", .feature = Feature::FaceControl, .follow = finish<Feature::FaceControl>},
    {.name = u"ZVStraightPaperPath",
     .feature = Feature::StraightPaperPath,
     .choose = [](CZVUiContext& sheet, int on) { VSetStraightPaperPath(sheet, on != 0); }},
    {.name = u"ZVColorOptions",
     .feature = Feature::ColorOptions,
     .lock = u"PrintColorAsGray",
     .choose = chooseColourOption},
    {.name = u"Copies", .item = DMPUB_COPIES_COLLATE, .valueOf = number},
    {.name = u"Collate",
     .item = DMPUB_COPIES_COLLATE,
     .lock = u"Collate",
     .read = [](Sheet sheet) { return std::optional<int>(sheet.options().isCollating()); },
     .choose = [](CZVUiContext& sheet, int on) { sheet.options().collate(on != 0); },
     .valueOf = switchNamed},
    {.name = u"BorderlessAutoFit",
     .feature = Feature::BorderLessAutoFit,
     .valueOf = switchNamed,
     .follow = [](CZVUiContext& sheet, std::u16string_view) { syncBorderlessFeatures(sheet); }},
};
// For rows without a rule: they are read and chosen by the driver's item of their own name, and
// nothing but the description's macros follows.
constexpr RowRule kOtherRule{.hasMacros = true};

/// PostScript drivers have words of their own, of which descriptions may use either.
std::u16string_view commonName(std::u16string_view feature) {
    const auto known = featureNamed(feature);
    // Orientation is spelled out so that it meets the name in kRules whatever the driver's keyword
    // for it is. Unknown features pass unchanged; the result is then a view of the argument and
    // lives no longer than its text.
    return known == Feature::Orientation ? u"Orientation" : known ? keywordOf(*known) : feature;
}
}  // namespace

// The reference is to a constant of this program, so callers may keep it. Upper and lower case
// make no difference, and the first rule of a name wins.
const RowRule& ruleOf(const DocFeature& row) {
    const auto* const rule = std::ranges::find_if(
        kRules, [&](const RowRule& each) { return equalNoCase(each.name, commonName(row.name)); });
    return rule == std::end(kRules) ? kOtherRule : *rule;
}
