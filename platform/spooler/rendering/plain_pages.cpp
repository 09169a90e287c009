/*
 * Plays a job page by page through the spooler's GDI functions, within one document; any step that
 * fails, except the playing itself, makes the answer false.
 */
#include "spooler/rendering/plain_pages.h"

#include <winbase.h>
#include <winerror.h>

namespace platform::spooler {
namespace {

bool printPage(HANDLE file, DWORD number, HANDLE page) {
    PDEVMODEW devmode = nullptr, last = nullptr;
    // The first page is told apart because its last settings are its own. Without settings the
    // page prints with those in force.
    if (GdiGetDevmodeForPage(file, number, &devmode, &last) && (number == 1 || devmode != last) &&
        !GdiResetDCEMF(file, devmode))
        return false;
    if (!GdiStartPageEMF(file)) return false;
    GdiPlayPageEMF(file, page, nullptr, nullptr, nullptr);  // what is sound of a damaged page is printed
    return GdiEndPageEMF(file, 0) != FALSE;
}

bool printPages(HANDLE file, const std::function<bool()>& mayGoOn) {
    for (DWORD number = 1;; ++number) {
        const HANDLE page = GdiGetPageHandle(file, number, nullptr);
        // Running out of pages is the good end; another error isn't.
        if (!page) return GetLastError() == ERROR_NO_MORE_ITEMS;
        if (!mayGoOn() || !printPage(file, number, page)) return false;
    }
}

}  // namespace

bool printPlainPages(std::u16string port, DEVMODEW* devmode, std::u16string job,
                     const std::function<bool()>& mayGoOn) {
    const HANDLE file = GdiGetSpoolFileHandle(port.data(), devmode, job.data());
    if (!file) return false;
    DOCINFOW document{sizeof document, job.c_str()};
    // The document is ended only after all pages went well, but the handle is given back either
    // way.
    const bool printed = GdiStartDocEMF(file, &document) && printPages(file, mayGoOn) && GdiEndDocEMF(file);
    GdiDeleteSpoolFileHandle(file);
    return printed;
}

}  // namespace platform::spooler
