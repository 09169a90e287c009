/*
 * Builds a dialog of photo settings from two small tables, one for features that are on or off and
 * one for features with levels. The constructor turns them into the rows that OptionDialog gets,
 * so there is no fixed row array. Option 0 of a level feature means automatic, and the slider
 * covers options 1 to 4. onShow records the last level set by hand in levels, and onChosen puts it
 * back when the automatic box is cleared.
 */
#include "dialogs/image_enhancement_dialog.h"

#include <commctrl.h>
#include <algorithm>

#include "control_draw.h"
#include "resources/option_dialogs.h"
#include "rules/quality/photo_settings.h"

namespace {
constexpr int kAutomatic = 0;  // the option; those behind it are the levels
constexpr int kWeakest = 1, kStrongest = 4;
constexpr int kHelpOn = 15434, kHelpOff = 15435, kHelpAutomatic = 15436;

// No selected option counts as automatic, which disables the slider and its labels.
template <Feature feature>
bool isByHand(const CZVUiContext& sheet) {
    return sheet.options().selectedIndex(feature).value_or(kAutomatic) != kAutomatic;
}

struct Switch {
    Feature feature;
    int box, picture, on, off;
    int name, help;
};
constexpr Switch kSwitches[] = {
    {Feature::RedEyeReduction, IDC_RED_EYE, IDC_REDEYE, IDC_ONREDEYE, IDC_OFFREDEYE, 4862, 15437},
    {Feature::Keenview, IDC_KEEN_VIEW, IDC_KEENVIEW, IDC_SMART_ON, IDC_SMART_OFF, 4158, 15440},
};

// Each entry yields a group, a picture, a box for automatic, a slider and two end labels, all tied
// to one feature.
struct Level {
    Feature feature;
    int box, picture, automatic, slider, weakest, strongest;
    int name, automaticText, help;
    SheetQuestion isByHand;
};
constexpr Level kLevels[] = {
    {Feature::Contrast, IDC_CONTRAST_ENHANCEMENT, IDC_CONTRAST, IDC_CONTRAST_AUTO, IDC_SLIDER_CONTRAST,
     IDC_CONTRAST_OFF, IDC_CONTRAST_HIGH, 4860, 4155, 15438, isByHand<Feature::Contrast>},
    {Feature::Litheglow, IDC_LITHE_GLOW_NEW, IDC_LITHEGLOW, IDC_LITHEGLOW_AUTO, IDC_SLIDER_DIGITAL,
     IDC_DIGITAL_OFF, IDC_DIGITAL_HIGH, 4861, 4157, 15439, isByHand<Feature::Litheglow>},
    {Feature::Sharpness, IDC_SHARP_NESS, IDC_SHARPNESS, IDC_SHARPNESS_AUTO, IDC_SLIDER_SHARPNESS,
     IDC_SHARPNESS_OFF, IDC_SHARPNESS_HIGH, 4159, 4160, 15441, isByHand<Feature::Sharpness>},
    {Feature::ZVSmoothing, IDC_SMOOTHING, IDC_SMOOTH, IDC_SMOOTHING_AUTO, IDC_SLIDER_SMOOTHING,
     IDC_SMOOTHING_OFF, IDC_SMOOTHING_HIGH, 4161, 4162, 15442, isByHand<Feature::ZVSmoothing>},
};

/// Names that differ where business documents are printed.
constexpr ControlText kBusinessTexts[] = {
    {IDC_RED_EYE, 4153}, {IDC_LITHE_GLOW_NEW, 4156}, {IDC_CONTRAST_ENHANCEMENT, 4154}};
}  // namespace

CZVImageEnhancementDlg::CZVImageEnhancementDlg(CZVUiContext& shared) : OptionDialog(shared) {
    // The reference returned points into the vector and holds only until the next add, so finish a
    // row before adding another.
    const auto add = [&](Feature feature, int control, RowKind kind, int text, RowHelp help) -> SettingRow& {
        return table.emplace_back(
            SettingRow{.control = control, .text = text, .kind = kind, .feature = feature, .help = help});
    };
    // Takes a Switch or a Level, which both have feature, box, picture, name and help.
    const auto addBox = [&](const auto& setting) {
        const RowHelp help = RowHelp::ofItemElse(setting.help);
        add(setting.feature, setting.box, RowKind::Group, setting.name, help);
        add(setting.feature, setting.picture, RowKind::Text, RowText::kNone, help);
    };
    for (const Switch& setting : kSwitches) {
        addBox(setting);
        add(setting.feature, setting.on, RowKind::Radio, 1071, kHelpOn);
        add(setting.feature, setting.off, RowKind::Radio, 1117, kHelpOff).value = 0;
    }
    for (const Level& setting : kLevels) {
        addBox(setting);
        add(setting.feature, setting.automatic, RowKind::Check, setting.automaticText, kHelpAutomatic).value =
            kAutomatic;
        SettingRow& slider = add(setting.feature, setting.slider, RowKind::Slider, RowText::kNone,
                                 RowHelp::ofItemElse(setting.help));
        slider.minimum = kWeakest;
        slider.maximum = kStrongest;
        slider.isEnabled = setting.isByHand;
        for (const auto& [control, text] : {std::pair(setting.weakest, 1117), {setting.strongest, 3427}})
            add(setting.feature, control, RowKind::Text, text, -1).isEnabled = setting.isByHand;
    }
    table.push_back(kOkButton);
    table.push_back(kCancelButton);
}

DialogTemplate CZVImageEnhancementDlg::dialogTemplate() const {
    return {IDD_DLG_IMAGE_ENHANCEMENT, IDD_DLG_IMAGE_ENHANCEMENT_RTL};
}

int CZVImageEnhancementDlg::title() const {
    return isForBusinessPictures(sheet) ? 4832 : 4863;
}

void CZVImageEnhancementDlg::onOpen() {
    OptionDialog::onOpen();
    if (!isForBusinessPictures(sheet)) return;
    // Runs after the base class has opened the dialog, so these names are the last ones set.
    for (const ControlText& text : kBusinessTexts) setText(control(text.control), text.number);
}

void CZVImageEnhancementDlg::onChosen(const SettingRow& row) {
    // No longer automatic: the level is the slider's.
    const auto level = levels.find(*row.feature);
    // After a tick the option is 0 and nothing happens here. After clearing, the option is another
    // one and gives way to the remembered level: if the slider stood at 3 before, option 3 is
    // selected again.
    if (row.kind == RowKind::Check && level != levels.end() &&
        sheet.options().selectedIndex(*row.feature) != kAutomatic)
        sheet.options().select(*row.feature, level->second);
}

void CZVImageEnhancementDlg::onShow() {
    for (const Level& setting : kLevels) {
        // An entry starts at 1 and is then overwritten only by a level other than automatic, so
        // the slider keeps its place while the setting is automatic.
        int& level = levels.try_emplace(setting.feature, kWeakest).first->second;
        const int now = sheet.options().selectedIndex(setting.feature).value_or(kAutomatic);
        if (now != kAutomatic) level = now;
        SendMessageW(control(setting.slider), TBM_SETPOS, TRUE, level);
    }
    // Text rows without a text number are the pictures, which depend on the options and need a new
    // paint.
    for (const SettingRow& row : table)
        if (row.kind == RowKind::Text && row.text.number == RowText::kNone)
            InvalidateRect(control(row.control), nullptr, FALSE);
}

bool CZVImageEnhancementDlg::onDraw(const DRAWITEMSTRUCT& item) {
    const auto row = std::ranges::find(table, static_cast<int>(item.CtlID), &SettingRow::control);
    if (row == table.end() || row->kind != RowKind::Text) return OptionDialog::onDraw(item);
    // Picture number 0 means that nothing is painted, yet the item still counts as handled.
    if (const int picture = pictureOfSetting(sheet, *row->feature))
        paintBitmap(item.hDC, item.rcItem, sheet.pictures, picture, sheet.rightToLeft);
    return true;
}
