#include "print_pass.h"

#include <algorithm>
#include <utility>

namespace {

Imposition impositionOf(CJobState& job) {
    const DriverJobSettings& s = job.settings;
    Imposition imposition;
    imposition.pagesPerSide = job.PagesPerSide();
    if (!s.bookletRequested) return imposition;
    imposition.booklet = s.bookletRequested == 2 ? Booklet::BoundRight : Booklet::BoundLeft;
    imposition.longEdge = job.duplexBinding == 1 && !s.manualDuplex;
    imposition.innerFirst = job.reverseOrder && !s.manualDuplex && !job.InPreviewPass();
    imposition.pageCount = job.PageCount();
    return imposition;
}

}  // namespace

PrintPass::PrintPass(CJobState& state)
    : job(state), spool(*state.spool), setup(state), placer(state), imposition(impositionOf(state)) {}

void PrintPass::Run() {
    if (job.InPreviewPass()) return showSides();
    const bool isBooklet = imposition.booklet != Booklet::None;
    if (!job.settings.manualDuplex) return printStack({true, true, isBooklet || !job.reverseOrder});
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
    for (DWORD sheet = 1; spool.HasPage(sheet); sheet = sheetAfter(sheet))
        printSheet(sheet, {true, true, true});
}

/// Collated, the whole document comes again and again; otherwise each sheet does.
void PrintPass::printStack(const Route& route) {
    if (job.collate)
        inBatches([&] { printDocument(route, [](const Work& work) { work(); }); });
    else
        printDocument(route, [&](const Work& work) { inBatches(work); });
    endStack(route);
}

void PrintPass::inBatches(const Work& work) {
    for (const DWORD batch : CopyBatches(job.copies, job.copiesPerPass)) {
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
        for (DWORD sheet = 1; spool.HasPage(sheet); sheet = sheetAfter(sheet))
            repeated([&] { printSheet(sheet, route); });
    } else {
        std::vector<DWORD> sheets;
        for (DWORD sheet = 1; sheet <= job.PageCount(); sheet = sheetAfter(sheet)) sheets.push_back(sheet);
        std::reverse(sheets.begin(), sheets.end());
        for (const DWORD sheet : sheets) repeated([&] { printSheet(sheet, route); });
    }
    cover(!route.ascending);
}

/// What the device can't print there begins a sheet of its own. Nothing is counted: sheets are printed while
/// the document is still being spooled.
bool PrintPass::hasBack(DWORD sheet) {
    if (imposition.booklet != Booklet::None) return true;
    const DWORD next = sheet + imposition.pagesPerSide;
    return spool.HasPage(next) && setup.ShareSheet(sheet, next);
}

DWORD PrintPass::sheetAfter(DWORD sheet) {
    return sheet + imposition.pagesPerSide * (hasBack(sheet) ? 2 : 1);
}

void PrintPass::printSheet(DWORD sheet, const Route& route) {
    const Side front = imposition.Front(sheet);
    orientationBefore = 0;
    if (route.fronts) {
        closeSheet(front.settingsPage);
        printSide(front, sheet, false);
    }
    if (!route.backs) return;
    const bool isLeaflet = imposition.booklet != Booklet::None && imposition.pageCount == 1 &&
                           job.settings.lastPageSimplex && !imposition.innerFirst;
    if (hasBack(sheet) && !(isLeaflet && route.fronts))
        printSide(imposition.Back(sheet), sheet, true);
    else if (!route.fronts)
        printEmptyBack(sheet);  // the sheet must pass all the same
    else if (!setup.NeedsEmptyBack())
        openSheet = sheet;
}

void PrintPass::printEmptyBack(DWORD sheet) {
    printSide({std::vector<DWORD>(imposition.pagesPerSide), sheet}, sheet, true);
}

/// What begins a sheet mustn't land on the back of the one before.
void PrintPass::closeSheet(DWORD next) {
    const DWORD open = std::exchange(openSheet, 0);
    if (open != 0 && setup.ShareSheet(open, next)) printEmptyBack(open);
}

/// The last sheet gets its empty back as well, unless that might come out alone.
void PrintPass::endStack(const Route& route) {
    if (route.ascending && !job.FitsOnOneSide() && !job.settings.lastSheetSimplex) closeSheet(openSheet);
    openSheet = 0;
}

void PrintPass::printSide(const Side& side, DWORD sheet, bool second) {
    setup.MeasurePages(side.pages);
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
            const bool otherWay = isLandscape(devmode) != (job.orientation == DMORIENT_LANDSCAPE);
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
    closeSheet(1);  // whose paper covers have
    setup.PrepareCover(front);
    job.ClearLayoutNotice();
    const int sides = job.duplex && !job.settings.manualDuplex ? 2 : 1;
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
    if (sheet == 1) return PageKind::First;
    return job.settings.lastPageSpecial && !spool.HasPage(sheetAfter(sheet)) ? PageKind::Last
                                                                             : PageKind::Other;
}

/// The rendering side's four orders are told as the reader sees the side, who turns the sheet with its pages.
PageOrder PrintPass::orderOf(const DEVMODEW* page) const {
    const DriverJobSettings& s = job.settings;
    const int count = static_cast<int>(imposition.pagesPerSide);
    const int wanted = imposition.booklet == Booklet::None && count > 1 ? s.nupOrder : 0;
    if (s.devmodeLayout) return {gridOf(count, job.IsSideWide()), wanted};
    return {gridOf(count, job.PagesLie() != isLandscape(page)), wanted};
}

Rotation PrintPass::rotationOf(bool second) const {
    const DriverJobSettings& s = job.settings;
    if (s.manualDuplex && !job.InPreviewPass())
        return turnsFirstSides() ? Rotation::HalfTurn : Rotation::None;
    if (second && imposition.booklet != Booklet::None && imposition.longEdge) return Rotation::OtherQuarter;
    return s.rotateHalf && s.halfTurnAllowed ? Rotation::HalfTurn : Rotation::None;
}

/// By hand, the paper comes back turned over one edge only; the first sides make up for the other one. So
/// for pages to be turned over the long edge, whose text runs as the arrows show:
///
///     first way     second way        as read
///      +-----+       +-----+      +-----+ +-----+
///      | < 1 |       | 2 > |      | 1 > | | 2 > |
///      +-----+       +-----+      +-----+ +-----+
bool PrintPass::turnsFirstSides() const {
    const DriverJobSettings& s = job.settings;
    if (!s.halfTurnAllowed) return false;
    const bool longEdge = (job.firstPageOrientation == DMORIENT_LANDSCAPE) == (s.shortEdgeBinding != 0);
    const bool wanted =
        setup.Pass() == HandPass::FirstSides && !s.bookletRequested && longEdge != job.PagesLie();
    return wanted != (s.rotateHalf != 0);
}
