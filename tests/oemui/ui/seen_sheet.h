// What a reader sees of a sheet: in its picture beside the settings, and as it came out of the printer.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include <QTransform>

#include "cells.h"
#include "escape_blocks.h"
#include "preview/painted_sheet.h"
#include "preview/sheet_layout.h"
#include "spooler/rendering/sheet_settings.h"
#include "testing/rendering.h"

namespace page_tests {

/// From a side of that size to parts of the sheet, held so that its text can be read.
inline QTransform asRead(const platform::PrintedSide& side, double width, double height) {
    const XFORM& way = side.pages.at(0).world;  // that of the text
    const bool lies = std::abs(way.eM12) > std::abs(way.eM11);
    const int turns = lies ? (way.eM12 < 0 ? 1 : 3) : way.eM11 > 0 ? 0 : 2;
    return QTransform::fromTranslate(-width / 2, -height / 2) * QTransform::fromScale(1 / width, 1 / height) *
           QTransform().rotate(90 * turns) * QTransform::fromTranslate(0.5, 0.5);
}

// --- the middles of the pages, in parts of the sheet

using Middles = std::map<DWORD, QPointF>;

inline Middles middlesOnPaper(const platform::PrintedSide& side, const std::u16string& printer) {
    const auto format = platform::spooler::sheetSettings(printer, &side.settings()).format;
    const QTransform read = QTransform::fromTranslate(format.printable().x(), format.printable().y()) *
                            asRead(side, format.physical().width(), format.physical().height());
    Middles middles;
    for (const auto& [page, document, border, clip, w, watermarked, turnedRound] : side.pages) {
        const QTransform way(w.eM11, w.eM12, w.eM21, w.eM22, w.eDx, w.eDy);
        middles[page] =
            read.map(way.map(QPointF(document.left + document.right, document.top + document.bottom) / 2));
    }
    return middles;
}

/// Of the printed page as it is read, in device units.
inline QSizeF sizeOnPaper(const platform::PlayedPage& page) {
    const auto& [left, top, right, bottom] = page.document;
    const XFORM& way = page.world;
    return {std::hypot(way.eM11, way.eM12) * (right - left), std::hypot(way.eM21, way.eM22) * (bottom - top)};
}

/// Of a document with so many pages.
inline Middles middlesInPicture(const PreviewSettings& settings, DWORD pages) {
    const preview::SheetLayout layout = preview::layOutSheet(settings, {0, 0, 1000, 1000});
    const RECT& sheet = layout.sheet;
    Middles middles;
    for (const preview::PageCell& cell : layout.cells) {
        RECT area = cell.area;
        if (settings.centreOnPage) {
            const POINT shift = preview::shiftOfSmallPage(settings, layout, area);
            area = preview::moved(area, shift.x, shift.y);
        }
        if (const auto page = static_cast<DWORD>(cell.number); page <= pages)
            middles[page] = {((area.left + area.right) / 2.0 - sheet.left) / preview::widthOf(sheet),
                             ((area.top + area.bottom) / 2.0 - sheet.top) / preview::heightOf(sheet)};
    }
    return middles;
}

// --- staples, holes and folds

/// What the finisher does and where on the sheet: "hole left" twice for two.
using Marks = std::vector<std::string>;

/// Places are parts of the sheet.
inline std::string stapleAt(QPointF place) {
    const auto near = [](double at, const char* first, const char* last) {
        return at < 0.2 ? first : at > 0.8 ? last : "";
    };
    return std::string("staple") + near(place.y(), " top", " bottom") + near(place.x(), " left", " right");
}
inline std::string holeAt(QPointF place) {
    const std::pair<double, const char*> edges[] = {
        {place.x(), "left"}, {place.y(), "top"}, {1 - place.x(), "right"}, {1 - place.y(), "bottom"}};
    return std::string("hole ") + std::ranges::min_element(edges)->second;
}

inline Marks marksOnPaper(const platform::PrintedSide& side) {
    const QTransform read = asRead(side, side.paper.cx / 1000.0, side.paper.cy / 1000.0);
    Marks marks;
    for (const QLineF& staple : side.finishing.staples) marks.push_back(stapleAt(read.map(staple.center())));
    for (const QPointF& hole : side.finishing.holes) marks.push_back(holeAt(read.map(hole)));
    for (const QLineF& fold : side.finishing.folds) {
        const QLineF line = read.map(fold);
        marks.push_back(std::abs(line.dx()) > std::abs(line.dy()) ? "level fold" : "upright fold");
    }
    return marks;
}

inline Marks marksInPicture(const PreviewSettings& settings) {
    using namespace preview;
    const SheetLayout layout = layOutSheet(settings, {0, 0, 1000, 1000});
    const auto middle = [&](LONG x, LONG y) {  // of twice the place
        return QPointF((x / 2.0 - layout.sheet.left) / widthOf(layout.sheet),
                       (y / 2.0 - layout.sheet.top) / heightOf(layout.sheet));
    };
    Marks marks;
    for (const Figure& figure : drawSheet(settings, layout)) {
        if (const auto* const hole = std::get_if<Oval>(&figure))
            marks.push_back(
                holeAt(middle(hole->area.left + hole->area.right, hole->area.top + hole->area.bottom)));
        const auto* const stroke = std::get_if<Stroke>(&figure);
        if (!stroke || stroke->pen.colour != RGB(0, 0, 0)) continue;
        const POINT from = stroke->from, to = stroke->to;
        if (stroke->pen.width == 2) marks.push_back(stapleAt(middle(from.x + to.x, from.y + to.y)));
        if (stroke->pen.dotted) marks.emplace_back(from.y == to.y ? "level fold" : "upright fold");
    }
    return marks;
}

// --- in which sheets a document comes out

using Sheet = std::array<std::set<DWORD>, 2>;  // the pages on its front and on its back
using Sheets = std::vector<Sheet>;

inline Sheets copied(const Sheets& sheets, std::size_t copies, bool collated) {
    Sheets all;
    for (std::size_t i = 0; i < sheets.size() * copies; ++i)
        all.push_back(sheets[collated ? i % sheets.size() : i / copies]);
    return all;
}

inline bool isTurnedByHand(const platform::PrintLog& log) {
    const auto notices = log.escapesOf(escape::kSheetCount);
    return !notices.empty() && notices.back().block<SheetCountNotice>().secondSides;
}

/// Where both sides are printed by hand, as somebody finds them who puts the stack back as it came out.
inline Sheets printedSheets(const platform::PrintLog& log, bool faceUp) {
    Sheets sheets;
    for (const platform::PrintedSide& side : log.sides) {
        if (!side.back) sheets.emplace_back();
        for (const platform::PlayedPage& page : side.pages) sheets.back()[side.back].insert(page.page);
    }
    const platform::PrintedSide& first = log.sides.at(0);
    sheets =
        copied(sheets, static_cast<std::size_t>(first.copies), first.settings().dmCollate == DMCOLLATE_TRUE);
    if (!isTurnedByHand(log)) return sheets;
    const std::size_t count = sheets.size() / 2;
    for (std::size_t i = 0; i < count; ++i) sheets[count - 1 - i][1] = sheets[count + i][0];
    sheets.resize(count);
    if (faceUp) std::ranges::reverse(sheets);
    return sheets;
}

/// As the picture has it: the first page first, once.
inline Sheets sheetsInPicture(const PreviewSettings& picture, DWORD pages) {
    if (picture.booklet) return {{{{1, 8}, {2, 7}}}, {{{3, 6}, {4, 5}}}};
    const auto perSide = static_cast<DWORD>(pagesOfCode(picture.pagesPerSheetCode));
    const DWORD sides = picture.duplex == DMDUP_SIMPLEX ? 1 : 2;
    Sheets sheets((pages - 1) / perSide / sides + 1);
    for (DWORD page = 1; page <= pages; ++page) {
        const DWORD side = (page - 1) / perSide;
        sheets[side / sides][side % sides].insert(page);
    }
    if (!picture.poster) return sheets;
    const int perEdge = posterTilesPerSide(picture.posterSize);
    const auto* const tiles = picture.posterTiles.begin();
    const auto printed = std::count(tiles, tiles + perEdge * perEdge, true);
    return copied(sheets, static_cast<std::size_t>(printed), false);
}

/// "1 2 / 3 4 | 5 / | ".
inline std::string inWords(const Sheets& sheets) {
    std::string words;
    for (const auto& [front, back] : sheets) {
        for (const DWORD page : front) words += std::to_string(page) + " ";
        words += "/ ";
        for (const DWORD page : back) words += std::to_string(page) + " ";
        words += "| ";
    }
    return words;
}

}  // namespace page_tests
