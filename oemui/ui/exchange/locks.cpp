#include "exchange/locks.h"

#include <algorithm>
#include <cstring>

#include "exchange/core_items.h"
#include "exchange/settings_codec.h"
#include "exchange/settings_source.h"
#include "rules/description/constraints.h"
#include "rules/feature_questions.h"
#include "rules/paper/device_papers.h"
#include "rules/setup/install_time.h"
#include "settings/devmode_handling.h"
#include "settings/settings_codes.h"
#include "text.h"

namespace {
/// These say how something is done, if it is: they wait until it is.
constexpr const WCHAR* kDetails[] = {u"ScalePageChoice", u"NUpBordersChoice", u"NUpPageOrderChoice",
                                     u"WMFirstPageOnly"};

bool isDetail(std::u16string_view name) {
    return std::ranges::any_of(kDetails, [&](const WCHAR* each) { return equalNoCase(each, name); });
}

constexpr std::u16string_view kCollate = u"Collate";  // the box beside the number of copies

const OPTITEM* itemOf(const OEMCUIPPARAM& block, std::u16string_view feature) {
    const OptionItems options(&block);
    if (isCoreItem(feature)) return findCoreItem(options, feature);
    // Some printers have only groups of qualities.
    if (equalNoCase(feature, u"PrintQuality") && !options.find(Feature::PrintQuality))
        return options.find(Feature::PrintQualityGroup);
    const DriverItemName name = driverItemOf(block, feature);
    return name.id == DMPUB_NONE ? options.find(name.feature) : options.findById(name.id);
}

/// The orientation says as well whether pages are turned by 180 degrees, and a quality has its dots. Drivers
/// have items of their own for these.
void addParts(std::vector<std::u16string>& features) {
    const auto add = [&](std::u16string_view whole, const WCHAR* part) {
        const auto isWhole = [&](std::u16string_view name) { return equalNoCase(name, whole); };
        if (std::ranges::any_of(features, isWhole)) features.push_back(part);
    };
    add(u"Orientation", u"ZVOrientRotate180");
    add(u"PrintQuality", u"Resolution");
}
std::vector<std::u16string> lockedChoices(HANDLE printer) {
    std::vector<std::u16string> features = lockedFeatures(printer, kPrintingSection);
    addParts(features);
    return features;
}
bool isPaper(const OPTITEM& item) {
    return item.DMPubID == DMPUB_DEFSOURCE || item.DMPubID == DMPUB_MEDIATYPE;
}
std::u16string_view optionOf(const OPTITEM& item) {
    const OPTPARAM* const option = optionAt(item, item.Sel);
    return option ? textAt(nameOf(*option)) : std::u16string_view();
}
/// With other options as they are chosen: for the driver, or by its description's constraints.
bool conflicts(const CZVUiContext& sheet, const OPTITEM& item) {
    return item.DMPubID != DMPUB_COPIES_COLLATE &&
           (isInConflict(&item) || (sheet.constraints && sheet.constraints->isForbidden(item)));
}
}  // namespace

Locks::Locks(const CZVUiContext& context, PrivateDevmode& block)
    : sheet(context),
      settings(block),
      before(block),
      shown(shownPages(context)),
      collated(context.options().isCollating()) {
    if (!sheet.core || !sheet.core->hPrinter) return;
    for (std::u16string& name : lockedChoices(sheet.core->hPrinter)) {
        const OPTITEM* const item = itemOf(*sheet.core, name);
        const auto feature = item ? keywordOf(*item) : std::nullopt;
        locks.push_back({name, feature.value_or(name), item, item ? item->Sel : 0,
                         std::u16string(item ? optionOf(*item) : std::u16string_view()),
                         item && conflicts(sheet, *item)});
    }
}

bool Locks::hold(std::u16string_view feature) const {
    return std::ranges::any_of(locks, [&](const Lock& lock) {
        return areOneChoice(lock.name, feature) || equalNoCase(lock.feature, feature);
    });
}

void Locks::keep(const Lock& lock, PrivateDevmode& others) const {
    const auto is = [&](std::u16string_view name) { return equalNoCase(lock.name, name); };
    // At which edge sheets are turned follows from how the pages lie.
    const bool isSides = is(u"Duplex") || is(u"DuplexEdge");
    if (isSides && hasBothSides(others) == hasBothSides(before)) return;
    copySetting(lock.name, others, before);
    for (const PagePaper& pages : papersOfDocument()) {
        if (pages.isOn && !(others.*pages.isOn)) continue;
        const bool isNew = pages.isOn && !(before.*pages.isOn);  // a cover, which has what the document has
        const SourceAndMedia& paper = isNew ? before.otherPages : before.*pages.paper;
        if (is(u"MediaType")) (others.*pages.paper).media = paper.media;
        if (is(u"InputBin") && !(isNew && pages.feeder)) (others.*pages.paper).source = paper.source;
    }
}

void Locks::keep(PrivateDevmode& others) const {
    for (const Lock& lock : locks) keep(lock, others);
}

// --- after a change

bool Locks::isInItem(const Lock& lock) const {
    if (equalNoCase(lock.name, kCollate)) return sheet.options().isCollating() == collated;
    if (!lock.item) return true;
    const OPTITEM& item = *lock.item;
    // Both sides may be printed by the unit or by hand, which has an item of its own. The settings know.
    if (item.DMPubID == DMPUB_DUPLEX) return !conflicts(sheet, item) || lock.conflicts;
    // The items tell of the part of the document whose paper is shown, if it had any.
    if (isPaper(item) && shownPages(sheet).kind != shown.kind) return true;
    if (isPaper(item) && shown.isOn && !(before.*shown.isOn)) return true;
    // Papers that people add and remove move the others.
    const bool isSame = lock.option.empty() ? item.Sel == lock.selection : optionOf(item) == lock.option;
    return isSame && (!conflicts(sheet, item) || lock.conflicts);
}

bool Locks::isInSettings(const Lock& lock) const {
    // The driver's items know better, unless parts of the document have paper of their own.
    if (lock.item && isPaper(*lock.item) && !(before.useDifferentPaper && settings.useDifferentPaper))
        return true;
    PrivateDevmode kept = settings;
    keep(lock, kept);
    return std::memcmp(&kept, &settings, sizeof kept) == 0;
}

std::u16string lineOf(std::u16string_view name, std::u16string_view option) {
    return std::u16string(u"    ").append(name).append(u": ").append(option).append(u"\n");
}
std::u16string lineOf(const OPTITEM& item, std::u16string_view option) {
    return IS_INTRESOURCE(item.pName) || option.empty() ? std::u16string() : lineOf(item.pName, option);
}

/// What only the settings know is called as on the pages.
std::u16string Locks::lineOfSetting(const Lock& lock) const {
    constexpr int kOff = 763;  // followed by the edges of a booklet
    const auto is = [&](std::u16string_view name) { return equalNoCase(lock.name, name); };
    const auto line = [&](int label, std::u16string_view option) {
        std::u16string name = sheet.text(label);
        std::erase_if(name, [](WCHAR letter) { return letter == u'&' || letter == u':'; });
        return lineOf(name, option);
    };
    if (is(u"BookletPrintingChoice")) return line(818, sheet.text(kOff + before.booklet));
    if (is(u"FitToOtherSizeChoice"))
        return line(806, before.fitToPaper ? DevicePapers(sheet)->nameOf(before.fitPaperSize)
                                           : std::u16string_view(sheet.text(kOff)));
    if (is(u"ScaleChoice")) return line(808, formatText(u"%d", {before.scalePercent}));
    if (is(u"Watermarks")) return line(809, textIn(before.watermark.name));
    return {};
}

std::optional<std::u16string> Locks::broken() {
    std::optional<std::u16string> lines;
    for (const Lock& lock : locks) {
        if (isDetail(lock.name)) keep(lock, settings);
        if (isInItem(lock) && isInSettings(lock)) continue;
        if (!lines) lines.emplace();
        *lines += lock.item ? lineOf(*lock.item, lock.option) : lineOfSetting(lock);
    }
    return lines;
}

void Locks::putBack(ChangeableItems options) {
    for (const Lock& lock : locks)
        // Whether the unit prints both sides follows from the paper as well.
        if (lock.item && lock.item->DMPubID != DMPUB_DUPLEX && lock.item->Sel != lock.selection)
            options.apply(*lock.item, {.select = lock.selection, .unmarked = lock.selection});
    keep(settings);
}

// --- as the sheet opens

void makeRoomForLocks(CZVUiContext& sheet) {
    std::vector<const OPTITEM*> locked;
    for (const std::u16string& feature : lockedChoices(sheet.core->hPrinter))
        if (const OPTITEM* const item = itemOf(*sheet.core, feature)) locked.push_back(item);
    const auto isExcluded = [&] {
        return std::ranges::any_of(locked, [&](auto* item) { return conflicts(sheet, *item); });
    };
    ChangeableItems options = sheet.options();
    const auto giveWay = [&](OPTITEM& other, bool toAnyOption) {
        if (!conflicts(sheet, other) || std::ranges::find(locked, &other) != locked.end()) return;
        const auto feature = keywordOf(other);
        const auto usual =
            feature ? options.indexOfKeyword(VGetInstallTimeOption(sheet, *feature), *feature) : std::nullopt;
        int fitting = usual.value_or(0);
        if (isMarked(optionAt(other, fitting))) {
            if (!toAnyOption) return;
            for (fitting = 0; isMarked(optionAt(other, fitting));) ++fitting;
        }
        options.apply(other, {.select = fitting});
    };
    // The usual option may fit only once another item has given way: A4 isn't there for envelopes.
    for (const bool toAnyOption : {false, true})
        for (DWORD i = 0; isExcluded() && i < sheet.core->cDrvOptItems; ++i)
            giveWay(sheet.core->pDrvOptItems[i], toAnyOption);
}

void lockItems(OEMCUIPPARAM& block) {
    if (!block.hPrinter) return;
    ChangeableItems options(&block);
    for (const std::u16string& feature : lockedChoices(block.hPrinter)) {
        if (equalNoCase(feature, kCollate))
            if (const OPTITEM* const copies = options.findById(DMPUB_COPIES_COLLATE))
                options.apply(*copies, {.set = OPTIF_EXT_DISABLED});
        OPTITEM* const item = options.own(itemOf(block, feature));
        // An item that was disabled before has its own reason.
        if (!item || item->Flags & OPTIF_DISABLED) continue;
        options.apply(*item, {.set = OPTIF_DISABLED});
        item->HelpIndex = kLockedHelpTopic;
    }
}

// --- without a sheet

/// What the administrator decided. Where he locked no more than what people had, their settings say it.
static bool isGrayscaleDecided(HANDLE printer, PrivateDevmode settings) {
    const LockedSettingValues decided(printer);
    for (const SettingsTree tree : {SettingsTree::DevmodeItems, SettingsTree::OptionItems})
        for (const NamedText& value : decided.list(tree))
            if (tellsOfGrayscale(value.name)) writeSetting(settings, value.name, value.text);
    return settings.grayscale != 0;
}

void keepLockedGrayscale(const OEMDMPARAM& parameters) {
    auto* const settings = static_cast<PrivateDevmode*>(parameters.pOEMDMOut);
    if (!settings || fieldOf(parameters.pPublicDMOut, &DEVMODEW::dmColor) != DMCOLOR_COLOR ||
        std::ranges::none_of(lockedFeatures(parameters.hPrinter, kPrintingSection), tellsOfGrayscale) ||
        !isGrayscaleDecided(parameters.hPrinter, *settings))
        return;
    settings->grayscale = 1;
    setBoth(parameters, &DEVMODEW::dmColor, DMCOLOR_MONOCHROME);
}

void keepLockedDots(const OEMDMPARAM& parameters) {
    const PrivateDevmode* const settings = inputBlockOf(&parameters);
    if (!isCurrentBlock(settings) || settings->qualityDots <= 0 ||
        fieldOf(parameters.pPublicDMIn, &DEVMODEW::dmPrintQuality) == settings->qualityDots ||
        !BIsSettingLocked(parameters.hPrinter, u"PrintQuality"))
        return;
    setBoth(parameters, &DEVMODEW::dmPrintQuality, settings->qualityDots);
    setBoth(parameters, &DEVMODEW::dmYResolution, settings->qualityDots);
}
