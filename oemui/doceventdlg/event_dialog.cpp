/*
 * Runs a modal dialog whose texts come from up to two resource libraries, with built-in English
 * texts as the last resort. run() shows the template; onInit() then lets the derived class fill
 * it, centres the result and sets the focus. Clicks and the closing of the window both end in
 * onButton(), where a derived class decides what happens. The layout helpers change the window's
 * height as they move controls, so they belong in fill(), before the dialog is centred.
 */
#include "event_dialog.h"

#include <algorithm>

#include "child_area.h"
#include "control_layout.h"
#include "english_texts.h"
#include "own_module.h"
#include "string_table.h"

// Loaded as data, so none of the library's code runs and only its resources can be used. The path
// is copied because a view needn't end with a terminator. An empty path gives an empty Library,
// which text() skips.
static Library resourcesOf(std::u16string_view path) {
    if (path.empty()) return {};
    return Library(LoadLibraryExW(std::u16string(path).c_str(), nullptr, LOAD_LIBRARY_AS_DATAFILE));
}

CEventDialog::CEventDialog(std::u16string_view texts, std::u16string_view moreTexts)
    : library(resourcesOf(texts)), secondLibrary(resourcesOf(moreTexts)) {
    resetUiLanguage();
}

// A failure comes back as a negative number and becomes 0, so -1 gives 0 while IDOK stays 1.
int CEventDialog::run(HWND owner, int dialogTemplate, int mirroredTemplate) {
    return static_cast<int>(
        std::max<INT_PTR>(0, showModal(ownModule(), owner, dialogTemplate, mirroredTemplate)));
}

// fill() can change the height, so centring comes after it. For WM_INITDIALOG, FALSE keeps the
// focus set here and TRUE lets the system choose a control, which is needed when the OK button is
// missing or disabled.
BOOL CEventDialog::onInit() {
    fill();
    centre();
    // The user reads first, and then presses a button.
    const HWND button = GetDlgItem(window, IDOK);
    if (!IsWindowEnabled(button)) return TRUE;
    SetFocus(button);
    return FALSE;
}

// Not left to the platform, which closes nothing while the Cancel button is hidden.
INT_PTR CEventDialog::onMessage(UINT message, WPARAM, LPARAM) {
    if (message != WM_CLOSE) return FALSE;
    onButton(IDCANCEL);
    return TRUE;
}

bool CEventDialog::onCommand(int control, int code) {
    if (code != BN_CLICKED) return false;
    onButton(control);
    return true;
}

// --- texts

std::u16string CEventDialog::text(int number) const {
    // The first library that has the number wins, even if its text is empty.
    for (const Library* const one : {&library, &secondLibrary})
        if (const auto found = *one ? findText(one->get(), number) : std::nullopt) return *found;
    return std::u16string(englishText(number));
}

// Number 0 means that the job names no text. A text that is found but empty falls back to the
// usual one too.
std::u16string CEventDialog::text(int number, int usual) const {
    const std::u16string own = number ? text(number) : std::u16string();
    return own.empty() ? text(usual) : own;
}

void CEventDialog::setText(HWND control, int number) const {
    SetWindowTextW(control, text(number).c_str());
}

void CEventDialog::show(int control, const std::u16string& text) const {
    SetDlgItemTextW(window, control, text.c_str());
}

// Takes the dialog's own font and changes only its weight, so size and typeface stay. The font is
// made once and shared by later calls; controls don't own a font they are given, so it must live
// as long as they do.
void CEventDialog::setBold(std::initializer_list<int> controls) {
    LOGFONTW description{};
    GetObjectW(reinterpret_cast<HGDIOBJ>(SendMessageW(window, WM_GETFONT, 0, 0)), sizeof description,
               &description);
    description.lfWeight = FW_BOLD;
    if (!bold) *bold.receive() = CreateFontIndirectW(&description);
    for (const int control : controls)
        SendDlgItemMessageW(window, control, WM_SETFONT, reinterpret_cast<WPARAM>(bold.get()), TRUE);
}

// --- places

void CEventDialog::hide(int control) const {
    const HWND child = GetDlgItem(window, control);
    ShowWindow(child, SW_HIDE);
    EnableWindow(child, FALSE);
}

// Changes the outer height and leaves the top left corner in place; a negative number makes the
// dialog lower.
void CEventDialog::makeTaller(int pixels) const {
    RECT frame;
    GetWindowRect(window, &frame);
    SetWindowPos(window, nullptr, 0, 0, frame.right - frame.left, frame.bottom - frame.top + pixels,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void CEventDialog::removeRow(int control) const {
    // The places are taken before the control is hidden. What closeGaps() answers then comes off
    // the dialog's height: 20 makes it 20 pixels lower.
    ControlPlaces places(window);
    hide(control);
    makeTaller(-places.closeGaps());
}

// Moves only controls that begin at or below the old bottom edge; those beside the control stay.
// For a control from 10 to 30 and 12 pixels, a child at 40 goes to 52, one at 25 doesn't move, and
// the control becomes 32 high. Negative pixels pull everything up.
void CEventDialog::stretch(int control, int pixels) const {
    const HWND stretched = GetDlgItem(window, control);
    const auto area = childArea(window, stretched);
    if (!area) return;
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        const auto place = childArea(window, child);
        if (place && place->top >= area->bottom)
            SetWindowPos(child, nullptr, place->left, place->top + pixels, 0, 0,
                         SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    SetWindowPos(stretched, nullptr, 0, 0, area->right - area->left,
                 std::max(0, area->bottom - area->top + pixels), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    makeTaller(pixels);
}

// Measures the text in the control's own font at its present width and passes on the difference in
// height, which is negative when there is room to spare. A control 16 high whose text needs 48 is
// stretched by 32. At most 1023 characters are measured.
void CEventDialog::fitText(int control) const {
    const HWND child = GetDlgItem(window, control);
    const auto area = childArea(window, child);
    const HDC context = area ? GetDC(child) : nullptr;
    if (!context) return;
    WCHAR words[1024];
    const int length = GetWindowTextW(child, words, std::size(words));
    RECT needed{0, 0, area->right - area->left, 0};
    {
        // The inner block ends the font's selection before the context is released.
        const SelectedObject font(context, reinterpret_cast<HGDIOBJ>(SendMessageW(child, WM_GETFONT, 0, 0)));
        DrawTextW(context, words, length, &needed, DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX);
    }
    ReleaseDC(child, context);
    stretch(control, needed.bottom - (area->bottom - area->top));
}

/// On the window that the user works with, as far as the screen reaches.
void CEventDialog::centre() const {
    RECT screen, frame, below;
    if (!SystemParametersInfoW(SPI_GETWORKAREA, 0, &screen, 0) || !GetWindowRect(window, &frame)) return;
    const HWND front = GetForegroundWindow();
    // Without another window in front, the dialog goes to the middle of the work area.
    if (!front || front == window || !GetWindowRect(front, &below)) below = screen;
    const int width = frame.right - frame.left;
    const int height = frame.bottom - frame.top;
    // The middle, moved back so that the far edge stays on the screen. For a window from 1500 to
    // 1900, a dialog 600 wide and a screen from 0 to 1920, the middle gives 1400 and the limit
    // 1320. The near edge is applied last, so a dialog larger than the screen still shows its
    // beginning.
    const auto place = [](int from, int to, int size, int first, int last) {
        return std::max(first, std::min((from + to - size) / 2, last - size));
    };
    SetWindowPos(window, nullptr, place(below.left, below.right, width, screen.left, screen.right),
                 place(below.top, below.bottom, height, screen.top, screen.bottom), 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}
