// What the choices for layout and margins do to a plan: in the application, and on the roll.
#pragma once

#include "preview/picture.h"
#include "preview/preview_settings.h"

namespace preview {

Picture drawApplicationView(const MarginChoices& choices, const RECT& view);

/// The plan on the end of the paper.
struct PlanOnRoll {
    RECT paper;       // that comes off the roll
    RECT page;        // what is cut off
    RECT plan;        // may stick out of the page, where it is lost
    LONG hidden = 0;  // width of the plan's own border that the printer's margins take
};
PlanOnRoll layOutPlan(const MarginChoices& choices, const RECT& button, LONG rollWidth);
/// Upright; it comes out with its head first.
Picture drawPlan(SIZE size);
Picture drawOverPlan(const PlanOnRoll& layout, COLORREF ground);

}  // namespace preview
