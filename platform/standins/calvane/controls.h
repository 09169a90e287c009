// Numbers of the preview's dialog and its controls.
#pragma once

enum PreviewControl {
    IDD_PREVIEW = 101,
    IDC_SHEET = 1001,
    IDC_POSITION = 1002,
    IDC_PREVIOUS = 1003,
    IDC_NEXT = 1004,
};
