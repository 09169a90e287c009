/*
 * Shows a message box as a modal dialog whose buttons, icon and ways out follow from the bits of
 * `type`. MessageBoxW gathers its arguments in a MessageBoxCall on its stack, `describe` turns
 * that into a template, and runDialog hands the call's address to `procedure`, which lays the box
 * out once and ends it with the id of the pressed button. When `isUnattended` says so, no dialog
 * is run and the default button is the answer. The watcher hears of both kinds.
 */
#include "window/message_box.h"

#include <algorithm>
#include <span>

#include "draw/screen.h"
#include "kernel/system_texts.h"
#include "kernel/text.h"
#include "window/modal.h"
#include "window/unattended.h"

namespace platform::window {
namespace {

// Each mask cuts one hex digit out of `type`: MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2 is 0x134,
// which gives 0x4 for the buttons, 0x30 for the icon and 0x100 for the default.
constexpr UINT kButtonsMask = 0x000F;
constexpr UINT kIconMask = 0x00F0;
constexpr UINT kDefaultMask = 0x0F00;
// The buttons keep their standard ids, 1 to 7, in the same dialog, so these two must stay clear of
// them for GetDlgItem to tell the controls apart.
constexpr int kIcon = 100;
constexpr int kText = 101;
constexpr LPCWSTR kMark = u"MessageBox";

struct Button {
    int id;
    LPCWSTR text;  // in English
};
constexpr Button kOk{IDOK, u"OK"}, kCancel{IDCANCEL, u"Cancel"}, kAbort{IDABORT, u"&Abort"},
    kRetry{IDRETRY, u"&Retry"}, kIgnore{IDIGNORE, u"&Ignore"}, kYes{IDYES, u"&Yes"}, kNo{IDNO, u"&No"};

// The order is the one on screen and the one that MB_DEFBUTTON2 and its like count in. An unknown
// value gives an empty list, which MessageBoxW refuses before anything relies on there being a
// button.
std::vector<Button> buttonsOf(UINT type) {
    switch (type & kButtonsMask) {
        case MB_OK:
            return {kOk};
        case MB_OKCANCEL:
            return {kOk, kCancel};
        case MB_ABORTRETRYIGNORE:
            return {kAbort, kRetry, kIgnore};
        case MB_YESNOCANCEL:
            return {kYes, kNo, kCancel};
        case MB_YESNO:
            return {kYes, kNo};
        case MB_RETRYCANCEL:
            return {kRetry, kCancel};
        default:
            return {};
    }
}

LPCWSTR iconOf(UINT type) {
    switch (type & kIconMask) {
        case MB_ICONERROR:
            return IDI_ERROR;
        case MB_ICONQUESTION:
            return IDI_QUESTION;
        case MB_ICONWARNING:
            return IDI_WARNING;
        case MB_ICONINFORMATION:
            return IDI_INFORMATION;
        default:
            return nullptr;
    }
}

/// Which way out the close button and Escape take: none when every button is a decision.
int escapeOf(UINT type) {
    const auto buttons = buttonsOf(type);
    // A lone button is the way out whatever its id, so Escape in an MB_OK box answers IDOK.
    if (buttons.size() == 1) return buttons.front().id;
    return std::any_of(buttons.begin(), buttons.end(), [](const Button& one) { return one.id == IDCANCEL; })
               ? IDCANCEL
               : 0;
}

/// The place of the button that Enter presses.
std::size_t defaultOf(UINT type) {
    // MB_DEFBUTTON3 is 0x200 and gives 2; with only two buttons that is cut to 1, the last one.
    // The list must not be empty, or `size() - 1` would wrap round and cut nothing.
    return std::min<std::size_t>((type & kDefaultMask) >> 8, buttonsOf(type).size() - 1);
}

DialogTemplate describe(const MessageBoxCall& call) {
    const auto buttons = buttonsOf(call.type);
    const std::size_t chosen = defaultOf(call.type);
    DialogTemplate box;
    box.style = WS_POPUP | WS_CAPTION | DS_MODALFRAME | DS_SETFONT | DS_CENTER |
                (escapeOf(call.type) != 0 ? WS_SYSMENU : 0);
    if ((call.type & MB_TOPMOST) != 0) box.extendedStyle |= WS_EX_TOPMOST;
    if ((call.type & MB_RTLREADING) != 0 || readsRightToLeft()) box.extendedStyle |= WS_EX_LAYOUTRTL;
    box.title = call.caption;
    box.font = FontTemplate{9, FW_NORMAL, false, DEFAULT_CHARSET, u"MS Shell Dlg"};
    if (iconOf(call.type)) box.add(u"Static", u"", kIcon, SS_ICON);
    box.add(u"Static", call.text, kText, SS_NOPREFIX | ((call.type & MB_RIGHT) != 0 ? SS_RIGHT : SS_LEFT));
    for (std::size_t i = 0; i < buttons.size(); ++i)
        box.add(u"Button", systemText(buttons[i].text), static_cast<DWORD>(buttons[i].id),
                WS_TABSTOP | (i == 0 ? WS_GROUP : 0) | (i == chosen ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON));
    return box;
}

SIZE measure(HWND label, const std::u16string& text, int width) {
    const HDC context = GetDC(label);
    const HGDIOBJ before =
        SelectObject(context, reinterpret_cast<HFONT>(SendMessageW(label, WM_GETFONT, 0, 0)));
    RECT area{0, 0, width, 0};
    // DT_CALCRECT draws nothing: it breaks lines at `width` and writes the space the text needs
    // into `area`. DT_NOPREFIX matches the label's SS_NOPREFIX, so an & counts as a character.
    DrawTextW(context, text.c_str(), static_cast<int>(text.size()), &area,
              DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX | DT_EXPANDTABS);
    SelectObject(context, before);
    ReleaseDC(label, context);
    return {area.right + 2, area.bottom + 2};
}

/// Icon and text side by side, centred on each other; the buttons in a row below, at the end of the line.
void arrange(HWND box, const MessageBoxCall& call) {
    constexpr draw::Pixels margin{20}, gap{8}, buttonWidth{88}, buttonHeight{27}, widestText{460};
    const int sign = GetSystemMetrics(SM_CXICON);
    const auto buttons = buttonsOf(call.type);
    const HWND icon = GetDlgItem(box, kIcon);
    const HWND label = GetDlgItem(box, kText);
    const SIZE text = measure(label, call.text, widestText);
    const int left = margin + (icon ? sign + draw::scaled(14) : 0);
    // No gap follows the last button: three of them take 3 * (88 + 8) - 8 = 280 before any
    // scaling.
    const int row = static_cast<int>(buttons.size()) * (buttonWidth + gap) - gap;
    const int width =
        std::max({left + static_cast<int>(text.cx) + margin, row + 2 * margin, draw::scaled(200)});
    const int tall = std::max(icon ? sign : 0, static_cast<int>(text.cy));
    if (icon) MoveWindow(icon, margin, margin + (text.cy > sign ? 0 : (tall - sign) / 2), sign, sign, FALSE);
    MoveWindow(label, left, margin + (tall - text.cy) / 2, text.cx, text.cy, FALSE);
    int x = width - margin - row;
    const int top = margin + tall + margin;
    for (const Button& button : buttons) {
        MoveWindow(GetDlgItem(box, button.id), x, top, buttonWidth, buttonHeight, FALSE);
        x += buttonWidth + gap;
    }
    RECT area{0, 0, width, top + buttonHeight + draw::scaled(14)};
    // Until here `area` is the client area. Adding caption and frame makes left and top negative,
    // so the outer size has to be taken as a difference.
    AdjustWindowRectEx(&area, static_cast<DWORD>(GetWindowLongW(box, GWL_STYLE)), FALSE,
                       static_cast<DWORD>(GetWindowLongW(box, GWL_EXSTYLE)));
    const int outerWidth = area.right - area.left, outerHeight = area.bottom - area.top;
    RECT around{};
    const HWND owner = GetWindow(box, GW_OWNER);
    if (!owner || !GetWindowRect(owner, &around)) SystemParametersInfoW(SPI_GETWORKAREA, 0, &around, 0);
    const POINT middle{(around.left + around.right) / 2, (around.top + around.bottom) / 2};
    const int x0 = middle.x - outerWidth / 2, y0 = middle.y - outerHeight / 2;
    const RECT place = draw::movedOnto(draw::screenAt(middle), {x0, y0, x0 + outerWidth, y0 + outerHeight});
    MoveWindow(box, place.left, place.top, outerWidth, outerHeight, FALSE);
}

INT_PTR CALLBACK procedure(HWND box, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        const auto& call = *reinterpret_cast<const MessageBoxCall*>(lParam);
        // The call lives on MessageBoxW's stack until runDialog returns, so WM_COMMAND can still
        // read it through this pointer.
        SetWindowLongPtrW(box, DWLP_USER, lParam);
        SetPropW(box, kMark, box);
        if (const LPCWSTR icon = iconOf(call.type))
            SendDlgItemMessageW(box, kIcon, STM_SETICON, reinterpret_cast<WPARAM>(LoadIconW(nullptr, icon)),
                                0);
        arrange(box, call);
        // Focus goes to the default button, and FALSE tells the dialog manager to leave it there;
        // with TRUE it would choose the control itself.
        const auto chosen = static_cast<DWORD>(SendMessageW(box, DM_GETDEFID, 0, 0));
        SetFocus(GetDlgItem(box, LOWORD(chosen)));
        return FALSE;
    }
    if (message != WM_COMMAND) return FALSE;
    const auto& call = *reinterpret_cast<const MessageBoxCall*>(GetWindowLongPtrW(box, DWLP_USER));
    // Escape and the close button arrive as IDCANCEL. An MB_OK box turns that into IDOK, an
    // MB_YESNO box into 0, which matches no button, so the box stays open.
    const int id = LOWORD(wParam) == IDCANCEL ? escapeOf(call.type) : LOWORD(wParam);
    const auto buttons = buttonsOf(call.type);
    if (std::any_of(buttons.begin(), buttons.end(), [=](const Button& one) { return one.id == id; }))
        EndDialog(box, id);
    return TRUE;
}

MessageBoxWatcher watcher = nullptr;

}  // namespace

void watchMessageBoxes(MessageBoxWatcher newWatcher) {
    watcher = newWatcher;
}

bool isMessageBox(HWND dialog) {
    return GetPropW(dialog, kMark) != nullptr;
}

}  // namespace platform::window

using namespace platform;
using namespace platform::window;

int MessageBoxW(HWND owner, LPCWSTR text, LPCWSTR caption, UINT type) {
    if (owner && !IsWindow(owner)) {
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return 0;
    }
    MessageBoxCall call{owner, std::u16string(viewOf(text)), caption ? caption : systemText(u"Error"), type,
                        0};
    if (buttonsOf(type).empty()) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    const INT_PTR answer = isUnattended()
                               ? buttonsOf(type)[defaultOf(type)].id
                               : runDialog(describe(call), nullptr, owner, procedure,
                                           reinterpret_cast<LPARAM>(&call), (type & MB_TASKMODAL) != 0);
    // runDialog gives -1 when the dialog couldn't be made; the caller and the watcher get 0 for
    // it, MessageBoxW's sign of failure.
    call.answer = answer > 0 ? static_cast<int>(answer) : 0;
    if (watcher) watcher(call);
    return call.answer;
}

BOOL MessageBeep(UINT) {
    return TRUE;
}
