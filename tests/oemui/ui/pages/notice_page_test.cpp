// Where a printer is set up by the program that its jobs go to.
#include "resources/notice_page.h"
#include "../page_sheet.h"
#include "testing/shell.h"

using namespace page_tests;

namespace {
class NoticePageTest : public PageTest {};

TEST_F(NoticePageTest, LeadsToTheProgramsPage) {
    PageSheet preferences(u"Quorvane Breadth 600 Proof");
    preferences.use(u"Settings Information", [](HWND page) {
        const HWND link = GetDlgItem(page, IDC_STA_URL);
        // Counts just the pixels that match a colour exactly, so blended edges of letters don't
        // matter. The more frequent colour wins, and "none" means that neither was found.
        const auto colour = [&] {
            const QImage shown = platform::testing::picture(link);
            int blue = 0, purple = 0;
            for (int x = 0; x < shown.width(); ++x)
                for (int y = 0; y < shown.height(); ++y) {
                    blue += shown.pixelColor(x, y) == QColor(0, 0, 192);
                    purple += shown.pixelColor(x, y) == QColor(128, 0, 128);
                }
            return blue > purple ? "blue" : purple > 0 ? "purple" : "none";
        };
        EXPECT_STREQ(colour(), "blue");
        // The key goes to whatever has the focus, so the link must have it when the page opens.
        // Following it turns it purple and starts one program, which is checked below.
        platform::testing::press(VK_SPACE);
        EXPECT_STREQ(colour(), "purple");
    });
    ASSERT_EQ(platform::testing::shellStarts().size(), 1u);
}
}  // namespace
