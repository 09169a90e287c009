// Layout and margins on wide printers.
#pragma once

#include "dialogs/option_dialog.h"

// Overrides OptionDialog's hooks for a choice of layout and margins. onChosen notes in
// explainsMarginSet what the usage text has to explain, and onShow reads it when it sets that
// text.
class CZVMarginsDlg : public OptionDialog {
public:
    using OptionDialog::OptionDialog;

protected:
    DialogTemplate dialogTemplate() const override;
    int title() const override { return 5356; }
    std::span<const SettingRow> rows() const override;
    void onChosen(const SettingRow& row) override;
    void onShow() override;
    void describePicture(PreviewSettings& shown) const override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;

private:
    bool explainsMarginSet = false;  // else the layout
};
