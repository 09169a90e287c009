/*
 * Checks the object through which a sheet talks to its device: updating the options, single
 * questions about the hardware, and the cartridges, which are told without waiting. The simulated
 * device's file supplies most answers, and a played server stands in where sending has to fail or
 * take time. A DevicePort keeps the answers it got, so tests make a second one where the device
 * should be asked anew. The last test covers the query for a printer that was just added.
 */
#include "device/device_port.h"

#include <chrono>
#include <thread>

#include "device/device_query.h"
#include "device/new_printer.h"
#include "device_printer.h"
#include "played_server.h"
#include "rules/trees/tree_rules.h"
#include "spooler/printers.h"
#include "testing/windows.h"

using testing::ElementsAre;
using namespace device_tests;

namespace {
struct Port : DevicePrinter {
    void SetUp() override {
        DevicePrinter::SetUp();
        use(R"(
*Feature: DuplexUnit "Duplex" { *PrinterWide: TRUE *Option: NOTINSTALLED *Option: INSTALLED }
*Feature: JobRetention "Jobs" { *PrinterWide: TRUE *Option: NotInstalled *Option: Installed }
*Attribute: ZVMediaPMLRange "13-26")");
    }
    /// What the printer says to this question, which nobody waits for.
    static int toldInTheEnd(DevicePort& device) {
        // The first call only starts the question. When the threads are done, the second call
        // finds the answer.
        device.cartridges();
        platform::waitForThreads();
        return device.cartridges();
    }
};

TEST_F(Port, UpdatesTheSheetFromThePrinter) {
    DevicePort device(*context);
    EXPECT_TRUE(device.canUpdate());
    connect("model = M\nduplex unit = yes\nown media 1 = Menus");
    // Makes the tree rules hide the duplex unit first, so that its return below can only come from
    // the update.
    writePrinterText(printer.get(), u"PrinterDriverData", u"DuplexerInstalled", u"FALSE");
    VApplyDeviceTreeVisibility(*context);
    ASSERT_TRUE(options->item("DuplexUnit")->Flags & OPTIF_HIDE);
    ASSERT_TRUE(device.update(*options->block()));
    VApplyDeviceTreeVisibility(*context);  // as at the next opening
    EXPECT_FALSE(options->item("DuplexUnit")->Flags & OPTIF_HIDE);
    EXPECT_EQ(chosen("DuplexUnit"), "INSTALLED");
    EXPECT_EQ(AnswerCache(printer.get()).number(u"EACStatus"), 3u);
    EXPECT_EQ(chosen("JobRetention"), "NotInstalled");  // the printer could store jobs: a person says
    EXPECT_THAT(device.mediaNames(), ElementsAre(u"Menus"));
    const auto noted = [&] { return readPrinterText(printer.get(), nullptr, u"NotifyDate").has_value(); };
    EXPECT_TRUE(noted());
    // Removed so that the next update shows whether it writes the date again. The function takes a
    // name that isn't const, hence the cast.
    DeletePrinterDataW(printer.get(), const_cast<WCHAR*>(u"NotifyDate"));
    // The media name differs only in case, which doesn't count as news, so no date is written.
    connect("model = M\nown media 1 = MENUS");
    ASSERT_TRUE(device.update(*options->block()));
    EXPECT_FALSE(noted());
    connect("answers = no");
    EXPECT_FALSE(device.update(*options->block()));
}

TEST_F(Port, AsksTheSpoolerOnce) {
    DevicePort device(*context);
    connect("duplex unit = yes\ncartridges = black\n[tray 2]\ninstalled = no");
    EXPECT_EQ(device.duplexUnit(), 1);
    // 0 is an answer, "not installed"; a device that says nothing gives nullopt, as below.
    EXPECT_EQ(device.secondTray(), 0);
    connect("answers = no");
    // The device is silent by now, so this comes from what the object kept.
    EXPECT_EQ(device.duplexUnit(), 1);
    DevicePort next(*context);
    EXPECT_EQ(next.duplexUnit(), std::nullopt);
}

TEST_F(Port, TellsTheCartridgesWithoutWaiting) {
    using namespace std::chrono;
    connect("answers = never\ncartridges = black");
    const auto start = steady_clock::now();
    // 0 means not known yet. The temporary object is gone at the end of this line with its
    // question still open, so the time measured below also covers its destruction.
    EXPECT_EQ(DevicePort(*context).cartridges(), 0);
    EXPECT_LT(steady_clock::now() - start, seconds(5));
    connect("cartridges = black");
    DevicePort device(*context);
    EXPECT_EQ(toldInTheEnd(device), 4);
}

TEST_F(Port, LeavesASilentPrinterAlone) {
    // Time moves only in onSend, so the five seconds pass at once and don't depend on the
    // machine's speed.
    platform::useClock(platform::ClockMode::Held);
    PlayedServer server;
    server.onSend = [] {
        platform::advanceClock(std::chrono::seconds(5));
        return E_FAIL;
    };
    connect("cartridges = black");
    DevicePort device(*context);
    EXPECT_FALSE(device.update(*options->block()));
    EXPECT_EQ(toldInTheEnd(device), 0);  // isn't asked
    // Now sending fails without losing time. The update fails as before, but the printer no longer
    // counts as silent and the cartridges are asked for. Their answer comes from the device's
    // file.
    server.onSend = [] { return E_FAIL; };
    EXPECT_FALSE(device.update(*options->block()));
    EXPECT_EQ(toldInTheEnd(device), 4);
}

TEST_F(Port, ANewPrinterGetsItsServerInstalled) {
    connect("model = M");
    EXPECT_EQ(queryNewPrinter(printer.get(), nullptr), NewPrinterAnswer::Answered);
    EXPECT_EQ(cache().firstWord(u"EACStatus"), 1u);
    EXPECT_EQ(cache().firstWord(kAnswersWait), 1u);
    connect("answers = no");
    EXPECT_EQ(queryNewPrinter(printer.get(), nullptr), NewPrinterAnswer::Silent);
    // Replaces the driver by one of the same name without dependent files, so there is no server
    // to find.
    platform::spooler::storeDriver({.name = u"Test driver"});
    EXPECT_EQ(queryNewPrinter(printer.get(), nullptr), NewPrinterAnswer::NoServer);
    EXPECT_EQ(cache().firstWord(u"EACStatus"), 0u);
}
}  // namespace
