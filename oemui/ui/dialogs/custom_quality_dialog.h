// Print quality in detail, on wide printers.
#pragma once

#include "dialogs/option_dialog.h"

class CZVCustomPrintQualityDlg : public OptionDialog {
public:
    using OptionDialog::OptionDialog;
    bool hasChangedQuality = false;  // against what the sheet was opened with; known after OK

protected:
    DialogTemplate dialogTemplate() const override;
    int title() const override { return 5636; }
    std::span<const SettingRow> rows() const override;
    void onOpen() override;
    void onChosen(const SettingRow& row) override;
    void onShow() override;
    bool onAccept() override;
    INT_PTR onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
};
