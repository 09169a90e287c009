// The size of the paper: the list with sizes of one's own, what it measures, and how near to its edges it is
// printed.
#pragma once

#include "sheets/settings_group.h"
#include "windows/link_text.h"

class PaperSizeGroup final : public SettingsGroup {
public:
    explicit PaperSizeGroup(SettingsDialog& owner);

    std::span<const SettingRow> rows() const override { return table; }
    void onOpen() override;
    void onActivate() override;
    void onLeave() override;
    bool mayChoose(const SettingRow& row, int value) override;
    void onOwnEntry(const SettingRow& row, int value) override;
    void onChosen(const SettingRow& row) override;
    void onButton(int control) override;
    void onShow() override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;

private:
    void nameOwnSize();

    std::vector<SettingRow> table;
    LinkText measures;
    std::u16string previous;  // the option, while another is being chosen
};
