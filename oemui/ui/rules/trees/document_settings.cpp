// Carries what a person chose in the document's tree into the settings, and the settings into the DEVMODE.
#include "options/feature_tests.h"
#include "rules/document_options.h"
#include "rules/layout/layout_rules.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/paper_rules.h"
#include "rules/trees/tree_rules.h"
#include "settings/settings_codes.h"

void takeOver(CZVUiContext& sheet, const OPTITEM& chosen) {
    PrivateDevmode& settings = sheet.workingSettings;
    switch (chosen.DMPubID) {
        case DMPUB_DUPLEX:
            settings.duplex = chosen.Sel == 1   ? short{DMDUP_VERTICAL}
                              : chosen.Sel == 2 ? short{DMDUP_HORIZONTAL}
                                                : short{DMDUP_SIMPLEX};
            break;
        case DMPUB_NUP:
            settings.booklet = chosen.Sel == kBookletIndex ? std::max(settings.booklet, 1) : 0;
            settings.pagesPerSheetCode = pagesPerSheetCode(chosen.Sel);
            break;
        case DMPUB_COLOR:
            settings.grayscale = chosen.Sel == 0;
            break;
        case kOwnOrientation:
        case kOwnPageOrder:
            VSyncPageOrderAndOrientation(sheet);
            [[fallthrough]];
        case DMPUB_ORIENTATION:
        case DMPUB_PAGEORDER: {
            const OPTITEM* const order = sheet.options().findById(DMPUB_PAGEORDER);
            settings.orientation = orientationOf(sheet.options());
            settings.pageOrder = order && order->Sel == 1;
            break;
        }
        default:
            if (!isFeature(&chosen, Feature::PrintOnBothSidesManually)) break;
            settings.manualTwoSided = chosen.Sel == 1;
            settings.duplex =
                chosen.Sel == 1 ? std::max(settings.duplex, short{DMDUP_VERTICAL}) : short{DMDUP_SIMPLEX};
            break;
    }
}

void VShowGrayscale(const CZVUiContext& sheet) {
    const int colour = sheet.workingSettings.grayscale ? 0 : 1;
    sheet.options().selectById(DMPUB_COLOR, 0, colour);
    sheet.options().select(Feature::ColorMode, colour);
    sheet.options().select(Feature::ColorasGray, 1 - colour);
}

static void chooseOneSide(PrivateDevmode& settings) {
    settings.duplex = DMDUP_SIMPLEX;
    settings.flipPagesUp = 0;
    if (settings.booklet) settings.booklet = settings.fitToPaper = 0;
}

bool BApplyDocumentTreeToSettings(CZVUiContext& sheet) {
    PrivateDevmode* const stored = sheet.storedSettings();
    PrivateDevmode& settings = sheet.workingSettings;
    if (!stored || !sheet.core->pPublicDM) return false;
    DEVMODEW& devmode = *sheet.core->pPublicDM;
    BApplyChangeRules(sheet);
    VShowGrayscale(sheet);
    devmode.dmColor = settings.grayscale ? DMCOLOR_MONOCHROME : DMCOLOR_COLOR;

    const bool byHand = BIsManualDuplexAvailable(sheet);
    if (const OPTITEM* const sides = sheet.options().findById(DMPUB_DUPLEX)) {
        if (sides->Sel != 0)
            takeOver(sheet, *sides);
        else if (!byHand)
            chooseOneSide(settings);
    }
    const OPTITEM* const manual = sheet.options().find(Feature::PrintOnBothSidesManually);
    if (byHand && settings.manualTwoSided == 1 && manual && manual->Sel == 0) {
        settings.manualTwoSided = 0;
        chooseOneSide(settings);
    }
    const OPTITEM* const straight = sheet.options().find(Feature::StraightPaperPath);
    if (straight && straight->Sel == 0) settings.straightPaperPath = 0;

    if (!sheet.papers || sheet.papers->mediaTypes.empty()) return false;
    const OPTITEM* const media = sheet.options().findById(DMPUB_MEDIATYPE);
    if (media && media->Sel >= 0 && static_cast<std::size_t>(media->Sel) < sheet.papers->mediaTypes.size()) {
        const auto medium =
            static_cast<std::int32_t>(sheet.papers->mediaTypes[static_cast<std::size_t>(media->Sel)]);
        settings.otherPages.media = stored->otherPages.media = medium;
    }
    if (const auto size = sheet.papers->sizeOf(devmode.dmPaperSize)) {
        devmode.dmPaperWidth = static_cast<short>(size->x);
        devmode.dmPaperLength = static_cast<short>(size->y);
    }
    settings.paperSize = devmode.dmPaperSize;
    settings.paperLength = devmode.dmPaperLength;
    settings.paperWidth = devmode.dmPaperWidth;
    // 0 would leave it to the application, which nobody can choose here.
    if (const auto limit = sheet.options().option(Feature::ZV16BitAppCompatibility))
        settings.resolutionLimit = stored->resolutionLimit = equalNoCase(*limit, u"Disabled") ? 2 : 1;
    VApplyPagesPerSheetRule(sheet, *sheet.papers);
    VStoreDocumentItemsInSettings(sheet);
    VCopyWorkingLayoutToDevmode(sheet);
    return true;
}

void VCopyWorkingLayoutToDevmode(CZVUiContext& sheet) {
    PrivateDevmode* const stored = sheet.storedSettings();
    if (!stored) return;
    VSyncPaperSizeWithDeviceList(sheet);
    const PrivateDevmode& settings = sheet.workingSettings;
    if (pdlOf(sheet) == kPostScript) stored->general2 = settings.general2;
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
