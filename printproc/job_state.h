// What a job of pages is to look like on paper: its own settings, those of the driver's rendering side, and
// what follows from both.
#pragma once

#include <optional>
#include <vector>

#include "escape_blocks.h"
#include "sheet_order.h"
#include "spool_file.h"

/// A page's own size, in units that both axes share.
struct PageGeometry {
    LONG printableWidth = 0;
    LONG printableHeight = 0;
    double physicalWidth = 0;
    double physicalHeight = 0;
    LONG leftMargin = 0;
    LONG topMargin = 0;
};

class CJobState {
public:
    CJobState(ProcessorRecord& record, const DEVMODEW* devmode);

    /// Finds out everything anew; a job with a preview has two passes. False: the job can't be printed.
    /// Throws PassEnded.
    bool BeginPass(SpoolFile& spooled);

    // --- the rendering side
    /// One of the escapes that send or receive a block of this object. False when it isn't answered.
    bool SendEscape(int code);
    /// At the start of each side.
    void ClearLayoutNotice();

    // --- questions
    DWORD PageCount();                                  // waits until all pages are spooled
    DWORD KnownPageCount() const { return pageCount; }  // 0 until somebody has counted
    bool InPreviewPass() const { return settings.previewMode == 1 && previewPending; }
    /// Wide printers go further than others.
    bool ScalesPages() const {
        return settings.scalePercent >= 25 && settings.scalePercent <= 1000 && settings.scalePercent != 100;
    }
    /// The rendering side tells the printable area; otherwise the device context does.
    bool HasDriverArea() const { return settings.printableAreaAsk != 0 || settings.printableAreaMode == 1; }
    /// How often each side is played, for devices that need several runs for one.
    int PageRepeatCount() const;
    /// Pages that make up one side, whoever places them.
    DWORD PagesPerSide() const { return driverPagesPerSheet != 1 ? driverPagesPerSheet : pagesPerSheet; }
    bool FitsOnOneSide() { return !spool->HasPage(PagesPerSide() + 1); }
    bool IsPageLargerThanTarget(const DEVMODEW* devmode) const;
    /// The side in work, as it is printed.
    bool IsSideWide() const;
    /// Pages lie on their side there; a PostScript driver that gathers them itself turns two and six.
    bool PagesLie() const;
    /// Null for a page that wasn't measured. `turned`: as if it had the other orientation.
    const PageGeometry* GeometryOf(const DEVMODEW* devmode, bool turned) const;
    /// Sets the device context up for it, so no side may be open.
    void MeasurePage(const DEVMODEW* devmode);

    // --- the job
    ProcessorRecord& processor;
    SpoolFile* spool = nullptr;
    DevmodeCopy jobDevmode;      // with the copies that are really made
    DevmodeCopy currentDevmode;  // of the first sheet
    ATTRIBUTE_INFO_3 jobAttributes{};
    bool previewPending = true;

    DWORD pagesPerSheet = 1;
    DWORD driverPagesPerSheet = 1;
    DWORD placedPerSide = 1;  // by this processor; 1 when the driver gathers pages itself
    DWORD copies = 1;
    DWORD copiesPerPass = 1;  // that the device makes
    bool reverseOrder = false;
    bool noBorders = true;
    bool duplex = false;
    int duplexBinding = 0;  // over which the printer turns the paper: 1 its long edge, 2 its short one
    bool collate = false;
    bool bannerForm = false;
    DWORD endPageOptimization = 0;
    SHORT firstPageOrientation = DMORIENT_PORTRAIT;
    SHORT orientation = DMORIENT_PORTRAIT;  // of the side in work
    /// All sides of a booklet lie alike; none: each side lies as its first page does.
    std::optional<SHORT> bookletOrientation;
    /// The paper of all sheets that hold several pages; none: that of page 1.
    std::optional<SHORT> firstPagePaperSize;
    HandTurnedOrder handTurned;

    // --- blocks of the rendering side, which are packed and could lie anywhere
    alignas(4) DriverJobSettings settings{};
    alignas(4) PageSettingsAnswer pageSettings{};
    alignas(4) PrintableAreaAnswer printableArea{};
    alignas(4) SheetCountNotice sheetCount{};
    alignas(4) SheetLayoutNotice layout{};

    // --- the mark on the last sheet, which spans copies and the tiles of a poster
    DWORD copyCounter = 0;
    bool sheetCounted = false;
    bool lastMarkOwed = false;

    // --- paper wider than the device takes
    LONG wantedPaperWidth = 0;  // tenths of a millimetre
    bool paperWidthClamped = false;

private:
    struct MeasuredPage {
        DevmodeCopy devmode;
        PageGeometry upright, turned;
    };

    // The steps of BeginPass, in their order.
    void takeCopies();
    bool readJobAttributes();
    void askForSettings();
    bool applyAttributes();
    void applyBooklet();
    void applyDirection();
    void countPagesIfNeeded();
    void findFirstPageSource();
    void setUpHandTurning();
    void fitLargePages();
    void measurePages();
    void markLastSheet();
    void tellSheetCount();
    void setFirstSheetDuplex();
    void findBookletOrientation();

    void answerWithDefaults();
    void takePageSettings();
    void fillSheetCount();
    SHORT targetForLargePage(const DEVMODEW* page) const;
    PageGeometry measure(const DevmodeCopy& devmode);
    int duplexOfFirstSheet() const;

    const DevmodeCopy givenDevmode;
    DWORD pageCount = 0;
    std::vector<MeasuredPage> measuredPages;  // one for each kind of page
};

bool isLandscape(const DEVMODEW* devmode);
/// Another paper than the document's. What named the old one goes.
void setPaperSize(DevmodeCopy& devmode, SHORT paper);
/// The short form of a media type in a paper source: codes from here on.
inline constexpr int kMediaInSource = 1000;
