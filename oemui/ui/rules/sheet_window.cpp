// What the rules do to the window around the pages.
#include "frame/czv_ui_context.h"
#include "rules/printer_facts.h"

// The set-up of a printer and programs that exchange settings open the sheet as well, so that all rules run.
// Nobody sits before it then: it stays out of sight and closes itself.
BOOL CZVUiContext::BShowInstallNotice(HWND page, BOOL isActive) const {
    const HWND sheet = GetParent(page);
    const bool isDriven =
        (block && isBeingSetUp(block->hPrinter)) || (ports.exchange && ports.exchange->isSettingsExchange());
    if (!sheet || !isDriven) return FALSE;
    SetWindowPos(sheet, nullptr, 0, 0, 0, 0,
                 SWP_HIDEWINDOW | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    if (isActive) PostMessageW(sheet, PSM_PRESSBUTTON, PSBTN_OK, 0);
    return TRUE;
}

void CZVUiContext::VAppendVersionToTitle(HWND page) const {
    OPTITEM* item;
    const HWND sheet = GetParent(page);
    if (!sheet || options().find(u"ZVVersionString", item) != kOptionDone) return;
    const OPTPARAM* const option = optionAt(*item, item->Sel);
    const std::u16string_view version = option ? textAt(nameOf(*option)) : std::u16string_view();
    WCHAR title[256] = {};
    GetWindowTextW(sheet, title, static_cast<int>(std::size(title)));
    const std::u16string addition = formatText(u"(%s)", {version});
    if (version.empty() || textIn(title).find(addition) != std::u16string_view::npos) return;
    SetWindowTextW(sheet, formatText(u"%s %s", {textIn(title), addition}).c_str());
}
