/*
 * Lists the printing shortcuts, applies the chosen one, and lets people save, delete or reset. The
 * sheet's store holds the shortcuts; the page keeps a copy and the index of the current one, which
 * the list, the drawing and the buttons share. Whenever the store or the choice may have changed,
 * findShortcuts has to run to bring copy and index back in step. choosePlace hands a choice to the
 * store, and onAccepted then looks the place up again.
 */
#include "pages/shortcuts_page.h"

#include <algorithm>

#include "control_draw.h"
#include "dialogs/shortcut_name_dialog.h"
#include "resources/shortcut_pages.h"
#include "rules/feature_questions.h"

namespace {
enum Text : int {
    kAskDelete = 3011,
    kPageTitle = 4255,
    kNoName = 5149,
    kAskName = 5150,
    kAskReplace = 5336,
    kCantReplace = 5337,
    kTooMany = 5414,
    kTitle = 6163,
    kCustomized = 6164,
    kCustomSettings = 4265,
    kNotWritten = 3885,
};

// The place counts in the store's list, not in the page's copy, so both must have the same order.
// It must lie within the list, as it is not checked here.
void choosePlace(CZVUiContext& sheet, int place) {
    sheet.shortcuts->choose(sheet.shortcuts->list()[static_cast<std::size_t>(place)]);
}

constexpr SettingRow kRows[] = {
    {.control = IDC_STA_TITLE1, .text = 5166, .kind = RowKind::Text},
    {.control = IDC_STA_TITLE2, .text = kTitle, .kind = RowKind::Text},
    {.control = IDC_LB_DOCTYPE_SETTING,
     .kind = RowKind::OpenList,
     .choose = choosePlace,
     .takesAgain = true,
     .choosesAll = true,
     .hasChanged = hasChangedSettings,
     .help = 15491},
    {.control = IDC_BTN_SAVE, .text = 6165, .kind = RowKind::Button, .help = 15639},
    {.control = IDC_BTN_DELETE, .text = {854, u"De&lete"}, .kind = RowKind::Button, .help = 15640},
    {.control = IDC_SHORTCUT_RESET, .text = 6255, .kind = RowKind::Button, .help = 15771},
};
// Found by its position: a row inserted before the list needs a new index here, or chooseAgain
// acts on the wrong row.
constexpr const SettingRow& kList = kRows[2];
}  // namespace

DialogTemplate ShortcutsPage::dialogTemplate() const {
    return {IDD_DLG_DOC_CENTRIC_UI_SUI, IDD_DLG_DOC_CENTRIC_UI_SUI_RTL};
}
std::span<const SettingRow> ShortcutsPage::rows() const {
    return kRows;
}

/// Only the choices of a shortcut close up.
std::vector<int> ShortcutsPage::fixedControls() const {
    return templateControls();
}

void ShortcutsPage::onOpen() {
    constexpr LONG kEntry = 32, kWideEntry = 46;  // in dialog units: a picture with its edge
    RECT entry{0, 0, 0, BIsPlotvanePrinter(sheet) ? kWideEntry : kEntry};
    MapDialogRect(window, &entry);
    // MapDialogRect has turned the height into pixels by now. An entry of 32 units leaves one unit
    // above and below the 30 units of a picture.
    SendMessageW(control(IDC_LB_DOCTYPE_SETTING), LB_SETITEMHEIGHT, 0, entry.bottom);
    findShortcuts();
}

/// In the settings only names tell which it is.
void ShortcutsPage::findShortcuts() {
    shortcuts = sheet.shortcuts->list();
    const std::u16string_view name = textIn(sheet.workingSettings.shortcutName);
    // Case does not matter here, so a stored name "Draft" finds "DRAFT". If no name fits, for
    // instance because the shortcut was deleted, the chosen type decides, and failing that the
    // first entry.
    auto chosen =
        std::ranges::find_if(shortcuts, [&](const Shortcut& each) { return equalNoCase(each.name, name); });
    if (chosen == shortcuts.end())
        chosen = std::ranges::find(shortcuts, sheet.shortcuts->chosenType(), &Shortcut::type);
    place = chosen == shortcuts.end() ? 0 : static_cast<std::size_t>(chosen - shortcuts.begin());
    // shown() reads the entry at place, which an empty list does not have.
    if (!shortcuts.empty()) choices.show(shown().rows(), isOwn());
}

/// Other programs may have saved or deleted some.
void ShortcutsPage::onActivate() {
    // The first activation gets false from the exchange and skips the reading, since onOpen has
    // just filled the list. Later ones read again.
    if (std::exchange(wasShown, true)) readAgain();
}

void ShortcutsPage::readAgain() {
    sheet.shortcuts->readAgain();
    findShortcuts();
}

void ShortcutsPage::onAccepted(const SettingRow& row) {
    if (row.control != IDC_LB_DOCTYPE_SETTING) return;
    sheet.shortcuts->noteChoice(window);
    findShortcuts();
}

// Save and reset need changed settings and delete needs unchanged ones, so they are never enabled
// together. The test for an empty list has to stand before isOwn() and shown(), which read an
// entry.
bool ShortcutsPage::isEnabled(const SettingRow& row) const {
    const bool isChanged = sheet.shortcuts->isChanged();
    if (row.control == IDC_BTN_SAVE || row.control == IDC_SHORTCUT_RESET)
        return isChanged && !shortcuts.empty();
    if (row.control != IDC_BTN_DELETE) return true;
    return !isChanged && !shortcuts.empty() && isOwn() && sheet.shortcuts->canReplace(shown().name);
}

// --- the list

std::optional<int> ShortcutsPage::ownValue(const SettingRow& row) const {
    return row.control == IDC_LB_DOCTYPE_SETTING ? std::optional(static_cast<int>(place)) : std::nullopt;
}

void ShortcutsPage::changeEntries(const SettingRow& row, ListEntries& entries) const {
    if (row.control != IDC_LB_DOCTYPE_SETTING) return;
    // Each value is the number of entries so far: 0, 1, 2 for a list that starts empty. They must
    // equal the indexes in shortcuts, because ownValue, choosePlace and onDraw count that way.
    for (const Shortcut& each : shortcuts) entries.push_back({each.name, static_cast<int>(entries.size())});
}

bool ShortcutsPage::onDraw(const DRAWITEMSTRUCT& item) {
    if (item.CtlID != IDC_LB_DOCTYPE_SETTING) return Page::onDraw(item);
    // An empty list box can ask for item -1 to show the focus. As an unsigned number that is
    // beyond the size, so nothing is read.
    if (item.itemID < shortcuts.size()) drawEntry(item, shortcuts[item.itemID]);
    return true;
}

/// A picture, and beside it the name in as many lines as it needs.
void ShortcutsPage::drawEntry(const DRAWITEMSTRUCT& item, const Shortcut& shortcut) const {
    constexpr int kEdge = 2, kUsualPicture = 345;
    RECT size{0, 0, 32, 30};  // of a picture, in dialog units
    MapDialogRect(window, &size);
    const bool isChosen = item.itemState & ODS_SELECTED;
    RECT area = item.rcItem;
    FillRect(item.hDC, &area, GetSysColorBrush(isChosen ? COLOR_HIGHLIGHT : COLOR_WINDOW));
    InflateRect(&area, -kEdge, -kEdge);
    RECT picture = area;
    // Centres the picture by shrinking its area. With 60 pixels of room and a picture 40 high, (40
    // - 60) / 2 = -10 takes 10 off both ends. The limit of 0 keeps the area from growing past the
    // entry when there is less room.
    InflateRect(&picture, 0, std::min((size.bottom - (area.bottom - area.top)) / 2, LONG{0}));
    // The picture stands at the side where reading starts, and the text gets what remains beside
    // it.
    if (sheet.rightToLeft)
        picture.left = picture.right - size.right;
    else
        picture.right = picture.left + size.right;
    paintBitmap(item.hDC, picture, sheet.pictures, shortcut.picture() ? shortcut.picture() : kUsualPicture,
                sheet.rightToLeft);

    if (sheet.rightToLeft)
        area.right = picture.left - 3 * kEdge;
    else
        area.left = picture.right + 3 * kEdge;
    // A copy, because DT_CALCRECT draws nothing and overwrites the rectangle with the measured
    // size, while area must keep its full width for the real drawing.
    RECT lines = area;
    const UINT format = DT_WORDBREAK | DT_NOPREFIX | (sheet.rightToLeft ? DT_RIGHT | DT_RTLREADING : 0);
    const int length = static_cast<int>(shortcut.name.size());
    DrawTextW(item.hDC, shortcut.name.c_str(), length, &lines, format | DT_CALCRECT);
    // Half of the spare height goes above the text: 60 pixels of room and 20 of text move the top
    // down by 20. Text that is too high starts at the top, so its first line stays visible.
    area.top += std::max<LONG>((area.bottom - area.top - (lines.bottom - lines.top)) / 2, 0);
    SetBkMode(item.hDC, TRANSPARENT);
    SetTextColor(item.hDC, GetSysColor(isChosen ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
    DrawTextW(item.hDC, shortcut.name.c_str(), length, &area, format);
    if (item.itemState & ODS_FOCUS) DrawFocusRect(item.hDC, &item.rcItem);
}

// --- keeping settings

void ShortcutsPage::onButton(int id) {
    if (id == IDC_BTN_SAVE) save();
    if (id == IDC_BTN_DELETE) remove();
    if (id == IDC_SHORTCUT_RESET) chooseAgain();
}

// Choosing the current place once more brings back the shortcut's own settings. The focus goes to
// the list because the button just pressed may be disabled afterwards, and a disabled control
// takes no keys.
void ShortcutsPage::chooseAgain() {
    choose(kList, static_cast<int>(place));
    SetFocus(control(IDC_LB_DOCTYPE_SETTING));
}

int ShortcutsPage::say(int text, std::u16string_view title, UINT kind) const {
    return MessageBoxW(window, sheet.text(text).c_str(), std::u16string(title).c_str(), kind);
}

void ShortcutsPage::save() {
    const auto name = ShortcutNameDialog(sheet, {kTitle, kAskName, kNoName}).ask(window);
    if (!name) return;
    // Other programs may have written while the dialog was open, so the name is checked against a
    // fresh list.
    readAgain();
    if (!mayUse(*name)) return;
    if (!sheet.shortcuts->save(*name)) say(kNotWritten, *name, MB_ICONERROR);
    // Runs after a failure too, so the list shows what the store holds either way.
    findShortcuts();
    SetFocus(control(IDC_LB_DOCTYPE_SETTING));
}

// The checks that end in a refusal come first, so nobody is asked about replacing a shortcut that
// could not be saved anyway. A new name passes without a question; a known one needs a Yes.
bool ShortcutsPage::mayUse(const std::u16string& name) const {
    const bool isReserved =
        equalNoCase(name, sheet.text(kCustomized)) || equalNoCase(name, sheet.text(kCustomSettings));
    if (isReserved || !sheet.shortcuts->canReplace(name)) return say(kCantReplace, name, MB_ICONERROR), false;
    if (!sheet.shortcuts->hasRoomFor(name)) return say(kTooMany, sheet.text(kTitle), MB_ICONWARNING), false;
    return !sheet.shortcuts->isKnown(name) || say(kAskReplace, name, MB_ICONQUESTION | MB_YESNO) == IDYES;
}

/// The next one is chosen then, or the last.
void ShortcutsPage::remove() {
    if (say(kAskDelete, sheet.text(kPageTitle), MB_ICONWARNING | MB_OKCANCEL) != IDOK) return;
    // A copy, not a reference: readAgain replaces the list and may move place, and the shortcut
    // that was confirmed is the one to delete.
    const std::u16string name = shown().name;
    readAgain();
    if (!sheet.shortcuts->remove(name)) return void(say(kNotWritten, name, MB_ICONERROR));
    const std::size_t next = place;
    findShortcuts();
    // findShortcuts no longer finds the deleted name and falls back to another entry, so the old
    // place is put back. Of five entries, deleting index 2 leaves 2, now the following one;
    // deleting index 4 gives min(4, 3) = 3, the new last one.
    place = std::min(next, shortcuts.size() - 1);
    chooseAgain();
}
