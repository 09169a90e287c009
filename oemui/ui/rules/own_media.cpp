/*
 * Looks for the selected medium in the printer's paper list and passes on what is known about that
 * paper. Both public functions start with chosenPaper() and change nothing when it finds no match.
 * applyOwnMedium() works on the items, while noteOwnMedium() stores the paper's id.
 */
#include "rules/own_media.h"

#include <algorithm>

#include "printer/paper_list_store.h"
#include "rules/custom_quality.h"
#include "rules/feature_questions.h"

namespace {
struct Ability {
    Feature feature;
    DWORD PaperListEntry::*can;
    DWORD PaperProfile::*wants;  // null: always when it can
};
constexpr Ability kAbilities[] = {
    {Feature::MaximumDetail, &PaperListEntry::maximumDetailSupport, &PaperProfile::maximumDetail},
    {Feature::DisableAutoCutter, &PaperListEntry::cutterSupport, nullptr},
    {Feature::MorePasses, &PaperListEntry::extraPassesSupport, &PaperProfile::extraPasses},
    {Feature::NKLGlossEnhancer, &PaperListEntry::glossEnhancerSupport, &PaperProfile::glossEnhancer},
};

// The match is by name, and the list is read anew at each call.
std::optional<PaperListEntry> chosenPaper(const CZVUiContext& sheet) {
    const auto medium =
        BIsPlotvanePrinter(sheet) ? sheet.options().selectedName(DMPUB_MEDIATYPE) : std::nullopt;
    if (!medium || medium->empty()) return {};
    PaperListStore list = readPaperList(sheet.core->hPrinter);
    const auto paper = std::ranges::find(list.papers, *medium, &PaperListEntry::name);
    return paper == list.papers.end() ? std::nullopt : std::optional(std::move(*paper));
}
}  // namespace

void applyOwnMedium(const CZVUiContext& sheet) {
    const auto paper = chosenPaper(sheet);
    if (!paper) return;
    const OptionItems options = sheet.options();
    // The last profile counts. Without one, a default profile answers for what the paper wants.
    const PaperProfile profile = paper->profiles.empty() ? PaperProfile() : paper->profiles.back();
    for (const Ability& ability : kAbilities) {
        // An option goes on if the paper can do it and the profile has exactly 1. Support with
        // extraPasses at 0 gives off; the cutter row has no wish to ask for, so support alone
        // turns it on.
        const bool isOn = (*paper).*ability.can && (!ability.wants || profile.*ability.wants == 1);
        options.select(ability.feature, isOn);
    }
    if (paper->profiles.empty()) return;
    constexpr int kNormal = 1;
    // A profile name that is no keyword of the quality feature gives option 1. The same number
    // then goes to the quality and to its group.
    const int quality = options.indexOfKeyword(profile.name, Feature::PrintQuality).value_or(kNormal);
    options.select(Feature::PrintQuality, quality);
    if (options.select(Feature::PrintQualityGroup, quality)) VRunQualityGroupMacros(sheet);
}

void noteOwnMedium(CZVUiContext& sheet) {
    const auto paper = chosenPaper(sheet);
    if (!paper) return;
    sheet.customMedium = paper->id;
    copyText(sheet.workingSettings.customMedium, paper->id);
}
