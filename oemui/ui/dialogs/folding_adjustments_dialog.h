// How the finisher folds, and where exactly.
#pragma once

#include "dialogs/option_dialog.h"

// Extends OptionDialog with two pictures and with arrows that step the fold shifts. onShow and
// onCommand use showPictures to have the pictures redrawn, and onMessage turns an arrow click into
// a call of step.
class CZVFoldingAdjustmentsDlg : public OptionDialog {
public:
    using OptionDialog::OptionDialog;

protected:
    DialogTemplate dialogTemplate() const override;
    int title() const override { return 6223; }
    std::span<const SettingRow> rows() const override;
    void onOpen() override;
    void onShow() override;
    bool onCommand(int id, int code) override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;
    INT_PTR onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void showPictures() const;
    void step(int fold, int steps);
};
