#include "drivercore/settings.h"

#include <algorithm>

namespace platform::drivercore {
namespace {

const std::string* find(const std::vector<Attribute>& attributes, std::string_view keyword) {
    const auto found = std::find_if(attributes.begin(), attributes.end(),
                                    [&](const Attribute& known) { return known.keyword == keyword; });
    return found == attributes.end() ? nullptr : &found->value;
}

}  // namespace

const std::string* Settings::valueOf(std::string_view keyword) const {
    const Description& description = choices.description();
    const int feature = description.featureIndex(keyword);
    if (feature >= 0) return &choices.chosenOption(feature).keyword;
    for (int i = 0; i < static_cast<int>(description.features.size()); ++i)
        if (const std::string* value = find(choices.chosenOption(i).attributes, keyword)) return value;
    return find(description.attributes, keyword);
}

}  // namespace platform::drivercore
