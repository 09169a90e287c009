// Carries what a person chose in the document's tree into the settings, and the settings into the DEVMODE.
#include "frame/czv_ui_context.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"

static constexpr int kBookletIndex = 6;

void CZVUiContext::takeOver(const OPTITEM& chosen) {
    PrivateDevmode& settings = workingSettings;
    switch (chosen.DMPubID) {
        case DMPUB_DUPLEX:
            settings.duplex = chosen.Sel == 1   ? short{DMDUP_VERTICAL}
                              : chosen.Sel == 2 ? short{DMDUP_HORIZONTAL}
                                                : short{DMDUP_SIMPLEX};
            break;
        case DMPUB_NUP:
            settings.booklet = chosen.Sel == kBookletIndex ? std::max(settings.booklet, 1) : 0;
            settings.pagesPerSheetCode = IIndexToPagesPerSheet(chosen.Sel);
            break;
        case DMPUB_COLOR:
            settings.grayscale = chosen.Sel == 0;
            break;
        default:
            break;
    }
}

void CZVUiContext::VShowGrayscale() const {
    const int colour = workingSettings.grayscale ? 0 : 1;
    options().selectById(DMPUB_COLOR, 0, colour);
    options().select(u"ColorMode", colour, kDocumentSheet);
    options().select(u"ZVColorasGray", 1 - colour, kDocumentSheet);
}

static void chooseOneSide(PrivateDevmode& settings) {
    settings.duplex = DMDUP_SIMPLEX;
    settings.flipPagesUp = 0;
    if (settings.booklet) settings.booklet = settings.fitToPaper = 0;
}

BOOL CZVUiContext::BApplyDocumentTreeToSettings() {
    PrivateDevmode* const stored = storedSettings();
    PrivateDevmode& settings = workingSettings;
    if (!stored || !block->pPublicDM) return FALSE;
    DEVMODEW& devmode = *block->pPublicDM;
    BApplyChangeRules();
    VShowGrayscale();
    devmode.dmColor = settings.grayscale ? DMCOLOR_MONOCHROME : DMCOLOR_COLOR;

    OPTITEM* item;
    const bool byHand = BIsManualDuplexAvailable();
    if (options().findById(DMPUB_DUPLEX, 0, item) == kOptionDone) {
        if (item->Sel != 0)
            takeOver(*item);
        else if (!byHand)
            chooseOneSide(settings);
    }
    if (byHand && settings.manualTwoSided == 1 &&
        options().find(keywordOf(DriverFeature::ManualTwoSided, *this), item) == kOptionDone &&
        item->Sel == 0) {
        settings.manualTwoSided = 0;
        chooseOneSide(settings);
    }
    if (options().find(u"ZVStraightPaperPath", item) == kOptionDone && item->Sel == 0)
        settings.straightPaperPath = 0;

    if (!papers || papers->mediaTypes.empty()) return FALSE;
    if (options().findById(DMPUB_MEDIATYPE, 0, item) == kOptionDone && item->Sel >= 0 &&
        static_cast<std::size_t>(item->Sel) < papers->mediaTypes.size()) {
        const auto medium =
            static_cast<std::int32_t>(papers->mediaTypes[static_cast<std::size_t>(item->Sel)]);
        settings.otherPages.media = stored->otherPages.media = medium;
    }
    if (const auto size = papers->sizeOf(devmode.dmPaperSize)) {
        devmode.dmPaperWidth = static_cast<short>(size->x);
        devmode.dmPaperLength = static_cast<short>(size->y);
    }
    settings.paperSize = devmode.dmPaperSize;
    settings.paperLength = devmode.dmPaperLength;
    settings.paperWidth = devmode.dmPaperWidth;
    // 0 would leave it to the application, which nobody can choose here.
    if (const auto limit = options().option(u"ZV16BitAppCompatibility"))
        settings.resolutionLimit = stored->resolutionLimit = equalNoCase(*limit, u"Disabled") ? 2 : 1;
    VApplyPagesPerSheetRule(*papers);
    VCopyWorkingLayoutToDevmode();
    return TRUE;
}

void CZVUiContext::VCopyWorkingLayoutToDevmode() {
    PrivateDevmode* const stored = storedSettings();
    if (!stored) return;
    VSyncPaperSizeWithDeviceList();
    const PrivateDevmode& settings = workingSettings;
    if (pdlOf(*this) == kPostScript) stored->general2 = settings.general2;
    stored->orientation = settings.orientation;
    stored->duplex = settings.duplex;
    stored->pageOrder = settings.pageOrder;
    stored->booklet = settings.booklet;
    stored->pagesPerSheetCode = settings.pagesPerSheetCode;
    stored->manualTwoSided = settings.manualTwoSided;
    stored->fitPaperSize = settings.fitPaperSize;
    stored->fitToPaper = settings.fitToPaper;
    stored->scaleToFit = settings.scaleToFit;
    stored->grayscale = settings.grayscale;
    stored->paperSize = settings.paperSize;
    stored->paperLength = settings.paperLength;
    stored->paperWidth = settings.paperWidth;
}
