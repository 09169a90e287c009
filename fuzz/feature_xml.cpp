// Feature descriptions from outside: everything that a sheet does with one, on a small printer whose features
// carry the names that the samples use. Start with the samples' descriptions as corpus.
#include <cstdint>
#include <cstdlib>
#include <fstream>

#include "device/alerts.h"
#include "kernel/machine.h"
#include "rules/description/constraints.h"
#include "rules/description/event_hooks.h"
#include "rules/description/feature_xml.h"
#include "testing/core.h"
#include "testing/windows.h"

// Only MediaType has a role and ids here; the other features are found by their names alone. The
// one constraint forbids Stapling.1left together with MediaType.ENVELOPE, so a description that
// selects both meets a conflict.
static constexpr char kPrinter[] = R"(
*ModelName: "Fuzz"
*Feature: MediaType "Paper" { *Role: MEDIA_TYPE *Option: PLAIN "Plain" { *Id: 1 } *Option: ENVELOPE "Envelope" { *Id: 256 }
  *Option: PREMIUM_PHOTO "Photo" { *Id: 257 } }
*Feature: InputBin "Source" { *Option: Tray1 "Tray 1" *Option: Tray3 "Tray 3" *Option: Sheet "Sheet" *DefaultOption: Tray3 }
*Feature: Stapling "Staple" { *Option: None "None" *Option: 1left "One" }
*Feature: PrintQuality "Quality" { *Option: Fast "Fast" *Option: FastDraft "Draft" *Option: Normal "Normal" *Option: Best "Best" }
*Feature: PrintQualityGroup { *Option: PQGroup_1 "1" *Option: PQGroup_3 "3" }
*Feature: Resolution { *Option: 300dpi "300" *Option: 1200dpi "1200" }
*InvalidCombination: (Stapling.1left, MediaType.ENVELOPE)
)";

/// The library of fonts never frees what it reads first, which would end the search there.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    // The leak checker finds this function by its name, which is why it has C linkage and default
    // visibility. The text is one rule per line.
    return "leak:libfontconfig\n";
}

// The set-up runs once, at the first input, and every later input reuses the same path. The
// environment variable must be set before anything starts Qt, and the 0 keeps a value that was
// given from outside. Message boxes are answered with IDOK, since nobody is there to press a
// button.
static const std::filesystem::path& descriptionFile() {
    static const std::filesystem::path file = [] {
        setenv("QT_QPA_PLATFORM", "offscreen", 0);
        platform::useMachineFolder({});
        std::filesystem::create_directories(platform::hostPath(u"C:\\"));
        platform::testing::answerAllMessageBoxes(IDOK);
        return platform::hostPath(u"C:\\rules.xml");
    }();
    return file;
}

// Calls the readers that the feature and event macros don't reach. Their results are dropped: what
// counts is that they return at all, whatever the elements contain.
static void readLists(CZVFeatureXml& xml) {
    for (const XmlNode& element : xml.docSettings.all()) xml.docSelections(element);
    for (const XmlNode& element : xml.rollWidths.all()) CZVFeatureXml::bidiOptions(element);
    Preset preset;
    for (const XmlNode& element : xml.presets.all()) xml.readPresetEntry(element, preset);
    BorderlessPaper paper;
    xml.getBorderlessInfo(u"A4", paper);
    std::vector<std::u16string> first, second;
    xml.groupLists(u"ZVMarginType", first, second);
    DeviceAlertSet alerts;
    if (alerts.load(xml.document()))
        alerts.evaluate({}, [](const std::vector<std::u16string>& identifiers) {
            // Stands in for the device with one answer per identifier, in the same order. The type
            // follows from the length, 1 + size % 4, so an identifier of 6 characters gets type 3
            // and types stay within 1 to 4. The bytes are two whatever the type, so readers also
            // meet a length that doesn't suit it.
            std::vector<std::optional<DeviceAnswer>> answers;
            for (const std::u16string& one : identifiers)
                answers.push_back(DeviceAnswer{static_cast<BYTE>(1 + one.size() % 4), {0x25, 0x73}});
            return answers;
        });
    readConstraints(xml.document());
    // Takes the path and not the loaded document, so the file must still hold this input.
    readEventHooks(u"C:\\rules.xml");
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // The stream is a temporary that closes at the end of this statement, so the file is complete
    // before open() reads it. Opening it also cuts what a longer input left behind.
    std::ofstream(descriptionFile(), std::ios::binary)
        .write(reinterpret_cast<const char*>(data), static_cast<std::streamsize>(size));
    CZVFeatureXml xml;
    if (!xml.open(u"C:\\rules.xml") || !xml.load()) return 0;
    // Made anew for each input, so that options chosen by one description's macros can't change
    // the result of the next.
    auto printer = platform::PrinterOptions::fromText(kPrinter);
    for (const XmlNode& feature : xml.features.all())
        xml.runNodeMacros(feature.childText(u"name"), printer.block());
    for (const XmlNode& event : xml.events.all()) xml.scanFeatureMacros(xml.events, event.childText(u"name"));
    readLists(xml);
    platform::testing::takeMessageBoxes();
    return 0;
}
