// The paper that a printer for wide paper holds, on rolls and in other sources: how the driver's feature
// "InstalledRolls" names these, and what is kept of each. The device's answers write it, people correct it in
// the device's tree, and pages show it.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "options/option_items.h"
#include "texts/text_library.h"

struct CZVUiContext;

enum class RollValue { Name, Type, Width, CustomWidth };
inline constexpr RollValue kRollValues[] = {RollValue::Name, RollValue::Type, RollValue::Width,
                                            RollValue::CustomWidth};

/// A source with items of its own in the device's tree.
struct RollSource {
    const WCHAR* name;  // "Roll1"
    int label;          // number of the text "Roll 1"
    int caption;        // of "Paper Loaded on Roll 1"
    BYTE items[4];      // private identifiers, in the order of RollValue
};
std::span<const RollSource> rollSources();
/// Null for a source without items, such as a third roll. The case of letters counts.
const RollSource* findRollSource(std::u16string_view name);
/// The source whose width counts for the sheet's picture when paper comes from this one, in any case of
/// letters: manual feed for "Sheet". Empty for one that has none.
std::u16string_view widthSourceOf(std::u16string_view paperSource);

/// The name under which a value is kept: "Roll1CustomWidth".
std::u16string rollValueName(std::u16string_view source, RollValue value);

/// The printer's sources of paper, as "InstalledRolls" tells them: its options count rolls ("2Rolls"), or
/// list sources ("Sheet_Roll1"), whichever form the current one has.
class Rolls {
public:
    explicit Rolls(const OptionItems& items);

    /// Whether the driver has such a feature at all.
    bool exist() const { return option.has_value(); }
    bool areListed() const;

    /// What is there now, for pages to tell about.
    std::vector<std::u16string> present() const;
    /// What has items in the device's tree.
    std::vector<std::u16string> inTree() const;
    /// Everything that values are kept of.
    std::vector<std::u16string> all() const;

    /// Which tray of the device each source is. A source may stand for different trays in different options;
    /// the last one says more.
    struct Tray {
        int number;  // from 1
        std::u16string source;
    };
    std::vector<Tray> trays() const;

private:
    OptionItems options;
    std::optional<std::u16string> option;
    bool areNone;
};
/// "Sheet_Roll1" as "Sheet" and "Roll1".
std::vector<std::u16string> splitSources(std::u16string_view option);

/// What is kept for everybody (shared_answers.h).
std::optional<std::u16string> readRollValue(HANDLE printer, std::u16string_view source, RollValue value);
void writeRollValue(HANDLE printer, std::u16string_view source, RollValue value, std::u16string_view text);
/// What is kept, in the language of the sheet: it may have been written in another.
std::optional<std::u16string> rollText(const CZVUiContext& sheet, std::u16string_view source,
                                       RollValue value);

/// Some texts in place of a value say that there is none.
bool isUnknownPaper(const TextLibrary& texts, std::u16string_view text);
bool isUnloadedPaper(const TextLibrary& texts, std::u16string_view text);
