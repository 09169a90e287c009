#include "settings/user_forms.h"

#include "settings/maker_records.h"
#include "text.h"

std::optional<SpoolerForm> findForm(HANDLE printer, std::u16string_view name) {
    for (SpoolerForm& form : spoolerForms(printer))
        if (equalNoCase(form.name, name)) return std::move(form);
    return {};
}

bool saveUserForm(HANDLE printer, const std::u16string& name, SIZEL size, bool borderless) {
    const auto existing = findForm(printer, name);
    if (existing && !existing->isUsers) return false;
    std::u16string kept = existing ? existing->name : name;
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
