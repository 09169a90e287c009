// Layout and margins on wide printers.
#pragma once

#include "dialogs/option_dialog.h"

class CZVMarginsDlg : public OptionDialog {
public:
    using OptionDialog::OptionDialog;

protected:
    DialogTemplate dialogTemplate() const override;
    int title() const override { return 5356; }
    std::span<const SettingRow> rows() const override;
    void onChosen(const SettingRow& row) override;
    void onShow() override;
    bool onCommand(int id, int code) override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;

private:
    void describePicture() const;

    bool explainsMarginSet = false;  // else the layout
};
