/*
 * Puts the list of alerts on a page of the test's own and works it with mouse, wheel and keys. The
 * host reports a click on a link by sending the page a message, which pageProcedure records in
 * clicks for the tests to compare. Scrolling is read from the list's scroll bar. The page owns the
 * list, so destroying the page ends both.
 */
#include "device/alert_window.h"

#include <gmock/gmock.h>

#include "kernel/machine.h"
#include "own_module.h"
#include "testing/windows.h"

using testing::ElementsAre;

namespace {
struct Clicked {
    WPARAM place;
    std::u16string commandLine;
    bool operator==(const Clicked&) const = default;
};
// Outside the fixture because a window procedure is a plain function without an object; SetUp
// empties it.
std::vector<Clicked> clicks;

LRESULT CALLBACK pageProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // The text is copied while the message is handled, so the record doesn't depend on how long
    // the sender keeps its string.
    if (message == kAlertClicked) clicks.push_back({wParam, reinterpret_cast<const WCHAR*>(lParam)});
    return DefWindowProcW(window, message, wParam, lParam);
}

struct AlertWindow : testing::Test {
    void SetUp() override {
        platform::useMachineFolder({});
        clicks.clear();
        WNDCLASSW page{};
        page.lpfnWndProc = pageProcedure;
        page.hInstance = ownModule();
        page.lpszClassName = u"AlertPage";
        page.hbrBackground = reinterpret_cast<HBRUSH>(std::uintptr_t{COLOR_BTNFACE + 1});
        RegisterClassW(&page);
        open(0);
    }
    // A new page replaces the old one, whose list went with it. The new list is the page's first
    // child and has to be fetched again.
    void open(DWORD direction) {
        if (window) DestroyWindow(window);
        window = CreateWindowExW(direction, u"AlertPage", u"Page", WS_POPUP | WS_VISIBLE, 50, 50, 340, 120,
                                 nullptr, nullptr, ownModule(), nullptr);
        ASSERT_TRUE(host.create(window, ownModule(), nullptr, 32515, 32513, {10, 10, 330, 110}));
        list = GetWindow(window, GW_CHILD);
        platform::testing::pump();
    }
    void TearDown() override {
        DestroyWindow(window);
        EXPECT_FALSE(host.destroyWindow());  // it went with its page
    }
    /// Beside the sign, in the middle of a line that takes one row.
    void click(int line, int scrolled = 0) {
        EXPECT_TRUE(platform::testing::clickAt(list, 60, 2 + 38 * line + 18 - scrolled));
        platform::testing::pump();
    }
    int position() const { return GetScrollPos(list, SB_VERT); }

    HWND window = nullptr, list = nullptr;
    AlertWindowHost host;
};

TEST_F(AlertWindow, LinksReachThePage) {
    ASSERT_TRUE(host.addItem(u"Toner is low", AlertLineKind::Warning));
    ASSERT_TRUE(host.addItem(u"Papers are old", AlertLineKind::WarningLink, u"update"));
    ASSERT_TRUE(host.addItem(u"Tray 2 is empty", AlertLineKind::ErrorLink, u"show tray"));
    click(0);
    // A plain warning is no link and reports nothing. Links report their place among all lines, so
    // the second line gives 1.
    EXPECT_THAT(clicks, ElementsAre());
    click(1);
    EXPECT_THAT(clicks, ElementsAre(Clicked{1, u"update"}));

    // Scrolled, the same place shows another line.
    SendMessageW(list, WM_KEYDOWN, VK_END, 0);
    const int bottom = position();
    EXPECT_GT(bottom, 0);
    click(2, bottom);
    EXPECT_THAT(clicks, ElementsAre(Clicked{1, u"update"}, Clicked{2, u"show tray"}));

    host.clearItems();
    click(1);
    EXPECT_EQ(clicks.size(), 2u);
}

/// Such pages are laid out by their templates, not by the system.
TEST_F(AlertWindow, RunsFromTheRightOnPagesThatDo) {
    open(WS_EX_RTLREADING);
    host.addItem(u"Papers are old", AlertLineKind::WarningLink, u"update");
    RECT seen{};
    GetClientRect(list, &seen);
    // Counted from the right edge here, since the sign is on that side; 20 is the middle of the
    // first line.
    EXPECT_TRUE(platform::testing::clickAt(list, seen.right - 60, 20));
    EXPECT_THAT(clicks, ElementsAre(Clicked{0, u"update"}));
}

TEST_F(AlertWindow, ScrollsFromLineToLine) {
    for (const WCHAR* const text :
         {u"Toner is low", u"Papers are old", u"Tray 2 is empty", u"A cover is open"})
        host.addItem(text, AlertLineKind::Warning);
    const auto turnWheel = [&](int delta) {
        // The distance is in the upper word. Turned into a WORD, a negative one keeps its bits and
        // can be read back with its sign.
        SendMessageW(list, WM_MOUSEWHEEL, MAKEWPARAM(0, static_cast<WORD>(delta)), 0);
        return position();
    };
    constexpr int kLine = 38, kNotch = 120;
    const QImage before = platform::testing::picture(list);
    SetFocus(list);
    EXPECT_NE(platform::testing::picture(list), before) << "who comes by the tab key sees it";
    SendMessageW(list, WM_KEYDOWN, VK_DOWN, 0);
    EXPECT_EQ(position(), kLine);
    // Half a notch moves nothing but is remembered, so the next half completes a step. Four lines
    // take 152 in a list about 100 high, so that step ends at the bottom, and a notch back stops
    // at the line that begins at 38.
    EXPECT_EQ(turnWheel(-kNotch / 2), kLine) << "half a notch";
    EXPECT_GT(turnWheel(-kNotch / 2), kLine) << "as far as there is something";
    EXPECT_EQ(turnWheel(kNotch), kLine);
    SendMessageW(list, WM_VSCROLL, SB_LINEUP, 0);
    EXPECT_EQ(position(), 0);

    // One that is higher than the window can be read to its end.
    host.clearItems();
    std::u16string text;
    for (int i = 0; i < 100; ++i) text += u"Take the paper out. ";
    host.addItem(text, AlertLineKind::Error);
    RECT seen{};
    GetClientRect(list, &seen);
    SendMessageW(list, WM_KEYDOWN, VK_DOWN, 0);
    // Going to the next line would skip most of this one, so the step is the height of the window.
    EXPECT_EQ(position(), seen.bottom);
}

TEST_F(AlertWindow, LinesTakeTheRoomThatAWiderSheetGives) {
    std::u16string text;
    for (int i = 0; i < 20; ++i) text += u"Take the paper out. ";
    host.addItem(text, AlertLineKind::Error);
    const auto height = [&] {
        SCROLLINFO bar{.cbSize = sizeof bar, .fMask = SIF_RANGE};
        GetScrollInfo(list, SB_VERT, &bar);
        return bar.nMax;
    };
    const int before = height();
    MoveWindow(list, 10, 10, 640, 100, TRUE);
    // At twice the width the 400 characters need fewer rows, so the range has to shrink without
    // the item being added again.
    EXPECT_LT(height(), before * 2 / 3);
}

TEST_F(AlertWindow, APressElsewhereIsNoClick) {
    host.addItem(u"Papers are old", AlertLineKind::WarningLink, u"update");
    host.addItem(u"Tray 2 is empty", AlertLineKind::ErrorLink, u"show tray");
    SendMessageW(list, WM_LBUTTONDOWN, 0, MAKELPARAM(60, 20));
    // 20 lies in the first line and 58 in the second. Press and release are on different links, so
    // neither is reported.
    SendMessageW(list, WM_LBUTTONUP, 0, MAKELPARAM(60, 58));
    EXPECT_THAT(clicks, ElementsAre());
}
}  // namespace
