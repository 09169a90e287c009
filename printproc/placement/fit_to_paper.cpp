// Pages on paper of another size than their own.
#include <algorithm>
#include <cstdlib>

#include "placement/page_placer.h"

namespace {

/// A page and the paper it comes to lie on, along one axis.
struct Axis {
    double room;         // printable, on the paper
    double unprintable;  // of the paper, both edges together
    double paper;
    double page;  // its printable part
    double wholePage;
};

/// Where the scaled page begins so that it lies in the middle of the paper, whose two margins are alike.
double middle(const Axis& axis, double scale) {
    const double pageMargin = scale * (axis.wholePage - axis.page) / 2;
    return (axis.paper - scale * axis.wholePage) / 2 + pageMargin - axis.unprintable / 2;
}

void place(LONG& from, LONG& to, double begin, double room, double size) {
    from = static_cast<LONG>(std::clamp(begin, 0.0, std::max(room - size, 0.0)));
    to = from + static_cast<LONG>(size);
}

}  // namespace

void CPagePlacer::FitToPaper(const PlacedPage& page) {
    const DriverJobSettings& s = job.settings;
    // A page of another orientation than its neighbours' lies the other way round in its place.
    const bool turnedSize = s.useTargetGeometry || page.otherOrientation;
    const PageGeometry* const size = job.GeometryOf(page.devmode, turnedSize);
    double scale = 1;
    if (s.bookletRequested && s.targetPaperSize == page.devmode->dmPaperSize)
        scale = 1;  // the halves are cells like any others
    else if (!size || size->printableWidth <= 0 || size->printableHeight <= 0)
        document = {0, 0, document.right + 1, document.bottom + 1};
    else if (!s.fitScaled)
        centreOnPaper(*size);
    else
        scale = s.bookletRequested ? scaleToHalf(*size) : scaleToPaper(*size);
    job.layout.scaleFactor = static_cast<float>(scale);
}

void CPagePlacer::centreOnPaper(const PageGeometry& page) {
    const auto centre = [](LONG& from, LONG& to, LONG room, LONG size) {
        from = (room - size) / 2;
        to = size >= room ? room + 1 + std::abs(from) : room + 1 - std::abs(from);
    };
    centre(document.left, document.right, sheet.printableWidth, page.printableWidth);
    centre(document.top, document.bottom, sheet.printableHeight, page.printableHeight);
}

double CPagePlacer::scaleToPaper(const PageGeometry& page) {
    const Axis across = {static_cast<double>(sheet.printableWidth),
                         static_cast<double>(sheet.unprintableWidth),
                         static_cast<double>(sheet.physicalWidth), static_cast<double>(page.printableWidth),
                         page.physicalWidth};
    const Axis along = {static_cast<double>(sheet.printableHeight),
                        static_cast<double>(sheet.unprintableHeight),
                        static_cast<double>(sheet.physicalHeight), static_cast<double>(page.printableHeight),
                        page.physicalHeight};
    const double scale = std::min(across.room / across.page, along.room / along.page);
    place(document.left, document.right, middle(across, scale), across.room, scale * across.page);
    place(document.top, document.bottom, middle(along, scale), along.room, scale * along.page);
    return scale;
}

/// In a booklet each page lies on its side in one half of the sheet, in the middle between the outer edge and
/// the fold.
double CPagePlacer::scaleToHalf(const PageGeometry& page) {
    constexpr double kFromFold = 15;
    if (!turned) return 1;
    Axis across = {static_cast<double>(document.right - document.left),
                   static_cast<double>(sheet.unprintableWidth), static_cast<double>(sheet.physicalWidth),
                   static_cast<double>(page.printableHeight), page.physicalHeight};
    Axis along = {static_cast<double>(document.bottom - document.top),
                  static_cast<double>(sheet.unprintableHeight), static_cast<double>(sheet.physicalHeight),
                  static_cast<double>(page.printableWidth), page.physicalWidth};
    const double scale = std::min(across.room / across.page, along.room / along.page);
    if (scale == 1) return 1;
    const auto placeBetween = [&](LONG& from, LONG& to, Axis axis, bool foldCrosses, LONG end) {
        const LONG low = from, high = to;
        const double size = scale * axis.page;
        if (foldCrosses) {
            axis.paper /= 2;
            axis.room -= kFromFold;
        }
        place(from, to, middle(axis, scale), axis.room, size);
        if (foldCrosses && high >= end) {  // the half whose outer edge comes last
            std::tie(from, to) = std::pair(high - to, high - from);
        } else {
            from += low;
            to += low;
        }
    };
    const bool foldIsLevel = sheet.physicalHeight > sheet.physicalWidth;
    placeBetween(document.left, document.right, across, !foldIsLevel, sheet.printableWidth);
    placeBetween(document.top, document.bottom, along, foldIsLevel, sheet.printableHeight);
    return scale;
}
