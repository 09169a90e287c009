// Brightness, saturation, tone and the amount of each ink, with a picture of what they do.
#pragma once

#include <vector>

#include "colour_converter.h"
#include "dialogs/option_dialog.h"

class CZVAdvColorSettings : public OptionDialog {
public:
    explicit CZVAdvColorSettings(CZVUiContext& sheet);

protected:
    DialogTemplate dialogTemplate() const override;
    int title() const override;
    std::span<const SettingRow> rows() const override { return table; }
    void onOpen() override;
    void onChosen(const SettingRow& row) override;
    void onShow() override;
    bool onCommand(int id, int code) override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;

private:
    std::vector<SettingRow> table;
    ColorConverter converter;
};
