#include "spooler/forms.h"

#include <winnt.h>

#include "kernel/text.h"
#include "spooler/answer.h"
#include "spooler/opened_printer.h"
#include "spooler/stored_values.h"

namespace platform::spooler {
namespace {

struct BuiltInForm {
    const char16_t* name;
    SIZE size;  // thousandths of a millimetre
};
// The order is the paper's number in a DEVMODE: the first is 1.
constexpr BuiltInForm kBuiltIn[] = {
    {u"Letter", {215900, 279400}},
    {u"Letter Small", {215900, 279400}},
    {u"Tabloid", {279400, 431800}},
    {u"Ledger", {431800, 279400}},
    {u"Legal", {215900, 355600}},
    {u"Statement", {139700, 215900}},
    {u"Executive", {184150, 266700}},
    {u"A3", {297000, 420000}},
    {u"A4", {210000, 297000}},
    {u"A4 Small", {210000, 297000}},
    {u"A5", {148000, 210000}},
    {u"B4 (JIS)", {257000, 364000}},
    {u"B5 (JIS)", {182000, 257000}},
    {u"Folio", {215900, 330200}},
    {u"Quarto", {215000, 275000}},
    {u"10x14", {254000, 355600}},
    {u"11x17", {279400, 431800}},
    {u"Note", {215900, 279400}},
    {u"Envelope #9", {98425, 225425}},
    {u"Envelope #10", {104775, 241300}},
    {u"Envelope #11", {114300, 263525}},
    {u"Envelope #12", {120650, 279400}},
    {u"Envelope #14", {127000, 292100}},
    {u"C size sheet", {431800, 558800}},
    {u"D size sheet", {558800, 863600}},
    {u"E size sheet", {863600, 1117600}},
    {u"Envelope DL", {110000, 220000}},
    {u"Envelope C5", {162000, 229000}},
    {u"Envelope C3", {324000, 458000}},
    {u"Envelope C4", {229000, 324000}},
    {u"Envelope C6", {114000, 162000}},
    {u"Envelope C65", {114000, 229000}},
    {u"Envelope B4", {250000, 353000}},
    {u"Envelope B5", {176000, 250000}},
    {u"Envelope B6", {176000, 125000}},
    {u"Envelope", {110000, 230000}},
    {u"Envelope Monarch", {98425, 190500}},
    {u"6 3/4 Envelope", {92075, 165100}},
    {u"US Std Fanfold", {377825, 279400}},
    {u"German Std Fanfold", {215900, 304800}},
    {u"German Legal Fanfold", {215900, 330200}},
    {u"B4 (ISO)", {250000, 353000}},
    {u"Japanese Postcard", {100000, 148000}},
    {u"9x11", {228600, 279400}},
    {u"10x11", {254000, 279400}},
    {u"15x11", {381000, 279400}},
    {u"Envelope Invite", {220000, 220000}},
    {u"Reserved48", {215900, 279400}},
    {u"Reserved49", {215900, 279400}},
    {u"Letter Extra", {241300, 304800}},
    {u"Legal Extra", {241300, 381000}},
    {u"Tabloid Extra", {296926, 457200}},
    {u"A4 Extra", {235500, 322300}},
    {u"Letter Transverse", {215900, 279400}},
    {u"A4 Transverse", {210000, 297000}},
    {u"Letter Extra Transverse", {241300, 304800}},
    {u"Super A", {227000, 356000}},
    {u"Super B", {305000, 487000}},
    {u"Letter Plus", {215900, 322326}},
    {u"A4 Plus", {210000, 330000}},
    {u"A5 Transverse", {148000, 210000}},
    {u"B5 (JIS) Transverse", {182000, 257000}},
    {u"A3 Extra", {322000, 445000}},
    {u"A5 Extra", {174000, 235000}},
    {u"B5 (ISO) Extra", {201000, 276000}},
    {u"A2", {420000, 594000}},
    {u"A3 Transverse", {297000, 420000}},
    {u"A3 Extra Transverse", {322000, 445000}},
    {u"Japanese Double Postcard", {200000, 148000}},
    {u"A6", {105000, 148000}},
    {u"Japanese Envelope Kaku #2", {240000, 332000}},
    {u"Japanese Envelope Kaku #3", {216000, 277000}},
    {u"Japanese Envelope Chou #3", {120000, 235000}},
    {u"Japanese Envelope Chou #4", {90000, 205000}},
    {u"Letter Rotated", {279400, 215900}},
    {u"A3 Rotated", {420000, 297000}},
    {u"A4 Rotated", {297000, 210000}},
    {u"A5 Rotated", {210000, 148000}},
    {u"B4 (JIS) Rotated", {364000, 257000}},
    {u"B5 (JIS) Rotated", {257000, 182000}},
    {u"Japanese Postcard Rotated", {148000, 100000}},
    {u"Japanese Double Postcard Rotated", {148000, 200000}},
    {u"A6 Rotated", {148000, 105000}},
    {u"Japanese Envelope Kaku #2 Rotated", {332000, 240000}},
    {u"Japanese Envelope Kaku #3 Rotated", {277000, 216000}},
    {u"Japanese Envelope Chou #3 Rotated", {235000, 120000}},
    {u"Japanese Envelope Chou #4 Rotated", {205000, 90000}},
    {u"B6 (JIS)", {128000, 182000}},
    {u"B6 (JIS) Rotated", {182000, 128000}},
    {u"12x11", {304800, 279400}},
    {u"Japanese Envelope You #4", {105000, 235000}},
    {u"Japanese Envelope You #4 Rotated", {235000, 105000}},
    {u"PRC 16K", {146000, 215000}},
    {u"PRC 32K", {97000, 151000}},
    {u"PRC 32K (Big)", {97000, 151000}},
    {u"PRC Envelope #1", {102000, 165000}},
    {u"PRC Envelope #2", {102000, 176000}},
    {u"PRC Envelope #3", {125000, 176000}},
    {u"PRC Envelope #4", {110000, 208000}},
    {u"PRC Envelope #5", {110000, 220000}},
    {u"PRC Envelope #6", {120000, 230000}},
    {u"PRC Envelope #7", {160000, 230000}},
    {u"PRC Envelope #8", {120000, 309000}},
    {u"PRC Envelope #9", {229000, 324000}},
    {u"PRC Envelope #10", {324000, 458000}},
    {u"PRC 16K Rotated", {215000, 146000}},
    {u"PRC 32K Rotated", {151000, 97000}},
    {u"PRC 32K (Big) Rotated", {151000, 97000}},
    {u"PRC Envelope #1 Rotated", {165000, 102000}},
    {u"PRC Envelope #2 Rotated", {176000, 102000}},
    {u"PRC Envelope #3 Rotated", {176000, 125000}},
    {u"PRC Envelope #4 Rotated", {208000, 110000}},
    {u"PRC Envelope #5 Rotated", {220000, 110000}},
    {u"PRC Envelope #6 Rotated", {230000, 120000}},
    {u"PRC Envelope #7 Rotated", {230000, 160000}},
    {u"PRC Envelope #8 Rotated", {309000, 120000}},
    {u"PRC Envelope #9 Rotated", {324000, 229000}},
    {u"PRC Envelope #10 Rotated", {458000, 324000}},
};

constexpr char16_t kUserForms[] = u"SYSTEM\\CurrentControlSet\\Control\\Print\\Forms";
struct StoredForm {
    SIZE size;
    RECT area;
    DWORD flags;
};

std::optional<Form> userForm(const StoredValue& value) {
    StoredForm stored;
    if (value.data.size() != sizeof stored) return std::nullopt;
    std::memcpy(&stored, value.data.data(), sizeof stored);
    return Form{value.name, stored.flags, stored.size, stored.area};
}

std::function<void()>& formsWatcher() {
    static std::function<void()> watcher;
    return watcher;
}

template <class Change>
BOOL changeForms(Change change) {
    const BOOL done = answer(change);
    if (done && formsWatcher()) formsWatcher()();
    return done;
}

bool isBuiltIn(std::u16string_view name) {
    for (const BuiltInForm& one : kBuiltIn)
        if (equalNoCase(one.name, name)) return true;
    return false;
}

/// Adds the form, or replaces the one of that name.
DWORD storeForm(HANDLE printer, DWORD level, LPBYTE record, LPCWSTR replaced) {
    if (!openedPrinter(printer)) return ERROR_INVALID_HANDLE;
    if (!userAdministersPrinters()) return ERROR_ACCESS_DENIED;
    if (level != 1) return ERROR_INVALID_LEVEL;
    if (!record) return ERROR_INVALID_PARAMETER;
    FORM_INFO_1W form;
    std::memcpy(&form, record, sizeof form);
    const std::u16string name = replaced ? replaced : form.pName ? form.pName : u"";
    if (name.empty()) return ERROR_INVALID_FORM_NAME;
    if (form.Flags != FORM_USER && form.Flags != FORM_PRINTER) return ERROR_INVALID_PARAMETER;
    const RECT& area = form.ImageableArea;
    if (form.Size.cx <= 0 || form.Size.cy <= 0 || area.left < 0 || area.top < 0 ||
        area.right > form.Size.cx || area.bottom > form.Size.cy || area.left >= area.right ||
        area.top >= area.bottom)
        return ERROR_INVALID_FORM_SIZE;
    if (isBuiltIn(name)) return replaced ? ERROR_INVALID_PARAMETER : ERROR_FILE_EXISTS;
    const StoreKey forms = makeKey(kMachineKey, kUserForms);
    if (findValue(forms, name).has_value() != (replaced != nullptr))
        return replaced ? ERROR_INVALID_FORM_NAME : ERROR_FILE_EXISTS;
    const StoredForm stored{form.Size, area, form.Flags};
    const auto* const first = reinterpret_cast<const BYTE*>(&stored);
    putValue(forms, {name, REG_BINARY, {first, first + sizeof stored}});
    return ERROR_SUCCESS;
}

DWORD removeForm(HANDLE printer, LPCWSTR name) {
    if (!openedPrinter(printer)) return ERROR_INVALID_HANDLE;
    if (!userAdministersPrinters()) return ERROR_ACCESS_DENIED;
    if (!name) return ERROR_INVALID_PARAMETER;
    if (isBuiltIn(name)) return ERROR_INVALID_PARAMETER;
    return removeValue(findKey(kMachineKey, kUserForms), name) ? ERROR_SUCCESS : ERROR_INVALID_FORM_NAME;
}

DWORD answerForms(HANDLE printer, const std::vector<Form>& forms, DWORD level, LPBYTE buffer, DWORD bytes,
                  LPDWORD needed, LPDWORD returned) {
    if (!openedPrinter(printer)) return ERROR_INVALID_HANDLE;
    if (level != 1) return ERROR_INVALID_LEVEL;
    return answerRecords<FORM_INFO_1W>(forms, buffer, bytes, needed, returned,
                                       [](FORM_INFO_1W& record, const Form& form, AnswerTail& tail) {
                                           record.Flags = form.flags;
                                           record.pName = tail.text(form.name);
                                           record.Size = form.size;
                                           record.ImageableArea = form.area;
                                       });
}

}  // namespace

void watchForms(std::function<void()> changed) {
    formsWatcher() = std::move(changed);
}

std::vector<Form> allForms() {
    std::vector<Form> forms;
    for (const BuiltInForm& one : kBuiltIn)
        forms.push_back({one.name, FORM_BUILTIN, one.size, {0, 0, one.size.cx, one.size.cy}});
    for (const StoredValue& value : valuesOf(findKey(kMachineKey, kUserForms)))
        if (auto form = userForm(value)) forms.push_back(std::move(*form));
    return forms;
}

std::optional<Form> findForm(std::u16string_view name) {
    for (const BuiltInForm& one : kBuiltIn)
        if (equalNoCase(one.name, name))
            return Form{one.name, FORM_BUILTIN, one.size, {0, 0, one.size.cx, one.size.cy}};
    const auto stored = findValue(findKey(kMachineKey, kUserForms), name);
    return stored ? userForm(*stored) : std::nullopt;
}

}  // namespace platform::spooler

using namespace platform::spooler;

BOOL AddFormW(HANDLE printer, DWORD level, LPBYTE form) {
    return changeForms([&] { return storeForm(printer, level, form, nullptr); });
}

BOOL SetFormW(HANDLE printer, LPWSTR name, DWORD level, LPBYTE form) {
    return changeForms(
        [&] { return name ? storeForm(printer, level, form, name) : ERROR_INVALID_PARAMETER; });
}

BOOL DeleteFormW(HANDLE printer, LPWSTR name) {
    return changeForms([&] { return removeForm(printer, name); });
}

BOOL GetFormW(HANDLE printer, LPWSTR name, DWORD level, LPBYTE buffer, DWORD bytes, LPDWORD needed) {
    return answer([&] {
        const auto form = name ? findForm(name) : std::nullopt;
        return form ? answerForms(printer, {*form}, level, buffer, bytes, needed, nullptr)
                    : ERROR_INVALID_FORM_NAME;
    });
}

BOOL EnumFormsW(HANDLE printer, DWORD level, LPBYTE buffer, DWORD bytes, LPDWORD needed, LPDWORD returned) {
    return answer([&] {
        return returned ? answerForms(printer, allForms(), level, buffer, bytes, needed, returned)
                        : ERROR_INVALID_PARAMETER;
    });
}
