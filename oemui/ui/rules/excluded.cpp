#include "rules/excluded.h"

#include "rules/description/constraints.h"

void exclude(CZVUiContext& sheet, Feature feature, int option) {
    const auto before = sheet.options().selectedIndex(feature);
    sheet.options().select(feature, option);
    noteExcluded(sheet, feature, before);
}

void exclude(CZVUiContext& sheet, Feature feature, std::u16string_view option) {
    if (const auto place = sheet.options().indexOfKeyword(option, feature)) exclude(sheet, feature, *place);
}

void noteExcluded(const CZVUiContext& sheet, Feature feature, std::optional<int> before) {
    const auto now = sheet.options().selectedIndex(feature);
    if (sheet.constraints && before && now && before != now)
        sheet.constraints->excluded[feature] = {*before, *now};
}

bool allow(CZVUiContext& sheet, Feature feature) {
    if (!sheet.constraints) return false;
    const auto excluded = sheet.constraints->excluded.extract(feature);
    return excluded && sheet.options().selectedIndex(feature) == excluded.mapped().instead &&
           sheet.options().select(feature, excluded.mapped().before);
}

void forgetExcluded(CZVUiContext& sheet, Feature feature) {
    if (sheet.constraints) sheet.constraints->excluded.erase(feature);
}

std::optional<int> excludedOption(const CZVUiContext& sheet, Feature feature) {
    if (!sheet.constraints) return {};
    const auto excluded = sheet.constraints->excluded.find(feature);
    return excluded == sheet.constraints->excluded.end() ? std::nullopt
                                                         : std::optional(excluded->second.before);
}
