// List boxes, and the lists that drop down from combo boxes.
#include "controls/list_box.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include <QPainter>
#include <QStyleOption>

#include "controls/classes.h"
#include "controls/list_entries.h"
#include "controls/scrolled_control.h"
#include "kernel/text.h"

namespace platform::controls {

namespace {

constexpr int kFrame = 1;
constexpr draw::Pixels kMargin{3};
constexpr DWORD kOwnerDrawn = LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE;
constexpr DWORD kSeveral = LBS_MULTIPLESEL | LBS_EXTENDEDSEL;

class ListBox final : public ScrolledControl {
public:
    explicit ListBox(HWND window) : ScrolledControl(window) {}
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    // What programs ask and tell; null: the message is about something else.
    std::optional<LRESULT> answerEntries(UINT message, WPARAM wParam, LPARAM lParam);
    std::optional<LRESULT> answerSelection(UINT message, WPARAM wParam, LPARAM lParam);
    std::optional<LRESULT> answerPlaces(UINT message, WPARAM wParam, LPARAM lParam);

    // entries
    int count() const { return static_cast<int>(entries_.size()); }
    bool valid(WPARAM index) const { return index < entries_.size(); }
    bool hasTexts() const { return !has(kOwnerDrawn) || has(LBS_HASSTRINGS); }
    LRESULT insert(int index, LPARAM text);
    LRESULT add(LPARAM text);
    bool belongsBefore(const ListEntry& first, const ListEntry& second) const;
    LRESULT remove(WPARAM index);
    void clear();
    void forget(int index);
    LRESULT copyText(WPARAM index, LPARAM buffer) const;
    LRESULT find(WPARAM after, LPARAM text, Match match) const;

    // selection
    bool several() const { return has(kSeveral); }
    LRESULT selectOnly(int index);
    LRESULT selectOneOf(bool on, LPARAM index);
    LRESULT selectRange(int first, int last, bool on);
    LRESULT selectedEntries(WPARAM room, int* result) const;
    void pick(int index, bool extending, bool adding);
    bool keyDown(WPARAM key);
    void typed(char16_t character);

    // places
    int ownRowHeight() const;
    int rowHeight(int index) const;
    bool framed() const override { return combo_ || ScrolledControl::framed(); }
    bool barShown() const override {
        return (combo_ || (frame_ & WS_VSCROLL)) && (bar_.needed() || has(LBS_DISABLENOSCROLL));
    }
    bool takesMouse() const override { return !combo_; }
    QRect rowRect(int index) const;
    int rowAt(QPoint place, bool* outside = nullptr) const;
    int pageRows() const;
    void contentChanged();
    void showWholeRows();
    void show(int index);
    LRESULT fitRows(int pixels);

    // the outside
    HWND owner() const { return combo_ ? combo_ : GetParent(window); }
    UINT ownerId() const { return static_cast<UINT>(GetDlgCtrlID(combo_ ? combo_ : window)); }
    UINT kindForOwner() const { return combo_ ? ODT_COMBOBOX : ODT_LISTBOX; }
    void tell(WORD code) const;
    void create(const CREATESTRUCTW& creation);
    int askHeight(int index) const;
    void press(QPoint at, WPARAM keys);
    void move(QPoint at, WPARAM keys);
    void release(QPoint at);

    void paint(HDC context) override;
    void paintRow(HDC context, int index, const QColor& colour);
    void askOwner(HDC context, int index);
    int pixelsOf(int units) const;
    void fontChanged() override {
        contentChanged();
        showWholeRows();
    }

    HWND combo_ = nullptr;
    std::vector<ListEntry> entries_;
    int current_ = -1;  // the selected entry, or the one with the caret where several may be selected
    int anchor_ = -1;
    int height_ = 0;  // of a row; 0: as the font has it
    int extent_ = 0;
    int givenHeight_ = 0;  // before it was cut down to whole rows
    TypedSearch search_;
    std::vector<int> tabStops_;  // dialog units
};

// --- entries

bool ListBox::belongsBefore(const ListEntry& first, const ListEntry& second) const {
    if (hasTexts()) return comesBefore(first.text, second.text);
    COMPAREITEMSTRUCT question{kindForOwner(),        ownerId(),   window, static_cast<UINT>(-1), first.data,
                               static_cast<UINT>(-1), second.data, 0};
    return SendMessageW(owner(), WM_COMPAREITEM, question.CtlID, reinterpret_cast<LPARAM>(&question)) < 0;
}

LRESULT ListBox::insert(int index, LPARAM text) {
    if (index > count()) return LB_ERR;
    if (index < 0) index = count();
    ListEntry entry;
    if (hasTexts()) {
        entry.text = viewOf(reinterpret_cast<LPCWSTR>(text));
    } else {
        entry.data = static_cast<ULONG_PTR>(text);
    }
    entries_.insert(entries_.begin() + index, std::move(entry));
    if (current_ >= index) ++current_;
    if (anchor_ >= index) ++anchor_;
    if (has(LBS_OWNERDRAWVARIABLE)) entries_[static_cast<std::size_t>(index)].height = askHeight(index);
    contentChanged();
    return index;
}

LRESULT ListBox::add(LPARAM text) {
    if (!has(LBS_SORT)) return insert(-1, text);
    ListEntry wanted;
    if (hasTexts()) {
        wanted.text = viewOf(reinterpret_cast<LPCWSTR>(text));
    } else {
        wanted.data = static_cast<ULONG_PTR>(text);
    }
    const auto place =
        std::upper_bound(entries_.begin(), entries_.end(), wanted,
                         [&](const ListEntry& a, const ListEntry& b) { return belongsBefore(a, b); });
    return insert(static_cast<int>(place - entries_.begin()), text);
}

/// Owners that keep something behind an entry's number hear when it goes.
void ListBox::forget(int index) {
    const ListEntry& entry = entries_[static_cast<std::size_t>(index)];
    if (!has(kOwnerDrawn) || entry.data == 0) return;
    DELETEITEMSTRUCT farewell{kindForOwner(), ownerId(), static_cast<UINT>(index), combo_ ? combo_ : window,
                              entry.data};
    SendMessageW(owner(), WM_DELETEITEM, farewell.CtlID, reinterpret_cast<LPARAM>(&farewell));
}

LRESULT ListBox::remove(WPARAM index) {
    if (!valid(index)) return LB_ERR;
    const int gone = static_cast<int>(index);
    forget(gone);
    entries_.erase(entries_.begin() + gone);
    for (int* place : {&current_, &anchor_}) {
        if (*place == gone) *place = -1;
        if (*place > gone) --*place;
    }
    contentChanged();
    return count();
}

void ListBox::clear() {
    for (int index = 0; index < count(); ++index) forget(index);
    entries_.clear();
    current_ = anchor_ = -1;
    bar_.position = 0;
    contentChanged();
}

LRESULT ListBox::copyText(WPARAM index, LPARAM buffer) const {
    if (!valid(index) || !buffer) return LB_ERR;
    const ListEntry& entry = entries_[index];
    if (!hasTexts()) {
        std::memcpy(reinterpret_cast<void*>(buffer), &entry.data, sizeof entry.data);
        return sizeof entry.data;
    }
    std::copy_n(entry.text.c_str(), entry.text.size() + 1, reinterpret_cast<LPWSTR>(buffer));
    return static_cast<LRESULT>(entry.text.size());
}

LRESULT ListBox::find(WPARAM after, LPARAM text, Match match) const {
    if (!hasTexts() || !text) return LB_ERR;
    return findEntry(entries_, viewOf(reinterpret_cast<LPCWSTR>(text)), static_cast<int>(after), match);
}

// --- selection

LRESULT ListBox::selectOnly(int index) {
    if (index >= count()) return LB_ERR;
    current_ = std::max(index, -1);
    if (current_ >= 0) show(current_);
    redraw();
    return current_ < 0 ? LB_ERR : current_;
}

LRESULT ListBox::selectOneOf(bool on, LPARAM index) {
    if (!several()) return LB_ERR;
    if (index == -1) return selectRange(0, count() - 1, on);
    if (!valid(static_cast<WPARAM>(index))) return LB_ERR;
    current_ = anchor_ = static_cast<int>(index);
    return selectRange(current_, current_, on);
}

LRESULT ListBox::selectRange(int first, int last, bool on) {
    if (!several()) return LB_ERR;
    for (int index = std::max(first, 0); index <= std::min(last, count() - 1); ++index) {
        entries_[static_cast<std::size_t>(index)].selected = on;
    }
    redraw();
    return 0;
}

LRESULT ListBox::selectedEntries(WPARAM room, int* result) const {
    if (!several()) return LB_ERR;
    WPARAM found = 0;
    for (int index = 0; index < count(); ++index) {
        if (!entries_[static_cast<std::size_t>(index)].selected) continue;
        if (result && found >= room) break;
        if (result) result[found] = index;
        ++found;
    }
    return static_cast<LRESULT>(found);
}

/// What a click or an arrow key does to the selection.
void ListBox::pick(int index, bool extending, bool adding) {
    if (index < 0 || index >= count() || has(LBS_NOSEL)) return;
    const int before = current_;
    if (several()) {
        ListEntry& entry = entries_[static_cast<std::size_t>(index)];
        if (has(LBS_MULTIPLESEL)) {
            entry.selected = !entry.selected;
        } else if (adding && !extending) {
            entry.selected = !entry.selected;
            anchor_ = index;
        } else {
            if (!extending || anchor_ < 0) anchor_ = index;
            selectRange(0, count() - 1, false);
            selectRange(std::min(anchor_, index), std::max(anchor_, index), true);
        }
    }
    current_ = index;
    show(index);
    redraw();
    if (!combo_ && (several() || index != before)) tell(LBN_SELCHANGE);
}

bool ListBox::keyDown(WPARAM key) {
    const int last = count() - 1;
    int wanted;
    switch (key) {
        case VK_UP:
        case VK_LEFT:
            wanted = std::max(current_ - 1, 0);
            break;
        case VK_DOWN:
        case VK_RIGHT:
            wanted = std::min(current_ + 1, last);
            break;
        case VK_PRIOR:
            wanted = std::max(current_ - pageRows() + 1, 0);
            break;
        case VK_NEXT:
            wanted = std::min(std::max(current_, 0) + pageRows() - 1, last);
            break;
        case VK_HOME:
            wanted = 0;
            break;
        case VK_END:
            wanted = last;
            break;
        case VK_SPACE:
            if (several())
                pick(std::max(current_, 0), false, has(LBS_MULTIPLESEL) || GetKeyState(VK_CONTROL) < 0);
            return true;
        default:
            return false;
    }
    if (has(LBS_MULTIPLESEL)) {  // only the caret moves; the space bar selects
        current_ = wanted;
        if (wanted >= 0) show(wanted);
        redraw();
    } else if (wanted != current_) {
        pick(wanted, GetKeyState(VK_SHIFT) < 0, false);
    }
    return true;
}

void ListBox::typed(char16_t character) {
    if (character < 0x20 || !hasTexts()) return;
    const auto [start, mayStay] = search_.add(character);
    const int found = findEntry(entries_, start, mayStay ? current_ - 1 : current_, Match::Start);
    if (found >= 0 && found != current_) pick(found, false, false);
}

// --- places

int ListBox::ownRowHeight() const {
    if (height_ > 0) return height_;
    return std::max(textSize(font(), {}).height(), 1) + draw::scaled(combo_ ? 5 : 3);
}

int ListBox::rowHeight(int index) const {
    const int own = valid(static_cast<WPARAM>(index)) ? entries_[static_cast<std::size_t>(index)].height : 0;
    return own > 0 ? own : ownRowHeight();
}

QRect ListBox::rowRect(int index) const {
    const QRect area = besideBar();
    int top = area.top();
    for (int row = bar_.position; row < index; ++row) top += rowHeight(row);
    for (int row = index; row < bar_.position; ++row) top -= rowHeight(row);
    return {area.left(), top, area.width(), rowHeight(index)};
}

int ListBox::rowAt(QPoint place, bool* outside) const {
    const QRect area = besideBar();
    int bottom = area.top();
    int index = bar_.position;
    for (; index < count(); ++index) {
        bottom += rowHeight(index);
        if (place.y() < bottom) break;
    }
    if (outside) *outside = !area.contains(place) || index >= count();
    return std::min(index, count() - 1);
}

/// How many rows are seen wholly.
int ListBox::pageRows() const {
    int left = inner().height();
    int rows = 0;
    for (int index = bar_.position; left >= rowHeight(index); ++index) {
        left -= rowHeight(index);
        ++rows;
    }
    return std::max(rows, 1);
}

void ListBox::contentChanged() {
    bar_.maximum = std::max(count() - 1, 0);
    if (has(LBS_OWNERDRAWVARIABLE)) {  // as many rows as fit at the list's end
        int left = inner().height();
        int rows = 0;
        for (int index = count() - 1; index >= 0 && left >= rowHeight(index); --index, ++rows)
            left -= rowHeight(index);
        bar_.page = std::max(rows, 1);
    } else {
        bar_.page = std::max(inner().height() / ownRowHeight(), 1);
    }
    bar_.moveTo(bar_.position);
    redraw();
}

/// The list is as high as the rows that it shows wholly.
void ListBox::showWholeRows() {
    if (combo_ || has(LBS_NOINTEGRALHEIGHT | LBS_OWNERDRAWVARIABLE) || givenHeight_ == 0) return;
    const int frame = client().height() - inner().height();
    const int rows = std::max((givenHeight_ - frame) / ownRowHeight(), 1);
    const int given = std::exchange(givenHeight_, 0);  // the size that we set isn't given
    if (const int wanted = frame + rows * ownRowHeight(); wanted != client().height())
        SetWindowPos(window, nullptr, 0, 0, client().width(), wanted,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    givenHeight_ = given;
}

void ListBox::show(int index) {
    if (index < bar_.position) scrollTo(index);
    while (bar_.position < index && rowRect(index).bottom() > inner().bottom()) {
        const int before = bar_.position;
        scrollTo(before + 1);
        if (bar_.position == before) break;
    }
}

LRESULT ListBox::fitRows(int pixels) {
    int height = 2 * kFrame;
    for (int index = 0; index < std::max(count(), 1); ++index) {
        if (height + rowHeight(index) > pixels && index > 0) break;
        height += rowHeight(index);
    }
    return height;
}

// --- the outside

void ListBox::tell(WORD code) const {
    if (combo_) {
        SendMessageW(combo_, WM_COMMAND, MAKEWPARAM(kComboListId, code), reinterpret_cast<LPARAM>(window));
    } else if (has(LBS_NOTIFY)) {
        tellParent(code);
    }
}

int ListBox::askHeight(int index) const {
    MEASUREITEMSTRUCT question{kindForOwner(),
                               ownerId(),
                               static_cast<UINT>(index),
                               0,
                               static_cast<UINT>(ownRowHeight()),
                               index < 0 ? 0 : entries_[static_cast<std::size_t>(index)].data};
    SendMessageW(owner(), WM_MEASUREITEM, question.CtlID, reinterpret_cast<LPARAM>(&question));
    return static_cast<int>(std::min(question.itemHeight, 1000U));
}

void ListBox::create(const CREATESTRUCTW& creation) {
    WCHAR name[16]{};
    GetClassNameW(window, name, 16);
    if (equalNoCase(name, kComboListClass)) combo_ = static_cast<HWND>(creation.lpCreateParams);
    if (has(LBS_OWNERDRAWFIXED) && !combo_) {
        MEASUREITEMSTRUCT question{ODT_LISTBOX, ownerId(), 0, 0, static_cast<UINT>(ownRowHeight()), 0};
        SendMessageW(owner(), WM_MEASUREITEM, question.CtlID, reinterpret_cast<LPARAM>(&question));
        height_ = static_cast<int>(std::min(question.itemHeight, 1000U));
    }
}

void ListBox::press(QPoint at, WPARAM keys) {
    if (combo_) {
        if (!client().contains(at)) tell(kListDismissed);
        return;
    }
    if (!focused()) SetFocus(window);
    SetCapture(window);
    bool outside = false;
    const int index = rowAt(at, &outside);
    if (!outside) pick(index, (keys & MK_SHIFT) != 0, (keys & MK_CONTROL) != 0);
}

void ListBox::move(QPoint at, WPARAM keys) {
    bool outside = false;
    const int index = rowAt(at, &outside);
    if (combo_) {
        if (!outside && index != current_) selectOnly(index);
    } else if (!outside && (keys & MK_LBUTTON) && GetCapture() == window && index != current_ &&
               !has(LBS_MULTIPLESEL)) {
        pick(index, has(LBS_EXTENDEDSEL), false);
    }
}

void ListBox::release(QPoint at) {
    if (!combo_) {
        if (GetCapture() == window) ReleaseCapture();
    } else {
        bool outside = false;
        const int index = rowAt(at, &outside);
        if (!outside) {
            selectOnly(index);
            tell(kListPicked);
        }
    }
    redraw();
}

std::optional<LRESULT> ListBox::answerEntries(UINT message, WPARAM wParam, LPARAM lParam) {
    const int index = static_cast<int>(wParam);
    switch (message) {
        case LB_ADDSTRING:
            return add(lParam);
        case LB_INSERTSTRING:
            return insert(index, lParam);
        case LB_DELETESTRING:
            return remove(wParam);
        case LB_RESETCONTENT:
            clear();
            return 0;
        case LB_GETCOUNT:
            return count();
        case LB_GETTEXT:
            return copyText(wParam, lParam);
        case LB_GETTEXTLEN:
            return !valid(wParam)
                       ? LB_ERR
                       : static_cast<LRESULT>(hasTexts() ? entries_[wParam].text.size() : sizeof(ULONG_PTR));
        case LB_GETITEMDATA:
            return valid(wParam) ? static_cast<LRESULT>(entries_[wParam].data) : LB_ERR;
        case LB_SETITEMDATA:
            if (!valid(wParam)) return LB_ERR;
            entries_[wParam].data = static_cast<ULONG_PTR>(lParam);
            redraw();
            return TRUE;
        case LB_FINDSTRING:
            return find(wParam, lParam, Match::Start);
        case LB_FINDSTRINGEXACT:
            return find(wParam, lParam, Match::Whole);
        case LB_SELECTSTRING: {
            const LRESULT found = find(wParam, lParam, Match::Start);
            return found < 0 ? LB_ERR : selectOnly(static_cast<int>(found));
        }
        default:
            return std::nullopt;
    }
}

std::optional<LRESULT> ListBox::answerSelection(UINT message, WPARAM wParam, LPARAM lParam) {
    const int index = static_cast<int>(wParam);
    switch (message) {
        case LB_SETCURSEL:
            return several() ? LB_ERR : selectOnly(index);
        case LB_GETCURSEL:
            return current_;
        case LB_GETSEL:
            if (!valid(wParam)) return LB_ERR;
            return several() ? entries_[wParam].selected : index == current_;
        case LB_SETSEL:
            return selectOneOf(wParam != 0, lParam);
        case LB_SELITEMRANGE:
            return selectRange(LOWORD(static_cast<WPARAM>(lParam)), HIWORD(static_cast<WPARAM>(lParam)),
                               wParam != 0);
        case LB_SELITEMRANGEEX:  // the first entry after the last one: take the selection away
            return index <= lParam ? selectRange(index, static_cast<int>(lParam), true)
                                   : selectRange(static_cast<int>(lParam), index, false);
        case LB_GETSELCOUNT:
            return selectedEntries(0, nullptr);
        case LB_GETSELITEMS:
            return selectedEntries(wParam, reinterpret_cast<int*>(lParam));
        case LB_GETCARETINDEX:
            return current_;
        case LB_SETCARETINDEX:
            if (!valid(wParam)) return LB_ERR;
            if (several()) current_ = index;
            show(index);
            redraw();
            return 0;
        case LB_GETANCHORINDEX:
            return anchor_;
        case LB_SETANCHORINDEX:
            anchor_ = valid(wParam) ? index : -1;
            return 0;
        default:
            return std::nullopt;
    }
}

std::optional<LRESULT> ListBox::answerPlaces(UINT message, WPARAM wParam, LPARAM lParam) {
    const int index = static_cast<int>(wParam);
    switch (message) {
        case LB_GETTOPINDEX:
            return bar_.position;
        case LB_SETTOPINDEX:
            if (!valid(wParam)) return LB_ERR;
            scrollTo(index);
            return 0;
        case LB_GETITEMRECT:
            if (!valid(wParam)) return LB_ERR;
            *reinterpret_cast<RECT*>(lParam) = counted(rowRect(index));
            return TRUE;
        case LB_ITEMFROMPOINT: {
            bool outside = false;
            const int found = rowAt(seen(lParam), &outside);
            return MAKELONG(static_cast<WORD>(found), outside ? 1 : 0);
        }
        case LB_GETITEMHEIGHT:
            return rowHeight(has(LBS_OWNERDRAWVARIABLE) ? index : 0);
        case LB_SETITEMHEIGHT:
            if (has(LBS_OWNERDRAWVARIABLE) && !valid(wParam)) return LB_ERR;
            (has(LBS_OWNERDRAWVARIABLE) ? entries_[wParam].height : height_) =
                LOWORD(static_cast<WPARAM>(lParam));
            contentChanged();
            return 0;
        case LB_SETTABSTOPS:
            if (!has(LBS_USETABSTOPS)) return FALSE;
            tabStops_.assign(reinterpret_cast<const int*>(lParam),
                             reinterpret_cast<const int*>(lParam) + wParam);
            redraw();
            return TRUE;
        case LB_GETHORIZONTALEXTENT:
            return extent_;
        case LB_SETHORIZONTALEXTENT:
            extent_ = index;
            return 0;
        case LB_SETCOLUMNWIDTH:
            return 0;
        case LB_GETLOCALE:
        case LB_SETLOCALE:
            return 0x0409;
        case kListFitRows:
            return fitRows(index);
        default:
            return std::nullopt;
    }
}

LRESULT ListBox::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    if (answerBar(message, wParam, lParam)) return 0;
    if (const auto result = answerEntries(message, wParam, lParam)) return *result;
    if (const auto result = answerSelection(message, wParam, lParam)) return *result;
    if (const auto result = answerPlaces(message, wParam, lParam)) return *result;
    switch (message) {
        case WM_CREATE:
            create(*reinterpret_cast<const CREATESTRUCTW*>(lParam));
            return 0;
        case WM_DESTROY:
            clear();
            return 0;
        case WM_SIZE:
            contentChanged();
            givenHeight_ = client().height();
            showWholeRows();
            return 0;
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS;
        case WM_MOUSEACTIVATE:
            return combo_ ? MA_NOACTIVATE : Control::answer(message, wParam, lParam);
        case WM_KEYDOWN:
            if (!keyDown(wParam)) return Control::answer(message, wParam, lParam);
            search_ = {};
            return 0;
        case WM_CHAR:
            typed(static_cast<char16_t>(wParam));
            return 0;
        case WM_LBUTTONDBLCLK:
            press(seen(lParam), wParam);
            if (!combo_ && current_ >= 0) tell(LBN_DBLCLK);
            return 0;
        case WM_LBUTTONDOWN:
            press(seen(lParam), wParam);
            return 0;
        case WM_MOUSEMOVE:
            move(seen(lParam), wParam);
            return 0;
        case WM_LBUTTONUP:
            release(seen(lParam));
            return 0;
        case WM_CAPTURECHANGED:
            if (combo_) tell(kListDismissed);
            return 0;
        case WM_SETFOCUS:
            search_ = {};
            redraw();
            tell(LBN_SETFOCUS);
            return 0;
        case WM_KILLFOCUS:
            redraw();
            tell(LBN_KILLFOCUS);
            return 0;
        default:
            return Control::answer(message, wParam, lParam);
    }
}

// --- painting

void ListBox::paint(HDC context) {
    const QColor colour = fillBackground(context, WM_CTLCOLORLISTBOX, COLOR_WINDOW);
    const int bottom = besideBar().bottom();
    paintRows(context, [&] {
        if (has(kOwnerDrawn) && count() == 0 && focused()) askOwner(context, -1);
        for (int index = bar_.position; index < count() && rowRect(index).top() <= bottom; ++index) {
            has(kOwnerDrawn) ? askOwner(context, index) : paintRow(context, index, colour);
        }
    });
}

void ListBox::askOwner(HDC context, int index) {
    const bool some = index >= 0;
    const bool selected =
        some && (several() ? entries_[static_cast<std::size_t>(index)].selected : index == current_);
    const bool caret = (focused() || combo_) && (index == current_ || !some);
    DRAWITEMSTRUCT item{};
    item.CtlType = kindForOwner();
    item.CtlID = ownerId();
    item.itemID = static_cast<UINT>(index);
    item.itemAction = ODA_DRAWENTIRE;
    item.itemState = (selected ? ODS_SELECTED : 0) | (caret ? ODS_FOCUS : 0) | (enabled() ? 0 : ODS_DISABLED);
    item.hwndItem = combo_ ? combo_ : window;
    item.hDC = context;
    item.rcItem = counted(some ? rowRect(index)
                               : QRect(besideBar().topLeft(), QSize(besideBar().width(), ownRowHeight())));
    item.itemData = some ? entries_[static_cast<std::size_t>(index)].data : 0;
    const int saved = SaveDC(context);
    if (fontHandle()) SelectObject(context, fontHandle());
    SendMessageW(owner(), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
    RestoreDC(context, saved);
}

/// Tab stops are told in the dialog's units.
int ListBox::pixelsOf(int units) const {
    RECT area{0, 0, units, 0};
    return MapDialogRect(GetParent(window), &area) ? area.right : 2 * units;
}

void ListBox::paintRow(HDC context, int index, const QColor& colour) {
    const ListEntry& entry = entries_[static_cast<std::size_t>(index)];
    const bool selected = several() ? entry.selected : index == current_;
    const QRect row = rowRect(index);
    paintStyled(context, [&](QPainter& painter, QStyle& style) {
        const QPalette::ColorGroup group = enabled() ? QPalette::Active : QPalette::Disabled;
        if (selected) painter.fillRect(row, palette().color(group, QPalette::Highlight));
        painter.setPen(selected ? palette().color(group, QPalette::HighlightedText) : colour);
        painter.setFont(font());
        const auto direction = rightToLeft() ? Qt::RightToLeft : Qt::LeftToRight;
        painter.setLayoutDirection(direction);
        QTextOption option(QStyle::visualAlignment(direction, Qt::AlignLeft | Qt::AlignVCenter) |
                           Qt::AlignAbsolute);
        option.setWrapMode(QTextOption::NoWrap);
        option.setTextDirection(direction);
        if (has(LBS_USETABSTOPS)) {
            QList<qreal> stops;
            for (const int stop : tabStops_) stops.push_back(pixelsOf(stop));
            option.setTabArray(stops);
            option.setTabStopDistance(pixelsOf(tabStops_.size() == 1 ? tabStops_[0] : 32));
        }
        painter.drawText(QRectF(row.adjusted(kMargin, 0, -kMargin, 0)), shown(entry.text), option);
        if (!several() || !focused() || index != current_) return;
        QStyleOptionFocusRect frame;
        prepare(frame, row);
        style.drawPrimitive(QStyle::PE_FrameFocusRect, &frame, &painter);
    });
}

}  // namespace

void registerListBoxes() {
    registerControl<ListBox>(u"ListBox");
    registerControl<ListBox>(kComboListClass);
}

}  // namespace platform::controls
