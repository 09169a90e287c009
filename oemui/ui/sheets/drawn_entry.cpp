#include "sheets/drawn_entry.h"

#include "owned.h"
#include "rules/paper/page_papers.h"
#include "settings/custom_media.h"
#include "text.h"
#include "windows/entry_line.h"
#include "windows/window_tools.h"

static constexpr ScreenPixels kIconSize{32};

/// What kind of paper a medium is that the user added.
static std::optional<int> categoryOf(std::u16string_view medium) {
    const auto list = CustomMediaList::read();
    if (!list) return {};
    for (const CustomMedium& each : list->media())
        if (const auto category = each.name == medium ? categoryOf(each) : std::nullopt)
            return static_cast<int>(*category);
    return {};
}

bool VDrawOptionListItem(const CZVUiContext& sheet, const OPTITEM* item, const DRAWITEMSTRUCT& entry,
                         HWND combo) {
    const auto index = static_cast<int>(entry.itemID);
    if (!item || index < 0 || index > optionCount(*item)) return false;
    const auto text = comboText(combo, index);
    if (!text) return false;
    // A medium that the user added stands in the list, but not among the options: its kind of paper does.
    auto option = static_cast<int>(SendMessageW(combo, CB_GETITEMDATA, entry.itemID, 0));
    if (const auto category = option < 0 ? categoryOf(*text) : std::nullopt)
        option = optionNamed(*item, formatText(u"%d", {*category})).value_or(option);
    // What the type of single pages excludes has given way; the rest is about the document's.
    const bool isSettled = item->DMPubID == DMPUB_MEDIATYPE && entry.itemState & ODS_COMBOBOXEDIT &&
                           shownPages(sheet).kind != PageKind::Other;
    const bool isSigned = item->DMPubID != DMPUB_DEFSOURCE && !isSettled && isMarked(optionAt(*item, option));
    // Room for the sign where the line begins, but not in a closed list that needs none.
    const bool hasRoom = isSigned || !(entry.itemState & ODS_COMBOBOXEDIT);
    const int room =
        (hasRoom ? roomForSign() : 2 * entryUnit()) - (GetLayout(entry.hDC) & LAYOUT_RTL ? 1 : 0);
    drawEntryLine(entry, {.text = *text, .room = room, .isPossible = !(entry.itemState & ODS_DISABLED)});
    if (isSigned) drawEntryIcon(entry, sheet.warningIcon.get(), kIconSize);
    return true;
}
