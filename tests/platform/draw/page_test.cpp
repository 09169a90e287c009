// A document's page: it is painted on, and can't be read back.
#include <gtest/gtest.h>

#include <QPainter>
#include <QPicture>

#include "draw/device.h"
#include "sheet.h"

using namespace platform::draw;

namespace {

// Paints on two devices of its own and looks at what arrives. The first calls itself a printer and
// only records into a QPicture, so its colours can be checked only once the context is deleted,
// the drawing is finished and the recording is played onto a white image. The second paints
// straight on an image and reports a very high resolution.
class Page : public Device {
public:
    QPaintDevice* canvas() override { return &picture; }
    int capability(int index) const override { return index == TECHNOLOGY ? DT_RASPRINTER : 100; }
    QPicture picture;
};

}  // namespace

TEST(Pages, KeepDrawingUntilFinishedAndTakeMaskedPictures) {
    const auto page = std::make_shared<Page>();
    const HDC dc = createContext(page);
    const Sheet mask(20, 20), colours(20, 20);
    // The black half of the mask clears its place on the page with SRCAND, and SRCPAINT then puts
    // red there; over the other half, AND with white and OR with black leave the green ground.
    mask.fill(0, 0, 10, 20, kBlack);
    colours.fill(0, 0, 10, 20, kRed);
    colours.fill(10, 0, 20, 20, kBlack);
    const HBRUSH green = CreateSolidBrush(kGreen);
    const RECT ground = {0, 0, 60, 60};
    FillRect(dc, &ground, green);
    BitBlt(dc, 20, 20, 20, 20, mask.dc, 0, 0, SRCAND);
    BitBlt(dc, 20, 20, 20, 20, colours.dc, 0, 0, SRCPAINT);
    constexpr DWORD kLeaveAsItIs = 0x00AA0029, kBrushWhereBlack = 0x00B8074A;
    const HBRUSH blue = CreateSolidBrush(kBlue);
    SelectObject(dc, blue);
    // Columns 40 to 49 lie under the mask's black half and turn blue, columns 50 to 59 stay green.
    BitBlt(dc, 40, 20, 20, 20, mask.dc, 0, 0, kBrushWhereBlack);
    PatBlt(dc, 0, 0, 60, 60, kLeaveAsItIs);
    // The colours expected below are not inverted, so this call must leave the page as it was.
    PatBlt(dc, 0, 0, 60, 60, DSTINVERT);
    EXPECT_EQ(GetPixel(dc, 1, 1), CLR_INVALID);
    DeleteDC(dc);
    DeleteObject(green);
    DeleteObject(blue);
    finishDrawing(page->canvas());

    QImage seen(60, 60, QImage::Format_RGB32);
    seen.fill(Qt::white);
    // The painter is a temporary and ends with this statement, before the pixels are read.
    QPainter(&seen).drawPicture(0, 0, page->picture);
    EXPECT_EQ(seen.pixel(5, 5), qRgb(0, 255, 0));
    EXPECT_EQ(seen.pixel(25, 30), qRgb(255, 0, 0));
    EXPECT_EQ(seen.pixel(35, 30), qRgb(0, 255, 0));
    EXPECT_EQ(seen.pixel(45, 30), qRgb(0, 0, 255));
    EXPECT_EQ(seen.pixel(55, 30), qRgb(0, 255, 0));
}

/// Made for screens, they would be a grey haze.
TEST(Pages, ShowPatternsAsCoarseAsScreensDo) {
    struct FinePage : Device {
        QPaintDevice* canvas() override { return &picture; }
        int capability(int) const override { return 960; }
        QImage picture{100, 100, QImage::Format_RGB32};
    };
    const auto page = std::make_shared<FinePage>();
    const HDC dc = createContext(page);
    const HBRUSH hatched = CreateHatchBrush(0, kBlack);  // level lines, one for eight pixels of a screen
    const RECT ground = {0, 0, 100, 100};
    FillRect(dc, &ground, hatched);
    DeleteDC(dc);
    DeleteObject(hatched);
    int edges = 0;
    // At 960 dots to the inch, ten times a screen's 96, lines eight screen pixels apart are 80
    // pixels apart here. A column of 100 then meets one or two of them, with two edges each at
    // most; unscaled lines would give over twenty.
    for (int y = 1; y < 100; ++y) edges += page->picture.pixel(50, y) != page->picture.pixel(50, y - 1);
    EXPECT_GE(edges, 1);
    EXPECT_LE(edges, 4);
}
