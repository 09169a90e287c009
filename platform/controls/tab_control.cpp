// SysTabControl32: titles in a row, of which one is chosen.
#include "controls/classes.h"

#include <algorithm>
#include <optional>
#include <vector>

#include <QPainter>
#include <QStyleOption>

#include "controls/control.h"
#include "kernel/text.h"

namespace platform::controls {

namespace {

constexpr draw::Pixels kPadding{9};    // beside a title
constexpr draw::Pixels kPaneFrame{3};  // between the frame and what the page shows

// The text is the control's own copy. The data belongs to the program and is handed back as it
// came.
struct Tab {
    std::u16string text;
    LPARAM data = 0;
    QRect place;  // as seen
};

// A row of titles above a page whose contents are other windows' business. Whatever changes the
// tabs, the choice, the font or the size calls layOut, which works out every tab's place again;
// painting, clicks and TCM_GETITEMRECT just read those places. Choices by mouse and keys go
// through chooseByPerson, which asks and tells the parent, while TCM_SETCURSEL goes straight to
// choose.
class TabControl final : public Control {
public:
    using Control::Control;
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    /// What programs ask and tell (TCM_...); null: the message is another one.
    std::optional<LRESULT> answerProgram(UINT message, WPARAM wParam, LPARAM lParam);

    // The index is unsigned, so a current_ of -1 turns into a huge number and fails here too.
    bool valid(WPARAM index) const { return index < tabs_.size(); }
    int rowHeight() const { return textSize(font(), {}).height() + kPadding; }
    // Without tabs there is still room for one row. The 2 is the gap above the rows that layOut
    // leaves.
    int headHeight() const { return std::max(rows_, 1) * rowHeight() + 2; }
    void layOut();
    void store(Tab& tab, const TCITEMW& item);
    LRESULT insert(WPARAM index, const TCITEMW& item);
    LRESULT get(WPARAM index, TCITEMW& item) const;
    LRESULT remove(WPARAM index);
    int choose(int index);
    void chooseByPerson(int index);
    void adjust(bool larger, RECT& area) const;
    void paint(HDC context) override;
    void fontChanged() override { layOut(); }

    std::vector<Tab> tabs_;
    // -1 while no tab is chosen; insert and remove keep it on the same tab when others shift.
    int current_ = -1;
    // Set by layOut, so headHeight() is right only after it has run.
    int rows_ = 1;
};

/// Titles go on in another row when one doesn't hold them all; the chosen one's row touches the page.
void TabControl::layOut() {
    const int width = client().width();
    const int height = rowHeight();
    rows_ = 1;
    int x = 2;
    // Runs parallel to tabs_: the row each title fell into, before the rows are turned.
    std::vector<int> rowOf;
    for (Tab& tab : tabs_) {
        const int wanted = textSize(font(), tab.text).width() + 2 * kPadding;
        // x > 2 means that the row already holds a title. A title wider than the control thus
        // stays in the row it begins, and no empty row arises.
        if (has(TCS_MULTILINE) && x > 2 && x + wanted > width - 2) {
            ++rows_;
            x = 2;
        }
        tab.place = QRect(x, 0, wanted, height);
        rowOf.push_back(rows_ - 1);
        x += wanted;
    }
    // With nothing chosen the last row counts as the front one, which leaves the rows in their
    // order.
    const int front = current_ >= 0 && valid(static_cast<WPARAM>(current_))
                          ? rowOf[static_cast<std::size_t>(current_)]
                          : rows_ - 1;
    for (std::size_t index = 0; index < tabs_.size(); ++index) {
        // Turns the rows round until the front one is lowest. With three rows and front 0, rows 0,
        // 1 and 2 go to 2, 0 and 1. Adding 2 * rows_ keeps the left side of % from being negative.
        const int row = (rowOf[index] - front - 1 + 2 * rows_) % rows_;
        QRect& place = tabs_[index].place;
        place.moveTop(2 + row * height);
        // Mirrors the place: in a width of 200 a tab over columns 2 to 51 moves to 148 to 197.
        if (rightToLeft()) place.moveLeft(width - place.right() - 1);
    }
    redraw();
}

// Only what the mask names is taken over; the rest of the tab stays as it was.
void TabControl::store(Tab& tab, const TCITEMW& item) {
    if ((item.mask & TCIF_TEXT) && item.pszText) tab.text = viewOf(item.pszText);
    if (item.mask & TCIF_PARAM) tab.data = item.lParam;
}

LRESULT TabControl::insert(WPARAM index, const TCITEMW& item) {
    // An index past the end appends, and the answer tells where the tab really went.
    const std::size_t place = std::min(static_cast<std::size_t>(index), tabs_.size());
    Tab tab;
    store(tab, item);
    tabs_.insert(tabs_.begin() + static_cast<std::ptrdiff_t>(place), std::move(tab));
    // If none is chosen, the first tab becomes so. Otherwise the number moves on when the new tab
    // comes before or at the chosen one, so that the same tab stays chosen.
    if (current_ < 0) {
        current_ = 0;
    } else if (static_cast<std::size_t>(current_) >= place) {
        ++current_;
    }
    layOut();
    return static_cast<LRESULT>(place);
}

LRESULT TabControl::get(WPARAM index, TCITEMW& item) const {
    if (!valid(index)) return FALSE;
    const Tab& tab = tabs_[index];
    if ((item.mask & TCIF_TEXT) && item.pszText && item.cchTextMax > 0) {
        // One place is kept for the closing zero: "Settings" with room for 5 comes back as "Sett".
        const std::size_t copied = std::min(tab.text.size(), static_cast<std::size_t>(item.cchTextMax) - 1);
        std::copy_n(tab.text.data(), copied, item.pszText);
        item.pszText[copied] = 0;
    }
    if (item.mask & TCIF_PARAM) item.lParam = tab.data;
    return TRUE;
}

LRESULT TabControl::remove(WPARAM index) {
    if (!valid(index)) return FALSE;
    tabs_.erase(tabs_.begin() + static_cast<std::ptrdiff_t>(index));
    // Removing the chosen tab leaves none chosen, and no neighbour takes over. Removing one before
    // it moves the number down.
    if (current_ == static_cast<int>(index)) {
        current_ = -1;
    } else if (current_ > static_cast<int>(index)) {
        --current_;
    }
    layOut();
    return TRUE;
}

int TabControl::choose(int index) {
    // -1 is allowed and means that no tab is chosen. Any other index out of range changes nothing
    // and answers -1, which is also the answer if none was chosen before.
    if (index < -1 || index >= static_cast<int>(tabs_.size())) return -1;
    const int before = std::exchange(current_, index);
    layOut();
    return before;
}

void TabControl::chooseByPerson(int index) {
    // Indexes out of range are dropped, so the arrow keys may simply add or subtract one and stop
    // at the ends.
    if (index < 0 || index >= static_cast<int>(tabs_.size()) || index == current_) return;
    NMHDR header{};
    // An answer other than 0 forbids the change, so the parent must be asked before anything
    // moves.
    if (notifyParent(header, TCN_SELCHANGING)) return;
    choose(index);
    // Comes after choose(), so that a parent that now asks for TCM_GETCURSEL gets the new tab.
    notifyParent(header, TCN_SELCHANGE);
}

/// From the whole control's place to the page's, or back.
void TabControl::adjust(bool larger, RECT& area) const {
    const int sign = larger ? -1 : 1;
    area.left += sign * kPaneFrame;
    area.right -= sign * kPaneFrame;
    area.bottom -= sign * kPaneFrame;
    // The - 1 matches paint(), where the frame starts at headHeight() - 1. With a head of 22 and a
    // kPaneFrame of 3, the page's top lies 24 below the control's.
    area.top += sign * (headHeight() + kPaneFrame - 1);
}

std::optional<LRESULT> TabControl::answerProgram(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case TCM_GETITEMCOUNT:
            return static_cast<LRESULT>(tabs_.size());
        case TCM_INSERTITEMW:
            return insert(wParam, *reinterpret_cast<const TCITEMW*>(lParam));
        case TCM_GETITEMW:
            return get(wParam, *reinterpret_cast<TCITEMW*>(lParam));
        case TCM_DELETEITEM:
            return remove(wParam);
        case TCM_GETITEMRECT:
            if (!valid(wParam)) return FALSE;
            *reinterpret_cast<RECT*>(lParam) = counted(tabs_[wParam].place);
            return TRUE;
        case TCM_GETCURSEL:
            return current_;
        case TCM_SETCURSEL:
            return choose(static_cast<int>(wParam));
        case TCM_ADJUSTRECT:
            adjust(wParam != 0, *reinterpret_cast<RECT*>(lParam));
            return 0;
        default:
            // An empty answer differs from 0, which is a proper result for several of these
            // messages.
            return std::nullopt;
    }
}

LRESULT TabControl::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    if (const auto result = answerProgram(message, wParam, lParam)) return *result;
    switch (message) {
        case WM_SIZE:
            layOut();
            return 0;
        case WM_GETDLGCODE:
            // Otherwise the dialog would use the arrow keys itself to go from control to control.
            return DLGC_WANTARROWS;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: {
            const QPoint at = seen(lParam);
            const auto hit = std::find_if(tabs_.begin(), tabs_.end(),
                                          [&](const Tab& tab) { return tab.place.contains(at); });
            if (hit == tabs_.end()) return 0;
            const int index = static_cast<int>(hit - tabs_.begin());
            // A click on the chosen tab takes the focus; one on another tab only changes the
            // choice.
            index == current_ ? (void)SetFocus(window) : chooseByPerson(index);
            return 0;
        }
        case WM_KEYDOWN: {
            // The arrows follow what is seen: from right to left, the left key leads to the next
            // tab.
            const int forward = rightToLeft() ? -1 : 1;
            if (wParam == VK_LEFT) chooseByPerson(current_ - forward);
            if (wParam == VK_RIGHT) chooseByPerson(current_ + forward);
            if (wParam == VK_HOME) chooseByPerson(0);
            if (wParam == VK_END) chooseByPerson(static_cast<int>(tabs_.size()) - 1);
            return 0;
        }
        default:
            return Control::answer(message, wParam, lParam);
    }
}

void TabControl::paint(HDC context) {
    fillBackground(context, WM_CTLCOLORSTATIC, COLOR_BTNFACE);
    paintStyled(context, [&](QPainter& painter, QStyle& style) {
        QStyleOptionTabWidgetFrame pane;
        prepare(pane, client().adjusted(0, headHeight() - 1, 0, 0));
        pane.lineWidth = 1;
        pane.shape = QTabBar::RoundedNorth;
        // The page is one plane with the dialog, so only the frame is drawn.
        painter.setPen(palette().color(QPalette::Window).darker(140));
        painter.drawRect(pane.rect.adjusted(0, 0, -1, -1));
        const auto drawTab = [&](int index) {
            const Tab& tab = tabs_[static_cast<std::size_t>(index)];
            const bool chosen = index == current_;
            QStyleOptionTab option;
            // The chosen tab is drawn larger than its place, over its neighbours and one pixel
            // past the frame's top line. Clicks still go by the plain place.
            prepare(option, chosen ? tab.place.adjusted(-2, -2, 2, 1) : tab.place);
            // The focus is shown by the rectangle drawn further down, not by the tab's shape.
            option.state.setFlag(QStyle::State_HasFocus, false);
            if (chosen) option.state |= QStyle::State_Selected;
            option.shape = QTabBar::RoundedNorth;
            option.position = QStyleOptionTab::End;  // the others reach into their neighbours
            option.direction = Qt::LeftToRight;
            painter.save();
            painter.setClipRect(option.rect);  // the style's shape goes on below the tab
            style.drawControl(QStyle::CE_TabBarTabShape, &option, &painter);
            painter.restore();
            painter.setFont(font());
            painter.setPen(palette().color(QPalette::WindowText));
            painter.drawText(tab.place.translated(0, chosen ? -1 : 1), Qt::AlignCenter | Qt::TextShowMnemonic,
                             shown(tab.text));
            if (!chosen || !focused()) return;
            QStyleOptionFocusRect frame;
            prepare(frame, tab.place.adjusted(4, 2, -4, -3));
            style.drawPrimitive(QStyle::PE_FrameFocusRect, &frame, &painter);
        };
        // The chosen tab comes last, since its larger shape has to lie on top of its neighbours.
        for (int index = 0; index < static_cast<int>(tabs_.size()); ++index) {
            if (index != current_) drawTab(index);
        }
        if (valid(static_cast<WPARAM>(current_))) drawTab(current_);
    });
}

}  // namespace

void registerTabControls() {
    registerControl<TabControl>(WC_TABCONTROLW);
}

}  // namespace platform::controls
