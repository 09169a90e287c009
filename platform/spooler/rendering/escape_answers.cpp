#include "spooler/rendering/escape_answers.h"

#include <algorithm>
#include <cstring>

#include "common/cells.h"
#include "spooler/rendering/layout_wishes.h"

namespace platform::spooler {
namespace {

std::int32_t flag(bool value) {
    return value ? 1 : 0;
}

/// Everything is printed upside down.
bool turnsDocument(const SheetSettings& settings) {
    return settings.chosen("ZVOrientRotate180", "True");
}

/// The stack goes back as it came out. First sides whose backs would else stand on their heads are printed
/// upside down for that, so the top of their pages points to the printer; sheets read across have it at a
/// side.
bool topPointsToPrinter(const SheetSettings& settings) {
    const bool readAcross = settings.format.landscape != pagesLie(settings);
    const bool booklet = settings.block && settings.block->booklet;
    return !readAcross && !booklet && flipsPagesUp(settings) == turnsDocument(settings);
}

/// A person puts the stack back as it lies, and the printer takes its sheets from the top: the second sides
/// come in the opposite order. The finished stack reads on from page 1 when they are printed so:
///
///                   first way    second way
///     face down       1 3 5        - 4 2
///     face up         5 3 1        2 4 -
///
/// Face down, who wants the last page first gets it there; but a booklet must fold.
bool firstSidesKeepPageOrder(const SheetSettings& settings) {
    const bool ascend = !comesOutFaceUp(settings) && !isLastPageFirst(settings);
    return ascend != settings.chosen("PageOrder", "BackToFront");
}

/// The number of the text that explains a step of turning the paper.
std::int32_t textOfStep(const SheetSettings& settings, int step) {
    if (!settings.block) return 0;
    const auto& [asTheyAre, turned] =
        settings.block->turningSteps[step - 1][comesOutFaceUp(settings) ? 1 : 0];
    return asTheyAre.text ? asTheyAre.text : turned.text;
}

/// Where pages of their own kind come from; what isn't chosen stays as in the document.
void placeSources(const SheetSettings& settings, DriverJobSettings& job) {
    const auto source = static_cast<std::int32_t>(settings.publicPart.dmDefaultSource);
    const auto media = static_cast<std::int32_t>(settings.publicPart.dmMediaType);
    const PrivateDevmode* const block = settings.block ? &*settings.block : nullptr;
    const auto place = [&](std::int32_t& toSource, std::int32_t& toMedia,
                           SourceAndMedia PrivateDevmode::*from) {
        const SourceAndMedia chosen = block && block->useDifferentPaper ? block->*from : SourceAndMedia{};
        toSource = chosen.source > 0 ? chosen.source : source;
        toMedia = chosen.media > 0 ? chosen.media : media;
    };
    place(job.firstPageSource, job.firstPageMedia, &PrivateDevmode::firstPage);
    place(job.otherPagesSource, job.otherPagesMedia, &PrivateDevmode::otherPages);
    // The public part has that as well, and a program may have chosen another there.
    if (settings.publicPart.dmFields & DM_DEFAULTSOURCE) job.otherPagesSource = source;
    if (settings.publicPart.dmFields & DM_MEDIATYPE) job.otherPagesMedia = media;
    place(job.lastPageSource, job.lastPageMedia, &PrivateDevmode::lastPage);
    place(job.backCoverSource, job.backCoverMedia, &PrivateDevmode::backCover);
    place(job.frontCoverSource, job.frontCoverMedia, &PrivateDevmode::frontCover);
    job.firstPassSource = job.secondPassSource = source;
    if (!block) return;
    if (turnedByHand(settings) && block->manualFeedSource > 0) job.secondPassSource = block->manualFeedSource;
    job.specialFirstPage = flag(block->useDifferentPaper != 0);
    job.lastPageSpecial = flag(block->useDifferentPaper && !block->booklet);  // that one lies inside
    job.backCover = flag(block->useDifferentPaper && block->backCoverOn);
    job.frontCover = flag(block->useDifferentPaper && block->frontCoverOn);
}

void placeLayout(const PrivateDevmode& block, DriverJobSettings& job) {
    job.pageBorders = flag(block.pageBorders && !block.booklet);
    job.nupOrder = std::clamp(block.pageOrderIndex, 0, 3);
    job.bookletRequested = std::clamp(block.booklet, 0, 2);
    job.fitToPaper = flag(block.fitToPaper != 0);
    if (block.fitToPaper && block.fitPaperSize > 0) job.targetPaperSize = block.fitPaperSize;
    job.fitScaled = flag(block.fitToPaper && block.scaleToFit);
    job.watermarkOn = flag(block.watermarkOn != 0);
    job.watermarkFirstPageOnly = flag(block.firstPageOnly != 0);
    job.watermark = block.watermark;
}

}  // namespace

DriverJobSettings driverJobSettings(const SheetSettings& settings) {
    DriverJobSettings job{};
    job.deviceMode = languageOf(settings);
    job.targetPaperSize = settings.publicPart.dmPaperSize;
    constexpr std::int32_t kAsItIs = 100;
    const PageScale scale = pageScale(settings);
    job.scalePercent = scale.by == PageScale::Paper ? kAsItIs : scale.percent;
    if (settings.block) placeLayout(*settings.block, job);
    job.shortEdgeBinding = flag(flipsPagesUp(settings));
    placeSources(settings, job);
    job.manualDuplex = flag(turnedByHand(settings));
    job.singleSheetCheck = job.manualDuplex;
    // Some devices with this language find the stack by themselves, once they have taken its first sheet.
    job.avoidSecondPassSource = flag(job.manualDuplex && job.deviceMode == kPcl3);
    // Copies of a single page are all alike, but not with a cover. One that the device inserts would be
    // missing from those that it doesn't make itself.
    job.collateWhenAlone =
        flag(insertsCover(settings, true) || insertsCover(settings, false) || sheetsBefore(settings, 1) > 0 ||
             (settings.collated() && (job.frontCover || job.backCover)));
    job.stackingInputs[0] = job.stackingInputs[1] = flag(firstSidesKeepPageOrder(settings));
    // The instructions for turning the paper say which pages are printing.
    job.evenSidesFirst = jobRecord(settings).manualDuplex.devicePrompts;

    std::ranges::fill(job.posterTiles, 1);
    if (const int tiles = posterTiles(settings)) {
        job.posterOn = 1;
        job.posterSize = tiles - 2;
        const auto* const chosen = settings.block ? settings.block->posterTiles : nullptr;
        if (chosen && std::any_of(chosen, chosen + 25, [](std::int32_t tile) { return tile == 1; }))
            std::copy_n(chosen, 25, job.posterTiles);
    }
    job.renderResolution = settings.format.dpiX;
    // What is read across comes off the roll so.
    job.devmodeLayout = flag(settings.chosen("ZVPrinterClass", "ZVPlotvane") && !job.fitToPaper &&
                             pagesUsuallyLie(static_cast<unsigned>(pagesPerSheet(settings))));

    const PageSettingsAnswer page = pageSettings(settings);
    job.halfTurnAllowed = page.halfTurnAllowed;
    job.rotateHalf = flag(turnsDocument(settings));
    job.copiesFromDriver = page.copiesFromDriver;
    job.lastSheetSimplex = page.lastSheetSimplex;
    job.previewMode = page.previewMode;
    return job;
}

PageSettingsAnswer pageSettings(const SheetSettings& settings) {
    PageSettingsAnswer page{};
    page.copiesFromDriver = 1;
    page.previewMode = flag(settings.chosen("ZVPrintPreview", "TRUE"));
    page.halfTurnAllowed = flag(turnsDocument(settings) || turnedByHand(settings));
    page.lastSheetSimplex = flag(beginsSheets(settings));  // an empty back might come alone
    return page;
}

PrintableAreaAnswer printableArea(const SheetFormat& format) {
    const QRect inner = format.printable();
    PrintableAreaAnswer area{};
    area.printableWidth = inner.width();
    area.printableHeight = inner.height();
    area.leftMargin = area.horizontalOffset = inner.x();
    area.topMargin = area.verticalOffset = inner.y();
    return area;
}

/// Whether the printer keeps the job as it is fitted now. When somebody chose that, it may have been fitted
/// otherwise.
static bool isStored(const SheetSettings& settings) {
    constexpr std::int32_t kQuickCopy = 3;  // it and stored jobs lie on the disk
    const std::int32_t mode = settings.block ? settings.block->retentionMode : 0;
    return mode != 0 && settings.chosen("JobRetention", "Installed") &&
           (mode < kQuickCopy || settings.chosen("PrinterHardDisk", "INSTALLED"));
}

JobRecord jobRecord(const SheetSettings& settings) {
    constexpr std::uint32_t kUtf8 = 1;
    constexpr std::int32_t kTakeFromInputTray = 3140;  // the number of a text
    JobRecord record{};
    record.jobNameEncoding = kUtf8;
    if (turnedByHand(settings)) {
        record.manualDuplex.show = 1;
        record.manualDuplex.step1 = textOfStep(settings, 1);
        record.manualDuplex.step2 = textOfStep(settings, 2);
        if (topPointsToPrinter(settings)) record.manualDuplex.step3 = kTakeFromInputTray;
        record.manualDuplex.previewFirst = pageSettings(settings).previewMode;
    }
    if (!isStored(settings)) return record;
    const PrivateDevmode& block = *settings.block;
    std::copy_n(block.userName, std::size(record.userName) - 1, record.userName);
    std::copy_n(block.jobName, std::size(record.jobName) - 1, record.jobName);
    record.showJobStorage = block.showJobId != 0;
    record.useUserName = block.customUserName != 0;
    record.useJobName = block.customJobName != 0;
    record.numbersJobs[0] = block.jobNameOverride && block.jobNameOverrideBySoftware;
    record.numbersJobs[1] = block.jobNameExists == 1;
    return record;
}

int answerQuestion(const SheetSettings& settings, int code, std::span<const std::byte> in,
                   std::span<std::byte> out) {
    const auto give = [&](const auto& block) {
        if (out.size() < sizeof block) return 0;
        std::memcpy(out.data(), &block, sizeof block);
        return 1;
    };
    switch (code) {
        case QUERYESCSUPPORT: {
            std::int32_t asked = 0;
            if (in.size() >= sizeof asked) std::memcpy(&asked, in.data(), sizeof asked);
            const bool known =
                asked == QUERYESCSUPPORT || asked == escape::kJobRecord || asked == escape::kEdgeToEdgeFits ||
                (asked >= escape::kJobSettings && asked <= escape::kPageSettings && asked != 3886);
            return flag(known);
        }
        case escape::kJobSettings:
            return give(driverJobSettings(settings));
        case escape::kPrintableArea:
            return give(printableArea(settings.format));
        case escape::kPageSettings:
            return give(pageSettings(settings));
        case escape::kJobRecord:
            return give(jobRecord(settings));
        case escape::kEdgeToEdgeFits:
            return give(escape::kPaperSizeFits);
        default:
            return 0;
    }
}

}  // namespace platform::spooler
