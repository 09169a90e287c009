// Another size, other margins, a watermark.
#pragma once

#include "groups/margins_group.h"
#include "groups/resizing_group.h"
#include "pages/watermark_group.h"
#include "sheets/page.h"

class EffectsPage : public Page {
public:
    explicit EffectsPage(CZVUiContext& sheet) : Page(sheet, SheetPage::Effects) {}
    DialogTemplate dialogTemplate() const override;

protected:
    std::span<const SettingRow> rows() const override;
    void onActivate() override;
    bool onApply() override;

private:
    ResizingGroup resizing{*this};
    MarginsGroup margins{*this};
    WatermarkGroup watermark{*this};
};
