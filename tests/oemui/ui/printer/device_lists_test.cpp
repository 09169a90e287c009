/*
 * Checks how lists of papers and trays are read from a printer whose spooler may be busy, silent
 * or gone. A scripted printer answers the capability queries, and -1 stands for a failed answer.
 * Reading papers repeats a failed query after a pause, up to a limit, while reading sources gives
 * up at once. The tests also follow the lists into the cache of a sheet and into the tray count
 * stored with the printer.
 */
#include "printer/device_lists.h"

#include <gmock/gmock.h>

#include "kernel/machine.h"
#include "owned.h"
#include "printer/install_records.h"
#include "printer_data.h"
#include "testing/printers.h"
#include "testing/system.h"

using testing::ElementsAre;

namespace {
constexpr WCHAR kPrinter[] = u"Test printer";

class DeviceLists : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        // Pauses are recorded in platform::sleeps() instead of being waited for, so the tests can
        // compare them.
        platform::useClock(platform::ClockMode::Instant);
        // The entries of DC_PAPERS and DC_PAPERSIZE belong together by position: paper 9 is 2100
        // by 2970, paper 1 is 2159 by 2794.
        platform::addPrinter({.capabilities = {
                                  {DC_PAPERS, platform::capability<WORD>({9, 1})},
                                  {DC_PAPERSIZE, platform::capability<POINT>({{2100, 2970}, {2159, 2794}})},
                                  {DC_BINNAMES, platform::capabilityNames({u" Tray 1", u"  Tray 2"}, 24)},
                                  {DC_BINS, platform::capability<WORD>({257, 258})},
                              }});
    }
    void TearDown() override { platform::useMachineFolder({}); }
};

TEST_F(DeviceLists, WaitForABusySpooler) {
    // Three failures in all, hence the three pauses of 500 ms expected below; five in a row
    // further down exhaust the patience.
    platform::scriptCapability(kPrinter, DC_PAPERS, {-1, -1}, {-1});
    // A stale error code must not be taken for the answer about this printer, or the reading would
    // end without a retry.
    SetLastError(ERROR_INVALID_PRINTER_NAME);  // somebody looked for another printer before
    const auto papers = readDeviceList(DeviceListKind::Papers, kPrinter, kAnyPort, nullptr);
    ASSERT_TRUE(papers);
    EXPECT_EQ(papers->count, 2u);
    // The caller owns the entries and has to free them with LocalFree.
    LocalFree(papers->entries);
    EXPECT_THAT(platform::sleeps(), ElementsAre(500u, 500u, 500u));
    EXPECT_EQ(platform::debugTexts().front().substr(0, 38), u"\nCZVCommon::BGetPaperSizeIndices(1)::-");

    platform::scriptCapability(kPrinter, DC_PAPERS, {-1, -1, -1, -1, -1});
    EXPECT_FALSE(readDeviceList(DeviceListKind::Papers, kPrinter, kAnyPort, nullptr));
}

/// An open sheet asks for the lists again and again.
TEST_F(DeviceLists, OfADeletedPrinterAreMissingAtOnce) {
    EXPECT_FALSE(readDeviceList(DeviceListKind::Papers, u"Deleted printer", kAnyPort, nullptr));
    EXPECT_THAT(platform::sleeps(), ElementsAre());
}

TEST_F(DeviceLists, SourcesAreAskedOnce) {
    platform::scriptCapability(kPrinter, DC_BINS, {-1});
    EXPECT_FALSE(readDeviceList(DeviceListKind::Sources, kPrinter, kAnyPort, nullptr));
    EXPECT_THAT(platform::sleeps(), ElementsAre());
}

TEST_F(DeviceLists, FillTheCacheOfASheet) {
    PaperListCache cache;
    cache.read(kPrinter, u"LPT1:", nullptr);
    // Just one leading blank is dropped from a name: the second tray had two and keeps one.
    EXPECT_THAT(cache.sourceNames, ElementsAre(u"Tray 1", u" Tray 2"));
    ASSERT_TRUE(cache.sizeOf(1));
    // Looked up by paper number, not by position: 1 is second in the list.
    EXPECT_EQ(cache.sizeOf(1)->x, 2159);
    EXPECT_EQ(cache.sizeOf(5), std::nullopt);
    EXPECT_TRUE(cache.mediaTypes.empty());
}

TEST_F(DeviceLists, ASilentSpoolerLeavesTheTrayTableAsItIs) {
    CacheTrayInfo(kPrinter);
    const Printer printer(kPrinter, PRINTER_ALL_ACCESS);
    EXPECT_EQ(readPrinterNumber(printer.get(), nullptr, u"ZVTrayCount"), 2u);
    // From here on both tray queries fail, and the count of 2 stored by the first call must
    // survive the second.
    platform::scriptCapability(kPrinter, DC_BINS, {-1});
    platform::scriptCapability(kPrinter, DC_BINNAMES, {-1});
    CacheTrayInfo(kPrinter);
    EXPECT_EQ(readPrinterNumber(printer.get(), nullptr, u"ZVTrayCount"), 2u);
}
}  // namespace
