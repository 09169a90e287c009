// A printer's settings in the words of configurations and tickets: the way back of settings_applier.h.
#pragma once

#include <map>

#include "exchange/option_numbers.h"
#include "exchange/settings_codec.h"
#include "rules/ui_context.h"

class SettingsReader {
public:
    /// For the sheet that the context has open.
    explicit SettingsReader(const CZVUiContext& context);

    // Nothing for features that this printer lacks.
    std::optional<std::u16string> printing(const std::u16string& feature);
    /// Whether that is chosen, by any of the option's names.
    bool has(const std::u16string& feature, const std::u16string& option);
    /// Of the printer itself. Several names may mean the same option; a configuration may know one of them.
    std::vector<std::u16string> physical(const std::u16string& feature) const;

private:
    using Text = std::optional<std::u16string>;

    Text paper(std::u16string_view feature);
    Text keyword(BYTE item, int number);
    Text watermark() const;
    Text optionOfItem(BYTE id) const;
    Text standardItem(BYTE id) const;

    const CZVUiContext& context;
    const OptionItems options;
    const PrivateDevmode& settings;
    const int pdl;
    std::map<BYTE, OptionNumbers> lists;  // each is made once
};
