/*
 * Switches borderless printing by changing the selected paper to its twin, and then sets the
 * driver's borderless features to match. The paper is the state and the features are derived from
 * it, so both setBorderless and followBorderlessFeature end in syncBorderlessFeatures.
 */
#include "rules/paper/borderless.h"

#include "rules/description/feature_xml.h"
#include "rules/paper/paper_rules.h"
#include "rules/setup/install_time.h"

std::optional<std::u16string> BGetBorderlessCounterpartPaper(const CZVUiContext& sheet) {
    const auto paper = sheet.options().option(Feature::PaperSize);
    BorderlessPaper twin;
    // The order counts: the pairing is looked up only in a loaded description. An empty twin is
    // the same as none.
    if (!paper || !sheet.description || !sheet.description->isLoaded() ||
        !sheet.description->getBorderlessInfo(*paper, twin) || twin.paper.empty())
        return {};
    return twin.paper;
}

bool BSelectBorderlessCounterpart(CZVUiContext& sheet) {
    const auto twin = BGetBorderlessCounterpartPaper(sheet);
    return twin && sheet.options().select(Feature::PaperSize, *twin);
}

BorderlessState borderlessState(const CZVUiContext& sheet) {
    // Black ink alone leaves the edges white.
    if (sheet.options().option(Feature::PrintInGrayScale) == u"BlackOnly") return {};
    const bool isOn = BIsBorderlessPaperSelected(sheet);
    const bool hasTwin = BGetBorderlessCounterpartPaper(sheet).has_value();
    return {.isOn = isOn, .canChange = hasTwin && !BIsBannerPaperSelected(sheet), .canFit = isOn};
}

void setBorderless(CZVUiContext& sheet, bool on) {
    // The twin is tried first, and the installed paper is taken only when switching off finds
    // none. Switching on without a twin leaves the paper alone, and the sync below puts the
    // feature back to off.
    if (on != BIsBorderlessPaperSelected(sheet) && !BSelectBorderlessCounterpart(sheet) && !on)
        BApplyInstallPaperSize(sheet);
    syncBorderlessFeatures(sheet);
}

void followBorderlessFeature(CZVUiContext& sheet) {
    const bool isForbidden = sheet.options().selectedIndex(Feature::BorderLessPhoto) == 0 ||
                             sheet.options().option(Feature::PrintInGrayScale) == u"BlackOnly";
    // setBorderless syncs the features itself, so nothing is left to do after it.
    if (isForbidden && BIsBorderlessPaperSelected(sheet)) return setBorderless(sheet, false);
    syncBorderlessFeatures(sheet);
}

void syncBorderlessFeatures(CZVUiContext& sheet) {
    ChangeableItems options = sheet.options();
    const BorderlessState state = borderlessState(sheet);
    // The flag serves as the option's index: 0 is off, 1 is on.
    options.select(Feature::BorderLessPhoto, state.isOn);
    if (!state.canFit) options.select(Feature::BorderLessAutoFit, 0);
}
