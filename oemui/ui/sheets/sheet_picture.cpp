#include "sheets/sheet_picture.h"

#include "rules/feature_questions.h"
#include "rules/layout_rules.h"
#include "rules/paper_rules.h"
#include "rules/poster.h"
#include "texts/paper_texts.h"

namespace {
SIZE sizeOf(const CZVUiContext& sheet, int paper) {
    const auto size = sheet.papers ? sheet.papers->sizeOf(paper) : std::nullopt;
    return size ? SIZE{size->x, size->y} : SIZE{};
}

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
    picture.frontFeederCover = settings.frontFeederCoverOn != 0;
    picture.frontCover = settings.frontCoverOn != 0;
    picture.backCover = settings.backCoverOn != 0;
    picture.backFeederCover = settings.backFeederCoverOn != 0;
}

void describeFinishing(PreviewSettings& picture, const CZVUiContext& sheet) {
    picture.stapleCode = IGetStapleLocationCode(sheet);
    picture.punchEdge = IGetPunchEdge(sheet);
    picture.punchUnit = IGetPunchUnitType(sheet);
    picture.foldCode = IGetFoldCode(sheet);
}

void describeColours(PreviewSettings& picture, const CZVUiContext& sheet) {
    const PrivateDevmode& settings = sheet.workingSettings;
    picture.colourOutput = settings.colourMode == 2;
    picture.grayscale = settings.grayscale != 0;
    picture.sepia = settings.sepia != 0;
    picture.tonerSaving = static_cast<TonerSaving>(IGetThriftmodeState(sheet));
    const WatermarkRecord& mark = settings.watermark;
    picture.watermark = {.shown = settings.watermarkOn != 0,
                         .firstPageOnly = settings.firstPageOnly != 0,
                         .text = std::u16string(textIn(mark.text)),
                         .face = std::u16string(textIn(mark.face)),
                         .shade = mark.shade,
                         .colour = mark.colour,
                         .style = mark.style,
                         .points = mark.size,
                         .degrees = mark.angle};
}
}  // namespace

PreviewSettings describeSheet(const CZVUiContext& sheet) {
    const PrivateDevmode& settings = sheet.workingSettings;
    PreviewSettings picture;
    picture.orientation = settings.orientation;
    picture.documentPaper =
        sizeOf(sheet, sheet.publicPart ? sheet.publicPart->dmPaperSize : settings.paperSize);
    picture.outputPaper = sizeOf(sheet, settings.fitPaperSize);
    picture.envelope = BIsEnvelopeSelected(sheet);
    picture.banner = BIsBannerPaperSelected(sheet);
    picture.borderless = BIsBorderlessPaperSelected(sheet);
    picture.mirror = BIsMirrorPrintOn(sheet);
    describePages(picture, settings);
    if (const auto poster = BGetPosterSelection(sheet)) {
        picture.poster = true;
        picture.posterSize = *poster;
        for (std::size_t i = 0; i < picture.posterTiles.size(); ++i)
            picture.posterTiles[i] = settings.posterTiles[i] != 0;
    }
    describeFinishing(picture, sheet);
    describeColours(picture, sheet);
    picture.largeFormat = BIsPlotvanePrinter(sheet);
    picture.pdl = pdlOf(sheet);
    return picture;
}
