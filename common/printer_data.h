// Values that the spooler keeps for a printer, by type. A null key means the printer's own values, any other
// the values under that key.
#pragma once

#include <winspool.h>
#include <optional>
#include <string>
#include <vector>

struct StoredValue {
    DWORD type = REG_NONE;
    std::vector<BYTE> bytes;

    /// Nothing unless four bytes are stored.
    std::optional<DWORD> number() const;
    /// The text up to its terminator or the end of the value.
    std::u16string text() const;
    /// Those of a list; none for anything else.
    std::vector<std::u16string> texts() const;
};

/// As texts and lists of them are stored.
StoredValue valueOf(std::u16string_view text);
StoredValue valueOf(const std::vector<std::u16string>& texts);

std::optional<StoredValue> readPrinterValue(HANDLE printer, const WCHAR* key, const WCHAR* name);
std::optional<DWORD> readPrinterNumber(HANDLE printer, const WCHAR* key, const WCHAR* name);
std::optional<std::u16string> readPrinterText(HANDLE printer, const WCHAR* key, const WCHAR* name);

bool writePrinterValue(HANDLE printer, const WCHAR* key, const WCHAR* name, DWORD type, const void* data,
                       DWORD bytes);
bool writePrinterNumber(HANDLE printer, const WCHAR* key, const WCHAR* name, DWORD value);
bool writePrinterText(HANDLE printer, const WCHAR* key, const WCHAR* name, std::u16string_view value);

struct NamedValue {
    std::u16string name;
    StoredValue value;
};
/// Everything under a key.
std::vector<NamedValue> printerValues(HANDLE printer, const WCHAR* key);
