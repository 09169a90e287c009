#include "exchange/settings_source.h"

#include <cstring>

#include "owned.h"
#include "printer_data.h"
#include "spooler_query.h"
#include "text.h"

namespace {
constexpr WCHAR kSettings[] = u"KFGDriverData\\";
constexpr WCHAR kLocks[] = u"KFGLockData\\";
constexpr WCHAR kLocked[] = u"Lock";

std::u16string settingsKey(SettingsTree tree) {
    return std::u16string(kSettings) + keyOf(tree);
}
std::u16string locksKey(std::u16string_view section) {
    return std::u16string(kLocks) + std::u16string(section);
}

std::vector<NamedText> textsUnder(HANDLE printer, const std::u16string& key) {
    DWORD needed = 0, count = 0;
    const auto values = queryBlock<PRINTER_ENUM_VALUESW>([&](BYTE* buffer, DWORD bytes, DWORD* more) {
        const DWORD error = EnumPrinterDataExW(printer, key.c_str(), buffer, bytes, &needed, &count);
        *more = needed;
        SetLastError(error == ERROR_MORE_DATA ? ERROR_INSUFFICIENT_BUFFER : error);
        return error == ERROR_SUCCESS;
    });
    std::vector<NamedText> texts;
    for (DWORD i = 0; values && i < count; ++i) {
        const PRINTER_ENUM_VALUESW& value = values.get()[i];
        if (value.dwType == REG_SZ)
            texts.push_back({std::u16string(textAt(value.pValueName)),
                             StoredValue{REG_SZ, {value.pData, value.pData + value.cbData}}.text()});
    }
    return texts;
}
}  // namespace

std::vector<NamedText> AdministratorSettings::list(SettingsTree tree) const {
    return textsUnder(printer, settingsKey(tree));
}
std::optional<std::u16string> AdministratorSettings::read(SettingsTree tree, const WCHAR* feature) const {
    return readPrinterText(printer, settingsKey(tree).c_str(), feature);
}
bool AdministratorSettings::settle(SettingsTree tree, const WCHAR* feature) {
    DeletePrinterDataExW(printer, settingsKey(tree).c_str(), feature);
    return true;
}

bool storeAdministratorSetting(HANDLE printer, std::u16string_view section, const std::u16string& feature,
                               std::u16string_view option) {
    const auto tree = treeOf(section, feature);
    return tree && writePrinterText(printer, settingsKey(*tree).c_str(), feature.c_str(), option);
}

bool storeLock(HANDLE printer, std::u16string_view section, const std::u16string& feature, bool isLocked) {
    const std::u16string key = locksKey(section);
    if (isLocked) return writePrinterText(printer, key.c_str(), feature.c_str(), kLocked);
    DeletePrinterDataExW(printer, key.c_str(), feature.c_str());
    return true;
}

std::vector<std::u16string> lockedFeatures(HANDLE printer, std::u16string_view section) {
    std::vector<std::u16string> features;
    for (NamedText& lock : textsUnder(printer, locksKey(section)))
        if (!lock.text.empty()) features.push_back(std::move(lock.name));
    return features;
}

// --- tickets

std::vector<NamedText> TicketSettings::list(SettingsTree tree) const {
    return root.below(keyOf(tree)).texts();
}
std::optional<std::u16string> TicketSettings::read(SettingsTree tree, const WCHAR* feature) const {
    return root.below(keyOf(tree)).text(feature);
}
bool TicketSettings::store(SettingsTree tree, const std::u16string& feature,
                           std::u16string_view option) const {
    return root.below(keyOf(tree)).write(feature.c_str(), option);
}
