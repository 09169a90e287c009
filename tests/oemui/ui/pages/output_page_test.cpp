// Staples, holes, folds and bins, and the dialogs behind their buttons.
#include "resources/output_page.h"
#include <gmock/gmock.h>

#include "devmode_view.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "private_devmode.h"
#include "resources/option_dialogs.h"
#include "testing/installed_machine.h"
#include "testing/option_page.h"
#include "testing/windows.h"

using platform::testing::chooseEntry;
using platform::testing::click;
using platform::testing::press;
using platform::testing::textOf;
using platform::testing::whenDialogOpens;
using testing::ElementsAre;

namespace {
constexpr WCHAR kOffice[] = u"Quorvane Officeline C640";

class OutputPageTest : public testing::Test {
protected:
    void SetUp() override { platform::testing::useInstalledMachine(); }
    void TearDown() override { platform::useMachineFolder({}); }

    static void use(platform::testing::Preferences& preferences, const std::function<void(HWND page)>& act) {
        preferences.show([&](HWND sheet, HWND) {
            const HWND page = platform::testing::showPage(sheet, u"Output");
            ASSERT_TRUE(page);
            act(page);
            keepPicture(sheet, "");
            EXPECT_TRUE(click(sheet, IDOK));
        });
    }
    static void keepPicture(HWND window, const std::string& what) {
        const char* const folder = std::getenv("PICTURES");
        const auto* const test = testing::UnitTest::GetInstance()->current_test_info();
        if (folder)
            platform::testing::savePicture(window, std::string(folder) + "/" + test->name() + what + ".png");
    }
    static std::vector<std::string> entries(HWND page, int list) {
        std::vector<std::string> texts;
        WCHAR text[256] = {};
        for (WPARAM i = 0;
             SendDlgItemMessageW(page, list, CB_GETLBTEXT, i, reinterpret_cast<LPARAM>(text)) >= 0; ++i)
            texts.push_back(platform::toUtf8(text));
        return texts;
    }
    /// Into an empty field.
    static void typeInto(HWND dialog, int field, std::u16string_view text) {
        SetFocus(GetDlgItem(dialog, field));
        SendDlgItemMessageW(dialog, field, EM_SETSEL, 0, -1);
        press(VK_DELETE);
        platform::testing::type(text);
    }
};

TEST_F(OutputPageTest, AnImageMovesInWholeMillimetresWhateverTheUnit) {
    platform::testing::Preferences preferences(kOffice);
    const auto shift = [&]() -> const ImageShiftRecord& {
        return settingsBlockOf(preferences.devmode.get())->imageShift;
    };
    use(preferences, [&](HWND page) {
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(page, IDC_BTN_IMAGE_SHIFT)));
        EXPECT_TRUE(click(page, IDC_CHK_IMAGE_SHIFT));
        whenDialogOpens(u"Image Shift", [](HWND dialog) {
            EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDC_CHK_BACK_SHIFT)));
            EXPECT_TRUE(click(dialog, IDC_CHK_FRONT_SHIFT));
            typeInto(dialog, IDC_LB_HZ_FRONT, u"300");
            EXPECT_EQ(textOf(dialog, IDC_LB_HZ_FRONT), u"");
            typeInto(dialog, IDC_LB_HZ_FRONT, u"11,5");
            typeInto(dialog, IDC_LB_VL_FRONT, u"-3");
            for (int i = 0; i < 4; ++i) EXPECT_TRUE(click(dialog, IDC_CHK_USE_INCHES));
            EXPECT_EQ(textOf(dialog, IDC_LB_HZ_FRONT), u"12");
            EXPECT_TRUE(click(dialog, IDC_CHK_USE_INCHES));
            EXPECT_EQ(textOf(dialog, IDC_LB_HZ_FRONT), u"0.47");
            keepPicture(dialog, "Dialog");
            press(VK_RETURN);
        });
        EXPECT_TRUE(click(page, IDC_BTN_IMAGE_SHIFT));
    });
    EXPECT_EQ(shift().frontOn, 1);
    EXPECT_EQ(shift().frontRight, 12);
    EXPECT_EQ(shift().frontDown, -3);
    EXPECT_EQ(shift().inInches, 0);

    use(preferences, [](HWND page) {
        whenDialogOpens(u"Image Shift", [](HWND dialog) {
            EXPECT_EQ(textOf(dialog, IDC_LB_VL_FRONT), u"-03");
            typeInto(dialog, IDC_LB_VL_FRONT, u"40");
            EXPECT_TRUE(click(dialog, IDCANCEL));
        });
        EXPECT_TRUE(click(page, IDC_BTN_IMAGE_SHIFT));
    });
    EXPECT_EQ(shift().frontDown, -3);
}

TEST_F(OutputPageTest, FoldsAreTunedInSmallSteps) {
    platform::testing::Preferences preferences(kOffice);
    use(preferences, [](HWND page) {
        const HWND button = GetDlgItem(page, IDC_BTN_FOLDING_ADJUSTMENTS);
        EXPECT_FALSE(IsWindowEnabled(button));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_FOLDSTITCH, u"In half"));
        whenDialogOpens(u"Folding Adjustments", [](HWND dialog) {
            EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDC_EDIT_FOLD2)));
            EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDC_CHK_REVERSE_OPENING)));
            typeInto(dialog, IDC_EDIT_FOLD1, u"2.75");
            press(VK_UP);
            EXPECT_EQ(textOf(dialog, IDC_EDIT_FOLD1), u"3.00");
            press(VK_UP);
            EXPECT_EQ(textOf(dialog, IDC_EDIT_FOLD1), u"3.00");
            typeInto(dialog, IDC_EDIT_FOLD1, u"5");
            EXPECT_TRUE(click(dialog, IDC_CHK_FOLD_INWARD));
            EXPECT_EQ(textOf(dialog, IDC_EDIT_FOLD1), u"3.00");
            typeInto(dialog, IDC_EDIT_FOLD1, u"-1.5");
            keepPicture(dialog, "Dialog");
            EXPECT_TRUE(click(dialog, IDOK));
        });
        EXPECT_TRUE(click(button));
    });
    EXPECT_EQ(settingsBlockOf(preferences.devmode.get())->foldShifts[0], -1.5F);
    use(preferences, [](HWND page) {
        whenDialogOpens(u"Folding Adjustments", [](HWND dialog) {
            EXPECT_EQ(textOf(dialog, IDC_EDIT_FOLD1), u"-1.50");
            EXPECT_EQ(SendDlgItemMessageW(dialog, IDC_CHK_FOLD_INWARD, BM_GETCHECK, 0, 0), BST_CHECKED);
            press(VK_ESCAPE);
        });
        EXPECT_TRUE(click(page, IDC_BTN_FOLDING_ADJUSTMENTS));
    });
}
}  // namespace
