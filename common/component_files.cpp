#include "component_files.h"

#include "spooler_query.h"
#include "text.h"

namespace {
struct ComponentFile {
    const WCHAR* key;
    const WCHAR* defaultName;
};
constexpr ComponentFile kComponents[] = {
    {u"Component_R_A", u"orbisk.DLL"},  {u"Component_R_B", u"tamsel.DLL"},
    {u"Component_R_C", u"ventrop.DLL"}, {u"Component_R_D", u"tamsel.DLL"},
    {u"Component_F_A", u"brenzat.DLL"}, {u"Component_F_B", u"quillop.DLL"},
    {u"Component_F_D", u"calvane.DLL"}, {u"Component_F_E", u"doravik.DLL"},
};
}  // namespace

const WCHAR* componentKey(Component component) {
    return kComponents[static_cast<int>(component)].key;
}
const WCHAR* componentDefault(Component component) {
    return kComponents[static_cast<int>(component)].defaultName;
}

std::u16string componentName(HANDLE printer, Component component) {
    WCHAR name[kComponentNameSize];
    CDriverIniFile ini;
    if (!ini.BFindIniFile(printer) ||
        !ini.BGetComponentFile(name, componentDefault(component), componentKey(component)))
        return componentDefault(component);
    return name;
}

std::optional<std::u16string> componentPath(HANDLE printer, Component component) {
    const auto folder = driverFolder(printer);
    if (!folder) return {};
    return *folder + u'\\' + componentName(printer, component);
}

bool isPlainFileName(std::u16string_view name) {
    return !name.empty() && name != u"." && name != u".." && name.find_first_of(u"\\/:") == name.npos;
}

BOOL CDriverIniFile::BFindIniFile(HANDLE printer) {
    const auto file = findDependentFile(printer, u".INI");
    if (file) copyText(path, upperAscii(*file));
    return file.has_value();
}

BOOL CDriverIniFile::BGetComponentFile(WCHAR* name, const WCHAR* defaultName, const WCHAR* key) const {
    if (!name || !defaultName || !key || !path[0] || textAt(defaultName).size() > kComponentNameSize)
        return FALSE;
    WCHAR answer[kComponentNameSize];
    const DWORD count =
        GetPrivateProfileStringW(u"ComponentFiles", key, defaultName, answer, kComponentNameSize, path);
    // An answer that fills the buffer may be cut.
    const bool usable = count < kComponentNameSize - 1 && isPlainFileName(textIn(answer));
    HRCopyString(name, kComponentNameSize, usable ? answer : defaultName);
    return usable;
}
