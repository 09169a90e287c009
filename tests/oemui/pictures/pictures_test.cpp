/*
 * Checks the bitmaps in the picture library against what the drawing code relies on: the colour in
 * the corner, twins of double size, and no transparency where colours are replaced. The tests read
 * a copy that is loaded as data, so none of its code runs.
 */
#include <gtest/gtest.h>

#include "control_draw.h"
#include "kernel/machine.h"
#include "owned.h"

namespace {
class Pictures : public testing::Test {
protected:
    void SetUp() override {
        const auto file = platform::driverDisk() / "orbisk.dll";
        // Copying fails if the file is there already, so TearDown has to leave a new machine
        // folder to the next test.
        std::filesystem::copy_file(file, platform::hostPath(u"C:\\orbisk.dll"));
        library = Library(LoadLibraryExW(u"C:\\orbisk.dll", nullptr, LOAD_LIBRARY_AS_DATAFILE));
        ASSERT_TRUE(library);
    }
    void TearDown() override {
        library.reset();
        platform::useMachineFolder({});
    }
    Library library;
};

// Whoever draws them leaves out one colour: a fixed one, or that of the upper left corner.
TEST_F(Pictures, HaveTheColourThatIsLeftOutInTheirCorner) {
    constexpr COLORREF kOlive = RGB(128, 128, 0), kWhite = RGB(255, 255, 255);
    constexpr struct {
        int number;
        COLORREF colour;
    } kPictures[] = {{369, kOlive}, {370, kOlive}, {371, kOlive}, {372, kOlive}, {379, kWhite}, {368, kWhite},
                     {111, kWhite}, {118, kWhite}, {120, kWhite}, {122, kWhite}, {124, kWhite}, {126, kWhite},
                     {128, kWhite}, {384, kWhite}, {385, kWhite}, {104, kWhite}, {106, kWhite}};
    const MemoryContext context(CreateCompatibleDC(nullptr));
    for (const auto& [number, colour] : kPictures) {
        const Bitmap bitmap(LoadBitmapW(library.get(), MAKEINTRESOURCEW(number)));
        ASSERT_TRUE(bitmap) << number;
        // Declared after the bitmap, the selection ends first. Windows doesn't delete a bitmap
        // that is still selected.
        const SelectedObject selected(context.get(), bitmap.get());
        EXPECT_EQ(GetPixel(context.get(), 0, 0), colour) << number;
    }
}

TEST_F(Pictures, HaveTwinsOfTwiceTheSizeForFineScreens) {
    const auto sizeOf = [&](int number) {
        const Bitmap bitmap(LoadBitmapW(library.get(), MAKEINTRESOURCEW(number)));
        BITMAP information{};
        GetObjectW(bitmap.get(), sizeof information, &information);
        return std::pair(information.bmWidth, information.bmHeight);
    };
    int twins = 0;
    for (int number = 1; number < kFinePicture; ++number) {
        const auto [width, height] = sizeOf(number + kFinePicture);
        // Without such a picture the structure keeps its zeros, so a width of 0 means that this
        // number has no twin.
        if (width == 0) continue;
        EXPECT_EQ(sizeOf(number), std::pair(width / 2, height / 2)) << number;
        ++twins;
    }
    // Without this the test would pass if the loop found no twins at all.
    EXPECT_GT(twins, 0);
}

TEST_F(Pictures, ThatAreRecolouredHaveNoTransparency) {
    const HRSRC resource = FindResourceW(library.get(), MAKEINTRESOURCEW(192), MAKEINTRESOURCEW(2));
    ASSERT_TRUE(resource);
    // A bitmap resource has no file header; it begins with this one.
    const auto* const header =
        static_cast<const BITMAPINFOHEADER*>(LockResource(LoadResource(library.get(), resource)));
    // 24 bits are three colours with no byte left for transparency.
    EXPECT_EQ(header->biBitCount, 24);
}
}  // namespace
