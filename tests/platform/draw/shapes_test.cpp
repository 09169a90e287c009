// Where shapes, lines, clipping and transforms put their pixels.
#include <gtest/gtest.h>

#include <functional>

#include "sheet.h"
#include "testing/drawing.h"

namespace {

// Runs a table of small drawings, each a function that paints and the letters its pixels should
// read as. The loop gives each drawing a fresh sheet of 12 by 8 white pixels, sets the coordinates
// back to plain ones, compares the rows and then checks that no graphics object or context is left
// over. The other two tests need no table: one follows a context's saved states, the other
// calculates with transforms and mapping modes.
struct Drawing {
    const char* name;
    std::function<void(HDC)> draw;
    const char* rows;
};

// Hands the object over to the context, so a drawing need not remember it. The count of open
// objects after each drawing depends on this deletion.
void selectNew(HDC dc, HGDIOBJ object) {
    SelectObject(dc, object);
    DeleteObject(object);  // lives on until the context lets it go
}

const Drawing kDrawings[] = {
    {"boxes and lines leave out their right, lower and last pixel",
     [](HDC dc) {
         selectNew(dc, CreateSolidBrush(kRed));
         // Covers columns 5 to 9 and rows 1 to 4: the black pen takes the outermost pixels, the
         // red brush the 3 by 2 inside.
         Rectangle(dc, 5, 1, 10, 5);
         PatBlt(dc, 1, 1, 3, 3, PATCOPY);
         MoveToEx(dc, 1, 6, nullptr);
         LineTo(dc, 5, 6);
         // The first line stops at column 4, and this one starts with the pixel left out there,
         // (5, 6), goes on to (6, 5) and leaves out (7, 4).
         LineTo(dc, 7, 4);
     },
     "............\n"
     ".rrr.#####..\n"
     ".rrr.#rrr#..\n"
     ".rrr.#rrr#..\n"
     ".....#####..\n"
     "......#.....\n"
     ".#####......\n"
     "............\n"},
    {"corners come in any order, a box without a pen is a pixel smaller, a frame has no inside",
     [](HDC dc) {
         selectNew(dc, CreateSolidBrush(kBlue));
         // The same box as from (1, 0) to (5, 4): columns 1 to 4, rows 0 to 3.
         Rectangle(dc, 5, 4, 1, 0);
         SelectObject(dc, GetStockObject(NULL_PEN));
         // With no pen to draw the edge, the brush fills only columns 6 to 8 and rows 0 to 2.
         Rectangle(dc, 6, 0, 10, 4);
         SelectObject(dc, GetStockObject(DC_PEN));
         SetDCPenColor(dc, kGreen);
         SelectObject(dc, GetStockObject(NULL_BRUSH));
         Rectangle(dc, 0, 5, 12, 8);
     },
     ".####.bbb...\n"
     ".#bb#.bbb...\n"
     ".#bb#.bbb...\n"
     ".####.......\n"
     "............\n"
     "gggggggggggg\n"
     "g..........g\n"
     "gggggggggggg\n"},
    {"wide pens lie around the line, dots leave gaps in the background's colour",
     [](HDC dc) {
         const POINT across[] = {{2, 2}, {9, 2}};
         // Two pixels wide around y = 2, the line takes rows 1 and 2; its flat ends keep it to
         // columns 2 to 8.
         selectNew(dc, ExtCreatePen(
                           PS_GEOMETRIC | PS_ENDCAP_FLAT, 2,
                           [] {
                               // Static, because the pointer is used after the lambda that returns
                               // it has ended.
                               static const LOGBRUSH red = {BS_SOLID, kRed, 0};
                               return &red;
                           }(),
                           0, nullptr));
         Polyline(dc, across, 2);
         selectNew(dc, CreatePen(PS_DOT, 1, kBlack));
         // A context starts out filling gaps with its background colour, so the first dotted line
         // has blue between its dots; after the switch to TRANSPARENT the second leaves them
         // white.
         SetBkColor(dc, kBlue);
         MoveToEx(dc, 0, 5, nullptr);
         LineTo(dc, 12, 5);
         SetBkMode(dc, TRANSPARENT);
         MoveToEx(dc, 0, 6, nullptr);
         LineTo(dc, 12, 6);
     },
     "............\n"
     "..rrrrrrr...\n"
     "..rrrrrrr...\n"
     "............\n"
     "............\n"
     "###bbb###bbb\n"
     "###...###...\n"
     "............\n"},
    {"pens combine with what is there",
     [](HDC dc) {
         PatBlt(dc, 0, 0, 12, 4, BLACKNESS);
         // Inverts what is there whatever the pen's colour: white on the black rows 0 to 3, black
         // on the white rows below.
         SetROP2(dc, R2_NOT);
         MoveToEx(dc, 2, 0, nullptr);
         LineTo(dc, 2, 8);
         // Red combined with black stays red; with white it gives the opposite colour, cyan, which
         // reads as 'c'.
         SetROP2(dc, R2_XORPEN);
         selectNew(dc, CreatePen(PS_SOLID, 1, kRed));
         MoveToEx(dc, 5, 0, nullptr);
         LineTo(dc, 5, 8);
     },
     "##.##r######\n"
     "##.##r######\n"
     "##.##r######\n"
     "##.##r######\n"
     "..#..c......\n"
     "..#..c......\n"
     "..#..c......\n"
     "..#..c......\n"},
    {"clipping: a region, less a box, and none again",
     [](HDC dc) {
         const HRGN region = CreateRectRgn(1, 1, 8, 6);
         SelectClipRgn(dc, region);
         // The context clips to a copy of the region, so the drawing's own can go at once.
         DeleteObject(region);
         ExcludeClipRect(dc, 3, 2, 5, 4);
         PatBlt(dc, 0, 0, 12, 8, BLACKNESS);
         // Without this the pixel at (8, 6), outside the region, would not be set, and reading
         // back could not reach the pixels outside it.
         SelectClipRgn(dc, nullptr);
         SetPixel(dc, 8, 6, kRed);
     },
     "............\n"
     ".#######....\n"
     ".##..###....\n"
     ".##..###....\n"
     ".#######....\n"
     ".#######....\n"
     "........r...\n"
     "............\n"},
    {"clipping to paths: less than before, with what lies in two figures; and what lies in one of two",
     [](HDC dc) {
         const POINT first[] = {{1, 1}, {7, 1}, {7, 4}, {1, 4}},
                     second[] = {{4, 2}, {12, 2}, {12, 5}, {4, 5}};
         const auto clipTo = [&](int mode) {
             BeginPath(dc);
             Polygon(dc, first, 4);
             Polygon(dc, second, 4);
             EndPath(dc);
             SelectClipPath(dc, mode);
         };
         // The figures share columns 4 to 6 of rows 2 and 3. WINDING counts these as inside, where
         // the default ALTERNATE would leave a hole.
         SetPolyFillMode(dc, WINDING);
         IntersectClipRect(dc, 0, 0, 10, 8);
         // The earlier box ends before column 10, so the black reaches only to column 9 although
         // the second figure goes on to column 11.
         clipTo(RGN_AND);
         PatBlt(dc, 0, 0, 12, 8, BLACKNESS);
         // The old clip is part of the same two figures. What lies in only one of them is the
         // piece that the box had cut off: columns 10 and 11 of rows 2 to 4.
         clipTo(RGN_XOR);
         selectNew(dc, CreateSolidBrush(kRed));
         PatBlt(dc, 0, 0, 12, 8, PATCOPY);
         SelectClipRgn(dc, nullptr);
     },
     "............\n"
     ".######.....\n"
     ".#########rr\n"
     ".#########rr\n"
     "....######rr\n"
     "............\n"
     "............\n"
     "............\n"},
    {"a closed figure has all its sides",
     [](HDC dc) {
         BeginPath(dc);
         MoveToEx(dc, 1, 1, nullptr);
         LineTo(dc, 6, 1);
         LineTo(dc, 6, 5);
         LineTo(dc, 1, 5);
         // Only three sides are drawn as lines; this adds the left one, from (1, 5) back to (1,
         // 1).
         CloseFigure(dc);
         EndPath(dc);
         StrokePath(dc);
     },
     "............\n"
     ".######.....\n"
     ".#....#.....\n"
     ".#....#.....\n"
     ".#....#.....\n"
     ".######.....\n"
     "............\n"
     "............\n"},
    {"origins, extents and the world: first the world, then the page",
     [](HDC dc) {
         SetMapMode(dc, MM_ANISOTROPIC);
         SetWindowExtEx(dc, 1, 1, nullptr);
         // One unit becomes two pixels, and the origin moves everything a pixel to the right, so
         // the unit box lands on columns 1 and 2, rows 0 and 1.
         SetViewportExtEx(dc, 2, 2, nullptr);
         SetViewportOrgEx(dc, 1, 0, nullptr);
         PatBlt(dc, 0, 0, 1, 1, BLACKNESS);
         // A world transform is refused in the mode a context starts with.
         SetGraphicsMode(dc, GM_ADVANCED);
         const XFORM right = {1, 0, 0, 1, 2, 1};
         // The world moves the box to (2, 1), then the page doubles that and adds its origin: 2 *
         // 2 + 1 = 5 across, 1 * 2 = 2 down.
         SetWorldTransform(dc, &right);
         selectNew(dc, CreateSolidBrush(kRed));
         PatBlt(dc, 0, 0, 1, 1, PATCOPY);
         const XFORM twice = {2, 0, 0, 1, 0, 0};
         // Multiplied from the right, the doubling comes after the move: x from 0 to 1 becomes 2
         // to 3, then 4 to 6, which is 9 to 13 in pixels. The sheet ends at 12, so three columns
         // show. The other order would start at column 5.
         ModifyWorldTransform(dc, &twice, MWT_RIGHTMULTIPLY);
         selectNew(dc, CreateSolidBrush(kBlue));
         PatBlt(dc, 0, 1, 1, 1, PATCOPY);
     },
     ".##.........\n"
     ".##.........\n"
     ".....rr.....\n"
     ".....rr.....\n"
     ".........bbb\n"
     ".........bbb\n"
     "............\n"
     "............\n"},
    {"a mirrored layout counts from the right",
     [](HDC dc) {
         SetLayout(dc, LAYOUT_RTL);
         selectNew(dc, CreateSolidBrush(kRed));
         PatBlt(dc, 0, 0, 3, 2, PATCOPY);
         MoveToEx(dc, 0, 3, nullptr);
         LineTo(dc, 4, 3);
         Rectangle(dc, 1, 4, 5, 7);
         // Back to counting from the left, or the rows would be read mirrored.
         SetLayout(dc, 0);
     },
     ".........rrr\n"
     ".........rrr\n"
     "............\n"
     "........####\n"
     ".......####.\n"
     ".......#rr#.\n"
     ".......####.\n"
     "............\n"},
    {"flood fills: up to a border, and over one colour",
     [](HDC dc) {
         SelectObject(dc, GetStockObject(NULL_BRUSH));
         Rectangle(dc, 0, 0, 6, 6);
         SetPixel(dc, 2, 2, kGreen);
         selectNew(dc, CreateSolidBrush(kRed));
         // Stops at black alone, so the green pixel on the way is painted over too.
         ExtFloodFill(dc, 1, 1, kBlack, FLOODFILLBORDER);
         selectNew(dc, CreateSolidBrush(kBlue));
         // Spreads over connected white pixels only; the black frame keeps it out of the red
         // inside.
         ExtFloodFill(dc, 8, 1, kWhite, FLOODFILLSURFACE);
     },
     "######bbbbbb\n"
     "#rrrr#bbbbbb\n"
     "#rrrr#bbbbbb\n"
     "#rrrr#bbbbbb\n"
     "#rrrr#bbbbbb\n"
     "######bbbbbb\n"
     "bbbbbbbbbbbb\n"
     "bbbbbbbbbbbb\n"},
    {"paths gather figures; polygons with holes",
     [](HDC dc) {
         selectNew(dc, CreateSolidBrush(kRed));
         SelectObject(dc, GetStockObject(NULL_PEN));
         BeginPath(dc);
         const POINT outer[] = {{1, 1}, {7, 1}, {7, 7}, {1, 7}}, inner[] = {{3, 3}, {5, 3}, {5, 5}, {3, 5}};
         Polygon(dc, outer, 4);
         // Between BeginPath and EndPath the polygons are only gathered. In the default fill mode
         // a point within both counts as outside, which makes the inner one a hole.
         Polygon(dc, inner, 4);
         EndPath(dc);
         FillPath(dc);
     },
     "............\n"
     ".rrrrrr.....\n"
     ".rrrrrr.....\n"
     ".rr..rr.....\n"
     ".rr..rr.....\n"
     ".rrrrrr.....\n"
     ".rrrrrr.....\n"
     "............\n"},
};

}  // namespace

TEST(Shapes, PutTheirPixelsWhereProgramsExpectThem) {
    for (const Drawing& drawing : kDrawings) {
        // Counted before the sheet exists and compared after its block has ended, so the sheet's
        // own context and bitmap must be gone as well.
        const std::size_t objects = platform::openGraphicsObjects(), contexts = platform::openContexts();
        {
            const Sheet sheet;
            drawing.draw(sheet.dc);
            // Reading back needs plain coordinates.
            const XFORM plain = {1, 0, 0, 1, 0, 0};
            // Fails for drawings that never chose the advanced mode, which does no harm: their
            // world transform is still the plain one.
            SetWorldTransform(sheet.dc, &plain);
            SetMapMode(sheet.dc, MM_TEXT);
            SetViewportOrgEx(sheet.dc, 0, 0, nullptr);
            EXPECT_EQ(sheet.rows(), drawing.rows) << drawing.name;
        }
        EXPECT_EQ(platform::openGraphicsObjects(), objects) << drawing.name;
        EXPECT_EQ(platform::openContexts(), contexts) << drawing.name;
    }
}

TEST(Contexts, RestoreWhatWasSavedAndGiveOldObjectsBack) {
    const Sheet sheet;
    const HPEN pen = CreatePen(PS_SOLID, 1, kRed);
    const HGDIOBJ black = SelectObject(sheet.dc, pen);
    EXPECT_EQ(black, GetStockObject(BLACK_PEN));
    const int first = SaveDC(sheet.dc);
    SetTextColor(sheet.dc, kBlue);
    SelectObject(sheet.dc, black);
    IntersectClipRect(sheet.dc, 0, 0, 1, 1);
    SaveDC(sheet.dc);
    // Only two states are saved, so there is no third from the top.
    EXPECT_FALSE(RestoreDC(sheet.dc, -3));
    EXPECT_TRUE(RestoreDC(sheet.dc, first));
    // Restoring the first state also dropped it and the one saved after it.
    EXPECT_FALSE(RestoreDC(sheet.dc, first));
    EXPECT_EQ(GetTextColor(sheet.dc), kBlack);
    EXPECT_EQ(GetCurrentObject(sheet.dc, OBJ_PEN), pen);
    // Succeeds only if the clip to a single pixel went away with the restored state.
    EXPECT_EQ(SetPixel(sheet.dc, 5, 5, kGreen), kGreen);
    SelectObject(sheet.dc, black);
    EXPECT_TRUE(DeleteObject(pen));
    EXPECT_FALSE(DeleteObject(pen));
    EXPECT_TRUE(DeleteObject(black));  // the system's own stay
}

TEST(Coordinates, CombineInTheOrderOfTheirNames) {
    const XFORM twice = {2, 0, 0, 2, 0, 0}, moved = {1, 0, 0, 1, 3, 4};
    XFORM result = {};
    // The first transform is applied first: doubling and then moving leaves the move at 3, while
    // moving and then doubling makes it 6.
    ASSERT_TRUE(CombineTransform(&result, &twice, &moved));
    EXPECT_EQ(result.eDx, 3);
    ASSERT_TRUE(CombineTransform(&result, &moved, &twice));
    EXPECT_EQ(result.eDx, 6);

    const Sheet sheet;
    EXPECT_FALSE(SetWorldTransform(sheet.dc, &moved)) << "only in the advanced mode";
    SetMapMode(sheet.dc, MM_LOMETRIC);
    // A unit of this mode is a tenth of a millimetre, so 254 of them are 25.4 mm, for which a
    // screen of 96 dots to the inch takes 96 pixels.
    POINT point = {254, -254};  // an inch, upwards counts
    ASSERT_TRUE(LPtoDP(sheet.dc, &point, 1));
    EXPECT_NEAR(point.x, 96, 1);
    EXPECT_NEAR(point.y, 96, 1);

    SetMapMode(sheet.dc, MM_ISOTROPIC);
    // The window's extents go first, since setting the viewport's is what fits the units to each
    // other. Here 300 / 100 = 3 and 200 / 100 = 2; the smaller holds for both, so 10 becomes 20.
    SetWindowExtEx(sheet.dc, 100, 100, nullptr);
    SetViewportExtEx(sheet.dc, 300, 200, nullptr);
    point = {10, 10};
    ASSERT_TRUE(LPtoDP(sheet.dc, &point, 1));
    EXPECT_EQ(point.x, 20) << "both units are those of the shorter side";
    EXPECT_EQ(point.y, 20);
}
