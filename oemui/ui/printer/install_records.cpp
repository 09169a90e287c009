/*
 * Copies a printer's trays and media into its printer data, reads them back, records the time of
 * installation and makes up machine names. CacheTrayInfo and CacheMediaInfo fetch the lists
 * through PaperListCache and give them to store, which writes a count and one binary value with
 * the records packed one after another. load walks that value in the same order, text and then
 * number, so the two must change together.
 */
#include "printer/install_records.h"

#include <objbase.h>
#include <algorithm>

#include "byte_stream.h"
#include "owned.h"
#include "printer/device_lists.h"
#include "printer_data.h"
#include "text.h"

namespace {
struct DeviceTable {
    const WCHAR* countName;
    const WCHAR* recordsName;
    std::size_t recordSize;
};
// 52 bytes are 24 characters of two bytes and a four-byte number; 132 bytes are 64 such characters
// and a number. The sizes only decide how large the value is. Records aren't found by them, as
// each one starts where the text and number before it end.
constexpr DeviceTable kTrays{u"ZVTrayCount", u"ZVTRAYINFOREGDATA", 52};
constexpr DeviceTable kMedia{u"ZVMediaCount", u"ZVMEDIAINFOREGDATA", 132};

// A value has room for one record more than there are, and more when the names are long.
template <class Number>
void store(HANDLE printer, const DeviceTable& table, const std::vector<std::u16string>& names,
           const std::vector<Number>& numbers, std::size_t count) {
    // The count is what tells load where to stop, since the value has unused room after the last
    // record.
    writePrinterNumber(printer, nullptr, table.countName, static_cast<DWORD>(count));
    std::size_t needed = 0;
    for (std::size_t i = 0; i < count; ++i) needed += ByteWriter::sizeOfText(names[i].size()) + sizeof(DWORD);
    // For three trays this is (3 + 1) * 52 = 208 bytes, unless the names need more. The vector
    // starts out zeroed, so the unused end is written as zeros.
    std::vector<BYTE> records(std::max((count + 1) * table.recordSize, needed));
    ByteWriter writer(records);
    for (std::size_t i = 0; i < count; ++i) {
        writer.text(names[i]);
        writer.dword(numbers[i]);
    }
    writePrinterValue(printer, nullptr, table.recordsName, REG_BINARY, records.data(),
                      static_cast<DWORD>(records.size()));
}

std::optional<std::vector<ListedName>> load(HANDLE printer, const DeviceTable& table) {
    const auto count = readPrinterNumber(printer, nullptr, table.countName);
    const auto records = readPrinterValue(printer, nullptr, table.recordsName);
    if (!count || !records) return {};
    std::vector<ListedName> names;
    ByteReader reader(records->bytes);
    for (DWORD i = 0; i < *count; ++i) {
        std::u16string name = reader.text();
        names.push_back({std::move(name), reader.dword()});
        // The stored count may promise more records than the value holds. The whole list is then
        // given up, so callers never get a part of it.
        if (reader.failed()) return {};
    }
    return names;
}
}  // namespace

std::optional<std::vector<ListedName>> cachedTrays(HANDLE printer) {
    return load(printer, kTrays);
}
std::optional<std::vector<ListedName>> cachedMedia(HANDLE printer) {
    return load(printer, kMedia);
}

void CacheTrayInfo(const WCHAR* printerName) {
    const Printer printer(printerName, PRINTER_ALL_ACCESS);
    if (!printer) return;
    PaperListCache lists;
    const bool read = lists.readSources(printerName, kAnyPort, nullptr);
    // store reads both lists up to one count, so they must be equally long. When they aren't, or
    // couldn't be read, what was stored before stays.
    if (!read || lists.sources.size() != lists.sourceNames.size()) return;
    store(printer.get(), kTrays, lists.sourceNames, lists.sources, lists.sources.size());
}

void CacheMediaInfo(const WCHAR* printerName) {
    const Printer printer(printerName, PRINTER_ALL_ACCESS);
    if (!printer) return;
    PaperListCache lists;
    lists.readMedia(printerName, kAnyPort, nullptr);
    std::size_t count = lists.mediaTypes.size();
    // readMedia doesn't report failure, so an empty list may mean that it couldn't be read; it
    // doesn't replace the stored one. The check also makes sure that there is a last name to look
    // at below.
    if (count == 0 || count != lists.mediaNames.size()) return;
    // The last one may be a place for help, not a medium.
    if (lists.mediaNames.back().find(u"HelpIndex") != std::u16string::npos) --count;
    store(printer.get(), kMedia, lists.mediaNames, lists.mediaTypes, count);
}

// In UTC, with the month before the day.
std::u16string timeStamp() {
    SYSTEMTIME now;
    GetSystemTime(&now);
    return formatText(u"%02d/%02d/%04d:%02d:%02d:%02d",
                      {DWORD{now.wMonth}, DWORD{now.wDay}, DWORD{now.wYear}, DWORD{now.wHour},
                       DWORD{now.wMinute}, DWORD{now.wSecond}});
}

bool RecordInstallDate(const WCHAR* printerName) {
    const Printer printer(printerName, PRINTER_ALL_ACCESS);
    if (!printer) return false;
    writePrinterText(printer.get(), nullptr, u"InstallDate", timeStamp());
    return true;
}

// --- the machine's name

// The last three digits to base 32 of a number folded from the text.
static std::u16string foldedDigits(std::u16string_view text, std::uint64_t modulus) {
    std::uint64_t value = 0;
    // Folds from the last character to the first, each step multiplying by 256. "AB" gives 66,
    // then 65 + 66 * 256 = 16961, which is 16, 18 and 1 to base 32 and so "gi1". The remainder is
    // taken at each step, which keeps the product far below 64 bits.
    for (std::size_t i = text.size(); i-- > 0;) value = (text[i] + value * 256) % modulus;
    std::u16string digits;
    do {
        digits.insert(digits.begin(), u"0123456789abcdefghijklmnopqrstuv"[value % 32]);
        value /= 32;
    } while (value > 0 && digits.size() < 3);
    return digits;
}

std::u16string MakeUniqueMachineName() {
    WCHAR computer[MAX_COMPUTERNAME_LENGTH + 1];
    DWORD characters = std::size(computer);
    const std::u16string start =
        GetComputerNameW(computer, &characters) ? std::u16string(textIn(computer)) : u"TELRO";
    std::u16string name = u"ZV";
    // Each half folds the computer's name followed by five new GUIDs, so calls on the same
    // computer differ too. With at most three digits from each half, the name has at most 8
    // characters. A GUID that can't be made is left out.
    for (const std::uint64_t modulus : {65536043, 66576049}) {
        std::u16string text = start;
        for (int i = 0; i < 5; ++i) {
            GUID guid;
            WCHAR guidText[40];
            if (SUCCEEDED(CoCreateGuid(&guid)) && StringFromGUID2(guid, guidText, std::size(guidText)) > 0)
                text += textIn(guidText);
        }
        name += foldedDigits(text, modulus);
    }
    return name;
}
