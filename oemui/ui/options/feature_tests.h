// The questions that rules and pages ask of a feature most, and keywords as numbers.
#pragma once

#include <span>

#include "options/option_items.h"

/// For features that say whether something is fitted.
bool isInstalled(const OptionItems& options, FeatureName feature);
/// For features that are switched on and off.
bool isOn(const OptionItems& options, FeatureName feature);
/// For features that name the absence of a function, ZVN...: offered unless they are installed, so also when
/// the driver doesn't know them.
bool isOffered(const OptionItems& options, FeatureName absence);
/// Whether the driver has the feature at all.
bool exists(const OptionItems& options, FeatureName feature);

struct KeywordCode {
    const WCHAR* keyword;
    int code;
};
/// In any case of letters.
int codeOf(std::span<const KeywordCode> codes, std::u16string_view keyword, int otherwise);
/// The code of the feature's current option; the same for a feature that can't be read.
int codeOfOption(const OptionItems& options, FeatureName feature, std::span<const KeywordCode> codes,
                 int otherwise);
/// The place of the feature's current option in a table, with exactly these letters; nothing for another one.
std::optional<int> placeOfOption(const OptionItems& options, FeatureName feature,
                                 std::span<const WCHAR* const> keywords);

/// Two numbers that the current option joins with a line below: "914400_15000000".
struct NumberPair {
    int first, second;
};
std::optional<NumberPair> readPair(const OptionItems& options, FeatureName feature);

/// A word of a keyword that lines join, by its place: "Detail" of "Screen_Detail_4" for 1. Empty behind the
/// last.
std::u16string_view wordIn(std::u16string_view keyword, int place);
/// The same as a number, 0 for none.
int numberIn(std::u16string_view keyword, int place);
/// DMORIENT_, as the driver's item says.
short orientationOf(const OptionItems& options);
