#include "sheets/drawn_entry.h"

#include <algorithm>

#include "owned.h"
#include "settings/custom_media.h"
#include "text.h"
#include "windows/window_tools.h"

namespace {
constexpr int kIconSize = 32;

/// In a mirrored dialog.
bool isMirrored(const DRAWITEMSTRUCT& entry) {
    return (GetWindowLongW(entry.hwndItem, GWL_EXSTYLE) & WS_EX_RTLREADING) != 0;
}

void drawText(const DRAWITEMSTRUCT& entry, const std::u16string& text, bool isSigned) {
    const HDC dc = entry.hDC;
    const bool selected = (entry.itemState & ODS_SELECTED) != 0;
    const COLORREF textBefore =
        SetTextColor(dc, GetSysColor(selected ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
    const COLORREF groundBefore = SetBkColor(dc, GetSysColor(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
    FillRect(dc, &entry.rcItem, GetSysColorBrush(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));

    TEXTMETRICW metrics{};
    GetTextMetricsW(dc, &metrics);
    // Room for the sign where the line begins, but not in a closed list that needs none.
    const bool hasRoom = isSigned || !(entry.itemState & ODS_COMBOBOXEDIT);
    const int room =
        2 * (LOWORD(GetDialogBaseUnits()) / 4) + (hasRoom ? 27 : 0) - (GetLayout(dc) & LAYOUT_RTL ? 1 : 0);
    const int x = isMirrored(entry) ? entry.rcItem.right - room : entry.rcItem.left + room;
    const UINT alignBefore = SetTextAlign(dc, isMirrored(entry) ? TA_RIGHT : TA_LEFT);
    const int y = (entry.rcItem.top + entry.rcItem.bottom - metrics.tmHeight) / 2;
    ExtTextOutW(dc, x, y, ETO_CLIPPED | ETO_OPAQUE, &entry.rcItem, text.c_str(),
                static_cast<UINT>(text.size()), nullptr);
    SetTextAlign(dc, alignBefore);
    SetTextColor(dc, textBefore);
    SetBkColor(dc, groundBefore);
    if (entry.itemState & ODS_FOCUS) DrawFocusRect(dc, &entry.rcItem);
}
}  // namespace

bool VDrawOptionListItem(const CZVUiContext& sheet, const OPTITEM* item, const DRAWITEMSTRUCT& entry,
                         HWND combo) {
    const auto index = static_cast<int>(entry.itemID);
    if (!item || index < 0 || index > optionCount(*item)) return false;
    const auto text = comboText(combo, index);
    if (!text) return false;
    // A medium that the user added stands in the list, but not among the options: its kind of paper does.
    auto option = static_cast<int>(SendMessageW(combo, CB_GETITEMDATA, entry.itemID, 0));
    if (const auto category = option < 0 ? IGetCustomMediaCategory(*text) : std::nullopt)
        option = IFindMediaTypeOptionByText(sheet, formatText(u"%d", {*category})).value_or(option);
    const bool isSigned = item->DMPubID != DMPUB_DEFSOURCE && isMarked(optionAt(*item, option));
    drawText(entry, *text, isSigned);
    if (isSigned)
        DrawIconEx(entry.hDC, isMirrored(entry) ? entry.rcItem.right - kIconSize : entry.rcItem.left,
                   entry.rcItem.top, sheet.warningIcon.get(), kIconSize, kIconSize, 0, nullptr, DI_NORMAL);
    return true;
}

std::optional<int> IGetCustomMediaCategory(std::u16string_view name) {
    const auto list = CustomMediaList::read();
    if (!list) return {};
    for (const CustomMedium& medium : list->media())
        if (const auto category = medium.name == name ? categoryOf(medium) : std::nullopt)
            return static_cast<int>(*category);
    return {};
}

std::optional<int> IFindMediaTypeOptionByText(const CZVUiContext& sheet, std::u16string_view text) {
    const OPTITEM* const media = sheet.options().findById(DMPUB_MEDIATYPE);
    for (int i = 0; media && i < optionCount(*media); ++i) {
        const OPTPARAM* const option = optionAt(*media, i);
        if (option && nameOf(*option) && textAt(nameOf(*option)) == text) return i;
    }
    return {};
}
