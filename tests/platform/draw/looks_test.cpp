// The system's looks: colours, measures, icons, focus marks.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "draw/device.h"
#include "kernel/machine.h"
#include "sheet.h"
#include "testing/drawing.h"

using namespace platform;

TEST(Icons, ComeFromLibrariesAndFromTheSystem) {
    std::filesystem::create_directories(hostPath(u"C:\\pictures"));
    std::filesystem::copy_file(driverDisk() / "pictures.dll", hostPath(u"C:\\pictures\\pictures.dll"),
                               std::filesystem::copy_options::overwrite_existing);
    // The library is loaded for its resources alone; this flag keeps its start code from running
    // and its imports from being resolved.
    const HMODULE library =
        LoadLibraryExW(u"C:\\pictures\\pictures.dll", nullptr, DONT_RESOLVE_DLL_REFERENCES);
    ASSERT_TRUE(library);
    // Counted before the first picture is loaded, so that the count further down shows what
    // loading and drawing leave behind.
    const std::size_t objects = openGraphicsObjects();

    const HBITMAP corner = LoadBitmapW(library, MAKEINTRESOURCEW(5));
    ASSERT_TRUE(corner);
    EXPECT_EQ(pictureOf(corner).pixel(1, 1), qRgb(255, 0, 0));
    EXPECT_EQ(pictureOf(corner).pixel(1, 2), qRgb(0, 0, 255));
    DeleteObject(corner);
    EXPECT_FALSE(LoadBitmapW(library, MAKEINTRESOURCEW(77)));

    const HICON ring = LoadIconW(library, MAKEINTRESOURCEW(6));
    ASSERT_TRUE(ring);
    EXPECT_EQ(LoadIconW(library, MAKEINTRESOURCEW(6)), ring) << "loaded once, and the system's to free";
    const Sheet sheet(16, 16);
    sheet.fill(0, 0, 16, 16, kRed);
    ASSERT_TRUE(DrawIconEx(sheet.dc, 0, 0, ring, 16, 16, 0, nullptr, DI_NORMAL));
    // The corner takes the icon's green, while the middle keeps the sheet's red because the icon
    // is transparent there.
    EXPECT_EQ(GetPixel(sheet.dc, 0, 15), kGreen);
    EXPECT_EQ(GetPixel(sheet.dc, 8, 8), kRed);

    EXPECT_EQ(openGraphicsObjects(), objects + 1);  // the sheet
    FreeLibrary(library);

    for (const LPCWSTR name : {IDI_APPLICATION, IDI_ERROR, IDI_QUESTION, IDI_WARNING, IDI_INFORMATION})
        EXPECT_TRUE(LoadIconW(nullptr, name));
    EXPECT_EQ(LoadCursorW(nullptr, IDC_HAND), LoadCursorW(nullptr, IDC_HAND));
    EXPECT_FALSE(LoadIconW(nullptr, MAKEINTRESOURCEW(3)));
}

TEST(Looks, FocusMarksGoWhenDrawnAgainAndSystemColoursFill) {
    const Sheet sheet(9, 5);
    const RECT area = {1, 1, 8, 4};
    ASSERT_TRUE(DrawFocusRect(sheet.dc, &area));
    // The area ends before column 8 and row 4. Dots lie where column and row add up to an even
    // number, so the sides show nothing in row 2.
    EXPECT_EQ(sheet.rows(), ".........\n.#.#.#.#.\n.........\n.#.#.#.#.\n.........\n");
    // The marks invert what lies beneath, so drawing them a second time restores it.
    DrawFocusRect(sheet.dc, &area);
    EXPECT_EQ(sheet.rows(), ".........\n.........\n.........\n.........\n.........\n");

    // A system colour's number plus one may stand in for a brush; the one added keeps colour 0
    // apart from a null handle.
    const auto number = reinterpret_cast<HBRUSH>(static_cast<std::uintptr_t>(COLOR_HIGHLIGHT + 1));
    FillRect(sheet.dc, &area, number);
    EXPECT_EQ(GetPixel(sheet.dc, 7, 3), GetSysColor(COLOR_HIGHLIGHT));
    EXPECT_EQ(GetPixel(sheet.dc, 8, 3), kWhite);

    NONCLIENTMETRICSW metrics = {};
    metrics.cbSize = 500;  // as callers ask who don't know the last field
    // The full structure has 504 bytes and this field is the last four. A caller that tells 500
    // must find the 77 untouched.
    metrics.iPaddedBorderWidth = 77;
    EXPECT_TRUE(SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, 500, &metrics, 0));
    EXPECT_LT(metrics.lfMenuFont.lfHeight, 0);
    EXPECT_EQ(metrics.iPaddedBorderWidth, 77);
    // No layout of the structure has 400 bytes, so the call must fail instead of filling in a
    // part.
    metrics.cbSize = 400;
    EXPECT_FALSE(SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, 400, &metrics, 0));
}

/// Its socket lies in the session's folder, which the graphics library takes only when it is the user's
/// alone.
TEST(Desktop, StaysInReachWhereOthersMayReadItsFolder) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // in a process where nothing was drawn yet
    // The variable must come out as "/wayland-0", the folder and the name joined. An absolute path
    // is found without the session's folder, so that may change afterwards.
    const auto start = [] {
        setenv("XDG_RUNTIME_DIR", "/", 1);
        setenv("WAYLAND_DISPLAY", "wayland-0", 1);
        draw::ensureGraphics();
        platform::endProcess(std::getenv("WAYLAND_DISPLAY") == std::string("/wayland-0") ? 0 : 1);
    };
    EXPECT_EXIT(start(), testing::ExitedWithCode(0), "");
}
