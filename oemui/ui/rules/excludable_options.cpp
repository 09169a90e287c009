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
template <Feature feature, ColourChoice shades>
void follow(CZVUiContext& sheet) {
    chooseColour(sheet, sheet.options().selectedIndex(feature) > 0 ? shades : ColourChoice::Colour);
    VReplaceBlackOnlyGrayscale(sheet);  // black ink alone may not go with what was chosen since
}

/// What may give way to other choices, and comes back behind them.
const struct Excludable {
    Feature feature;
    bool (*isFree)(const CZVUiContext& sheet) = nullptr;  // beside what the description says
    void (*follow)(CZVUiContext& sheet) = nullptr;        // once it gave way, or is back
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
    {Feature::PrintInGrayScale, canChoose<ColourChoice::Grayscale>,
     follow<Feature::PrintInGrayScale, ColourChoice::Grayscale>},
    {Feature::PrintInSepia, canChoose<ColourChoice::Sepia>,
     follow<Feature::PrintInSepia, ColourChoice::Sepia>},
    {Feature::Pantone, nullptr,
     [](CZVUiContext& sheet) {
         sheet.workingSettings.pantone = sheet.options().selectedIndex(Feature::Pantone) == 1;
     }},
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
    return !impossibleOptions(sheet, {&item, 1}).contains(optionAt(*item, option));
}
}  // namespace

ExcludableOptions excludableOptions(const CZVUiContext& sheet) {
    const DocumentsPaper paper(sheet);
    ExcludableOptions options;
    for (const Excludable& row : kExcludable)
        options[row.feature] = {sheet.options().selectedIndex(row.feature),
                                isInConflict(sheet.options().find(row.feature))};
    return options;
}

/// What was in conflict already is asked about at OK.
static void dropExcluded(CZVUiContext& sheet, const Excludable& row, const ExcludableOption& before,
                         const OPTITEM* chosen) {
    const auto isExcluded = [&] {
        const DocumentsPaper paper(sheet);
        const OPTITEM* const item = sheet.options().find(row.feature);
        return item != chosen && isInConflict(item) && item->Sel != 0 && !before.isInConflict;
    };
    if (isExcluded() && sheet.options().select(row.feature, 0) && row.follow) row.follow(sheet);
}

static void settle(CZVUiContext& sheet, const Excludable& row, std::optional<int> before) {
    if (before != sheet.options().selectedIndex(row.feature)) {
        // What is still possible didn't give way: the choice asks for another.
        const bool isAsked = before && isPossible(sheet, row, *before);
        return isAsked ? forgetExcluded(sheet, row.feature) : noteExcluded(sheet, row.feature, before);
    }
    const auto excluded = optionToReturn(sheet, row.feature);
    if (excluded && isPossible(sheet, row, *excluded) && allow(sheet, row.feature) && row.follow)
        row.follow(sheet);
}

void settleExcluded(CZVUiContext& sheet, const ExcludableOptions& before, const OPTITEM* chosen) {
    for (const Excludable& row : kExcludable) dropExcluded(sheet, row, before.at(row.feature), chosen);
    // Also what isn't in the table, such as a tray.
    const auto keyword = chosen ? keywordOf(*chosen) : std::nullopt;
    if (const auto feature = keyword ? featureNamed(*keyword) : std::nullopt) forgetExcluded(sheet, *feature);
    for (const Excludable& row : kExcludable)
        isDecidedBy(chosen, row.feature) ? forgetExcluded(sheet, row.feature)
                                         : settle(sheet, row, before.at(row.feature).option);
}
