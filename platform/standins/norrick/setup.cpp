// What a printer can do, asked of the device itself while the driver is being installed.
#include <winspool.h>

#include "owned.h"
#include "printer_data.h"
#include "spooler_query.h"
#include "standins/device/device_file.h"
#include "text.h"

namespace {
/// The printer behind a port's name, or behind the network address in it; of several the one that is being
/// installed.
std::u16string printerAt(std::u16string_view place) {
    DWORD count = 0;
    const auto printers = queryBlock<PRINTER_INFO_2W>([&](BYTE* buffer, DWORD bytes, DWORD* needed) {
        return EnumPrintersW(PRINTER_ENUM_LOCAL, nullptr, 2, buffer, bytes, needed, &count);
    });
    std::u16string found;
    for (DWORD i = 0; printers && i < count; ++i) {
        const PRINTER_INFO_2W& printer = printers.get()[i];
        const Printer opened(printer.pPrinterName, PRINTER_ACCESS_USE);
        const bool isNew = readPrinterNumber(opened.get(), nullptr, u"InstallationComplete") == DWORD{1};
        if (containsNoCase(textAt(printer.pPortName), place) && (isNew || found.empty()))
            found = textAt(printer.pPrinterName);
    }
    return found;
}
}  // namespace

/// Above 0 when the printer answered.
PLATFORM_EXPORT int InstallTimeSettings(const WCHAR* place, DWORD, BOOL, std::int32_t* pagesPerMinute,
                                        std::int32_t* duplexUnit) {
    const std::u16string printer = printerAt(textAt(place));
    const platform::SimulatedDevice device(printer);
    if (printer.empty() || !device.answers()) return 0;
    *pagesPerMinute = device.number("pages per minute").value_or(-1);
    *duplexUnit = device.has("duplex unit");
    return 1;
}
