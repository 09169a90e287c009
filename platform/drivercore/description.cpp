/*
 * Looks up features, options and translated names in a printer's description, and builds the index
 * that leads from an option to its combinations. Keywords are compared without regard to ASCII
 * case, features through a map with lower-case keys and options by a linear search. A failed
 * search for an index returns -1. Options must be numbered and combinations filled in before the
 * index is built.
 */
#include "drivercore/description.h"

#include <winnls.h>

#include <algorithm>
#include <utility>

namespace platform::drivercore {
namespace {

char lowerCase(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
}
std::string lowerCase(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = lowerCase(c);
    return lower;
}

}  // namespace

const std::u16string& DisplayName::shown() const {
    // The region is dropped, so Austrian and Swiss German both find a translation stored for
    // German.
    const WORD language = PRIMARYLANGID(GetUserDefaultUILanguage());
    const auto translation = std::find_if(translations.begin(), translations.end(),
                                          [&](const auto& known) { return known.first == language; });
    return translation == translations.end() ? text : translation->second;
}

int Description::featureIndex(std::string_view keyword) const {
    const auto found = featuresByKeyword.find(lowerCase(keyword));
    return found == featuresByKeyword.end() ? -1 : found->second;
}

void Description::add(Feature feature) {
    // The index is the size before the push, and the keyword is read before the feature is moved
    // from.
    featuresByKeyword.emplace(lowerCase(feature.keyword), static_cast<int>(features.size()));
    features.push_back(std::move(feature));
}

int optionIndex(const Feature& feature, std::string_view keyword) {
    const auto sameLetter = [](char first, char second) { return lowerCase(first) == lowerCase(second); };
    const auto same = [&](const Option& option) {
        return std::equal(option.keyword.begin(), option.keyword.end(), keyword.begin(), keyword.end(),
                          sameLetter);
    };
    const auto found = std::find_if(feature.options.begin(), feature.options.end(), same);
    return found == feature.options.end() ? -1 : static_cast<int>(found - feature.options.begin());
}

int optionWithId(const Feature& feature, DWORD id) {
    const auto found = std::find_if(feature.options.begin(), feature.options.end(),
                                    [&](const Option& option) { return option.id == id; });
    return found == feature.options.end() ? -1 : static_cast<int>(found - feature.options.begin());
}

void indexCombinations(Description& description) {
    auto& combinations = description.combinations;
    // Sorting inside each combination first makes {7, 2} and {2, 7} equal, so that unique can drop
    // one of them.
    for (auto& options : combinations) std::sort(options.begin(), options.end());
    std::sort(combinations.begin(), combinations.end());
    combinations.erase(std::unique(combinations.begin(), combinations.end()), combinations.end());
    std::vector<std::vector<std::uint32_t>> of(description.optionCount());
    for (std::uint32_t i = 0; i < combinations.size(); ++i)
        for (const std::uint32_t option : combinations[i]) of[option].push_back(i);
    // Lists {0}, {} and {0, 1} for three options are stored as memberships 0, 0, 1 and
    // firstMembership 0, 1, 1, 3. The extra last entry gives combinationsOf an end for the last
    // option too.
    description.firstMembership.clear();
    description.memberships.clear();
    for (const auto& memberships : of) {
        description.firstMembership.push_back(static_cast<std::uint32_t>(description.memberships.size()));
        description.memberships.insert(description.memberships.end(), memberships.begin(), memberships.end());
    }
    description.firstMembership.push_back(static_cast<std::uint32_t>(description.memberships.size()));
}

}  // namespace platform::drivercore
