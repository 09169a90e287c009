/*
 * Fills a settings block with defaults or takes fields over from another block, driven by a table
 * with one row per section. A row couples a function that sets defaults with the byte ranges to
 * copy. copySection chooses between the two by asking isCurrentBlock about the source, and
 * setAllDefaults walks the whole table. copyPrinterFacts and copyPaperNumbers use range lists of
 * their own that cut across the sections. All ranges rest on the order of the fields in
 * PrivateDevmode, so moving a field there changes what is copied.
 */
#include "settings/private_sections.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "devmode_view.h"
#include "english_texts.h"
#include "settings/user_locale.h"
#include "text.h"

namespace {
// Byte offsets into PrivateDevmode, the end not included. An offset that doesn't fit into 16 bits
// fails to compile, since the braces allow no narrowing of a constant.
struct Range {
    std::uint16_t from;
    std::uint16_t to;
};
// Takes in whatever is declared between the two fields, named or not. The last must not lie before
// the first: the length would turn negative and reach memmove as a huge size.
#define FROM_TO(first, last)                                                                           \
    Range {                                                                                            \
        offsetof(PrivateDevmode, first), offsetof(PrivateDevmode, last) + sizeof(PrivateDevmode::last) \
    }

constexpr std::uint32_t kMarker[] = {0x4D5A5651, 0x4B4C4231};
using Public = const DEVMODEW&;

// Leaves printerCode as it stands, although the section's first copied range begins with it: a
// copy brings the code along, a reset doesn't.
void defaultGeneral(PrivateDevmode& block, Public) {
    block.printProcessorKind = 1;
    block.unusedGeneral[0] = block.unusedGeneral[1] = 0;
    block.firstUse = 0;
    for (std::int32_t& size : block.recentPaperSizes) size = -1;
    // Emptying a text means ending it at its first character; the rest of the buffer keeps its old
    // contents.
    block.shortcutName[0] = 0;
    block.trueTypeHandling = 2;
    block.startPage = -1;
    block.callingModule[0] = 0;
    block.applicationFlags = 0;
    block.sentAsBitmap = 0;
    block.applicationPath[0] = 0;
}

void defaultLayout(PrivateDevmode& block, Public devmode) {
    block.orientation = devmode.dmOrientation;
    block.duplex = devmode.dmDuplex;
    block.documentScale = 100;
    block.pageOrder = 0;
    block.paperSize = devmode.dmPaperSize;
    block.paperLength = devmode.dmPaperLength;
    block.paperWidth = devmode.dmPaperWidth;
}

void defaultColour(PrivateDevmode& block, Public devmode) {
    block.automaticColour = 1;
    block.unusedColours[0] = 6;
    // Places 3, 4, 7 and 8 are not set here and keep what the block held.
    for (const int place : {1, 2, 5, 6, 9, 10}) block.unusedColours[place] = 0;
    // Whatever isn't DMCOLOR_COLOR counts as grayscale, a zero in the public part too.
    block.grayscale = devmode.dmColor != DMCOLOR_COLOR;
    block.uncorrectedPhotos = block.sepia = block.blackPoint = 0;
    block.inputProfiles = block.pantone = 1;
    for (std::int32_t& adjustment : block.colourAdjustments) adjustment = 0;
}

void defaultWatermark(PrivateDevmode& block, Public devmode) {
    constexpr std::int32_t kSilver = 0x00C0C0C0;
    copyText(block.watermark.name, kNoWatermark);
    copyText(block.watermark.text, kNoWatermark);
    block.watermark.angle = 52;
    block.watermark.size = 80;
    block.watermark.angleMode = 0;
    block.watermark.shade = 1;
    block.watermark.style = 0;
    block.watermark.reserved = block.watermark.reserved2 = kSilver;
    block.watermark.colour = 0;
    block.watermarkIndex = block.watermarkOn = 0;
    block.fitToPaper = 0;
    // Fitting starts out with the document's own paper as its target, at 100 percent.
    block.fitPaperSize = devmode.dmPaperSize;
    block.scaleToFit = 1;
    block.scalePercent = 100;
    block.customTargetWidth = block.customTargetLength = 0;
    block.firstPageOnly = 0;
    block.scaleFactor = 1.0F;
    block.fitPaperManualTwoSided = 0;
    block.largestWidth = block.largestLength = 0;
}

void defaultResolutionLimit(PrivateDevmode& block, Public) {
    block.resolutionLimit = 0;
    block.rollValue = 0;
    block.askedQuality = 0;
    block.paperSizeCopy = 0;
}

void defaultPagesOnSheet(PrivateDevmode& block, Public) {
    block.pageBorders = block.pageOrderIndex = block.rotate180 = block.rotate90 = block.mirror = 0;
    block.booklet = 0;
    // This is a code that pagesOfCode turns into a number of pages, not the number itself.
    block.pagesPerSheetCode = 1;
    block.straightPaperPath = block.flipPagesUp = block.manualTwoSided = 0;
    block.manualFeedSource = block.tray1Source = 0;
    block.manualFeedFaceUp = 1;
    block.outputFaceUp = block.manualTwoSidedAvailable = 0;
    for (std::int32_t& tile : block.posterTiles) tile = 1;
}

// Doesn't touch jobStorageOn, which is among the kPrinterFacts and so no matter of defaults.
void defaultJobStorage(PrivateDevmode& block, Public) {
    block.unusedStorage = block.pinRequired = block.pin = 0;
    copyText(block.userName, currentUserName().substr(0, 255));
    block.jobName[0] = 0;
    block.retentionMode = 0;
    block.customUserName = block.customJobName = 0;
    block.showJobId = 1;
    block.jobNameOverride = block.jobNameOverrideBySoftware = 0;
    block.jobNameExists = 1;
}

void defaultPaperAndMedia(PrivateDevmode& block, Public devmode) {
    // All eight papers start with the source and type of the public part, so a cover or first page
    // that is switched on later doesn't change the paper by itself.
    const SourceAndMedia chosen{devmode.dmDefaultSource, static_cast<std::int32_t>(devmode.dmMediaType)};
    block.coverBase = block.firstPage = block.backCover = block.otherPages = chosen;
    block.lastPage = block.frontCover = block.frontFeederCover = block.backFeederCover = chosen;
    block.useDifferentPaper = block.backCoverOn = 0;
    block.backFeederCoverOn = block.frontCoverOn = block.frontFeederCoverOn = 0;
    block.printQualityIndex = -1;
    block.qualityDots = 0;
    block.rememberedSource = 0;
    block.customMaxWidth = block.customMaxLength = 0;
    // The minimum starts above the maximum of 0, so no custom size lies between them until real
    // limits arrive, for instance through copyPrinterFacts.
    block.customMinWidth = block.customMinLength = 2100;
    block.autoRotate = block.reportQuality = 0;
    block.qualityText[0] = 0;
    block.preprintedMedia = block.letterheadMedia = block.plainMedia = 0;
    for (auto& name : block.recentMedia) name[0] = 0;
    // The unit follows the user's locale, not the DEVMODE, so the same public part can give
    // different blocks to two users.
    block.metric = isMetricLocale();
    block.customMedium[0] = 0;
}

void defaultTurningSteps(PrivateDevmode& block, Public) {
    std::memset(block.turningSteps, 0, sizeof block.turningSteps);
}

void defaultShortcuts(PrivateDevmode& block, Public) {
    block.hasShortcuts = 0;
    block.shortcutText[0] = 0;
    block.changedFromShortcut = 0;
    for (std::int32_t& row : block.shortcutRows) row = 0;
    block.rowScaling = 100;
    block.rowCopies = 1;
}

void defaultAccounting(PrivateDevmode& block, Public) {
    block.applicationVersion[0] = block.accountId[0] = 0;
    // An empty note is also what noteNamedMedia leaves for a type that isn't in the list.
    std::ranges::fill(block.namedMedia, NamedMedium{});
    block.namedFitPaper = {};
    for (auto& text : block.userGroups) text[0] = 0;
}

void defaultSessionTag(PrivateDevmode& block, Public) {
    block.sessionTag = kFreeSessionTag;
}

void defaultMarker(PrivateDevmode& block, Public) {
    // The length comes from the field, so kMarker must be at least as long as block.marker.
    std::memcpy(block.marker, kMarker, sizeof block.marker);
    block.pageRepeats = block.moreRepeats = 0;
}

void defaultImageShift(PrivateDevmode& block, Public) {
    block.imageShift = {};
}

void defaultPageExceptions(PrivateDevmode& block, Public) {
    block.pageExceptions = {};
}

void defaultFolds(PrivateDevmode& block, Public) {
    block.foldShifts[0] = block.foldShifts[1] = 0;
    block.unused9 = 0;
}

// Ranges that a row doesn't name are zero from start to end, and copyRanges moves no bytes for
// them. A row that needs more than eight doesn't compile until the array grows.
struct Section {
    void (*setDefaults)(PrivateDevmode& block, Public devmode);
    std::array<Range, 8> copied;
};
// SettingsSection is the index into this table, so the rows must stand in the order of the
// enumeration. The assertion below compares only the number of rows and would let two swapped ones
// pass. A field outside a row's ranges keeps the target's value when the section is copied.
constexpr Section kSections[] = {
    {defaultGeneral,
     {FROM_TO(printerCode, firstUse), FROM_TO(recentPaperSizes, recentPaperSizes),
      FROM_TO(shortcutName, shortcutName), FROM_TO(trueTypeHandling, callingModule),
      FROM_TO(applicationFlags, applicationFlags), FROM_TO(sentAsBitmap, applicationPath)}},
    {defaultLayout, {FROM_TO(orientation, paperWidth)}},
    {defaultColour, {FROM_TO(automaticColour, colourAdjustments)}},
    // The size of a custom target belongs to the form chosen anew.
    {defaultWatermark,
     {FROM_TO(watermark, scalePercent), FROM_TO(firstPageOnly, fitPaperManualTwoSided),
      FROM_TO(largestWidth, largestLength)}},
    {defaultResolutionLimit, {FROM_TO(resolutionLimit, resolutionLimit), FROM_TO(rollValue, paperSizeCopy)}},
    {defaultPagesOnSheet, {FROM_TO(pageBorders, manualTwoSidedAvailable), FROM_TO(posterTiles, posterTiles)}},
    {defaultJobStorage, {FROM_TO(jobStorageOn, jobNameExists)}},
    {defaultPaperAndMedia,
     {FROM_TO(coverBase, metric), FROM_TO(lastPage, plainMedia), FROM_TO(customMedium, customMedium)}},
    {defaultTurningSteps, {FROM_TO(turningSteps, turningSteps)}},
    {defaultShortcuts, {FROM_TO(hasShortcuts, rowCopies)}},
    {defaultAccounting, {FROM_TO(applicationVersion, userGroups)}},
    {defaultSessionTag, {FROM_TO(sessionTag, sessionTag)}},
    {defaultMarker, {FROM_TO(marker, moreRepeats)}},
    {defaultImageShift,
     {FROM_TO(imageShift.frontOn, imageShift.mirrorFront),
      FROM_TO(imageShift.frontDown, imageShift.backRight)}},
    {defaultPageExceptions, {FROM_TO(pageExceptions, pageExceptions)}},
    {defaultFolds, {FROM_TO(foldShifts, unused9)}},
};
static_assert(std::size(kSections) == static_cast<std::size_t>(SettingsSection::Count));

// These ranges pick single fields out of many sections, so that settings from another printer can
// be taken whole and what this printer is put back afterwards.
constexpr Range kPrinterFacts[] = {FROM_TO(printerCode, spoolingMode),
                                   FROM_TO(manualFeedSource, tray1Source),
                                   FROM_TO(manualTwoSidedAvailable, manualTwoSidedAvailable),
                                   FROM_TO(jobStorageOn, jobStorageOn),
                                   FROM_TO(offeredModes, outputBinPresent),
                                   FROM_TO(jobNameOverride, jobNameOverrideBySoftware),
                                   FROM_TO(maximumResolution, maximumResolution),
                                   FROM_TO(customMaxWidth, customMinLength),
                                   FROM_TO(reportQuality, reportQuality),
                                   FROM_TO(halveLargePages, letterheadMedia),
                                   FROM_TO(hasShortcuts, hasShortcuts),
                                   FROM_TO(turningSteps, turningSteps),
                                   FROM_TO(plainMedia, plainMedia)};
// namedMedia travels with the papers whose numbers it explains. Without it currentNumber would
// find no mark for them and keep a number that may now belong to another type.
constexpr Range kPaperNumbers[] = {FROM_TO(recentPaperSizes, recentPaperSizes),
                                   FROM_TO(manualFeedFaceUp, outputFaceUp),
                                   FROM_TO(coverBase, printQualityIndex),
                                   FROM_TO(backCover, otherPages),
                                   FROM_TO(rememberedSource, rememberedSource),
                                   FROM_TO(recentMedia, recentMedia),
                                   FROM_TO(namedMedia, namedMedia),
                                   FROM_TO(lastPage, frontFeederCoverOn),
                                   FROM_TO(customMedium, customMedium),
                                   FROM_TO(pageExceptions, pageExceptions)};

// memmove allows the source to be the target block itself or to overlap it. The bytes are taken as
// they are; ending the texts is left to the caller.
void copyRanges(std::span<const Range> ranges, PrivateDevmode& block, const PrivateDevmode& from) {
    for (const Range& range : ranges)
        std::memmove(reinterpret_cast<BYTE*>(&block) + range.from,
                     reinterpret_cast<const BYTE*>(&from) + range.from, range.to - range.from);
}

// The length comes from the array's type, so a mere pointer doesn't compile here.
template <class Character, std::size_t N>
void terminate(Character (&text)[N]) {
    text[N - 1] = 0;
}
// For an array of texts this overload is the more specialised one and is chosen; the one above
// would try to assign 0 to a whole row.
template <class Character, std::size_t M, std::size_t N>
void terminate(Character (&texts)[M][N]) {
    for (auto& text : texts) terminate(text);
}

// A block from elsewhere may have filled its texts to the brim.
void terminateTexts(PrivateDevmode& block) {
    // All texts are ended, whichever section was copied. A full buffer loses its last character, a
    // shorter text reads as before. A new text field that a range covers needs a line here too.
    terminate(block.watermark.name);
    terminate(block.watermark.text);
    terminate(block.watermark.face);
    terminate(block.userName);
    terminate(block.jobName);
    terminate(block.qualityText);
    terminate(block.recentMedia);
    terminate(block.shortcutText);
    terminate(block.applicationVersion);
    terminate(block.accountId);
    terminate(block.userGroups);
    terminate(block.helpFile);
    terminate(block.shortcutName);
    terminate(block.callingModule);
    terminate(block.applicationPath);
    terminate(block.customMedium);
    terminate(block.pageExceptions.text);
}

void takeLayoutOfPublicPart(PrivateDevmode& block, Public devmode) {
    block.copies = devmode.dmCopies;
    block.collate = devmode.dmCollate;
    block.trueTypeOption = devmode.dmTTOption;
    block.colour = devmode.dmColor;
    block.icmMethod = devmode.dmICMMethod;
    block.icmIntent = devmode.dmICMIntent;
    // The length is that of the block's field, so it must not be larger than dmFormName.
    std::memcpy(block.formName, devmode.dmFormName, sizeof block.formName);
}
}  // namespace

// The section is used as an index unchecked: Count isn't a section and would reach past the table.
void setSectionDefaults(SettingsSection section, PrivateDevmode& block, const DEVMODEW* publicPart) {
    kSections[static_cast<int>(section)].setDefaults(block, publicPartOf(publicPart));
}

void copySection(SettingsSection section, PrivateDevmode& block, DEVMODEW* publicPart,
                 const PrivateDevmode* from) {
    // Without a source even the layout's fields from the public part stay untouched.
    if (!from) return;
    const bool current = isCurrentBlock(from);
    if (current) {
        copyRanges(kSections[static_cast<int>(section)].copied, block, *from);
        terminateTexts(block);
    } else {
        // A source of another layout can't be read by these offsets, so none of it is used and the
        // section gets defaults.
        setSectionDefaults(section, block, publicPart);
    }
    if (section != SettingsSection::Layout || !publicPart) return;
    takeLayoutOfPublicPart(block, publicPartOf(publicPart));
    // The scale is read from the source because scalePercent belongs to the Watermark section,
    // which the target may not have taken over yet. A source with 50 sets dmScale to 50. One that
    // isn't current is not read, and dmScale stays.
    if (current && block.pdl == kPostScript)
        setField(publicPart, &DEVMODEW::dmScale, static_cast<SHORT>(from->scalePercent));
}

// Doesn't ask isCurrentBlock, and neither does copyPaperNumbers: the caller must pass a source
// with this layout.
void copyPrinterFacts(PrivateDevmode& block, const PrivateDevmode& from) {
    copyRanges(kPrinterFacts, block, from);
}
void copyPaperNumbers(PrivateDevmode& block, const PrivateDevmode& from) {
    copyRanges(kPaperNumbers, block, from);
}

void setAllDefaults(PrivateDevmode& block, const DEVMODEW* publicPart) {
    const DEVMODEW devmode = publicPartOf(publicPart);
    // None of the sections' defaults sets the header, so it is written here.
    block.header = kSettingsHeader;
    // No default reads a field of another section, only the public part and the user's
    // surroundings, so the order of the rows doesn't matter here.
    for (const Section& section : kSections) section.setDefaults(block, devmode);
}
