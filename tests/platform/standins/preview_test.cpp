// A job that a person looks at before it is printed, on a sample printer as installed. Set PICTURES to a
// folder to look at it as well.
#include <gmock/gmock.h>

#include <fstream>

#include "common/preview_component.h"
#include "common/text.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "spooler/print_files.h"
#include "standins/calvane/controls.h"
#include "testing/installed_machine.h"
#include "testing/option_page.h"
#include "testing/system.h"
#include "testing/windows.h"

using namespace platform::testing;
using platform::spooler::JobStage;
namespace fs = std::filesystem;

namespace {
constexpr WCHAR kPhoto[] = u"Quorvane Lumina P220";
constexpr int kShowPreview = 729, kBothSides = 918;

/// A short line stands in the upper left corner of the sheet, which lies in the middle of the picture.
bool hasWordsOnlyAtTheTop(const QImage& picture) {
    int words = 0;
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x) {
            // Only pixels with a grey value of 64 or less count as words. In a picture 400 wide
            // and 500 high, a dark pixel at x = 201 or y = 101 already fails the check.
            if (qGray(picture.pixel(x, y)) > 64) continue;
            if (x > picture.width() / 2 || y > picture.height() / 5) return false;
            ++words;
        }
    // A picture with no dark pixel fails too, so an empty preview doesn't pass for a good one.
    return words > 0;
}

class PrintPreview : public testing::Test {
protected:
    void SetUp() override {
        platform::testing::useInstalledMachine();
        document = platform::machineFolder() / "three pages.txt";
        // The form feeds part the text into three pages, on which "of 3" and the file out-3.png in
        // the tests depend.
        std::ofstream(document) << "First page\fSecond page\fThird page";
    }
    void TearDown() override { platform::useMachineFolder({}); }

    // Takes the user's way: turns the preview on in the preferences, then prints with the DEVMODE
    // that results. The look function is registered before printFiles is called, because the
    // preview opens during that call. With turnsPaper, manual printing on both sides is chosen as
    // well.
    platform::spooler::JobResult print(std::function<void(HWND dialog)> look, bool turnsPaper = false) const {
        Preferences preferences(kPhoto);
        preferences.show([&](HWND sheet, HWND) {
            const HWND page = showPage(sheet, u"Features");
            EXPECT_TRUE(click(page, kShowPreview));
            if (turnsPaper) EXPECT_TRUE(chooseEntry(page, kBothSides, u"Manual"));
            click(sheet, IDOK);
        });
        // The driver's own settings follow the public part of the DEVMODEW, so the copy covers
        // dmSize plus dmDriverExtra bytes. A copy of dmSize alone would cut them off.
        const auto* const settings = reinterpret_cast<const BYTE*>(preferences.devmode.get());
        const DEVMODEW& devmode = *preferences.devmode.get();
        whenDialogOpens(u"Print preview - three pages.txt", std::move(look));
        return platform::spooler::printFiles(
            {.printer = kPhoto,
             .files = {document},
             .devmode = {settings, settings + devmode.dmSize + devmode.dmDriverExtra},
             .output = platform::machineFolder() / "out.png"});
    }
    fs::path document;
};

TEST_F(PrintPreview, TurnsTheSheetsAndPrintsThem) {
    const auto result = print([](HWND dialog) {
        keepPicture(dialog, "preview");
        const QImage first = picture(GetDlgItem(dialog, IDC_SHEET));
        EXPECT_TRUE(hasWordsOnlyAtTheTop(first));
        EXPECT_EQ(textOf(dialog, IDC_POSITION), u"Sheet 1 of 3");
        // Nothing comes before the first sheet, so the click must be refused.
        EXPECT_FALSE(click(dialog, IDC_PREVIOUS));
        EXPECT_TRUE(click(dialog, IDC_NEXT));
        EXPECT_NE(picture(GetDlgItem(dialog, IDC_SHEET)), first);
        press(VK_NEXT);
        EXPECT_EQ(textOf(dialog, IDC_POSITION), u"Sheet 3 of 3");
        // Space presses the button that has the focus. The step from sheet 3 back to 2 shows that
        // this isn't the print button once the last sheet is reached.
        press(VK_SPACE);
        EXPECT_EQ(textOf(dialog, IDC_POSITION), u"Sheet 2 of 3") << "one press too many doesn't print";
        press(VK_HOME);
        EXPECT_EQ(picture(GetDlgItem(dialog, IDC_SHEET)), first);
        // Even with the focus on a button the arrow turns the sheet, here from 1, where Home led,
        // to 2. The focus stays on OK, so Return then prints.
        SetFocus(GetDlgItem(dialog, IDOK));
        press(VK_RIGHT);
        EXPECT_EQ(textOf(dialog, IDC_POSITION), u"Sheet 2 of 3");
        press(VK_RETURN);  // prints
    });
    EXPECT_EQ(result.stage, JobStage::Printed) << platform::toUtf8(result.problem);
    // Each sheet has a file of its own: the third sheet of out.png goes to out-3.png.
    EXPECT_TRUE(fs::exists(platform::machineFolder() / "out-3.png"));
}

TEST_F(PrintPreview, ComesBeforeThePagesThatAPersonTurns) {
    std::u16string told;
    // Both are open at once, and a click would meet the one on top.
    const auto press = [](HWND dialog, int button) { SendMessageW(dialog, WM_COMMAND, button, 0); };
    whenDialogOpens(u"Print on Both Sides Instructions", [&](HWND dialog) {
        // Gathers the texts of the direct children in their window order, so the check below looks
        // at how the first text begins.
        for (HWND child = GetWindow(dialog, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
            told += textOf(child);
        press(dialog, IDOK);
    });
    print([&](HWND dialog) { press(dialog, IDCANCEL); }, true);
    // The handler for the instructions writes to told, a local variable, so the text is read only
    // after the threads are done.
    platform::waitForThreads();
    EXPECT_TRUE(told.starts_with(u"After the preview")) << platform::toUtf8(told);
}

TEST_F(PrintPreview, CallsNoPageABackThatIsOnOtherPaperThanTheFront) {
    constexpr PreviewPageEntry kUpright{.sheetWidth = 210, .sheetHeight = 297},
        kAcross{.sheetWidth = 297, .sheetHeight = 210}, kLarge{.sheetWidth = 297, .sheetHeight = 420};
    // Five sides make three sheets. Upright and across are the same paper turned, so they share
    // sheet 1. Upright and large differ, so sheet 2 has a front only, and the two large sides
    // share sheet 3.
    std::vector<PreviewPageEntry> sides{kUpright, kAcross, kUpright, kLarge, kLarge};
    PreviewBlock block{};
    copyText(block.printer, kPhoto);
    // The block carries the number of sides, 5, although the dialog counts 3 sheets.
    block.sheetCount = static_cast<int>(sides.size());
    block.duplex = DMDUP_VERTICAL;
    whenDialogOpens(u"Print preview", [](HWND dialog) {
        for (const WCHAR* const position :
             {u"Sheet 1 of 3, front", u"Sheet 1 of 3, back", u"Sheet 2 of 3, front", u"Sheet 3 of 3, front",
              u"Sheet 3 of 3, back"}) {
            EXPECT_EQ(textOf(dialog, IDC_POSITION), position);
            press(VK_NEXT);
        }
        EXPECT_TRUE(click(dialog, IDCANCEL));
    });
    EXPECT_FALSE(runPreviewComponent(block, sides));
}

TEST_F(PrintPreview, RunsFromTheRightForWhoReadsSo) {
    PreviewBlock block{};
    copyText(block.printer, kPhoto);
    block.sheetCount = 2;
    platform::useSystem({.userInterfaceLanguage = 0x040D});
    whenDialogOpens(u"תצוגה לפני הדפסה", [](HWND dialog) {
        LONG right = 0;
        // The buttons are named from left to right as they must stand on the screen, and each has
        // to begin beyond the end of the one before. GetWindowRect gives screen coordinates, which
        // mirroring doesn't turn round.
        for (const int button : {int{IDCANCEL}, int{IDOK}, int{IDC_NEXT}, int{IDC_PREVIOUS}}) {
            RECT area{};
            GetWindowRect(GetDlgItem(dialog, button), &area);
            EXPECT_GT(area.left, right) << button;
            right = area.right;
        }
        // Left means forward here, so with two sheets a single press reaches the last one.
        press(VK_LEFT);
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDC_NEXT))) << "the last sheet is shown";
        EXPECT_TRUE(click(dialog, IDCANCEL));
    });
    EXPECT_FALSE(runPreviewComponent(block, {}));
}

TEST_F(PrintPreview, PrintsNothingWhenTheUserDoesNotLikeIt) {
    EXPECT_EQ(print([](HWND) { press(VK_ESCAPE); }).stage, JobStage::Cancelled);
    EXPECT_FALSE(fs::exists(platform::machineFolder() / "out.png"));
}

}  // namespace
