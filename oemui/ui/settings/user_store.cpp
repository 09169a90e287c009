/*
 * Keeps settings that belong to one printer, either in the printer's own data or in a user's
 * registry under the printer's identifier. UserStore finds out once, by a trial write, which of
 * the two it may use, and its writes, removals and lists then go there. Reading differs: it
 * prefers the user's key whichever place was chosen. The user's place depends on the identifier
 * that createRestrictedUserGuid stores with the printer.
 */
#include "settings/user_store.h"

#include <objbase.h>
#include <algorithm>
#include <cstring>

#include "registry_value.h"
#include "spooler_query.h"
#include "text.h"

namespace {
constexpr WCHAR kGuidValue[] = u"ZVRestrictedUserGuid";

// Nothing for a path too long for the registry: cut, it would name another key.
std::optional<std::u16string> userPath(HANDLE printer, const WCHAR* key, StoreOwner owner) {
    const auto guid = restrictedUserGuid(printer);
    if (!guid) return {};
    // Below HKEY_USERS the default user has a key of this name, so the prefix must go with the
    // root that rootOf picks.
    std::u16string path = owner == StoreOwner::DefaultUser ? u".DEFAULT\\" : u"";
    path += kMakerKey + *guid;
    if (key) (path += u'\\') += key;
    if (path.size() >= MAX_PATH) return {};
    return path;
}

HKEY rootOf(StoreOwner owner) {
    return owner == StoreOwner::DefaultUser ? HKEY_USERS : HKEY_CURRENT_USER;
}

// The first number isn't padded, so 0x1A2B begins the text as "1a2b-", while the other numbers
// have at least four digits.
std::u16string guidText(const GUID& guid) {
    std::u16string text = formatText(u"%x-%04x-%04x-", {guid.Data1, DWORD{guid.Data2}, DWORD{guid.Data3}});
    // The last eight bytes as words, low byte first.
    for (int i = 0; i < 8; i += 2) {
        if (i == 2) text += u'-';
        // The bytes 0x12 and 0x34 become "3412", so the text differs from the usual one of the
        // same GUID.
        text += formatText(u"%04x", {DWORD{MAKEWORD(guid.Data4[i], guid.Data4[i + 1])}});
    }
    return text;
}

/// Whether the text is one that `guidText` writes.
bool isGuidText(std::u16string_view text) {
    constexpr std::u16string_view kShape = u"xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx";
    constexpr std::size_t kFirst = 8;
    // The first number is written without leading zeros.
    const std::size_t first = text.find(u'-');
    if (first == text.npos || first == 0 || first > kFirst) return false;
    // The shape loses as many places as the first number lacks: with four digits before the hyphen
    // it starts as "xxxx-xxxx-". The lengths must agree too, and a backslash, which would lead to
    // another key, fits no place.
    return std::ranges::equal(text, kShape.substr(kFirst - first), [](char16_t c, char16_t place) {
        return place == u'-' ? c == u'-' : (c >= u'0' && c <= u'9') || (c >= u'a' && c <= u'f');
    });
}
}  // namespace

std::optional<std::u16string> restrictedUserGuid(HANDLE printer) {
    auto guid = readPrinterText(printer, kPresetRoot, kGuidValue);
    // A print server may name it, and the key with everything in it is deleted with the printer.
    if (!guid || !isGuidText(*guid)) return {};
    return guid;
}

// Looks in the user's key first. Only if that can't be opened with full access does it ask the
// printer's data, under the same key and then under none. Without an identifier it ends before
// either.
std::optional<StoredValue> readStoredSetting(HANDLE printer, const WCHAR* key, const WCHAR* name,
                                             StoreOwner owner) {
    const auto path = userPath(printer, key, owner);
    if (!path) return {};
    RegistryKey own;
    std::optional<StoredValue> value;
    if (RegOpenKeyExW(rootOf(owner), path->c_str(), 0, KEY_ALL_ACCESS, own.receive()) == ERROR_SUCCESS)
        value = readRegistryValue(own.get(), name);
    else if (value = readPrinterValue(printer, key, name); !value && key)
        value = readPrinterValue(printer, nullptr, name);
    // An empty value counts as none, so whoever gets one can read its first byte.
    if (!value || value->bytes.empty()) return {};
    return value;
}

bool writeStoredSetting(HANDLE printer, bool perUser, const WCHAR* key, const WCHAR* name, DWORD type,
                        const void* data, DWORD bytes) {
    if (!perUser) return writePrinterValue(printer, key, name, type, data, bytes);
    // Without a usable path the write fails; it doesn't turn to the printer's data instead.
    const auto path = userPath(printer, key, StoreOwner::CurrentUser);
    return path && writeRegistryValue(HKEY_CURRENT_USER, path->c_str(), name, type, data, bytes);
}

bool isPrinterDataReadOnly(HANDLE printer, const WCHAR* printerName, DEVMODEW* devmode, Printer& reopened) {
    const auto canWrite = [](HANDLE handle) { return writePrinterNumber(handle, nullptr, u"ZVDUMMY", 0); };
    if (canWrite(printer)) return false;
    // The new handle stays with the caller even when it can't write either, and UserStore goes on
    // with it.
    reopened = Printer(printerName, PRINTER_ALL_ACCESS, devmode);
    return !reopened || !canWrite(reopened.get());
}

// The initializer of perUser fills reopened through a reference, so reopened must be declared
// before perUser. In the other order it would be constructed afterwards, over the handle just
// opened.
UserStore::UserStore(HANDLE printer, const WCHAR* printerName, DEVMODEW* devmode)
    : given(printer), perUser(isPrinterDataReadOnly(printer, printerName, devmode, reopened)) {}

std::optional<StoredValue> UserStore::read(const WCHAR* key, const WCHAR* name) const {
    return readStoredSetting(printer(), key, name);
}

bool UserStore::write(const WCHAR* key, const WCHAR* name, DWORD type, const void* data, DWORD bytes) const {
    return writeStoredSetting(printer(), perUser, key, name, type, data, bytes);
}

bool UserStore::remove(const WCHAR* key, const WCHAR* name) const {
    // DeletePrinterDataExW needs the name of a key; the older call deletes from the driver's data
    // without one, but takes a name that isn't const.
    if (!perUser)
        return (key ? DeletePrinterDataExW(printer(), key, name)
                    : DeletePrinterDataW(printer(), const_cast<WCHAR*>(name))) == ERROR_SUCCESS;
    const auto path = userPath(printer(), key, StoreOwner::CurrentUser);
    RegistryKey own;
    return path &&
           RegOpenKeyExW(HKEY_CURRENT_USER, path->c_str(), 0, KEY_ALL_ACCESS, own.receive()) ==
               ERROR_SUCCESS &&
           RegDeleteValueW(own.get(), name) == ERROR_SUCCESS;
}

// Doesn't mix the places as read does: for a user without write access, values that only the
// printer's data has are missing here.
std::vector<NamedValue> UserStore::values(const WCHAR* key) const {
    if (!perUser) return printerValues(printer(), key);
    const auto path = userPath(printer(), key, StoreOwner::CurrentUser);
    RegistryKey own;
    std::vector<NamedValue> values;
    if (!path || RegOpenKeyExW(HKEY_CURRENT_USER, path->c_str(), 0, KEY_READ, own.receive()) != ERROR_SUCCESS)
        return values;
    WCHAR name[MAX_PATH];
    for (DWORD index = 0;; ++index) {
        // Each call replaces the size of the buffer with the length of the name, so it is set
        // again for every value.
        DWORD characters = MAX_PATH;
        if (RegEnumValueW(own.get(), index, name, &characters, nullptr, nullptr, nullptr, nullptr) !=
            ERROR_SUCCESS)
            return values;
        if (auto value = readRegistryValue(own.get(), name))
            values.push_back({std::u16string(textIn(name)), std::move(*value)});
    }
}

bool createRestrictedUserGuid(const WCHAR* printerName) {
    // A value that exists already ends this even if restrictedUserGuid wouldn't accept its form.
    const Printer printer(printerName, PRINTER_ALL_ACCESS);
    if (!printer || readPrinterValue(printer.get(), kPresetRoot, kGuidValue)) return false;
    GUID guid;
    if (FAILED(CoCreateGuid(&guid))) return false;
    // A text of 36 characters is stored in 36 * 2 + 4 = 76 bytes, with two zero characters at its
    // end.
    const std::u16string text = guidText(guid);
    // Stored with one more zero character, as all versions have written it.
    return writePrinterValue(printer.get(), kPresetRoot, kGuidValue, REG_SZ, (text + u'\0').c_str(),
                             static_cast<DWORD>(text.size() * sizeof(WCHAR) + 4));
}

// Deletes the first subkey again and again until none is left, then the key itself. The round
// after that can't open the key any more, and this error is the answer for success.
LONG deleteRegistryTree(std::u16string_view path) {
    constexpr std::u16string_view kMaker = kMakerKey;
    // An empty path would open the root of the user's registry. The maker's key is compared
    // without its closing backslash, as paths that end in one are refused anyway.
    if (path.empty() || path.back() == u'\\' || equalNoCase(path, kMaker.substr(0, kMaker.size() - 1)))
        return ERROR_INVALID_PARAMETER;
    const std::u16string whole(path);
    for (;;) {
        RegistryKey key;
        if (const LONG error =
                RegOpenKeyExW(HKEY_CURRENT_USER, whole.c_str(), 0, KEY_ALL_ACCESS, key.receive()))
            return error;
        WCHAR name[MAX_PATH];
        DWORD characters = MAX_PATH;
        if (RegEnumKeyExW(key.get(), 0, name, &characters, nullptr, nullptr, nullptr, nullptr) ==
            ERROR_SUCCESS) {
            const LONG gone = deleteRegistryTree(whole + u'\\' + name);
            // Not found means that the subkey is gone, so the next one moves up to index 0.
            if (gone != ERROR_FILE_NOT_FOUND) return gone;
        } else if (const LONG error = RegDeleteKeyW(HKEY_CURRENT_USER, whole.c_str())) {
            return error;
        }
    }
}

bool writeRegistryValueFlushed(HKEY root, const WCHAR* key, const WCHAR* name, DWORD type, const void* data,
                               DWORD bytes) {
    RegistryKey created;
    if (RegCreateKeyExW(root, key, 0, nullptr, REG_OPTION_NON_VOLATILE, KEY_ALL_ACCESS, nullptr,
                        created.receive(), nullptr))
        return false;
    const LONG result = RegSetValueExW(created.get(), name, 0, type, static_cast<const BYTE*>(data), bytes);
    // Windows writes changes to disk some time later; the flush does it before this returns.
    RegFlushKey(created.get());
    return result == ERROR_SUCCESS;
}
