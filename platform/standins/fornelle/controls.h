#pragma once

enum ExceptionsControl {
    IDD_EXCEPTIONS = 101,
    IDD_UNMIRRORED,  // what the right-to-left one is made of
    IDC_FRONT_COVER = 1001,
    IDC_BACK_COVER,
    IDC_PRINTED_SHEETS,
    IDC_BLANK_SHEETS,
    IDC_CHAPTERS,
    IDC_PAGES
};
