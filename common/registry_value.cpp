/*
 * Wraps the registry's query, enumeration and write calls, so that callers get an optional or a
 * bool in place of error codes. Reading by path opens the key and passes it to the reader that
 * takes an open one; the maker's write builds a path and goes through the general write.
 */
#include "registry_value.h"

#include "owned.h"
#include "text.h"

std::optional<StoredValue> readRegistryValue(HKEY key, const WCHAR* name) {
    StoredValue value;
    DWORD bytes = 0;
    // Without a buffer the call reports only the type and the size that the buffer needs.
    if (RegQueryValueExW(key, name, nullptr, &value.type, nullptr, &bytes) != ERROR_SUCCESS) return {};
    value.bytes.resize(bytes);
    if (RegQueryValueExW(key, name, nullptr, &value.type, value.bytes.data(), &bytes) != ERROR_SUCCESS)
        return {};
    // The value may have shrunk since it was measured. One that grew fails above and gives
    // nothing.
    value.bytes.resize(std::min<std::size_t>(bytes, value.bytes.size()));
    return value;
}

std::optional<StoredValue> readRegistryValue(HKEY root, const WCHAR* path, const WCHAR* name, REGSAM view) {
    RegistryKey key;
    if (RegOpenKeyExW(root, path, 0, KEY_READ | view, key.receive()) != ERROR_SUCCESS) return {};
    return readRegistryValue(key.get(), name);
}

bool findSubKey(HKEY key, const std::function<bool(const std::u16string&)>& visit) {
    constexpr DWORD kMostKeys = 1000;
    WCHAR name[MAX_PATH];
    for (DWORD index = 0; index < kMostKeys; ++index) {
        // The call replaces this with the length of the name, so each round must set it again.
        DWORD characters = MAX_PATH;
        if (RegEnumKeyExW(key, index, name, &characters, nullptr, nullptr, nullptr, nullptr) != ERROR_SUCCESS)
            return false;
        if (visit(std::u16string(textIn(name)))) return true;
    }
    return false;
}

bool writeRegistryValue(HKEY root, const WCHAR* path, const WCHAR* name, DWORD type, const void* data,
                        DWORD bytes) {
    RegistryKey key;
    return RegCreateKeyExW(root, path, 0, nullptr, REG_OPTION_NON_VOLATILE, KEY_ALL_ACCESS, nullptr,
                           key.receive(), nullptr) == ERROR_SUCCESS &&
           RegSetValueExW(key.get(), name, 0, type, static_cast<const BYTE*>(data), bytes) == ERROR_SUCCESS;
}

bool writeMakerUserValue(const WCHAR* subKey, const WCHAR* name, const void* data, DWORD bytes) {
    std::u16string path = kMakerKey;
    // Without its sub-key the value lands in the maker's key itself.
    if (path.size() + textAt(subKey).size() < MAX_PATH) path += textAt(subKey);
    return writeRegistryValue(HKEY_CURRENT_USER, path.c_str(), name, REG_BINARY, data, bytes);
}
