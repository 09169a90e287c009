/*
 * Interprets the driver's option for installed rolls, which either counts them or lists sources,
 * and reads and writes the values kept for each source. Rolls takes the selected option's text
 * when it is made, so a new one is needed after another selection. Its methods first settle which
 * form is in use and then give names of sources, from which the keys of the store are built. Texts
 * read back are matched against the known ones, so that they appear in the sheet's language.
 */
#include "device/rolls.h"

#include <algorithm>

#include "device/shared_answers.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "rules/ui_context.h"
#include "string_table.h"
#include "text.h"

namespace {
constexpr WCHAR kSeparator = u'_';
// 4920 is also what the custom width holds while a standard width is loaded, so that value then
// counts as unknown.
constexpr int kUnknown[] = {4920, 5089, 5090, 5091}, kUnloaded[] = {4921, 5092};

// The last four numbers are indexed by RollValue: the width of "Roll1" is item 107. A new value in
// the enumeration needs a place here in the same position.
constexpr RollSource kSources[] = {
    {u"Sheet", 4475, 6039, {114, 117, 123, 120}},     {u"Roll", 4476, 6041, {115, 118, 124, 121}},
    {u"ManualFeed", 724, 6040, {113, 116, 122, 119}}, {u"Roll1", 4912, 4922, {109, 111, 107, 105}},
    {u"Roll2", 4913, 4923, {110, 112, 108, 106}},
};

std::vector<std::u16string> numberedRolls(int count) {
    std::vector<std::u16string> rolls;
    for (int number = 1; number <= count; ++number) rolls.push_back(formatText(u"Roll%d", {number}));
    return rolls;
}

bool isOneOf(const TextLibrary& texts, std::span<const int> numbers, std::u16string_view text) {
    return std::ranges::any_of(numbers, [&](int number) { return equalNoCase(text, texts.text(number)); });
}
}  // namespace

std::span<const RollSource> rollSources() {
    return kSources;
}

const RollSource* findRollSource(std::u16string_view name) {
    // The result points into the constant table, so callers may keep it. The name is compared by
    // its characters, not by address.
    const auto* const found = std::find_if(std::begin(kSources), std::end(kSources),
                                           [&](const RollSource& source) { return source.name == name; });
    return found == std::end(kSources) ? nullptr : found;
}

std::u16string_view widthSourceOf(std::u16string_view paperSource) {
    constexpr struct {
        std::u16string_view paperSource, widthSource;
    } kWidths[] = {{u"Roll1", u"Roll1"}, {u"Roll2", u"Roll2"}, {u"Roll", u"Roll"}, {u"Sheet", u"ManualFeed"}};
    for (const auto& row : kWidths)
        if (equalNoCase(row.paperSource, paperSource)) return row.widthSource;
    // "ManualFeed" itself ends here too, as it stands only in the second column.
    return {};
}

std::u16string rollValueName(std::u16string_view source, RollValue value) {
    // Indexed by RollValue. These are parts of stored keys, so renaming one would leave values
    // already kept unfound.
    constexpr const WCHAR* kNames[] = {u"Name", u"Type", u"Width", u"CustomWidth"};
    return std::u16string(source) + kNames[static_cast<int>(value)];
}

std::vector<std::u16string> splitSources(std::u16string_view option) {
    std::vector<std::u16string> sources;
    // "Sheet_Roll1" gives "Sheet", drops six characters, then gives "Roll1" and stops, since no
    // separator is left. The minimum keeps the removal within the text: after the last part npos +
    // 1 wraps to 0. An empty option gives one empty source.
    for (std::size_t end = 0; end != option.npos; option.remove_prefix(std::min(end + 1, option.size()))) {
        end = option.find(kSeparator);
        sources.emplace_back(option.substr(0, end));
    }
    return sources;
}

// --- the printer's sources

Rolls::Rolls(const OptionItems& items)
    : options(items), option(items.option(Feature::InstalledRolls)), areNone(hasNoRolls(items)) {}

bool Rolls::areListed() const {
    const auto isList = [](const std::u16string& one) { return one.find(kSeparator) != one.npos; };
    // Without "None" the selected option alone decides, so "Roll1" counts as a number even if
    // other options are lists.
    if (!areNone) return option && isList(*option);
    // Both forms have that option, so that only the others tell which one it is.
    return std::ranges::any_of(options.keywords(Feature::InstalledRolls, kPrinterSheet), isList);
}

// Each use counts numbered rolls in its own way: a third roll has no items, and values that nobody shows do
// no harm.
std::vector<std::u16string> Rolls::present() const {
    if (areNone) return {};
    if (areListed()) return splitSources(*option);
    // An option that is neither of these two, or none at all, is taken as three rolls.
    return numberedRolls(option && equalNoCase(*option, u"Roll1")    ? 1
                         : option && equalNoCase(*option, u"2Rolls") ? 2
                                                                     : 3);
}
std::vector<std::u16string> Rolls::inTree() const {
    if (areListed()) return all();
    // At most two, because the table of sources has no items for "Roll3".
    return numberedRolls(option && equalNoCase(*option, u"Roll1") ? 1 : 2);
}
std::vector<std::u16string> Rolls::all() const {
    // "Roll1" and "None" also give three here, so values of rolls that aren't installed are
    // covered too.
    if (!areListed()) return numberedRolls(option && equalNoCase(*option, u"2Rolls") ? 2 : 3);
    std::vector<std::u16string> sources;
    // Different options repeat the same source; each is taken once, in the order of its first
    // appearance. The list is a temporary of this loop, so its names can be moved out.
    for (Tray& tray : trays())
        if (std::find(sources.begin(), sources.end(), tray.source) == sources.end())
            sources.push_back(std::move(tray.source));
    return sources;
}

std::vector<Rolls::Tray> Rolls::trays() const {
    std::vector<Tray> trays;
    const auto add = [&](const std::vector<std::u16string>& sources) {
        // Numbers start at 1 again for each option: with "Sheet_Roll1" and "Roll1_Roll2", "Roll1"
        // is tray 2 first and tray 1 later. Both stay in the result, in the order of the options.
        for (int number = 1; const std::u16string& source : sources) trays.push_back({number++, source});
    };
    // This calls all(), and all() calls back only for the listed form, so the two can't go round
    // in circles.
    if (!areListed()) return add(all()), trays;
    const auto lists = options.keywords(Feature::InstalledRolls, kPrinterSheet);
    for (const std::u16string& list : lists)
        if (!equalNoCase(list, u"None")) add(splitSources(list));
    return trays;
}

// --- what is kept

std::optional<std::u16string> readRollValue(HANDLE printer, std::u16string_view source, RollValue value) {
    const auto stored = sharedAnswer(printer, rollValueName(source, value));
    return stored ? std::optional(stored->text()) : std::nullopt;
}

void writeRollValue(HANDLE printer, std::u16string_view source, RollValue value, std::u16string_view text) {
    shareAnswer(printer, rollValueName(source, value), valueOf(text));
}

std::optional<std::u16string> rollText(const CZVUiContext& sheet, std::u16string_view source,
                                       RollValue value) {
    auto kept = readRollValue(sheet.core->hPrinter, source, value);
    if (!kept) return kept;
    // Collects the numbers of texts that the driver itself may have written: the fixed ones and
    // those of the description's types and widths.
    std::vector<int> known(std::begin(kUnknown), std::end(kUnknown));
    known.insert(known.end(), std::begin(kUnloaded), std::end(kUnloaded));
    if (sheet.description)
        for (const NamedNodes* const answers :
             {&sheet.description->rollTypes, &sheet.description->rollWidths})
            for (const BidiOption& option : CZVFeatureXml::bidiOptions(answers->first()))
                known.push_back(option.text);
    // Already in the sheet's language, so the slower look through other languages isn't needed.
    if (isOneOf(sheet.texts, known, *kept)) return kept;
    const auto number = std::ranges::find_if(
        known, [&](int one) { return isTextInAnyLanguage(sheet.texts.get(), one, *kept); });
    // What matches no known text, such as a paper's name or a typed width, comes back unchanged.
    return number == known.end() ? kept : sheet.text(*number);
}

bool isUnknownPaper(const TextLibrary& texts, std::u16string_view text) {
    return isOneOf(texts, kUnknown, text);
}
bool isUnloadedPaper(const TextLibrary& texts, std::u16string_view text) {
    return isOneOf(texts, kUnloaded, text);
}
