// What the finisher does with a sheet: its picture shows where the staples, holes and folds are.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include <QLineF>
#include <QSizeF>

class QPainter;

namespace platform::spooler {

/// Millimetres on the paper, as the side is read.
struct Finishing {
    std::vector<QLineF> staples, folds;
    std::vector<QPointF> holes;

    bool isNone() const { return staples.empty() && folds.empty() && holes.empty(); }
    void draw(QPainter& painter, double dotsPerInch) const;
};

/// How far folds lie from their usual places, in millimetres.
using FoldShifts = std::array<float, 2>;

/// `options` are the driver's features with the options chosen.
Finishing finishingFor(const std::map<std::string, std::string>& options, const FoldShifts& foldShifts,
                       QSizeF paper);
/// The same seen from the other side of the sheet, which is turned over its upper edge or a side.
Finishing fromBehind(Finishing finishing, QSizeF paper, bool turnedUp);

}  // namespace platform::spooler
