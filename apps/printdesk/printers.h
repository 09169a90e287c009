// The printers of this machine, as the printers folder lists them.
#pragma once

#include <winspool.h>

#include <optional>
#include <string>
#include <vector>

namespace printdesk {

struct Printer {
    std::u16string name;
    std::u16string driver;
    std::u16string port;
    bool isDefault = false;
};
std::vector<Printer> listPrinters();

/// A printer held open. Throws UsageError that names the printers there are when this one doesn't exist.
class OpenPrinter {
public:
    /// Without a name, the default printer.
    explicit OpenPrinter(const std::optional<std::string>& name, ACCESS_MASK access = PRINTER_ACCESS_USE);
    ~OpenPrinter() { ClosePrinter(handle_); }
    OpenPrinter(const OpenPrinter&) = delete;
    OpenPrinter& operator=(const OpenPrinter&) = delete;

    HANDLE handle() const { return handle_; }
    std::u16string& name() { return name_; }

private:
    HANDLE handle_ = nullptr;
    std::u16string name_;
};

}  // namespace printdesk
