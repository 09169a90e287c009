// The simplified interface's one page for all that is changed often.
#pragma once

#include "groups/new_papers_group.h"
#include "groups/orientation_group.h"
#include "groups/pages_per_sheet_group.h"
#include "groups/paper_size_group.h"
#include "groups/preview_group.h"
#include "groups/print_quality_group.h"
#include "groups/recent_papers_group.h"
#include "groups/resizing_group.h"
#include "groups/source_and_type_group.h"
#include "groups/two_sided_group.h"
#include "sheets/page.h"

class FeaturesPage : public Page {
public:
    explicit FeaturesPage(CZVUiContext& sheet) : Page(sheet, SheetPage::Features) {}
    DialogTemplate dialogTemplate() const override;

protected:
    std::span<const ControlText> captions() const override;
    std::span<const ControlHelp> helpTopics() const override;
    std::span<const SettingRow> rows() const override;
    bool isShown(const SettingRow& row) const override;
    void onChosen(const SettingRow& row) override;
    void onButton(int control) override;
    void onActivate() override;

private:
    void tellResolutions();

    PrintQualityGroup quality{*this};
    PaperSizeGroup size{*this};
    SourceAndTypeGroup sourceAndType{*this};
    NewPapersGroup newPapers{*this};
    RecentPapersGroup recentPapers{*this};
    OrientationGroup orientation{*this};
    ResizingGroup resizing{*this};
    TwoSidedGroup bothSides{*this};
    PagesPerSheetGroup pages{*this};
    PreviewGroup preview{*this};
};
