// The playback of spooled pages, as print processors call it.
#include <winbase.h>
#include <winsplp.h>

#include <cmath>

#include "draw/device.h"
#include "kernel/text.h"
#include "spooler/opened_printer.h"
#include "spooler/rendering/layout_wishes.h"
#include "spooler/rendering/played_page.h"
#include "spooler/rendering/print_log.h"
#include "spooler/rendering/sheet_printer.h"
#include "spooler/rendering/spooled_pages.h"
#include "spooler/rendering/watermark.h"

namespace platform::spooler {
namespace {

/// A job's document in the hands of a print processor. Its context goes with it.
struct SpoolFile : Object {
    // The members are made in the order they are declared, and the context needs the printer. The
    // reader keeps a pointer to this object, which must therefore stay where it is.
    SpoolFile(std::shared_ptr<Job> printed, std::shared_ptr<SheetPrinter> device)
        : job(std::move(printed)),
          printer(std::move(device)),
          context(draw::createContext(printer)),
          pages([this](auto&&... where) { return job->read(where...); }) {}
    // Runs before the members go, so the printer is still there while its context is deleted.
    ~SpoolFile() override { DeleteDC(context); }

    const std::shared_ptr<Job> job;
    const std::shared_ptr<SheetPrinter> printer;
    const HDC context;
    PageReader pages;
    // 0 stands for none, as GdiPlayPageEMF lets no page 0 through.
    DWORD loadedPage = 0;  // the tiles of a poster need it again and again
    std::vector<BYTE> loaded;
};

// Pages need no objects: their handles are numbers from here on, beyond those of objects.
constexpr std::uintptr_t kPageHandles = 0x80000000;

HANDLE handleOfPage(DWORD page) {
    // Page 3 becomes 0x80000003, and GdiPlayPageEMF subtracts the same number again. Nothing has
    // to be freed.
    return reinterpret_cast<HANDLE>(kPageHandles + page);
}

BOOL answered(DWORD error) {
    // Success leaves the thread's last error untouched.
    if (error != ERROR_SUCCESS) SetLastError(error);
    return error == ERROR_SUCCESS;
}

/// Does the work with the spool file; a failure means that the job was cancelled, unless it says more.
template <class Work>
BOOL withSpoolFile(HANDLE handle, Work work) {
    const auto file = objectOf<SpoolFile>(handle);
    return answered(file ? work(*file) : ERROR_INVALID_HANDLE);
}

DWORD positive(int answer) {
    // GDI's calls for documents and pages answer with 0 or less when they fail.
    return answer > 0 ? ERROR_SUCCESS : ERROR_PRINT_CANCELLED;
}

/// The document can't be read on: a job that ends here isn't printed.
DWORD reportDamage(SpoolFile& file, DWORD error) {
    // Other errors pass through without a report, since they needn't mean damage.
    if (error == ERROR_INVALID_DATA) file.job->report(u"The document in the spool folder is damaged.");
    return error;
}

std::optional<RECT> shownRect(const RECT* area) {
    // Four times -1 means no rectangle, just like a null pointer.
    const bool none =
        !area || (area->left == -1 && area->top == -1 && area->right == -1 && area->bottom == -1);
    return none ? std::nullopt : std::optional(*area);
}

/// Upright on the sheet, whatever the page's transform is, with the context's pen and brush.
void drawBorder(HDC context, const RECT& border) {
    // Saving and restoring brings back the page's transform, which the border must not follow.
    const int saved = SaveDC(context);
    ModifyWorldTransform(context, nullptr, MWT_IDENTITY);
    Rectangle(context, border.left, border.top, border.right, border.bottom);
    RestoreDC(context, saved);
}

/// Upright as well.
void clipTo(HDC context, const RECT& area) {
    // Regions are in device pixels, which no transform touches. RGN_AND only narrows what is
    // already clipped, and GDI works with a copy, so the region can go at once.
    const HRGN region = CreateRectRgn(area.left, area.top, area.right, area.bottom);
    ExtSelectClipRgn(context, region, RGN_AND);
    DeleteObject(region);
}

/// Processors turn pages a hair less than half, which some devices need. This one prints them straight.
void straighten(XFORM& world) {
    constexpr FLOAT kHair = 0.01F;
    // An eM12 of 0.005 beside an eM11 of 1 is cleared. At a quarter turn eM11 is the small one, so
    // that page stays as it is.
    if (std::abs(world.eM12) < kHair * std::abs(world.eM11)) world.eM12 = world.eM21 = 0;
}

/// Somebody pushes the stack back as it came out, which turns the sheets over their short edge. Turned over
/// the long one, they show their first sides the other way up.
void turnRound(PlayedPage& page, const RECT& side) {
    // Each point (x, y) goes to (right - x, bottom - y), which is half a turn round the middle of
    // a side that begins at 0, 0.
    XFORM& world = page.world;
    world = {
        -world.eM11, -world.eM12, -world.eM21, -world.eM22, side.right - world.eDx, side.bottom - world.eDy};
    // Left and right change places so that the rectangle stays in order: 100 to 300 on a side of
    // 1000 becomes 700 to 900.
    for (auto* const area : {&page.border, &page.clip})
        if (*area)
            *area = RECT{side.right - (*area)->right, side.bottom - (*area)->bottom,
                         side.right - (*area)->left, side.bottom - (*area)->top};
}

void placeByDriver(HDC context, const SheetSettings& settings, PlayedPage& page) {
    const XFORM placed = placedByDriver(settings, page.world);
    // The clip moves with the page by whole pixels but isn't scaled. It must be done before
    // page.world is overwritten, as the difference is taken from it.
    if (page.clip)
        OffsetRect(&*page.clip, static_cast<int>(placed.eDx - page.world.eDx),
                   static_cast<int>(placed.eDy - page.world.eDy));
    page.world = placed;
    // GDI accepts a world transform only in the advanced mode.
    SetGraphicsMode(context, GM_ADVANCED);
    SetWorldTransform(context, &placed);
}

void logPlay(SpoolFile& file, const PlayedPage& play) {
    writePrintLog(file.job->ticket().id, [&](PrintLog& log) {
        // The page joins the side begun last; before the first side there is nowhere to put it.
        if (!log.sides.empty()) log.sides.back().pages.push_back(play);
    });
}

// Prints one page on the current side, in the place the print processor set as the context's
// transform. The page is looked up and loaded first, its place is worked out next, and only then
// is anything drawn.
DWORD play(SpoolFile& file, DWORD page, const RECT* document, const RECT* border, const RECT* clip) {
    const HDC context = file.context;
    SheetPrinter& printer = *file.printer;
    const RECT whole = {0, 0, printer.capability(HORZRES), printer.capability(VERTRES)};
    PlayedPage played{page, document ? *document : whole, shownRect(border), shownRect(clip), {}};
    if (!GetWorldTransform(context, &played.world)) return ERROR_PRINT_CANCELLED;
    if (const DWORD error = file.pages.find(page); error != ERROR_SUCCESS) return error;
    // A page played again is taken from memory, with its text already black; changing it once is
    // enough.
    if (std::exchange(file.loadedPage, page) != page) {
        file.loaded = file.pages.metafile(page);
        if (printer.settings().format.inks.blackText) printTextInBlack(file.loaded);
    }
    played.watermarked = printer.watermarkDue(page);
    // Comes before turnRound and the driver's placing, so both work with the straight transform.
    straighten(played.world);
    played.turnedRound = printer.turnsRound();
    if (played.turnedRound) turnRound(played, whole);

    printer.beginPlaying(page);
    // Drawn before the driver moves the page and outside the clip, so neither affects the border.
    if (played.border) drawBorder(context, *played.border);
    // The driver's transform and the clip last for this page only; the print processor finds its
    // own again afterwards.
    const int saved = SaveDC(context);
    placeByDriver(context, printer.settings(), played);
    logPlay(file, played);
    if (played.clip) clipTo(context, *played.clip);
    // Drawn before the page, so its contents come to lie over the watermark.
    if (played.watermarked)
        drawWatermark(context, printer.settings().block->watermark, played.document, whole.right);
    const Played result = playPage(context, file.loaded, played.document);
    RestoreDC(context, saved);
    printer.endPlaying();
    if (result == Played::Whole) return ERROR_SUCCESS;
    // Only an unreadable page is reported by its number, but anything less than a whole one counts
    // as invalid data.
    if (result == Played::Unreadable)
        file.job->report(u"Page " + toUtf16(std::to_string(page)) + u" of the document is damaged.");
    return ERROR_INVALID_DATA;
}

}  // namespace
}  // namespace platform::spooler

using namespace platform;
using namespace platform::spooler;

HANDLE GdiGetSpoolFileHandle(LPWSTR, LPDEVMODEW devmode, LPWSTR document) {
    const PrinterName name = PrinterName::parse(viewOf(document));
    // The document's name must be one that names a job; a plain printer's name is refused like an
    // unknown job.
    auto job = name.use == PrinterName::Use::Job ? findJob(name.job) : nullptr;
    if (!job) {
        SetLastError(ERROR_INVALID_PRINTER_NAME);
        return nullptr;
    }
    // Copies the job's pointer, since the next line moves it into the spool file.
    auto printer = std::make_shared<SheetPrinter>(job, devmode);
    return handleFor<HANDLE>(std::make_shared<SpoolFile>(std::move(job), std::move(printer)));
}

BOOL GdiDeleteSpoolFileHandle(HANDLE handle) {
    return withSpoolFile(handle, [&](SpoolFile&) {
        // The context is deleted along with the spool file, so one got from GdiGetDC must not be
        // used after this.
        removeObject(reinterpret_cast<std::uintptr_t>(handle));
        return ERROR_SUCCESS;
    });
}

DWORD GdiGetPageCount(HANDLE handle) {
    DWORD pages = 0;
    const BOOL counted = withSpoolFile(handle, [&](SpoolFile& file) {
        // The log notes that the processor asked, even if counting then fails and the answer is 0.
        writePrintLog(file.job->ticket().id, [](PrintLog& log) { log.countedPages = true; });
        return reportDamage(file, file.pages.count(pages));
    });
    return counted ? pages : 0;
}

HDC GdiGetDC(HANDLE handle) {
    const auto file = objectOf<SpoolFile>(handle);
    // The context still belongs to the spool file, which deletes it; the caller must not.
    return file ? file->context : nullptr;
}

HANDLE GdiGetPageHandle(HANDLE handle, DWORD page, LPDWORD type) {
    // Looks the page up first, so that a handle is given only for a page that was found.
    const BOOL found =
        withSpoolFile(handle, [&](SpoolFile& file) { return reportDamage(file, file.pages.find(page)); });
    if (!found) return nullptr;
    if (type) *type = EMF_PP_NORMAL;
    return handleOfPage(page);
}

BOOL GdiGetDevmodeForPage(HANDLE handle, DWORD page, PDEVMODEW* current, PDEVMODEW* last) {
    return withSpoolFile(handle, [&](SpoolFile& file) -> DWORD {
        if (!current) return ERROR_INVALID_PARAMETER;
        if (const DWORD error = reportDamage(file, file.pages.find(page)); error != ERROR_SUCCESS)
            return error;
        *current = file.pages.devmode(page);
        // Page 1 has none before it and gets its own settings as the last ones, so comparing the
        // two shows no change there.
        if (last) *last = file.pages.devmode(std::max<DWORD>(page - 1, 1));
        return *current ? ERROR_SUCCESS : ERROR_INVALID_DATA;
    });
}

BOOL GdiResetDCEMF(HANDLE handle, PDEVMODEW devmode) {
    return withSpoolFile(handle, [&](SpoolFile& file) {
        return ResetDCW(file.context, devmode) ? ERROR_SUCCESS : ERROR_PRINT_CANCELLED;
    });
}

BOOL GdiStartDocEMF(HANDLE handle, DOCINFOW* document) {
    return withSpoolFile(handle,
                         [&](SpoolFile& file) { return positive(StartDocW(file.context, document)); });
}

BOOL GdiEndDocEMF(HANDLE handle) {
    return withSpoolFile(handle, [](SpoolFile& file) { return positive(EndDoc(file.context)); });
}

BOOL GdiStartPageEMF(HANDLE handle) {
    return withSpoolFile(handle, [](SpoolFile& file) {
        // Handed over before each page starts, so the printer knows the document's first page by
        // the time a side begins. Skipped where that page has no settings.
        if (const DEVMODEW* const first = file.pages.devmode(1)) file.printer->setFirstPage(*first);
        return positive(StartPage(file.context));
    });
}

BOOL GdiEndPageEMF(HANDLE handle, DWORD) {
    return withSpoolFile(handle, [](SpoolFile& file) { return positive(EndPage(file.context)); });
}

BOOL GdiPlayPageEMF(HANDLE handle, HANDLE page, RECT* document, RECT* border, RECT* clip) {
    return withSpoolFile(handle, [&](SpoolFile& file) -> DWORD {
        const auto number = reinterpret_cast<std::uintptr_t>(page);
        // Refuses handles of objects and the bare base, which would be page 0. The upper limit
        // keeps the cast to DWORD from cutting anything off.
        if (number <= kPageHandles || number > UINT32_MAX) return ERROR_INVALID_HANDLE;
        return play(file, static_cast<DWORD>(number - kPageHandles), document, border, clip);
    });
}
