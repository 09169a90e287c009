/*
 * Turns the printer's cached answers into the selected option of the installed rolls and into four
 * values for each tray: name, type, width and custom width. The installed option is selected
 * first, since in the form that counts rolls it decides how many trays are then read. Each value
 * goes to the shared store and, where the device's tree has an item for it, into that item too.
 * When asking the printer fails, only the store is overwritten, with texts that say the paper is
 * unknown.
 */
#include "device/roll_updates.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "device/answer_cache.h"
#include "device/device_query.h"
#include "device/rolls.h"
#include "options/edit_item.h"
#include "rules/description/feature_xml.h"
#include "rules/ui_context.h"
#include "text.h"

namespace {
constexpr int kNotCustom = 4920, kUnloaded = 4921, kUnknownName = 5091;
// Key under which the description keeps the choice for a custom width; a measured width never gets
// here as a key itself.
constexpr float kCustomWidth = -1;  // among the widths of the description

// Key of an answer in the cache: tray 2 and "INSTALLED" give "TRAY2-INSTALLED".
std::u16string trayValue(int tray, const WCHAR* value) {
    return formatText(u"TRAY%d-%s", {tray, value});
}

// Lives for one update. It keeps references to the sheet and its printer handle, so it must not
// outlast them.
class RollUpdate {
public:
    explicit RollUpdate(CZVUiContext& sheet)
        : sheet(sheet), cache(sheet.core->hPrinter), rolls(sheet.options()) {}

    void selectInstalled();
    void updateTray(const Rolls::Tray& tray);

private:
    bool isInstalled(int tray) const {
        // Only the low byte counts: 0x0102 still means installed. A missing answer reads as 0, so
        // that tray is taken as not there.
        constexpr DWORD kInstalled = 2;
        return (cache.firstWord(trayValue(tray, u"INSTALLED")).value_or(0) & 0xFF) == kInstalled;
    }
    void updateLoaded(const Rolls::Tray& tray);
    void updateWidth(const Rolls::Tray& tray);

    /// The text that people read for an answer; nothing for one that the description doesn't know.
    std::optional<std::u16string> meaning(const NamedNodes& answers, float answer) const;
    std::u16string paperName(int tray) const;

    OPTITEM* itemOf(const std::u16string& source, RollValue value) const;
    /// Keeps the value, and shows it in the tree.
    void set(const std::u16string& source, RollValue value, std::u16string_view text);

    CZVUiContext& sheet;
    AnswerCache cache;
    Rolls rolls;
};

// --- which are there

void RollUpdate::selectInstalled() {
    const auto isNone = [](const std::u16string& option) { return equalNoCase(option, u"None"); };
    // The number of sources in an option is also the number of its last tray: "Sheet_Roll1" has
    // two, so tray 2 is looked at.
    const auto isFitted = [&](const std::u16string& option) {
        return isInstalled(static_cast<int>(splitSources(option).size()));
    };
    const auto options = sheet.options().keywords(Feature::InstalledRolls, kPrinterSheet);
    // In the form that counts rolls this is already the index: 1 when trays 1 to 3 are all
    // installed, otherwise 0.
    int chosen = isInstalled(1) && isInstalled(2) && isInstalled(3);
    // Where options list sources, they grow by one at a time, and the last source of each decides. "Roll1"
    // may be among them, without looking like a list itself.
    if (std::any_of(options.begin(), options.end(),
                    [](const std::u16string& option) { return splitSources(option).size() > 1; }))
        for (int index = 0; const std::u16string& option : options) {
            if (!isNone(option)) chosen = isFitted(option) ? index : 0;
            ++index;
        }
    // The first one may need a source as well.
    const auto none = std::ranges::find_if(options, isNone);
    // Index 0 is also the fallback, so it may name a source that isn't fitted. With "Roll1" in
    // front and tray 1 not installed, "None" is taken instead, provided that the driver has it.
    if (chosen == 0 && none != options.end() && !isNone(options.front()) && !isFitted(options.front()))
        chosen = static_cast<int>(none - options.begin());
    sheet.options().select(Feature::InstalledRolls, chosen, kPrinterSheet);
}

// --- what is on them

OPTITEM* RollUpdate::itemOf(const std::u16string& source, RollValue value) const {
    // Null both for a source that has no items, such as "Roll3", and for an item that this tree
    // lacks.
    const RollSource* const known = findRollSource(source);
    OPTITEM* item = nullptr;
    if (known) item = sheet.options().findPluginItem(known->items[static_cast<int>(value)]);
    return item;
}

void RollUpdate::set(const std::u16string& source, RollValue value, std::u16string_view text) {
    // The store comes first and doesn't depend on the tree, so values of a source without items
    // are kept as well.
    writeRollValue(sheet.core->hPrinter, source, value, text);
    OPTITEM* const item = itemOf(source, value);
    if (!item) return;
    // These two are free text. Type and width are choices, for which the text must first be found
    // among the options.
    if (value == RollValue::Name || value == RollValue::CustomWidth) {
        setItemText(*item, text);
        item->Flags |= OPTIF_CHANGED;
        return;
    }
    const auto choice = optionNamed(*item, text);
    // The item keeps its old selection when no option has this text; the store already holds the
    // new one.
    if (!choice) return;
    item->Sel = *choice;
    item->Flags |= OPTIF_CHANGED;
}

std::optional<std::u16string> RollUpdate::meaning(const NamedNodes& answers, float answer) const {
    int number = 0;
    // The mapping yields the number of a text, which is then read in the sheet's language.
    if (!CZVFeatureXml::mapBidiValue(answers.first(), answer, number)) return {};
    return sheet.text(number);
}

std::u16string RollUpdate::paperName(int tray) const {
    const std::u16string vendor = cache.text(trayValue(tray, u"MEDIA-VENDOR")).value_or(u"");
    const std::u16string name = cache.text(trayValue(tray, u"MEDIA-NAME")).value_or(u"");
    if (vendor.empty() && name.empty()) return sheet.text(kUnknownName);
    // "Maker" and "Matte" become "Maker Matte"; when one of them is empty the other stands alone,
    // without a space.
    return vendor.empty() || name.empty() ? vendor + name : vendor + u' ' + name;
}

/// Inches; nothing for a width that no roll of the maker has.
std::optional<float> standardWidth(float width) {
    // The closest two, 24 and 23.39, lie 0.61 apart, so with this tolerance a width can match no
    // more than one.
    constexpr float kWidths[] = {24, 30, 36, 42, 50, 54, 60, 33.11F, 23.39F, 16.54F, 40.55F, 28.66F};
    constexpr float kTolerance = 0.1F;
    // Returns the width of the table, not the measured one: 24.05 gives 24, the exact number to
    // look up in the description.
    for (const float standard : kWidths)
        if (width >= standard - kTolerance && width <= standard + kTolerance) return standard;
    return {};
}

// An answer of 17280 is 24 inches and selects that choice, if the description has it. 7200 is 10
// inches, no standard width, so the custom choice is selected and "10.00" is kept as the custom
// width. Without an answer nothing changes.
void RollUpdate::updateWidth(const Rolls::Tray& tray) {
    constexpr float kUnits = 720;  // in an inch
    const auto answer = cache.firstWord(trayValue(tray.number, u"CUSTOM-MEDIA-WIDTH"));
    if (!answer) return;
    const float width = static_cast<float>(*answer) / kUnits;
    const NamedNodes& widths = sheet.description->rollWidths;
    const auto standard = standardWidth(width);
    // A width that isn't among the choices is one of its own.
    const auto choice = standard ? meaning(widths, *standard) : std::nullopt;
    // Stays in place of a number while the width is one of the choices.
    std::u16string own = sheet.text(kNotCustom);
    if (!choice) {
        char number[32];
        std::snprintf(number, sizeof number, "%1.2f", static_cast<double>(width));
        own = widen(number).value_or(u"");
        // The port may be null; then the formatted number is kept as it is.
        if (sheet.ports.rolls) own = sheet.ports.rolls->keptWidth(std::move(own));
    }
    // When the description has no custom choice either, the width stays untouched and only the
    // custom width is written.
    if (const auto text = choice ? choice : meaning(widths, kCustomWidth))
        set(tray.source, RollValue::Width, *text);
    set(tray.source, RollValue::CustomWidth, own);
    // The field can be edited only while the custom width counts, and it shows a unit only then.
    if (OPTITEM* const item = itemOf(tray.source, RollValue::CustomWidth)) {
        item->Flags = choice ? item->Flags | OPTIF_DISABLED : item->Flags & ~OPTIF_DISABLED;
        setItemUnit(*item, sheet.core->hOEMHeap, choice ? std::u16string() : sheet.text(3333));
    }
}

void RollUpdate::updateLoaded(const Rolls::Tray& tray) {
    set(tray.source, RollValue::Name, paperName(tray.number));
    // The name needs no description, but type and width are numbers that only the description can
    // turn into texts.
    if (!sheet.description) return;
    if (const auto type = cache.firstWord(trayValue(tray.number, u"MEDIA-TYPE"));
        type && !sheet.description->rollTypes.empty())
        set(tray.source, RollValue::Type,
            meaning(sheet.description->rollTypes, static_cast<float>(*type)).value_or(sheet.text(kUnloaded)));
    if (!sheet.description->rollWidths.empty()) updateWidth(tray);
}

void RollUpdate::updateTray(const Rolls::Tray& tray) {
    constexpr DWORD kEmpty = 0, kLoaded = 32766, kLoadedToo = 101;
    const auto size = cache.firstWord(trayValue(tray.number, u"MEDIA-SIZE-LOADED"));
    // Any other size, or no answer at all, leaves what was kept before: an absent answer equals
    // neither of these, and differs from kEmpty below.
    if (size == kLoaded || size == kLoadedToo) updateLoaded(tray);
    if (size != kEmpty) return;
    for (const RollValue value : kRollValues) set(tray.source, value, sheet.text(kUnloaded));
}
}  // namespace

void VUpdateRollInfo(CZVUiContext& sheet) {
    // A description with questions of its own may leave rolls out.
    if (!sheet.core || !AnswerCache(sheet.core->hPrinter).stored(trayValue(1, u"INSTALLED"))) return;
    // Made only once the cache is known to hold an answer about tray 1; otherwise a printer that
    // never answered would seem to have no rolls.
    RollUpdate update(sheet);
    const Rolls before(sheet.options());
    // Form and trays are noted before the selection changes: a newly selected "Roll1" has no
    // separator, and would make a list look like a count.
    const bool areListed = before.areListed();
    const std::vector<Rolls::Tray> sources = before.trays();
    update.selectInstalled();
    // The option just selected may count another number of rolls.
    for (const Rolls::Tray& tray : areListed ? sources : Rolls(sheet.options()).trays())
        update.updateTray(tray);
}

void VResetRollInfo(const CZVUiContext& sheet) {
    const Rolls rolls(sheet.options());
    if (!rolls.exist()) return;
    // In the order of RollValue, which is the index below.
    constexpr int kUnknown[] = {kUnknownName, 5090, 5089, kNotCustom};
    for (const std::u16string& source : rolls.all())
        for (const RollValue value : kRollValues)
            writeRollValue(sheet.core->hPrinter, source, value,
                           sheet.text(kUnknown[static_cast<int>(value)]));
}

void VAutoConfigureRolls(CZVUiContext& sheet) {
    const auto when = sheet.options().option(Feature::AutoConfiguration);
    if (!sheet.core || !when || !equalNoCase(*when, u"On")) return;
    // Old values are not left standing after a failed question, as the paper may have been changed
    // since.
    if (UpdateDeviceFromBidi(sheet.core->hPrinter, sheet.description, false))
        VUpdateRollInfo(sheet);
    else
        VResetRollInfo(sheet);
}
