/*
 * Supplies the dialog for adding a custom medium with its templates, its table of texts and
 * buttons, and its picture; the rest is left to the base class.
 */
#include "dialogs/add_custom_media_dialog.h"

#include "control_draw.h"
#include "resources/option_dialogs.h"
#include "resources/page_controls.h"

DialogTemplate CZVAddCustomMediaDlg::dialogTemplate() const {
    return {IDD_DLG_ADD_CUSTOM_MEDIA, IDD_DLG_ADD_CUSTOM_MEDIA_RTL};
}

std::span<const SettingRow> CZVAddCustomMediaDlg::rows() const {
    static constexpr SettingRow kRows[] = {
        {.control = IDC_STA_CUSTOM_MEDIA0, .text = 6156, .kind = RowKind::Text},
        {.control = IDC_STA_CUSTOM_MEDIA3, .text = 6158, .kind = RowKind::Text},
        {.control = IDC_STA_CUSTOM_MEDIA5, .text = 6153, .kind = RowKind::Text},
        {.control = IDOK, .text = 30006, .kind = RowKind::Button},
        kCancelButton,
    };
    return kRows;
}

bool CZVAddCustomMediaDlg::onDraw(const DRAWITEMSTRUCT& item) {
    constexpr int kPicture = 144;
    // Only the picture's holder is painted here. Other items must go on to the base class, or they
    // would stay undrawn.
    if (item.CtlID != IDC_ZVLOGO_HOLDER) return OptionDialog::onDraw(item);
    paintBitmap(item.hDC, item.rcItem, sheet.pictures, kPicture, sheet.rightToLeft);
    return true;
}
