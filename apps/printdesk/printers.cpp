#include "printers.h"

#include "arguments.h"
#include "kernel/text.h"

namespace printdesk {
namespace {

std::u16string defaultPrinter() {
    DWORD characters = 0;
    GetDefaultPrinterW(nullptr, &characters);
    std::u16string name(characters, u'\0');
    if (characters == 0 || !GetDefaultPrinterW(name.data(), &characters)) return {};
    name.resize(characters - 1);
    return name;
}

std::string knownNames() {
    std::string names;
    for (const Printer& printer : listPrinters()) names += "\n  " + platform::toUtf8(printer.name);
    return names.empty() ? "; this machine has no printers" : ". There are:" + names;
}

}  // namespace

std::vector<Printer> listPrinters() {
    DWORD needed = 0;
    DWORD count = 0;
    EnumPrintersW(PRINTER_ENUM_LOCAL, nullptr, 2, nullptr, 0, &needed, &count);
    std::vector<BYTE> buffer(needed);
    if (!EnumPrintersW(PRINTER_ENUM_LOCAL, nullptr, 2, buffer.data(), needed, &needed, &count)) return {};
    const std::u16string usual = defaultPrinter();
    const auto* const all = reinterpret_cast<const PRINTER_INFO_2W*>(buffer.data());
    std::vector<Printer> printers;
    for (const PRINTER_INFO_2W* one = all; one != all + count; ++one)
        printers.push_back({one->pPrinterName, one->pDriverName, one->pPortName, usual == one->pPrinterName});
    return printers;
}

OpenPrinter::OpenPrinter(const std::optional<std::string>& name, ACCESS_MASK access)
    : name_(name ? platform::toUtf16(*name) : defaultPrinter()) {
    PRINTER_DEFAULTSW wanted{nullptr, nullptr, access};
    if (OpenPrinterW(name_.data(), &handle_, &wanted)) return;
    const DWORD error = GetLastError();
    if (error == ERROR_ACCESS_DENIED) throw UsageError("you may not change " + platform::toUtf8(name_));
    throw UsageError("no printer is called \"" + platform::toUtf8(name_) + "\"" + knownNames());
}

}  // namespace printdesk
