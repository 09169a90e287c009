// Pictures drawn over the controls of a dialog.
#pragma once

#include <windows.h>

/// A picture's number and this is that of its twin for fine screens, twice as large, where there is one.
inline constexpr int kFinePicture = 2000;

/// A picture and its mask, white where the background stays, over a control: in its upper left corner unless
/// it says otherwise.
struct MaskedPicture {
    int image;  // bitmap resources
    int mask;
    int control;
    bool atBottom = false;
    bool atRight = false;
};
void drawMaskedPicture(HWND dialog, HDC context, HMODULE module, const MaskedPicture& picture);

/// Fills a control that the dialog draws with a bitmap, left and right exchanged when mirrored.
void paintBitmap(HDC context, const RECT& area, HMODULE module, int bitmap, bool mirrored);
void paintBitmap(HDC context, const RECT& area, HBITMAP bitmap, bool mirrored);
