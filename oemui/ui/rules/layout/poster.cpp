#include "rules/layout/poster.h"

#include "options/feature_tests.h"
#include "rules/paper/large_paper.h"
#include "rules/paper/paper_rules.h"

bool BIsPosterPrintingAvailable(const CZVUiContext& sheet) {
    if (exists(sheet.options(), Feature::SimplifiedUI))
        return exists(sheet.options(), Feature::PosterPrintingOptionSUI);
    return exists(sheet.options(), Feature::PosterPrinting) &&
           exists(sheet.options(), Feature::PosterPrintingOption) &&
           sheet.workingSettings.spoolingMode == kAllLayoutFunctions;
}

std::optional<int> BGetPosterSelection(const CZVUiContext& sheet) {
    const bool simplified = exists(sheet.options(), Feature::SimplifiedUI);
    if (!simplified) {
        const auto on = sheet.options().option(Feature::PosterPrinting);
        if (!on || !equalNoCase(*on, u"TRUE")) return {};
    }
    const OPTITEM* const item =
        sheet.options().find(simplified ? Feature::PosterPrintingOptionSUI : Feature::PosterPrintingOption);
    if (!item || (simplified && item->Sel == 0)) return {};
    const int size = simplified ? item->Sel - 1 : item->Sel;
    return size >= 1 && size <= 3 ? size : 0;
}

void VCheckPosterAgainstPaper(CZVUiContext& sheet, const PaperListCache& lists) {
    const auto noPoster = [&] { sheet.options().select(Feature::PosterPrinting, 0); };
    PrivateDevmode& settings = sheet.workingSettings;
    if (BIsPaperBeyondActualRange(sheet, lists)) {
        if (!sheet.largePaperScaling) {
            // Scaled to the paper that is really printed.
            if (BIsLargePaperSelected(sheet) && sheet.largePaperNumber)
                settings.fitPaperSize = sheet.largePaperNumber;
            settings.fitToPaper = settings.scaleToFit = 1;
        }
        if (!settings.booklet) settings.pagesPerSheetCode = 1;
        noPoster();
    }
    if (BIsBannerPaperSelected(sheet) || BIsBorderlessPaperSelected(sheet)) {
        const auto paper = sheet.options().option(Feature::PaperSize);
        if (paper && paper->find(u"HAGAKI") != paper->npos) settings.pagesPerSheetCode = 1;
        noPoster();
    }
    settings.orientation = orientationOf(sheet.options());
}

void VTurnOffPosterPrinting(CZVUiContext& sheet, bool removeWatermark, std::u16string_view noWatermark,
                            HWND tilesButton) {
    if (removeWatermark) {
        sheet.workingSettings.watermarkOn = sheet.workingSettings.firstPageOnly = 0;
        copyText(sheet.workingSettings.watermark.name, noWatermark);
        copyText(sheet.workingSettings.watermark.text, noWatermark);
        return;
    }
    sheet.options().select(Feature::PosterPrinting, 0);
    sheet.workingSettings.pagesPerSheetCode = 1;
    sheet.posterOff = true;
    if (tilesButton) EnableWindow(tilesButton, FALSE);
}
