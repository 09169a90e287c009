/*
 * Converts between the driver's settings and a DEVMODE, in both directions. Writing fills the
 * public fields and then the core's part, which starts at dmSize and is followed by the plug-in's
 * bytes. Reading goes the other way round: the core's part first restores the settings as they
 * were when it was written, then these are written into a scratch DEVMODE, and public fields that
 * differ from it count as changed by a program. Paper and resolution need rules of their own,
 * because several public fields describe one choice.
 */
#include "drivercore/devmode.h"

#include <compstui.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <set>

#include "common/form_size.h"
#include "kernel/text.h"

namespace platform::drivercore {
namespace {

constexpr WORD kDriverVersion = 0x0601;
constexpr LONG kMicrometresPerTenth = 100;  // DEVMODEs measure in tenths of a millimetre

// The core's own part. Choices are kept by name, so that they survive another version of the description.
#pragma pack(push, 1)
struct CorePart {
    std::uint32_t signature;
    // Readers find the plug-in's part by this size, so it has to cover the header and the choices
    // exactly.
    std::uint32_t bytes;  // of this part, with its choices
    // Choices and custom measures of a part with another version are ignored, while its size still
    // leads to the plug-in's part.
    std::uint32_t version;
    std::uint32_t customWidth;  // micrometres
    std::uint32_t customLength;
    std::uint32_t count;
};
struct StoredChoice {
    std::uint32_t feature;  // hashes of the keywords
    std::uint32_t option;
};
#pragma pack(pop)
static_assert(sizeof(CorePart) == 24 && sizeof(StoredChoice) == 8);
constexpr std::uint32_t kVersion = 1;

/// Plug-ins tell the kinds of drivers apart by these.
std::uint32_t signatureOf(const Description& description) {
    // Copying the characters keeps their order in memory, whatever the byte order of the machine.
    std::uint32_t signature;
    std::memcpy(&signature, description.postScript ? "PRIV" : "CORE", sizeof(signature));
    return signature;
}
bool isSignature(std::uint32_t signature) {
    return std::memcmp(&signature, "PRIV", 4) == 0 || std::memcmp(&signature, "CORE", 4) == 0;
}

// This is 32-bit FNV-1a. Its results are stored in DEVMODEs, so a change here would make the
// stored choices unrecognisable. The cast keeps characters above 0x7F from being extended with
// sign bits.
std::uint32_t hashOf(std::string_view text) {
    std::uint32_t hash = 2166136261u;
    for (const char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    return hash;
}

/// The core's part and its choices, checked against the sizes of the block; nothing when there is none.
struct CoreView {
    CorePart part{};
    std::vector<StoredChoice> choices;
    std::size_t offset = 0;
};
// Relies on dmSize and dmDriverExtra to describe memory that can be read; what the part says of
// itself is checked against them. The header is copied out because dmSize needn't leave it
// aligned.
bool findCorePart(const DEVMODEW& devmode, CoreView& view) {
    const unsigned char* bytes = reinterpret_cast<const unsigned char*>(&devmode);
    view.offset = devmode.dmSize;
    if (devmode.dmDriverExtra < sizeof(CorePart)) return false;
    std::memcpy(&view.part, bytes + view.offset, sizeof(CorePart));
    const CorePart& part = view.part;
    if (!isSignature(part.signature) || part.bytes < sizeof(CorePart) || part.bytes > devmode.dmDriverExtra)
        return false;
    // Dividing avoids a product that could overflow with a huge count. A part of 40 bytes has room
    // for (40 - 24) / 8 = 2 choices, so a count of 3 is refused before anything is allocated.
    if (part.count > (part.bytes - sizeof(CorePart)) / sizeof(StoredChoice)) return false;
    view.choices.resize(part.count);
    if (part.count > 0)
        std::memcpy(view.choices.data(), bytes + view.offset + sizeof(CorePart),
                    part.count * sizeof(StoredChoice));
    return true;
}

/// Where a feature's choice stands in the public part. One of the two places is set.
struct PublicField {
    // The DMPUB_ number by which the description's feature is found; bit is the mark in dmFields
    // that goes with it.
    std::uint8_t role;
    DWORD bit;
    SHORT DEVMODEW::*narrow;
    DWORD DEVMODEW::*wide;
};
constexpr PublicField kPublicFields[] = {
    {DMPUB_ORIENTATION, DM_ORIENTATION, &DEVMODEW::dmOrientation, nullptr},
    {DMPUB_DEFSOURCE, DM_DEFAULTSOURCE, &DEVMODEW::dmDefaultSource, nullptr},
    {DMPUB_COLOR, DM_COLOR, &DEVMODEW::dmColor, nullptr},
    {DMPUB_DUPLEX, DM_DUPLEX, &DEVMODEW::dmDuplex, nullptr},
    {DMPUB_TTOPTION, DM_TTOPTION, &DEVMODEW::dmTTOption, nullptr},
    {DMPUB_ICMMETHOD, DM_ICMMETHOD, nullptr, &DEVMODEW::dmICMMethod},
    {DMPUB_ICMINTENT, DM_ICMINTENT, nullptr, &DEVMODEW::dmICMIntent},
    {DMPUB_MEDIATYPE, DM_MEDIATYPE, nullptr, &DEVMODEW::dmMediaType},
    {DMPUB_NUP, DM_NUP, nullptr, &DEVMODEW::dmNup},
};
// The detour over WORD keeps a negative SHORT from being sign-extended: -1 becomes 65535, not
// 4294967295, and so can equal an option's number.
DWORD valueOf(const DEVMODEW& devmode, const PublicField& field) {
    return field.narrow ? static_cast<WORD>(devmode.*field.narrow) : devmode.*field.wide;
}

/// The public part alone, as long as this version knows it: shorter ones lack their last fields.
DEVMODEW publicPart(const DEVMODEW& devmode) {
    // Fields behind the end of a short DEVMODE stay zero. Their marks must go too, or zero would
    // be taken for a program's wish. dmNup, for one, lies just before dmDisplayFrequency, so a
    // structure that ends earlier can't hold it whole.
    DEVMODEW part{};
    std::memcpy(&part, &devmode, std::min<std::size_t>(devmode.dmSize, sizeof(DEVMODEW)));
    constexpr DWORD lateFields = DM_ICMMETHOD | DM_ICMINTENT | DM_MEDIATYPE | DM_DITHERTYPE;
    if (devmode.dmSize < offsetof(DEVMODEW, dmDitherType)) part.dmFields &= ~lateFields;
    if (devmode.dmSize < offsetof(DEVMODEW, dmDisplayFrequency)) part.dmFields &= ~DM_NUP;
    if (devmode.dmSize < offsetof(DEVMODEW, dmLogPixels)) part.dmFields &= ~(DM_FORMNAME | DM_COLLATE);
    return part;
}

// Needs a description with a paper feature; updatePublicField() makes sure of that. Number, name
// and measures are written together, so that readPaper() can later tell which of them a program
// changed.
void writePaper(const Settings& settings, DEVMODEW& devmode) {
    const Option& paper =
        settings.choices.chosenOption(settings.choices.description().featureWithRole(DMPUB_FORMNAME));
    const SIZE size = paperSize(settings);
    devmode.dmFields |= DM_PAPERSIZE | DM_PAPERWIDTH | DM_PAPERLENGTH | DM_FORMNAME;
    devmode.dmPaperSize = static_cast<SHORT>(paper.id);
    // Rolls can be longer than the field tells.
    devmode.dmPaperWidth = static_cast<SHORT>(std::min<LONG>(size.cx / kMicrometresPerTenth, 0x7FFF));
    // The limit is 3276.7 mm: a length of 5,000,000 micrometres would be 50000 tenths and turn
    // negative as a SHORT.
    devmode.dmPaperLength = static_cast<SHORT>(std::min<LONG>(size.cy / kMicrometresPerTenth, 0x7FFF));
    // Clearing first removes the rest of a longer earlier name and supplies the terminating zero,
    // which copy() doesn't write.
    std::memset(devmode.dmFormName, 0, sizeof(devmode.dmFormName));
    paper.name.text.copy(devmode.dmFormName, CCHFORMNAME - 1);
}

void writeResolution(const Settings& settings, int feature, DEVMODEW& devmode) {
    const SIZE dots = settings.choices.chosenOption(feature).dotsPerInch;
    devmode.dmFields |= DM_PRINTQUALITY | DM_YRESOLUTION;
    devmode.dmPrintQuality = static_cast<SHORT>(dots.cx);
    devmode.dmYResolution = static_cast<SHORT>(dots.cy);
}

// Marks are added to dmFields and never taken away. On a zeroed DEVMODE the result therefore shows
// just the fields that this printer's settings fill.
void writePublicFields(const Settings& settings, DEVMODEW& devmode) {
    for (std::uint8_t role = DMPUB_ORIENTATION; role <= DMPUB_PAGEORDER; ++role)
        updatePublicField(settings, role, devmode);
}

// Has to count the same features that writeCorePart() stores, as the result is both the room
// reserved and the size written into the part. Five features of which one is printer-wide give 24
// + 4 * 8 = 56 bytes.
std::size_t corePartSize(const Description& description) {
    const auto isOfDocument = [](const Feature& feature) { return !feature.printerWide; };
    return sizeof(CorePart) + sizeof(StoredChoice) * static_cast<std::size_t>(std::count_if(
                                                         description.features.begin(),
                                                         description.features.end(), isOfDocument));
}

// The caller provides the room: dmSize must be set already, and corePartSize() bytes must follow
// it. The plug-in's bytes behind them aren't touched.
void writeCorePart(const Settings& settings, DEVMODEW& devmode) {
    const Description& description = settings.choices.description();
    std::vector<StoredChoice> choices;
    for (std::size_t i = 0; i < description.features.size(); ++i)
        if (!description.features[i].printerWide)
            choices.push_back({hashOf(description.features[i].keyword),
                               hashOf(settings.choices.chosenOption(static_cast<int>(i)).keyword)});
    const CorePart part{signatureOf(description),
                        static_cast<std::uint32_t>(corePartSize(description)),
                        kVersion,
                        static_cast<std::uint32_t>(settings.customPaper.cx),
                        static_cast<std::uint32_t>(settings.customPaper.cy),
                        static_cast<std::uint32_t>(choices.size())};
    unsigned char* place = reinterpret_cast<unsigned char*>(&devmode) + devmode.dmSize;
    std::memcpy(place, &part, sizeof(part));
    if (!choices.empty())
        std::memcpy(place + sizeof(part), choices.data(), choices.size() * sizeof(StoredChoice));
}

// Features or options that the description no longer has are passed over, and what the settings
// held for them stays. Printer-wide features are never taken from a document.
void readCorePart(const CoreView& view, Settings& settings) {
    const Description& description = settings.choices.description();
    if (view.part.version != kVersion) return;
    const bool isOfLanguage = view.part.signature == signatureOf(description);
    std::vector<std::pair<std::uint32_t, std::uint32_t>> stored;
    for (const StoredChoice& choice : view.choices) stored.emplace_back(choice.feature, choice.option);
    std::sort(stored.begin(), stored.end());
    for (std::size_t i = 0; i < description.features.size(); ++i) {
        const Feature& feature = description.features[i];
        // Printers of another language mean other things by their words. Only these tell how many pages.
        if (!isOfLanguage && feature.role != DMPUB_NUP) continue;
        // Option hash 0 sorts before any other, so the search lands on the first pair of this
        // feature if there is one. Should a feature be stored twice, the lower option hash counts.
        const auto found =
            std::lower_bound(stored.begin(), stored.end(), std::pair{hashOf(feature.keyword), 0u});
        if (feature.printerWide || found == stored.end() || found->first != hashOf(feature.keyword)) continue;
        const auto isStored = [&](const Option& option) { return hashOf(option.keyword) == found->second; };
        const auto option = std::find_if(feature.options.begin(), feature.options.end(), isStored);
        if (option != feature.options.end())
            settings.choices.choose(static_cast<int>(i), static_cast<int>(option - feature.options.begin()));
    }
    // That is 100 metres. The limit also makes sure that the unsigned numbers fit into a LONG.
    constexpr std::uint32_t longest = 100'000'000;
    if (isOfLanguage && view.part.customWidth <= longest && view.part.customLength <= longest)
        settings.customPaper = {static_cast<LONG>(view.part.customWidth),
                                static_cast<LONG>(view.part.customLength)};
}

/// Another driver made the part when it names features that this one lacks.
bool isOthers(const CoreView& view, const Description& description) {
    if (view.part.signature != signatureOf(description)) return true;
    std::set<std::uint32_t> known;
    for (const Feature& feature : description.features) known.insert(hashOf(feature.keyword));
    return !std::ranges::all_of(view.choices,
                                [&](const StoredChoice& choice) { return known.contains(choice.feature); });
}

/// Each driver numbers papers, trays and types of its own. The number of any size means the same to all.
void dropOwnNumbers(DEVMODEW& publicPart) {
    if (static_cast<WORD>(publicPart.dmPaperSize) > DMPAPER_USER) publicPart.dmFields &= ~DM_PAPERSIZE;
    if (static_cast<WORD>(publicPart.dmDefaultSource) >= DMBIN_USER) publicPart.dmFields &= ~DM_DEFAULTSOURCE;
    if (publicPart.dmMediaType >= DMMEDIA_USER) publicPart.dmFields &= ~DM_MEDIATYPE;
}

/// The driver marks all that it knows. A program that takes out the mark of both sides wants one; it may name
/// another paper by one of its marks. A program that marks only what it changes leaves the rest as it is.
bool wantsOneSide(const DEVMODEW& wanted, const Settings& settings) {
    constexpr DWORD kPaper = DM_PAPERSIZE | DM_PAPERWIDTH | DM_PAPERLENGTH | DM_FORMNAME;
    DEVMODEW known{};
    writePublicFields(settings, known);
    // If the driver marks orientation, colour, copies and duplex, a DEVMODE with the first three
    // wants one side. One that marks copies alone lacks more than duplex, so it says nothing about
    // sides. A printer without a duplex feature never gets here with DM_DUPLEX in known.
    return (known.dmFields & ~wanted.dmFields & ~kPaper) == DM_DUPLEX;
}

// Fixed sizes come before custom ones, and the first within 1 mm in both directions wins, not the
// nearest. Widths are compared with widths, so a turned sheet doesn't match. Without a fixed size
// the first custom paper is returned, whatever its limits; -1 if there is none.
int paperOfSize(const Feature& papers, SIZE wanted) {
    constexpr LONG tolerance = 1000;
    for (std::size_t i = 0; i < papers.options.size(); ++i) {
        const SIZE size = papers.options[i].size;
        if (papers.options[i].largest.cx == 0 && std::abs(size.cx - wanted.cx) <= tolerance &&
            std::abs(size.cy - wanted.cy) <= tolerance)
            return static_cast<int>(i);
    }
    const auto isCustom = [](const Option& option) { return option.largest.cx > 0; };
    const auto custom = std::find_if(papers.options.begin(), papers.options.end(), isCustom);
    return custom == papers.options.end() ? -1 : static_cast<int>(custom - papers.options.begin());
}

// The name may fill the array without a zero; find() then gives npos and the whole array is taken.
// The view points into the DEVMODE and must not outlive it.
std::u16string_view formNameOf(const DEVMODEW& devmode) {
    const std::u16string_view whole(devmode.dmFormName, CCHFORMNAME);
    return whole.substr(0, whole.find(u'\0'));
}

/// Settings keep the name that is the same in every language; programs know the one that they were told,
/// maybe by another person's machine. They cut long names: of several that begin alike, the chosen one
/// counts, then the one of that number. -1 when no paper has the name.
int paperNamed(const Feature& papers, std::u16string_view form, int chosen, int numbered) {
    if (form.empty()) return -1;
    const auto isForm = [&](std::u16string_view name) {  // in any case of letters, as for the spooler
        return equalNoCase(name.substr(0, CCHFORMNAME - 1), form);
    };
    const auto isNamed = [&](const Option& option) {
        return isForm(option.name.text) || std::ranges::any_of(option.name.translations, isForm,
                                                               &std::pair<WORD, std::u16string>::second);
    };
    // Either may be -1. Asking them first matters for long names: two that share their first 31
    // characters look the same here, and the search below would give the first in the list.
    for (const int likely : {chosen, numbered})
        if (likely >= 0 && isNamed(papers.options[static_cast<std::size_t>(likely)])) return likely;
    const auto named = std::ranges::find_if(papers.options, isNamed);
    return named == papers.options.end() ? -1 : static_cast<int>(named - papers.options.begin());
}

/// Programs change one of paper number, form name and measures and leave the others: the one that changed
/// counts.
void readPaper(const DEVMODEW& wanted, const DEVMODEW& known, Settings& settings) {
    const Description& description = settings.choices.description();
    const int index = description.featureWithRole(DMPUB_FORMNAME);
    if (index < 0) return;
    const Feature& papers = description.features[static_cast<std::size_t>(index)];
    // One measure alone doesn't describe a sheet: both have to be marked and positive.
    const bool measured =
        (wanted.dmFields & (DM_PAPERWIDTH | DM_PAPERLENGTH)) == (DM_PAPERWIDTH | DM_PAPERLENGTH) &&
        wanted.dmPaperWidth > 0 && wanted.dmPaperLength > 0;
    const SIZE measures{wanted.dmPaperWidth * kMicrometresPerTenth,
                        wanted.dmPaperLength * kMicrometresPerTenth};
    const std::u16string_view form =
        wanted.dmFields & DM_FORMNAME ? formNameOf(wanted) : std::u16string_view();
    const int numbered =
        wanted.dmFields & DM_PAPERSIZE ? optionWithId(papers, static_cast<WORD>(wanted.dmPaperSize)) : -1;
    const int namedPaper = paperNamed(papers, form, settings.choices.chosen(index), numbered);
    // Users' papers get other measures, and their numbers move when one is removed. Their names stay.
    const bool isUsers =
        (wanted.dmFields & DM_PAPERSIZE) && isNumberOfUsersForm(static_cast<WORD>(wanted.dmPaperSize));
    // For a user's paper the name decides even if nothing differs from the known fields, and its
    // measures in the DEVMODE are ignored.
    if (isUsers && namedPaper >= 0 &&
        isNumberOfUsersForm(papers.options[static_cast<std::size_t>(namedPaper)].id))
        return settings.choices.choose(index, namedPaper);

    int paper = -1;
    // From here on a changed number comes first, then a changed name, then changed measures; a
    // later one is asked when those before gave no paper. The exception is a user's number, which
    // yields to a changed name. If that name is unknown, the paper stays as it was.
    if ((wanted.dmFields & DM_PAPERSIZE) && wanted.dmPaperSize != known.dmPaperSize) paper = numbered;
    if (!form.empty() && form != formNameOf(known)) {
        if (isUsers && namedPaper < 0) return;
        if (isUsers || paper < 0) paper = namedPaper;
    }
    const bool otherMeasures = measured && (wanted.dmPaperWidth != known.dmPaperWidth ||
                                            wanted.dmPaperLength != known.dmPaperLength);
    // Say the number still means A4, but the measures went from 2100 x 2970 to 1000 x 1500. Number
    // and name are unchanged, so the size is looked up as 100000 x 150000 micrometres; without a
    // fixed paper like that a custom one is chosen, and it gets these measures below.
    if (paper < 0 && otherMeasures) paper = paperOfSize(papers, measures);
    if (paper < 0) return;
    settings.choices.choose(index, paper);
    if (measured && papers.options[static_cast<std::size_t>(paper)].largest.cx > 0)
        settings.customPaper = measures;
}

// Leaves the choice alone when the quality isn't marked, when both numbers are those of the
// settings, or when no option fits.
void readResolution(const DEVMODEW& wanted, const DEVMODEW& known, Settings& settings) {
    const int index = settings.choices.description().featureWithRole(DMPUB_PRINTQUALITY);
    if (index < 0 || !(wanted.dmFields & DM_PRINTQUALITY)) return;
    const auto& options = settings.choices.description().features[static_cast<std::size_t>(index)].options;
    // Without a usable second number the resolution is taken as square.
    const LONG y = (wanted.dmFields & DM_YRESOLUTION) && wanted.dmYResolution > 0 ? wanted.dmYResolution
                                                                                  : wanted.dmPrintQuality;
    if (wanted.dmPrintQuality == known.dmPrintQuality && y == known.dmYResolution) return;
    if (wanted.dmPrintQuality < 0) {
        // Draft to high, whatever that is here: the resolutions in their order.
        std::vector<std::pair<LONG, int>> order;
        for (std::size_t i = 0; i < options.size(); ++i)
            order.emplace_back(options[i].dotsPerInch.cx, static_cast<int>(i));
        std::sort(order.begin(), order.end());
        // The DMRES_ values run from -1 for draft to -4 for high, which gives steps 0 to 3. They
        // are spread over the sorted list by whole-number division: with three resolutions the
        // steps choose indexes 0, 0, 1 and 2, so draft is always the lowest and high the highest.
        const int step = std::clamp<int>(DMRES_DRAFT - wanted.dmPrintQuality, 0, 3);
        settings.choices.choose(index, order[static_cast<std::size_t>(step) * (order.size() - 1) / 3].second);
        return;
    }
    // Many programs know only the first number, and leave the other as it was.
    for (const LONG height : {y, LONG{wanted.dmPrintQuality}}) {
        const auto isWanted = [&](const Option& option) {
            return option.dotsPerInch.cx == wanted.dmPrintQuality && option.dotsPerInch.cy == height;
        };
        const auto found = std::find_if(options.begin(), options.end(), isWanted);
        if (found == options.end()) continue;
        return settings.choices.choose(index, static_cast<int>(found - options.begin()));
    }
}

}  // namespace

// Copies, collation and scale are settings of their own, so they are written before the test for a
// feature with this role. For a role that has no feature in the description nothing more happens.
void updatePublicField(const Settings& settings, std::uint8_t role, DEVMODEW& devmode) {
    if (role == DMPUB_COPIES_COLLATE) {
        devmode.dmFields |= DM_COPIES | DM_COLLATE;
        devmode.dmCopies = static_cast<SHORT>(settings.copies);
        devmode.dmCollate = settings.collate ? DMCOLLATE_TRUE : DMCOLLATE_FALSE;
    }
    if (role == DMPUB_SCALE) {
        devmode.dmFields |= DM_SCALE;
        devmode.dmScale = static_cast<SHORT>(settings.scalePercent);
    }
    const int feature = settings.choices.description().featureWithRole(role);
    if (feature < 0) return;
    if (role == DMPUB_FORMNAME) writePaper(settings, devmode);
    if (role == DMPUB_PRINTQUALITY) writeResolution(settings, feature, devmode);
    for (const PublicField& field : kPublicFields) {
        if (field.role != role) continue;
        // A SHORT field takes the low 16 bits of the number; valueOf() reads them back without a
        // sign.
        const DWORD id = settings.choices.chosenOption(feature).id;
        devmode.dmFields |= field.bit;
        if (field.narrow)
            devmode.*field.narrow = static_cast<SHORT>(id);
        else
            devmode.*field.wide = id;
    }
}

std::size_t devmodeSize(const DEVMODEW& devmode) {
    return std::size_t{devmode.dmSize} + devmode.dmDriverExtra;
}

// Without a paper feature the answer is A4. A custom size counts when the chosen paper allows one
// and a width was set, and is then brought within the paper's limits.
SIZE paperSize(const Settings& settings) {
    const int feature = settings.choices.description().featureWithRole(DMPUB_FORMNAME);
    if (feature < 0) return {210000, 297000};
    const Option& paper = settings.choices.chosenOption(feature);
    if (paper.largest.cx == 0 || settings.customPaper.cx == 0) return paper.size;
    // clamp() needs a lower limit that isn't above the upper one. The max() keeps this true when
    // the description gives a largest size below the smallest.
    return {
        std::clamp(settings.customPaper.cx, paper.smallest.cx, std::max(paper.smallest.cx, paper.largest.cx)),
        std::clamp(settings.customPaper.cy, paper.smallest.cy,
                   std::max(paper.smallest.cy, paper.largest.cy))};
}

// The block starts out zeroed, which terminates the cut device name and leaves the plug-in's part
// zero. dmSize has to be set before writeCorePart(), which finds its place by it. The core's and
// the plug-in's bytes together have to fit into the WORD of dmDriverExtra.
DevmodeBlock writeDevmode(const Settings& settings, std::u16string_view printer, std::size_t pluginBytes) {
    const std::size_t extra = corePartSize(settings.choices.description()) + pluginBytes;
    DevmodeBlock block(sizeof(DEVMODEW) + extra);
    printer.copy(block->dmDeviceName, CCHDEVICENAME - 1);
    block->dmSpecVersion = DM_SPECVERSION;
    block->dmDriverVersion = kDriverVersion;
    block->dmSize = sizeof(DEVMODEW);
    block->dmDriverExtra = static_cast<WORD>(extra);
    writePublicFields(settings, *block.get());
    writeCorePart(settings, *block.get());
    return block;
}

// Both tests come before the first write, so a DEVMODE that is refused stays unchanged.
bool updateDevmode(const Settings& settings, DEVMODEW& devmode) {
    CoreView view;
    if (devmode.dmSize < sizeof(DEVMODEW) || !findCorePart(devmode, view)) return false;
    // The size must match exactly: a larger part would run into the plug-in's bytes, and a smaller
    // one would move the place where they are looked for.
    if (view.part.bytes != corePartSize(settings.choices.description())) return false;
    writePublicFields(settings, devmode);
    writeCorePart(settings, devmode);
    return true;
}

void readDevmode(const DEVMODEW& devmode, Settings& settings) {
    CoreView view;
    DEVMODEW wanted = publicPart(devmode);
    if (devmode.dmSize >= offsetof(DEVMODEW, dmSize) + sizeof(WORD) && findCorePart(devmode, view)) {
        // This must come before the public fields are compared. If the part says A4 and the public
        // number says Letter, the settings become A4 first, and Letter then stands out as a later
        // change.
        readCorePart(view, settings);
        if (isOthers(view, settings.choices.description())) {
            dropOwnNumbers(wanted);
        } else if (wantsOneSide(wanted, settings)) {
            wanted.dmFields |= DM_DUPLEX;
            wanted.dmDuplex = DMDUP_SIMPLEX;
        }
    }
    readPublicFields(wanted, settings);
}

// Can be called without readDevmode(), so it cuts the DEVMODE to its known fields itself. The
// comparison is with the settings at the start, not with choices made on the way.
void readPublicFields(const DEVMODEW& devmode, Settings& settings) {
    const Description& description = settings.choices.description();
    const DEVMODEW wanted = publicPart(devmode);
    DEVMODEW known{};
    writePublicFields(settings, known);
    for (const PublicField& field : kPublicFields) {
        const int feature = description.featureWithRole(field.role);
        // Several options may share a number: the same number leaves the choice alone.
        if (feature < 0 || !(wanted.dmFields & field.bit) || valueOf(wanted, field) == valueOf(known, field))
            continue;
        const int option =
            optionWithId(description.features[static_cast<std::size_t>(feature)], valueOf(wanted, field));
        // A number that no option has leaves the choice as it is.
        if (option >= 0) settings.choices.choose(feature, option);
    }
    readPaper(wanted, known, settings);
    readResolution(wanted, known, settings);
    // Copies, collation and scale are taken over whenever they are marked, changed or not. Zero or
    // negative copies become 1.
    if (wanted.dmFields & DM_COPIES)
        settings.copies = std::clamp<int>(wanted.dmCopies, 1, description.maximumCopies);
    if (wanted.dmFields & DM_COLLATE) settings.collate = wanted.dmCollate == DMCOLLATE_TRUE;
    if (wanted.dmFields & DM_SCALE)
        settings.scalePercent =
            std::clamp<int>(wanted.dmScale, description.scaling.cx, description.scaling.cy);
}

// Goes by the size stored in the part, not by this printer's, so it also finds the plug-in's bytes
// in a DEVMODE of another printer. With 100 extra bytes and a core part of 56, the last 44 are
// returned. findCorePart() has made sure that the subtraction can't go below zero.
std::span<const unsigned char> pluginPart(const DEVMODEW& devmode) {
    CoreView view;
    if (!findCorePart(devmode, view)) return {};
    return {reinterpret_cast<const unsigned char*>(&devmode) + view.offset + view.part.bytes,
            devmode.dmDriverExtra - view.part.bytes};
}
// Casting const away is allowed here because the caller passed a DEVMODE that can be written. The
// span points into it.
std::span<unsigned char> pluginPart(DEVMODEW& devmode) {
    const auto part = pluginPart(static_cast<const DEVMODEW&>(devmode));
    return {const_cast<unsigned char*>(part.data()), part.size()};
}

}  // namespace platform::drivercore
