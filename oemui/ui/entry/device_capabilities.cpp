#include "entry/device_capabilities.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <span>

#include "device/name_lists.h"
#include "exchange/custom_media_export.h"
#include "options/feature_tests.h"
#include "printer/device_lists.h"
#include "printer/install_records.h"
#include "printer/printer_facts.h"
#include "printer/printer_queries.h"
#include "printer_data.h"
#include "settings/app_info.h"
#include "settings/custom_media.h"
#include "text.h"

namespace {
using Answer = std::optional<DWORD>;  // nothing: the core's stands

// --- paper sources

constexpr std::size_t kBinNameSize = 24;
constexpr std::size_t kMediaNameSize = 64;

/// The name of a paper type that gets one from the user.
bool isPlaceholder(std::u16string_view name) {
    return name == u" ";
}

/// The trays that the printer really has, as the device's settings list them: name, form and four bytes each,
/// up to an empty name.
std::optional<std::vector<std::u16string>> fittedTrays(HANDLE printer) {
    const auto table = readPrinterValue(printer, nullptr, u"TrayFormTable");
    if (!table) return {};
    std::span<const BYTE> rest = table->bytes;
    const auto skip = [&](std::size_t bytes) { rest = rest.subspan(std::min(bytes, rest.size())); };
    const auto nextText = [&] {
        std::u16string text;
        for (WCHAR unit = 1; rest.size() >= sizeof unit && unit != 0;) {
            std::memcpy(&unit, rest.data(), sizeof unit);
            skip(sizeof unit);
            if (unit != 0) text += unit;
        }
        return text;
    };
    if (writesPostScriptMark(printer)) skip(sizeof(WORD));
    std::vector<std::u16string> trays;
    for (std::u16string tray = nextText(); !tray.empty(); tray = nextText()) {
        trays.push_back(std::move(tray));
        nextText();
        skip(sizeof(DWORD));
    }
    return trays;
}

/// The automatic choice first, then what the printer has. One list for names and numbers: whatever entry a
/// program takes, both mean the same.
std::optional<std::vector<ListedName>> paperSources(HANDLE printer) {
    const auto listed = cachedTrays(printer);
    const auto fitted = fittedTrays(printer);
    if (!listed || listed->empty() || !fitted) return {};
    std::vector<ListedName> sources{listed->front()};
    for (const std::u16string& tray : *fitted) {
        if (tray == listed->front().name) continue;
        const auto known = std::ranges::find_if(*listed, [&](const ListedName& one) {
            return one.name == std::u16string_view(tray).substr(0, kBinNameSize);
        });
        sources.push_back({tray, known == listed->end() ? listed->front().number : known->number});
    }
    return sources;
}

/// What is kept is in the language of whoever set the printer up. The core has just listed the sources for
/// the one who asks; where these are as many, they are the same.
void takeOverFromCore(const CapabilityQuestion& question, std::vector<ListedName>& sources) {
    if (!question.output || question.coreResult != sources.size()) return;
    using Name = WCHAR[kBinNameSize];
    for (std::size_t i = 0; i < sources.size(); ++i)
        if (question.capability == DC_BINNAMES)
            sources[i].name = textIn(static_cast<const Name*>(question.output)[i]);
        else
            sources[i].number = static_cast<const WORD*>(question.output)[i];
}

/// Of a paper type, in the same way.
std::u16string shownName(const ListedName& medium, const PaperListCache& shown) {
    const auto place = std::ranges::find(shown.mediaTypes, medium.number) - shown.mediaTypes.begin();
    return place < std::ssize(shown.mediaNames) ? shown.mediaNames[static_cast<std::size_t>(place)]
                                                : medium.name;
}

/// Printers that have one list for both offer their paper types as sources as well.
void addMedia(const CapabilityQuestion& question, std::vector<ListedName>& sources) {
    constexpr DWORD kFirstMedium = 1000;
    const auto media = cachedMedia(question.printer);
    if (!media || readPrinterNumber(question.printer, nullptr, u"CombinedMediaStatus").value_or(0) == 0)
        return;
    PaperListCache shown;
    if (question.output) shown.readMedia(question.device, kAnyPort, nullptr);
    const auto users = usersMedia(question.printer);
    auto next = users.begin();
    for (const ListedName& medium : *media) {
        if (isPlaceholder(medium.name) && next == users.end()) continue;
        std::u16string name = isPlaceholder(medium.name) ? *next++ : shownName(medium, shown);
        if (isPlaceholder(name)) continue;
        sources.push_back({std::move(name), (medium.number + kFirstMedium) & 0xFFFF});
    }
}

/// Programs made room for as many entries as the core has; those that the printer lacks are empty.
Answer answerSources(const CapabilityQuestion& question) {
    if (!question.pluginPart || !isSetUp(question.printer)) return {};
    auto sources = paperSources(question.printer);
    if (!sources) return {};
    takeOverFromCore(question, *sources);
    for (ListedName& source : *sources) source.name = u' ' + source.name.substr(0, 22);
    addMedia(question, *sources);
    const auto count = static_cast<DWORD>(std::max<std::size_t>(sources->size(), question.coreResult));
    if (!question.output) return count;
    const bool names = question.capability == DC_BINNAMES;
    const std::size_t slot = names ? kBinNameSize * sizeof(WCHAR) : sizeof(WORD);
    auto* place = static_cast<BYTE*>(question.output);
    std::memset(place, 0, count * slot);
    for (const ListedName& source : *sources) {
        const auto number = static_cast<WORD>(source.number);
        if (names)
            copyText(reinterpret_cast<WCHAR*>(place), kBinNameSize, source.name);
        else
            std::memcpy(place, &number, sizeof number);
        place += slot;
    }
    return count;
}

// --- paper types

Answer answerMediaNames(const CapabilityQuestion& question) {
    if (!question.output || !isSetUp(question.printer)) return {};
    const std::span names(static_cast<WCHAR(*)[kMediaNameSize]>(question.output), question.coreResult);
    const auto users = usersMedia(question.printer);
    auto next = users.begin();
    for (auto& name : names)
        if (next != users.end() && isPlaceholder(textIn(name))) copyText(name, *next++);

    OEMCUIPPARAM core{.cbSize = sizeof core,
                      .poemuiobj = question.core,
                      .hPrinter = question.printer,
                      .pPublicDM = question.publicPart,
                      .pOEMDM = question.pluginPart};
    if (!isOn(OptionItems(&core), Feature::AddCustomMedia)) return {};
    if (const auto media = CustomMediaList::read()) {
        exportCustomMedia(*media, question.printer, question.device);
        media->nameOptions(names);
    }
    return {};
}

// --- sizes, speed and quality

/// A limit of the user's own papers, in thousandths of a millimetre; the core's without one.
Answer answerExtent(const CapabilityQuestion& question) {
    const bool least = question.capability == DC_MINEXTENT;
    const auto tenths = [&](const WCHAR* name, DWORD core) {
        constexpr DWORD kMost = 0x7FFF;
        const auto limit = readPrinterNumber(question.printer, nullptr, name);
        return limit ? std::min(*limit / 100, kMost) : core;
    };
    return tenths(least ? u"ZVCustomMinWidth" : u"ZVCustomMaxWidth", question.coreResult & 0xFFFF) |
           tenths(least ? u"ZVCustomMinLength" : u"ZVCustomMaxLength", question.coreResult >> 16) << 16;
}

Answer answerRate(const CapabilityQuestion& question) {
    if (question.output || readPrinterNumber(question.printer, nullptr, u"updatePPM") != DWORD{1}) return {};
    const bool perMinute = question.capability == DC_PRINTRATEPPM;
    return readPrinterNumber(question.printer, nullptr, perMinute ? u"printPagesPerMinute" : u"printRate");
}

/// Some printers name qualities where others have resolutions, in both directions of the paper.
Answer answerResolutions(const CapabilityQuestion& question) {
    if (readPrinterNumber(question.printer, nullptr, u"ReportPQToApplication") != DWORD{1}) return {};
    constexpr DWORD kNone = 0xFFFFFFFF;
    constexpr LONG kQualities[][2] = {
        {DMRES_HIGH, DMRES_HIGH}, {DMRES_MEDIUM, DMRES_MEDIUM}, {DMRES_LOW, DMRES_LOW}};
    if (question.coreResult > std::size(kQualities)) return kNone;
    if (!question.output) return {};
    if (isCalledBy(kSpooler)) return kNone;
    if (question.coreResult >= 2)
        std::memcpy(question.output, kQualities, question.coreResult * sizeof kQualities[0]);
    return {};
}

constexpr struct {
    WORD capability;
    Answer (*answer)(const CapabilityQuestion&);
} kAnswers[] = {
    {DC_MINEXTENT, answerExtent},
    {DC_MAXEXTENT, answerExtent},
    {DC_BINS, answerSources},
    {DC_BINNAMES, answerSources},
    {DC_ENUMRESOLUTIONS, answerResolutions},
    {DC_PRINTRATE, answerRate},
    {DC_PRINTRATEPPM, answerRate},
    {DC_MEDIATYPENAMES, answerMediaNames},
};
}  // namespace

DWORD answerCapability(const CapabilityQuestion& question) {
    for (const auto& row : kAnswers)
        if (row.capability == question.capability) return row.answer(question).value_or(question.coreResult);
    return question.coreResult;
}
