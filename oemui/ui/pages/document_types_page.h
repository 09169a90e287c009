// Printing shortcuts where people choose what they want to print: a type of document, and what matters for
// it.
#pragma once

#include "groups/shortcut_rows_group.h"
#include "sheets/page.h"

class DocumentTypesPage final : public Page {
public:
    explicit DocumentTypesPage(CZVUiContext& sheet) : Page(sheet, SheetPage::Shortcuts) {}
    DialogTemplate dialogTemplate() const override;

protected:
    std::span<const SettingRow> rows() const override;
    std::vector<int> fixedControls() const override;
    void onOpen() override { showType(); }
    bool isShown(const SettingRow& row) const override;
    std::optional<int> ownValue(const SettingRow& row) const override;
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    void onAccepted(const SettingRow& row) override;
    void onActivate() override { showType(); }
    bool onLeave() override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;

private:
    void showType();

    ShortcutRowsGroup choices{*this};
    const DocumentType* type = nullptr;  // null while the settings are none
};
