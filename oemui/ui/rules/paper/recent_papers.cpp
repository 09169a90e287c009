/*
 * Keeps the latest paper sizes and media types in fixed arrays of the working settings, and turns
 * them back into option places for the short lists. Each update reads the array into a vector,
 * drops entries whose option is gone, puts the present choice at the newest end and writes the
 * whole array back. Sizes are stored newest first, as numbers, while types are stored newest last,
 * as names cut to the length of their array. Reading a list changes nothing, so a choice is kept
 * only once an update has run.
 */
#include "rules/paper/recent_papers.h"

#include <algorithm>

#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "rules/paper/paper_rules.h"
#include "rules/setup/install_time.h"

namespace {
/// The places that the settings have, as far as this printer uses them.
template <class Place, std::size_t N>
std::span<Place> inUse(Place (&places)[N], int count) {
    // A count of 0 or less still gives one place and a count above N gives N, so callers get a
    // span that isn't empty and stays inside the array.
    return std::span(places).first(static_cast<std::size_t>(std::clamp(count, 1, static_cast<int>(N))));
}
auto sizePlaces(auto& settings, const CZVUiContext& sheet) {
    return inUse(settings.recentPaperSizes, IGetRecentPaperSizeCount(sheet));
}
auto mediaPlaces(auto& settings, const CZVUiContext& sheet) {
    return inUse(settings.recentMedia, IGetNklMediaTypeTreeviewCount(sheet));
}

// --- sizes

/// Sizes that people named go by their names, since their places move. These numbers are no places.
constexpr LONG kNamedSizes = 0x40000000;
LONG markOfSize(const OPTITEM& papers, LONG place) {
    // The remainder fits below bit 30, which is then set: a hash of 0x40000005 leaves 5 and
    // becomes 0x40000005. The place must be that of an existing option.
    return static_cast<LONG>(markOfForm(textAt(nameOf(*optionAt(papers, place)))) % kNamedSizes) |
           kNamedSizes;
}
LONG keptSize(const CZVUiContext& sheet, const OPTITEM& papers, LONG place) {
    const bool isNamed = isUsersForm(sheet, textAt(nameOf(*optionAt(papers, place))));
    return isNamed ? markOfSize(papers, place) : place;
}
/// The places of those that are still there.
std::vector<LONG> placesOf(const OPTITEM& papers, std::span<const std::int32_t> kept) {
    std::vector<LONG> places;
    for (LONG size : kept) {
        // A mark is swapped for the place whose name gives it; size then falls below kNamedSizes,
        // which ends the search. A mark that matches nothing stays too large for a place and is
        // dropped, like the -1 of an unused entry.
        for (LONG place = 0; size >= kNamedSizes && place < optionCount(papers); ++place)
            if (markOfSize(papers, place) == size) size = place;
        if (optionAt(papers, size)) places.push_back(size);
    }
    return places;
}

/// Others than wide printers always offer the size that they started with.
std::optional<LONG> lastingSize(const CZVUiContext& sheet) {
    if (BIsPlotvanePrinter(sheet)) return {};
    const std::u16string size = VGetInstallTimeOption(sheet, Feature::PaperSize);
    return size.empty() ? std::nullopt : paperOfWord(sheet, size);
}

std::vector<LONG> defaultSizes(const CZVUiContext& sheet, std::size_t most) {
    std::vector<LONG> sizes;
    std::vector<std::u16string> keywords, others;
    if (!sheet.description || !sheet.description->groupLists(u"ZVDefaultPaperSize", keywords, others))
        return sizes;
    const auto wanted = VGetNklPaperSizeTreeviewSize(sheet);
    // The description may lower the limit but not raise it, and a negative number counts as 0.
    // With 5 places and a wish for 3, the loop stops after three sizes that this printer has, as
    // unknown keywords use up nothing.
    if (wanted) most = std::min(most, static_cast<std::size_t>(std::max(0, wanted->first)));
    for (const std::u16string& keyword : keywords) {
        if (sizes.size() >= most) break;
        if (const auto size = sheet.options().indexOfKeyword(keyword, Feature::PaperSize))
            sizes.push_back(*size);
    }
    return sizes;
}

// --- types

/// As the settings keep it.
std::u16string_view keptName(std::u16string_view name) {
    // The last character of the array is left for the terminator. Whatever is compared with a kept
    // name has to be cut the same way, or a long name would look deleted.
    return name.substr(0, std::size(PrivateDevmode{}.recentMedia[0]) - 1);
}

/// Not one that was deleted since, or chosen by somebody who spoke another language.
bool isOffered(const CZVUiContext& sheet, const OPTITEM& media, std::u16string_view kept) {
    return std::ranges::any_of(sheet.options().names(media),
                               [&](const std::u16string& name) { return keptName(name) == kept; });
}

std::vector<std::u16string> firstMediaTypes(const CZVUiContext& sheet, const OPTITEM& media,
                                            std::size_t most) {
    if (!BIsPlotvanePrinter(sheet)) return {};
    std::vector<std::u16string> names = sheet.options().names(media);
    names.resize(std::min(names.size(), most));
    return names;
}
}  // namespace

bool isChosenFromTree(const CZVUiContext& sheet, BYTE item) {
    if (!sheet.description || !sheet.description->isLoaded()) return false;
    return (item == DMPUB_FORMNAME && BIsPaperSizeTreeviewPopup(sheet)) ||
           (item == DMPUB_MEDIATYPE && BIsMediaTypeTreeviewPopupInstalled(sheet));
}

void VUpdateRecentPaperSizes(CZVUiContext& sheet) {
    const OPTITEM* const papers = sheet.options().findById(DMPUB_FORMNAME);
    if (!papers || !isChosenFromTree(sheet, DMPUB_FORMNAME)) return;
    const auto places = sizePlaces(sheet.workingSettings, sheet);
    std::vector<LONG> sizes = placesOf(*papers, places);
    if (sizes.empty()) sizes = defaultSizes(sheet, places.size());
    // Without a lasting size this comparison is true and the choice is noted. The lasting size
    // itself takes no place, because recentPaperSizes adds it anyway. With 3 places that hold 4,
    // 7, 9, choosing 7 gives 7, 4, 9 and choosing 2 gives 2, 4, 7.
    if (papers->Sel != lastingSize(sheet)) {
        std::erase(sizes, papers->Sel);
        sizes.insert(sizes.begin(), papers->Sel);
    }
    sizes.resize(places.size(), -1);
    // Places become marks only now, since the steps above compare places; -1 passes through as an
    // unused entry.
    std::ranges::transform(sizes, places.begin(),
                           [&](LONG size) { return size < 0 ? size : keptSize(sheet, *papers, size); });
}

std::vector<LONG> recentPaperSizes(const CZVUiContext& sheet) {
    const OPTITEM* const papers = sheet.options().findById(DMPUB_FORMNAME);
    if (!papers) return {};
    std::vector<LONG> sizes;
    const auto add = [&](LONG size) {
        if (!std::ranges::count(sizes, size)) sizes.push_back(size);
    };
    // The lasting size comes first, then the kept ones from newest to oldest. The present choice
    // is added last, in case no update has noted it yet; if it is listed already, it stays where
    // it is.
    if (const auto lasting = lastingSize(sheet)) add(*lasting);
    std::ranges::for_each(placesOf(*papers, sizePlaces(sheet.workingSettings, sheet)), add);
    add(papers->Sel);
    return sizes;
}

void VRememberMediaType(CZVUiContext& sheet, std::u16string_view chosen) {
    const OPTITEM* const media = sheet.options().findById(DMPUB_MEDIATYPE);
    if (!media || chosen.empty() || !isChosenFromTree(sheet, DMPUB_MEDIATYPE)) return;
    const auto places = mediaPlaces(sheet.workingSettings, sheet);
    std::vector<std::u16string> names;
    for (const auto& place : places)
        if (*place && isOffered(sheet, *media, textIn(place))) names.emplace_back(textIn(place));
    if (names.empty()) names = firstMediaTypes(sheet, *media, places.size());

    const std::u16string name(keptName(chosen));
    std::erase(names, name);
    names.push_back(name);
    // The oldest name is in front and makes room: with 3 places, A, B, C and a new D become B, C,
    // D, while choosing A again gives B, C, A. One removal is enough, since only one name was
    // added to a list that fitted.
    if (names.size() > places.size()) names.erase(names.begin());
    for (std::size_t i = 0; i < places.size(); ++i) copyText(places[i], i < names.size() ? names[i] : u"");
}

void rememberPapers(CZVUiContext& sheet) {
    VUpdateRecentPaperSizes(sheet);
    // With nothing selected the name is empty, and the call returns without touching the settings.
    VRememberMediaType(sheet, sheet.options().selectedName(DMPUB_MEDIATYPE).value_or(u""));
}

std::vector<LONG> recentMediaTypes(const CZVUiContext& sheet) {
    const OPTITEM* const media = sheet.options().findById(DMPUB_MEDIATYPE);
    std::vector<LONG> types;
    for (LONG type = 0; media && type < optionCount(*media); ++type) {
        const OPTPARAM* const option = optionAt(*media, type);
        const WCHAR* const name = option ? nameOf(*option) : nullptr;
        // The name may be null here, so it is tested before isThis gets to run. The result follows
        // the order of the options, not that in which the types were chosen.
        const auto isThis = [&](const auto& kept) { return *kept && textIn(kept) == keptName(name); };
        if (name &&
            (type == media->Sel || std::ranges::any_of(mediaPlaces(sheet.workingSettings, sheet), isThis)))
            types.push_back(type);
    }
    return types;
}
