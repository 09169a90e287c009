/*
 * Checks the whole query of a device: which questions are sent, what is kept of the answers, and
 * how the driver's options are fitted to them. UpdateDeviceFromBidi asks and fills the cache, and
 * ApplyBidiResults then turns the cache into options, so the tests call them in this order. The
 * first tests use the simulated device, the middle ones a played server that counts batches and
 * settings. The last one follows how a server that is a program gets registered and unregistered.
 */
#include "device/device_query.h"

#include "bidi_server.h"
#include "device/bidi_servers.h"
#include "device/installable_options.h"
#include "device/name_lists.h"
#include "device_printer.h"
#include "played_server.h"
#include "spooler/printers.h"

using testing::ElementsAre;
using namespace device_tests;

namespace {
// The two own media stand in reverse order on purpose, as the list has to follow their numbers.
// Only tray 3 has a capacity.
constexpr char kDevice[] = R"(
model = Officeline
memory = 300 MB
duplex unit = yes
hard disk = yes
output accessory = C640 MAILBOX
output accessory unit = PUNCH P2
mailbox mode = 3
own media 2 = Recycled forms
own media 1 = Café menus
[tray 3]
installed = yes
capacity = 500
[bin 1]
name = Anna
)";

// The features called "Words" aren't choices. Their options tie an option's name to what the
// device says: QBX8Mailbox-C640 lets "C640 MAILBOX" select QBX8Mailbox, and ZV2HolePunch-P2 lets
// "PUNCH P2" select ZV2HolePunch.
constexpr char kOptions[] = R"(
*Feature: Memory "Memory" { *PrinterWide: TRUE *Option: 128MB *Option: 256MB *Option: 512MB }
*Feature: DuplexUnit "Duplex" { *PrinterWide: TRUE *Option: NOTINSTALLED *Option: INSTALLED }
*Feature: PrinterHardDisk "Disk" { *PrinterWide: TRUE *Option: NOTINSTALLED *Option: INSTALLED }
*Feature: AccessoryOutputBins "Output" { *PrinterWide: TRUE *Option: 3000Stacker *Option: NotInstalled *Option: QBX8Mailbox }
*Feature: MailboxModes "Mode" { *PrinterWide: TRUE *Option: MailboxModeMailbox *Option: MailboxModeCollator }
*Feature: ZVPunchUnitType "Punch" { *PrinterWide: TRUE *Option: NotInstalled *Option: ZV4HolePunch *Option: ZV2HolePunch }
*Feature: Tray3 "Tray 3" { *PrinterWide: TRUE *Option: NOTINSTALLED *Option: INSTALLED }
*Feature: OptionalTrays "Trays" { *PrinterWide: TRUE *Option: NONE *Option: Tray4 *Option: Tray3 }
*Feature: ZVInstallableTrayFeatureName "Words" { *PrinterWide: TRUE *Option: Tray3 *Option: OptionalTrays }
*Feature: ZVInstallableTraySize "Words" { *PrinterWide: TRUE *Option: Tray3-500-LOWER_CASSETTE *Option: Tray4-500-HCI }
*Feature: ZVInstallableFinisher "Words" { *PrinterWide: TRUE *Option: ZV4HolePunch-P4 *Option: ZV2HolePunch-P2 }
*Feature: ZVMediaPMLRange "Words" { *PrinterWide: TRUE *Option: 26-13 }
*Feature: ZVOutputBinPMLRange "Words" { *PrinterWide: TRUE *Option: 1-14 }
*Feature: ZVInstallableHCO "Words" { *PrinterWide: TRUE *Option: 3000Stacker-STACKER *Option: QBX8Mailbox-C640 }
)";

struct Query : DevicePrinter {
    // Without a description the built-in questions are asked.
    bool update(const HelperXmlData* description = nullptr) {
        return UpdateDeviceFromBidi(printer.get(), description, false);
    }
};

TEST_F(Query, KeepsWhatTheDeviceAnswers) {
    connect(kDevice);
    ASSERT_TRUE(update());
    EXPECT_EQ(cache().text(u"MODEL_NAME"), u"Officeline");
    // Kept in kilobytes: 300 MB are 307200.
    EXPECT_EQ(cache().number(u"hrMemorySize"), 300u * 1024);
    EXPECT_EQ(cache().number(u"prtInputMaxCapacity3"), 500u);
    EXPECT_FALSE(cache().number(u"prtInputMaxCapacity1"));
    EXPECT_FALSE(cache().stored(u"RPLY_MODE"));  // nobody asked for it
    EXPECT_EQ(cache().number(kAnswersWait), 1u);
    const ComApartment apartment;
    // The query registers the servers only for its own duration.
    EXPECT_FALSE(areServersRegistered());
}

TEST_F(Query, FitsTheOptionsToTheDevice) {
    use(kOptions);
    connect(kDevice);
    ASSERT_TRUE(update());
    ApplyBidiResults(*context);
    // No option has 300 MB, so the largest one that doesn't exceed it is taken.
    EXPECT_EQ(chosen("Memory"), "256MB");
    EXPECT_EQ(chosen("DuplexUnit"), "INSTALLED");
    EXPECT_EQ(chosen("PrinterHardDisk"), "INSTALLED");
    EXPECT_EQ(chosen("AccessoryOutputBins"), "QBX8Mailbox");
    EXPECT_EQ(chosen("MailboxModes"), "MailboxModeCollator");
    EXPECT_EQ(chosen("ZVPunchUnitType"), "ZV2HolePunch");
    EXPECT_EQ(chosen("Tray3"), "INSTALLED");
    EXPECT_EQ(chosen("OptionalTrays"), "Tray3");
    EXPECT_THAT(cache().texts(kUserMedia), ElementsAre(u"Caf\u00E9 menus", u"Recycled forms"));
    EXPECT_THAT(cache().texts(kOutputBins), ElementsAre(u"Anna"));

    // A person's choice stays until the device is asked again.
    ASSERT_TRUE(options->choose("Memory", "512MB"));
    // Nothing was asked since the last call, so the answers still in the cache must not be applied
    // again.
    ApplyBidiResults(*context);
    EXPECT_EQ(chosen("Memory"), "512MB");

    // 64 MB is less than the smallest option, which is taken then. Everything else that the device
    // no longer mentions goes back to not installed, and both name lists disappear.
    connect("model = Officeline\nmemory = 64 MB\n");
    ASSERT_TRUE(update());
    ApplyBidiResults(*context);
    EXPECT_EQ(chosen("Memory"), "128MB");
    EXPECT_EQ(chosen("DuplexUnit"), "NOTINSTALLED");
    EXPECT_EQ(chosen("PrinterHardDisk"), "NOTINSTALLED");
    EXPECT_EQ(chosen("AccessoryOutputBins"), "NotInstalled");
    EXPECT_EQ(chosen("Tray3"), "NOTINSTALLED");
    EXPECT_EQ(chosen("OptionalTrays"), "NONE");
    EXPECT_FALSE(cache().stored(kUserMedia));
    EXPECT_FALSE(cache().stored(kOutputBins));
}

TEST_F(Query, ADeviceThatIsOffChangesNothing) {
    use(kOptions);
    // The second device does answer, but without telling its model, and counts as off just the
    // same.
    for (const char* const how : {"answers = no", "serial number = 1"}) {
        connect(how);
        EXPECT_FALSE(update()) << how;
        ApplyBidiResults(*context);
        EXPECT_EQ(chosen("Memory"), "128MB");
        EXPECT_FALSE(cache().stored(kAnswersWait));
    }
}

// --- the exchange itself

const DeviceAnswer kModel = {4, {'M'}};

TEST_F(Query, AsksTwentyThingsAtOnceAndTheMemoryTwice) {
    PlayedServer server;
    // The memory is known here only without the closing .0 that the description asks for, so it
    // takes a second question.
    server.answers = {{u"1.2.0", kModel}, {u"1.3.6.1.2.1.25.2.2", {2, {0, 0, 2, 0}}}};
    std::string queries =
        "<pmldata><pmlname>MODEL_NAME</pmlname><oidvalue>1.2.0</oidvalue></pmldata>"
        "<pmldata><pmlname>hrMemorySize</pmlname><oidvalue>1.3.6.1.2.1.25.2.2.0</oidvalue></pmldata>";
    // Together with the two above these are 45 questions: batches of 20, 20 and 5, and one more
    // for the second try at the memory.
    for (int i = 0; i < 43; ++i)
        queries += "<pmldata><pmlname>X" + std::to_string(i) + "</pmlname><oidvalue>1.1</oidvalue></pmldata>";
    ASSERT_TRUE(load("<PmlOIDs>" + queries + "</PmlOIDs>"));
    ASSERT_TRUE(update(&description));
    EXPECT_THAT(server.batches, testing::UnorderedElementsAre(20, 20, 5, 1));
    // Lowest byte first: the 2 in the third byte makes 0x20000.
    EXPECT_EQ(cache().number(u"hrMemorySize"), 0x20000u);
    EXPECT_FALSE(cache().stored(u"SERIAL_NUMBER"));  // the description decides what is asked
}

TEST_F(Query, ADescriptionNeedntAskForTheName) {
    use(kOptions);
    // Chosen beforehand to differ from what a device without these parts would get. They have to
    // survive, since the description asks for the memory alone.
    const std::pair<const char*, const char*> fitted[] = {{"DuplexUnit", "INSTALLED"},
                                                          {"PrinterHardDisk", "INSTALLED"},
                                                          {"AccessoryOutputBins", "QBX8Mailbox"},
                                                          {"Tray3", "INSTALLED"},
                                                          {"OptionalTrays", "Tray4"}};
    for (const auto& [feature, option] : fitted) ASSERT_TRUE(options->choose(feature, option));
    ASSERT_TRUE(load(
        "<PmlOIDs><pmldata><pmlname>hrMemorySize</pmlname><oidvalue>1.1</oidvalue></pmldata></PmlOIDs>"));
    PlayedServer server;
    EXPECT_FALSE(update(&description)) << "a printer that is off";
    // 0x40000 kilobytes are 256 MB. One answer is enough for the update to succeed, even without a
    // model.
    server.answers = {{u"1.1", {2, {0, 0, 4, 0}}}};
    EXPECT_TRUE(update(&description));
    ApplyBidiResults(*context);
    EXPECT_EQ(chosen("Memory"), "256MB");
    for (const auto& [feature, option] : fitted) EXPECT_EQ(chosen(feature), option) << "nobody asked";
}

TEST_F(Query, ReadsTextsInTheLanguageThatTheDriverKnows) {
    PlayedServer server;
    const std::u16string language = u"1.3.6.1.2.1.43.5.1.1.10.1";
    server.answers = {{kMakerValues + std::u16string(u"1.1.3.2.0"), kModel}, {language, {2, {1, 0, 0, 0}}}};
    ASSERT_TRUE(update());
    // The language is 1 already, so nothing is set.
    EXPECT_THAT(server.settings, ElementsAre());
    server.answers[language].bytes[0] = 5;
    ASSERT_TRUE(update());
    // Sets the language to 1 for reading and puts the device's own 5 back afterwards.
    EXPECT_THAT(server.settings, ElementsAre(1, 5));
}

TEST_F(Query, ASilentPrinterCostsOneWait) {
    platform::useClock(platform::ClockMode::Held);
    PlayedServer server;
    server.onSend = [] {
        platform::advanceClock(std::chrono::seconds(5));
        return E_FAIL;
    };
    EXPECT_FALSE(update());
    // The first batch has three questions. When it fails after five seconds, the others aren't
    // sent.
    EXPECT_THAT(server.batches, ElementsAre(3));
}

TEST_F(Query, ASilentServerCostsOneWait) {
    platform::useClock(platform::ClockMode::Held);
    PlayedServer server;
    // Has to be reset by hand, so once set it stays set, however often it is polled.
    const KernelHandle wake(CreateEventW(nullptr, TRUE, FALSE, nullptr));
    // Unlike a failing printer, this call doesn't come back: it moves the clock until the event is
    // set. So update() has to give up by itself while the call still runs on another thread.
    server.onSend = [&] {  // time passes only here
        while (WaitForSingleObject(wake.get(), 0) != WAIT_OBJECT_0)
            platform::advanceClock(std::chrono::seconds(1));
        return S_OK;
    };
    EXPECT_FALSE(update());
    EXPECT_THAT(server.batches, ElementsAre(3));
    // Lets the stuck call return and waits for its thread, which still uses the event and the
    // server; both are locals and end with this test.
    SetEvent(wake.get());
    platform::waitForThreads();
}

// --- the server's files

TEST_F(Query, RunsAServerThatIsAProgram) {
    // Stays empty until the program is started with -RegServer, so the server can't be found
    // before it was registered.
    std::optional<PlayedServer> server;
    const ComApartment apartment;
    platform::testing::registerClass(CLSID_ZVBidiPortProbe, nullptr);
    platform::playProcesses([&](const platform::StartedProcess& process) {
        if (process.commandLine.ends_with(u" -RegServer")) server.emplace();
        return 0;
    });
    // The library terskps.dll stands before the program, and the program's name is in capitals;
    // the search has to find TERSK.EXE all the same.
    platform::spooler::storeDriver(
        {.name = u"Test driver",
         .dependentFiles = {u"C:\\drivers\\terskps.dll", u"C:\\drivers\\TERSK.EXE",
                            u"C:\\drivers\\wemblapi.dll", u"C:\\drivers\\gravoid.dll"}});
    ASSERT_TRUE(FindBidiServer(printer.get()));
    // The temporary object registers the servers and takes that back at the end of this statement,
    // so both command lines are there for the check below.
    EXPECT_TRUE(RegisteredServers(printer.get()));
    std::vector<std::u16string> lines;
    for (const auto& process : platform::startedProcesses()) lines.push_back(process.commandLine);
    EXPECT_THAT(lines, ElementsAre(u"\"C:\\drivers\\TERSK.EXE\" -RegServer",
                                   u"\"C:\\drivers\\TERSK.EXE\" -UnregServer"));

    platform::spooler::storeDriver(
        {.name = u"Test driver", .dependentFiles = {u"tersk.dll", u"wemblapi.dll"}});
    // This driver names only two of the files, which isn't enough for a server.
    EXPECT_FALSE(FindBidiServer(printer.get()));
}
}  // namespace
