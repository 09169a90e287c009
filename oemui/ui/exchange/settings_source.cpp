/*
 * Keeps features and their options as texts, the administrator's in the printer's data and a
 * ticket's in the key of its session, under a key chosen by SettingsTree. Locks lie in keys of
 * their own by section. AdministratorSettings reads the locks once, when it is made, and uses them
 * to tell what settle() may delete; LockedSettingValues filters its lists by them. The locks that
 * came with a configuration are noted a second time, so that dropEarlierLocks() can take back
 * those and leave locks set otherwise.
 */
#include "exchange/settings_source.h"

#include <algorithm>

#include "printer_data.h"
#include "text.h"

namespace {
constexpr WCHAR kSettings[] = u"KFGDriverData\\";
constexpr WCHAR kLocks[] = u"KFGLockData\\";
constexpr WCHAR kConfigured[] = u"KFGLockData\\Configuration\\";  // locks that came with a configuration
constexpr WCHAR kLocked[] = u"Lock";

/// Values that say more of a locked setting.
struct Detail {
    std::u16string_view lock, value;
};
// Followed for one step only: a lock on Duplex also covers DuplexEdge, and one on ScaleChoice
// covers TargetSizeChoice, but a value covered in this way locks nothing further.
constexpr Detail kDetails[] = {{u"Duplex", u"DuplexEdge"},
                               {u"FitToOtherSizeChoice", u"TargetSizeChoice"},
                               {u"FitToOtherSizeChoice", u"ScaleChoice"},
                               {u"ScaleChoice", u"FitToOtherSizeChoice"},
                               {u"ScaleChoice", u"TargetSizeChoice"},
                               {u"Watermarks", u"WMFirstPageOnly"}};

bool contains(const std::vector<std::u16string>& features, std::u16string_view feature) {
    return std::ranges::any_of(features, [&](const auto& each) { return equalNoCase(each, feature); });
}

std::u16string settingsKey(SettingsTree tree) {
    return std::u16string(kSettings) + keyOf(tree);
}
std::u16string locksKey(std::u16string_view section) {
    return std::u16string(kLocks) + std::u16string(section);
}

std::vector<NamedText> textsUnder(HANDLE printer, const std::u16string& key) {
    std::vector<NamedText> texts;
    // Values of other types than REG_SZ are passed over.
    for (const NamedValue& entry : printerValues(printer, key.c_str()))
        if (entry.value.type == REG_SZ) texts.push_back({entry.name, entry.value.text()});
    return texts;
}
}  // namespace

AdministratorSettings::AdministratorSettings(HANDLE printer)
    : printer(printer), locked(lockedFeatures(printer, kPrintingSection)) {}

std::vector<NamedText> AdministratorSettings::list(SettingsTree tree) const {
    return textsUnder(printer, settingsKey(tree));
}
std::optional<std::u16string> AdministratorSettings::read(SettingsTree tree, const WCHAR* feature) const {
    return readPrinterText(printer, settingsKey(tree).c_str(), feature);
}
bool AdministratorSettings::settle(SettingsTree tree, const WCHAR* feature) {
    // A locked value stays in the printer's data, so it is read again the next time; the answer is
    // true for it as well.
    if (!isLocked(feature)) DeletePrinterDataExW(printer, settingsKey(tree).c_str(), feature);
    return true;
}
bool AdministratorSettings::isLocked(std::u16string_view feature) const {
    return contains(locked, feature) || std::ranges::any_of(kDetails, [&](const Detail& detail) {
               return equalNoCase(detail.value, feature) && contains(locked, detail.lock);
           });
}

std::vector<NamedText> LockedSettingValues::list(SettingsTree tree) const {
    auto values = all.list(tree);
    std::erase_if(values, [&](const NamedText& value) { return !all.isLocked(value.name); });
    // Whoever told one way in which large pages come out means none of the others.
    const auto tells = [&](std::u16string_view name) {
        return std::ranges::any_of(values,
                                   [&](const NamedText& each) { return equalNoCase(each.name, name); });
    };
    // With ScaleChoice alone, say "70", FitToOtherSizeChoice joins as "PrintActualSize"; with
    // FitToOtherSizeChoice alone, ScaleChoice joins as "100". If both are told or neither is,
    // nothing is added. read() doesn't know these additions.
    if (tells(u"ScaleChoice") && !tells(u"FitToOtherSizeChoice"))
        values.push_back({u"FitToOtherSizeChoice", u"PrintActualSize"});
    if (tells(u"FitToOtherSizeChoice") && !tells(u"ScaleChoice")) values.push_back({u"ScaleChoice", u"100"});
    return values;
}
std::optional<std::u16string> LockedSettingValues::read(SettingsTree tree, const WCHAR* feature) const {
    return all.isLocked(feature) ? all.read(tree, feature) : std::nullopt;
}

bool storeAdministratorSetting(HANDLE printer, std::u16string_view section, const std::u16string& feature,
                               std::u16string_view option) {
    const auto tree = treeOf(section, feature);
    // A feature that has no tree in its section isn't stored, and the answer is false.
    return tree && writePrinterText(printer, settingsKey(*tree).c_str(), feature.c_str(), option);
}

bool storeLock(HANDLE printer, std::u16string_view section, const std::u16string& feature, bool isLocked) {
    const std::u16string key = locksKey(section);
    if (isLocked) return writePrinterText(printer, key.c_str(), feature.c_str(), kLocked);
    // Unlocked means that the value is gone, and true is returned whether or not there was one.
    DeletePrinterDataExW(printer, key.c_str(), feature.c_str());
    return true;
}

void dropEarlierLocks(HANDLE printer, std::u16string_view section, const std::vector<std::u16string>& locks) {
    const std::u16string key = kConfigured + std::u16string(section);
    // With A and B noted earlier and B and C in locks, A goes from both keys, B stays and C is
    // added to the note. The list is a copy, so the loop can delete what it walks over.
    for (const NamedText& earlier : textsUnder(printer, key)) {
        if (contains(locks, earlier.name)) continue;
        storeLock(printer, section, earlier.name, false);
        DeletePrinterDataExW(printer, key.c_str(), earlier.name.c_str());
    }
    for (const std::u16string& feature : locks)
        writePrinterText(printer, key.c_str(), feature.c_str(), kLocked);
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
