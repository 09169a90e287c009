// For printers whose jobs go to the publishing program first: there is nothing to set here, only where to go.
#pragma once

#include "sheets/page.h"
#include "windows/link_text.h"

class NoticePage : public Page {
public:
    explicit NoticePage(CZVUiContext& sheet) : Page(sheet, SheetPage::SettingsInformation) {}
    DialogTemplate dialogTemplate() const override;

protected:
    MaskedPicture logo() const override;
    std::span<const SettingRow> rows() const override;
    void onOpen() override;
    void onButton(int control) override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;

private:
    LinkText link;
};
