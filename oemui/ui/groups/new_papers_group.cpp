/*
 * Adds up to two entries to the list of paper types: one starts a utility for adding paper, the
 * other fetches what it made. The command line looked for at construction decides whether either
 * is offered. Starting the utility turns the second entry on, and a fetch that finds papers turns
 * it off again.
 */
#include "groups/new_papers_group.h"

#include "device/colour_utility.h"
#include "device/outside_programs.h"
#include "dialogs/add_custom_media_dialog.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "rules/paper/recent_papers.h"
#include "rules/paper/user_media.h"

static constexpr int kAddText = 5634, kRefreshText = 5768;

NewPapersGroup::NewPapersGroup(SettingsDialog& owner)
    : SettingsGroup(owner), isOffered(utility().has_value()) {}

std::optional<std::u16string> NewPapersGroup::utility() const {
    if (!sheet.core) return {};
    if (BIsPlotvanePrinter(sheet)) return addPaperCommandLine(sheet.core->hPrinter);
    return takesOwnMedia(sheet) ? addOwnPaperCommandLine() : std::nullopt;
}

void NewPapersGroup::changeEntries(const SettingRow& row, ListEntries& entries) const {
    if (row.item != DMPUB_MEDIATYPE || !isOffered) return;
    entries.push_back({sheet.text(kAddText) + u"...", kAddPaperEntry});
    if (mayBeMore) entries.push_back({sheet.text(kRefreshText), kRefreshPapersEntry});
}

void NewPapersGroup::onOwnEntry(const SettingRow&, int value) {
    if (value == kAddPaperEntry) make();
    if (value == kRefreshPapersEntry) fetch();
}

/// The utility goes on beside the sheet.
void NewPapersGroup::make() {
    // A dialog comes first on these printers, and a false result from it ends the matter before
    // anything is started.
    if (BIsPlotvanePrinter(sheet) && !CZVAddCustomMediaDlg(sheet).open(window())) return;
    const auto line = utility();
    // The command line is worked out afresh, and the fetch entry appears only after a launch that
    // succeeded.
    if (line && BLaunchHelperProgram(*line)) mayBeMore = true;
}

void NewPapersGroup::fetch() {
    runMacro(sheet, u"macro_pop_up_Refresh_Custom_Paperlist");
    const auto papers = BIsPlotvanePrinter(sheet) ? nameNewPapers(sheet) : nameOwnMedia(sheet);
    for (const std::u16string& paper : papers) VRememberMediaType(sheet, paper);
    if (sheet.papersChanged) sheet.papersChanged();
    mayBeMore = papers.empty();  // the utility may still be at work
}
