// Numbers of the dialogs, their pictures and controls.
#pragma once

enum DialogNumber {
    IDD_JOB_STORAGE = 51,
    IDD_JOB_STORAGE_RTL = 52,
    IDD_MANUAL_DUPLEX = 101,
    IDD_MANUAL_DUPLEX_RTL = 104,
    IDD_WARNING = 261,
    IDD_WARNING_RTL = 263,
};

enum PictureNumber {
    IDB_STACK_INTO_TRAY = 1,
    IDB_STACK_INTO_TRAY_FINE = 2001,  // for fine screens
    IDI_STORED_JOB = 2,
};

enum JobStorageControl {
    IDC_PRINTER = 1014,
    IDC_PORT = 1015,
    IDC_LOCATION = 1016,
    IDC_NOT_AGAIN = 1017,
    IDC_JOB_HELP = 1020,
    IDC_STORED_AT = 1024,
    IDC_USER_NAME = 1025,
    IDC_JOB_NAME = 1026,
    IDC_USER_LABEL = 1030,
    IDC_JOB_LABEL = 1031,
};

enum ManualDuplexControl {
    IDC_OVERVIEW = 110,
    IDC_MARK_1 = 111,
    IDC_MARK_2 = 112,
    IDC_MARK_3 = 113,
    IDC_STEP_1 = 114,
    IDC_STEP_2 = 115,
    IDC_STEP_3 = 116,
    IDC_STACK = 117,
};

enum WarningControl {
    IDC_THIRD_BUTTON = 285,
    IDC_DO_NOT_SHOW = 475,
    IDC_MESSAGE = 1033,
    IDC_SIGN = 1034,
};
