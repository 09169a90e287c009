// The base of the dialogs behind the pages' buttons. Each choice reaches the driver at once, so that pictures
// and constraints follow it; Cancel puts everything back.
#pragma once

#include "sheets/settings_dialog.h"

class OptionDialog : public SettingsDialog {
public:
    using SettingsDialog::SettingsDialog;
    /// Over a page. False: cancelled, and all is as it was.
    bool open(HWND owner);

protected:
    virtual DialogTemplate dialogTemplate() const = 0;
    virtual int title() const { return 0; }  // for one that names itself
    void onOpen() override { setText(window, title()); }
};
