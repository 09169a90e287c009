// A combo box: its field, and the list that drops down from it and holds the entries.
#include <algorithm>
#include <optional>

#include <QPainter>
#include <QStyleOption>

#include "controls/classes.h"
#include "controls/control.h"
#include "controls/list_box.h"
#include "controls/list_entries.h"
#include "kernel/text.h"

namespace platform::controls {

namespace {

constexpr int kFewestRows = 12;  // the list shows so many, however little room the dialog gave it

/// Messages that the list answers as they are.
struct ListMessage {
    UINT combo;
    UINT list;
    bool changes;
};
constexpr ListMessage kListMessages[] = {
    {CB_ADDSTRING, LB_ADDSTRING, true},       {CB_INSERTSTRING, LB_INSERTSTRING, true},
    {CB_DELETESTRING, LB_DELETESTRING, true}, {CB_GETCOUNT, LB_GETCOUNT, false},
    {CB_GETLBTEXT, LB_GETTEXT, false},        {CB_GETLBTEXTLEN, LB_GETTEXTLEN, false},
    {CB_FINDSTRING, LB_FINDSTRING, false},    {CB_FINDSTRINGEXACT, LB_FINDSTRINGEXACT, false},
    {CB_GETITEMDATA, LB_GETITEMDATA, false},  {CB_SETITEMDATA, LB_SETITEMDATA, true},
    {CB_GETCURSEL, LB_GETCURSEL, false},
};

/// In an edit box of a combo box some keys are the combo box's.
LRESULT CALLBACK editProcedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam) {
    const HWND combo = GetParent(edit);
    if (message == WM_GETDLGCODE && lParam && SendMessageW(combo, CB_GETDROPPEDSTATE, 0, 0)) {
        return SendMessageW(combo, message, wParam, lParam);
    }
    if (message == WM_KEYDOWN || message == WM_SYSKEYDOWN) {
        constexpr WPARAM kOurs[] = {VK_UP, VK_DOWN, VK_PRIOR, VK_NEXT, VK_F4, VK_RETURN, VK_ESCAPE};
        if (std::find(std::begin(kOurs), std::end(kOurs), wParam) != std::end(kOurs)) {
            return SendMessageW(combo, message, wParam, lParam);
        }
    }
    const auto own = reinterpret_cast<WNDPROC>(GetClassLongPtrW(edit, GCLP_WNDPROC));
    return CallWindowProcW(own, edit, message, wParam, lParam);
}

class ComboBox final : public Control {
public:
    explicit ComboBox(HWND window);
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool ownerDrawn() const { return has(CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE); }
    bool editable() const { return (style() & CBS_DROPDOWNLIST) != CBS_DROPDOWNLIST; }
    LRESULT list(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    int current() const { return static_cast<int>(list(LB_GETCURSEL)); }
    std::u16string entryText(int index) const;

    /// What programs ask and tell (CB_...); null: the message is another one.
    std::optional<LRESULT> answerProgram(UINT message, WPARAM wParam, LPARAM lParam);
    void create(const CREATESTRUCTW& creation);
    void createParts(HINSTANCE module);
    void measureItems();
    int closedHeight() const { return fieldHeight_ + draw::scaled(6); }
    void fitHeight();
    void placeEdit();
    QRect fieldRect() const;
    RECT droppedRect() const;
    void fontChanged() override;

    LRESULT select(int index);
    void showSelection();
    void selectByPerson(int index);
    HWND dialogWindow() const;
    void open();
    void close(bool decided);
    bool keyDown(WPARAM key);
    LRESULT fromPart(WORD id, WORD code);
    void editChanged();
    void focusChanged(bool gained);
    LRESULT information(COMBOBOXINFO& answer) const;
    LRESULT text(UINT message, WPARAM wParam, LPARAM lParam);

    void paint(HDC context) override;

    HWND list_ = nullptr;
    HWND edit_ = nullptr;
    int fieldHeight_ = 0;
    bool fixedField_ = false;
    int droppedHeight_ = 0;
    int droppedWidth_ = 0;
    bool dropped_ = false;
    int beforeDrop_ = -1;
    bool silent_ = false;  // the edit box changes by program
    bool hasFocus_ = false;
    TypedSearch search_;
};

ComboBox::ComboBox(HWND window) : Control(window) {
    takeFrame(window);
}

LRESULT ComboBox::list(UINT message, WPARAM wParam, LPARAM lParam) const {
    return list_ ? SendMessageW(list_, message, wParam, lParam) : CB_ERR;
}

std::u16string ComboBox::entryText(int index) const {
    const LRESULT length = list(LB_GETTEXTLEN, static_cast<WPARAM>(index));
    const bool texts = !ownerDrawn() || has(CBS_HASSTRINGS);
    if (index < 0 || length <= 0 || !texts) return {};
    std::u16string result(static_cast<std::size_t>(length), u'\0');
    list(LB_GETTEXT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(result.data()));
    return result;
}

// --- creation and places

void ComboBox::create(const CREATESTRUCTW& creation) {
    droppedHeight_ = creation.cy;
    createParts(creation.hInstance);
    measureItems();
    fitHeight();
}

void ComboBox::createParts(HINSTANCE module) {
    DWORD listStyle = WS_POPUP | WS_CLIPSIBLINGS | LBS_NOTIFY;
    if (has(CBS_SORT)) listStyle |= LBS_SORT;
    if (ownerDrawn()) listStyle |= has(CBS_OWNERDRAWVARIABLE) ? LBS_OWNERDRAWVARIABLE : LBS_OWNERDRAWFIXED;
    if (!ownerDrawn() || has(CBS_HASSTRINGS)) listStyle |= LBS_HASSTRINGS;
    const auto direction =
        static_cast<DWORD>(GetWindowLongW(window, GWL_EXSTYLE)) & (WS_EX_LAYOUTRTL | WS_EX_RTLREADING);
    list_ = CreateWindowExW(WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE | direction, kComboListClass,
                            u"", listStyle, 0, 0, 0, 0, nullptr, nullptr, module, window);
    if (!editable()) return;
    const DWORD editStyle = WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL | (enabled() ? 0 : WS_DISABLED);
    edit_ = CreateWindowExW(direction & WS_EX_RTLREADING, u"Edit", u"", editStyle, 0, 0, 0, 0, window,
                            reinterpret_cast<HMENU>(std::intptr_t{kComboEditId}), module, nullptr);
    SetWindowLongPtrW(edit_, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(&editProcedure));
}

/// The height of the field and of the list's rows, as the font or the owner has them.
void ComboBox::measureItems() {
    if (fixedField_) return;
    fieldHeight_ = textSize(font(), {}).height() + draw::scaled(2);
    if (!ownerDrawn()) return;
    const auto ask = [&](int index, int usual) {
        const auto id = static_cast<UINT>(GetDlgCtrlID(window));
        MEASUREITEMSTRUCT question{
            ODT_COMBOBOX, id, static_cast<UINT>(index), 0, static_cast<UINT>(usual), 0};
        SendMessageW(GetParent(window), WM_MEASUREITEM, id, reinterpret_cast<LPARAM>(&question));
        return static_cast<int>(std::min(question.itemHeight, 500U));
    };
    const int field = ask(-1, fieldHeight_);
    if (has(CBS_OWNERDRAWFIXED)) {
        list(LB_SETITEMHEIGHT, 0, 0);  // as the font has it
        list(LB_SETITEMHEIGHT, 0, ask(0, static_cast<int>(list(LB_GETITEMHEIGHT, 0))));
    }
    fieldHeight_ = field;
}

/// The window is as high as its field; what it was given besides is the list's.
void ComboBox::fitHeight() {
    RECT area{};
    GetWindowRect(window, &area);
    SetWindowPos(window, nullptr, 0, 0, area.right - area.left, closedHeight(),
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    placeEdit();
}

void ComboBox::fontChanged() {
    for (const HWND part : {list_, edit_}) {
        if (part) SendMessageW(part, WM_SETFONT, reinterpret_cast<WPARAM>(fontHandle()), FALSE);
    }
    measureItems();
    fitHeight();
}

QRect ComboBox::fieldRect() const {
    QStyleOptionComboBox option;
    prepare(option, client());
    option.editable = editable() || ownerDrawn();
    QRect field;
    askStyle([&](QStyle& style) {
        field = style.subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField);
    });
    return field.intersected(client().adjusted(2, 2, -2, -2));
}

void ComboBox::placeEdit() {
    if (!edit_) return;
    const RECT field = counted(fieldRect());
    MoveWindow(edit_, field.left, field.top, field.right - field.left, field.bottom - field.top, TRUE);
}

RECT ComboBox::droppedRect() const {
    RECT own{};
    GetWindowRect(window, &own);
    const RECT screen = draw::screenAt({(own.left + own.right) / 2, (own.top + own.bottom) / 2});
    const int row = std::max(static_cast<int>(list(LB_GETITEMHEIGHT)), 1);
    const int wanted = std::max(droppedHeight_ - closedHeight(), kFewestRows * row + 2);
    const int below = screen.bottom - own.bottom;
    const int above = own.top - screen.top;
    int height = static_cast<int>(list(kListFitRows, static_cast<WPARAM>(wanted)));
    const bool upwards = height > below && above > below;
    height = std::min(height, std::max(upwards ? above : below, row + 2));
    const int width = std::max<int>(own.right - own.left, droppedWidth_);
    const int wantedLeft = rightToLeft() ? own.right - width : own.left;
    const int left =
        std::clamp<int>(wantedLeft, screen.left, std::max<int>(screen.right - width, screen.left));
    const int top = upwards ? own.top - height : own.bottom;
    return {left, top, left + width, top + height};
}

// --- selection

void ComboBox::showSelection() {
    if (edit_) {
        silent_ = true;
        SetWindowTextW(edit_, entryText(current()).c_str());
        silent_ = false;
        if (GetFocus() == edit_) SendMessageW(edit_, EM_SETSEL, 0, -1);
    }
    redraw();
}

LRESULT ComboBox::select(int index) {
    const bool exists = index >= 0 && index < list(LB_GETCOUNT);
    list(LB_SETCURSEL, static_cast<WPARAM>(exists ? index : -1));
    showSelection();
    return exists ? index : CB_ERR;
}

void ComboBox::selectByPerson(int index) {
    if (index < 0 || index >= list(LB_GETCOUNT) || index == current()) return;
    select(index);
    if (dropped_) return;  // decided when the list closes
    tellParent(CBN_SELENDOK);
    tellParent(CBN_SELCHANGE);
}

/// The top-level window that the combo box stands in.
HWND ComboBox::dialogWindow() const {
    HWND top = window;
    while (GetWindowLongW(top, GWL_STYLE) & static_cast<LONG>(WS_CHILD)) top = GetParent(top);
    return top;
}

void ComboBox::open() {
    if (dropped_ || !enabled()) return;
    tellParent(CBN_DROPDOWN);  // often fills the list
    dropped_ = true;
    beforeDrop_ = current();
    const RECT area = droppedRect();
    // Owned only while it is seen: the entries must outlive the dialog's other windows when it closes.
    SetWindowLongPtrW(list_, GWLP_HWNDPARENT, reinterpret_cast<LONG_PTR>(dialogWindow()));
    SetWindowPos(list_, HWND_TOPMOST, area.left, area.top, area.right - area.left, area.bottom - area.top,
                 SWP_SHOWWINDOW | SWP_NOACTIVATE);
    if (beforeDrop_ >= 0) list(LB_SETCARETINDEX, static_cast<WPARAM>(beforeDrop_));
    SetCapture(list_);
    redraw();
}

void ComboBox::close(bool decided) {
    if (!dropped_) return;
    dropped_ = false;
    if (GetCapture() == list_) ReleaseCapture();
    ShowWindow(list_, SW_HIDE);
    SetWindowLongPtrW(list_, GWLP_HWNDPARENT, 0);
    const int chosen = current();
    if (decided) {
        if (chosen >= 0) showSelection();
    } else if (chosen != beforeDrop_) {
        list(LB_SETCURSEL, static_cast<WPARAM>(beforeDrop_));
    }
    redraw();
    tellParent(decided ? CBN_SELENDOK : CBN_SELENDCANCEL);
    tellParent(CBN_CLOSEUP);
    if (decided && chosen != beforeDrop_) tellParent(CBN_SELCHANGE);
}

bool ComboBox::keyDown(WPARAM key) {
    const int index = current();
    const int last = static_cast<int>(list(LB_GETCOUNT)) - 1;
    const bool alt = GetKeyState(VK_MENU) < 0;
    switch (key) {
        case VK_F4:
            dropped_ ? close(true) : open();
            return true;
        case VK_RETURN:
            close(true);
            return true;
        case VK_ESCAPE:
            close(false);
            return true;
        case VK_UP:
        case VK_DOWN:
            if (alt) {
                dropped_ ? close(true) : open();
            } else {
                selectByPerson(std::clamp(index + (key == VK_UP ? -1 : 1), 0, std::max(last, 0)));
            }
            return true;
        case VK_LEFT:
            selectByPerson(std::max(index - 1, 0));
            return true;
        case VK_RIGHT:
            selectByPerson(std::min(index + 1, last));
            return true;
        case VK_PRIOR:
            selectByPerson(std::max(index - kFewestRows, 0));
            return true;
        case VK_NEXT:
            selectByPerson(std::min(std::max(index, 0) + kFewestRows, last));
            return true;
        case VK_HOME:
            selectByPerson(0);
            return true;
        case VK_END:
            selectByPerson(last);
            return true;
        default:
            return false;
    }
}

// --- the parts

void ComboBox::editChanged() {
    if (silent_) return;
    const int length = GetWindowTextLengthW(edit_);
    std::u16string typed(static_cast<std::size_t>(length), u'\0');
    GetWindowTextW(edit_, typed.data(), length + 1);
    // The list's selection is the entry that stands in the box, if there is one.
    list(LB_SETCURSEL, static_cast<WPARAM>(list(LB_FINDSTRINGEXACT, static_cast<WPARAM>(-1),
                                                reinterpret_cast<LPARAM>(typed.c_str()))));
    tellParent(CBN_EDITCHANGE);
}

LRESULT ComboBox::fromPart(WORD id, WORD code) {
    if (id == kComboListId) {
        if (code == kListPicked || code == kListDismissed) close(code == kListPicked);
        return 0;
    }
    switch (code) {
        case EN_SETFOCUS:
            focusChanged(true);
            break;
        case EN_KILLFOCUS:
            focusChanged(false);
            break;
        case EN_UPDATE:
            if (!silent_) tellParent(CBN_EDITUPDATE);
            break;
        case EN_CHANGE:
            editChanged();
            break;
        default:
            break;
    }
    return 0;
}

void ComboBox::focusChanged(bool gained) {
    if (gained == hasFocus_) return;
    search_ = {};
    hasFocus_ = gained;
    if (!gained) close(true);
    redraw();
    tellParent(gained ? CBN_SETFOCUS : CBN_KILLFOCUS);
}

LRESULT ComboBox::information(COMBOBOXINFO& answer) const {
    const QRect field = fieldRect();
    const QRect all = client();
    const QRect button = rightToLeft()
                             ? QRect(0, 0, field.left(), all.height())
                             : QRect(field.right() + 1, 0, all.width() - field.right() - 1, all.height());
    answer.rcItem = counted(field);
    answer.rcButton = counted(button);
    answer.stateButton = dropped_ ? 8 : 0;
    answer.hwndCombo = window;
    answer.hwndItem = edit_;
    answer.hwndList = list_;
    return TRUE;
}

/// The window's text is what the field shows.
LRESULT ComboBox::text(UINT message, WPARAM wParam, LPARAM lParam) {
    if (edit_) {
        silent_ = true;
        const LRESULT result = SendMessageW(edit_, message, wParam, lParam);
        silent_ = false;
        return result;
    }
    if (message == WM_SETTEXT) return CB_ERR;
    const std::u16string shownText = entryText(current());
    if (message == WM_GETTEXTLENGTH) return static_cast<LRESULT>(shownText.size());
    if (wParam == 0 || !lParam) return 0;
    const std::size_t copied = std::min<std::size_t>(shownText.size(), wParam - 1);
    auto* buffer = reinterpret_cast<LPWSTR>(lParam);
    std::copy_n(shownText.data(), copied, buffer);
    buffer[copied] = 0;
    return static_cast<LRESULT>(copied);
}

std::optional<LRESULT> ComboBox::answerProgram(UINT message, WPARAM wParam, LPARAM lParam) {
    for (const ListMessage& entry : kListMessages) {
        if (entry.combo != message) continue;
        const int before = entry.changes ? current() : 0;
        const LRESULT result = list(entry.list, wParam, lParam);
        if (entry.changes) redraw();
        if (entry.changes && edit_ && before >= 0 && current() < 0) showSelection();
        return result;
    }
    switch (message) {
        case CB_RESETCONTENT:
            list(LB_RESETCONTENT);
            showSelection();
            return 0;
        case CB_SETCURSEL:
            return select(static_cast<int>(wParam));
        case CB_SELECTSTRING: {
            const LRESULT found = list(LB_FINDSTRING, wParam, lParam);
            return found < 0 ? CB_ERR : select(static_cast<int>(found));
        }
        case CB_LIMITTEXT:
            return edit_ ? (SendMessageW(edit_, EM_LIMITTEXT, wParam, 0), TRUE) : TRUE;
        case CB_GETEDITSEL:
            return edit_ ? SendMessageW(edit_, EM_GETSEL, wParam, lParam) : CB_ERR;
        case CB_SETEDITSEL: {
            if (!edit_) return CB_ERR;
            const auto end = static_cast<SHORT>(HIWORD(static_cast<WPARAM>(lParam)));
            SendMessageW(edit_, EM_SETSEL,
                         static_cast<WPARAM>(static_cast<SHORT>(LOWORD(static_cast<WPARAM>(lParam)))), end);
            return TRUE;
        }
        case CB_SHOWDROPDOWN:
            wParam ? open() : close(false);
            return TRUE;
        case CB_GETDROPPEDSTATE:
            return dropped_;
        case CB_GETDROPPEDCONTROLRECT:
            *reinterpret_cast<RECT*>(lParam) = droppedRect();
            return TRUE;
        case CB_GETDROPPEDWIDTH:
            return std::max(client().width(), droppedWidth_);
        case CB_SETDROPPEDWIDTH:
            droppedWidth_ = static_cast<int>(wParam);
            return std::max(client().width(), droppedWidth_);
        case CB_GETITEMHEIGHT:
            return static_cast<int>(wParam) == -1 ? fieldHeight_ : list(LB_GETITEMHEIGHT, wParam);
        case CB_SETITEMHEIGHT:
            if (static_cast<int>(wParam) != -1) return list(LB_SETITEMHEIGHT, wParam, lParam);
            fieldHeight_ = static_cast<int>(lParam);
            fixedField_ = true;
            fitHeight();
            return 0;
        case CB_GETCOMBOBOXINFO:
            return information(*reinterpret_cast<COMBOBOXINFO*>(lParam));
        default:
            return std::nullopt;
    }
}

LRESULT ComboBox::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    if (const auto result = answerProgram(message, wParam, lParam)) return *result;
    switch (message) {
        case WM_CREATE:
            create(*reinterpret_cast<const CREATESTRUCTW*>(lParam));
            return 0;
        case WM_DESTROY:
            if (list_) DestroyWindow(list_);
            list_ = nullptr;
            return 0;
        case WM_WINDOWPOSCHANGING: {
            auto& position = *reinterpret_cast<WINDOWPOS*>(lParam);
            if (!(position.flags & SWP_NOSIZE) && fieldHeight_ > 0) {
                if (position.cy > closedHeight()) droppedHeight_ = position.cy;
                position.cy = closedHeight();
            }
            return 0;
        }
        case WM_SIZE:
            placeEdit();
            redraw();
            return 0;
        case WM_GETTEXT:
        case WM_GETTEXTLENGTH:
        case WM_SETTEXT:
            return text(message, wParam, lParam);
        case WM_ENABLE:
            if (edit_) EnableWindow(edit_, wParam != 0);
            if (!wParam) close(false);
            redraw();
            return 0;
        case WM_GETDLGCODE: {
            const auto* key = reinterpret_cast<const MSG*>(lParam);
            const bool closes = dropped_ && key && key->message == WM_KEYDOWN &&
                                (key->wParam == VK_RETURN || key->wParam == VK_ESCAPE);
            return DLGC_WANTARROWS | DLGC_WANTCHARS | (closes ? DLGC_WANTMESSAGE : 0);
        }
        case WM_COMMAND:
            return fromPart(LOWORD(wParam), HIWORD(wParam));
        case WM_DRAWITEM:
            SendMessageW(GetParent(window), WM_DRAWITEM,
                         reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)->CtlID, lParam);
            return TRUE;
        case WM_MEASUREITEM:
        case WM_COMPAREITEM:
        case WM_DELETEITEM:
        case WM_CTLCOLORLISTBOX:
        case WM_CTLCOLOREDIT:
            return SendMessageW(GetParent(window), message, wParam, lParam);
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            SetFocus(edit_ ? edit_ : window);
            dropped_ ? close(false) : open();
            return 0;
        case WM_MOUSEWHEEL:
            if (!dropped_) keyDown(static_cast<SHORT>(HIWORD(wParam)) > 0 ? VK_UP : VK_DOWN);
            return dropped_ ? list(message, wParam, lParam) : 0;
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            if (keyDown(wParam)) return 0;
            return Control::answer(message, wParam, lParam);
        case WM_CHAR: {
            if (wParam < 0x20) return 0;
            const auto [start, mayStay] = search_.add(static_cast<char16_t>(wParam));
            selectByPerson(
                static_cast<int>(list(LB_FINDSTRING, static_cast<WPARAM>(mayStay ? current() - 1 : current()),
                                      reinterpret_cast<LPARAM>(start.c_str()))));
            return 0;
        }
        case WM_SETFOCUS:
            if (edit_) {
                SetFocus(edit_);
            } else {
                focusChanged(true);
            }
            return 0;
        case WM_KILLFOCUS:
            if (!edit_) focusChanged(false);
            return 0;
        default:
            return Control::answer(message, wParam, lParam);
    }
}

// --- painting

void ComboBox::paint(HDC context) {
    fillBackground(context, WM_CTLCOLORBTN, COLOR_BTNFACE);
    const QRect field = fieldRect();
    const std::u16string words = ownerDrawn() || edit_ ? std::u16string() : entryText(current());
    paintStyled(context, [&](QPainter& painter, QStyle& style) {
        QStyleOptionComboBox option;
        prepare(option, client());
        option.editable = editable() || ownerDrawn();
        option.frame = true;
        if (hasFocus_) option.state |= QStyle::State_HasFocus | QStyle::State_KeyboardFocusChange;
        if (dropped_) option.state |= QStyle::State_On;
        style.drawComplexControl(QStyle::CC_ComboBox, &option, &painter);
        if (words.empty()) return;
        painter.setPen(
            palette().color(enabled() ? QPalette::Active : QPalette::Disabled, QPalette::ButtonText));
        drawLine(painter, field.adjusted(2, 0, -2, 0), font(), words, rightToLeft());
    });
    if (!ownerDrawn() || edit_) return;
    DRAWITEMSTRUCT item{};
    item.CtlType = ODT_COMBOBOX;
    item.CtlID = static_cast<UINT>(GetDlgCtrlID(window));
    item.itemID = static_cast<UINT>(current());
    item.itemAction = ODA_DRAWENTIRE;
    item.itemState = ODS_COMBOBOXEDIT | (hasFocus_ && !dropped_ ? ODS_FOCUS | ODS_SELECTED : 0) |
                     (enabled() ? 0 : ODS_DISABLED);
    item.hwndItem = window;
    item.hDC = context;
    item.rcItem = counted(field);
    item.itemData = current() < 0 ? 0 : static_cast<ULONG_PTR>(list(LB_GETITEMDATA, item.itemID));
    const int saved = SaveDC(context);
    if (fontHandle()) SelectObject(context, fontHandle());
    IntersectClipRect(context, item.rcItem.left, item.rcItem.top, item.rcItem.right, item.rcItem.bottom);
    SendMessageW(GetParent(window), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
    RestoreDC(context, saved);
}

}  // namespace

void registerComboBoxes() {
    registerControl<ComboBox>(u"ComboBox");
}

}  // namespace platform::controls

PLATFORM_API BOOL GetComboBoxInfo(HWND combo, COMBOBOXINFO* information) {
    return information &&
           SendMessageW(combo, CB_GETCOMBOBOXINFO, 0, reinterpret_cast<LPARAM>(information)) == TRUE;
}
