// Settings that a program takes from one of our printers to another.
#include <cstring>

#include "../page_sheet.h"
#include "devmode_view.h"
#include "exchange/unattended_sheets.h"
#include "exchange_test.h"
#include "settings/settings_codes.h"
#include "spooler/printers.h"
#include "text.h"

using namespace exchange_tests;

namespace {

// Carries settings from one printer to another through DocumentPropertiesW and checks what
// arrives. Most tests confirm a sheet for a source printer, change its public fields or its
// private block, and merge the result into each destination. Merging null settings gives the
// destination's own values to compare with. Choices such as copies, orientation and watermark
// travel, while numbers a driver made up travel only between printers with the same driver. The
// later tests also confirm or print after the transfer, because those steps have to respect the
// same limits.
struct OtherPrinters : ExchangeTest {
    /// As a program that shows no sheet.
    static DevmodeBuffer merge(const WCHAR* name, DEVMODEW* settings) {
        const Printer printer(name, PRINTER_ACCESS_USE);
        // DocumentPropertiesW takes the device name through a pointer to non-const, so it gets a
        // writable copy.
        std::u16string text = name;
        const auto ask = [&](DEVMODEW* out, DWORD mode) {
            return DocumentPropertiesW(nullptr, printer.get(), text.data(), out, settings, mode);
        };
        // With mode 0 the call fills nothing and returns the bytes needed for the public part and
        // the driver's private part together.
        DevmodeBuffer result(static_cast<std::size_t>(ask(nullptr, 0)));
        // Without DM_IN_PROMPT no dialog appears. The settings may be null, and callers then take
        // the result as the printer's own settings.
        EXPECT_EQ(ask(result.get(), DM_IN_BUFFER | DM_OUT_BUFFER), IDOK);
        return result;
    }
    // The reference points into the buffer, so it must not be used after the buffer is destroyed
    // or assigned anew.
    static const PrivateDevmode& blockOf(DevmodeBuffer& settings) { return *settingsBlockOf(settings.get()); }
};

TEST_F(OtherPrinters, TakeTheChoicesAndStayWhatTheyAre) {
    DevmodeBuffer offices = confirmDocumentSheet(nullptr, kOffice.name, nullptr);
    // This refers to the private block inside the office's buffer, so the changes below are part
    // of what each merge receives.
    PrivateDevmode& chosen = *settingsBlockOf(offices.get());
    chosen.retentionMode = static_cast<int>(Retention::StoredJob);
    chosen.useDifferentPaper = chosen.frontCoverOn = 1;
    chosen.watermarkOn = chosen.outputFaceUp = 1;
    chosen.hasDisk = 0;  // since the printer's defaults were stored
    // DMMEDIA_USER is 256, so this is type 258, a number that only the driver that defined it can
    // interpret.
    offices.get()->dmMediaType = DMMEDIA_USER + 2;
    copyText(chosen.recentMedia[0], u"Bond");
    for (const auto& [description, name] : platform::testing::samplePrinters()) {
        SCOPED_TRACE(description);
        // Both merges go to the same printer: the first shows what it has by itself, the second
        // what the office's settings change.
        DevmodeBuffer own = merge(name.c_str(), nullptr), merged = merge(name.c_str(), offices.get());
        const PrivateDevmode &before = blockOf(own), &settings = blockOf(merged);
        const bool isSame = name == kOffice.name;
        EXPECT_EQ(settings.pdl, before.pdl);
        EXPECT_EQ(settings.customMaxWidth, before.customMaxWidth);
        EXPECT_EQ(canStoreJobs(settings), canStoreJobs(before));
        // A stored job survives only where the destination can store jobs; elsewhere the mode
        // falls back to 0.
        EXPECT_EQ(settings.retentionMode, canStoreJobs(before) ? chosen.retentionMode : 0);
        EXPECT_EQ(settings.watermarkOn, 1);
        EXPECT_EQ(settings.hasDisk, (isSame ? chosen : before).hasDisk);
        EXPECT_EQ(settings.outputFaceUp, (isSame ? chosen : before).outputFaceUp) << "it follows the bin";
        // Covers count as present only when both switches are set, so on another sample printer at
        // least one must have been cleared.
        EXPECT_EQ(settings.useDifferentPaper && settings.frontCoverOn, isSame);
        EXPECT_EQ(merged.get()->dmMediaType, (isSame ? offices : own).get()->dmMediaType);
        EXPECT_EQ(textIn(settings.recentMedia[0]) == u"Bond", isSame);
    }

    // Its numbers mean the same where the driver is the same.
    auto second = *platform::spooler::findPrinter(kOffice.name);
    second.name = u"Second floor";
    platform::spooler::storePrinter(second);
    DevmodeBuffer merged = merge(second.name.c_str(), offices.get());
    EXPECT_TRUE(blockOf(merged).useDifferentPaper && blockOf(merged).frontCoverOn);
    EXPECT_EQ(blockOf(merged).outputFaceUp, 1);
    EXPECT_EQ(merged.get()->dmMediaType, offices.get()->dmMediaType);
}

/// Drivers number sizes, trays and types of their own alike: the office's letterhead in tray 3 would be
/// brochure paper on the studio's roll, and its sheets to the edges would be posters on the wide printer.
TEST_F(OtherPrinters, KnowNothingOfEachOthersOwnNumbers) {
    // Letterhead and brochure paper share the number 258 on purpose: a merge that copied the
    // number would look valid and still select the wrong paper.
    constexpr SHORT kTray1 = 257, kTray3 = 259, kA3ToTheEdges = 310, kPhotoPaper = 303;
    constexpr DWORD kLetterhead = 258, kBrochure = 258;
    struct Case {
        const SamplePrinter& from;
        SHORT paper, source;
        DWORD type;
        std::vector<SamplePrinter> others;
    };
    // The office case sends a standard size with its own tray and type. The ink case sends a size
    // of its own, 310, which has to arrive as the standard DMPAPER_A3.
    for (const Case& test :
         {Case{kOffice, DMPAPER_A3, kTray3, kLetterhead, {kInk, kWide, kWidePostScript, kOfficePostScript}},
          Case{kInk,
               kA3ToTheEdges,
               kTray1,
               kBrochure,
               {kOffice, kOfficePostScript, kWide, kWidePostScript}}}) {
        DevmodeBuffer settings = confirmDocumentSheet(nullptr, test.from.name, nullptr);
        DEVMODEW& devmode = *settings.get();
        devmode.dmPaperSize = test.paper;
        devmode.dmDefaultSource = test.source;
        devmode.dmMediaType = test.type;
        devmode.dmOrientation = DMORIENT_LANDSCAPE;
        devmode.dmCopies = 3;
        // The source printer confirms the changed fields first. The assertions after it make sure
        // that it accepted them, so that later differences come from the merge.
        DevmodeBuffer chosen = confirmDocumentSheet(nullptr, test.from.name, &devmode);
        ASSERT_EQ(chosen.get()->dmPaperSize, test.paper);
        ASSERT_EQ(chosen.get()->dmDefaultSource, test.source);
        ASSERT_EQ(chosen.get()->dmMediaType, test.type);
        // These are set after the confirmation, so they reach the merge exactly as written. Size
        // 303 is the source driver's number, so the destination has to switch fitting off.
        settingsBlockOf(chosen.get())->fitToPaper = 1;
        settingsBlockOf(chosen.get())->fitPaperSize = kPhotoPaper;
        for (const SamplePrinter& other : test.others) {
            DevmodeBuffer usual = merge(other.name, nullptr);
            // Starting the destination on Letter proves that A3 in the result came from the other
            // printer's settings and was not already its default. The second merge lets the driver
            // settle the change before it becomes everybody's starting point.
            usual.get()->dmPaperSize = DMPAPER_LETTER;
            usual = merge(other.name, usual.get());
            page_tests::startEverybodyWith(usual.get(), other.name);
            // The settings name either their real source or a printer that this test never adds,
            // so they must be recognised as foreign in both cases.
            for (const WCHAR* const name : {test.from.name, u"Third floor"}) {
                SCOPED_TRACE(testing::Message() << platform::toUtf8(name) << " to " << other.description);
                copyText(chosen.get()->dmDeviceName, name);
                DevmodeBuffer merged = merge(other.name, chosen.get());
                EXPECT_EQ(merged.get()->dmPaperSize, DMPAPER_A3);
                EXPECT_EQ(merged.get()->dmDefaultSource, usual.get()->dmDefaultSource);
                EXPECT_EQ(merged.get()->dmMediaType, usual.get()->dmMediaType);
                EXPECT_EQ(blockOf(merged).otherPages.media, blockOf(usual).otherPages.media);
                EXPECT_EQ(blockOf(merged).fitToPaper, 0);
                EXPECT_EQ(merged.get()->dmOrientation, DMORIENT_LANDSCAPE);
                EXPECT_EQ(merged.get()->dmCopies, 3);
            }
        }
    }
}

/// The part that programs know has one number for all layouts with several pages.
TEST_F(OtherPrinters, KeepHowManyPagesShareASheet) {
    const auto pagesOn = [](const std::u16string& name, DevmodeBuffer& settings) {
        // This reads the job option the driver core derives from the settings, so it tests what
        // would be printed and not merely a stored field.
        return platform::drivercore::jobSettings(name, settings.get())->options["PagesPerSheet"];
    };
    for (const SamplePrinter& office : {kOffice, kOfficePostScript}) {
        page_tests::PageSheet chosen(office.name);
        chosen.use(u"Finishing", [](HWND page) {
            EXPECT_TRUE(page_tests::choose(page, u"Pages per sheet", u"6 pages per sheet"));
        });
        for (const auto& [description, name] : platform::testing::samplePrinters()) {
            SCOPED_TRACE(std::string(office.description) + " to " + description);
            // The second initializer uses the first variable, so their order matters. The layout
            // has to survive both the merge and a later confirmation on the destination.
            DevmodeBuffer merged = merge(name.c_str(), chosen.devmode.get()),
                          confirmed = confirmDocumentSheet(nullptr, name.c_str(), merged.get());
            EXPECT_EQ(pagesOn(name, merged), "6");
            EXPECT_EQ(pagesOn(name, confirmed), "6");
        }
    }
}

TEST_F(OtherPrinters, PrintWithoutQuestionsAndCoversOfAnother) {
    DevmodeBuffer offices = confirmDocumentSheet(nullptr, kOffice.name, nullptr);
    PrivateDevmode& chosen = *settingsBlockOf(offices.get());
    chosen.retentionMode = static_cast<int>(Retention::StoredJob);
    chosen.useDifferentPaper = chosen.frontCoverOn = 1;
    page_tests::PageSheet ink(kInk.name);
    // The ink printer's sheet gets the office's settings byte for byte, without a merge. The block
    // is allocated at the office's size, so the copy fits even if the two drivers' sizes differ.
    ink.devmode = platform::drivercore::DevmodeBlock(offices.size());
    std::memcpy(ink.devmode.get(), offices.get(), offices.size());
    // One page has to give one side: a cover would add another.
    EXPECT_EQ(ink.print(1).sides.size(), 1u);  // a dialog that opened would fail the test
}

TEST_F(OtherPrinters, LoseCoversThatNobodyCanTakeAway) {
    DevmodeBuffer settings = confirmDocumentSheet(nullptr, kPhoto.name, nullptr);
    PrivateDevmode& block = *settingsBlockOf(settings.get());
    // Source and destination are the same printer here, so the covers are dropped because of what
    // this printer offers, not because the settings are foreign.
    block.useDifferentPaper = block.frontCoverOn = 1;
    DevmodeBuffer confirmed = confirmDocumentSheet(nullptr, kPhoto.name, settings.get());
    EXPECT_EQ(blockOf(confirmed).useDifferentPaper, 0);
}

}  // namespace
