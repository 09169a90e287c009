// The picture of one side of a sheet, as the printer's rendering side wrote it for the preview.
#pragma once

#include <windows.h>
#include <optional>
#include <vector>

class SheetPicture {
public:
    /// Nothing when the file is missing or holds no sound picture.
    static std::optional<SheetPicture> read(int job, int side);

    /// By a quarter, so that what ran upwards runs to the right.
    void turn();

    SIZE size() const;
    void draw(HDC context, const RECT& area) const;

private:
    BITMAPINFO description{};
    std::vector<BYTE> pixels;
};
