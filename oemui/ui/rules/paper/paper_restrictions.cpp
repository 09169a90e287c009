/*
 * Fits a paper that is too large to the largest one the printer takes, and undoes that fit when
 * the paper no longer needs it.
 */
#include "rules/paper/paper_restrictions.h"

#include "rules/layout/layout_choices.h"
#include "rules/layout/margin_options.h"
#include "rules/layout/page_order.h"
#include "rules/paper/large_paper.h"
#include "rules/paper/paper_rules.h"

void VApplyPaperSizeRestrictions(CZVUiContext& sheet) {
    if (!sheet.options().findById(DMPUB_FORMNAME)) return;
    restoreMargins(sheet);
    makeRoomForPaper(sheet);
    PrivateDevmode& settings = sheet.workingSettings;
    // A width of zero stands for a paper that needs no scaling.
    const SIZE largest = isPaperTooLarge(sheet) ? largestPaper(sheet).value_or(SIZE{}) : SIZE{};
    if (largest.cx > 0) {
        // A smaller paper that somebody chose stays.
        if (!settings.fitToPaper) BIsLargePaperSelected(sheet);
        settings.fitToPaper = settings.scaleToFit = 1;
    } else if (settings.largestWidth > 0) {
        dropFit(sheet);  // it was for the paper before
    }
    // Stored even when zero: the next call tells by it whether there is a fit to undo.
    settings.largestWidth = largest.cx;
    settings.largestLength = largest.cy;
    if (BIsBannerPaperSelected(sheet)) VSetPageOrder(sheet, 1);
}
