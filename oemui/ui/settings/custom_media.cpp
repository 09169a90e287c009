/*
 * Reads the user's paper types from the registry and ties them to the driver's numbered options.
 * CustomMediaList::read() keeps them in the order in which the subkeys are listed, and the place
 * of an entry decides its option: the first belongs to 01. A list that is read anew may therefore
 * give a medium another option.
 */
#include "settings/custom_media.h"

#include <algorithm>
#include <iterator>

#include "owned.h"
#include "registry_value.h"
#include "text.h"

namespace {
// The place in this list plus 1 is the number in the base option's keyword, so the order must
// stay: Watercolor, at place 3, gives ZV_BASE_MEDIA04.
constexpr std::u16string_view kCategories[] = {
    u"Photo",           u"Coated inkjet",    u"Photo rag",    u"Watercolor", u"Canvas",
    u"Rigid Photo rag", u"Rigid watercolor", u"Rigid Canvas", u"Brochure",   u"Plain paper"};

/// Empty for a text that is missing or longer than such texts are.
std::u16string textOf(HKEY key, const WCHAR* name) {
    constexpr std::size_t kMostBytes = 256;
    const auto value = readRegistryValue(key, name);
    return value && value->bytes.size() <= kMostBytes ? value->text() : std::u16string();
}
}  // namespace

std::optional<CustomMediaList> CustomMediaList::read() {
    CustomMediaList list;
    RegistryKey media;
    const LONG error = RegOpenKeyExW(HKEY_CURRENT_USER, u"Software\\Quorvane\\AddNewPaper\\MediaList", 0,
                                     KEY_READ, media.receive());
    // Without the key there are no paper types, which is an empty list and not a failure.
    if (error == ERROR_FILE_NOT_FOUND) return list;
    if (error != ERROR_SUCCESS) return {};
    const bool failed = findSubKey(media.get(), [&](const std::u16string& name) {
        // What comes after the fortieth is left out; true would make the whole reading fail.
        if (list.entries.size() == kMost) return false;
        RegistryKey key;
        if (RegOpenKeyExW(media.get(), name.c_str(), 0, KEY_READ, key.receive()) != ERROR_SUCCESS)
            return true;
        list.entries.push_back({textOf(key.get(), u"Name"), textOf(key.get(), u"ICCProfile"),
                                textOf(key.get(), u"Category"), textOf(key.get(), u"Quality")});
        return false;
    });
    if (failed) return {};
    return list;
}

std::u16string CustomMediaList::keywordOf(std::size_t entry) {
    return std::u16string(kCustomMedia) + formatText(u"%02d", {static_cast<int>(entry) + 1});
}

std::optional<std::size_t> CustomMediaList::entryOf(std::u16string_view keyword) const {
    // Whole keywords are compared, so a number without its leading zero isn't found.
    for (std::size_t i = 0; i < entries.size(); ++i)
        if (equalNoCase(keyword, keywordOf(i))) return i;
    return {};
}

std::u16string CustomMediaList::baseOf(std::size_t entry) const {
    const auto category = entry < entries.size() ? categoryOf(entries[entry]) : std::nullopt;
    if (!category) return {};
    return std::u16string(kBaseMedia) + formatText(u"%02d", {static_cast<int>(*category) + 1});
}

void CustomMediaList::nameOptions(std::span<WCHAR[64]> names) const {
    // Names are given in the order in which the options stand, whatever their numbers. With two
    // media the first two custom options get names; the other custom ones are emptied, as are
    // those for base media.
    std::size_t next = 0;
    for (WCHAR(&name)[64] : names) {
        const std::u16string_view option = textIn(name);
        const bool isCustom = option.find(kCustomMedia) != option.npos;
        if (!isCustom && option.find(kBaseMedia) == option.npos) continue;
        copyText(name, isCustom && next < entries.size() ? entries[next++].name : std::u16string());
    }
}

std::optional<std::size_t> categoryOf(const CustomMedium& medium) {
    for (std::size_t i = 0; i < std::size(kCategories); ++i)
        if (equalNoCase(kCategories[i], medium.category)) return i;
    return {};
}

// Capitals don't matter, and an unknown word counts as unset.
int qualityCode(const CustomMedium& medium) {
    return equalNoCase(medium.quality, u"Best")     ? 1
           : equalNoCase(medium.quality, u"Normal") ? 2
           : equalNoCase(medium.quality, u"MaxDPI") ? 5
                                                    : 0;
}
