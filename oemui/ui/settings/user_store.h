// Settings kept per printer: shortcuts, watermarks, device answers. They lie in the printer's data, or, for a
// user who may not write there, in that user's registry under an identifier that the printer keeps.
#pragma once

#include <string>
#include <vector>

#include "owned.h"
#include "printer_data.h"
#include "registry_value.h"

inline constexpr WCHAR kPresetRoot[] = u"ZVPresetRoot";

/// Whose copy is meant when the printer's own isn't.
enum class StoreOwner { CurrentUser, DefaultUser };

/// The printer's identifier in users' registries; nothing when it has none, or one that names no key.
std::optional<std::u16string> restrictedUserGuid(HANDLE printer);

/// The user's copy wins wherever its key exists, even over a value that only the printer's data has.
std::optional<StoredValue> readStoredSetting(HANDLE printer, const WCHAR* key, const WCHAR* name,
                                             StoreOwner owner = StoreOwner::CurrentUser);
bool writeStoredSetting(HANDLE printer, bool perUser, const WCHAR* key, const WCHAR* name, DWORD type,
                        const void* data, DWORD bytes);

/// The store of one printer, for as long as a sheet or dialog needs it: tries once where it may write.
class UserStore {
public:
    UserStore(HANDLE printer, const WCHAR* printerName, DEVMODEW* devmode);

    /// Whether settings go to the user's registry.
    bool isPerUser() const { return perUser; }
    /// The given handle, or one with more rights.
    HANDLE printer() const { return reopened ? reopened.get() : given; }

    std::optional<StoredValue> read(const WCHAR* key, const WCHAR* name) const;
    bool write(const WCHAR* key, const WCHAR* name, DWORD type, const void* data, DWORD bytes) const;
    bool remove(const WCHAR* key, const WCHAR* name) const;
    /// Everything under the key, where this user's settings are written.
    std::vector<NamedValue> values(const WCHAR* key) const;

private:
    HANDLE given;
    Printer reopened;
    bool perUser;
};

/// Tries to write printer data, with full access when the given handle can't. Leaves the value "ZVDUMMY".
bool isPrinterDataReadOnly(HANDLE printer, const WCHAR* printerName, DEVMODEW* devmode, Printer& reopened);

/// Gives the printer its identifier. False when it has one already, which then stays.
bool createRestrictedUserGuid(const WCHAR* printerName);

/// Deletes a key below the current user's with everything in it. Answers ERROR_FILE_NOT_FOUND once it is
/// gone, or why it can't be deleted. Refuses the maker's key itself.
LONG deleteRegistryTree(std::u16string_view path);

/// Creates the key when it is missing, and makes sure the value is stored.
bool writeRegistryValueFlushed(HKEY root, const WCHAR* key, const WCHAR* name, DWORD type, const void* data,
                               DWORD bytes);
