// What the finisher does with a sheet: its picture shows where the staples, holes and folds are.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include <QLineF>
#include <QSizeF>
#include <QTransform>

class QPainter;

namespace platform::spooler {

/// Millimetres on a side of the paper.
struct Finishing {
    std::vector<QLineF> staples, folds;
    std::vector<QPointF> holes;

    bool isNone() const { return staples.empty() && folds.empty() && holes.empty(); }
    void draw(QPainter& painter, double dotsPerInch) const;
};

/// How far folds lie from their usual places, in millimetres.
using FoldShifts = std::array<float, 2>;

/// `options` are the driver's features with the options chosen; the paper lies as it is read.
Finishing finishingFor(const std::map<std::string, std::string>& options, const FoldShifts& foldShifts,
                       QSizeF paper);
/// The same on a side that lies another way.
Finishing moved(Finishing finishing, const QTransform& way);

}  // namespace platform::spooler
