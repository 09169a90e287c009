// The numbers of the page for what wide printers do beside paper and quality.
#pragma once

#include "resources/group_controls.h"

enum WideFeaturesPageControl {
    IDD_DLG_FEATURESPAGENKL = 1018,
    IDD_DLG_FEATURESPAGENKL_RTL = 1027,
    IDC_GB_PRINT_DOC_SUI = 996,
    IDC_GB_PAPERSAVINGOPT_SUI,
    IDC_GB_ROLLSAVINGOPT_SUI = 1004,
    IDC_GB_ACCOUNTING_SUI = 1009,
    IDC_STA_ACCOUNTID_SUI,
    IDC_TXT_ACCOUNTID_SUI,
};
