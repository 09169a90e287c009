#include "printer_data.h"

#include <cstring>

#include "spooler_query.h"
#include "text.h"

std::optional<DWORD> StoredValue::number() const {
    DWORD value;
    if (bytes.size() != sizeof value) return {};
    std::memcpy(&value, bytes.data(), sizeof value);
    return value;
}

std::u16string StoredValue::text() const {
    std::u16string result(bytes.size() / sizeof(WCHAR), u'\0');
    std::memcpy(result.data(), bytes.data(), result.size() * sizeof(WCHAR));
    result.resize(std::min(result.find(u'\0'), result.size()));
    return result;
}

std::vector<std::u16string> StoredValue::texts() const {
    if (type != REG_MULTI_SZ) return {};
    // Somebody else may have written a list without its end.
    std::u16string list(bytes.size() / sizeof(WCHAR) + 2, u'\0');
    std::memcpy(list.data(), bytes.data(), bytes.size() / sizeof(WCHAR) * sizeof(WCHAR));
    return textsOf(list.c_str());
}

static StoredValue valueOf(DWORD type, const std::u16string& text) {
    const auto* const bytes = reinterpret_cast<const BYTE*>(text.c_str());
    return {type, {bytes, bytes + (text.size() + 1) * sizeof(WCHAR)}};
}
StoredValue valueOf(std::u16string_view text) {
    return valueOf(REG_SZ, std::u16string(text));
}
StoredValue valueOf(const std::vector<std::u16string>& texts) {
    std::u16string list;
    for (const std::u16string& text : texts) (list += text) += u'\0';
    return valueOf(REG_MULTI_SZ, list);
}

// Most values are numbers and names: one question is enough for them.
static constexpr std::size_t kUsualBytes = 256;

static DWORD query(HANDLE printer, const WCHAR* key, const WCHAR* name, DWORD* type, BYTE* data, DWORD bytes,
                   DWORD* needed) {
    return key ? GetPrinterDataExW(printer, key, name, type, data, bytes, needed)
               : GetPrinterDataW(printer, const_cast<WCHAR*>(name), type, data, bytes, needed);
}

std::optional<StoredValue> readPrinterValue(HANDLE printer, const WCHAR* key, const WCHAR* name) {
    if (!printer) return {};
    StoredValue value{.bytes = std::vector<BYTE>(kUsualBytes)};
    for (;;) {
        const auto room = static_cast<DWORD>(value.bytes.size());
        DWORD needed = 0;
        const DWORD result = query(printer, key, name, &value.type, value.bytes.data(), room, &needed);
        if (result == ERROR_SUCCESS) {
            value.bytes.resize(std::min(needed, room));
            return value;
        }
        // Larger than most, or grown since it was asked for.
        if (result != ERROR_MORE_DATA || needed <= room) return {};
        value.bytes.resize(needed);
    }
}

std::optional<DWORD> readPrinterNumber(HANDLE printer, const WCHAR* key, const WCHAR* name) {
    const auto value = readPrinterValue(printer, key, name);
    return value ? value->number() : std::nullopt;
}

std::optional<std::u16string> readPrinterText(HANDLE printer, const WCHAR* key, const WCHAR* name) {
    const auto value = readPrinterValue(printer, key, name);
    if (!value) return {};
    return value->text();
}

bool writePrinterValue(HANDLE printer, const WCHAR* key, const WCHAR* name, DWORD type, const void* data,
                       DWORD bytes) {
    if (!printer) return false;
    auto* const start = static_cast<BYTE*>(const_cast<void*>(data));
    const DWORD result = key ? SetPrinterDataExW(printer, key, name, type, start, bytes)
                             : SetPrinterDataW(printer, const_cast<WCHAR*>(name), type, start, bytes);
    return result == ERROR_SUCCESS;
}

bool writePrinterNumber(HANDLE printer, const WCHAR* key, const WCHAR* name, DWORD value) {
    return writePrinterValue(printer, key, name, REG_DWORD, &value, sizeof value);
}

bool writePrinterText(HANDLE printer, const WCHAR* key, const WCHAR* name, std::u16string_view text) {
    const StoredValue value = valueOf(text);
    return writePrinterValue(printer, key, name, value.type, value.bytes.data(),
                             static_cast<DWORD>(value.bytes.size()));
}

std::vector<NamedValue> printerValues(HANDLE printer, const WCHAR* key) {
    DWORD count = 0;
    const auto records = queryBlock<PRINTER_ENUM_VALUESW>([&](BYTE* buffer, DWORD bytes, DWORD* needed) {
        const DWORD error = EnumPrinterDataExW(printer, key, buffer, bytes, needed, &count);
        // This call alone says so when there is too little room.
        SetLastError(error == ERROR_MORE_DATA ? DWORD{ERROR_INSUFFICIENT_BUFFER} : error);
        return error == ERROR_SUCCESS;
    });
    std::vector<NamedValue> values;
    for (DWORD i = 0; records && i < count; ++i) {
        const PRINTER_ENUM_VALUESW& record = records.get()[i];
        values.push_back({std::u16string(textAt(record.pValueName)),
                          {record.dwType, {record.pData, record.pData + record.cbData}}});
    }
    return values;
}
