// Applies stored settings to an open tree of options and its DEVMODE. The administrator's and a ticket's go
// the same way.
#pragma once

#include <functional>
#include <map>

#include "exchange/option_numbers.h"
#include "exchange/settings_codec.h"
#include "exchange/settings_source.h"
#include "rules/ui_context.h"

/// Runs after each setting.
using AfterSetting = std::function<void()>;

class SettingsApplier {
public:
    /// All of them live longer. Without a printer nothing is applied.
    SettingsApplier(CZVUiContext& sheet, SettingsSource& source, AfterSetting afterEach = {});

    void applyToDocument();
    // Of that, what only its settings hold, then the driver's options.
    void applyDevmodeItems();
    void applyOptionItems();
    /// For the printer itself, whose own answers count more. False when it was asked to change nothing.
    bool applyPhysical();

private:
    OptionItems options() const { return OptionItems(&block); }
    ChangeableItems options() { return ChangeableItems(&block); }

    void write(std::u16string_view feature, std::u16string_view option);
    void applyOptionItem(const NamedText& setting);
    void applyStandardItem(BYTE id, const std::u16string& option);
    void applyPaperOf(BYTE id, std::int32_t SourceAndMedia::*part, const std::u16string& option);
    bool applyToSettings(const std::u16string& feature, const std::u16string& option);
    bool selectKeyword(BYTE id, std::u16string_view option);

    bool isShown(const DriverItemName& name, const std::u16string& option) const;
    std::optional<LONG> placeOf(const OPTITEM& item, std::u16string_view option) const;
    const OptionNumbers& numbers(BYTE item);
    void bringTo(const std::u16string& paper);
    void turnPages(const std::u16string& option);
    void settleLayout();
    void settleSides();

    CZVUiContext& sheet;
    OEMCUIPPARAM& block;
    PrivateDevmode* const settings;
    const bool hadBothSides;
    SettingsSource& source;
    const AfterSetting afterEach;
    std::map<BYTE, OptionNumbers> lists;  // each is asked for once
};
