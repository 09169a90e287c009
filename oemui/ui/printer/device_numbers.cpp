#include "printer/device_numbers.h"

#include <algorithm>

#include "text.h"

namespace {
/// The device's list may have cut the name, and set it in by a blank.
bool isListedAs(std::u16string_view name, std::u16string_view listed, bool mayBeCut) {
    constexpr std::size_t kShortestCut = 22;
    if (listed.starts_with(u' ') && !name.starts_with(u' ')) listed.remove_prefix(1);
    return equalNoCase(mayBeCut && listed.size() >= kShortestCut ? name.substr(0, listed.size()) : name,
                       listed);
}

/// People may name several paper types alike, or like one of the driver's: the one in the option's place
/// counts.
template <class Number>
std::optional<DeviceNumber> numberOf(const WCHAR* name, LONG option, const std::vector<std::u16string>& names,
                                     const std::vector<Number>& numbers) {
    const std::size_t listed = std::min(names.size(), numbers.size()), own = static_cast<std::size_t>(option);
    if (name && own < listed && isListedAs(name, names[own], false))
        return static_cast<DeviceNumber>(numbers[own]);
    // Another name may begin with all of a shorter one.
    for (const bool mayBeCut : {false, true})
        for (std::size_t place = 0; name && place < listed; ++place)
            if (isListedAs(name, names[place], mayBeCut)) return static_cast<DeviceNumber>(numbers[place]);
    return {};
}
}  // namespace

std::optional<DeviceNumber> deviceNumber(const OPTITEM& item, LONG place, const PaperListCache& lists) {
    const OPTPARAM* const option = optionAt(item, place);
    const WCHAR* const name = option ? nameOf(*option) : nullptr;
    // Places for types that people name have no name of their own.
    if (item.DMPubID == DMPUB_MEDIATYPE && name && isBlank(name) &&
        static_cast<std::size_t>(place) < lists.mediaTypes.size())
        return static_cast<DeviceNumber>(lists.mediaTypes[static_cast<std::size_t>(place)]);
    if (item.DMPubID == DMPUB_MEDIATYPE) return numberOf(name, place, lists.mediaNames, lists.mediaTypes);
    if (item.DMPubID != DMPUB_DEFSOURCE) return numberOf(name, place, lists.paperNames, lists.papers);
    const auto source = numberOf(name, place, lists.sourceNames, lists.sources);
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
