#include "sheets/page_base.h"

#include <algorithm>

INT_PTR CALLBACK PageBase::pageProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG && lParam) {
        // The sheet's record holds the object as it was given: as a page.
        auto* const page =
            reinterpret_cast<PageBase*>(reinterpret_cast<const PROPSHEETPAGEW*>(lParam)->lParam);
        if (page) return page->init(window);
    }
    auto* const page = static_cast<PageBase*>(objectOf(window));
    if (!page) return FALSE;
    if (message == WM_NOTIFY && lParam)
        if (const INT_PTR done = page->notified(*reinterpret_cast<const NMHDR*>(lParam))) return done;
    return page->answer(message, wParam, lParam);
}

INT_PTR PageBase::notified(const NMHDR& notification) {
    LONG result = PSNRET_NOERROR;
    switch (notification.code) {
        case PSN_SETACTIVE:
            sheet.highestActivatedPage = std::max(sheet.highestActivatedPage, tabPosition);
            onActivate();
            break;
        case PSN_KILLACTIVE:
            result = onLeave() ? FALSE : TRUE;
            break;
        case PSN_APPLY:
            onApply();
            if (sheet.highestActivatedPage == tabPosition) onApplyAll();
            break;
        default:
            return FALSE;
    }
    SetWindowLongPtrW(window, DWLP_MSGRESULT, result);
    return TRUE;
}
