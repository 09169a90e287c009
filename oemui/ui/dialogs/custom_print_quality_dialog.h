// Print quality in detail, on wide printers.
#pragma once

#include "dialogs/option_dialog.h"

// Specialises OptionDialog for detailed print quality: it supplies a template, a fixed title
// number and a table of rows, and hooks into opening, choosing, showing and messages.
class CZVCustomPrintQualityDlg : public OptionDialog {
public:
    using OptionDialog::OptionDialog;

protected:
    DialogTemplate dialogTemplate() const override;
    int title() const override { return 5636; }
    std::span<const SettingRow> rows() const override;
    void onOpen() override;
    void onChosen(const SettingRow& row) override;
    void onShow() override;
    INT_PTR onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
};
