// Boxes to type in, of one line or many.
#include "controls/classes.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <utility>

#include <QPainter>
#include <QStyleOption>

#include "controls/clipboard.h"
#include "controls/scrolled_control.h"
#include "controls/text_lines.h"
#include "kernel/text.h"

namespace platform::controls {

namespace {

constexpr char16_t kBullet = u'\u25CF';
// Holds until a program sends EM_LIMITTEXT.
constexpr int kDefaultLimit = 30000;
constexpr int kUnlimited = 0x7FFFFFFE;
constexpr draw::Pixels kMargin{3};
constexpr WPARAM kSelectAll = 1, kCopy = 3, kPaste = 22, kCut = 24, kUndo = 26;  // characters typed with Ctrl
constexpr draw::Pixels kTremble{4};  // that a hand moves while it clicks

/// A number with its comma is one word.
bool isWordCharacter(char16_t character) {
    return !QChar::isSpace(character);
}

// now_ holds the text and the selection; lines_ is only a layout made from it. Whatever alters the
// text must therefore call layOut() before a place is asked of lines_, as setText() does directly
// and replace() and undo() do through changed(). Keys, mouse and messages all end in select(),
// replace(), undo() or setText().
class Edit final : public ScrolledControl {
public:
    explicit Edit(HWND window);
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    /// What programs ask and tell (EM_...); null: the message is another one.
    std::optional<LRESULT> answerProgram(UINT message, WPARAM wParam, LPARAM lParam);

    // Anchor and caret are places between characters, from 0 to the length. The anchor stays put
    // while the caret moves, so it may be the greater one; equal places mean that nothing is
    // selected. from() and to() give them in order.
    struct State {
        std::u16string text;
        int anchor = 0;
        int caret = 0;
    };

    bool multiline() const { return has(ES_MULTILINE); }
    bool changeable() const { return !has(ES_READONLY) && enabled(); }
    int length() const { return static_cast<int>(now_.text.size()); }
    int from() const { return std::min(now_.anchor, now_.caret); }
    int to() const { return std::max(now_.anchor, now_.caret); }

    void setText(LPCWSTR text);
    LRESULT getText(WPARAM characters, LPWSTR buffer) const;
    void select(int anchor, int caret);
    void selectWord(int place);
    /// Puts a text in place of another one, as far as the limit lets it in.
    void replace(int start, int end, std::u16string_view text, bool typed = false);
    void replaceSelection(std::u16string_view text, bool typed = false) {
        replace(from(), to(), text, typed);
    }
    void noteForUndo(bool erasing, bool typed);
    void changed();
    void undo();
    void copy(bool cut);
    void paste();

    bool keyDown(WPARAM key);
    void typed(WPARAM character);
    // While selecting, only the caret moves; otherwise the anchor goes along and the selection is
    // gone.
    void moveCaret(int to, bool selecting) { select(selecting ? now_.anchor : to, to); }
    int step(int from, int direction, bool byWord) const;
    int lineEnd(int direction) const;
    int linesAway(int lines) const;
    void erase(int direction, bool byWord);

    bool barShown() const override { return (frame_ & WS_VSCROLL) != 0; }
    QRect textArea() const;
    void layOut();
    void showCaret();
    QPoint origin() const;
    int hit(QPoint mouse) const { return lines_.characterAt(mouse - origin()); }
    void mouse(UINT message, WPARAM keys, QPoint at);
    void paint(HDC context) override;
    void fontChanged() override { layOut(); }

    State now_;
    State before_;  // what undo brings back
    State start_;   // before all that was typed and erased since the caret was moved
    enum class Last { None, Typed, Erased };
    Last last_ = Last::None;  // the change that left the caret where it is
    // The first surrogate waits here until typed() gets the second.
    char16_t half_ = 0;       // of a sign that is being typed
    int limit_ = kDefaultLimit;
    bool modified_ = false;
    char16_t password_ = 0;
    TextLines lines_;
    int scrolled_ = 0;                 // pixels, of a single line
    int dragsFrom_ = 0;                // the character where the mouse button went down
    std::optional<QPoint> pressedAt_;  // until the mouse leaves that place
};

Edit::Edit(HWND window) : ScrolledControl(window) {
    if (has(ES_PASSWORD)) password_ = kBullet;
}

void Edit::setText(LPCWSTR text) {
    now_ = {std::u16string(viewOf(text)), 0, 0};
    // Undo has nothing to bring back after this, not even the text that was replaced.
    before_ = now_;
    last_ = Last::None;
    modified_ = false;
    scrolled_ = 0;
    layOut();
    redraw();
}

LRESULT Edit::getText(WPARAM characters, LPWSTR buffer) const {
    if (!buffer || characters == 0) return 0;
    // The room given includes the terminating zero, while the answer does not count it.
    const std::size_t copied = std::min(now_.text.size(), static_cast<std::size_t>(characters) - 1);
    std::copy_n(now_.text.data(), copied, buffer);
    buffer[copied] = 0;
    return static_cast<LRESULT>(copied);
}

void Edit::select(int anchor, int caret) {
    // Moving the caret ends a run of typing, so what is typed next is undone separately.
    last_ = Last::None;
    // Callers may pass any numbers: with 5 characters, 2 and 99 select from 2 to 5.
    now_.anchor = std::clamp(anchor, 0, length());
    now_.caret = std::clamp(caret, 0, length());
    showCaret();
    redraw();
}

/// The one that the place lies in or at, else the one before the blanks there.
void Edit::selectWord(int place) {
    const auto at = [&](int index) { return now_.text[static_cast<std::size_t>(index)]; };
    // The check of the bounds lets the loops below run up to either end of the text without
    // reading past it.
    const auto inWord = [&](int index) {
        return index >= 0 && index < length() && isWordCharacter(at(index));
    };
    while (place > 0 && at(place - 1) == u' ' && !inWord(place)) --place;
    // In "ab  cd" a place of 3 has gone back over the blank to 2 by now. The word then reaches
    // from 0 to 2, and "ab" is selected.
    int start = place;
    while (inWord(start - 1)) --start;
    while (inWord(place)) ++place;
    select(start, place);
}

void Edit::changed() {
    // The layout comes first, because showCaret() asks it where the caret is. The parent is told
    // last, as it may read the text or set another one in reply.
    layOut();
    showCaret();
    redraw();
    tellParent(EN_UPDATE);
    tellParent(EN_CHANGE);
}

/// What is typed in one go is undone in one, with all that was erased on the way. Erased last, it comes back
/// alone, also from behind what was pasted in its place.
void Edit::noteForUndo(bool erasing, bool typed) {
    // Must run before now_ is altered. Type "abc", erase one character and type "d": right after
    // erasing, undo brings back "abc"; after the "d" it brings back start_, the text before the
    // "a". Further erasing in a row leaves before_ alone, so it comes back as a whole.
    if (last_ == Last::None) start_ = now_;
    if (typed && !erasing)
        before_ = start_;
    else if (last_ != Last::Erased)
        before_ = now_;
    last_ = erasing ? Last::Erased : typed ? Last::Typed : Last::None;
}

// Expects start <= end, both within the text. This is the one way by which typing, pasting and
// erasing change the text.
void Edit::replace(int start, int end, std::u16string_view text, bool typed) {
    const auto replaced = static_cast<std::size_t>(end - start);
    const std::size_t kept = now_.text.size() - replaced;
    // With a limit of 10, 9 characters and 2 of them replaced, 7 are kept and 3 fit in. setText()
    // does not heed the limit, so more than that may be kept already; the room is then 0 instead
    // of a huge unsigned number.
    const std::size_t room =
        static_cast<std::size_t>(limit_) > kept ? static_cast<std::size_t>(limit_) - kept : 0;
    const bool cut = text.size() > room;
    if (cut) text = text.substr(0, room);
    if (cut && !text.empty() && QChar::isHighSurrogate(text.back())) text.remove_suffix(1);  // half a sign
    // In a full box with nothing selected, nothing changes and no undo step is made; the parent
    // only gets EN_MAXTEXT.
    if (!text.empty() || replaced > 0) {
        noteForUndo(text.empty(), typed);
        now_.text.replace(static_cast<std::size_t>(start), replaced, text);
        // Set directly and not with select(), which would end the run of typing that noteForUndo()
        // has just recorded.
        now_.anchor = now_.caret = start + static_cast<int>(text.size());
        modified_ = true;
        changed();
    }
    if (cut) tellParent(EN_MAXTEXT);
}

void Edit::undo() {
    // The states change places, so a second undo brings back what the first one took away.
    std::swap(now_, before_);
    last_ = Last::None;
    modified_ = true;
    changed();
}

void Edit::copy(bool cut) {
    // What stands in a password box does not reach the clipboard.
    if (from() == to() || password_) return;
    setClipboardText(
        now_.text.substr(static_cast<std::size_t>(from()), static_cast<std::size_t>(to() - from())));
    // In a box that cannot be changed, cutting only copies.
    if (cut && changeable()) replaceSelection({});
}

/// Nothing to paste, such as a picture, leaves the selection as it is.
void Edit::paste() {
    if (!changeable()) return;
    std::u16string text = clipboardText();
    // A single line takes only what precedes the first line break: "ab\r\ncd" gives "ab". Without
    // a break, find() gives a huge number and the minimum keeps the whole text.
    if (!multiline()) text.resize(std::min(text.find(u"\r\n"), text.size()));
    if (!text.empty()) replaceSelection(text);
}

// The place that one step leads to, with direction -1 or 1; at the end of the text it stays where
// it is. By word, blanks are passed first and then the word, so going forward stops behind a word
// and going back stops before one: in "ab cd", forward from 0 leads to 2 and then to 5.
int Edit::step(int from, int direction, bool byWord) const {
    const auto at = [&](int index) { return now_.text[static_cast<std::size_t>(index)]; };
    const auto inside = [&](int index) { return direction < 0 ? index > 0 : index < length(); };
    const auto next = [&](int index) { return at(direction < 0 ? index - 1 : index); };
    if (!inside(from)) return from;
    if (!byWord) {
        const int moved = from + direction;
        // A line's end and a pair of surrogates are one step each.
        const int pair = direction < 0 ? moved - 1 : from;
        // Here pair is the first of the two characters that would be crossed. In "a\r\nb", going
        // back from 3 gives moved = 2 and pair = 1, where the line break starts, so the step ends
        // at 1.
        const bool joined =
            pair >= 0 && pair + 1 < length() &&
            ((at(pair) == u'\r' && at(pair + 1) == u'\n') || QChar::isHighSurrogate(at(pair)));
        return joined ? moved + direction : moved;
    }
    while (inside(from) && !isWordCharacter(next(from))) from += direction;
    while (inside(from) && isWordCharacter(next(from))) from += direction;
    return from;
}

int Edit::lineEnd(int direction) const {
    const QPoint caret = lines_.caretAt(now_.caret);
    // Direction means the order of reading: a line that reads from right to left has its beginning
    // at the right.
    const bool toLeft = (direction < 0) != rightToLeft();
    // In a box of many lines the place asked for lies far beside the caret's line, so the layout
    // finds that line's end, also where it is merely wrapped.
    return multiline()     ? lines_.characterAt({toLeft ? -1 : 1 << 19, caret.y()})
           : direction < 0 ? 0
                           : length();
}

int Edit::linesAway(int lines) const {
    const QPoint caret = lines_.caretAt(now_.caret);
    const int wanted = caret.y() + lines * lines_.lineHeight();
    // Going up from near the top leads to the start of the text.
    if (wanted < 0) return 0;
    return lines_.characterAt({caret.x(), wanted});
}

void Edit::erase(int direction, bool byWord) {
    if (!changeable()) return;
    // With a selection, the anchor is the other end, and direction and byWord do not matter. At
    // the end of the text step() does not move, and replace() gets an empty range, which changes
    // nothing.
    const int end = from() == to() ? step(now_.caret, direction, byWord) : now_.anchor;
    replace(std::min(end, now_.caret), std::max(end, now_.caret), {});
}

bool Edit::keyDown(WPARAM key) {
    const bool selecting = GetKeyState(VK_SHIFT) < 0;
    const bool control = GetKeyState(VK_CONTROL) < 0;
    // At least one line, so the page keys still move in a very low box; the inner maximum keeps a
    // line height of 0 from being a divisor.
    const int page = std::max(textArea().height() / std::max(lines_.lineHeight(), 1), 1);
    switch (key) {
        case VK_LEFT:
        case VK_RIGHT: {
            // In text read from right to left, the left arrow leads forward.
            const bool back = (key == VK_LEFT) != rightToLeft();
            // An arrow without Shift first drops the selection and puts the caret at the end of it
            // that the arrow points to, without a further step.
            const bool leavesSelection = !selecting && from() != to();
            moveCaret(control           ? step(now_.caret, back ? -1 : 1, true)
                      : leavesSelection ? (back ? from() : to())
                                        : lines_.beside(now_.caret, key == VK_LEFT),
                      selecting);
            return true;
        }
        case VK_HOME:
            moveCaret(control ? 0 : lineEnd(-1), selecting);
            return true;
        case VK_END:
            moveCaret(control ? length() : lineEnd(1), selecting);
            return true;
        case VK_UP:
            moveCaret(multiline() ? linesAway(-1) : step(now_.caret, -1, false), selecting);
            return true;
        case VK_DOWN:
            moveCaret(multiline() ? linesAway(1) : step(now_.caret, 1, false), selecting);
            return true;
        case VK_PRIOR:
            // In a single line the key counts as used but does nothing.
            if (multiline()) moveCaret(linesAway(-page), selecting);
            return true;
        case VK_NEXT:
            if (multiline()) moveCaret(linesAway(page), selecting);
            return true;
        case VK_DELETE:
            // Shift with Delete cuts, but only if something is selected; otherwise it erases like
            // Delete alone.
            if (selecting && from() != to()) {
                copy(true);
            } else {
                erase(1, control);
            }
            return true;
        case VK_INSERT:
            if (control) copy(false);
            // Sent as a message rather than calling paste(), so a program that has put its own
            // procedure before this window's sees it.
            if (selecting) SendMessageW(window, WM_PASTE, 0, 0);
            return true;
        default:
            return false;
    }
}

void Edit::typed(WPARAM character) {
    switch (character) {
        case kSelectAll:
            select(0, length());
            return;
        case kCopy:
            copy(false);
            return;
        case kCut:
            copy(true);
            return;
        case kUndo:
            if (changeable()) undo();
            return;
        case kPaste:
            SendMessageW(window, WM_PASTE, 0, 0);
            return;
        case VK_BACK:
            erase(-1, GetKeyState(VK_CONTROL) < 0);
            return;
        case VK_RETURN:
            // Line ends are stored as two characters, which step() and paste() rely on. Counted as
            // typed, they are undone together with the text around them.
            if (multiline() && changeable()) replaceSelection(u"\r\n", true);
            return;
        default:
            break;
    }
    // What is left of the control characters is no text.
    if (character < 0x20 || character == 0x7F || !changeable()) return;
    if (has(ES_NUMBER) && (character < u'0' || character > u'9')) {
        MessageBeep(0);
        return;
    }
    char16_t unit = static_cast<char16_t>(character);
    if (has(ES_UPPERCASE)) unit = QChar(unit).toUpper().unicode();
    // The waiting half is taken out and cleared in one go. For a plain letter sign[0] is 0 and
    // only the second unit is inserted; for the second surrogate both go in with one call, so the
    // limit cannot let in just one of them.
    const char16_t sign[] = {std::exchange(half_, u'\0'), unit};
    if (QChar::isHighSurrogate(unit))
        half_ = unit;  // the other one follows, and there must be room for both
    else
        replaceSelection(std::u16string_view(sign, 2).substr(sign[0] ? 0 : 1), true);
}

QRect Edit::textArea() const {
    const int frame = framed() ? 1 : 0;
    // The margin is for the left and right only; above and below just the frame is left out.
    return besideBar().adjusted(kMargin + frame, frame, -kMargin - frame, -frame);
}

void Edit::layOut() {
    // One sign for each character of the text, so places in the layout are places in the text as
    // well.
    const std::u16string hidden(password_ ? now_.text.size() : 0, password_);
    // Lines are wrapped at the text area's width only in a box of many lines that does not scroll
    // sideways; 0 is passed for the others.
    const int width =
        multiline() && !(frame_ & WS_HSCROLL) && !has(ES_AUTOHSCROLL) ? std::max(textArea().width(), 1) : 0;
    lines_.layOut(password_ ? hidden : now_.text, font(), width,
                  rightToLeft() ? Qt::RightToLeft : Qt::LeftToRight);
    // The bar counts lines, not pixels.
    bar_.maximum = lines_.lineCount() - 1;
    bar_.page = std::max(textArea().height() / std::max(lines_.lineHeight(), 1), 1);
    bar_.moveTo(bar_.position);
}

/// Where the text's left upper corner stands.
QPoint Edit::origin() const {
    const QRect area = textArea();
    // Each line scrolled past lifts the text by one line height: at position 3 with lines of 16,
    // by 48.
    if (multiline()) return {area.left() - scrolled_, area.top() + 1 - bar_.position * lines_.lineHeight()};
    const int spare = std::max(area.width() - lines_.width(), 0);
    const DWORD side = style() & (ES_CENTER | ES_RIGHT);
    // With an area of 100 and a text of 40, 60 are spare: centred text is pushed by 30,
    // right-aligned text by 60. In a mirrored window right and left change places. Text wider than
    // the area has nothing to spare and starts at the left.
    const int pushed = side == ES_CENTER ? spare / 2 : (side == ES_RIGHT) != mirrored() ? spare : 0;
    return {area.left() + pushed - scrolled_, area.top() + (area.height() - lines_.lineHeight()) / 2};
}

void Edit::showCaret() {
    const QRect area = textArea();
    const QPoint caret = lines_.caretAt(now_.caret);
    if (multiline()) {
        const int line = caret.y() / std::max(lines_.lineHeight(), 1);
        if (line < bar_.position) bar_.moveTo(line);
        if (line >= bar_.position + bar_.page) bar_.moveTo(line - bar_.page + 1);
    }
    // One pixel more than the text needs, for the caret behind its last character.
    const int furthest = std::max(lines_.width() - area.width() + 1, 0);
    // In an area of 100 with the caret at 150, this scrolls by 51 and the caret stands at 99, the
    // last pixel column.
    if (caret.x() - scrolled_ > area.width() - 1) scrolled_ = caret.x() - area.width() + 1;
    if (caret.x() < scrolled_) scrolled_ = caret.x();
    // When the text has become shorter, this pulls it back instead of leaving an empty space at
    // its end.
    scrolled_ = std::clamp(scrolled_, 0, furthest);
}

void Edit::mouse(UINT message, WPARAM keys, QPoint at) {
    switch (message) {
        case WM_LBUTTONDOWN:
            // Movements and the release then arrive even from outside the window.
            SetCapture(window);
            if (!focused()) SetFocus(window);
            moveCaret(hit(at), (keys & MK_SHIFT) != 0);
            // Taken from the anchor and not from the hit, so that dragging after a click with
            // Shift goes on from the old anchor.
            dragsFrom_ = now_.anchor;
            pressedAt_ = at;
            break;
        case WM_LBUTTONDBLCLK:
            // No capture is taken here, so small movements afterwards do not disturb the selected
            // word.
            selectWord(hit(at));
            break;
        case WM_LBUTTONUP:
            if (GetCapture() == window) ReleaseCapture();
            break;
        default:
            if (GetCapture() != window) break;
            // No hand holds still while it clicks, and what the dialog selects then shall stay selected.
            if (pressedAt_ && (at - *pressedAt_).manhattanLength() <= kTremble) break;
            // Once the mouse has left the place, coming back near it is part of the drag.
            pressedAt_.reset();
            select(dragsFrom_, hit(at));
            break;
    }
}

std::optional<LRESULT> Edit::answerProgram(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case EM_UNDO:
            undo();
            return TRUE;
        case EM_GETSEL:
            if (wParam) *reinterpret_cast<DWORD*>(wParam) = static_cast<DWORD>(from());
            if (lParam) *reinterpret_cast<DWORD*>(lParam) = static_cast<DWORD>(to());
            // The answer has only 16 bits for each end, so beyond 65535 it is -1; the two pointers
            // get the full numbers in any case.
            return from() > 0xFFFF || to() > 0xFFFF
                       ? -1
                       : MAKELPARAM(static_cast<WORD>(from()), static_cast<WORD>(to()));
        case EM_SETSEL: {
            const int start = static_cast<int>(wParam);
            const int end = static_cast<int>(lParam);
            if (start < 0) {  // take the selection away
                select(now_.caret, now_.caret);
            } else {
                // The pair 0 and -1 thus selects everything. The second number becomes the caret,
                // and select() brings both within the text.
                select(start, end < 0 ? length() : end);
            }
            return 0;
        }
        case EM_LIMITTEXT:
            // 0 lifts the limit. Text that is already longer stays as it is.
            limit_ = wParam ? static_cast<int>(std::min<WPARAM>(wParam, kUnlimited)) : kUnlimited;
            return 0;
        case EM_GETMODIFY:
            return modified_;
        case EM_SETMODIFY:
            modified_ = wParam != 0;
            return 0;
        default:
            return std::nullopt;
    }
}

LRESULT Edit::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    // The scroll bar is asked first, then the EM_ messages, then those below; what nobody takes
    // goes to Control::answer().
    if (multiline() && answerBar(message, wParam, lParam)) return 0;
    if (const auto result = answerProgram(message, wParam, lParam)) return *result;
    switch (message) {
        case WM_CREATE:
            setText(reinterpret_cast<const CREATESTRUCTW*>(lParam)->lpszName);
            return 0;
        case WM_SETTEXT:
            setText(reinterpret_cast<LPCWSTR>(lParam));
            // Only a single line reports a text set by a program; typing is reported by both
            // kinds.
            if (!multiline()) {
                tellParent(EN_UPDATE);
                tellParent(EN_CHANGE);
            }
            return TRUE;
        case WM_GETTEXT:
            return getText(wParam, reinterpret_cast<LPWSTR>(lParam));
        case WM_GETTEXTLENGTH:
            return length();
        case WM_SIZE:
            layOut();
            redraw();
            return 0;
        case WM_GETDLGCODE: {
            const auto* key = reinterpret_cast<const MSG*>(lParam);
            // lParam may be null when the dialog only asks in general. With ES_WANTRETURN the box
            // claims the Enter key, which would otherwise press the dialog's default button.
            const bool newLine = has(ES_WANTRETURN) && key && key->wParam == VK_RETURN;
            return DLGC_HASSETSEL | DLGC_WANTCHARS | DLGC_WANTARROWS | (newLine ? DLGC_WANTMESSAGE : 0);
        }
        case WM_KEYDOWN:
            return keyDown(wParam) ? 0 : Control::answer(message, wParam, lParam);
        case WM_CHAR:
            typed(wParam);
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_LBUTTONUP:
        case WM_MOUSEMOVE:
            mouse(message, wParam, seen(lParam));
            return 0;
        case WM_SETFOCUS:
            // The caret and the selection are painted only with the focus, so gaining or losing it
            // needs a new picture.
            redraw();
            tellParent(EN_SETFOCUS);
            return 0;
        case WM_KILLFOCUS:
            redraw();
            tellParent(EN_KILLFOCUS);
            return 0;
        case WM_CUT:
            copy(true);
            return 0;
        case WM_PASTE:
            paste();
            return 0;
        default:
            return Control::answer(message, wParam, lParam);
    }
}

void Edit::paint(HDC context) {
    // A box that cannot be changed asks the parent for the colours of a static text.
    const bool still = !changeable();
    const QColor colour = still ? fillBackground(context, WM_CTLCOLORSTATIC, COLOR_BTNFACE)
                                : fillBackground(context, WM_CTLCOLOREDIT, COLOR_WINDOW);
    paintStyled(context, [&](QPainter& painter, QStyle& style) {
        if (framed()) {
            QStyleOptionFrame frame;
            prepare(frame, client());
            frame.lineWidth = 1;
            style.drawPrimitive(QStyle::PE_FrameLineEdit, &frame, &painter);
        }
        paintBar(painter, style);
        // One pixel wider on both sides than the text area, so a caret at its edge is not cut off.
        painter.setClipRect(textArea().adjusted(-1, 0, 1, 0));
        painter.setPen(colour);
        const QPoint start = origin();
        const bool active = focused();
        // Without the focus an empty range is passed; the selection itself is kept in now_ and
        // shows again later.
        lines_.draw(painter, start, active ? from() : 0, active ? to() : 0);
        if (active && !has(ES_READONLY)) {
            const QPoint caret = start + lines_.caretAt(now_.caret);
            painter.fillRect(QRect(caret, QSize(1, lines_.lineHeight())), colour);
        }
    });
}

}  // namespace

void registerEdits() {
    registerControl<Edit>(u"Edit");
}

}  // namespace platform::controls
