// A printer opened by its name for the length of a call.
#pragma once

#include <winspool.h>

#include <stdexcept>
#include <string>

namespace platform::drivercore {

class OpenedPrinter {
public:
    explicit OpenedPrinter(std::u16string name, ACCESS_MASK access = PRINTER_ACCESS_USE) {
        PRINTER_DEFAULTSW defaults{nullptr, nullptr, access};
        if (!OpenPrinterW(name.data(), &handle_, &defaults))
            throw std::runtime_error("the printer doesn't exist or may not be opened");
    }
    ~OpenedPrinter() { ClosePrinter(handle_); }
    OpenedPrinter(const OpenedPrinter&) = delete;
    OpenedPrinter& operator=(const OpenedPrinter&) = delete;
    HANDLE get() const { return handle_; }

private:
    HANDLE handle_ = nullptr;
};

}  // namespace platform::drivercore
