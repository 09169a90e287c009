// What people and other programs do on a real display, and what comes of it in a window.
#include <sys/prctl.h>
#include <unistd.h>
#include <array>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <semaphore>
#include <thread>

#include <gtest/gtest.h>
#include <QGuiApplication>
#include <QWheelEvent>
#include <QWindow>

#include "../controls/host.h"
#include "kernel/leak_noise.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "testing/soon.h"
#include "window/display.h"

using host::Dialog;
using platform::testing::pump;

namespace {

/// A program of the desktop; answers what it says.
std::string run(const std::string& command) {
    // Standard error is dropped and a program that can't be started answers with an empty string.
    // Nothing is trimmed, so a closing line break stays in the answer.
    std::string said;
    // popen hands the command to a shell, which is why callers may use quotes, pipes and
    // redirections in it.
    FILE* const output = popen((command + " 2>/dev/null").c_str(), "r");
    for (std::array<char, 256> part; output && std::fgets(part.data(), part.size(), output);)
        said += part.data();
    if (output) pclose(output);
    return said;
}

/// Mouse and keyboard, in the words of xdotool.
void act(const std::string& what) {
    // This returns when xdotool has ended, which says nothing about whether the window has handled
    // the input. Tests therefore look for the effect with comes().
    run("xdotool " + what);
}
// The answer ends in a space so that further words can follow in the same xdotool call. A window
// from (100, 50) to (180, 70) gives "mousemove 140 60 ".
std::string at(HWND window) {
    RECT area{};
    GetWindowRect(window, &area);
    return "mousemove " + std::to_string((area.left + area.right) / 2) + ' ' +
           std::to_string((area.top + area.bottom) / 2) + ' ';
}

template <class Condition>
bool comes(Condition isSo) {
    // The pump() ahead of each look lets this thread's windows take in what has arrived; a bare
    // wait would leave the input lying.
    return platform::testing::soon([&] {
        pump();
        return isSo();
    });
}

template <class Work>
void onDisplay(Work work) {
    // The call blocks until the work is done in the application object's thread, so the work may
    // hold references to the caller's locals. Called from that very thread it would wait for
    // itself.
    QMetaObject::invokeMethod(qApp, work, Qt::BlockingQueuedConnection);
}

/// A dialog that has come up, with the keyboard in its control.
struct Shown : Dialog {
    template <class... Arguments>
    explicit Shown(Arguments... arguments) : Dialog(arguments...) {
        // Input sent before the window system has given the window the keyboard would go
        // elsewhere, so the constructor waits until it is exposed and in front. It knows the
        // window by the title "Host"; tests that open a second dialog first rename the earlier
        // one.
        focus();
        const auto isInFront = [&] {
            bool is = false;
            onDisplay([&] {
                const QWindow* const front = QGuiApplication::focusWindow();
                is = front && front->isExposed() && front->title() == QLatin1String("Host");
            });
            return is;
        };
        EXPECT_TRUE(comes(isInFront));
    }
    // Pass the text as it was before the input. The first differing text is returned, so this
    // suits changes that come in one step.
    std::u16string textAfterChange(const std::u16string& before) const {
        EXPECT_TRUE(comes([&] { return text() != before; }));
        return text();
    }
};

}  // namespace

TEST(Display, DoubleClickTakesAWordForTheNextLetter) {
    const Shown dialog(u"Edit", ES_AUTOHSCROLL, u"1");
    // The second click selects the word "1", which the 3 then replaces. Had the clicks only set
    // the caret, the text would hold both digits.
    act(at(dialog.control) + "click --repeat 2 --delay 10 1 key 3");
    EXPECT_EQ(dialog.textAfterChange(u"1"), u"3");
}

TEST(Display, WhatAClickSelectsStaysSelectedInAMovingHand) {
    const Shown dialog(u"Edit", ES_AUTOHSCROLL);
    const HWND other = GetDlgItem(dialog.window, host::kId + 1);
    host::more = [](HWND, UINT message, WPARAM command, LPARAM field) -> INT_PTR {
        // Posted rather than sent, the selection comes after the field has finished with the mouse
        // press that gave it the keyboard, and so isn't undone by the caret that press sets.
        if (message == WM_COMMAND && HIWORD(command) == EN_SETFOCUS)
            PostMessageW(reinterpret_cast<HWND>(field), EM_SETSEL, 0, -1);
        return FALSE;
    };
    const auto press = [](HWND control) {
        act(at(control) + "mousedown 1");
        EXPECT_TRUE(comes([&] { return GetFocus() == control; }));
    };
    // One text is moved over by a few pixels, the other by 60 to the left. The "--" keeps xdotool
    // from reading -60 as an option.
    for (const auto& [text, move] :
         {std::pair(u"a name as long as the field", "3 1"), std::pair(u"name", "-- -60 0")}) {
        // The keyboard has to leave the field first, or the next press would bring no EN_SETFOCUS
        // in the second round.
        press(other);
        act("mouseup 1");
        SetWindowTextW(dialog.control, text);
        press(dialog.control);
        act("mousemove_relative " + std::string(move) + " mouseup 1 key 3");
        EXPECT_EQ(dialog.textAfterChange(text), u"3") << "moved by " << move;
    }
}

TEST(Display, WheelTurnsByWholeNotchesAndNotToTheSide) {
    const Shown dialog(u"ComboBox", CBS_DROPDOWNLIST);
    for (int entry = 0; entry < 9; ++entry) dialog.send(CB_ADDSTRING, 0, u"entry");
    dialog.send(CB_SETCURSEL, 2);
    const auto chosen = [&] { return dialog.send(CB_GETCURSEL); };
    // X reports wheel turns as buttons: 7 and 6 go sideways, 5 goes down by one notch. So entry 2
    // becomes 3, not more.
    act(at(dialog.control) + "click 7 click 6 click 5");
    EXPECT_TRUE(comes([&] { return chosen() != 2; }));
    EXPECT_EQ(chosen(), 3);
    RECT list{}, window{};
    GetWindowRect(dialog.control, &list);
    GetWindowRect(dialog.window, &window);
    const QPointF middle((list.left + list.right) / 2.0 - window.left,
                         (list.top + list.bottom) / 2.0 - window.top);
    onDisplay([&] {  // no test device turns by less than a notch
        // A notch is 120 units. The downward parts add up to 210, or to 120 without the turn that
        // goes mostly sideways; both hold just one whole notch, so entry 3 becomes 4.
        for (const QPoint turn : {QPoint(0, -50), QPoint(-400, -90), QPoint(0, -50), QPoint(10, -20)}) {
            QWheelEvent event(middle, middle, {}, turn, {}, {}, Qt::NoScrollPhase, false);
            QCoreApplication::sendEvent(QGuiApplication::focusWindow(), &event);
        }
    });
    pump();
    EXPECT_EQ(chosen(), 4);

    SetFocus(GetDlgItem(dialog.window, host::kId + 1));
    host::taken();
    // The space follows the wheel turn, so once something is told the turn has passed too, and an
    // unchanged entry doesn't merely mean that it is late.
    act("click 5 key space");
    EXPECT_TRUE(comes([] { return !host::told.empty(); }));
    EXPECT_EQ(chosen(), 4) << "the pointer only passes a list without the keyboard";
}

TEST(Display, KeysWriteTogetherAndAgainAndAgain) {
    const Shown dialog(u"Edit", ES_AUTOHSCROLL);
    act("key c dead_acute e");
    // The accent key alone must write nothing; with the e it makes one letter, hence two
    // characters in all.
    EXPECT_TRUE(comes([&] { return dialog.text().size() == 2; }));
    EXPECT_EQ(dialog.text(), u"c\u00E9");
    act("keydown a");
    EXPECT_TRUE(comes([&] { return dialog.text().ends_with(u"aaa"); })) << "a key held down";
    act("keyup a key b");
    EXPECT_TRUE(comes([&] { return dialog.text().ends_with(u"ab"); }));
}

TEST(Display, ClipboardIsTheDesktops) {
    const Shown dialog(u"Edit", ES_MULTILINE, u"own\r\nwords", 80, 40);
    const auto theirs = [] { return run("xclip -o -selection clipboard"); };
    act("key ctrl+a ctrl+odiaeresis ctrl+c");  // the one in between does nothing
    EXPECT_TRUE(comes([&] { return theirs() == "own\nwords"; }));
    // xclip stays behind to serve the selection. Without the redirection it would keep the pipe to
    // run() open, and reading would not end.
    run("printf 'other\\nones' | xclip -selection clipboard >/dev/null");
    EXPECT_TRUE(comes([&] { return theirs() == "other\nones"; }));
    // The old text is still selected from ctrl+a, so the paste replaces it, and the desktop's
    // plain line feed becomes a carriage return and line feed again.
    act("key ctrl+v");
    EXPECT_EQ(dialog.textAfterChange(u"own\r\nwords"), u"other\r\nones");
}

TEST(Display, FollowsADesktopThatMovesWindowsAndGivesThemTheKeyboard) {
    const Shown owner(u"Edit", ES_AUTOHSCROLL);
    SetWindowTextW(owner.window, u"Owner");
    pump();
    RECT first{};
    GetWindowRect(owner.window, &first);
    for (const POINT place : {POINT{first.left + 70, first.top + 30}, POINT{first.left, first.top}}) {
        act("search --sync --name '^Owner$' windowmove " + std::to_string(place.x) + ' ' +
            std::to_string(place.y));
        EXPECT_TRUE(comes([&] {
            RECT now{};
            GetWindowRect(owner.window, &now);
            return now.left == place.x && now.top == place.y;
        }));
    }
    EnableWindow(owner.window, FALSE);
    const Shown dialog(u"Edit", ES_AUTOHSCROLL);
    // Written and read only in the display's thread, through onDisplay, so it needs no lock.
    std::vector<QString> inFront;
    QMetaObject::Connection watch;
    onDisplay([&] {
        watch = QObject::connect(qApp, &QGuiApplication::focusWindowChanged, [&](const QWindow* window) {
            if (window) inFront.push_back(window->title());
        });
        for (QWindow* const window : QGuiApplication::topLevelWindows())
            if (window->title() == QLatin1String("Owner")) window->requestActivate();
    });
    const auto isBack = [&] {
        bool is = false;
        onDisplay([&] {
            is = inFront == std::vector<QString>{QStringLiteral("Owner"), QStringLiteral("Host")};
        });
        return is;
    };
    EXPECT_TRUE(comes(isBack)) << "a window that waits for a dialog leaves the keyboard to that";
    // The lambda refers to inFront, which is destroyed before the dialog. A focus change as the
    // dialog closes would otherwise write to a list that is gone.
    QObject::disconnect(watch);
    EnableWindow(owner.window, TRUE);
}

TEST(Display, WhatHasTheKeyboardLiesInFront) {
    const Shown first(u"Edit", ES_AUTOHSCROLL);
    SetWindowTextW(first.window, u"First");
    pump();
    // Another thread's dialog comes up and loses the keyboard again while this thread is busy.
    std::binary_semaphore opened(0), enough(0);
    std::thread other([&] {
        const Shown second(u"Edit", ES_AUTOHSCROLL);
        // With --sync this returns only once the first window has the keyboard, so the main thread
        // resumes after the change.
        act("search --name '^First$' windowfocus --sync");
        opened.release();
        // The second dialog must stay open until the windows have been compared; it closes when
        // this function ends.
        enough.acquire();
    });
    opened.acquire();
    const auto number = [](const std::string& question) {
        return std::atol(run("xdotool " + question).c_str());
    };
    const long wanted = number("search --name '^First$'");
    EXPECT_TRUE(comes([&] {
        // The window under the pointer, at the middle of the first dialog, is the first one only
        // if nothing lies over it there.
        return number(at(first.window) + "getmouselocation --shell | sed -n s/WINDOW=//p") == wanted;
    }));
    enough.release();
    other.join();
}

/// A display of this program's own, with a German keyboard. It ends with the program, however that ends.
static bool startDisplay() {
    std::array<int, 2> number{};
    const pid_t program = getpid();
    if (pipe(number.data()) != 0) return false;
    if (fork() == 0) {
        // The signal is asked for only now, so a parent that ended before this line would go
        // unnoticed; comparing the parent's number covers that gap.
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        if (getppid() != program) _exit(1);
        // Xvfb picks a free display itself and writes its number to the pipe when it is ready.
        // Without -noreset it would start afresh whenever its last client leaves, losing the
        // keyboard layout.
        execlp("Xvfb", "Xvfb", "-displayfd", std::to_string(number[1]).c_str(), "-screen", "0", "800x600x24",
               "-noreset", nullptr);
        std::perror("Xvfb");
        _exit(1);
    }
    // With this end still open here, a server that failed to start would leave the read below
    // waiting instead of meeting the end of the pipe.
    close(number[1]);
    std::string display = ":";
    // "7" and a line break give ":7". A lone ":" means that no number came.
    for (char digit = 0; read(number[0], &digit, 1) == 1 && digit != '\n';) display += digit;
    if (display.size() == 1) return false;
    setenv("DISPLAY", display.c_str(), 1);
    setenv("QT_QPA_PLATFORM", "xcb", 1);
    // Nothing of the desktop of whoever runs this.
    setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 1);
    setenv("QT_IM_MODULE", "compose", 1);
    run("setxkbmap de");
    return true;
}

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    if (!startDisplay()) return 1;
    platform::useMachineFolder({});
    // The tests need a thread other than the application object's, since onDisplay blocks until
    // that one has done the work.
    platform::endProcess(platform::window::runWithDisplay([] { return RUN_ALL_TESTS(); }));
}
