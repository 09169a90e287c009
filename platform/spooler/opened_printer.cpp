#include "spooler/opened_printer.h"

#include <winerror.h>

#include "kernel/text.h"
#include "kernel/users.h"
#include "spooler/answer.h"
#include "spooler/jobs.h"
#include "spooler/scripted_answers.h"

namespace platform::spooler {
namespace {

constexpr struct {
    std::u16string_view mark;
    PrinterName::Use use;
} kUses[] = {{u", Job ", PrinterName::Use::Job}, {u", Port ", PrinterName::Use::Port}};

constexpr ACCESS_MASK kChanges = PRINTER_ACCESS_ADMINISTER | DELETE_ACCESS | WRITE_DAC | WRITE_OWNER;

/// What the user gets of the rights asked for; 0 when one of them is refused.
ACCESS_MASK grantedAccess(const std::u16string& printer, ACCESS_MASK wanted) {
    const bool administrator = userAdministersPrinters();
    if (wanted & (MAXIMUM_ALLOWED | GENERIC_ALL)) {
        if (!administrator && (wanted & GENERIC_ALL)) return 0;
        wanted = administrator ? PRINTER_ALL_ACCESS : READ_CONTROL | PRINTER_ACCESS_USE;
    }
    if (wanted == 0) wanted = READ_CONTROL | PRINTER_ACCESS_USE;
    if ((wanted & kChanges) && !administrator) return 0;
    return openingRefused(printer, wanted) ? 0 : wanted;
}

DWORD openPrinter(LPCWSTR text, HANDLE* handle, const PRINTER_DEFAULTSW* defaults) {
    if (!handle) return ERROR_INVALID_PARAMETER;
    *handle = nullptr;
    const PrinterName name = PrinterName::parse(viewOf(text));
    const auto printer = findPrinter(name.printer);
    if (!printer) return ERROR_INVALID_PRINTER_NAME;
    auto opened = std::make_shared<OpenedPrinter>();
    opened->printer = printer->name;
    opened->use = name.use;
    if (name.use != PrinterName::Use::Queue) {
        opened->job = findJob(name.job);
        if (!opened->job || !equalNoCase(opened->job->ticket().printer, printer->name))
            return ERROR_INVALID_PRINTER_NAME;
    }
    opened->access = grantedAccess(printer->name, defaults ? defaults->DesiredAccess : 0);
    if (opened->access == 0) return ERROR_ACCESS_DENIED;
    if (defaults) {
        opened->datatype = viewOf(defaults->pDatatype);
        opened->devmode = copyDevmode(defaults->pDevMode);
    }
    *handle = handleFor<HANDLE>(std::move(opened));
    return ERROR_SUCCESS;
}

}  // namespace

std::u16string PrinterName::text() const {
    for (const auto& one : kUses)
        if (one.use == use) return printer + std::u16string(one.mark) + toUtf16(std::to_string(job));
    return printer;
}

PrinterName PrinterName::parse(std::u16string_view text) {
    for (const auto& one : kUses) {
        const std::size_t at = text.rfind(one.mark);
        if (at == text.npos) continue;
        const std::u16string_view digits = text.substr(at + one.mark.size());
        if (digits.empty() || digits.size() > 9 || digits.find_first_not_of(u"0123456789") != digits.npos)
            continue;
        return {std::u16string(text.substr(0, at)), one.use, static_cast<DWORD>(std::stoul(toUtf8(digits)))};
    }
    return {std::u16string(text), Use::Queue, 0};
}

OpenedPrinter::~OpenedPrinter() {
    // A document that was written and not ended is whole all the same.
    if (use == PrinterName::Use::Queue && documentOpen) job->endWriting();
}

std::shared_ptr<OpenedPrinter> openedPrinter(HANDLE handle) {
    auto opened = objectOf<OpenedPrinter>(handle);
    if (opened && opened->machine == machineNumber()) return opened;
    SetLastError(ERROR_INVALID_HANDLE);
    return nullptr;
}

DWORD mayChange(const OpenedPrinter& opened) {
    return opened.access & PRINTER_ACCESS_ADMINISTER ? ERROR_SUCCESS : ERROR_ACCESS_DENIED;
}

bool userAdministersPrinters() {
    return currentUser().administersPrinters;
}

std::vector<BYTE> copyDevmode(const DEVMODEW* devmode) {
    constexpr std::size_t smallest = offsetof(DEVMODEW, dmOrientation);
    if (!devmode || devmode->dmSize < smallest) return {};
    const auto* const first = reinterpret_cast<const BYTE*>(devmode);
    return {first, first + devmode->dmSize + devmode->dmDriverExtra};
}

}  // namespace platform::spooler

using namespace platform::spooler;

BOOL OpenPrinterW(LPWSTR name, HANDLE* printer, PRINTER_DEFAULTSW* defaults) {
    return answer([&] { return openPrinter(name, printer, defaults); });
}

BOOL ClosePrinter(HANDLE printer) {
    if (!platform::objectOf<OpenedPrinter>(printer)) return SetLastError(ERROR_INVALID_HANDLE), FALSE;
    platform::removeObject(reinterpret_cast<std::uintptr_t>(printer));
    return TRUE;
}
