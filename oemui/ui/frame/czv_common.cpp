/*
 * Answers questions about the printer, its driver, its texts and windows with C-style results:
 * BOOL for success, and blocks of memory through pointers. Much of the work is done by helpers
 * that return optionals or owned blocks, and handOut() turns these into what callers get. Three
 * things are remembered between calls: the caller's AppInfo, the library of texts and the driver's
 * environment. The texts are looked up in that library, so loadTexts() or VLoadResourceLibrary()
 * comes first.
 */
#include "frame/czv_common.h"

#include <cstring>

#include "component_files.h"
#include "devmode_view.h"
#include "form_size.h"
#include "frame/devmode_handling.h"
#include "frame/printer_queries.h"
#include "frame/user_locale.h"
#include "frame/user_store.h"
#include "spooler_query.h"
#include "string_table.h"
#include "text.h"

namespace {
// Passes ownership: after TRUE the block is the caller's to free. On FALSE nothing is handed over
// and out is left as it was.
template <class Record>
BOOL handOut(LocalBlock<Record> record, Record** out) {
    if (!record || !out) return FALSE;
    *out = record.release();
    return TRUE;
}
BOOL handOut(std::u16string_view text, WCHAR** out) {
    return handOut(localText(text), out);
}

// By handle, or else by name with full access.
template <class Record>
BOOL query(LocalBlock<Record> (*ask)(HANDLE), HANDLE printer, const WCHAR* name, DEVMODEW* devmode,
           Record** out) {
    if (printer) return handOut(ask(printer), out);
    const Printer opened(name, PRINTER_ALL_ACCESS, devmode);
    return opened ? handOut(ask(opened.get()), out) : FALSE;
}
}  // namespace

CZVCommon::CZVCommon() {
    resetUiLanguage();
}
CZVCommon::~CZVCommon() = default;

// --- the core's questions

BOOL CZVCommon::GetInfo(DWORD mode, void* buffer, DWORD bytes, DWORD* needed) {
    constexpr DWORD kInterfaceVersion = 0x00010000;
    if (!buffer || !needed) {
        SetLastError(ERROR_INVALID_DATA);
        return FALSE;
    }
    DWORD answer;
    switch (mode) {
        case OEMGI_GETSIGNATURE:
            answer = kSettingsSignature;
            break;
        case OEMGI_GETINTERFACEVERSION:
            answer = kInterfaceVersion;
            break;
        case OEMGI_GETVERSION:
            answer = kSettingsVersion;
            break;
        default:
            return FALSE;
    }
    *needed = sizeof answer;
    // The size must be exactly 4, not just enough. It is told before this check, so a call that
    // fails here still learns it.
    if (bytes != sizeof answer) return FALSE;
    std::memcpy(buffer, &answer, sizeof answer);
    return TRUE;
}

BOOL CZVCommon::BDevMode(DWORD type, OEMDMPARAM* parameters) {
    // Made at the first call and kept, so later calls see the same caller.
    if (!caller) {
        caller = std::make_unique<AppInfo>();
        caller->BInit();
    }
    return handleDevmode(type, parameters, *caller);
}

// --- texts

bool CZVCommon::loadTexts(const WCHAR* path) {
    // Loaded for its texts alone: with this flag neither its DllMain runs nor are its dependencies
    // loaded.
    ownTexts = Library(LoadLibraryExW(path, nullptr, DONT_RESOLVE_DLL_REFERENCES));
    texts = ownTexts.get();
    return texts != nullptr;
}

void CZVCommon::VLoadResourceLibrary(HANDLE printer) {
    // Loads once. If that fails, texts stays null and the next call tries again.
    if (texts) return;
    if (const auto path = componentPath(printer, Component::Texts)) loadTexts(path->c_str());
}

static BOOL loadText(HMODULE library, int number, WCHAR* buffer, std::size_t capacity) {
    const auto found = buffer ? findText(library, number) : std::nullopt;
    if (found) copyText(buffer, capacity, *found);
    return found.has_value();
}
BOOL CZVCommon::BLoadString(int number, WCHAR* buffer) const {
    // No size is passed in, so the caller's buffer needs room for 256 characters; the long form
    // below takes 512.
    return loadText(texts, number, buffer, 256);
}
BOOL CZVCommon::BLoadLongString(int number, WCHAR* buffer) const {
    return loadText(texts, number, buffer, 512);
}
std::u16string CZVCommon::text(int number) const {
    return uiText(texts, number);
}

// --- printer and driver

BOOL CZVCommon::BGetPrinterInfo2(HANDLE printer, const WCHAR* name, DEVMODEW* devmode,
                                 PRINTER_INFO_2W** information) {
    return query(printerInfo<PRINTER_INFO_2W>, printer, name, devmode, information);
}
BOOL CZVCommon::BGetDriverInfo3(HANDLE printer, const WCHAR* name, DEVMODEW* devmode,
                                DRIVER_INFO_3W** information) {
    return query(driverInfo<DRIVER_INFO_3W>, printer, name, devmode, information);
}
BOOL CZVCommon::BGetDriverInfo3ByHandle(HANDLE printer, DRIVER_INFO_3W** information) {
    return handOut(driverInfo<DRIVER_INFO_3W>(printer), information);
}

BOOL CZVCommon::BGetPrinterName(HANDLE printer, WCHAR** name) {
    const auto found = printerName(printer);
    return found && handOut(*found, name);
}

DWORD CZVCommon::DWGetPrinterDataEx(HANDLE printer, const WCHAR* printerName, const DEVMODEW* devmode,
                                    const WCHAR* key, const WCHAR* name, DWORD bytes, void* buffer) {
    // The name and the devmode must be given but aren't used further; the handle alone decides
    // which printer is read. The result is an error code, ERROR_SUCCESS when it worked, and the
    // size needed isn't passed on.
    if (!printerName || !devmode) {
        SetLastError(ERROR_INVALID_DATA);
        return ERROR_INVALID_HANDLE;
    }
    DWORD type, needed;
    return GetPrinterDataExW(printer, key, name, &type, static_cast<BYTE*>(buffer), bytes, &needed);
}

BOOL CZVCommon::BGetDriverDirFilePath(HANDLE printer, WCHAR** path, const WCHAR* file) {
    const auto folder = driverFolder(printer);
    return folder && handOut(file ? *folder + u'\\' + file : *folder, path);
}

BOOL CZVCommon::BIsDependentFile(HANDLE printer, const WCHAR* file) {
    return file && isDependentFile(printer, file);
}

void CZVCommon::VSetDriverEnvironment(const WCHAR* environment) {
    driverEnvironment = textAt(environment);
}

BOOL CZVCommon::BGetDriverRegistryPath(HANDLE printer, const WCHAR* tail, WCHAR** path) {
    // Once known, the environment is kept, also for calls with another printer, until
    // VSetDriverEnvironment() sets a new one.
    if (driverEnvironment.empty())
        if (const auto driver = driverInfo<DRIVER_INFO_2W>(printer))
            VSetDriverEnvironment(driver->pEnvironment);
    const auto found = tail ? driverRegistryPath(driverEnvironment, tail) : std::nullopt;
    return found && handOut(*found, path);
}

int CZVCommon::IGetPortClass(HANDLE printer) {
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    return information ? portClassOf(textAt(information->pPortName)) : kOtherPort;
}

BOOL CZVCommon::BHasPrivSignature(const PRINTER_INFO_2W* information) {
    return information && hasPostScriptMark(information->pDevMode);
}
BOOL CZVCommon::BIsUnidrvDevmode(HANDLE printer) {
    // The block lives until the end of this statement, so the pointer is valid during the call; if
    // the query failed it is null and the answer is FALSE.
    return BHasPrivSignature(printerInfo<PRINTER_INFO_2W>(printer).get());
}
BOOL CZVCommon::BIsMetricLocale() {
    return isMetricLocale();
}
BOOL CZVCommon::BIsLocalPrinter(HANDLE printer) {
    return isLocalPrinter(printer);
}

BOOL CZVCommon::BGetFormSize(HANDLE printer, const DEVMODEW* devmode, int paper, int* width, int* length) {
    const auto size = formSize(printer, devmode, paper);
    if (!size || !width || !length) return FALSE;
    *width = size->cx;
    *length = size->cy;
    return TRUE;
}

BOOL CZVCommon::BPrinterDataReadOnly(HANDLE printer, const WCHAR* name, DEVMODEW* devmode, HANDLE* usable,
                                     BOOL* reopened) {
    // When *reopened is TRUE, *usable is a new handle that the caller must close; otherwise it is
    // the one passed in. *reopened has to be set first, because release() empties better.
    Printer better;
    const bool readOnly = isPrinterDataReadOnly(printer, name, devmode, better);
    *reopened = static_cast<bool>(better);
    *usable = better ? better.release() : printer;
    return readOnly;
}

// --- windows

BOOL CZVCommon::BIsWindowVisible(HWND window) {
    // Looks at the window's own style only: a control whose parent is hidden still counts as
    // visible, which the system's IsWindowVisible would deny.
    return (GetWindowLongPtrW(window, GWL_STYLE) & WS_VISIBLE) != 0;
}
void CZVCommon::VCreateSlider(HWND dialog, HMODULE module, SliderRecord* slider) {
    if (slider) createSlider(dialog, module, *slider);
}
void CZVCommon::BDrawMaskedBitmap(HWND dialog, HDC context, int image, int mask, int control,
                                  HMODULE module) {
    drawMaskedPicture(dialog, context, module, {image, mask, control, true});
}
