/*
 * Keeps layout choices that can't stand together apart, driven by one table of rules. A caller
 * takes layoutChoices before a change and hands that set to settleLayout afterwards, which drops
 * the older choices that a new one excludes. makeRoomFor and giveWay decide a single conflict
 * without such a set, for or against the given choice. The drop functions take a choice back in
 * both the working settings and the driver's options where it lives in both, then settle what
 * depended on it.
 */
#include "rules/layout/layout_choices.h"

#include <algorithm>
#include <utility>

#include "options/feature_tests.h"
#include "rules/document_options.h"
#include "rules/excluded.h"
#include "rules/layout/margin_options.h"
#include "rules/layout/page_order.h"
#include "rules/layout/resizing.h"
#include "rules/layout/rolls.h"
#include "rules/layout/two_sided.h"
#include "rules/layout/two_sided_choice.h"
#include "rules/paper/large_paper.h"
#include "rules/paper/paper_rules.h"
#include "rules/setup/install_time.h"

namespace {
constexpr int kUsualPercentage = 100;

bool isPostcard(const CZVUiContext& sheet) {
    const auto paper = sheet.options().option(Feature::PaperSize);
    // Looks for the word anywhere in the keyword, so variants of the paper count too.
    return paper && paper->find(u"HAGAKI") != paper->npos;
}

void dropFolds(CZVUiContext& sheet) {
    sheet.options().select(Feature::Folding, 0);
}
void dropBackCovers(CZVUiContext& sheet) {
    sheet.workingSettings.backCoverOn = sheet.workingSettings.backFeederCoverOn = 0;
}

using Sheet = const CZVUiContext&;

bool hasOtherPaper(Sheet sheet) {
    return sheet.workingSettings.fitToPaper != 0;
}
bool hasPercentage(Sheet sheet) {
    return sheet.workingSettings.scalePercent != kUsualPercentage;
}
bool hasBooklet(Sheet sheet) {
    return sheet.workingSettings.booklet != 0;
}
bool hasBackCovers(Sheet sheet) {
    return sheet.workingSettings.backCoverOn || sheet.workingSettings.backFeederCoverOn;
}
// A booklet is a choice of its own, so its pages per sheet don't count here as well.
bool hasSeveralPages(Sheet sheet) {
    return sheet.workingSettings.pagesPerSheetCode != 1 && !hasBooklet(sheet);
}
// Either option is enough, which is why dropPoster resets both.
bool hasPoster(Sheet sheet) {
    return isOn(sheet.options(), Feature::PosterPrinting) ||
           sheet.options().selectedIndex(Feature::PosterPrintingOptionSUI).value_or(0) > 0;
}
bool hasWatermark(Sheet sheet) {
    return sheet.workingSettings.watermarkOn != 0;
}
bool hasMargins(Sheet sheet) {
    return std::ranges::any_of(kMarginOptions, [&](Feature each) { return isOn(sheet.options(), each); });
}
bool isCentred(Sheet sheet) {
    return isOn(sheet.options(), Feature::CenterOnPage);
}
bool isFolded(Sheet sheet) {
    return sheet.options().selectedIndex(Feature::Folding).value_or(0) > 0;
}
bool hasSpecialPaper(Sheet sheet) {
    return BIsBannerPaperSelected(sheet) || BIsBorderlessPaperSelected(sheet);
}
// Postcards may be special paper and still take both sides, so they escape this rule but not the
// one for special paper.
bool hasOneSidedPaper(Sheet sheet) {
    return hasSpecialPaper(sheet) && !isPostcard(sheet);
}

using enum LayoutChoice;

/// Each pair stands with one of the two.
const struct Rule {
    LayoutChoice choice;
    bool (*holds)(Sheet sheet);  // null for what is only the absence of others
    // Null where nothing can be dropped. No list names UnitForBoth, and ActualSize has no test
    // that could hold, so the walks over the table don't reach a null drop.
    void (*drop)(CZVUiContext& sheet);
    // Each pair is written in one row only; doExclude looks in both.
    std::vector<LayoutChoice> excludes{};
} kRules[] = {
    {ActualSize, nullptr, nullptr, {OtherPaper, Percentage, LargePaper}},
    {OtherPaper, hasOtherPaper, dropFit, {Percentage, SeveralPages, Poster, Centring, SpecialPaper}},
    {Percentage, hasPercentage, dropPercentage, {Booklet, SeveralPages, Poster, SpecialPaper, LargePaper}},
    {Booklet, hasBooklet, dropBooklet, {BackCovers, OneSidedPaper}},
    {BackCovers, hasBackCovers, dropBackCovers},
    {BothSides, hasBothSides, dropBothSides, {Poster, Centring, OneSidedPaper}},
    {UnitForBoth, usesUnit, nullptr},  // margins it can't keep come back after it, see settleMargins
    {SeveralPages, hasSeveralPages, dropPages, {Poster, Centring, OneSidedPaper, LargePaper}},
    {Poster, hasPoster, dropPoster, {Watermark, Margins, Centring, Folds, SpecialPaper, LargePaper}},
    {Watermark, hasWatermark, dropWatermark, {Centring}},
    {Margins, hasMargins, dropMargins, {SpecialPaper}},
    {Centring, isCentred, dropCentring, {SpecialPaper}},
    {Folds, isFolded, dropFolds},
    {SpecialPaper, hasSpecialPaper, useInstallPaper},
    {OneSidedPaper, hasOneSidedPaper, useInstallPaper},
    {LargePaper, isPaperTooLarge, dropLargePaper},
};

// Booklet lists BackCovers but not the reverse, and the answer is the same whichever comes first.
bool doExclude(const Rule& one, const Rule& other) {
    return std::ranges::find(one.excludes, other.choice) != one.excludes.end() ||
           std::ranges::find(other.excludes, one.choice) != other.excludes.end();
}
}  // namespace

std::set<LayoutChoice> layoutChoices(const CZVUiContext& sheet) {
    std::set<LayoutChoice> held;
    for (const Rule& rule : kRules)
        if (rule.holds && rule.holds(sheet)) held.insert(rule.choice);
    return held;
}

static const Rule& ruleOf(LayoutChoice choice) {
    // The result is used unchecked, so a new LayoutChoice needs its row in kRules before it is
    // passed here.
    return *std::ranges::find(kRules, choice, &Rule::choice);
}

void settleLayout(CZVUiContext& sheet, const std::set<LayoutChoice>& before) {
    for (const Rule& chosen : kRules) {
        // New is what holds now but didn't before. It is asked again at each turn, because an
        // earlier drop may have ended it.
        if (!chosen.holds || before.contains(chosen.choice) || !chosen.holds(sheet)) continue;
        for (const Rule& other : kRules)
            if (before.contains(other.choice) && doExclude(chosen, other) && other.holds(sheet))
                other.drop(sheet);
    }
    const auto hasChanged = [&](LayoutChoice choice) {
        // Compared after the drops, so both sides lost to a new poster count as a change and the
        // margins are settled for it.
        return before.contains(choice) != ruleOf(choice).holds(sheet);
    };
    if (hasChanged(BothSides) || hasChanged(UnitForBoth)) settleMargins(sheet);
    settleRollOptions(sheet);
}

static bool isInTheWay(const CZVUiContext& sheet, const Rule& other, const Rule& rule) {
    // The test for null comes before the call: ActualSize has none and so is never in the way.
    return doExclude(rule, other) && other.holds && other.holds(sheet);
}

void makeRoomFor(CZVUiContext& sheet, LayoutChoice choice) {
    for (const Rule& other : kRules)
        if (isInTheWay(sheet, other, ruleOf(choice))) other.drop(sheet);
}

void giveWay(CZVUiContext& sheet, LayoutChoice choice) {
    // Unlike makeRoomFor, this calls the choice's own test and drop, so it must not be given
    // ActualSize, which has neither.
    const Rule& rule = ruleOf(choice);
    const auto excludesIt = [&](const Rule& other) { return isInTheWay(sheet, other, rule); };
    if (rule.holds(sheet) && std::ranges::any_of(kRules, excludesIt)) rule.drop(sheet);
}

void makeRoomForPaper(CZVUiContext& sheet) {
    // Paper for one side is special paper too, and the two rules clear different things: the first
    // fit, percentage, poster, margins and centring, the second booklet, both sides and several
    // pages.
    for (const LayoutChoice paper : {SpecialPaper, OneSidedPaper, LargePaper})
        if (ruleOf(paper).holds(sheet)) makeRoomFor(sheet, paper);
}

void dropPoster(CZVUiContext& sheet) {
    sheet.options().select(Feature::PosterPrinting, 0);
    sheet.options().select(Feature::PosterPrintingOptionSUI, 0);
    takeBack(sheet, Feature::PosterPrintingOption);
}

void dropPages(CZVUiContext& sheet) {
    PrivateDevmode& settings = sheet.workingSettings;
    // While a booklet is on, the pages per sheet belong to it. dropBooklet clears its flag before
    // it comes here.
    if (settings.booklet) return;
    settings.pagesPerSheetCode = 1;
    settings.pageOrderIndex = settings.pageBorders = 0;
    // Single pages fill other paper unless somebody decides otherwise.
    if (!settings.fitToPaper) settings.scaleToFit = 1;
    sheet.options().selectById(DMPUB_NUP, 0);
    settleBinding(sheet);
}

void dropBooklet(CZVUiContext& sheet) {
    PrivateDevmode& settings = sheet.workingSettings;
    if (!settings.booklet) return;
    settings.booklet = settings.flipPagesUp = 0;
    // Paper that is too large still has to be scaled to a smaller one, so its fit stays.
    if (!isPaperTooLarge(sheet)) dropFit(sheet);
    // Comes after dropFit, which switches scaling off while several pages are still set; here it
    // is switched on again for single pages.
    dropPages(sheet);
    allow(sheet, Feature::AutoDuplexScaling);
    reportMargins(sheet);
}

void dropBothSides(CZVUiContext& sheet) {
    PrivateDevmode& settings = sheet.workingSettings;
    // A booklet goes first, while the two-sided setting that it was built on still stands.
    dropBooklet(sheet);
    // Must be read before duplex is cleared, or the page order would never be settled below.
    const bool wasOn = hasBothSides(settings);
    settings.duplex = DMDUP_SIMPLEX;
    settings.flipPagesUp = 0;
    // The driver's item has to follow the setting above, and the calls after it rely on the new
    // state.
    sheet.options().selectById(DMPUB_DUPLEX, 0);
    takeBack(sheet, Feature::UseAutoDuplexUnit);
    if (!canGoStraight(sheet)) VSetStraightPaperPath(sheet, false);
    BSyncDuplexItem(sheet);
    reportMargins(sheet);
    if (wasOn) orderPagesForSides(sheet);
}

void dropFit(CZVUiContext& sheet) {
    PrivateDevmode& settings = sheet.workingSettings;
    settings.fitToPaper = settings.fitPaperManualTwoSided = 0;
    settings.largestWidth = settings.largestLength = 0;
    // Scaling stays on for one page per sheet only: code 1 gives 1, code 2 gives 0.
    settings.scaleToFit = settings.pagesPerSheetCode == 1;
    // The target goes back to the document's own paper. Outside a call there is no DEVMODE to
    // read, and the old number stays.
    if (sheet.core && sheet.core->pPublicDM) settings.fitPaperSize = sheet.core->pPublicDM->dmPaperSize;
    settleResizing(sheet);
}

void dropPercentage(CZVUiContext& sheet) {
    sheet.workingSettings.scalePercent = kUsualPercentage;
    sheet.options().selectById(DMPUB_SCALE, kUsualPercentage);
    settleResizing(sheet);
}

void dropCentring(CZVUiContext& sheet) {
    sheet.options().select(Feature::CenterOnPage, 0);
}

void dropMargins(CZVUiContext& sheet) {
    for (const Feature margins : kMarginOptions) sheet.options().select(margins, 0);
    // Deselecting alone would leave the remembered margins to come back later.
    forgetMargins(sheet);
}

void dropWatermark(CZVUiContext& sheet) {
    constexpr int kNoWatermark = 874;
    PrivateDevmode& settings = sheet.workingSettings;
    if (!settings.watermarkOn) return;
    settings.watermarkOn = settings.firstPageOnly = 0;
    copyText(settings.watermark.name, sheet.text(kNoWatermark));
    copyText(settings.watermark.text, sheet.text(kNoWatermark));
}

void useInstallPaper(CZVUiContext& sheet) {
    // Kept in advance, because the next step replaces the paper and the test would then fail.
    const bool isBanner = BIsBannerPaperSelected(sheet);
    if (isBanner || BIsBorderlessPaperSelected(sheet)) BApplyInstallPaperSize(sheet);
    if (isBanner) VSetPageOrder(sheet, 0);  // only banners end with their first page
}

void dropLargePaper(CZVUiContext& sheet) {
    // Asked again here, so that a call without the table leaves a fitting paper alone.
    if (isPaperTooLarge(sheet)) BApplyInstallPaperSize(sheet);
}
