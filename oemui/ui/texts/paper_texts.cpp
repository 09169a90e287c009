/*
 * Words the size of a document's or printed page's paper, and works out its diagonal and the ratio
 * between two sizes. Sizes come from the paper list in tenths of a millimetre, are swapped when
 * the page lies across, and go to one of two formatters by the metric setting. A paper that the
 * list doesn't know gives an empty text in paperSizeText, but zeros in sizeText.
 */
#include "texts/paper_texts.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "devmode_view.h"
#include "string_table.h"
#include "text.h"
#include "texts/typed_texts.h"

namespace {
enum : int {
    kInchesText = 3333,
    kMillimetresText = 3334,
    kPrintedOnText = 4977,
    kDocumentSizeText = 5936,
    kMarginText = 6042
};

bool isLandscape(const PaperChoice& choice) {
    return choice.settings.orientation == DMORIENT_LANDSCAPE;
}

// Takes tenths of a millimetre, 254 to the inch, so 2159 becomes 8.5. millimetresText wants whole
// millimetres instead, rounded by its callers.
std::u16string inchesText(HMODULE texts, double width, double length) {
    return formatText(u"%s × %s ", {formatDecimal(width / 254), formatDecimal(length / 254)}) +
           uiText(texts, kInchesText);
}
std::u16string millimetresText(HMODULE texts, int width, int length) {
    return formatText(u"%d × %d ", {width, length}) + uiText(texts, kMillimetresText);
}

std::u16string sizeText(HMODULE texts, const PaperChoice& choice, int paper, int percent) {
    POINT size = choice.papers.sizeOf(paper).value_or(POINT{});
    if (isLandscape(choice)) std::swap(size.x, size.y);
    const double scale = percent / 100.0;
    if (choice.settings.metric) {
        const auto millimetres = [&](LONG tenths) {
            // Rounds to the nearest after scaling: 2970 tenths at 50 percent are 148.5 mm, which
            // gives 149.
            return static_cast<int>(std::floor(tenths * scale / 10 + 0.5));
        };
        return millimetresText(texts, millimetres(size.x), millimetres(size.y));
    }
    return inchesText(texts, size.x * scale, size.y * scale);
}
}  // namespace

int PaperChoice::documentPaper() const {
    return fieldOf(publicPart, &DEVMODEW::dmPaperSize);
}
int PaperChoice::printedPaper() const {
    return settings.fitToPaper ? settings.fitPaperSize : documentPaper();
}

std::u16string paperSizeText(HMODULE texts, const PaperChoice& choice, bool onWidePrinter) {
    const auto known = choice.papers.sizeOf(choice.documentPaper());
    if (!known || known->x == 0 || known->y == 0) return {};
    POINT size = *known;
    // On a roll the paper itself can lie across.
    bool isTurned = isLandscape(choice);
    // With pdl below 4, landscape doesn't count here. rotate90 turns the result once more, so
    // landscape with pdl 4 and rotate90 ends up unturned.
    if (onWidePrinter) isTurned = (isTurned && choice.settings.pdl >= 4) != (choice.settings.rotate90 != 0);
    if (isTurned) std::swap(size.x, size.y);
    if (!choice.settings.metric) return inchesText(texts, size.x, size.y);
    // Whole numbers only: 2159 gives 216, while 2155 still gives 215.
    const auto millimetres = [](LONG tenths) { return static_cast<int>((tenths + 4) / 10); };
    return millimetresText(texts, millimetres(size.x), millimetres(size.y));
}

int diagonalAngle(const PaperChoice& choice) {
    constexpr int kUsualAngle = 52;
    const auto size = choice.papers.sizeOf(choice.printedPaper());
    if (!size) return kUsualAngle;
    // The height goes first in atan2. Upright A4 has 54.7 degrees, cut to 54; in landscape it has
    // 35.3, cut to 35.
    const double radians = isLandscape(choice) ? std::atan2(size->x, size->y) : std::atan2(size->y, size->x);
    return static_cast<int>(radians * 180 / std::numbers::pi);
}

std::optional<float> ratioToFit(SIZE document, SIZE paper) {
    if (document.cx <= 0 || document.cy <= 0 || paper.cx <= 0 || paper.cy <= 0) return {};
    // The smaller ratio keeps both sides within the paper: from 2100 × 2970 to 1480 × 2100 they
    // are 0.705 and 0.707, so 0.705 is taken.
    return std::min(static_cast<float>(paper.cx) / static_cast<float>(document.cx),
                    static_cast<float>(paper.cy) / static_cast<float>(document.cy));
}

std::u16string printedOnText(HMODULE texts, const PaperChoice& choice, bool withMargin) {
    std::u16string text = uiText(texts, kPrintedOnText) + u' ' +
                          sizeText(texts, choice, choice.printedPaper(), choice.settings.scalePercent);
    if (withMargin) text += u'+' + uiText(texts, kMarginText);
    return text;
}

std::u16string documentSizeText(HMODULE texts, const PaperChoice& choice) {
    return uiText(texts, kDocumentSizeText) + u' ' + sizeText(texts, choice, choice.documentPaper(), 100);
}
