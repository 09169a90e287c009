/*
 * Asks the spooler to run the driver's sheets without a parent window, for the printer or for one
 * document's settings.
 */
#include "exchange/unattended_sheets.h"

#include "text.h"

bool confirmDeviceSheet(HANDLE printer) {
    return PrinterProperties(nullptr, printer) != FALSE;
}

DevmodeBuffer confirmDocumentSheet(HANDLE printer, const WCHAR* printerName, DEVMODEW* settings) {
    std::u16string name(textAt(printerName));
    const auto ask = [&](DEVMODEW* out, DEVMODEW* in, DWORD mode) {
        return DocumentPropertiesW(nullptr, printer, name.data(), out, in, mode);
    };
    // Mode 0 only asks for the size, which includes the driver's private part.
    const LONG size = ask(nullptr, nullptr, 0);
    if (size <= 0) return {};
    DevmodeBuffer result(static_cast<std::size_t>(size)), own;
    if (!settings) {
        own = DevmodeBuffer(static_cast<std::size_t>(size));
        settings = own.get();
        // The sheet needs settings to start from, so the defaults are fetched first.
        if (ask(settings, nullptr, DM_OUT_BUFFER) != IDOK) return {};
    }
    if (ask(result.get(), settings, DM_IN_BUFFER | DM_IN_PROMPT | DM_OUT_BUFFER) != IDOK) return {};
    return result;
}
