// Dialogs from template to answer: the order of their messages, their results, the keyboard in them.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "draw/screen.h"
#include "kernel/system_settings.h"
#include "testing/dialog_builder.h"
#include "testing/soon.h"
#include "testing/windows.h"
#include "window/queue.h"

using namespace platform::testing;
using testing::ElementsAre;

namespace {

constexpr int kName = 100, kSize = 101, kLabel = 102, kFirst = 110, kSecond = 111, kThird = 112;

/// Runs a dialog whose messages the test answers itself.
struct Scene {
    // May be set or changed while the dialog is open, as it is looked up anew for each message.
    // When empty, the dialog gets FALSE and the system handles the message.
    std::function<INT_PTR(HWND, UINT, WPARAM, LPARAM)> answer;

    static INT_PTR CALLBACK procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
        // The scene comes as the parameter of WM_INITDIALOG and is kept in the dialog itself.
        // Messages sent before that, such as WM_SETFONT, find null there and are answered with
        // FALSE.
        if (message == WM_INITDIALOG) SetWindowLongPtrW(dialog, DWLP_USER, lParam);
        auto* scene = reinterpret_cast<Scene*>(GetWindowLongPtrW(dialog, DWLP_USER));
        if (scene && scene->answer) return scene->answer(dialog, message, wParam, lParam);
        return FALSE;
    }
    // Returns only when the dialog has ended, with the value given to EndDialog, or -1 if no
    // dialog could be made. So whatever is to act on the dialog must be registered beforehand. The
    // plain flag picks the other of the two template forms.
    INT_PTR run(const DialogBuilder& dialog, HWND owner = nullptr, bool plain = false) {
        const auto bytes = dialog.build(plain);
        return DialogBoxIndirectParamW(nullptr, bytes.data(), owner, procedure,
                                       reinterpret_cast<LPARAM>(this));
    }
    // Opens a modeless dialog and returns at once. The caller destroys the window, and the scene
    // must outlive it because the window keeps a pointer to it. The template bytes are needed only
    // during creation, so they may go when this returns.
    HWND open(const DialogBuilder& dialog, HWND owner = nullptr) {
        const auto bytes = dialog.build();
        const HWND window = CreateDialogIndirectParamW(nullptr, bytes.data(), owner, procedure,
                                                       reinterpret_cast<LPARAM>(this));
        ShowWindow(window, SW_SHOW);
        return window;
    }
};

INT_PTR endOnButtons(HWND dialog, UINT message, WPARAM wParam, LPARAM) {
    // TRUE leaves it to the system to put the focus on the first control that can take it.
    if (message == WM_INITDIALOG) return TRUE;
    if (message != WM_COMMAND || (LOWORD(wParam) != IDOK && LOWORD(wParam) != IDCANCEL)) return FALSE;
    // The identifier of the button becomes the result of the modal dialog. EndDialog returns
    // nonzero on success, which also marks the message as handled.
    return EndDialog(dialog, LOWORD(wParam));
}

DialogBuilder nameDialog() {
    DialogBuilder dialog(u"Shortcut", 180, 80);
    // The order of these calls is the tab order, and it ties the label's letter to the field
    // behind it: Alt+N goes from the label, which takes no focus itself, to kName.
    dialog.label(u"&Name:", kLabel, 7, 9, 40).edit(kName, 50, 7, 120).edit(kSize, 50, 25, 40);
    dialog.button(u"OK", IDOK, 66, 58, 50, BS_DEFPUSHBUTTON).button(u"Cancel", IDCANCEL, 120, 58);
    return dialog;
}

TEST(Dialogs, LifeOfAModalDialogInBothTemplateForms) {
    for (const bool plain : {false, true}) {
        std::vector<UINT> seen;
        Scene scene;
        scene.answer = [&](HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
            // Comparing the whole wParam with IDOK lets through only the click, whose notification
            // code is 0. The change notifications that typing causes in the field have a code in
            // the high word and stay out of the list.
            if (message == WM_INITDIALOG || message == WM_SHOWWINDOW || message == WM_DESTROY ||
                (message == WM_COMMAND && wParam == IDOK))
                seen.push_back(message);
            if (message == WM_INITDIALOG) {
                // The wParam of WM_INITDIALOG is the control about to get the focus. That is
                // kName, since the label before it can't take it.
                EXPECT_EQ(reinterpret_cast<HWND>(wParam), GetDlgItem(dialog, kName));
                EXPECT_FALSE(IsWindowVisible(dialog));
            }
            return endOnButtons(dialog, message, wParam, lParam);
        };
        whenDialogOpens(u"Shortcut", [](HWND dialog) {
            EXPECT_EQ(activeModal(), dialog);
            EXPECT_EQ(GetFocus(), GetDlgItem(dialog, kName));
            type(u"Flyer");
            EXPECT_EQ(textOf(dialog, kName), u"Flyer");
            EXPECT_TRUE(click(dialog, IDOK));
        });
        EXPECT_EQ(scene.run(nameDialog(), nullptr, plain), IDOK);
        // WM_SHOWWINDOW comes twice: when the dialog appears after its initialization, and when
        // EndDialog hides it before it is destroyed.
        EXPECT_THAT(seen, ElementsAre(WM_INITDIALOG, WM_SHOWWINDOW, WM_COMMAND, WM_SHOWWINDOW, WM_DESTROY));
        EXPECT_EQ(activeModal(), nullptr);
    }
}

TEST(Dialogs, OwnerWaitsAndComesBack) {
    Scene owning, asked;
    const HWND owner = owning.open(DialogBuilder(u"Owner", 200, 120).button(u"Ask", kFirst, 10, 10));
    const HWND child = GetDlgItem(owner, kFirst);
    SetFocus(child);
    bool isToClose = false;
    // Set only after the owner is open, to watch for a WM_CLOSE while the other dialog is up.
    // FALSE leaves the handling of each message as it was.
    owning.answer = [&](HWND, UINT message, WPARAM, LPARAM) -> INT_PTR {
        isToClose = isToClose || message == WM_CLOSE;
        return FALSE;
    };
    asked.answer = endOnButtons;
    whenDialogOpens(u"Shortcut", [&](HWND dialog) {
        EXPECT_FALSE(IsWindowEnabled(owner));
        EXPECT_EQ(GetParent(dialog), owner);
        EXPECT_FALSE(click(owner, kFirst)) << "the owner takes no clicks";
        // The system command would normally turn into WM_CLOSE, but a disabled window must not get
        // that far.
        SendMessageW(owner, WM_SYSCOMMAND, SC_CLOSE, 0);
        EXPECT_FALSE(isToClose) << "nor can the desktop close it";
        press(VK_ESCAPE);
    });
    // The owner passed is the button, not its dialog. The call has to go up to the top-level
    // window, which is why GetParent above gives the owner and why that whole window is disabled.
    EXPECT_EQ(asked.run(nameDialog(), child), IDCANCEL);
    EXPECT_TRUE(IsWindowEnabled(owner));
    EXPECT_EQ(GetActiveWindow(), owner);
    // The focus returns to the very control that had it before, not just to the window.
    EXPECT_EQ(GetFocus(), child);
    DestroyWindow(owner);
}

TEST(Dialogs, AnswersComeFromTheMessageResult) {
    constexpr UINT ask = WM_APP + 1, direct = WM_CTLCOLORSTATIC;
    Scene scene;
    scene.answer = [](HWND dialog, UINT message, WPARAM wParam, LPARAM) -> INT_PTR {
        // A dialog procedure returns whether it handled a message; the answer itself goes through
        // DWLP_MSGRESULT. With wParam 1 the sender gets 1234. With wParam 0 the same number is
        // stored, but FALSE is returned and the sender gets the default 0.
        if (message == ask) SetWindowLongPtrW(dialog, DWLP_MSGRESULT, 1234);
        // The WM_CTLCOLOR messages are among the exceptions whose return value goes straight to
        // the sender, so 77 arrives without DWLP_MSGRESULT.
        if (message == direct) return 77;
        return message == ask && wParam != 0;
    };
    const HWND dialog = scene.open(nameDialog());
    EXPECT_EQ(SendMessageW(dialog, ask, 1, 0), 1234);
    EXPECT_EQ(SendMessageW(dialog, ask, 0, 0), 0) << "an unhandled message has the system's own answer";
    EXPECT_EQ(SendMessageW(dialog, direct, 0, 0), 77) << "colours are the procedure's own result";
    DestroyWindow(dialog);
}

TEST(Dialogs, TabLettersArrowsAndEnter) {
    std::vector<int> pressed;
    Scene scene;
    scene.answer = [&](HWND, UINT message, WPARAM wParam, LPARAM) -> INT_PTR {
        // Notes clicks by their control. Focus and change notifications of the fields have other
        // codes and are left out.
        if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED) pressed.push_back(LOWORD(wParam));
        return message == WM_INITDIALOG;
    };
    DialogBuilder builder = nameDialog();
    // WS_GROUP starts a group here and, at the Help button, the next one, so the two radio buttons
    // are a group by themselves. The arrow keys depend on this. In the tab order they follow OK
    // and Cancel.
    builder.button(u"&Portrait", kFirst, 7, 42, 50, BS_AUTORADIOBUTTON | WS_GROUP);
    builder.button(u"&Landscape", kSecond, 60, 42, 50, BS_AUTORADIOBUTTON);
    builder.button(u"&Help", kThird, 120, 42, 50, WS_GROUP);
    const HWND dialog = scene.open(builder);
    const auto focus = [] { return GetDlgCtrlID(GetFocus()); };
    // Asks the button itself whether it is the default push button at this moment, which changes
    // with the focus.
    const auto looksDefault = [&](int id) {
        return (SendDlgItemMessageW(dialog, id, WM_GETDLGCODE, 0, 0) & DLGC_DEFPUSHBUTTON) != 0;
    };

    EXPECT_EQ(focus(), kName);
    press(VK_TAB);
    EXPECT_EQ(focus(), kSize);
    // The first step goes from Size back to Name, the second from Name past the beginning to Help,
    // the last control.
    press(VK_TAB, {.shift = true});
    press(VK_TAB, {.shift = true});
    EXPECT_EQ(focus(), kThird) << "round the end";
    // A push button with the focus takes over the default look, and Enter presses it. When the
    // focus moves to a field, the look goes back to OK, so the second Enter presses OK.
    EXPECT_TRUE(looksDefault(kThird) && !looksDefault(IDOK));
    press(VK_RETURN);
    press('N', {.alt = true});
    EXPECT_EQ(focus(), kName) << "a label's letter means the field after it";
    EXPECT_TRUE(looksDefault(IDOK) && !looksDefault(kThird));
    press(VK_RETURN);
    EXPECT_THAT(pressed, ElementsAre(kThird, IDOK));

    pressed.clear();
    // A letter that belongs to one button only moves the focus and presses it too, so Landscape
    // gets checked and a click is noted.
    press('L', {.alt = true});
    EXPECT_EQ(focus(), kSecond);
    EXPECT_EQ(IsDlgButtonChecked(dialog, kSecond), BST_CHECKED);
    // Landscape is the last of its group, so Right goes round to Portrait, which is checked and
    // reports a click as well.
    press(VK_RIGHT);
    EXPECT_EQ(focus(), kFirst) << "arrows stay in the group";
    EXPECT_EQ(IsDlgButtonChecked(dialog, kFirst), BST_CHECKED);
    EXPECT_THAT(pressed, ElementsAre(kSecond, kFirst));

    pressed.clear();
    // Now Landscape and Lists share the letter L. From Portrait, the presses lead to Landscape, to
    // Lists and round to Landscape again, with no click noted.
    SetDlgItemTextW(dialog, kThird, u"&Lists");
    for (const int next : {int{kSecond}, int{kThird}, int{kSecond}}) {
        press('L', {.alt = true});
        EXPECT_EQ(focus(), next) << "a letter that is shared goes from one to the other, and presses none";
    }
    EXPECT_THAT(pressed, ElementsAre());

    // Escape stands for a click on Cancel, so with that button disabled no command may arrive.
    EnableWindow(GetDlgItem(dialog, IDCANCEL), FALSE);
    press(VK_ESCAPE);
    EXPECT_THAT(pressed, ElementsAre()) << "Escape doesn't press a button that is disabled";
    DestroyWindow(dialog);
}

TEST(Dialogs, AFieldIsSelectedWhenTheDialogMovesThereFromAButtonJustDisabled) {
    Scene scene;
    const HWND dialog = scene.open(nameDialog());
    SetDlgItemTextW(dialog, kName, u"Top");
    SetFocus(GetDlgItem(dialog, IDCANCEL));
    // Disabling a window doesn't take the focus away from it, so the dialog has to move on from a
    // control that no longer takes input.
    EnableWindow(GetDlgItem(dialog, IDCANCEL), FALSE);
    // TRUE as the last parameter says that wParam is the window to go to; otherwise it would mean
    // next or previous. Moving this way selects the text of a field, unlike a bare SetFocus, so
    // typing replaces "Top" instead of adding to it.
    SendMessageW(dialog, WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(GetDlgItem(dialog, kName)), TRUE);
    type(u"New");
    EXPECT_EQ(textOf(dialog, kName), u"New");
    DestroyWindow(dialog);
}

TEST(Dialogs, AltThatWasLetGoElsewhereIsUp) {
    whenDialogOpens(u"Printing", [](HWND box) {
        // Alt goes down and no release is posted for it. The next input names Alt among the lifted
        // keys, so Return must count as a plain Return and close the box.
        platform::window::postInput(box, {.kind = platform::window::Input::KeyDown, .key = VK_MENU});
        platform::window::postInput(
            box, {.kind = platform::window::Input::KeyDown, .key = VK_RETURN, .lifted = {VK_MENU}});
    });
    EXPECT_EQ(MessageBoxW(nullptr, u"Done.", u"Printing", MB_OK), IDOK);
    // Zero asks for more than a key that is up: the toggle bit must be clear as well.
    EXPECT_EQ(GetKeyState(VK_MENU), 0);
    // Takes this box off the record, since MessageBoxesAnswerAndAreRecorded expects to find
    // exactly its own five.
    takeMessageBoxes();
}

TEST(Dialogs, PagesJoinTheTabOrder) {
    Scene sheet, page;
    const HWND outer =
        sheet.open(DialogBuilder(u"Sheet", 200, 150).button(u"OK", IDOK, 140, 130, 50, BS_DEFPUSHBUTTON));
    // The caption is asked for on purpose, to see that it is taken off a child dialog. DS_CONTROL
    // makes the page part of its parent's keyboard handling, so that Tab goes into it and out
    // again.
    const DWORD pageStyle = WS_CHILD | WS_CAPTION | DS_CONTROL;
    const HWND inner = page.open(
        DialogBuilder(u"Page", 190, 120, pageStyle).edit(kName, 5, 5, 60).edit(kSize, 5, 25, 60), outer);
    EXPECT_EQ(GetWindowLongW(inner, GWL_STYLE) & static_cast<LONG>(WS_CAPTION), 0)
        << "a page has no caption of its own";
    SetFocus(GetDlgItem(outer, IDOK));
    // OK is the only stop of the sheet itself, so Tab enters the page at kName. Two more presses
    // pass kSize and come back to OK.
    press(VK_TAB);
    EXPECT_EQ(GetFocus(), GetDlgItem(inner, kName));
    press(VK_TAB);
    press(VK_TAB);
    EXPECT_EQ(GetFocus(), GetDlgItem(outer, IDOK));
    // With the page disabled none of its fields can be reached, and Tab finds only OK again.
    EnableWindow(inner, FALSE);
    press(VK_TAB);
    EXPECT_EQ(GetFocus(), GetDlgItem(outer, IDOK)) << "a disabled page is passed over";
    DestroyWindow(outer);
}

TEST(Dialogs, NumbersInFields) {
    Scene scene;
    const HWND dialog = scene.open(nameDialog());
    const struct {
        LPCWSTR text;
        BOOL isSigned;
        UINT value;
        BOOL good;
    } cases[] = {{u"42", FALSE, 42, TRUE},  {u" -3", TRUE, static_cast<UINT>(-3), TRUE},
                 {u"-3", FALSE, 0, FALSE},  {u"", FALSE, 0, FALSE},
                 {u"12a", FALSE, 0, FALSE}, {u"4294967296", FALSE, 0, FALSE}};
    for (const auto& one : cases) {
        // A failed conversion gives 0, just as the text "0" would, so only this flag tells them
        // apart. A leading space is allowed and a minus only when signed; 4294967296 is one more
        // than a UINT can hold.
        BOOL good = FALSE;
        SetDlgItemTextW(dialog, kSize, one.text);
        EXPECT_EQ(GetDlgItemInt(dialog, kSize, &good, one.isSigned), one.value);
        EXPECT_EQ(good, one.good);
    }
    // A negative number travels through the unsigned parameter as its bit pattern. The TRUE has it
    // read as signed again, giving -7 and not 4294967289.
    SetDlgItemInt(dialog, kSize, static_cast<UINT>(-7), TRUE);
    EXPECT_EQ(textOf(dialog, kSize), u"-7");
    EXPECT_EQ(GetDlgItem(dialog, 9999), nullptr);
    DestroyWindow(dialog);
}

TEST(Dialogs, BrokenTemplatesMakeNoDialog) {
    const auto bytes = nameDialog().build();
    // Tries the lengths 0, 7, 14 and so on, all short of the whole template. Each cut must be
    // noticed, wherever in the header or in a control it falls.
    for (std::size_t size = 0; size < bytes.size(); size += 7)
        EXPECT_FALSE(platform::window::readTemplate({bytes.data(), size})) << size;
    EXPECT_TRUE(platform::window::readTemplate(bytes));
    // An unknown window class in a control makes the whole dialog fail. -1 tells this apart from
    // any button's identifier.
    EXPECT_EQ(Scene().run(DialogBuilder(u"X", 50, 50).add(u"NoSuchClass", u"", 1, 0, 0, 10, 10)), -1);
    EXPECT_EQ(DialogBoxParamW(nullptr, MAKEINTRESOURCEW(4711), nullptr, Scene::procedure, 0), -1);
}

TEST(Dialogs, HelpReachesTheDialogWithTheControl) {
    std::vector<int> asked;
    Scene scene;
    scene.answer = [&](HWND, UINT message, WPARAM wParam, LPARAM lParam) -> INT_PTR {
        // The list holds the control's identifier for help, the same negated for a context menu,
        // and IDCANCEL for a cancel command, so one list shows kind, control and order.
        if (message == WM_HELP) asked.push_back(reinterpret_cast<const HELPINFO*>(lParam)->iCtrlId);
        if (message == WM_CONTEXTMENU) asked.push_back(-GetDlgCtrlID(reinterpret_cast<HWND>(wParam)));
        if (message == WM_COMMAND && LOWORD(wParam) == IDCANCEL) asked.push_back(IDCANCEL);
        return message == WM_INITDIALOG || message == WM_HELP;
    };
    const HWND dialog = scene.open(nameDialog().button(u"Pick", kFirst, 7, 42));
    SetFocus(GetDlgItem(dialog, kFirst));
    press(VK_F1);
    clickAt(GetDlgItem(dialog, kFirst), 5, 5, MouseButton::Right);
    // A disabled button gets no mouse input, but in the question mode started below it can still
    // be asked about.
    EnableWindow(GetDlgItem(dialog, kFirst), FALSE);
    SendMessageW(dialog, WM_SYSCOMMAND, SC_CONTEXTHELP, 0);
    press(VK_ESCAPE);  // takes the question back, and means nothing to the dialog
    SendMessageW(dialog, WM_SYSCOMMAND, SC_CONTEXTHELP, 0);
    RECT button{};
    GetWindowRect(GetDlgItem(dialog, kFirst), &button);
    // Takes a point 5 pixels inside the button and turns it from screen into dialog coordinates,
    // because the click goes to the dialog and has to find the disabled button by its place.
    POINT at{button.left + 5, button.top + 5};
    ScreenToClient(dialog, &at);
    clickAt(dialog, at.x, at.y);
    EXPECT_THAT(asked, ElementsAre(kFirst, -kFirst, kFirst)) << "the last click asks about a disabled button";
    DestroyWindow(dialog);
}

TEST(Dialogs, MessageBoxesHaveRoomForTheirTabs) {
    whenDialogOpens(u"Sizes", [](HWND box) {
        const QImage text = picture(GetWindow(box, GW_CHILD));
        int right = 0;
        // Finds the rightmost column with dark pixels in the text. If the "20" had wrapped, only
        // "Width:" would be left on the first line and the column would lie far from the edge. In
        // a text 120 wide it must be at least 111.
        for (int y = 0; y < text.height(); ++y)
            for (int x = 0; x < text.width(); ++x)
                if (qGray(text.pixel(x, y)) < 100) right = std::max(right, x);
        EXPECT_GT(right, text.width() - 10) << "the last word went to another line";
        press(VK_RETURN);
    });
    MessageBoxW(nullptr, u"Width:\t\t20", u"Sizes", MB_OK);
    takeMessageBoxes();
}

TEST(Dialogs, MessageBoxesAnswerAndAreRecorded) {
    // The answers are used in order by the next three boxes. The list is then empty, so the last
    // two boxes open for their handlers and are answered by keys.
    answerMessageBoxes({IDYES, IDRETRY, IDOK});
    EXPECT_EQ(MessageBoxW(nullptr, u"Replace it?", u"Shortcuts", MB_YESNO | MB_ICONQUESTION), IDYES);
    EXPECT_EQ(MessageBoxW(nullptr, u"Not ready.", nullptr, MB_ABORTRETRYIGNORE), IDRETRY);
    EXPECT_EQ(MessageBoxW(nullptr, u"Done.", u"Printing", MB_OK), IDOK);
    whenDialogOpens(u"Close", [](HWND) { press(VK_ESCAPE); });
    // A box with nothing but OK still closes on Escape and reports IDOK, as there is no Cancel to
    // report.
    EXPECT_EQ(MessageBoxW(nullptr, u"Escape", u"Close", MB_OK), IDOK);
    whenDialogOpens(u"Close", [](HWND) { press(VK_RETURN); });
    // MB_DEFBUTTON2 makes the second button the default, so Enter means Cancel.
    EXPECT_EQ(MessageBoxW(nullptr, u"Enter", u"Close", MB_OKCANCEL | MB_DEFBUTTON2), IDCANCEL);
    const auto boxes = takeMessageBoxes();
    ASSERT_EQ(boxes.size(), 5u);
    EXPECT_EQ(boxes[0].text, u"Replace it?");
    EXPECT_EQ(boxes[0].type, MB_YESNO | MB_ICONQUESTION);
    // The second box was given a null caption and shows the standard one instead.
    EXPECT_EQ(boxes[1].caption, u"Error");
    EXPECT_EQ(boxes[1].answer, IDRETRY);
}

TEST(Dialogs, MessageBoxesAreReadFromTheRightWhereTheLanguageIs) {
    for (const auto& [language, fromRight] : {std::pair{LANGID{0x040D}, true}, {LANGID{0x0409}, false}}) {
        platform::useSystem({.userInterfaceLanguage = language});
        whenDialogOpens(u"Box", [fromRight = fromRight](HWND box) {
            EXPECT_EQ((GetWindowLongW(box, GWL_EXSTYLE) & WS_EX_LAYOUTRTL) != 0, fromRight);
            EXPECT_TRUE(click(box, IDOK));
        });
        MessageBoxW(nullptr, u"Text", u"Box", MB_OK);
    }
}

TEST(Dialogs, MessageBoxesWrapTheirText) {
    // Forty letters without a space can't be broken within the word, and the text is repeated four
    // times, so the box must wrap between words to stay narrow.
    const std::u16string text = std::u16string(40, u'w') + u" is a long word. ";
    whenDialogOpens(u"Long", [](HWND box) {
        const auto areaOf = [&](int id) {
            RECT area{};
            GetWindowRect(GetDlgItem(box, id), &area);
            // Turns the rectangle from screen into client coordinates of the box, as two points,
            // so that it can be compared with the client area below.
            MapWindowPoints(nullptr, box, reinterpret_cast<POINT*>(&area), 2);
            return area;
        };
        RECT inside{};
        GetClientRect(box, &inside);
        const RECT label = areaOf(101), button = areaOf(IDOK);
        EXPECT_LT(inside.right, 600);
        // A height of more than 40 shows that the text takes several lines. The checks after it
        // see that the growing text pushed neither itself nor the button out of the box.
        EXPECT_GT(label.bottom - label.top, 40);
        EXPECT_TRUE(label.left > 0 && label.right < inside.right && label.bottom < button.top);
        EXPECT_TRUE(button.right < inside.right && button.bottom < inside.bottom);
        click(box, IDOK);
    });
    EXPECT_EQ(MessageBoxW(nullptr, (text + text + text + text).c_str(), u"Long", MB_OK | MB_ICONWARNING),
              IDOK);
}

/// How far one area's edges lie within another's: left, top, right, bottom.
std::array<LONG, 4> within(const RECT& outer, const RECT& inner) {
    // A number is negative where the inner area sticks out. From 1200 to 2000 outside and 1300 to
    // 1700 inside, left gives 100 and right gives 300.
    return {inner.left - outer.left, inner.top - outer.top, outer.right - inner.right,
            outer.bottom - inner.bottom};
}

TEST(Dialogs, OpenOnTheScreenOfTheirOwnerAtTheEdgeWhereItBegins) {
    // The second screen lies to the right of the first and ends at y = 600, 100 higher than its
    // neighbour.
    const RECT second{1200, 0, 2000, 600};
    platform::draw::setScreens({{0, 0, 1200, 700}, second}, 1);
    for (const DWORD mirrored : {DWORD{0}, DWORD{WS_EX_LAYOUTRTL}}) {
        Scene owning, owned;
        const HWND owner = owning.open(DialogBuilder(u"Owner", 220, 150, WS_POPUP | WS_CAPTION, mirrored)
                                           .add(u"ComboBox", u"", kSize, 0, 130, 60, 100, CBS_DROPDOWNLIST));
        const auto moveTo = [&](LONG x, LONG y) { SetWindowPos(owner, nullptr, x, y, 0, 0, SWP_NOSIZE); };
        const auto areaOf = [](HWND window) {
            RECT area{};
            GetWindowRect(window, &area);
            return area;
        };
        const auto openAt = [&](LONG x, LONG y) {
            moveTo(x, y);
            const HWND dialog = owned.open(nameDialog(), owner);
            const RECT area = areaOf(dialog);
            DestroyWindow(dialog);
            return area;
        };
        moveTo(1300, 100);
        RECT client{};
        GetClientRect(owner, &client);
        MapWindowPoints(owner, nullptr, reinterpret_cast<POINT*>(&client), 2);
        // The dialog opens in the corner where reading begins: at the left edge of the owner's
        // client area, or at its right edge, index 2, when the owner is mirrored. The top edges
        // meet in both cases.
        const auto place = within(client, openAt(1300, 100));
        EXPECT_EQ(place[mirrored ? 2 : 0], 0);
        EXPECT_EQ(place[1], 0);
        // From y = 560 the dialog would reach below the screen's end at 600. A distance of exactly
        // 0 shows that it was moved just as far as needed.
        EXPECT_EQ(within(second, openAt(1300, 560))[3], 0) << "moved up, not to the other screen";

        SendDlgItemMessageW(owner, kSize, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(u"A4"));
        SendDlgItemMessageW(owner, kSize, CB_SHOWDROPDOWN, TRUE, 0);
        COMBOBOXINFO list{sizeof list};
        GetComboBoxInfo(GetDlgItem(owner, kSize), &list);
        // The list hangs under its combo box with the same left edge, in the mirrored owner too.
        EXPECT_EQ(areaOf(list.hwndList).left, areaOf(GetDlgItem(owner, kSize)).left);

        // Leaves just 100 pixels to the right edge of the second screen at 2000, so a box placed
        // by its owner alone could stick out. Its right distance must not become negative.
        moveTo(1900, 100);
        whenDialogOpens(u"Box", [&](HWND box) {
            EXPECT_GE(within(second, areaOf(box))[2], 0);
            press(VK_RETURN);
        });
        MessageBoxW(owner, u"Text", u"Box", MB_OK);
        DestroyWindow(owner);
    }
    takeMessageBoxes();
    // The screens are shared by the whole process, so the usual single one is set again for the
    // tests that follow.
    platform::draw::setScreens({{0, 0, platform::draw::kScreenWidth, platform::draw::kScreenHeight}}, 1);
}

TEST(Dialogs, NobodyAnswersSoItIsCancelledAndNoted) {
    // No handler is registered here, so after 50 milliseconds each open dialog is cancelled and
    // noted as a fault. The patience is shared too, and is set back to four seconds at the end, or
    // slower tests would be cancelled.
    setPatience(std::chrono::milliseconds(50));
    Scene scene;
    scene.answer = endOnButtons;
    EXPECT_EQ(scene.run(nameDialog()), IDCANCEL);
    // This box has no Cancel button, yet IDCANCEL comes back, so the result can't be mistaken for
    // a Yes or a No.
    EXPECT_EQ(MessageBoxW(nullptr, u"Sure?", u"Lost", MB_YESNO), IDCANCEL);
    EXPECT_THAT(takeDialogFaults(), ElementsAre(testing::HasSubstr("Shortcut"), testing::HasSubstr("Sure?")));
    setPatience(std::chrono::seconds(4));
}

TEST(Dialogs, DialogOfAnotherThread) {
    INT_PTR result = 0;
    // The dialog runs its message loop in this thread, while the test reaches it from outside
    // through sent messages. Those can only be answered while that loop runs.
    std::thread other([&] {
        Scene scene;
        scene.answer = endOnButtons;
        result = scene.run(nameDialog());
    });
    HWND dialog = nullptr;
    // The other thread needs time to open the dialog, so the search is repeated until the window
    // is found or the wait is over.
    ASSERT_TRUE(soon([&] { return (dialog = findWindow(u"Shortcut")); }));
    SetDlgItemTextW(dialog, kName, u"from here");
    EXPECT_EQ(textOf(dialog, kName), u"from here");
    EXPECT_FALSE(picture(dialog).isNull());
    EXPECT_TRUE(click(dialog, IDOK));
    // The result is written by the other thread and may be read only after the join.
    other.join();
    EXPECT_EQ(result, IDOK);
    EXPECT_FALSE(IsWindow(dialog));
}

}  // namespace
