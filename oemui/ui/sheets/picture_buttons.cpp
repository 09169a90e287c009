#include "sheets/picture_buttons.h"

#include "preview/preview_renderer.h"
#include "resources/page_controls.h"

bool PictureButtons::isOne(int control) {
    return control == IDC_BTN_PREVIEW_PORT || control == IDC_BTN_PREVIEW_LAND;
}

void PictureButtons::show(HWND dialog, const PreviewSettings& picture) {
    shown = picture;
    shown.portraitButton = GetDlgItem(dialog, IDC_BTN_PREVIEW_PORT);
    shown.landscapeButton = GetDlgItem(dialog, IDC_BTN_PREVIEW_LAND);
    if (!sheet.picture || !shown.portraitButton) return;
    const bool hasFocus = isOne(GetDlgCtrlID(GetFocus()));
    if (const auto roll = sheet.ports.rolls ? sheet.ports.rolls->loaded() : std::nullopt)
        sheet.picture->setRoll({roll->narrowest, roll->widest, roll->width});
    sheet.picture->CopyPreviewSettings(shown);
    sheet.picture->ChoosePreviewButton();
    for (const HWND button : {shown.portraitButton, shown.landscapeButton}) {
        if (!IsWindowVisible(button)) continue;
        if (hasFocus) SetFocus(button);
        InvalidateRect(button, nullptr, FALSE);
    }
}

bool PictureButtons::draw(const DRAWITEMSTRUCT& item) const {
    if (!isOne(static_cast<int>(item.CtlID)) || !sheet.picture) return false;
    sheet.picture->CopyPreviewSettings(shown);  // another page may have painted since
    sheet.picture->PaintPreview(item);
    return true;
}
