#include "sheets/value_editor.h"

#include <algorithm>
#include <utility>

#include <QPainter>

#include "controls/look.h"
#include "kernel/system_texts.h"
#include "kernel/text.h"
#include "sheets/pages.h"

namespace platform::sheets {

namespace {

enum Id : int {
    Value = 2000,
    Buddy,
    Unit,
    Push,
    CheckBox,
    ExtCheck,
    ExtPush,
    FirstState = 2100,
    FirstMark = 2150,
    LastMark = 2199
};
constexpr draw::Pixels kSignSize{13};

/// A number is selected by a click where nobody typed since the keyboard came. The next click sets the caret.
LRESULT CALLBACK boxProcedure(HWND box, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_LBUTTONDOWN && !SendMessageW(box, EM_GETMODIFY, 0, 0))
        PostMessageW(box, EM_SETSEL, 0, -1);
    if (message == WM_LBUTTONUP || message == WM_KILLFOCUS)
        SendMessageW(box, EM_SETMODIFY, message == WM_LBUTTONUP, 0);
    const auto own = reinterpret_cast<WNDPROC>(GetClassLongPtrW(box, GCLP_WNDPROC));
    return CallWindowProcW(own, box, message, wParam, lParam);
}

}  // namespace

int ValueEditor::units(int horizontal) const {
    RECT area{0, 0, horizontal, 0};
    MapDialogRect(page_, &area);
    return area.right;
}

int ValueEditor::lines(int vertical) const {
    RECT area{0, 0, 0, vertical};
    MapDialogRect(page_, &area);
    return area.bottom;
}

HWND ValueEditor::add(LPCWSTR windowClass, const std::u16string& text, DWORD style, int id,
                      const RECT& place) {
    const DWORD usable = changeable_ ? 0 : WS_DISABLED;
    const HWND control =
        CreateWindowExW(0, windowClass, text.c_str(), WS_CHILD | WS_VISIBLE | usable | style, place.left,
                        place.top, place.right - place.left, place.bottom - place.top, page_,
                        reinterpret_cast<HMENU>(static_cast<std::intptr_t>(id)), nullptr, nullptr);
    SendMessageW(control, WM_SETFONT, static_cast<WPARAM>(SendMessageW(page_, WM_GETFONT, 0, 0)), FALSE);
    // The tab key comes here from the tree, which is the first, and goes on to the buttons of the page.
    SetWindowPos(control, controls_.empty() ? GetWindow(page_, GW_CHILD) : controls_.back(), 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    controls_.push_back(control);
    return control;
}

void ValueEditor::clear() {
    for (const HWND control : controls_) DestroyWindow(control);
    controls_.clear();
    entries_.clear();
    value_ = nullptr;
}

/// All that decides which controls there are and what they offer, but not the value and the marks.
std::u16string ValueEditor::fingerprint(const RECT& area) const {
    if (!item_) return {};
    std::u16string result;
    const auto note = [&](auto value) { result += toUtf16(std::to_string(value)) + u';'; };
    note(reinterpret_cast<std::uintptr_t>(item_));
    for (const LONG side : {area.left, area.top, area.right, area.bottom}) note(side);
    note(changeable_);
    note(item_->Flags & (OPTIF_EXT_HIDE | OPTIF_EXT_DISABLED | OPTIF_EXT_IS_EXTPUSH));
    note(reinterpret_cast<std::uintptr_t>(item_->pExtPush));
    if (!item_->pOptType) return result;
    note(item_->pOptType->Type);
    for (int index = 0; index < item_->pOptType->Count; ++index) {
        note(item_->pOptType->pOptParam[index].Flags & (OPTPF_HIDE | OPTPF_DISABLED));
        result += texts_.option(*item_, index) + u';';
    }
    return result;
}

void ValueEditor::show(OPTITEM* item, const ItemTexts& texts, const RECT& area, bool changeable) {
    // What a choice changes beside the value mustn't take the keyboard away from it.
    const HWND focus = std::exchange(item_, item) == item ? GetFocus() : nullptr;
    const int focused = std::ranges::find(controls_, focus) != controls_.end() ? GetDlgCtrlID(focus) : 0;
    texts_ = texts;
    const bool blocked = item && ((item->Flags & OPTIF_DISABLED) ||
                                  (item->pOptType && (item->pOptType->Flags & OPTTF_TYPE_DISABLED)));
    changeable_ = changeable && !blocked;
    std::u16string wanted = fingerprint(area);
    if (wanted == shown_) {
        refresh();
        return;
    }
    shown_ = std::move(wanted);
    filling_ = true;
    clear();
    if (item && item->pOptType) {
        RECT left = area;
        const bool extended = item->pExtChkBox && !(item->Flags & OPTIF_EXT_HIDE);
        if (extended) left.right -= units(84);
        showValue(left);
        if (extended) showExtension({left.right + units(6), area.top, area.right, area.bottom});
    }
    filling_ = false;
    refresh();
    if (!focused) return;
    const HWND again = GetDlgItem(page_, focused);
    SetFocus(again ? again : value_);
}

// --- the kinds of value

void ValueEditor::showValue(const RECT& area) {
    switch (item_->pOptType->Type) {
        case TVOT_2STATES:
        case TVOT_3STATES:
            return showStates(area);
        case TVOT_LISTBOX:
        case TVOT_COMBOBOX:
            return showChoice(area);
        case TVOT_UDARROW:
        case TVOT_TRACKBAR:
        case TVOT_SCROLLBAR:
            return showNumber(area);
        case TVOT_EDITBOX:
            return showText(area);
        case TVOT_CHKBOX: {
            const std::u16string own = texts_.option(*item_, 0);
            value_ = add(u"Button", own.empty() ? texts_.name(*item_) : own, BS_AUTOCHECKBOX | WS_TABSTOP,
                         CheckBox, {area.left, area.top, area.right, area.top + lines(10)});
            return;
        }
        case TVOT_PUSHBUTTON:
            value_ = add(u"Button", texts_.name(*item_) + u"...", BS_PUSHBUTTON | WS_TABSTOP, Push,
                         {area.left, area.top, area.left + units(90), area.top + lines(14)});
            return;
        default:
            return;
    }
}

void ValueEditor::showStates(const RECT& area) {
    const int count = std::min<int>(item_->pOptType->Count, item_->pOptType->Type == TVOT_2STATES ? 2 : 3);
    for (int index = 0; index < count; ++index) {
        const BYTE flags = item_->pOptType->pOptParam[index].Flags;
        if (flags & OPTPF_HIDE) continue;
        const int place = static_cast<int>(entries_.size());
        const int top = area.top + place * lines(13);
        const std::u16string words = texts_.option(*item_, index);
        const auto font = reinterpret_cast<HFONT>(SendMessageW(page_, WM_GETFONT, 0, 0));
        const LONG width = controls::textSize(controls::fontOf(font), words).width() + units(16);
        const LONG right = std::min<LONG>(area.left + width, area.right - kSignSize);
        const HWND button =
            add(u"Button", words, BS_AUTORADIOBUTTON | (place == 0 ? WS_GROUP | WS_TABSTOP : 0),
                FirstState + place, {area.left, top, right, top + lines(11)});
        add(u"Static", {}, SS_OWNERDRAW, FirstMark + place, {right, top, right + kSignSize, top + lines(11)});
        if (flags & OPTPF_DISABLED) EnableWindow(button, FALSE);
        if (!value_) value_ = button;
        entries_.push_back(index);
    }
}

void ValueEditor::showChoice(const RECT& area) {
    const bool list = item_->pOptType->Type == TVOT_LISTBOX;
    RECT place = area;
    place.right = std::min<LONG>(place.right, area.left + units(170));
    value_ = list
                 ? add(u"ListBox", {},
                       LBS_NOTIFY | LBS_OWNERDRAWFIXED | LBS_HASSTRINGS | WS_BORDER | WS_VSCROLL | WS_TABSTOP,
                       Value, place)
                 : add(u"ComboBox", {},
                       CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS | WS_VSCROLL | WS_TABSTOP,
                       Value, place);
    for (int index = 0; index < item_->pOptType->Count; ++index) {
        if (item_->pOptType->pOptParam[index].Flags & OPTPF_HIDE) continue;
        SendMessageW(value_, list ? LB_ADDSTRING : CB_ADDSTRING, 0,
                     reinterpret_cast<LPARAM>(texts_.option(*item_, index).c_str()));
        entries_.push_back(index);
    }
}

void ValueEditor::showNumber(const RECT& area) {
    const Range range = rangeOf(*item_);
    const int height = lines(13);
    const bool spin = item_->pOptType->Type == TVOT_UDARROW;
    const int boxLeft = spin ? area.left : area.left + units(110);
    const RECT box{boxLeft, area.top, boxLeft + units(40), area.top + height};
    if (item_->pOptType->Type == TVOT_TRACKBAR) {
        value_ = add(TRACKBAR_CLASSW, {}, WS_TABSTOP | TBS_NOTICKS, Value,
                     {area.left, area.top, boxLeft - units(5), area.top + height});
        SendMessageW(value_, TBM_SETRANGEMIN, FALSE, range.low);
        SendMessageW(value_, TBM_SETRANGEMAX, FALSE, range.high);
    } else if (!spin) {
        value_ = add(u"ScrollBar", {}, SBS_HORZ | WS_TABSTOP, Value,
                     {area.left, area.top + 2, boxLeft - units(5), area.top + height - 2});
        const SCROLLINFO information{
            sizeof information, SIF_RANGE | SIF_PAGE, range.low, range.high, 1, 0, 0};
        SetScrollInfo(value_, SB_CTL, &information, FALSE);
    }
    const HWND typed = add(
        u"Edit", {}, WS_BORDER | ES_AUTOHSCROLL | (range.low >= 0 ? ES_NUMBER : 0) | WS_TABSTOP, Buddy, box);
    SetWindowLongPtrW(typed, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(&boxProcedure));
    if (spin) {
        value_ = typed;
        const HWND arrows = add(
            UPDOWN_CLASSW, {}, UDS_ALIGNRIGHT | UDS_ARROWKEYS | UDS_SETBUDDYINT | UDS_NOTHOUSANDS, Value, {});
        SendMessageW(arrows, UDM_SETBUDDY, reinterpret_cast<WPARAM>(typed), 0);
        SendMessageW(arrows, UDM_SETRANGE32, static_cast<WPARAM>(range.low), range.high);
    }
    std::u16string unit = texts_.option(*item_, 0);
    const auto number = [](LONG value) { return toUtf16(std::to_string(value)); };
    unit += (unit.empty() ? u"(" : u"  (") + number(range.low) + u"\u2013" + number(range.high) + u")";
    add(u"Static", unit, SS_CENTERIMAGE, Unit, {box.right + units(4), box.top, area.right, box.bottom});
}

void ValueEditor::showText(const RECT& area) {
    const RECT box{area.left, area.top, std::min<LONG>(area.right, area.left + units(140)),
                   area.top + lines(13)};
    value_ = add(u"Edit", {}, WS_BORDER | ES_AUTOHSCROLL | WS_TABSTOP, Value, box);
    SendMessageW(value_, EM_LIMITTEXT, std::max<std::size_t>(textRoom(*item_).size(), 2) - 1, 0);
    const std::u16string unit = texts_.option(*item_, 0);
    if (!unit.empty())
        add(u"Static", unit, SS_CENTERIMAGE, Unit, {box.right + units(4), box.top, area.right, box.bottom});
}

void ValueEditor::showExtension(const RECT& area) {
    const bool push = (item_->Flags & OPTIF_EXT_IS_EXTPUSH) != 0;
    const HINSTANCE module = texts_.moduleOf(*item_);
    HWND control = nullptr;
    if (push) {
        std::u16string title = textOf(module, item_->pExtPush->pTitle);
        if (!(item_->pExtPush->Flags & EPF_NO_DOT_DOT_DOT) && !title.ends_with(u"...")) title += u"...";
        control = add(u"Button", title, BS_PUSHBUTTON | WS_TABSTOP | WS_GROUP, ExtPush,
                      {area.left, area.top, area.right, area.top + lines(14)});
    } else {
        control =
            add(u"Button", textOf(module, item_->pExtChkBox->pTitle), BS_AUTOCHECKBOX | WS_TABSTOP | WS_GROUP,
                ExtCheck, {area.left, area.top, area.right, area.top + lines(13)});
    }
    if (item_->Flags & OPTIF_EXT_DISABLED) EnableWindow(control, FALSE);
}

// --- both ways

void ValueEditor::refresh() {
    typing_ = false;
    if (!item_ || !item_->pOptType) return;
    filling_ = true;
    const auto found = std::find(entries_.begin(), entries_.end(), isChoice(*item_) ? item_->Sel : -1);
    const int entry = found == entries_.end() ? -1 : static_cast<int>(found - entries_.begin());
    switch (item_->pOptType->Type) {
        case TVOT_2STATES:
        case TVOT_3STATES:
            for (int index = 0; index < static_cast<int>(entries_.size()); ++index)
                CheckDlgButton(page_, FirstState + index, index == entry);
            break;
        case TVOT_LISTBOX:
            SendMessageW(value_, LB_SETCURSEL, static_cast<WPARAM>(entry), 0);
            break;
        case TVOT_COMBOBOX:
            SendMessageW(value_, CB_SETCURSEL, static_cast<WPARAM>(entry), 0);
            break;
        case TVOT_CHKBOX:
            CheckDlgButton(page_, CheckBox, item_->Sel ? BST_CHECKED : BST_UNCHECKED);
            break;
        case TVOT_UDARROW:
        case TVOT_TRACKBAR:
        case TVOT_SCROLLBAR:
            if (GetDlgItemInt(page_, Buddy, nullptr, TRUE) != static_cast<UINT>(item_->Sel) ||
                GetWindowTextLengthW(GetDlgItem(page_, Buddy)) == 0) {
                SetDlgItemInt(page_, Buddy, static_cast<UINT>(item_->Sel), TRUE);
            }
            if (item_->pOptType->Type == TVOT_TRACKBAR) SendMessageW(value_, TBM_SETPOS, TRUE, item_->Sel);
            if (item_->pOptType->Type == TVOT_SCROLLBAR) SetScrollPos(value_, SB_CTL, item_->Sel, TRUE);
            break;
        case TVOT_EDITBOX:
            if (controls::shown(valueOf(*item_).text) != controls::shown(textOfControl()))
                SetWindowTextW(value_, valueOf(*item_).text.c_str());
            break;
        default:
            break;
    }
    if (GetDlgItem(page_, ExtCheck))
        CheckDlgButton(page_, ExtCheck, item_->Flags & OPTIF_ECB_CHECKED ? BST_CHECKED : BST_UNCHECKED);
    for (const HWND control : controls_) InvalidateRect(control, nullptr, TRUE);
    filling_ = false;
}

std::u16string ValueEditor::textOfControl() const {
    std::u16string text(static_cast<std::size_t>(GetWindowTextLengthW(value_)), u'\0');
    GetWindowTextW(value_, text.data(), static_cast<int>(text.size()) + 1);
    return text;
}

void ValueEditor::change(const ItemValue& value) {
    if (!(value == valueOf(*item_))) actions_.changed(value);
}

bool ValueEditor::takeNumber() {
    BOOL sound = FALSE;
    const auto number = static_cast<LONG>(GetDlgItemInt(page_, Buddy, &sound, TRUE));
    const Range range = rangeOf(*item_);
    if (!sound || number < range.low || number > range.high) return false;
    typing_ = false;
    ItemValue value = valueOf(*item_);
    value.selection = number;
    change(value);
    return true;
}

bool ValueEditor::takeTyped() {
    if (!isText(*item_)) return takeNumber();
    typing_ = false;
    ItemValue value = valueOf(*item_);
    value.text = textOfControl();
    change(value);
    return true;
}

/// What is typed counts when its box is left: half of it isn't meant yet, and might be corrected.
void ValueEditor::hearBox(HWND box, WORD code) {
    // It replaces what stands there, also after a click, which sets the caret.
    if (code == EN_SETFOCUS) PostMessageW(box, EM_SETSEL, 0, -1);
    if (code == EN_CHANGE && GetFocus() == box) {
        typing_ = true;
        actions_.typed();
    } else if (code == EN_CHANGE || (code == EN_KILLFOCUS && typing_)) {
        takeTyped();
    }
}

bool ValueEditor::finishTyping() {
    if (!typing_ || takeTyped()) return true;
    const HWND box = GetDlgItem(page_, Buddy);
    const Range range = rangeOf(*item_);
    const std::u16string message = systemText(
        u"%1: enter a number from %2 to %3.",
        {texts_.name(*item_), toUtf16(std::to_string(range.low)), toUtf16(std::to_string(range.high))});
    WCHAR title[200] = {};
    GetWindowTextW(GetParent(page_), title, static_cast<int>(std::size(title)));
    MessageBoxW(page_, message.c_str(), title, MB_OK | MB_ICONWARNING);
    SetFocus(box);
    SendMessageW(box, EM_SETSEL, 0, -1);
    return false;
}

void ValueEditor::choose(int entry) {
    if (entry < 0 || entry >= static_cast<int>(entries_.size())) return;
    const int option = entries_[static_cast<std::size_t>(entry)];
    if (item_->pOptType->pOptParam[option].Flags & OPTPF_DISABLED) {
        refresh();
        return;
    }
    ItemValue value = valueOf(*item_);
    value.selection = option;
    change(value);
}

bool ValueEditor::command(WORD id, WORD code) {
    if (id < Value || id > LastMark || !item_) return false;
    if (filling_) return true;
    ItemValue value = valueOf(*item_);
    if (id >= FirstState) {
        if (code == BN_CLICKED) choose(id - FirstState);
        return true;
    }
    switch (id) {
        case Value:
            if (isText(*item_)) hearBox(value_, code);
            if (item_->pOptType->Type == TVOT_LISTBOX && code == LBN_SELCHANGE)
                choose(static_cast<int>(SendMessageW(value_, LB_GETCURSEL, 0, 0)));
            if (item_->pOptType->Type == TVOT_COMBOBOX && code == CBN_SELCHANGE)
                choose(static_cast<int>(SendMessageW(value_, CB_GETCURSEL, 0, 0)));
            break;
        case Buddy:
            hearBox(GetDlgItem(page_, Buddy), code);
            break;
        case CheckBox:
            value.selection = IsDlgButtonChecked(page_, CheckBox) == BST_CHECKED;
            change(value);
            break;
        case ExtCheck:
            value.checked = IsDlgButtonChecked(page_, ExtCheck) == BST_CHECKED;
            change(value);
            break;
        case Push:
            if (code == BN_CLICKED) actions_.pushed();
            break;
        case ExtPush:
            if (code == BN_CLICKED) actions_.extPushed();
            break;
        default:
            break;
    }
    return true;
}

bool ValueEditor::scrolled(HWND control, WORD code, int thumb) {
    if (!item_ || !isNumber(*item_)) return false;
    if (control == GetDlgItem(page_, Value) && control != value_) return takeNumber();  // the box's arrows
    if (control != value_) return false;
    ItemValue value = valueOf(*item_);
    if (item_->pOptType->Type == TVOT_TRACKBAR) {
        value.selection = static_cast<LONG>(SendMessageW(value_, TBM_GETPOS, 0, 0));
    } else {
        const Range range = rangeOf(*item_);
        const LONG page = std::max<LONG>((range.high - range.low) / 10, 1);
        switch (code) {
            case SB_LINELEFT:
                --value.selection;
                break;
            case SB_LINERIGHT:
                ++value.selection;
                break;
            case SB_PAGELEFT:
                value.selection -= page;
                break;
            case SB_PAGERIGHT:
                value.selection += page;
                break;
            case SB_THUMBPOSITION:
            case SB_THUMBTRACK:
                value.selection = thumb;
                break;
            case SB_LEFT:
                value.selection = range.low;
                break;
            case SB_RIGHT:
                value.selection = range.high;
                break;
            default:
                break;
        }
        value.selection = std::clamp(value.selection, range.low, range.high);
    }
    change(value);
    return true;
}

// --- entries with their marks

bool ValueEditor::measure(MEASUREITEMSTRUCT& item) {
    if (item.CtlID != Value) return false;
    item.itemHeight = std::max<UINT>(item.itemHeight, static_cast<UINT>(kSignSize) + 3);
    return true;
}

/// The mark of a state stands behind its radio button.
void ValueEditor::drawMark(const DRAWITEMSTRUCT& item) const {
    FillRect(item.hDC, &item.rcItem, GetSysColorBrush(COLOR_BTNFACE));
    const std::size_t place = item.CtlID - FirstMark;
    if (place >= entries_.size()) return;
    const controls::Sign sign = signOf(item_->pOptType->pOptParam[entries_[place]].Flags);
    controls::paintStyled(item.hDC, [&](QPainter& painter, QStyle&) {
        controls::paintSign(
            painter, {0, 0, item.rcItem.right - item.rcItem.left, item.rcItem.bottom - item.rcItem.top},
            sign);
    });
}

bool ValueEditor::draw(const DRAWITEMSTRUCT& item) const {
    if (item_ && item.CtlID >= FirstMark && item.CtlID <= LastMark) {
        drawMark(item);
        return true;
    }
    if (item.CtlID != Value || !item_) return false;
    const bool changeable = !(item.itemState & ODS_DISABLED);
    // Only the control with the keyboard shows its choice brightly.
    const bool bright = changeable && (item.itemState & ODS_FOCUS);
    const auto& colours = controls::palette();
    const QColor ground = !(item.itemState & ODS_SELECTED) ? colours.color(QPalette::Base)
                          : bright                         ? colours.color(QPalette::Highlight)
                                   : colours.color(QPalette::Disabled, QPalette::Highlight);
    const int option = item.itemID < entries_.size() ? entries_[item.itemID] : -1;
    const BYTE flags = option < 0 ? BYTE{0} : item_->pOptType->pOptParam[option].Flags;
    const bool usable = changeable && !(flags & OPTPF_DISABLED);
    const bool mirrored = (GetWindowLongW(page_, GWL_EXSTYLE) & WS_EX_LAYOUTRTL) != 0;
    RECT client{};
    GetClientRect(item.hwndItem, &client);
    const RECT& place = item.rcItem;
    const int left = mirrored ? client.right - place.right : place.left;
    QRect area(left, place.top, place.right - place.left, place.bottom - place.top);
    const HFONT font = reinterpret_cast<HFONT>(SendMessageW(page_, WM_GETFONT, 0, 0));
    controls::paintStyled(item.hDC, [&](QPainter& painter, QStyle&) {
        painter.fillRect(area, ground);
        const controls::Sign sign = signOf(flags);
        if (sign != controls::Sign::None) {
            const int x = mirrored ? area.right() - 2 - kSignSize : area.left() + 3;
            controls::paintSign(
                painter, {x, area.top() + (area.height() - kSignSize) / 2, kSignSize, kSignSize}, sign);
            mirrored ? area.setRight(x - 1) : area.setLeft(x + kSignSize + 1);
        }
        painter.setPen(colours.color(usable ? QPalette::Active : QPalette::Disabled,
                                     bright && usable ? QPalette::HighlightedText : QPalette::Text));
        controls::drawLine(painter, area.adjusted(3, 0, -3, 0), controls::fontOf(font),
                           texts_.option(*item_, option), mirrored);
    });
    return true;
}

}  // namespace platform::sheets
