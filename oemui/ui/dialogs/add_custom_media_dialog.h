// What will happen, before the program that makes new papers starts.
#pragma once

#include "dialogs/option_dialog.h"

class CZVAddCustomMediaDlg : public OptionDialog {
public:
    using OptionDialog::OptionDialog;

protected:
    DialogTemplate dialogTemplate() const override;
    int title() const override { return 5634; }
    std::span<const SettingRow> rows() const override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;
};
