#include "device_values.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <unordered_map>

#include "bidi_server.h"
#include "text.h"

using platform::SimulatedDevice;

namespace {
using Value = std::optional<DeviceValue>;

Value numberValue(int number) {
    Value value{{2, std::vector<BYTE>(sizeof number)}};
    std::memcpy(value->bytes.data(), &number, sizeof number);
    return value;
}
Value textValue(std::u16string_view text) {
    constexpr BYTE kUtf8[] = {253, 232};
    Value value{{4, {std::begin(kUtf8), std::end(kUtf8)}}};
    const std::string bytes = narrow(text, CP_UTF8).value_or(std::string());
    value->bytes.insert(value->bytes.end(), bytes.begin(), bytes.end());
    return value;
}
Value bytesValue(std::vector<BYTE> bytes) {
    return DeviceValue{4, std::move(bytes)};
}

std::string numbered(std::string_view name, int number) {
    std::string text(name);
    return text.replace(text.find('#'), 1, std::to_string(number));
}
Value textOf(const SimulatedDevice& device, std::string_view name) {
    const auto text = device.text(name);
    return text ? textValue(*text) : std::nullopt;
}

// --- paper

/// Printers for wide paper have rolls where others have trays.
std::string trayName(const SimulatedDevice& device, int number, std::string_view value) {
    const bool hasRolls = device.text(numbered("roll # installed", number)).has_value();
    return numbered(hasRolls ? "roll # " : "tray # ", number) += value;
}
bool isLoaded(const SimulatedDevice& device, int number) {
    const auto level = device.text(trayName(device, number, "level"));
    return device.has(trayName(device, number, "installed")) && !(level && equalNoCase(*level, u"empty"));
}

/// How the device numbers the maker's papers, and kinds of others. The file names them as people do.
int mediaKind(std::u16string_view media) {
    constexpr std::u16string_view kMakers[] = {u"Plain paper",
                                               u"Bright white bond",
                                               u"Coated paper",
                                               u"Heavyweight coated paper",
                                               u"Glossy photo paper",
                                               u"Satin photo paper",
                                               u"Canvas",
                                               u"Watercolor paper",
                                               u"Translucent bond",
                                               u"Clear film",
                                               u"Rigid coated board",
                                               u"Rigid photo board"};
    constexpr int kFirstOfMaker = 5;
    const auto known = std::ranges::find_if(kMakers, [&](auto name) { return equalNoCase(name, media); });
    if (known != std::end(kMakers)) return static_cast<int>(known - kMakers) + kFirstOfMaker;
    constexpr struct {
        std::u16string_view word;
        int kind;
    } kKinds[] = {{u"photo", 2}, {u"canvas", 3}, {u"watercolour", 3}, {u"film", 4}, {u"translucent", 4}};
    for (const auto& row : kKinds)
        if (containsNoCase(media, row.word)) return row.kind;
    return 1;
}

/// In 1/720 inch.
int unitsOf(double inches) {
    return static_cast<int>(inches * 720 + 0.5);
}

bool says(const SimulatedDevice& device, const std::string& name, std::u16string_view word) {
    const auto text = device.text(name);
    return text && equalNoCase(*text, word);
}

/// Two bytes with one bit for each tray or colour of which this is true, the first one lowest.
template <class Test>
Value bitsValue(int count, Test test) {
    int bits = 0;
    for (int number = 0; number < count; ++number) bits |= test(number) ? 1 << number : 0;
    return bytesValue({static_cast<BYTE>(bits >> 8), static_cast<BYTE>(bits)});
}
constexpr int kMostTrays = 8;
Value traysAt(const SimulatedDevice& device, std::u16string_view level) {
    return bitsValue(kMostTrays,
                     [&](int tray) { return says(device, trayName(device, tray + 1, "level"), level); });
}
Value coloursAt(const SimulatedDevice& device, std::u16string_view level) {
    constexpr const char* kColours[] = {"black", "cyan", "magenta", "yellow"};
    return bitsValue(4, [&](int colour) {
        return says(device, std::string("toner ") + kColours[colour], level) ||
               says(device, std::string("ink ") + kColours[colour], level);
    });
}

/// The trays below the two that every printer has are one unit.
Value feeder(const SimulatedDevice& device) {
    int trays = 0;
    while (device.has(numbered("tray # installed", trays + 3))) ++trays;
    return trays ? textValue(formatText(u"QVF%d feeder", {trays})) : std::nullopt;
}

/// The largest that lies on any roll, in 1/720 inch.
int largestRoll(const SimulatedDevice& device, const char* value) {
    int largest = 0;
    for (int roll = 1; roll <= 3; ++roll)
        if (const auto size = device.inches(numbered("roll # ", roll) + value);
            size && isLoaded(device, roll))
            largest = std::max(largest, unitsOf(*size));
    return largest;
}
Value sizeValue(int size) {
    return size ? numberValue(size) : std::nullopt;
}

// --- what the device answers, by identifier. The number is that of the tray, the bin and so on.

struct Known {
    const WCHAR* below;
    const WCHAR* identifier;
    int first, last;
    Value (*read)(const SimulatedDevice& device, int number);
};
constexpr WCHAR kPrinter[] = u"1.3.6.1.2.1.43.";
constexpr WCHAR kHost[] = u"1.3.6.1.2.1.25.";
constexpr int kFirstOwnMedium = 13, kOwnMedia = 14;

constexpr Known kKnown[] = {
    {kMakerValues, u"1.1.3.2.0", 0, 0,
     [](const SimulatedDevice& device, int) { return textOf(device, "model"); }},
    {kMakerValues, u"1.1.3.3.0", 0, 0,
     [](const SimulatedDevice& device, int) { return textOf(device, "serial number"); }},
    {kHost, u"2.2.0", 0, 0,
     [](const SimulatedDevice& device, int) {
         const auto megabytes = device.number("memory");
         return megabytes ? numberValue(*megabytes * 1024) : std::nullopt;
     }},
    {kHost, u"3.6.1.2.%d", 2, 2,
     [](const SimulatedDevice& device, int) {
         return device.has("hard disk") ? numberValue(3) : std::nullopt;
     }},
    {kPrinter, u"13.4.1.9.1.2", 0, 0,
     [](const SimulatedDevice& device, int) {
         return device.has("duplex unit") ? numberValue(4) : std::nullopt;
     }},
    {kPrinter, u"5.1.1.10.1", 0, 0, [](const SimulatedDevice&, int) { return numberValue(1); }},

    // What is wrong with it
    {kMakerValues, u"1.4.1.2.1.0", 0, 0,
     [](const SimulatedDevice& device, int) {
         return numberValue(says(device, "problem", u"open cover")  ? 1
                            : says(device, "problem", u"paper jam") ? 2
                                                                    : 0);
     }},
    {kMakerValues, u"1.4.1.3.1.1.0", 0, 0,
     [](const SimulatedDevice& device, int) { return traysAt(device, u"empty"); }},
    {kMakerValues, u"1.4.1.3.1.2.0", 0, 0,
     [](const SimulatedDevice& device, int) { return traysAt(device, u"low"); }},
    {kMakerValues, u"1.4.1.10.1.1.0", 0, 0,
     [](const SimulatedDevice& device, int) { return coloursAt(device, u"empty"); }},
    {kMakerValues, u"1.4.1.10.1.2.0", 0, 0,
     [](const SimulatedDevice& device, int) { return coloursAt(device, u"low"); }},

    // What is attached to the printer, and built into that
    {kMakerValues, u"1.1.4.5.%d.1.0", 1, 1,
     [](const SimulatedDevice& device, int) { return feeder(device); }},
    {kMakerValues, u"1.1.4.5.%d.1.0", 2, 2,
     [](const SimulatedDevice& device, int) { return textOf(device, "output accessory"); }},
    {kMakerValues, u"1.1.4.5.%d.5.0", 2, 2,
     [](const SimulatedDevice& device, int) {
         return numberValue(device.text("output accessory unit").has_value());
     }},
    {kMakerValues, u"1.1.4.5.2.6.%d.0", 1, 1,
     [](const SimulatedDevice& device, int) { return textOf(device, "output accessory unit"); }},
    {kMakerValues, u"1.4.1.7.3.%d.4.0", 2, 2,
     [](const SimulatedDevice& device, int) -> Value {
         const auto mode = device.number("mailbox mode");
         return mode ? bytesValue({1, static_cast<BYTE>(*mode)}) : std::nullopt;
     }},
    {kPrinter, u"9.2.1.7.1.%d", 1, 14,
     [](const SimulatedDevice& device, int bin) { return textOf(device, numbered("bin # name", bin)); }},

    // Paper
    {kPrinter, u"8.2.1.9.1.%d", 1, 15,
     [](const SimulatedDevice& device, int tray) {
         const auto sheets = device.number(numbered("tray # capacity", tray));
         return sheets && device.has(numbered("tray # installed", tray)) ? numberValue(*sheets)
                                                                         : std::nullopt;
     }},
    {kPrinter, u"8.2.1.15.1.%d", 1, 15,
     [](const SimulatedDevice& device, int tray) {
         return device.has(numbered("tray # installed", tray))
                    ? textOf(device, numbered("tray # model", tray))
                    : std::nullopt;
     }},
    {kMakerValues, u"1.4.1.3.3.%d.16.0", 1, 3,
     [](const SimulatedDevice& device, int tray) {
         return numberValue(device.has(trayName(device, tray, "installed")) ? 2 : 1);
     }},
    {kMakerValues, u"1.4.1.3.3.%d.1.0", 1, 3,
     [](const SimulatedDevice& device, int tray) { return numberValue(isLoaded(device, tray) ? 32766 : 0); }},
    {kMakerValues, u"1.4.1.3.3.%d.14.0", 1, 3,
     [](const SimulatedDevice& device, int tray) { return textOf(device, trayName(device, tray, "brand")); }},
    {kMakerValues, u"1.4.1.3.3.%d.4.0", 1, 3,
     [](const SimulatedDevice& device, int tray) { return textOf(device, trayName(device, tray, "media")); }},
    {kMakerValues, u"1.4.1.3.3.%d.6.0", 1, 3,
     [](const SimulatedDevice& device, int tray) {
         const auto media = device.text(trayName(device, tray, "media"));
         return media ? numberValue(mediaKind(*media)) : std::nullopt;
     }},
    {kMakerValues, u"1.4.1.3.3.%d.10.0", 1, 3,
     [](const SimulatedDevice& device, int tray) {
         const auto width = device.inches(trayName(device, tray, "width"));
         return width ? numberValue(unitsOf(*width)) : std::nullopt;
     }},
    {kMakerValues, u"1.4.1.3.1.4.0", 0, 0,
     [](const SimulatedDevice& device, int) { return sizeValue(largestRoll(device, "width")); }},
    {kMakerValues, u"1.4.1.3.1.5.0", 0, 0,
     [](const SimulatedDevice& device, int) { return sizeValue(largestRoll(device, "length")); }},
    {kMakerValues, u"1.4.1.8.3.%d.1.0", kFirstOwnMedium, kFirstOwnMedium + kOwnMedia - 1,
     [](const SimulatedDevice& device, int medium) {
         return textOf(device, numbered("own media #", medium - kFirstOwnMedium + 1));
     }},
};

std::unordered_map<std::u16string, std::pair<const Known*, int>> knownByIdentifier() {
    std::unordered_map<std::u16string, std::pair<const Known*, int>> all;
    for (const Known& one : kKnown)
        for (int number = one.first; number <= one.last; ++number)
            all[one.below + formatText(one.identifier, {number})] = {&one, number};
    return all;
}
}  // namespace

std::optional<DeviceValue> valueOf(const SimulatedDevice& device, std::u16string_view identifier) {
    static const auto all = knownByIdentifier();
    const auto found = all.find(std::u16string(identifier));
    return found == all.end() ? std::nullopt : found->second.first->read(device, found->second.second);
}
