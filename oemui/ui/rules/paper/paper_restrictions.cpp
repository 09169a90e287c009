#include "rules/paper/paper_restrictions.h"

#include "rules/layout/layout_choices.h"
#include "rules/layout/layout_rules.h"
#include "rules/paper/large_paper.h"
#include "rules/paper/paper_rules.h"

void VApplyPaperSizeRestrictions(CZVUiContext& sheet) {
    if (!sheet.options().findById(DMPUB_FORMNAME)) return;
    if (isPaperTooLarge(sheet)) {
        PrivateDevmode& settings = sheet.workingSettings;
        dropPoster(sheet);
        dropPages(sheet);
        // A smaller paper that somebody chose stays.
        if (!settings.fitToPaper) BIsLargePaperSelected(sheet);
        settings.fitToPaper = settings.scaleToFit = 1;
    }
    const bool isBanner = BIsBannerPaperSelected(sheet);
    if (isBanner || BIsBorderlessPaperSelected(sheet)) makeRoomFor(sheet, LayoutChoice::SpecialPaper);
    if (isBanner) VSetPageOrder(sheet, 1);
}
