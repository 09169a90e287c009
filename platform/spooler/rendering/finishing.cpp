/*
 * Works out where staples, folds and punch holes lie on a sheet, and draws them. finishingFor
 * reads the chosen options and asks one helper for each kind of mark; all of them measure in
 * millimetres from the upper left corner of the paper as it is read. Names they don't know give
 * empty lists, not errors. moved then carries the marks to a side that lies another way, and draw
 * scales them to the painter's dots.
 */
#include "spooler/rendering/finishing.h"

#include <algorithm>
#include <cmath>

#include <QPainter>

#include "common/punch_holes.h"

namespace platform::spooler {
namespace {

using Options = std::map<std::string, std::string>;

// The first feature that is there wins, whatever its option says: a "Stapling" of "None" hides
// "StapleLocation". Empty where none is there.
std::string chosen(const Options& options, std::initializer_list<const char*> features) {
    for (const char* const feature : features)
        if (const auto found = options.find(feature); found != options.end()) return found->second;
    return {};
}

/// From the sheet's left or upper edge, whichever is the longer one.
QLineF across(QSizeF paper, double at) {
    // Square paper counts as upright. On 210 x 297 mm, 99 gives the line from (0, 99) to (210,
    // 99).
    return paper.height() >= paper.width() ? QLineF(0, at, paper.width(), at)
                                           : QLineF(at, 0, at, paper.height());
}

/// In millimetres along the longer edge; a narrow fold halves the other one.
std::vector<QLineF> foldsFor(const std::string& fold, const FoldShifts& shifts, QSizeF paper) {
    const double longer = std::max(paper.width(), paper.height());
    const auto shift = [&](std::size_t number) {
        constexpr double kMost = 5;  // a program may have left anything there
        // A shift beyond 5 mm is dropped, not cut down to 5. NaN fails the comparison and gives 0
        // as well.
        return std::abs(shifts[number]) <= kMost ? shifts[number] : 0.0;
    };
    if (fold == "HalfFold" || fold == "FoldAndStitch") return {across(paper, longer / 2 + shift(0))};
    // On a longer edge of 297 mm the folds lie at 99 and 198, each with a shift of its own.
    if (fold == "LetterFold" || fold == "TriFoldOutward" || fold == "Z_Fold")
        return {across(paper, longer / 3 + shift(0)), across(paper, 2 * longer / 3 + shift(1))};
    if (fold != "HalfFoldNarrow") return {};
    // This fold runs along the longer edge, so across can't make it: 210 mm wide paper folds at
    // 105.
    const double middle = std::min(paper.width(), paper.height()) / 2 + shift(0);
    return {paper.height() >= paper.width() ? QLineF(middle, 0, middle, paper.height())
                                            : QLineF(0, middle, paper.width(), middle)};
}

std::vector<QLineF> staplesFor(const std::string& place, QSizeF paper) {
    // Staples lie 6 mm from the edge and are 12 mm long, half of it on each side of the point
    // given. Those in a corner slant instead, from (6, 14) to (14, 6) on the left.
    constexpr double kInside = 6, kHalf = 6;
    const double width = paper.width(), height = paper.height();
    const auto upright = [&](double x, double y) { return QLineF(x, y - kHalf, x, y + kHalf); };
    const auto level = [&](double x, double y) { return QLineF(x - kHalf, y, x + kHalf, y); };
    if (place == "1left") return {{kInside, kInside + 8, kInside + 8, kInside}};
    if (place == "1right") return {{width - kInside - 8, kInside, width - kInside, kInside + 8}};
    if (place == "2left") return {upright(kInside, height / 4), upright(kInside, 3 * height / 4)};
    if (place == "2top") return {level(width / 4, kInside), level(3 * width / 4, kInside)};
    if (place != "Stitching") return {};
    // Both stitches lie on the line of an unshifted half fold: at (70, 148.5) and (140, 148.5) on
    // 210 x 297 mm.
    if (height >= width) return {level(width / 3, height / 2), level(2 * width / 3, height / 2)};
    return {upright(width / 2, height / 3), upright(width / 2, 2 * height / 3)};
}

std::vector<QPointF> holesFor(const std::string& edge, const std::string& unit, QSizeF paper) {
    constexpr double kInside = 12;
    const double length = edge == "Top" ? paper.width() : paper.height();
    // The number of holes drawn is the one holesAlong returns, which is given the unit's number
    // and the edge's length.
    const auto [count, apart] = holesAlong(length, unit == "ZV3HolePunch"   ? 3
                                                   : unit == "ZV4HolePunch" ? 4
                                                                            : 2);
    std::vector<QPointF> holes;
    for (int hole = 0; hole < count; ++hole) {
        // Puts the row's middle on that of the edge: four holes 80 mm apart lie at -120, -40, 40
        // and 120. An edge of another name adds none.
        const double fromMiddle = (hole - (count - 1) / 2.0) * apart;
        if (edge == "Top") holes.emplace_back(paper.width() / 2 + fromMiddle, kInside);
        if (edge == "Left") holes.emplace_back(kInside, paper.height() / 2 + fromMiddle);
        if (edge == "Right") holes.emplace_back(paper.width() - kInside, paper.height() / 2 + fromMiddle);
    }
    return holes;
}

}  // namespace

Finishing finishingFor(const Options& options, const FoldShifts& foldShifts, QSizeF paper) {
    const std::string fold = chosen(options, {"Folding"});
    std::string staples = chosen(options, {"Stapling", "StapleLocation"});
    // The small stapler has one corner, which is the right one of sheets that are read across.
    const bool hasOneCorner = chosen(options, {"AccessoryOutputBins"}) == "500Stapler";
    if (hasOneCorner && staples == "1left" && paper.width() > paper.height()) staples = "1right";
    // Folding with stitches overrides the staples chosen, while foldsFor makes the half fold that
    // belongs to them.
    return {.staples = staplesFor(fold == "FoldAndStitch" ? "Stitching" : staples, paper),
            .folds = foldsFor(fold, foldShifts, paper),
            .holes = holesFor(chosen(options, {"Punching"}), chosen(options, {"ZVPunchUnitType"}), paper)};
}

// Works on its own copy, so the caller's marks stay as they are.
Finishing moved(Finishing finishing, const QTransform& way) {
    for (auto* const lines : {&finishing.staples, &finishing.folds})
        for (QLineF& line : *lines) line = way.map(line);
    for (QPointF& hole : finishing.holes) hole = way.map(hole);
    return finishing;
}

void Finishing::draw(QPainter& painter, double dotsPerInch) const {
    constexpr double kMillimetresPerInch = 25.4, kHoleRadius = 3;
    painter.save();
    // From here on the unit is a millimetre, for pen widths and the hole radius too; 600 dots per
    // inch make about 23.6 dots of each.
    painter.scale(dotsPerInch / kMillimetresPerInch, dotsPerInch / kMillimetresPerInch);
    painter.setPen(QPen(Qt::gray, 0.3, Qt::DashLine));
    for (const QLineF& fold : folds) painter.drawLine(fold);
    painter.setPen(QPen(Qt::gray, 0.3));
    painter.setBrush(Qt::lightGray);
    for (const QPointF& hole : holes) painter.drawEllipse(hole, kHoleRadius, kHoleRadius);
    painter.setPen(QPen(Qt::darkGray, 0.8, Qt::SolidLine, Qt::RoundCap));
    for (const QLineF& staple : staples) painter.drawLine(staple);
    painter.restore();
}

}  // namespace platform::spooler
