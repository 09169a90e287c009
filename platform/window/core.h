// The window core's own records: classes, windows and message queues. One lock guards them all; it is never
// held while a window procedure runs.
#pragma once

#include <windows.h>

#include <array>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include <QImage>
#include <QMargins>
#include <QRect>
#include <QRegion>

#include "controls/scroll_part.h"
#include "kernel/handles.h"

namespace platform::window {

using Clock = std::chrono::steady_clock;
using Guard = std::unique_lock<std::recursive_mutex>;
std::recursive_mutex& lock();

struct Queue;

struct Class {
    std::u16string name;
    HINSTANCE module = nullptr;
    UINT style = 0;
    WNDPROC procedure = nullptr;
    int windowExtra = 0;
    HICON icon = nullptr;
    HCURSOR cursor = nullptr;
    HBRUSH background = nullptr;
    ATOM atom = 0;
};

/// What makes a window a dialog.
struct DialogState {
    HFONT font = nullptr;  // owned
    SIZE baseUnits{};
    std::optional<INT_PTR> result;  // set by EndDialog
    HWND savedFocus = nullptr;
    int defaultId = 0;
    HWND shownDefault = nullptr;               // the button that looks like the default one now
    std::function<bool(const MSG&)> takesKey;  // see watchKeys
};

struct Window : Object {
    HWND handle = nullptr;
    std::shared_ptr<Class> windowClass;
    std::shared_ptr<Queue> queue;  // of the thread that made it; none for the desktop
    WNDPROC procedure = nullptr;
    DWORD style = 0;
    DWORD extendedStyle = 0;
    std::u16string text;
    LONG_PTR id = 0;
    LONG_PTR userData = 0;
    HINSTANCE module = nullptr;
    std::vector<std::byte> extra;
    std::map<std::u16string, HANDLE> properties;
    HICON icon = nullptr;
    Window* parent = nullptr;  // the desktop for a top-level window
    HWND owner = nullptr;
    std::vector<std::shared_ptr<Window>> children;  // topmost first; tab order as well
    QRect area;                                     // in the parent's client coordinates
    QRegion update;                                 // to be painted: client pixels from the left
    bool erase = false;
    bool frameDirty = false;
    bool paintAnswered = false;  // the procedure took notice of its WM_PAINT
    bool beingDestroyed = false;
    /// The scroll bars in the frame: SB_HORZ, SB_VERT.
    std::array<controls::ScrollPart, 2> scroll{controls::ScrollPart(false, 100),
                                               controls::ScrollPart(true, 100)};
    std::unique_ptr<DialogState> dialog;
    std::shared_ptr<QImage> picture;  // top-level windows: the whole window with all that is in it
    bool pictureChanged = false;

    bool isChild() const { return (style & WS_CHILD) != 0; }
    bool isVisible() const { return (style & WS_VISIBLE) != 0; }
    /// An open list or a tip: it is there for another window and never takes the keyboard.
    bool isPassing() const {
        return (style & WS_POPUP) != 0 && (style & WS_CAPTION) != WS_CAPTION && !dialog;
    }
    bool isMirrored() const { return (extendedStyle & WS_EX_LAYOUTRTL) != 0; }
};
using WindowPtr = std::shared_ptr<Window>;

/// The window behind a handle; null, with the last error set, when there is none.
WindowPtr windowOf(HWND handle);
const WindowPtr& desktop();
/// The top-level window that a window stands in.
Window& topLevel(Window& window);
HWND topLevelOf(HWND window);
bool isShown(const Window& window);   // visible with all that it stands in
bool isUsable(const Window& window);  // enabled with all that it stands in
template <class Visit>
void forEachBelow(Window& window, const Visit& visit) {
    visit(window);
    for (const auto& child : std::vector<WindowPtr>(window.children)) forEachBelow(*child, visit);
}

std::shared_ptr<Class> findClass(LPCWSTR name, HINSTANCE module);

// --- places. Windows count in client coordinates of their parent; a mirrored parent counts from its right
// edge. What is painted counts in pixels from the left.
QMargins frameOf(const Window& window);
QRect screenArea(const Window& window);
QRect clientOnScreen(const Window& window);
QSize clientSize(const Window& window);
/// Between client coordinates and client pixels from the left.
QRect flipped(const Window& window, const QRect& area);
QRect toRect(const RECT& area);
RECT fromRect(const QRect& area);
/// The window that the pointer means at a place on the screen, asked as the mouse does; `hit` tells its part.
HWND windowUnder(POINT position, int* hit);

// --- painting
void invalidate(Window& window, const QRegion& pixels, bool erase, bool children = false);
void invalidateAll(Window& window);  // frame, client area and all that stands in it
void uncover(Window& parent, const QRect& pixels);
/// The next window of a thread that has something to paint.
HWND nextToPaint(Queue& queue);
void paintNow(HWND window);
void paintFrame(HWND window);
/// Hands changed pictures of the thread's windows to the display.
void present();

// --- activation
void activate(HWND topLevel, int how);
void activateNext(Window& leaving);
void releaseInput(Window& leaving);  // the window goes: it can keep neither focus nor capture

/// Sends WM_HELP about a window, as F1 and the question mark do.
void askHelp(HWND about, POINT position);
/// The system's answer to the WM_CTLCOLOR messages: a brush, with the context's colours set.
LRESULT controlColour(UINT message, HDC context);

// --- frames
int hitFrame(const Window& window, POINT screen);
/// The mouse on a frame: moves and closes the window, turns its scroll bars.
LRESULT mouseOnFrame(HWND window, UINT message, WPARAM hit, LPARAM position);

/// After the focus moved within a dialog: the push button that Enter would press looks like it.
void showDefaultButton(HWND focus);

}  // namespace platform::window
