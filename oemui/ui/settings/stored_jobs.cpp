/*
 * Answers two questions about stored jobs from what belongs to the user: the dialog's flag lies in
 * his registry under the printer's identifier, the job's owner in the environment or the account.
 */
#include "settings/stored_jobs.h"

#include "registry_value.h"
#include "settings/user_store.h"
#include "text.h"

/// The first to ask leaves a value for the dialog's own box to change.
std::optional<bool> wantsJobStorageDialog(HANDLE printer) {
    constexpr WCHAR kName[] = u"ShowJobStorageDlg";
    constexpr BYTE kShown = 1;
    const auto guid = restrictedUserGuid(printer);
    if (!guid) return {};
    const auto value = readRegistryValue(HKEY_CURRENT_USER, (kMakerKey + *guid).c_str(), kName);
    if (value) return value->bytes.empty() || value->bytes.front() != 0;
    if (!writeMakerUserValue(guid->c_str(), kName, &kShown, sizeof kShown)) return {};
    return true;
}

std::optional<std::u16string> jobUserName() {
    WCHAR name[257];
    DWORD characters = GetEnvironmentVariableW(u"NWUSERNAME", name, std::size(name));
    // With too small a buffer the call answers the size it needs, so 257 or more falls through to
    // the account's name.
    if (characters > 0 && characters < std::size(name)) return std::u16string(textIn(name));
    characters = std::size(name);
    if (!GetUserNameW(name, &characters)) return {};
    return std::u16string(textIn(name));
}
