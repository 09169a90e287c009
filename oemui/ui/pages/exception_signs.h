// Exceptions for single pages forbid some layouts. A sign beside each of those tells it.
#pragma once

#include <map>

#include "rules/paper/page_exceptions.h"
#include "sheets/settings_group.h"
#include "windows/picture_button.h"

class ExceptionSigns final : public SettingsGroup {
public:
    using SettingsGroup::SettingsGroup;

    std::span<const SettingRow> rows() const override;
    void onOpen() override;
    bool isEnabled(const SettingRow& row) const override;
    void onButton(int control) override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;

private:
    std::map<int, PictureButton> signs;
};
