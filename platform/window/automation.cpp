/*
 * Plays the user of a window: it turns clicks, keys and choices into posted input, then lets the
 * window's thread work them off before it returns. Dialogs that hold their caller up are served
 * from a script that the test fills beforehand. When a thread comes to rest in a modal loop, the
 * idle hook looks there for an answer or action and runs it on that same thread. Without a
 * display, a dialog nobody serves is cancelled once the patience runs out, and is noted as a
 * fault. The script is shared by all threads and guarded by its own lock.
 */
#include "window/automation.h"

#include <cstdio>
#include <deque>
#include <mutex>
#include <thread>

#include "kernel/machine.h"
#include "kernel/text.h"
#include "window/core.h"
#include "window/display.h"
#include "window/modal.h"
#include "window/queue.h"

namespace platform::automation {
namespace {

using namespace platform::window;
using std::chrono::milliseconds;

struct Expected {
    // Finds the entry again in the live list after the search through a copy.
    int id;
    std::string name;
    std::function<bool(HWND)> fits;
    std::function<void(HWND)> act;
};

struct Script {
    std::mutex lock;
    std::deque<Expected> expected;
    // Not set back by a reset, so an id from an earlier copy can't match a newer entry.
    int nextId = 0;
    std::deque<int> answers;
    // 0 means that no general answer is set.
    int answerForAll = 0;
    std::vector<MessageBoxCall> boxes;
    std::vector<std::string> faults;
    milliseconds patience{4000};
};

Script& script() {
    static auto* const one = new Script;
    return *one;
}

// Picks what to do with a resting dialog and uses that entry up. Scripted answers for message
// boxes go before expected dialogs; an empty function means that nobody is set to serve it.
std::function<void(HWND)> takeAction(HWND dialog) {
    Script& all = script();
    std::unique_lock guard(all.lock);
    if (isMessageBox(dialog) && (!all.answers.empty() || all.answerForAll != 0)) {
        // Single answers are used first, in their order; the general one steps in when they run
        // out and stays set.
        int answer = all.answerForAll;
        if (!all.answers.empty()) {
            answer = all.answers.front();
            all.answers.pop_front();
        }
        return [=](HWND box) { click(box, answer); };
    }
    // A copy, because other threads may change the list while the conditions run unlocked.
    const std::deque<Expected> expected = all.expected;
    guard.unlock();  // the test's own condition may ask anything
    for (std::size_t i = 0; i < expected.size(); ++i) {
        if (!expected[i].fits(dialog)) continue;
        guard.lock();
        // Another thread may have taken it meanwhile.
        if (std::erase_if(all.expected, [&](const Expected& one) { return one.id == expected[i].id; }))
            return expected[i].act;
        guard.unlock();
    }
    return {};
}

void noteUnanswered(HWND dialog) {
    const std::string fault = "nobody answered the dialog \"" + toUtf8(textOf(dialog)) + "\"" +
                              (isMessageBox(dialog) ? ": " + toUtf8(textOf(dialog, 101)) : std::string());
    std::fprintf(stderr, "%s\n", fault.c_str());
    std::lock_guard guard(script().lock);
    script().faults.push_back(fault);
}

/// Gently first: the dialog may have something to put back.
void cancel(HWND dialog) {
    // The same message a click on the cancel button would send, so the dialog's own handling runs
    // first.
    SendMessageW(dialog, WM_COMMAND, MAKEWPARAM(IDCANCEL, BN_CLICKED),
                 reinterpret_cast<LPARAM>(GetDlgItem(dialog, IDCANCEL)));
    const WindowPtr window = objectOf<Window>(dialog);
    // Ends the dialog by force only if its own handling left it without a result.
    if (window && window->dialog && !window->dialog->result) EndDialog(dialog, IDCANCEL);
}

/// The scripted user sits where a thread has come to rest in a modal loop.
IdleAnswer onRest(Queue& queue) {
    if (queue.modals.empty()) return {};
    // The innermost dialog is the one that holds the thread up; outer ones have their turn when it
    // has closed.
    const HWND dialog = queue.modals.back();
    if (const auto act = takeAction(dialog)) {
        // Runs on the dialog's own thread, so a click in here works off its messages by pump
        // before it returns.
        act(dialog);
        // The action may have worked off the message that tells the loop of its end.
        PostThreadMessageW(queue.thread, WM_NULL, 0, 0);
        // The patience starts anew, so a dialog that stays open after the action gets its full
        // time again.
        queue.lastWork = Clock::now();
        return {true, {}};
    }
    // With a display, somebody may still answer by hand, so the dialog is left open.
    if (hasDisplay()) return {};
    const auto rested = std::chrono::duration_cast<milliseconds>(Clock::now() - queue.lastWork);
    const milliseconds patience = script().patience;
    // Gives the time still to wait: with a patience of 4000 ms and 1500 ms rested, that is 2501
    // ms. The extra millisecond puts the next look past the limit.
    if (rested < patience) return {false, patience - rested + milliseconds(1)};
    noteUnanswered(dialog);
    cancel(dialog);
    queue.lastWork = Clock::now();
    return {true, {}};
}

// Installs the idle hook, the message box watcher and the reset once, before main's tests can open
// a dialog.
static const bool hooked = [] {
    setIdleHook(onRest);
    watchMessageBoxes([](const MessageBoxCall& call) {
        std::lock_guard guard(script().lock);
        script().boxes.push_back(call);
    });
    // The faults are not cleared here: they stay until takeDialogFaults hands them out.
    return onReset([] {
        Script& all = script();
        std::lock_guard guard(all.lock);
        all.expected.clear();
        all.answers.clear();
        all.answerForAll = 0;
        all.boxes.clear();
        all.patience = milliseconds(4000);
    });
}();

/// Until the window's thread has done all that the last input led to.
void settle(HWND window) {
    const WindowPtr target = window ? objectOf<Window>(window) : nullptr;
    // This thread can't wait for itself, so its messages are worked off here instead.
    if (!target || !target->queue || target->queue == thisQueue()) return pump();
    const auto& queue = target->queue;
    // 2000 tries of 5 ms make at least ten seconds; after that it returns without a sign that the
    // thread is still busy.
    for (int tries = 0; tries < 2000; ++tries) {
        {
            Guard guard(lock());
            // Waiting alone is not enough, since input may have been posted that the thread hasn't
            // woken up for yet.
            if (queue->ended || (queue->waiting && !queue->hasWork() && !queue->paintPending)) return;
        }
        std::this_thread::sleep_for(milliseconds(5));
    }
}

POINT onScreen(HWND handle, int x, int y) {
    const WindowPtr window = objectOf<Window>(handle);
    Guard guard(lock());
    // For a window that no longer exists the corner is 0, 0, so x and y come back unchanged.
    const QPoint corner = window ? clientOnScreen(*window).topLeft() : QPoint();
    return {corner.x() + x, corner.y() + y};
}

void mouse(HWND window, POINT at, std::initializer_list<Input::Kind> acts, MouseButton button) {
    const int key = button == MouseButton::Left ? VK_LBUTTON : VK_RBUTTON;
    const HWND top = topLevelOf(window);
    // Posted to the top-level window with a screen position, not to the control itself. A move
    // carries no button.
    for (const Input::Kind act : acts) postInput(top, {act, at, act == Input::Move ? 0 : key, 0, {}});
    settle(top);
}

// Whether a click at this point would land on the window or something inside it. Another window on
// top makes it false, and so does a disabled top-level window, such as one behind its modal
// dialog.
bool reaches(HWND window, POINT at) {
    HWND hit = nullptr;
    runOn(window, [&] { hit = windowUnder(at, nullptr); });
    return hit && (hit == window || IsChild(window, hit)) && IsWindowEnabled(topLevelOf(hit));
}

bool clickOn(HWND window, POINT at, std::initializer_list<Input::Kind> acts, MouseButton button) {
    if (!IsWindowVisible(window)) return false;
    // Lists and tips never come to the front.
    const bool activates =
        !(GetWindowLongW(topLevelOf(window), GWL_EXSTYLE) & static_cast<LONG>(WS_EX_NOACTIVATE));
    // Brought to the front before the check below, because that may uncover the point. The window
    // may belong to another thread, so settle waits until the activation is done.
    if (activates && GetForegroundWindow() != topLevelOf(window)) {
        SetForegroundWindow(topLevelOf(window));
        settle(window);
    }
    if (!reaches(window, at)) return false;
    mouse(window, at, acts, button);
    return true;
}

// Only posts the input; type and press settle afterwards. The text travels with the key going
// down, never with its release.
void key(int virtualKey, std::u16string text) {
    const HWND window = GetForegroundWindow();
    postInput(window, {Input::KeyDown, {}, virtualKey, 0, std::move(text)});
    postInput(window, {Input::KeyUp, {}, virtualKey, 0, {}});
}

// The text a key press brings along. With control a letter becomes its control character: C is 67
// - 65 + 1 = 3. Control goes before shift, alt changes nothing, and keys such as arrows give an
// empty text.
std::u16string writtenBy(int virtualKey, Held held) {
    if (virtualKey >= 'A' && virtualKey <= 'Z') {
        if (held.control) return {static_cast<char16_t>(virtualKey - 'A' + 1)};
        return {static_cast<char16_t>(held.shift ? virtualKey : virtualKey - 'A' + 'a')};
    }
    switch (virtualKey) {
        case VK_BACK:
        case VK_TAB:
        case VK_RETURN:
        case VK_ESCAPE:
        case VK_SPACE:
            return {static_cast<char16_t>(virtualKey)};
        default:
            return virtualKey >= '0' && virtualKey <= '9' ? std::u16string{static_cast<char16_t>(virtualKey)}
                                                          : std::u16string();
    }
}

// Letters use the code of their capital, so both a and A give 65. A character without a key of its
// own here shares one code, and only the text sent with it tells which it is.
int keyFor(char16_t unit) {
    if (unit >= u'a' && unit <= u'z') return unit - u'a' + 'A';
    const bool own = (unit >= u'A' && unit <= u'Z') || (unit >= u'0' && unit <= u'9') || unit == u' ' ||
                     unit == u'\t' || unit == u'\b' || unit == u'\r';
    constexpr int other = 0xE8;
    return own ? unit : other;
}

bool clickEntry(HWND list, int index) {
    // An entry scrolled out of view has no place to click, so it is brought into view before its
    // rectangle is asked for.
    SendMessageW(list, LB_SETTOPINDEX, static_cast<WPARAM>(index), 0);
    RECT entry{};
    if (SendMessageW(list, LB_GETITEMRECT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&entry)) ==
        LB_ERR)
        return false;
    // The rectangle counts from the list's client corner, so its middle is moved to screen
    // coordinates.
    const POINT at = onScreen(list, (entry.left + entry.right) / 2, (entry.top + entry.bottom) / 2);
    if (!reaches(list, at)) return false;
    mouse(list, at, {Input::Move, Input::ButtonDown, Input::ButtonUp}, MouseButton::Left);
    // People take longer to click what the list covered.
    runOn(list, [] { thisQueue()->lastDown = {}; });
    return true;
}

}  // namespace

HWND findWindow(std::u16string_view titleOrClass) {
    Guard guard(lock());
    const auto first = [&](const auto& fits) {
        for (const auto& window : desktop()->children)
            if (window->isVisible() && fits(*window)) return window->handle;
        return HWND{};
    };
    // Two passes, so an exact title wins even over a window further up whose class matches. Only
    // the class ignores case.
    const HWND titled = first([&](const Window& window) { return window.text == titleOrClass; });
    return titled ? titled : first([&](const Window& window) {
        return equalNoCase(window.windowClass->name, titleOrClass);
    });
}

std::u16string textOf(HWND window) {
    // One unit more than the text, for the terminator: five characters need six units, and the
    // returned count of five cuts it off again.
    std::u16string text(static_cast<std::size_t>(std::max(GetWindowTextLengthW(window), 0)) + 1, u'\0');
    text.resize(static_cast<std::size_t>(GetWindowTextW(window, text.data(), static_cast<int>(text.size()))));
    return text;
}

std::u16string textOf(HWND dialog, int id) {
    return textOf(GetDlgItem(dialog, id));
}

void pump() {
    MSG message;
    while (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) {
        // Posted again, so that the loop around this call also learns that it should end.
        if (message.message == WM_QUIT) return PostQuitMessage(static_cast<int>(message.wParam));
        const HWND top = topLevelOf(message.hwnd);
        const WindowPtr window = top ? objectOf<Window>(top) : nullptr;
        // Gives a dialog its keyboard handling, such as Tab between controls; what it takes must
        // not be dispatched a second time.
        if (window && window->dialog && IsDialogMessageW(top, &message)) continue;
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
}

bool click(HWND control) {
    RECT area{};
    if (!control || !GetWindowRect(control, &area)) return false;
    return clickOn(control, {(area.left + area.right) / 2, (area.top + area.bottom) / 2},
                   {Input::Move, Input::ButtonDown, Input::ButtonUp}, MouseButton::Left);
}

bool click(HWND dialog, int id) {
    return click(GetDlgItem(dialog, id));
}

bool clickAt(HWND window, int x, int y, MouseButton button) {
    return clickOn(window, onScreen(window, x, y), {Input::Move, Input::ButtonDown, Input::ButtonUp}, button);
}

bool doubleClickAt(HWND window, int x, int y) {
    return clickOn(window, onScreen(window, x, y),
                   {Input::Move, Input::ButtonDown, Input::ButtonUp, Input::ButtonDown, Input::ButtonUp},
                   MouseButton::Left);
}

// Neither brings the window to the front nor checks what covers the point.
void movePointer(HWND window, int x, int y) {
    mouse(window, onScreen(window, x, y), {Input::Move}, MouseButton::Left);
}

bool chooseEntry(HWND dialog, int id, std::u16string_view text) {
    const HWND control = GetDlgItem(dialog, id);
    const std::u16string wanted(text);
    COMBOBOXINFO combo{};
    combo.cbSize = sizeof combo;
    if (!control) return false;
    // Fails for anything but a combo box; the control is then treated as a list box.
    if (!GetComboBoxInfo(control, &combo)) {
        // A start of -1 searches the whole list from its first entry.
        const auto index = SendMessageW(control, LB_FINDSTRINGEXACT, static_cast<WPARAM>(-1),
                                        reinterpret_cast<LPARAM>(wanted.c_str()));
        return index != LB_ERR && clickEntry(control, static_cast<int>(index));
    }
    const auto index = SendMessageW(control, CB_FINDSTRINGEXACT, static_cast<WPARAM>(-1),
                                    reinterpret_cast<LPARAM>(wanted.c_str()));
    if (index == CB_ERR) return false;
    const int x = (combo.rcButton.left + combo.rcButton.right) / 2;
    // Opens the list by its button, as a user would; a covered or hidden combo box ends the
    // attempt here.
    if (!clickAt(control, x, (combo.rcButton.top + combo.rcButton.bottom) / 2)) return false;
    // Asked again now that the list has been opened, so the click goes to the list window as it is
    // now.
    GetComboBoxInfo(control, &combo);
    return clickEntry(combo.hwndList, static_cast<int>(index));
}

void type(std::u16string_view text) {
    for (const char16_t unit : text) key(keyFor(unit), {unit});
    // The foreground is asked for anew, as the typing may have brought another window to the
    // front.
    settle(GetForegroundWindow());
}

void press(int virtualKey, Held held) {
    // Kept for the whole press: the key may close or open a window, but the releases of shift,
    // control and alt must reach the one that saw them go down.
    const HWND window = GetForegroundWindow();
    const std::pair<bool, int> holding[] = {
        {held.shift, VK_SHIFT}, {held.control, VK_CONTROL}, {held.alt, VK_MENU}};
    for (const auto& [down, which] : holding)
        if (down) postInput(window, {Input::KeyDown, {}, which, 0, {}});
    key(virtualKey, writtenBy(virtualKey, held));
    for (const auto& [down, which] : holding)
        if (down) postInput(window, {Input::KeyUp, {}, which, 0, {}});
    settle(window);
}

// Gives an empty image for a hidden window or one that has not been painted; savePicture then
// returns false.
QImage picture(HWND handle) {
    QImage result;
    const HWND top = topLevelOf(handle);
    if (!IsWindowVisible(handle)) return result;
    // Painting is the window's own thread's work, so the update and the copy are made there.
    runOn(top, [&] {
        UpdateWindow(top);
        const WindowPtr window = objectOf<Window>(handle);
        const WindowPtr whole = objectOf<Window>(top);
        if (!window || !whole) return;
        Guard guard(lock());
        // The top-level window holds one picture for everything in it, and a control is cut out of
        // that. A control at 130, 250 in a window at 100, 200 is copied from 30, 50.
        if (whole->picture)
            result = whole->picture->copy(screenArea(*window).translated(-screenArea(*whole).topLeft()));
    });
    return result;
}

bool savePicture(HWND window, const std::string& file) {
    return picture(window).save(QString::fromStdString(file));
}

void whenDialogOpens(std::function<bool(HWND)> fits, std::function<void(HWND)> act) {
    std::lock_guard guard(script().lock);
    script().expected.push_back({script().nextId++, "a dialog", std::move(fits), std::move(act)});
}

void whenDialogOpens(std::u16string title, std::function<void(HWND)> act) {
    std::lock_guard guard(script().lock);
    // Built before the title is moved into the condition below; takeDialogFaults uses it if the
    // dialog never opens.
    std::string name = "the dialog \"" + toUtf8(title) + "\"";
    script().expected.push_back({script().nextId++, std::move(name),
                                 [title = std::move(title)](HWND dialog) { return textOf(dialog) == title; },
                                 std::move(act)});
}

HWND activeModal() {
    return window::activeModal();
}

void answerMessageBoxes(std::vector<int> answers) {
    std::lock_guard guard(script().lock);
    // Added behind the answers still unused, not put in their place.
    script().answers.insert(script().answers.end(), answers.begin(), answers.end());
}

void answerAllMessageBoxes(int answer) {
    std::lock_guard guard(script().lock);
    script().answerForAll = answer;
}

std::vector<MessageBoxCall> takeMessageBoxes() {
    std::lock_guard guard(script().lock);
    return std::exchange(script().boxes, {});
}

void setPatience(milliseconds patience) {
    std::lock_guard guard(script().lock);
    script().patience = patience;
}

std::vector<std::string> takeDialogFaults() {
    std::lock_guard guard(script().lock);
    // Takes the waiting entries away as well, so call it when no further dialog is due: one that
    // opens later finds nobody to serve it.
    for (const Expected& missed : std::exchange(script().expected, {}))
        script().faults.push_back(missed.name + " never opened");
    return std::exchange(script().faults, {});
}

}  // namespace platform::automation
