// The buttons in the tree of options: what is chosen behind them is what comes out of the printer.
#include "../page_sheet.h"
#include "resources/option_dialogs.h"

using namespace page_tests;
using namespace platform::testing;

namespace {
class TreeButtons : public PageTest {
protected:
    /// Presses the button and acts on its dialog.
    static void change(HWND page, const WCHAR* feature, const WCHAR* title,
                       const std::function<void(HWND dialog)>& act) {
        // Registered before the button is pressed, since the dialog runs within that press. A
        // picture is kept before the action can change or close the dialog.
        whenDialogOpens(title, [&](HWND dialog) {
            keepPicture(dialog, platform::toUtf8(title));
            act(dialog);
        });
        EXPECT_TRUE(pressOptionButton(page, feature));
    }
};

TEST_F(TreeButtons, TilesOfAPosterAreLeftOut) {
    PageSheet preferences(kPhoto);
    const auto applyButton = [](HWND sheet) { return GetDlgItem(sheet, kApplyButton); };
    preferences.show([&](HWND sheet, HWND page) {
        EXPECT_FALSE(pressOptionButton(page, u"Poster")) << "without a poster there are no tiles";
        EXPECT_TRUE(chooseOption(page, u"Poster", u"3 x 3 poster"));
        // Applying the poster first disables the Apply button, so that its state afterwards tells
        // whether the tiles were changed.
        click(sheet, kApplyButton);
        change(page, u"Poster", u"Tiling Selection", [](HWND dialog) {
            // The poster has nine tiles and all are chosen at first. Clicking tiles 0 and 4 leaves
            // them out: 7 remain.
            for (const int tile : {0, 4}) EXPECT_TRUE(click(dialog, IDC_FIRST_TILE + tile));
            EXPECT_EQ(textOf(dialog, IDC_STA_TILE_SELECTED), u"Number of tiles selected: 7");
            EXPECT_TRUE(click(dialog, IDCANCEL));
        });
        // Cancel must not count as a change, although two tiles were clicked.
        EXPECT_FALSE(IsWindowEnabled(applyButton(sheet)));
        change(page, u"Poster", u"Tiling Selection", [](HWND dialog) {
            EXPECT_TRUE(click(dialog, IDC_BTN_REMOVEALL));
            EXPECT_FALSE(click(dialog, IDOK)) << "nothing would be printed";
            // The tiles are numbered by rows of three. The click on tile 3 also puts the focus
            // there; Right goes to 4 and Up to 1, which Space adds. Tiles 1 and 3 make the two
            // sides printed below.
            EXPECT_TRUE(click(dialog, IDC_FIRST_TILE + 3));
            press(VK_RIGHT);
            press(VK_UP);
            EXPECT_EQ(GetDlgCtrlID(GetFocus()), IDC_FIRST_TILE + 1);
            press(VK_SPACE);
            EXPECT_EQ(textOf(dialog, IDC_STA_TILE_SELECTED), u"Number of tiles selected: 2");
            EXPECT_TRUE(click(dialog, IDOK));
        });
        EXPECT_TRUE(IsWindowEnabled(applyButton(sheet)));
        click(sheet, IDOK);
    });
    EXPECT_EQ(preferences.print(1).sides.size(), 2u);

    // The choice of tiles 1 and 3 is still stored when the size changes, and must not be applied
    // to the new poster.
    preferences.show([&](HWND sheet, HWND page) {
        EXPECT_TRUE(chooseOption(page, u"Poster", u"2 x 2 poster"));
        click(sheet, IDOK);
    });
    EXPECT_EQ(preferences.print(1).sides.size(), 4u) << "the tiles were chosen for another size";
}

TEST_F(TreeButtons, ASliderSetsTheValueBehindItsSwitch) {
    PageSheet preferences(kPhoto);
    const auto adjust = [&](const std::vector<int>& keys) {
        preferences.show([&](HWND sheet, HWND page) {
            EXPECT_TRUE(chooseOption(page, u"Let the ink dry longer", u"On"));
            change(page, u"Let the ink dry longer", u"Drying time", [&](HWND dialog) {
                EXPECT_EQ(textOf(dialog, IDC_STA_LESS), u"Shortest");
                EXPECT_EQ(textOf(dialog, IDC_STA_MORE), u"Longest");
                for (const int key : keys) press(key);
            });
            click(sheet, IDOK);
        });
        // The switch and the value are two features. Both are read, because the dialog sets the
        // one along with the other.
        return preferences.option("ZVDryTimeOption") + " " + preferences.option("ZVDryTime");
    };
    EXPECT_EQ(adjust({VK_RIGHT, VK_RIGHT, VK_RETURN}), "On 10");
    // Escape drops the step to the right, so the value from the run before stays.
    EXPECT_EQ(adjust({VK_RIGHT, VK_ESCAPE}), "On 10");
    // Two steps back from 10 reach 0. That is no extra time, so the switch, which was set to On
    // just before, goes back to Off.
    EXPECT_EQ(adjust({VK_LEFT, VK_LEFT, VK_RETURN}), "Off 0") << "as usual again";
}
}  // namespace
