// A quick set: all settings of a document, kept under a name. Other versions of the driver read and write the
// same form.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "private_devmode.h"

inline constexpr std::size_t kLongestSetName = 81;

struct SetOption {
    std::u16string feature,
        option;  // the driver's keywords; "Copies", "Collate" and "PageOrder" have numbers
    bool operator==(const SetOption&) const = default;
};

struct QuickSet {
    std::u16string name;
    PrivateDevmode settings{};  // the fields that sets hold, see copySetFields()
    std::vector<SetOption> options;

    /// Null for a feature that the set says nothing about.
    const std::u16string* option(std::u16string_view feature) const;
    /// Of a feature that the set has; others stay out of it.
    void choose(std::u16string_view feature, std::u16string_view option);
};

/// The fields of the settings that belong to a set. A watermark is there by its name alone.
void copySetFields(PrivateDevmode& to, const PrivateDevmode& from);
bool haveSameSetFields(const PrivateDevmode& one, const PrivateDevmode& other);

/// Without the PIN, which is nobody else's business.
std::vector<BYTE> storedForm(const QuickSet& set);
/// Nothing for a damaged set. Earlier versions kept fewer fields; the rest comes from the defaults.
std::optional<QuickSet> readStoredForm(std::span<const BYTE> bytes, const PrivateDevmode& defaults);
