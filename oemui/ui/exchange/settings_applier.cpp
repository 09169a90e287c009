#include "exchange/settings_applier.h"

#include <algorithm>

#include "device/answer_cache.h"
#include "device/device_query.h"
#include "device/installable_options.h"
#include "devmode_view.h"
#include "exchange/core_items.h"
#include "exchange/default_watermark.h"
#include "exchange/print_quality.h"
#include "options/memory_options.h"
#include "output_paper.h"
#include "rules/earlier_choices.h"
#include "rules/layout/orientation.h"
#include "rules/layout/page_order.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/device_papers.h"
#include "rules/paper/paper_rules.h"
#include "rules/quality/custom_quality.h"
#include "settings/settings_codes.h"
#include "text.h"

namespace {
/// Some options of the driver stand for things that the settings hold as well, and others follow from them:
/// how much a sheet may be scaled depends on the pages on it.
constexpr const WCHAR* kFirst[] = {u"Thriftmode", u"NUpChoice", u"Orientation",
                                   u"PageOrder",  u"ColorMode", u"PrintColorAsGray"};

/// These bring others along, which may be told more exactly beside them.
constexpr const WCHAR* kLeading[] = {u"MediaType", u"ZVMaximumDetail"};
}  // namespace

SettingsApplier::SettingsApplier(CZVUiContext& sheet, SettingsSource& source, AfterSetting afterEach)
    : sheet(sheet),
      block(*sheet.core),
      settings(sheet.storedSettings()),
      hadBothSides(settings && hasBothSides(*settings)),
      source(source),
      afterEach(std::move(afterEach)) {}

void SettingsApplier::applyToDocument() {
    applyDevmodeItems();
    applyOwnWatermark(sheet, source);
    applyStoredQuality(sheet, source);
    if (afterEach) afterEach();
    applyOptionItems();
}

void SettingsApplier::applyDevmodeItems() {
    if (!block.hPrinter || !settings) return;
    for (const WCHAR* const feature : kFirst)
        if (const auto option = source.read(SettingsTree::OptionItems, feature)) write(feature, *option);
    auto items = source.list(SettingsTree::DevmodeItems);
    // The first switches the watermark on, which others then describe; the second takes other scaling away.
    std::stable_partition(items.begin(), items.end(), [](const NamedText& item) {
        return equalNoCase(item.name, u"WMFirstPageOnly") || equalNoCase(item.name, u"ScaleChoice");
    });
    for (const NamedText& item : items) {
        if (equalNoCase(item.name, u"PrintQuality")) continue;  // see print_quality.h
        write(item.name, item.text);
        if (afterEach) afterEach();
    }
}

/// Everybody looks at the driver's item for colours.
void SettingsApplier::write(std::u16string_view feature, std::u16string_view option) {
    writeSetting(*settings, feature, option);
    if (!equalNoCase(feature, u"PrintColorAsGray") &&
        !(equalNoCase(feature, u"ColorMode") && valueOf(feature, option)))
        return;
    if (!settings->grayscale) options().select(Feature::PrintInGrayScale, 0);
    options().selectById(DMPUB_COLOR, settings->grayscale ? 0 : 1);
}

// --- the driver's options

void SettingsApplier::applyOptionItems() {
    if (!block.hPrinter || !settings) return;
    auto items = source.list(SettingsTree::OptionItems);
    std::ranges::stable_sort(items, {}, [](const NamedText& item) {
        return std::ranges::find_if(kLeading, [&](auto name) { return equalNoCase(item.name, name); });
    });
    for (const NamedText& item : items) {
        if (item.text.empty()) continue;
        applyOptionItem(item);
        if (afterEach) afterEach();
    }
    settleLayout();
}

void SettingsApplier::applyOptionItem(const NamedText& setting) {
    // Its numbers mean other qualities on other printers. The word for the quality counts.
    if (equalNoCase(setting.name, u"PrintQualityGroup") &&
        source.read(SettingsTree::DevmodeItems, u"PrintQuality"))
        return;
    const std::u16string option = driversOption(sheet, setting.name, setting.text);
    const DriverItemName item = driverItemOf(block, setting.name);
    if (item.id == DMPUB_NONE && applyToSettings(item.feature, option)) return;
    if (isShown(item, option) && source.settle(SettingsTree::OptionItems, setting.name.c_str())) return;
    if (item.id != DMPUB_NONE) return applyStandardItem(item.id, option);
    const bool isSelected = options().select(item.feature, option);
    if (isSelected && featureNamed(item.feature) == Feature::MaximumDetail) followDetail(sheet);
}

bool SettingsApplier::isShown(const DriverItemName& name, const std::u16string& option) const {
    const OPTITEM* const item =
        name.id == DMPUB_NONE ? options().find(name.feature) : options().findById(name.id);
    if (!item) return false;
    if (name.id == DMPUB_DEFSOURCE) {
        // The core's own way to choose a source comes first, then the driver's, which means the same.
        const OPTPARAM* const own = optionAt(*item, 0);
        return item->Sel == 0 && own && !nameOf(*own) && placeOf(*item, option) == 1;
    }
    const auto feature = keywordOf(*item);
    const auto current = feature ? options().option(*feature) : std::nullopt;
    return current && equalNoCase(*current, option);
}

std::optional<LONG> SettingsApplier::placeOf(const OPTITEM& item, std::u16string_view option) const {
    const auto feature = keywordOf(item);
    const auto keywords = feature ? options().keywords(*feature) : std::vector<std::u16string>();
    if (!feature || keywords.empty()) return {};
    for (std::size_t i = 0; i < keywords.size(); ++i)
        if (equalNoCase(withoutVariant(keywords[i]), option)) return static_cast<LONG>(i);
    return {};
}

bool SettingsApplier::selectKeyword(BYTE id, std::u16string_view option) {
    OPTITEM* const item = options().findById(id);
    if (!item) return false;
    const auto place = placeOf(*item, option);
    return place && options().selectById(id, *place);
}

void SettingsApplier::applyStandardItem(BYTE id, const std::u16string& option) {
    const auto number = leadingNumber(option);
    OPTITEM* const own = options().findPluginItem(kOwnPageOrder);
    switch (id) {
        case DMPUB_COPIES_COLLATE:
            if (number) options().selectById(id, *number);
            break;
        case DMPUB_DEFSOURCE:
            applyPaperOf(id, &SourceAndMedia::source, option);
            break;
        case DMPUB_MEDIATYPE:
            applyPaperOf(id, &SourceAndMedia::media, option);
            break;
        case DMPUB_FORMNAME:
            // Sizes that people named have only their name. The word for any size tells no measures.
            if (const auto own = ownSizeOfWord(sheet, option))
                options().selectByName(options().findById(id), *own);
            else if (!isOfAnySize(option))
                selectKeyword(id, option);
            break;
        case DMPUB_PAGEORDER:
            if (number && options().selectById(id, *number) && own) {
                own->Sel = *number;
                own->Flags |= OPTIF_CHANGED;
            }
            break;
        default:
            break;  // both sides and pages per sheet follow from the settings, see settleLayout()
    }
}

/// Where the paper comes from, or what it is. The item shows that of most pages; the first page and the back
/// cover may have their own.
void SettingsApplier::applyPaperOf(BYTE id, std::int32_t SourceAndMedia::*part,
                                   const std::u16string& option) {
    const auto different = source.read(SettingsTree::DevmodeItems, u"UseDiffFirstPageChoice");
    const auto cover = source.read(SettingsTree::DevmodeItems, u"BackCoverChoice");
    const bool isSame = !different || equalNoCase(*different, u"SameFirstPage");
    if (const auto number = numbers(id).numberOf(option)) {
        settings->firstPage.*part = *number;
        if (isSame) settings->otherPages.*part = settings->lastPage.*part = *number;
        if (cover && equalNoCase(*cover, u"UseFirstPage")) settings->backCover.*part = *number;
    }
    if (isSame) selectKeyword(id, option);
}

const OptionNumbers& SettingsApplier::numbers(BYTE item) {
    return lists.try_emplace(item, block, item).first->second;
}

/// False for features that an item of their own shows.
bool SettingsApplier::applyToSettings(const std::u16string& feature, const std::u16string& option) {
    const auto is = [&](std::u16string_view name) { return equalNoCase(feature, name); };
    PrivateDevmode& kept = *settings;
    const auto store = [&](BYTE item, auto&... fields) {
        if (const auto number = numbers(item).numberOf(option)) ((fields = *number), ...);
        return true;
    };
    // The item shows what most pages have. No word tells of the last page alone: it is one of the rest.
    const auto storeRest = [&](BYTE item, std::int32_t SourceAndMedia::*part) {
        if (kept.useDifferentPaper) selectKeyword(item, option);
        return store(item, kept.otherPages.*part, kept.lastPage.*part);
    };
    if (is(u"InputBinRest")) return storeRest(DMPUB_DEFSOURCE, &SourceAndMedia::source);
    if (is(u"BackCoverTrayChoice")) return store(DMPUB_DEFSOURCE, kept.backCover.source);
    if (is(u"MediaTypeRest")) return storeRest(DMPUB_MEDIATYPE, &SourceAndMedia::media);
    if (is(u"BackCoverMediaTypeSetting")) return store(DMPUB_MEDIATYPE, kept.backCover.media);
    if (is(u"TargetSizeChoice") || is(u"BookletTargetSize")) {
        bringTo(option);
        return true;
    }
    if (isCoreItem(feature)) {
        writeCoreItem(block, pdlOf(sheet), feature, option);
        return true;
    }
    if (is(u"Orientation")) {
        turnPages(option);
        return true;
    }
    if (is(u"Collate")) {
        writeSetting(*settings, feature, option);
        options().collate(settings->collate);
        return true;
    }
    if (is(u"PrintColorAsGrayOptions") || is(u"ColorMode") || is(u"ColorModel")) {
        if (settings->grayscale == 1) options().select(Feature::PrintInGrayScale, option);
        return true;
    }
    return false;
}

/// Nothing can be fitted to borderless papers and banners. Where nobody knows the size, pages stay on their
/// paper.
void SettingsApplier::bringTo(const std::u16string& paper) {
    const auto own = ownSizeOfWord(sheet, paper);
    const bool isSpecial = paper.starts_with(u"ZV_BORDERLESS") || paper.starts_with(u"ZV_BANNER");
    const auto number = own                  ? DevicePapers(sheet)->paperNamed(*own)
                        : isSpecial          ? std::optional<int>(block.pPublicDM->dmPaperSize)
                        : isOfAnySize(paper) ? std::nullopt
                                             : numbers(DMPUB_FORMNAME).numberOf(paper);
    bringToPaper(*settings, number, block.pPublicDM->dmPaperSize);
}

/// The orientation is among the settings already. Some drivers have an option for the paper's other side,
/// others turn the page.
void SettingsApplier::turnPages(const std::u16string& option) {
    OPTITEM* const item = options().findById(DMPUB_ORIENTATION);
    const auto feature = item ? keywordOf(*item) : std::nullopt;
    if (feature && equalNoCase(option, kOtherLandscape) && options().select(*feature, kOtherLandscape))
        settings->rotate180 = 0;
    options().select(Feature::OrientRotate180, settings->rotate180 ? u"True" : u"False");
}

/// What follows from the layout, in the settings and in the items that show it.
void SettingsApplier::settleLayout() {
    applyBookletLayout(*settings);
    if (settings->fitToPaper == 0) settings->fitPaperSize = fieldOf(block.pPublicDM, &DEVMODEW::dmPaperSize);
    const LONG lying = settings->orientation == DMORIENT_PORTRAIT ? 0 : 1;
    OPTITEM *item, *own;
    if ((item = options().findById(DMPUB_ORIENTATION)) && (item->Sel != 0) != (lying != 0))
        options().selectById(DMPUB_ORIENTATION, lying);
    if ((own = options().findPluginItem(kOwnOrientation))) {
        own->Sel = lying;
        own->Flags |= OPTIF_CHANGED;
    }
    settleSides();
    options().selectById(DMPUB_NUP, pagesPerSheetItem(*settings));
    options().selectById(DMPUB_SCALE, settings->scalePercent);
    if ((item = options().findById(DMPUB_SCALE)))
        settings->scalePercent = item->Sel;  // what the printer takes
    settings->flipPagesUp = flipsPagesUp(*settings);
}

/// The unit turns the paper, or a person does; in which order its sides are printed follows where nobody
/// says so.
void SettingsApplier::settleSides() {
    sheet.workingSettings = *settings;
    BSyncDuplexItem(sheet);
    settings->manualTwoSided = sheet.workingSettings.manualTwoSided;
    settings->fitPaperManualTwoSided = sheet.workingSettings.fitPaperManualTwoSided;
    if (hasBothSides(*settings) == hadBothSides || source.read(SettingsTree::OptionItems, u"PageOrder"))
        return;
    doWithinLocks(sheet, orderPagesForSides);
}

// --- how the printer is fitted

bool SettingsApplier::applyPhysical() {
    if (!block.hPrinter) return false;
    const bool hasAnswered = AnswerCache(block.hPrinter).stored(kAnswersWait).has_value();
    bool any = false;
    for (const NamedText& item : source.list(SettingsTree::Physical)) {
        const bool isMemory = equalNoCase(item.name, u"Memory");
        const std::u16string feature =
            isMemory ? std::u16string(options().keywordFor(Feature::Memory)) : item.name;
        if (hasAnswered && isToldByPrinter(options(), feature)) continue;
        const auto option = isMemory ? memoryOption(options(), leadingNumber(item.text).value_or(0))
                                     : toDriver(feature, item.text).value_or(item.text);
        if (option) options().select(feature, *option, kPrinterSheet);
        any = true;
    }
    // The About page tells who set the printer up.
    if (any) writePrinterNumber(block.hPrinter, nullptr, u"PrnPropChng", 1);
    return any;
}
