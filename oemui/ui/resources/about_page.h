// The numbers of the page about the driver.
#pragma once

enum AboutPageControl {
    IDD_DLG_ABOUTPAGE = 104,
    IDD_DLG_ABOUTPAGE_RTL = 149,
    IDC_BITMAP_HOLDER = 164,
    IDC_LB_FILELIST = 166,
    IDS_PRINTER_NAME = 168,
    IDC_LB_NOTIFICATION = 170,
    IDS_COPYRIGHT1 = 174,
    IDS_COPYRIGHT2 = 176,
    IDC_STA_FILELIST = 182,
    IDC_STA_NOTIFICATION = 184,
};
