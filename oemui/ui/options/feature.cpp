/*
 * Makes the keyword table from features.inc, the same list that makes the enum, so a feature's
 * value is its row; the lookups in both directions rest on that.
 */
#include "options/feature.h"

#include <unordered_map>

#include "text.h"

namespace {
struct Keywords {
    const WCHAR* usual;
    const WCHAR* postScript = nullptr;
};
constexpr Keywords kKeywords[] = {
#define FEATURE(name, ...) {__VA_ARGS__},
#include "options/features.inc"
#undef FEATURE
};

const Keywords& of(Feature feature) {
    return kKeywords[static_cast<std::size_t>(feature)];
}

std::unordered_map<std::u16string, Feature> featuresByKeyword() {
    std::unordered_map<std::u16string, Feature> result;
    // emplace keeps the entry that is there, so of two features that share a keyword the one
    // listed first is found.
    for (std::size_t i = 0; i < std::size(kKeywords); ++i)
        for (const WCHAR* const keyword : {kKeywords[i].usual, kKeywords[i].postScript})
            if (keyword) result.emplace(upperAscii(textAt(keyword)), static_cast<Feature>(i));
    return result;
}
}  // namespace

const WCHAR* keywordOf(Feature feature, bool postScript) {
    return postScript && of(feature).postScript ? of(feature).postScript : of(feature).usual;
}

bool hasPostScriptKeyword(Feature feature) {
    return of(feature).postScript != nullptr;
}

std::optional<Feature> featureNamed(std::u16string_view keyword) {
    // Built once, at the first call. Keys and question both pass through upperAscii, or the search
    // would depend on the case of letters.
    static const auto known = featuresByKeyword();
    const auto found = known.find(upperAscii(keyword));
    return found == known.end() ? std::nullopt : std::optional(found->second);
}
