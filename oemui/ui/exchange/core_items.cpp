#include "exchange/core_items.h"

#include "private_devmode.h"
#include "text.h"

namespace {
struct CoreItem {
    std::u16string_view feature;
    int place;  // among the items without a standard id
    bool isSwitch;
};
constexpr CoreItem kItems[] = {
    {u"LanguageLevel", 4, false}, {u"MirrorPrint", 6, true}, {u"NegativePrint", 7, true}};

const CoreItem* rowOf(std::u16string_view feature) {
    for (const CoreItem& row : kItems)
        if (equalNoCase(row.feature, feature)) return &row;
    return nullptr;
}

/// Many drivers have a feature of their own for mirrored pages.
bool isOwnFeature(OEMCUIPPARAM& block, const CoreItem& row) {
    return row.feature == u"MirrorPrint" && OptionItems(&block).find(Feature::MirrorPrint);
}
/// Only PostScript drivers have the core's items; anything may lie at their places elsewhere.
OPTITEM* itemOf(OEMCUIPPARAM& block, int pdl, const CoreItem& row) {
    return pdl == kPostScript ? OptionItems(&block).findById(DMPUB_NONE, row.place) : nullptr;
}
}  // namespace

bool isCoreItem(std::u16string_view feature) {
    return rowOf(feature) != nullptr;
}

bool writeCoreItem(OEMCUIPPARAM& block, int pdl, std::u16string_view feature, std::u16string_view option) {
    const CoreItem* const row = rowOf(feature);
    if (row && isOwnFeature(block, *row))
        return OptionItems(&block).select(Feature::MirrorPrint,
                                          equalNoCase(option, u"True") ? u"TRUE" : u"FALSE");
    OPTITEM* const item = row ? itemOf(block, pdl, *row) : nullptr;
    // "On" is the first of its two options.
    const auto selection =
        row && row->isSwitch ? std::optional(equalNoCase(option, u"True") ? 0 : 1) : leadingNumber(option);
    return item && selection && OptionItems(&block).apply(*item, {.select = *selection});
}

std::optional<std::u16string> readCoreItem(OEMCUIPPARAM& block, int pdl, std::u16string_view feature) {
    const CoreItem* const row = rowOf(feature);
    if (row && isOwnFeature(block, *row)) {
        const auto option = OptionItems(&block).option(Feature::MirrorPrint);
        return option && equalNoCase(*option, u"TRUE") ? u"True" : u"False";
    }
    const OPTITEM* const item = row ? itemOf(block, pdl, *row) : nullptr;
    if (!item) return {};
    if (row->isSwitch) return item->Sel == 0 ? u"True" : u"False";
    return formatText(u"%d", {item->Sel});
}
