#include "rules/excluded.h"

void exclude(CZVUiContext& sheet, Feature feature, int option) {
    const auto before = sheet.options().selectedIndex(feature);
    sheet.options().select(feature, option);
    noteExcluded(sheet, feature, before);
}

void exclude(CZVUiContext& sheet, Feature feature, std::u16string_view option) {
    if (const auto place = sheet.options().indexOfKeyword(option, feature)) exclude(sheet, feature, *place);
}

void noteExcluded(CZVUiContext& sheet, Feature feature, std::optional<int> before) {
    const auto now = sheet.options().selectedIndex(feature);
    if (before && now && before != now) noteExcluded(sheet, feature, *before, *now);
}

void noteExcluded(CZVUiContext& sheet, Feature feature, int before, int instead) {
    sheet.putOff.excluded[feature] = {before, instead};
}

bool allow(CZVUiContext& sheet, Feature feature) {
    const auto excluded = sheet.putOff.excluded.extract(feature);
    return excluded && sheet.options().selectedIndex(feature) == excluded.mapped().instead &&
           sheet.options().select(feature, excluded.mapped().before);
}

void forgetExcluded(CZVUiContext& sheet, Feature feature) {
    sheet.putOff.excluded.erase(feature);
}

std::optional<int> optionToReturn(const CZVUiContext& sheet, Feature feature) {
    const auto excluded = sheet.putOff.excluded.find(feature);
    return excluded == sheet.putOff.excluded.end() ? std::nullopt : std::optional(excluded->second.before);
}
