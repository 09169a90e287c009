// Entries of a list that its page draws itself, so that options in conflict carry a sign.
#include <algorithm>

#include "owned.h"
#include "rules/option_binding.h"
#include "text.h"

namespace {
constexpr WCHAR kMediaKey[] = u"Software\\Quorvane\\AddNewPaper\\MediaList";
constexpr int kIconSize = 32;

/// What kinds of paper a user's own medium can be.
constexpr std::u16string_view kCategories[] = {
    u"Photo",           u"Coated inkjet",    u"Photo rag",    u"Watercolor", u"Canvas",
    u"Rigid Photo rag", u"Rigid watercolor", u"Rigid Canvas", u"Brochure",   u"Plain paper"};

// A missing value, one of another type and one that is too long all give an empty string. The last
// of the 256 characters isn't offered to the registry: the call gets 510 of 512 bytes, so the text
// ends with a null even if the stored value has none.
std::u16string textValue(HKEY key, const WCHAR* name) {
    WCHAR text[256] = {};
    DWORD type = 0, bytes = sizeof text - sizeof(WCHAR);
    const LONG result = RegQueryValueExW(key, name, nullptr, &type, reinterpret_cast<BYTE*>(text), &bytes);
    return result == ERROR_SUCCESS && type == REG_SZ ? std::u16string(textIn(text)) : std::u16string();
}

// Paints ground and text of one entry. The colours of the context are put back before the end,
// because the context belongs to the caller.
void drawText(const DRAWITEMSTRUCT& entry, const std::u16string& text) {
    const HDC context = entry.hDC;
    const bool selected = (entry.itemState & ODS_SELECTED) != 0;
    const COLORREF textBefore =
        SetTextColor(context, GetSysColor(selected ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
    const COLORREF groundBefore = SetBkColor(context, GetSysColor(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
    FillRect(context, &entry.rcItem, GetSysColorBrush(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));

    TEXTMETRICW metrics{};
    GetTextMetricsW(context, &metrics);
    // Room for the sign at the left.
    const int x = 2 * (LOWORD(GetDialogBaseUnits()) / 4) + 27 - (GetLayout(context) & LAYOUT_RTL ? 1 : 0);
    // Centres the text: with top 0, bottom 32 and a text height of 16 it starts at 8. Text that is
    // higher than the entry is cut off by ETO_CLIPPED.
    const int y = (entry.rcItem.top + entry.rcItem.bottom - metrics.tmHeight) / 2;
    ExtTextOutW(context, x, y, ETO_CLIPPED | ETO_OPAQUE, &entry.rcItem, text.c_str(),
                static_cast<UINT>(text.size()), nullptr);
    SetTextColor(context, textBefore);
    SetBkColor(context, groundBefore);
    if (entry.itemState & ODS_FOCUS) DrawFocusRect(context, &entry.rcItem);
}
}  // namespace

// Draws the text first and then decides about the sign, so FALSE doesn't mean that nothing was
// drawn.
BOOL CZVUiContext::VDrawOptionListItem(const WCHAR* feature, BYTE item, const DRAWITEMSTRUCT* entry,
                                       HWND combo) const {
    OPTITEM* found = nullptr;
    if (!block || !entry) return FALSE;
    const auto status = item ? options().findById(item, -1, found) : options().find(textAt(feature), found);
    const auto index = static_cast<int>(entry->itemID);
    // Windows passes an itemID of -1 for a list without entries; such a call ends here.
    if (status != kOptionDone || index < 0 || index > optionCount(*found)) return FALSE;
    const auto text = comboText(combo, index);
    if (!text) return FALSE;
    drawText(*entry, *text);
    // The text of a paper source is already painted at this point; no sign is drawn for it here.
    if (item == DMPUB_DEFSOURCE) return FALSE;

    // A medium that the user added stands in the list, but not among the options: its kind of paper does.
    int option = IGetComboOptionIndex(index, combo, found);
    // The place of the kind in kCategories, written as a number, is the name to look for. A medium
    // of the kind Canvas gives 4, so the option named "4" decides about the sign. The order of
    // kCategories therefore must not change by itself.
    if (option < 0)
        option =
            IFindMediaTypeOptionByText(formatText(u"%d", {IGetCustomMediaCategory(text->c_str())}).c_str());
    const OPTPARAM* const shown = optionAt(*found, option);
    if (shown && shown->Flags & OPTPF_OVERLAY_WARNING_ICON)
        DrawIconEx(entry->hDC, entry->rcItem.left, entry->rcItem.top, warningIcon.get(), kIconSize, kIconSize,
                   0, nullptr, DI_NORMAL);
    return TRUE;
}

// Goes through the subkeys until one has this name and a known kind, and returns the kind's place
// in kCategories. The end of the keys is noticed when the enumeration fails, which gives -1.
int CZVUiContext::IGetCustomMediaCategory(const WCHAR* medium) {
    RegistryKey list;
    if (!medium || RegOpenKeyExW(HKEY_CURRENT_USER, kMediaKey, 0, KEY_READ, list.receive()) != ERROR_SUCCESS)
        return -1;
    // Room for the longest key name, 255 characters, and its null.
    WCHAR name[257];
    for (DWORD i = 0;; ++i) {
        // Set again in each round, because RegEnumKeyExW replaces it with the length of the name
        // that it found.
        DWORD characters = std::size(name);
        if (RegEnumKeyExW(list.get(), i, name, &characters, nullptr, nullptr, nullptr, nullptr) !=
            ERROR_SUCCESS)
            return -1;
        RegistryKey entry;
        if (RegOpenKeyExW(list.get(), name, 0, KEY_READ, entry.receive()) != ERROR_SUCCESS ||
            textValue(entry.get(), u"Name") != medium)
            continue;
        const auto* const category =
            std::find(std::begin(kCategories), std::end(kCategories), textValue(entry.get(), u"Category"));
        // An entry of an unknown kind doesn't end the search; a later key with the same name may
        // still match.
        if (category != std::end(kCategories)) return static_cast<int>(category - kCategories);
    }
}

// The whole name has to match, and the first match counts. A null text or a printer without a
// media item gives -1.
int CZVUiContext::IFindMediaTypeOptionByText(const WCHAR* text) const {
    OPTITEM* media = nullptr;
    if (!text || options().findById(DMPUB_MEDIATYPE, -1, media) != kOptionDone) return -1;
    for (int i = 0; i < optionCount(*media); ++i) {
        const OPTPARAM* const option = optionAt(*media, i);
        if (option && nameOf(*option) && textAt(nameOf(*option)) == text) return i;
    }
    return -1;
}
