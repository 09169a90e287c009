#include "print_pass.h"

#include <algorithm>
#include <utility>

namespace {

Imposition impositionOf(CJobState& job) {
    const DriverJobSettings& s = job.settings;
    Imposition imposition;
    imposition.pagesPerSide = job.PagesPerSide();
    imposition.twoSided = job.duplex || s.manualDuplex;
    if (!s.bookletRequested) return imposition;
    imposition.booklet = s.bookletRequested == 2 ? Booklet::BoundRight : Booklet::BoundLeft;
    imposition.longEdge = job.duplexBinding == 1 && !s.manualDuplex;
    imposition.innerFirst = job.reverseOrder && !s.manualDuplex && !job.InPreviewPass();
    imposition.pageCount = job.PageCount();
    return imposition;
}

bool samePaperSize(const DEVMODEW* first, const DEVMODEW* second) {
    return first->dmPaperSize == second->dmPaperSize && first->dmPaperWidth == second->dmPaperWidth &&
           first->dmPaperLength == second->dmPaperLength;
}

}  // namespace

PrintPass::PrintPass(CJobState& state)
    : job(state), spool(*state.spool), setup(state), placer(state), imposition(impositionOf(state)) {}

void PrintPass::Run() {
    if (job.InPreviewPass()) return showSides();
    const bool isBooklet = imposition.booklet != Booklet::None;
    if (!job.settings.manualDuplex)
        return printStack({true, imposition.twoSided, isBooklet || !job.reverseOrder});
    const HandTurnedOrder& order = job.handTurned;
    setup.SetHandPass(HandPass::FirstSides);
    printStack({!order.backsFirst, order.backsFirst, order.firstPassAscends});
    setup.SetHandPass(HandPass::SecondSides);
    secondPassUntold = true;
    printStack({order.backsFirst, !order.backsFirst, order.secondPassAscends});
}

/// The preview has each side once, as a reader turns the sheets.
void PrintPass::showSides() {
    setup.SetCopies(1);
    for (DWORD sheet = 0; hasSheet(sheet); ++sheet) printSheet(sheet, {true, imposition.twoSided, true});
}

/// Collated, the whole document comes again and again; otherwise each sheet does.
void PrintPass::printStack(const Route& route) {
    if (job.collate)
        inBatches([&] { printDocument(route, [](const Work& work) { work(); }); });
    else
        printDocument(route, [&](const Work& work) { inBatches(work); });
}

void PrintPass::inBatches(const Work& work) {
    DWORD left = job.copies;
    for (const DWORD batch : CopyBatches(job.copies, job.copiesPerPass)) {
        left -= batch;
        copiesFollow = left > 0;
        setup.SetCopies(batch);
        work();
    }
}

void PrintPass::printDocument(const Route& route, const Repeat& repeated) {
    const bool hasBackCover = job.settings.backCover && imposition.booklet == Booklet::None;
    const auto cover = [&](bool front) {
        if (front ? job.settings.frontCover != 0 : hasBackCover) repeated([&] { printCover(front); });
    };
    cover(route.ascending);
    if (route.ascending) {
        for (DWORD sheet = 0; hasSheet(sheet); ++sheet) repeated([&] { printSheet(sheet, route); });
    } else {
        for (DWORD sheet = imposition.SheetCount(job.PageCount()); sheet-- > 0;)
            repeated([&] { printSheet(sheet, route); });
    }
    cover(!route.ascending);
}

/// Without counting: sheets are printed while the document is still being spooled.
bool PrintPass::hasSheet(DWORD sheet) {
    return imposition.booklet != Booklet::None ? sheet < imposition.SheetCount(imposition.pageCount)
                                               : spool.HasPage(imposition.FirstPage(sheet));
}

void PrintPass::printSheet(DWORD sheet, const Route& route) {
    Side front = imposition.Front(sheet), back = imposition.Back(sheet);
    orientationBefore = 0;
    // Two pages on paper of different sizes are two sheets, of which the later one comes first.
    if (route.fronts && route.backs && !route.ascending && imposition.pagesPerSide == 1 &&
        !job.settings.fitToPaper && spool.HasPage(back.settingsPage) &&
        !samePaperSize(spool.DevmodeOf(front.settingsPage), spool.DevmodeOf(back.settingsPage)))
        std::swap(front, back);
    if (route.fronts) printSide(front, sheet, false);
    if (!route.backs) return;
    if (!spool.HasPage(back.settingsPage)) {
        if (leavesBackOut(route)) return;
        back.settingsPage = front.settingsPage;
    } else if (imposition.booklet != Booklet::None && imposition.pageCount == 1 &&
               job.settings.lastPageSimplex && !imposition.innerFirst && route.fronts) {
        return;
    }
    printSide(back, sheet, true);
}

/// An empty back is printed so that what follows begins on a new sheet.
bool PrintPass::leavesBackOut(const Route& route) {
    if (!route.fronts) return false;  // the sheet must pass all the same
    if (job.InPreviewPass() || spool.InForce()->dmDuplex == DMDUP_SIMPLEX) return true;
    if (copiesFollow) return false;
    return job.FitsOnOneSide() || (route.ascending && job.settings.lastSheetSimplex);
}

void PrintPass::printSide(const Side& side, DWORD sheet, bool second) {
    const int repetitions = job.settings.posterOn ? 1 : job.PageRepeatCount();
    for (int repetition = 0; repetition < repetitions; ++repetition) {
        setup.PreparePage(side.settingsPage, kindOf(sheet), repetition);
        job.ClearLayoutNotice();
        const bool isEmpty = std::none_of(side.pages.begin(), side.pages.end(),
                                          [&](DWORD page) { return spool.HasPage(page); });
        if (isEmpty && job.settings.manualDuplex) job.SendEscape(escape::kSheetLayout);
        playPages(side, second, repetition + 1 == repetitions);
        if (setup.NeedsEmptyBack() && !job.InPreviewPass()) printEmptySide();
    }
}

void PrintPass::playPages(const Side& side, bool second, bool lastRepetition) {
    const DEVMODEW* const first = spool.DevmodeOf(side.settingsPage);
    const PageOrder order = orderOf(first);
    const int count = static_cast<int>(side.pages.size());
    const bool together = job.placedPerSide > 1;  // otherwise the driver gathers the pages of a side
    for (int i = 0; i < count; ++i) {
        if (!together || i == 0) spool.StartSide();
        if (lastRepetition && std::exchange(secondPassUntold, false)) {
            job.sheetCount.secondSides = 1;
            job.SendEscape(escape::kSheetCount);
        }
        const DWORD number = side.pages[static_cast<std::size_t>(order.PageAt(i))];
        const HANDLE handle = spool.PageHandle(number);
        const DEVMODEW* const devmode = handle ? spool.DevmodeOf(number) : nullptr;
        if (imposition.booklet != Booklet::None) tellNeighbours(side, devmode);
        if (handle) {
            const bool otherWay = isLandscape(devmode) != isLandscape(first);
            placer.PlacePage({handle, devmode, number, together ? i : 0, rotationOf(second), otherWay});
        }
        if (!together || i + 1 == count) spool.EndSide(job.endPageOptimization);
    }
}

/// Where a booklet's watermark stands depends on the pages around it.
void PrintPass::tellNeighbours(const Side& side, const DEVMODEW* page) {
    job.layout.previousOrientation = std::exchange(orientationBefore, page ? page->dmOrientation : SHORT{0});
    if (!job.settings.manualDuplex) return;
    job.layout.firstSheetPage = static_cast<std::int32_t>(side.pages[0]);
    job.layout.secondSheetPage = static_cast<std::int32_t>(side.pages[1]);
}

void PrintPass::printCover(bool front) {
    setup.PrepareCover(front);
    job.ClearLayoutNotice();
    const int sides = imposition.twoSided && !job.settings.manualDuplex ? 2 : 1;
    for (int i = 0; i < sides * job.PageRepeatCount(); ++i) {
        printEmptySide();
        if (setup.NeedsEmptyBack()) printEmptySide();
    }
}

void PrintPass::printEmptySide() {
    const DWORD pages = job.placedPerSide > 1 ? 1 : job.PagesPerSide();
    for (DWORD i = 0; i < pages; ++i) {
        spool.StartSide();
        spool.EndSide(job.endPageOptimization);
    }
}

PageKind PrintPass::kindOf(DWORD sheet) {
    if (!job.settings.specialFirstPage) return PageKind::Other;
    if (sheet == 0) return PageKind::First;
    const bool isLast = sheet + 1 == imposition.SheetCount(job.PageCount());
    return isLast && job.settings.lastPageSpecial ? PageKind::Last : PageKind::Other;
}

/// The rendering side's four orders are told as the reader sees the side, who turns the sheet with its pages.
PageOrder PrintPass::orderOf(const DEVMODEW* page) const {
    const DriverJobSettings& s = job.settings;
    const int count = static_cast<int>(imposition.pagesPerSide);
    const int wanted = imposition.booklet == Booklet::None && count > 1 ? s.nupOrder : 0;
    if (s.devmodeLayout) return {gridOf(count, job.IsSideWide()), wanted};
    const bool turned = count == 2 || s.deviceMode == 3 || job.CellsTurned();
    return {gridOf(count, turned != isLandscape(page)), wanted};
}

Rotation PrintPass::rotationOf(bool second) const {
    const DriverJobSettings& s = job.settings;
    if (s.manualDuplex && !job.InPreviewPass())
        return turnsFirstSides() ? Rotation::HalfTurn : Rotation::None;
    if (imposition.booklet != Booklet::None)
        return second && imposition.longEdge ? Rotation::OtherQuarter : Rotation::None;
    return s.rotateHalf && s.halfTurnAllowed ? Rotation::HalfTurn : Rotation::None;
}

/// By hand, the paper comes back turned over one edge only; the first sides make up for the other one.
bool PrintPass::turnsFirstSides() const {
    const DriverJobSettings& s = job.settings;
    if (!s.halfTurnAllowed) return false;
    const bool longEdge = (job.firstPageOrientation == DMORIENT_LANDSCAPE) == (s.shortEdgeBinding != 0);
    const bool liesOnSide = turnsSheet(job.pagesPerSheet);
    const bool wanted = setup.Pass() == HandPass::FirstSides && !s.bookletRequested && longEdge != liesOnSide;
    return wanted != (s.rotateHalf != 0);
}
