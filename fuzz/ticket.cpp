// Tickets come from any program: each is read as a conversion reads it, and applied to a small printer. Start
// with a ticket that printdesk's sample printers wrote.
#include <cstdlib>
#include <fstream>

#include "exchange/kfg_library.h"
#include "exchange/session_tag.h"
#include "exchange/settings_applier.h"
#include "kernel/clock.h"
#include "kernel/machine.h"
#include "kernel/paths.h"
#include "owned.h"
#include "printer/device_lists.h"
#include "settings/private_sections.h"
#include "testing/core.h"
#include "testing/printers.h"

namespace {
// The features have roles and ids, through which public DEVMODE fields can be matched to options;
// Memory has neither and is known by name alone.
constexpr char kPrinter[] = R"(
*ModelName: "Fuzz"
*Feature: PaperSize "Paper" { *Role: PAPER_SIZE *Option: A4 "A4" { *Id: 9 } *Option: B4 "B4" { *Id: 12 } }
*Feature: InputBin "Source" { *Role: PAPER_SOURCE *Option: Tray1 "Tray 1" { *Id: 257 } *Option: Tray3 "Tray 3" { *Id: 259 } }
*Feature: Duplex "Sides" { *Role: DUPLEX *Option: None "Off" { *Id: 1 } *Option: Vertical "On" { *Id: 2 } }
*Feature: Orientation "Orientation" { *Role: ORIENTATION *Option: PORTRAIT "P" { *Id: 1 } *Option: LANDSCAPE "L" { *Id: 2 } }
*Feature: ColorMode "Colour" { *Role: COLOR *Option: Mono "Mono" { *Id: 1 } *Option: 24bpp "Colour" { *Id: 2 } }
*Feature: Memory "Memory" { *Option: 64MB "64" *Option: 256MB "256" }
)";

/// What a conversion would keep in its session.
class Ticket final : public SettingsSource {
public:
    // Keeps the order in which the settings were read and doesn't remove duplicates.
    std::vector<NamedText> list(SettingsTree tree) const override {
        std::vector<NamedText> found;
        for (const auto& [place, setting] : settings)
            if (place == tree) found.push_back(setting);
        return found;
    }
    // The first setting of that name in the tree wins, and names must agree in case. A feature
    // that the ticket doesn't mention gives nothing, which differs from one with an empty text.
    std::optional<std::u16string> read(SettingsTree tree, const WCHAR* feature) const override {
        for (const NamedText& setting : list(tree))
            if (setting.name == feature) return setting.text;
        return {};
    }
    std::vector<std::pair<SettingsTree, NamedText>> settings;
};

// The first call prepares the machine, the printer and the folder, then loads the library; later
// calls return the same one. Whatever needs a host path or the printer must come after it.
const KfgLibrary& library() {
    static const auto loaded = [] {
        setenv("QT_QPA_PLATFORM", "offscreen", 0);
        platform::useMachineFolder({});
        platform::useClock(platform::ClockMode::Instant);  // what is missing is asked for again later
        platform::addPrinter();
        std::filesystem::create_directories(platform::hostPath(u"C:\\"));
        return KfgLibrary::load(kKfgLibrary, KfgLibrary::Functions::All);
    }();
    // Without the library no input would test anything, so this must not pass as success.
    if (!loaded) std::abort();
    return *loaded;
}

// A file that isn't a ticket gives an empty one. Otherwise each section is made the library's
// context before its features are listed and their values read; a section that the ticket lacks is
// skipped. Features without a value are left out.
Ticket readTicket() {
    Ticket ticket;
    const KfgDocument document = KfgDocument::ofFile(library(), u"C:\\ticket.xml");
    if (!document) return ticket;
    for (const std::u16string section : {kPrintingSection, kPhysicalSection}) {
        if (!library()->KFGSetContext(section.c_str())) continue;
        library().visit(section, library().features(), [&](const std::u16string& feature) {
            if (const auto option = library().value(feature))
                ticket.settings.push_back({*treeOf(section, feature), {feature, *option}});
        });
    }
    return ticket;
}
}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // The same bytes are also read as a session tag. The result isn't needed, only that reading
    // ends.
    sessionIn({data, size});
    // Must precede the next statement: its first call sets the machine folder from which
    // hostPath() derives the place of the file.
    library();
    std::ofstream(platform::hostPath(u"C:\\ticket.xml"), std::ios::binary)
        .write(reinterpret_cast<const char*>(data), static_cast<std::streamsize>(size));
    Ticket ticket = readTicket();
    if (ticket.settings.empty()) return 0;
    static const Printer opened(u"Test printer", PRINTER_ALL_ACCESS);
    auto options = platform::PrinterOptions::fromText(kPrinter);
    OEMCUIPPARAM& block = *options.block();
    block.hPrinter = opened.get();
    auto& settings = *static_cast<PrivateDevmode*>(block.pOEMDM);
    // Defaults come first, so that the check at the end also holds for fields that the ticket
    // doesn't mention. The language is set afterwards, so that the defaults can't replace it.
    setAllDefaults(settings, block.pPublicDM);
    settings.pdl = kPcl6;
    // The block takes a pointer to writable characters, so the name lives in a local string that
    // outlasts the applier.
    std::u16string name = u"Test printer";
    block.pPrinterName = name.data();
    PaperListCache papers;
    CZVUiContext sheet;
    sheet.core = &block;
    sheet.papers = &papers;
    SettingsApplier applier(sheet, ticket);
    applier.applyDevmodeItems();
    applier.applyOptionItems();
    applier.applyPhysical();
    // The rules that settings must keep whatever the ticket asked for: the watermark's text ends
    // within its field, the scale is 25 to 1000 and the sheet code 1 to 6. A ticket with a scale
    // of 5000 may be refused or limited, but 5000 must not arrive here.
    const bool isSound = settings.watermark.text[255] == 0 && settings.scalePercent >= 25 &&
                         settings.scalePercent <= 1000 && settings.pagesPerSheetCode >= 1 &&
                         settings.pagesPerSheetCode <= 6;
    if (!isSound) std::abort();
    return 0;
}
