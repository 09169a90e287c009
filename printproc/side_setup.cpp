#include "side_setup.h"

#include <algorithm>
#include <cstring>

#include "form_size.h"

namespace {

SHORT clampedToField(double value) {
    return static_cast<SHORT>(std::clamp(value, 0.0, 32767.0));
}

void setSource(DevmodeCopy& side, std::int32_t source) {
    side.set(&DEVMODEW::dmDefaultSource, static_cast<SHORT>(source), DM_DEFAULTSOURCE);
}
void setMedia(DevmodeCopy& side, std::int32_t media) {
    side.set(&DEVMODEW::dmMediaType, static_cast<DWORD>(media), DM_MEDIATYPE);
}
/// A size that has no name; width and length as the paper is fed.
void setPaperExtent(DevmodeCopy& side, SHORT paper, SIZE tenths) {
    side.set(&DEVMODEW::dmPaperSize, paper, 0);
    side.set(&DEVMODEW::dmPaperWidth, clampedToField(tenths.cx), DM_PAPERWIDTH);
    side.set(&DEVMODEW::dmPaperLength, clampedToField(tenths.cy), DM_PAPERLENGTH);
    side->dmFields &= ~DM_FORMNAME;
}
void copyPaper(DevmodeCopy& side, const DevmodeCopy& from) {
    constexpr DWORD kPaper = DM_PAPERSIZE | DM_PAPERLENGTH | DM_PAPERWIDTH | DM_FORMNAME;
    side->dmPaperSize = from->dmPaperSize;
    side->dmPaperLength = from->dmPaperLength;
    side->dmPaperWidth = from->dmPaperWidth;
    if (hasField(side.get(), &DEVMODEW::dmFormName) && hasField(from.get(), &DEVMODEW::dmFormName))
        std::memcpy(side->dmFormName, from->dmFormName, sizeof side->dmFormName);
    side->dmFields = (side->dmFields & ~kPaper) | (from->dmFields & kPaper);
}

}  // namespace

void SideSetup::PreparePage(DWORD page, PageKind kind, int repetition) {
    DevmodeCopy side(spool.DevmodeOf(page));
    if (job.bookletOrientation) side->dmOrientation = *job.bookletOrientation;
    job.orientation = side->dmOrientation;
    applyPaper(side);
    applyOverrides(side);
    applySources(side, kind);
    const bool isOdd = page % 2 == 1;
    if (job.settings.oddPagesSpecial && isOdd && isTwoSided(side.get()))
        setMedia(side, job.settings.oddPagesMedia);
    applyDuplex(side);
    applyCommon(side);
    markRepetition(side, repetition);
    const bool toEdges = job.settings.edgeToEdge == 1;
    if (toEdges && !(job.settings.oddPagesSpecial == 1 && isOdd)) sizeToEdges(side);
    // Such a device wants to be told of each sheet.
    if (toEdges)
        spool.SetUpAgain(side);
    else
        spool.SetUp(side);
    if (!toEdges && job.IsPageLargerThanTarget(side.get())) {
        setPaperSize(side, static_cast<SHORT>(job.settings.targetPaperSize));
        spool.SetUp(side);
    }
    onFirstSheet = false;
}

void SideSetup::PrepareCover(bool front) {
    const DriverJobSettings& s = job.settings;
    DevmodeCopy side = job.currentDevmode;
    applyPaper(side);
    setMedia(side, front ? s.frontCoverMedia : s.backCoverMedia);
    setSource(side, handSource(static_cast<SHORT>(front ? s.frontCoverSource : s.backCoverSource)));
    applyDuplex(side);
    applyCommon(side);
    spool.SetUp(side);
}

void SideSetup::MeasurePages(const std::vector<DWORD>& pages) {
    if (job.placedPerSide == 1 || job.settings.fitToPaper) return;  // then all have been measured
    for (const DWORD page : pages) {
        if (!spool.HasPage(page)) continue;
        const DEVMODEW* const own = spool.DevmodeOf(page);
        DevmodeCopy side(own);
        applyPaper(side);
        if (side->dmPaperSize != own->dmPaperSize || side->dmPaperWidth != own->dmPaperWidth ||
            side->dmPaperLength != own->dmPaperLength)
            job.MeasurePage(own);
    }
}

void SideSetup::applyPaper(DevmodeCopy& side) {
    const DriverJobSettings& s = job.settings;
    if (s.fitToPaper) return setPaperSize(side, static_cast<SHORT>(s.targetPaperSize));
    if (job.ScalesPages() && s.devmodeLayout && s.deviceMode != kPostScript && side->dmPaperSize != 0)
        return scalePaper(side);
    if (job.PagesPerSide() == 1) return;
    copyPaper(side, job.currentDevmode);
    if (job.firstPagePaperSize) setPaperSize(side, *job.firstPagePaperSize);
    if (s.devmodeLayout && pagesUsuallyLie(job.placedPerSide))
        side->dmOrientation = isLandscape(side.get()) ? DMORIENT_PORTRAIT : DMORIENT_LANDSCAPE;
}

/// The paper itself grows or shrinks with the page, as far as the device can take it.
void SideSetup::scalePaper(DevmodeCopy& side) {
    const Printer printer(job.processor.printerName.c_str(), 0);
    const auto form = printer ? formSize(printer.get(), side.get(), side->dmPaperSize) : std::nullopt;
    if (!form) return;
    const double scale = job.settings.scalePercent / 100.0;
    SIZE scaled = {clampedToField(form->cx * scale), clampedToField(form->cy * scale)};
    const SHORT widest = job.settings.maxPaperWidth;
    job.paperWidthClamped = widest != 0 && widest < scaled.cx;
    if (job.paperWidthClamped) job.wantedPaperWidth = std::exchange(scaled.cx, widest);
    setPaperExtent(side, 0, scaled);
}

void SideSetup::applyOverrides(DevmodeCopy& side) const {
    const DriverJobSettings& s = job.settings;
    if (s.mediaOverride > 0) setMedia(side, s.mediaOverride);
    if (s.sourceOverride > 0 && side->dmDefaultSource == DMBIN_FORMSOURCE) setSource(side, s.sourceOverride);
}

void SideSetup::applySources(DevmodeCopy& side, PageKind kind) const {
    const DriverJobSettings& s = job.settings;
    if (s.specialFirstPage) {
        const bool first = kind == PageKind::First, last = kind == PageKind::Last;
        setSource(side, first ? s.firstPageSource : last ? s.lastPageSource : s.otherPagesSource);
        setMedia(side, first ? s.firstPageMedia : last ? s.lastPageMedia : s.otherPagesMedia);
    }
    if (side->dmDefaultSource > kMediaInSource) {
        setMedia(side, side->dmDefaultSource - kMediaInSource);
        setSource(side, s.otherPagesSource);
    }
    if (const SHORT source = handSource(side->dmDefaultSource); source != side->dmDefaultSource)
        setSource(side, source);
}

/// Where the paper lies when both sides are printed by hand: the second time, where the user has put it.
SHORT SideSetup::handSource(SHORT source) const {
    const DriverJobSettings& s = job.settings;
    const auto first = static_cast<SHORT>(s.firstPassSource), second = static_cast<SHORT>(s.secondPassSource);
    if (handPass == HandPass::FirstSides) return s.avoidSecondPassSource && source == second ? first : source;
    if (handPass == HandPass::None || job.InPreviewPass()) return source;
    // This kind of device finds the other sheets by itself, once it has taken the first one.
    const bool findsThem =
        s.deviceMode == kPcl3 && !onFirstSheet && !s.reverseToggle && !s.avoidSecondPassSource;
    return findsThem ? first : second;
}

bool SideSetup::ShareSheet(DWORD front, DWORD back) {
    const DEVMODEW *const first = spool.DevmodeOf(front), *const second = spool.DevmodeOf(back);
    const auto hasBothSides = [&](const DEVMODEW* page) {
        return isTwoSided(turnsLikeFirstSheet() ? job.currentDevmode.get() : page);
    };
    // To the printer, sheets that a person turns have one side.
    if (!job.settings.manualDuplex && !(hasBothSides(first) && hasBothSides(second))) return false;
    if (first == second || job.PagesPerSide() != 1 || job.settings.fitToPaper) return true;
    const SIZE one = paperOf(first), other = paperOf(second);
    return one.cx == other.cx && one.cy == other.cy;
}

/// In pixels, as the device takes it: it may lack what the page asks for.
SIZE SideSetup::paperOf(const DEVMODEW* page) {
    DevmodeCopy upright(page);
    applyCommon(upright);
    upright->dmOrientation = DMORIENT_PORTRAIT;
    spool.SetUp(upright);
    return {GetDeviceCaps(spool.Context(), PHYSICALWIDTH), GetDeviceCaps(spool.Context(), PHYSICALHEIGHT)};
}

bool SideSetup::turnsLikeFirstSheet() const {
    const DriverJobSettings& s = job.settings;
    return s.manualDuplex || s.bookletRequested || job.PagesPerSide() != 1 || s.specialFirstPage;
}

void SideSetup::applyDuplex(DevmodeCopy& side) {
    const DriverJobSettings& s = job.settings;
    const bool bothTwoSided = isTwoSided(side.get()) && isTwoSided(job.currentDevmode.get());
    if (turnsLikeFirstSheet() || bothTwoSided) {
        side->dmDuplex = job.currentDevmode->dmDuplex;
        side->dmFields = (side->dmFields & ~DM_DUPLEX) | (job.currentDevmode->dmFields & DM_DUPLEX);
    }
    const auto media = static_cast<std::int32_t>(side.value(&DEVMODEW::dmMediaType));
    turnedForMedia =
        !isTwoSided(side.get()) && s.duplexForMediaOn && (media == s.duplexMediaA || media == s.duplexMediaB);
    if (turnedForMedia) side.set(&DEVMODEW::dmDuplex, DMDUP_HORIZONTAL, DM_DUPLEX);
}

void SideSetup::applyCommon(DevmodeCopy& side) const {
    side->dmPrintQuality = job.currentDevmode->dmPrintQuality;
    side->dmYResolution = job.currentDevmode->dmYResolution;
    side.set(&DEVMODEW::dmCopies, deviceCopies, DM_COPIES);
    side.set(&DEVMODEW::dmCollate, job.jobDevmode.value(&DEVMODEW::dmCollate), 0);
}

/// Tells the driver that the same side comes several times, and whether it comes again.
void SideSetup::markRepetition(DevmodeCopy& side, int repetition) const {
    const int repetitions = job.PageRepeatCount();
    PrivateDevmode* const block = repetitions > 1 ? settingsBlockOf(side.get()) : nullptr;
    if (!block || block->marker[0] == 0 || block->marker[1] == 0) return;
    block->pageRepeats = 1;
    block->moreRepeats = repetition + 1 < repetitions;
}

/// Paper without margins has a size of its own, so that the page reaches its edges.
void SideSetup::sizeToEdges(DevmodeCopy& side) {
    const auto key = [](const DevmodeCopy& page) {
        return std::tuple(page->dmOrientation, page->dmPaperSize, page->dmPaperLength, page->dmPaperWidth);
    };
    if (!edges.page || key(edges.page) != key(side)) {
        edges.page = side;
        edges.size = findEdgeSize(side);
    }
    setPaperExtent(side, DMPAPER_USER, edges.size);
    side->dmFields |= DM_PAPERSIZE;
}

SIZE SideSetup::findEdgeSize(DevmodeCopy& side) {
    constexpr int kTenthsPerInch = 254, kTries = 5, kStep = 5;
    const DriverJobSettings& s = job.settings;
    const HDC context = spool.Context();
    const bool landscape = isLandscape(side.get());
    const auto tenths = [](double pixels, int resolution) {
        return static_cast<LONG>(pixels / std::max(resolution, 1) * kTenthsPerInch);
    };
    const auto trySize = [&](SIZE size) {
        if (landscape) std::swap(size.cx, size.cy);
        setPaperExtent(side, DMPAPER_USER, size);
        side->dmFields |= DM_PAPERSIZE;
        spool.SetUpAgain(side);
    };
    spool.SetUp(side);
    const int x = GetDeviceCaps(context, LOGPIXELSX), y = GetDeviceCaps(context, LOGPIXELSY);
    const auto pixels = [](float inches, int resolution) { return static_cast<int>(inches * resolution); };
    int across = pixels(s.unprintableLeft, x) + pixels(s.unprintableRight, x);
    int along = pixels(s.unprintableTop, y) + pixels(s.unprintableBottom, y);
    if (landscape) std::swap(across, along);
    SIZE size = {tenths(GetDeviceCaps(context, HORZRES) + across, x),
                 tenths(GetDeviceCaps(context, VERTRES) + along, y)};
    trySize(size);
    if (GetDeviceCaps(context, PHYSICALOFFSETX) > 0 || GetDeviceCaps(context, PHYSICALOFFSETY) > 0) {
        size = {tenths(2 * GetDeviceCaps(context, PHYSICALWIDTH) - GetDeviceCaps(context, HORZRES), x),
                tenths(2 * GetDeviceCaps(context, PHYSICALHEIGHT) - GetDeviceCaps(context, VERTRES), y)};
        for (int i = 0; i < kTries; ++i) {
            std::int32_t answer = 0;
            trySize(size);
            ExtEscape(context, escape::kEdgeToEdgeFits, 0, nullptr, sizeof answer,
                      reinterpret_cast<char*>(&answer));
            if (answer == escape::kPaperSizeFits || i + 1 == kTries) break;
            size = {size.cx + kStep, size.cy + kStep};
        }
    }
    if (landscape) std::swap(size.cx, size.cy);
    return size;
}
