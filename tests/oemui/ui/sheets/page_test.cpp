#include <gmock/gmock.h>

#include "kernel/machine.h"
#include "sheets/page_base.h"
#include "testing/dialog_builder.h"
#include "testing/windows.h"
#include "windows/window_tools.h"

using testing::ElementsAre;

namespace {
enum : int { kLabel = 100, kCombo = 101, kPreviewText = 889, kPicture = 110 };

class SamplePage : public PageBase {
public:
    using PageBase::PageBase;
    std::vector<std::string> heard;
    bool mayLeave = true;

protected:
    std::span<const ControlText> captions() const override {
        static constexpr ControlText kTexts[] = {{kLabel, 5936}};
        return kTexts;
    }
    BOOL onInit() override {
        reportClicks(GetDlgItem(window, kPreviewText));
        return TRUE;
    }
    INT_PTR onMessage(UINT message, WPARAM wParam, LPARAM) override {
        if (message != WM_COMMAND || LOWORD(wParam) != kPreviewText) return FALSE;
        heard.push_back("click " + std::to_string(HIWORD(wParam)));
        return TRUE;
    }
    void onActivate() override { heard.push_back("activate"); }
    bool onLeave() override { return mayLeave; }
    void onApply() override { heard.push_back("apply"); }
    void onApplyAll() override { heard.push_back("apply all"); }
};

class Pages : public testing::Test {
protected:
    HWND open(SamplePage& page) {
        const auto dialog = platform::testing::DialogBuilder(u"Page", 200, 100, WS_POPUP | WS_VISIBLE)
                                .label(u"?", kLabel, 5, 5, 100)
                                .label(u"8.5 × 11", kPreviewText, 5, 20, 60)
                                .add(u"ComboBox", u"", kCombo, 5, 40, 40, 60, CBS_DROPDOWNLIST)
                                .build();
        PROPSHEETPAGEW record{};
        record.lParam = reinterpret_cast<LPARAM>(&page);
        return CreateDialogIndirectParamW(nullptr, dialog.data(), nullptr, PageBase::pageProcedure,
                                          reinterpret_cast<LPARAM>(&record));
    }
    static LONG_PTR notify(HWND page, UINT code) {
        const NMHDR notification{page, 0, code};
        SendMessageW(page, WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&notification));
        return GetWindowLongPtrW(page, DWLP_MSGRESULT);
    }
    void TearDown() override { platform::useMachineFolder({}); }

    CZVUiContext sheet;
};

TEST_F(Pages, TheLastOneShownAppliesForAll) {
    SamplePage first(sheet, 0), second(sheet, 1), unseen(sheet, 2);
    const HWND firstWindow = open(first);
    const HWND secondWindow = open(second);
    ASSERT_TRUE(firstWindow && secondWindow);
    EXPECT_EQ(platform::testing::textOf(firstWindow, kLabel), u"Document Size");

    notify(firstWindow, PSN_SETACTIVE);
    notify(secondWindow, PSN_SETACTIVE);
    notify(firstWindow, PSN_SETACTIVE);
    first.mayLeave = false;
    EXPECT_TRUE(notify(firstWindow, PSN_KILLACTIVE));
    first.mayLeave = true;
    EXPECT_FALSE(notify(firstWindow, PSN_KILLACTIVE));
    notify(firstWindow, PSN_APPLY);
    notify(secondWindow, PSN_APPLY);
    EXPECT_THAT(first.heard, ElementsAre("activate", "activate", "apply"));
    EXPECT_THAT(second.heard, ElementsAre("activate", "apply", "apply all"));
    DestroyWindow(firstWindow);
    DestroyWindow(secondWindow);
}

TEST_F(Pages, ATextReportsItsClick) {
    SamplePage page(sheet, 0);
    const HWND window = open(page);
    ASSERT_TRUE(platform::testing::click(window, kPreviewText));
    EXPECT_THAT(page.heard, ElementsAre("click 0"));
    DestroyWindow(window);
}

TEST_F(Pages, ControlsKnowTheirEntries) {
    SamplePage page(sheet, 0);
    const HWND window = open(page);
    const HWND combo = GetDlgItem(window, kCombo);
    for (const WCHAR* const text : {u"Plain", u"A paper with a very long name, wider than the box"})
        SendMessageW(combo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
    EXPECT_EQ(findComboText(combo, u"PLAIN"), 0);
    EXPECT_EQ(findComboText(combo, u"Film"), -1);
    EXPECT_EQ(comboText(combo, 5), std::nullopt);
    fitComboDropWidth(combo);
    const auto area = childArea(window, combo);
    ASSERT_TRUE(area);
    EXPECT_GT(SendMessageW(combo, CB_GETDROPPEDWIDTH, 0, 0), area->right - area->left);
    DestroyWindow(window);
}

TEST_F(Pages, TreesGrowAtTheirEnd) {
    const HWND tree = CreateWindowExW(0, u"SysTreeView32", u"", WS_POPUP, 0, 0, 100, 100, nullptr, nullptr,
                                      nullptr, nullptr);
    ASSERT_TRUE(tree);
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

TEST_F(Pages, AWindowWithoutItsObjectIsRefused) {
    const HWND stray =
        CreateWindowExW(0, u"Static", u"", WS_POPUP, 0, 0, 10, 10, nullptr, nullptr, nullptr, nullptr);
    SetLastError(0);
    EXPECT_FALSE(PageBase::pageProcedure(stray, WM_COMMAND, 0, 0));
    EXPECT_EQ(GetLastError(), ERROR_INVALID_DATA);
    DestroyWindow(stray);
}
}  // namespace
