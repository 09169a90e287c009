/*
 * Carries a choice of paper, type, source or quality through to the settings that depend on it.
 * Each apply function expects the driver's items to hold the new choice already, runs the steps in
 * a fixed order because later ones read what earlier ones changed, and finally stores the shown
 * paper if source or medium could have moved. An option that has to give way is noted as excluded,
 * and later calls bring it back once nothing hinders it. Single pages and covers take a shorter
 * path through applyOwnPaper, which leaves the document's choices to fitDocumentToOwnPapers.
 */
#include "rules/paper/paper_choice.h"

#include "options/feature_tests.h"
#include "options/trial_choice.h"
#include "rules/colour/colour_choice.h"
#include "rules/colour/colour_matching.h"
#include "rules/description/feature_xml.h"
#include "rules/earlier_choices.h"
#include "rules/excluded.h"
#include "rules/feature_questions.h"
#include "rules/finishing/finishing.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/margin_choice.h"
#include "rules/layout/page_order.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/borderless.h"
#include "rules/paper/custom_size.h"
#include "rules/paper/disc_media.h"
#include "rules/paper/own_papers.h"
#include "rules/paper/page_papers.h"
#include "rules/paper/paper_restrictions.h"
#include "rules/paper/paper_rules.h"
#include "rules/paper/user_media.h"
#include "rules/quality/custom_quality.h"
#include "rules/quality/photo_settings.h"
#include "text.h"

namespace {
constexpr std::u16string_view kBannerMark = u"ZV_BANNER";

/// A source that can't hold what was chosen just now gives way.
void dropSourceInConflict(CZVUiContext& sheet) {
    ChangeableItems options = sheet.options();
    // How a roll is cut gives way to the source.
    const TrialChoice saved(options, options.find(Feature::SaveRollPaper), 0);
    // Both trial choices last until the function returns, so the conflict is judged with the two
    // cutting options at 0 and a source isn't given up merely because of them.
    const TrialChoice uncut(options, options.find(Feature::DisableAutoCutter), 0);
    const OPTITEM* const sources = options.findById(DMPUB_DEFSOURCE);
    if (!isInConflict(sources)) return;
    // Read before the selection below overwrites Sel; it is the option that bringSourceBack may
    // restore later.
    const int before = sources->Sel;
    options.selectById(DMPUB_DEFSOURCE, 0);
    if (shownPages(sheet).kind == PageKind::Other) noteExcluded(sheet, Feature::InputBin, before);
}

/// Whether the paper type would ask for another source in its place.
bool isReplacedByType(CZVUiContext& sheet, int source) {
    // Tries it out: selects the source, runs the macros of the current paper type and looks
    // whether the source survived. The earlier choices are put back before the answer is returned,
    // so the caller sees no change.
    if (!sheet.description) return false;
    EarlierChoices before(sheet);
    sheet.options().select(Feature::InputBin, source);
    sheet.description->tryNodeMacros(Feature::MediaType, sheet.core);
    const bool isReplaced = sheet.options().selectedIndex(Feature::InputBin) != source;
    before.putBack();
    return isReplaced;
}

/// Unless somebody chose another since. Boards and discs stay with the source that they asked for.
void bringSourceBack(CZVUiContext& sheet) {
    const OPTITEM* const sources = sheet.options().findById(DMPUB_DEFSOURCE);
    const auto excluded = optionToReturn(sheet, Feature::InputBin);
    // A marked option is one that the present choices rule out, so the source stays away until a
    // later call finds it free.
    if (!sources || !excluded || isMarked(optionAt(*sources, *excluded))) return;
    if (isForDisc(sheet) || isReplacedByType(sheet, *excluded)) return;
    if (allow(sheet, Feature::InputBin)) runNodeMacros(sheet, Feature::InputBin);
}

/// What the paper's size allows.
void settleSource(CZVUiContext& sheet) {
    // Dropping comes first. A source that was noted just now is normally still marked, so
    // bringSourceBack leaves it alone, while one noted earlier may return.
    dropSourceInConflict(sheet);
    // Of pages that differ, only some would have their tray back.
    if (havePagesOwnPaper(sheet)) return forgetExcluded(sheet, Feature::InputBin);
    bringSourceBack(sheet);
}

// Compared as a pair with what noteBesideColours stored: if either the quality or the medium has
// changed since, the exception for managed colours no longer holds.
std::array<std::optional<int>, 2> qualityAndMedium(const CZVUiContext& sheet) {
    return {sheet.options().selectedIndex(Feature::PrintQuality),
            sheet.options().selectedIndex(Feature::MediaType)};
}

/// Colours that the application manages need the best quality, and a paper that is known; or else those that
/// they were chosen with.
void settleManagedColours(CZVUiContext& sheet) {
    ChangeableItems options = sheet.options();
    const auto colours = options.option(Feature::InputColorSpace);
    const auto quality = options.option(Feature::PrintQuality);
    const bool isManaged = colours == u"MANAGEDBYAPPLN" || colours == u"ICM";
    const bool isBest = quality == u"4800x1200" || quality == u"Best";
    // With "4800x1200", "AUTOMATIC" and "ICM", isBest is true but the medium is unknown, so the
    // colours go to option 0 unless this very pair was noted. A printer without a media type
    // feature passes the test, since an empty optional differs from the keyword.
    const bool isPossible = (isBest && options.option(Feature::MediaType) != u"AUTOMATIC") ||
                            sheet.putOff.besideColours == qualityAndMedium(sheet);
    // Nothing to do in two cases: managed and possible, or neither. The other two exclude the
    // colours or try to bring them back.
    if (isPossible == isManaged) return;
    if (isManaged)
        exclude(sheet, Feature::InputColorSpace, 0);
    else if (!allow(sheet, Feature::InputColorSpace))
        return;
    // Reached only after the colour space really changed, so that what hangs on it follows.
    followColourSpace(sheet);
}

/// The group of qualities whose macros lead to that one.
std::optional<int> groupOfQuality(CZVUiContext& sheet, int quality) {
    ChangeableItems options = sheet.options();
    const OPTITEM* const groups = options.find(Feature::PrintQualityGroup);
    EarlierChoices before(sheet);
    // Each group is tried on its own: the choices are put back after each round, before the result
    // is used, so that one group's macros can't influence the next. The first group that leads to
    // the quality wins.
    for (int group = 0; sheet.description && groups && group < optionCount(*groups); ++group) {
        // From another one, since macros may say nothing about it.
        options.select(Feature::PrintQuality, quality == 0 ? 1 : 0);
        options.select(Feature::PrintQualityGroup, group);
        sheet.description->tryNodeMacros(Feature::PrintQualityGroup, sheet.core);
        const bool leadsThere = options.selectedIndex(Feature::PrintQuality) == quality;
        before.putBack();
        if (leadsThere) return group;
    }
    return {};
}
}  // namespace

void applyPaperChoice(CZVUiContext& sheet, std::u16string_view previousPaper) {
    // A copy taken at the start. The steps below may select another paper, but the comparisons
    // with the previous one are about the paper that was chosen.
    const std::u16string paper = sheet.options().option(Feature::PaperSize).value_or(u"");
    VReplaceBlackOnlyGrayscale(sheet);
    // Each paper that is too large has a smaller one of its own.
    if (sheet.workingSettings.largestWidth > 0) dropFit(sheet);
    // Dropping the fit above matters here: while fitToPaper is set, this call keeps the smaller
    // paper that was chosen for the previous size.
    VApplyPaperSizeRestrictions(sheet);
    runMacro(sheet, u"macro_StaplingConstraints");
    VUpdateMediaWidthSensor(sheet, paper);
    // Every part of the document with paper of its own has its source checked against the new
    // size, not only the part that is shown.
    forEachPaper(sheet, [&] { settleSource(sheet); });
    fitOwnPapersToSize(sheet);
    syncBorderlessFeatures(sheet);
    dropMarginsNotOffered(sheet);
    // Only when leaving banners: from a "ZV_BANNER" paper to a plain one this runs, from one
    // banner to another it doesn't.
    if (previousPaper.starts_with(kBannerMark) && !paper.starts_with(kBannerMark)) {
        VSetPageOrder(sheet, 0);  // only banners end with their first page
        runMacro(sheet, u"macro_PaperSize_to_Mediatype");
    }
    if (BIsNonStandardBannerName(sheet, paper, sheet.options().selectedName(DMPUB_FORMNAME).value_or(u"")))
        runMacro(sheet, u"macro_custom_paper_size");
    VSyncPaperSizeWithDeviceList(sheet);
    BSyncDuplexItem(sheet);
    VCheckCustomSizeDuplex(sheet);
    // Last, since the source or medium may have been changed by the steps before.
    storeShownPaper(sheet);
}

void applyBorderlessChoice(CZVUiContext& sheet, bool on) {
    // Must be read before setBorderless, which changes the paper; applyPaperChoice needs the
    // former one to notice that a banner was left.
    const std::u16string before = sheet.options().option(Feature::PaperSize).value_or(u"");
    setBorderless(sheet, on);
    runNodeMacros(sheet, Feature::PaperSize);
    applyPaperChoice(sheet, before);
}

void applyMediaChoice(CZVUiContext& sheet, std::u16string_view previousMedium) {
    // The medium of a single page or cover must not alter the document's colours, quality or size,
    // so the rest is skipped.
    if (shownPages(sheet).kind != PageKind::Other) return applyOwnPaper(sheet);
    const std::u16string medium = sheet.options().option(Feature::MediaType).value_or(u"");
    warnOfMostDots(sheet);
    settleManagedColours(sheet);
    fitFaceToPaper(sheet);
    if (!BIsBannerPaperSelected(sheet)) runMacro(sheet, u"macro_BannerMediaType_to_BannerPaperSize");
    settleDisc(sheet, previousMedium);
    VApplyPaperSizeRestrictions(sheet);
    applyDerivedPaper(sheet);
    followBorderlessFeature(sheet);
    if (previousMedium.starts_with(kBannerMark) && !medium.starts_with(kBannerMark))
        runMacro(sheet, u"macro_Mediatype_to_PaperSize");
    VReplaceBlackOnlyGrayscale(sheet);
    VSyncPaperSizeWithDeviceList(sheet);
    BSyncDuplexItem(sheet);
    // Before the conflict check, because a source brought back here may itself not suit the paper
    // and then has to give way again.
    settleAskedSource(sheet);
    dropSourceInConflict(sheet);
    VRunMaximumDetailMacro(sheet);
    storeShownPaper(sheet);
}

void settleAskedSource(CZVUiContext& sheet) {
    if (!sheet.description) return;
    // The exchange empties the note, so one replacement is handled once. If the macros replaced a
    // source, it is noted for its return; if they didn't, one noted earlier may come back now.
    const auto replaced = std::exchange(sheet.description->results.replacedSource, {});
    replaced ? noteExcluded(sheet, Feature::InputBin, replaced) : bringSourceBack(sheet);
}

void applyOwnPaper(CZVUiContext& sheet) {
    // The source is settled before it is stored, and stored before the document is fitted to it.
    dropSourceInConflict(sheet);
    storeShownPaper(sheet);
    fitDocumentToOwnPapers(sheet);
}

void applySourceChoice(CZVUiContext& sheet) {
    storeShownPaper(sheet);
    if (shownPages(sheet).kind != PageKind::Other) fitDocumentToOwnPapers(sheet);
}

void applyQualityChoice(CZVUiContext& sheet) {
    // Lives until the end of the function, so the macros and checks below see the document's
    // source and medium even while a cover's are shown.
    const DocumentsPaper paper(sheet);
    // The macros that ran may have looked at other paper.
    if (havePagesOwnPaper(sheet)) runNodeMacros(sheet, Feature::PrintQualityGroup);
    warnOfMostDots(sheet);
    settleManagedColours(sheet);
    VRunMaximumDetailMacro(sheet);
    if (exists(sheet.options(), Feature::SimplifiedUI)) settlePhotoCorrection(sheet);
}

void bringQualityGroup(CZVUiContext& sheet) {
    // Without a quality, or without a group whose macros lead to it, the group stays as it is.
    const auto quality = sheet.options().selectedIndex(Feature::PrintQuality);
    const auto group = quality ? groupOfQuality(sheet, *quality) : std::nullopt;
    if (group && sheet.options().select(Feature::PrintQualityGroup, *group))
        runNodeMacros(sheet, Feature::PrintQualityGroup);
}

void noteBesideColours(CZVUiContext& sheet) {
    sheet.putOff.besideColours = qualityAndMedium(sheet);
}

void applySingleQuality(CZVUiContext& sheet) {
    // The group comes first, as its macros may choose the resolution that applyQualityChoice then
    // judges.
    bringQualityGroup(sheet);
    applyQualityChoice(sheet);
}

bool usesStandardQuality(const CZVUiContext& sheet) {
    // A printer without this feature counts as standard too, because an empty optional differs
    // from the keyword.
    return sheet.options().option(Feature::NKLPQSettings) != u"CustomOptions";
}

void applyStandardQuality(CZVUiContext& sheet) {
    ChangeableItems options = sheet.options();
    const auto place = options.selectedIndex(Feature::StandardPrintQuality);
    const auto quality = options.option(Feature::StandardPrintQuality);
    // The keyword of the place is looked up among the print qualities, and its index there selects
    // the group. If it is found at 3, group 3 is chosen; if it isn't found and the place is 2,
    // group 2; without either, group 0.
    const auto named = quality ? options.indexOfKeyword(*quality, Feature::PrintQuality) : std::nullopt;
    if (options.select(Feature::PrintQualityGroup, named.value_or(place.value_or(0))))
        VRunQualityGroupMacros(sheet);
}

void noteQuality(CZVUiContext& sheet) {
    const bool hasSlider = exists(sheet.options(), Feature::NKLPQSettings);
    const auto place =
        sheet.options().selectedIndex(hasSlider ? Feature::StandardPrintQuality : Feature::PrintQualityGroup);
    // If the list is missing, the index stored earlier stays.
    if (place) sheet.workingSettings.printQualityIndex = *place;
    if (pdlOf(sheet) == kPcl3) VSetBppForPrintQualityGroup(sheet);
}
