// The parts of a document on the page Paper/Quality: which pages and covers have paper of their own, and on
// other printers the exceptions for single pages. The lists for source and medium are those of the page.
#pragma once

#include "rules/paper/page_papers.h"
#include "sheets/page.h"
#include "sheets/settings_group.h"
#include "windows/picture_button.h"

class DocumentParts final : public SettingsGroup {
public:
    explicit DocumentParts(Page& page);

    std::span<const SettingRow> rows() const override { return table; }
    void onOpen() override;
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    bool hasMacros(const SettingRow& row) const override;
    void onChosen(const SettingRow& row) override;
    void onButton(int control) override;
    void onShow() override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;
    void onActivate() override;
    void onLeave() override;

private:
    void tellConflict() const;

    const CommonSheet& common;
    std::vector<SettingRow> table;
    PictureButton conflict;
    std::optional<PageKind> left;  // whose paper was shown before another page came
};
