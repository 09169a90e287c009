/*
 * Translates between the rows that a person sees for a type of document and the settings of the
 * sheet. A row's rule, where it has functions of its own, goes before the driver's option;
 * otherwise the row's value is the place of a choice within that option. Reading goes from the row
 * to its item, to the current value and to entries with names. chooseSelected() goes the other
 * way: it checks the locks, sets the value and then settles the layout and the options that
 * exclude each other.
 */
#include "shortcuts/row_choices.h"

#include <algorithm>

#include "exchange/feature_tables.h"
#include "exchange/locks.h"
#include "rules/excludable_options.h"
#include "rules/feature_questions.h"
#include "rules/finishing/finishing.h"
#include "rules/layout/layout_choices.h"
#include "rules/paper/paper_rules.h"
#include "shortcuts/row_rules.h"

RowControl controlOf(const CZVUiContext& sheet, const DocFeature& row) {
    const auto is = [&](std::u16string_view name) { return equalNoCase(row.name, name); };
    // Tested before the names, so a hidden row with a single option is never shown as a button or
    // number. With more options there is something to choose, and the row stays visible.
    if (equalNoCase(row.hidden, u"True") && row.options.size() == 1) return RowControl::Hidden;
    if (is(u"DigitalPhotography")) return RowControl::Button;
    if (is(u"Scaling") || is(u"Copies")) return RowControl::Number;
    if (is(u"BorderlessAutoFit") || is(u"Collate")) return RowControl::Check;
    if (is(u"StandardPrintQuality") && BIsPlotvanePrinter(sheet)) return RowControl::Slider;
    return RowControl::List;
}

const OPTITEM* itemOf(const CZVUiContext& sheet, const DocFeature& row) {
    // From the most exact to the least: the rule's public number, the rule's feature, a feature
    // known by the row's name, and last the name itself as a keyword.
    const RowRule& rule = ruleOf(row);
    if (rule.item != DMPUB_NONE) return sheet.options().findById(rule.item);
    if (rule.feature) return sheet.options().find(*rule.feature);
    const auto known = featureNamed(row.name);
    return known ? sheet.options().find(*known) : sheet.options().find(row.name);
}

/// As the driver calls it.
static auto featureOf(const OPTITEM* item) {
    return item ? keywordOf(*item) : std::nullopt;
}

/// People read the names in lists, where no key leads to them.
static std::u16string withoutKey(const std::u16string& name) {
    std::u16string text;
    for (std::size_t i = 0; i < name.size(); ++i) {
        // Takes out the whole "(&P)", so that "Paper(&P)" becomes "Paper". Elsewhere only the sign
        // goes, "&Duplex" giving "Duplex", while the one in "Black & White" stays because a space
        // follows.
        if (name.compare(i, 2, u"(&") == 0 && i + 3 < name.size() && name[i + 3] == u')')
            i += 3;
        else if (name[i] != u'&' || name.compare(i, 2, u"& ") == 0)
            text += name[i];
    }
    return text;
}

std::vector<RowEntry> entriesOf(const CZVUiContext& sheet, const DocFeature& row) {
    const RowRule& rule = ruleOf(row);
    const OPTITEM* const item = itemOf(sheet, row);
    const auto feature = featureOf(item);
    const auto current = currentValue(sheet, row);
    std::set<const OPTPARAM*> ruledOut;
    // The options that give way to finishing are examined together with the row's own, as a choice
    // may be impossible only in combination with them.
    if (rule.onlyFitting && item) {
        std::vector<const OPTITEM*> items = {item};
        for (const Feature each : kGivingWayToFinishing)
            if (const OPTITEM* const other = sheet.options().find(each)) items.push_back(other);
        ruledOut = impossibleOptions(sheet, items);
    }
    const auto driversOption = [&](int value) {
        // If the rule reads the value itself, it is no place in the item's list, and looking it up
        // there would find an unrelated option.
        return item && !rule.read ? optionAt(*item, value) : nullptr;
    };
    const auto isPossible = [&](int value) {
        const OPTPARAM* const option = driversOption(value);
        return rule.isPossible
                   ? rule.isPossible(sheet, value)
                   : !(option && option->Flags & (OPTPF_HIDE | OPTPF_DISABLED)) && !ruledOut.contains(option);
    };
    std::vector<RowEntry> entries;
    const auto add = [&](const DocOption& option, int value) {
        const OPTPARAM* const own = driversOption(value);
        // The first name that isn't empty wins: the driver's, the rule's, the one for the keyword,
        // the description's text, and last its bare word. An entry that still has none is left
        // out.
        std::u16string name(own ? textAt(nameOf(*own)) : std::u16string_view());
        if (name.empty() && rule.nameOf) name = rule.nameOf(sheet, value);
        if (name.empty() && feature)
            name = sheet.options().nameOfKeyword(*feature, option.name).value_or(u"");
        if (name.empty()) name = option.text ? sheet.text(option.text) : option.name;
        if (!name.empty()) entries.push_back({withoutKey(name), value, option.name});
    };
    for (const DocOption& option : row.options) {
        const auto value = valueOf(sheet, row, option);
        // What the sheet has stays in the list even if it couldn't be chosen now.
        if (value && (isPossible(*value) || value == current)) add(option, *value);
    }
    // The sheet may also have something that the description doesn't offer. It goes to the end, so
    // that the list can still show it.
    if (current && std::ranges::find(entries, *current, &RowEntry::value) == entries.end())
        add({.name = rule.wordOf ? rule.wordOf(sheet, *current) : optionOf(sheet, row),
             .text = rule.textOf ? rule.textOf(*current) : 0},
            *current);
    return entries;
}

std::optional<int> valueOf(const CZVUiContext& sheet, const DocFeature& row, const DocOption& option) {
    if (const auto named = ruleOf(row).valueOf) return named(sheet, option.name);
    const OPTITEM* const item = itemOf(sheet, row);
    const auto feature = featureOf(item);
    return feature ? sheet.options().indexOfKeyword(option.name, *feature, item) : std::nullopt;
}

std::optional<int> currentValue(const CZVUiContext& sheet, const DocFeature& row) {
    if (const auto read = ruleOf(row).read) return read(sheet);
    const OPTITEM* const item = itemOf(sheet, row);
    return item ? std::optional<int>(item->Sel) : std::nullopt;
}

int currentPlace(const CZVUiContext& sheet, const DocFeature& row) {
    const auto value = currentValue(sheet, row);
    // Without the test of value, a row that has no current value would match the first option that
    // the printer lacks, as two empty optionals are equal.
    const auto place = std::ranges::find_if(
        row.options, [&](const DocOption& option) { return value && valueOf(sheet, row, option) == value; });
    return place == row.options.end() ? 0 : static_cast<int>(place - row.options.begin());
}

std::u16string optionOf(const CZVUiContext& sheet, const DocFeature& row) {
    const OPTITEM* const item = itemOf(sheet, row);
    const auto feature = featureOf(item);
    return (feature ? sheet.options().option(*feature) : std::nullopt).value_or(u"");
}

std::u16string lineOf(const CZVUiContext& sheet, const DocFeature& row) {
    const auto entries = entriesOf(sheet, row);
    const auto now = std::ranges::find_if(
        entries, [&](const RowEntry& entry) { return entry.value == currentValue(sheet, row); });
    return now == entries.end() ? std::u16string() : lineOf(withoutKey(sheet.text(row.text)), now->name);
}

static bool isLocked(CZVUiContext& sheet, const DocFeature& row) {
    // Either is enough: the lock that the rule names, or one on the driver's own feature.
    const Locks locks(sheet, sheet.workingSettings);
    const WCHAR* const lock = ruleOf(row).lock;
    const auto feature = featureOf(itemOf(sheet, row));
    return (lock && locks.hold(lock)) || (feature && locks.hold(*feature));
}

bool chooseSelected(CZVUiContext& sheet, const DocFeature& row) {
    if (row.options.empty()) return true;
    const RowRule& rule = ruleOf(row);
    // current has to be a place within the options; only an empty row is caught before.
    const auto value = valueOf(sheet, row, row.options[static_cast<std::size_t>(row.current)]);
    const OPTITEM* const item = itemOf(sheet, row);
    // Nothing to choose where the printer lacks the option, and that doesn't count as refused.
    if (!value) return true;
    if (value == currentValue(sheet, row)) {
        // Also where an earlier row led to it: what that one put off doesn't return over this one.
        settleExcluded(sheet, excludableOptions(sheet), item);
        return true;
    }
    // Comes after the comparison with the current value, so a locked row passes if it asks for
    // what is already there. Some rules also allow certain values within a lock.
    if (isLocked(sheet, row) && !(rule.isWithinLock && rule.isWithinLock(sheet, *value))) return false;
    // These three have to be taken before the choice: they hold the state that the steps after it
    // start from.
    const auto layout = layoutChoices(sheet);
    const auto others = excludableOptions(sheet);
    const std::u16string before = optionOf(sheet, row);
    if (rule.choose) {
        // The rule's own way goes first. Otherwise an item with a public number is selected by it,
        // and one without is changed directly, which also takes the mark off the chosen option.
        rule.choose(sheet, *value);
    } else if (item && item->DMPubID != DMPUB_NONE) {
        sheet.options().selectById(item->DMPubID, *value);
    } else if (item) {
        sheet.options().apply(*item, {.select = *value, .unmarked = *value});
    }
    const auto feature = featureOf(item);
    // Macros and the rule's follow-up may change more settings, so the layout and the exclusions
    // are settled after them. The item is handed over so that settling knows which choice was made
    // here.
    if (rule.hasMacros && feature) runNodeMacros(sheet, *feature);
    if (rule.follow) rule.follow(sheet, before);
    settleLayout(sheet, layout);
    settleExcluded(sheet, others, item);
    return true;
}
