/*
 * Makes window controls and table rows from a list of document features, and keeps for each row
 * which feature and which place on the page it belongs to. The path is show(), which stores the
 * features, then makeRows(), which removes the old controls and calls add() for each feature,
 * which in turn calls create() for each part. The choices point into the stored list, so that list
 * may change only together with them. Before a choice, mayChoose notes the old option, which
 * onChosen hands to the feature's follow-up rule.
 */
#include "groups/shortcut_rows_group.h"

#include <commctrl.h>
#include <algorithm>

#include "child_area.h"
#include "control_draw.h"
#include "dialogs/image_enhancement_dialog.h"
#include "resources/shortcut_pages.h"
#include "rules/paper/borderless.h"
#include "rules/paper/paper_choice.h"
#include "rules/quality/photo_settings.h"
#include "shortcuts/row_rules.h"
#include "windows/tip_sign.h"

namespace {
enum Text : int { kScaling = 4264, kCopies = 4271, kSpeed = 5772, kQuality = 5773 };
constexpr int kSettingsTopic = 15638;  // of help, for rows that have none of their own

/// Numbers have controls of their own, which programs know.
struct NumberField {
    std::u16string_view feature;
    int label, field, spin, text, least, most;
    std::optional<int> beyond{};
};
// Only the copies have a value for input beyond the bounds, which is 1; the scale leaves that
// empty.
constexpr NumberField kNumbers[] = {
    {u"Scaling", IDC_STA_FS_SCALING, IDC_TXT_FC_SCALING, IDC_SPIN_SCALING, kScaling, 25, 400},
    {u"Copies", IDC_STA_FS_COPIES, IDC_TXT_FC_COPIES, IDC_SPIN_COPIES, kCopies, 1, 9999, 1},
};

// The parts of a row, in dialog units from its corner. One without a right edge goes to that of the place.
constexpr RECT kLabel{0, 0, 0, 8}, kList{0, 9, 0, 110}, kBox{0, 5, 0, 23}, kButton{0, 7, 0, 21};
// The numbers are left, top, right and bottom: the field ends at 34, where the arrows begin, so
// the two touch.
constexpr RECT kField{0, 9, 34, 21}, kSpin{34, 9, 45, 21};
constexpr RECT kFastLabel{0, 12, 24, 20}, kSlider{24, 8, 56, 23}, kGoodLabel{57, 12, 0, 20};

// The type of a button is a number in the low bits and not a flag, so it has to be masked and
// compared; testing for the bits of BS_AUTOCHECKBOX would also catch other types. Kinds without a
// case get no extra style.
DWORD rightAligned(std::u16string_view kind, DWORD style) {
    if (kind == u"Static") return SS_RIGHT;
    if (kind == u"Edit") return ES_RIGHT;
    return kind == u"Button" && (style & BS_TYPEMASK) == BS_AUTOCHECKBOX ? BS_LEFTTEXT | BS_RIGHT : 0;
}
}  // namespace

// --- making the controls

void ShortcutRowsGroup::show(std::vector<DocFeature> features, bool own) {
    choices.clear();  // they point into the old ones
    shown = std::move(features);
    isOwn = own;
    renewRows();
}

// Expects choices to be empty, as show() leaves it, because its size is the next free place. A
// feature that add() turns down takes none: of three features with the second hidden, the first
// gets place 0 and the third place 1.
void ShortcutRowsGroup::makeRows() {
    for (const HWND made : controls) {
        // Called while the window still exists, as it takes its handle.
        showTipSign(made, {}, SignSide::Left, {});
        DestroyWindow(made);
    }
    controls.clear();
    table.clear();
    for (const DocFeature& feature : shown) add(feature, static_cast<int>(choices.size()));
}

void ShortcutRowsGroup::add(const DocFeature& feature, int place) {
    const RowControl kind = controlOf(sheet, feature);
    // One option with a value is enough for a row. A button opens a dialog instead of offering
    // options, so it needs none.
    const bool isPossible = std::ranges::any_of(feature.options, [&](const DocOption& option) {
        return valueOf(sheet, feature, option).has_value();
    });
    const auto holder = childArea(window(), control(IDC_DC_CTL_HOLDER1 + place));
    if (kind == RowControl::Hidden || !(isPossible || kind == RowControl::Button) || !holder) return;
    // create() measures from area and inserts behind last, so both are set before the first part
    // of the row is made.
    area = *holder;
    last = control(IDC_DC_CTL_HOLDER1 + place);

    const RowRule& rule = ruleOf(feature);
    SettingRow row{.text = feature.text,
                   .item = rule.item,
                   .feature = rule.feature,
                   .read = rule.read,
                   .choose = rule.choose,
                   .lock = rule.lock,
                   .macro = rule.hasMacros ? kMacrosOfFeature : nullptr};
    // With no item, feature or reader from the rule, the row would have nothing to get its value
    // from, so it goes by the feature's name.
    if (row.item == DMPUB_NONE && !row.feature && !row.read && kind != RowControl::Button)
        row.keyword = feature.name;
    row.help = feature.help > 0 ? feature.help : RowHelp::ofItemElse(kSettingsTopic);
    switch (kind) {
        case RowControl::Check:
            row.kind = RowKind::Check;
            row.control = create(u"Button", BS_AUTOCHECKBOX | BS_MULTILINE | WS_TABSTOP, kBox);
            break;
        case RowControl::Button:
            row.kind = RowKind::Button;
            row.control = create(u"Button", WS_TABSTOP, kButton);
            break;
        case RowControl::Number: {
            // Texts, bounds and control numbers come from this table, so a new feature shown as a
            // number needs a line there.
            const auto& number = *std::ranges::find_if(
                kNumbers, [&](const NumberField& each) { return equalNoCase(each.feature, feature.name); });
            row.kind = RowKind::Number;
            row.text = number.text;
            row.minimum = number.least;
            row.maximum = number.most;
            row.ifBeyond = number.beyond;
            row.label = create(u"Static", 0, kLabel, number.label);
            row.control = create(u"Edit", WS_BORDER | ES_NUMBER | WS_TABSTOP, kField, number.field);
            row.partner = create(UPDOWN_CLASSW, UDS_ARROWKEYS, kSpin, number.spin);
            // Ties the arrows to the field, for which both windows must exist already.
            SendMessageW(control(row.partner), UDM_SETBUDDY, reinterpret_cast<WPARAM>(control(row.control)),
                         0);
            break;
        }
        case RowControl::Slider:
            row.kind = RowKind::Slider;
            row.label = create(u"Static", 0, kLabel);
            // The parts are made in the order in which they are read, since each goes behind the
            // one before.
            create(u"Static", 0, kFastLabel, IDC_STATIC_DOCUI_PQ_SPEED);
            row.control = create(TRACKBAR_CLASSW, TBS_AUTOTICKS | WS_TABSTOP, kSlider);
            create(u"Static", 0, kGoodLabel, IDC_STATIC_DOCUI_PQ_QUALITY);
            row.isEnabled = usesStandardQuality;
            // The two words beside the slider are rows of the table but not choices. choiceOf
            // finds nothing for them, so isEnabled has no objection and their own condition
            // decides.
            table.push_back({.control = IDC_STATIC_DOCUI_PQ_SPEED,
                             .text = kSpeed,
                             .kind = RowKind::Text,
                             .isEnabled = usesStandardQuality});
            table.push_back({.control = IDC_STATIC_DOCUI_PQ_QUALITY,
                             .text = kQuality,
                             .kind = RowKind::Text,
                             .isEnabled = usesStandardQuality});
            break;
        default:
            row.label = create(u"Static", 0, kLabel);
            row.control = create(u"ComboBox", CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP, kList);
            break;
    }
    table.push_back(row);
    choices.push_back({&feature, place, row.control});
}

/// Behind the last one in the order of tabbing, which begins at the row's place. In a page that reads from
/// right to left all is the other way round.
int ShortcutRowsGroup::create(const WCHAR* kind, DWORD style, RECT part, int id) {
    constexpr int kFirstControl = 500;
    // Numbers count all controls made so far, also those with fixed ones: with two made, the next
    // gets 502. A failed control isn't counted.
    if (id == 0) id = kFirstControl + static_cast<int>(controls.size());
    // Turns dialog units into pixels. Zero stays zero, so the test for a missing right edge still
    // works afterwards.
    MapDialogRect(window(), &part);
    const LONG width = (part.right ? part.right : area.right - area.left) - part.left;
    // In a place from 100 to 300, a part that begins at 24 without a right edge is 176 wide and
    // starts at 124. Read from right to left, it starts at 300 - 24 - 176 = 100, which leaves the
    // gap on the right.
    const LONG left = sheet.rightToLeft ? area.right - part.left - width : area.left + part.left;
    const HWND made =
        CreateWindowExW(sheet.rightToLeft ? WS_EX_RTLREADING | WS_EX_LEFTSCROLLBAR : 0, kind, u"",
                        WS_CHILD | style | (sheet.rightToLeft ? rightAligned(kind, style) : 0), left,
                        area.top + part.top, width, part.bottom - part.top, window(),
                        reinterpret_cast<HMENU>(static_cast<LONG_PTR>(id)), sheet.module, nullptr);
    if (!made) return 0;
    SendMessageW(made, WM_SETFONT, static_cast<WPARAM>(SendMessageW(window(), WM_GETFONT, 0, 0)), FALSE);
    SetWindowPos(made, last, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    last = made;
    controls.push_back(made);
    return id;
}

// --- what they show

const ShortcutRowsGroup::Choice* ShortcutRowsGroup::choiceOf(const SettingRow& row) const {
    const auto choice = std::ranges::find(choices, row.control, &Choice::control);
    return choice == choices.end() ? nullptr : &*choice;
}

// A shortcut of one's own lifts only the type's own ban in the last line. What the printer or the
// other settings rule out before that stays closed.
bool ShortcutRowsGroup::isEnabled(const SettingRow& row) const {
    const Choice* const choice = choiceOf(row);
    if (!choice) return true;
    if (row.kind == RowKind::Button && !canCorrectPhotos(sheet)) return false;
    if (featureNamed(choice->feature->name) == Feature::Imprava && !canChooseCorrection(sheet)) return false;
    if (row.feature == Feature::BorderLessAutoFit && !borderlessState(sheet).canFit) return false;
    return isOwn || !equalNoCase(choice->feature->disabled, u"True");
}

/// The type's options that can be had now, and what is chosen.
void ShortcutRowsGroup::changeEntries(const SettingRow& row, ListEntries& entries) const {
    if (const Choice* const choice = choiceOf(row)) {
        entries.clear();
        for (const RowEntry& entry : entriesOf(sheet, *choice->feature))
            entries.push_back({entry.name, entry.value});
    }
}

void ShortcutRowsGroup::onShow() {
    // Goes through every place and not just those in use, so that pictures left from a longer list
    // are hidden.
    for (int place = 0; place < static_cast<int>(kMostRows); ++place) {
        const auto choice = std::ranges::find(choices, place, &Choice::place);
        const HWND picture = control(IDC_DC_BMP_HOLDER1 + place);
        ShowWindow(picture, choice != choices.end() && pictureOf(*choice) ? SW_SHOWNA : SW_HIDE);
        InvalidateRect(picture, nullptr, FALSE);
    }
}

/// Sheets are shown as they lie.
int ShortcutRowsGroup::pictureOf(const Choice& choice) const {
    constexpr int kStanding = 158, kLying = 159;
    const DocFeature& feature = *choice.feature;
    if (feature.options.empty()) return 0;
    const int picture = feature.options[static_cast<std::size_t>(currentPlace(sheet, feature))].bitmap;
    // Only the two sheet pictures turn: 159 becomes 158 while the orientation isn't landscape, and
    // any other number goes back as it is. Zero means no picture.
    if (picture != kStanding && picture != kLying) return picture;
    return sheet.workingSettings.orientation == DMORIENT_LANDSCAPE ? kLying : kStanding;
}

bool ShortcutRowsGroup::onDraw(const DRAWITEMSTRUCT& item) {
    // The third picture control has the first one's number plus 2 and so belongs to place 2. A
    // control outside this range matches no place and is left to others.
    const auto choice =
        std::ranges::find(choices, static_cast<int>(item.CtlID) - IDC_DC_BMP_HOLDER1, &Choice::place);
    if (choice == choices.end()) return false;
    paintBitmap(item.hDC, item.rcItem, sheet.pictures, pictureOf(*choice), sheet.rightToLeft);
    return true;
}

// --- choices

bool ShortcutRowsGroup::mayChoose(const SettingRow& row, int) {
    // Only notes the option and refuses nothing; once the new one is set, the old one could no
    // longer be read.
    if (const Choice* const choice = choiceOf(row)) previous = optionOf(sheet, *choice->feature);
    return true;
}

void ShortcutRowsGroup::onChosen(const SettingRow& row) {
    const Choice* const choice = choiceOf(row);
    const auto follow = choice ? ruleOf(*choice->feature).follow : nullptr;
    if (follow) follow(sheet, previous);
}

void ShortcutRowsGroup::onButton(int id) {
    if (std::ranges::find(choices, id, &Choice::control) != choices.end())
        CZVImageEnhancementDlg(sheet).open(window());
}
