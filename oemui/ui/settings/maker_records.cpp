#include "settings/maker_records.h"

#include "owned.h"
#include "printer/network_port.h"
#include "printer/printer_queries.h"
#include "printer/status_text.h"
#include "printer_data.h"
#include "settings/user_store.h"
#include "spooler_query.h"
#include "system_version.h"
#include "text.h"

namespace {
constexpr WCHAR kToolboxPath[] = u"ToolboxPath";
constexpr WCHAR kWebAddress[] = u"ZVEWSIPAddress";

std::optional<std::u16string> toolboxKey(HANDLE printer) {
    const auto driver = driverInfo<DRIVER_INFO_3W>(printer);
    if (!driver || !driver->pName) return {};
    return std::u16string(u"SOFTWARE\\Quorvane\\ZVKR Printing System Config\\") + driver->pName;
}
}  // namespace

static RegistryKey borderlessForms(REGSAM access) {
    RegistryKey key;
    // Two backslashes: so it has been written since the first version.
    RegCreateKeyExW(HKEY_LOCAL_MACHINE,
                    (std::u16string(kMakerKey) + u"\\ZV Unidrv\\Borderless Forms").c_str(), 0, nullptr,
                    REG_OPTION_NON_VOLATILE, access, nullptr, key.receive(), nullptr);
    return key;
}

bool isBorderlessForm(const WCHAR* name) {
    const RegistryKey key = name ? borderlessForms(KEY_QUERY_VALUE) : RegistryKey();
    return key && RegQueryValueExW(key.get(), name, nullptr, nullptr, nullptr, nullptr) == ERROR_SUCCESS;
}

bool recordBorderlessForm(const std::u16string& name, bool borderless) {
    static constexpr WCHAR kBorderless[] = u"Borderless";
    const RegistryKey key = borderlessForms(KEY_SET_VALUE);
    if (!key) return false;
    if (!borderless) return RegDeleteValueW(key.get(), name.c_str()) == ERROR_SUCCESS;
    return RegSetValueExW(key.get(), name.c_str(), 0, REG_SZ, reinterpret_cast<const BYTE*>(kBorderless),
                          sizeof kBorderless) == ERROR_SUCCESS;
}

// --- the toolbox

std::optional<std::u16string> toolboxPath(HANDLE printer) {
    const auto key = toolboxKey(printer);
    if (!key) return {};
    constexpr std::size_t kMostBytes = 260;
    for (const REGSAM view : {REGSAM{0}, KEY_WOW64_32KEY}) {
        const auto value = readRegistryValue(HKEY_LOCAL_MACHINE, key->c_str(), kToolboxPath, view);
        if (value && value->bytes.size() <= kMostBytes) return value->text();
    }
    return {};
}

bool syncToolboxPaths(HANDLE printer) {
    if (!isLocalPrinter(printer)) return false;
    const auto path = toolboxPath(printer);
    return path && writePrinterText(printer, nullptr, kToolboxPath, *path);
}

// --- the printer's web pages

bool isWebLinkUsable(HANDLE printer) {
    const auto stored = readPrinterText(printer, nullptr, kWebAddress);
    const std::size_t comma = stored ? stored->rfind(u',') : std::u16string::npos;
    if (comma == std::u16string::npos) return false;
    const std::u16string flag = stored->substr(comma + 1);
    if (flag == u"0") return true;
    if (flag != u"1") return false;
    return isSystemAtLeast(5, 1) || !isLocalPrinter(printer);
}

void updateWebAddress(HANDLE printer) {
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    if (!information || information->pServerName) return;
    if (const auto address = networkAddressOf(textAt(information->pPortName)))
        writePrinterText(printer, nullptr, kWebAddress, *address + u",0");
    else
        DeletePrinterDataW(printer, const_cast<WCHAR*>(kWebAddress));
}

void updateWebAddress(const OEMCUIPPARAM& core) {
    const UserStore store(core.hPrinter, core.pPrinterName, core.pPublicDM);
    if (!store.isPerUser()) updateWebAddress(store.printer());
}

// --- the serial number

bool updateSerialNumber(HANDLE printer) {
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    if (!information) return false;
    const PortClass port = portClassOf(textAt(information->pPortName));
    return (port == kUsb || port == kLpt1 || port == kLpt2 || port == kLpt3) && storeSerialNumber(printer);
}

bool storeSerialNumber(HANDLE printer) {
    constexpr std::string_view kName = "SN:";
    const std::string text = readStatusText(printer);
    const std::size_t name = text.find(kName);
    if (name == text.npos) return false;
    const std::string number = text.substr(name + kName.size(), text.find(';', name) - name - kName.size());
    return !number.empty() &&
           writePrinterText(printer, nullptr, u"SerialNumber", widen(number).value_or(std::u16string()));
}

bool updateSerialNumber(const OEMCUIPPARAM& core) {
    const UserStore store(core.hPrinter, core.pPrinterName, core.pPublicDM);
    return !store.isPerUser() && updateSerialNumber(store.printer());
}

std::optional<StoredValue> jobStorageDialogFlag(HANDLE printer, const WCHAR* subKey, const WCHAR* name) {
    const auto guid = restrictedUserGuid(printer);
    if (!guid || !name) return {};
    const std::u16string below = subKey ? *guid + u'\\' + subKey : *guid;
    const std::u16string path = kMakerKey + below;
    constexpr BYTE kShown = 1;
    auto value = readRegistryValue(HKEY_CURRENT_USER, path.c_str(), name);
    if (!value && writeMakerUserValue(below.c_str(), name, &kShown, sizeof kShown))
        value = readRegistryValue(HKEY_CURRENT_USER, path.c_str(), name);
    return value;
}

// --- who prints

static std::optional<std::u16string> environmentValue(const WCHAR* name) {
    std::u16string value(GetEnvironmentVariableW(name, nullptr, 0), u'\0');
    if (value.empty()) return {};
    value.resize(GetEnvironmentVariableW(name, value.data(), static_cast<DWORD>(value.size())));
    return value;
}

std::optional<std::u16string> jobUserName(bool remember) {
    constexpr WCHAR kIniFile[] = u"kralnun.ini", kSection[] = u"NWUSERNAME", kMark[] = u"NOVELL";
    const auto flush = [&] { WritePrivateProfileStringW(nullptr, nullptr, nullptr, kIniFile); };
    if (const auto name = environmentValue(kSection)) {
        if (remember) {
            WritePrivateProfileStringW(kSection, kMark, u"1", kIniFile);
            WritePrivateProfileStringW(kSection, kSection, name->c_str(), kIniFile);
            flush();
        }
        return name;
    }
    if (remember && environmentValue(u"USERNAME") && GetPrivateProfileIntW(kSection, kMark, 0, kIniFile)) {
        WritePrivateProfileStringW(kSection, nullptr, nullptr, kIniFile);
        flush();
    }
    WCHAR name[257];
    DWORD characters = std::size(name);
    if (!GetUserNameW(name, &characters)) return {};
    return std::u16string(textIn(name));
}
