// What printers for wide rolls do beside paper and quality.
#pragma once

#include "groups/orientation_group.h"
#include "groups/pages_per_sheet_group.h"
#include "groups/preview_group.h"
#include "groups/resizing_group.h"
#include "groups/roll_group.h"
#include "sheets/page.h"

class WideFeaturesPage : public Page {
public:
    explicit WideFeaturesPage(CZVUiContext& sheet) : Page(sheet, SheetPage::WideFeatures) {}
    DialogTemplate dialogTemplate() const override;

protected:
    std::span<const SettingRow> rows() const override;

private:
    ResizingGroup resizing{*this};
    RollGroup roll{*this, RollGroup::WidePrinters};
    OrientationGroup orientation{*this};  // its quarter turn alone
    PagesPerSheetGroup pages{*this};
    PreviewGroup preview{*this};
};
