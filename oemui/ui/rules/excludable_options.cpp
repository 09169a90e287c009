#include "rules/excludable_options.h"

#include <algorithm>

#include "options/trial_choice.h"
#include "rules/colour/colour_choice.h"
#include "rules/excluded.h"
#include "rules/finishing/finishing.h"
#include "rules/layout/rolls.h"
#include "rules/paper/page_papers.h"
#include "rules/paper/paper_choice.h"
#include "rules/paper/paper_rules.h"
#include "rules/quality/custom_quality.h"
#include "rules/quality/photo_settings.h"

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
    const auto excluded = sheet.putOff.excluded;  // nobody decided anew about the colours of the document
    chooseColour(sheet, sheet.options().selectedIndex(feature) > 0 ? shades : ColourChoice::Colour);
    sheet.putOff.excluded = excluded;
    VReplaceBlackOnlyGrayscale(sheet);  // black ink alone may not go with what was chosen since
}

// Staples and holes go together. All else of the finishing gives way to them for good, and they to a fold.
bool isFold(const OPTITEM* chosen) {
    return isFeature(chosen, Feature::Folding) && chosen->Sel > 0;
}
bool isFinishing(const OPTITEM* chosen) {
    const bool isBound = isFeature(chosen, Feature::Stapling) || isFeature(chosen, Feature::Punching);
    return isFold(chosen) || (isBound && chosen->Sel > 0);
}
bool isCorrection(const OPTITEM* chosen) {
    return isFeature(chosen, Feature::Imprava);
}

/// What may give way to other choices, and comes back behind them.
const struct Excludable {
    Feature feature;
    bool (*isDecidedBy)(const OPTITEM* chosen) = nullptr;  // for good, as by a choice of its own
    bool (*isFree)(const CZVUiContext& sheet) = nullptr;   // beside what the description says
    void (*follow)(CZVUiContext& sheet) = nullptr;         // once it gave way, or is back
} kExcludable[] = {
    {Feature::Stapling, isFold, canFinish<Feature::Stapling>},
    {Feature::Punching, isFold, canFinish<Feature::Punching>},
    {Feature::Folding, isFinishing, canFinish<Feature::Folding>},
    {Feature::OHTInterleave, isFinishing, canFinish<Feature::OHTInterleave>},
    {Feature::OutputBin, isFinishing, nullptr,
     [](CZVUiContext& sheet) { applyFinishingChoice(sheet, Feature::OutputBin); }},
    {Feature::SaveRollPaper, nullptr, isOnRoll},
    {Feature::DisableAutoCutter, nullptr, isOnRoll},
    {Feature::RemoveMarginsBetweenPages, nullptr, isOnRoll},
    {Feature::Autorotate, nullptr, canAutorotate, syncAutorotation},
    {Feature::Transverse, nullptr, canTurnByQuarter, settleQuarterTurn},
    {Feature::Thriftmode},
    {Feature::PrintFinish},
    {Feature::MaximumDetail, nullptr, nullptr, followDetail},
    {Feature::PrintInGrayScale, nullptr, canChoose<ColourChoice::Grayscale>,
     follow<Feature::PrintInGrayScale, ColourChoice::Grayscale>},
    {Feature::PrintInSepia, nullptr, canChoose<ColourChoice::Sepia>,
     follow<Feature::PrintInSepia, ColourChoice::Sepia>},
    {Feature::Pantone, nullptr, nullptr,
     [](CZVUiContext& sheet) {
         sheet.workingSettings.pantone = sheet.options().selectedIndex(Feature::Pantone) == 1;
     }},
    {Feature::Imprava, nullptr, canChooseCorrection},
    {Feature::RedEyeReduction, isCorrection, canChooseCorrection},
    {Feature::Keenview, isCorrection, canChooseCorrection},
    {Feature::Contrast, isCorrection, canChooseCorrection},
    {Feature::Litheglow, isCorrection, canChooseCorrection},
    {Feature::Sharpness, isCorrection, canChooseCorrection},
    {Feature::ZVSmoothing, isCorrection, canChooseCorrection},
};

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

/// The choice may be in conflict with something else alone.
static bool isExcludedBy(const CZVUiContext& sheet, const OPTITEM* item, const OPTITEM* chosen) {
    if (!isInConflict(chosen)) return false;
    for (int option = 0; option < optionCount(*chosen); ++option) {
        const TrialChoice other(sheet.options(), chosen, option);
        if (!isInConflict(item)) return true;
    }
    return false;
}

/// What was in conflict already, and not with this choice, is asked about at OK.
static void dropExcluded(CZVUiContext& sheet, const Excludable& row, const ExcludableOption& before,
                         const OPTITEM* chosen) {
    const auto isExcluded = [&] {
        const DocumentsPaper paper(sheet);
        const OPTITEM* const item = sheet.options().find(row.feature);
        return item != chosen && isInConflict(item) && item->Sel != 0 &&
               (!before.isInConflict || isExcludedBy(sheet, item, chosen));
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
    for (const Excludable& row : kExcludable) {
        const bool isDecided = isFeature(chosen, row.feature) || (row.isDecidedBy && row.isDecidedBy(chosen));
        isDecided ? forgetExcluded(sheet, row.feature) : settle(sheet, row, before.at(row.feature).option);
    }
    if (isFeature(chosen, Feature::InputColorSpace)) noteBesideColours(sheet);
    // Those of the program would leave photos uncorrected again.
    if (isCorrection(chosen) && chosen->Sel != 0) forgetExcluded(sheet, Feature::InputColorSpace);
    noteUncorrectedPhotos(sheet, before.at(Feature::Imprava).option == 0, chosen);
}

void dropWithoutUnit(CZVUiContext& sheet) {
    std::vector<const OPTITEM*> excludable;
    for (const Excludable& row : kExcludable)
        if (const OPTITEM* const item = sheet.options().find(row.feature); isInConflict(item))
            excludable.push_back(item);
    if (excludable.empty()) return;
    // What else is in conflict may be the reason. Of such choices the core leaves the newest, or asks.
    const std::span items(sheet.core->pDrvOptItems, sheet.core->cDrvOptItems);
    const auto isOther = [&](const OPTITEM& item) {
        return item.DMPubID != DMPUB_COPIES_COLLATE && isInConflict(&item) &&
               std::ranges::find(excludable, &item) == excludable.end();
    };
    if (std::ranges::any_of(items, isOther)) return;
    const auto impossible = sheet.options().ruledOut(excludable);
    for (const OPTITEM* const item : excludable)
        if (impossible.contains(optionAt(*item, item->Sel))) sheet.options().apply(*item, {.select = 0});
}
