// Settings that improve photographs, each with a picture of its effect.
#pragma once

#include <map>
#include <vector>

#include "dialogs/option_dialog.h"

class CZVImageEnhancementDlg : public OptionDialog {
public:
    explicit CZVImageEnhancementDlg(CZVUiContext& sheet);

protected:
    DialogTemplate dialogTemplate() const override;
    int title() const override;
    std::span<const SettingRow> rows() const override { return table; }
    void onOpen() override;
    void onChosen(const SettingRow& row) override;
    void onShow() override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;

private:
    std::vector<SettingRow> table;
    std::map<Feature, int> levels;  // where the sliders stand, also while the setting is automatic
};
