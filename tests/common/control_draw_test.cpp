/*
 * Checks that a picture with see-through parts is drawn at the place of a dialog control, once at
 * its top left and once at its bottom right corner. The fixture supplies the picture library and a
 * real dialog, and the test draws into a bitmap in memory and reads single pixels back.
 */
#include "control_draw.h"

#include <gmock/gmock.h>

#include "kernel/machine.h"
#include "owned.h"
#include "testing/dialog_builder.h"

namespace {
constexpr int kPlace = 100;
constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kBlue = RGB(0, 0, 255);

class ControlPictures : public testing::Test {
protected:
    void SetUp() override {
        std::filesystem::copy_file(platform::driverDisk() / "flags.dll", platform::hostPath(u"C:\\flags.dll"),
                                   std::filesystem::copy_options::overwrite_existing);
        // Only the resources are wanted, so the library is loaded without running its code.
        flags = Library(LoadLibraryExW(u"C:\\flags.dll", nullptr, DONT_RESOLVE_DLL_REFERENCES));
        ASSERT_TRUE(flags);
        const auto dialog = platform::testing::DialogBuilder(u"", 100, 60, WS_POPUP)
                                .label(u"", kPlace, 10, 10, 30, 20)
                                .build();
        window = CreateDialogIndirectParamW(
            nullptr, dialog.data(), nullptr, [](HWND, UINT, WPARAM, LPARAM) -> INT_PTR { return FALSE; }, 0);
        ASSERT_TRUE(window);
        // The label was laid out in dialog units, so its pixel rectangle is read back from the
        // window. It comes in screen coordinates and is turned into the window's own as two
        // points.
        GetWindowRect(GetDlgItem(window, kPlace), &place);
        MapWindowPoints(nullptr, window, reinterpret_cast<POINT*>(&place), 2);
    }
    void TearDown() override {
        DestroyWindow(window);
        flags.reset();
        platform::useMachineFolder({});
    }

    Library flags;
    HWND window = nullptr;
    RECT place{};
};

TEST_F(ControlPictures, LeaveTheBackgroundThatLiesBehindThem) {
    // Every row of the background has a colour of its own, so that a row taken from elsewhere shows.
    const HDC screen = GetDC(nullptr);
    const MemoryContext context(CreateCompatibleDC(screen));
    // Made from the screen because a new memory context holds a monochrome bitmap, and a bitmap
    // compatible with that would lose the colours. The margin of 10 keeps the pixel just right of
    // the control readable in the corner case.
    const Bitmap canvas(CreateCompatibleBitmap(screen, place.right + 10, place.bottom + 10));
    ReleaseDC(nullptr, screen);
    const SelectedObject selected(context.get(), canvas.get());
    const auto background = [](int y) { return RGB(0, 100 + y, 0); };
    for (const bool atCorner : {false, true}) {
        for (int y = 0; y < place.bottom + 10; ++y)
            for (int x = 0; x < place.right + 10; ++x) SetPixel(context.get(), x, y, background(y));
        drawMaskedPicture(window, context.get(), flags.get(), {1, 2, kPlace, atCorner, atCorner});
        // The picture is 12 wide and 8 high, so column 11 is its last and column 12 must still be
        // background.
        const int left = atCorner ? place.right - 12 : place.left;
        const int top = atCorner ? place.bottom - 8 : place.top;
        EXPECT_EQ(GetPixel(context.get(), left + 1, top + 3), kRed);
        EXPECT_EQ(GetPixel(context.get(), left + 11, top + 5), kBlue);
        EXPECT_EQ(GetPixel(context.get(), left + 1, top + 1), background(top + 1));
        EXPECT_EQ(GetPixel(context.get(), left + 1, top + 7), background(top + 7));
        EXPECT_EQ(GetPixel(context.get(), left + 12, top + 3), background(top + 3));
    }
}
}  // namespace
