// An option that is selected for as long as this lives, so that the core judges all others by it.
#pragma once

#include "options/option_items.h"

class TrialChoice {
public:
    TrialChoice(const OptionItems& items, const OPTITEM* tried, std::optional<int> option)
        : options(items), item(option ? tried : nullptr) {
        if (!item) return;
        before = item->Sel;
        options.apply(*item, {.select = *option, .previous = 0});
    }
    ~TrialChoice() {
        if (item) options.apply(*item, {.select = before, .previous = 0, .unmarked = before});
    }
    TrialChoice(const TrialChoice&) = delete;
    TrialChoice& operator=(const TrialChoice&) = delete;

private:
    ChangeableItems options;
    const OPTITEM* const item;
    LONG before = 0;
};
