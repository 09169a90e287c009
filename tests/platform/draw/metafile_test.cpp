// Metafiles: what is recorded plays the same; what is damaged is told and does no harm.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <vector>

#include "kernel/machine.h"
#include "sheet.h"
#include "testing/drawing.h"
#include "testing/system.h"

namespace {

// Sheets and the text pages' viewports share this size in pixels, so points can be compared
// without conversion.
constexpr int kWidth = 160, kHeight = 120;

/// Something of everything that pages are made of.
void drawPage(HDC dc) {
    // This runs on a sheet and on a recording context alike, which lets tests compare the two. It
    // must not depend on what the context can read back, and it restores the objects it selected
    // before deleting its own.
    const HBRUSH red = CreateSolidBrush(kRed), hatch = CreateHatchBrush(4, kBlue);
    const HPEN pen = CreatePen(PS_SOLID, 3, kGreen);
    const HGDIOBJ oldBrush = SelectObject(dc, red), oldPen = SelectObject(dc, pen);
    Rectangle(dc, 5, 5, 40, 30);
    SelectObject(dc, hatch);
    SelectObject(dc, GetStockObject(BLACK_PEN));
    Ellipse(dc, 50, 5, 90, 30);
    const POINT star[] = {{110, 5}, {120, 30}, {95, 14}, {125, 14}, {100, 30}};
    // The star crosses itself. Winding fills its middle too, where the alternate rule would leave
    // a hole; (111, 16) is checked for that.
    SetPolyFillMode(dc, WINDING);
    SelectObject(dc, red);
    Polygon(dc, star, 5);
    BeginPath(dc);
    MoveToEx(dc, 130, 5, nullptr);
    LineTo(dc, 155, 5);
    LineTo(dc, 142, 30);
    CloseFigure(dc);
    EndPath(dc);
    StrokeAndFillPath(dc);

    SaveDC(dc);
    // The clip is set before the origin moves, so it stays at rows 40 to 60 while the rounded
    // rectangle shifts down by 5. Thus (20, 50) is painted and (47, 50), right of the clip, is
    // not.
    IntersectClipRect(dc, 5, 40, 45, 60);
    SetViewportOrgEx(dc, 0, 5, nullptr);
    RoundRect(dc, 10, 30, 80, 80, 12, 12);
    // Both the clip and the shifted origin end here; otherwise they would affect all that follows.
    RestoreDC(dc, -1);

    const HFONT font = CreateFontW(-16, 0, 0, 0, FW_BOLD, 0, 0, 0, 0, 0, 0, 0, 0, u"Arial");
    const HGDIOBJ oldFont = SelectObject(dc, font);
    SetTextColor(dc, kBlue);
    SetBkMode(dc, TRANSPARENT);
    TextOutW(dc, 60, 40, u"Printed", 7);
    // Inside a path, text gives only its outline. FillPath then paints that with the selected red
    // brush, not with the blue text colour.
    BeginPath(dc);
    TextOutW(dc, 60, 100, u"\u2014", 1);  // a long dash
    EndPath(dc);
    FillPath(dc);

    const Sheet picture(4, 2);
    picture.fill(0, 0, 2, 2, kRed);
    picture.fill(2, 1, 4, 2, kBlue);
    StretchBlt(dc, 10, 80, 40, 20, picture.dc, 0, 0, 4, 2, SRCCOPY);
    // A negative width mirrors the picture, which runs from 100 left to 60. Its red half is now on
    // the right, so (95, 82) is red and (70, 95) blue.
    StretchBlt(dc, 100, 80, -40, 20, picture.dc, 0, 0, 4, 2, SRCCOPY);
    // Red counts as transparent here, so (115, 85) keeps the paper's white while (140, 95) is
    // blue.
    TransparentBlt(dc, 110, 80, 40, 20, picture.dc, 0, 0, 4, 2, kRed);
    // This comes last among the drawing calls. The test of damaged files looks at (130, 65) to
    // learn whether playing got this far.
    PatBlt(dc, 120, 60, 20, 10, BLACKNESS);

    SelectObject(dc, oldFont);
    SelectObject(dc, oldPen);
    SelectObject(dc, oldBrush);
    for (const HGDIOBJ object : {HGDIOBJ(red), HGDIOBJ(hatch), HGDIOBJ(pen), HGDIOBJ(font)})
        DeleteObject(object);
}

HENHMETAFILE recordPage(LPCWSTR path = nullptr) {
    // The description holds two strings with a zero between them and two at the end, one of which
    // the literal itself adds. Without a path the metafile lives in memory; either way the caller
    // deletes the handle.
    const HDC dc = CreateEnhMetaFileW(nullptr, path, nullptr, u"Tests\0A page\0");
    drawPage(dc);
    return CloseEnhMetaFile(dc);
}

std::vector<BYTE> bytesOf(HENHMETAFILE metafile) {
    // The first call, without a buffer, only tells the size; the second fills the buffer.
    std::vector<BYTE> bytes(GetEnhMetaFileBits(metafile, 0, nullptr));
    GetEnhMetaFileBits(metafile, static_cast<UINT>(bytes.size()), bytes.data());
    return bytes;
}

/// Plays at the size at which it was drawn.
BOOL playInPlace(HDC dc, HENHMETAFILE metafile) {
    ENHMETAHEADER header = {};
    GetEnhMetaFileHeader(metafile, sizeof header, &header);
    const auto pixel = [](LONG hundredths, LONG pixels, LONG millimetres) {
        // Frames are in hundredths of a millimetre. On a device of 1600 pixels over 400
        // millimetres, 1000 hundredths make 1000 * 1600 / 40000 = 40 pixels. Rounding to the
        // nearest pixel takes up the frame's coarser steps.
        return static_cast<LONG>(
            std::lround(hundredths * static_cast<double>(pixels) / (millimetres * 100.0)));
    };
    const SIZE &device = header.szlDevice, &size = header.szlMillimeters;
    const RECT& frame = header.rclFrame;
    const RECT area = {pixel(frame.left, device.cx, size.cx), pixel(frame.top, device.cy, size.cy),
                       pixel(frame.right, device.cx, size.cx), pixel(frame.bottom, device.cy, size.cy)};
    return PlayEnhMetaFile(dc, metafile, &area);
}

/// A line of text on paper that is measured in units of the page's own.
struct TextPage {
    const char* what;
    SIZE units;  // the paper's width and height; below 0: they run the other way
    DWORD layout;
    int escapement;
    // Given in the page's units, not in pixels. On a page 240 units high, 80 is pixel row 40, and
    // letters of 20 units are 10 pixels high.
    POINT at;
    RECT ink;  // where the letters then are, in pixels

    HENHMETAFILE record() const {
        const HDC dc = CreateEnhMetaFileW(nullptr, nullptr, nullptr, nullptr);
        SetLayout(dc, layout);
        // The extents below count only in a mapping mode that lets them be set, so the mode comes
        // first.
        SetMapMode(dc, MM_ANISOTROPIC);
        SetWindowExtEx(dc, units.cx, units.cy, nullptr);
        SetViewportExtEx(dc, kWidth, kHeight, nullptr);
        // An axis that runs the other way starts at the far edge. With -120 units the origin is
        // 120, and y = 80 lands at (80 - 120) * 120 / -120 = 40, the same row as on the plain
        // page.
        SetWindowOrgEx(dc, units.cx < 0 ? -units.cx : 0, units.cy < 0 ? -units.cy : 0, nullptr);
        // Angles are in tenths of a degree, so 900 is a quarter turn anticlockwise.
        const HFONT font = CreateFontW(-20, 0, escapement, escapement, 0, 0, 0, 0, 0, 0, 0, 0, 0, u"Arial");
        const HGDIOBJ old = SelectObject(dc, font);
        // With this alignment TextOutW ignores the coordinates it is given, starts at the current
        // position and moves it on. "ht" therefore joins "Flig" only if the position advances
        // correctly, along a turned line as well.
        SetTextAlign(dc, TA_UPDATECP);
        // In a right-to-left layout x counts from the right edge, so it is turned round here to
        // keep at.x a distance from the left. The text then ends near pixel 140.
        MoveToEx(dc, layout & LAYOUT_RTL ? GetDeviceCaps(dc, HORZRES) - at.x : at.x, at.y, nullptr);
        TextOutW(dc, 0, 0, u"Flig", 4);
        TextOutW(dc, 0, 0, u"ht", 2);
        SelectObject(dc, old);
        DeleteObject(font);
        return CloseEnhMetaFile(dc);
    }
};

LONG farthestEdge(const RECT& a, const RECT& b) {
    // The largest of the four differences counts, so a single misplaced side is enough to fail a
    // comparison.
    return std::max({std::abs(a.left - b.left), std::abs(a.top - b.top), std::abs(a.right - b.right),
                     std::abs(a.bottom - b.bottom)});
}

HENHMETAFILE recordPlaying(HENHMETAFILE metafile) {
    // The result is a new metafile that the caller deletes; the one passed in stays as it is.
    const HDC dc = CreateEnhMetaFileW(nullptr, nullptr, nullptr, nullptr);
    playInPlace(dc, metafile);
    return CloseEnhMetaFile(dc);
}

std::size_t offsetOf(const std::vector<BYTE>& file, DWORD type) {
    // Every record begins with its type and its length in bytes, and the length leads to the next
    // one. Pass only intact files: a length of 0 would keep the loop in place. A type that doesn't
    // occur gives 0, which is where the header lies.
    for (std::size_t at = 0; at + 8 <= file.size();) {
        DWORD head[2];
        std::memcpy(head, file.data() + at, sizeof head);
        if (head[0] == type) return at;
        at += head[1];
    }
    return 0;
}

/// Puts a record before the last one.
void addRecord(std::vector<BYTE>& file, DWORD type, std::vector<DWORD> fields) {
    constexpr std::size_t kEndOfFile = 20;
    // The length covers the two words put in front: 20 fields make (20 + 2) * 4 = 88 bytes.
    fields.insert(fields.begin(), {type, static_cast<DWORD>((fields.size() + 2) * sizeof(DWORD))});
    const auto* const bytes = reinterpret_cast<const BYTE*>(fields.data());
    file.insert(file.end() - kEndOfFile, bytes, bytes + fields.size() * sizeof(DWORD));
    // Taken only after the insertion, which may move the vector's memory. The header's size and
    // record count must keep pace with the file.
    auto* const header = reinterpret_cast<ENHMETAHEADER*>(file.data());
    header->nBytes = static_cast<DWORD>(file.size());
    ++header->nRecords;
}

}  // namespace

TEST(Metafiles, PlayWhatWasRecorded) {
    // The sheets live in the inner block, so they are gone when these counts are compared at the
    // end and anything left over stems from recording or playing.
    const std::size_t objects = platform::openGraphicsObjects(), contexts = platform::openContexts();
    {
        const Sheet direct(kWidth, kHeight), played(kWidth, kHeight);
        drawPage(direct.dc);
        const HENHMETAFILE metafile = recordPage(u"C:\\page.emf");
        ASSERT_TRUE(metafile);
        EXPECT_TRUE(playInPlace(played.dc, metafile));
        // Played edges are smooth; everything else agrees.
        const QImage first = platform::pictureOf(direct.bitmap), second = platform::pictureOf(played.bitmap);
        // Fewer than 160 * 120 / 50 = 384 pixels may differ. The points below lie away from edges
        // and must match exactly.
        EXPECT_LT(platform::differingPixels(first, second, 160), kWidth * kHeight / 50);
        for (const POINT inside : {POINT{20, 18},
                                   {111, 16},
                                   {142, 10},
                                   {20, 50},
                                   {12, 82},
                                   {40, 95},
                                   {95, 82},
                                   {70, 95},
                                   {140, 95},
                                   {130, 65},
                                   {115, 85},
                                   {47, 50}})
            EXPECT_EQ(GetPixel(played.dc, inside.x, inside.y), GetPixel(direct.dc, inside.x, inside.y))
                << inside.x << ' ' << inside.y;
        EXPECT_EQ(GetCurrentObject(played.dc, OBJ_PEN), GetStockObject(BLACK_PEN))
            << "playing leaves the context as it was";

        // The path differs in case from the one recorded to, and must still lead to the same file
        // with the same bytes.
        const HENHMETAFILE stored = GetEnhMetaFileW(u"c:\\PAGE.emf");
        EXPECT_EQ(bytesOf(stored), bytesOf(metafile));
        DeleteEnhMetaFile(stored);
        DeleteEnhMetaFile(metafile);
    }
    EXPECT_EQ(platform::openGraphicsObjects(), objects);
    EXPECT_EQ(platform::openContexts(), contexts);
}

TEST(Metafiles, PlayThroughTransformsAndIntoOtherMetafiles) {
    const HENHMETAFILE metafile = recordPage();
    const RECT area = {0, 0, 80, 60};
    const Sheet quarter(kWidth, kHeight), again(kWidth, kHeight);
    // World transforms are accepted only in the advanced graphics mode.
    SetGraphicsMode(quarter.dc, GM_ADVANCED);
    const XFORM moved = {1, 0, 0, 1, 80, 60};
    SetWorldTransform(quarter.dc, &moved);
    ASSERT_TRUE(PlayEnhMetaFile(quarter.dc, metafile, &area));
    const XFORM plain = {1, 0, 0, 1, 0, 0};
    // GetPixel goes through the transform as well, so it is reset before pixels are read.
    SetWorldTransform(quarter.dc, &plain);
    // The page is halved and moved by (80, 60). (90, 68) is thus (20, 16) on the page, inside the
    // red rectangle, and the place where that would be without the transform stays white.
    EXPECT_EQ(GetPixel(quarter.dc, 90, 68), kRed);
    EXPECT_EQ(GetPixel(quarter.dc, 20, 18), kWhite);

    const HDC recording = CreateEnhMetaFileW(nullptr, nullptr, nullptr, nullptr);
    SetGraphicsMode(recording, GM_ADVANCED);
    SetWorldTransform(recording, &moved);
    EXPECT_TRUE(PlayEnhMetaFile(recording, metafile, &area));
    const HENHMETAFILE outer = CloseEnhMetaFile(recording);
    EXPECT_TRUE(playInPlace(again.dc, outer));
    // Drawing through the outer metafile must match playing directly, with fewer than 192 pixels
    // apart.
    EXPECT_LT(platform::differingPixels(platform::pictureOf(quarter.bitmap),
                                        platform::pictureOf(again.bitmap), 160),
              kWidth * kHeight / 100);
    DeleteEnhMetaFile(outer);
    DeleteEnhMetaFile(metafile);
}

TEST(Metafiles, TextStandsUprightWhateverThePagesUnits) {
    const TextPage kPages[] = {
        {"plain", {160, 120}, 0, 0, {20, 40}, {22, 45, 67, 63}},
        {"upwards", {160, -120}, 0, 0, {20, 80}, {22, 45, 67, 63}},
        {"to the left", {-160, 120}, 0, 0, {140, 40}, {22, 45, 67, 63}},
        {"turned", {160, 120}, 0, 900, {20, 100}, {25, 52, 43, 98}},
        {"turned, upwards", {160, -120}, 0, 900, {60, 100}, {37, 22, 55, 68}},
        {"low units", {160, 240}, 0, 0, {20, 80}, {21, 42, 44, 51}},
        {"low units, turned", {160, 240}, 0, 900, {20, 200}, {22, 76, 31, 99}},
        {"from right to left", {160, 120}, LAYOUT_RTL, 0, {140, 40}, {93, 45, 139, 63}},
    };
    for (const TextPage& page : kPages) {
        const HENHMETAFILE once = page.record(), again = recordPlaying(once);
        // Each page is checked as recorded and again after being played into a second metafile,
        // where the text has been through a further conversion.
        for (const HENHMETAFILE metafile : {once, again}) {
            const Sheet sheet(kWidth, kHeight);
            EXPECT_TRUE(playInPlace(sheet.dc, metafile));
            const RECT ink = inkOf(sheet);
            EXPECT_LE(farthestEdge(ink, page.ink), 2)
                << page.what << (metafile == again ? ", played into another" : "") << ": " << ink.left << ' '
                << ink.top << ' ' << ink.right << ' ' << ink.bottom;
            DeleteEnhMetaFile(metafile);
        }
    }
}

/// The grids of ordinary charts.
TEST(Metafiles, KeepTheDashesOfThinLinesWhereTheyAreEnlarged) {
    const HDC dc = CreateEnhMetaFileW(nullptr, nullptr, nullptr, nullptr);
    SetBkMode(dc, TRANSPARENT);
    const HPEN dashed = CreatePen(PS_DASH, 1, kBlack), wide = CreatePen(PS_DASH, 3, kBlack);
    for (const auto& [pen, y] : {std::pair{dashed, 5}, {wide, 15}}) {
        SelectObject(dc, pen);
        MoveToEx(dc, 0, y, nullptr);
        LineTo(dc, 40, y);
    }
    // Charts get to a page through another metafile, which the print processor plays.
    constexpr RECT kPlace = {0, 0, 160, 48};
    const HENHMETAFILE once = CloseEnhMetaFile(dc);
    const HDC page = CreateEnhMetaFileW(nullptr, nullptr, nullptr, nullptr);
    PlayEnhMetaFile(page, once, &kPlace);
    const HENHMETAFILE again = CloseEnhMetaFile(page);
    for (const HENHMETAFILE metafile : {once, again}) {
        const Sheet sheet(kWidth, kHeight);
        PlayEnhMetaFile(sheet.dc, metafile, &kPlace);
        const QImage seen = platform::pictureOf(sheet.bitmap);
        int gaps[2] = {0, 0};
        // The outer columns are left out because a line's ends would count as gaps there.
        for (int x = 10; x < 150; ++x) {
            bool marks[2] = {false, false};
            // Once enlarged, the thin line lies above row 20 and the wide one below it. A column
            // counts as a gap for a line if none of its rows there is dark.
            for (int y = 0; y < 60; ++y) marks[y >= 20] |= qGray(seen.pixel(x, y)) < 128;
            for (const int line : {0, 1}) gaps[line] += !marks[line];
        }
        EXPECT_GT(gaps[0], 10) << (metafile == again ? "on a page" : "");
        EXPECT_EQ(gaps[1], 0) << "ordinary pens know dashes only as thin ones";
        DeleteEnhMetaFile(metafile);
    }
    DeleteObject(dashed);
    DeleteObject(wide);
}

TEST(Metafiles, FillTheirFrameAndNothingBeyond) {
    constexpr RECT kPlace = {40, 20, 120, 80};
    const HDC dc = CreateEnhMetaFileW(nullptr, nullptr, nullptr, nullptr);
    // The black reaches far beyond the frame that is set below, so any missing clip to the frame
    // shows as ink outside kPlace.
    PatBlt(dc, -2000, -2000, 4000, 4000, BLACKNESS);
    PatBlt(dc, 0, 0, 20, 15, WHITENESS);
    const HENHMETAFILE recorded = CloseEnhMetaFile(dc);
    std::vector<BYTE> file = bytesOf(recorded);
    ENHMETAHEADER header = {};
    GetEnhMetaFileHeader(recorded, sizeof header, &header);
    DeleteEnhMetaFile(recorded);
    // The program tells a frame of 40 by 30 pixels. Finer measures of the device were rounded elsewhere.
    const auto hundredths = [&](int pixels) {
        // The horizontal resolution serves for both directions, as the device's pixels are taken
        // to be square.
        return pixels * header.szlMillimeters.cx * 100 / header.szlDevice.cx;
    };
    header.rclFrame = {0, 0, hundredths(40), hundredths(30)};
    // At 900 instead of 1000 to the millimetre, these contradict the coarser measures by a tenth.
    // Placement that followed them would miss kPlace by more than the one pixel allowed.
    header.szlMicrometers = {header.szlMillimeters.cx * 900, header.szlMillimeters.cy * 900};
    for (const bool toldBounds : {true, false}) {
        // Bounds include their last pixel, so 40 by 30 ends at 39 and 29. With right and bottom
        // below left and top the header tells of no bounds at all.
        header.rclBounds = toldBounds ? RECT{0, 0, 39, 29} : RECT{0, 0, -1, -1};
        std::memcpy(file.data(), &header, sizeof header);
        const HENHMETAFILE picture = SetEnhMetaFileBits(static_cast<UINT>(file.size()), file.data());
        const HDC around = CreateEnhMetaFileW(nullptr, nullptr, nullptr, nullptr);
        PlayEnhMetaFile(around, picture, &kPlace);
        const HENHMETAFILE again = CloseEnhMetaFile(around);
        const Sheet once(kWidth, kHeight), twice(kWidth, kHeight);
        EXPECT_TRUE(PlayEnhMetaFile(once.dc, picture, &kPlace));
        EXPECT_TRUE(playInPlace(twice.dc, again));
        for (const Sheet* sheet : {&once, &twice}) {
            EXPECT_LE(farthestEdge(inkOf(*sheet), kPlace), 1);
            // The frame of 40 by 30 is doubled, so its white quarter of 20 by 15 reaches from (40,
            // 20) to (80, 50). These two points lie on either side of its right edge.
            EXPECT_EQ(GetPixel(sheet->dc, 78, 48), kWhite);
            EXPECT_EQ(GetPixel(sheet->dc, 82, 48), kBlack);
        }
        DeleteEnhMetaFile(again);
        DeleteEnhMetaFile(picture);
    }
}

TEST(Metafiles, StandUprightWhereTheyWereDrawnAboveTheirFrame) {
    const HDC dc = CreateEnhMetaFileW(nullptr, nullptr, nullptr, nullptr);
    PatBlt(dc, 0, -60, 80, 60, WHITENESS);
    PatBlt(dc, 0, -15, 20, 15, BLACKNESS);  // the upper left corner, where units run upwards
    const HENHMETAFILE recorded = CloseEnhMetaFile(dc);
    std::vector<BYTE> file = bytesOf(recorded);
    DeleteEnhMetaFile(recorded);
    auto& frame = reinterpret_cast<ENHMETAHEADER*>(file.data())->rclFrame;
    // The frame keeps its height but now starts at 0, while everything was drawn between -60 and
    // 0, wholly above it.
    frame = {frame.left, 0, frame.right, frame.bottom - frame.top};
    const HENHMETAFILE picture = SetEnhMetaFileBits(static_cast<UINT>(file.size()), file.data());
    const Sheet sheet(kWidth, kHeight);
    constexpr RECT kPlace = {40, 20, 120, 80};
    EXPECT_TRUE(PlayEnhMetaFile(sheet.dc, picture, &kPlace));
    // The black part spans 20 by 15 and touches y = 0, the top when units run upwards, so it
    // belongs in the upper left corner of kPlace.
    EXPECT_LE(farthestEdge(inkOf(sheet), {40, 20, 60, 35}), 1);
    DeleteEnhMetaFile(picture);
}

/// What no call of a program records here, but others' files hold.
TEST(Metafiles, SlantedPicturesAndFramesOfRegionsPlayIntoOthers) {
    // The records are built word by word. In the second, 35 words of head and fields take 140
    // bytes, so the bitmap header starts at 140 and, being 40 bytes long, puts the pixel at 180;
    // with its 4 bytes the record has 184.
    constexpr DWORD kFrameRegion = 72, kPlgBlt = 79, kOne = 0x3F800000;  // 1 as a floating-point number
    const HDC dc = CreateEnhMetaFileW(nullptr, nullptr, nullptr, nullptr);
    const HBRUSH brush = CreateSolidBrush(kBlue);
    SelectObject(dc, GetStockObject(NULL_BRUSH));
    // This outline makes the frame cover the whole page, so playing in place keeps the sheet's
    // pixel coordinates for the added records.
    Rectangle(dc, 0, 0, kWidth, kHeight);
    // Selecting the brush puts it into the file as its first object, which the region's record
    // refers to by the number 1.
    SelectObject(dc, brush);
    std::vector<BYTE> file = bytesOf(CloseEnhMetaFile(dc));
    DeleteObject(brush);
    // The region from (10, 10) to (70, 50), and five pixels of the first brush along its edges.
    addRecord(file, kFrameRegion, {0, 0, 0, 0, 48, 1, 5, 5, 32, 1, 1, 16, 10, 10, 70, 50, 10, 10, 70, 50});
    // A picture of one green pixel on three corners of a parallelogram.
    addRecord(file, kPlgBlt, {0, 0, 0,    0,  100, 60, 130,      60,  80, 100, 0, 0, 1, 1,     kOne,
                              0, 0, kOne, 0,  0,   0,  0,        140, 40, 180, 4, 0, 0, 0,     0,
                              0, 0, 0,    40, 1,   1,  0x180001, 0,   0,  0,   0, 0, 0, 0xFF00});
    const HENHMETAFILE once = SetEnhMetaFileBits(static_cast<UINT>(file.size()), file.data()),
                       again = recordPlaying(once);
    for (const HENHMETAFILE metafile : {once, again}) {
        const Sheet sheet(kWidth, kHeight);
        EXPECT_TRUE(playInPlace(sheet.dc, metafile));
        // The blue edge is five pixels wide, from column 10 to 15, and leaves the inside of the
        // region alone.
        EXPECT_EQ(GetPixel(sheet.dc, 12, 30), kBlue);
        EXPECT_EQ(GetPixel(sheet.dc, 40, 30), kWhite);
        // In row 95 the slanted picture runs from about 82 to 112. Column 120 is still within its
        // bounding rectangle, so it would be green if the picture were drawn unslanted.
        EXPECT_EQ(GetPixel(sheet.dc, 88, 95), kGreen);
        EXPECT_EQ(GetPixel(sheet.dc, 120, 95), kWhite);
        DeleteEnhMetaFile(metafile);
    }
}

TEST(Metafiles, DamagedOnesAreRefusedOrPlayWhatIsSound) {
    const HENHMETAFILE good = recordPage();
    const std::vector<BYTE> file = bytesOf(good);
    DeleteEnhMetaFile(good);
    // Each damage is one overwritten word in a fresh copy, so the cases don't affect each other.
    const auto change = [&](std::size_t offset, DWORD value) {
        std::vector<BYTE> changed = file;
        std::memcpy(changed.data() + offset, &value, sizeof value);
        return changed;
    };
    constexpr DWORD kPolygon16 = 86, kStretchDibits = 81, kSelectObject = 37, kEnd = 14;
    // A size too small for the header, and one that falls short of what the header tells, are
    // refused at once. The damages further down lie inside records and come to light only in
    // playing.
    EXPECT_FALSE(SetEnhMetaFileBits(50, file.data()));
    EXPECT_FALSE(SetEnhMetaFileBits(static_cast<UINT>(file.size() - 4), file.data()));
    EXPECT_FALSE(SetEnhMetaFileBits(static_cast<UINT>(file.size()), change(40, 0).data())) << "no signature";

    const struct {
        const char* what;
        std::vector<BYTE> file;
        // The offset that the message about the damage must name. Without an end record that is
        // the file's size, where the records run out.
        std::size_t record;
        // A damaged record is passed over and the next ones still play, unless its length is 0:
        // then there is no way to the next record and playing stops.
        bool restPlays;
    } kDamages[] = {
        {"more points than there are", change(offsetOf(file, kPolygon16) + 24, 0x40000000),
         offsetOf(file, kPolygon16), true},
        {"a picture beyond the record", change(offsetOf(file, kStretchDibits) + 56, 0x7FFFFFFF),
         offsetOf(file, kStretchDibits), true},
        {"an object never made", change(offsetOf(file, kSelectObject) + 8, 4000),
         offsetOf(file, kSelectObject), true},
        {"a record without length", change(offsetOf(file, kStretchDibits) + 4, 0),
         offsetOf(file, kStretchDibits), false},
        {"no end", change(offsetOf(file, kEnd), 70), file.size(), true},
    };
    for (const auto& damage : kDamages) {
        const Sheet sheet(kWidth, kHeight);
        const HENHMETAFILE metafile =
            SetEnhMetaFileBits(static_cast<UINT>(damage.file.size()), damage.file.data());
        ASSERT_TRUE(metafile) << damage.what;
        EXPECT_FALSE(playInPlace(sheet.dc, metafile)) << damage.what;
        // The black bar is drawn after every damaged record, so it tells whether playing went on
        // to the end.
        EXPECT_EQ(GetPixel(sheet.dc, 130, 65), damage.restPlays ? kBlack : kWhite) << damage.what;
        const auto texts = platform::debugTexts();
        const std::u16string offset = u"offset " + QString::number(damage.record).toStdU16String() + u":";
        // The latest message must be about this damage; the colon after the number keeps a longer
        // offset with the same first digits from matching.
        EXPECT_TRUE(!texts.empty() && texts.back().find(offset) != std::u16string::npos) << damage.what;
        DeleteEnhMetaFile(metafile);
    }
}
