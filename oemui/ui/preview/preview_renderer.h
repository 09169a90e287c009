// Draws the small picture of the printed sheet into a page's preview button.
#pragma once

#include "preview/preview_settings.h"

/// One serves all pages of a sheet, which paint one at a time. Before each paint a page hands over what its
/// sheet looks like now.
class PreviewRenderer {
public:
    void CopyPreviewSettings(const PreviewSettings& settings) { shown = shownSettings(settings); }
    /// In answer to WM_DRAWITEM of the button that has the sheet's shape.
    void PaintPreview(const DRAWITEMSTRUCT& button);
    /// The two pictures of the dialog for layout and margins.
    void PaintMarginsPreview(const MarginChoices& choices);
    /// Shows one button and hides the other.
    void ChoosePreviewButton();

    /// Whose bitmaps serve for the marks; without it the picture does without them.
    void setPictures(HMODULE module) { pictures = module; }
    void setRoll(const PreviewRoll& loaded) {
        if (loaded.isKnown()) roll = loaded;
    }

private:
    RECT drawPicture(HDC context, const RECT& button) const;
    RECT drawSheet(HDC context, const RECT& button) const;
    RECT drawSheetOnRoll(HDC context, const RECT& button) const;

    PreviewSettings shown;
    PreviewRoll roll;
    HMODULE pictures = nullptr;
    HWND shownButton = nullptr;
};
