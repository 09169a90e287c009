// A printer opened by its name for the length of a call.
#pragma once

#include <winspool.h>

#include <stdexcept>
#include <string>

namespace platform::drivercore {

class OpenedPrinter {
public:
    /// With the right to store settings, if the user has it.
    explicit OpenedPrinter(std::u16string name) {
        PRINTER_DEFAULTSW wanted{nullptr, nullptr, PRINTER_ALL_ACCESS};
        if (!OpenPrinterW(name.data(), &handle_, &wanted) && !OpenPrinterW(name.data(), &handle_, nullptr))
            throw std::runtime_error("there is no such printer");
    }
    ~OpenedPrinter() { ClosePrinter(handle_); }
    OpenedPrinter(const OpenedPrinter&) = delete;
    OpenedPrinter& operator=(const OpenedPrinter&) = delete;
    HANDLE get() const { return handle_; }

private:
    HANDLE handle_ = nullptr;
};

}  // namespace platform::drivercore
