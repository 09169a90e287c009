#include "frame/page_base.h"

#include <algorithm>

#include "string_table.h"

template <class Object>
static Object* objectOf(HWND window) {
    auto* const object = reinterpret_cast<DialogBase*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    if (!object) SetLastError(ERROR_INVALID_DATA);
    return static_cast<Object*>(object);
}

// --- dialogs

BOOL DialogBase::init(HWND created) {
    window = created;
    SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    for (const ControlText& caption : captions())
        setText(GetDlgItem(window, caption.control), caption.number);
    return onInit();
}

INT_PTR CALLBACK DialogBase::procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG && lParam) return reinterpret_cast<DialogBase*>(lParam)->init(window);
    auto* const dialog = objectOf<DialogBase>(window);
    return dialog ? dialog->answer(message, wParam, lParam) : FALSE;
}

INT_PTR DialogBase::showModal(HWND owner, int dialogTemplate, int mirroredTemplate) {
    const int chosen = isRightToLeft(uiLanguage()) ? mirroredTemplate : dialogTemplate;
    return DialogBoxParamW(module, MAKEINTRESOURCEW(chosen), owner, procedure,
                           reinterpret_cast<LPARAM>(this));
}

INT_PTR DialogBase::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_HELP && lParam && showHelp(*reinterpret_cast<const HELPINFO*>(lParam))) return TRUE;
    return onMessage(message, wParam, lParam);
}

bool DialogBase::showHelp(const HELPINFO& help) const {
    const auto topics = helpTopics();
    const auto found = std::find_if(topics.begin(), topics.end(),
                                    [&](const ControlHelp& topic) { return topic.control == help.iCtrlId; });
    if (found == topics.end() || !helpFile()) return false;
    HShowControlHelp(static_cast<HWND>(help.hItemHandle), found->control, found->topic, helpFile());
    return true;
}

// --- pages

INT_PTR CALLBACK PageBase::pageProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG && lParam) {
        // The sheet's record holds the object as it was given: as a page.
        auto* const page =
            reinterpret_cast<PageBase*>(reinterpret_cast<const PROPSHEETPAGEW*>(lParam)->lParam);
        if (page) return page->init(window);
    }
    auto* const page = objectOf<PageBase>(window);
    if (!page) return FALSE;
    if (message == WM_NOTIFY && lParam)
        if (const INT_PTR done = page->notified(*reinterpret_cast<const NMHDR*>(lParam))) return done;
    return page->answer(message, wParam, lParam);
}

INT_PTR PageBase::notified(const NMHDR& notification) {
    LONG result = PSNRET_NOERROR;
    switch (notification.code) {
        case PSN_SETACTIVE:
            context.highestActivatedPage = std::max(context.highestActivatedPage, tabPosition);
            onActivate();
            break;
        case PSN_KILLACTIVE:
            result = onLeave() ? FALSE : TRUE;
            break;
        case PSN_APPLY:
            onApply();
            if (context.highestActivatedPage == tabPosition) onApplyAll();
            break;
        default:
            return FALSE;
    }
    SetWindowLongPtrW(window, DWLP_MSGRESULT, result);
    return TRUE;
}
