// The plug-in through the doors that the driver core uses.
#include "tests/oemui/ui/entry/plugin.h"

#include <dlfcn.h>
#include <winddiui.h>
#include <chrono>
#include <fstream>
#include <thread>

#include "devmode_view.h"
#include "kernel/text.h"
#include "owned.h"
#include "printer/printer_queries.h"
#include "printer_data.h"
#include "settings/user_store.h"
#include "spooler_query.h"
#include "testing/core.h"
#include "testing/installed_machine.h"
#include "testing/soon.h"
#include "testing/users.h"
#include "testing/windows.h"
#include "text.h"

using namespace frame_tests;
using testing::ElementsAre;
using namespace std::chrono_literals;

namespace {
// The other class that the factory answers to; the helpers in LoadedPlugin use kPluginClass.
constexpr CLSID kSecondClass = {0x91723892, 0x45D2, 0x48E2, {0x9E, 0xC9, 0x56, 0x23, 0x79, 0xDA, 0xF9, 0x92}};

TEST_F(Plugin, FactoryServesBothClassesAndChoosesByInterface) {
    const LoadedPlugin library;
    ASSERT_TRUE(library.module);
    void* factory = &factory;
    EXPECT_EQ(library.getClass(CLSID{1, 2, 3, {}}, &factory), CLASS_E_CLASSNOTAVAILABLE);
    ASSERT_EQ(library.getClass(kSecondClass, &factory), S_OK);
    const Reference<IClassFactory> made(static_cast<IClassFactory*>(factory));

    void* object = nullptr;
    // Any outer object is refused, whatever interface is asked for.
    EXPECT_EQ(made->CreateInstance(made.get(), IID_IUnknown, &object), CLASS_E_NOAGGREGATION);
    EXPECT_EQ(made->CreateInstance(nullptr, IID_IClassFactory, &object), E_NOINTERFACE);
    EXPECT_EQ(object, nullptr);
    for (const IID& id : {IID_IPrintOemUI, IID_IPrintOemUI2, IID_IUnknown}) {
        ASSERT_EQ(made->CreateInstance(nullptr, id, &object), S_OK);
        // Takes the reference over before object is used again for the query below.
        const Reference<IUnknown> plugin(static_cast<IUnknown*>(object));
        // The ticket provider comes from the same factory but is an object of its own: it can't be
        // reached from the user interface object by a query.
        EXPECT_EQ(plugin->QueryInterface(IID_IPrintOemPrintTicketProvider, &object), E_NOINTERFACE);
    }
    const Reference tickets(library.create<IPrintOemPrintTicketProvider>(IID_IPrintOemPrintTicketProvider));
    OEMPTOPTS options{};
    // Starts at 7 so that the 0 expected below must have been written by the call.
    INT count = 7;
    LPWSTR* namespaces = nullptr;
    // The second argument is the version. Version 2 is refused and version 1 accepted, with no
    // namespaces of its own.
    EXPECT_EQ(tickets->BindPrinter(printer, 2, &options, &count, &namespaces), OLE_E_ADVF);
    EXPECT_EQ(tickets->BindPrinter(printer, 1, &options, &count, &namespaces), S_OK);
    EXPECT_EQ(count, 0);

    const auto canUnload = library.function<HRESULT (*)()>("DllCanUnloadNow");
    // The factory and the ticket provider are still alive here, so objects don't count against
    // unloading; only LockServer does.
    EXPECT_EQ(canUnload(), S_OK);
    made->LockServer(TRUE);
    EXPECT_EQ(canUnload(), S_FALSE);
    made->LockServer(FALSE);
    EXPECT_EQ(canUnload(), S_OK);
}

TEST_F(Plugin, SaysWhoItIs) {
    const LoadedPlugin library;
    const Reference plugin(library.create());
    DWORD answer = 0, needed = 0;
    const auto ask = [&](DWORD mode) {
        answer = 0;
        // A refused request and an answer of 0 look the same here, so an expected 0 only says that
        // nothing useful was given.
        return plugin->GetInfo(mode, &answer, sizeof answer, &needed) == S_OK ? answer : 0;
    };
    // The first letter sits in the lowest byte, so the four stand in reading order in memory; as a
    // number this is 0x5A565549.
    EXPECT_EQ(ask(OEMGI_GETSIGNATURE), DWORD{'I' | 'U' << 8 | 'V' << 16 | 'Z' << 24});
    EXPECT_EQ(ask(OEMGI_GETINTERFACEVERSION), 0x00010000u);
    EXPECT_EQ(ask(OEMGI_GETVERSION), 0x00110012u);
    EXPECT_EQ(ask(OEMGI_GETREQUESTEDHELPERINTERFACES), OEMPUBLISH_IPRINTCOREHELPER);
    EXPECT_EQ(ask(OEMGI_GETPUBLISHERINFO), 0u);
    // Unlike a caller who gives room, one who only asks for the size gets E_FAIL.
    EXPECT_EQ(plugin->GetInfo(OEMGI_GETREQUESTEDHELPERINTERFACES, nullptr, 0, &needed), E_FAIL);

    DWORD result = 0;
    // The 5 is the answer reached so far. It comes back unchanged, which shows that the plug-in
    // adds nothing to it.
    EXPECT_EQ(plugin->DeviceCapabilities(nullptr, printer, name.data(), DC_BINS, nullptr, nullptr, nullptr, 5,
                                         &result),
              S_OK);
    EXPECT_EQ(result, 5u);
}

/// Whether the library's code is in the process.
bool isMapped() {
    const auto file = platform::fileIn(platform::driverDisk(), u"brenzat.dll");
    // RTLD_NOLOAD finds the library only if it is already there. A hit still adds a reference,
    // which has to be given back, or the check itself would keep the library in the process.
    void* const native = dlopen(file.c_str(), RTLD_LAZY | RTLD_NOLOAD);
    if (native) dlclose(native);
    return native != nullptr;
}
/// Lets idle periods pass, when it is given one, until the library has left.
bool leaves(std::chrono::milliseconds period) {
    // Each try moves the clock on by one period. With 0ms no idle time passes, so the library has
    // to leave for another reason.
    return platform::testing::soon([&] {
        platform::advanceClock(period);
        return !isMapped();
    });
}

TEST_F(Plugin, StaysLoadedWhileItIsUsedAndReallyLeaves) {
    // Has to come before the clock is held: a library still mapped from an earlier test would
    // spoil the comparison of handles below.
    ASSERT_TRUE(leaves(0ms)) << "left by an earlier test";
    platform::useClock(platform::ClockMode::Held);
    const auto use = [] {
        const LoadedPlugin library;
        DWORD answer, needed;
        Reference(library.create())->GetInfo(OEMGI_GETVERSION, &answer, sizeof answer, &needed);
        // The library has been freed by the time the caller gets this handle, so it serves for
        // comparison only.
        return library.module;
    };
    const HMODULE first = use();
    // Three idle seconds pass in total, but each is followed by a use. The library stays and keeps
    // its handle, so one such second is too short and every use starts the wait again.
    for (int i = 0; i < 3; ++i) {
        platform::advanceClock(1000ms);
        // Real time, unlike the held clock: gives other threads a chance to unload the library, so
        // that finding it mapped means something.
        std::this_thread::sleep_for(10ms);
        ASSERT_TRUE(isMapped());
        EXPECT_EQ(use(), first);
    }
    EXPECT_TRUE(leaves(1000ms));
    // A different handle shows that this is a new load and not the old one kept alive. That the
    // library leaves once more below shows that the wait also works after a reload.
    EXPECT_NE(use(), first);
    EXPECT_TRUE(isMapped());
    EXPECT_TRUE(leaves(1000ms));
}

TEST_F(Plugin, LeavesWithTheThreadThatLoadedIt) {
    ASSERT_TRUE(leaves(0ms)) << "left by an earlier test";
    // With the clock held and 0ms passed below, idle time can't be what unloads the library; the
    // end of the thread has to be.
    platform::useClock(platform::ClockMode::Held);
    const HANDLE thread = CreateThread(
        nullptr, 0,
        [](LPVOID) -> DWORD {
            const LoadedPlugin library;
            // Carries the outcome out as the thread's exit code, since the library object is gone
            // by the time the test looks.
            return library.module != nullptr;
        },
        nullptr, 0, nullptr);
    // The exit code is meaningful only once the thread has ended.
    WaitForSingleObject(thread, INFINITE);
    DWORD loaded = 0;
    GetExitCodeThread(thread, &loaded);
    CloseHandle(thread);
    EXPECT_TRUE(loaded);
    EXPECT_TRUE(leaves(0ms));
}

// --- settings, as applications and the sheet have them

constexpr WCHAR kPostScriptModel[] = u"Quorvane Officeline C640 PS";

// Works on the installed models through the calls that applications make, unlike Plugin, which
// talks to the object directly.
struct Preferences : testing::Test {
    void SetUp() override { platform::testing::useInstalledMachine(); }
    void TearDown() override { platform::useMachineFolder({}); }

    using Devmode = std::vector<BYTE>;
    // The pointer is good only until the vector is resized or assigned.
    static DEVMODEW* of(Devmode& bytes) { return reinterpret_cast<DEVMODEW*>(bytes.data()); }
    // Follows the pointer unchecked, so use it only on a devmode that has its private part.
    static PrivateDevmode& block(Devmode& bytes) { return *settingsBlockOf(of(bytes)); }

    /// Through the sheet with OK when it is to be shown.
    Devmode ask(Devmode* in, DWORD mode) {
        HANDLE printer = nullptr;
        EXPECT_TRUE(OpenPrinterW(name.data(), &printer, nullptr));
        // The first call, without buffers, returns the size needed for public and private parts
        // together. A failure is negative and is raised to 0, as it would otherwise turn into an
        // enormous vector size.
        Devmode out(static_cast<std::size_t>(
            std::max<LONG>(DocumentPropertiesW(nullptr, printer, name.data(), nullptr, nullptr, 0), 0)));
        // IDOK is also the sign of success when no sheet is shown. DM_IN_BUFFER is set only when
        // there is something to read.
        EXPECT_EQ(DocumentPropertiesW(nullptr, printer, name.data(), of(out), in ? of(*in) : nullptr,
                                      DM_OUT_BUFFER | (in ? DM_IN_BUFFER : 0) | mode),
                  IDOK);
        ClosePrinter(printer);
        return out;
    }
    Devmode confirm(Devmode& in) {
        // Registered before ask(), which doesn't return until the sheet is closed.
        platform::testing::whenDialogOpens(
            [&](HWND window) { return platform::testing::textOf(window).starts_with(name); },
            [](HWND sheet) { EXPECT_TRUE(platform::testing::click(sheet, IDOK)); });
        return ask(&in, DM_IN_PROMPT);
    }
    std::u16string name = u"Quorvane Officeline C640";
};

TEST_F(Preferences, PrivateSettingsSurviveTheSheetOtherUsersAndOtherSystemsDevmodes) {
    Devmode settings = ask(nullptr, 0);
    ASSERT_NE(settingsBlockOf(of(settings)), nullptr);
    ASSERT_TRUE(isCurrentBlock(&block(settings)));
    // Differs from the default of 100, so that a block made anew can be told from one that was
    // kept.
    block(settings).scalePercent = 73;
    copyText(block(settings).watermark.text, u"Draft");

    // Later systems have a longer public part.
    Devmode longer = settings;
    // The filler goes between the public and the private part. The insertion point is read from
    // dmSize, so dmSize may be raised only afterwards; from then on it leads to the moved private
    // part.
    longer.insert(longer.begin() + of(longer)->dmSize, 64, 0xEE);
    of(longer)->dmSize += 64;
    Devmode ours = ask(&longer, 0);
    // What comes back has this system's public size again, with the private settings taken from
    // behind the longer part.
    EXPECT_EQ(of(ours)->dmSize, sizeof(DEVMODEW));
    EXPECT_EQ(block(ours).scalePercent, 73);

    Devmode confirmed = confirm(settings);
    // The second user has stored nothing, so the values checked below can only have travelled in
    // the devmode.
    platform::testing::signIn(platform::testing::plainUser());
    Devmode again = confirm(confirmed);
    EXPECT_EQ(block(again).scalePercent, 73);
    EXPECT_EQ(textIn(block(again).watermark.text), u"Draft");

    // What an application cut off is made anew.
    again.resize(of(again)->dmSize);
    of(again)->dmDriverExtra = 0;
    Devmode whole = ask(&again, 0);
    EXPECT_TRUE(isCurrentBlock(&block(whole)));
    // The default, not the 73 from before: no trace of the lost block is brought back.
    EXPECT_EQ(block(whole).scalePercent, 100);
}

TEST_F(Preferences, ANewPrinterIsReadyForDocuments) {
    Printer printer(name.c_str(), PRINTER_ACCESS_USE);
    // Here 0 stands for a printer that is ready; the tests of document events write 1 to make it
    // unready.
    EXPECT_EQ(readPrinterNumber(printer.get(), nullptr, u"InstallationComplete"), DWORD{0});
    EXPECT_GT(readPrinterNumber(printer.get(), nullptr, u"ZVTrayCount").value_or(0), 1u);
    const auto count = readPrinterNumber(printer.get(), nullptr, u"ZVMediaCount").value_or(0);
    const auto media = readPrinterValue(printer.get(), nullptr, u"ZVMEDIAINFOREGDATA");
    ASSERT_TRUE(media);
    // The value holds one record of 132 bytes more than the count says: a count of 10 would need
    // 11 * 132 = 1452 bytes.
    EXPECT_EQ(media->bytes.size(), (count + 1) * 132);
    EXPECT_EQ(readPrinterText(printer.get(), nullptr, u"InstallDate").value_or(u"").size(), 19u);

    // Settings can't be converted without this value, whoever installs the printer.
    const Printer administered(name.c_str(), PRINTER_ALL_ACCESS);
    ASSERT_EQ(DeletePrinterDataW(administered.get(), const_cast<WCHAR*>(u"CombinedMediaStatus")),
              DWORD{ERROR_SUCCESS});
    // The initialising event has to bring the deleted value back, without showing anything.
    EXPECT_TRUE(DrvPrinterEvent(name.data(), PRINTER_EVENT_INITIALIZE, PRINTER_EVENT_FLAG_NO_UI, 0));
    EXPECT_EQ(readPrinterNumber(printer.get(), nullptr, u"CombinedMediaStatus"), DWORD{0});
}

// --- colour profiles

TEST_F(Plugin, NamesTheColourProfileOfTheChosenColours) {
    constexpr char kPrinter[] = R"(
*ModelName: "Test"
*Feature: ZVInputColorSpace "Colours" { *Option: SRGB *Option: ADOBERGB *Option: ICM *Option: DEVICE }
*Attribute: ZVICCProfileName "Glossy_0_3A__4_4_1icc"
)";
    auto options = platform::PrinterOptions::fromText(kPrinter);
    OEMCUIPPARAM* const core = options.block();
    const LoadedPlugin library;
    const Reference plugin(library.create());
    WCHAR profile[64];
    ULONG bytes, flags;
    const auto ask = [&](const char* colours) -> std::u16string {
        EXPECT_TRUE(options.choose("ZVInputColorSpace", colours));
        // The size goes in as the room there is and may come back changed, so it is set anew for
        // each question.
        bytes = sizeof profile;
        flags = 0;
        const HRESULT result =
            plugin->QueryColorProfile(printer, core->poemuiobj, core->pPublicDM, core->pOEMDM,
                                      QCP_DEVICEPROFILE, profile, &bytes, &flags);
        // The flag says that a file name was returned and not the profile's contents; a success
        // without it counts as failed.
        return result == S_OK && flags == QCP_PROFILEDISK ? profile : u"(failed)";
    };
    EXPECT_EQ(ask("ADOBERGB"), u"AdobeRGB1998.icc");
    // The attribute's name is written with underscores for characters that it can't hold: _0 gives
    // a blank, _3 and _4 the brackets, _1 the dot, and __ a single underscore.
    EXPECT_EQ(ask("ICM"), u"Glossy (A_4).icc");
    // Colours left to the device succeed with an empty name, which is not the same as failing.
    EXPECT_EQ(ask("DEVICE"), u"");
    // Has to stay the last choice, because the check of the buffer size below relies on this name.
    EXPECT_EQ(ask("SRGB"), u"sRGB Color Space Profile.icm");
    // The name has 28 characters and a terminator, at two bytes each: 58. One byte less is
    // refused, and the size needed is reported in its place.
    const ULONG needed = (28 + 1) * 2;
    bytes = needed - 1;
    EXPECT_EQ(plugin->QueryColorProfile(printer, core->poemuiobj, core->pPublicDM, core->pOEMDM,
                                        QCP_DEVICEPROFILE, profile, &bytes, &flags),
              E_FAIL);
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
    EXPECT_EQ(bytes, needed);
}

TEST_F(Preferences, TheFeatureDescriptionChoosesTheColourProfileInAnOpenSheet) {
    // The description ties the paper to the profile: choosing Photo selects Glossy. It has no case
    // for the other papers. The printer's ZVXMLFileUsed attribute below refers to it by name.
    std::ofstream(platform::hostPath(u"C:\\WINDOWS\\system32\\spool\\drivers\\w32x86\\3\\colours.xml"))
        << "<device><software><component><name>telro</name><helper><macros>"
           "<macro><name>macro_ZVICCProfileName</name><switch><name>MediaType</name><case><name>Photo</name>"
           "<select_option>ZVICCProfileName.Glossy</select_option></case></switch></macro>"
           "</macros></helper></component></software></device>";
    auto options = platform::PrinterOptions::fromText(R"(
*ModelName: "Test"
*Feature: ZVInputColorSpace "Colours" { *Option: SRGB *Option: ICM }
*Feature: MediaType "Paper" { *Option: Plain *Option: Photo *Option: ZV_CUSTOM_MEDIA01 *Option: ZV_CUSTOM_MEDIA02 }
*Feature: ZVICCProfileName "Profile" { *Option: Matte "Matte.icm" *Option: Glossy "Glossy.icm" }
*Attribute: ZVXMLFileUsed "colours.xml"
)");
    const Printer printer(name.c_str(), PRINTER_ACCESS_USE);
    OEMCUIPPARAM* const core = options.block();
    // The options' block comes without this printer's handle, so it is set before the plug-in sees
    // the block.
    core->hPrinter = printer.get();
    const LoadedPlugin library;
    const Reference plugin(library.create());
    // Stands for the sheet being opened; the choices made afterwards have to take effect through
    // the same block.
    ASSERT_EQ(plugin->CommonUIProp(OEMCUIP_DOCPROP, core), S_OK);
    const auto profileOn = [&](const char* paper) -> std::u16string {
        EXPECT_TRUE(options.choose("MediaType", paper));
        WCHAR profile[64] = {};
        ULONG bytes = sizeof profile, flags = 0;
        EXPECT_EQ(plugin->QueryColorProfile(printer.get(), core->poemuiobj, core->pPublicDM, core->pOEMDM,
                                            QCP_DEVICEPROFILE, profile, &bytes, &flags),
                  S_OK);
        return profile;
    };
    // No case fits Plain, so the profile stays at its first option, Matte.
    EXPECT_EQ(profileOn("Plain"), u"Matte.icm");
    EXPECT_EQ(profileOn("Photo"), u"Glossy.icm");

    const auto keepPaper = [](const WCHAR* key, std::u16string_view profile) {
        const std::u16string text(profile);
        // The size is in bytes and includes the terminator: "My silk.icc" has 11 characters and
        // takes 24.
        EXPECT_TRUE(writeRegistryValueFlushed(HKEY_CURRENT_USER, key, u"ICCProfile", REG_SZ, text.c_str(),
                                              static_cast<DWORD>(text.size() * 2 + 2)));
    };
    // Subkey 1 belongs to ZV_CUSTOM_MEDIA01 and subkey 2 to ZV_CUSTOM_MEDIA02.
    keepPaper(u"Software\\Quorvane\\AddNewPaper\\MediaList\\1", u"My silk.icc");
    keepPaper(u"Software\\Quorvane\\AddNewPaper\\MediaList\\2", u"Not Profiled");
    // The profile noted for a user's own paper goes before the one that the feature selects.
    EXPECT_EQ(profileOn("ZV_CUSTOM_MEDIA01"), u"My silk.icc");
    // "Not Profiled" isn't taken for a file name. The feature's choice counts instead, and it is
    // still Glossy from Photo because no case fits this paper; the order of these checks therefore
    // matters.
    EXPECT_EQ(profileOn("ZV_CUSTOM_MEDIA02"), u"Glossy.icm");
}

// --- libraries that an installation attaches

std::vector<std::string> heard;
int hearPrinter(LPWSTR printer, int event, DWORD, LPARAM) {
    heard.push_back(platform::toUtf8(printer) + " " + std::to_string(event));
    return 0;
}
int hearDriver(DWORD event, DWORD level, LPBYTE, LPARAM) {
    heard.push_back("driver " + std::to_string(event) + " " + std::to_string(level));
    return 0;
}
// Serves two events under two exported names; the event number in the text tells them apart.
int hearDocument(HANDLE, HDC, INT event, ULONG inBytes, PVOID, ULONG, PVOID, INT*) {
    heard.push_back("document " + std::to_string(event) + " " + std::to_string(inBytes));
    return 0;
}

TEST_F(Preferences, AttachedLibrariesHearOfTheirEvents) {
    heard.clear();
    const Printer printer(name.c_str(), PRINTER_ALL_ACCESS);
    const auto folder = driverFolder(printer.get());
    // Ties events to libraries by name. It lies in the driver's folder, and the registry value
    // DEMFileName written below gives only its file name.
    std::ofstream(platform::hostPath(*folder + u"\\extras.xml"))
        << "<manifest><events>"
           "<event><name>PrinterEventRefresh</name><dll><file>extra.dll</file></dll></event>"
           "<event><name>DriverEventInit</name><dll><file>extra.dll</file></dll></event>"
           "<event><name>DocEventStartDocPre</name><dll><file>extra.dll</file></dll>"
           "<dll><file>..\\extra.dll</file></dll></event>"
           "<event><name>DocEventCreateDCPre</name><dll><file>extra.dll</file></dll></event>"
           "</events></manifest>";
    // The exported names equal the event names in the manifest. The pointers lose their types
    // here, so the functions' parameters have to be kept in step by hand.
    platform::addModule(u"extra.dll", {{"PrinterEventRefresh", reinterpret_cast<void*>(hearPrinter)},
                                       {"DriverEventInit", reinterpret_cast<void*>(hearDriver)},
                                       {"DocEventStartDocPre", reinterpret_cast<void*>(hearDocument)},
                                       {"DocEventCreateDCPre", reinterpret_cast<void*>(hearDocument)}});
    const auto key = driverRegistryPath(printer.get());
    ASSERT_TRUE(key);
    constexpr WCHAR kManifest[] = u"extras.xml";
    // sizeof counts the terminator, as REG_SZ data needs.
    ASSERT_TRUE(writeRegistryValueFlushed(HKEY_LOCAL_MACHINE, key->c_str(), u"DEMFileName", REG_SZ, kManifest,
                                          sizeof kManifest));

    DrvPrinterEvent(name.data(), PRINTER_EVENT_CACHE_REFRESH, 0, 0);
    DrvDocumentEvent(printer.get(), nullptr, DOCUMENTEVENT_STARTDOC, 3, nullptr, 0, nullptr);
    // No event is raised by hand here: creating the context is what brings event 1, and without a
    // devmode it carries 0 bytes.
    DeleteDC(CreateDCW(u"WINSPOOL", name.c_str(), nullptr, nullptr));
    // The numbers are the event and, for documents, the bytes passed in. The start of the document
    // is heard once although two libraries are listed for it: the one with a folder before its
    // name brings no call.
    EXPECT_THAT(heard, ElementsAre("Quorvane Officeline C640 5", "document 5 3", "document 1 0"));

    // A driver is there before its printers.
    const auto installed = driverInfo<DRIVER_INFO_3W>(printer.get());
    // Copies the structure but not its texts, which still lie in installed. Both installed and
    // freshName have to outlive the event.
    DRIVER_INFO_3W fresh = *installed;
    std::u16string freshName = u"Another model";
    fresh.pName = freshName.data();
    // This key belongs to a model that no printer uses, so the manifest has to be found from the
    // driver's name and environment alone.
    const auto freshKey = driverRegistryPath(textAt(fresh.pEnvironment), freshName);
    ASSERT_TRUE(writeRegistryValueFlushed(HKEY_LOCAL_MACHINE, freshKey->c_str(), u"DEMFileName", REG_SZ,
                                          kManifest, sizeof kManifest));
    heard.clear();
    DrvDriverEvent(DRIVER_EVENT_INITIALIZE, 3, reinterpret_cast<LPBYTE>(&fresh), 0);
    EXPECT_THAT(heard, ElementsAre("driver 1 3"));
    // No reference is left after the events, so each library that was loaded has been released
    // again.
    EXPECT_EQ(platform::moduleUse(u"extra.dll").references, 0);
}

TEST_F(Preferences, OldSystemsHearNothingOfPostScriptDocumentsUnlessSwitchedOn) {
    platform::useSystem({.majorVersion = 5, .minorVersion = 0});
    const auto wanted = [](const WCHAR* model) {
        const Printer printer(model, PRINTER_ACCESS_USE);
        // Room for eight events behind the four header fields, as in the tests of document events.
        DWORD filter[4 + 8] = {sizeof filter, 8};
        return DrvDocumentEvent(printer.get(), nullptr, DOCUMENTEVENT_QUERYFILTER, 0, nullptr, sizeof filter,
                                filter);
    };
    // On 5.0 only the PostScript model is turned away. On 5.1 the same question about it succeeds,
    // so the limit lies between the two.
    EXPECT_EQ(wanted(name.c_str()), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(wanted(kPostScriptModel), DOCUMENTEVENT_UNSUPPORTED);
    platform::useSystem({.majorVersion = 5, .minorVersion = 1});
    EXPECT_EQ(wanted(kPostScriptModel), DOCUMENTEVENT_SUCCESS);
}

TEST_F(Preferences, AUsersSettingsGoWithTheConnection) {
    const Printer printer(name.c_str(), PRINTER_ACCESS_USE);
    const auto guid = restrictedUserGuid(printer.get());
    ASSERT_TRUE(guid);
    const BYTE value = 1;
    // One level further down than the user's key for this printer, so that the whole branch has to
    // go and not just its direct values.
    const std::u16string below = *guid + u"\\ZVBIDIInfo";
    ASSERT_TRUE(writeMakerUserValue(below.c_str(), u"a", &value, 1));
    // A neighbour outside that branch, which has to survive.
    ASSERT_TRUE(writeMakerUserValue(u"Other", u"a", &value, 1));
    DrvPrinterEvent(name.data(), PRINTER_EVENT_DELETE_CONNECTION, 0, 0);
    // Values are written relative to kMakerKey but read by their full path, hence the prefix.
    EXPECT_FALSE(readRegistryValue(HKEY_CURRENT_USER, (kMakerKey + below).c_str(), u"a"));
    EXPECT_TRUE(readRegistryValue(HKEY_CURRENT_USER, (kMakerKey + std::u16string(u"Other")).c_str(), u"a"));
}
}  // namespace
