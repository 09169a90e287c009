/*
 * Checks the owner-drawn list and the picture button inside a real dialog, driven by simulated
 * keys and clicks. The dialog's procedure finds the fixture through the window's user data, hands
 * drawing to the two objects and counts changes of selection. The list starts with five papers, of
 * which 0, 3 and 4 can be chosen, and the tests look at where the selection ends up. Windows and
 * objects may go in either order, which the last test tries.
 */
#include <gmock/gmock.h>

#include "draw/screen.h"
#include "kernel/machine.h"
#include "owned.h"
#include "testing/dialog_builder.h"
#include "testing/windows.h"
#include "windows/owner_drawn_list.h"
#include "windows/picture_button.h"

namespace {
constexpr int kList = 100, kButton = 101;

class Controls : public testing::Test {
protected:
    void SetUp() override {
        const auto dialog = platform::testing::DialogBuilder(u"Page", 200, 100, WS_POPUP | WS_VISIBLE)
                                .add(u"ListBox", u"", kList, 5, 5, 80, 60,
                                     LBS_OWNERDRAWFIXED | LBS_HASSTRINGS | LBS_NOTIFY | WS_TABSTOP)
                                .button(u"", kButton, 100, 5, 20, BS_OWNERDRAW)
                                .build();
        // The fixture travels as the parameter of WM_INITDIALOG, from which the procedure stores
        // it.
        page = CreateDialogIndirectParamW(nullptr, dialog.data(), nullptr, procedure,
                                          reinterpret_cast<LPARAM>(this));
        list.attach(GetDlgItem(page, kList));
        for (const WCHAR* const paper : {u"A4", u"Letter", u"Legal", u"Ledger", u"B5"})
            SendMessageW(GetDlgItem(page, kList), LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(paper));
        // Entries can't be chosen until they are enabled, so Letter and Legal, 1 and 2, stay out
        // of reach.
        for (const int entry : {0, 3, 4}) EXPECT_TRUE(list.setEnabled(entry, true));
        SendMessageW(GetDlgItem(page, kList), LB_SETCURSEL, 0, 0);
        SetFocus(GetDlgItem(page, kList));
    }
    void TearDown() override {
        DestroyWindow(page);
        platform::useMachineFolder({});
    }
    static INT_PTR CALLBACK procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_INITDIALOG) SetWindowLongPtrW(window, GWLP_USERDATA, lParam);
        auto* const self = reinterpret_cast<Controls*>(GetWindowLongPtrW(window, GWLP_USERDATA));
        // Messages sent before WM_INITDIALOG find no fixture yet.
        if (!self) return FALSE;
        if (message == WM_COMMAND && HIWORD(wParam) == LBN_SELCHANGE) ++self->changes;
        if (message != WM_DRAWITEM) return FALSE;
        const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
        item.CtlID == kList ? self->list.draw(item) : self->button.draw(item);
        return TRUE;
    }
    int selected() const {
        return static_cast<int>(SendMessageW(GetDlgItem(page, kList), LB_GETCURSEL, 0, 0));
    }

    OwnerDrawListBox list;
    PictureButton button;
    HWND page = nullptr;
    int changes = 0;
};

TEST_F(Controls, KeysPassOverWhatCantBeChosen) {
    platform::testing::press(VK_DOWN);
    EXPECT_EQ(selected(), 3);
    EXPECT_EQ(changes, 1);
    platform::testing::press(VK_UP);
    EXPECT_EQ(selected(), 0);
    // Letter, Legal and Ledger all begin with this letter, but only Ledger can be chosen. Together
    // with the two arrow keys that makes three changes.
    platform::testing::type(u"l");
    EXPECT_EQ(selected(), 3);
    EXPECT_EQ(changes, 3);
    list.setEnabled(3, false);
    list.setEnabled(4, false);
    // With nothing left to move to, the selection stays, even on an entry that has been disabled
    // itself.
    platform::testing::press(VK_DOWN);
    EXPECT_EQ(selected(), 3);
    // Five entries end at index 4.
    EXPECT_FALSE(list.setEnabled(5, true));
}

TEST_F(Controls, TheMousePassesOverThemToo) {
    RECT entry{};
    const HWND box = GetDlgItem(page, kList);
    // A click on entry 1 leaves the selection at 0; a click on entry 3 moves it there.
    for (const auto& [place, expected] : {std::pair(1, 0), {3, 3}}) {
        SendMessageW(box, LB_GETITEMRECT, static_cast<WPARAM>(place), reinterpret_cast<LPARAM>(&entry));
        platform::testing::clickAt(box, entry.left + 5, entry.top + 3);
        EXPECT_EQ(selected(), expected);
    }
    list.setMarker(0, true);
    platform::testing::keepPicture(page, "list");
}

TEST_F(Controls, MarksAreAsLargeOnFineScreens) {
    constexpr int kWarning = 32515, kSide = 80;
    const std::vector<RECT> screens{{0, 0, platform::draw::kScreenWidth, platform::draw::kScreenHeight}};
    const HDC screen = GetDC(nullptr);
    list.setMarker(0, true);
    // Draws one entry into a bitmap and returns how far down the mark reaches. The mark is set
    // again after each change of fineness, so that it is made for the new one.
    const auto heightOfMark = [&](double fineness) {
        platform::draw::setScreens(screens, fineness);
        list.setMark(nullptr, kWarning);
        const MemoryContext context(CreateCompatibleDC(screen));
        // Made for the screen, because a new memory context holds a monochrome bitmap and would
        // yield another without colours.
        const Bitmap bitmap(CreateCompatibleBitmap(screen, kSide, kSide));
        const SelectedObject selected(context.get(), bitmap.get());
        // The fields left out are zero, so this draws entry 0, the one that carries the marker.
        list.draw(
            {.hwndItem = GetDlgItem(page, kList), .hDC = context.get(), .rcItem = {0, 0, kSide, kSide}});
        int rows = 0;
        for (int y = 0; y < kSide; ++y)
            for (int x = 0; x < kSide; ++x)
                if (const COLORREF dot = GetPixel(context.get(), x, y); GetRValue(dot) != GetBValue(dot))
                    rows = y + 1;
        return rows;
    };
    const int usual = heightOfMark(1);
    EXPECT_GT(usual, 20);
    EXPECT_NEAR(heightOfMark(2), 2 * usual, 2);
    // The screens are shared by the whole process, so the usual fineness is put back.
    platform::draw::setScreens(screens, 1);
    ReleaseDC(nullptr, screen);
}

TEST_F(Controls, OutliveTheirWindowsAndTheOtherWayRound) {
    auto other = std::make_unique<PictureButton>();
    other->attach(GetDlgItem(page, kButton));
    // The object goes while its window lives on; the click then has to work without it.
    other.reset();
    EXPECT_TRUE(platform::testing::click(page, kButton));
    EXPECT_FALSE(button.load(nullptr, 1, 2));
    DestroyWindow(GetDlgItem(page, kList));
    EXPECT_FALSE(list.setEnabled(0, true));
}
}  // namespace
