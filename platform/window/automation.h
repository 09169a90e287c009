// Windows as a test or a tool uses them: found by their titles, clicked, typed into, looked at. Everything
// goes the way of real input: a click lands where a user's would, and on whatever lies on top there.
//
// A window may belong to this thread, whose messages are then worked off here, or to another one, which is
// then waited for.
#pragma once

#include <windows.h>

#include <chrono>
#include <functional>
#include <string>
#include <vector>

#include <QImage>

#include "window/message_box.h"

namespace platform::automation {

/// The uppermost visible top-level window with this title, else of this class; null when there is none.
HWND findWindow(std::u16string_view titleOrClass);
std::u16string textOf(HWND window);
std::u16string textOf(HWND dialog, int id);

/// Works off this thread's messages until none is left.
void pump();

// --- what a user does. False: it couldn't be done (no such control, hidden, disabled, covered).
enum class MouseButton { Left, Right };
bool click(HWND control);
bool click(HWND dialog, int id);
/// At a place in the window's client area, in pixels from its left upper corner as it is seen.
bool clickAt(HWND window, int x, int y, MouseButton button = MouseButton::Left);
bool doubleClickAt(HWND window, int x, int y);
void movePointer(HWND window, int x, int y);
/// An entry of a combo box or a list box, by its text.
bool chooseEntry(HWND dialog, int id, std::u16string_view text);
/// Into whatever has the keyboard.
void type(std::u16string_view text);
struct Held {
    bool shift = false;
    bool control = false;
    bool alt = false;
};
void press(int virtualKey, Held held = {});

// --- what a user sees
/// The window with everything in it, painted up to date; a control gives its part.
QImage picture(HWND window);
bool savePicture(HWND window, const std::string& file);

// --- dialogs that hold their caller up until they are answered
/// Acts on the next dialog that fits, once it has come to rest. Several wait in the order in which they were
/// set.
void whenDialogOpens(std::u16string title, std::function<void(HWND dialog)> act);
void whenDialogOpens(std::function<bool(HWND dialog)> fits, std::function<void(HWND dialog)> act);
/// The innermost dialog that holds this thread up.
HWND activeModal();

/// Answers for the next message boxes, given by pressing their buttons; `answerAllMessageBoxes` for all
/// further ones.
void answerMessageBoxes(std::vector<int> answers);
void answerAllMessageBoxes(int answer);
/// The message boxes since the last call, in the order of their answers.
std::vector<window::MessageBoxCall> takeMessageBoxes();

/// Without a display, a dialog that rests this long with nobody set to answer it is cancelled and noted.
void setPatience(std::chrono::milliseconds patience);
/// What went wrong with dialogs since the last call: unanswered ones, and awaited ones that never opened. The
/// tests' main program fails a test for each.
std::vector<std::string> takeDialogFaults();

}  // namespace platform::automation
