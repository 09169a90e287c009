// Everything that a choice may change: macros and constraints reach further than the setting itself.
#pragma once

#include <vector>

#include "rules/ui_context.h"

class EarlierChoices {
public:
    explicit EarlierChoices(CZVUiContext& sheet);
    EarlierChoices(const EarlierChoices&) = delete;
    EarlierChoices& operator=(const EarlierChoices&) = delete;

    /// For a choice that was made already.
    void note(const OPTITEM& item, LONG selection);
    /// The rules hold for them again.
    void putBack() const;

private:
    struct Item {
        LONG selection;
        DWORD state;
    };
    CZVUiContext& sheet;
    const PrivateDevmode settings;
    const std::optional<Feature> wantedMargins;
    const std::optional<int> layoutBeforeMargins;
    std::vector<Item> items;
};
