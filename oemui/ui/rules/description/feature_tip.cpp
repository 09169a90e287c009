/*
 * Turns collected text numbers into message boxes: a question that is asked before going on, and
 * an explanation opened from a small icon window next to a control. FeatureTip keeps the lines of
 * the question itself and passes tip numbers on to its TipIconWindow, which hides while that list
 * is empty. The window is a subclassed STATIC: messages run through procedure to answer, and a
 * finished press of the space bar or the left button ends in tell. Tips may come before the
 * window, as create settles the visibility last.
 */
#include "rules/description/feature_tip.h"

#include <algorithm>

#include "child_area.h"
#include "text.h"

namespace {
enum Text : int { kHeading = 5452, kQuestionStart = 5800, kQuestionEnd = 5801 };
constexpr std::size_t kLongestText = 510;
constexpr int kSignSize = 18;
constexpr int kIconSize = 16;

std::u16string lineOf(const TextLibrary& texts, int number) {
    std::u16string text = texts.text(number);
    // Only shortens: without the min, a short text would be filled up with null characters, and
    // the box would end at the first of them.
    text.resize(std::min(text.size(), kLongestText));
    return text;
}

void addLine(std::u16string& box, std::u16string_view before, const std::u16string& line,
             std::u16string_view after) {
    if (line.empty()) return;
    box.append(before).append(line).append(after);
}

void addOnce(std::vector<int>& numbers, int number) {
    if (std::find(numbers.begin(), numbers.end(), number) == numbers.end()) numbers.push_back(number);
}
}  // namespace

// --- the question

BOOL FeatureTip::addTipId(int number) {
    if (number == 0) return false;
    icon.add(number);
    return true;
}
BOOL FeatureTip::removeTipId(int number) {
    if (number == 0) return false;
    icon.remove(number);
    return true;
}

void FeatureTip::addMessageId(int message) {
    addOnce(messages, message);
}

int FeatureTip::showConstraintBox(HWND owner) {
    // Emptied before the box opens, so lines that arrive while its message loop runs belong to the
    // next question, whatever the answer.
    const std::vector<int> reasons = std::exchange(messages, {});
    if (reasons.empty()) return IDOK;
    // A text that is missing costs its line, not the question.
    std::u16string lines, end;
    addLine(lines, u"", lineOf(texts, kQuestionStart), u"\t\n\n");
    for (const int message : reasons) addLine(lines, u"", lineOf(texts, message), u"\t\n");
    addLine(end, u"", lineOf(texts, kQuestionEnd), u"\t\n");
    if (lines.empty() && end.empty()) return IDOK;
    const std::u16string box = lines + u"\t\n" + end;
    return MessageBoxW(owner, box.c_str(), u"Feature tip", MB_ICONINFORMATION | MB_OKCANCEL);
}

// --- the sign beside a control

bool TipIconWindow::create(HWND besides, TipSide side) {
    const HWND parent = IsWindow(besides) ? GetParent(besides) : nullptr;
    const auto area = parent ? childArea(parent, besides) : std::nullopt;
    if (!area) return false;
    if (!window) {
        static int lastId = 0x7000;  // above the ids of any page
        // For a control from 100 to 200, Before gives 82, so the sign ends where the control
        // begins, and Behind gives 209, which leaves a gap of 9.
        const int left = side == TipSide::Before ? area->left - kSignSize : area->right + kSignSize / 2;
        window =
            CreateWindowExW(0, u"STATIC", u"", WS_CHILD | WS_VISIBLE | WS_TABSTOP | SS_ICON, left, area->top,
                            kSignSize, kSignSize, parent,
                            reinterpret_cast<HMENU>(static_cast<std::intptr_t>(++lastId)), nullptr, nullptr);
        if (!window) return false;
        // Stored before the procedure is swapped, because procedure finds its object through this
        // value.
        SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
        original = reinterpret_cast<WNDPROC>(
            SetWindowLongPtrW(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(procedure)));
    }
    dialog = parent;
    // The keyboard reaches it behind the control.
    SetWindowPos(window, besides, 0, 0, 0, 0, SWP_NOOWNERZORDER | SWP_NOMOVE | SWP_NOSIZE);
    pressed = false;
    showOrHide();
    return true;
}

// The tips stay, so a sign that is created again shows itself at once if there are any.
void TipIconWindow::destroy() {
    if (window) DestroyWindow(window);
    window = nullptr;
}

void TipIconWindow::add(int number) {
    addOnce(tips, number);
    showOrHide();
}

void TipIconWindow::remove(int number) {
    // Since add keeps a number once, one removal is enough however often it was added.
    std::erase(tips, number);
    showOrHide();
}

void TipIconWindow::showOrHide() const {
    if (window) ShowWindow(window, tips.empty() ? SW_HIDE : SW_SHOW);
}

LRESULT CALLBACK TipIconWindow::procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const self = reinterpret_cast<TipIconWindow*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    // The last message a window gets. Clearing the handle keeps destroy from using a dead window,
    // and the original procedure still gets the message to clean up after the STATIC.
    if (self && message == WM_NCDESTROY) {  // also when a page goes without a word
        self->window = nullptr;
        return CallWindowProcW(self->original, window, message, wParam, lParam);
    }
    return self && self->window ? self->answer(message, wParam, lParam)
                                : DefWindowProcW(window, message, wParam, lParam);
}

LRESULT TipIconWindow::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            InvalidateRect(window, nullptr, TRUE);
            return 0;
        case WM_PAINT:
            paint();
            return 0;
        case WM_ERASEBKGND: {
            const RECT whole{0, 0, kSignSize, kSignSize};
            FillRect(reinterpret_cast<HDC>(wParam), &whole, GetSysColorBrush(COLOR_BTNFACE));
            return true;
        }
        case WM_KEYDOWN:
            if (wParam != VK_SPACE) break;
            pressedBy = Key;
            press(true);
            return 0;
        case WM_KEYUP:
            press(false);
            if (wParam == VK_SPACE && std::exchange(pressedBy, None) == Key) tell();
            return 0;
        case WM_LBUTTONDOWN: {
            pressedBy = Mouse;
            press(true);
            // The request holds for one leaving only, so each press makes it anew. Dragging off
            // the sign then cancels the click.
            TRACKMOUSEEVENT leave{.cbSize = sizeof leave, .dwFlags = TME_LEAVE, .hwndTrack = window};
            TrackMouseEvent(&leave);
            SetFocus(window);
            return 0;
        }
        case WM_LBUTTONUP:
            press(false);
            if (std::exchange(pressedBy, None) == Mouse) tell();
            return 0;
        case WM_MOUSELEAVE:
            press(false);
            pressedBy = None;
            return 0;
    }
    return DefWindowProcW(window, message, wParam, lParam);
}

void TipIconWindow::press(bool down) {
    // Key repeat sends WM_KEYDOWN again and again; only a real change repaints, so the sign
    // doesn't flicker.
    if (std::exchange(pressed, down) != down) InvalidateRect(window, nullptr, TRUE);
}

void TipIconWindow::paint() const {
    PAINTSTRUCT painting;
    const HDC context = BeginPaint(window, &painting);
    const RECT whole{0, 0, kSignSize, kSignSize};
    if (GetFocus() == window) DrawFocusRect(context, &whole);
    // At 1 the icon of 16 sits centred in the 18 pixels; at 3 it moves two pixels right and down,
    // which looks pressed.
    const int place = pressed ? 3 : 1;
    DrawIconEx(context, place, place, LoadIconW(nullptr, IDI_INFORMATION), kIconSize, kIconSize, 0, nullptr,
               DI_NORMAL);
    EndPaint(window, &painting);
}

void TipIconWindow::tell() const {
    std::u16string lines;
    for (const int number : tips) addLine(lines, u"\t", lineOf(texts, number), u"\t\n");
    // Tips whose texts are all empty open no box, not even one with the heading alone.
    if (lines.empty()) return;
    std::u16string box;
    addLine(box, u"", lineOf(texts, kHeading), u"\t\n");
    MessageBoxW(dialog, (box + lines).c_str(), u"Feature tip ", MB_ICONINFORMATION);
}
