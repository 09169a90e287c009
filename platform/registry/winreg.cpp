// The registry as callers see it: handles with access rights over the keys of the store.
#include <windows.h>

#include <algorithm>
#include <cstring>

#include "kernel/handles.h"
#include "kernel/text.h"
#include "kernel/users.h"
#include "registry/store.h"

using namespace platform;

namespace {

/// An open key. The path begins with the root's name and serves to tell what a user may do.
struct RegistryKey : Object {
    StoreKey key = 0;
    std::u16string path;
    REGSAM access = 0;
};

constexpr std::u16string_view kMachine = u"HKEY_LOCAL_MACHINE";
constexpr std::u16string_view kSoftware = u"HKEY_LOCAL_MACHINE\\SOFTWARE";
constexpr std::u16string_view kNarrowView = u"Wow6432Node";
constexpr REGSAM kChanging =
    KEY_SET_VALUE | KEY_CREATE_SUB_KEY | KEY_CREATE_LINK | DELETE_ACCESS | WRITE_DAC | WRITE_OWNER;

bool startsWith(std::u16string_view path, std::u16string_view start) {
    return path.size() >= start.size() && equalNoCase(path.substr(0, start.size()), start) &&
           (path.size() == start.size() || path[start.size()] == u'\\');
}

/// What a path means, with single backslashes, none at the end.
std::u16string joined(std::u16string_view from, std::u16string_view path) {
    std::u16string result(from);
    while (!path.empty()) {
        const std::size_t end = path.find(u'\\');
        if (end != 0) (result += u'\\') += path.substr(0, end);
        path.remove_prefix(end == std::u16string_view::npos ? path.size() : end + 1);
    }
    return result;
}

REGSAM plainRights(REGSAM access) {
    REGSAM rights = access & ~(GENERIC_READ | GENERIC_WRITE | GENERIC_EXECUTE | GENERIC_ALL |
                               KEY_WOW64_32KEY | KEY_WOW64_64KEY);
    if (access & (GENERIC_READ | GENERIC_EXECUTE)) rights |= KEY_READ;
    if (access & GENERIC_WRITE) rights |= KEY_WRITE;
    if (access & GENERIC_ALL) rights |= KEY_ALL_ACCESS;
    return rights;
}

bool mayAccess(std::u16string_view path, REGSAM rights) {
    if (startsWith(path, kMachine) && (rights & kChanging) && !currentUser().writesMachineSettings)
        return false;
    return !accessRefused(path, rights);
}

/// All that the user may do, for the roots and for MAXIMUM_ALLOWED.
REGSAM everythingAllowed(std::u16string_view path) {
    REGSAM rights = 0;
    for (REGSAM right = 1; right <= WRITE_OWNER; right <<= 1)
        if ((right & KEY_ALL_ACCESS) && mayAccess(path, right)) rights |= right;
    return rights;
}

std::shared_ptr<RegistryKey> rootKey(HKEY handle) {
    auto root = std::make_shared<RegistryKey>();
    if (handle == HKEY_LOCAL_MACHINE) {
        root->key = kMachineKey;
        root->path = kMachine;
    } else if (handle == HKEY_USERS) {
        root->key = kUsersKey;
        root->path = u"HKEY_USERS";
    } else if (handle == HKEY_CURRENT_USER) {
        root->key = makeKey(kUsersKey, currentUser().sid);
        root->path = u"HKEY_CURRENT_USER";
    } else if (handle == HKEY_CLASSES_ROOT) {
        root->key = makeKey(kMachineKey, u"SOFTWARE\\Classes");
        root->path = joined(kSoftware, u"Classes");
    } else {
        return nullptr;
    }
    root->access = everythingAllowed(root->path);
    return root;
}

/// Calls that fail on an unreadable store answer why; none lets an exception out.
template <class Work>
LONG guarded(const Work& work) {
    try {
        return static_cast<LONG>(work());
    } catch (const StoreError& error) {
        OutputDebugStringW(toUtf16(error.what()).c_str());
        return static_cast<LONG>(error.code());
    } catch (const std::bad_alloc&) {
        return ERROR_NOT_ENOUGH_MEMORY;
    }
}

/// Work on an open key that was opened with these rights.
template <class Work>
LONG onKey(HKEY handle, REGSAM rights, const Work& work) {
    return guarded([&]() -> DWORD {
        std::shared_ptr<RegistryKey> key = objectOf<RegistryKey>(handle);
        const StoreReading reading;
        if (!key) key = rootKey(handle);
        if (!key) return ERROR_INVALID_HANDLE;
        if ((key->access & rights) != rights) return ERROR_ACCESS_DENIED;
        return work(*key);
    });
}

/// Where a caller's path leads: the 32-bit view has its own place below the machine's software.
std::u16string placeOf(const RegistryKey& from, LPCWSTR subKey, REGSAM access) {
    std::u16string path = joined(from.path, viewOf(subKey));
    if (!(access & KEY_WOW64_32KEY) || !startsWith(path, kSoftware) ||
        startsWith(path, joined(kSoftware, kNarrowView)))
        return path;
    return joined(joined(kSoftware, kNarrowView), path.substr(kSoftware.size()));
}

StoreKey startOf(const RegistryKey& from, const std::u16string& path, std::u16string_view& rest) {
    rest = path;
    // The 32-bit view may lie outside the key that the caller named.
    const bool below =
        startsWith(path, from.path) && !(startsWith(path, joined(kSoftware, kNarrowView)) &&
                                         !startsWith(from.path, joined(kSoftware, kNarrowView)));
    rest.remove_prefix(below ? from.path.size() : kMachine.size());
    return below ? from.key : kMachineKey;
}

/// Why something isn't found below a key: perhaps the key itself is gone.
DWORD missing(const RegistryKey& key, DWORD otherwise) {
    return keyExists(key.key) ? otherwise : ERROR_KEY_DELETED;
}

DWORD openAt(const RegistryKey& from, LPCWSTR subKey, REGSAM access, bool create, HKEY* result,
             LPDWORD disposition) {
    if (!result) return ERROR_INVALID_PARAMETER;
    *result = nullptr;
    auto opened = std::make_shared<RegistryKey>();
    opened->path = placeOf(from, subKey, access);
    opened->access = access & MAXIMUM_ALLOWED ? everythingAllowed(opened->path) : plainRights(access);
    std::u16string_view rest;
    const StoreKey start = startOf(from, opened->path, rest);
    opened->key = findKey(start, rest);
    if (opened->key == 0 && !create) return missing(from, ERROR_FILE_NOT_FOUND);
    if (!mayAccess(opened->path, opened->access)) return ERROR_ACCESS_DENIED;
    if (disposition) *disposition = opened->key ? REG_OPENED_EXISTING_KEY : REG_CREATED_NEW_KEY;
    if (opened->key == 0) {
        if (!mayAccess(opened->path, KEY_CREATE_SUB_KEY)) return ERROR_ACCESS_DENIED;
        opened->key = makeKey(start, rest);
        if (opened->key == 0) return ERROR_KEY_DELETED;
    }
    *result = handleFor<HKEY>(std::move(opened));
    return ERROR_SUCCESS;
}

/// Size query, too small, or the data itself.
DWORD giveData(const StoredValue& value, LPDWORD type, LPBYTE data, LPDWORD bytes) {
    if (type) *type = value.type;
    if (!bytes) return data ? ERROR_INVALID_PARAMETER : ERROR_SUCCESS;
    const DWORD room = *bytes;
    *bytes = static_cast<DWORD>(value.data.size());
    if (!data) return ERROR_SUCCESS;
    if (room < value.data.size()) return ERROR_MORE_DATA;
    std::copy(value.data.begin(), value.data.end(), data);
    return ERROR_SUCCESS;
}

DWORD giveName(std::u16string_view name, LPWSTR buffer, LPDWORD characters) {
    if (!buffer || !characters) return ERROR_INVALID_PARAMETER;
    if (*characters <= name.size()) return ERROR_MORE_DATA;
    *std::copy(name.begin(), name.end(), buffer) = u'\0';
    *characters = static_cast<DWORD>(name.size());
    return ERROR_SUCCESS;
}

}  // namespace

LONG RegOpenKeyExW(HKEY key, LPCWSTR subKey, DWORD, REGSAM access, HKEY* result) {
    return onKey(key, 0, [&](const RegistryKey& from) {
        return openAt(from, subKey, access, false, result, nullptr);
    });
}

LONG RegCreateKeyExW(HKEY key, LPCWSTR subKey, DWORD, LPWSTR, DWORD, REGSAM access, LPSECURITY_ATTRIBUTES,
                     HKEY* result, LPDWORD disposition) {
    return onKey(key, 0, [&](const RegistryKey& from) {
        return openAt(from, subKey, access, true, result, disposition);
    });
}

LONG RegCloseKey(HKEY key) {
    if (objectOf<RegistryKey>(key)) {
        removeObject(reinterpret_cast<std::uintptr_t>(key));
        return ERROR_SUCCESS;
    }
    return onKey(key, 0, [](const RegistryKey&) { return ERROR_SUCCESS; });
}

// Every change is in the store when its call returns.
LONG RegFlushKey(HKEY key) {
    return onKey(key, 0, [](const RegistryKey&) { return ERROR_SUCCESS; });
}

LONG RegDeleteKeyW(HKEY key, LPCWSTR subKey) {
    return onKey(key, 0, [&](const RegistryKey& from) -> DWORD {
        if (!subKey) return ERROR_INVALID_PARAMETER;
        StoreChange change;
        const StoreKey found = findKey(from.key, subKey);
        if (found == 0) return missing(from, ERROR_FILE_NOT_FOUND);
        if (!mayAccess(joined(from.path, subKey), DELETE_ACCESS) || keyAt(found, 0))
            return ERROR_ACCESS_DENIED;
        removeKey(found);
        change.commit();
        return ERROR_SUCCESS;
    });
}

LONG RegDeleteValueW(HKEY key, LPCWSTR name) {
    return onKey(key, KEY_SET_VALUE, [&](const RegistryKey& from) {
        return removeValue(from.key, viewOf(name)) ? ERROR_SUCCESS : missing(from, ERROR_FILE_NOT_FOUND);
    });
}

LONG RegQueryValueExW(HKEY key, LPCWSTR name, LPDWORD, LPDWORD type, LPBYTE data, LPDWORD bytes) {
    return onKey(key, KEY_QUERY_VALUE, [&](const RegistryKey& from) {
        const std::optional<StoredValue> value = findValue(from.key, viewOf(name));
        return value ? giveData(*value, type, data, bytes) : missing(from, ERROR_FILE_NOT_FOUND);
    });
}

LONG RegSetValueExW(HKEY key, LPCWSTR name, DWORD, DWORD type, const BYTE* data, DWORD bytes) {
    return onKey(key, KEY_SET_VALUE, [&](const RegistryKey& from) -> DWORD {
        if (!data && bytes != 0) return ERROR_NOACCESS;
        const StoredValue value{std::u16string(viewOf(name)), type, std::vector<BYTE>(data, data + bytes)};
        return putValue(from.key, value) ? ERROR_SUCCESS : ERROR_KEY_DELETED;
    });
}

LONG RegEnumKeyExW(HKEY key, DWORD index, LPWSTR name, LPDWORD characters, LPDWORD, LPWSTR keyClass,
                   LPDWORD classCharacters, FILETIME* written) {
    return onKey(key, KEY_ENUMERATE_SUB_KEYS, [&](const RegistryKey& from) {
        const std::optional<std::u16string> found = keyAt(from.key, index);
        if (!found) return missing(from, ERROR_NO_MORE_ITEMS);
        if (written) *written = {};  // the store keeps no times
        if (keyClass && classCharacters) giveName(u"", keyClass, classCharacters);
        return giveName(*found, name, characters);
    });
}

LONG RegEnumValueW(HKEY key, DWORD index, LPWSTR name, LPDWORD characters, LPDWORD, LPDWORD type, LPBYTE data,
                   LPDWORD bytes) {
    return onKey(key, KEY_QUERY_VALUE, [&](const RegistryKey& from) {
        const std::optional<StoredValue> found = valueAt(from.key, index);
        if (!found) return missing(from, ERROR_NO_MORE_ITEMS);
        const DWORD named = giveName(found->name, name, characters);
        return named == ERROR_SUCCESS ? giveData(*found, type, data, bytes) : named;
    });
}
