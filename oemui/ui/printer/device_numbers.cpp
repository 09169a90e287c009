#include "printer/device_numbers.h"

#include <algorithm>

#include "text.h"

namespace {
/// The device's list may have cut the name, and set it in by a blank.
bool isListedAs(std::u16string_view name, std::u16string_view listed) {
    constexpr std::size_t kShortestCut = 22;
    if (listed.starts_with(u' ') && !name.starts_with(u' ')) listed.remove_prefix(1);
    return equalNoCase(listed.size() < kShortestCut ? name : name.substr(0, listed.size()), listed);
}

template <class Number>
std::optional<DeviceNumber> numberOf(const WCHAR* name, const std::vector<std::u16string>& names,
                                     const std::vector<Number>& numbers) {
    const std::size_t listed = std::min(names.size(), numbers.size());
    for (std::size_t place = 0; name && place < listed; ++place)
        if (isListedAs(name, names[place])) return static_cast<DeviceNumber>(numbers[place]);
    return {};
}
}  // namespace

std::optional<DeviceNumber> deviceNumber(const OPTITEM& item, LONG place, const PaperListCache& lists) {
    const OPTPARAM* const option = optionAt(item, place);
    const WCHAR* const name = option ? nameOf(*option) : nullptr;
    if (item.DMPubID == DMPUB_MEDIATYPE) return numberOf(name, lists.mediaNames, lists.mediaTypes);
    if (item.DMPubID != DMPUB_DEFSOURCE) return numberOf(name, lists.paperNames, lists.papers);
    const auto source = numberOf(name, lists.sourceNames, lists.sources);
    // The first source may be the core's own choice, whose name isn't a text.
    if (source || place != 0 || !option || lists.sources.empty()) return source;
    return static_cast<DeviceNumber>(lists.sources.front());
}

std::vector<std::optional<DeviceNumber>> deviceNumbers(const OPTITEM& item, const PaperListCache& lists) {
    std::vector<std::optional<DeviceNumber>> numbers;
    for (int place = 0; place < optionCount(item); ++place)
        numbers.push_back(deviceNumber(item, place, lists));
    return numbers;
}

std::optional<int> optionOf(const OPTITEM& item, const PaperListCache& lists, DeviceNumber number) {
    for (int place = 0; place < optionCount(item); ++place)
        if (deviceNumber(item, place, lists) == number) return place;
    return {};
}
