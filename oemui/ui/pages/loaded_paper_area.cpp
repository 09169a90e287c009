/*
 * Gathers, on each activation, what the printer says about its loaded paper, and shows it in two
 * text controls and in the media list. onActivate fills the strings and the set of loaded media.
 * onShow and changeEntries then just read them, so they show the state of the last activation.
 */
#include "pages/loaded_paper_area.h"

#include "resources/paper_page.h"

namespace {
enum : int { kHeading = 4982, kLoaded = 4951 };

Owned<HFONT, DeleteObject> boldFontOf(HWND control) {
    LOGFONTW font{};
    GetObjectW(reinterpret_cast<HGDIOBJ>(SendMessageW(control, WM_GETFONT, 0, 0)), sizeof font, &font);
    font.lfWeight = FW_BOLD;
    return Owned<HFONT, DeleteObject>(CreateFontIndirectW(&font));
}
}  // namespace

void LoadedPaperArea::onActivate() {
    heading = sheet.text(kHeading);
    behindMedium = u' ' + sheet.text(kLoaded);
    lines = loadedPaperText(sheet);
    loaded = loadedMedia(sheet);
}

void LoadedPaperArea::onShow() {
    const HWND title = control(IDC_STA_CURRENTLY_LOADED_INFO);
    // Made once from the control's own font and kept as a member, because a control does not own
    // the font it is given.
    if (!bold) bold = boldFontOf(title);
    SendMessageW(title, WM_SETFONT, reinterpret_cast<WPARAM>(bold.get()), FALSE);
    SetWindowTextW(title, heading.c_str());
    SetWindowTextW(control(IDC_STA_ROLL_INFO), lines.c_str());
    for (const HWND text : {title, control(IDC_STA_ROLL_INFO)})
        ShowWindow(text, lines.empty() ? SW_HIDE : SW_SHOWNA);
}

void LoadedPaperArea::changeEntries(const SettingRow& row, ListEntries& entries) const {
    if (row.item != DMPUB_MEDIATYPE) return;
    // The names are compared before the ending is added, so the loaded media must be spelled
    // exactly as in the list.
    for (ListEntry& medium : entries)
        if (loaded.contains(medium.text)) medium.text += behindMedium;
}
