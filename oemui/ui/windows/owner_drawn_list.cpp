/*
 * Draws a list box with disabled and marked entries and keeps the selection off the disabled ones.
 * Both states are bits in each entry's item data, read by the drawing as well as by the input
 * handling. onMessage sees keys and mouse first and swallows what would lead to a disabled entry;
 * the rest goes to the list box, which handles it as usual. The list needs LBS_HASSTRINGS, since
 * the texts are read back from it.
 */
#include "windows/owner_drawn_list.h"

#include "text.h"
#include "windows/entry_line.h"

LRESULT OwnerDrawListBox::dataOf(int entry) const {
    const LRESULT data = send(LB_GETITEMDATA, static_cast<WPARAM>(entry));
    // LB_ERR is -1, in which every bit is set; taken as data it would also mean marked.
    return data == LB_ERR ? kEnabled : data;
}

bool OwnerDrawListBox::setFlag(int entry, LRESULT flag, bool set) {
    if (entry < 0 || entry >= count()) return false;
    const LRESULT data = dataOf(entry);
    // Changes one bit and keeps the others: clearing kMarked (2) in 3 leaves 1.
    return send(LB_SETITEMDATA, static_cast<WPARAM>(entry), set ? data | flag : data & ~flag) != LB_ERR;
}

std::u16string OwnerDrawListBox::textOf(int entry) const {
    const LRESULT length = send(LB_GETTEXTLEN, static_cast<WPARAM>(entry));
    if (length <= 0) return {};
    std::u16string text(static_cast<std::size_t>(length), u'\0');
    // LB_GETTEXT also writes a terminating zero, which falls on the one that the string keeps
    // behind its text.
    send(LB_GETTEXT, static_cast<WPARAM>(entry), reinterpret_cast<LPARAM>(text.data()));
    return text;
}

// --- how it looks

void OwnerDrawListBox::setMark(HMODULE module, int number) {
    mark = Icon(LoadIconW(module, MAKEINTRESOURCEW(number)));
    // Only ever raises the height.
    if (mark && send(LB_GETITEMHEIGHT) < kMarkHeight) send(LB_SETITEMHEIGHT, 0, kMarkHeight);
}

void OwnerDrawListBox::draw(const DRAWITEMSTRUCT& item) const {
    const int entry = static_cast<int>(item.itemID);
    // An empty list reports the item -1 so that its focus can still be shown.
    if (entry < 0) {
        if (item.itemState & ODS_FOCUS) DrawFocusRect(item.hDC, &item.rcItem);
        return;
    }
    // A disabled entry shows no mark, though its bit is kept.
    const bool enabled = isEnabled(entry), marked = enabled && dataOf(entry) & kMarked;
    // The room depends on which icons the list has and not on this entry, so that all texts begin
    // at the same place.
    drawEntryLine(item, {.text = textOf(entry),
                         .room = 2 * entryUnit() + ScreenPixels{mark   ? 27
                                                                : icon ? 16
                                                                       : 5},
                         .sign = marked && !mark ? u" »" : u"",
                         .isPossible = enabled});
    // Twice the height, because the picture is in the upper half of the icon.
    if (marked && mark) drawEntryIcon(item, mark.get(), 2 * kMarkHeight);
    if (!enabled && icon) drawEntryIcon(item, icon.get(), item.rcItem.bottom - item.rcItem.top);
}

// --- how it is used

std::optional<LRESULT> OwnerDrawListBox::onMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    bool isDone = false;
    switch (message) {
        case WM_KEYDOWN:
            if (wParam == VK_UP || wParam == VK_LEFT) isDone = step(-1);
            if (wParam == VK_DOWN || wParam == VK_RIGHT) isDone = step(1);
            break;
        case WM_CHAR:
            isDone = search(static_cast<WCHAR>(wParam));
            break;
        case WM_LBUTTONDOWN:
            isDone = isOverDisabled(lParam);
            break;
        case WM_MOUSEMOVE:
            isDone = wParam == MK_LBUTTON && isOverDisabled(lParam);
            break;
        default:
            break;
    }
    // An answer of 0 keeps the message from the list box; no answer lets it through.
    return isDone ? std::optional<LRESULT>(0) : std::nullopt;
}

void OwnerDrawListBox::choose(int entry) {
    send(LB_SETCURSEL, static_cast<WPARAM>(entry));
    // LB_SETCURSEL sends no notification of its own, so the parent is told as if the user had
    // chosen.
    tellParent(LBN_SELCHANGE);
}

bool OwnerDrawListBox::step(int direction) {
    const int selected = static_cast<int>(send(LB_GETCURSEL)), all = count();
    int entry = selected + direction;
    // Without a selection, at either end or next to an enabled entry, the list box handles the key
    // itself.
    if (selected < 0 || entry < 0 || entry >= all || isEnabled(entry)) return false;
    while (entry >= 0 && entry < all && !isEnabled(entry)) entry += direction;
    // With 0 selected and 1 and 2 disabled, Down chooses 3. If no enabled entry follows, the
    // selection stays and the key is still swallowed.
    if (entry >= 0 && entry < all) choose(entry);
    return true;
}

/// The list itself would stop at an entry that can't be chosen.
bool OwnerDrawListBox::search(WCHAR typed) {
    const int selected = static_cast<int>(send(LB_GETCURSEL)), all = count();
    bool passed = false;
    // Starts behind the selection and wraps round, leaving out the selected entry itself.
    for (int i = 1; selected >= 0 && i < all; ++i) {
        const int entry = (selected + i) % all;
        const std::u16string text = textOf(entry);
        if (text.empty() || !equalNoCase({text.data(), 1}, {&typed, 1})) continue;
        if (!isEnabled(entry)) {
            passed = true;
            continue;
        }
        // If the first match is enabled, the list box gets the key and finds it alone. Only after
        // a disabled match is the choice made here; if all matches are disabled, the key is
        // swallowed without a change.
        if (passed) choose(entry);
        break;
    }
    return passed;
}

bool OwnerDrawListBox::isOverDisabled(LPARAM place) const {
    const LRESULT hit = send(LB_ITEMFROMPOINT, 0, place);
    // A mouse message packs its client coordinates just as LB_ITEMFROMPOINT expects them. A high
    // word other than 0 means that the point is outside and the entry merely the nearest.
    return HIWORD(hit) == 0 && count() > 0 && !isEnabled(LOWORD(hit));
}
