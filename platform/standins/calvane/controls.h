// Numbers of the preview's dialog and its controls.
#pragma once

enum PreviewControl {
    IDD_PREVIEW = 101,
    IDD_PREVIEW_RTL,
    IDC_SHEET = 1001,
    IDC_POSITION = 1002,
    IDC_PREVIOUS = 1003,
    IDC_NEXT = 1004,
};
enum PreviewText {
    IDS_PREVIEW = 1,
    IDS_PREVIOUS,
    IDS_NEXT,
    IDS_PRINT,
    IDS_CANCEL,
    IDS_SHEET,
    IDS_FRONT,
    IDS_BACK,
    IDS_NO_PICTURE,
};
