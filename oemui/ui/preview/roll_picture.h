// Wide printers: the paper comes off a roll, with the sheet on its end, or lies in the feeder.
#pragma once

#include "preview/sheet_layout.h"

namespace preview {

struct RollLayout {
    SheetLayout sheet;     // upright, from the corner of a picture of its own
    int quarterTurns = 0;  // clockwise, as it comes out
    RECT place{};          // of the turned sheet
    RECT paper{};          // of a roll, below it
    bool longerThanPaper() const { return heightOf(place) > heightOf(paper); }
};
RollLayout layOutOnRoll(const PreviewSettings& settings, const RECT& button, const PreviewRoll& roll);

/// How wide the loaded roll is in the picture.
LONG rollWidth(const PreviewRoll& roll);
/// What lies below the sheet.
Picture drawRoll(const RECT& paper);
/// Where the printer cuts.
void addCutter(Picture& picture, const RECT& paper, LONG place, bool withLine);
/// Where the sheet shows: on the paper, and a little beside it when it is too wide.
std::vector<RECT> visibleOnRoll(const RECT& paper);
/// What lies over it. `ground`: the colour around the picture.
Picture drawOverRoll(const PreviewSettings& settings, const RollLayout& layout, COLORREF ground);

}  // namespace preview
