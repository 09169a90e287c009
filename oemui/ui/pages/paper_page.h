// Paper size, source and type, with how well it is printed. The first page that most people see.
#pragma once

#include "groups/new_papers_group.h"
#include "groups/paper_size_group.h"
#include "groups/preview_group.h"
#include "groups/print_quality_group.h"
#include "groups/recent_papers_group.h"
#include "groups/roll_group.h"
#include "groups/source_and_type_group.h"
#include "pages/document_parts.h"
#include "pages/loaded_paper_area.h"

class PaperPage : public Page {
public:
    explicit PaperPage(CZVUiContext& sheet) : Page(sheet, SheetPage::PaperQuality) {}
    DialogTemplate dialogTemplate() const override;

protected:
    std::span<const SettingRow> rows() const override;
    void onOpen() override;
    bool isShown(const SettingRow& row) const override;
    void onActivate() override;

private:
    PaperSizeGroup size{*this};
    SourceAndTypeGroup sourceAndType{*this};
    NewPapersGroup newPapers{*this};
    RecentPapersGroup recentPapers{*this};
    LoadedPaperArea loadedPaper{*this};
    RollGroup roll{*this, RollGroup::OtherPrinters};
    PrintQualityGroup quality{*this};
    PreviewGroup preview{*this, {5152, u"Show previe&w before printing"}};
    // The last one: it gives the lists to the parts of the document, and back to the whole when it leaves.
    DocumentParts parts{*this};
};
