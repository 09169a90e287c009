// What the registry, the printer's data and the system tell about a printer and its user.
#include "settings/maker_records.h"

#include <ntddscsi.h>
#include <cstring>

#include "components/access_list.h"
#include "job_text.h"
#include "kernel/text.h"
#include "options/memory_options.h"
#include "owned.h"
#include "printer/install_records.h"
#include "printer/network_port.h"
#include "private_devmode.h"
#include "registry_value.h"
#include "settings/app_info.h"
#include "settings/stored_jobs.h"
#include "settings/user_store.h"
#include "testing/users.h"
#include "tests/oemui/ui/entry/plugin.h"
#include "text.h"

using namespace frame_tests;

namespace {
// The size is in bytes and includes the closing zero: "localspl.dll" has 12 characters and takes
// 26 bytes. A failing assertion leaves this helper only, and the calling test goes on.
void setText(const std::u16string& key, const WCHAR* name, const std::u16string& text,
             HKEY root = HKEY_LOCAL_MACHINE) {
    ASSERT_TRUE(writeRegistryValueFlushed(root, key.c_str(), name, REG_SZ, text.c_str(),
                                          static_cast<DWORD>((text.size() + 1) * 2)));
}
void setNumber(const std::u16string& key, const WCHAR* name, DWORD value, HKEY root = HKEY_LOCAL_MACHINE) {
    ASSERT_TRUE(writeRegistryValueFlushed(root, key.c_str(), name, REG_DWORD, &value, 4));
}

using Records = Plugin;

TEST_F(Records, NetworkPortsTellTheirAddress) {
    const std::u16string monitors = u"SYSTEM\\CurrentControlSet\\Control\\Print\\Monitors\\";
    // A monitor without any ports, which the search has to pass over.
    setText(monitors + u"Local Port", u"Driver", u"localspl.dll");
    setText(monitors + u"TCP Port\\Ports\\IP_1", u"IPAddress", u"10.0.0.7");
    setText(monitors + u"TCP Port\\Ports\\IP_2", u"IPAddress", u"");
    // The host name stands in when the address is empty. IP_3 below has neither and so yields
    // nothing.
    setText(monitors + u"TCP Port\\Ports\\IP_2", u"HostName", u"printer.example");
    setText(monitors + u"TCP Port\\Ports\\IP_3", u"IPAddress", u"");
    // In small letters this is a port of the TCP monitor, while LPT1: in capitals gets no address.
    // The spelling alone makes the difference.
    setText(monitors + u"TCP Port\\Ports\\lpt1:", u"IPAddress", u"10.0.0.8");

    const std::u16string bus =
        u"SYSTEM\\CurrentControlSet\\Control\\DeviceClasses\\{28d78fad-5a12-11d1-ae5b-0000f803a8c2}\\##x\\#";
    // Base name and number together form the port name, here 1394_3. The symbolic link beside them
    // leads to the device that is asked for its address, so 1394_4 finds none.
    setText(bus + u"\\Device Parameters", u"Base Name", u"1394_");
    setNumber(bus + u"\\Device Parameters", u"Port Number", 3);
    setText(bus, u"SymbolicLink", u"\\\\?\\SBP2#printer");
    BYTE address[] = {192, 168, 1, 20};
    // The device answers a SCSI command by putting the four bytes of its address at offset 36 of
    // the reply. It reads the array by reference, so changing the array later changes the next
    // answer.
    platform::addDevice(u"\\\\?\\SBP2#printer", [&](DWORD code, void* in, DWORD, void*, DWORD, DWORD&) {
        EXPECT_EQ(code, IOCTL_SCSI_PASS_THROUGH_DIRECT);
        std::memcpy(static_cast<BYTE*>(static_cast<SCSI_PASS_THROUGH_DIRECT*>(in)->DataBuffer) + 36, address,
                    4);
        return TRUE;
    });
    constexpr struct {
        const WCHAR* port;
        const WCHAR* address;
    } kCases[] = {{u"IP_1", u"10.0.0.7"}, {u"IP_2", u"printer.example"}, {u"IP_3", nullptr},
                  {u"IP_4", nullptr},     {u"LPT1:", nullptr},           {u"lpt1:", u"10.0.0.8"},
                  {u"USB001", nullptr},   {u"1394_3", u"192.168.1.20"},  {u"1394_4", nullptr}};
    for (const auto& one : kCases)
        EXPECT_EQ(networkAddressOf(one.port),
                  one.address ? std::optional<std::u16string>(one.address) : std::nullopt)
            << platform::toUtf8(one.port);
    // A device that reports four zeros has no address yet, and that must not come out as a text of
    // zeros.
    std::fill(std::begin(address), std::end(address), BYTE{0});
    EXPECT_FALSE(networkAddressOf(u"1394_3"));
}

TEST_F(Records, WebLinkIsOfferedWhereItCanBeReached) {
    // Stores the text and asks at once, so each check sees just the value it names.
    const auto usable = [&](const WCHAR* stored) {
        writePrinterText(printer, nullptr, u"ZVEWSIPAddress", stored);
        return isWebLinkUsable(printer);
    };
    EXPECT_FALSE(isWebLinkUsable(printer));
    EXPECT_TRUE(usable(u"10.0.0.7,0"));
    EXPECT_TRUE(usable(u"10.0.0.7,1"));
    // The number behind the comma decides: 0 and 1 are accepted, while 2 or no number at all is
    // refused.
    EXPECT_FALSE(usable(u"10.0.0.7,2"));
    EXPECT_FALSE(usable(u"10.0.0.7"));
    // The same text was accepted above, so the refusal is due to the version of the system.
    platform::useSystem({.majorVersion = 5, .minorVersion = 0});
    EXPECT_FALSE(usable(u"10.0.0.7,1"));
    // The printer hangs on a local port now.
    updateWebAddress(printer);
    // The text from the last check was still stored; updating removes it, as an address of an
    // earlier port would mislead.
    EXPECT_FALSE(readPrinterText(printer, nullptr, u"ZVEWSIPAddress"));
}

TEST_F(Records, SerialNumberComesFromTheDevicesStatus) {
    // The status is a row of fields ending in semicolons, and the serial number is what follows
    // "SN:" up to the next one. The array's closing zero is stored along with it.
    constexpr char kStatus[] = "MFG:Quorvane;SN:CNBX1234;MDL:C640;";
    writePrinterValue(printer, nullptr, u"ZVSTSSTR", REG_BINARY, kStatus, sizeof kStatus);
    EXPECT_TRUE(updateSerialNumber(printer));
    EXPECT_EQ(readPrinterText(printer, nullptr, u"SerialNumber"), u"CNBX1234");
}

TEST_F(Records, JobsAreNamedAfterTheUser) {
    EXPECT_EQ(jobUserName(), u"Operator");
    // The variable takes precedence over the name of the signed-in user.
    SetEnvironmentVariableW(u"NWUSERNAME", u"ann");
    EXPECT_EQ(jobUserName(), u"ann");
    // The environment belongs to the whole process, so a variable left behind would rename the
    // user in later tests.
    SetEnvironmentVariableW(u"NWUSERNAME", nullptr);
}

TEST_F(Records, UsersCanDoWithoutTheDialogOfStoredJobs) {
    // No answer is different from "no": without a GUID for the printer there is no place to look
    // for the user's choice.
    EXPECT_EQ(wantsJobStorageDialog(printer), std::nullopt);
    ASSERT_TRUE(createRestrictedUserGuid(name.c_str()));
    EXPECT_EQ(wantsJobStorageDialog(printer), true);
    const auto guid = readPrinterText(printer, u"ZVPresetRoot", u"ZVRestrictedUserGuid");
    // The printer's GUID names the key below HKEY_CURRENT_USER, which makes the choice one per
    // user and printer.
    const std::u16string key = kMakerKey + *guid;
    EXPECT_TRUE(readRegistryValue(HKEY_CURRENT_USER, key.c_str(), u"ShowJobStorageDlg"))
        << "for others to change";
    // The value is a single byte, and zero turns the dialog off.
    const BYTE hidden = 0;
    EXPECT_TRUE(writeMakerUserValue(guid->c_str(), u"ShowJobStorageDlg", &hidden, 1));
    EXPECT_EQ(wantsJobStorageDialog(printer), false);
}

TEST_F(Records, AccessListsNameWhoMay) {
    CAclBuilder builder;
    // A name that belongs to no account is refused and leaves no entry behind, which is why two
    // entries are counted below.
    EXPECT_FALSE(builder.addAllowed(u"Nobody we know", GENERIC_ALL));
    ASSERT_TRUE(builder.addAllowed(u"Everyone", 0x101F0000));
    ASSERT_TRUE(builder.addAllowed(u"Operator", GENERIC_WRITE));
    ACL* const list = builder.buildAcl();
    ASSERT_EQ(list->AceCount, 2);
    // Entries follow the ACL header directly and vary in length with their SID, so the second is
    // reached through the AceSize of the first. Header and both entries must add up to AclSize,
    // without a gap or a remainder.
    const auto* const entry = reinterpret_cast<const ACE_HEADER*>(list + 1);
    EXPECT_EQ(entry->AceType, ACCESS_ALLOWED_ACE_TYPE);
    const auto* const next =
        reinterpret_cast<const ACE_HEADER*>(reinterpret_cast<const BYTE*>(entry) + entry->AceSize);
    EXPECT_EQ(sizeof *list + entry->AceSize + next->AceSize, list->AclSize);
    CSecurityAttr attributes(list);
    // The system itself has to accept the finished list.
    EXPECT_TRUE(CreateDirectoryW(u"C:\\Shared", attributes.get()));
}

TEST_F(Records, MachineNamesAreShortAndNew) {
    const std::u16string first = MakeUniqueMachineName();
    EXPECT_TRUE(first.starts_with(u"ZV"));
    EXPECT_LE(first.size(), 8u);
    // Two calls in a row must differ although nothing was registered under the first name.
    EXPECT_NE(first, MakeUniqueMachineName());
}

TEST_F(Records, CallingProgramIsKnownByNameMakerAndItsUsersGroups) {
    const std::u16string groups =
        u"Software\\Microsoft\\Windows\\CurrentVersion\\Group Policy\\GroupMembership";
    const std::u16string names[] = {u"Lab", u"Hall", u"West", u"Accounting"};
    for (DWORD i = 0; i < std::size(names); ++i) {
        // Each group gets a SID of its own, ending in 2000 for the first and 2003 for the last.
        // The registry lists just these SIDs, so the names must be looked up through the accounts.
        const std::u16string sid = formatText(u"S-1-5-21-7-7-7-%u", {2000 + i});
        platform::testing::addAccount({sid, names[i], u"OFFICE", SidTypeGroup});
        setText(groups, formatText(u"Group%u", {i}).c_str(), sid, HKEY_CURRENT_USER);
    }
    setNumber(groups, u"Count", std::size(names), HKEY_CURRENT_USER);

    // A program with a version record: any library of ours has one.
    const LoadedPlugin library;
    WCHAR path[MAX_PATH];
    GetModuleFileNameW(library.module, path, MAX_PATH);
    // The caller is identified through the file of the running process. A library with a version
    // record is copied there, and this must happen before open() reads it.
    const std::u16string office = platform::systemSettings().processPath;
    std::filesystem::create_directories(platform::hostPath(office).parent_path());
    std::filesystem::copy_file(platform::fileIn(platform::driverDisk(), u"brenzat.dll"),
                               platform::hostPath(office));
    AppInfo caller;
    EXPECT_TRUE(caller.open());
    EXPECT_EQ(caller.versionString(), u"Printer driver");
    // The list comes in pieces that break between names. The second piece keeps its leading
    // semicolon, so both can be joined as they are; the fourth group appears in neither.
    EXPECT_EQ(caller.groupNames(0), u"Lab;Hall");
    EXPECT_EQ(caller.groupNames(1), u";West");
}

TEST(JobText, ReplacesWhatThePrinterCannotCarry) {
    constexpr struct {
        const WCHAR* encoding;
        const WCHAR* text;
        const WCHAR* expected;
    } kCases[] = {{u"UTF8", u"Größe Ω", u"Größe Ω"},
                  {u"UTF8", u"a\"b\tc", u"a~b~c"},
                  {u"8bitEncoding", u"Größe Ω", u"Größe ~"},
                  {u"7bitEncoding", u"Größe", u"Gr~~e"},
                  {u"7bitEncoding", u"ΩΩ", u""},
                  {u"7bitEncoding", u"~", u"~"}};
    for (const auto& one : kCases) {
        std::u16string text = one.text;
        const bool hasChanged = sanitizeJobText(text, jobTextEncoding(one.encoding));
        // The return value must agree with a real comparison, also where the text ends up empty.
        EXPECT_EQ(hasChanged, text != one.text);
        EXPECT_EQ(text, one.expected);
    }
}

TEST(MemoryOptions, TellTheirSize) {
    constexpr struct {
        const char* option;
        // For a range the size is its upper end, so 256-511MB counts as 511. A size of 0 marks
        // options without a range, among them a number too large for an int, which must not wrap
        // round to some other size.
        int lower, upper, size;
    } kCases[] = {{"256-511MB", 256, 511, 511}, {"128MB", 128, 128, 128}, {"MB64", 64, 64, 64},
                  {"32M", 32, 32, 32},          {"None", 0, 0, 0},        {"99999999999MB", 0, 0, 0}};
    for (const auto& one : kCases) {
        const auto range = memoryRange(kPostScript, one.option);
        EXPECT_EQ(range.has_value(), one.size != 0);
        // The fallback is an empty range, which lets options without one be compared with the
        // zeros in the table.
        EXPECT_EQ(range.value_or(MemoryRange()).lower, one.lower) << one.option;
        EXPECT_EQ(range.value_or(MemoryRange()).upper, one.upper) << one.option;
        EXPECT_EQ(memorySize(one.option), one.size) << one.option;
    }
}
}  // namespace
