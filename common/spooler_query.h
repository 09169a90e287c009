// Questions to the spooler whose answers vary in size: asked again with more room when the usual isn't
// enough.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "owned.h"

/// call(buffer, bytes, &needed) answers like GetPrinterW. Null when it fails; the last error tells why.
template <class Record, class Call>
LocalBlock<Record> queryBlock(Call call) {
    DWORD bytes = 16 * 1024;
    // What is asked for may grow between two calls.
    for (int attempt = 0; attempt < 4; ++attempt) {
        auto block = localBlock<Record>(bytes);
        if (!block) return nullptr;
        DWORD needed = 0;
        if (call(reinterpret_cast<BYTE*>(block.get()), bytes, &needed))
            return needed > 0 ? std::move(block) : nullptr;
        if (GetLastError() != ERROR_INSUFFICIENT_BUFFER || needed <= bytes) return nullptr;
        bytes = needed;
    }
    return nullptr;
}

template <class Record>
inline constexpr DWORD kSpoolerLevel = 0;
template <>
inline constexpr DWORD kSpoolerLevel<PRINTER_INFO_2W> = 2;
template <>
inline constexpr DWORD kSpoolerLevel<PRINTER_INFO_4W> = 4;
template <>
inline constexpr DWORD kSpoolerLevel<DRIVER_INFO_2W> = 2;
template <>
inline constexpr DWORD kSpoolerLevel<DRIVER_INFO_3W> = 3;

template <class Record>
LocalBlock<Record> printerInfo(HANDLE printer) {
    return queryBlock<Record>([&](BYTE* buffer, DWORD bytes, DWORD* needed) {
        return GetPrinterW(printer, kSpoolerLevel<Record>, buffer, bytes, needed);
    });
}

template <class Record>
LocalBlock<Record> driverInfo(HANDLE printer) {
    return queryBlock<Record>([&](BYTE* buffer, DWORD bytes, DWORD* needed) {
        return GetPrinterDriverW(printer, nullptr, kSpoolerLevel<Record>, buffer, bytes, needed);
    });
}

LocalBlock<JOB_INFO_1W> jobInfo(HANDLE printer, DWORD job);

/// The texts of a list that an empty one ends.
std::vector<std::u16string> textsOf(const WCHAR* list);

/// The first of the driver's dependent files whose path contains this name, in any case of letters.
std::optional<std::u16string> findDependentFile(HANDLE printer, std::u16string_view name);

/// The folder of the driver's main file, without a backslash at its end.
std::optional<std::u16string> driverFolder(HANDLE printer);
std::optional<std::u16string> folderOfDriver(const WCHAR* driverPath);
