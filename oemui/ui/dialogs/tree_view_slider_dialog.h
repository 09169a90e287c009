// A slider for a feature whose options are steps between little and much.
#pragma once

#include <array>

#include "dialogs/option_dialog.h"

class CZVTreeViewSliderDlg : public OptionDialog {
public:
    CZVTreeViewSliderDlg(CZVUiContext& sheet, Feature feature);

protected:
    DialogTemplate dialogTemplate() const override;
    std::span<const SettingRow> rows() const override { return table; }
    void onOpen() override;
    void onShow() override;

private:
    const Feature feature;
    std::array<SettingRow, 6> table;
};
