/*
 * Answers questions about a printer with a number or a filled list, drawn from its description and
 * the document's settings. A question is first looked up in a table of lists, whose rows give a
 * feature's role, the bytes an entry takes and a function that writes one entry; what isn't found
 * there goes to a switch. The options are picked out before the output is looked at, so a call for
 * the count and a later one for the entries agree as long as the settings stay the same. A table
 * list with nothing to offer is answered like an unknown question.
 */
#include "drivercore/capabilities.h"

#include <algorithm>
#include <cstring>

#include "drivercore/tray_table.h"
#include "kernel/text.h"

namespace platform::drivercore {
namespace {

constexpr LONG kMicrometresPerTenth = 100;
// Rounds down and stops at 32767, the largest value that a signed 16-bit reader can take: 215900
// micrometres become 2159.
WORD tenths(LONG micrometres) {
    return static_cast<WORD>(std::min<LONG>(micrometres / kMicrometresPerTenth, 0x7FFF));
}
// Width in the low word, height in the high one: 210000 by 297000 micrometres give 2100 and 2970.
DWORD pairOf(SIZE size) {
    return static_cast<DWORD>(tenths(size.cx)) | static_cast<DWORD>(tenths(size.cy)) << 16;
}

// Pointers into the description's own options, in its order, so they hold only as long as the
// description does. Empty when no feature has the role.
std::vector<const Option*> offeredOptions(const Description& description, std::uint8_t role) {
    std::vector<const Option*> options;
    const int feature = description.featureWithRole(role);
    if (feature < 0) return options;
    for (const Option& option : description.features[static_cast<std::size_t>(feature)].options)
        if (!option.hidden) options.push_back(&option);
    return options;
}

// The sources must point into the options of the very description that the settings use, because
// their places are worked out by subtracting pointers.
void dropMissingSources(std::vector<const Option*>& sources, const Settings& settings) {
    const Description& description = settings.choices.description();
    const auto feature = static_cast<std::size_t>(description.featureWithRole(DMPUB_DEFSOURCE));
    const Option* const first = description.features[feature].options.data();
    const std::vector<bool> fitted = fittedSources(settings);
    // The distance from the first option counts hidden ones too, so it is the place among all
    // options and not the place in the filtered list.
    std::erase_if(sources,
                  [&](const Option* source) { return !fitted[static_cast<std::size_t>(source - first)]; });
}

/// A list of records, one for each option that the feature of a role offers.
struct ListCapability {
    WORD which;
    std::uint8_t role;
    // The step from one entry to the next in the output; it has to equal what the write function
    // puts there.
    std::size_t bytes;
    void (*write)(const Option& option, unsigned char* place);
};

template <class Record>
void put(unsigned char* place, const Record& record) {
    // Copied as bytes, so the place needs no alignment for the record's type.
    std::memcpy(place, &record, sizeof(record));
}
/// Names fill their slot: the longest have no end mark.
template <std::size_t characters>
void putName(const Option& option, unsigned char* place) {
    // Starts as zeros, so a shorter name is padded to the end of its slot; a longer one is cut at
    // the slot's length.
    std::array<char16_t, characters> slot{};
    option.name.shown().copy(slot.data(), characters);
    std::memcpy(place, slot.data(), sizeof(slot));
}

// Rows with the same role run over the same options in the same order, so the third paper name
// belongs to the third paper number and the third paper size.
constexpr ListCapability kLists[] = {
    {DC_PAPERS, DMPUB_FORMNAME, 2,
     [](const Option& option, unsigned char* place) { put(place, static_cast<WORD>(option.id)); }},
    {DC_PAPERSIZE, DMPUB_FORMNAME, 8,
     [](const Option& option, unsigned char* place) {
         // Tenths of a millimetre again, but in 32-bit fields, so without the limit that tenths()
         // sets.
         put(place, POINT{option.size.cx / kMicrometresPerTenth, option.size.cy / kMicrometresPerTenth});
     }},
    {DC_PAPERNAMES, DMPUB_FORMNAME, 128, putName<64>},
    {DC_BINS, DMPUB_DEFSOURCE, 2,
     [](const Option& option, unsigned char* place) { put(place, static_cast<WORD>(option.id)); }},
    {DC_BINNAMES, DMPUB_DEFSOURCE, 48, putName<24>},
    {DC_MEDIATYPES, DMPUB_MEDIATYPE, 4,
     [](const Option& option, unsigned char* place) { put(place, option.id); }},
    {DC_MEDIATYPENAMES, DMPUB_MEDIATYPE, 128, putName<64>},
    {DC_ENUMRESOLUTIONS, DMPUB_PRINTQUALITY, 8,
     [](const Option& option, unsigned char* place) { put(place, option.dotsPerInch); }},
};

// Width and height are compared separately, so the answer may fit no single paper: 100 by 300 and
// 200 by 150 have 100 by 150 as the smallest extent. Without papers it is 0.
DWORD extent(const Description& description, bool largest) {
    SIZE found{};
    for (const Option* paper : offeredOptions(description, DMPUB_FORMNAME)) {
        // A paper whose largest width is 0 has one fixed size; the others count with the end of
        // their range that was asked for.
        const SIZE size = paper->largest.cx == 0 ? paper->size : largest ? paper->largest : paper->smallest;
        // The first paper sets the start; otherwise the minimum would stay at 0.
        if (found.cx == 0) found = size;
        found.cx = largest ? std::max(found.cx, size.cx) : std::min(found.cx, size.cx);
        found.cy = largest ? std::max(found.cy, size.cy) : std::min(found.cy, size.cy);
    }
    return pairOf(found);
}

/// Whether the printer as it is fitted can print on both sides.
bool printsBothSides(const Settings& settings) {
    const Description& description = settings.choices.description();
    const int feature = description.featureWithRole(DMPUB_DUPLEX);
    if (feature < 0) return false;
    const Choices fitted = settings.choices.fitted();
    const auto& options = description.features[static_cast<std::size_t>(feature)].options;
    // One two-sided option without a conflict is enough. It is tested against the fitted choices,
    // not against what the document has chosen.
    for (std::size_t i = 0; i < options.size(); ++i)
        if (options[i].id > static_cast<DWORD>(DMDUP_SIMPLEX) &&
            !fitted.conflicts(feature, static_cast<int>(i)))
            return true;
    return false;
}

bool printsColour(const Description& description) {
    const auto options = offeredOptions(description, DMPUB_COLOR);
    return std::any_of(options.begin(), options.end(),
                       [](const Option* option) { return option->id == static_cast<DWORD>(DMCOLOR_COLOR); });
}

// The count is the number that a keyword starts with: "4Up" would give 4. Keywords that start with
// no positive number are left out, of the count as well.
DWORD pagesPerSheet(const Description& description, void* output) {
    const auto options = offeredOptions(description, DMPUB_NUP);
    std::vector<DWORD> counts;
    for (const Option* option : options)
        if (const int count = std::atoi(option->keyword.c_str()); count > 0)
            counts.push_back(static_cast<DWORD>(count));
    if (output && !counts.empty()) std::memcpy(output, counts.data(), counts.size() * sizeof(DWORD));
    return static_cast<DWORD>(counts.size());
}

DWORD dependentFiles(const Description& description, void* output) {
    constexpr std::size_t slot = 64;
    for (std::size_t i = 0; output && i < description.files.size(); ++i) {
        std::array<char16_t, slot> name{};
        // One character fewer than the slot, so that a zero ends even a name that was cut.
        toUtf16(description.files[i]).copy(name.data(), slot - 1);
        std::memcpy(static_cast<unsigned char*>(output) + i * sizeof(name), name.data(), sizeof(name));
    }
    return static_cast<DWORD>(description.files.size());
}

}  // namespace

DWORD capability(Document& document, const Printer& printer, WORD which, void* output) {
    const Description& description = *printer.description;
    for (const ListCapability& list : kLists) {
        if (list.which != which) continue;
        auto options = offeredOptions(description, list.role);
        if (list.role == DMPUB_DEFSOURCE && hasTrayTable(printer.handle))
            dropMissingSources(options, document.settings());
        for (std::size_t i = 0; output && i < options.size(); ++i)
            list.write(*options[i], static_cast<unsigned char*>(output) + i * list.bytes);
        // An empty list is reported as unknown and not as 0, also when dropping the missing
        // sources has emptied it.
        return options.empty() ? kUnknownCapability : static_cast<DWORD>(options.size());
    }
    constexpr DWORD turnedBy = 90;
    switch (which) {
        case DC_FIELDS:
            return document.devmode()->dmFields;
        case DC_SIZE:
            return document.devmode()->dmSize;
        case DC_EXTRA:
            return document.devmode()->dmDriverExtra;
        case DC_VERSION:
            return DM_SPECVERSION;
        case DC_DRIVER:
            return document.devmode()->dmDriverVersion;
        case DC_MINEXTENT:
            return extent(description, false);
        case DC_MAXEXTENT:
            return extent(description, true);
        case DC_DUPLEX:
            return printsBothSides(document.settings());
        case DC_ORIENTATION:
            return turnedBy;
        case DC_COPIES:
            return static_cast<DWORD>(description.maximumCopies);
        case DC_COLLATE:
            return 1;
        case DC_COLORDEVICE:
            return printsColour(description);
        case DC_TRUETYPE:
            return 2;  // fonts can be sent to the printer
        case DC_NUP:
            return pagesPerSheet(description, output);
        case DC_FILEDEPENDENCIES:
            return dependentFiles(description, output);
        default:
            return kUnknownCapability;
    }
}

}  // namespace platform::drivercore
