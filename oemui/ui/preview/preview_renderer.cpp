/*
 * Paints the preview buttons by way of a buffer, so that no half-drawn picture is seen. Both ways
 * in first choose the button by the shape of the sheet; paintInto then prepares ground and scale,
 * lets a function draw, copies the result to the screen and adds the focus. For a single button
 * that function leads to a plain sheet or to one on a roll. The settings must have been handed
 * over before, since layout and choice of button both read them.
 */
#include "preview/preview_renderer.h"

#include "owned.h"
#include "preview/margins_picture.h"
#include "preview/painted_sheet.h"
#include "preview/roll_picture.h"

void PreviewRenderer::ChoosePreviewButton() {
    const bool portrait = preview::isShownPortrait(shown);
    shownButton = portrait ? shown.portraitButton : shown.landscapeButton;
    const HWND other = portrait ? shown.landscapeButton : shown.portraitButton;
    // If both shapes share one window, it must not be hidden.
    if (other != shownButton) ShowWindow(other, SW_HIDE);
    ShowWindow(shownButton, SW_SHOW);
}

namespace {

/// The window's own ground.
void fillBackground(HWND window, HDC context, const RECT& area) {
    // The parent answers with the brush it uses behind buttons. It is only borrowed, so it isn't
    // deleted here.
    const auto brush = SendMessageW(GetParent(window), WM_CTLCOLORBTN, reinterpret_cast<WPARAM>(context),
                                    reinterpret_cast<LPARAM>(window));
    FillRect(context, &area, reinterpret_cast<HBRUSH>(brush));
}

/// The whole picture appears at once. `draw` gets the area in the picture's own pixels, and gives back the
/// place around which the focus shows.
template <class Draw>
void paintInto(HWND window, HDC screen, const Draw& draw) {
    SetLayout(screen, 0);  // a sheet looks the same in every language
    RECT client;
    GetClientRect(window, &client);
    const MemoryContext buffer(CreateCompatibleDC(screen));
    const Bitmap bitmap(CreateCompatibleBitmap(screen, client.right, client.bottom));
    if (!buffer || !bitmap) return;
    const SelectedObject selected(buffer.get(), bitmap.get());
    fillBackground(window, buffer.get(), client);
    const double scale = preview::scaleFor(screen);
    // At a scale of 1.5, a client area 300 wide is 200 wide for the picture.
    const RECT area = {0, 0, static_cast<LONG>(client.right / scale),
                       static_cast<LONG>(client.bottom / scale)};
    const RECT focus = draw(buffer.get(), area);
    BitBlt(screen, 0, 0, client.right, client.bottom, buffer.get(), 0, 0, SRCCOPY);
    // The frame goes straight to the screen after the copy, since it inverts what lies below.
    if (GetFocus() == window) preview::draw(screen, {preview::FocusFrame{focus}}, nullptr);
}

/// All of it, since the page has just erased what lies below.
template <class Draw>
void paintWhole(HWND window, const Draw& draw) {
    // This is painted outside WM_PAINT, so the window is declared valid afterwards, or it would be
    // painted again.
    const HDC screen = GetDC(window);
    if (!screen) return;
    paintInto(window, screen, draw);
    ReleaseDC(window, screen);
    ValidateRect(window, nullptr);
}

}  // namespace

void PreviewRenderer::PaintPreview(const DRAWITEMSTRUCT& button) {
    ChoosePreviewButton();  // the other one gets a message of its own when it appears
    if (button.hwndItem != shownButton) return;
    paintInto(shownButton, button.hDC,
              [this](HDC context, const RECT& area) { return drawPicture(context, area); });
}

void PreviewRenderer::PaintMarginsPreview(const MarginChoices& choices) {
    using namespace preview;
    ChoosePreviewButton();
    paintWhole(shown.applicationView, [&](HDC context, const RECT& view) {
        draw(context, drawApplicationView(choices, view), pictures);
        return view;
    });
    paintWhole(shownButton, [&](HDC context, const RECT& button) {
        const PlanOnRoll plan = layOutPlan(choices, button, rollWidth(roll));
        const SIZE size = {widthOf(plan.plan), heightOf(plan.plan)};
        // Read before anything is drawn, while the pixel still shows the bare ground.
        const COLORREF ground = GetPixel(context, 0, 0);
        draw(context, drawRoll(plan.paper), pictures);
        // The plan is drawn upright from 0, 0 and then turned by two quarters, upside down, into
        // its place on the roll. What goes over it follows after.
        draw(context, drawPlan(size), {{0, 0, size.cx, size.cy}, 2, plan.plan, {plan.plan}}, pictures);
        draw(context, drawOverPlan(plan, ground), pictures);
        return button;
    });
}

RECT PreviewRenderer::drawPicture(HDC context, const RECT& button) const {
    return shown.largeFormat ? drawSheetOnRoll(context, button) : drawSheet(context, button);
}

/// Gives back the place around which the focus shows.
RECT PreviewRenderer::drawSheet(HDC context, const RECT& button) const {
    const preview::SheetLayout layout = preview::layOutSheet(shown, button);
    preview::draw(context, preview::drawSheet(shown, layout), pictures);
    constexpr LONG kAround = 9;
    // Shrinking by a negative amount widens the page by 9 on each side, so the focus frame stands
    // clear of it.
    return preview::shrunk(layout.page, -kAround);
}

RECT PreviewRenderer::drawSheetOnRoll(HDC context, const RECT& button) const {
    using namespace preview;
    const RollLayout layout = layOutOnRoll(shown, button, roll);
    if (layout.sheet.empty()) return button;
    const COLORREF ground = GetPixel(context, 0, 0);
    if (shown.rollSource) draw(context, drawRoll(layout.paper), pictures);
    // On a roll only some places of the paper can be seen; without one the sheet shows in its
    // whole place.
    const auto visible = shown.rollSource ? visibleOnRoll(layout.paper) : std::vector{layout.place};
    draw(context, preview::drawSheet(shown, layout.sheet),
         {layout.sheet.sheet, layout.quarterTurns, layout.place, visible}, pictures);
    if (shown.rollSource) draw(context, drawOverRoll(shown, layout, ground), pictures);
    return button;
}
