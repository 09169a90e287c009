// The field of a combo box: its height, the edit box in it, how it looks.
#include "controls/combo_box.h"

#include <algorithm>

#include <QPainter>
#include <QStyleOption>

namespace platform::controls {

/// The height of the field and of the list's rows, as the font or the owner has them.
void ComboBox::measureItems() {
    fieldHeight_ = textSize(font(), {}).height() + draw::scaled(2);
    if (!ownerDrawn()) return;
    // Index -1 stands for the field and 0 for a row. The usual height goes in with the question,
    // so a parent that leaves the message alone gets just that.
    const auto ask = [&](int index, int usual) {
        const auto id = static_cast<UINT>(GetDlgCtrlID(window));
        MEASUREITEMSTRUCT question{
            ODT_COMBOBOX, id, static_cast<UINT>(index), 0, static_cast<UINT>(usual), 0};
        SendMessageW(GetParent(window), WM_MEASUREITEM, id, reinterpret_cast<LPARAM>(&question));
        // The height is unsigned, so a parent that writes -1 ends at the cap of 500 too.
        return static_cast<int>(std::min(question.itemHeight, 500U));
    };
    const int field = ask(-1, fieldHeight_);
    // Rows of one fixed height need a single question. With any other owner-drawn style the rows
    // are not asked for here.
    if (has(CBS_OWNERDRAWFIXED)) {
        list(LB_SETITEMHEIGHT, 0, 0);  // as the font has it
        // The reset above must come first: otherwise, after a second change of font, the parent
        // would be offered its own earlier answer as the usual height.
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
    // Last, because the edit box gets its place from the client area, which has just changed.
    placeEdit();
}

// The list and the edit box take the font first, because measureItems() reads the row height from
// the list. They are told not to redraw by themselves.
void ComboBox::fontChanged() {
    for (const HWND part : {list_, edit_}) {
        if (part) SendMessageW(part, WM_SETFONT, reinterpret_cast<WPARAM>(fontHandle()), FALSE);
    }
    measureItems();
    fitHeight();
}

// The style decides where the field lies. The option is marked editable for owner-drawn boxes just
// as in paint(), so that the place computed here matches what is drawn there. The inset of 2 keeps
// the field off the outer edge, whatever the style answers.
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
    // fieldRect() speaks of places as seen, while MoveWindow wants them as the window counts them.
    const RECT field = counted(fieldRect());
    MoveWindow(edit_, field.left, field.top, field.right - field.left, field.bottom - field.top, TRUE);
}

std::u16string ComboBox::editText() const {
    const int length = GetWindowTextLengthW(edit_);
    // The terminating zero lands on the string's own, hence length + 1 below.
    std::u16string text(static_cast<std::size_t>(length), u'\0');
    GetWindowTextW(edit_, text.data(), length + 1);
    return text;
}

void ComboBox::editChanged() {
    // Set while showText() or text() writes into the edit box. Without this check such a write
    // would be reported to the parent as typing.
    if (silent_) return;
    ownText_ = editText();
    // The list's selection is the entry that stands in the box, if there is one.
    list(LB_SETCURSEL, static_cast<WPARAM>(list(LB_FINDSTRINGEXACT, static_cast<WPARAM>(-1),
                                                reinterpret_cast<LPARAM>(ownText_.c_str()))));
    tellParent(CBN_EDITCHANGE);
}

LRESULT ComboBox::information(COMBOBOXINFO& answer) const {
    const QRect field = fieldRect();
    const QRect all = client();
    // The button is what the field leaves free at its far side. With a width of 100 and a field
    // from 2 to 81, it starts at 82 and is 100 - 81 - 1 = 18 wide.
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
        // A new text makes the edit box send its change notification before SendMessageW returns,
        // so the flag has to cover the whole call.
        silent_ = true;
        const LRESULT result = SendMessageW(edit_, message, wParam, lParam);
        silent_ = false;
        return result;
    }
    // Without an edit box the text is that of the selected entry and cannot be set from outside.
    if (message == WM_SETTEXT) return CB_ERR;
    const std::u16string shownText = entryText(current());
    if (message == WM_GETTEXTLENGTH) return static_cast<LRESULT>(shownText.size());
    if (wParam == 0 || !lParam) return 0;
    // wParam counts the terminating zero: room for 5 takes 4 characters of a longer entry, and 4
    // is the answer.
    const std::size_t copied = std::min<std::size_t>(shownText.size(), wParam - 1);
    auto* buffer = reinterpret_cast<LPWSTR>(lParam);
    std::copy_n(shownText.data(), copied, buffer);
    buffer[copied] = 0;
    return static_cast<LRESULT>(copied);
}

std::optional<LRESULT> ComboBox::answerField(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_GETTEXT:
        case WM_GETTEXTLENGTH:
        case WM_SETTEXT:
            return text(message, wParam, lParam);
        case CB_LIMITTEXT:
            return edit_ ? (SendMessageW(edit_, EM_LIMITTEXT, wParam, 0), TRUE) : TRUE;
        case CB_SETEDITSEL: {
            if (!edit_) return CB_ERR;
            // Both ends are signed 16-bit halves. An lParam of 0xFFFF0000 gives start 0 and end
            // -1, which the edit box takes as everything; without the casts the end would be
            // 65535.
            const auto end = static_cast<SHORT>(HIWORD(static_cast<WPARAM>(lParam)));
            SendMessageW(edit_, EM_SETSEL,
                         static_cast<WPARAM>(static_cast<SHORT>(LOWORD(static_cast<WPARAM>(lParam)))), end);
            return TRUE;
        }
        case CB_GETCOMBOBOXINFO:
            return information(*reinterpret_cast<COMBOBOXINFO*>(lParam));
        default:
            return std::nullopt;
    }
}

// --- painting

void ComboBox::paint(HDC context) {
    fillBackground(context, WM_CTLCOLORBTN, COLOR_BTNFACE);
    const QRect field = fieldRect();
    // An edit box shows its own text, and an owner draws its own entry; only a plain list-only box
    // has words to draw here.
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
    // While the list is open, the field is drawn without focus and selection.
    item.itemState = ODS_COMBOBOXEDIT | (hasFocus_ && !dropped_ ? ODS_FOCUS | ODS_SELECTED : 0) |
                     (enabled() ? 0 : ODS_DISABLED);
    item.hwndItem = window;
    item.hDC = context;
    item.rcItem = counted(field);
    // With nothing selected, itemID is -1 as an unsigned number, and there is no entry whose data
    // could be asked for.
    item.itemData = current() < 0 ? 0 : static_cast<ULONG_PTR>(list(LB_GETITEMDATA, item.itemID));
    // The parent draws into the same context. Saving it undoes the font, the clipping and whatever
    // the parent sets, and the clipping keeps its drawing inside the field.
    const int saved = SaveDC(context);
    if (fontHandle()) SelectObject(context, fontHandle());
    IntersectClipRect(context, item.rcItem.left, item.rcItem.top, item.rcItem.right, item.rcItem.bottom);
    SendMessageW(GetParent(window), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
    RestoreDC(context, saved);
}

}  // namespace platform::controls
