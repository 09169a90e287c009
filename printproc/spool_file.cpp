/*
 * Reads the pages of a spooled document and plays them onto sheets through GDI's spool file
 * functions, throwing PassEnded where a call that the work depends on fails. The constructor opens
 * the file and its context, StartDocument comes before the sides, and each side runs from
 * StartSide through Play to EndSide. The settings last set up are remembered, so that a side with
 * equal ones needs no reset of the context.
 */
#include "spool_file.h"

#include <string>

namespace {

void require(bool done) {
    if (!done) throw PassEnded();
}

}  // namespace

SpoolFile::SpoolFile(ProcessorRecord& job, const WCHAR* jobName, const DEVMODEW* devmode)
    : record(job), inForce(devmode) {
    std::u16string name(jobName);
    file = GdiGetSpoolFileHandle(record.printerName.data(), inForce.get(), name.data());
    require(file != nullptr);
    context = GdiGetDC(file);
    // No destructor runs for an object whose constructor throws, so the handle has to be deleted
    // here.
    if (!context || !SetGraphicsMode(context, GM_ADVANCED) || !GetWorldTransform(context, &before)) {
        GdiDeleteSpoolFileHandle(file);
        throw PassEnded();
    }
    record.SetDeviceContext(context);
}

SpoolFile::~SpoolFile() {
    // The calls below may change the last error, which tells whoever catches PassEnded what
    // failed.
    const DWORD error = GetLastError();
    record.SetDeviceContext(nullptr);  // it goes with the file
    if (started) GdiEndDocEMF(file);
    SetWorldTransform(context, &before);
    GdiDeleteSpoolFileHandle(file);
    SetLastError(error);
}

void SpoolFile::StartDocument() {
    const DOCINFOW document = {sizeof document, record.documentName.c_str(), textOrNull(record.outputFile),
                               nullptr, 0};
    DOCINFOW copy = document;
    require(GdiStartDocEMF(file, &copy));
    started = true;
}

void SpoolFile::EndDocument() {
    // The flag is cleared before the call, so that the destructor doesn't end the document again
    // if this fails.
    if (std::exchange(started, false)) require(GdiEndDocEMF(file));
}

HANDLE SpoolFile::PageHandle(DWORD page) {
    if (page == 0) return nullptr;
    // A null handle is remembered like any other; page 0, with which lastPage starts, never gets
    // here.
    if (page == lastPage) return lastHandle;
    const HANDLE handle = GdiGetPageHandle(file, page, nullptr);
    require(handle || GetLastError() == ERROR_NO_MORE_ITEMS);
    lastPage = page;
    return lastHandle = handle;
}

DWORD SpoolFile::CountPages() {
    const DWORD pages = GdiGetPageCount(file);
    require(pages > 0);
    return pages;
}

const DEVMODEW* SpoolFile::DevmodeOf(DWORD page) {
    DEVMODEW* devmode = nullptr;
    require(GdiGetDevmodeForPage(file, page, &devmode, nullptr) && isUsable(devmode));
    return devmode;
}

void SpoolFile::SetUp(const DevmodeCopy& devmode) {
    if (!(devmode == inForce)) SetUpAgain(devmode);
}

void SpoolFile::SetUpAgain(const DevmodeCopy& devmode) {
    DevmodeCopy next = devmode;
    require(GdiResetDCEMF(file, next.get()));
    // Taken over only after the reset has succeeded, so inForce keeps describing the context if it
    // throws.
    inForce = std::move(next);
    require(SetGraphicsMode(context, GM_ADVANCED) != 0);  // a reset context is a plain one
}

void SpoolFile::StartSide() {
    if (!record.MayContinue()) {
        SetLastError(ERROR_PRINT_CANCELLED);
        throw PassEnded();
    }
    require(GdiStartPageEMF(file));
}

void SpoolFile::EndSide(DWORD optimisation) {
    require(GdiEndPageEMF(file, optimisation));
}

void SpoolFile::Play(HANDLE page, RECT document, const RECT* border, const RECT* clip) {
    // What is sound of a damaged page is printed; the spooler tells the user about the rest.
    if (!GdiPlayPageEMF(file, page, &document, const_cast<RECT*>(border), const_cast<RECT*>(clip)))
        OutputDebugStringW(u"A page couldn't be played whole.\n");
}
