#include "rules/feature_tests.h"

#include "text.h"

bool isInstalled(const OptionItems& options, std::u16string_view feature) {
    const auto option = options.option(feature);
    return option && (equalNoCase(*option, u"INSTALLED") || equalNoCase(*option, u"TRUE"));
}

bool isOffered(const OptionItems& options, std::u16string_view absence) {
    return !isInstalled(options, absence);
}

bool exists(const OptionItems& options, std::u16string_view feature) {
    return options.option(feature).has_value();
}

int codeOf(std::span<const KeywordCode> codes, std::u16string_view keyword, int otherwise) {
    for (const KeywordCode& row : codes)
        if (equalNoCase(row.keyword, keyword)) return row.code;
    return otherwise;
}

int codeOfOption(const OptionItems& options, std::u16string_view feature, std::span<const KeywordCode> codes,
                 int otherwise) {
    const auto option = options.option(feature);
    return option ? codeOf(codes, *option, otherwise) : otherwise;
}

std::optional<int> placeOfOption(const OptionItems& options, std::u16string_view feature,
                                 std::span<const WCHAR* const> keywords) {
    const auto option = options.option(feature);
    if (!option) return {};
    for (std::size_t i = 0; i < keywords.size(); ++i)
        if (*option == keywords[i]) return static_cast<int>(i);
    return {};
}

bool readPair(const OptionItems& options, std::u16string_view feature, int* first, int* second) {
    const auto option = options.option(feature);
    const std::size_t line = option ? option->find(u'_') : std::u16string::npos;
    if (line == std::u16string::npos) return false;
    *first = leadingNumber(*option).value_or(0);
    *second = leadingNumber(std::u16string_view(*option).substr(line + 1)).value_or(0);
    return true;
}

short orientationOf(const OptionItems& options) {
    OPTITEM* item;
    const bool found = options.findById(DMPUB_ORIENTATION, 0, item) == kOptionDone;
    return found && item->Sel == 1 ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
}
