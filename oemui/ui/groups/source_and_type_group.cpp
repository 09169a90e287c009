/*
 * Offers the source and the type of the paper for the pages that are shown. The rows are copied
 * into a table of the group's own, since wide printers get other texts. After a choice, each list
 * has its own follow-up, and the one for the type also needs the type that was set before, which
 * mayChoose keeps. Leaving the page notes the derived paper.
 */
#include "groups/source_and_type_group.h"

#include "resources/group_controls.h"
#include "rules/feature_questions.h"
#include "rules/paper/page_papers.h"
#include "rules/paper/paper_choice.h"
#include "rules/paper/user_media.h"

namespace {
using Sheet = const CZVUiContext&;

/// Of two sources one is a choice of the printer's.
bool offersSources(Sheet sheet) {
    // Pages with paper of their own get the list even on a printer without several sources. Pages
    // from the feeder never do.
    const PagePaper& pages = shownPages(sheet);
    return takePaper(sheet, pages) && !pages.feeder &&
           (havePagesOwnPaper(sheet) || BHasSeveralPaperSources(sheet));
}

constexpr Feature kOfRolls[] = {Feature::SaveRollPaper, Feature::DisableAutoCutter,
                                Feature::RemoveMarginsBetweenPages, Feature::Autorotate};

/// Pages and covers may have paper of their own; then the lists are for those that are chosen.
constexpr SettingRow kRows[] = {
    {.control = IDC_CBO_MEDIA_SOURCE_IS,
     .label = IDC_STA_MEDIA_SOURCE_IS,
     .text = 6192,
     .item = DMPUB_DEFSOURCE,
     .onlyPossible = true,
     .givingWay = kOfRolls,
     .applies = offersSources,
     .lock = u"InputBin",
     .hasChanged = havePapersChanged,
     .help = 14025},
    {.control = IDC_CBO_MEDIA_TYPE_IS,
     .label = IDC_STA_MEDIA_TYPE_IS,
     .text = 6191,
     .item = DMPUB_MEDIATYPE,
     .applies = [](Sheet sheet) { return takePaper(sheet, shownPages(sheet)); },
     .isEnabled = [](Sheet sheet) { return !shownPages(sheet).feeder; },
     .lock = u"MediaType",
     .hasChanged = havePapersChanged,
     .macro = kMacrosOfFeature},
};
constexpr int kWideTexts[] = {5331, 5308};
}  // namespace

SourceAndTypeGroup::SourceAndTypeGroup(SettingsDialog& owner)
    : SettingsGroup(owner), table(std::begin(kRows), std::end(kRows)) {
    if (!BIsPlotvanePrinter(sheet)) return;
    // Texts go by position, so kWideTexts needs the order and the length of kRows: 5331 replaces
    // 6192 for the source, and 5308 replaces 6191 for the type.
    for (std::size_t i = 0; i < table.size(); ++i) table[i].text = kWideTexts[i];
}

bool SourceAndTypeGroup::mayChoose(const SettingRow& row, int) {
    // Read here because applyMediaChoice runs after the change, when the options already hold the
    // new type.
    if (row.control == IDC_CBO_MEDIA_TYPE_IS)
        previous = sheet.options().option(Feature::MediaType).value_or(u"");
    return true;
}

void SourceAndTypeGroup::onChosen(const SettingRow& row) {
    if (row.control == IDC_CBO_MEDIA_SOURCE_IS) applySourceChoice(sheet);
    if (row.control == IDC_CBO_MEDIA_TYPE_IS) applyMediaChoice(sheet, previous);
}

void SourceAndTypeGroup::onLeave() {
    noteDerivedPaper(sheet);
}
