// A small bitmap in a memory context, whose pixels read as letters.
#pragma once

#include <winuser.h>

#include <algorithm>
#include <string>

#include "testing/drawing.h"

// Holds a memory context with a bitmap of its own, white at the start, for as long as a test draws
// on it. Tests paint through the context, then compare the pixels as lines of letters, take the
// bitmap as a picture, or ask for the box around what is dark. It can't be copied, as its
// destructor frees both handles.
class Sheet {
public:
    explicit Sheet(int width = 12, int height = 8, int depth = 32) : width_(width), height_(height) {
        dc = CreateCompatibleDC(nullptr);
        bitmap = CreateBitmap(width, height, 1, static_cast<UINT>(depth), nullptr);
        // A new memory context holds a bitmap of one pixel; it is kept to be put back at the end.
        old_ = SelectObject(dc, bitmap);
        PatBlt(dc, 0, 0, width, height, WHITENESS);
    }
    ~Sheet() {
        // The bitmap must leave the context before it is deleted.
        SelectObject(dc, old_);
        DeleteObject(bitmap);
        DeleteDC(dc);
    }
    Sheet(const Sheet&) = delete;
    Sheet& operator=(const Sheet&) = delete;

    void fill(int left, int top, int right, int bottom, COLORREF colour) const {
        const HBRUSH brush = CreateSolidBrush(colour);
        const RECT area = {left, top, right, bottom};
        FillRect(dc, &area, brush);
        DeleteObject(brush);
    }

    // Reads through the context, so its transform, layout and clipping count here. Each row ends
    // in a line break, the last one too.
    std::string rows() const {
        std::string all;
        for (int y = 0; y < height_; ++y) {
            for (int x = 0; x < width_; ++x) all += letter(GetPixel(dc, x, y));
            all += '\n';
        }
        return all;
    }
    // Takes exact colours only: the shades at smoothed edges, or a pixel that can't be read,
    // become '?'.
    static char letter(COLORREF colour) {
        switch (colour) {
            case RGB(255, 255, 255):
                return '.';
            case RGB(0, 0, 0):
                return '#';
            case RGB(255, 0, 0):
                return 'r';
            case RGB(0, 255, 0):
                return 'g';
            case RGB(0, 0, 255):
                return 'b';
            case RGB(0, 255, 255):
                return 'c';
            default:
                return '?';
        }
    }

    HDC dc;
    HBITMAP bitmap;

private:
    int width_, height_;
    HGDIOBJ old_;
};

/// The box of all dark pixels.
inline RECT inkOf(const Sheet& sheet) {
    const QImage picture = platform::pictureOf(sheet.bitmap);
    // Starts inside out, so the first dark pixel sets all four sides, and a sheet without any
    // keeps right and bottom at 0. Right and bottom lie one past the last dark pixel. Pure red
    // counts as dark, with a grey of 87.
    RECT ink = {picture.width(), picture.height(), 0, 0};
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            if (qGray(picture.pixel(x, y)) < 128)
                ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x + 1),
                       std::max(ink.bottom, y + 1)};
    return ink;
}

inline constexpr COLORREF kRed = RGB(255, 0, 0), kGreen = RGB(0, 255, 0), kBlue = RGB(0, 0, 255), kBlack = 0,
                          kWhite = RGB(255, 255, 255);
