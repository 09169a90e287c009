// What the settings take over each time that the preferences open.
#include "rules/trees/document_opening.h"

#include <winsplp.h>

#include "devmode_view.h"
#include "kernel/text.h"
#include "spooler/printers.h"
#include "testing/installed_machine.h"
#include "testing/option_page.h"
#include "testing/windows.h"
#include "tests/oemui/ui/page_sheet.h"
#include "tests/oemui/ui/rules/printer_rules.h"

using namespace page_tests;
using namespace platform::testing;
using testing::EndsWith;

namespace {

// Each test here puts the sheet into the state that an opening finds and then calls one step of
// the opening directly, so a failure points at that step and not at the whole run.
class Opening : public rules_tests::PrinterRules {
protected:
    // Looked up through the sheet at each call, so a test reads the block as the last step left
    // it. The sheet must have stored settings, as the pointer is followed unchecked.
    PrivateDevmode& stored() { return *sheet->storedSettings(); }
};

TEST_F(Opening, PagesCanBeLaidOutWhereJobsWaitForOurPrintProcessor) {
    useText("");
    // The capability is the same for all cases, so the mode can differ only through the port, the
    // processor, the attributes or the caller's flags.
    const PRINTPROCESSOR_CAPS_1 reverses{.dwLevel = 1, .dwPageOrderFlags = REVERSE_PRINT};
    ASSERT_TRUE(writePrinterValue(printer.get(), nullptr, u"PrintProcCaps_EMF", REG_BINARY, &reverses,
                                  sizeof reverses));
    // The first row is the base, and each later row changes just one thing in it. A new condition
    // should do the same, or a wrong mode no longer tells its cause.
    const struct {
        const char* what;
        WCHAR port[8];
        WCHAR processor[12];
        DWORD attributes, callerFlags;
        std::int32_t mode;
    } cases[] = {{"ours", u"LPT1:", u"quillop", 0, 0, kAllLayoutFunctions},
                 {"the system's", u"LPT1:", u"WinPrint", 0, 0, 2},
                 {"somebody's", u"LPT1:", u"other", 0, 0, kNoLayoutFunctions},
                 {"into a file", u"file:", u"quillop", 0, 0, kNoLayoutFunctions},
                 {"past the spooler", u"LPT1:", u"quillop", PRINTER_ATTRIBUTE_DIRECT, 0, kNoLayoutFunctions},
                 {"for a program that prints itself", u"LPT1:", u"quillop", 0, 0x20, kNoLayoutFunctions}};
    for (const auto& one : cases) {
        auto changed = platform::spooler::findPrinter(u"Test printer");
        ASSERT_TRUE(changed);
        // All four values are written anew for each row, so nothing of the row before it lingers.
        // The printer has to be stored before VSetSpoolingMode runs.
        changed->port = one.port;
        changed->processor = one.processor;
        changed->attributes = one.attributes;
        platform::spooler::storePrinter(*changed);
        stored().applicationFlags = one.callerFlags;
        VSetSpoolingMode(*sheet);
        EXPECT_EQ(stored().spoolingMode, one.mode) << one.what;
    }
}

TEST_F(Opening, ASourceBehindAMediumIsTakenOnce) {
    useText("*PostScript: TRUE\n*Attribute: ZVPDLType \"PS\"\n");
    writeNumber(u"CombinedMediaStatus", 1);
    writeNumber(u"ZVMediaCount", 3);
    sheet->pdlType = kPostScript;
    DEVMODEW& devmode = *sheet->core->pPublicDM;
    // Both ways to the public part now lead to the same block, so what the test writes through
    // devmode is what the step reads.
    sheet->publicPart = &devmode;
    // DMBIN_FORMSOURCE names no tray of its own, so the remembered 259 replaces 258 and the memory
    // is set back to 0.
    devmode.dmDefaultSource = DMBIN_FORMSOURCE;
    devmode.dmMediaType = 260;
    stored().otherPages = {258, 260};
    stored().rememberedSource = 259;
    keepCombinedSource(*sheet);
    EXPECT_EQ(stored().otherPages.source, 259);
    EXPECT_EQ(stored().rememberedSource, 0);
    // With 0 remembered, a second run has to leave 259 alone and must not store the 0 as a source.
    keepCombinedSource(*sheet);
    EXPECT_EQ(stored().otherPages.source, 259) << "nothing else was meant";
    // A real source in the public part wins: 257 takes the place of 259.
    devmode.dmDefaultSource = 257;
    keepCombinedSource(*sheet);
    EXPECT_EQ(stored().otherPages.source, 257);
}

// Only the presence of this object matters to attachButtons here, so both answers are a plain
// refusal.
struct Dialogs : OptionDialogs {
    bool chooseTiles(HWND) override { return false; }
    bool adjust(HWND, Feature) override { return false; }
};

TEST_F(Opening, ButtonsStandWhereADialogOpens) {
    useSample("photo.gpd");
    const auto button = [&] { return options->item("ZVDryTimeOption")->pExtPush; };
    attachButtons(*sheet);
    EXPECT_FALSE(button());
    Dialogs dialogs;
    // The sheet keeps just the address, so the object has to outlive the call that follows.
    sheet->ports.dialogs = &dialogs;
    attachButtons(*sheet);
    ASSERT_TRUE(button());
    EXPECT_EQ(button()->pTitle, sheet->text(4637));
}

using OpenPreferences = PageTest;

TEST_F(OpenPreferences, ShowOrientationAndPageOrderOnceAndFollowPrograms) {
    for (const WCHAR* const name : {kOffice, kOfficePostScript}) {
        SCOPED_TRACE(platform::toUtf8(name));
        Preferences preferences(name);
        // Windows regards dmOrientation only when its bit in dmFields is set.
        preferences.devmode->dmFields |= DM_ORIENTATION;
        preferences.devmode->dmOrientation = DMORIENT_LANDSCAPE;
        preferences.show([&](HWND sheet, HWND page) {
            EXPECT_EQ(optionLine(page, u"Orientation"), u"") << "it has a place on a page";
            EXPECT_EQ(page_tests::chosen(showPage(sheet, u"Finishing"), u"Orientation"), "Landscape");
            // Back from Finishing to the options before the test uses their page again.
            showOptions(sheet);
            EXPECT_TRUE(page_tests::choose(page, u"Orientation", u"Portrait"));
            EXPECT_TRUE(chooseOption(page, u"Page order", u"Back to Front"));
            EXPECT_EQ(optionLine(page, u"Page order"), u"Page order: Back to Front");
            EXPECT_TRUE(click(sheet, IDOK));
        });
        // Landscape went in and Portrait was chosen, so the public field and the private copy must
        // both have followed once OK was clicked.
        EXPECT_EQ(preferences.devmode->dmOrientation, DMORIENT_PORTRAIT);
        const PrivateDevmode* const settings = settingsBlockOf(preferences.devmode.get());
        ASSERT_TRUE(settings);
        EXPECT_EQ(settings->pageOrder, 1);
        EXPECT_EQ(settings->orientation, DMORIENT_PORTRAIT);
        EXPECT_EQ(settings->paperSizeCopy, preferences.devmode->dmPaperSize);
        EXPECT_NE(settings->manualFeedSource, 0) << "for the print processor";
    }
}

TEST_F(OpenPreferences, NewPrintersTellProgramsWhatTheyCan) {
    // The temporary Printer lives until the end of the whole expression, so its handle is still
    // open while the number is read.
    for (const auto& [name, speed] : {std::pair{kOffice, DWORD{40}}, {kOfficePostScript, DWORD{35}}})
        EXPECT_EQ(readPrinterNumber(Printer(name, PRINTER_ACCESS_USE).get(), nullptr, u"printRate"), speed);
    const Printer printer(kOffice, PRINTER_ACCESS_USE);
    EXPECT_EQ(readPrinterText(printer.get(), nullptr, u"DuplexerInstalled"), u"TRUE");
    const auto plugin = readPrinterText(printer.get(), nullptr, u"ConvertTicketModule");
    ASSERT_TRUE(plugin);
    // Only the end of the name is compared, so the module may lie in whatever folder it was
    // installed to.
    EXPECT_THAT(platform::toUtf8(*plugin), EndsWith("brenzat.DLL"));
}
}  // namespace
