// In colour, in grayscale or in sepia, and how colours are adjusted and matched.
#pragma once

#include "groups/preview_group.h"
#include "groups/quick_set_group.h"
#include "pages/colour_matching_group.h"
#include "sheets/page.h"

class ColourPage : public Page {
public:
    explicit ColourPage(CZVUiContext& sheet);
    DialogTemplate dialogTemplate() const override;
    std::vector<const OPTITEM*> itemsShown() const override;

protected:
    std::span<const SettingRow> rows() const override { return table; }
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    void onButton(int control) override;
    bool onLeave() override;

private:
    PreviewGroup preview{*this};
    QuickSetGroup quickSets{*this};
    ColourMatchingGroup matching{*this};
    const ColourForm form;
    const std::vector<SettingRow> table;
};
