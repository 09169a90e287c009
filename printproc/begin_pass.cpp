// What a job finds out before it prints its first sheet. Each step leans on those before it.
#include <algorithm>
#include <utility>

#include "cells.h"
#include "job_state.h"
#include "spooler_query.h"
#include "text.h"

namespace {

bool hasFlag(const DEVMODEW* devmode, DWORD flag) {
    return (devmode->dmFields & flag) != 0;
}
bool isCollated(const DEVMODEW* devmode) {
    return hasFlag(devmode, DM_COLLATE) && fieldOf(devmode, &DEVMODEW::dmCollate) == DMCOLLATE_TRUE;
}

/// Sheets that some devices must be told of in advance.
bool isLargeCustomPage(const DEVMODEW* devmode) {
    constexpr SHORT kLength = 1524, kWidth = 1016;  // tenths of a millimetre
    // Both sides must exceed their limit: 1600 by 1100 counts as large, 1600 by 1000 doesn't.
    return devmode->dmPaperSize == 0 && devmode->dmPaperLength > kLength && devmode->dmPaperWidth > kWidth;
}

}  // namespace

// Prepares one run over the spooled pages and may be called again for the same job, as after a
// preview, so the marks of an earlier run are cleared first. False when no copies remain, the
// attributes can't be read, or the pages can't be arranged on a side.
bool CJobState::BeginPass(SpoolFile& spooled) {
    spool = &spooled;
    copyCounter = 0;
    sheetCounted = lastMarkOwed = paperWidthClamped = false;
    firstPagePaperSize.reset();
    sheetCount = {};
    layout = {};

    takeCopies();
    if (copies == 0 || !readJobAttributes()) return false;
    askForSettings();
    if (!applyAttributes()) return false;
    findFirstPageSource();
    // This works out reverseOrder afresh, so it must follow applyAttributes, and also
    // findFirstPageSource, which still goes by the earlier value.
    if (settings.manualDuplex) setUpHandTurning();
    fitLargePages();
    // A booklet that isn't fitted yet is fitted to the job's own paper. This has to stand before
    // measurePages and before the percentage is reset.
    if (settings.bookletRequested && !settings.fitToPaper) {
        settings.fitToPaper = settings.fitScaled = 1;
        settings.targetPaperSize = jobDevmode->dmPaperSize;
    }
    findBookletOrientation();
    // Sharing a side or fitting to the paper settles the size, so a percentage of the user's no
    // longer applies.
    if (pagesPerSheet != 1 || settings.fitToPaper) settings.scalePercent = 100;
    if (!settings.specialFirstPage) settings.backCover = settings.frontCover = 0;
    if (settings.fitToPaper) measurePages();
    markLastSheet();
    tellSheetCount();
    // The page's own DEVMODE lacks the resolution that readJobAttributes may have put into
    // jobDevmode, so those two fields are carried over.
    currentDevmode = DevmodeCopy(spool->DevmodeOf(1));
    currentDevmode->dmPrintQuality = jobDevmode->dmPrintQuality;
    currentDevmode->dmYResolution = jobDevmode->dmYResolution;
    if (settings.collateWhenAlone == 1 && !settings.manualDuplex && !spool->HasPage(2)) {
        collate = true;
        jobDevmode.set(&DEVMODEW::dmCollate, DMCOLLATE_TRUE, DM_COLLATE);
    }
    setFirstSheetDuplex();
    return true;
}

/// The first page knows what the user chose last. The queue may ask for copies of its own.
void CJobState::takeCopies() {
    constexpr DWORD kMostCopies = 32767;
    // Starting from the given DEVMODE matters in a second pass: jobDevmode already holds the
    // product with the queue's copies, which would otherwise be multiplied in again.
    jobDevmode = givenDevmode;
    const DEVMODEW* const first = spool->DevmodeOf(1);
    firstPageOrientation = orientation = first->dmOrientation;
    if (hasFlag(first, DM_COPIES)) jobDevmode.set(&DEVMODEW::dmCopies, first->dmCopies, DM_COPIES);
    if (hasFlag(first, DM_COLLATE))
        jobDevmode.set(&DEVMODEW::dmCollate, fieldOf(first, &DEVMODEW::dmCollate), DM_COLLATE);
    // A negative number counts as 0, on which BeginPass gives up; a missing field means one copy.
    const DWORD chosen = hasFlag(jobDevmode.get(), DM_COPIES) ? std::max<SHORT>(jobDevmode->dmCopies, 0) : 1;
    // Dividing first keeps the product within a SHORT and the multiplication from overflowing.
    // With 3 chosen and 20000 from the queue, 32767 / 3 = 10922 is taken, which makes 32766. Zero
    // is handled apart because it can't be a divisor.
    copies = chosen == 0 ? 0 : std::min(processor.copies, kMostCopies / chosen) * chosen;
    jobDevmode.set(&DEVMODEW::dmCopies, static_cast<SHORT>(copies), DM_COPIES);
}

bool CJobState::readJobAttributes() {
    const auto read = [&] {
        return GetJobAttributes(processor.printerName.data(), jobDevmode.get(), &jobAttributes) != FALSE;
    };
    if (!read()) return false;
    bool changed = false;
    if (isCollated(jobDevmode.get())) {
        // Collating sheets that are all alike would only cost time.
        const DWORD perSide = jobAttributes.dwDrvNumberOfPagesPerSide;
        // With several copies, sheets are alike when all pages fit on one side, such as 4 pages at
        // 4 per side. With one copy, collation goes when the driver shares sides or when only the
        // first page asked for it.
        const bool pointless =
            copies > 1 ? perSide >= PageCount() : perSide > 1 || !isCollated(givenDevmode.get());
        // No flag is needed here, as isCollated has just found DM_COLLATE set.
        if (pointless) jobDevmode.set(&DEVMODEW::dmCollate, DMCOLLATE_FALSE, 0);
        changed = pointless;
    }
    if (jobAttributes.dwColorOptimization != 0 &&
        (jobAttributes.dmPrintQuality != jobDevmode->dmPrintQuality ||
         jobAttributes.dmYResolution != jobDevmode->dmYResolution)) {
        jobDevmode->dmPrintQuality = jobAttributes.dmPrintQuality;
        jobDevmode->dmYResolution = jobAttributes.dmYResolution;
        changed = true;
    }
    // The attributes were derived from a DEVMODE that has changed since, so they are asked for
    // once more, and a failure then counts too.
    return !changed || read();
}

void CJobState::askForSettings() {
    SendEscape(escape::kJobSettings);
    // Only a rendering side that tells its printable area has one.
    if (HasDriverArea() && !SendEscape(escape::kPrintableArea))
        settings.printableAreaMode = settings.printableAreaAsk = 0;
    const bool deviceMakesNone = settings.deviceMode == kPcl3 && settings.deviceCopiesOff &&
                                 !settings.collateWhenAlone &&
                                 jobDevmode.value(&DEVMODEW::dmCollate) == DMCOLLATE_FALSE;
    // applyAttributes turns this into copiesPerPass = 1. It can only be set after
    // readJobAttributes, whose calls fill the whole structure.
    if (deviceMakesNone) jobAttributes.dwDrvNumberOfCopies = 1;
}

bool CJobState::applyAttributes() {
    pagesPerSheet = jobAttributes.dwJobNumberOfPagesPerSide;
    driverPagesPerSheet = jobAttributes.dwDrvNumberOfPagesPerSide;
    copies = jobAttributes.dwJobNumberOfCopies;
    copiesPerPass = std::max<DWORD>(jobAttributes.dwDrvNumberOfCopies, 1);
    if (copies == 0) return false;
    const DEVMODEW whole = publicPartOf(jobDevmode.get());
    bannerForm = textIn(whole.dmFormName).find(u"Banner") != std::u16string_view::npos;
    collate = isCollated(jobDevmode.get());
    duplex = isTwoSided(jobDevmode.get());
    applyDirection();
    if (settings.bookletRequested) applyBooklet();

    // If the driver already puts several pages on a side, only one is placed here. A job of 4 per
    // side gives 4 with a driver value of 1, and 1 with a driver value of 4.
    placedPerSide = driverPagesPerSheet == 1 ? pagesPerSheet : 1;
    const bool knownOrder = settings.nupOrder >= 0 && settings.nupOrder <= 3;
    if (!canShareSide(static_cast<int>(placedPerSide)) || (pagesPerSheet > 1 && !knownOrder)) return false;
    noBorders = placedPerSide == 1 || !settings.pageBorders;
    endPageOptimization =
        jobAttributes.dwColorOptimization == COLOR_OPTIMIZATION && !duplex && pagesPerSheet == 1
            ? EMF_PP_COLOR_OPTIMIZATION
            : 0;
    // The test for counting reads reverseOrder, noBorders, copies and pagesPerSheet, so it waits
    // until they are settled.
    countPagesIfNeeded();
    // When one side holds the whole document there is nothing to turn, such as 2 pages at 2 per
    // side.
    if (settings.manualDuplex && settings.singleSheetCheck && !settings.bookletRequested &&
        pagesPerSheet >= PageCount())
        settings.manualDuplex = 0;
    return true;
}

void CJobState::applyDirection() {
    const bool driverReverses = (jobAttributes.dwDrvPageOrderFlags & REVERSE_PRINT) != 0;
    // Only a difference between job and driver calls for reversing here. If both say reverse, the
    // driver does it and the pages go out in their natural order.
    reverseOrder = ((jobAttributes.dwJobPageOrderFlags & REVERSE_PRINT) != 0) != driverReverses;
    duplexBinding = !duplex ? 0 : jobDevmode->dmDuplex == DMDUP_HORIZONTAL ? 2 : 1;
    // Clearing the toggle limits the last line of this method to one-sided and hand-turned jobs.
    if (duplex && !settings.manualDuplex) settings.reverseToggle = 0;
    if (duplex ? settings.reverseIfDuplexReverse && driverReverses : settings.reverseIfSimplex != 0)
        reverseOrder = !reverseOrder;
    if (settings.reverseToggle && !driverReverses) reverseOrder = !reverseOrder;
}

/// A booklet needs both sides of the paper.
void CJobState::applyBooklet() {
    if (!duplex && !settings.manualDuplex) settings.bookletRequested = 0;
    pagesPerSheet = settings.bookletRequested ? 2 : 1;
    // With the driver at 1, applyAttributes places both pages of a booklet side itself.
    driverPagesPerSheet = 1;
}

/// Counting waits for the whole document, so a job that only runs through its pages does without.
void CJobState::countPagesIfNeeded() {
    const DriverJobSettings& s = settings;
    const bool needed = s.specialFirstPage || s.bookletRequested || s.watermarkOn || s.manualDuplex ||
                        s.fitToPaper || s.answerWord5 || s.answerWord6 || s.printableAreaAsk ||
                        s.secondAreaWord || s.printableAreaMode == 1 || s.printableAreaMode == 2 ||
                        s.previewMode == 1 || reverseOrder || copies >= 2 ||
                        (pagesPerSheet != 1 && s.nupOrder != 0) ||
                        (s.deviceMode == kPostScript && pagesPerSheet > 1 && !noBorders);
    // The result isn't used; the call is made so that the pages are counted by now, and
    // tellSheetCount can look at all of them.
    if (needed) PageCount();
}

/// A document whose first page comes from another tray than the second has a special first page.
void CJobState::findFirstPageSource() {
    // A two-sided job in reverse order may get a special first page without having asked for one,
    // if its first two pages differ.
    const bool mayTurnOn = duplex && reverseOrder;
    if ((!settings.specialFirstPage && !mayTurnOn) || !spool->HasPage(2)) return;
    const DEVMODEW first = publicPartOf(spool->DevmodeOf(1)), second = publicPartOf(spool->DevmodeOf(2));
    const bool otherSource = first.dmDefaultSource != second.dmDefaultSource;
    const bool otherMedia = first.dmMediaType != second.dmMediaType;
    if (!otherSource && !otherMedia) return;
    const auto take = [&](const DEVMODEW& page, std::int32_t& source, std::int32_t& media) {
        if (otherMedia) media = static_cast<std::int32_t>(page.dmMediaType);
        if (!otherSource) return;
        // Values from kMediaInSource upwards carry a medium instead of a tray: kMediaInSource + 5
        // sets medium 5, overriding the one from dmMediaType, and leaves the source alone.
        if (page.dmDefaultSource >= kMediaInSource)
            media = page.dmDefaultSource - kMediaInSource;
        else
            source = page.dmDefaultSource;
    };
    take(second, settings.otherPagesSource, settings.otherPagesMedia);
    // Starting from the other pages' values makes the first page agree with them in whatever
    // doesn't differ. The last call then overwrites only the differing part, so it must come after
    // this.
    if (!settings.specialFirstPage) {
        settings.specialFirstPage = 1;
        settings.firstPageSource = settings.otherPagesSource;
        settings.firstPageMedia = settings.otherPagesMedia;
    }
    take(first, settings.firstPageSource, settings.firstPageMedia);
}

void CJobState::setUpHandTurning() {
    const bool driverReverses = (jobAttributes.dwDrvPageOrderFlags & REVERSE_PRINT) != 0;
    reverseOrder = (jobAttributes.dwJobPageOrderFlags & REVERSE_PRINT) != 0;
    if (!settings.evenSidesFirst && !settings.reverseIfDuplexReverse) reverseOrder = !reverseOrder;
    const bool firstInput = settings.stackingInputs[0] != 1;
    const bool secondInput = !driverReverses && !settings.reverseToggle && !settings.stackingInputs[1];
    handTurned = handTurnedOrder(settings.evenSidesFirst != 0, reverseOrder, firstInput, secondInput);
    if (collate) copiesPerPass = 1;
}

void CJobState::fitLargePages() {
    if (settings.targetWidthUm <= 0 || settings.targetHeightUm <= 0) return;
    const DevmodeCopy first(spool->DevmodeOf(1));
    spool->SetUp(first);
    if (!IsPageLargerThanTarget(first.get())) return;
    // A single page per side is shrunk onto a smaller paper, and several per side only get Letter
    // as their target. A job already fitted keeps the target it has, and a booklet with several
    // per side is left to BeginPass.
    if (PagesPerSide() == 1 && !settings.fitToPaper) {
        settings.fitToPaper = settings.fitScaled = 1;
        settings.targetPaperSize = targetForLargePage(first.get());
    } else if (PagesPerSide() != 1 && !settings.bookletRequested) {
        firstPagePaperSize = DMPAPER_LETTER;
        settings.targetPaperSize = DMPAPER_LETTER;
    }
}

/// That of most pages, or of the first one.
void CJobState::findBookletOrientation() {
    bookletOrientation.reset();
    if (!settings.bookletRequested) return;
    const DWORD pages = PageCount();
    DWORD alike = 0;
    for (DWORD page = 1; page <= pages; ++page)
        alike += spool->DevmodeOf(page)->dmOrientation == firstPageOrientation;
    const SHORT other = firstPageOrientation == DMORIENT_LANDSCAPE ? DMORIENT_PORTRAIT : DMORIENT_LANDSCAPE;
    // A tie goes to the first page: 2 alike of 4 keeps its orientation, 2 of 5 takes the other.
    bookletOrientation = 2 * alike >= pages ? firstPageOrientation : other;
}

/// The next smaller paper of the same family.
SHORT CJobState::targetForLargePage(const DEVMODEW* page) const {
    // Only one step is taken: size 66 becomes 8, although 8 itself would become 9.
    constexpr std::pair<SHORT, SHORT> kSmaller[] = {{8, 9}, {66, 8}, {24, 17}, {12, 9}};
    for (const auto& [large, smaller] : kSmaller)
        if (page->dmPaperSize == large) return smaller;
    const DEVMODEW whole = publicPartOf(page);
    if (textIn(whole.dmFormName) != u"8K") return DMPAPER_LETTER;
    const Printer printer(processor.printerName.c_str(), 0);
    DWORD count = 0;
    const auto forms = queryBlock<FORM_INFO_1W>([&](BYTE* buffer, DWORD bytes, DWORD* needed) {
        return EnumFormsW(printer.get(), 1, buffer, bytes, needed, &count);
    });
    // The names are tried in order of preference over the whole list, so the longer one wins even
    // if plain "16K" is listed earlier. Forms are numbered from 1, hence i + 1. A failed query
    // ends at Letter.
    for (const std::u16string_view wanted : {u"16K 7.75x10.75in.", u"16K"})
        for (DWORD i = 0; forms && i < count; ++i)
            if (textAt(forms.get()[i].pName) == wanted) return static_cast<SHORT>(i + 1);
    return DMPAPER_LETTER;
}

void CJobState::markLastSheet() {
    if (settings.lastSheetMarkAllowed != 1 || settings.lastSheetMark != 1) return;
    // A job of one page that is no poster gets no mark, and the setting is switched off with it.
    const bool several = settings.posterOn || spool->HasPage(2);
    sheetCount.lastMarks[0] = sheetCount.lastMarks[1] = several;
    settings.lastSheetMark = several;
}

void CJobState::tellSheetCount() {
    // Looking at all pages would wait for them, unless they are counted anyway.
    const DEVMODEW* last = nullptr;
    // Page 1 is looked at even when nothing has been counted, and the search stops at the first
    // large page.
    for (DWORD page = 1; page <= std::max<DWORD>(pageCount, 1) && !sheetCount.largePage; ++page) {
        const DEVMODEW* const devmode = spool->DevmodeOf(page);
        // Neighbouring pages often share one DEVMODE, so the same pointer isn't tested twice in a
        // row.
        if (std::exchange(last, devmode) != devmode) sheetCount.largePage = isLargeCustomPage(devmode);
    }
    layout.previewPass = previewPending;
    if (settings.manualDuplex || settings.answerWord5 || settings.lastSheetMarkAllowed ||
        sheetCount.largePage || settings.answerWord6 || settings.driverMode2 == 1 ||
        settings.previewMode == 1)
        SendEscape(escape::kSheetCount);
}

void CJobState::setFirstSheetDuplex() {
    const auto hasSecondSheet = [&] {
        // The first page that no longer fits on the first side: at 4 per side that is page 5.
        return spool->HasPage(settings.bookletRequested ? 2 : PagesPerSide() + 1);
    };
    if (copies > 1 && !settings.collateWhenAlone && !hasSecondSheet()) copiesPerPass = 1;
    if (settings.manualDuplex) {
        // The user turns the paper, so the device has to print each side as a sheet of its own.
        currentDevmode->dmDuplex = DMDUP_SIMPLEX;
    } else if (duplex && settings.deviceMode == kPcl3 && settings.lastPageSimplex && !hasSecondSheet()) {
        currentDevmode->dmDuplex = DMDUP_SIMPLEX;
        if (settings.printableAreaMode == 1) settings.printableAreaMode = 0;
    } else if (duplex) {
        spool->SetUp(currentDevmode);
        // The edge may differ from the one in jobDevmode, so duplexBinding is derived again from
        // what is chosen here. The SetUp below then puts it in force.
        currentDevmode->dmDuplex = static_cast<SHORT>(duplexOfFirstSheet());
        duplexBinding = currentDevmode->dmDuplex == DMDUP_HORIZONTAL ? 2 : 1;
    }
    spool->SetUp(currentDevmode);
    if (settings.deviceMode == kPcl3) SendEscape(escape::kPageSettings);
}

/// The edge over which the paper is turned, so that its back can be read as the user wants to turn the pages.
int CJobState::duplexOfFirstSheet() const {
    if (settings.bookletRequested) return DMDUP_HORIZONTAL;
    if (settings.shortEdgeBinding != 0 && settings.shortEdgeBinding != 1) return DMDUP_HORIZONTAL;
    // Upright paper with shortEdgeBinding 0 gives longEdge true, and so DMDUP_VERTICAL; landscape
    // paper, or a setting of 1, turns that round, and both together cancel out. Pages that lie on
    // the sheet swap the result once more.
    const bool longEdge = isLandscape(currentDevmode.get()) == (settings.shortEdgeBinding == 1);
    return longEdge != PagesLie() ? DMDUP_VERTICAL : DMDUP_HORIZONTAL;
}
