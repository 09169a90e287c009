/*
 * Edits how far the print moves to the right and down on each side of the sheet, held as whole
 * millimetres in the ImageShiftRecord of the working settings. kRows binds controls to words of
 * that record through templates on member pointers. Typing is checked by isDistance in onCommand
 * before the base class sees it. When mirroring is on, followFront derives the back's distances
 * from the front's; it runs on opening and again from onChosen.
 */
#include "dialogs/image_shift_dialog.h"

#include <cmath>

#include "control_draw.h"
#include "preview/sheet_layout.h"
#include "resources/option_dialogs.h"
#include "rules/layout/two_sided.h"
#include "sheets/sheet_picture.h"
#include "texts/length_unit.h"
#include "texts/typed_texts.h"
#include "windows/window_tools.h"

namespace {
using Sheet = const CZVUiContext&;
using ShiftWord = std::int32_t ImageShiftRecord::*;

const ImageShiftRecord& shiftOf(Sheet sheet) {
    return sheet.workingSettings.imageShift;
}
// Taking the word as a template argument makes each instance a function of the sheet alone, which
// is the form the rows need for isShown and isEnabled.
template <ShiftWord word>
bool isOn(Sheet sheet) {
    return shiftOf(sheet).*word != 0;
}
template <ShiftWord word>
std::int32_t& wordIn(PrivateDevmode& settings) {
    return settings.imageShift.*word;
}

bool usesMillimetres(Sheet sheet) {
    return !shiftOf(sheet).inInches;
}

// --- distances

LengthUnit unitOf(Sheet sheet) {
    return LengthUnit(isOn<&ImageShiftRecord::inInches>(sheet));
}

template <ShiftWord distance, ShiftWord side>
std::u16string readDistance(Sheet sheet) {
    // The back's fields stay empty when the sheet has no second side. A side that is off shows 00
    // in either unit, while its stored distance is left alone.
    if (side == &ImageShiftRecord::backOn && !hasBothSides(sheet)) return {};
    const int millimetres = isOn<side>(sheet) ? shiftOf(sheet).*distance : 0;
    if (!usesMillimetres(sheet) && isOn<side>(sheet)) return unitOf(sheet).textOf(millimetres);
    // The sign stands outside the padding: -5 becomes -05 and 7 becomes 07.
    return (millimetres < 0 ? u"-" : u"") + formatText(u"%02d", {std::abs(millimetres)});
}

/// The settings keep whole millimetres.
template <ShiftWord distance>
void writeDistance(CZVUiContext& sheet, const std::u16string& typed) {
    // Text that is no length stores 0 rather than keeping the earlier distance.
    const double millimetres = unitOf(sheet).lengthIn(typed).value_or(0);
    // Fractions of a millimetre go up, 2.3 to 3 and -2.3 to -2. Inches take the nearest one: 0.2
    // inch is 5.08 mm and is kept as 5.
    sheet.workingSettings.imageShift.*distance =
        static_cast<std::int32_t>(usesMillimetres(sheet) ? std::ceil(millimetres) : std::round(millimetres));
}

/// Also of what isn't complete yet.
bool isDistance(Sheet sheet, const std::u16string& typed) {
    // The limit of 9.9 inches is 251.46 mm. A leading minus is taken off before the test, so the
    // limits hold in both directions.
    constexpr double kMost = 250, kMostInches = 9.9 * 25.4;
    const std::u16string number = withFullStop(typed.starts_with(u'-') ? typed.substr(1) : typed);
    return isDecimalNumber(number) &&
           unitOf(sheet).lengthIn(number).value_or(0) <= (usesMillimetres(sheet) ? kMost : kMostInches);
}

/// Seen through the sheet, as it is turned.
void followFront(CZVUiContext& sheet) {
    ImageShiftRecord& shift = sheet.workingSettings.imageShift;
    if (!shift.frontOn || !shift.mirrorFront || !shift.backOn) return;
    // Where pages lie on their side, the paper is turned over its other edge.
    const bool turnsUp = (sheet.workingSettings.flipPagesUp != 0) !=
                         preview::arePagesTurned(shownSettings(describeSheet(sheet)));
    // With 10 right and 5 down on the front, the back gets -10 and 5 while turnsUp is false, and
    // 10 and -5 while it is true.
    const int across = turnsUp ? 1 : -1;
    shift.backRight = across * shift.frontRight;
    shift.backDown = -across * shift.frontDown;
}

// --- the table

constexpr SettingRow box(int control, int text, SettingField field, SheetQuestion isEnabled, int help) {
    return {.control = control,
            .text = text,
            .kind = RowKind::Check,
            .field = field,
            .isEnabled = isEnabled,
            .help = help};
}
template <ShiftWord distance, ShiftWord side>
constexpr SettingRow field(int control, int label, int text, int help) {
    // Four characters have room for -250 and -9.9, the limits of isDistance with a sign.
    constexpr int kLongest = 4;
    return {.control = control,
            .label = label,
            .text = text,
            .kind = RowKind::Words,
            .words = {.read = readDistance<distance, side>,
                      .write = writeDistance<distance>,
                      .longest = kLongest,
                      .isNumber = true},
            .isEnabled = isOn<side>,
            .help = help};
}
constexpr SettingRow unit(int control, bool inches, SheetQuestion isEnabled) {
    constexpr int kInches = 3333, kMillimetres = 3334;
    return {.control = control,
            .text = inches ? kInches : kMillimetres,
            .kind = RowKind::Text,
            .isShown = inches ? isOn<&ImageShiftRecord::inInches> : usesMillimetres,
            .isEnabled = isEnabled};
}

constexpr auto kFront = &ImageShiftRecord::frontOn, kBack = &ImageShiftRecord::backOn;
constexpr SettingRow kRows[] = {
    {.control = IDC_GB_IMAGE_SHIFT, .text = 5421, .kind = RowKind::Group},
    box(IDC_CHK_FRONT_SHIFT, 5422, wordIn<kFront>, nullptr, 15650),
    field<&ImageShiftRecord::frontRight, kFront>(IDC_LB_HZ_FRONT, IDC_STA_HZ_FRONT, 5427, 15655),
    unit(IDC_STA_FH_MM, false, isOn<kFront>),
    unit(IDC_STA_FH_IN, true, isOn<kFront>),
    field<&ImageShiftRecord::frontDown, kFront>(IDC_LB_VL_FRONT, IDC_STA_VL_FRONT, 5428, 15656),
    unit(IDC_STA_FV_MM, false, isOn<kFront>),
    unit(IDC_STA_FV_IN, true, isOn<kFront>),
    box(IDC_CHK_BACK_SHIFT, 5426, wordIn<kBack>, hasBothSides, 15654),
    field<&ImageShiftRecord::backRight, kBack>(IDC_LB_HZ_BACK, IDC_STA_HZ_BACK, 5429, 15657),
    unit(IDC_STA_BH_MM, false, isOn<kBack>),
    unit(IDC_STA_BH_IN, true, isOn<kBack>),
    field<&ImageShiftRecord::backDown, kBack>(IDC_LB_VL_BACK, IDC_STA_VL_BACK, 5430, 15658),
    unit(IDC_STA_BV_MM, false, isOn<kBack>),
    unit(IDC_STA_BV_IN, true, isOn<kBack>),
    box(IDC_CHK_REDUCE_FIT, 5423, wordIn<&ImageShiftRecord::reduceToFit>, nullptr, 15651),
    box(
        IDC_CHK_MIRROR_FRONT, 5424, wordIn<&ImageShiftRecord::mirrorFront>,
        [](Sheet sheet) { return hasBothSides(sheet) && isOn<kFront>(sheet); }, 15652),
    box(IDC_CHK_USE_INCHES, 5425, wordIn<&ImageShiftRecord::inInches>, nullptr, 15653),
    {.control = IDC_IMAGE_SHIFT, .kind = RowKind::Text},
    {.control = IDC_STATIC_FRONT, .text = 5431, .kind = RowKind::Text},
    {.control = IDC_STATIC_BACK, .text = 5432, .kind = RowKind::Text},
    kOkButton,
    kCancelButton,
};
}  // namespace

DialogTemplate CZVImageShiftDlg::dialogTemplate() const {
    return {IDD_DLG_IMAGE_SHIFT, IDD_DLG_IMAGE_SHIFT_RTL};
}
std::span<const SettingRow> CZVImageShiftDlg::rows() const {
    return kRows;
}

void CZVImageShiftDlg::onOpen() {
    constexpr int kTitle = 4044;  // has a key, for a box on a page
    std::u16string title = sheet.text(kTitle);
    // The ampersand marks a key in a label, but a title bar would show it.
    std::erase(title, u'&');
    SetWindowTextW(window, title.c_str());
    ImageShiftRecord& shift = sheet.workingSettings.imageShift;
    // Without a second side both switches go off, which also disables the back's fields; the
    // distances themselves stay stored.
    if (!hasBothSides(sheet)) shift.backOn = shift.mirrorFront = 0;
    followFront(sheet);  // the sheets may be bound at another edge by now
}

void CZVImageShiftDlg::onChosen(const SettingRow& row) {
    ImageShiftRecord& shift = sheet.workingSettings.imageShift;
    // Who types a distance for the back wants that one.
    const bool isOfBack = row.control == IDC_LB_HZ_BACK || row.control == IDC_LB_VL_BACK;
    // Has to come before followFront, which would otherwise overwrite the typed back distance with
    // one derived from the front.
    if (!shift.frontOn || isOfBack) shift.mirrorFront = 0;
    followFront(sheet);
}

// Clearing a field raises EN_CHANGE again, so isDistance must accept an empty text for this to
// end. Typing is followed up only when the base class took the command.
bool CZVImageShiftDlg::onCommand(int id, int code) {
    // What can't become a distance is gone at once.
    if (code == EN_CHANGE && !isDistance(sheet, windowText(control(id)))) SetWindowTextW(control(id), u"");
    const bool isMine = OptionDialog::onCommand(id, code);
    if (isMine && code == EN_CHANGE) followTyping();  // the box for mirroring, too
    return isMine;
}

bool CZVImageShiftDlg::onDraw(const DRAWITEMSTRUCT& item) {
    constexpr int kPicture = 333;
    if (item.CtlID != IDC_IMAGE_SHIFT) return OptionDialog::onDraw(item);
    paintBitmap(item.hDC, item.rcItem, sheet.pictures, kPicture, sheet.rightToLeft);
    return true;
}
