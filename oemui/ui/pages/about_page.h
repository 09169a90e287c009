// What the driver is made of, and how the printer was configured.
#pragma once

#include "sheets/page.h"

class AboutPage : public Page {
public:
    explicit AboutPage(CZVUiContext& sheet) : Page(sheet, SheetPage::About) {}
    DialogTemplate dialogTemplate() const override;

protected:
    MaskedPicture logo() const override;
    std::span<const SettingRow> rows() const override;
    void onOpen() override;
    void onActivate() override;

private:
    void addFile(const std::u16string& path) const;
    void addStatus(int text, const std::optional<std::u16string>& date = {}) const;
    void addLine(int list, const std::u16string& line) const;
};
