#include "rules/layout/layout_choices.h"

#include <algorithm>
#include <utility>

#include "rules/document_options.h"
#include "rules/excluded.h"
#include "rules/layout/layout_rules.h"
#include "rules/layout/margin_options.h"
#include "rules/layout/resizing.h"
#include "rules/layout/two_sided.h"
#include "rules/layout/two_sided_choice.h"
#include "rules/paper/large_paper.h"
#include "rules/paper/paper_rules.h"
#include "rules/setup/install_time.h"

namespace {
constexpr int kUsualPercentage = 100;

bool isPostcard(const CZVUiContext& sheet) {
    const auto paper = sheet.options().option(Feature::PaperSize);
    return paper && paper->find(u"HAGAKI") != paper->npos;
}

/// Postcards without margins can be turned by hand.
void usePaperForBothSides(CZVUiContext& sheet) {
    if (!isPostcard(sheet)) useInstallPaper(sheet);
}
/// Postcards have an address side: people print both, and fold them.
void useOneSideOfPaper(CZVUiContext& sheet) {
    if (isPostcard(sheet)) return BSyncDuplexItem(sheet);
    dropBothSides(sheet);
    dropPages(sheet);
}
void dropFolds(CZVUiContext& sheet) {
    sheet.options().select(Feature::Folding, 0);
}
void dropBackCovers(CZVUiContext& sheet) {
    sheet.workingSettings.backCoverOn = sheet.workingSettings.backFeederCoverOn = 0;
}

struct Rule {
    LayoutChoice choice;
    std::vector<void (*)(CZVUiContext& sheet)> others;
};
const Rule kRules[] = {
    {LayoutChoice::ActualSize, {dropFit, dropPercentage, dropLargePaper}},
    {LayoutChoice::OtherPaper, {dropPercentage, dropPoster, dropPages, dropCentring, useInstallPaper}},
    {LayoutChoice::Percentage,
     {dropFit, dropBooklet, dropPages, dropPoster, useInstallPaper, dropLargePaper}},
    {LayoutChoice::Margins, {dropPoster, useInstallPaper}},
    {LayoutChoice::Centring,
     {dropBothSides, dropPages, dropPoster, dropFit, dropWatermark, useInstallPaper, reportMargins}},
    {LayoutChoice::Watermark, {dropPoster, dropCentring}},
    {LayoutChoice::BothSides, {dropPoster, dropCentring, usePaperForBothSides}},
    {LayoutChoice::Booklet, {dropPercentage, dropBackCovers}},
    {LayoutChoice::SeveralPages,
     {dropPoster, dropFit, dropPercentage, dropCentring, useInstallPaper, dropLargePaper}},
    {LayoutChoice::Poster,
     {dropBothSides, dropPages, dropFit, dropPercentage, dropWatermark, dropMargins, dropCentring, dropFolds,
      useInstallPaper, dropLargePaper}},
    {LayoutChoice::SpecialPaper, {useOneSideOfPaper, dropFit, dropPercentage, dropPoster}},
};
}  // namespace

void makeRoomFor(CZVUiContext& sheet, LayoutChoice choice) {
    for (const auto drop : std::ranges::find(kRules, choice, &Rule::choice)->others) drop(sheet);
}

void dropPoster(CZVUiContext& sheet) {
    sheet.options().select(Feature::PosterPrinting, 0);
    sheet.options().select(Feature::PosterPrintingOptionSUI, 0);
    takeBack(sheet, Feature::PosterPrintingOption);
}

void dropPages(CZVUiContext& sheet) {
    PrivateDevmode& settings = sheet.workingSettings;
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
    if (!isPaperTooLarge(sheet)) dropFit(sheet);
    dropPages(sheet);
    allow(sheet, Feature::AutoDuplexScaling);
    reportMargins(sheet);
}

void dropBothSides(CZVUiContext& sheet) {
    PrivateDevmode& settings = sheet.workingSettings;
    dropBooklet(sheet);
    const bool wasOn = std::exchange(settings.duplex, DMDUP_SIMPLEX) != DMDUP_SIMPLEX;
    settings.flipPagesUp = 0;
    sheet.options().selectById(DMPUB_DUPLEX, 0);
    takeBack(sheet, Feature::UseAutoDuplexUnit);
    if (!canGoStraight(sheet)) VSetStraightPaperPath(sheet, false);
    BSyncDuplexItem(sheet);
    if (wasOn) orderPagesForSides(sheet);
}

void dropFit(CZVUiContext& sheet) {
    PrivateDevmode& settings = sheet.workingSettings;
    settings.fitToPaper = settings.fitPaperManualTwoSided = 0;
    settings.largestWidth = settings.largestLength = 0;
    settings.scaleToFit = settings.pagesPerSheetCode == 1;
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
    const bool isBanner = BIsBannerPaperSelected(sheet);
    if (isBanner || BIsBorderlessPaperSelected(sheet)) BApplyInstallPaperSize(sheet);
    if (isBanner) VSetPageOrder(sheet, 0);  // only banners end with their first page
}

void dropLargePaper(CZVUiContext& sheet) {
    if (isPaperTooLarge(sheet)) BApplyInstallPaperSize(sheet);
}
