#include "rules/trees/value_sign.h"

#include "child_area.h"
#include "rules/description/constraints.h"
#include "text.h"
#include "windows/tip_sign.h"

namespace {
bool isFrame(HWND window) {
    WCHAR name[16] = {};
    GetClassNameW(window, name, static_cast<int>(std::size(name)));
    return equalNoCase(textIn(name), u"Button") &&
           (GetWindowLongPtrW(window, GWL_STYLE) & BS_TYPEMASK) == BS_GROUPBOX;
}

/// The page shows the chosen item's value in a control within its frame.
HWND valueControl(HWND page) {
    HWND frame = GetWindow(page, GW_CHILD);
    while (frame && !isFrame(frame)) frame = GetWindow(frame, GW_HWNDNEXT);
    const auto around = childArea(page, frame);
    for (HWND child = GetWindow(page, GW_CHILD); around && child; child = GetWindow(child, GW_HWNDNEXT)) {
        const auto area = childArea(page, child);
        if (child != frame && area && PtInRect(&*around, {area->left, area->top})) return child;
    }
    return nullptr;
}
}  // namespace

void showValueSign(const CZVUiContext& sheet, HWND page, const OPTITEM* item) {
    const HWND value = valueControl(page);
    removeOtherTipSigns(page, value);
    const std::u16string tip =
        item && sheet.constraints ? sheet.constraints->tipFor(*item) : std::u16string();
    // The page leaves room behind a value, none before it.
    showTipSign(value, tip, SignSide::Right, sheet.text(kFeatureTip));
}
