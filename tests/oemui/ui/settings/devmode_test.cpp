/*
 * Drives handleDevmode() through its requests for size, defaults, conversion and merging, and
 * checks the settings block it leaves behind. The fixture holds an input and an output DEVMODE;
 * ask() wires both into one parameter block, so a test prepares "in", asks, and reads "out". Some
 * results come from the public part, the printer's data or the calling process instead of the
 * input block, which is why tests change those between calls. Two further tests check job storage
 * and the plugin's answers about itself.
 */
#include <gmock/gmock.h>

#include "devmode_view.h"
#include "kernel/machine.h"
#include "owned.h"
#include "printer_data.h"
#include "private_devmode.h"
#include "settings/app_info.h"
#include "settings/devmode_handling.h"
#include "settings/private_sections.h"
#include "settings/settings_codes.h"
#include "testing/printers.h"
#include "testing/system.h"
#include "testing/users.h"
#include "text.h"

namespace {
// A DEVMODE as it lies in memory: the public part, 64 bytes belonging to the core driver, then the
// settings block. dmDriverExtra counts both private parts, since the block is found by its
// distance from the start and checked against that size.
struct WholeDevmode {
    DEVMODEW publicPart{};
    BYTE corePart[64] = {'P', 'R', 'I', 'V'};
    PrivateDevmode block{};

    WholeDevmode() {
        publicPart.dmSize = sizeof publicPart;
        publicPart.dmDriverExtra = sizeof corePart + sizeof block;
        publicPart.dmFields = DM_DUPLEX;
        publicPart.dmOrientation = DMORIENT_PORTRAIT;
        publicPart.dmPaperSize = DMPAPER_A4;
        publicPart.dmDuplex = DMDUP_SIMPLEX;
        publicPart.dmDefaultSource = 7;
        publicPart.dmMediaType = 300;
        publicPart.dmPrintQuality = 1200;
    }
};
// Padding between the parts would move the block away from where the sizes in the DEVMODE say it
// is.
static_assert(sizeof(WholeDevmode) == sizeof(DEVMODEW) + 64 + sizeof(PrivateDevmode));

class SettingsBlock : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::addPrinter();
        printer = Printer(u"Test printer", PRINTER_ALL_ACCESS);
    }
    void TearDown() override {
        // The handle is closed while the machine it was opened on is still there.
        printer.reset();
        platform::useMachineFolder({});
    }
    // The input block is passed separately from "in", so that a test can hand over null or a bare
    // header while the public part stays the same.
    BOOL ask(DWORD type, void* input) {
        OEMDMPARAM parameters{
            sizeof parameters, nullptr,         printer.get(), reinterpret_cast<HANDLE>(0x10000),
            &in.publicPart,    &out.publicPart, input,         &out.block,
            sizeof out.block};
        // Opened anew for each request, because tests switch the calling process between two
        // calls.
        AppInfo caller;
        caller.open();
        return handleDevmode(type, &parameters, caller);
    }
    void useSettings() { setAllDefaults(in.block, &in.publicPart); }

    Printer printer;
    WholeDevmode in, out;
};

TEST_F(SettingsBlock, TellsItsSizeAndRefusesLessRoom) {
    // Without an output block this is the question for the size, which is answered in cbBufSize.
    OEMDMPARAM parameters{
        .cbSize = sizeof parameters, .hPrinter = printer.get(), .hModule = reinterpret_cast<HANDLE>(0x10000)};
    AppInfo caller;
    EXPECT_TRUE(handleDevmode(OEMDM_SIZE, &parameters, caller));
    EXPECT_EQ(parameters.cbBufSize, 6552u);
    parameters.pOEMDMOut = &out.block;
    // One byte less than needed. The request must fail before anything is written, hence the check
    // that the header is still zero.
    parameters.cbBufSize = 6551;
    EXPECT_FALSE(handleDevmode(OEMDM_DEFAULT, &parameters, caller));
    EXPECT_EQ(out.block.header.dwSize, 0u);
    EXPECT_FALSE(handleDevmode(OEMDM_SIZE, nullptr, caller));
    EXPECT_EQ(GetLastError(), ERROR_INVALID_DATA);
}

TEST_F(SettingsBlock, BeginsWithDefaults) {
    ASSERT_TRUE(ask(OEMDM_DEFAULT, nullptr));
    EXPECT_TRUE(isCurrentBlock(&out.block));
    // Compared as bytes, so this fixes the order in memory and not just the number.
    EXPECT_EQ(std::memcmp(&out.block.header.dwSignature, "IUVZ", 4), 0);
    EXPECT_EQ(textIn(out.block.watermark.name), u" [none]");
    EXPECT_EQ(out.block.paperSize, DMPAPER_A4);
    // The 300 is the dmMediaType set by WholeDevmode, so defaults follow the public part where it
    // has a say.
    EXPECT_EQ(out.block.otherPages.media, 300);
    EXPECT_EQ(out.block.startPage, -1);
    EXPECT_TRUE(out.block.marker[0] && out.block.marker[1]);
    EXPECT_EQ(settingsBlockOf(&out.publicPart), &out.block);
}

TEST_F(SettingsBlock, CarriesEverySettingOver) {
    // Each byte of the input is different from what the defaults would write there.
    useSettings();
    auto* const bytes = reinterpret_cast<BYTE*>(&in.block);
    // The header is left out, as a block with a damaged one would be replaced by defaults.
    // Flipping bits with a nonzero mask changes every byte it touches.
    for (std::size_t i = sizeof in.block.header; i < sizeof in.block; ++i) bytes[i] ^= 0x55;
    // These fields get proper values after the loop, which would otherwise scramble them again.
    // The flag for a custom user name, for one, decides whether the name in the block is kept.
    in.block.resolutionLimit = 2;
    in.block.spoolingMode = 3;
    in.block.customUserName = 1;
    in.block.halveLargePages = 0;
    in.publicPart.dmCopies = 5;
    ASSERT_TRUE(ask(OEMDM_CONVERT, &in.block));
    // The 5 comes from dmCopies; the scrambled number in the block loses against it.
    EXPECT_EQ(out.block.copies, 5);
    EXPECT_EQ(out.block.scalePercent, in.block.scalePercent);
    EXPECT_EQ(out.block.otherPages.source, in.block.otherPages.source);
    EXPECT_EQ(std::memcmp(&out.block.sessionTag, &in.block.sessionTag, sizeof in.block.sessionTag), 0);
    EXPECT_EQ(out.block.posterTiles[24], in.block.posterTiles[24]);
    EXPECT_EQ(out.block.customTargetWidth, 0);  // belongs to the form chosen anew
    EXPECT_EQ(out.block.imageShift.backRight, in.block.imageShift.backRight);
    EXPECT_EQ(out.block.imageShift.inInches, 0);  // only how a dialog showed it
    EXPECT_EQ(out.block.watermark.face[255], 0);  // filled to the brim, and ended
}

TEST_F(SettingsBlock, AnUnknownBlockGivesDefaults) {
    useSettings();
    // Values unlike the defaults of 52 and -1, so that anything taken from a rejected block shows.
    in.block.watermark.angle = 10;
    in.block.startPage = 812;
    in.publicPart.dmCopies = 3;
    const auto expectDefaults = [&](void* input, const char* why) {
        // Cleared each time, or a valid block left by the previous call could pass for the result
        // of this one.
        out = {};
        ASSERT_TRUE(ask(OEMDM_CONVERT, input)) << why;
        EXPECT_TRUE(isCurrentBlock(&out.block)) << why;
        EXPECT_EQ(out.block.watermark.angle, 52) << why;
        EXPECT_EQ(out.block.startPage, -1) << why;
    };
    expectDefaults(nullptr, "none at all");
    in.block.header.dwVersion = 0x110011;
    expectDefaults(&in.block, "older");
    // Copies survive although the block was rejected, because they are read from the public part.
    EXPECT_EQ(out.block.copies, 3);
    in.block.header = {12, kSettingsSignature, kSettingsVersion};
    expectDefaults(&in.block, "shorter");
    in.block.header = {sizeof(PrivateDevmode), 0x12345678, kSettingsVersion};
    expectDefaults(&in.block, "somebody else's");
    in.block.header = kSettingsHeader;
    // The header is valid again and claims the full size, but the DEVMODE has room for just 400
    // bytes of the block. The smaller figure must win.
    in.publicPart.dmDriverExtra = 64 + 400;
    expectDefaults(&in.block, "cut off by its DEVMODE");

    // A header and nothing behind it: whatever is read further is found by the sanitizer.
    const auto header =
        std::make_unique<OEM_DMEXTRAHEADER>(OEM_DMEXTRAHEADER{12, kSettingsSignature, kSettingsVersion});
    expectDefaults(header.get(), "a header alone");
}

TEST_F(SettingsBlock, MergeChangesABlockThatIsValidAlready) {
    setAllDefaults(out.block, &out.publicPart);
    // A mark that defaults would overwrite. It has to outlast a merge with a block of unknown
    // version, which succeeds without taking anything over.
    out.block.printerCode = 9;
    useSettings();
    in.block.header.dwVersion = 1;
    ASSERT_TRUE(ask(OEMDM_MERGE, &in.block));
    EXPECT_EQ(out.block.printerCode, 9);
    // Unlike a conversion, which answers null with defaults, a merge needs an input.
    EXPECT_FALSE(ask(OEMDM_MERGE, nullptr));
}

TEST_F(SettingsBlock, TheTurningSideFollowsTheLayout) {
    struct Case {
        int pagesPerSheet, booklet, flipUp, orientation, duplex;
    };
    // Pages per sheet are given as codes, not as counts. Flipping up, landscape, code 2 and a
    // booklet each swap the turning side, and two swaps cancel out: flipping up on a landscape
    // page ends at DMDUP_VERTICAL, like the plain first row.
    for (const Case& test : std::initializer_list<Case>{{1, 0, 0, DMORIENT_PORTRAIT, DMDUP_VERTICAL},
                                                        {1, 0, 1, DMORIENT_PORTRAIT, DMDUP_HORIZONTAL},
                                                        {1, 0, 1, DMORIENT_LANDSCAPE, DMDUP_VERTICAL},
                                                        {2, 0, 0, DMORIENT_PORTRAIT, DMDUP_HORIZONTAL},
                                                        {3, 0, 0, DMORIENT_PORTRAIT, DMDUP_VERTICAL},
                                                        {1, 1, 0, DMORIENT_PORTRAIT, DMDUP_HORIZONTAL}}) {
        useSettings();
        in.block.spoolingMode = 1;
        in.block.pagesPerSheetCode = test.pagesPerSheet;
        in.block.booklet = test.booklet;
        in.block.flipPagesUp = test.flipUp;
        in.publicPart.dmOrientation = static_cast<SHORT>(test.orientation);
        // Each case starts from the same side, so the rows expecting DMDUP_VERTICAL prove that the
        // value is rewritten.
        in.publicPart.dmDuplex = DMDUP_HORIZONTAL;
        ASSERT_TRUE(ask(OEMDM_CONVERT, &in.block));
        EXPECT_EQ(out.publicPart.dmDuplex, test.duplex) << test.pagesPerSheet << test.booklet << test.flipUp;
    }
    // The block still holds the booklet of the last case, and even that must not switch duplex on.
    in.publicPart.dmDuplex = out.publicPart.dmDuplex = 0;  // the printer has no unit
    ASSERT_TRUE(ask(OEMDM_CONVERT, &in.block));
    EXPECT_EQ(out.publicPart.dmDuplex, 0);
}

TEST_F(SettingsBlock, LowersTheQualityOfPagesTooLargeForIt) {
    struct Case {
        int length, quality, expected;
    };
    out.publicPart.dmPaperSize = DMPAPER_USER;  // no form: the DEVMODE tells the size
    // Lengths are tenths of a millimetre, 254 to the inch. A page of 44 inches would have 52800
    // lines at 1200 dpi and gets 600 dpi; one of 11 inches keeps 1200. DMRES_HIGH is a negative
    // grade instead of a resolution and stays, as does the quality when the length is unknown.
    for (const Case& test : std::initializer_list<Case>{{44 * 254, 1200, 600},
                                                        {11 * 254, 1200, 1200},
                                                        {44 * 254, DMRES_HIGH, DMRES_HIGH},
                                                        {0, 1200, 1200}}) {
        useSettings();
        in.block.resolutionLimit = 1;
        out.publicPart.dmPaperWidth = 2100;
        out.publicPart.dmPaperLength = static_cast<SHORT>(test.length);
        // Size and quality are set in the output, as that is the DEVMODE the conversion corrects.
        out.publicPart.dmPrintQuality = static_cast<SHORT>(test.quality);
        ASSERT_TRUE(ask(OEMDM_CONVERT, &in.block));
        EXPECT_EQ(out.publicPart.dmPrintQuality, test.expected) << test.length;
    }
}

TEST_F(SettingsBlock, RemembersWhoPrints) {
    platform::useSystem({.processPath = u"C:\\Office\\OUTLOOK.EXE"});
    useSettings();
    ASSERT_TRUE(ask(OEMDM_CONVERT, &in.block));
    EXPECT_EQ(std::string(out.block.callingModule), "OUTLOOK.EXE");
    EXPECT_EQ(out.block.applicationFlags, 0x40000000u);
    EXPECT_EQ(textIn(out.block.applicationPath), u"C:\\Office\\OUTLOOK.EXE");
    platform::testing::signIn({.name = u"J\u00F6rg"});
    ASSERT_TRUE(ask(OEMDM_CONVERT, &in.block));
    EXPECT_EQ(textIn(out.block.userName), u"J\u00D6RG");
    // With this flag the typed name is kept as written; without it the name of the signed-in user
    // is put in, in capitals.
    in.block.customUserName = 1;
    copyText(in.block.userName, u"Front desk");
    ASSERT_TRUE(ask(OEMDM_CONVERT, &in.block));
    EXPECT_EQ(textIn(out.block.userName), u"Front desk");

    // The spooler takes the name from the printer's data when the block has lost it.
    platform::useSystem({.processPath = u"C:\\WINDOWS\\system32\\spoolsv.exe"});
    // Clearing the output removes the module name left there. The expected one is that of the
    // program that converted earlier, not of the spooler process asking now, so the earlier calls
    // have to come first.
    out = {};
    ASSERT_TRUE(ask(OEMDM_CONVERT, &in.block));
    EXPECT_EQ(std::string(out.block.callingModule), "OUTLOOK.EXE");
}

TEST_F(SettingsBlock, CombinesSourcesWithMedia) {
    useSettings();
    ASSERT_TRUE(writePrinterNumber(printer.get(), nullptr, u"CombinedMediaStatus", 1));
    // One number carries both choices: 1305 yields medium 305. The public part had 300, so the
    // result cannot be a leftover.
    in.publicPart.dmDefaultSource = 1305;
    ASSERT_TRUE(ask(OEMDM_CONVERT, &in.block));
    EXPECT_EQ(out.publicPart.dmMediaType, 305u);

    DeletePrinterDataW(printer.get(), const_cast<WCHAR*>(u"CombinedMediaStatus"));
    // Once the printer's data lacks the status, the conversion fails instead of falling back on
    // the plain source.
    EXPECT_FALSE(ask(OEMDM_CONVERT, &in.block));
}

TEST_F(SettingsBlock, TellsAnInvalidChoiceOfJobStorage) {
    PrivateDevmode block{};
    EXPECT_FALSE(canStoreJobs(block));
    // From here one field changes between two checks, so each answer can be traced to that field.
    block.jobStorageOn = 1;
    block.offeredModes = 1;
    block.hasDisk = 1;
    block.modesWithDisk[0] = 1;
    EXPECT_FALSE(canStoreJobs(block));
    block.modesWithDisk[0] = 0;
    EXPECT_TRUE(canStoreJobs(block));
    block.storageMinimum = 1;
    EXPECT_FALSE(canStoreJobs(block));
}

TEST(PluginInformation, IsFourBytesEach) {
    DWORD answer = 0, needed = 0;
    EXPECT_TRUE(answerInfo(OEMGI_GETVERSION, &answer, 4, &needed));
    EXPECT_EQ(answer, 0x00110012u);
    needed = 0;
    // The size must match exactly: even more room than needed is refused, though the caller still
    // learns the right size.
    EXPECT_FALSE(answerInfo(OEMGI_GETVERSION, &answer, 8, &needed));
    EXPECT_EQ(needed, 4u);
    // An arbitrary number that shows whether a question without an answer leaves the caller's
    // variable alone.
    needed = 77;
    EXPECT_FALSE(answerInfo(OEMGI_GETPUBLISHERINFO, &answer, 4, &needed));
    EXPECT_EQ(needed, 77u);
}
}  // namespace
