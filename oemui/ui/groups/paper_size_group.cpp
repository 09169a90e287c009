/*
 * Runs the paper size list together with its measurements, borderless boxes and margins button. A
 * choice of paper takes two steps: mayChoose keeps the option chosen so far, and onChosen hands it
 * to the paper rules once the new one is in place. The borderless photo box is the exception,
 * since its choice is carried out in mayChoose and goes no further. Opening and activating bring
 * the borderless features into line, and leaving does the same for duplex.
 */
#include "groups/paper_size_group.h"

#include "dialogs/custom_paper_dialog.h"
#include "dialogs/margins_dialog.h"
#include "resources/group_controls.h"
#include "rules/feature_questions.h"
#include "rules/layout/margin_choice.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/borderless.h"
#include "rules/paper/custom_size.h"
#include "rules/paper/paper_choice.h"
#include "rules/paper/recent_papers.h"
#include "texts/paper_texts.h"

namespace {
using Sheet = const CZVUiContext&;
constexpr int kDocumentSize = 6166, kLayout = 6055;  // wide printers put it on a roll

// Kept apart from the table because onOpen and nameOwnSize use this row by itself, for its lock
// and its item.
constexpr SettingRow kPapers = {.control = IDC_CBO_MEDIA_SIZE_IS,
                                .label = IDC_STA_MEDIA_SIZE_IS,
                                .text = 6190,
                                .item = DMPUB_FORMNAME,
                                .lock = u"PaperSize",
                                .help = 15284,
                                .macro = kMacrosOfFeature};
// These belong to the dialog behind IDC_BTN_MARGINS, whose row names them through inDialog.
constexpr Feature kMargins[] = {Feature::PrintWithMargins, Feature::Borderless, Feature::LayoutType,
                                Feature::MarginType};
constexpr SettingRow kRows[] = {
    kPapers,
    {.control = IDC_STA_MEDIA_SIZE_DIMENSIONS, .kind = RowKind::Text},
    {.control = IDC_BTN_MEDIA_SIZE_DIMENSIONS_ALTX, .kind = RowKind::Button},
    {.control = IDC_BTN_CUSTOM,
     .text = 4252,
     .kind = RowKind::Button,
     .isShown = hasOwnSizeButton,
     .lock = u"PaperSize",  // what is named there is chosen
     .help = 15473},
    {.control = IDC_CHECK_BORDERLESS_PHOTO,
     .text = 4093,
     .kind = RowKind::Check,
     .feature = Feature::BorderLessPhoto,
     .isEnabled = [](Sheet sheet) { return borderlessState(sheet).canChange; },
     .lock = u"PaperSize",  // it has a paper of its own
     .help = 15306},
    {.control = IDC_CHECK_BORDERLESS_AUTOFIT,
     .text = 4031,
     .kind = RowKind::Check,
     .feature = Feature::BorderLessAutoFit,
     .isEnabled = [](Sheet sheet) { return borderlessState(sheet).canFit; },
     .help = 15305},
    {.control = IDC_CHK_EXTENDED_MARGINS,
     .text = 4962,
     .kind = RowKind::Check,
     .feature = Feature::MarginType,
     .applies = [](Sheet sheet) { return marginChoice(sheet) == MarginChoice::Extended; }},
    {.control = IDC_BTN_MARGINS,
     .text = 5803,
     .kind = RowKind::Button,
     .inDialog = kMargins,
     .applies = [](Sheet sheet) { return marginChoice(sheet) == MarginChoice::Layout; },
     .help = 15562},
};
}  // namespace

// Each group works on its own copy of the rows, since two texts depend on the printer and kRows is
// constant.
PaperSizeGroup::PaperSizeGroup(SettingsDialog& owner)
    : SettingsGroup(owner), table(std::begin(kRows), std::end(kRows)) {
    if (!BIsPlotvanePrinter(sheet)) return;
    // front is the paper list and back the margins button, so a row added before the first or
    // behind the last would get the wrong text.
    table.front().text = kDocumentSize;
    table.back().text = kLayout;
}

void PaperSizeGroup::onOpen() {
    syncBorderlessFeatures(sheet);
    const HWND text = control(IDC_STA_MEDIA_SIZE_DIMENSIONS);
    measures.attach(text);
    // The keyboard begins with a setting, also where this one is locked.
    if (BIsSettingLocked(sheet.core->hPrinter, kPapers.lock))
        SetWindowPos(text, control(IDC_CBO_MEDIA_TYPE_IS), 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

void PaperSizeGroup::onActivate() {
    followBorderlessFeature(sheet);
}

/// The printer's unit may not turn what was chosen; then a person does.
void PaperSizeGroup::onLeave() {
    BSyncDuplexItem(sheet);
    VCheckCustomSizeDuplex(sheet);
}

// --- choices

bool PaperSizeGroup::mayChoose(const SettingRow& row, int value) {
    // Must be noted before the choice is made, as the old option can't be read from the sheet
    // afterwards.
    if (row.control == IDC_CBO_MEDIA_SIZE_IS)
        previous = sheet.options().option(Feature::PaperSize).value_or(u"");
    if (row.control != IDC_CHECK_BORDERLESS_PHOTO) return true;
    applyBorderlessChoice(sheet, value != 0);
    return false;  // the feature follows the paper
}

void PaperSizeGroup::onOwnEntry(const SettingRow& row, int value) {
    if (row.control == IDC_CBO_MEDIA_SIZE_IS && value == kCustomPaperEntry) nameOwnSize();
}

void PaperSizeGroup::onChosen(const SettingRow& row) {
    if (row.control == IDC_CBO_MEDIA_SIZE_IS) applyPaperChoice(sheet, previous);
}

void PaperSizeGroup::onButton(int id) {
    // Both ids switch between metric and other units; the button also moves the focus to the text,
    // so that the keyboard reaches it.
    const bool isKeyAboveText = id == IDC_BTN_MEDIA_SIZE_DIMENSIONS_ALTX;
    if (id == IDC_BTN_CUSTOM) nameOwnSize();
    if (id == IDC_BTN_MARGINS) CZVMarginsDlg(sheet).open(window());
    if (isKeyAboveText) SetFocus(control(IDC_STA_MEDIA_SIZE_DIMENSIONS));
    if (isKeyAboveText || id == IDC_STA_MEDIA_SIZE_DIMENSIONS)
        sheet.workingSettings.metric = !sheet.workingSettings.metric;
}

void PaperSizeGroup::nameOwnSize() {
    const auto before = sheet.options().selectedName(DMPUB_FORMNAME);
    CZVCustomPaperDlg dialog(sheet);
    dialog.open(window());
    const auto paper = dialog.paper();
    // There are three outcomes: another paper goes through choose with the row of the list; the
    // same paper, or a selected name that differs from before, is applied afresh with no previous
    // option; otherwise no choice is applied.
    if (paper && *paper != itemOf(sheet, kPapers)->Sel)
        choose(kPapers, *paper);
    else if (paper || sheet.options().selectedName(DMPUB_FORMNAME) != before)  // changed, or deleted
        applyPaperChoice(sheet, {});
    // Runs after every outcome, a dialog that names no paper included.
    rememberPapers(sheet);
}

// --- what it measures

void PaperSizeGroup::onShow() {
    // Without paper data the text stays as it was.
    if (!sheet.papers) return;
    const PaperChoice paper{sheet.workingSettings, sheet.publicPart, *sheet.papers};
    SetWindowTextW(control(IDC_STA_MEDIA_SIZE_DIMENSIONS),
                   paperSizeText(sheet.texts.get(), paper, BIsPlotvanePrinter(sheet)).c_str());
}

bool PaperSizeGroup::onDraw(const DRAWITEMSTRUCT& item) {
    // False hands back items other than the text undrawn.
    if (item.CtlID != IDC_STA_MEDIA_SIZE_DIMENSIONS) return false;
    measures.draw(item);
    return true;
}
