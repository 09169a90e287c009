// Controls that many pages have, with the same number everywhere.
#pragma once

enum PageControl {
    IDC_ZVLOGO_HOLDER = 111,
    IDC_BTN_HELP = 409,
    IDC_BTN_PRINTINGHELP = 411,
    IDC_BTN_PAPERMEDIA_PRINTINGHELP = 413,  // the same on the page for paper
    IDC_BTN_PREVIEW_LAND = 441,             // the sheet's picture, in one of two buttons by its shape
    IDC_BTN_PREVIEW_PORT = 442,
    IDC_PREVIEW_DIMENSIONS = 889,  // "Printed on: ..."; a click changes the unit
    IDC_PREVIEW_DOCSIZE = 890,
    IDC_STATIC_ALERTWND = 990,
    IDC_BUTTON_REFRESHALERTS = 1989,
};
