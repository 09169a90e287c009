// The keyboard in dialogs: tab order, groups, the default button, letters with an underline.
#include <algorithm>

#include "kernel/text.h"
#include "window/core.h"
#include "window/modal.h"
#include "window/queue.h"

namespace platform::window {
namespace {

LRESULT codeOf(HWND control, const MSG* message = nullptr) {
    // With a message the control can answer for that one key; without one it describes itself in
    // general.
    return SendMessageW(control, WM_GETDLGCODE, message ? message->wParam : 0,
                        reinterpret_cast<LPARAM>(message));
}

bool isReachable(const Window& window) {
    // Looks at the window's own style only; collect() deals with containers by not entering a
    // hidden or disabled one.
    return window.isVisible() && (window.style & WS_DISABLED) == 0;
}

/// The controls in tab order, those of pages among them.
void collect(const Window& parent, std::vector<WindowPtr>& found) {
    for (const auto& child : parent.children) {
        // A container with WS_EX_CONTROLPARENT is replaced by what it holds. Other controls are
        // listed even when hidden or disabled, so callers must filter.
        if ((child->extendedStyle & WS_EX_CONTROLPARENT) == 0)
            found.push_back(child);
        else if (isReachable(*child))
            collect(*child, found);
    }
}

std::vector<WindowPtr> controlsOf(HWND dialog) {
    std::vector<WindowPtr> found;
    const WindowPtr window = windowOf(dialog);
    // The lock covers only the gathering. The shared pointers keep the controls alive while
    // callers send them messages without it.
    Guard guard(lock());
    if (window) collect(*window, found);
    return found;
}

/// Where a control stands in a list; the edit field of a combo box stands where that does. The list's size
/// when it isn't there.
std::size_t placeOf(const std::vector<WindowPtr>& controls, HWND control) {
    // A null control matches nothing and so gives the list's size, which nextInRing takes as
    // "start from the end of the ring".
    const auto found = std::find_if(controls.begin(), controls.end(), [&](const WindowPtr& one) {
        return one->handle == control || (control && IsChild(one->handle, control));
    });
    return static_cast<std::size_t>(found - controls.begin());
}

/// The next entry after `from` that fits, round the end; `from` itself comes last. Null when none does.
template <class Fits>
HWND nextInRing(const std::vector<WindowPtr>& ring, std::size_t from, bool backwards, const Fits& fits) {
    const std::size_t count = ring.size();
    const bool outside = from >= count;
    // With 4 entries and `from` 1, going forward tries 2, 3, 0, 1 and going backwards 0, 3, 2, 1.
    // A start outside the ring begins with step 0, so that the first or last entry itself is
    // tried.
    for (std::size_t step = outside ? 0 : 1; step <= count && count > 0; ++step) {
        const std::size_t start = outside ? (backwards ? count - 1 : 0) : from;
        // Adding count before subtracting keeps the unsigned value from going below zero.
        const std::size_t at = backwards ? (start + count - step % count) % count : (start + step) % count;
        if (fits(*ring[at])) return ring[at]->handle;
    }
    return nullptr;
}

/// The dialog that an Enter anywhere in it concerns: the outermost one.
HWND dialogAround(HWND control) {
    const WindowPtr window = control ? windowOf(control) : nullptr;
    Guard guard(lock());
    HWND found = nullptr;
    // The walk doesn't stop at the first dialog it meets: a later, outer one replaces it.
    for (const Window* one = window.get(); one && one != desktop().get(); one = one->parent)
        if (one->dialog) found = one->handle;
    return found;
}

void press(HWND button) {
    // The command goes to the button's direct parent, which may be a page and not the dialog.
    SendMessageW(GetParent(button), WM_COMMAND,
                 MAKEWPARAM(static_cast<WORD>(GetDlgCtrlID(button)), BN_CLICKED),
                 reinterpret_cast<LPARAM>(button));
}

void pressId(HWND dialog, int id) {
    const HWND button = GetDlgItem(dialog, id);
    // Only a disabled button stops the command. If there is no such button it is sent all the
    // same, with a null control, so Escape works in a dialog without a Cancel button.
    if (button && !IsWindowEnabled(button)) return void(MessageBeep(MB_OK));
    SendMessageW(dialog, WM_COMMAND, MAKEWPARAM(static_cast<WORD>(id), BN_CLICKED),
                 reinterpret_cast<LPARAM>(button));
}

void enter(HWND dialog) {
    const HWND focus = GetFocus();
    // A focused button that looks like the default one is pressed ahead of the dialog's own
    // default; showDefaultButton gives it that look when the focus arrives.
    if (focus && (codeOf(focus) & DLGC_DEFPUSHBUTTON) != 0) return press(focus);
    const auto answer = static_cast<DWORD>(SendMessageW(dialog, DM_GETDEFID, 0, 0));
    // The high word tells whether the dialog has a default button, the low word which one. Without
    // one, Enter means IDOK.
    pressId(dialog, HIWORD(answer) != 0 ? LOWORD(answer) : IDOK);
}

/// Arrows move within a group; a radio button that gets there is chosen.
void moveInGroup(HWND dialog, bool backwards) {
    const HWND focus = GetFocus();
    HWND next = focus;
    // Labels in the group are stepped over, and coming back to the focus means there is nowhere to
    // go.
    do {
        next = GetNextDlgGroupItem(dialog, next, backwards);
    } while (next && next != focus && (codeOf(next) & DLGC_STATIC) != 0);
    if (!next || next == focus) return;
    SetFocus(next);
    if ((codeOf(next) & DLGC_RADIOBUTTON) != 0) SendMessageW(next, BM_CLICK, 0, 0);
}

bool onKey(HWND dialog, const MSG& message) {
    const LRESULT code = codeOf(message.hwnd, &message);
    // False leaves the key to the control: IsDialogMessageW then dispatches it as usual.
    if ((code & DLGC_WANTALLKEYS) != 0) return false;
    switch (message.wParam) {
        case VK_TAB:
            if ((code & DLGC_WANTTAB) != 0) return false;
            // With lParam 0, wParam is a direction, nonzero for backwards; onLetter passes TRUE
            // there and a window instead. GetKeyState is negative while the key is down.
            SendMessageW(dialog, WM_NEXTDLGCTL, GetKeyState(VK_SHIFT) < 0, 0);
            return true;
        case VK_LEFT:
        case VK_UP:
        case VK_RIGHT:
        case VK_DOWN:
            if ((code & DLGC_WANTARROWS) != 0) return false;
            moveInGroup(dialog, message.wParam == VK_LEFT || message.wParam == VK_UP);
            return true;
        case VK_RETURN:
            enter(dialog);
            return true;
        case VK_ESCAPE:
            pressId(dialog, IDCANCEL);
            return true;
        default:
            return false;
    }
}

/// The letter after the first single "&", in lower case; 0 when there is none.
char16_t markedLetter(const std::u16string& text) {
    // A doubled "&" stands for the sign itself and is skipped as a pair: "A && &B" gives 'b'. A
    // lone "&" at the end marks nothing.
    for (std::size_t at = text.find(u'&'); at != std::u16string::npos && at + 1 < text.size();
         at = text.find(u'&', at + 2))
        if (text[at + 1] != u'&') return foldCase(text.substr(at + 1, 1)).front();
    return 0;
}

bool onLetter(HWND dialog, char16_t letter) {
    if (letter <= u' ') return false;
    const char16_t wanted = foldCase(std::u16string(1, letter)).front();
    const auto controls = controlsOf(dialog);
    // The search begins after the focus, so pressing a shared letter repeatedly goes round its
    // controls.
    const auto from = placeOf(controls, GetFocus());
    const auto isMeant = [&](const Window& one) {
        if (!isReachable(one) || markedLetter(one.text) != wanted) return false;
        const LRESULT code = codeOf(one.handle);
        // Only buttons and labels count. A label with SS_NOPREFIX shows its "&" as plain text, so
        // it marks no letter there.
        return (code & DLGC_BUTTON) != 0 || ((code & DLGC_STATIC) != 0 && (one.style & SS_NOPREFIX) == 0);
    };
    const HWND found = nextInRing(controls, from, false, isMeant);
    if (!found) return false;
    const LRESULT code = codeOf(found);
    if ((code & DLGC_STATIC) != 0) {  // a label means what comes after it
        SendMessageW(dialog, WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(GetNextDlgTabItem(dialog, found, FALSE)),
                     TRUE);
        return true;
    }
    // Where controls share a letter it only goes from one to the next.
    const bool isShared =
        std::count_if(controls.begin(), controls.end(), [&](const auto& one) { return isMeant(*one); }) > 1;
    // A push button whose letter is its own is clicked without taking the focus; check boxes and
    // radio buttons get both.
    if (isShared || (code & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON)) == 0) SetFocus(found);
    if (!isShared) SendMessageW(found, BM_CLICK, 0, 0);
    return true;
}

}  // namespace

// The callback sees WM_KEYDOWN before the dialog's own keys do, and returning true swallows the
// key. If the window is no dialog, nothing is set.
void watchKeys(HWND dialog, std::function<bool(const MSG&)> takes) {
    if (const WindowPtr window = windowOf(dialog); window && window->dialog)
        window->dialog->takesKey = std::move(takes);
}

void showDefaultButton(HWND focus) {
    const HWND dialog = dialogAround(focus);
    const WindowPtr window = dialog ? windowOf(dialog) : nullptr;
    if (!window) return;
    const bool isButton =
        focus != dialog && (codeOf(focus) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON)) != 0;
    const auto id = static_cast<DWORD>(SendMessageW(dialog, DM_GETDEFID, 0, 0));
    // A focused push button becomes the default for as long as it has the focus; otherwise the
    // look returns to the button the dialog names, if any.
    const HWND next = isButton ? focus : HIWORD(id) != 0 ? GetDlgItem(dialog, LOWORD(id)) : nullptr;
    const HWND old = std::exchange(window->dialog->shownDefault, next);
    if (old == next) return;
    // The old button may be gone by now. Its code is asked so that only one that still looks like
    // the default is given the plain style.
    if (IsWindow(old) && (codeOf(old) & DLGC_DEFPUSHBUTTON) != 0)
        SendMessageW(old, BM_SETSTYLE, BS_PUSHBUTTON, TRUE);
    if (next && (codeOf(next) & DLGC_UNDEFPUSHBUTTON) != 0)
        SendMessageW(next, BM_SETSTYLE, BS_DEFPUSHBUTTON, TRUE);
}

}  // namespace platform::window

using namespace platform;
using namespace platform::window;

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous) {
    // A null or unknown control starts at the first entry, or at the last when going backwards. If
    // no other control fits, the given one comes back, provided it is a reachable tab stop.
    const auto controls = controlsOf(dialog);
    return nextInRing(controls, placeOf(controls, control), previous != FALSE,
                      [](const Window& one) { return isReachable(one) && (one.style & WS_TABSTOP) != 0; });
}

HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous) {
    // The group is sought among the control's own siblings, so it also works inside a page. A null
    // control is found nowhere and gives null.
    const HWND parent = control ? GetParent(control) : dialog;
    const WindowPtr window = windowOf(parent);
    if (!window) return nullptr;
    std::vector<WindowPtr> siblings;
    {
        Guard guard(lock());
        siblings = window->children;
    }
    const std::size_t at = placeOf(siblings, control);
    if (at == siblings.size()) return nullptr;
    const auto startsGroup = [](const WindowPtr& one) { return (one->style & WS_GROUP) != 0; };
    const auto own = siblings.begin() + static_cast<std::ptrdiff_t>(at);
    // The search starts behind the control, since one that begins a group itself must not end it.
    // With WS_GROUP on entries 0 and 3, control 1 gets the ring 0 to 2 and place 1 in it.
    const auto last = std::find_if(own + 1, siblings.end(), startsGroup);
    auto first = own;
    while (first != siblings.begin() && !startsGroup(*first)) --first;
    return nextInRing({first, last}, static_cast<std::size_t>(own - first), previous != FALSE, isReachable);
}

BOOL IsDialogMessageW(HWND dialog, LPMSG message) {
    // FALSE leaves the message to the caller; after TRUE the caller must not dispatch it again, as
    // that has been done here or the key was used up.
    if (!message || !message->hwnd || (message->hwnd != dialog && !IsChild(dialog, message->hwnd)))
        return FALSE;
    // Alt with a letter is always looked up; a letter alone only when the control doesn't want
    // characters, so typing in an edit field presses no buttons.
    const bool letter = message->message == WM_SYSCHAR ||
                        (message->message == WM_CHAR &&
                         (codeOf(message->hwnd, message) & (DLGC_WANTCHARS | DLGC_WANTALLKEYS)) == 0);
    const WindowPtr window = windowOf(dialog);
    const bool isKey = message->message == WM_KEYDOWN;
    if (isKey && window && window->dialog && window->dialog->takesKey && window->dialog->takesKey(*message))
        return TRUE;
    if (isKey && onKey(dialog, *message)) return TRUE;
    if (letter && onLetter(dialog, static_cast<char16_t>(message->wParam))) return TRUE;
    // Translating makes the WM_CHAR that comes back here later as a letter. A key used up above
    // gets no such character from here.
    TranslateMessage(message);
    DispatchMessageW(message);
    return TRUE;
}
