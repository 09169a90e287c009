// What programs rely on to the pixel: edges, raster operations, copies, text.
#include <gtest/gtest.h>
#include <winuser.h>

#include <map>
#include <string>

#include "draw/device.h"

namespace {

/// A small colour bitmap in a memory context; pixels read as letters.
class Sheet {
public:
    explicit Sheet(int width = 12, int height = 8, int depth = 32) : width_(width), height_(height) {
        dc = CreateCompatibleDC(nullptr);
        bitmap = CreateBitmap(width, height, 1, static_cast<UINT>(depth), nullptr);
        old_ = SelectObject(dc, bitmap);
        // A bitmap created without bits has undefined contents, so the sheet is made white before
        // anything is read from it.
        PatBlt(dc, 0, 0, width, height, WHITENESS);
    }
    ~Sheet() {
        // A bitmap can't be deleted while it is selected, so the old one goes back first.
        SelectObject(dc, old_);
        DeleteObject(bitmap);
        DeleteDC(dc);
    }

    std::string rows() const {
        std::string all;
        for (int y = 0; y < height_; ++y) {
            for (int x = 0; x < width_; ++x) all += letter(GetPixel(dc, x, y));
            all += '\n';
        }
        return all;
    }
    static char letter(COLORREF colour) {
        static const std::map<COLORREF, char> known = {{RGB(255, 255, 255), '.'}, {RGB(0, 0, 0), '#'},
                                                       {RGB(255, 0, 0), 'r'},     {RGB(0, 255, 0), 'g'},
                                                       {RGB(0, 0, 255), 'b'},     {RGB(0, 255, 255), 'c'}};
        const auto found = known.find(colour);
        // Any other colour reads as '?', so a smoothed edge shows up in a comparison of rows.
        return found == known.end() ? '?' : found->second;
    }

    HDC dc;
    HBITMAP bitmap;

private:
    int width_, height_;
    HGDIOBJ old_;
};

}  // namespace

TEST(Shapes, EdgesLieWhereProgramsExpectThem) {
    Sheet sheet;
    const HBRUSH red = CreateSolidBrush(RGB(255, 0, 0));
    // Right and bottom edges are left out: 1 to 4 fills columns and rows 1 to 3. Rectangle
    // likewise covers columns 5 to 9 and rows 1 to 4, its border included.
    const RECT area = {1, 1, 4, 4};
    FillRect(sheet.dc, &area, red);
    SelectObject(sheet.dc, red);
    Rectangle(sheet.dc, 5, 1, 10, 5);
    MoveToEx(sheet.dc, 1, 6, nullptr);
    // A line leaves out its last point. The pixel at (5, 6) comes from the next line, which starts
    // there and passes (6, 5) on its way to (7, 4).
    LineTo(sheet.dc, 5, 6);
    LineTo(sheet.dc, 7, 4);
    DeleteObject(red);
    EXPECT_EQ(sheet.rows(),
              "............\n"
              ".rrr.#####..\n"
              ".rrr.#rrr#..\n"
              ".rrr.#rrr#..\n"
              ".....#####..\n"
              "......#.....\n"
              ".#####......\n"
              "............\n");
}
