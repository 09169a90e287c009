/*
 * Translates between a feature's name with a text and an item in the driver's option list. The
 * search goes from the driver's own mirror feature to an item with the keyword, then, for
 * PostScript, to a fixed place. Reading and writing take the same route, so that what was read can
 * be written back. Switches speak "True" and "False", the language level the names of its options.
 */
#include "exchange/core_items.h"

#include "options/feature_tests.h"
#include "private_devmode.h"
#include "text.h"

namespace {
struct CoreItem {
    std::u16string_view feature;
    int place;  // among the items without a standard id
    bool isSwitch;
};
// The places must match the order of the core's items, or another setting would be changed.
constexpr CoreItem kItems[] = {
    {u"LanguageLevel", 4, false}, {u"MirrorPrint", 6, true}, {u"NegativePrint", 7, true}};

const CoreItem* rowOf(std::u16string_view feature) {
    for (const CoreItem& row : kItems)
        if (equalNoCase(row.feature, feature)) return &row;
    return nullptr;
}

/// Some drivers have a feature of their own for mirrored pages, whose options may stand in any order.
const OPTITEM* ownMirror(const OptionItems& options, const CoreItem& row) {
    return row.feature == u"MirrorPrint" ? options.find(Feature::MirrorPrint) : nullptr;
}
/// Only PostScript drivers have the core's items; anything may lie at their places elsewhere.
const OPTITEM* itemOf(const OptionItems& options, int pdl, const CoreItem& row) {
    if (const OPTITEM* const item = options.find(row.feature)) return item;
    return pdl == kPostScript ? options.findById(DMPUB_NONE, row.place) : nullptr;
}
}  // namespace

bool isCoreItem(std::u16string_view feature) {
    return rowOf(feature) != nullptr;
}

const OPTITEM* findCoreItem(const OptionItems& options, std::u16string_view feature) {
    const CoreItem* const row = rowOf(feature);
    if (!row) return nullptr;
    const OPTITEM* const own = ownMirror(options, *row);
    // Takes the printer language from the options, whereas reading and writing get it from their
    // caller.
    return own ? own : itemOf(options, options.pdl(), *row);
}

bool writeCoreItem(OEMCUIPPARAM& block, int pdl, std::u16string_view feature, std::u16string_view option) {
    ChangeableItems options(&block);
    const CoreItem* const row = rowOf(feature);
    if (row && ownMirror(options, *row))
        return options.select(Feature::MirrorPrint, equalNoCase(option, u"True") ? u"TRUE" : u"FALSE");
    // The item stays null for an unknown feature, which then ends as false like a missing item.
    const OPTITEM* const item = row ? itemOf(options, pdl, *row) : nullptr;
    if (!item) return false;
    // "On" is the first of its two options.
    return row->isSwitch ? options.apply(*item, {.select = equalNoCase(option, u"True") ? 0 : 1})
                         : options.selectByName(item, option);
}

std::optional<std::u16string> readCoreItem(const OEMCUIPPARAM& block, int pdl, std::u16string_view feature) {
    const CoreItem* const row = rowOf(feature);
    const OptionItems options(&block);
    if (row && ownMirror(options, *row)) return isOn(options, Feature::MirrorPrint) ? u"True" : u"False";
    const OPTITEM* const item = row ? itemOf(options, pdl, *row) : nullptr;
    if (!item) return {};
    // The reverse of writeCoreItem(), where "True" selects option 0 and any other text option 1.
    if (row->isSwitch) return item->Sel == 0 ? u"True" : u"False";
    const OPTPARAM* const option = optionAt(*item, item->Sel);
    // An option without a name can't be told to the caller, so it counts as no value.
    return option && nameOf(*option) ? std::optional<std::u16string>(nameOf(*option)) : std::nullopt;
}
