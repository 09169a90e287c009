#include "job_state.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr double kMicrometresPerInch = 25400;

/// Whether two pages have the same size for the device.
bool samePaper(const DEVMODEW* first, const DEVMODEW* second) {
    const auto key = [](const DEVMODEW* page) {
        return std::array{page->dmOrientation, page->dmPaperSize,    page->dmPaperLength,
                          page->dmPaperWidth,  page->dmPrintQuality, page->dmYResolution};
    };
    const auto form = [](const DEVMODEW* page) {
        const DEVMODEW whole = publicPartOf(page);
        return std::u16string(whole.dmFormName, CCHFORMNAME);
    };
    return first == second || (key(first) == key(second) && form(first) == form(second));
}

template <class Block>
bool ask(HDC context, int code, Block& answer) {
    answer = {};
    if (ExtEscape(context, code, 0, nullptr, sizeof answer, reinterpret_cast<char*>(&answer)) > 0)
        return true;
    answer = {};
    return false;
}
template <class Block>
bool tell(HDC context, int code, const Block& notice) {
    return ExtEscape(context, code, sizeof notice, reinterpret_cast<const char*>(&notice), 0, nullptr) > 0;
}

}  // namespace

bool isLandscape(const DEVMODEW* devmode) {
    return devmode->dmOrientation == DMORIENT_LANDSCAPE;
}

void setPaperSize(DevmodeCopy& devmode, SHORT paper) {
    if (devmode->dmPaperSize == paper) return;
    devmode.set(&DEVMODEW::dmPaperSize, paper, DM_PAPERSIZE);
    devmode->dmFields &= ~(DM_PAPERLENGTH | DM_PAPERWIDTH | DM_FORMNAME);
}

CJobState::CJobState(ProcessorRecord& record, const DEVMODEW* devmode)
    : processor(record), givenDevmode(devmode) {}

bool CJobState::SendEscape(int code) {
    const HDC context = spool->Context();
    switch (code) {
        case escape::kJobSettings:
            if (ask(context, code, settings)) return true;
            answerWithDefaults();
            return false;
        case escape::kPrintableArea:
            return ask(context, code, printableArea);
        case escape::kSheetCount:
            fillSheetCount();
            return tell(context, code, sheetCount);
        case escape::kSheetLayout:
            return tell(context, code, layout);
        case escape::kWatermarkText:
        case escape::kNoWatermark:
            return ExtEscape(context, code, 0, nullptr, 0, nullptr) > 0;
        case escape::kPageSettings: {
            const bool answered = ask(context, code, pageSettings);
            takePageSettings();
            return answered;
        }
        default:
            return false;
    }
}

/// What a rendering side that says nothing is taken to want: the pages as the document has them.
void CJobState::answerWithDefaults() {
    const auto source = static_cast<std::int32_t>(jobDevmode->dmDefaultSource);
    const auto media = static_cast<std::int32_t>(jobDevmode.value(&DEVMODEW::dmMediaType));
    const DWORD differing = jobAttributes.dwJobPageOrderFlags ^ jobAttributes.dwDrvPageOrderFlags;
    settings = {};
    settings.deviceMode = kPcl5;
    settings.bookletRequested = (differing & BOOKLET_PRINT) != 0;
    settings.targetPaperSize = jobDevmode->dmPaperSize;
    settings.scalePercent = 100;
    settings.evenSidesFirst = 1;
    // The document asks for an edge of the paper; this one is that of the pages as they are read.
    const bool readAcross =
        isLandscape(jobDevmode.get()) != pagesUsuallyLie(jobAttributes.dwJobNumberOfPagesPerSide);
    settings.shortEdgeBinding = (jobDevmode->dmDuplex == DMDUP_HORIZONTAL) != readAcross;
    for (auto place : {&DriverJobSettings::firstPageSource, &DriverJobSettings::otherPagesSource,
                       &DriverJobSettings::lastPageSource, &DriverJobSettings::backCoverSource,
                       &DriverJobSettings::frontCoverSource, &DriverJobSettings::firstPassSource,
                       &DriverJobSettings::secondPassSource})
        settings.*place = source;
    for (auto place : {&DriverJobSettings::firstPageMedia, &DriverJobSettings::otherPagesMedia,
                       &DriverJobSettings::lastPageMedia, &DriverJobSettings::backCoverMedia,
                       &DriverJobSettings::frontCoverMedia})
        settings.*place = media;
    std::fill(std::begin(settings.posterTiles), std::end(settings.posterTiles), 1);
}

void CJobState::takePageSettings() {
    settings.copiesFromDriver = pageSettings.copiesFromDriver;
    settings.driverMode2 = pageSettings.driverMode2;
    settings.previewWord = pageSettings.previewWord;
    settings.previewMode = pageSettings.previewMode;
    settings.answerWord5 = pageSettings.answerWord5;
    settings.answerWord6 = pageSettings.answerWord6;
    settings.halfTurnAllowed = pageSettings.halfTurnAllowed;
    settings.lastPageSimplex = pageSettings.lastPageSimplex;
    settings.lastSheetSimplex = pageSettings.lastSheetSimplex;
    settings.edgeToEdge = pageSettings.edgeToEdge;
    settings.imageBoxTurn = pageSettings.imageBoxTurn;
    settings.imageBoxCentre = pageSettings.imageBoxCentre;
    settings.unprintableLeft = pageSettings.unprintableLeft;
    settings.unprintableTop = pageSettings.unprintableTop;
    settings.marginWord = pageSettings.marginWord;
    settings.mmMarginsOn = pageSettings.mmMarginsOn;
    settings.oddPagesSpecial = pageSettings.oddPagesSpecial;
}

void CJobState::fillSheetCount() {
    const DWORD perSheet = 2 * std::max<DWORD>(pagesPerSheet, 1);
    DWORD sheets = (pageCount + perSheet - 1) / perSheet;
    if (settings.specialFirstPage) sheets += (settings.backCover != 0) + (settings.frontCover != 0);
    sheetCount.driverMode2 = settings.driverMode2;
    sheetCount.previewMode = settings.previewMode;
    sheetCount.printPass = !previewPending;
    sheetCount.renderResolution = settings.renderResolution;
    sheetCount.answerWord5 = settings.answerWord5;
    sheetCount.copies = static_cast<std::int32_t>(copies);
    sheetCount.answerWord6 = settings.answerWord6;
    sheetCount.manualDuplex = settings.manualDuplex;
    sheetCount.firstPageOrientation = firstPageOrientation;
    sheetCount.sheets = static_cast<std::int32_t>(sheets * copies);
    sheetCount.pageCount = static_cast<std::int32_t>(pageCount);
}

void CJobState::ClearLayoutNotice() {
    if (!settings.watermarkOn) return;
    layout.printableWidth = layout.printableHeight = layout.physicalWidth = layout.physicalHeight = 0;
    layout.pageCount = layout.cellTurned = layout.imageBoxTurned = 0;
    layout.scaleFactor = 0;
    std::fill(std::begin(layout.cells), std::end(layout.cells), CellRecord{});
}

DWORD CJobState::PageCount() {
    if (pageCount == 0) pageCount = spool->CountPages();
    return pageCount;
}

int CJobState::PageRepeatCount() const {
    if (settings.driverMode2 != 1 || InPreviewPass()) return 1;
    return settings.copiesFromDriver < 0 ? 2 : std::max(settings.copiesFromDriver, 1);
}

bool CJobState::IsPageLargerThanTarget(const DEVMODEW* devmode) const {
    if (settings.targetWidthUm <= 0 || settings.targetHeightUm <= 0) return false;
    const HDC context = spool->Context();
    const double scale = devmode->dmScale > 0 ? devmode->dmScale / 100.0 : 1;
    // A sheet is rounded to whole pixels: one more than the target has is no larger sheet.
    const auto exceeds = [&](int physical, int offset, int printable, int resolution, std::int32_t target) {
        const int pixels = GetDeviceCaps(context, physical);
        const double unit = kMicrometresPerInch * scale / std::max(GetDeviceCaps(context, resolution), 1);
        double size = pixels * unit;
        if (settings.edgeToEdge == 1 && GetDeviceCaps(context, offset) > 0 && pixels > 0)
            size *= static_cast<double>(GetDeviceCaps(context, printable)) / pixels;
        return size > target + unit;
    };
    std::int32_t width = settings.targetWidthUm, height = settings.targetHeightUm;
    if (isLandscape(devmode)) std::swap(width, height);
    return exceeds(PHYSICALWIDTH, PHYSICALOFFSETX, HORZRES, LOGPIXELSX, width) ||
           exceeds(PHYSICALHEIGHT, PHYSICALOFFSETY, VERTRES, LOGPIXELSY, height);
}

/// Its width and height, in units that both axes share.
static std::pair<double, double> sheetSize(HDC context) {
    return {static_cast<double>(GetDeviceCaps(context, PHYSICALWIDTH)) *
                std::max(GetDeviceCaps(context, LOGPIXELSY), 1),
            static_cast<double>(GetDeviceCaps(context, PHYSICALHEIGHT)) *
                std::max(GetDeviceCaps(context, LOGPIXELSX), 1)};
}

bool CJobState::IsSideWide() const {
    const auto [width, height] = sheetSize(spool->Context());
    return width > height;
}

bool CJobState::PagesLie() const {
    if (settings.devmodeLayout) return false;
    if (placedPerSide != pagesPerSheet)
        return settings.deviceMode == kPostScript && pagesUsuallyLie(pagesPerSheet);
    const auto [width, height] = sheetSize(spool->Context());
    return pagesLie(static_cast<int>(placedPerSide), width, height);
}

const PageGeometry* CJobState::GeometryOf(const DEVMODEW* devmode, bool turned) const {
    for (const MeasuredPage& page : measuredPages)
        if (samePaper(page.devmode.get(), devmode)) return turned ? &page.turned : &page.upright;
    return nullptr;
}

void CJobState::measurePages() {
    measuredPages.clear();
    const DEVMODEW* last = nullptr;
    for (DWORD page = 1; page <= PageCount(); ++page) {
        const DEVMODEW* const devmode = spool->DevmodeOf(page);
        if (std::exchange(last, devmode) != devmode) MeasurePage(devmode);
    }
}

void CJobState::MeasurePage(const DEVMODEW* devmode) {
    if (GeometryOf(devmode, false)) return;
    MeasuredPage measured{DevmodeCopy(devmode), {}, {}};
    measured.upright = measure(measured.devmode);
    DevmodeCopy turned = measured.devmode;
    turned->dmOrientation = isLandscape(devmode) ? DMORIENT_PORTRAIT : DMORIENT_LANDSCAPE;
    measured.turned = measure(turned);
    measuredPages.push_back(std::move(measured));
}

PageGeometry CJobState::measure(const DevmodeCopy& devmode) {
    spool->SetUp(devmode);
    const HDC context = spool->Context();
    const int acrossX = GetDeviceCaps(context, LOGPIXELSX), acrossY = GetDeviceCaps(context, LOGPIXELSY);
    const int x = acrossX == acrossY ? 1 : acrossY, y = acrossX == acrossY ? 1 : acrossX;
    PageGeometry page;
    page.printableWidth = (GetDeviceCaps(context, DESKTOPHORZRES) - 1) * x;
    page.printableHeight = (GetDeviceCaps(context, DESKTOPVERTRES) - 1) * y;
    page.physicalWidth = static_cast<double>(GetDeviceCaps(context, PHYSICALWIDTH)) * x;
    page.physicalHeight = static_cast<double>(GetDeviceCaps(context, PHYSICALHEIGHT)) * y;
    page.leftMargin = GetDeviceCaps(context, PHYSICALOFFSETX) * x;
    page.topMargin = GetDeviceCaps(context, PHYSICALOFFSETY) * y;
    if (HasDriverArea() && SendEscape(escape::kPrintableArea)) {
        page.printableWidth = printableArea.printableWidth * x;
        page.printableHeight = printableArea.printableHeight * y;
        page.leftMargin = printableArea.leftMargin * x;
        page.topMargin = printableArea.topMargin * y;
    }
    return page;
}
