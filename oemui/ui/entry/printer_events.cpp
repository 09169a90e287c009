#include "entry/printer_events.h"

#include <winddiui.h>

#include "device/new_printer.h"
#include "entry/trace_timer.h"
#include "exchange/configuration_import.h"
#include "exchange/own_configuration.h"
#include "exchange/printer_setup.h"
#include "printer/install_records.h"
#include "printer_data.h"
#include "settings/maker_records.h"
#include "settings/user_store.h"
#include "spooler_query.h"
#include "text.h"

static void setUp(HANDLE printer, const WCHAR* printerName) {
    createRestrictedUserGuid(printerName);
    CacheTrayInfo(printerName);
    CacheMediaInfo(printerName);
    // Conversions also need to know whether sources and media are one list; the device's tree decides later.
    constexpr WCHAR kCombined[] = u"CombinedMediaStatus";
    if (!readPrinterNumber(printer, nullptr, kCombined)) writePrinterNumber(printer, nullptr, kCombined, 0);
    ensurePrintProcessor(printer);
    offerDeviceHelper(printer);
    queryNewPrinter(printer, nullptr);
    const CQueryPerfTimer timer;
    importConfiguration(printerName, false);
    makeOwnConfiguration(printerName);
    completeInstallation(printerName);
    timer.trace(printerName);
    RecordInstallDate(printerName);
    // An empty number was put there on purpose.
    const auto known = readPrinterValue(printer, nullptr, u"SerialNumber");
    if (!known || !known->bytes.empty()) storeSerialNumber(printer);
}

void handlePrinterEvent(DriverExtensions& extensions, WCHAR* printerName, int event, DWORD flags,
                        LPARAM parameter) {
    const Printer printer(printerName,
                          event == PRINTER_EVENT_DELETE_CONNECTION ? PRINTER_ACCESS_USE : PRINTER_ALL_ACCESS);
    const auto driver = printer ? driverInfo<DRIVER_INFO_2W>(printer.get()) : nullptr;
    extensions.load(printer.get(), driver ? driver->pName : printerName);
    const auto tell = [&](DriverEvent what) {
        if (printer) extensions.call(what, printer.get(), printerName, event, flags, parameter);
    };
    switch (event) {
        case PRINTER_EVENT_INITIALIZE:
            rememberManifest(printer.get());
            tell(DriverEvent::PrinterEventInitPre);
            if (printer) setUp(printer.get(), printerName);
            tell(DriverEvent::PrinterEventInitPost);
            break;
        case PRINTER_EVENT_ADD_CONNECTION:
            syncToolboxPaths(printer.get());
            rememberManifest(printer.get());
            tell(DriverEvent::PrinterEventConnect);
            break;
        case PRINTER_EVENT_DELETE_CONNECTION:
            // The user's settings for this printer go with it.
            if (const auto guid = restrictedUserGuid(printer.get())) deleteRegistryTree(kMakerKey + *guid);
            break;
        case PRINTER_EVENT_DELETE:
            tell(DriverEvent::PrinterEventDelete);
            break;
        case PRINTER_EVENT_CACHE_REFRESH:
            tell(DriverEvent::PrinterEventRefresh);
            break;
        default:
            break;
    }
}

// --- the driver

void handleUpgrade(DWORD level, const BYTE* information) {
    const auto& upgrade = *reinterpret_cast<const DRIVER_UPGRADE_INFO_2W*>(information);
    const Printer printer(upgrade.pPrinterName, PRINTER_ALL_ACCESS);
    ensurePrintProcessor(printer.get());
    // The same driver in a new version: its rules see the defaults once more.
    const auto published = readPrinterText(printer.get(), u"DsSpooler", u"driverName");
    const bool isRenewed = level == 2 && published && *published == textAt(upgrade.pName);
    importConfiguration(upgrade.pPrinterName, true);
    makeOwnConfiguration(upgrade.pPrinterName);  // the earlier one knows the earlier driver's features
    if (isRenewed) completeInstallation(upgrade.pPrinterName);
}

// Clients of the other kind of processor take the helper for new devices from a folder of their own.
static void offerHelperToOtherClients() {
    constexpr WCHAR kHelper[] = u"pondrel.dll";
    SYSTEM_INFO system;
    GetNativeSystemInfo(&system);
    WCHAR folder[MAX_PATH];
    DWORD needed;
    if (system.wProcessorArchitecture != PROCESSOR_ARCHITECTURE_AMD64 ||
        !GetPrinterDriverDirectoryW(nullptr, nullptr, 1, reinterpret_cast<BYTE*>(folder), sizeof folder,
                                    &needed))
        return;
    const std::u16string own(textIn(folder));
    std::u16string other = own.substr(0, own.rfind(u'\\')) + u"\\w32x86";
    CreateDirectoryW(other.c_str(), nullptr);
    other += u"\\3\\";
    CreateDirectoryW(other.c_str(), nullptr);
    CopyFileW((own + u"\\3\\" + kHelper).c_str(), (other + kHelper).c_str(), FALSE);
}

void handleDriverEvent(DriverExtensions& extensions, DWORD event, DWORD level, BYTE* information,
                       LPARAM parameter) {
    if (event == DRIVER_EVENT_INITIALIZE) offerHelperToOtherClients();
    if (!information || level < 1 || level > 3) return;
    // The third level begins like the second.
    const auto* const driver = level > 1 ? reinterpret_cast<const DRIVER_INFO_2W*>(information) : nullptr;
    const WCHAR* const name =
        driver ? driver->pName : reinterpret_cast<const DRIVER_INFO_1W*>(information)->pName;
    // Its printers may have the same name.
    const Printer printer(name, 0);
    if (!extensions.load(printer.get(), name, driver ? textAt(driver->pEnvironment) : std::u16string_view()))
        return;
    if (event == DRIVER_EVENT_INITIALIZE)
        extensions.call(DriverEvent::DriverEventInit, printer.get(), event, level, information, parameter);
    if (event == DRIVER_EVENT_DELETE)
        extensions.call(DriverEvent::DriverEventDelete, printer.get(), event, level, information, parameter);
}
