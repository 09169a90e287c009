/*
 * Shows seven colour adjustments, each as a typed number and a slider, beside a sample picture
 * before and after. The constructor turns kAdjustments into the rows of the dialog, with ranges
 * and visibility taken from the printer's options. Both controls of an adjustment work on the same
 * element of colourAdjustments in the settings. onShow hands these values to the converter and has
 * the preview painted again; onDraw then recolours the sample with that converter.
 */
#include "dialogs/advanced_colour_settings.h"

#include <commctrl.h>
#include <algorithm>

#include "control_draw.h"
#include "owned.h"
#include "resources/option_dialogs.h"
#include "rules/colour/colour_choice.h"
#include "rules/excluded.h"
#include "windows/window_tools.h"

namespace {
constexpr int kBalloon = 192;

// Each place yields a function of its own, so that an array element can be named as the field of a
// row.
template <int place>
std::int32_t& adjustment(PrivateDevmode& settings) {
    return settings.colourAdjustments[place];
}

// The four inks have a picture, so a nonzero ink also tells them from brightness, saturation and
// tone. Those three have caption texts instead; the captions of an ink are written in onOpen.
struct Adjustment {
    SettingField field;
    const WCHAR* option;  // of "ZVAdvancedColorSetting", which offers it
    int label, text, help;
    int edit, slider;
    int less, zero, more;  // captions of the slider
    int lessText = 0, moreText = 0;
    int ink = 0, inkPicture = 0;
};
// The order follows the places in colourAdjustments, which onShow unpacks by position. A new entry
// needs its place there too.
constexpr Adjustment kAdjustments[] = {
    {adjustment<0>, u"Brightness", IDC_STA_BRIGHTNESS, 4406, 15272, IDC_EDIT_BRIGHTNESS,
     IDC_SLIDER_BRIGHTNESS, IDC_STA_DARKER, IDC_STA_ZERO, IDC_STA_LIGHTER, 1049, 1052},
    {adjustment<1>, u"Saturation", IDC_STA_SATURATION, 4407, 15271, IDC_EDIT_SATURATION,
     IDC_SLIDER_SATURATION, IDC_STA_MUTED, IDC_STA_ZERO1, IDC_STA_VIBRANT, 1059, 1061},
    {adjustment<2>, u"ColorTone", IDC_STA_COLORTONE, 4408, 15273, IDC_EDIT_COLORTONE, IDC_SLIDER_COLORTONE,
     IDC_STA_COOLER, IDC_STA_ZERO2, IDC_STA_WARMER, 1054, 1057},
    {adjustment<3>, u"CyanRange", IDC_STA_CYAN, 4305, 15447, IDC_EDIT_CYAN, IDC_SLIDER_CYAN, IDC_STA_CYAN_MIN,
     IDC_STA_ZERO3, IDC_STA_CYAN_MAX, 0, 0, IDC_CYAN_BMP, 207},
    {adjustment<4>, u"MagentaRange", IDC_STA_MAGENTA, 4306, 15448, IDC_EDIT_MAGENTA, IDC_SLIDER_MAGENTA,
     IDC_STA_MAGENTA_MIN, IDC_STA_ZERO4, IDC_STA_MAGENTA_MAX, 0, 0, IDC_MAGENTA_BMP, 206},
    {adjustment<5>, u"YellowRange", IDC_STA_YELLOW, 4307, 15449, IDC_EDIT_YELLOW, IDC_SLIDER_YELLOW,
     IDC_STA_YELLOW_MIN, IDC_STA_ZERO5, IDC_STA_YELLOW_MAX, 0, 0, IDC_YELLOW_BMP, 204},
    {adjustment<6>, u"BlackRange", IDC_STA_BLACK, 4308, 15446, IDC_EDIT_BLACK, IDC_SLIDER_BLACK,
     IDC_STA_BLACK_MIN, IDC_STA_ZERO6, IDC_STA_BLACK_MAX, 0, 0, IDC_BLACK_BMP, 205},
};

bool isOffered(const CZVUiContext& sheet, const Adjustment& adjustment) {
    return sheet.options().indexOfKeyword(adjustment.option, Feature::AdvancedColorSetting).has_value();
}

/// That of an ink is the option's name: "-25_25".
std::pair<int, int> rangeOf(const CZVUiContext& sheet, const Adjustment& adjustment) {
    // Used for whatever isn't an ink, and for an ink whose option is missing or has a name that
    // can't be read as a range.
    constexpr std::pair kUsual{-50, 50};
    const auto name = adjustment.ink
                          ? sheet.options().nameOfKeyword(Feature::AdvancedColorSetting, adjustment.option)
                          : std::nullopt;
    // In "-25_25" the underscore is at 3, so the parts are "-25" and "25" and the range is -25 to
    // 25.
    const std::size_t middle = name ? name->find(u'_') : std::u16string::npos;
    if (middle == std::u16string::npos) return kUsual;
    const auto least = leadingNumber(name->substr(0, middle)), most = leadingNumber(name->substr(middle + 1));
    // Both ends must be numbers and in rising order; a name like "25_25" gives the usual range.
    return least && most && *least < *most ? std::pair(*least, *most) : kUsual;
}

/// The picture as it will look.
Bitmap adjusted(HDC context, HMODULE pictures, const ColorConverter& converter) {
    const Bitmap picture(LoadBitmapW(pictures, MAKEINTRESOURCEW(kBalloon)));
    BITMAP size{};
    // Without the picture or its size the result is an empty Bitmap, which onDraw checks before it
    // paints.
    if (!picture || !GetObjectW(picture.get(), sizeof size, &size)) return {};
    BITMAPINFO format{};
    // At 32 bits a row needs no padding, so the pixels lie without gaps and can be walked as one
    // array of width times height.
    format.bmiHeader = {.biSize = sizeof format.bmiHeader,
                        .biWidth = size.bmWidth,
                        .biHeight = size.bmHeight,
                        .biPlanes = 1,
                        .biBitCount = 32,
                        .biCompression = BI_RGB};
    void* bits = nullptr;
    Bitmap result(CreateDIBSection(context, &format, DIB_RGB_COLORS, &bits, nullptr, 0));
    // GetDIBits converts the picture to the 32 bits asked for, whatever its own depth, and returns
    // 0 on failure.
    if (!result || !GetDIBits(context, picture.get(), 0, static_cast<UINT>(size.bmHeight), bits, &format,
                              DIB_RGB_COLORS))
        return {};
    const std::span pixels(static_cast<RGBQUAD*>(bits),
                           static_cast<std::size_t>(size.bmWidth) * static_cast<std::size_t>(size.bmHeight));
    // Each pixel is changed by itself, so it doesn't matter that the rows of such a bitmap run
    // from the bottom up.
    for (RGBQUAD& pixel : pixels) converter.VAdjustColor(pixel.rgbRed, pixel.rgbGreen, pixel.rgbBlue);
    return result;
}
}  // namespace

// The table is built for each dialog, not kept as a constant, because ranges and visibility depend
// on the printer's options.
CZVAdvColorSettings::CZVAdvColorSettings(CZVUiContext& shared) : OptionDialog(shared) {
    table.push_back({.control = IDC_GB_ADV_COLORSETTING, .text = title(), .kind = RowKind::Group});
    for (const Adjustment& each : kAdjustments) {
        // What isn't offered still gets its rows, with a question that is answered no. The plus
        // sign turns the lambda into a function pointer, without which the two branches would have
        // no common type.
        const SheetQuestion shown =
            isOffered(sheet, each) ? nullptr : +[](const CZVUiContext&) { return false; };
        const auto [least, most] = rangeOf(sheet, each);
        // A field left empty counts as 0, the neutral middle of the usual range.
        table.push_back({.control = each.edit,
                         .label = each.label,
                         .text = each.text,
                         .kind = RowKind::Number,
                         .field = each.field,
                         .minimum = least,
                         .maximum = most,
                         .ifEmpty = 0,
                         .isShown = shown,
                         .help = each.help});
        // Has the field and the limits of the number above it, so the two can't come to disagree
        // about what is allowed.
        table.push_back({.control = each.slider,
                         .kind = RowKind::Slider,
                         .field = each.field,
                         .minimum = least,
                         .maximum = most,
                         .isShown = shown,
                         .help = each.help});
        for (const auto& [control, text] :
             {std::pair(each.less, each.lessText), {each.zero, 0}, {each.more, each.moreText}, {each.ink, 0}})
            table.push_back({.control = control,
                             .text = text,
                             .kind = RowKind::Text,
                             .isShown = shown,
                             .help = each.help});
    }
    table.push_back({.control = IDC_GB_PREVIEW, .text = 4304, .kind = RowKind::Group, .help = 15450});
    table.push_back({.control = IDC_STA_BEFOREIMAGE, .text = 4821, .kind = RowKind::Text});
    table.push_back({.control = IDC_STA_AFTERIMAGE, .text = 4822, .kind = RowKind::Text, .help = 15450});
    table.push_back({.control = IDC_PREVIEW, .kind = RowKind::Text, .help = 15450});
    table.push_back(kOkButton);
    table.push_back(kCancelButton);
}

DialogTemplate CZVAdvColorSettings::dialogTemplate() const {
    return {IDD_DLG_ADV_COLORSETTING, IDD_DLG_ADV_COLORSETTING_RTL};
}

int CZVAdvColorSettings::title() const {
    return 4303;
}

void CZVAdvColorSettings::onOpen() {
    constexpr int kManySteps = 100, kTick = 10;
    OptionDialog::onOpen();
    for (const Adjustment& each : kAdjustments) {
        const auto [least, most] = rangeOf(sheet, each);
        // The usual range of -50 to 50 has exactly 100 steps and gets a tick at every tenth. One
        // of -25 to 25 has 50 and keeps the slider's own spacing.
        if (most - least >= kManySteps) SendMessageW(control(each.slider), TBM_SETTICFREQ, kTick, 0);
        if (!each.ink) continue;
        for (const int end : {each.less, each.more}) readFromLeft(control(end));
        // The ends of an ink's slider carry the numbers of its range, for example "-25" and "25",
        // since these differ between options.
        SetWindowTextW(control(each.less), formatText(u"%d", {least}).c_str());
        SetWindowTextW(control(each.more), formatText(u"%d", {most}).c_str());
    }
}

// The row isn't looked at: the ink amounts are stored anew after any choice, not just after that
// of an ink.
void CZVAdvColorSettings::onChosen(const SettingRow&) {
    storeInkAmounts(sheet);
    forgetExcluded(sheet, Feature::InputColorSpace);  // those of the program would clear them
}

// The names are bound by position, so the array must have exactly seven elements in the order of
// kAdjustments.
void CZVAdvColorSettings::onShow() {
    const auto& [brightness, saturation, tone, cyan, magenta, yellow, black] =
        sheet.workingSettings.colourAdjustments;
    // The converter takes its arguments in another order than the array: saturation comes before
    // brightness, and black before cyan.
    converter.BSetAdjustments(saturation, brightness, tone, black, cyan, magenta, yellow);
    // The background isn't erased, as the new picture is painted over the old one; erasing it
    // first would make the preview flicker.
    InvalidateRect(control(IDC_PREVIEW), nullptr, FALSE);
}

/// The slider and the picture follow while a number is typed.
bool CZVAdvColorSettings::onCommand(int id, int code) {
    // The base class goes first, and only a change in a field that it takes as its own is
    // followed.
    const bool isMine = OptionDialog::onCommand(id, code);
    if (isMine && code == EN_CHANGE) followTyping();
    return isMine;
}

bool CZVAdvColorSettings::onDraw(const DRAWITEMSTRUCT& item) {
    const int id = static_cast<int>(item.CtlID);
    const auto ink = std::ranges::find(kAdjustments, id, &Adjustment::ink);
    if (ink != std::end(kAdjustments)) {
        paintBitmap(item.hDC, item.rcItem, sheet.pictures, ink->inkPicture, sheet.rightToLeft);
    } else if (id == IDC_PREVIEW_BEFORE) {
        paintBitmap(item.hDC, item.rcItem, sheet.pictures, kBalloon, sheet.rightToLeft);
    } else if (id == IDC_PREVIEW) {
        // Starts from the original picture at every painting, so adjustments never add up over
        // several changes. If it can't be made, nothing is drawn, but the item still counts as
        // handled.
        const Bitmap after = adjusted(item.hDC, sheet.pictures, converter);
        if (after) paintBitmap(item.hDC, item.rcItem, after.get(), sheet.rightToLeft);
    } else {
        return OptionDialog::onDraw(item);
    }
    return true;
}
