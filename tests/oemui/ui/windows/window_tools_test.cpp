/*
 * Checks helpers for combo boxes and tree views against real windows: how wide a list opens, and
 * where new tree entries are hung. The combo test compares a plain box with an owner-drawn one,
 * and the tree test builds a small tree and asks the control how its items are related.
 */
#include "windows/window_tools.h"

#include <gmock/gmock.h>

#include "child_area.h"
#include "kernel/machine.h"
#include "testing/dialog_builder.h"
#include "windows/entry_line.h"
#include "windows/tree_view.h"

namespace {
class WindowTools : public testing::Test {
protected:
    void TearDown() override { platform::useMachineFolder({}); }
};

TEST_F(WindowTools, ListsOpenAsWideAsTheirEntries) {
    const auto dialog =
        platform::testing::DialogBuilder(u"Page", 200, 100, WS_POPUP | WS_VISIBLE)
            .add(u"ComboBox", u"", 101, 5, 40, 40, 60, CBS_DROPDOWNLIST)
            .add(u"ComboBox", u"", 102, 5, 60, 40, 60, CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS)
            .build();
    const HWND window = CreateDialogIndirectParamW(nullptr, dialog.data(), nullptr, nullptr, 0);
    // Adds the same two texts on every call. The second call for box 101 leaves four entries,
    // which changes neither the widest text nor the answer for index 5, still past the end.
    const auto openWidth = [&](int id) {
        const HWND combo = GetDlgItem(window, id);
        for (const WCHAR* const text : {u"Plain", u"A paper with a very long name, wider than the box"})
            SendMessageW(combo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
        EXPECT_EQ(comboText(combo, 5), std::nullopt);
        fitComboDropWidth(combo);
        return SendMessageW(combo, CB_GETDROPPEDWIDTH, 0, 0);
    };
    const auto area = childArea(window, GetDlgItem(window, 101));
    ASSERT_TRUE(area);
    EXPECT_GT(openWidth(101), area->right - area->left);
    // An owner-drawn list gets extra room for the sign beside the text.
    EXPECT_EQ(openWidth(102), openWidth(101) + roomForSign());
    DestroyWindow(window);
}

TEST_F(WindowTools, TreesGrowAtTheirEnd) {
    const HWND tree = CreateWindowExW(0, u"SysTreeView32", u"", WS_POPUP, 0, 0, 100, 100, nullptr, nullptr,
                                      nullptr, nullptr);
    ASSERT_TRUE(tree);
    // The number is the level. An entry goes below the latest one of the level above: Photo at 2
    // under Paper, Glossy at 3 under Photo, while Film at 1 returns to the top, next to Paper.
    const HTREEITEM paper = insertTreeItem(tree, u"Paper", 1);
    const HTREEITEM photo = insertTreeItem(tree, u"Photo", 2);
    const HTREEITEM glossy = insertTreeItem(tree, u"Glossy", 3);
    const HTREEITEM film = insertTreeItem(tree, u"Film", 1);
    const auto relation = [&](WPARAM which, HTREEITEM item) {
        return reinterpret_cast<HTREEITEM>(
            SendMessageW(tree, TVM_GETNEXTITEM, which, reinterpret_cast<LPARAM>(item)));
    };
    EXPECT_EQ(relation(TVGN_PARENT, photo), paper);
    EXPECT_EQ(relation(TVGN_PARENT, glossy), photo);
    EXPECT_EQ(relation(TVGN_NEXT, paper), film);
    DestroyWindow(tree);
}

}  // namespace
