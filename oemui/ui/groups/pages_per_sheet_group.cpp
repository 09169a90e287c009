/*
 * Builds the controls for booklets, pages per sheet, poster tiles, page borders and page order.
 * One list serves both pages and posters: values below 100 are codes for pages, those from 100 up
 * are places among the poster sizes. Reading, choosing and filling that list must keep to the same
 * split. Small tests on the sheet decide what is shown and what is enabled.
 */
#include "groups/pages_per_sheet_group.h"

#include <algorithm>

#include "resources/group_controls.h"
#include "rules/feature_questions.h"
#include "rules/layout/pages_per_sheet.h"
#include "rules/layout/poster.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/disc_media.h"

namespace {
using Sheet = const CZVUiContext&;

/// In the list, behind the codes for several pages: the places of the driver's poster sizes.
constexpr int kFirstPoster = 100;

/// The simplified interface has them in the tree of options.
bool arePostersInList(Sheet sheet) {
    // Where posterSizes names another feature, the list keeps to the page codes.
    return posterSizes(sheet) == Feature::PosterPrintingOption && BIsPosterPrintingAvailable(sheet);
}

std::optional<int> pagesOrPoster(Sheet sheet) {
    if (!arePostersInList(sheet) || !BGetPosterSelection(sheet))
        return sheet.workingSettings.pagesPerSheetCode;
    // The third size, at index 2, becomes 102, and choosePagesOrPoster takes the 100 off again;
    // with no index found the first size is reported.
    return kFirstPoster + sheet.options().selectedIndex(posterSizes(sheet)).value_or(0);
}
void choosePagesOrPoster(CZVUiContext& sheet, int value) {
    if (value < kFirstPoster)
        choosePagesPerSheet(sheet, value);
    else
        choosePoster(sheet, value - kFirstPoster);
}

/// Drawings fill their sheet.
bool isLaidOutHere(Sheet sheet) {
    return sheet.workingSettings.spoolingMode != kNoLayoutFunctions && pdlOf(sheet) != kPlotterLanguage &&
           !exists(sheet.options(), Feature::NoNUP);
}
bool hasAllFunctions(Sheet sheet) {
    return isLaidOutHere(sheet) && sheet.workingSettings.spoolingMode == kAllLayoutFunctions;
}
bool hasSeveralPages(Sheet sheet) {
    // A booklet turns borders and order off even when the code differs from 1.
    return sheet.workingSettings.pagesPerSheetCode != 1 && !sheet.workingSettings.booklet;
}
bool areBookletsOffered(Sheet sheet) {
    // A booklet needs both sides of the paper, turned by a duplex unit or by hand.
    return BIsBookletAvailable(sheet) && sheet.workingSettings.spoolingMode != kNoLayoutFunctions &&
           (BIsDuplexUnitInstalled(sheet) || BIsManualDuplexAvailable(sheet));
}
bool haveTilesChanged(Sheet sheet) {
    const PrivateDevmode* const stored = sheet.storedSettings();
    // Without stored settings there is nothing to compare with, so nothing counts as changed.
    return stored && !std::ranges::equal(sheet.workingSettings.posterTiles, stored->posterTiles);
}

constexpr ListChoice kBooklets[] = {{0, 763}, {1, 764}, {2, 765}};
constexpr ListChoice kPages[] = {{1, 3300}, {2, 3301}, {3, 3302}, {4, 3303}, {5, 3304}, {6, 3305}};
constexpr ListChoice kOrders[] = {{0, 700}, {1, 701}, {2, 702}, {3, 703}};
constexpr Feature kPosters[] = {Feature::PosterPrinting, Feature::PosterPrintingOption};

constexpr SettingRow kRows[] = {
    {.control = IDC_CBO_BOOKLET_PRINTING,
     .label = IDC_STA_BOOKLET,
     .text = 818,
     .field = &PrivateDevmode::booklet,
     .choose = chooseBooklet,
     .choices = kBooklets,
     .isShown = areBookletsOffered,
     .isEnabled = hasBothSides,
     .lock = u"BookletPrintingChoice",
     .help = 15252},
    {.control = IDC_CBO_PAGES_PER_SHEET,
     .label = IDC_STA_PAGES_PER_SHEET,
     .textFor = [](Sheet sheet) { return arePostersInList(sheet) ? RowText(3091) : RowText(815); },
     .item = DMPUB_NUP,
     .alsoShows = kPosters,
     .read = pagesOrPoster,
     .choose = choosePagesOrPoster,
     .choices = kPages,
     .isShown = isLaidOutHere,
     .isEnabled = [](Sheet sheet) { return !isForDisc(sheet); },
     .lock = u"NUpChoice",
     .help = 14051},
    {.control = IDC_BTN_SELECT_TILES,
     .text = 3324,
     .kind = RowKind::Button,
     .needs = Feature::TilingSelection,
     .isShown = BIsPosterPrintingAvailable,
     .isEnabled = [](Sheet sheet) { return BGetPosterSelection(sheet).has_value(); },
     .hasChanged = haveTilesChanged,
     .help = 15289},
    {.control = IDC_CHK_PAGE_BORDER,
     .text = 816,
     .kind = RowKind::Check,
     .field = &PrivateDevmode::pageBorders,
     .isShown = hasAllFunctions,
     .isEnabled = hasSeveralPages,
     .lock = u"NUpBordersChoice",
     .help = 14064},
    {.control = IDC_CBO_PAGE_ORDER,
     .label = IDC_STA_PAGE_ORDER,
     .text = 817,
     .field = &PrivateDevmode::pageOrderIndex,
     .choices = kOrders,
     .isShown = hasAllFunctions,
     .isEnabled = hasSeveralPages,
     .lock = u"NUpPageOrderChoice",
     .help = 14065},
};
}  // namespace

std::span<const SettingRow> PagesPerSheetGroup::rows() const {
    return kRows;
}

void PagesPerSheetGroup::changeEntries(const SettingRow& row, ListEntries& entries) const {
    constexpr std::int32_t kLeftBindingOnly = 2;
    // pop_back takes off whatever stands last; with the entries in the order of kBooklets that is
    // value 2, so a new choice added behind it would be removed in its place.
    if (row.control == IDC_CBO_BOOKLET_PRINTING && sheet.workingSettings.spoolingMode == kLeftBindingOnly)
        entries.pop_back();
    if (row.control != IDC_CBO_PAGES_PER_SHEET || !arePostersInList(sheet)) return;
    const OPTITEM* const sizes = sheet.options().find(Feature::PosterPrintingOption);
    // The value comes from the option's index and not from its place in the list, so a size
    // without a name can be left out and those after it keep their numbers: with index 1 of three
    // unnamed, the values are 100 and 102. When no sizes are found the loop ends at once.
    for (int i = 0; sizes && i < optionCount(*sizes); ++i)
        if (const OPTPARAM* const size = optionAt(*sizes, i); size && nameOf(*size))
            entries.push_back({nameOf(*size), kFirstPoster + i});
}

void PagesPerSheetGroup::onButton(int id) {
    // The dialogs port may be absent, and then the button does nothing.
    if (id == IDC_BTN_SELECT_TILES && sheet.ports.dialogs) sheet.ports.dialogs->chooseTiles(window());
}
