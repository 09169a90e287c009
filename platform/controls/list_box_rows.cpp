// The rows of a list box: how high they are, where they lie, how they look.
#include "controls/list_box.h"

#include <algorithm>
#include <utility>

#include <QPainter>
#include <QStyleOption>

#include "kernel/text.h"

namespace platform::controls {

namespace {

// Counted twice by fitRows, for the top and bottom edges.
constexpr int kFrame = 1;
constexpr draw::Pixels kMargin{3};

}  // namespace

int ListBox::ownRowHeight() const {
    if (height_ > 0) return height_;
    // Measures an empty text for the line height and adds space, more of it in a combo's list: a
    // font 16 high gives 19 or 21 where nothing is scaled. At least 1 is taken for the font,
    // because other methods divide by this result.
    return std::max(textSize(font(), {}).height(), 1) + draw::scaled(combo_ ? 5 : 3);
}

// Asks the owner for one row's height, offering the general height as the default. The caller
// stores the answer; a stored 0 makes rowHeight fall back to the general height.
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

int ListBox::rowHeight(int index) const {
    // Numbers outside the list get the general height too. pageRows and fitRows count on this when
    // they run past the last entry or the list is empty.
    const int own = valid(static_cast<WPARAM>(index)) ? entries_[static_cast<std::size_t>(index)].height : 0;
    return own > 0 ? own : ownRowHeight();
}

QRect ListBox::rowRect(int index) const {
    const QRect area = besideBar();
    int top = area.top();
    // The row at bar_.position lies at the top, and one of the two loops runs from there. With
    // position 3 and rows 20 high, row 5 starts 40 below the top and row 1 starts 40 above it, out
    // of sight.
    for (int row = bar_.position; row < index; ++row) top += rowHeight(row);
    for (int row = index; row < bar_.position; ++row) top -= rowHeight(row);
    return {area.left(), top, area.width(), rowHeight(index)};
}

// Walks down from the first visible row, since heights may differ. The result is the nearest row
// even when the place is outside: above the area it is the top visible row, below the last entry
// it is the last one. An empty list gives -1 with outside set, so callers test outside before
// using the number.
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
    // This may count on beyond the last entry; it ends because the height left shrinks with each
    // row.
    for (int index = bar_.position; left >= rowHeight(index); ++index) {
        left -= rowHeight(index);
        ++rows;
    }
    // At least one, even if the first row is higher than the list.
    return std::max(rows, 1);
}

// Brings the scroll bar in line with the entries, row heights and window size, so it must run
// after a change to any of them.
void ListBox::contentChanged() {
    bar_.maximum = std::max(count() - 1, 0);
    if (has(LBS_OWNERDRAWVARIABLE)) {  // as many rows as fit at the list's end
        int left = inner().height();
        int rows = 0;
        // Counted backwards because the bar's page concerns the last rows: with 100 pixels and
        // final heights of 60, 30 and 20, the 20 and the 30 fit and the 60 doesn't, so the page is
        // 2.
        for (int index = count() - 1; index >= 0 && left >= rowHeight(index); --index, ++rows)
            left -= rowHeight(index);
        bar_.page = std::max(rows, 1);
    } else {
        bar_.page = std::max(inner().height() / ownRowHeight(), 1);
    }
    // The position is handed over again only now, with the new maximum and page in place.
    bar_.moveTo(bar_.position);
    redraw();
}

/// The list is as high as the rows that it shows wholly.
void ListBox::showWholeRows() {
    // A given height of 0 means that no size has been recorded yet. Rows of differing heights have
    // no common multiple to cut to.
    if (combo_ || has(LBS_NOINTEGRALHEIGHT | LBS_OWNERDRAWVARIABLE) || givenHeight_ == 0) return;
    const int frame = client().height() - inner().height();
    // With 100 given, a frame of 2 and rows of 15, 6 rows fit and the list becomes 92 high. One
    // row is kept however small the window is.
    const int rows = std::max((givenHeight_ - frame) / ownRowHeight(), 1);
    const int given = std::exchange(givenHeight_, 0);  // the size that we set isn't given
    // SetWindowPos brings a nested WM_SIZE, which runs this method again. That run finds the
    // height already whole and stops here.
    if (const int wanted = frame + rows * ownRowHeight(); wanted != client().height())
        SetWindowPos(window, nullptr, 0, 0, client().width(), wanted,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    // The nested WM_SIZE recorded the reduced height, so the original comes back. Without this, a
    // list cut from 100 to 92 could not use the full 100 when rows later become 14 high, where 7
    // fit.
    givenHeight_ = given;
}

void ListBox::show(int index) {
    if (index < bar_.position) scrollTo(index);
    // Goes down a row at a time, as the rows that leave at the top may differ in height. It ends
    // when the row is wholly seen, when it is the top row itself, or when the bar won't move
    // further.
    while (bar_.position < index && rowRect(index).bottom() > inner().bottom()) {
        const int before = bar_.position;
        scrollTo(before + 1);
        if (bar_.position == before) break;
    }
}

// The height, frame included, that shows as many whole rows from the list's start as the given
// pixels allow. With 100 pixels and rows of 19, five rows give 97 and a sixth would need 116. The
// first row counts even if it is too high, and an empty list gets the height of one row.
LRESULT ListBox::fitRows(int pixels) {
    int height = 2 * kFrame;
    for (int index = 0; index < std::max(count(), 1); ++index) {
        if (height + rowHeight(index) > pixels && index > 0) break;
        height += rowHeight(index);
    }
    return height;
}

std::optional<LRESULT> ListBox::answerRows(UINT message, WPARAM wParam, LPARAM lParam) {
    const int index = static_cast<int>(wParam);
    switch (message) {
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
            // The row is in the low word and the outside mark in the high word. An empty list's -1
            // becomes 65535.
            return MAKELONG(static_cast<WORD>(found), outside ? 1 : 0);
        }
        case LB_GETITEMHEIGHT:
            // Without variable heights the asked number doesn't matter, and row 0 stands for all.
            return rowHeight(has(LBS_OWNERDRAWVARIABLE) ? index : 0);
        case LB_SETITEMHEIGHT:
            // The index matters only where entries have heights of their own; otherwise the one
            // height for the whole list is set. Setting 0 returns to the default height.
            if (has(LBS_OWNERDRAWVARIABLE) && !valid(wParam)) return LB_ERR;
            (has(LBS_OWNERDRAWVARIABLE) ? entries_[wParam].height : height_) =
                LOWORD(static_cast<WPARAM>(lParam));
            contentChanged();
            return 0;
        case LB_SETTABSTOPS:
            if (!has(LBS_USETABSTOPS)) return FALSE;
            // The parameter wParam is the number of stops. They are copied, so the program's array
            // need not outlive the message.
            tabStops_.assign(reinterpret_cast<const int*>(lParam),
                             reinterpret_cast<const int*>(lParam) + wParam);
            redraw();
            return TRUE;
        case kListFitRows:
            // Here wParam carries a height in pixels, not a row.
            return fitRows(index);
        default:
            return std::nullopt;
    }
}

// --- painting

void ListBox::paint(HDC context) {
    const QColor colour = fillBackground(context, WM_CTLCOLORLISTBOX, COLOR_WINDOW);
    const int bottom = besideBar().bottom();
    paintRows(context, [&] {
        // An empty list has no row to show the focus on, so its owner is asked to draw item -1.
        if (has(kOwnerDrawn) && count() == 0 && focused()) askOwner(context, -1);
        // Stops at the first row that starts below the area, so a row cut off by the edge is still
        // painted.
        for (int index = bar_.position; index < count() && rowRect(index).top() <= bottom; ++index) {
            has(kOwnerDrawn) ? askOwner(context, index) : paintRow(context, index, colour);
        }
    });
}

void ListBox::askOwner(HDC context, int index) {
    const bool some = index >= 0;
    const bool selected =
        some && (several() ? entries_[static_cast<std::size_t>(index)].selected : index == current_);
    // A combo's list doesn't hold the focus itself, yet its current row is marked as if it did.
    const bool caret = (focused() || combo_) && (index == current_ || !some);
    DRAWITEMSTRUCT item{};
    item.CtlType = kindForOwner();
    item.CtlID = ownerId();
    item.itemID = static_cast<UINT>(index);
    item.itemAction = ODA_DRAWENTIRE;
    item.itemState = (selected ? ODS_SELECTED : 0) | (caret ? ODS_FOCUS : 0) | (enabled() ? 0 : ODS_DISABLED);
    item.hwndItem = combo_ ? combo_ : window;
    item.hDC = context;
    // With no entry, the rectangle is one row high at the top of the area.
    item.rcItem = counted(some ? rowRect(index)
                               : QRect(besideBar().topLeft(), QSize(besideBar().width(), ownRowHeight())));
    item.itemData = some ? entries_[static_cast<std::size_t>(index)].data : 0;
    // Whatever font, colours or clipping the owner sets is undone afterwards, so it can't spill
    // into the next row.
    const int saved = SaveDC(context);
    if (fontHandle()) SelectObject(context, fontHandle());
    SendMessageW(owner(), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
    RestoreDC(context, saved);
}

/// Tab stops are told in the dialog's units.
int ListBox::pixelsOf(int units) const {
    RECT area{0, 0, units, 0};
    // MapDialogRect works with the dialog's font and fails if the parent isn't a dialog. Then a
    // unit counts as 2 pixels, so 32 units give 64.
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
        // visualAlignment has already swapped left and right for right-to-left text; AlignAbsolute
        // keeps Qt from swapping them a second time.
        QTextOption option(QStyle::visualAlignment(direction, Qt::AlignLeft | Qt::AlignVCenter) |
                           Qt::AlignAbsolute);
        option.setWrapMode(QTextOption::NoWrap);
        option.setTextDirection(direction);
        if (has(LBS_USETABSTOPS)) {
            QList<qreal> stops;
            for (const int stop : tabStops_) stops.push_back(pixelsOf(stop));
            option.setTabArray(stops);
            // The distance applies beyond the listed stops. A single stop repeats, so 40 also
            // gives 80 and 120 units; otherwise stops follow every 32 units.
            option.setTabStopDistance(pixelsOf(tabStops_.size() == 1 ? tabStops_[0] : 32));
        }
        painter.drawText(QRectF(row.adjusted(kMargin, 0, -kMargin, 0)), shown(entry.text), option);
        // With a single selection the highlight already shows the current row. Where several may
        // be selected, the caret can sit on an unselected row and needs its own frame.
        if (!several() || !focused() || index != current_) return;
        QStyleOptionFocusRect frame;
        prepare(frame, row);
        style.drawPrimitive(QStyle::PE_FrameFocusRect, &frame, &painter);
    });
}

}  // namespace platform::controls
