/*
 * Offers stapling, punching, folding, image shift, output bin and face direction through one table
 * of rows. The small functions before the table answer its questions from the options and the
 * working settings: whether a row can be used, and whether its dialog changed something. A choice
 * in a finishing row goes through onChosen to the finishing rules, while the two buttons open
 * dialogs on the same sheet.
 */
#include "pages/output_page.h"

#include <algorithm>

#include "dialogs/folding_adjustments_dialog.h"
#include "dialogs/image_shift_dialog.h"
#include "resources/output_page.h"
#include "rules/finishing/finishing.h"

namespace {
using Sheet = const CZVUiContext&;

// Turns a feature into a plain function of the sheet, the form in which the rows take their tests.
template <Feature finishing>
bool isFree(Sheet sheet) {
    return isFinishingFree(sheet, finishing);
}

// Selection 0 counts as not folded, and so does a printer without the option. With selection 2,
// for example, the button for the fold adjustments can be used.
bool isFolded(Sheet sheet) {
    const OPTITEM* const folds = sheet.options().find(Feature::Folding);
    return folds && folds->Sel > 0;
}
/// Where there is a box for it, it switches the dialog's settings.
bool isImageShiftOn(Sheet sheet) {
    // A missing box gives true, so the button stays usable on printers that offer the shift
    // without a switch.
    const OPTITEM* const box = sheet.options().find(Feature::ImageShift);
    return !box || box->Sel > 0;
}

// What the dialogs behind the buttons change
bool hasImageMoved(Sheet sheet) {
    // Without stored settings there is nothing to compare with, so nothing counts as changed.
    const PrivateDevmode* const before = sheet.storedSettings();
    if (!before) return false;
    ImageShiftRecord now = sheet.workingSettings.imageShift;
    // The unit is made equal first, so a switch between inches and the other unit alone is no
    // change. Two records that differ just in inInches compare as equal.
    now.inInches = before->imageShift.inInches;
    return now != before->imageShift;
}
bool haveFoldsMoved(Sheet sheet) {
    const PrivateDevmode* const before = sheet.storedSettings();
    return before && !std::ranges::equal(before->foldShifts, sheet.workingSettings.foldShifts);
}
// The fold button's row names these as the options found in its dialog.
constexpr Feature kFoldOptions[] = {Feature::FoldInward, Feature::FoldReverseOpening,
                                    Feature::FoldReverseStackOrder, Feature::FoldCreaseOnly};

// The lists for staples, holes, folds and bins share one rule for giving way to each other. The
// fold list is hidden where hasOtherFolder holds, but its button depends on canFold and isFolded,
// so the two can appear independently. The two radio rows set the same feature and differ in the
// option they name.
constexpr SettingRow kRows[] = {
    {.control = IDC_GB_OUTPUT_STATIC, .text = 4005, .kind = RowKind::Group},
    {.control = IDC_CBO_STAPLE,
     .label = IDC_STA_STAPLE_STATIC,
     .text = 4006,
     .feature = Feature::Stapling,
     .onlyPossible = true,
     .givingWay = kGivingWayToFinishing,
     .applies = canStaple,
     .isEnabled = isFree<Feature::Stapling>,
     .help = 15106},
    {.control = IDC_CBO_PUNCH,
     .label = IDC_STA_PUNCH_STATIC,
     .text = 4007,
     .feature = Feature::Punching,
     .onlyPossible = true,
     .givingWay = kGivingWayToFinishing,
     .applies = canPunch,
     .isEnabled = isFree<Feature::Punching>,
     .help = 15312},
    {.control = IDC_CBO_FOLDSTITCH,
     .label = IDC_STA_FOLDSTATIC_STATIC,
     .text = 6221,
     .feature = Feature::Folding,
     .onlyPossible = true,
     .givingWay = kGivingWayToFinishing,
     .isShown = [](Sheet sheet) { return !hasOtherFolder(sheet); },
     .applies = canFold,
     .isEnabled = isFree<Feature::Folding>,
     .help = 15313},
    {.control = IDC_BTN_FOLDING_ADJUSTMENTS,
     .text = 6222,
     .kind = RowKind::Button,
     .inDialog = kFoldOptions,
     .needs = Feature::PewtanFoldAdjustments,
     .isShown = canFold,
     .isEnabled = isFolded,
     .hasChanged = haveFoldsMoved},
    {.control = IDC_CHK_IMAGE_SHIFT,
     .text = 4044,
     .kind = RowKind::Check,
     .feature = Feature::ImageShift,
     .help = 15310},
    {.control = IDC_BTN_IMAGE_SHIFT,
     .text = 5420,
     .kind = RowKind::Button,
     .needs = Feature::ImageShiftMerlow,
     .isEnabled = isImageShiftOn,
     .hasChanged = hasImageMoved,
     .help = 15649},

    {.control = IDC_GB_OUTPUT_BIN_OPTIONS, .text = 802, .kind = RowKind::Group},
    {.control = IDC_CBO_BIN,
     .label = IDC_STA_OUTPUT_BIN,
     .text = 803,
     .feature = Feature::OutputBin,
     .onlyPossible = true,
     .givingWay = kGivingWayToFinishing,
     .isShown = hasSeveralBins,
     .lock = u"OutputBin"},
    {.control = IDC_RB_FACEDOWN,
     .text = 4654,
     .kind = RowKind::Radio,
     .feature = Feature::FaceControl,
     .option = u"FaceDown",
     .isEnabled = isFaceFree,
     .help = 15528},
    {.control = IDC_RB_FACEUP,
     .text = 4655,
     .kind = RowKind::Radio,
     .feature = Feature::FaceControl,
     .option = u"FaceUp",
     .isEnabled = isFaceFree,
     .help = 15529},
};
}  // namespace

DialogTemplate OutputPage::dialogTemplate() const {
    return {IDD_DLG_OUTPUT, IDD_DLG_OUTPUT_RTL};
}
std::span<const SettingRow> OutputPage::rows() const {
    return kRows;
}

// Rows without a feature, such as the buttons, stop here, and image shift is left out because it
// is no finishing choice. A new stapling choice, for example, calls applyFinishingChoice with
// Feature::Stapling, and bin and face direction take the same way.
void OutputPage::onChosen(const SettingRow& row) {
    if (row.feature && row.feature != Feature::ImageShift) applyFinishingChoice(sheet, *row.feature);
}

void OutputPage::onButton(int id) {
    if (id == IDC_BTN_IMAGE_SHIFT) CZVImageShiftDlg(sheet).open(window);
    if (id == IDC_BTN_FOLDING_ADJUSTMENTS) CZVFoldingAdjustmentsDlg(sheet).open(window);
}
