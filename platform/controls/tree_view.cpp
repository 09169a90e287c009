// SysTreeView32: entries below entries.
#include "controls/classes.h"

#include <algorithm>
#include <atomic>
#include <optional>
#include <unordered_map>
#include <vector>

#include <QPainter>
#include <QStyleOption>

#include "controls/list_entries.h"
#include "controls/scrolled_control.h"
#include "controls/signs.h"
#include "kernel/text.h"

namespace platform::controls {

namespace {

constexpr draw::Pixels kIndent{18};
constexpr draw::Pixels kGap{4};

// One entry. The order of children is the order on the screen, and state holds TVIS_ bits. The
// selection is kept in selected_ of the tree, and get() adds its bit to the answer.
struct Node {
    HTREEITEM parent = nullptr;
    std::vector<HTREEITEM> children;
    std::u16string text;
    UINT state = 0;
    LPARAM data = 0;
};

// Handles are running numbers and not addresses, so they must only be looked up, never
// dereferenced. One counter serves all trees, so the handle of a removed entry does not soon turn
// up again for a new one.
HTREEITEM nextItem() {
    static std::atomic<std::uint32_t> last{0x10000};  // above the numbers with a meaning of their own
    return reinterpret_cast<HTREEITEM>(static_cast<std::uintptr_t>(++last));
}

// Holds the entries in nodes_, linked by handles, and derives from them rows_, the flat list of
// entries not hidden in a closed branch. Whatever alters the entries calls changed(), and the next
// rows() rebuilds the list and the scroll bar's limits. Messages from programs, keys and the mouse
// meet in select() and expand(), which keep selection, open state and the parent's notices in
// step. Geometry, hit tests and painting all work by row number.
class TreeView final : public ScrolledControl {
public:
    // The root's node has to exist before the first insert(), which looks up the parent.
    // removeNode() empties it but never erases it.
    explicit TreeView(HWND window) : ScrolledControl(window) { nodes_[nullptr].state = TVIS_EXPANDED; }
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    /// What programs ask and tell (TVM_...); null: the message is another one.
    std::optional<LRESULT> answerProgram(UINT message, WPARAM wParam, LPARAM lParam);

    // items; the invisible root is the null item
    Node* find(HTREEITEM item);
    // Programs may name the root by TVI_ROOT or by null; nodes_ knows it by null.
    static HTREEITEM rootAsNull(HTREEITEM item) { return item == TVI_ROOT ? nullptr : item; }
    HTREEITEM insert(const TVINSERTSTRUCTW& wanted);
    void store(Node& node, const TVITEMW& item);
    BOOL get(TVITEMW& item);
    void remove(HTREEITEM item);
    void removeNode(HTREEITEM item);
    HTREEITEM neighbour(WPARAM relation, HTREEITEM item);
    bool isBelow(HTREEITEM item, HTREEITEM above);

    // selection
    bool select(HTREEITEM item, UINT action);
    bool expand(HTREEITEM item, WPARAM how, bool byPerson);
    LRESULT notifyItem(UINT code, HTREEITEM before, HTREEITEM now, UINT action);
    bool keyDown(WPARAM key);
    void typed(char16_t character);

    // rows
    struct Row {
        HTREEITEM item;
        // 0 for the entries directly below the root.
        int level;
    };
    const std::vector<Row>& rows();
    void collect(HTREEITEM item, int level);
    void changed();
    int rowOf(HTREEITEM item);
    int rowHeight() const;
    void settle() override { rows(); }
    QRect rowsArea();
    QRect rowRect(int row);
    int textLeft(const Row& row);  // from the side where lines begin
    QRect labelRect(int row);
    QRect buttonRect(int row);
    int rowAt(QPoint place);
    void show(HTREEITEM item);
    void press(UINT message, QPoint at);
    LRESULT hitTest(TVHITTESTINFO& question);

    void paint(HDC context) override;
    void paintRow(HDC context, int row, const QColor& colour);
    void fontChanged() override { changed(); }

    // References to a node survive the insertion of others, but not its own removal. The root
    // counts as an element here.
    std::unordered_map<HTREEITEM, Node> nodes_;
    HTREEITEM selected_ = nullptr;
    TypedSearch search_;
    std::vector<Row> rows_;
    // True at the start, so the first rows() also sets up the scroll bar.
    bool stale_ = true;
};

// --- items

Node* TreeView::find(HTREEITEM item) {
    // A null item finds the root. Callers that need a real entry therefore test the handle for
    // null before they ask.
    const auto found = nodes_.find(item);
    return found == nodes_.end() ? nullptr : &found->second;
}

void TreeView::store(Node& node, const TVITEMW& item) {
    if ((item.mask & TVIF_TEXT) && item.pszText) node.text = viewOf(item.pszText);
    if (item.mask & TVIF_PARAM) node.data = item.lParam;
    // Bits outside stateMask stay as they are: an open entry (0x20) given state 0x10 with mask
    // 0x10 becomes 0x30, open and bold.
    if (item.mask & TVIF_STATE) node.state = (node.state & ~item.stateMask) | (item.state & item.stateMask);
}

HTREEITEM TreeView::insert(const TVINSERTSTRUCTW& wanted) {
    const HTREEITEM parent = rootAsNull(wanted.hParent);
    // An unknown parent ends the call before a handle is used up or a node made.
    if (!find(parent)) return nullptr;
    const HTREEITEM item = nextItem();
    Node& node = nodes_[item];
    node.parent = parent;
    store(node, wanted.item);
    std::vector<HTREEITEM>& siblings = find(parent)->children;
    // The end is the default, so TVI_LAST and a handle that is no child of this parent both
    // append.
    auto place = siblings.end();
    if (wanted.hInsertAfter == TVI_FIRST) {
        place = siblings.begin();
    } else if (const auto after = std::find(siblings.begin(), siblings.end(), wanted.hInsertAfter);
               after != siblings.end()) {
        place = after + 1;
    }
    siblings.insert(place, item);
    changed();
    return item;
}

BOOL TreeView::get(TVITEMW& item) {
    const Node* node = item.hItem ? find(item.hItem) : nullptr;
    if (!node) return FALSE;
    if ((item.mask & TVIF_TEXT) && item.pszText && item.cchTextMax > 0) {
        // cchTextMax counts the closing zero: with room for 4, \"Folder\" is cut to \"Fol\" and a
        // zero.
        const std::size_t copied = std::min(node->text.size(), static_cast<std::size_t>(item.cchTextMax) - 1);
        std::copy_n(node->text.data(), copied, item.pszText);
        item.pszText[copied] = 0;
    }
    if (item.mask & TVIF_PARAM) item.lParam = node->data;
    // The state is filled in whatever the mask says, and the selection's bit comes from selected_.
    item.state = node->state | (item.hItem == selected_ ? TVIS_SELECTED : 0);
    return TRUE;
}

void TreeView::removeNode(HTREEITEM item) {
    // Descendants go first, because the list that leads to them is part of the node erased below.
    // The entry's own handle is still in its parent's list afterwards; remove() takes it out
    // beforehand.
    for (const HTREEITEM child : std::vector<HTREEITEM>(find(item)->children)) removeNode(child);
    if (item) {
        nodes_.erase(item);
    } else {
        find(nullptr)->children.clear();
    }
}

void TreeView::remove(HTREEITEM item) {
    item = rootAsNull(item);
    Node* node = find(item);
    if (!node) return;
    const HTREEITEM before = selected_;
    HTREEITEM heir = nullptr;
    if (item) {
        // The heir must be found while the entry is still among its siblings. Removing B from A,
        // B, C selects C, removing C selects B, and an only child leaves the selection to its
        // parent.
        heir = neighbour(TVGN_NEXT, item);
        if (!heir) heir = neighbour(TVGN_PREVIOUS, item);
        if (!heir) heir = node->parent;
        std::erase(find(node->parent)->children, item);
    }
    // This has to be known before the nodes go, as isBelow() climbs through their parents. When
    // the root is emptied, any selected entry counts as below it.
    const bool selectionGoes = before && isBelow(before, item);
    removeNode(item);
    changed();
    if (!selectionGoes) return;
    // Cleared first, so that select() does not name the removed entry as the old one. If the
    // parent refuses the heir, nothing is selected.
    selected_ = nullptr;
    if (heir) select(heir, 0);
}

// An entry counts as below itself. With above null the climb ends at the root and the answer is
// true. The item must exist or be null.
bool TreeView::isBelow(HTREEITEM item, HTREEITEM above) {
    while (item && item != above) item = find(item)->parent;
    return item == above;
}

HTREEITEM TreeView::neighbour(WPARAM relation, HTREEITEM item) {
    const Node* node = find(rootAsNull(item));
    if (!node) return nullptr;
    switch (relation) {
        case TVGN_ROOT:
            return find(nullptr)->children.empty() ? nullptr : find(nullptr)->children.front();
        case TVGN_CARET:
            return selected_;
        case TVGN_PARENT:
            return node->parent;
        case TVGN_CHILD:
            return node->children.empty() ? nullptr : node->children.front();
        case TVGN_FIRSTVISIBLE:
            // rows() is called before the position is read, as a rebuild applies the position anew
            // to the changed limits.
            return rows().empty() ? nullptr : rows()[static_cast<std::size_t>(bar_.position)].item;
        case TVGN_NEXT:
        case TVGN_PREVIOUS: {
            if (!item) return nullptr;
            const std::vector<HTREEITEM>& siblings = find(node->parent)->children;
            const auto place = std::find(siblings.begin(), siblings.end(), item);
            if (relation == TVGN_PREVIOUS) return place == siblings.begin() ? nullptr : *(place - 1);
            return place + 1 == siblings.end() ? nullptr : *(place + 1);
        }
        default:
            return nullptr;
    }
}

// --- selection

LRESULT TreeView::notifyItem(UINT code, HTREEITEM before, HTREEITEM now, UINT action) {
    // A null or unknown item leaves its record zeroed with an empty mask. The text is not sent
    // along; a parent that wants it can ask by TVM_GETITEMW.
    const auto describe = [&](HTREEITEM item) {
        TVITEMW result{};
        if (const Node* node = item ? find(item) : nullptr) {
            result.mask = TVIF_HANDLE | TVIF_PARAM | TVIF_STATE;
            result.hItem = item;
            result.state = node->state;
            result.lParam = node->data;
        }
        return result;
    };
    NMTREEVIEWW record{};
    record.action = action;
    record.itemOld = describe(before);
    record.itemNew = describe(now);
    return notifyParent(record.hdr, code);
}

// The parent is asked first, and a nonzero answer keeps the old selection. Only after the change
// is it told again. Choosing the selected entry again succeeds without notices, and null clears
// the selection. The action is passed on to the parent: 0 for unknown, 1 for the mouse, 2 for the
// keyboard.
bool TreeView::select(HTREEITEM item, UINT action) {
    item = rootAsNull(item);
    if (item && !find(item)) return false;
    if (item == selected_) return true;
    const HTREEITEM before = selected_;
    if (notifyItem(TVN_SELCHANGINGW, before, item, action)) return false;
    selected_ = item;
    if (item) show(item);
    redraw();
    notifyItem(TVN_SELCHANGEDW, before, item, action);
    return true;
}

bool TreeView::expand(HTREEITEM item, WPARAM how, bool byPerson) {
    Node* node = item ? find(rootAsNull(item)) : nullptr;
    // False means there is nothing to open or close: no item, an unknown one, or one without
    // children. An entry already in the wanted state gives true without a notice.
    if (!node || node->children.empty()) return false;
    const bool open = (node->state & TVIS_EXPANDED) != 0;
    const bool wanted = how == TVE_TOGGLE ? !open : how == TVE_EXPAND;
    if (open == wanted) return true;
    node->state ^= TVIS_EXPANDED;
    changed();
    // Closing a branch would hide a selection inside it, so the selection moves up to the closed
    // entry. That entry itself is excluded, because isBelow() counts it too.
    if (!wanted && selected_ && selected_ != item && isBelow(selected_, item)) select(item, 0);
    // The parent hears of what a person did, not of its own TVM_EXPAND.
    if (byPerson) notifyItem(TVN_ITEMEXPANDEDW, nullptr, item, wanted ? TVE_EXPAND : TVE_COLLAPSE);
    return true;
}

bool TreeView::keyDown(WPARAM key) {
    const int last = static_cast<int>(rows().size()) - 1;
    if (last < 0) return false;
    // Without a visible selection, rowOf() gives -1 and the keys start from row 0. VK_DOWN checks
    // selected_ so that its first press lands on row 0 and not on row 1.
    const int row = std::max(rowOf(selected_), 0);
    const auto go = [&](int wanted) {
        select(rows()[static_cast<std::size_t>(std::clamp(wanted, 0, last))].item, 2);
    };
    // In a right-to-left tree the branches grow to the left, so the left arrow opens and the right
    // one closes.
    if (rightToLeft() && (key == VK_LEFT || key == VK_RIGHT)) key = key == VK_LEFT ? VK_RIGHT : VK_LEFT;
    const Node* node = selected_ ? find(selected_) : nullptr;
    const bool open = node && !node->children.empty() && (node->state & TVIS_EXPANDED);
    switch (key) {
        case VK_UP:
            go(row - 1);
            return true;
        case VK_DOWN:
            go(selected_ ? row + 1 : 0);
            return true;
        case VK_PRIOR:
            // A page moves one row less than it shows: with 8 rows, row 10 leads to 3 or 17. go()
            // stops at the first and last row.
            go(row - bar_.page + 1);
            return true;
        case VK_NEXT:
            go(row + bar_.page - 1);
            return true;
        case VK_HOME:
            go(0);
            return true;
        case VK_END:
            go(last);
            return true;
        case VK_LEFT:
            // An open entry is closed first; the next press goes to its parent. At the top level
            // the parent is null and the selection stays.
            if (open)
                expand(selected_, TVE_COLLAPSE, true);
            else if (node && node->parent)
                select(node->parent, 2);
            return true;
        case VK_RIGHT:
            if (open)
                go(row + 1);
            else
                expand(selected_, TVE_EXPAND, true);
            return true;
        default:
            return false;
    }
}

void TreeView::typed(char16_t character) {
    if (character == u'+' || character == u'-') {
        expand(selected_, character == u'+' ? TVE_EXPAND : TVE_COLLAPSE, true);
        return;
    }
    // Enter, Tab, Escape and the like also arrive as characters and must not become part of the
    // searched text.
    if (character < 0x20) return;
    const auto [typed, mayStay] = search_.add(character);
    const std::u16string wanted = foldCase(typed);
    const int count = static_cast<int>(rows().size());
    const int start = rowOf(selected_);
    // Searches the rows after the selection, then round from the top; entries in closed branches
    // are not found. Step 0 tries the selected row itself, which may still fit a longer text.
    // Adding count keeps the dividend from being negative without a selection: with 5 rows, step 1
    // gives (-1 + 1 + 5) % 5 = 0, the first row.
    for (int step = mayStay ? 0 : 1; step <= count; ++step) {
        const HTREEITEM item = rows()[static_cast<std::size_t>((start + step + count) % count)].item;
        if (!foldCase(find(item)->text).starts_with(wanted)) continue;
        select(item, 2);
        return;
    }
}

// --- rows

void TreeView::collect(HTREEITEM item, int level) {
    // Each entry comes before its children, and closed branches are passed over: an open A with B
    // and C, followed by D, gives A, B, C, D at levels 0, 1, 1, 0. Entries inside a closed branch
    // keep their own state, so reopening shows them as they were.
    for (const HTREEITEM child : find(item)->children) {
        rows_.push_back({child, level});
        if (find(child)->state & TVIS_EXPANDED) collect(child, level + 1);
    }
}

// Rebuilds the list only when something has changed. The reference stays, but its rows are
// replaced by the first call after changed(), so positions and references into it must not be kept
// across a change.
const std::vector<TreeView::Row>& TreeView::rows() {
    if (!stale_) return rows_;
    // Cleared before the work, so that a call back into rows(), as settle() makes, does not start
    // the rebuild again.
    stale_ = false;
    rows_.clear();
    collect(nullptr, 0);
    bar_.maximum = std::max(static_cast<int>(rows_.size()) - 1, 0);
    // Only whole rows count: 200 pixels with rows of 19 make a page of 10. The lower limit of 1
    // serves a window too small for a single row.
    bar_.page = std::max(inner().height() / rowHeight(), 1);
    bar_.moveTo(bar_.position);
    return rows_;
}

// Costs little, so several changes in a row lead to just one rebuild at the next rows().
void TreeView::changed() {
    stale_ = true;
    redraw();
}

int TreeView::rowOf(HTREEITEM item) {
    const auto found =
        std::find_if(rows().begin(), rows().end(), [&](const Row& row) { return row.item == item; });
    // -1 stands for an entry without a row: null, unknown, or inside a closed branch.
    return found == rows_.end() ? -1 : static_cast<int>(found - rows_.begin());
}

// All rows are equally high, bold ones too. rowRect() multiplies by this height and rowAt()
// divides by it.
int TreeView::rowHeight() const {
    return textSize(font(), {}).height() + draw::scaled(5);
}

QRect TreeView::rowsArea() {
    // The rows are brought up to date first, so that besideBar() works with the bar's present
    // limits.
    settle();
    return besideBar();
}

QRect TreeView::rowRect(int row) {
    const QRect area = rowsArea();
    // Rows scrolled out above get a place above the area: with position 10 and a height of 19, row
    // 12 starts 38 below the top and row 9 starts 19 above it.
    return {area.left(), area.top() + (row - bar_.position) * rowHeight(), area.width(), rowHeight()};
}

int TreeView::textLeft(const Row& row) {
    // Buttons or lines at the root need a column of their own before the top entries. With a gap
    // of 4 and an indent of 18, a label at level 1 then starts at 4 + 2 * 18 = 40, just where its
    // button, from 22 on, ends.
    const int root = has(TVS_LINESATROOT) || has(TVS_HASBUTTONS) ? 1 : 0;
    return kGap + (row.level + root) * kIndent;
}

QRect TreeView::labelRect(int row) {
    const Row& entry = rows()[static_cast<std::size_t>(row)];
    QFont face = font();
    // Measured in the same weight that paintRow() draws with, since bold text is wider.
    face.setBold((find(entry.item)->state & TVIS_BOLD) != 0);
    const QRect line = rowRect(row);
    const int left = textLeft(entry);
    const int width = std::min(QFontMetrics(face).horizontalAdvance(shown(find(entry.item)->text)) + 2 * kGap,
                               line.width() - left);
    const QRect label(line.left() + left, line.top(), width, line.height());
    // Places are worked out from left to right and mirrored within the row at the end, so
    // textLeft() needs no second case. buttonRect() does the same.
    return QStyle::visualRect(rightToLeft() ? Qt::RightToLeft : Qt::LeftToRight, line, label);
}

QRect TreeView::buttonRect(int row) {
    const Row& entry = rows()[static_cast<std::size_t>(row)];
    const QRect line = rowRect(row);
    const QRect button(line.left() + kGap + entry.level * kIndent, line.top(), kIndent, line.height());
    return QStyle::visualRect(rightToLeft() ? Qt::RightToLeft : Qt::LeftToRight, line, button);
}

int TreeView::rowAt(QPoint place) {
    const QRect area = rowsArea();
    if (!area.contains(place)) return -1;
    const int row = bar_.position + (place.y() - area.top()) / rowHeight();
    // The space below the last row belongs to no entry.
    return row < static_cast<int>(rows().size()) ? row : -1;
}

void TreeView::show(HTREEITEM item) {
    // Opens every closed entry above the item, without notices to the parent, since a row exists
    // only when all of them are open. The item must exist and must not be null.
    for (HTREEITEM above = find(item)->parent; above; above = find(above)->parent) {
        if (find(above)->state & TVIS_EXPANDED) continue;
        find(above)->state |= TVIS_EXPANDED;
        changed();
    }
    const int row = rowOf(item);
    if (row < bar_.position) scrollTo(row);
    // Scrolls no further than needed: with position 0 and a page of 10, row 12 moves the position
    // to 3 and becomes the last whole row.
    if (row >= bar_.position + bar_.page) scrollTo(row - bar_.page + 1);
}

void TreeView::press(UINT message, QPoint at) {
    SetFocus(window);
    const int row = rowAt(at);
    if (row < 0) return;
    const HTREEITEM item = rows()[static_cast<std::size_t>(row)].item;
    // A click on the button opens or closes without touching the selection and sends no NM_CLICK.
    // Entries without children have no button, so the same place selects them.
    if (has(TVS_HASBUTTONS) && buttonRect(row).contains(at) && !find(item)->children.empty()) {
        expand(item, TVE_TOGGLE, true);
        return;
    }
    select(item, 1);
    if (message == WM_LBUTTONDBLCLK) expand(item, TVE_TOGGLE, true);
    NMHDR header{};
    notifyParent(header, message == WM_LBUTTONDBLCLK ? NM_DBLCLK : NM_CLICK);
}

LRESULT TreeView::hitTest(TVHITTESTINFO& question) {
    // The point is packed like that of a mouse message, so it passes through the same conversion
    // as the clicks in press().
    const QPoint at = seen(MAKELPARAM(static_cast<WORD>(question.pt.x), static_cast<WORD>(question.pt.y)));
    const int row = rowAt(at);
    question.hItem = row < 0 ? nullptr : rows()[static_cast<std::size_t>(row)].item;
    question.flags = row < 0 ? 0 : buttonRect(row).contains(at) ? TVHT_ONITEMBUTTON : TVHT_ONITEM;
    return reinterpret_cast<LRESULT>(question.hItem);
}

std::optional<LRESULT> TreeView::answerProgram(UINT message, WPARAM wParam, LPARAM lParam) {
    // Only some messages carry a handle here; for the others lParam points to a record and this
    // value is not used.
    const auto item = reinterpret_cast<HTREEITEM>(lParam);
    switch (message) {
        case TVM_INSERTITEMW:
            return reinterpret_cast<LRESULT>(insert(*reinterpret_cast<const TVINSERTSTRUCTW*>(lParam)));
        case TVM_DELETEITEM:
            remove(item);
            return TRUE;
        case TVM_GETITEMW:
            return get(*reinterpret_cast<TVITEMW*>(lParam));
        case TVM_SETITEMW: {
            const auto& wanted = *reinterpret_cast<const TVITEMW*>(lParam);
            Node* node = wanted.hItem ? find(wanted.hItem) : nullptr;
            if (!node) return FALSE;
            store(*node, wanted);
            // New state bits may open or close a branch, and a new text changes the label's width.
            changed();
            return TRUE;
        }
        case TVM_EXPAND:
            return expand(item, wParam, false);
        case TVM_GETCOUNT:
            // The root's node is not an entry of the program's.
            return static_cast<LRESULT>(nodes_.size()) - 1;
        case TVM_GETNEXTITEM:
            return reinterpret_cast<LRESULT>(neighbour(wParam, item));
        case TVM_SELECTITEM:
            if (wParam != TVGN_FIRSTVISIBLE) return select(item, 0);
            if (!item || !find(item)) return FALSE;
            // show() goes first, as an entry in a closed branch has no row to scroll to.
            // scrollTo() then asks for that row at the top, even if it was already in view.
            show(item);
            scrollTo(rowOf(item));
            return TRUE;
        case TVM_ENSUREVISIBLE:
            if (!item || !find(item)) return FALSE;
            show(item);
            return TRUE;
        case TVM_GETITEMRECT: {
            auto* area = reinterpret_cast<RECT*>(lParam);
            HTREEITEM wanted = nullptr;  // the record's first bytes name the item
            // The handle is copied out bytewise before the rectangle is written over the same
            // memory. It can be wider than the first field of RECT.
            std::copy_n(reinterpret_cast<const char*>(area), sizeof wanted, reinterpret_cast<char*>(&wanted));
            const int row = wanted ? rowOf(wanted) : -1;
            if (row < 0) return FALSE;
            *area = counted(wParam ? labelRect(row) : rowRect(row));
            return TRUE;
        }
        case TVM_HITTEST:
            return hitTest(*reinterpret_cast<TVHITTESTINFO*>(lParam));
        default:
            return std::nullopt;
    }
}

LRESULT TreeView::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    if (answerBar(message, wParam, lParam)) return 0;
    if (const auto result = answerProgram(message, wParam, lParam)) return *result;
    switch (message) {
        case WM_SIZE:
            // The page in rows() depends on the window's height, so a new size makes the list
            // stale although the entries are the same.
            changed();
            return 0;
        case WM_GETDLGCODE:
            // Besides the arrows the tree wants characters, which a dialog would otherwise take as
            // shortcuts to its controls.
            return DLGC_WANTARROWS | DLGC_WANTCHARS;
        case WM_KEYDOWN:
            if (!keyDown(wParam)) return Control::answer(message, wParam, lParam);
            // A key that moved or opened something ends the typed search. Letters also come as
            // WM_KEYDOWN before their WM_CHAR, but keyDown() declines them, so the search lives on
            // between letters.
            search_ = {};
            return 0;
        case WM_CHAR:
            typed(static_cast<char16_t>(wParam));
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            press(message, seen(lParam));
            return 0;
        case WM_SETFOCUS:
        case WM_KILLFOCUS: {
            search_ = {};
            // The selection looks different with and without the focus.
            redraw();
            NMHDR header{};
            notifyParent(header, message == WM_SETFOCUS ? NM_SETFOCUS : NM_KILLFOCUS);
            return 0;
        }
        default:
            return Control::answer(message, wParam, lParam);
    }
}

// --- painting

void TreeView::paint(HDC context) {
    const QColor colour = fillBackground(context, WM_CTLCOLORLISTBOX, COLOR_WINDOW);
    // rowsArea() also brings rows_ up to date, which the painting below reads directly.
    const int bottom = rowsArea().bottom();
    paintRows(context, [&] {
        const int count = static_cast<int>(rows_.size());
        // Goes on while a row's top is within the area, so a last row that only partly fits is
        // drawn too.
        for (int row = bar_.position; row < count && rowRect(row).top() <= bottom; ++row)
            paintRow(context, row, colour);
    });
}

void TreeView::paintRow(HDC context, int row, const QColor& colour) {
    const Row entry = rows_[static_cast<std::size_t>(row)];
    const Node& node = *find(entry.item);
    const QRect label = labelRect(row);
    // Without the focus the selection is shown only if the program asked for that by
    // TVS_SHOWSELALWAYS.
    const bool selected = entry.item == selected_ && (focused() || has(TVS_SHOWSELALWAYS));
    paintStyled(context, [&](QPainter& painter, QStyle& style) {
        if (has(TVS_HASBUTTONS) && !node.children.empty()) {
            QStyleOption branch;
            prepare(branch, buttonRect(row));
            branch.state |= QStyle::State_Children | QStyle::State_Item;
            if (node.state & TVIS_EXPANDED) branch.state |= QStyle::State_Open;
            style.drawPrimitive(QStyle::PE_IndicatorBranch, &branch, &painter);
        }
        // The overlay's number lies in bits 8 to 11 of the state: 0x0200 gives 2. Numbers above 3
        // are taken as 3.
        const auto sign = static_cast<Sign>(std::min((node.state & TVIS_OVERLAYMASK) >> 8, 3U));
        const int side = label.height() - 4;
        // The sign stands 2 pixels beyond the end of the label on either side; right() is the
        // label's last pixel, hence the 3.
        const int behind = rightToLeft() ? label.left() - side - 2 : label.right() + 3;
        paintSign(painter, QRect(behind, label.top() + 2, side, side), sign);
        const QPalette::ColorGroup group = !enabled() ? QPalette::Disabled : QPalette::Active;
        QColor ink = enabled() ? colour : palette().color(group, QPalette::Text);
        if (selected) {
            painter.fillRect(label, focused() ? palette().color(group, QPalette::Highlight)
                                              : palette().color(QPalette::Window).darker(110));
            // Without the focus the selection is only a darker background, on which the usual ink
            // stays.
            if (focused()) ink = palette().color(group, QPalette::HighlightedText);
        }
        QFont face = font();
        face.setBold((node.state & TVIS_BOLD) != 0);
        painter.setPen(ink);
        drawLine(painter, label.adjusted(kGap, 0, -kGap / 2, 0), face, node.text, rightToLeft());
    });
}

}  // namespace

void registerTreeViews() {
    registerControl<TreeView>(WC_TREEVIEWW);
}

}  // namespace platform::controls
