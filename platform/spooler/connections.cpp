// Printers that come and go while the machine runs: connections to printers that a machine shares, and
// printers that are deleted. Their drivers hear of it, for they keep things of their own.
#include <winddiui.h>
#include <winsplp.h>

#include "kernel/text.h"
#include "registry/store.h"
#include "spooler/answer.h"
#include "spooler/jobs.h"
#include "spooler/opened_printer.h"

namespace platform::spooler {
namespace {

struct SharedName {
    std::u16string server;  // with its backslashes
    std::u16string printer;
};

std::optional<SharedName> sharedName(std::u16string_view name) {
    const std::size_t end = name.starts_with(u"\\\\") ? name.find(u'\\', 2) : name.npos;
    if (end == name.npos || end == 2 || end + 1 == name.size()) return {};
    return SharedName{std::u16string(name.substr(0, end)), std::u16string(name.substr(end + 1))};
}

/// The only machine that can be reached is this one.
std::optional<Printer> findShared(const SharedName& wanted) {
    WCHAR computer[MAX_COMPUTERNAME_LENGTH + 1] = {};
    DWORD characters = MAX_COMPUTERNAME_LENGTH + 1;
    if (!GetComputerNameW(computer, &characters) || !equalNoCase(wanted.server.substr(2), computer))
        return {};
    for (const std::u16string& name : printerNames()) {
        auto printer = findPrinter(name);
        if (printer && printer->server.empty() &&
            (equalNoCase(name, wanted.printer) || equalNoCase(printer->share, wanted.printer)))
            return printer;
    }
    return {};
}

void tellDriver(std::u16string printer, int event) {
    DrvPrinterEvent(printer.data(), event, PRINTER_EVENT_FLAG_NO_UI, 0);
}

DWORD connect(std::u16string_view name) {
    const auto wanted = sharedName(name);
    auto printer = wanted ? findShared(*wanted) : std::nullopt;
    if (!printer) return ERROR_INVALID_PRINTER_NAME;
    if (findPrinter(name)) return ERROR_SUCCESS;
    printer->name = name;
    printer->server = wanted->server;
    printer->attributes = PRINTER_ATTRIBUTE_NETWORK;
    StoreChange change;
    storePrinter(*printer);
    storeUsualData(*printer);
    change.commit();
    tellDriver(printer->name, PRINTER_EVENT_ADD_CONNECTION);
    return ERROR_SUCCESS;
}

DWORD remove(const Printer& printer, int event) {
    if (!jobsOf(printer.name).empty()) return ERROR_PRINTER_HAS_JOBS_QUEUED;
    tellDriver(printer.name, event);
    removeKey(findKey(kMachineKey, printerKey(printer.name)));
    return ERROR_SUCCESS;
}

}  // namespace
}  // namespace platform::spooler

using namespace platform::spooler;

BOOL AddPrinterConnectionW(LPWSTR name) {
    return answer([&] { return connect(platform::viewOf(name)); });
}

BOOL DeletePrinterConnectionW(LPWSTR name) {
    return answer([&]() -> DWORD {
        const auto printer = findPrinter(platform::viewOf(name));
        if (!printer || printer->server.empty()) return ERROR_INVALID_PRINTER_NAME;
        return remove(*printer, PRINTER_EVENT_DELETE_CONNECTION);
    });
}

BOOL DeletePrinter(HANDLE handle) {
    return answer([&]() -> DWORD {
        const auto opened = openedPrinter(handle);
        if (!opened) return ERROR_INVALID_HANDLE;
        if (const DWORD error = mayChange(*opened)) return error;
        const auto printer = findPrinter(opened->printer);
        return printer ? remove(*printer, PRINTER_EVENT_DELETE) : ERROR_INVALID_PRINTER_NAME;
    });
}
