// A printer opened by its name for the length of a call.
#pragma once

#include <winspool.h>

#include <stdexcept>
#include <string>

namespace platform::drivercore {

class OpenedPrinter {
public:
    explicit OpenedPrinter(std::u16string name) {
        if (!OpenPrinterW(name.data(), &handle_, nullptr))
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
