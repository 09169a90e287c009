/*
 * Looks up, adds, changes and deletes the spooler's forms, and marks borderless ones by values in
 * the computer's registry that bear the form's name. The spooler is asked first and the mark
 * follows, so a refused form leaves its mark alone. A mark's presence counts, not its content.
 */
#include "settings/user_forms.h"

#include "owned.h"
#include "registry_value.h"
#include "text.h"

std::optional<SpoolerForm> findForm(HANDLE printer, std::u16string_view name) {
    for (SpoolerForm& form : spoolerForms(printer))
        if (equalNoCase(form.name, name)) return std::move(form);
    return {};
}

static RegistryKey borderlessForms(REGSAM access) {
    RegistryKey key;
    // Two backslashes: so it has been written since the first version.
    RegCreateKeyExW(HKEY_LOCAL_MACHINE,
                    (std::u16string(kMakerKey) + u"\\ZV Unidrv\\Borderless Forms").c_str(), 0, nullptr,
                    REG_OPTION_NON_VOLATILE, access, nullptr, key.receive(), nullptr);
    return key;
}

// Without a name the key stays empty, and the answer is false.
bool isBorderlessForm(const WCHAR* name) {
    const RegistryKey key = name ? borderlessForms(KEY_QUERY_VALUE) : RegistryKey();
    return key && RegQueryValueExW(key.get(), name, nullptr, nullptr, nullptr, nullptr) == ERROR_SUCCESS;
}

static bool recordBorderlessForm(const std::u16string& name, bool borderless) {
    static constexpr WCHAR kBorderless[] = u"Borderless";
    const RegistryKey key = borderlessForms(KEY_SET_VALUE);
    if (!key) return false;
    if (!borderless) return RegDeleteValueW(key.get(), name.c_str()) == ERROR_SUCCESS;
    return RegSetValueExW(key.get(), name.c_str(), 0, REG_SZ, reinterpret_cast<const BYTE*>(kBorderless),
                          sizeof kBorderless) == ERROR_SUCCESS;
}

bool saveUserForm(HANDLE printer, const std::u16string& name, SIZEL size, bool borderless) {
    const auto existing = findForm(printer, name);
    // The lookup ignores case, so "a4" finds the system's "A4" and is refused.
    if (existing && !existing->isUsers) return false;
    // The spelling that the spooler has wins: saving "CARD" over "Card" changes "Card", and the
    // mark goes under that name too.
    std::u16string kept = existing ? existing->name : name;
    // The printable area is the whole sheet, borderless or not.
    FORM_INFO_1W form{FORM_USER, kept.data(), size, {0, 0, size.cx, size.cy}};
    auto* const block = reinterpret_cast<BYTE*>(&form);
    // Changed in place, so that a failure leaves the old one.
    if (!(existing ? SetFormW(printer, kept.data(), 1, block) : AddFormW(printer, 1, block))) return false;
    recordBorderlessForm(kept, borderless);
    return true;
}

bool deleteUserForm(HANDLE printer, const std::u16string& name) {
    std::u16string deleted = name;
    if (!DeleteFormW(printer, deleted.data())) return false;
    // Else a later form of that name would count as borderless.
    recordBorderlessForm(name, false);
    return true;
}
