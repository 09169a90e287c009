// Shortcuts that people made from a type of document. Their settings are a quick set of the same name; what
// is kept here is their place in the list, and what their rows offer beside the type's options.
#pragma once

#include <span>

#include "settings/user_store.h"

struct OwnShortcut {
    /// One for each row of the type.
    struct Row {
        std::u16string feature;
        int kind = 0;  // of its control, a RowControl
        struct Option {
            std::u16string keyword, text;
            bool operator==(const Option&) const = default;
        };
        std::vector<Option> options;
        bool operator==(const Row&) const = default;
    };
    std::u16string name, base;  // the base is a type's name
    int picture = 0;
    std::vector<Row> rows;
    bool operator==(const OwnShortcut&) const = default;
};

std::vector<BYTE> storedForm(const OwnShortcut& shortcut);
/// Nothing for a damaged one.
std::optional<OwnShortcut> readOwnShortcut(std::span<const BYTE> bytes);

/// The printer's, then those of a user who may not write there, but for names that the printer has by now.
std::vector<OwnShortcut> readOwnShortcuts(const UserStore& store);
bool writeOwnShortcut(const UserStore& store, const OwnShortcut& shortcut);
bool removeOwnShortcut(const UserStore& store, const std::u16string& name);
