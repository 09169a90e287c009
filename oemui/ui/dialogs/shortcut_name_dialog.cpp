/*
 * Asks for a name in a small modal dialog. onAccept() copies the text out of the edit field while
 * the window still exists, and ask() returns that copy. onShow() enables OK only for a usable name
 * and runs again at each edit.
 */
#include "dialogs/shortcut_name_dialog.h"

#include "resources/shortcut_pages.h"
#include "shortcuts/quick_set.h"
#include "windows/window_tools.h"

static constexpr SettingRow kRows[] = {
    {.control = IDC_GB_PRESET_NAME, .text = 3013, .kind = RowKind::Group},
    {.control = IDC_STA_PRESET_NAME, .kind = RowKind::Text},
    kOkButton,
    kCancelButton,
};

std::optional<std::u16string> ShortcutNameDialog::ask(HWND owner) {
    if (showModal(owner, {IDD_DLG_PRESET_NAME, IDD_DLG_PRESET_NAME_RTL}) != IDOK) return {};
    return name;
}

std::span<const SettingRow> ShortcutNameDialog::rows() const {
    return kRows;
}

void ShortcutNameDialog::onOpen() {
    SetWindowTextW(window, sheet.text(texts.title).c_str());
    SetWindowTextW(control(IDC_STA_PRESET_NAME), sheet.text(texts.prompt).c_str());
    // Limits typing only; EM_LIMITTEXT doesn't shorten text that code sets.
    SendMessageW(control(IDC_TXT_PRESET_NAME), EM_LIMITTEXT, kLongestSetName, 0);
}

void ShortcutNameDialog::onShow() {
    const std::u16string typed = windowText(control(IDC_TXT_PRESET_NAME));
    // An empty name, one of spaces only and the reserved text all keep OK disabled.
    EnableWindow(control(IDOK),
                 typed.find_first_not_of(u' ') != typed.npos && typed != sheet.text(texts.reserved));
}

bool ShortcutNameDialog::onCommand(int id, int code) {
    // EN_CHANGE comes after the change, so onShow() reads the new text.
    if (id == IDC_TXT_PRESET_NAME && code == EN_CHANGE) onShow();
    return SettingsDialog::onCommand(id, code);
}

bool ShortcutNameDialog::onAccept() {
    name = windowText(control(IDC_TXT_PRESET_NAME));
    return true;
}
