#include "sheets/drawn_entry.h"

#include <algorithm>

#include "owned.h"
#include "text.h"
#include "windows/window_tools.h"

namespace {
constexpr WCHAR kMediaKey[] = u"Software\\Quorvane\\AddNewPaper\\MediaList";
constexpr int kIconSize = 32;

/// What kinds of paper a user's own medium can be.
constexpr std::u16string_view kCategories[] = {
    u"Photo",           u"Coated inkjet",    u"Photo rag",    u"Watercolor", u"Canvas",
    u"Rigid Photo rag", u"Rigid watercolor", u"Rigid Canvas", u"Brochure",   u"Plain paper"};

std::u16string textValue(HKEY key, const WCHAR* name) {
    WCHAR text[256] = {};
    DWORD type = 0, bytes = sizeof text - sizeof(WCHAR);
    const LONG result = RegQueryValueExW(key, name, nullptr, &type, reinterpret_cast<BYTE*>(text), &bytes);
    return result == ERROR_SUCCESS && type == REG_SZ ? std::u16string(textIn(text)) : std::u16string();
}

/// In a mirrored dialog.
bool isMirrored(const DRAWITEMSTRUCT& entry) {
    return (GetWindowLongW(entry.hwndItem, GWL_EXSTYLE) & WS_EX_RTLREADING) != 0;
}

void drawText(const DRAWITEMSTRUCT& entry, const std::u16string& text) {
    const HDC dc = entry.hDC;
    const bool selected = (entry.itemState & ODS_SELECTED) != 0;
    const COLORREF textBefore =
        SetTextColor(dc, GetSysColor(selected ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
    const COLORREF groundBefore = SetBkColor(dc, GetSysColor(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
    FillRect(dc, &entry.rcItem, GetSysColorBrush(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));

    TEXTMETRICW metrics{};
    GetTextMetricsW(dc, &metrics);
    // Room for the sign where the line begins.
    const int room = 2 * (LOWORD(GetDialogBaseUnits()) / 4) + 27 - (GetLayout(dc) & LAYOUT_RTL ? 1 : 0);
    const int x = isMirrored(entry) ? entry.rcItem.right - room : room;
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
    drawText(entry, *text);
    if (item->DMPubID == DMPUB_DEFSOURCE) return false;

    // A medium that the user added stands in the list, but not among the options: its kind of paper does.
    auto option = static_cast<int>(SendMessageW(combo, CB_GETITEMDATA, entry.itemID, 0));
    if (const auto category = option < 0 ? IGetCustomMediaCategory(*text) : std::nullopt)
        option = IFindMediaTypeOptionByText(sheet, formatText(u"%d", {*category})).value_or(option);
    if (isMarked(optionAt(*item, option)))
        DrawIconEx(entry.hDC, isMirrored(entry) ? entry.rcItem.right - kIconSize : entry.rcItem.left,
                   entry.rcItem.top, sheet.warningIcon.get(), kIconSize, kIconSize, 0, nullptr, DI_NORMAL);
    return true;
}

std::optional<int> IGetCustomMediaCategory(std::u16string_view medium) {
    RegistryKey list;
    if (RegOpenKeyExW(HKEY_CURRENT_USER, kMediaKey, 0, KEY_READ, list.receive()) != ERROR_SUCCESS) return {};
    WCHAR name[257];
    for (DWORD i = 0;; ++i) {
        DWORD characters = std::size(name);
        if (RegEnumKeyExW(list.get(), i, name, &characters, nullptr, nullptr, nullptr, nullptr) !=
            ERROR_SUCCESS)
            return {};
        RegistryKey entry;
        if (RegOpenKeyExW(list.get(), name, 0, KEY_READ, entry.receive()) != ERROR_SUCCESS ||
            textValue(entry.get(), u"Name") != medium)
            continue;
        const auto* const category =
            std::find(std::begin(kCategories), std::end(kCategories), textValue(entry.get(), u"Category"));
        if (category != std::end(kCategories)) return static_cast<int>(category - kCategories);
    }
}

std::optional<int> IFindMediaTypeOptionByText(const CZVUiContext& sheet, std::u16string_view text) {
    const OPTITEM* const media = sheet.options().findById(DMPUB_MEDIATYPE);
    for (int i = 0; media && i < optionCount(*media); ++i) {
        const OPTPARAM* const option = optionAt(*media, i);
        if (option && nameOf(*option) && textAt(nameOf(*option)) == text) return i;
    }
    return {};
}
