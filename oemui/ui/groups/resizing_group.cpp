/*
 * Offers three ways of sizing as radio buttons over one value, which resizingOf works out from the
 * settings and chooseResizing writes. The rows for the other paper and for the percentage refine
 * two of these ways. Settings alone can't tell a wish for a percentage from no resizing when the
 * number is 100, so asksForPercentage keeps that wish: onAccepted sets or clears it, ownValue and
 * isEnabled use it, and onActivate drops it.
 */
#include "groups/resizing_group.h"

#include "resources/group_controls.h"
#include "rules/layout/resizing.h"

namespace {
using Sheet = const CZVUiContext&;
constexpr Feature kPostScript[] = {Feature::PSDocumentOptions, Feature::PSAutoScaling};

/// Other pages change it, too.
bool hasChanged(Sheet sheet) {
    // Without stored settings nothing counts as changed. The paper is compared only while
    // fitToPaper is on, so another fitPaperSize that has no effect is no change.
    const PrivateDevmode &now = sheet.workingSettings, *const before = sheet.storedSettings();
    return before && (resizingOf(now) != resizingOf(*before) ||
                      (now.fitToPaper && now.fitPaperSize != before->fitPaperSize));
}

/// The three are one choice, also for the administrator.
constexpr SettingRow way(int control, int text, Resizing resizing, int help) {
    // Resizing::None gets no condition, because it is what onActivate falls back to where
    // canResize says no.
    return {
        .control = control,
        .text = text,
        .kind = RowKind::Radio,
        .alsoShows = kPostScript,
        .read =
            [](Sheet sheet) { return std::optional(static_cast<int>(resizingOf(sheet.workingSettings))); },
        .choose = [](CZVUiContext& sheet, int value) { chooseResizing(sheet, static_cast<Resizing>(value)); },
        .value = static_cast<int>(resizing),
        .isEnabled = resizing == Resizing::None ? nullptr : canResize,
        .lock = u"FitToOtherSizeChoice",
        .hasChanged = hasChanged,
        .help = help};
}
bool isWay(const SettingRow& row) {
    return row.control == IDC_RB_ACTUAL_SIZE || row.control == IDC_RB_PRINT_DOC_ON ||
           row.control == IDC_RB_SCALING;
}

constexpr SettingRow kRows[] = {
    way(IDC_RB_ACTUAL_SIZE, 3321, Resizing::None, 15282),
    way(IDC_RB_PRINT_DOC_ON, 806, Resizing::OtherPaper, 14063),
    {.control = IDC_CBO_DEST_PAPER_SIZE,
     .read = [](Sheet sheet) { return std::optional(outputPaper(sheet)); },
     .choose = chooseOutputPaper,
     .isEnabled = [](Sheet sheet) { return sheet.workingSettings.fitToPaper != 0; },
     .lock = u"FitToOtherSizeChoice",
     .hasChanged = hasChanged,
     .help = 14080},
    {.control = IDC_CHK_FIT_TO_SCALE,
     .text = 807,
     .kind = RowKind::Check,
     .field = &PrivateDevmode::scaleToFit,
     .isShown = canKeepSize,
     .isEnabled =
         [](Sheet sheet) { return sheet.workingSettings.fitToPaper != 0 && !sheet.workingSettings.booklet; },
     .lock = u"ScalePageChoice",
     .help = 15144},
    way(IDC_RB_SCALING, 808, Resizing::Percentage, 15052),
    {.control = IDC_TXT_NORMAL_SIZE,
     .kind = RowKind::Number,
     .item = DMPUB_SCALE,
     .read = [](Sheet sheet) { return std::optional(printedScale(sheet)); },
     .choose = chooseScale,
     .range = scaleRange,
     .partner = IDC_CTL_HSCROLL,
     .ifEmpty = 100,
     .lock = u"FitToOtherSizeChoice",
     .help = 14053,
     .partnerHelp = 15053},
};
}  // namespace

std::span<const SettingRow> ResizingGroup::rows() const {
    return kRows;
}

// A wish for 100 percent lasts only until the page is activated again; then the settings alone
// decide which button is marked.
void ResizingGroup::onActivate() {
    asksForPercentage = false;
    if (!canResize(sheet)) chooseResizing(sheet, Resizing::None);
}

// The flag is needed here too: right after the percentage is picked, the settings may still read
// as None, and the field for typing a number would stay closed. Rows other than the number pass.
bool ResizingGroup::isEnabled(const SettingRow& row) const {
    return row.control != IDC_TXT_NORMAL_SIZE || asksForPercentage ||
           resizingOf(sheet.workingSettings) == Resizing::Percentage;
}

// All three buttons get the same answer, and the one whose value equals it is the marked one. The
// flag counts only against None: if the settings read as OtherPaper, that stands.
std::optional<int> ResizingGroup::ownValue(const SettingRow& row) const {
    if (!isWay(row) || !asksForPercentage || resizingOf(sheet.workingSettings) != Resizing::None) return {};
    return static_cast<int>(Resizing::Percentage);
}

void ResizingGroup::changeEntries(const SettingRow& row, ListEntries& entries) const {
    if (row.control != IDC_CBO_DEST_PAPER_SIZE) return;
    for (OutputPaper& paper : outputPapers(sheet)) entries.push_back({std::move(paper.name), paper.number});
}

// Typing a number counts as picking the percentage, so 100 typed there leaves that button marked.
// The other two ways clear the flag, and rows such as the output paper leave it as it was.
void ResizingGroup::onAccepted(const SettingRow& row) {
    if (isWay(row) || row.control == IDC_TXT_NORMAL_SIZE)
        asksForPercentage = row.control == IDC_RB_SCALING || row.control == IDC_TXT_NORMAL_SIZE;
}
