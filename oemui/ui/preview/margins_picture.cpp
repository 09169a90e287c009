/*
 * Shows what the choices for margins do to a plan, once in the application's view and once at the
 * end of a roll. For the roll, layOutPlan() works out the rectangles without drawing; drawPlan()
 * gives the plan at a size, and drawOverPlan() adds what lies above it, using those rectangles.
 */
#include "preview/margins_picture.h"

#include "preview/roll_picture.h"

namespace preview {
namespace {

constexpr int kPlan = 366, kApplication = 383;

Art stretched(int number, const RECT& area) {
    return {number, Art::TopLeft, {area.left, area.top}, SIZE{widthOf(area), heightOf(area)}, Art::None};
}

}  // namespace

Picture drawApplicationView(const MarginChoices& choices, const RECT& view) {
    // Only pages of the paper's own size keep the printer's margins free.
    constexpr LONG kMargins[] = {14, 18, 7};
    // The tables of margins have three entries, so choices.margins must be 0, 1 or 2. Here it is
    // read for the standard layout alone, in layOutPlan() for all layouts.
    const LONG margin = choices.layout == MarginLayout::Standard ? kMargins[choices.margins] : 0;
    return {stretched(kApplication, view), stretched(kPlan, shrunk(view, margin))};
}

PlanOnRoll layOutPlan(const MarginChoices& choices, const RECT& button, LONG rollWidth) {
    constexpr LONG kRight = 21, kTop = 12, kBottom = 18;
    constexpr LONG kMargins[] = {5, 7, 3}, kLargest = 7;
    constexpr LONG kByPrinter = 4, kInApplication = 2;
    PlanOnRoll layout{};
    const LONG right = button.right - kRight;
    layout.paper = {right - rollWidth, button.top + kTop, right, button.bottom - kBottom};
    // There is room for what a larger page adds.
    const LONG width = rollWidth - 2 * kLargest, height = width * 112 / 157;
    // A roll 171 wide leaves 157 for the page after 7 on either side, and 157 * 112 / 157 makes it
    // 112 high. The page stands on the lower end of the paper, 7 above its edge.
    const LONG left = layout.paper.left + kLargest, bottom = layout.paper.bottom - kLargest;
    layout.page = {left, bottom - height, left + width, bottom};
    const LONG margin = kMargins[choices.margins];
    switch (choices.layout) {
        case MarginLayout::Standard:
            layout.plan = shrunk(layout.page, margin);
            break;
        case MarginLayout::OversizePaper:
            // The plan has to take over the page before that grows. A margin is at most kLargest,
            // so the larger page still fits on the paper's width.
            layout.plan = layout.page;
            layout.page = shrunk(layout.page, -margin);
            break;
        case MarginLayout::Clip:
            layout.plan = layout.page;
            layout.hidden = margin;
            break;
        case MarginLayout::None:
            // A negative margin enlarges: the plan sticks out of the page by 2 or 4 on each side,
            // and drawOverPlan() fades that part.
            layout.plan = shrunk(layout.page, choices.enlargedInApplication ? -kInApplication : -kByPrinter);
            break;
    }
    return layout;
}

Picture drawPlan(SIZE size) {
    return {stretched(kPlan, {0, 0, size.cx, size.cy})};
}

Picture drawOverPlan(const PlanOnRoll& layout, COLORREF ground) {
    Picture picture;
    // At most one of the two fades applies to what layOutPlan() returns: hidden is set for Clip,
    // where plan and page are equal, and the plan begins left of the page for None. The outline
    // and the cutter follow so that the fade doesn't cover them.
    if (layout.hidden) fadeBetween(picture, layout.plan, shrunk(layout.plan, layout.hidden), ground);
    if (layout.plan.left < layout.page.left) fadeBetween(picture, layout.plan, layout.page, ground);
    picture.push_back(Box{layout.page, {}, Pen{}});
    addCutter(picture, layout.paper, layout.page.top, true);
    return picture;
}

}  // namespace preview
