/*
 * Draws what the document shows on a page: text lines, a logo and a chart on the first page, page
 * numbers and the watermark. The functions turn the layout and the settings into shapes and add
 * them to the scene, where later ones lie over earlier ones. A small page's shift moves its
 * contents, and the colours pass through inked(), apart from the fixed blue of page numbers.
 */
#include "preview/page_content.h"

#include <algorithm>

#include "cells.h"
#include "preview/colours.h"

namespace preview {
namespace {

LONG shorterSide(const RECT& area) {
    return std::min(widthOf(area), heightOf(area));
}

/// Wide printers show a page's margins as a frame in it.
struct Margins {
    int side, between, top;
};
// A side of 0 also tells addTextLines() that there is no frame.
Margins marginsOf(const PreviewSettings& settings) {
    const bool framed = settings.printWithMargins && settings.marginLayout != MarginLayout::Clip;
    return framed ? Margins{1, 1, 2} : Margins{};
}

void addTextLines(const Scene& scene, const PageCell& cell) {
    const PreviewSettings& settings = scene.settings;
    const SheetLayout& layout = scene.layout;
    const int inset = layout.inset, step = layout.lineStep;
    LONG left = cell.area.left + inset, right = cell.area.right - inset;
    LONG middle = left / 2 + right / 2;
    LONG y = cell.area.top + inset;
    // Text stops one unit above the page's lower edge, even when the cell reaches further down.
    LONG bottom = std::min(cell.area.bottom - inset, layout.page.bottom - layout.unit);
    // A left of 10 puts the frame at 11 and the text at 12; a top of 10 puts them at 12 and 13.
    // The middle is taken again from the frame so that short lines still end halfway.
    if (const Margins m = marginsOf(settings); settings.largeFormat && m.side) {
        scene.add(Box{{left + m.side, y + m.top, right - m.side, bottom - m.top}, {}, Pen{kBlack, 1, true}});
        middle = (left + m.side) / 2 + (right - m.side) / 2;
        left += m.side + m.between;
        right -= m.side + m.between;
        y += m.top + m.between;
        bottom -= m.top + m.between;
    }
    if (layout.scalePercent > 100) {
        right = layout.page.right;
        // The new right edge can lie before the old middle, and a short line would then be longer
        // than a full one.
        if (right < middle || middle < left) middle = right;
    }
    const POINT shift = shiftOfSmallPage(scene, cell.area);
    left += shift.x;
    middle += shift.x;
    right += shift.x;
    y += shift.y;
    bottom += shift.y;
    const Pen pen{inked(settings, kGrey)};
    // A paragraph is an indented line, full lines and one to the middle. With a step of 4 and 80
    // of room it is 20, so rest runs through 16, 12, 8 and 4, which makes six lines in all. The
    // step must be above 0, or the loop over rest wouldn't end.
    const LONG paragraph = std::max<LONG>(3 * step, (cell.area.bottom - inset - y) / 4);
    const bool endsEarly = settings.booklet && cell.number != 1;  // a document's last page
    for (int paragraphs = 0; y < bottom && !(endsEarly && paragraphs == 2); ++paragraphs) {
        // Moves y on even below the bottom, where nothing is drawn, so the loop over the
        // paragraphs comes to its end.
        const auto line = [&](LONG from, LONG to) {
            if (y < bottom) scene.add(Stroke{{from, y}, {to, y}, pen});
            y += step;
        };
        line(left + inset, right);
        for (LONG rest = paragraph - step; rest > 0; rest -= step) line(left, right);
        line(left, middle);
    }
}

/// A large E.
void addLogo(const Scene& scene, const RECT& cell) {
    const auto& settings = scene.settings;
    const int inset = scene.layout.inset;
    const Margins margins = marginsOf(settings);
    const POINT shift = shiftOfSmallPage(scene, cell);
    // The thickness of a stroke: a shorter side of 120 with insets of 10 gives 100 / 4 / 5 = 5, so
    // the letter is 25 high and 21 wide. At least 1 keeps it visible in tiny cells.
    const LONG f = std::max<LONG>((shorterSide(cell) - 2 * inset) / 4 / 5, 1);
    const LONG x = cell.left + inset + margins.side + shift.x;
    const LONG y = cell.top + inset + margins.top + shift.y;
    const Scheme scheme = schemeOf(settings);
    const COLORREF dark = inked(settings, RGB(64, 64, 64));
    const COLORREF colour = scheme == Scheme::Colour  ? inked(settings, kBlue)
                            : scheme == Scheme::Sepia ? sepiaTone(dark)
                                                      : dark;
    // A white ground a little larger than the letter covers the text lines behind it.
    scene.add(Box{{x - 1, y - 1, x + 5 * f + 1, y + 5 * f + 2}, inked(settings, kWhite), {}});
    const LONG stem = x + f + 1, arm = x + 3 * f + 1, end = x + 4 * f + 1;
    scene.add(Shape{{{x, y},
                     {x, y + 5 * f},
                     {end, y + 5 * f},
                     {end, y + 4 * f},
                     {stem, y + 4 * f},
                     {stem, y + 3 * f},
                     {arm, y + 3 * f},
                     {arm, y + 2 * f},
                     {stem, y + 2 * f},
                     {stem, y + f},
                     {end, y + f},
                     {end, y}},
                    colour,
                    {}});
}

void addChart(const Scene& scene, const RECT& cell) {
    const auto& settings = scene.settings;
    const int inset = scene.layout.inset;
    const Margins margins = marginsOf(settings);
    // The chart takes half the side and f is a twentieth of it, so the frame is about 10 f wide:
    // four bars of 2 f and one f free at either end. A side of 100 gives a frame of 50 and an f of
    // 5.
    const LONG side = shorterSide(cell) - 2 * inset, f = std::max<LONG>(side / 20, 1);
    RECT frame = {cell.left + inset + margins.side, cell.bottom - inset - side / 2 - margins.top,
                  cell.left + inset + side / 2 + margins.side, cell.bottom - inset - margins.top};
    if (scene.layout.scalePercent < 100) {
        const POINT shift = shiftOfSmallPage(scene, cell);
        // Sideways the chart follows the shift in any case, downwards only when the page is
        // centred.
        frame = moved(frame, shift.x, settings.centreOnPage ? shift.y - inset : 0);
    }
    if (frame.top > scene.layout.page.bottom - scene.layout.unit) return;
    // Whole hundreds only: 50 percent gives 0, 100 gives 1 and 200 gives 2. The white ground thus
    // reaches two edges beyond the frame, and on reduced pages both coincide.
    const int edge = scene.layout.scalePercent / 100;
    frame = shrunk(moved(frame, 2 * edge, -2 * edge), -3 * edge);
    scene.add(Box{frame, inked(settings, kWhite), {}});
    frame = shrunk(frame, 2 * edge);

    // The top counts in f from the frame's upper edge, so a smaller one means a taller bar: of
    // about 10 f, red takes 3 and blue 8.
    const struct {
        int top;
        COLORREF colour, grey;
    } bars[] = {{7, RGB(255, 0, 0), RGB(117, 117, 117)},
                {4, RGB(255, 255, 0), RGB(243, 243, 243)},
                {5, kGreen, RGB(204, 204, 204)},
                {2, kBlue, RGB(64, 64, 64)}};
    const Scheme scheme = schemeOf(settings);
    LONG left = frame.left + f;
    for (const auto& bar : bars) {
        const bool darkest = bar.colour == kBlue;
        // The blue bar takes its sepia from its dark grey, lightened for toner saving beforehand;
        // the others take it from their own colour.
        const COLORREF sepia = sepiaTone(darkest ? inked(settings, bar.grey) : bar.colour);
        const COLORREF colour = scheme == Scheme::Sepia  ? sepia
                                : scheme == Scheme::Grey ? bar.grey
                                                         : bar.colour;
        scene.add(
            Box{{left, frame.top + bar.top * f, left + 2 * f, frame.bottom}, inked(settings, colour), {}});
        left += 2 * f;
    }
    scene.add(Box{frame, {}, Pen{inked(settings, kBlack)}});
}

COLORREF watermarkColour(const PreviewSettings& settings) {
    constexpr int kLevels[] = {215, 185, 165, 135, 120, 100, 70, 50, 30, 0};
    // The shade must be 0 to 9. addWatermark() checks that before it calls this.
    const int level = kLevels[settings.watermark.shade];
    if (settings.grayscale) return inked(settings, RGB(level, level, level));
    if (settings.sepia) return inked(settings, sepiaTone(inked(settings, RGB(64, 64, 64))));
    constexpr struct {
        bool red, green, blue;
    } kFull[] = {{},
                 {true},
                 {true, true},
                 {false, true},
                 {false, true, true},
                 {false, false, true},
                 {true, false, true}};
    const int colour = settings.watermark.colour;
    // The table marks the channels that are at 255, and the others get the level. Colour 1 is
    // RGB(255, 215, 215) at shade 0 and RGB(255, 0, 0) at shade 9. A colour outside 0 to 6 is
    // treated like 0, a plain grey.
    const auto full = colour >= 0 && colour <= 6 ? kFull[colour] : kFull[0];
    return inked(settings, RGB(full.red ? 255 : level, full.green ? 255 : level, full.blue ? 255 : level));
}

}  // namespace

// Logo and chart come after the text, because their white grounds have to cover its lines.
void addPageContent(const Scene& scene, const PageCell& cell) {
    addTextLines(scene, cell);
    if (cell.number != 1) return;
    addLogo(scene, cell.area);
    addChart(scene, cell.area);
}

void addPageNumber(const Scene& scene, const RECT& cell, int number) {
    const PreviewSettings& settings = scene.settings;
    const SheetLayout& layout = scene.layout;
    constexpr int kSixteen = 6;
    Label label;
    const std::string digits = std::to_string(number);
    label.text.assign(digits.begin(), digits.end());
    label.middle = {cell.left + widthOf(cell) / 2, cell.top + heightOf(cell) / 2};
    label.face = u"Arial";
    label.weight = settings.pagesPerSheetCode == kSixteen ? FW_MEDIUM : FW_BOLD;
    // Grows with the cell's share of the page. If kDotsPerInch is 96, a cell with half the page's
    // shorter side gets 533 * 50 / 100 / 11 = 24. Multiplying before dividing keeps the share from
    // being cut to 0, and the minus asks for the height of the characters, as in GDI fonts.
    label.height =
        -static_cast<int>(400 * kDotsPerInch / 72 * shorterSide(cell) / shorterSide(layout.page) / 11);
    label.colour = kBlue;
    label.outlined = true;
    label.within = cell;
    scene.add(label);
}

// Gives back the area the watermark was kept within: moved when the page is centred, otherwise as
// given. An unshown watermark or a shade without a level leaves it unchanged too.
RECT addWatermark(const Scene& scene, const RECT& given) {
    const PreviewSettings& settings = scene.settings;
    const SheetLayout& layout = scene.layout;
    const SheetWatermark& watermark = settings.watermark;
    if (!watermark.shown || watermark.shade < 0 || watermark.shade > 9) return given;
    const POINT shift = shiftOfSmallPage(scene, given);
    const RECT cell = settings.centreOnPage ? moved(given, shift.x, shift.y) : given;
    const RECT& whole = settings.pagesPerSheetCode == 1 ? layout.page : layout.sheet;
    constexpr int kBold = 1, kItalic = 2, kBoldItalic = 3;
    Label label;
    label.text = watermark.text;
    label.middle = {given.left + widthOf(given) / 2 + shift.x, given.top + heightOf(given) / 2 + shift.y};
    label.degrees = watermark.degrees;
    label.face = watermark.face;
    // The size is in tenths of a point. At 96 dots per inch, 480 is 48 points or 64 pixels, and a
    // cell with half the shorter side of the whole gets 32. The minimum of 1 below matters because
    // a height of 0 would mean a default size to GDI.
    const int height =
        MulDiv(watermark.points / 10, kDotsPerInch, 72) * shorterSide(given) / shorterSide(whole);
    label.height = -std::max(height, 1);
    label.weight = watermark.style == kBold || watermark.style == kBoldItalic ? FW_BOLD : FW_NORMAL;
    label.italic = watermark.style == kItalic || watermark.style == kBoldItalic;
    label.colour = watermarkColour(settings);
    label.within = cell;
    scene.add(label);
    return cell;
}

}  // namespace preview
