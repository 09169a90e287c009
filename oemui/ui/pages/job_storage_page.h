// Whether the printer keeps a job, under which names, and who may have it printed.
#pragma once

#include "sheets/page.h"

class JobStoragePage : public Page {
public:
    explicit JobStoragePage(CZVUiContext& sheet) : Page(sheet, SheetPage::JobStorage) {}
    DialogTemplate dialogTemplate() const override;

protected:
    std::span<const SettingRow> rows() const override;
    void onOpen() override;
    void onChosen(const SettingRow& row) override;
    void onShow() override;
    bool onCommand(int id, int code) override;
    void onActivate() override;
    bool onLeave() override;
    bool onApply() override;

private:
    void showPin();
    void takePin();
    bool acceptsPin();
    void beginJobName();
    void finishName(int field);
    void moveTo(int field);

    ReplacedText userName;
    int next = 0;  // the field where a choice leads
};
