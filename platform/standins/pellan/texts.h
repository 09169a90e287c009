/*
 * Numbers of the tool's own texts, from IDS_MODEL as 1 to IDS_NO_ANSWER as 6.
 */
#pragma once

enum ToolboxText {
    IDS_MODEL = 1,
    IDS_SERIAL_NUMBER,
    IDS_CARTRIDGES,
    IDS_MAIN_TRAY,
    IDS_PHOTO_TRAY,
    IDS_NO_ANSWER,
};
