/*
 * Pairs the keywords of one driver option with the numbers that the device gives for the same
 * choices, by comparing their display names. The constructor takes keywords and names from the
 * option item, names and numbers from the device's lists, and stores a pair for each name found in
 * both. The two lookups search these pairs alone, so they answer nothing when the constructor
 * returned early.
 */
#include "exchange/device_numbers.h"

#include <algorithm>

#include "printer/device_lists.h"
#include "text.h"

namespace {
struct Listed {
    std::u16string name;
    int number;
};

template <class Number>
std::vector<Listed> listed(const std::vector<std::u16string>& names, const std::vector<Number>& numbers) {
    std::vector<Listed> result;
    // Lists of different lengths can't be matched by position, so they give an empty result.
    for (std::size_t i = 0; i < names.size() && names.size() == numbers.size(); ++i)
        result.push_back({names[i], static_cast<int>(numbers[i])});
    return result;
}

std::vector<Listed> deviceList(const OEMCUIPPARAM& block, BYTE item) {
    PaperListCache lists;
    switch (item) {
        case DMPUB_DEFSOURCE:
            lists.readSources(block.pPrinterName, kAnyPort, nullptr);
            return listed(lists.sourceNames, lists.sources);
        case DMPUB_MEDIATYPE:
            lists.readMedia(block.pPrinterName, kAnyPort, block.pPublicDM);
            return listed(lists.mediaNames, lists.mediaTypes);
        default:
            lists.readPapers(block.pPrinterName, kAnyPort, block.pPublicDM);
            return listed(lists.paperNames, lists.papers);
    }
}

/// The device's list may have cut the name.
bool isListedAs(std::u16string_view name, std::u16string_view listed) {
    // A device entry of 22 characters or more also matches as the beginning of a name. A shorter
    // one must be equal, or "A4" would be taken for "A4 Rotated".
    constexpr std::size_t kShortestCut = 22;
    return name == listed || (listed.size() >= kShortestCut && name.starts_with(listed));
}
}  // namespace

std::u16string withoutVariant(const std::u16string& keyword) {
    // The search starts at the second character: "Tray1~2" becomes "Tray1", while a name that
    // begins with the tilde keeps it.
    return keyword.substr(0, keyword.find(u'~', 1));
}

DeviceNumbers::DeviceNumbers(OEMCUIPPARAM& block, BYTE id) {
    const OptionItems options(&block);
    OPTITEM* const item = options.findById(id);
    if (!item) return;
    const auto feature = ::keywordOf(*item);
    const auto keywords = feature ? options.keywords(*feature) : std::vector<std::u16string>();
    if (!feature || keywords.empty()) return;
    const auto names = options.names(*item);
    // The first source may be the core's own, which has no text as its name.
    const std::size_t unnamed = keywords.size() - names.size();
    if (unnamed > 1) return;
    const auto device = deviceList(block, id);
    for (std::size_t i = 0; i < names.size(); ++i) {
        const auto found = std::find_if(device.begin(), device.end(), [&](const Listed& entry) {
            return isListedAs(names[i], entry.name);
        });
        if (found != device.end()) entries.push_back({withoutVariant(keywords[i + unnamed]), found->number});
    }
}

std::optional<int> DeviceNumbers::numberOf(std::u16string_view keyword) const {
    for (const Entry& entry : entries)
        if (equalNoCase(entry.keyword, keyword)) return entry.number;
    return {};
}

std::optional<std::u16string> DeviceNumbers::keywordOf(int number) const {
    for (const Entry& entry : entries)
        if (entry.number == number) return entry.keyword;
    return {};
}
