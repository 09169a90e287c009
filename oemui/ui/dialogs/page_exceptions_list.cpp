/*
 * Fills a list box with the page exceptions and reads the chosen one back as a code. An entry is
 * matched to its exception by position alone, so both functions rely on pageExceptions() giving
 * the same order each time.
 */
#include "dialogs/page_exceptions_list.h"

#include <algorithm>

bool VRefreshPageExceptionsList(HWND list, OwnerDrawListBox& states, const CZVUiContext& sheet, int code) {
    const std::vector<PageException> exceptions = pageExceptions(sheet);
    SendMessageW(list, LB_RESETCONTENT, 0, 0);
    int chosen = -1;
    for (const PageException& exception : exceptions) {
        const auto entry = static_cast<int>(
            SendMessageW(list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(exception.name.c_str())));
        states.setEnabled(entry, exception.possible);
        states.setMarker(entry, exception.inUse);
        if (code && exception.code == code) chosen = entry;
    }
    // Without a match this is still -1, which clears the selection.
    SendMessageW(list, LB_SETCURSEL, static_cast<WPARAM>(chosen), 0);
    return std::ranges::any_of(exceptions, [](const PageException& each) { return !each.possible; });
}

int IGetPageExceptionCode(HWND list, const CZVUiContext& sheet) {
    // LB_ERR is -1, so no selection becomes entry 0; an empty list then gives code 0.
    const auto entry = static_cast<std::size_t>(std::max<LRESULT>(SendMessageW(list, LB_GETCURSEL, 0, 0), 0));
    const std::vector<PageException> exceptions = pageExceptions(sheet);
    return entry < exceptions.size() ? exceptions[entry].code : 0;
}
