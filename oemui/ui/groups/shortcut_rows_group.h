// The choices that matter for a type of document. They come and go with it, so a page has only places for
// them, and the group makes the controls.
#pragma once

#include "sheets/settings_group.h"
#include "shortcuts/row_choices.h"

class ShortcutRowsGroup final : public SettingsGroup {
public:
    using SettingsGroup::SettingsGroup;

    /// In a shortcut of one's own, rows can be changed that the type decides itself.
    void show(std::vector<DocFeature> features, bool isOwn = false);

    void makeRows() override;
    std::span<const SettingRow> rows() const override { return table; }
    bool isEnabled(const SettingRow& row) const override;
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    bool mayChoose(const SettingRow& row, int value) override;
    void onChosen(const SettingRow& row) override;
    void onButton(int control) override;
    void onShow() override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;

private:
    struct Choice {
        const DocFeature* feature;
        int place;
        int control;
    };
    const Choice* choiceOf(const SettingRow& row) const;
    int pictureOf(const Choice& choice) const;
    void add(const DocFeature& feature, int place);
    int create(const WCHAR* kind, DWORD style, RECT part, int id = 0);

    std::vector<DocFeature> shown;
    bool isOwn = false;
    std::vector<SettingRow> table;
    std::vector<Choice> choices;
    std::vector<HWND> controls;
    RECT area{};  // of the row that is being made, and its last control
    HWND last = nullptr;
    std::u16string previous;  // option, while another is being chosen
};
