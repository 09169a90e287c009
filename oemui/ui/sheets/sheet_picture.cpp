/*
 * Gathers what the picture of a printed sheet needs into one PreviewSettings, from the working
 * settings, the driver's options and the rules that judge them. describeSheet() sets the basic
 * fields itself and hands the rest to small helpers, which write into the same object. Their order
 * counts: some read or replace what an earlier step wrote, such as the poster flag, the rotation
 * and the borderless flag. The sheet itself is only read.
 */
#include "sheets/sheet_picture.h"

#include <algorithm>

#include "options/feature_tests.h"
#include "roll_paper.h"
#include "rules/feature_questions.h"
#include "rules/layout/mirrored_pages.h"
#include "rules/layout/poster.h"
#include "rules/layout/rolls.h"
#include "rules/paper/page_papers.h"
#include "rules/paper/paper_rules.h"
#include "text.h"
#include "texts/language_table.h"
#include "texts/paper_texts.h"

namespace {
// Stored numbers become flags here. Most count as on when they aren't 0, but fitToPaper has to be
// exactly 1.
void describePages(PreviewSettings& picture, const PrivateDevmode& settings) {
    picture.spoolingMode = settings.spoolingMode;
    picture.pagesPerSheetCode = settings.pagesPerSheetCode;
    picture.pageOrder = settings.pageOrderIndex;
    picture.pageBorders = settings.pageBorders != 0;
    picture.booklet = settings.booklet;
    picture.duplex = settings.duplex;
    picture.flipPagesUp = settings.flipPagesUp != 0;
    picture.scalePercent = settings.scalePercent;
    picture.printOnOtherPaper = settings.fitToPaper == 1;
    picture.scaleToFit = settings.scaleToFit != 0;
}

void describeCovers(PreviewSettings& picture, const PrintedCovers& covers) {
    picture.frontFeederCover = covers.frontFeeder;
    picture.frontCover = covers.front;
    picture.backCover = covers.back;
    picture.backFeederCover = covers.backFeeder;
}

// Reads picture.poster, so the poster must have been looked up before this runs.
void describeFinishing(PreviewSettings& picture, const CZVUiContext& sheet) {
    picture.stapleCode = IGetStapleLocationCode(sheet);
    picture.punchEdge = IGetPunchEdge(sheet);
    picture.punchUnit = IGetPunchUnitType(sheet);
    picture.foldCode = IGetFoldCode(sheet);
    const int unit = IGetAccessoryOutputBinCode(sheet);
    picture.stapler = unit == OutputAccessory::SmallStapler || unit == OutputAccessory::MediumStapler
                          ? Stapler::CornerStapler
                      : unit == OutputAccessory::FiveBinMailbox ? Stapler::Mailbox
                                                                : Stapler::Other;
    // The sheets of a poster are never turned round.
    picture.oppositeEdge = !picture.poster && isOn(sheet.options(), Feature::OrientRotate180);
    // A driver without this option gives an empty text, which isn't "On", so the sheet counts as
    // not rotated.
    picture.rotated = equalNoCase(sheet.options().option(Feature::Transverse).value_or(u""), u"On");
}

void describeColours(PreviewSettings& picture, const CZVUiContext& sheet) {
    const PrivateDevmode& settings = sheet.workingSettings;
    picture.colourOutput = settings.colourMode == 2;
    picture.grayscale = settings.grayscale != 0;
    picture.sepia = settings.sepia != 0;
    picture.tonerSaving = static_cast<TonerSaving>(IGetThriftmodeState(sheet));
}

void describeWatermark(SheetWatermark& picture, const CZVUiContext& sheet) {
    constexpr int kDiagonal = 0;
    const PrivateDevmode& settings = sheet.workingSettings;
    const WatermarkRecord& mark = settings.watermark;
    const auto text = textIn(mark.text);
    // The whole record is replaced, so nothing set in it before survives. Being switched on isn't
    // enough for a mark to be shown: an empty text hides it, and so does the entry that stands for
    // no watermark in the language table.
    picture = {.shown = settings.watermarkOn && !text.empty() && !isNoneText(sheet.texts.get(), text),
               .firstPageOnly = settings.firstPageOnly == 1,
               .text = std::u16string(text),
               .face = std::u16string(textIn(mark.face)),
               .shade = mark.shade,
               .colour = mark.colour,
               .style = mark.style,
               .points = mark.size,
               .degrees = mark.angle};
    // In diagonal mode the angle is worked out from the settings and the papers, and takes the
    // place of the stored one. Without a table of papers the stored angle stays.
    if (mark.angleMode == kDiagonal && sheet.papers)
        picture.degrees = diagonalAngle({settings, sheet.publicPart, *sheet.papers});
}

// The test of paper comes first because the last call dereferences it. A missing input bin is
// passed on as an empty text.
bool usesRoll(const CZVUiContext& sheet) {
    const auto paper = sheet.options().option(Feature::PaperSize);
    return paper && !takesSheets(sheet) &&
           comesFromRoll(sheet.options().option(Feature::InputBin).value_or(u""), *paper);
}

// Has to follow describeFinishing(), whose rotation it takes back when the paper doesn't come from
// a roll.
void describeWidePrinter(PreviewSettings& picture, const CZVUiContext& sheet) {
    const PrivateDevmode* const stored = sheet.storedSettings();
    picture.largeFormat = true;
    picture.rollSource = usesRoll(sheet);
    if (!picture.rollSource) picture.rotated = false;
    picture.autoRotate = isOn(sheet.options(), Feature::Autorotate);
    // The option says that the cutter is off, so its answer is turned round. The driver must have
    // the option at all; otherwise a missing one would pass for a cutter that is on.
    picture.autoCutter = sheet.options().option(Feature::DisableAutoCutter).has_value() &&
                         !isOn(sheet.options(), Feature::DisableAutoCutter);
    // Taken from the stored settings, not the working ones. They can be absent, and then this is
    // false.
    picture.scalesOnPaper = stored && stored->rollValue != 0;
}

void describeMargins(PreviewSettings& picture, const CZVUiContext& sheet) {
    const auto chosen = sheet.options().option(Feature::PrintWithMargins);
    // A driver without this option keeps the borderless flag that describeSheet() has set.
    if (!chosen) return;
    constexpr std::u16string_view kLayouts[] = {u"Standard", u"OversizePaper", u"Clip"};
    // The place in kLayouts becomes the MarginLayout, so both must keep the same order:
    // "OversizePaper" is found at 1 and cast from 1. Case matters in this search. An unknown text
    // ends at 3, one past the last entry, and turns printWithMargins off.
    const auto* const layout = std::find(std::begin(kLayouts), std::end(kLayouts), *chosen);
    picture.printWithMargins = layout != std::end(kLayouts);
    picture.marginLayout = static_cast<MarginLayout>(layout - kLayouts);
    // Replaces the earlier answer. "Clip" is borderless, "Standard" and "OversizePaper" are not,
    // and with an unknown text it depends on whether the driver has the Borderless feature.
    picture.borderless = picture.marginLayout == MarginLayout::Clip ||
                         (!picture.printWithMargins && exists(sheet.options(), Feature::Borderless));
}
}  // namespace

PreviewSettings describeSheet(const CZVUiContext& sheet) {
    const PrivateDevmode& settings = sheet.workingSettings;
    PreviewSettings picture;
    picture.orientation = settings.orientation;
    picture.documentPaper = documentSize(sheet);
    picture.outputPaper = paperSize(sheet, settings.fitPaperSize);
    picture.envelope = BIsEnvelopeSelected(sheet);
    picture.banner = BIsBannerPaperSelected(sheet);
    picture.borderless = BIsBorderlessPaperSelected(sheet);
    picture.mirror = BIsMirrorPrintOn(sheet);
    describePages(picture, settings);
    describeCovers(picture, printedCovers(sheet));
    // Comes before describeFinishing(), which doesn't turn the sheets of a poster. Without a
    // poster its size and tiles keep their defaults.
    if (const auto poster = BGetPosterSelection(sheet)) {
        picture.poster = true;
        picture.posterSize = *poster;
        for (std::size_t i = 0; i < picture.posterTiles.size(); ++i)
            picture.posterTiles[i] = settings.posterTiles[i] != 0;
    }
    describeFinishing(picture, sheet);
    describeColours(picture, sheet);
    describeWatermark(picture.watermark, sheet);
    picture.pdl = pdlOf(sheet);
    picture.centreOnPage = isOn(sheet.options(), Feature::CenterOnPage);
    // The option alone isn't enough: it counts only while the paper comes from a roll.
    picture.saveRollPaper = isOn(sheet.options(), Feature::SaveRollPaper) && usesRoll(sheet);
    // Must stay behind the borderless flag above, which it may replace.
    describeMargins(picture, sheet);
    if (BIsPlotvanePrinter(sheet)) describeWidePrinter(picture, sheet);
    return picture;
}
