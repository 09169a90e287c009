#include "rules/excludable_options.h"

#include "rules/colour/colour_choice.h"
#include "rules/excluded.h"
#include "rules/finishing/finishing.h"
#include "rules/layout/rolls.h"
#include "rules/paper/page_papers.h"
#include "rules/paper/paper_rules.h"
#include "rules/quality/custom_quality.h"

namespace {
bool isOnRoll(const CZVUiContext& sheet) {
    return !takesSheets(sheet);
}
template <Feature finishing>
bool canFinish(const CZVUiContext& sheet) {
    return isFinishingFree(sheet, finishing);
}
template <ColourChoice shades>
bool canChoose(const CZVUiContext& sheet) {
    return canChooseColour(sheet, shades);
}
template <ColourChoice shades>
void choose(CZVUiContext& sheet) {
    chooseColour(sheet, shades);
    VReplaceBlackOnlyGrayscale(sheet);  // black ink alone may not go with what was chosen since
}

/// What may give way to other choices, and comes back behind them.
const struct Excludable {
    Feature feature;
    bool (*isFree)(const CZVUiContext& sheet) = nullptr;  // beside what the description says
    void (*follow)(CZVUiContext& sheet) = nullptr;        // once it is back
} kExcludable[] = {
    {Feature::Stapling, canFinish<Feature::Stapling>},
    {Feature::Punching, canFinish<Feature::Punching>},
    {Feature::Folding, canFinish<Feature::Folding>},
    {Feature::OHTInterleave, canFinish<Feature::OHTInterleave>},
    {Feature::OutputBin, nullptr,
     [](CZVUiContext& sheet) { applyFinishingChoice(sheet, Feature::OutputBin); }},
    {Feature::SaveRollPaper, isOnRoll},
    {Feature::DisableAutoCutter, isOnRoll},
    {Feature::RemoveMarginsBetweenPages, isOnRoll},
    {Feature::Autorotate, canAutorotate, syncAutorotation},
    {Feature::Transverse, canTurnByQuarter, settleQuarterTurn},
    {Feature::Thriftmode},
    {Feature::PrintFinish},
    {Feature::MaximumDetail, nullptr, followDetail},
    {Feature::PrintInGrayScale, canChoose<ColourChoice::Grayscale>, choose<ColourChoice::Grayscale>},
    {Feature::PrintInSepia, canChoose<ColourChoice::Sepia>, choose<ColourChoice::Sepia>},
    {Feature::Pantone, nullptr, [](CZVUiContext& sheet) { sheet.workingSettings.pantone = 1; }},
};

/// Staples and holes go together. All else of the finishing gives way to them for good, and they to a fold.
bool isDecidedBy(const OPTITEM* chosen, Feature feature) {
    const auto is = [&](Feature each) { return isFeature(chosen, each); };
    if (is(feature)) return true;
    const bool isPair = feature == Feature::Stapling || feature == Feature::Punching;
    const bool comesFirst =
        is(Feature::Folding) || (!isPair && (is(Feature::Stapling) || is(Feature::Punching)));
    return comesFirst && chosen->Sel > 0;
}

bool isPossible(const CZVUiContext& sheet, const Excludable& row, int option) {
    const OPTITEM* const item = sheet.options().find(row.feature);
    if (!item || (row.isFree && !row.isFree(sheet))) return false;
    const DocumentsPaper paper(sheet);
    return !excludedOptions(sheet, {&item, 1}).contains(optionAt(*item, option));
}
}  // namespace

ExcludableOptions excludableOptions(const CZVUiContext& sheet) {
    ExcludableOptions options;
    for (const Excludable& row : kExcludable)
        options[row.feature] = sheet.options().selectedIndex(row.feature);
    return options;
}

static void settle(CZVUiContext& sheet, const Excludable& row, std::optional<int> before) {
    if (before != sheet.options().selectedIndex(row.feature)) {
        // What is still possible didn't give way: the choice asks for another.
        const bool isAsked = before && isPossible(sheet, row, *before);
        return isAsked ? forgetExcluded(sheet, row.feature) : noteExcluded(sheet, row.feature, before);
    }
    const auto excluded = excludedOption(sheet, row.feature);
    if (excluded && isPossible(sheet, row, *excluded) && allow(sheet, row.feature) && row.follow)
        row.follow(sheet);
}

void settleExcluded(CZVUiContext& sheet, const ExcludableOptions& before, const OPTITEM* chosen) {
    // Also what isn't in the table, such as a tray.
    const auto keyword = chosen ? keywordOf(*chosen) : std::nullopt;
    if (const auto feature = keyword ? featureNamed(*keyword) : std::nullopt) forgetExcluded(sheet, *feature);
    for (const Excludable& row : kExcludable)
        isDecidedBy(chosen, row.feature) ? forgetExcluded(sheet, row.feature)
                                         : settle(sheet, row, before.at(row.feature));
}
