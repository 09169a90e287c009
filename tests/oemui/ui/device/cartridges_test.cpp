/*
 * Checks which cartridge option a sheet shows, given what the printer tells and what a person
 * chose before. shownAfter() sets up the device's file and opens sheets, and choose() plays the
 * person. A choice holds as long as the printer tells the same cartridges. The second test takes
 * them from a status text in the printer's data instead of from the device.
 */
#include "device/cartridges.h"

#include "device_printer.h"
#include "rules/document_options.h"

using namespace device_tests;

namespace {
struct Cartridges : DevicePrinter {
    void SetUp() override {
        DevicePrinter::SetUp();
        use(R"(
*Feature: ZVInstalledPrintCartridges "Ink" {
  *PrinterWide: TRUE *Option: BLACK *Option: PHOTO *Option: TRICOLOR *DefaultOption: BLACK })");
    }
    /// What a sheet shows that opens after the printer told that. A sheet that opened before had asked.
    std::string shownAfter(const std::string& device) {
        connect(device);
        // The first sheet may still show the old state, as its question is answered on another
        // thread. Once that thread is done, the second sheet shows the answer.
        for (int sheet = 0; sheet < 2; ++sheet) {
            selectCartridges(*context);
            platform::waitForThreads();
        }
        return chosen("ZVInstalledPrintCartridges");
    }
    /// As on the Color page.
    void choose(std::u16string_view option) {
        // The options have to be collected before one can be selected, and the choice is noted
        // only once it is made.
        VCollectDocumentOptions(*context);
        EXPECT_TRUE(context->options().select(Feature::InstalledPrintCartridges, option, kPrinterSheet));
        noteCartridges(*context);
    }
};

TEST_F(Cartridges, AreThoseInThePrinterUntilSomebodyChoosesOthers) {
    EXPECT_EQ(shownAfter("cartridges = photo"), "PHOTO");
    choose(u"TRICOLOR");
    EXPECT_EQ(shownAfter("cartridges = photo"), "TRICOLOR");
    EXPECT_EQ(shownAfter("cartridges = black"), "BLACK");  // they were exchanged
    // The exchange ended the choice for good: with the photo cartridge back, TRICOLOR doesn't
    // return.
    EXPECT_EQ(shownAfter("cartridges = photo"), "PHOTO");
    EXPECT_EQ(shownAfter("answers = no"), "PHOTO");
    EXPECT_EQ(shownAfter("cartridges = photo and grey"), "PHOTO");  // which this driver doesn't offer
}

TEST_F(Cartridges, StandInTheStatusTextOfEarlierSystems) {
    platform::useSystem({.majorVersion = 5, .minorVersion = 0});
    const auto shown = [&](std::string_view pens) {
        const std::string status = "S:02000000000000000" + std::string(pens) + ";";
        writePrinterValue(printer.get(), nullptr, u"ZVSTSSTR", REG_BINARY, status.data(),
                          static_cast<DWORD>(status.size()));
        selectCartridges(*context);
        return chosen("ZVInstalledPrintCartridges");
    };
    EXPECT_EQ(shown("20003000"), "PHOTO");
    choose(u"TRICOLOR");
    EXPECT_EQ(shown("20003000"), "TRICOLOR");
    // Only the first digit differs from the text above, and that is enough to end the choice of
    // TRICOLOR.
    EXPECT_EQ(shown("30003000"), "BLACK");  // no set at all: the driver's first one
}
}  // namespace
