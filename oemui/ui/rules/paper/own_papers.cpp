/*
 * Settles conflicts between the paper of single pages and what the document has in common.
 * fitDocumentToOwnPapers gives way in steps: first borderless printing, then the pages' own paper,
 * then the second side. The last two steps are also entry points of their own, for choices that
 * can upset only those. A message appears only after something was changed.
 */
#include "rules/paper/own_papers.h"

#include "options/trial_choice.h"
#include "rules/feature_questions.h"
#include "rules/finishing/finishing.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/page_papers.h"
#include "rules/paper/paper_choice.h"
#include "rules/paper/paper_rules.h"

namespace {
/// What is locked doesn't give way: the choice will be taken back, with a word of its own.
void tell(const CZVUiContext& sheet, int text, const WCHAR* changed) {
    constexpr int kTitle = 9300;
    if (BIsSettingLocked(sheet.core->hPrinter, changed)) return;
    MessageBoxW(GetForegroundWindow(), sheet.text(text).c_str(), sheet.text(kTitle).c_str(),
                MB_OK | MB_ICONINFORMATION);
}

/// Whether the paper type of the shown pages comes in the document's size.
bool suitsSize(const CZVUiContext& sheet) {
    const OptionItems options = sheet.options();
    // Conflicts are read with one side tried, so those that come from printing both sides don't
    // count here; fitSidesToOwnPapers deals with them. The object needs its name: a temporary
    // would be gone before the return statement.
    const TrialChoice oneSide(options, options.findById(DMPUB_DUPLEX), 0);
    // The two clash with each other only if both are marked; a mark on one alone has another
    // cause.
    return !isInConflict(options.findById(DMPUB_MEDIATYPE)) ||
           !isInConflict(options.findById(DMPUB_FORMNAME));
}
}  // namespace

void fitDocumentToOwnPapers(CZVUiContext& sheet) {
    constexpr int kMargins = 9318;
    fitFaceToPaper(sheet);
    if (!havePagesOwnPaper(sheet)) return;
    if (!suitsSize(sheet) && BIsBorderlessPaperSelected(sheet)) {
        applyBorderlessChoice(sheet, false);
        tell(sheet, kMargins, u"PaperSize");
    }
    fitOwnPapersToSize(sheet);
    fitSidesToOwnPapers(sheet);
}

void fitOwnPapersToSize(CZVUiContext& sheet) {
    constexpr int kOtherType = 9319;
    // Remembered over the whole loop, so that several replaced papers give one message.
    bool isChanged = false;
    forEachPaper(sheet, [&] {
        // The other pages have the document's paper already, so there is nothing to replace it
        // with.
        if (shownPages(sheet).kind == PageKind::Other || suitsSize(sheet)) return;
        useDocumentsPaper(sheet);
        isChanged = true;
    });
    if (isChanged) tell(sheet, kOtherType, u"MediaType");
}

void fitSidesToOwnPapers(CZVUiContext& sheet) {
    constexpr int kOneSide = 9317;
    if (dropSidesForOwnPapers(sheet)) tell(sheet, kOneSide, u"Duplex");
}
