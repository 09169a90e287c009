/*
 * Answers questions about a feature from its current option's keyword, which is asked for anew
 * through OptionItems each time. A feature whose option can't be read gives false, nothing or the
 * caller's fallback, so callers need no check of their own. Keywords made of several words are
 * taken apart by wordIn, on which numberIn and readPair build. Only orientationOf looks at an
 * item's selection instead.
 */
#include "options/feature_tests.h"

#include "text.h"

bool isInstalled(const OptionItems& options, FeatureName feature) {
    const auto option = options.option(feature);
    return option && (equalNoCase(*option, u"INSTALLED") || equalNoCase(*option, u"TRUE"));
}

bool isOn(const OptionItems& options, FeatureName feature) {
    const auto option = options.option(feature);
    return option && equalNoCase(*option, u"TRUE");
}

bool isOffered(const OptionItems& options, FeatureName absence) {
    return !isInstalled(options, absence);
}

bool exists(const OptionItems& options, FeatureName feature) {
    return options.option(feature).has_value();
}

int codeOf(std::span<const KeywordCode> codes, std::u16string_view keyword, int otherwise) {
    // The first row that matches wins, so the order matters if a keyword is listed twice.
    for (const KeywordCode& row : codes)
        if (equalNoCase(row.keyword, keyword)) return row.code;
    return otherwise;
}

int codeOfOption(const OptionItems& options, FeatureName feature, std::span<const KeywordCode> codes,
                 int otherwise) {
    const auto option = options.option(feature);
    return option ? codeOf(codes, *option, otherwise) : otherwise;
}

std::optional<int> placeOfOption(const OptionItems& options, FeatureName feature,
                                 std::span<const WCHAR* const> keywords) {
    const auto option = options.option(feature);
    if (!option) return {};
    for (std::size_t i = 0; i < keywords.size(); ++i)
        if (*option == keywords[i]) return static_cast<int>(i);
    return {};
}

// Each round drops one word and its line: for place 1 "Screen_Detail_4" shrinks to "Detail_4", and
// what stands before the next line is the answer. The result points into the keyword's text, which
// has to outlive it.
std::u16string_view wordIn(std::u16string_view keyword, int place) {
    for (; place > 0; --place) {
        const std::size_t line = keyword.find(u'_');
        if (line == keyword.npos) return {};
        keyword.remove_prefix(line + 1);
    }
    return keyword.substr(0, keyword.find(u'_'));
}

int numberIn(std::u16string_view keyword, int place) {
    return leadingNumber(wordIn(keyword, place)).value_or(0);
}

std::optional<NumberPair> readPair(const OptionItems& options, FeatureName feature) {
    const auto option = options.option(feature);
    // Without a line there is no pair. With one, a part that has no leading number counts as 0.
    if (!option || option->find(u'_') == option->npos) return {};
    return NumberPair{numberIn(*option, 0), numberIn(*option, 1)};
}

short orientationOf(const OptionItems& options) {
    const OPTITEM* const item = options.findById(DMPUB_ORIENTATION);
    // Some drivers have two options for pages that lie.
    return item && item->Sel > 0 ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
}
