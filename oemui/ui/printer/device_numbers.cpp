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
std::vector<std::optional<DeviceNumber>> match(const OPTITEM& item, const std::vector<std::u16string>& names,
                                               const std::vector<Number>& numbers) {
    std::vector<std::optional<DeviceNumber>> found(static_cast<std::size_t>(optionCount(item)));
    const std::size_t listed = std::min(names.size(), numbers.size());
    for (std::size_t i = 0; i < found.size(); ++i) {
        const OPTPARAM* const option = optionAt(item, static_cast<LONG>(i));
        const WCHAR* const name = option ? nameOf(*option) : nullptr;
        for (std::size_t place = 0; name && place < listed && !found[i]; ++place)
            if (isListedAs(name, names[place])) found[i] = static_cast<DeviceNumber>(numbers[place]);
    }
    return found;
}
}  // namespace

std::vector<std::optional<DeviceNumber>> deviceNumbers(const OPTITEM& item, const PaperListCache& lists) {
    if (item.DMPubID == DMPUB_MEDIATYPE) return match(item, lists.mediaNames, lists.mediaTypes);
    if (item.DMPubID != DMPUB_DEFSOURCE) return match(item, lists.paperNames, lists.papers);
    auto found = match(item, lists.sourceNames, lists.sources);
    // The first source may be the core's own choice, whose name isn't a text.
    if (!found.empty() && !found.front() && !lists.sources.empty())
        found.front() = static_cast<DeviceNumber>(lists.sources.front());
    return found;
}

std::optional<int> optionOf(const OPTITEM& item, const PaperListCache& lists, DeviceNumber number) {
    const auto numbers = deviceNumbers(item, lists);
    const auto found = std::find(numbers.begin(), numbers.end(), number);
    return found == numbers.end() ? std::nullopt : std::optional(static_cast<int>(found - numbers.begin()));
}
