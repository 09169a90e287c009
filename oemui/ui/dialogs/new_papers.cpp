/*
 * Adds up to two entries of its own to the list of paper types: one starts an outside program for
 * making papers, the other fetches new ones. addEntries offers them and act receives the chosen
 * number. mayBeMore links the two, as the second entry appears once the program has been started.
 */
#include "dialogs/new_papers.h"

#include "device/colour_utility.h"
#include "device/outside_programs.h"
#include "dialogs/new_paper_note.h"
#include "rules/auto_configuration.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "rules/recent_papers.h"

namespace {
constexpr int kAddText = 5634, kRefreshText = 5768;
enum : int { kAddEntry = -3, kRefreshEntry = -4 };
}  // namespace

NewPapers::NewPapers(CZVUiContext& shared)
    : sheet(shared),
      isOffered(shared.core && BIsPlotvanePrinter(shared) &&
                addPaperCommandLine(shared.core->hPrinter).has_value()) {}

void NewPapers::addEntries(const SettingRow& row, ListEntries& entries) const {
    if (row.item != DMPUB_MEDIATYPE || !isOffered) return;
    entries.push_back({sheet.text(kAddText) + u"...", kAddEntry});
    if (mayBeMore) entries.push_back({sheet.text(kRefreshText), kRefreshEntry});
}

void NewPapers::act(int entry, HWND owner) {
    if (entry == kAddEntry) make(owner);
    if (entry == kRefreshEntry) fetch();
}

/// The utility goes on beside the sheet.
void NewPapers::make(HWND owner) {
    if (!CZVAddCustomMediaDlg(sheet).open(owner)) return;
    // Relies on core being set, which isOffered made sure of before the entry was added.
    const auto line = addPaperCommandLine(sheet.core->hPrinter);
    if (line && BLaunchHelperProgram(*line)) mayBeMore = true;
}

void NewPapers::fetch() {
    if (sheet.description && sheet.description->isLoaded())
        sheet.description->runMacro(u"macro_pop_up_Refresh_Custom_Paperlist", sheet.core);
    const auto papers = nameNewPapers(sheet);
    for (const std::u16string& paper : papers) VRememberMediaType(sheet, paper);
    if (sheet.papersChanged) sheet.papersChanged();
    // Finding nothing keeps the refresh entry for another try; finding a paper removes it.
    mayBeMore = papers.empty();  // the utility may still be at work
}
