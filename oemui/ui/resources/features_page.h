// The numbers of the page with all that families change.
#pragma once

#include "resources/group_controls.h"

enum FeaturesPageControl {
    IDD_DLG_FEATURESPAGE = 912,
    IDD_DLG_FEATURESPAGE_RTL = 1072,
    IDC_GB_BASIC_OPTIONS = 932,
    IDC_GB_RESIZING_OPTIONS,
    IDC_GB_PAPER_SAVING,
    IDC_GB_VIVIDCORE_TECH = 952,
    IDC_CBO_IMPRAVA = 961,
    IDC_STA_IMPRAVA,
    IDC_BTN_RESOLUTION = 1020,
};
