#include "pages/loaded_paper_area.h"

#include "device/loaded_paper.h"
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

void LoadedPaperArea::read(const CZVUiContext& sheet) {
    heading = sheet.text(kHeading);
    behindMedium = u' ' + sheet.text(kLoaded);
    lines = loadedPaperText(sheet);
    loaded = loadedMedia(sheet);
}

void LoadedPaperArea::show(HWND page) {
    const HWND title = GetDlgItem(page, IDC_STA_CURRENTLY_LOADED_INFO);
    if (!bold) bold = boldFontOf(title);
    SendMessageW(title, WM_SETFONT, reinterpret_cast<WPARAM>(bold.get()), FALSE);
    SetWindowTextW(title, heading.c_str());
    SetDlgItemTextW(page, IDC_STA_ROLL_INFO, lines.c_str());
    for (const int control : {IDC_STA_CURRENTLY_LOADED_INFO, IDC_STA_ROLL_INFO})
        ShowWindow(GetDlgItem(page, control), lines.empty() ? SW_HIDE : SW_SHOWNA);
}

void LoadedPaperArea::mark(ListEntries& media) const {
    for (ListEntry& medium : media)
        if (isLoaded(loaded, medium.text)) medium.text += behindMedium;
}
