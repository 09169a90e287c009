#include "rules/paper/paper_restrictions.h"

#include "rules/layout/layout_rules.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/large_paper.h"
#include "rules/paper/paper_rules.h"

namespace {
void resetLayout(CZVUiContext& sheet) {
    PrivateDevmode& settings = sheet.workingSettings;
    const auto paper = sheet.options().option(Feature::PaperSize);
    // Postcards have an address side: people print both, and fold them.
    if (!paper || paper->find(u"HAGAKI") == std::u16string::npos) {
        settings.booklet = 0;
        settings.duplex = DMDUP_SIMPLEX;
        settings.pagesPerSheetCode = 1;
    }
    settings.fitToPaper = settings.scaleToFit = 0;
    settings.scalePercent = 100;
    sheet.options().select(Feature::PosterPrinting, 0);
    sheet.options().selectById(DMPUB_DUPLEX, 0, 0);
    BSyncDuplexItem(sheet);
}
}  // namespace

void VApplyPaperSizeRestrictions(CZVUiContext& sheet) {
    if (!sheet.options().findById(DMPUB_FORMNAME)) return;
    if (sheet.papers && BIsPaperBeyondActualRange(sheet, *sheet.papers)) {
        PrivateDevmode& settings = sheet.workingSettings;
        settings.fitToPaper = settings.scaleToFit = 1;
        if (!settings.booklet) settings.pagesPerSheetCode = 1;
        sheet.options().select(Feature::PosterPrinting, 0);
    }
    const bool isBanner = BIsBannerPaperSelected(sheet);
    if (isBanner || BIsBorderlessPaperSelected(sheet)) resetLayout(sheet);
    if (isBanner) VSetPageOrder(sheet, 1);
}
