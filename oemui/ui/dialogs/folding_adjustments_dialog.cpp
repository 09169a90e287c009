/*
 * Lets a person set fold options and move the fold places by small distances, with pictures of the
 * flat and the folded sheet. The table kRows ties controls to features, to functions that read and
 * write foldShifts, or to the shared unit switch. Typed text goes through writeShift and arrow
 * clicks through step, and both keep the shifts in millimetres in the working settings. The
 * pictures depend on those settings and on the field that has the focus, so a change of either has
 * to invalidate them.
 */
#include "dialogs/folding_adjustments_dialog.h"

#include <commctrl.h>
#include <algorithm>
#include <cmath>

#include "control_draw.h"
#include "options/feature_tests.h"
#include "resources/option_dialogs.h"
#include "texts/length_unit.h"

namespace {
using Sheet = const CZVUiContext&;

/// Those with pictures, in their order.
enum class Fold { Half, HalfNarrow, Letter, Z, Other };
// The index found is the enum's value, so kFolds and Fold must keep the same order. A missing
// option or an unlisted name runs to the end of the array, index 4, which is Other.
Fold foldOf(Sheet sheet) {
    constexpr const WCHAR* kFolds[] = {u"HalfFold", u"HalfFoldNarrow", u"LetterFold", u"Z_Fold"};
    const std::u16string fold = sheet.options().option(Feature::Folding).value_or(u"");
    return static_cast<Fold>(
        std::ranges::find_if(kFolds, [&](auto name) { return equalNoCase(name, fold); }) - kFolds);
}
bool isLetterFold(Sheet sheet) {
    return foldOf(sheet) == Fold::Letter;
}
bool isOtherFold(Sheet sheet) {
    return !isLetterFold(sheet);
}
// Letter, Z and also Other count as having a second fold; this enables the second field and allows
// its picture.
bool hasSecondFold(Sheet sheet) {
    return foldOf(sheet) != Fold::Half && foldOf(sheet) != Fold::HalfNarrow;
}

// --- where the folds are

bool usesInches(Sheet sheet) {
    return sheet.workingSettings.imageShift.inInches != 0;
}
bool usesMillimetres(Sheet sheet) {
    return !usesInches(sheet);
}
std::int32_t& unitIn(PrivateDevmode& settings) {
    return settings.imageShift.inInches;  // one for both dialogs
}
bool isOfLength(WCHAR letter) {
    return std::u16string_view(u"0123456789-.,").find(letter) != std::u16string_view::npos;
}
struct Tuning {
    double most, step;  // in millimetres
};
// The inch values are 0.12 and 0.02 inch turned into 3.048 and 0.508 mm, so either unit is
// compared and added in millimetres.
constexpr Tuning kMillimetres{3, 0.5}, kInches{0.12 * 25.4, 0.02 * 25.4};
constexpr double kRounding = 1e-6;  // the settings keep fewer digits

Tuning tuningOf(Sheet sheet) {
    return usesInches(sheet) ? kInches : kMillimetres;
}

/// A program may have left anything there.
double shiftOf(Sheet sheet, int fold) {
    const double shift = sheet.workingSettings.foldShifts[fold];
    // The wider inch limit holds for either unit, so 3.048 mm set in inches still reads back after
    // a change to millimetres. Anything larger becomes 0, and so does NaN, which fails the
    // comparison.
    return std::abs(shift) <= kInches.most + kRounding ? shift : 0;
}
template <int fold>
std::u16string readShift(Sheet sheet) {
    return LengthUnit(usesInches(sheet)).textOf(shiftOf(sheet, fold));
}
/// What is no such length leaves the earlier one.
template <int fold>
void writeShift(CZVUiContext& sheet, const std::u16string& typed) {
    const auto shift = LengthUnit(usesInches(sheet)).lengthIn(typed);
    // The limit here is that of the unit in use: in millimetres a length of 3 is stored and 3.04
    // is refused, although shiftOf would accept it on reading.
    if (shift && std::abs(*shift) <= tuningOf(sheet).most + kRounding)
        sheet.workingSettings.foldShifts[fold] = static_cast<float>(*shift);
}

constexpr SettingRow box(int control, int text, Feature feature, SheetQuestion isEnabled) {
    return {.control = control,
            .text = text,
            .kind = RowKind::Check,
            .feature = feature,
            .isEnabled = isEnabled,
            .help = -1};
}
// The fold's index is a template argument because the read and write functions of a row take no
// index.
template <int fold>
constexpr SettingRow field(int control, int label, int spin, int text, SheetQuestion isEnabled) {
    return {
        .control = control,
        .label = label,
        .text = text,
        .kind = RowKind::Words,
        .words = {.read = readShift<fold>, .write = writeShift<fold>, .takes = isOfLength, .isNumber = true},
        .partner = spin,
        .isEnabled = isEnabled};
}
constexpr SettingRow unit(int control, int text, SheetQuestion isShown, SheetQuestion isEnabled) {
    return {
        .control = control, .text = text, .kind = RowKind::Text, .isShown = isShown, .isEnabled = isEnabled};
}

// Millimetre and inch labels come in pairs with opposite isShown tests, so one of each pair shows
// at a time. The two picture controls carry no feature; onDraw fills them.
constexpr SettingRow kRows[] = {
    {.control = IDC_GB_FOLD_ADJUSTMENTS1, .kind = RowKind::Group},
    box(IDC_CHK_FOLD_INWARD, 6224, Feature::FoldInward, isOtherFold),
    box(IDC_CHK_REVERSE_OPENING, 6225, Feature::FoldReverseOpening, isLetterFold),
    box(IDC_CHK_REVERSE_STACK_ORDER, 6226, Feature::FoldReverseStackOrder, isOtherFold),
    box(IDC_CHK_CREASE_ONLY, 6227, Feature::FoldCreaseOnly, isOtherFold),
    {.control = IDC_STA_FOLDING_LOCATION_FINE_TUNE, .text = 6228, .kind = RowKind::Text},
    field<0>(IDC_EDIT_FOLD1, IDC_STA_FOLD1, IDC_SPIN_FOLD1, 6229, nullptr),
    unit(IDC_STA_FOLD1_MM2, 3334, usesMillimetres, nullptr),
    unit(IDC_STA_FOLD1_INCHES, 3333, usesInches, nullptr),
    field<1>(IDC_EDIT_FOLD2, IDC_STA_FOLD2, IDC_SPIN_FOLD2, 6230, hasSecondFold),
    unit(IDC_STA_FOLD2_MM, 3334, usesMillimetres, hasSecondFold),
    unit(IDC_STA_FOLD2_INCHES, 3333, usesInches, hasSecondFold),
    {.control = IDC_CHK_USE_INCHES, .text = 5425, .kind = RowKind::Check, .field = unitIn},
    {.control = IDC_BUTTON1, .kind = RowKind::Text},
    {.control = IDC_BUTTON2, .kind = RowKind::Text},
    kOkButton,
    kCancelButton,
};
// The position in both arrays is the fold's index in foldShifts; onMessage and step depend on this
// matching order.
constexpr int kEdits[] = {IDC_EDIT_FOLD1, IDC_EDIT_FOLD2}, kSpins[] = {IDC_SPIN_FOLD1, IDC_SPIN_FOLD2};

// --- pictures

struct Pictures {
    int sheet, folded;
};
/// Each fold has seven pictures for a landscape sheet and as many for a portrait one, in two runs of numbers.
/// tuned: the place of the fold that is being tuned, -1 for none.
Pictures picturesOf(Sheet sheet, int tuned) {
    constexpr int kFirst = 426, kInward = 1, kOutward = 2, kReversed = 2, kFoldedRun = 5;
    constexpr int kFlat = 466, kSecond = 1, kFlatRun = 2;
    // Z is 3, so its portrait set is 2 * 3 + 1 = 7, with first = 426 + 35 = 461 and flat = 466 +
    // 14 = 480. Folded inward with the stack reversed it shows 461 + 1 + 2 = 464. Other would give
    // set 8 and first = 466, which already belongs to the flat run, so the caller must rule it out
    // beforehand.
    const int set =
        2 * static_cast<int>(foldOf(sheet)) + (sheet.workingSettings.orientation != DMORIENT_LANDSCAPE);
    const int first = kFirst + kFoldedRun * set, flat = kFlat + kFlatRun * set;

    // Both pictures start from the flat run unless the first fold is tuned. A letter fold then
    // picks its folded picture by the opening alone; for the others, crease only leaves the flat
    // one.
    Pictures pictures{tuned == 0 ? first : tuned == 1 && hasSecondFold(sheet) ? flat + kSecond : flat, flat};
    if (isLetterFold(sheet))
        pictures.folded = first + (isOn(sheet.options(), Feature::FoldReverseOpening) ? kInward : kOutward);
    else if (!isOn(sheet.options(), Feature::FoldCreaseOnly))
        pictures.folded = first + (isOn(sheet.options(), Feature::FoldInward) ? kInward : kOutward) +
                          (isOn(sheet.options(), Feature::FoldReverseStackOrder) ? kReversed : 0);
    return pictures;
}
}  // namespace

DialogTemplate CZVFoldingAdjustmentsDlg::dialogTemplate() const {
    return {IDD_DLG_FOLDING_ADJUSTMENTS, IDD_DLG_FOLDING_ADJUSTMENTS_RTL};
}
std::span<const SettingRow> CZVFoldingAdjustmentsDlg::rows() const {
    return kRows;
}

void CZVFoldingAdjustmentsDlg::onOpen() {
    OptionDialog::onOpen();
    // They only tell which way; their own places mean nothing.
    for (const int spin : kSpins) SendMessageW(control(spin), UDM_SETRANGE32, static_cast<WPARAM>(-3), 3);
}

void CZVFoldingAdjustmentsDlg::onShow() {
    showPictures();
}
void CZVFoldingAdjustmentsDlg::showPictures() const {
    for (const int picture : {IDC_BUTTON1, IDC_BUTTON2}) InvalidateRect(control(picture), nullptr, TRUE);
}

bool CZVFoldingAdjustmentsDlg::onCommand(int id, int code) {
    // The sheet picture depends on which field has the focus. Invalidating only asks for a later
    // paint, by which time GetFocus tells the new field.
    if (code == EN_SETFOCUS || code == EN_KILLFOCUS) showPictures();
    return OptionDialog::onCommand(id, code);
}

bool CZVFoldingAdjustmentsDlg::onDraw(const DRAWITEMSTRUCT& item) {
    if (item.CtlID != IDC_BUTTON1 && item.CtlID != IDC_BUTTON2) return OptionDialog::onDraw(item);
    // There are no pictures for Other, so nothing is painted, but the item still counts as
    // handled.
    if (foldOf(sheet) == Fold::Other) return true;
    const HWND focus = GetFocus();
    const Pictures pictures = picturesOf(sheet, focus == control(kEdits[0])   ? 0
                                                : focus == control(kEdits[1]) ? 1
                                                                              : -1);
    paintBitmap(item.hDC, item.rcItem, sheet.pictures,
                item.CtlID == IDC_BUTTON1 ? pictures.sheet : pictures.folded, sheet.rightToLeft);
    return true;
}

// --- the arrows beside the fields

void CZVFoldingAdjustmentsDlg::step(int fold, int steps) {
    // Text still in the field must reach the settings first, since the step starts from the stored
    // shift. One step up from 2.8 mm gives 3.3, which is clamped to 3.
    storeTyped();
    const Tuning tuning = tuningOf(sheet);
    const double shift = std::clamp(shiftOf(sheet, fold) + steps * tuning.step, -tuning.most, tuning.most);
    sheet.workingSettings.foldShifts[fold] = static_cast<float>(shift);
    SetWindowTextW(control(kEdits[fold]), LengthUnit(usesInches(sheet)).textOf(shift).c_str());
}

INT_PTR CZVFoldingAdjustmentsDlg::onMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // Notifications begin with an NMHDR, so only hdr is read until its code proves that the rest
    // is an NMUPDOWN.
    const auto* const asked = message == WM_NOTIFY ? reinterpret_cast<const NMUPDOWN*>(lParam) : nullptr;
    const auto* const spin = asked && asked->hdr.code == UDN_DELTAPOS
                                 ? std::ranges::find(kSpins, static_cast<int>(asked->hdr.idFrom))
                                 : std::end(kSpins);
    if (spin == std::end(kSpins)) return OptionDialog::onMessage(message, wParam, lParam);
    step(static_cast<int>(spin - kSpins), asked->iDelta);
    // A dialog answers a notification through DWLP_MSGRESULT; a nonzero answer to UDN_DELTAPOS
    // keeps the control from changing its position.
    SetWindowLongPtrW(window, DWLP_MSGRESULT, TRUE);  // it stays in the middle of its range
    return TRUE;
}
