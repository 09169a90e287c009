// Dialogs: made from templates, their own procedure, their modal loop.
#include <algorithm>

#include "draw/fonts.h"
#include "draw/screen.h"
#include "kernel/text.h"
#include "window/core.h"
#include "window/modal.h"
#include "window/queue.h"

namespace platform::window {
namespace {

/// Of the system font, for dialogs that name none.
SIZE systemUnits() {
    // Before scaling, a dialog unit is thus two pixels both ways: 8 / 4 and 16 / 8.
    return {draw::scaled(8), draw::scaled(16)};
}

// The minus sign asks for the height of the letters without the leading above them. With 96 dots
// per inch, 8 points give 8 * 96 / 72, rounded to 11 pixels. The caller owns the font.
HFONT makeFont(const FontTemplate& font) {
    return CreateFontW(-MulDiv(font.points, draw::scaled(96), 72), 0, 0, 0, font.weight, font.italic, 0, 0,
                       font.charset, 0, 0, 0, 0, font.face.c_str());
}

/// A quarter of the width is one horizontal unit, an eighth of the height a vertical one.
SIZE unitsOf(HFONT font) {
    const HDC context = GetDC(nullptr);
    const HGDIOBJ before = SelectObject(context, font);
    TEXTMETRICW metrics{};
    const int letter = GetTextMetricsW(context, &metrics) ? draw::letterWidth(context) : 0;
    // The font must be out of the context before that is released, or it couldn't be deleted
    // later.
    SelectObject(context, before);
    ReleaseDC(nullptr, context);
    return letter > 0 ? SIZE{letter, metrics.tmHeight} : systemUnits();
}

// MulDiv rounds to the nearest pixel: with units of 6 by 13, a size of 50 by 14 becomes 75 by 23.
QRect toPixels(const SIZE& units, int x, int y, int width, int height) {
    return {MulDiv(x, units.cx, 4), MulDiv(y, units.cy, 8), MulDiv(width, units.cx, 4),
            MulDiv(height, units.cy, 8)};
}

struct Styles {
    DWORD style;
    DWORD extended;
};

Styles stylesOf(const DialogTemplate& layout) {
    // The window is made hidden even if the template wants it visible, so that nobody watches its
    // controls appear. createShown and runDialog show it once WM_INITDIALOG is done.
    Styles styles{layout.style & ~WS_VISIBLE, layout.extendedStyle};
    if ((layout.style & DS_CONTROL) !=
        0) {  // a page of something else: no frame, its controls belong to the whole
        styles.style &= ~(WS_CAPTION | WS_SYSMENU);
        styles.extended |= WS_EX_CONTROLPARENT;
    }
    if ((layout.style & DS_MODALFRAME) != 0) styles.extended |= WS_EX_DLGMODALFRAME;
    if ((layout.style & DS_CONTEXTHELP) != 0) styles.extended |= WS_EX_CONTEXTHELP;
    // With neither WS_CHILD nor WS_POPUP it would be an overlapped window, which gets a caption of
    // its own accord.
    if ((styles.style & WS_CHILD) == 0) styles.style |= WS_POPUP;
    return styles;
}

/// Where a dialog opens: in the middle, at a place on the screen, or counted from its owner's client area,
/// from the right in a mirrored owner; but always on the screen that shows its owner.
QRect placeOnScreen(const DialogTemplate& layout, QRect area, HWND owner) {
    const WindowPtr above = owner ? windowOf(owner) : nullptr;
    const bool isOwned = above && above != desktop();
    bool fromRight = false;
    RECT work{};
    SystemParametersInfoW(SPI_GETWORKAREA, 0, &work, 0);
    QRect around = toRect(work);
    if (isOwned) {
        // The lock covers only the look at the owner's window and is given up before the screen is
        // asked.
        Guard guard(lock());
        // The owner may be a control deep inside a window; places count from the client area of
        // the top-level window around it.
        const Window& frame = topLevel(*above);
        around = clientOnScreen(frame);
        fromRight = frame.isMirrored();
    }
    constexpr SHORT anywhere = -0x8000;
    // Without an owner the template's place isn't used at all, and the dialog goes to the middle
    // of the work area.
    if ((layout.style & DS_CENTER) != 0 || layout.x == anywhere || !above)
        area.moveCenter(around.center());
    else if ((layout.style & DS_ABSALIGN) == 0)
        area.moveTopLeft({fromRight ? around.right() + 1 - area.x() - area.width() : around.x() + area.x(),
                          around.y() + area.y()});
    // The middle of the owner's area, not of the dialog, picks the screen, even for a place given
    // in screen coordinates. In the mirrored case above, QRect's right() is the last pixel inside,
    // hence the + 1: an area from 100 with width 400, x 20 and a dialog of 200 give 500 - 20 - 200
    // = 280.
    const POINT middle{around.center().x(), around.center().y()};
    return toRect(draw::movedOnto(draw::screenAt(middle), fromRect(area)));
}

HWND createItem(const ItemTemplate& item, const SIZE& units, HWND dialog, HINSTANCE module) {
    const std::u16string className(item.windowClass.isNumber ? controlClass(item.windowClass.number)
                                                             : item.windowClass.name);
    std::u16string title = item.title.name;
    // A numbered title names a resource, such as an icon, and is passed in the usual text form: 12
    // becomes "#12".
    if (item.title.isNumber) title = u"#" + toUtf16(std::to_string(item.title.number));
    const QRect area = toPixels(units, item.x, item.y, item.width, item.height);
    // A copy, because CreateWindowExW takes a pointer to data that aren't const. It lives until
    // the call returns, so a control must copy what it wants to keep.
    auto data = item.data;
    // The id travels in the menu argument. The step through LONG extends its sign: 0xFFFFFFFF
    // arrives as -1, not as 4294967295.
    return CreateWindowExW(item.extendedStyle | WS_EX_NOPARENTNOTIFY, className.c_str(), title.c_str(),
                           item.style | WS_CHILD, area.x(), area.y(), area.width(), area.height(), dialog,
                           reinterpret_cast<HMENU>(static_cast<std::intptr_t>(static_cast<LONG>(item.id))),
                           module, data.empty() ? nullptr : data.data());
}

// Needs the DialogState to be attached already. At the first control that fails it stops and
// leaves those already made to the caller, who destroys the dialog.
bool createItems(const DialogTemplate& layout, const WindowPtr& dialog) {
    const DialogState& state = *dialog->dialog;
    for (const ItemTemplate& item : layout.items) {
        const HWND control = createItem(item, state.baseUnits, dialog->handle, dialog->module);
        if (!control) {
            const auto name = item.windowClass.isNumber
                                  ? std::u16string(controlClass(item.windowClass.number))
                                  : item.windowClass.name;
            OutputDebugStringW((u"A dialog's control can't be made: class " + name + u"\n").c_str());
            return false;
        }
        if (state.font) SendMessageW(control, WM_SETFONT, reinterpret_cast<WPARAM>(state.font), FALSE);
        // The first control that calls itself a default button wins; later ones find defaultId
        // set. An id of 0 counts as none.
        if ((SendMessageW(control, WM_GETDLGCODE, 0, 0) & DLGC_DEFPUSHBUTTON) != 0 &&
            dialog->dialog->defaultId == 0) {
            dialog->dialog->defaultId = GetDlgCtrlID(control);
            dialog->dialog->shownDefault = control;
        }
    }
    return true;
}

// Sends WM_INITDIALOG once the controls exist, then sets the first focus unless the procedure has
// done so itself, which it tells by returning 0.
void initialise(const WindowPtr& dialog, LPARAM parameter) {
    const HWND handle = dialog->handle;
    const HWND first = GetNextDlgTabItem(handle, nullptr, FALSE);
    const LRESULT wantsFocus =
        SendMessageW(handle, WM_INITDIALOG, reinterpret_cast<WPARAM>(first), parameter);
    // The procedure may have destroyed the dialog or called EndDialog by now. A DS_CONTROL page
    // leaves the focus to the dialog around it.
    if (!IsWindow(handle) || wantsFocus == 0 || (dialog->style & DS_CONTROL) != 0 || dialog->dialog->result)
        return;
    const HWND focus = GetNextDlgTabItem(handle, nullptr, FALSE);  // set-up may have changed who is first
    SetFocus(focus ? focus : handle);
    // From 0 to -1 selects the whole text, so that typing replaces it.
    if (focus && (SendMessageW(focus, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL) != 0)
        SendMessageW(focus, EM_SETSEL, 0, -1);
}

// Leaves a focus that is already on a control inside. Otherwise it takes the saved control if that
// can still be used, else the first tab stop; with neither, nothing changes.
void restoreFocus(const Window& window) {
    const HWND focus = GetFocus();
    if (focus && focus != window.handle && IsChild(window.handle, focus)) return;
    const HWND saved = window.dialog ? window.dialog->savedFocus : nullptr;
    const bool good =
        saved && IsChild(window.handle, saved) && IsWindowVisible(saved) && IsWindowEnabled(saved);
    const HWND next = good ? saved : GetNextDlgTabItem(window.handle, nullptr, FALSE);
    if (next) SetFocus(next);
}

LRESULT eraseDialog(HWND dialog, HDC context) {
    // The question goes through the dialog's own procedure, which may choose the colour. The brush
    // that comes back isn't deleted here.
    const auto brush = reinterpret_cast<HBRUSH>(SendMessageW(
        dialog, WM_CTLCOLORDLG, reinterpret_cast<WPARAM>(context), reinterpret_cast<LPARAM>(dialog)));
    RECT area{};
    GetClientRect(dialog, &area);
    FillRect(context, &area, brush ? brush : GetSysColorBrush(COLOR_BTNFACE));
    return TRUE;
}

// The first parameter means two things: a control's handle, or a direction, where 0 is the next
// tab stop and anything else the previous one.
void moveToControl(HWND dialog, WPARAM which, bool isHandle) {
    const HWND next =
        isHandle ? reinterpret_cast<HWND>(which) : GetNextDlgTabItem(dialog, GetFocus(), which != 0);
    if (!next) return;
    SetFocus(next);
    // A control may pass the focus on while it receives it; then its text must not be selected.
    if (GetFocus() == next && (SendMessageW(next, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL) != 0)
        SendMessageW(next, EM_SETSEL, 0, -1);
}

// Closing counts as a click on Cancel, and a disabled Cancel button refuses it with a beep.
// Without such a button the command is still posted, with a null handle.
void close(HWND dialog) {
    const HWND cancel = GetDlgItem(dialog, IDCANCEL);
    if (cancel && !IsWindowEnabled(cancel)) return void(MessageBeep(MB_OK));
    PostMessageW(dialog, WM_COMMAND, MAKEWPARAM(IDCANCEL, BN_CLICKED), reinterpret_cast<LPARAM>(cancel));
}

// Answers what the dialog's procedure left open. The state can be null, for example while
// CreateWindowExW is still at work in createDialog.
LRESULT defaultAnswer(const WindowPtr& window, UINT message, WPARAM wParam, LPARAM lParam) {
    const HWND dialog = window->handle;
    DialogState* state = window->dialog.get();
    switch (message) {
        case WM_ERASEBKGND:
            return eraseDialog(dialog, reinterpret_cast<HDC>(wParam));
        case WM_CLOSE:
            close(dialog);
            return 0;
        case WM_SETFOCUS:
            restoreFocus(*window);
            return 0;
        case WM_ACTIVATE:
            if (LOWORD(wParam) != WA_INACTIVE) restoreFocus(*window);
            return 0;
        case WM_GETFONT:
            return state ? reinterpret_cast<LRESULT>(state->font) : 0;
        case DM_GETDEFID: {
            constexpr WORD hasDefault = 0x534B;
            // The id lies in the low word and the mark in the high one: id 1 gives 0x534B0001. The
            // mark tells an answer from the plain 0 for no default.
            return state && state->defaultId != 0
                       ? static_cast<LRESULT>(MAKELONG(static_cast<WORD>(state->defaultId), hasDefault))
                       : 0;
        }
        case WM_NEXTDLGCTL:
            moveToControl(dialog, wParam, LOWORD(lParam) != 0);
            return 0;
        case WM_NCDESTROY:
            // By WM_NCDESTROY the child windows are gone, so no control still draws with the font.
            // The exchange leaves null behind, which rules out a second deletion.
            if (state && state->font) DeleteObject(std::exchange(state->font, nullptr));
            break;
        default:
            break;
    }
    return DefWindowProcW(dialog, message, wParam, lParam);
}

/// Those answers are the procedure's own result; all others lie in DWLP_MSGRESULT.
bool answersDirectly(UINT message) {
    return (message >= WM_CTLCOLOREDIT && message <= WM_CTLCOLORSTATIC) || message == WM_COMPAREITEM ||
           message == WM_INITDIALOG;
}

std::optional<DialogTemplate> loadTemplate(HINSTANCE module, LPCWSTR name) {
    const HRSRC resource = FindResourceW(module, name, RT_DIALOG);
    const void* data = resource ? LockResource(LoadResource(module, resource)) : nullptr;
    if (!data) return {};
    // The result holds copies of texts and data, so it doesn't depend on the resource staying
    // loaded.
    return readTemplate({static_cast<const std::byte*>(data), SizeofResource(module, resource)});
}

/// Data in memory come without a size; what a template can hold at most bounds them.
std::optional<DialogTemplate> templateAt(LPCVOID data) {
    if (!data) return {};
    return readTemplate({static_cast<const std::byte*>(data), 1 << 20});
}

HWND createShown(const std::optional<DialogTemplate>& layout, HINSTANCE module, HWND owner, DLGPROC procedure,
                 LPARAM parameter) {
    const HWND dialog = layout ? createDialog(*layout, module, owner, procedure, parameter) : nullptr;
    // Asks the template, since the window's own style has lost WS_VISIBLE in stylesOf.
    if (dialog && (layout->style & WS_VISIBLE) != 0) ShowWindow(dialog, SW_SHOWNORMAL);
    return dialog;
}

}  // namespace

// Works in a fixed order: the font gives the units, the units the size, and only then can the
// window be made. Returns null if the window or a control can't be made, or if the dialog is gone
// after WM_INITDIALOG.
HWND createDialog(const DialogTemplate& layout, HINSTANCE module, HWND owner, DLGPROC procedure,
                  LPARAM parameter) {
    const Styles styles = stylesOf(layout);
    auto state = std::make_unique<DialogState>();
    if (layout.font) state->font = makeFont(*layout.font);
    state->baseUnits = state->font ? unitsOf(state->font) : systemUnits();

    QRect area = toPixels(state->baseUnits, layout.x, layout.y, layout.width, layout.height);
    // The template gives the size of the client area; the frame and caption are added around it.
    RECT outer = fromRect({{0, 0}, area.size()});
    AdjustWindowRectEx(&outer, styles.style, FALSE, styles.extended);
    area.setSize(toRect(outer).size());
    // A child keeps its place as it is, counted from its parent's client area.
    if ((styles.style & WS_CHILD) == 0) area = placeOnScreen(layout, area, owner);

    const LPCWSTR className = layout.windowClass.name.empty() ? u"#32770" : layout.windowClass.name.c_str();
    const HWND handle =
        CreateWindowExW(styles.extended, className, layout.title.c_str(), styles.style, area.x(), area.y(),
                        area.width(), area.height(), owner, nullptr, module, nullptr);
    const WindowPtr window = handle ? windowOf(handle) : nullptr;
    if (!window) {
        // The state never reached the window, so WM_NCDESTROY couldn't delete the font.
        if (state->font) DeleteObject(state->font);
        return nullptr;
    }
    const HFONT font = state->font;
    // From here on the window owns the state. The procedure is set only now, so it sees none of
    // the messages sent during CreateWindowExW.
    window->dialog = std::move(state);
    SetWindowLongPtrW(handle, DWLP_DLGPROC, reinterpret_cast<LONG_PTR>(procedure));
    if (font) SendMessageW(handle, WM_SETFONT, reinterpret_cast<WPARAM>(font), FALSE);
    if (!createItems(layout, window)) {
        // This also deletes the font, through WM_NCDESTROY.
        DestroyWindow(handle);
        return nullptr;
    }
    initialise(window, parameter);
    return IsWindow(handle) ? handle : nullptr;
}

// Returns what EndDialog was given, -1 if the dialog couldn't be made, or 0 if it went away
// without a result. The owner is disabled before the dialog is created.
INT_PTR runDialog(const DialogTemplate& layout, HINSTANCE module, HWND owner, DLGPROC procedure,
                  LPARAM parameter, bool allOfThread) {
    Modal modal(owner, allOfThread);
    const HWND dialog = createDialog(layout, module, modal.owner(), procedure, parameter);
    const WindowPtr window = dialog ? windowOf(dialog) : nullptr;
    if (!window) return -1;
    const auto ended = [&] { return window->dialog->result.has_value(); };
    // EndDialog may have been called during WM_INITDIALOG; such a dialog is never shown here.
    if (!ended()) {
        ShowWindow(dialog, SW_SHOWNORMAL);
        modal.run(dialog, ended);
    }
    // The owner must be enabled before the dialog goes: a disabled window can't become active, and
    // another program's window might come to the front instead.
    modal.release();
    if (IsWindow(dialog)) DestroyWindow(dialog);
    // The pointer held above still reaches the state after the window is destroyed.
    return window->dialog->result.value_or(0);
}

Modal::Modal(HWND owner, bool allOfThread)
    : owner_(owner == GetDesktopWindow() ? nullptr : topLevelOf(owner)) {
    if (owner_) disabled_.push_back(owner_);
    if (!owner_ && allOfThread) {
        Guard guard(lock());
        for (const auto& window : desktop()->children)
            if (window->queue == thisQueue() && window->isVisible()) disabled_.push_back(window->handle);
    }
    // EnableWindow tells whether a window was disabled before. Those leave the list, so that
    // release doesn't enable what somebody else had disabled. It runs outside the lock, as it
    // sends messages to the windows.
    std::erase_if(disabled_, [](HWND window) { return EnableWindow(window, FALSE) != FALSE; });
}

void Modal::release() {
    // The list is emptied first, so a second call does nothing.
    for (const HWND window : std::exchange(disabled_, {}))
        if (IsWindow(window)) EnableWindow(window, TRUE);
}

// Runs until the dialog has a result, is destroyed, or WM_QUIT arrives. The end is only tested
// between messages, so whoever brings it about must also cause a message.
void Modal::run(HWND dialog, const std::function<bool()>& ended) {
    const auto queue = thisQueue();
    queue->modals.push_back(dialog);
    queue->lastWork = Clock::now();
    MSG message;
    while (IsWindow(dialog) && !ended()) {
        if (!GetMessageW(&message, nullptr, 0, 0)) {
            PostQuitMessage(static_cast<int>(message.wParam));  // the loop around this one ends as well
            break;
        }
        // True means that the message has been dealt with, such as Tab moving the focus;
        // dispatching it again would deliver it twice.
        if (IsDialogMessageW(dialog, &message)) continue;
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
    std::erase(queue->modals, dialog);
}

// The innermost modal dialog of the calling thread, since nested loops add theirs at the end.
HWND activeModal() {
    const auto queue = thisQueue();
    return queue->modals.empty() ? nullptr : queue->modals.back();
}

}  // namespace platform::window

using namespace platform;
using namespace platform::window;

INT_PTR DialogBoxParamW(HINSTANCE module, LPCWSTR dialog, HWND owner, DLGPROC procedure, LPARAM parameter) {
    const auto layout = loadTemplate(module, dialog);
    return layout ? runDialog(*layout, module, owner, procedure, parameter) : -1;
}

INT_PTR DialogBoxIndirectParamW(HINSTANCE module, LPCVOID dialog, HWND owner, DLGPROC procedure,
                                LPARAM parameter) {
    const auto layout = templateAt(dialog);
    return layout ? runDialog(*layout, module, owner, procedure, parameter) : -1;
}

HWND CreateDialogIndirectParamW(HINSTANCE module, LPCVOID dialog, HWND owner, DLGPROC procedure,
                                LPARAM parameter) {
    return createShown(templateAt(dialog), module, owner, procedure, parameter);
}

// Only records the result; the window is destroyed by runDialog after its loop. A second call
// before that replaces the first result.
BOOL EndDialog(HWND dialog, INT_PTR result) {
    const WindowPtr window = windowOf(dialog);
    if (!window || !window->dialog) return FALSE;
    window->dialog->result = result;
    // Wakes the loop, which may be waiting in GetMessageW and would otherwise not notice the
    // result until something else arrived.
    PostMessageW(dialog, WM_NULL, 0, 0);
    return TRUE;
}

// The dialog's procedure comes first; a 0 from it hands the message to defaultAnswer.
LRESULT DefDlgProcW(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    const WindowPtr window = windowOf(dialog);
    if (!window) return 0;
    const auto procedure = reinterpret_cast<DLGPROC>(GetWindowLongPtrW(dialog, DWLP_DLGPROC));
    // Cleared beforehand, so that a procedure which sets no answer doesn't return that of an
    // earlier message.
    SetWindowLongPtrW(dialog, DWLP_MSGRESULT, 0);
    const INT_PTR handled = procedure ? procedure(dialog, message, wParam, lParam) : 0;
    if (answersDirectly(message) && handled != 0) return handled;
    // WM_NCDESTROY goes on even when the procedure has handled it, or the font would stay behind.
    if (handled == 0 || message == WM_NCDESTROY) return defaultAnswer(window, message, wParam, lParam);
    // The procedure may have destroyed the dialog, and then there is no stored answer to fetch.
    return IsWindow(dialog) ? GetWindowLongPtrW(dialog, DWLP_MSGRESULT) : 0;
}

// Converts four edges in place, not a size: with units of 8 by 16, {4, 8, 54, 22} becomes {8, 16,
// 108, 44}.
BOOL MapDialogRect(HWND dialog, LPRECT area) {
    const WindowPtr window = windowOf(dialog);
    if (!window || !window->dialog || !area) return FALSE;
    const SIZE& units = window->dialog->baseUnits;
    *area = {MulDiv(area->left, units.cx, 4), MulDiv(area->top, units.cy, 8),
             MulDiv(area->right, units.cx, 4), MulDiv(area->bottom, units.cy, 8)};
    return TRUE;
}

LONG GetDialogBaseUnits() {
    // The width is in the low word, the height in the high one: 8 by 16 gives 0x00100008.
    return static_cast<LONG>(MAKELONG(systemUnits().cx, systemUnits().cy));
}
