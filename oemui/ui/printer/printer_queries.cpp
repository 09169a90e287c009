/*
 * Looks up single facts about a printer: its port, name, driver paths and what its print processor
 * can do. The functions take an open handle or plain text and keep nothing between calls. Whatever
 * can't be found out comes back as an empty optional or as false, so callers needn't tell a failed
 * query from a missing value.
 */
#include "printer/printer_queries.h"

#include <cstring>

#include "component_files.h"
#include "devmode_view.h"
#include "printer_data.h"
#include "spooler_query.h"
#include "text.h"

PortClass portClassOf(std::u16string_view portName) {
    struct Port {
        const WCHAR* part;
        PortClass kind;
    };
    constexpr Port kPorts[] = {{u"LPT1:", kLpt1}, {u"LPT2:", kLpt2},     {u"LPT3:", kLpt3},  {u"USB", kUsb},
                               {u"DOT4", kDot4},  {u"FILE:", kFilePort}, {u":\\", kPathPort}};
    for (const Port& port : kPorts)
        if (containsNoCase(portName, port.part)) return port.kind;
    return kOtherPort;
}

std::optional<std::u16string> printerName(HANDLE printer) {
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    if (!information || !information->pPrinterName) return {};
    return information->pPrinterName;
}

bool isLocalPrinter(HANDLE printer) {
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    return information && !information->pServerName;
}

bool isDependentFile(HANDLE printer, std::u16string_view file) {
    return findDependentFile(printer, file).has_value();
}

std::optional<std::u16string> driverRegistryPath(std::u16string_view environment, std::u16string_view tail) {
    constexpr std::size_t kPathSize = 128;
    std::u16string path =
        formatText(u"SYSTEM\\CurrentControlSet\\Control\\Print\\Environments\\%s\\Drivers\\version-3\\%s",
                   {environment, tail});
    // The longest path that passes has 127 characters, which leaves room for a closing zero in
    // 128. Without an environment the path would have an empty step in the middle.
    if (environment.empty() || path.size() >= kPathSize) return {};
    return path;
}
std::optional<std::u16string> driverRegistryPath(HANDLE printer) {
    const auto driver = driverInfo<DRIVER_INFO_2W>(printer);
    return driver ? driverRegistryPath(textAt(driver->pEnvironment), textAt(driver->pName)) : std::nullopt;
}

std::optional<std::u16string> driverFile(HANDLE printer, std::u16string_view name) {
    const auto folder = isPlainFileName(name) ? driverFolder(printer) : std::nullopt;
    if (!folder) return {};
    return *folder + u'\\' + std::u16string(name);
}

bool writesPostScriptMark(HANDLE printer) {
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    return information && hasPostScriptMark(information->pDevMode);
}

std::optional<PRINTPROCESSOR_CAPS_1> printProcessorCapabilities(HANDLE printer) {
    PRINTPROCESSOR_CAPS_1 capabilities;
    const auto value = readPrinterValue(printer, nullptr, u"PrintProcCaps_EMF");
    // A shorter value would leave fields of the structure unset. A longer one is accepted, and
    // only its beginning is copied.
    if (!value || value->bytes.size() < sizeof capabilities) return {};
    std::memcpy(&capabilities, value->bytes.data(), sizeof capabilities);
    return capabilities;
}
bool printProcessorCanReverse(HANDLE printer) {
    const auto capabilities = printProcessorCapabilities(printer);
    // & binds tighter than &&, so the flag is tested first and then joined with the check for a
    // value.
    return capabilities && capabilities->dwPageOrderFlags & REVERSE_PRINT;
}
