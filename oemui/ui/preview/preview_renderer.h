// Draws the small picture of the printed sheet into a page's preview button.
#pragma once

#include "preview/preview_settings.h"

/// What the printer's roll and its feeder take, in inches.
struct PreviewRoll {
    double narrowest = 8.5;
    double widest = 42;
    double loaded = 42;  // the roll that is in
};

/// One serves all pages of a sheet, which paint one at a time. Before each paint a page hands over what its
/// sheet looks like now.
class PreviewRenderer {
public:
    void CopyPreviewSettings(const PreviewSettings& settings) { shown = shownSettings(settings); }
    /// In answer to WM_PAINT: chooses the button that has the sheet's shape and paints it.
    void PaintPreview();
    /// In answer to WM_DRAWITEM.
    void PaintPreview(const DRAWITEMSTRUCT& button);
    /// Shows one button and hides the other.
    void ChoosePreviewButton();

    /// Whose bitmaps serve for the marks; without it the picture does without them.
    void setPictures(HMODULE module) { pictures = module; }
    void setRoll(const PreviewRoll& loaded) { roll = loaded; }

private:
    void paintSheet(HDC screen);
    void fillBackground(HDC context, const RECT& area) const;

    PreviewSettings shown;
    PreviewRoll roll;
    HMODULE pictures = nullptr;
    HWND shownButton = nullptr;
};

/// What a page invalidates when its sheet changes: the area around two of its controls, the preview buttons
/// or a text beside them.
RECT GetPreviewInvalidRect(HWND dialog, int firstControl, int secondControl);
