/*
 * Tells which option a feature has now, in the words of tickets and configurations. printing()
 * picks the place that knows best: the core's items, the private settings or the option items of
 * the open sheet. has() builds on it and compares two names by what they mean to the driver, not
 * by their letters. physical() stands apart and looks only at the printer's own options. The
 * context and its stored settings are held by reference, so both must exist and outlive the
 * reader.
 */
#include "exchange/settings_reader.h"

#include "english_texts.h"
#include "exchange/core_items.h"
#include "exchange/feature_tables.h"
#include "exchange/print_quality.h"
#include "options/memory_options.h"
#include "rules/paper/paper_rules.h"
#include "rules/paper/user_media.h"
#include "rules/ui_context.h"
#include "text.h"

SettingsReader::SettingsReader(const CZVUiContext& context)
    : context(context),
      options(context.options()),
      settings(*context.storedSettings()),
      pdl(pdlOf(context)) {}

std::optional<std::u16string> SettingsReader::printing(const std::u16string& feature) {
    const auto is = [&](std::u16string_view name) { return equalNoCase(feature, name); };
    if (is(u"PrintQuality")) return printQualityOf(context);
    if (is(u"Watermarks")) return watermark();
    if (isCoreItem(feature)) return readCoreItem(*context.core, pdl, feature);
    // An empty answer goes on to the next place only here; the other branches return what they
    // find, even nothing.
    if (auto option = paper(feature)) return option;
    if (isSetting(feature) || is(u"Collate")) return readSetting(*context.core, settings, feature);

    const DriverItemName item = driverItemOf(*context.core, feature);
    const Text option = item.id == DMPUB_NONE ? options.option(item.feature) : standardItem(item.id);
    // A stapler option that tickets have no word for is told as TRUE; for other features the
    // driver's own name stands in.
    if (option && is(u"StaplerChoice")) return toTicket(feature, *option).value_or(u"TRUE");
    return option ? toTicket(feature, *option).value_or(*option) : option;
}

bool SettingsReader::has(const std::u16string& feature, const std::u16string& option) {
    const auto is = [&](std::u16string_view name) { return equalNoCase(feature, name); };
    const auto driversName = [&](const std::u16string& name) {
        return driversOption(context, feature, name);
    };
    // What the driver has a word for has no number beside it.
    const auto value = toDriver(feature, option) ? std::nullopt : valueOf(feature, option);
    // Two names are the same if they lead to one name in the driver or to one number. The check of
    // value first keeps two names without numbers from matching as equal empties.
    const auto isSame = [&](const std::u16string& now) {
        return equalNoCase(driversName(now), driversName(option)) ||
               (value && value == valueOf(feature, now));
    };
    const Text now = printing(feature);
    if (now && isSame(*now)) return true;
    // For some the driver knows more exactly what is chosen.
    const Text exact = is(u"PrintQuality") || is(u"StaplerChoice")
                           ? options.option(driverItemOf(*context.core, feature).feature)
                           : std::nullopt;
    return exact && isSame(*exact);
}

// --- what the settings know better than the items

namespace {
struct PaperRow {
    std::u16string_view feature;
    BYTE item;
    SourceAndMedia PrivateDevmode::*pages;
    std::int32_t PrivateDevmode::*isOwn;  // else they have the document's paper
};
// MediaTypeRest, for instance, gives the keyword for otherPages.media when useDifferentPaper is 1,
// and the chosen option of the DMPUB_MEDIATYPE item when it is 0.
constexpr PaperRow kPapers[] = {
    {u"InputBin", DMPUB_DEFSOURCE, &PrivateDevmode::firstPage, &PrivateDevmode::useDifferentPaper},
    {u"InputBinRest", DMPUB_DEFSOURCE, &PrivateDevmode::otherPages, &PrivateDevmode::useDifferentPaper},
    {u"BackCoverTrayChoice", DMPUB_DEFSOURCE, &PrivateDevmode::backCover, &PrivateDevmode::backCoverOn},
    {u"MediaType", DMPUB_MEDIATYPE, &PrivateDevmode::firstPage, &PrivateDevmode::useDifferentPaper},
    {u"MediaTypeRest", DMPUB_MEDIATYPE, &PrivateDevmode::otherPages, &PrivateDevmode::useDifferentPaper},
    {u"BackCoverMediaTypeSetting", DMPUB_MEDIATYPE, &PrivateDevmode::backCover, &PrivateDevmode::backCoverOn},
};
}  // namespace

static constexpr WCHAR kAutomaticSource[] = u"AUTO";

/// Sizes that somebody named may be called like the papers of the driver or of tickets.
static std::u16string ticketNameOf(const CZVUiContext& context, const std::u16string& ownSize) {
    constexpr std::u16string_view kPaper = u"PaperSize";
    return wordOfOwnSize(context, ownSize, toDriver(kPaper, ownSize) || toTicket(kPaper, ownSize));
}

SettingsReader::Text SettingsReader::paper(std::u16string_view feature) {
    if (equalNoCase(feature, u"TargetSizeChoice") || equalNoCase(feature, u"BookletTargetSize")) {
        const std::u16string name(settings.fitToPaper ? context.papers->nameOf(settings.fitPaperSize)
                                                      : std::u16string_view());
        if (isUsersForm(context, name)) return ticketNameOf(context, name);
        // While fitToPaper is 0 there is no size to tell, and printing() goes on with its later
        // places.
        const Text size = settings.fitToPaper ? keyword(DMPUB_FORMNAME, settings.fitPaperSize) : std::nullopt;
        return size ? toTicket(feature, *size).value_or(*size) : size;
    }
    for (const PaperRow& row : kPapers) {
        if (!equalNoCase(row.feature, feature)) continue;
        const SourceAndMedia pages = settings.*row.pages;
        const bool isSource = row.item == DMPUB_DEFSOURCE;
        const Text option = settings.*row.isOwn ? keyword(row.item, isSource ? pages.source : pages.media)
                                                : optionOfItem(row.item);
        if (option && !isSource) return nameForTicket(context, *option);
        // Trays are called as the driver calls them.
        return isSource && option == kAutomaticSource ? toTicket(feature, kAutomaticSource) : option;
    }
    return {};
}

// The list for an item is made at its first question and kept as long as the reader, so this
// method and those that lead here can't be const.
SettingsReader::Text SettingsReader::keyword(BYTE item, int number) {
    return lists.try_emplace(item, *context.core, item, *context.papers).first->second.keywordOf(number);
}

SettingsReader::Text SettingsReader::watermark() const {
    constexpr int kNone = 874;
    const std::u16string_view name = textIn(settings.watermark.name);
    // The stored name may say none in two ways, as kNoWatermark or as the context's text 874; a
    // watermark that is switched off counts as none whatever its name.
    const bool isNone = !settings.watermarkOn || name == kNoWatermark || name == context.text(kNone);
    return isNone ? u"None" : std::u16string(name);
}

// --- the driver's items

SettingsReader::Text SettingsReader::optionOfItem(BYTE id) const {
    const OPTITEM* const item = options.findById(id);
    const auto feature = item ? keywordOf(*item) : std::nullopt;
    const Text option = feature ? options.option(*feature) : std::nullopt;
    return option ? withoutVariant(*option) : option;
}

SettingsReader::Text SettingsReader::standardItem(BYTE id) const {
    const OPTITEM* const item = options.findById(id);
    const bool found = item;
    switch (id) {
        case DMPUB_DUPLEX:
            // Any selection but 0 is TRUE. A printer without a duplex item still answers: TRUE if
            // manualTwoSided is 1, else FALSE.
            return (found && item->Sel != 0) || settings.manualTwoSided == 1 ? u"TRUE" : u"FALSE";
        case DMPUB_FORMNAME:
            // The driver has no word for a size that somebody named.
            return isOwnSizeSelected(context) ? ticketNameOf(context, options.selectedName(id).value_or(u""))
                                              : optionOfItem(id);
        case DMPUB_PAGEORDER:
        case DMPUB_COPIES_COLLATE:
            // Told by position, not by keyword: a Sel of 1 becomes "1".
            return found ? Text(formatText(u"%d", {item->Sel})) : std::nullopt;
        default:
            return optionOfItem(id);
    }
}

std::vector<std::u16string> SettingsReader::physical(const std::u16string& feature) const {
    const bool isMemory = equalNoCase(feature, u"Memory");
    const Text option = options.option(isMemory ? FeatureName(Feature::Memory) : feature);
    if (!option) return {};
    if (isMemory) return {formatText(u"%d", {memorySize(narrow(*option).value_or(std::string()))})};
    std::vector<std::u16string> names;
    // Each search starts one row after the last hit, or it would find the same row for ever. With
    // hits in rows 2 and 5 the result is their two ticket names and then the driver's own.
    for (auto row = ticketRow(feature, *option); row; row = ticketRow(feature, *option, *row + 1))
        names.push_back(optionRows(feature)[*row].ticket);
    names.push_back(*option);
    return names;
}
