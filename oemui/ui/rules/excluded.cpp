#include "rules/excluded.h"

#include "rules/description/constraints.h"

void exclude(CZVUiContext& sheet, Feature feature, int option) {
    const auto before = sheet.options().selectedIndex(feature);
    sheet.options().select(feature, option);
    noteExcluded(sheet, feature, before);
}

void noteExcluded(const CZVUiContext& sheet, Feature feature, std::optional<int> before) {
    const auto now = sheet.options().selectedIndex(feature);
    if (sheet.constraints && before && now && before != now)
        sheet.constraints->excluded[feature] = {*before, *now};
}

void allow(CZVUiContext& sheet, Feature feature) {
    if (!sheet.constraints) return;
    const auto excluded = sheet.constraints->excluded.extract(feature);
    if (excluded && sheet.options().selectedIndex(feature) == excluded.mapped().instead)
        sheet.options().select(feature, excluded.mapped().before);
}

void forgetExcluded(CZVUiContext& sheet, Feature feature) {
    if (sheet.constraints) sheet.constraints->excluded.erase(feature);
}

const OPTPARAM* excludedOption(const CZVUiContext& sheet, Feature feature) {
    const OPTITEM* const item = sheet.options().find(feature);
    if (!item || !sheet.constraints) return nullptr;
    const auto excluded = sheet.constraints->excluded.find(feature);
    return excluded == sheet.constraints->excluded.end() ? nullptr : optionAt(*item, excluded->second.before);
}
