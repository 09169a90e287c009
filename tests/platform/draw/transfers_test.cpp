// Pixels brought from one context or picture to another.
#include <gtest/gtest.h>

#include <cstring>

#include "sheet.h"
#include "testing/drawing.h"

// The source is red on its left half and black on its right, the target white up to column 4 and
// blue after it. Copying gives "rr##". AND with blue leaves no common bits, so red and black both
// turn black. OR makes red and blue magenta, which the rows show as '?', while black leaves the
// blue alone. The copies are one pixel high, so the second row must come out untouched.
TEST(Transfers, CombineSourceAndTarget) {
    const Sheet source(4, 2), target(12, 2);
    source.fill(0, 0, 2, 2, kRed);
    source.fill(2, 0, 4, 2, kBlack);
    target.fill(4, 0, 12, 2, kBlue);
    const DWORD operations[] = {SRCCOPY, SRCAND, SRCPAINT};
    for (int i = 0; i < 3; ++i) BitBlt(target.dc, i * 4, 0, 4, 1, source.dc, 0, 0, operations[i]);
    EXPECT_EQ(target.rows(), "rr######??bb\n....bbbbbbbb\n");
    EXPECT_EQ(GetPixel(target.dc, 8, 0), RGB(255, 0, 255));
    EXPECT_EQ(GetPixel(target.dc, 10, 0), kBlue);
}

// A width of -3 from x = 9 fills columns 8, 7 and 6 in that order, so red, green, blue reads "bgr"
// from the left. The last copy asks for four rows from source row 1 on. The source has just one
// there, so "g#" lands in the top row and the three below stay white.
TEST(Transfers, MirrorAndStretchAndLeaveOutWhatTheSourceLacks) {
    const Sheet source(3, 2), target(12, 4);
    source.fill(0, 0, 1, 2, kRed);
    source.fill(1, 0, 2, 2, kGreen);
    source.fill(2, 0, 3, 1, kBlue);
    source.fill(2, 1, 3, 2, kBlack);
    StretchBlt(target.dc, 0, 0, 6, 4, source.dc, 0, 0, 3, 2, SRCCOPY);
    StretchBlt(target.dc, 9, 0, -3, 2, source.dc, 0, 0, 3, 2, SRCCOPY);
    BitBlt(target.dc, 10, 0, 2, 4, source.dc, 1, 1, SRCCOPY);
    EXPECT_EQ(target.rows(),
              "rrggbbbgr.g#\n"
              "rrggbb#gr...\n"
              "rrgg##......\n"
              "rrgg##......\n");

    // Under a right-to-left layout a copied picture is mirrored along with the coordinates, unless
    // this bit is set as well. The layout goes back to 0 before the rows are read, so that the
    // reading itself isn't done under the mirrored one.
    constexpr DWORD kKeepPictures = 8;
    const Sheet mirrored(3, 1);
    for (const DWORD kept : {DWORD{0}, kKeepPictures}) {
        SetLayout(mirrored.dc, LAYOUT_RTL | kept);
        BitBlt(mirrored.dc, 0, 0, 3, 1, source.dc, 0, 0, SRCCOPY);
        SetLayout(mirrored.dc, 0);
        EXPECT_EQ(mirrored.rows(), kept ? "rgb\n" : "bgr\n");
    }
}

// Pixel 3 is the last one of the black half. COLORONCOLOR repeats source pixels and leaves it pure
// black, while HALFTONE must blend it with the white neighbour into some grey between. Pixel 0 has
// to stay black in both modes.
TEST(Transfers, EnlargeWithoutSteps) {
    const Sheet source(2, 1), target(8, 1);
    source.fill(0, 0, 1, 1, kBlack);
    for (const int mode : {COLORONCOLOR, HALFTONE}) {
        SetStretchBltMode(target.dc, mode);
        StretchBlt(target.dc, 0, 0, 8, 1, source.dc, 0, 0, 2, 1, SRCCOPY);
        const int between = GetRValue(GetPixel(target.dc, 3, 0));
        EXPECT_EQ(between > 0 && between < 255, mode == HALFTONE) << between;
        EXPECT_EQ(GetPixel(target.dc, 0, 0), kBlack);
    }
}

TEST(Transfers, LoseNoLineThatBecomesALittleSmaller) {
    const Sheet source(10, 1), target(9, 1);
    SetStretchBltMode(target.dc, HALFTONE);
    for (int line = 0; line < 10; ++line) {
        source.fill(0, 0, 10, 1, kWhite);
        source.fill(line, 0, line + 1, 1, kBlack);
        StretchBlt(target.dc, 0, 0, 9, 1, source.dc, 0, 0, 10, 1, SRCCOPY);
        int darkest = 255;
        for (int x = 0; x < 9; ++x) darkest = std::min<int>(darkest, GetRValue(GetPixel(target.dc, x, 0)));
        EXPECT_LT(darkest, 160) << line;
    }
}

// Going to one bit, pixels of the source's background colour become white and the others black.
// Going back, black takes the target's text colour and white its background colour, so "#..#"
// becomes "bggb".
TEST(Transfers, BetweenColoursAndBlackAndWhite) {
    const Sheet colours(4, 1), mask(4, 1, 1), target(4, 1);
    colours.fill(1, 0, 3, 1, kRed);
    SetBkColor(colours.dc, kRed);
    BitBlt(mask.dc, 0, 0, 4, 1, colours.dc, 0, 0, SRCCOPY);
    EXPECT_EQ(mask.rows(), "#..#\n") << "the background's colour becomes white";
    SetTextColor(target.dc, kBlue);
    SetBkColor(target.dc, kGreen);
    BitBlt(target.dc, 0, 0, 4, 1, mask.dc, 0, 0, SRCCOPY);
    EXPECT_EQ(target.rows(), "bggb\n");
    BITMAP bitmap;
    ASSERT_EQ(GetObjectW(mask.bitmap, sizeof bitmap, &bitmap), static_cast<int>(sizeof bitmap));
    EXPECT_EQ(bitmap.bmBitsPixel, 1);
    // Four pixels of one bit fit into a byte, but rows of such a bitmap are padded to 16 bits.
    EXPECT_EQ(bitmap.bmWidthBytes, 2);
}

TEST(Transfers, TransparentColourAlphaAndGradient) {
    const Sheet source(2, 1), target(8, 1);
    source.fill(0, 0, 1, 1, kRed);
    target.fill(0, 0, 8, 1, kBlue);
    // The source is stretched to twice its width. Its red half is left out, so the blue shows
    // through there, and its white half is copied.
    TransparentBlt(target.dc, 0, 0, 4, 1, source.dc, 0, 0, 2, 1, kRed);
    // The format byte is 0, so just the constant 128 counts: red gets 255 * 128 / 255 = 128 and
    // the blue below keeps 127.
    const BLENDFUNCTION half = {AC_SRC_OVER, 0, 128, 0};
    AlphaBlend(target.dc, 4, 0, 1, 1, source.dc, 0, 0, 1, 1, half);
    EXPECT_EQ(target.rows().substr(0, 4), "bb..");
    const COLORREF mixed = GetPixel(target.dc, 4, 0);
    EXPECT_NEAR(GetRValue(mixed), 128, 2);
    EXPECT_NEAR(GetBValue(mixed), 127, 2);

    TRIVERTEX corners[] = {{0, 0, 0, 0, 0, 0}, {8, 1, 0xFF00, 0, 0, 0}};
    // Colours of the corners have 16 bits per channel, so 0xFF00 is full red, and halfway, at x =
    // 4, about 128 remains. The rectangle holds indexes into the corners, not coordinates.
    GRADIENT_RECT area = {0, 1};
    ASSERT_TRUE(GradientFill(target.dc, corners, 2, &area, 1, GRADIENT_FILL_RECT_H));
    EXPECT_EQ(GetPixel(target.dc, 0, 0), kBlack);
    EXPECT_NEAR(GetRValue(GetPixel(target.dc, 4, 0)), 128, 2);
    std::swap(corners[0], corners[1]);  // the first one's colour stays at its end
    ASSERT_TRUE(GradientFill(target.dc, corners, 2, &area, 1, GRADIENT_FILL_RECT_H));
    EXPECT_EQ(GetPixel(target.dc, 0, 0), kBlack);
    // There are just two corners, so index 7 points past them and the call has to fail.
    area.LowerRight = 7;
    EXPECT_FALSE(GradientFill(target.dc, corners, 2, &area, 1, GRADIENT_FILL_RECT_H));
}

TEST(Bitmaps, ShareTheirMemoryWithTheProgram) {
    for (const int height : {2, -2}) {
        for (const WORD depth : {WORD{32}, WORD{24}, WORD{8}}) {
            struct {
                BITMAPINFOHEADER header;
                RGBQUAD colours[256];
            } information = {{sizeof(BITMAPINFOHEADER), 3, height, 1, depth, BI_RGB, 0, 0, 0, 0, 0},
                             {{0, 0, 255, 0}, {255, 0, 0, 0}}};
            void* bits = nullptr;
            const HDC dc = CreateCompatibleDC(nullptr);
            const HBITMAP bitmap = CreateDIBSection(dc, reinterpret_cast<const BITMAPINFO*>(&information),
                                                    DIB_RGB_COLORS, &bits, nullptr, 0);
            ASSERT_TRUE(bitmap && bits);
            const HGDIOBJ old = SelectObject(dc, bitmap);
            const std::size_t rowBytes = static_cast<std::size_t>((3 * depth + 31) / 32 * 4),
                              pixelBytes = depth / 8;
            // With a positive height the rows lie bottom up, so of two rows the top one is the
            // second in memory. Rows are padded to 32 bits: three pixels of 24 bits take 9 bytes
            // and fill 12.
            auto* top = static_cast<BYTE*>(bits) + (height > 0 ? rowBytes : 0);
            const BYTE blue[] = {255, 0, 0, 0};
            if (depth == 8)
                top[1] = 1;
            else
                std::memcpy(top + pixelBytes, blue, pixelBytes);
            EXPECT_EQ(GetPixel(dc, 1, 0), kBlue) << depth << ' ' << height;
            SetPixel(dc, 2, 0, kBlue);
            // Now the other way round: what SetPixel drew must be found in memory. At 32 bits the
            // fourth byte carries no colour and isn't compared.
            EXPECT_EQ(
                std::memcmp(top + 2 * pixelBytes, top + pixelBytes, std::min<std::size_t>(pixelBytes, 3)), 0)
                << depth << ' ' << height;
            SelectObject(dc, old);
            DeleteObject(bitmap);
            DeleteDC(dc);
        }
    }
}

TEST(Bitmaps, AreReadAndWrittenInEveryDepth) {
    const Sheet sheet(5, 2);
    sheet.fill(1, 0, 3, 1, kBlack);
    // At up to 8 bits, GetDIBits also fills the colour table behind the header, and StretchDIBits
    // needs that same table to turn the indexes back into colours. The largest picture takes 2
    // rows of 20 bytes, which fits the 64. Black stands in the top row alone, so a picture turned
    // upside down would show.
    for (const WORD depth : {WORD{1}, WORD{4}, WORD{8}, WORD{16}, WORD{24}, WORD{32}}) {
        struct {
            BITMAPINFOHEADER header;
            RGBQUAD colours[256];
        } information = {{sizeof(BITMAPINFOHEADER), 5, 2, 1, depth, BI_RGB, 0, 0, 0, 0, 0}, {}};
        auto* record = reinterpret_cast<BITMAPINFO*>(&information);
        BYTE bits[64] = {};
        ASSERT_EQ(GetDIBits(sheet.dc, sheet.bitmap, 0, 2, bits, record, DIB_RGB_COLORS), 2);
        const Sheet copy(5, 2);
        ASSERT_NE(StretchDIBits(copy.dc, 0, 0, 5, 2, 0, 0, 5, 2, bits, record, DIB_RGB_COLORS, SRCCOPY), 0);
        EXPECT_EQ(copy.rows(), ".##..\n.....\n") << depth;
    }
}
