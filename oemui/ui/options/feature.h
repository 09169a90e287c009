// The features of a driver by name, so that a slip is an error of the compiler and not a printer that seems
// to lack something.
#pragma once

#include <windows.h>
#include <optional>
#include <string>
#include <string_view>

enum class Feature {
#define FEATURE(name, ...) name,
#include "options/features.inc"
#undef FEATURE
};

/// The word for it in the driver's description. PostScript drivers have words of their own for some.
const WCHAR* keywordOf(Feature feature, bool postScript = false);
bool hasPostScriptKeyword(Feature feature);
/// The feature that one of its keywords stands for, in any case of letters; nothing for one that isn't in the
/// table.
std::optional<Feature> featureNamed(std::u16string_view keyword);

/// How functions take a feature: from the table, or by a keyword that was read somewhere. A keyword written
/// down in code belongs in the table.
class FeatureName {
public:
    FeatureName(Feature listed) : feature(listed) {}
    FeatureName(std::u16string_view read) : word(read) {}
    FeatureName(const std::u16string& read) : word(read) {}
    template <std::size_t N>
    FeatureName(const WCHAR (&)[N]) = delete;

    std::u16string_view keyword(bool postScript) const {
        return feature ? std::u16string_view(keywordOf(*feature, postScript)) : word;
    }
    /// Whether the keyword depends on the printer's language.
    bool hasTwoKeywords() const { return feature && hasPostScriptKeyword(*feature); }

private:
    std::optional<Feature> feature;
    std::u16string_view word;
};
