#include "rules/sheet_window.h"

#include "printer/printer_facts.h"

// The set-up of a printer and programs that exchange settings open the sheet as well, so that all rules run.
// Nobody sits before it then: it stays out of sight and closes itself.
bool BShowInstallNotice(const CZVUiContext& sheet, HWND page, bool isActive) {
    const HWND frame = GetParent(page);
    const bool isDriven = (sheet.core && isBeingSetUp(sheet.core->hPrinter)) ||
                          (sheet.ports.exchange && sheet.ports.exchange->isSettingsExchange());
    if (!frame || !isDriven) return false;
    SetWindowPos(frame, nullptr, 0, 0, 0, 0,
                 SWP_HIDEWINDOW | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    if (isActive) PostMessageW(frame, PSM_PRESSBUTTON, PSBTN_OK, 0);
    return true;
}

void VAppendVersionToTitle(const CZVUiContext& sheet, HWND page) {
    const OPTITEM* const item = sheet.options().find(Feature::VersionString);
    const HWND frame = GetParent(page);
    if (!frame || !item) return;
    const OPTPARAM* const option = optionAt(*item, item->Sel);
    const std::u16string_view version = option ? textAt(nameOf(*option)) : std::u16string_view();
    WCHAR title[256] = {};
    GetWindowTextW(frame, title, static_cast<int>(std::size(title)));
    const std::u16string addition = formatText(u"(%s)", {version});
    if (version.empty() || textIn(title).find(addition) != std::u16string_view::npos) return;
    SetWindowTextW(frame, formatText(u"%s %s", {textIn(title), addition}).c_str());
}
