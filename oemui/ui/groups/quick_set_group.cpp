/*
 * Lets a person choose, save and delete named sets of settings through a combo box whose text can
 * be typed over. The entries carry places in quickSets(), and reading, listing and choosing all
 * use that same numbering. The typed name is compared with the shown set to decide which button
 * works. Saving and deleting read the stored sets again before they change them, and report a
 * failure in a message box.
 */
#include "groups/quick_set_group.h"

#include "dialogs/shortcut_name_dialog.h"
#include "resources/group_controls.h"
#include "windows/window_tools.h"

namespace {
enum Text : int {
    kReserved = 875,
    kTitle = 3008,
    kAskDelete = 3011,
    kAskName = 3012,
    kProtected = 3014,
    kAskReplace = 3015,
    kNoName = 3043,
    kTooMany = 3884,
    kNotWritten = 3885,
};

void choosePlace(CZVUiContext& sheet, int place) {
    sheet.shortcuts->choose(sheet.shortcuts->quickSets()[static_cast<std::size_t>(place)].set);
}

constexpr SettingRow kRows[] = {
    {.control = IDC_GB_PRE_SETS, .text = 3005, .kind = RowKind::Group},
    {.control = IDC_CBO_PRESET,
     .choose = choosePlace,
     .choosesAll = true,
     .hasChanged = hasChangedSettings,
     .help = 15208},
    {.control = IDC_BTN_SAVE_PRESET, .text = 3006, .kind = RowKind::Button, .help = 15209},
    {.control = IDC_BTN_DELETE_PRESET, .text = 854, .kind = RowKind::Button, .help = 15210},
};
}  // namespace

std::span<const SettingRow> QuickSetGroup::rows() const {
    return kRows;
}

void QuickSetGroup::onOpen() {
    SendMessageW(control(IDC_CBO_PRESET), CB_LIMITTEXT, kLongestSetName, 0);
    COMBOBOXINFO parts{.cbSize = sizeof parts};
    // The name field is the edit control inside the combo box, and its window has to be asked for.
    if (GetComboBoxInfo(control(IDC_CBO_PRESET), &parts)) nameField.attach(parts.hwndItem);
    nameField.ask(sheet.text(kNoName));
}

/// Null while the settings are none of them, or a type of document.
const KeptSet* QuickSetGroup::shown() const {
    return sheet.shortcuts->isChanged() ? nullptr : sheet.shortcuts->chosenSet();
}

std::optional<int> QuickSetGroup::ownValue(const SettingRow& row) const {
    if (row.control != IDC_CBO_PRESET) return {};
    const KeptSet* const set = shown();
    // The distance from the first element is the place, so the set must lie in quickSets() itself;
    // a copy would give a meaningless number.
    return set ? static_cast<int>(set - sheet.shortcuts->quickSets().data()) : -1;
}

void QuickSetGroup::changeEntries(const SettingRow& row, ListEntries& entries) const {
    if (row.control != IDC_CBO_PRESET) return;
    const std::vector<KeptSet>& sets = sheet.shortcuts->quickSets();
    // Hidden sets are skipped without renumbering: with the second of three hidden, the values are
    // 0 and 2.
    for (std::size_t place = 0; place < sets.size(); ++place)
        if (!sets[place].isHidden) entries.push_back({sets[place].set.name, static_cast<int>(place)});
}

void QuickSetGroup::onShow() {
    const HWND list = control(IDC_CBO_PRESET);
    // Written only when it differs, so that typing isn't disturbed by a caret that jumps.
    if (const std::u16string name = typed(); windowText(list) != name) SetWindowTextW(list, name.c_str());
    // exchange clears the flag as it reads it, so the focus moves just once after a deletion.
    if (!std::exchange(wasDeleted, false)) return;
    SetFocus(list);
    SendMessageW(list, CB_SETEDITSEL, 0, MAKELPARAM(0, -1));
}

/// Where no name stands and nobody is typing one, the list asks for it.
std::u16string QuickSetGroup::typed() const {
    const HWND list = control(IDC_CBO_PRESET);
    const std::u16string name = windowText(list);
    // While someone types, the focus is in the edit control inside the list, so children count
    // too.
    const bool isTyping = GetFocus() == list || IsChild(list, GetFocus());
    return name.empty() && !shown() && !isTyping ? sheet.text(kNoName) : name;
}

bool QuickSetGroup::isEnabled(const SettingRow& row) const {
    const std::u16string name = typed();
    const KeptSet* const set = shown();
    const bool isShown = set && set->set.name == name;
    if (row.control == IDC_BTN_DELETE_PRESET) return isShown && !set->isProtected;
    // With a set Draft shown, typing Draft 2 enables saving and disables deleting. The prompt
    // counts as a name here, so the button stays usable and save asks for a real one.
    if (row.control == IDC_BTN_SAVE_PRESET) return !isShown && name.find_first_not_of(u' ') != name.npos;
    return true;
}

void QuickSetGroup::onAccepted(const SettingRow& row) {
    if (row.control == IDC_CBO_PRESET) sheet.shortcuts->noteChoice(window());
}

// --- keeping settings

void QuickSetGroup::onButton(int id) {
    if (id == IDC_BTN_SAVE_PRESET) save();
    if (id == IDC_BTN_DELETE_PRESET) remove();
}

int QuickSetGroup::say(int text, UINT kind) const {
    return MessageBoxW(window(), sheet.text(text).c_str(), sheet.text(kTitle).c_str(), kind);
}

void QuickSetGroup::save() {
    std::u16string name = typed();
    if (name == sheet.text(kNoName))
        name = ShortcutNameDialog(sheet, {kTitle, kAskName, kNoName}).ask(window()).value_or(u"");
    if (name.empty()) return;
    sheet.shortcuts->readAgain();
    if (!mayUse(name)) return;
    if (!sheet.shortcuts->saveSet(name)) return void(say(kNotWritten, MB_ICONERROR));
    storeTyped();  // from now on the list shows what the settings are
    // There is nothing more to save.
    EnableWindow(control(IDC_BTN_DELETE_PRESET), TRUE);
    // A disabled window can't take the focus, so the button had to be enabled first.
    SetFocus(control(IDC_BTN_DELETE_PRESET));
}

bool QuickSetGroup::mayUse(const std::u16string& name) const {
    const Shortcuts& shortcuts = *sheet.shortcuts;
    const KeptSet* const same = shortcuts.setNamed(name);
    // Reserved and protected names are refused before any question. The limit comes last, so
    // replacing a set works even when the list is full.
    if (shortcuts.isDefaultName(name) || name == sheet.text(kNoName))
        return say(kReserved, MB_ICONWARNING), false;
    if (same && same->isProtected) return say(kProtected, MB_ICONERROR), false;
    if (same) return say(kAskReplace, MB_ICONQUESTION | MB_YESNO) == IDYES;
    return shortcuts.quickSets().size() < kMostQuickSets || (say(kTooMany, MB_ICONWARNING), false);
}

void QuickSetGroup::remove() {
    const KeptSet* const set = shown();
    if (!set || say(kAskDelete, MB_ICONWARNING | MB_OKCANCEL) != IDOK) return;
    // Copied before the reread, after which the set is looked up by name and the old pointer isn't
    // used.
    const std::u16string name = set->set.name;
    sheet.shortcuts->readAgain();
    if (sheet.shortcuts->setNamed(name) && !sheet.shortcuts->removeSet(name)) say(kNotWritten, MB_ICONERROR);
    wasDeleted = true;
}
