/*
 * Fills a printer's data with facts found elsewhere: the toolbox path from the machine's registry,
 * the web address from the printer's port, the serial number from the device's status text. The
 * functions that take a HANDLE do the work. Those that take an OEMCUIPPARAM open a UserStore first
 * and go on only where it isn't per user. The web address is stored with a comma and a flag behind
 * it, which isWebLinkUsable reads back.
 */
#include "settings/maker_records.h"

#include "printer/network_port.h"
#include "printer/printer_queries.h"
#include "printer/status_text.h"
#include "printer_data.h"
#include "settings/user_store.h"
#include "spooler_query.h"
#include "system_version.h"
#include "text.h"

namespace {
constexpr WCHAR kToolboxPath[] = u"ToolboxPath";
constexpr WCHAR kWebAddress[] = u"ZVEWSIPAddress";

std::optional<std::u16string> toolboxKey(HANDLE printer) {
    const auto driver = driverInfo<DRIVER_INFO_3W>(printer);
    if (!driver || !driver->pName) return {};
    return std::u16string(u"SOFTWARE\\Quorvane\\ZVKR Printing System Config\\") + driver->pName;
}
}  // namespace

// --- the toolbox

std::optional<std::u16string> toolboxPath(HANDLE printer) {
    const auto key = toolboxKey(printer);
    if (!key) return {};
    constexpr std::size_t kMostBytes = 260;
    for (const REGSAM view : {REGSAM{0}, KEY_WOW64_32KEY}) {
        // A value of more than 260 bytes is passed over like a missing one, and the 32-bit view
        // gets its turn.
        const auto value = readRegistryValue(HKEY_LOCAL_MACHINE, key->c_str(), kToolboxPath, view);
        if (value && value->bytes.size() <= kMostBytes) return value->text();
    }
    return {};
}

bool syncToolboxPaths(HANDLE printer) {
    if (!isLocalPrinter(printer)) return false;
    const auto path = toolboxPath(printer);
    return path && writePrinterText(printer, nullptr, kToolboxPath, *path);
}

// --- the printer's web pages

bool isWebLinkUsable(HANDLE printer) {
    const auto stored = readPrinterText(printer, nullptr, kWebAddress);
    // The last comma counts, so one inside the address does no harm. A missing value ends up as
    // npos too.
    const std::size_t comma = stored ? stored->rfind(u',') : std::u16string::npos;
    if (comma == std::u16string::npos) return false;
    const std::u16string flag = stored->substr(comma + 1);
    if (flag == u"0") return true;
    if (flag != u"1") return false;
    // With flag 1 a local printer needs Windows XP (5.1) or later; one on a server doesn't.
    return isSystemAtLeast(5, 1) || !isLocalPrinter(printer);
}

void updateWebAddress(HANDLE printer) {
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    // For a printer on a server the stored address stays as it is, neither renewed nor deleted.
    if (!information || information->pServerName) return;
    if (const auto address = networkAddressOf(textAt(information->pPortName)))
        writePrinterText(printer, nullptr, kWebAddress, *address + u",0");
    else
        DeletePrinterDataW(printer, const_cast<WCHAR*>(kWebAddress));
}

void updateWebAddress(const OEMCUIPPARAM& core) {
    const UserStore store(core.hPrinter, core.pPrinterName, core.pPublicDM);
    if (!store.isPerUser()) updateWebAddress(store.printer());
}

// --- the serial number

bool updateSerialNumber(HANDLE printer) {
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    if (!information) return false;
    const PortClass port = portClassOf(textAt(information->pPortName));
    return (port == kUsb || port == kLpt1 || port == kLpt2 || port == kLpt3) && storeSerialNumber(printer);
}

bool storeSerialNumber(HANDLE printer) {
    constexpr std::string_view kName = "SN:";
    const std::string text = readStatusText(printer);
    const std::size_t name = text.find(kName);
    if (name == text.npos) return false;
    // In "MFG:x;SN:AB12;" the name is at 6 and the next semicolon at 13, so 13 - 6 - 3 = 4
    // characters are taken: "AB12". Without a semicolon the length stays huge and substr stops at
    // the end of the text.
    const std::string number = text.substr(name + kName.size(), text.find(';', name) - name - kName.size());
    return !number.empty() &&
           writePrinterText(printer, nullptr, u"SerialNumber", widen(number).value_or(std::u16string()));
}

bool updateSerialNumber(const OEMCUIPPARAM& core) {
    const UserStore store(core.hPrinter, core.pPrinterName, core.pPublicDM);
    return !store.isPerUser() && updateSerialNumber(store.printer());
}
