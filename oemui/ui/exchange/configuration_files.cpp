#include "exchange/configuration_files.h"

#include <algorithm>

#include "exchange/kfg_library.h"
#include "registry_value.h"
#include "settings/user_store.h"
#include "spooler_query.h"
#include "text.h"

ConfigurationFiles configurationFiles(HANDLE printer) {
    ConfigurationFiles files;
    const auto driver = driverInfo<DRIVER_INFO_3W>(printer);
    if (!driver) return files;
    for (const std::u16string& path : textsOf(driver->pDependentFiles)) {
        const std::u16string name = upperAscii(path.substr(path.rfind(u'\\') + 1));
        if (equalNoCase(name, kKfgLibrary)) files.library = path;
        if (name.ends_with(u".CFG")) files.configuration = path;
        if (name.ends_with(u".EXP")) files.exportTemplate = path;
    }
    return files;
}

// Both kept and read by the library as well, in 8-bit letters and without an end.
static constexpr WCHAR kConfigFile[] = u"ConfigFile";
static std::u16string keyOf(const WCHAR* printerName) {
    return std::u16string(u"SYSTEM\\CurrentControlSet\\Control\\Print\\Printers\\") +
           std::u16string(textAt(printerName));
}

std::u16string configurationFileOf(const WCHAR* printerName) {
    const auto value = readRegistryValue(HKEY_LOCAL_MACHINE, keyOf(printerName).c_str(), kConfigFile);
    if (!value) return {};
    const std::string path(value->bytes.begin(),
                           std::find(value->bytes.begin(), value->bytes.end(), BYTE{0}));
    return widen(path).value_or(std::u16string());
}

bool setConfigurationFile(const WCHAR* printerName, const std::u16string& path) {
    const auto letters = narrow(path);
    return letters &&
           writeRegistryValueFlushed(HKEY_LOCAL_MACHINE, keyOf(printerName).c_str(), kConfigFile, REG_BINARY,
                                     letters->data(), static_cast<DWORD>(letters->size()));
}
