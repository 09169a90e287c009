// How far the print moves on each side of the sheet.
#pragma once

#include "dialogs/option_dialog.h"

class CZVImageShiftDlg : public OptionDialog {
public:
    using OptionDialog::OptionDialog;

protected:
    DialogTemplate dialogTemplate() const override;
    std::span<const SettingRow> rows() const override;
    void onOpen() override;
    void onChosen(const SettingRow& row) override;
    bool onCommand(int id, int code) override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;
};
