#include "sheets/picture_area.h"

#include <algorithm>

#include "preview/preview_renderer.h"
#include "resources/page_controls.h"
#include "rules/earlier_choices.h"
#include "rules/feature_questions.h"
#include "rules/layout/orientation.h"
#include "sheets/sheet_picture.h"
#include "texts/paper_texts.h"

namespace {
constexpr int kPictures[] = {IDC_BTN_PREVIEW_PORT, IDC_BTN_PREVIEW_LAND};
constexpr int kNames[] = {3072, 3073};  // nobody sees them; programs read them out
}  // namespace

bool PictureArea::isPicture(int id) {
    return std::ranges::find(kPictures, id) != std::end(kPictures);
}

void PictureArea::open(HWND dialog) {
    window = dialog;
    for (std::size_t i = 0; i < std::size(kPictures); ++i)
        SetWindowTextW(GetDlgItem(window, kPictures[i]), sheet.text(kNames[i]).c_str());
}

bool PictureArea::isOpen() const {
    return sheet.picture && GetDlgItem(window, kPictures[0]);
}

PreviewSettings PictureArea::describe() const {
    PreviewSettings settings = describeSheet(sheet);
    settings.portraitButton = GetDlgItem(window, IDC_BTN_PREVIEW_PORT);
    settings.landscapeButton = GetDlgItem(window, IDC_BTN_PREVIEW_LAND);
    return settings;
}

void PictureArea::show(const PreviewSettings& settings) {
    shown = settings;
    showSizes();
    const bool hasFocus = isPicture(GetDlgCtrlID(GetFocus()));
    if (const auto roll = sheet.ports.rolls ? sheet.ports.rolls->loaded() : std::nullopt)
        sheet.picture->setRoll({roll->narrowest, roll->widest, roll->width});
    useRenderer();
    sheet.picture->ChoosePreviewButton();
    for (const int picture : kPictures) {
        const HWND button = GetDlgItem(window, picture);
        if (!IsWindowVisible(button)) continue;
        if (hasFocus) SetFocus(button);
        InvalidateRect(button, nullptr, FALSE);
    }
}

void PictureArea::draw(const DRAWITEMSTRUCT& button) const {
    if (!sheet.picture) return;
    useRenderer();
    sheet.picture->PaintPreview(button);
}

void PictureArea::useRenderer() const {
    sheet.picture->CopyPreviewSettings(shown);
}

/// Where the paper comes off a roll, its list doesn't say what is printed on.
void PictureArea::showSizes() const {
    const HWND printedOn = GetDlgItem(window, IDC_PREVIEW_DIMENSIONS),
               document = GetDlgItem(window, IDC_PREVIEW_DOCSIZE);
    const bool isWide = sheet.papers && BIsPlotvanePrinter(sheet);
    const bool differs = sheet.workingSettings.fitToPaper == 1 || sheet.workingSettings.scalePercent != 100;
    ShowWindow(printedOn, isWide ? SW_SHOWNA : SW_HIDE);
    ShowWindow(document, isWide && differs ? SW_SHOWNA : SW_HIDE);
    if (!isWide) return;
    const PaperChoice choice{sheet.workingSettings, sheet.publicPart, *sheet.papers};
    const HMODULE texts = sheet.texts.get();
    const bool isLarger = sheet.options().option(Feature::PrintWithMargins) == u"OversizePaper";
    SetWindowTextW(printedOn, printedOnText(texts, choice, isLarger).c_str());
    SetWindowTextW(document, documentSizeText(texts, choice).c_str());
}

bool PictureArea::onClick(int id) {
    if (id == IDC_PREVIEW_DIMENSIONS || id == IDC_PREVIEW_DOCSIZE) {
        sheet.workingSettings.metric = !sheet.workingSettings.metric;
        return true;
    }
    if (!isPicture(id)) return false;
    EarlierChoices before(sheet);
    switchOrientation(sheet);
    if (!before.areLocksKept(window)) before.putBack();
    return true;
}

bool PictureArea::hasTurned() const {
    const PrivateDevmode* const stored = sheet.storedSettings();
    return isOpen() && stored && stored->orientation != sheet.workingSettings.orientation;
}

bool PictureArea::isBelowPointer() const {
    POINT place;
    GetCursorPos(&place);
    return std::ranges::any_of(kPictures, [&](int picture) {
        const HWND button = GetDlgItem(window, picture);
        RECT area;
        return IsWindowVisible(button) && GetWindowRect(button, &area) && PtInRect(&area, place);
    });
}
