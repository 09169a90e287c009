/*
 * Lets a person pick the tiles of a poster from a square grid of owner-drawn buttons. onOpen()
 * takes the grid's side from the poster selection and lays one button per tile over the IDC_TILES
 * area. A button's id, less IDC_FIRST_TILE, is its index in posterTiles of the working settings: a
 * click flips that value, onDraw() paints from it, and onShow() counts the selected ones.
 */
#include "dialogs/tiling_selection_dialog.h"

#include <algorithm>

#include "cells.h"
#include "child_area.h"
#include "resources/option_dialogs.h"
#include "rules/layout/poster.h"

namespace {
constexpr int kPage = 3981, kSelected = 3980;

constexpr SettingRow kRows[] = {
    {.control = IDC_STA_TILE_TEXT, .text = 3326, .kind = RowKind::Text},
    {.control = IDC_BTN_SELECTALL, .text = 3327, .kind = RowKind::Button},
    {.control = IDC_BTN_REMOVEALL, .text = 3328, .kind = RowKind::Button},
    kOkButton,
    kCancelButton,
};

/// Up and down lead the keyboard to the next row; else it goes from one to the other, as in any group.
class Tile final : public SubclassedControl {
public:
    Tile(HWND button, int perSide) : perSide(perSide) { attach(button); }

private:
    std::optional<LRESULT> onMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        // For both messages handled below, wParam is the virtual key, so this test can come first.
        if (wParam != VK_UP && wParam != VK_DOWN) return {};
        // Adds the arrows to what the button wants itself. Else the dialog manager would keep Up
        // and Down for moving within the group, and no WM_KEYDOWN would arrive here.
        if (message == WM_GETDLGCODE) return send(message, wParam, lParam) | DLGC_WANTARROWS;
        if (message != WM_KEYDOWN) return {};
        // Ids run row by row, so the next row is perSide away: with 3 a side, Down leads from
        // index 1 to index 4.
        const int next = GetDlgCtrlID(window) + (wParam == VK_UP ? -perSide : perSide);
        // Where no control has that id, the focus stays; the key is used up either way.
        if (const HWND tile = GetDlgItem(GetParent(window), next)) SetFocus(tile);
        return 0;
    }

    const int perSide;
};
}  // namespace

DialogTemplate CZVTilingSelectionDlg::dialogTemplate() const {
    return {IDD_DLG_TILING_SELECTION, IDD_DLG_TILING_SELECTION_RTL};
}

std::span<const SettingRow> CZVTilingSelectionDlg::rows() const {
    return kRows;
}

std::vector<int> CZVTilingSelectionDlg::fixedControls() const {
    return {IDC_TILES};
}

// Until onOpen() has set perSide the count is 0, and no control is a tile.
bool CZVTilingSelectionDlg::isTile(int control) const {
    return control >= IDC_FIRST_TILE && control < IDC_FIRST_TILE + count();
}

void CZVTilingSelectionDlg::onOpen() {
    OptionDialog::onOpen();
    // Comes before all that follows, since count() and the tile sizes depend on it; it must not be
    // 0, as the area is divided by it.
    perSide = posterTilesPerSide(BGetPosterSelection(sheet).value_or(0));
    const RECT area = childArea(window, control(IDC_TILES)).value_or(RECT{});
    // Whole pixels only: an area 200 wide with 3 a side gives tiles of 66 and leaves 2 free at the
    // right.
    const int width = (area.right - area.left) / perSide, height = (area.bottom - area.top) / perSide;
    const LRESULT font = SendMessageW(window, WM_GETFONT, 0, 0);
    HWND previous = control(IDC_TILES);
    for (int i = 0; i < count(); ++i) {
        // Tile i goes to column i % perSide and row i / perSide: with 3 a side, index 5 is in
        // column 2 of row 1. Only the first tile has WS_GROUP and WS_TABSTOP, so Tab enters the
        // grid there and the arrows move within it.
        const HWND tile = CreateWindowExW(
            0, u"Button", formatText(sheet.text(kPage), {i + 1}).c_str(),
            WS_CHILD | WS_VISIBLE | BS_OWNERDRAW | (i ? 0 : WS_GROUP | WS_TABSTOP),
            area.left + i % perSide * width, area.top + i / perSide * height, width, height, window,
            reinterpret_cast<HMENU>(static_cast<std::uintptr_t>(IDC_FIRST_TILE + i)), sheet.module, nullptr);
        SendMessageW(tile, WM_SETFONT, static_cast<WPARAM>(font), FALSE);
        // The dialog manager follows the window order, so each tile goes right behind the one
        // before, the first behind IDC_TILES. std::exchange gives that window and notes this tile
        // for the next round.
        SetWindowPos(tile, std::exchange(previous, tile), 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
        // Kept as a member so that the handling of the arrows outlasts this method.
        tiles.push_back(std::make_unique<Tile>(tile, perSide));
    }
}

void CZVTilingSelectionDlg::onButton(int control) {
    // Covers the whole array, whatever the side of the grid. The bool becomes 1 or 0, and 1 is
    // what onShow() and onDraw() test for.
    if (control == IDC_BTN_SELECTALL || control == IDC_BTN_REMOVEALL)
        std::ranges::fill(sheet.workingSettings.posterTiles, control == IDC_BTN_SELECTALL);
}

bool CZVTilingSelectionDlg::onCommand(int id, int code) {
    if (!isTile(id) || code != BN_CLICKED) return OptionDialog::onCommand(id, code);
    std::int32_t& tile = sheet.workingSettings.posterTiles[id - IDC_FIRST_TILE];
    // Any value but 1 counts as not selected and becomes 1.
    tile = tile != 1;
    refresh();
    return true;
}

void CZVTilingSelectionDlg::onShow() {
    // Hides the member of the same name, which holds the subclassed buttons.
    const auto* const tiles = sheet.workingSettings.posterTiles;
    const auto selected = std::count(tiles, tiles + count(), 1);
    SetWindowTextW(control(IDC_STA_TILE_SELECTED), formatText(sheet.text(kSelected), {selected}).c_str());
    EnableWindow(control(IDOK), selected != 0);  // a poster of nothing can't be printed
    // The buttons can't notice a change in the settings, so each is told to redraw. Nothing needs
    // erasing, since onDraw() fills the whole rectangle.
    for (int i = 0; i < count(); ++i) InvalidateRect(control(IDC_FIRST_TILE + i), nullptr, FALSE);
}

bool CZVTilingSelectionDlg::onDraw(const DRAWITEMSTRUCT& item) {
    const int id = static_cast<int>(item.CtlID);
    if (!isTile(id)) return OptionDialog::onDraw(item);
    const bool selected = sheet.workingSettings.posterTiles[id - IDC_FIRST_TILE] == 1;
    const HDC dc = item.hDC;
    RECT area = item.rcItem;
    FillRect(dc, &area, GetSysColorBrush(COLOR_WINDOW));
    FrameRect(dc, &area, GetSysColorBrush(selected ? COLOR_WINDOWTEXT : COLOR_BTNSHADOW));
    // 5 pixels with 2 a side, 3 with 3, and 2 from 4 on.
    const int gap = std::max(2, 10 / perSide);
    InflateRect(&area, -gap, -gap);
    if (selected) FillRect(dc, &area, GetSysColorBrush(COLOR_BTNFACE));
    InflateRect(&area, -1, -1);
    if (item.itemState & ODS_FOCUS) DrawFocusRect(dc, &area);

    WCHAR text[64] = {};
    GetWindowTextW(item.hwndItem, text, static_cast<int>(std::size(text)));
    // The old colour and mode are put back below, since the device context is only lent for this
    // drawing.
    const COLORREF colour = SetTextColor(dc, GetSysColor(selected ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
    const int mode = SetBkMode(dc, TRANSPARENT);
    DrawTextW(dc, text, -1, &area, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    SetBkMode(dc, mode);
    SetTextColor(dc, colour);
    return true;
}
