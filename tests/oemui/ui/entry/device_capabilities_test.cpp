// What programs hear of the sample printers, and of one whose data the test writes.
#include "entry/device_capabilities.h"

#include <gmock/gmock.h>

#include <array>
#include <functional>

#include "device/answer_cache.h"
#include "device/name_lists.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "owned.h"
#include "printer/install_records.h"
#include "printer_data.h"
#include "settings/user_store.h"
#include "testing/installed_machine.h"
#include "testing/option_page.h"
#include "testing/printers.h"
#include "testing/system.h"
#include "testing/windows.h"
#include "text.h"

using testing::ElementsAre;

namespace {
// The name of the printer that WrittenPrinter adds; the installed ones are called by their own
// names.
constexpr WCHAR kPrinter[] = u"Test printer";

class Capabilities : public testing::Test {
protected:
    void SetUp() override { platform::useMachineFolder({}); }
    void TearDown() override { platform::useMachineFolder({}); }
};

using Ask = std::function<DWORD(WORD capability, void* output)>;

/// "257 Tray 1" for each source, as a program lists them.
std::vector<std::string> sourcesOf(const Ask& ask) {
    // Asked without a buffer first, as a program does to learn how much room it needs. Names and
    // numbers must agree on the count, or they couldn't be paired.
    const DWORD count = ask(DC_BINNAMES, nullptr);
    EXPECT_EQ(ask(DC_BINS, nullptr), count);
    // Each name has a fixed slot of 24 characters, including its end.
    std::vector<std::array<WCHAR, 24>> names(count);
    std::vector<WORD> numbers(count);
    EXPECT_EQ(ask(DC_BINNAMES, names.data()), count);
    EXPECT_EQ(ask(DC_BINS, numbers.data()), count);
    std::vector<std::string> sources;
    // Number and name are joined with nothing between them. The space in "257 Tray 1" is thus the
    // first character of the tray's name, while paper types come without it, as in "1001Plain".
    for (DWORD i = 0; i < count; ++i)
        sources.push_back(std::to_string(numbers[i]) + platform::toUtf8(names[i].data()));
    return sources;
}

Ask asking(const std::u16string& printer) {
    // The name is copied, so the function can outlive the string it was made from. A failure of -1
    // turns into 0xFFFFFFFF by the cast.
    return [printer](WORD capability, void* output) {
        return static_cast<DWORD>(
            DeviceCapabilitiesW(printer.c_str(), nullptr, capability, static_cast<LPWSTR>(output), nullptr));
    };
}

/// Those that each is fitted with, also after somebody fitted it otherwise.
TEST_F(Capabilities, TellTheSourcesOfEachSamplePrinter) {
    platform::testing::useInstalledMachine();
    constexpr WCHAR kOffice[] = u"Quorvane Officeline C640";
    struct Case {
        std::u16string printer;
        std::vector<std::pair<const WCHAR*, const WCHAR*>> fittings;
        std::vector<std::string> sources;
    };
    // The order counts, because a fitting stays for the cases after it. The third case changes
    // only the additional trays, yet tray 2 is missing too: the second case had made it
    // unavailable.
    const Case kCases[] = {
        {kOffice, {}, {"7 Automatically Select", "4 Manual Feed", "257 Tray 1", "258 Tray 2", "259 Tray 3"}},
        {kOffice,
         {{u"Additional trays", u"Trays 3 to 5"}, {u"Tray 2", u"Not available"}},
         {"7 Automatically Select", "4 Manual Feed", "257 Tray 1", "259 Tray 3", "260 Tray 4", "261 Tray 5"}},
        {kOffice,
         {{u"Additional trays", u"None"}},
         {"7 Automatically Select", "4 Manual Feed", "257 Tray 1"}},
        {u"Quorvane Lumina P220", {}, {"7 Automatically Select", "257 Main tray", "258 Photo tray"}},
        {u"Quorvane Breadth 1100", {}, {"7 Automatically Select", "4 Sheet", "257 Roll 1", "258 Roll 2"}},
        {u"Quorvane Breadth 1100 PS", {}, {"7 Automatically Select", "4 Sheet", "257 Roll 1", "258 Roll 2"}}};
    for (const Case& one : kCases) {
        const auto& name = one.printer;
        SCOPED_TRACE(platform::toUtf8(name));
        for (const auto& [feature, option] : one.fittings)
            EXPECT_TRUE(platform::testing::fitPrinter(name, feature, option));
        const Ask ask = asking(name);
        EXPECT_EQ(sourcesOf(ask), one.sources);
        EXPECT_NE(ask(DC_MINEXTENT, nullptr), 0u);
        // Both sizes are packed into one number, the width in the lower 16 bits and the length in
        // the upper ones, so the shift compares the lengths.
        EXPECT_GT(ask(DC_MAXEXTENT, nullptr) >> 16, ask(DC_MINEXTENT, nullptr) >> 16);
    }
}

/// Whoever set the printer up, and in whatever language.
TEST_F(Capabilities, AreInTheLanguageOfWhoeverAsks) {
    const std::u16string kOffice = u"Quorvane Officeline C640", kWide = u"Quorvane Breadth 1100";
    struct Language {
        LANGID id;
        std::vector<std::string> trays, rollsAndPaper;
    };
    const Language kLanguages[] = {
        {0x0409,
         {"7 Automatically Select", "4 Manual Feed", "257 Tray 1", "258 Tray 2", "259 Tray 3"},
         {"7 Automatically Select", "4 Sheet", "257 Roll 1", "258 Roll 2", "1001Plain paper"}},
        {0x0407,
         {"7 Automatisch auswählen", "4 Manuelle Zufuhr", "257 Fach 1", "258 Fach 2", "259 Fach 3"},
         {"7 Automatisch auswählen", "4 Einzelblatt", "257 Rolle 1", "258 Rolle 2", "1001Normalpapier"}},
        {0x040D,
         {"7 בחירה אוטומטית", "4 הזנה ידנית", "257 מגש 1", "258 מגש 2", "259 מגש 3"},
         {"7 בחירה אוטומטית", "4 גיליון", "257 גליל 1", "258 גליל 2", "1001נייר רגיל"}}};
    platform::testing::useInstalledMachine();
    // Every language of the installation is met by every language of a user, nine pairs in all.
    // Names stored in the installer's language would fail in six of them.
    for (const Language& installer : kLanguages) {
        platform::useSystem({.userInterfaceLanguage = installer.id});
        for (const std::u16string& printer : {kOffice, kWide}) platform::testing::installAgain(printer);
        // Makes the wide printer list its paper types after its sources. The office printer
        // doesn't get it, so its list ends with the trays.
        writePrinterNumber(Printer(kWide.c_str(), PRINTER_ALL_ACCESS).get(), nullptr, u"CombinedMediaStatus",
                           1);
        for (const Language& user : kLanguages) {
            platform::useSystem({.userInterfaceLanguage = user.id});
            EXPECT_EQ(sourcesOf(asking(kOffice)), user.trays) << installer.id;
            auto rollsAndPaper = sourcesOf(asking(kWide));
            // Only the beginning is compared: the four sources and the first paper type. A list
            // that is too short would be filled up with empty texts and fail.
            rollsAndPaper.resize(user.rollsAndPaper.size());
            EXPECT_EQ(rollsAndPaper, user.rollsAndPaper) << installer.id;
        }
    }
}

TEST_F(Capabilities, NameThePaperTypesThatAUserMade) {
    platform::testing::useInstalledMachine();
    const auto names = [] {
        constexpr WCHAR kPhoto[] = u"Quorvane Lumina P220";
        const int count = DeviceCapabilitiesW(kPhoto, nullptr, DC_MEDIATYPENAMES, nullptr, nullptr);
        // Paper types have slots of 64 characters, unlike the 24 of the trays.
        std::vector<std::array<WCHAR, 64>> slots(static_cast<std::size_t>(count));
        DeviceCapabilitiesW(kPhoto, nullptr, DC_MEDIATYPENAMES, slots.front().data(), nullptr);
        std::vector<std::string> all;
        // A slot may be empty, so the count can be larger than the number of names.
        for (const auto& slot : slots)
            if (slot[0] != 0) all.push_back(platform::toUtf8(slot.data()));
        return all;
    };
    const auto before = names();
    // The places kept for users' own paper types must not show under their internal names while
    // nobody has made one.
    EXPECT_THAT(before, testing::Not(testing::Contains(testing::HasSubstr("ZV_CUSTOM"))));
    RegistryKey medium;
    ASSERT_EQ(RegCreateKeyExW(HKEY_CURRENT_USER, u"Software\\Quorvane\\AddNewPaper\\MediaList\\a", 0, nullptr,
                              0, KEY_ALL_ACCESS, nullptr, medium.receive(), nullptr),
              ERROR_SUCCESS);
    // The size is in bytes: 12 letters and the closing zero are 13 characters of 2 bytes, which
    // makes 26.
    for (const WCHAR* const name : {u"Name", u"ICCProfile", u"Category", u"Quality"})
        RegSetValueExW(medium.get(), name, 0, REG_SZ, reinterpret_cast<const BYTE*>(u"Wedding card"), 26);
    auto expected = before;
    expected.push_back("Wedding card");
    // Exactly one name more than before; its place in the list doesn't matter.
    EXPECT_THAT(names(), testing::UnorderedElementsAreArray(expected));
}

/// A printer that was set up, whose data the test goes on writing.
class WrittenPrinter : public Capabilities {
protected:
    void SetUp() override {
        Capabilities::SetUp();
        // These are the answers of the system's core. The long tray name is cut to its slot of 24
        // characters, and the two blank paper types are places for what users make.
        platform::addPrinter(
            {.capabilities = {{DC_BINS, platform::capability<WORD>({7, 257, 258})},
                              {DC_BINNAMES, platform::capabilityNames(
                                                {u"Automatic", u"Tray 1", kLongName.substr(0, 24)}, 24)},
                              {DC_MEDIATYPES, platform::capability<DWORD>({1, 2, 3})},
                              {DC_MEDIATYPENAMES, platform::capabilityNames({u"Plain", u" ", u" "}, 64)}}});
        // The printer must exist by now, since these calls find it by its name.
        CacheTrayInfo(kPrinter);
        CacheMediaInfo(kPrinter);
        createRestrictedUserGuid(kPrinter);
        printer = Printer(kPrinter, PRINTER_ALL_ACCESS);
        AnswerCache(printer.get()).put(kUserMedia, std::vector<std::u16string>{u"My card"});
        std::u16string table;
        // Each tray is followed by its form and two empty texts, and another zero ends the table.
        // It has the long name in full, 34 letters, and a tray that the core doesn't know.
        for (const std::u16string& tray : {std::u16string(u"Tray 1"), kLongName, std::u16string(u"New tray")})
            table += tray + u'\0' + u"A4" + u'\0' + std::u16string(2, u'\0');
        table += u'\0';
        // The size is in bytes, two for each character.
        writePrinterValue(printer.get(), nullptr, u"TrayFormTable", REG_BINARY, table.data(),
                          static_cast<DWORD>(table.size() * 2));
    }
    void TearDown() override {
        // The handle is closed before the base class resets the folder that the printer belongs
        // to.
        printer = {};
        Capabilities::TearDown();
    }
    DWORD ask(WORD capability, void* output, DWORD coreResult) {
        char settings = 0;
        // Asks the driver's function directly. coreResult stands for what the core has already
        // answered, so a test can pair the stored data with any result.
        return answerCapability({.capability = capability,
                                 .printer = printer.get(),
                                 .device = kPrinter,
                                 .output = output,
                                 .coreResult = coreResult,
                                 .pluginPart = &settings});
    }
    void put(const WCHAR* name, DWORD number) { writePrinterNumber(printer.get(), nullptr, name, number); }

    static inline const std::u16string kLongName = u"A tray with a name of many letters";
    Printer printer;
};

TEST_F(WrittenPrinter, HasItsTraysAndPaperTypesAsSources) {
    const Ask three = [&](WORD capability, void* output) { return ask(capability, output, 3); };
    // The name from the core and the longer one from the table are one tray, so 258 comes once.
    // With a space in front and the end behind, 22 letters fit into 24 characters. The tray that
    // only the table has gets number 7.
    EXPECT_THAT(sourcesOf(three),
                ElementsAre("7 Automatic", "257 Tray 1", "258 A tray with a name of ", "7 New tray"));
    put(u"CombinedMediaStatus", 1);
    // A paper type's number is 1000 plus its own: Plain is 1 and the first blank place is 2, which
    // takes the user's name. The second blank place has no name and is left out.
    EXPECT_THAT(sourcesOf(three), ElementsAre("7 Automatic", "257 Tray 1", "258 A tray with a name of ",
                                              "7 New tray", "1001Plain", "1002My card"));
    EXPECT_EQ(ask(DC_BINS, nullptr, 9), 9u) << "a program may have made room for all that the core has";
    put(u"ZVTrayCount", 1000);  // more than are stored
    // A stored count that can't be right is not used; the core's own result of 3 is passed on.
    EXPECT_EQ(ask(DC_BINS, nullptr, 3), 3u);
    put(u"ZVTrayCount", 3);
    put(u"InstallationComplete", 1);
    // The paper types are still switched on, yet once the installation counts as complete the
    // core's 3 is the answer, not 6.
    EXPECT_EQ(ask(DC_BINS, nullptr, 3), 3u);
}

TEST_F(WrittenPrinter, NamesTheUsersPaperTypes) {
    std::array<WCHAR[64], 3> names{};
    copyText(names[0], u"Plain");
    copyText(names[1], u" ");
    copyText(names[2], u" ");
    // The slots already hold the core's names. The user's one paper type goes into the first blank
    // slot, the other stays blank, and the count doesn't change.
    EXPECT_EQ(ask(DC_MEDIATYPENAMES, names.data(), 3), 3u);
    EXPECT_EQ(textIn(names[0]), u"Plain");
    EXPECT_EQ(textIn(names[1]), u"My card");
    EXPECT_EQ(textIn(names[2]), u" ");
}

TEST_F(WrittenPrinter, TellsSizesSpeedAndQuality) {
    put(u"ZVCustomMaxWidth", 5'000'000);
    // Each half has 16 bits. The stored width is too large for that and becomes 0x7FFF, or 32767,
    // while the 200 in the upper half is untouched.
    EXPECT_EQ(ask(DC_MAXEXTENT, nullptr, 100 | 200 << 16), 0x7FFF | 200u << 16);
    put(u"printPagesPerMinute", 25);
    // The stored speed alone changes nothing; it takes updatePPM as well to replace the core's 1
    // by 25.
    EXPECT_EQ(ask(DC_PRINTRATEPPM, nullptr, 1), 1u);
    put(u"updatePPM", 1);
    EXPECT_EQ(ask(DC_PRINTRATEPPM, nullptr, 1), 25u);

    // Room for three pairs, though the result is 2. The last one shows whether anything is written
    // behind the end.
    LONG pairs[3][2] = {{600, 600}, {1200, 1200}, {0, 0}};
    EXPECT_EQ(ask(DC_ENUMRESOLUTIONS, pairs, 2), 2u);
    EXPECT_EQ(pairs[0][0], 600);
    put(u"ReportPQToApplication", 1);
    EXPECT_EQ(ask(DC_ENUMRESOLUTIONS, pairs, 2), 2u);
    // The count stays, but the pairs now name qualities instead of dots per inch: 600 becomes high
    // and 1200 becomes medium, by their order and not by their size.
    EXPECT_THAT(pairs[0], ElementsAre(DMRES_HIGH, DMRES_HIGH));
    EXPECT_THAT(pairs[1], ElementsAre(DMRES_MEDIUM, DMRES_MEDIUM));
    EXPECT_EQ(pairs[2][0], 0);
    // This is the -1 by which DeviceCapabilities reports a failure.
    EXPECT_EQ(ask(DC_ENUMRESOLUTIONS, nullptr, 4), 0xFFFFFFFF);
    // Within the spooler's own process the same question fails even with a buffer, although it was
    // answered a moment ago.
    platform::useSystem({.processPath = u"C:\\WINDOWS\\system32\\spoolsv.exe"});
    EXPECT_EQ(ask(DC_ENUMRESOLUTIONS, pairs, 2), 0xFFFFFFFF);
}

}  // namespace
