// Puts one page of the document in its place on the side that is being printed.
#pragma once

#include <optional>

#include "job_state.h"

/// How pages lie on a side, against the way in which cells ask for it. Two pages, and how their
/// text runs:
///
///         None       OtherQuarter    HalfTurn
///       +-------+     +-------+     +-------+
///       |  2 ^  |     |  2 v  |     |  1 v  |
///       +-------+     +-------+     +-------+
///       |  1 ^  |     |  1 v  |     |  2 v  |
///       +-------+     +-------+     +-------+
enum class Rotation {
    None,
    OtherQuarter,  // pages that lie on their side lie on the other one
    HalfTurn,      // the whole side is upside down
};

struct PlacedPage {
    HANDLE handle = nullptr;
    const DEVMODEW* devmode = nullptr;
    DWORD number = 0;
    int position = 0;  // on the side, from 0
    Rotation rotation = Rotation::None;
    bool otherOrientation = false;  // than the first page of the side
};

class CPagePlacer {
public:
    explicit CPagePlacer(CJobState& state) : job(state), spool(*state.spool), context(spool.Context()) {}

    /// Between the start and the end of a side; the tiles of a poster make further sides by themselves.
    /// Throws PassEnded.
    void PlacePage(const PlacedPage& page);

private:
    /// The sheet in working units: device pixels, or each axis multiplied by the other one's resolution where
    /// these differ and shapes must be compared.
    struct Sheet {
        LONG unitX = 1, unitY = 1;
        LONG printableWidth = 0, printableHeight = 0;
        LONG physicalWidth = 0, physicalHeight = 0;
        LONG leftMargin = 0, topMargin = 0;
        LONG horizontalOffset = 0, verticalOffset = 0;
        LONG unprintableWidth = 0, unprintableHeight = 0;  // both edges together
    };

    // --- where the page goes
    void measureSheet();
    void ComputeCell(const PlacedPage& page);
    void placeAlone(const PlacedPage& page);
    void placeInCell(const PlacedPage& page, int pages);
    void moveForBooklet(int position);
    PageGeometry shapeOf(const PlacedPage& page, bool sheetIsTurned) const;
    void keepAspect(const PageGeometry& page, bool lies);
    void leaveMargins(const PageGeometry& page, bool lies, bool upsideDown);
    void toDeviceUnits();
    void setBorder();

    // --- on another paper
    void FitToPaper(const PlacedPage& page);
    void centreOnPaper(const PageGeometry& page);
    double scaleToPaper(const PageGeometry& page);
    double scaleToHalf(const PageGeometry& page);

    // --- how it is turned and scaled
    void rescaleForPreview();
    void turn(const PlacedPage& page);
    void applyScale(const PlacedPage& page);
    void turnToTarget(const PlacedPage& page);
    void setTransform(const XFORM& transform);
    void setQuarterTurn(bool otherWay);
    void setHalfTurn();

    // --- the driver's image box
    void fitImageBox();
    void centreImageBox();

    // --- watermark
    void RecordCell(const PlacedPage& page);
    bool isWatermarkDue(DWORD page);
    bool drawWatermarkText(const DEVMODEW* page);
    void drawMarkerText();

    // --- playing
    void markLastSheet(DWORD page);
    void play(const PlacedPage& page);
    void playPosterTiles(const PlacedPage& page);
    RECT posterTile() const;
    RECT insetByMargins(RECT area) const;

    int caps(int index) const { return GetDeviceCaps(context, index); }

    CJobState& job;
    SpoolFile& spool;
    const HDC context;
    Sheet sheet;
    // Of the page in work; device pixels.
    RECT document{};
    std::optional<RECT> border;
    std::optional<RECT> clip;
    bool turned = false;  // lies on its side
};
