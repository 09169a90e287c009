// Paper size, source and type, with how well it is printed. The first page that most people see.
#pragma once

#include "dialogs/new_papers.h"
#include "pages/document_parts.h"
#include "pages/loaded_paper_area.h"
#include "windows/link_text.h"

class PaperPage : public Page {
public:
    explicit PaperPage(CZVUiContext& sheet);
    DialogTemplate dialog() const override;

protected:
    std::span<const SettingRow> rows() const override { return table; }
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    bool mayChoose(const SettingRow& row, int value) override;
    void onOwnEntry(const SettingRow& row, int value) override;
    void onChosen(const SettingRow& row) override;
    bool hasMacros(const SettingRow& row) const override;
    void onButton(int control) override;
    void onOpen() override;
    void onActivate() override;
    bool onLeave() override;
    bool onApply() override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;
    void onShow() override;

private:
    void nameOwnSize();
    void showResolutions() const;

    std::vector<SettingRow> table;
    DocumentParts parts;
    NewPapers newPapers;
    LoadedPaperArea loadedPaper;
    LinkText sizeLink;
    std::u16string previous;  // option of the item that is being changed
};
