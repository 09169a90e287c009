// What happens to the sheets behind the printer: staples, holes, folds, the bin they end in.
#pragma once

#include "sheets/page.h"

class OutputPage : public Page {
public:
    explicit OutputPage(CZVUiContext& sheet) : Page(sheet, SheetPage::Output) {}
    DialogTemplate dialogTemplate() const override;

protected:
    std::span<const SettingRow> rows() const override;
    void onChosen(const SettingRow& row) override;
    void onButton(int control) override;
};
