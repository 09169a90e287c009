// Keeps a record of what happens to a printer: when it was set up, and when somebody looked at its
// preferences.
#include <compstui.h>
#include <prcomoem.h>
#include <shellapi.h>

#include "owned.h"
#include "text.h"

/// One more line of a text that all users share.
static void note(const WCHAR* printer, const WCHAR* what) {
    WCHAR folder[MAX_PATH] = {};
    if (FAILED(SHGetFolderPathW(nullptr, CSIDL_COMMON_APPDATA, nullptr, 0, folder))) return;
    SYSTEMTIME now;
    GetSystemTime(&now);
    const auto line = narrow(formatText(u"%04u-%02u-%02u %02u:%02u  %s: %s\r\n",
                                        {DWORD{now.wYear}, DWORD{now.wMonth}, DWORD{now.wDay},
                                         DWORD{now.wHour}, DWORD{now.wMinute}, printer, what}),
                             CP_UTF8);
    const std::u16string path = std::u16string(textIn(folder)) + u"\\Printer record.txt";
    const KernelHandle file(
        CreateFileW(path.c_str(), GENERIC_WRITE, FILE_SHARE_READ, nullptr, OPEN_ALWAYS, 0, nullptr));
    DWORD written = 0;
    if (!file || !line || SetFilePointer(file.get(), 0, nullptr, FILE_END) == INVALID_SET_FILE_POINTER)
        return;
    WriteFile(file.get(), line->data(), static_cast<DWORD>(line->size()), &written, nullptr);
}

PLATFORM_EXPORT int PrinterEventInitPost(WCHAR* printer, int, DWORD, LPARAM) {
    note(printer, u"set up");
    return 0;
}

PLATFORM_EXPORT int DocPropSheetInit(PROPSHEETUI_INFO* information, LPARAM) {
    const auto* const sheet = reinterpret_cast<const OEMUIPSPARAM*>(information->lParamInit);
    note(sheet ? sheet->pPrinterName : nullptr, u"preferences opened");
    return 0;
}
PLATFORM_EXPORT int DocPropSheetDestroy(PROPSHEETUI_INFO*, LPARAM) {
    return 0;
}
