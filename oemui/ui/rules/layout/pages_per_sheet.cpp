/*
 * Applies a choice of pages per sheet, booklet or poster to the settings and the driver's items.
 * For pages and booklets the settings change first, because `pagesPerSheetOption` works out the
 * item's place from them. `VApplyPagesPerSheetRule` brings the item in line with settings that are
 * already there.
 */
#include "rules/layout/pages_per_sheet.h"

#include <algorithm>

#include "printer/printer_facts.h"
#include "rules/excluded.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/margin_options.h"
#include "rules/layout/page_order.h"
#include "rules/layout/poster.h"
#include "rules/layout/two_sided.h"
#include "rules/layout/two_sided_choice.h"
#include "rules/paper/large_paper.h"
#include "settings/settings_codes.h"

void choosePagesPerSheet(CZVUiContext& sheet, int code) {
    PrivateDevmode& settings = sheet.workingSettings;
    if (code != kBookletCode) dropBooklet(sheet);
    // A booklet that is still there keeps its own pages.
    if (settings.booklet) return;
    // One page per side takes back a poster as well.
    if (code == 1) {
        dropPoster(sheet);
        return dropPages(sheet);
    }
    settings.pagesPerSheetCode = code;
    settings.scaleToFit = 0;  // only single pages fill their paper
    sheet.options().selectById(DMPUB_NUP, pagesPerSheetOption(sheet));
    settleBinding(sheet);
}

void chooseBooklet(CZVUiContext& sheet, int booklet) {
    PrivateDevmode& settings = sheet.workingSettings;
    if (booklet == 0) return dropBooklet(sheet);
    // A booklet needs both sides, so they are chosen before it is noted.
    if (!hasBothSides(settings)) chooseBothSides(sheet, true);
    settings.booklet = booklet;
    settings.pagesPerSheetCode = kBookletCode;
    settings.pageOrderIndex = settings.pageBorders = 0;  // it has its own, and none
    if (settings.fitToPaper) settings.scaleToFit = 1;
    sheet.options().selectById(DMPUB_NUP, pagesPerSheetOption(sheet));
    settleBinding(sheet);
    exclude(sheet, Feature::AutoDuplexScaling, 0);  // pages meet at the fold
    reportMargins(sheet);
}

void choosePoster(CZVUiContext& sheet, int option) {
    sheet.options().select(Feature::PosterPrinting, 1);
    sheet.options().select(posterSizes(sheet), option);
    std::ranges::fill(sheet.workingSettings.posterTiles, 1);  // each size has its own
    VSetPageOrder(sheet, 0);
}

int pagesPerSheetOption(const CZVUiContext& sheet) {
    const PrivateDevmode& settings = sheet.workingSettings;
    // A PostScript driver that makes booklets by itself doesn't wait for the paper to be turned.
    const bool byHand = pdlOf(sheet) == kPostScript && settings.manualTwoSided == 1;
    // A booklet turned by hand on PostScript gets place 0.
    return settings.booklet && byHand ? 0 : pagesPerSheetItem(settings);
}

void VApplyPagesPerSheetRule(CZVUiContext& sheet) {
    if (!sheet.core || !sheet.core->poemuiobj || !sheet.core->pPublicDM || !sheet.storedSettings()) return;
    PrivateDevmode& settings = sheet.workingSettings;
    // This must precede the next line, which reads the code. Booklets are exempt.
    if (!settings.booklet && isPaperTooLarge(sheet)) settings.pagesPerSheetCode = 1;
    const int index = pagesPerSheetOption(sheet);
    sheet.options().selectById(DMPUB_NUP, index);
    // The sides are synced just when the booklet's place was selected, not when a booklet got
    // place 0.
    if (index == kBookletIndex) BSyncDuplexItem(sheet);
}
