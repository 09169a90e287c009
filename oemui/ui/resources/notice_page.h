// The numbers of the page that sends people to the publishing program.
#pragma once

enum NoticePageControl {
    IDD_DLG_VORNAPAGE = 1020,
    IDD_DLG_VORNAPAGE_RTL = 1021,
    IDC_STA_INTRO = 986,
    IDC_STA_GUIDE = 987,
    IDC_STA_URL = 988,
    IDC_STA_PRINTERNAME = 1022,
};
