// What the tests of the spooler share: a machine with one printer, and the two-call pattern.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <winspool.h>

#include <cstring>
#include <string>
#include <vector>

#include "kernel/machine.h"
#include "kernel/text.h"
#include "testing/printers.h"

namespace spooler_tests {

inline constexpr char16_t kPrinter[] = u"Test printer";

/// As a failure message can show it.
inline std::string shown(LPCWSTR text) {
    return platform::toUtf8(platform::viewOf(text));
}

class Handle {
public:
    explicit Handle(std::u16string name = kPrinter, ACCESS_MASK access = 0) {
        PRINTER_DEFAULTSW defaults{nullptr, nullptr, access};
        OpenPrinterW(name.data(), &handle_, access ? &defaults : nullptr);
    }
    ~Handle() { ClosePrinter(handle_); }
    operator HANDLE() const { return handle_; }

private:
    HANDLE handle_ = nullptr;
};

/// Asks for the size, then for the data; the buffer holds one record or more.
template <class Record, class Call>
std::vector<Record> ask(Call call) {
    DWORD needed = 0;
    EXPECT_FALSE(call(nullptr, 0, &needed));
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
    std::vector<Record> buffer(needed / sizeof(Record) + 1);
    const DWORD size = needed;
    EXPECT_TRUE(call(reinterpret_cast<LPBYTE>(buffer.data()), size, &needed));
    EXPECT_EQ(needed, size);
    return buffer;
}

class Spooler : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::addPrinter();
    }
    void TearDown() override { platform::useMachineFolder({}); }
};

}  // namespace spooler_tests
