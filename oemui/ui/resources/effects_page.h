// The numbers of the page for effects, and of the dialog for its watermarks.
#pragma once

#include "resources/group_controls.h"

// Numbers the controls of the effects page and of its watermark dialog. Every value is written out
// and they follow no order, so a new control needs a number that is still free.
enum EffectsPageControl {
    IDD_DLG_EFFECTSPAGE = 106,
    IDD_DLG_EFFECTSPAGE_RTL = 171,
    IDC_GB_PRINT_DOC = 190,
    IDC_GB_MARGIN = 827,
    IDC_GB_WATER_MARK = 183,
    IDC_CBO_WATERMARKS = 186,
    IDC_CHK_FIRST_PAGE_WM = 187,
    IDC_BTN_EDIT_WM = 188,
};

// From IDC_RB_DIAG to IDC_RB_ANG, 219 to 236, lie font controls too, such as 226, so the three
// can't be handled as one range.
enum WatermarkControl {
    IDD_DLG_WATER_MARK = 108,
    IDD_DLG_WATER_MARK_RTL = 152,
    IDC_GB_CURLIST = 201,
    IDC_LST_WM_NAMES = 203,
    IDC_BTN_NEW = 205,
    IDC_BTN_DEL = 207,
    IDC_GB_WM_MSG = 211,
    IDC_TXT_WM_MSG = 214,
    IDC_GB_MSG_ANG = 216,
    IDC_RB_DIAG = 219,
    IDC_RB_HORZ = 221,
    IDC_RB_ANG = 236,
    IDC_TXT_ANG = 238,
    IDC_SPIN_BTN_ANGLE = 240,
    IDC_GB_FONT_ATTRIB = 224,
    IDC_STA_FONT_NAME = 268,
    IDC_CBO_FONT_NAME = 226,
    IDC_STA_FONT_COLOR = 280,
    IDC_CBOEX_FONT_CLR = 243,
    IDC_STA_FONT_SHADE = 271,
    IDC_CBO_FONT_SHADE = 228,
    IDC_STA_FONT_SIZE = 274,
    IDC_TXT_FONT_SIZE = 230,
    IDC_SPIN_BTN_SIZE = 232,
    IDC_STA_FONT_STYLE = 278,
    IDC_CBO_FONT_STYLE = 234,
};
