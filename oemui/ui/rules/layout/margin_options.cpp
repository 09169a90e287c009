/*
 * Lets one of the special margins exclude the others and settles what clashes with it.
 * `settleMarginChoice` works on a choice that its item already has, notes it in
 * `putOff.wantedMargins` and adjusts the duplex unit and the scaling of both sides.
 * `restoreMargins` later reads that note, and `forgetMargins` clears it. After each of these
 * `reportMargins` derives the reported state afresh from the items.
 */
#include "rules/layout/margin_options.h"

#include <algorithm>

#include "options/feature_tests.h"
#include "rules/description/feature_xml.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/poster.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/paper_rules.h"

namespace {
enum class Turned { No, ByUnit, ByHand };
// Turning by hand goes before the unit. Both sides chosen with neither available count as not
// turned.
Turned turned(const CZVUiContext& sheet) {
    if (!hasBothSides(sheet)) return Turned::No;
    if (sheet.workingSettings.manualTwoSided && BIsManualDuplexAvailable(sheet)) return Turned::ByHand;
    return BIsDuplexUnitInstalled(sheet) ? Turned::ByUnit : Turned::No;
}

/// Both sides must have the same layout with some margins. Afterwards it is as it was.
void keepLayout(CZVUiContext& sheet, bool keep) {
    ChangeableItems options = sheet.options();
    // Only the first call saves the old place; a second would save the 1 set below and lose it.
    if (keep && !sheet.putOff.layoutBeforeMargins)
        sheet.putOff.layoutBeforeMargins = options.selectedIndex(Feature::AutoDuplexScaling);
    if (keep)
        options.select(Feature::AutoDuplexScaling, 1);
    else if (const auto before = std::exchange(sheet.putOff.layoutBeforeMargins, {}))
        options.select(Feature::AutoDuplexScaling, *before);
}

/// The unit may need more room at the edges than the smallest margins leave.
void settleUnit(CZVUiContext& sheet) {
    const OPTITEM* const sides = sheet.options().findById(DMPUB_DUPLEX);
    const OPTITEM* const margins = sheet.options().find(Feature::MinimizeMargins);
    if (!isInConflict(sides) || !margins || !isMarked(optionAt(*margins, 1))) return;
    if (!BIsManualDuplexAvailable(sheet)) return dropBothSides(sheet);
    sheet.options().select(Feature::UseAutoDuplexUnit, 0);
    BSyncDuplexItem(sheet);
}

/// Whoever is asked and declines keeps the usual margins.
void askAboutSmallest(CZVUiContext& sheet) {
    constexpr WCHAR kQuestion[] = u"macro_pop_up_MinimizeMargin";
    if (!sheet.description || !sheet.description->isLoaded() || !sheet.description->macros.find(kQuestion))
        return;
    // An answer left from an earlier question would be taken for this one. If it stays 0, the
    // choice isn't changed.
    sheet.description->popupResult = 0;
    sheet.description->runMacro(kQuestion, sheet.core);
    if (const int answer = sheet.description->popupResult)
        sheet.options().select(Feature::MinimizeMargins, answer == IDOK);
}
}  // namespace

bool canChooseMargins(const CZVUiContext& sheet, Feature margins) {
    // What is on already may stay, but another one that is on blocks the rest.
    if (isOn(sheet.options(), margins)) return true;
    if (std::ranges::any_of(kMarginOptions, [&](Feature other) { return isOn(sheet.options(), other); }))
        return false;
    if (margins == Feature::SymmetricMargins) return turned(sheet) == Turned::No;
    return margins != Feature::MinimizeMargins ||
           (turned(sheet) != Turned::ByUnit && !BIsBannerPaperSelected(sheet) &&
            !BIsBorderlessPaperSelected(sheet));
}

void forgetMargins(CZVUiContext& sheet) {
    sheet.putOff.wantedMargins.reset();
    keepLayout(sheet, false);
    reportMargins(sheet);
}

void settleMarginChoice(CZVUiContext& sheet, Feature margins) {
    const bool isSmallest = margins == Feature::MinimizeMargins;
    // The question comes first because its answer can switch the item off, and the next line then
    // treats that as forgetting.
    if (isSmallest && isOn(sheet.options(), margins)) askAboutSmallest(sheet);
    if (!isOn(sheet.options(), margins)) return forgetMargins(sheet);
    sheet.putOff.wantedMargins = margins;
    for (const Feature other : kMarginOptions)
        if (other != margins) sheet.options().select(other, 0);
    // `settleUnit` may give up both sides or the unit, so `turned` is asked only afterwards.
    if (isSmallest) settleUnit(sheet);
    if (margins != Feature::SymmetricMargins && turned(sheet) != Turned::No) keepLayout(sheet, true);
    reportMargins(sheet);
}

void restoreMargins(CZVUiContext& sheet) {
    ChangeableItems options = sheet.options();
    if (BIsBannerPaperSelected(sheet)) {
        // The wish in `wantedMargins` stays, so a later call without a banner can bring it back.
        for (const Feature margins : kMarginOptions) options.select(margins, 0);
    } else if (sheet.putOff.wantedMargins && !BGetPosterSelection(sheet) &&
               canChooseMargins(sheet, *sheet.putOff.wantedMargins)) {
        options.select(*sheet.putOff.wantedMargins, 1);
    }
    reportMargins(sheet);
}

void reportMargins(CZVUiContext& sheet) {
    // With both sides, margins also count as equal while the scaling exists and is off.
    const bool areEqual =
        isOn(sheet.options(), Feature::SymmetricMargins) ||
        (turned(sheet) != Turned::No && exists(sheet.options(), Feature::AutoDuplexScaling) &&
         !isOn(sheet.options(), Feature::AutoDuplexScaling));
    sheet.options().select(Feature::ReportSymmetricMargins, areEqual);
}
