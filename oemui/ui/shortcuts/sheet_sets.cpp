/*
 * Stores what a sheet or a printer has as a quick set, brings a kept set back to the sheet and
 * tells whether the sheet already has it. A set consists of two halves that are handled together:
 * the driver's options as pairs of words, and a copy of the private settings. Names that people
 * gave are kept as extra options, because the settings hold only numbers and marks for them.
 * Before a set is applied or compared, whatever was deleted since is replaced, and both ways merge
 * the settings under the same locks, so that the comparison expects what applying would leave.
 * When applying, the options come first, then the settings, and then the driver's items are
 * brought into line with them.
 */
#include "shortcuts/sheet_sets.h"

#include <algorithm>

#include "cells.h"
#include "devmode_view.h"
#include "exchange/feature_tables.h"
#include "exchange/locks.h"
#include "output_paper.h"
#include "printer/printer_facts.h"
#include "rules/colour/colour_matching.h"
#include "rules/description/constraints.h"
#include "rules/description/feature_xml.h"
#include "rules/earlier_choices.h"
#include "rules/feature_questions.h"
#include "rules/layout/mirrored_pages.h"
#include "rules/layout/orientation.h"
#include "rules/layout/page_order.h"
#include "rules/layout/poster.h"
#include "rules/layout/resizing.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/device_papers.h"
#include "rules/paper/page_papers.h"
#include "rules/paper/paper_rules.h"
#include "rules/paper/recent_papers.h"
#include "rules/paper/user_media.h"
#include "rules/setup/install_time.h"
#include "rules/trees/document_opening.h"
#include "rules/trees/tree_rules.h"
#include "rules/watermark_pool.h"
#include "settings/named_media.h"
#include "settings/settings_codes.h"
#include "shortcuts/row_rules.h"
#include "spooler_query.h"
#include "texts/language_table.h"

namespace {
constexpr WCHAR kCollate[] = u"Collate", kOn[] = u"ON";
// What people named, with the number that the settings hold.
constexpr std::u16string_view kNameOfMedium = u"MediaTypeName", kNameOfOutputPaper = u"TargetSizeName";
constexpr WCHAR kMeasures[] = u"PaperSizeMeasures";  // of a paper that a program measured

std::u16string_view paperFeature(const CZVUiContext& sheet) {
    return sheet.options().keywordFor(Feature::PaperSize);
}

// Makes one option per number out of a common beginning: "MediaTypeName" and 300 give
// "MediaTypeName300". noteNames takes such names apart again, so both must keep this form.
std::u16string numbered(std::u16string_view feature, int number) {
    return std::u16string(feature) + formatText(u"%d", {number});
}

/// The driver has no words for what people named. The name of what was deleted since is empty.
void addNames(const CZVUiContext& sheet, QuickSet& set, std::u16string_view paper) {
    // Only a size that people made gets a word of its own here; for others the driver's option
    // already says enough.
    if (isUsersForm(sheet, paper)) set.choose(paperFeature(sheet), wordOfOwnSize(sheet, paper));
    const auto add = [&](std::u16string_view feature, const NamedMedium& noted, const auto& names) {
        // A note without a mark is an unused place. If two notes have the same number, the first
        // one stays.
        const std::u16string place = numbered(feature, noted.number);
        if (noted.name && !set.option(place)) set.options.push_back({place, names(noted.name)});
    };
    add(kNameOfOutputPaper, set.settings.namedFitPaper, [&](std::uint32_t mark) {
        const DevicePapers device(sheet);
        // A mark can't be turned back into a name, so each paper's name is marked in turn and
        // compared. The device is asked only when there is a note, as this runs from within `add`.
        const auto found = std::ranges::find(device->paperNames, mark, markOfForm);
        return found == device->paperNames.end() ? std::u16string() : *found;
    });
    // Read once for all the notes below, each of which is looked up by its mark in the same list.
    const auto media = namedMedia(sheet);
    for (const NamedMedium& noted : set.settings.namedMedia)
        add(kNameOfMedium, noted, [&](std::uint32_t mark) {
            const auto found =
                std::ranges::find(media, mark, [](const ListedName& each) { return markOfName(each.name); });
            return found == media.end() ? std::u16string() : found->name;
        });
}

/// The whole name: a DEVMODE has room for its beginning. Of several that begin alike, the one of that size.
std::u16string formOf(const DEVMODEW& devmode, HANDLE printer) {
    std::u16string name(textIn(devmode.dmFormName));
    constexpr LONG kMicrometresPerTenth = 100;
    auto forms = spoolerForms(printer);
    // dmFormName has room for CCHFORMNAME characters with the closing zero, 31 without it. A
    // form's name of 40 characters is thus compared by its first 31, and several forms may remain.
    std::erase_if(forms,
                  [&](const SpoolerForm& form) { return form.name.substr(0, CCHFORMNAME - 1) != name; });
    const auto isAsLarge = [&](const SpoolerForm& form) {
        // The spooler measures in thousandths of a millimetre, a DEVMODE in tenths: a width of
        // 210000 becomes 2100. The division drops the rest, so a form of 215900 matches 2159 and
        // so does one of 215950.
        return form.size.cx / kMicrometresPerTenth == devmode.dmPaperWidth &&
               form.size.cy / kMicrometresPerTenth == devmode.dmPaperLength;
    };
    const auto form = std::ranges::find_if(forms, isAsLarge);
    // Without a form of that size the first with the same beginning is taken; without any, the
    // name stays as the DEVMODE has it.
    return form != forms.end() ? form->name : forms.empty() ? name : forms.front().name;
}

/// Older versions read the copies' numbers last: collating comes before them.
void addStandardSettings(QuickSet& set, bool collates, const std::vector<FeatureSetting>& others) {
    set.options.push_back({kCollate, collates ? kOn : u"OFF"});
    for (const FeatureSetting& each : others)
        set.options.push_back({each.feature.value_or(u""), each.option.value_or(u"")});
}
}  // namespace

QuickSet setOfSheet(const CZVUiContext& sheet, std::u16string name) {
    const OptionItems options = sheet.options();
    QuickSet set{std::move(name), sheet.workingSettings, {}};
    // Features for which the driver gives no option are left out, so a set says nothing about
    // them.
    for (const FeatureSetting& each : options.allFeatures())
        if (each.feature && each.option) set.options.push_back({*each.feature, *each.option});
    // The notes go into the set's copy, the sheet stays as it is. They must be made before
    // addNames, which reads the numbers and marks from there to find the names.
    noteOutputPaper(sheet, set.settings);
    noteNamedMedia(set.settings, namedMedia(sheet));
    addNames(sheet, set, options.selectedName(DMPUB_FORMNAME).value_or(u""));
    // Written as "2100x2970", which measurePaper takes apart when the set is applied.
    if (const auto size = askedMeasures(sheet))
        set.options.push_back({kMeasures, formatText(u"%dx%d", {size->cx, size->cy})});
    addStandardSettings(set, options.isCollating(), options.standardSettings());
    return set;
}

QuickSet setOfPrinter(const CZVUiContext& sheet, std::u16string name) {
    const auto printer = printerInfo<PRINTER_INFO_2W>(sheet.core->hPrinter);
    const DEVMODEW* const devmode = printer ? printer->pDevMode : nullptr;
    const PrivateDevmode* const settings = settingsBlockOf(devmode);
    // Without a helper, while the printer is being set up or when its stored block isn't a current
    // one, the sheet itself is the source. Everything below reads devmode and settings without
    // asking again and relies on this test.
    if (isBeingSetUp(sheet.core->hPrinter) || !sheet.helper || !isCurrentBlock(settings))
        return setOfSheet(sheet, std::move(name));
    QuickSet set{std::move(name), *settings, {}};
    // The private part lies right behind the public one, and the helper has to know the length of
    // both: 220 and 1000 bytes make 1220.
    const DWORD bytes = DWORD{devmode->dmSize} + devmode->dmDriverExtra;
    for (const FeatureSetting& each : sheet.options().allFeatures()) {
        const auto keyword = each.feature ? narrow(*each.feature) : std::nullopt;
        // Cleared for each feature, so that the answer for the one before can't be taken for this
        // one. Features that the helper can't answer for are left out of the set.
        LPCSTR option = nullptr;
        if (keyword && SUCCEEDED(sheet.helper->GetOption(devmode, bytes, keyword->c_str(), &option)) &&
            option)
            set.options.push_back({*each.feature, widen(option).value_or(u"")});
    }
    // The stored settings bring their own notes of named papers and media, so none are made here.
    // The paper's name has to be completed first, or a long one wouldn't be recognised.
    addNames(sheet, set, formOf(*devmode, sheet.core->hPrinter));
    // These come straight from the DEVMODE and the private settings, under the names that `choose`
    // looks for when the set is applied.
    addStandardSettings(set, devmode->dmCollate == DMCOLLATE_TRUE,
                        {{u"Copies", formatText(u"%d", {int{devmode->dmCopies}})},
                         {u"PageOrder", formatText(u"%d", {settings->pageOrder})}});
    return set;
}

// --- from a set to the sheet

namespace {
void chooseCopies(CZVUiContext& sheet, std::u16string_view number) {
    constexpr int kMostCopies = 9999;
    // A number out of range isn't brought to the nearest limit but to 1: 0, 12000 and a word
    // without a number all give one copy.
    const int copies = leadingNumber(number).value_or(1);
    sheet.options().selectById(DMPUB_COPIES_COLLATE, copies >= 1 && copies <= kMostCopies ? copies : 1);
}
void choose(CZVUiContext& sheet, const SetOption& chosen) {
    ChangeableItems options = sheet.options();
    const auto is = [&](std::u16string_view name) { return equalNoCase(chosen.feature, name); };
    // Copies and collating share one item of the driver and can't be selected by a word as other
    // features are, so they are sorted out before the general way.
    if (is(u"Copies")) return chooseCopies(sheet, chosen.option);
    if (is(kCollate)) {
        options.collate(equalNoCase(chosen.option, kOn));
        return;
    }
    const auto number = leadingNumber(chosen.option);
    // The order of pages may come as a number or as the driver's word. Only the number is handled
    // here; a word goes on to the driver's item like any other option.
    if (is(u"PageOrder") && number) return VSetPageOrder(sheet, *number);
    const auto ownSize = is(paperFeature(sheet)) ? ownSizeOfWord(sheet, chosen.option) : std::nullopt;
    // A size that people made is selected by its name at once. Any other size is tried as a
    // keyword first and, if the driver doesn't take it, as a name. Other features have no such
    // second try.
    if (ownSize || (!options.select(chosen.feature, chosen.option) && is(paperFeature(sheet))))
        options.selectByName(options.findById(DMPUB_FORMNAME), ownSize.value_or(chosen.option));
}

/// Both sides follow from the settings, and the cartridges are those that the printer has.
bool isChosenBySets(std::u16string_view feature) {
    return !equalNoCase(feature, u"Duplex") && featureNamed(feature) != Feature::InstalledPrintCartridges;
}

/// No quality can be had without its dots, nor with those of another. Colour, grayscale and sepia are one
/// choice.
bool isLocked(const Locks& locks, std::u16string_view feature) {
    constexpr Feature kQualities[] = {Feature::PrintQualityGroup, Feature::PrintQuality,
                                      Feature::StandardPrintQuality, Feature::DeviceResolution,
                                      Feature::Resolution};
    const auto known = featureNamed(feature);
    // Sepia has no lock in its own right only: the one on gray printing holds it too. When that is
    // open, the lock under its own name still counts below.
    if (known == Feature::PrintInSepia && locks.hold(u"PrintColorAsGray")) return true;
    if (!known || std::ranges::find(kQualities, *known) == std::end(kQualities)) return locks.hold(feature);
    // One lock among the qualities holds them all. If only Resolution is locked, a set's
    // PrintQuality is passed over too, as it would bring other dots with it.
    return std::ranges::any_of(kQualities, [&](Feature each) { return locks.hold(keywordOf(each)); });
}

// Answers for sizes and types only: any feature but PaperSize is looked up among the media.
bool isThere(const CZVUiContext& sheet, Feature feature, std::u16string_view option) {
    const OptionItems options = sheet.options();
    const auto place = options.indexOfKeyword(option, feature);
    const OPTITEM* const item =
        options.findById(feature == Feature::PaperSize ? DMPUB_FORMNAME : DMPUB_MEDIATYPE);
    // What is no keyword may still be a name, either the driver's or that of a size that people
    // made. Without the item, nothing is there.
    if (!item || !place)
        return item && optionNamed(*item, ownSizeOfWord(sheet, option).value_or(std::u16string(option)));
    // A type's keyword may belong to a mere place for a medium, which doesn't count as one. Sizes
    // have no such places.
    return feature == Feature::PaperSize || !isPlaceForMedium(*optionAt(*item, *place));
}

/// A set keeps the names of types among its options, settings have marks of them. False when there are none.
bool noteNames(QuickSet& set) {
    auto* note = std::begin(set.settings.namedMedia);
    // The marks that came with the settings are dropped and made anew from the names, so that the
    // two can't disagree.
    std::ranges::fill(set.settings.namedMedia, NamedMedium{});
    std::erase_if(set.options, [&](const SetOption& each) {
        if (!each.feature.starts_with(kNameOfMedium)) return false;
        const auto number = leadingNumber(std::u16string_view(each.feature).substr(kNameOfMedium.size()));
        // Names beyond the room in the settings get no mark, and neither do those without a
        // number. They are still taken out of the options, where the driver wouldn't know them.
        if (number && note != std::end(set.settings.namedMedia)) *note++ = {*number, markOfName(each.option)};
        return true;
    });
    return note != std::begin(set.settings.namedMedia);
}

/// The device's numbers are in the options' order.
DWORD numberOfMedium(const CZVUiContext& sheet, std::u16string_view keyword) {
    // Needs sheet.papers, which callers have to check. A word that is no keyword, or one beyond
    // the device's list, gives 0.
    const std::vector<DWORD>& numbers = sheet.papers->mediaTypes;
    const auto place = sheet.options().indexOfKeyword(keyword, Feature::MediaType);
    return place && static_cast<std::size_t>(*place) < numbers.size()
               ? numbers[static_cast<std::size_t>(*place)]
               : 0;
}

/// The set's word for a size or a type, as it is now: types that people named are those of the noted names,
/// whatever place they have among the options. Nothing for what was deleted.
std::optional<std::u16string> wordNow(const CZVUiContext& sheet, const QuickSet& set, Feature feature,
                                      std::u16string word) {
    if (feature == Feature::MediaType && sheet.papers) {
        // The word leads to a number, the number to the noted name, and the name to the number
        // that it has today. If the word stood for 300 and the type of that name now has 302, at
        // place 6, the result is the keyword at place 6.
        const DWORD number = numberOfMedium(sheet, word);
        const auto now = currentNumber(set.settings, number, namedMedia(sheet));
        // The type was deleted, so there is no word for it, even if its old keyword now belongs to
        // something else.
        if (!now) return {};
        const std::vector<DWORD>& numbers = sheet.papers->mediaTypes;
        const auto place = static_cast<std::size_t>(std::ranges::find(numbers, *now) - numbers.begin());
        const auto keywords = sheet.options().keywords(Feature::MediaType);
        // The word stays when the number is unchanged, or when the new number has no keyword at
        // its place.
        if (*now != number && place < keywords.size()) word = keywords[place];
    }
    return isThere(sheet, feature, word) ? std::optional(std::move(word)) : std::nullopt;
}

/// Sizes, types and watermarks that people deleted since give way to what the printer started with, and so do
/// trays that have gone.
QuickSet withoutDeleted(const CZVUiContext& sheet, QuickSet set) {
    // Must come first: wordNow compares the marks that this makes. The set is a copy, so what the
    // caller keeps still has its names.
    const bool hasNames = noteNames(set);
    for (const Feature feature : {Feature::PaperSize, Feature::MediaType})
        for (SetOption& each : set.options) {
            if (featureNamed(each.feature) != feature) continue;
            const auto now = wordNow(sheet, set, feature, each.option);
            // The driver's word of today replaces the kept one even where the size or type still
            // exists, since its keyword may have changed.
            each.option = now ? *now : VGetInstallTimeOption(sheet, feature);
        }
    // The settings mention media by number as well, for instance for covers, and need the same
    // care as the options. The number of the type from installation stands in for deleted ones.
    if (hasNames && sheet.papers)
        followNamedMedia(set.settings, namedMedia(sheet),
                         numberOfMedium(sheet, VGetInstallTimeOption(sheet, Feature::MediaType)));
    replaceMissingSources(sheet, set.settings);
    WatermarkPool* const watermarks = sheet.watermarks;
    const auto isKnown = [&] { return watermarks->find(textIn(set.settings.watermark.name)).has_value(); };
    // The pool may have been read before the watermark was stored, so it is read once more before
    // the name is given up. Only then does the first entry take its place.
    if (watermarks && !isKnown()) watermarks->readAgain();
    if (watermarks && !isKnown())
        copyText(set.settings.watermark.name, textIn(watermarks->entries().front().watermark.name));
    return set;
}

void findOutputPaper(const CZVUiContext& sheet, PrivateDevmode& settings, const QuickSet& set) {
    // The number is the one that the set was stored with, so the set's fields must already have
    // been copied into `settings`. The name then finds the paper under whatever number it has now.
    const std::u16string* const name = set.option(numbered(kNameOfOutputPaper, settings.fitPaperSize));
    if (name && settings.fitToPaper)
        bringToPaper(settings, DevicePapers(sheet)->paperNamed(*name),
                     fieldOf(sheet.publicPart, &DEVMODEW::dmPaperSize));
}

void takeSettings(const CZVUiContext& sheet, PrivateDevmode& settings, const QuickSet& set,
                  const Locks& locks) {
    constexpr std::size_t kLongestJobText = 16;
    // Needed below, as the copy overwrites fields that have to stay as the sheet had them.
    const PrivateDevmode before = settings;
    copySetFields(settings, set.settings);
    findOutputPaper(sheet, settings, set);
    // The PIN on the sheet stays; applying a set doesn't replace it.
    settings.pin = before.pin;
    // Cuts both texts after 16 characters, however long the set has them.
    settings.userName[kLongestJobText] = settings.jobName[kLongestJobText] = 0;
    // As choosing the layout by hand leaves it.
    const bool canFill = settings.pagesPerSheetCode == 1 || settings.booklet;
    // One page per sheet without another paper gives 1, several pages without a booklet give 0
    // even with another paper. Only one page or a booklet that is brought to another paper keeps
    // what the set says.
    if (!canFill || !settings.fitToPaper) settings.scaleToFit = canFill;
    settings.largestWidth = settings.largestLength = 0;  // of the paper before
    settings.uncorrectedPhotos = 0;                      // else the options say it
    // After everything that was copied or derived, so that what the administrator holds has the
    // last word.
    locks.keep(settings);
    // Whether a job has a PIN belongs to how it is stored.
    if (locks.hold(u"JobRetentionModeChoice")) settings.pinRequired = before.pinRequired;
}

/// The settings decide about these, the driver's items follow.
void showLayout(CZVUiContext& sheet) {
    PrivateDevmode& settings = sheet.workingSettings;
    setOrientation(sheet, settings.orientation);
    // A set may come from a printer with more equipment. Two sides that can't be printed here are
    // given up before the driver's item is brought into line, or it would show them.
    if (!BIsDuplexUnitInstalled(sheet) && !BIsManualDuplexAvailable(sheet)) settings.duplex = DMDUP_SIMPLEX;
    BSyncDuplexItem(sheet);
    sheet.options().selectById(DMPUB_NUP, pagesPerSheetItem(settings));
    sheet.options().selectById(DMPUB_SCALE, settings.scalePercent);
    // Comes after the pages per sheet and the scale have reached the driver's items, and under the
    // locks, as it may change more than these.
    doWithinLocks(sheet, settleResizing);
    if (pdlOf(sheet) == kPostScript && !BIsMirrorPrintSupported(sheet))
        mirrorPages(sheet, settings.mirror != 0);
}

void measurePaper(CZVUiContext& sheet, const QuickSet& set) {
    const std::u16string* const measures = set.option(kMeasures);
    if (!measures) return;
    // In "2100x2970" the x is at 4, so the height is read from 5. Without an x the start is the
    // end of the text, and with an empty text it wraps round to 0; both leave a height of 0, and
    // nothing is asked for.
    const std::size_t length = std::min(measures->find(u'x'), measures->size() - 1) + 1;
    const int width = leadingNumber(*measures).value_or(0),
              height = leadingNumber(std::u16string_view(*measures).substr(length)).value_or(0);
    // The paper's measures in a DEVMODE are of type short, and this is the largest number that
    // fits.
    constexpr int kMost = 32767;
    if (width > 0 && height > 0 && width <= kMost && height <= kMost) askForMeasures(sheet, {width, height});
}

/// Stiff media have margins of their own.
void followMedium(CZVUiContext& sheet) {
    constexpr const WCHAR* kStiff[] = {u"RIGID_COATED_PAPER", u"RIGID_PHOTO", u"RIGID_PHOTO_RAG",
                                       u"RIGID_WATERCOLOR", u"RIGID_CANVAS"};
    ChangeableItems options = sheet.options();
    const auto medium = options.option(Feature::MediaType);
    // Printers without the feature for stiff media are left alone altogether, even with plain
    // paper.
    if (!medium || !options.find(Feature::RigidMediaMargins)) return;
    // The keywords are compared exactly, with upper and lower case. Plain paper needs something
    // only when the resolution conflicts with it; then the description's macro for the medium is
    // run.
    if (std::ranges::any_of(kStiff, [&](const WCHAR* each) { return *medium == each; }))
        options.select(Feature::MinimizeMargins, 0);
    else if (*medium == u"PLAIN" && isInConflict(options.find(Feature::Resolution)))
        runMacro(sheet, u"macro_MediaType");
}
}  // namespace

std::optional<std::u16string> optionNow(const CZVUiContext& sheet, const QuickSet& kept,
                                        std::u16string_view feature) {
    const std::u16string* const option = kept.option(feature);
    const auto known = featureNamed(feature);
    if (!option) return {};
    if (known != Feature::PaperSize && known != Feature::MediaType) return *option;
    // A copy, because noteNames takes the names out of the options and rewrites the marks, while
    // `kept` has to stay complete.
    QuickSet set = kept;
    noteNames(set);
    return wordNow(sheet, set, *known, *option);
}

void applySet(CZVUiContext& sheet, const QuickSet& kept) {
    const QuickSet set = withoutDeleted(sheet, kept);
    // Made before the first choice, so that it sees the settings as they were before the set
    // changed any.
    const Locks locks(sheet, sheet.workingSettings);
    // Margins that a banner or both sides put off don't come back.
    sheet.putOff = {};
    // Before the settings: whatever choosing changes in the fields that a set has is then
    // overwritten by takeSettings.
    for (const SetOption& each : set.options)
        if (isChosenBySets(each.feature) && !isLocked(locks, each.feature)) choose(sheet, each);
    // A copy and not a view, as takeSettings writes over the text that it would point to.
    const std::u16string watermark(textIn(sheet.workingSettings.watermark.name));
    takeSettings(sheet, sheet.workingSettings, set, locks);
    // A set has only its name.
    const std::u16string_view wanted = textIn(sheet.workingSettings.watermark.name);
    // Nothing is done for the same name. A name that the pool doesn't know gives no watermark.
    if (sheet.watermarks && wanted != watermark)
        putWatermark(sheet, sheet.watermarks->find(wanted).value_or(WatermarkPool::kNone));
    showLayout(sheet);
    // The set has the order for its own sides, which a lock may have replaced.
    if (hasBothSides(sheet) != hasBothSides(set.settings)) doWithinLocks(sheet, orderPagesForSides);
    followMedium(sheet);
    // Measures are a choice of paper too, so a lock on the size keeps them out.
    if (!locks.hold(paperFeature(sheet))) measurePaper(sheet, set);
    settleSettings(sheet);
    restoreRuleStates(sheet);
    rememberPapers(sheet);
}

std::vector<const OPTITEM*> lockedAgainst(const CZVUiContext& sheet, const QuickSet& set) {
    // The comparison works on a copy of the settings, and the sheet isn't changed. The items
    // returned are the driver's own and mustn't be freed.
    PrivateDevmode now = sheet.workingSettings;
    const Locks locks(sheet, now);
    const auto hasOption = [&](const OPTITEM& item, const SetOption& wanted) {
        // Two sides follow from the settings and not from the set's word, so only one side against
        // two counts, not the edge or the way of turning.
        if (item.DMPubID == DMPUB_DUPLEX) return hasBothSides(set.settings) == hasBothSides(now);
        return equalNoCase(sheet.options().option(wanted.feature).value_or(u""), wanted.option);
    };
    std::vector<const OPTITEM*> items;
    // Options for which the driver has no item are passed over, and so are locked ones that
    // already agree with the set.
    for (const SetOption& each : set.options)
        if (const OPTITEM* const item = sheet.options().find(each.feature);
            item && locks.hold(each.feature) && !hasOption(*item, each))
            items.push_back(item);
    return items;
}

// --- comparing

bool isChoice(const CZVUiContext& sheet, std::u16string_view feature) {
    constexpr Feature kFollowers[] = {Feature::StaplingOpposed, Feature::PrintOnBothSidesManually,
                                      Feature::ReportSymmetricMargins, Feature::ColorasGray};
    const auto known = featureNamed(feature);
    // What follows from other choices mustn't count, or a set would seem changed although nobody
    // touched it.
    if (!isChosenBySets(feature) || followsColourMatching(sheet, feature) ||
        (known && std::ranges::find(kFollowers, *known) != std::end(kFollowers)))
        return false;
    if (known == Feature::ColorMode) return pdlOf(sheet) == kPostScript;
    // The size of a poster says something only while there is a poster.
    if (known == Feature::PosterPrintingOption) return BGetPosterSelection(sheet).has_value();
    // Sheets with one side don't ask for the unit.
    return known != Feature::UseAutoDuplexUnit || (hasBothSides(sheet) && BIsDuplexUnitInstalled(sheet));
}

/// Without what nobody chose.
static PrivateDevmode choicesOf(const CZVUiContext& sheet, PrivateDevmode settings) {
    settings.pin = settings.manualTwoSided = settings.printQualityIndex = settings.imageShift.inInches = 0;
    settings.pantone = 0;        // as the driver's item is
    settings.documentScale = 0;  // as the paper is, and what pages are brought to
    // With no other paper, these only hold what was chosen before, and two sheets that print alike
    // would differ by it.
    if (!settings.fitToPaper)
        settings.fitPaperSize = settings.scaleToFit = settings.fitPaperManualTwoSided = 0;
    // The driver's items tell of the paper that all pages have.
    if (!settings.useDifferentPaper) settings.firstPage = settings.otherPages = settings.lastPage = {};
    // The pointers lead into the local copy, so clearing a cover leaves the caller's settings
    // alone. Details of a cover that is off don't count.
    for (const auto& [isOn, cover] : {std::pair{settings.backCoverOn, &settings.backCover},
                                      {settings.frontCoverOn, &settings.frontCover},
                                      {settings.backFeederCoverOn, &settings.backFeederCover},
                                      {settings.frontFeederCoverOn, &settings.frontFeederCover}})
        if (!isOn) *cover = {};
    if (!settings.customUserName) settings.userName[0] = 0;
    if (!settings.customJobName) settings.jobName[0] = 0;
    // Asks the sheet and not the settings at hand, so that both sides of a comparison lose the
    // same fields.
    if (!canStoreJobs(sheet.workingSettings)) {
        settings.unusedStorage = settings.pinRequired = settings.retentionMode = 0;
        settings.customUserName = settings.customJobName = settings.showJobId = settings.jobNameExists = 0;
        settings.userName[0] = settings.jobName[0] = 0;
    }
    const auto clearBehind = [](auto& text) {  // may lie what was typed before
        // Clears all behind the first zero, so that equal texts are equal in every character. A
        // text that fills its whole field has no zero and stays as it is.
        std::fill(std::find(std::begin(text), std::end(text), u'\0'), std::end(text), u'\0');
    };
    clearBehind(settings.userName);
    clearBehind(settings.jobName);
    clearBehind(settings.accountId);
    clearBehind(settings.watermark.name);
    const auto poster = BGetPosterSelection(sheet);
    const int tiles = poster ? posterTilesPerSide(*poster) : 0;
    // The tiles lie one after another: with 3 per side the first 9 count and the rest is cleared,
    // with no poster all are.
    std::fill(std::begin(settings.posterTiles) + tiles * tiles, std::end(settings.posterTiles), 0);
    return settings;
}

bool haveSameChoices(const CZVUiContext& sheet, const PrivateDevmode& one, const PrivateDevmode& other) {
    PrivateDevmode choices = choicesOf(sheet, one), others = choicesOf(sheet, other);
    // Whoever stored them may have another word for no watermark.
    const auto isNone = [&](const PrivateDevmode& settings) {
        return isNoneText(sheet.texts.get(), textIn(settings.watermark.name));
    };
    // Two different names that both mean no watermark are made equal, in the copies only. If just
    // one of them means none, the difference stays.
    if (textIn(choices.watermark.name) != textIn(others.watermark.name) && isNone(choices) && isNone(others))
        copyText(choices.watermark.name, textIn(others.watermark.name));
    return haveSameSetFields(choices, others);
}

bool hasSet(const CZVUiContext& sheet, const QuickSet& kept) {
    const QuickSet set = withoutDeleted(sheet, kept);
    PrivateDevmode wanted = sheet.workingSettings;
    const Locks locks(sheet, wanted);
    // Tries on a copy what applySet would do to the settings. A set that differs only in what is
    // locked thus counts as present, since applying it would change nothing there.
    takeSettings(sheet, wanted, set, locks);
    if (!haveSameChoices(sheet, wanted, sheet.workingSettings)) return false;
    // The order of pages comes twice, as the driver's word and as a number.
    const QuickSet now = setOfSheet(sheet, {});
    return std::ranges::all_of(set.options, [&](const SetOption& each) {
        // Looks through all pairs instead of the first of that name, because a feature may be
        // there twice: a set's numbered PageOrder has to find the numbered one.
        const auto isSame = [&](const SetOption& other) {
            return equalNoCase(other.feature, each.feature) && equalNoCase(other.option, each.option);
        };
        // An option also passes when the sheet has no such feature, when nobody chooses it or when
        // a lock holds it; applying the set couldn't change that.
        return !now.option(each.feature) || std::ranges::any_of(now.options, isSame) ||
               !isChoice(sheet, each.feature) || isLocked(locks, each.feature);
    });
}
