// How pages are laid out on the paper: on both sides, several on a sheet, as booklets and posters.
#pragma once

#include "groups/orientation_group.h"
#include "groups/pages_per_sheet_group.h"
#include "groups/preview_group.h"
#include "groups/two_sided_group.h"
#include "pages/exception_signs.h"
#include "sheets/page.h"

class FinishingPage : public Page {
public:
    explicit FinishingPage(CZVUiContext& sheet) : Page(sheet, SheetPage::Finishing) {}
    DialogTemplate dialogTemplate() const override;

protected:
    std::span<const SettingRow> rows() const override;

private:
    TwoSidedGroup bothSides{*this};
    PagesPerSheetGroup pages{*this};
    OrientationGroup orientation{*this};
    PreviewGroup preview{*this, 4338};
    ExceptionSigns exceptions{*this};
};
