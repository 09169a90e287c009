/*
 * Lets several kinds of pages have paper of their own, although the driver has just one option for
 * the source and one for the medium. Each kind's paper is kept in the working settings. showPages
 * copies it into the driver's options and marks the kind in the Covers option; storeShownPaper
 * copies the driver's options back to the marked kind. A change in the driver's options must
 * therefore be stored before another kind is shown, or it is lost. Covers from the feeder differ:
 * their source is an option of a separate feature.
 */
#include "rules/paper/page_papers.h"

#include <algorithm>

#include "page_exceptions_call.h"
#include "printer/device_numbers.h"
#include "rules/document_options.h"
#include "rules/feature_questions.h"

namespace {
// A row without a switch stands for pages that every document has; the covers have one that says
// whether they are on. pagePaper relies on finding a row for each kind it is asked for.
// forEachPaper visits the kinds in this order.
constexpr PagePaper kPapers[] = {
    {PageKind::First, u"First_Page", &PrivateDevmode::firstPage},
    {PageKind::Other, u"Other_Pages", &PrivateDevmode::otherPages},
    {PageKind::Last, u"Last_Page", &PrivateDevmode::lastPage},
    {PageKind::BackCover, u"Back_Cover", &PrivateDevmode::backCover, &PrivateDevmode::backCoverOn},
    {PageKind::FrontCover, u"Front_Cover", &PrivateDevmode::frontCover, &PrivateDevmode::frontCoverOn},
    {PageKind::BackFeederCover, u"Back_Cover_from_Feeder", &PrivateDevmode::backFeederCover,
     &PrivateDevmode::backFeederCoverOn, Feature::Back_Cover_from_Feeder_InputBin},
    {PageKind::FrontFeederCover, u"Front_Cover_from_Feeder", &PrivateDevmode::frontFeederCover,
     &PrivateDevmode::frontFeederCoverOn, Feature::Front_Cover_from_Feeder_InputBin},
};

SourceAndMedia& paperOf(CZVUiContext& sheet, PageKind kind) {
    return sheet.workingSettings.*pagePaper(kind).paper;
}
bool isOn(const CZVUiContext& sheet, const PagePaper& cover) {
    // Also false for pages that have no switch. Whether pages take paper at all is for takePaper
    // to say.
    return cover.isOn && sheet.workingSettings.*cover.isOn;
}

// --- the driver's source and medium

void store(const CZVUiContext& sheet, BYTE id, std::int32_t& number) {
    const OPTITEM* const item = sheet.options().findById(id);
    if (!item || !sheet.papers) return;
    if (const auto listed = deviceNumber(*item, item->Sel, *sheet.papers))
        number = static_cast<std::int32_t>(*listed);
}
/// An option that the device doesn't list leaves the number as it is.
void storeDriversPaper(const CZVUiContext& sheet, SourceAndMedia& paper) {
    store(sheet, DMPUB_DEFSOURCE, paper.source);
    store(sheet, DMPUB_MEDIATYPE, paper.media);
}

std::optional<int> driversOption(const CZVUiContext& sheet, BYTE id, std::int32_t number) {
    const OPTITEM* const item = sheet.options().findById(id);
    if (!item || !sheet.papers) return {};
    return optionOf(*item, *sheet.papers, static_cast<DeviceNumber>(number));
}
void tellDriver(CZVUiContext& sheet, BYTE id, std::int32_t number) {
    const auto option = driversOption(sheet, id, number);
    // An option is found only where the item exists, so the item can be used here without another
    // test. What is selected already isn't selected again.
    if (option && *option != sheet.options().findById(id)->Sel) sheet.options().selectById(id, *option);
}
void tellDriver(CZVUiContext& sheet, const PagePaper& pages) {
    const SourceAndMedia& paper = sheet.workingSettings.*pages.paper;
    tellDriver(sheet, DMPUB_MEDIATYPE, paper.media);
    // For a feeder cover the stored source is the index of a feeder option and no device number,
    // so the driver gets the source of the other pages instead.
    tellDriver(sheet, DMPUB_DEFSOURCE, pages.feeder ? sheet.workingSettings.otherPages.source : paper.source);
}

/// Drivers may have features of their own for each kind of page: "Front_Cover_InputBin".
void tellFeatureOf(CZVUiContext& sheet, const PagePaper& pages, const WCHAR* what, BYTE id) {
    const std::u16string feature = std::u16string(pages.option) + what;
    const auto name = sheet.options().selectedName(id);
    OPTITEM* const item = sheet.options().find(feature);
    // The feature may order its options differently, so the choice is carried over by its shown
    // name. Without a name, or without an option of that name, it falls back to option 0.
    if (item && !(name && sheet.options().selectByName(item, *name))) sheet.options().select(feature, 0);
}

/// What the administrator decided for the document holds for all its pages, and for a cover: nobody could
/// change it.
void takeLocked(const CZVUiContext& sheet, SourceAndMedia& paper) {
    const SourceAndMedia& document = sheet.workingSettings.otherPages;
    const auto isLocked = [&](const WCHAR* name) {
        return sheet.core && BIsSettingLocked(sheet.core->hPrinter, name);
    };
    // Source and medium are locked separately, so one may be taken from the document while the
    // other stays.
    if (isLocked(u"InputBin")) paper.source = document.source;
    if (isLocked(u"MediaType")) paper.media = document.media;
}

void useFeeder(CZVUiContext& sheet, const PagePaper& cover) {
    // A reference, so that a corrected number is also kept in the settings.
    std::int32_t& option = (sheet.workingSettings.*cover.paper).source;
    const OPTITEM* const feeder = sheet.options().find(*cover.feeder);
    constexpr int kUsual = 2;
    const int last = feeder ? optionCount(*feeder) - 1 : 0;
    // Option 0 means no feeder, so a cover that is on needs 1 to the last. With four options, 0 or
    // 5 becomes 2; with two options it becomes 1; without the feature the result is 0.
    if (option < 1 || option > last) option = std::min(kUsual, last);
    sheet.options().select(*cover.feeder, option);
}
void useNoFeeders(CZVUiContext& sheet) {
    for (const PagePaper& pages : kPapers)
        if (pages.feeder) sheet.options().select(*pages.feeder, 0);
}
}  // namespace

std::span<const PagePaper> papersOfDocument() {
    return kPapers;
}
const PagePaper& pagePaper(PageKind kind) {
    return *std::find_if(std::begin(kPapers), std::end(kPapers),
                         [&](const PagePaper& pages) { return pages.kind == kind; });
}

/// Where the printer knows exceptions for single pages, those are edited elsewhere.
static bool hasPagePapers(const CZVUiContext& sheet) {
    return BIsDiffFirstPageAvailable(sheet) && !BHasPageExceptions(sheet) &&
           sheet.options().find(Feature::Covers);
}

bool canPagesDiffer(const CZVUiContext& sheet) {
    return sheet.workingSettings.spoolingMode == kAllLayoutFunctions && hasPagePapers(sheet);
}

void replaceMissingSources(const CZVUiContext& sheet, PrivateDevmode& settings) {
    // An empty list says nothing about the sources. Without this test, each of them would look
    // missing.
    if (!sheet.papers || sheet.papers->sources.empty()) return;
    const std::vector<WORD>& sources = sheet.papers->sources;
    for (const PagePaper& pages : kPapers) {
        std::int32_t& source = (settings.*pages.paper).source;
        // Feeder covers are left out because their number is an option's index, which has no place
        // among the device's sources.
        if (!pages.feeder && std::ranges::find(sources, source) == sources.end()) source = sources.front();
    }
}

void dropUnknownPagePapers(CZVUiContext& sheet) {
    for (PrivateDevmode* const settings : {sheet.storedSettings(), &sheet.workingSettings}) {
        if (!hasPagePapers(sheet)) settings->useDifferentPaper = 0;
        replaceMissingSources(sheet, *settings);
    }
}

bool havePagesOwnPaper(const CZVUiContext& sheet) {
    return sheet.workingSettings.useDifferentPaper && canPagesDiffer(sheet);
}

std::vector<PartEntry> pageEntries(const CZVUiContext& sheet) {
    std::vector<PartEntry> entries;
    const OPTITEM* const covers = sheet.options().find(Feature::Covers);
    const auto keywords = sheet.options().keywords(Feature::Covers);
    // The entry keeps the driver's index, so the places in the finished list can differ from it
    // once options are left out.
    for (int i = 0; covers && i < optionCount(*covers) && i < static_cast<int>(keywords.size()); ++i) {
        const auto* const pages =
            std::find_if(std::begin(kPapers), std::end(kPapers), [&](const PagePaper& row) {
                return equalNoCase(row.option, keywords[static_cast<std::size_t>(i)]);
            });
        if (pages == std::end(kPapers) ||
            optionAt(*covers, i)->Flags & (OPTPF_HIDE | OPTPF_OVERLAY_WARNING_ICON))
            continue;
        // A booklet's last page lies inside, and its cover goes round.
        const bool isAtEnd = pages->kind == PageKind::Last || pages->kind == PageKind::BackCover ||
                             pages->kind == PageKind::BackFeederCover;
        // A cover that is on already stays listed in a booklet, so that it can still be switched
        // off. The last page has no switch and is always left out there.
        if (!sheet.workingSettings.booklet || !isAtEnd || isOn(sheet, *pages)) entries.push_back({i, pages});
    }
    return entries;
}

// The Covers option is the only record of which kind is shown. If pages have no paper of their
// own, or the option isn't one of the known rows, the answer is the other pages.
const PagePaper& shownPages(const CZVUiContext& sheet) {
    const auto option = havePagesOwnPaper(sheet) ? sheet.options().option(Feature::Covers) : std::nullopt;
    for (const PagePaper& pages : kPapers)
        if (option && equalNoCase(pages.option, *option)) return pages;
    return pagePaper(PageKind::Other);
}

bool takePaper(const CZVUiContext& sheet, const PagePaper& pages) {
    return !pages.isOn || isOn(sheet, pages);
}

bool hasMark(const CZVUiContext& sheet, const PagePaper& pages) {
    // A cover is marked when it is on, and other pages when their source or medium differs from
    // the base paper.
    if (pages.isOn) return isOn(sheet, pages);
    const SourceAndMedia &paper = sheet.workingSettings.*pages.paper,
                         &usual = sheet.workingSettings.coverBase;
    return paper.source != usual.source || paper.media != usual.media;
}

void letPagesDiffer(CZVUiContext& sheet, bool differ) {
    PrivateDevmode& settings = sheet.workingSettings;
    if (differ) {
        // What the driver has selected now becomes the starting point for the other, first and
        // last pages alike, so at first they differ in nothing.
        storeDriversPaper(sheet, settings.otherPages);
        settings.firstPage = settings.lastPage = settings.otherPages;
        settings.useDifferentPaper = 1;
        for (const PagePaper& pages : kPapers)
            if (pages.feeder && isOn(sheet, pages)) useFeeder(sheet, pages);
        // No kind is asked for, so the usual starting entry is shown.
        return showPagesAgain(sheet, {});
    }
    // On the way back the first page's paper becomes the whole document's. Locked values are read
    // from the other pages, so this must come before those are overwritten below.
    takeLocked(sheet, settings.firstPage);
    settings.backCover = settings.frontCover = settings.coverBase;
    // Only the medium is reset: the source of these covers is a feeder option, which isn't
    // interchangeable with the base paper's source.
    settings.backFeederCover.media = settings.frontFeederCover.media = settings.coverBase.media;
    settings.otherPages = settings.lastPage = settings.firstPage;
    useNoFeeders(sheet);
    // The other pages hold the first page's paper by now, so this hands it to the driver.
    showPages(sheet, PageKind::Other);
    settings.useDifferentPaper = 0;
}

// Overwrites the driver's source and medium. Changes to them that are still wanted have to be
// stored first.
void showPages(CZVUiContext& sheet, PageKind kind) {
    const PagePaper& pages = pagePaper(kind);
    sheet.options().select(Feature::Covers, std::u16string_view(pages.option));
    tellDriver(sheet, pages);
}

// Returns to the wanted kind if it is still listed, and otherwise to a starting entry that depends
// on the length of the list: six or seven entries start at the third, five at the second, fewer at
// the first. An empty list changes nothing.
void showPagesAgain(CZVUiContext& sheet, std::optional<PageKind> kind) {
    const auto entries = pageEntries(sheet);
    if (entries.empty()) return;
    // The first page, behind the front covers that there are.
    const std::size_t start = entries.size() > 5 ? 2 : entries.size() == 5 ? 1 : 0;
    const auto same = std::ranges::find_if(
        entries, [&](const PartEntry& entry) { return kind && entry.pages->kind == *kind; });
    showPages(sheet, same == entries.end() ? entries[start].pages->kind : same->pages->kind);
}

/// Nothing where the driver has it already.
static std::optional<int> documentsOption(const CZVUiContext& sheet, BYTE id, std::int32_t number) {
    return shownPages(sheet).kind == PageKind::Other ? std::nullopt : driversOption(sheet, id, number);
}

// Tries the paper of the other pages while another kind is shown, without touching the stored
// papers. While the other pages are shown themselves, there is no option to try.
DocumentsPaper::DocumentsPaper(const CZVUiContext& sheet)
    : source(sheet.options(), sheet.options().findById(DMPUB_DEFSOURCE),
             documentsOption(sheet, DMPUB_DEFSOURCE, sheet.workingSettings.otherPages.source)),
      type(sheet.options(), sheet.options().findById(DMPUB_MEDIATYPE),
           documentsOption(sheet, DMPUB_MEDIATYPE, sheet.workingSettings.otherPages.media)) {}

void forEachPaper(CZVUiContext& sheet, const std::function<void()>& act) {
    const auto chosen = [&] {
        return std::pair(sheet.options().selectedName(DMPUB_DEFSOURCE),
                         sheet.options().selectedName(DMPUB_MEDIATYPE));
    };
    const bool differ = havePagesOwnPaper(sheet);
    // Read before the loop, because showPages changes the option that this answer comes from.
    const PageKind shown = shownPages(sheet).kind;
    if (differ) storeShownPaper(sheet);  // macros may have changed it
    for (const PagePaper& pages : kPapers) {
        // Without different papers the action runs once, for the document. Otherwise covers that
        // are off are passed over, and so are those from the feeder, whose source the driver's
        // option doesn't hold.
        if (differ ? pages.feeder || !takePaper(sheet, pages) : pages.kind != PageKind::Other) continue;
        if (differ) showPages(sheet, pages.kind);
        const auto before = chosen();
        act();
        // Storing only after a real change keeps the settings as they are where the action did
        // nothing. It has to happen before the next kind is shown, which replaces the driver's
        // options.
        if (chosen() != before) storeShownPaper(sheet);
    }
    if (differ) showPages(sheet, shown);
}

void addCover(CZVUiContext& sheet, PageKind kind, bool add) {
    const PagePaper& cover = pagePaper(kind);
    if (!cover.isOn || !havePagesOwnPaper(sheet)) return;
    sheet.workingSettings.*cover.isOn = add;
    if (add && !cover.feeder) takeLocked(sheet, sheet.workingSettings.*cover.paper);
    if (add && cover.feeder) return useFeeder(sheet, cover);
    // The driver's feature goes back to option 0, but the cover's paper stays in the settings, so
    // adding the cover again finds it there.
    if (!add) sheet.options().select(std::u16string(cover.option) + u"_InputBin", 0);
}

// Covers isn't touched, so the same kind stays shown with the document's paper selected. The
// kind's own record changes only with the next storeShownPaper, which forEachPaper calls after
// such a change.
void useDocumentsPaper(CZVUiContext& sheet) {
    tellDriver(sheet, pagePaper(PageKind::Other));
}

void storeShownPaper(CZVUiContext& sheet) {
    if (!havePagesOwnPaper(sheet)) {
        storeDriversPaper(sheet, sheet.workingSettings.otherPages);
        // Without different papers the first and last pages follow the document, so that no older
        // choice remains in them.
        paperOf(sheet, PageKind::First) = paperOf(sheet, PageKind::Last) = sheet.workingSettings.otherPages;
        return;
    }
    const PagePaper& pages = shownPages(sheet);
    // The driver's options don't describe a feeder cover, nor a cover that is off, so storing them
    // would spoil that cover's record.
    if (pages.feeder || !takePaper(sheet, pages)) return;
    storeDriversPaper(sheet, sheet.workingSettings.*pages.paper);
    tellFeatureOf(sheet, pages, u"_InputBin", DMPUB_DEFSOURCE);
    tellFeatureOf(sheet, pages, u"_MediaType", DMPUB_MEDIATYPE);
}

// The option is an index in the cover's feeder feature. It is stored first and then put into range
// by useFeeder, so 0 doesn't switch the cover off: with three options or more it becomes 2.
void chooseFeeder(CZVUiContext& sheet, PageKind kind, int option) {
    const PagePaper& cover = pagePaper(kind);
    if (!cover.feeder) return;
    (sheet.workingSettings.*cover.paper).source = option;
    useFeeder(sheet, cover);
}

void leavePagePapers(CZVUiContext& sheet) {
    PrivateDevmode& settings = sheet.workingSettings;
    // Leaves the driver's source and medium at the document's paper, whichever kind was shown
    // last.
    if (havePagesOwnPaper(sheet)) showPages(sheet, PageKind::Other);
    if (!settings.useDifferentPaper) useNoFeeders(sheet);
    if (settings.booklet) settings.backCoverOn = 0;
}

bool havePapersChanged(const CZVUiContext& sheet) {
    const PrivateDevmode &now = sheet.workingSettings, *const before = sheet.storedSettings();
    const auto hasItemChanged = [&](BYTE id) {
        const OPTITEM* const item = sheet.options().findById(id);
        return item && hasChanged(sheet, *item);
    };
    // With papers of their own, merely showing another kind changes these two items, so they tell
    // something only without them.
    if (!havePagesOwnPaper(sheet) && (hasItemChanged(DMPUB_DEFSOURCE) || hasItemChanged(DMPUB_MEDIATYPE)))
        return true;
    // Papers are compared only while the switch is on now: values left over from earlier don't
    // count as a change. Turning the switch on or off counts by itself.
    return before && (now.useDifferentPaper != before->useDifferentPaper ||
                      (now.useDifferentPaper && std::ranges::any_of(kPapers, [&](const PagePaper& pages) {
                           const SourceAndMedia &paper = now.*pages.paper, &old = before->*pages.paper;
                           // For a cover, being switched on or off counts as well, even with the
                           // same paper.
                           return paper.source != old.source || paper.media != old.media ||
                                  (pages.isOn && now.*pages.isOn != before->*pages.isOn);
                       })));
}

PrintedCovers printedCovers(const CZVUiContext& sheet) {
    const PrivateDevmode& settings = sheet.workingSettings;
    // The two ways of having covers aren't mixed: with papers of their own the switches answer,
    // and the exceptions aren't asked.
    if (havePagesOwnPaper(sheet))
        return {.frontFeeder = settings.frontFeederCoverOn != 0,
                .front = settings.frontCoverOn != 0,
                .back = settings.backCoverOn != 0,
                .backFeeder = settings.backFeederCoverOn != 0};
    constexpr int kFront = 1, kBack = 2, kBoth = 4;
    if (!BHasPageExceptions(sheet) || !(settings.pageExceptions.inUse & kCoverInsertion)) return {};
    // The value is tested bit by bit: 1 gives a front cover, 2 a back cover, 4 both, and so does
    // 3. Covers from the feeder stay off on this path.
    const int covers = settings.pageExceptions.covers;
    return {.front = (covers & (kFront | kBoth)) != 0, .back = (covers & (kBack | kBoth)) != 0};
}
