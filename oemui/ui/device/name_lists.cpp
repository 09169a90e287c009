/*
 * Handles the names that a device gives its paper types and output bins, and keeps chosen paper
 * types in step with them. storeDeviceNames turns cached answers into shared lists, which
 * namesAtDevice reads back. usersMedia adds people's own papers, and namedMedia pairs the names
 * with the numbers of the driver's options. followNamedMedia uses these pairs to renumber a chosen
 * type after the names have moved. Since names and options are matched by position, blank names
 * are kept as placeholders.
 */
#include "device/name_lists.h"

#include <algorithm>

#include "device/shared_answers.h"
#include "devmode_view.h"
#include "printer/paper_list_store.h"
#include "rules/feature_questions.h"
#include "settings/custom_media.h"
#include "settings/named_media.h"
#include "spooler_query.h"
#include "text.h"

namespace {
// Both ends belong to the range.
struct Range {
    int first, last;
};

/// "13-26", as the option of a feature. A missing number keeps the usual one.
std::optional<Range> rangeOf(const OptionItems& options, Feature feature, Range usual) {
    const auto option = options.option(feature);
    if (!option) return {};
    const std::size_t dash = std::min(option->find(u'-'), option->size());
    const auto number = [&](std::u16string_view text, int otherwise) {
        // The upper limit of 64 matters to listedNames, which looks up each number as a bit in a
        // 64-bit value.
        return std::clamp(leadingNumber(text).value_or(otherwise), 0, 64);
    };
    // With the usual 13 to 26, "20" gives 20 to 26 and "-30" gives 13 to 30. A lone "30" meets the
    // usual 26, and the ends are swapped to 26 to 30.
    const int first = number(std::u16string_view(*option).substr(0, dash), usual.first);
    const int last = dash == option->size()
                         ? usual.last
                         : number(std::u16string_view(*option).substr(dash + 1), usual.last);
    return Range{std::min(first, last), std::max(first, last)};
}

struct NameList {
    const WCHAR* value;     // in the cache
    const WCHAR* question;  // with the number of each name
    // The first limit counts real names, not the blanks between them; the second cuts each name.
    std::size_t mostNames, mostCharacters;
};

/// Each name stays at its number: the driver's options are counted like the device's.
std::vector<std::u16string> listedNames(const AnswerCache& cache, const NameList& list, Range range,
                                        std::optional<std::uint64_t> named) {
    std::vector<std::u16string> names;
    std::size_t last = 0, found = 0;
    for (int number = range.first; number <= range.last && found < list.mostNames; ++number) {
        // Bit 0 stands for number 1, so number 13 is looked up in bit 12. Number 0 has no bit, and
        // testing for it first avoids a negative shift. Without the bits, each number in the range
        // is tried.
        const bool counts = !named || (number >= 1 && *named >> (number - 1) & 1);
        const auto name = counts ? cache.text(formatText(list.question, {number})) : std::nullopt;
        names.push_back(name && !isBlank(*name) ? name->substr(0, list.mostCharacters) : u" ");
        if (isBlank(names.back())) continue;
        // Remembers the length up to the latest real name, so that resize drops only the blanks
        // behind it: "A", blank, "B", blank keeps three entries. A list without any name becomes
        // empty.
        last = names.size();
        ++found;
    }
    names.resize(last);
    return names;
}

/// One bit for each paper type that has a name, the last byte first. Nothing when the device doesn't tell.
std::optional<std::uint64_t> namedMedia(const AnswerCache& cache) {
    const auto answer = cache.stored(u"MEDIA-NAMES-AVAILABLE");
    // More than eight bytes wouldn't fit into the bits, so such an answer is treated like none.
    if (!answer || answer->bytes.size() > sizeof(std::uint64_t)) return {};
    std::uint64_t bits = 0;
    // The bytes 01 00 become 256, which is bit 8 and thus paper type 9.
    for (const BYTE byte : answer->bytes) bits = bits << 8 | byte;
    // No bit at all counts as not told; otherwise listedNames would leave out every name.
    return bits ? std::optional(bits) : std::nullopt;
}
}  // namespace

std::vector<std::u16string> namesAtDevice(HANDLE printer, const WCHAR* list) {
    const auto names = sharedAnswer(printer, list);
    return names ? names->texts() : std::vector<std::u16string>();
}

std::vector<std::u16string> usersMedia(HANDLE printer) {
    auto names = namesAtDevice(printer, kUserMedia);
    // The device's names must stay in front, because namedMedia hands out the places in this
    // order.
    std::ranges::copy(usersPapers(printer), std::back_inserter(names));
    return names;
}

std::vector<ListedName> namedMedia(HANDLE printer) {
    const auto options = cachedMedia(printer).value_or(std::vector<ListedName>());
    const auto users = usersMedia(printer);
    auto next = users.begin();
    std::vector<ListedName> named;
    for (const ListedName& option : options) {
        // Options named by a single space are places for names. A blank name uses up its place
        // without an entry: the places 300, 301 and 302 with "A", blank and "B" give A 300 and B
        // 302.
        if (option.name != u" " || next == users.end()) continue;
        if (!isBlank(*next)) named.push_back({*next, option.number});
        ++next;
    }
    // Drivers that take those of all printers list them last, before what they are made of.
    constexpr std::size_t kBases = 10, kPlaces = CustomMediaList::kMost + kBases;
    // Counted from the end, the first own type lies kPlaces before it, and the last ten options
    // are left to the bases. A shorter list is skipped, which also keeps the index below from
    // falling under zero.
    const auto own = options.size() > kPlaces ? CustomMediaList::read() : std::nullopt;
    for (std::size_t i = 0; own && i < own->media().size(); ++i)
        named.push_back({own->media()[i].name, options[options.size() - kPlaces + i].number});
    return named;
}

/// What the printer starts with. That may be a type that was deleted as well.
static DWORD usualMedium(HANDLE printer, const PrivateDevmode& settings, std::span<const ListedName> named) {
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    const DEVMODEW* const devmode = information ? information->pDevMode : nullptr;
    const PrivateDevmode* const usual = settingsBlockOf(devmode);
    // The number in the printer's defaults may be older than the present names, so it is
    // translated as well. If the block isn't current or the type can't be found, the plain medium
    // of the given settings is used.
    const auto medium = isCurrentBlock(usual)
                            ? currentNumber(*usual, fieldOf(devmode, &DEVMODEW::dmMediaType), named)
                            : std::nullopt;
    return medium.value_or(static_cast<DWORD>(settings.plainMedia));
}

void followNamedMedia(const OEMDMPARAM& parameters) {
    constexpr DWORD kMediaSources = 1000;  // a source above it stands for the paper type above it
    auto* const settings = static_cast<PrivateDevmode*>(parameters.pOEMDMOut);
    // A function instead of a value, because the loop below changes the field and the last step
    // needs the new number.
    const auto chosen = [&] { return fieldOf(parameters.pPublicDMOut, &DEVMODEW::dmMediaType); };
    // Below DMMEDIA_USER, and without a remembered name in the settings, no number can have moved.
    if (!settings ||
        (chosen() < DMMEDIA_USER && std::ranges::none_of(settings->namedMedia, &NamedMedium::name)))
        return;
    const auto named = namedMedia(parameters.hPrinter);
    // Nobody may have asked the device for its names yet.
    if (named.empty() && !hasPaperList(parameters.hPrinter)) return;
    const DWORD usual = usualMedium(parameters.hPrinter, *settings, named);
    for (DEVMODEW* const devmode : {parameters.pPublicDMIn, parameters.pPublicDMOut}) {
        // The old number is kept for the comparison with the source: if type 300 becomes 302,
        // source 1300 becomes 1302. Sources that don't stand for this type stay.
        const DWORD before = fieldOf(devmode, &DEVMODEW::dmMediaType);
        const DWORD medium = currentNumber(*settings, before, named).value_or(usual);
        setField(devmode, &DEVMODEW::dmMediaType, medium);
        if (static_cast<DWORD>(fieldOf(devmode, &DEVMODEW::dmDefaultSource)) == before + kMediaSources)
            setField(devmode, &DEVMODEW::dmDefaultSource, static_cast<SHORT>(medium + kMediaSources));
    }
    // Both DEVMODEs are translated first, since currentNumber needs the settings as they were when
    // the type was chosen.
    followNamedMedia(*settings, named, usual);
    noteNamedMedium(*settings, chosen(), named);
}

void storeDeviceNames(const OptionItems& options, HANDLE printer) {
    constexpr NameList kMedia = {kUserMedia, u"MEDIA%d-NAME", 12, 63};
    constexpr NameList kBins = {kOutputBins, u"prtOutputName%d", 14, 17};
    const AnswerCache cache(printer);
    const auto store = [&](const NameList& list, const std::vector<std::u16string>& names) {
        // An empty list is passed on as no answer at all, not as a value without names.
        shareAnswer(printer, list.value, names.empty() ? std::nullopt : std::optional(valueOf(names)));
    };
    // Without the range option the driver has no such list, and the shared value isn't touched.
    if (const auto range = rangeOf(options, Feature::MediaPMLRange, {13, 26}))
        store(kMedia, listedNames(cache, kMedia, *range, namedMedia(cache)));
    // Without a mailbox the list is emptied on purpose, so that names of bins that are gone don't
    // remain.
    if (const auto range = rangeOf(options, Feature::OutputBinPMLRange, {1, 14}))
        store(kBins,
              hasMailbox(options) ? listedNames(cache, kBins, *range, {}) : std::vector<std::u16string>());
}

bool isOtherList(const std::vector<std::u16string>& before, const std::vector<std::u16string>& now) {
    // Order and length count, case doesn't: "A", "B" differs from "B", "A" and from "A" alone, but
    // not from "a", "b".
    return !std::equal(before.begin(), before.end(), now.begin(), now.end(), equalNoCase);
}
