// What an administrator locked stays, whatever a person chooses and wherever he does.
#include "../page_sheet.h"
#include "owned.h"
#include "printer_data.h"
#include "resources/output_page.h"
#include "resources/page_controls.h"

using namespace page_tests;
using platform::testing::answerMessageBoxes;
using platform::testing::takeMessageBoxes;
using testing::AllOf;
using testing::HasSubstr;

namespace {
constexpr WCHAR kPrinter[] = u"Quorvane Officeline C640 PS";  // with toner saving locked

void lock(const WCHAR* feature) {
    const Printer printer(kPrinter, PRINTER_ALL_ACCESS);
    ASSERT_TRUE(writePrinterText(printer.get(), u"KFGLockData\\Printing", feature, u"Lock"));
}

struct Locks : PageTest {};

TEST_F(Locks, HoldAgainstWhatFollowsFromAChoice) {
    struct Choice {
        const WCHAR *feature, *option;
    };
    struct Case {
        const WCHAR* lock;
        Choice decided;  // before it was locked
        Choice wanted;
    };
    constexpr Case kCases[] = {
        {nullptr, {u"Save toner", u"On"}, {u"Print quality", u"Best"}},
        {nullptr, {u"Save toner", u"On"}, {u"Resolution", u"1200 dpi"}},
        {u"Duplex", {u"Print on both sides", u"Flip on long edge"}, {u"Pages per sheet", u"2 x 2 poster"}},
    };
    for (const Case& each : kCases) {
        const Choice &decided = each.decided, &wanted = each.wanted;
        SCOPED_TRACE(platform::toUtf8(wanted.feature));
        PageSheet preferences(kPrinter);
        preferences.use(u"Paper/Quality", [&](HWND page) {
            if (each.lock) EXPECT_TRUE(choose(page, decided.feature, decided.option));
        });
        if (each.lock) lock(each.lock);
        preferences.use(u"Paper/Quality", [&](HWND page) {
            const std::string before = chosen(page, wanted.feature);
            answerMessageBoxes({IDOK});
            choose(page, wanted.feature, wanted.option);
            const auto told = takeMessageBoxes();
            ASSERT_EQ(told.size(), 1u);
            EXPECT_THAT(
                platform::toUtf8(told[0].text),
                AllOf(HasSubstr(platform::toUtf8(decided.feature) + ": " + platform::toUtf8(decided.option)),
                      HasSubstr("Your administrator")));
            EXPECT_EQ(chosen(page, decided.feature), platform::toUtf8(decided.option));
            EXPECT_EQ(chosen(page, wanted.feature), before);
        });
    }
}

TEST_F(Locks, HoldWhileConstraintsComeAndGoAndPicturesAreClicked) {
    PageSheet preferences(kPrinter);
    for (const WCHAR* const feature : {u"Stapling", u"Orientation"}) lock(feature);
    preferences.use(u"Output", [](HWND page) {
        EXPECT_FALSE(isEnabled(page, IDC_CBO_STAPLE));
        for (const WCHAR* const fold : {u"In half", u"None"}) {
            EXPECT_TRUE(choose(page, u"Fold", fold));
            EXPECT_FALSE(isEnabled(page, IDC_CBO_STAPLE));
        }
        answerMessageBoxes({IDOK});
        const HWND finishing = platform::testing::showPage(GetParent(page), u"Finishing");
        EXPECT_TRUE(platform::testing::click(finishing, IDC_BTN_PREVIEW_PORT));
        EXPECT_EQ(takeMessageBoxes().size(), 1u);
    });
    EXPECT_EQ(preferences.devmode->dmOrientation, DMORIENT_PORTRAIT);
}
}  // namespace
