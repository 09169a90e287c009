/*
 * Shows what is known of each paper roll in the driver's tree, and keeps what the user corrects
 * there. mostItems tells how much room the items can need, build fills that room with a heading
 * and values for each roll, and make turns a stored text into a list or an edit box. store later
 * finds the items again by their numbers and writes back the rolls that were changed. The last
 * methods read the stored texts to tell the width of the roll in use.
 */
#include "device/roll_items.h"

#include <algorithm>
#include <cstdio>

#include "options/edit_item.h"
#include "options/tree_memory.h"
#include "printer/printer_facts.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "rules/ui_context.h"
#include "text.h"
#include "texts/typed_texts.h"

namespace {
constexpr int kInches = 3333, kNotCustom = 5089, kNoName = 5091;
// In characters, with the closing null.
constexpr std::size_t kTextRoom = 256;
constexpr DWORD kNoHelp = 0xFFFFFFFF;

int captionOf(RollValue value) {
    // Indexed by the value's number, so the captions must keep the order of RollValue.
    constexpr int kCaptions[] = {4924, 4925, 4926, 4983};
    return kCaptions[static_cast<int>(value)];
}

// The last width in the list is the one that lets the user type a width. An empty list has none.
bool isLastChosen(const OPTITEM& list) {
    return optionCount(list) > 0 && list.Sel == optionCount(list) - 1;
}
std::u16string chosenText(const OPTITEM& list) {
    // Without a chosen option the text is empty, and store then writes its substitute.
    const OPTPARAM* const chosen = optionAt(list, list.Sel);
    return std::u16string(chosen ? textAt(nameOf(*chosen)) : std::u16string_view());
}

std::u16string asWidth(double inches) {
    char number[32];
    // Two decimals: 36 becomes "36.00".
    std::snprintf(number, sizeof number, "%1.2f", inches);
    return widen(number).value_or(u"");
}
}  // namespace

DWORD RollTree::mostItems() const {
    // An upper limit: build leaves out rolls that aren't in the tree, and types where there is
    // nothing to choose.
    constexpr std::size_t kItems = 1 + std::size(kRollValues);  // for each source, with its heading
    return Rolls(sheet.options()).exist() ? static_cast<DWORD>(rollSources().size() * kItems) : 0;
}

OPTITEM* RollTree::itemOf(const RollSource& source, RollValue value) const {
    // Null when the tree has no such item, which store checks for each value.
    return sheet.options().findPluginItem(source.items[static_cast<int>(value)]);
}

// --- making them

/// What people may choose; empty for a value that they type.
std::vector<std::u16string> RollTree::choices(RollValue value) const {
    std::vector<std::u16string> texts;
    // Without a description, lists stay empty as well.
    if (!sheet.description || value == RollValue::Name || value == RollValue::CustomWidth) return texts;
    const NamedNodes& answers =
        value == RollValue::Type ? sheet.description->rollTypes : sheet.description->rollWidths;
    for (const BidiOption& option : CZVFeatureXml::bidiOptions(answers.first()))
        texts.push_back(sheet.text(option.text));
    return texts;
}

void RollTree::make(OPTITEM& item, const RollSource& source, RollValue value) const {
    const HANDLE heap = sheet.core->hOEMHeap;
    const auto stored = rollText(sheet, source.name, value);
    const std::vector<std::u16string> texts = choices(value);
    const bool isTyped = value == RollValue::Name || value == RollValue::CustomWidth;
    constexpr std::size_t kEditParts = 2;  // the unit behind the box, and the room in it
    const std::size_t parts = isTyped ? kEditParts : texts.size();
    item.Level = 3;
    item.Flags |= OPTIF_CALLBACK;
    item.DMPubID = source.items[static_cast<int>(value)];
    item.pName = treeText(heap, sheet.text(captionOf(value)), kTextRoom);
    item.pOptType = treeMemory<OPTTYPE>(heap);
    // At least one is requested, even for a list without choices.
    auto* const options = treeMemory<OPTPARAM>(heap, std::max<std::size_t>(parts, 1));
    if (!item.pOptType || !options) return;
    *item.pOptType = {.cbSize = sizeof(OPTTYPE),
                      .Type = isTyped ? TVOT_EDITBOX : TVOT_COMBOBOX,
                      .Count = static_cast<WORD>(parts),
                      .pOptParam = options};
    for (std::size_t i = 0; i < parts; ++i) options[i].cbSize = sizeof(OPTPARAM);
    if (!isTyped) {
        for (std::size_t i = 0; i < parts; ++i) options[i].pData = treeText(heap, texts[i]);
        // If the stored text is none of the choices, Sel keeps the 0 from build and the first one
        // shows.
        const auto chosen = std::find_if(texts.begin(), texts.end(), [&](const std::u16string& text) {
            return stored && equalNoCase(*stored, text);
        });
        if (chosen != texts.end()) item.Sel = static_cast<LONG>(chosen - texts.begin());
        return;
    }
    // For an edit box the second parameter carries the longest text in IconID, with the closing
    // null.
    options[1].IconID = kTextRoom;
    const std::u16string text = stored.value_or(sheet.text(kNoName));
    // Cut to 255 characters, which leaves one for the closing null.
    item.pSel = treeText(heap, text.substr(0, kTextRoom - 1), kTextRoom);
    if (value != RollValue::CustomWidth) return;
    // The unit belongs behind a number only, not behind a text for unknown or missing paper.
    if (stored && !isUnknownPaper(sheet.texts, text) && !isUnloadedPaper(sheet.texts, text))
        setItemUnit(item, heap, sheet.text(kInches));
    constexpr int kCustom = 5088;
    const auto width = rollText(sheet, source.name, RollValue::Width);
    // The box is open only while the roll's width is the custom one, or when no width is stored.
    if (width && !equalNoCase(*width, sheet.text(kCustom))) item.Flags |= OPTIF_DISABLED;
}

void RollTree::build(OIEXT& help) const {
    // On entry the count tells how many items there is room for; from here on it tells how many
    // are filled. An early return thus leaves none.
    const DWORD room = sheet.core->cOEMOptItems;
    sheet.core->cOEMOptItems = 0;
    const auto add = [&]() -> OPTITEM* {
        if (sheet.core->cOEMOptItems == room) return nullptr;
        OPTITEM& item = sheet.core->pOEMOptItems[sheet.core->cOEMOptItems++];
        // The assignment also clears the fields that aren't named, and make relies on Sel being 0.
        item = {.cbSize = sizeof(OPTITEM), .Flags = OPTIF_HAS_POIEXT, .HelpIndex = kNoHelp, .pOIExt = &help};
        return &item;
    };
    const Rolls rolls(sheet.options());
    // A program that sets the printer up has nothing to correct.
    if (!rolls.exist() || !isSetUp(sheet.core->hPrinter)) return;
    const std::vector<std::u16string> names = rolls.inTree();
    // When the driver lists its rolls, its paper types decide. Otherwise types are shown only if
    // there is more than one roll.
    const bool hasTypes =
        rolls.areListed() ? sheet.options().option(Feature::MediaType).has_value() : names.size() > 1;
    for (const std::u16string& name : names) {
        // A roll without a known source gets neither heading nor values, and the others go on.
        const RollSource* const source = findRollSource(name);
        OPTITEM* const heading = source ? add() : nullptr;
        if (!heading) continue;
        // The values follow at level 3. The tree puts them under the heading by level and order,
        // so they must come right after it.
        heading->Level = 2;
        heading->pName = treeText(sheet.core->hOEMHeap, sheet.text(source->caption), kTextRoom);
        for (const RollValue value : kRollValues)
            if (OPTITEM* const item = value != RollValue::Type || hasTypes ? add() : nullptr)
                make(*item, *source, value);
    }
    if (OPTITEM* const installed = sheet.options().find(Feature::InstalledRolls))
        installed->HelpIndex = kNoHelp;
}

// --- what people typed

std::u16string RollTree::keptWidth(std::u16string typed) const {
    const std::u16string text = withFullStop(std::move(typed));
    // Text that doesn't start with a number counts as 0.
    const double width = leadingDecimal(text).value_or(0);
    if (sheet.description && sheet.description->isLoaded()) {
        const RollLimits limits = HelperXmlData::rollLimits(sheet.description->rollSheets.first());
        const auto least = leadingDecimal(limits.minJobPageWidth),
                   most = leadingDecimal(limits.maxJobPageWidth);
        // A width outside the limits on either side becomes the widest one: with limits of 11 and
        // 36, both 5 and 40 give "36.00". If a limit can't be read, nothing is checked.
        if (least && most && (width < *least || width > *most)) return asWidth(*most);
    }
    // A plain number stays as typed, while "24 in" is reduced to its number, "24.00".
    return isDecimalNumber(text) ? text : asWidth(width);
}

void RollTree::checkCustomWidth(OPTITEM& item) const {
    const std::u16string typed(textAt(item.pSel)), text = keptWidth(typed);
    if (text == typed) return;
    setItemText(item, text);
    // The same mark by which store recognises a corrected roll.
    item.Flags |= OPTIF_CHANGED;
}

void RollTree::store(OEMCUIPPARAM& core) {
    const auto keep = [&](const RollSource& source, RollValue value, std::u16string_view text,
                          int otherwise) {
        // An empty text is never written; the given standard text takes its place.
        writeRollValue(core.hPrinter, source.name, value, text.empty() ? sheet.text(otherwise) : text);
    };
    const auto isCorrected = [&](const RollSource& source) {
        // One changed value is enough for all values of the roll to be written, so that they stay
        // consistent.
        return std::ranges::any_of(kRollValues, [&](RollValue value) {
            const OPTITEM* const item = itemOf(source, value);
            return item && (item->Flags & OPTIF_CHANGED);
        });
    };
    for (const RollSource& source : rollSources()) {
        // Another sheet may have asked the printer since this one opened.
        if (!isCorrected(source)) continue;
        if (const OPTITEM* const width = itemOf(source, RollValue::Width)) {
            keep(source, RollValue::Width, chosenText(*width), kNotCustom);
            OPTITEM* const custom = itemOf(source, RollValue::CustomWidth);
            // Must come before the custom width is kept below, as it may replace the typed text.
            if (custom && isLastChosen(*width)) checkCustomWidth(*custom);
            // Three cases: a custom width is kept as typed, any other width resets it to the
            // standard text, and without an edit box for a chosen custom width the stored one
            // stays. The condition also keeps the null item from being read.
            if (custom || !isLastChosen(*width))
                keep(source, RollValue::CustomWidth,
                     isLastChosen(*width) ? textAt(custom->pSel) : std::u16string_view(), kNotCustom);
        }
        if (const OPTITEM* const name = itemOf(source, RollValue::Name))
            keep(source, RollValue::Name, textAt(name->pSel), kNoName);
        if (const OPTITEM* const type = itemOf(source, RollValue::Type))
            keep(source, RollValue::Type, chosenText(*type), kNoName);
    }
}

// --- the roll that paper comes from

std::optional<double> RollTree::loadedWidth() const {
    constexpr int kCustom = 5088;
    const std::u16string paperSource = sheet.options().option(Feature::InputBin).value_or(u"");
    // A source that follows the form is treated as the plain roll.
    const std::u16string_view source =
        widthSourceOf(equalNoCase(paperSource, u"FORMSOURCE") ? std::u16string_view(u"Roll") : paperSource);
    const auto kept = source.empty() ? std::nullopt : rollText(sheet, source, RollValue::Width);
    // Nothing here makes loaded fall back on the width in the description.
    if (!kept) return {};
    if (equalNoCase(*kept, sheet.text(kCustom)))
        return leadingDecimal(rollText(sheet, source, RollValue::CustomWidth).value_or(u""));
    // The stored text is turned back into inches through the list it was chosen from. The
    // description must exist, which loaded checks before it calls this.
    for (const BidiOption& option : CZVFeatureXml::bidiOptions(sheet.description->rollWidths.first()))
        if (option.value > 0 && equalNoCase(sheet.text(option.text), *kept)) return option.value;
    return {};
}

std::optional<LoadedRoll> RollTree::loaded() const {
    if (!sheet.core || !BIsPlotvanePrinter(sheet) || !sheet.description || !sheet.description->isLoaded())
        return {};
    const RollLimits limits = HelperXmlData::rollLimits(sheet.description->rollSheets.first());
    // A limit that can't be read becomes 0.
    const auto inches = [](const std::u16string& text) { return leadingDecimal(text).value_or(0); };
    return LoadedRoll{.narrowest = inches(limits.minJobPageWidth),
                      .widest = inches(limits.maxJobPageWidth),
                      .width = loadedWidth().value_or(inches(limits.rollRealWidth))};
}

bool RollTree::isAnyWidthKnown() const {
    const std::vector<std::u16string> rolls = Rolls(sheet.options()).present();
    return !sheet.core || std::ranges::any_of(rolls, [&](const std::u16string& roll) {
        const auto width = rollText(sheet, roll, RollValue::Width);
        // A roll with no stored width counts as known; only the texts for unknown or unloaded
        // paper speak against it. With no rolls at all the answer is false, unless the sheet has
        // no core.
        return !width || !(isUnknownPaper(sheet.texts, *width) || isUnloadedPaper(sheet.texts, *width));
    });
}
