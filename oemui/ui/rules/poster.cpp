// Posters: one page spread over many sheets.
#include "frame/czv_ui_context.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"

static constexpr WCHAR kSimplifiedPoster[] = u"ZVPosterPrintingOptionSUI";

// In the simplified sheet its own poster feature decides alone. Elsewhere both poster features
// must exist, and the spooling mode must be the one with all layout functions.
BOOL CZVUiContext::BIsPosterPrintingAvailable() const {
    if (exists(options(), u"ZVSimplifiedUI")) return exists(options(), kSimplifiedPoster);
    return exists(options(), u"ZVPosterPrinting") && exists(options(), u"ZVPosterPrintingOption") &&
           workingSettings.spoolingMode == kAllLayoutFunctions;
}

// The simplified sheet has one feature whose option 0 means no poster, so its option 1 yields size
// 0 before clamping. The full sheet has a separate switch, and its size option is taken as it is.
// On FALSE the size is not written.
BOOL CZVUiContext::BGetPosterSelection(int* size) const {
    OPTITEM* item;
    const bool simplified = exists(options(), u"ZVSimplifiedUI");
    if (!simplified) {
        const auto on = options().option(u"ZVPosterPrinting");
        if (!on || !equalNoCase(*on, u"TRUE")) return FALSE;
    }
    if (options().find(simplified ? kSimplifiedPoster : u"ZVPosterPrintingOption", item) != kOptionDone ||
        (simplified && item->Sel == 0))
        return FALSE;
    *size = IClampSelection(simplified ? item->Sel - 1 : item->Sel);
    return TRUE;
}

// Paper beyond the real range, banners and borderless paper all turn the poster off. The first
// case also fits the page to the paper, unless large paper has its own scaling, and goes back to
// code 1 for pages per sheet, except in a booklet.
void CZVUiContext::VCheckPosterAgainstPaper(const PaperListCache& lists) {
    const auto noPoster = [&] { options().select(u"ZVPosterPrinting", 0, kDocumentSheet); };
    PrivateDevmode& settings = workingSettings;
    if (BIsPaperBeyondActualRange(lists)) {
        if (!largePaperScaling) {
            // Scaled to the paper that is really printed.
            if (BIsLargePaperSelected() && largePaperNumber) settings.fitPaperSize = largePaperNumber;
            settings.fitToPaper = settings.scaleToFit = 1;
        }
        if (!settings.booklet) settings.pagesPerSheetCode = 1;
        noPoster();
    }
    if (BIsBannerPaperSelected() || BIsBorderlessPaperSelected()) {
        const auto paper = options().option(u"PaperSize");
        if (paper && paper->find(u"HAGAKI") != paper->npos) settings.pagesPerSheetCode = 1;
        noPoster();
    }
    // Read last and in every case, after the options may have been changed above.
    settings.orientation = orientationOf(options());
}

// Does one of two things. With removeWatermark it clears the watermark and returns, leaving the
// poster options alone. Otherwise it turns the poster off, resets the pages per sheet, and
// disables the button if there is one.
void CZVUiContext::VTurnOffPosterPrinting(BOOL removeWatermark, const WCHAR* noWatermark, HWND tilesButton) {
    if (removeWatermark) {
        workingSettings.watermarkOn = workingSettings.firstPageOnly = 0;
        copyText(workingSettings.watermark.name, textAt(noWatermark));
        copyText(workingSettings.watermark.text, textAt(noWatermark));
        return;
    }
    options().select(u"ZVPosterPrinting", 0, kDocumentSheet);
    workingSettings.pagesPerSheetCode = 1;
    posterOff = true;
    if (tilesButton) EnableWindow(tilesButton, FALSE);
}
