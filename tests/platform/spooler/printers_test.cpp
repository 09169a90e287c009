/*
 * Checks the printer calls of winspool against printers and settings that the tests put into the
 * store: reading and changing printers, their default settings, printer data, forms, access rights
 * and capabilities. Most structures are fetched in two calls, one that tells the size and one that
 * fills the buffer, and their strings point into that buffer. Some calls return their error code
 * directly, while others return FALSE and leave it to GetLastError, so the checks differ in form.
 * Access is settled when a handle is opened and holds for the later calls made with it.
 */
#include "spooler/printers.h"
#include "registry/store.h"
#include "support.h"
#include "testing/users.h"

using namespace spooler_tests;
using testing::ElementsAre;

namespace {

// The value starts at 77, so a call that reports success without writing anything can't pass for a
// stored 0.
DWORD readNumber(HANDLE printer, const char16_t* name) {
    DWORD value = 77, type = 0, needed = 0;
    EXPECT_EQ(GetPrinterDataW(printer, std::u16string(name).data(), &type, reinterpret_cast<LPBYTE>(&value),
                              4, &needed),
              0u);
    EXPECT_EQ(type, REG_DWORD);
    return value;
}

// The size is in bytes and includes the closing zero: "text" takes (4 + 1) * 2 = 10, and an empty
// text still takes 2.
DWORD writeText(HANDLE printer, const char16_t* key, const char16_t* name, std::u16string text) {
    return SetPrinterDataExW(printer, key, name, REG_SZ, reinterpret_cast<LPBYTE>(text.data()),
                             static_cast<DWORD>((text.size() + 1) * 2));
}

TEST_F(Spooler, TellsAPrinterInTwoCalls) {
    platform::TestPrinter other;
    other.printer.name = u"\\\\server\\Shared";
    other.printer.server = u"\\\\server";
    other.driver = {.name = u"Driver",
                    .driverFile = u"C:\\d\\3\\driver.dll",
                    .dependentFiles = {u"C:\\d\\3\\one", u"C:\\d\\3\\two"}};
    platform::addPrinter(other);
    const Handle shared(other.printer.name);

    const auto two = ask<PRINTER_INFO_2W>([&](auto... rest) { return GetPrinterW(shared, 2, rest...); });
    EXPECT_EQ(shown(two[0].pServerName), shown(u"\\\\server"));
    EXPECT_EQ(shown(two[0].pDriverName), shown(u"Driver"));
    EXPECT_EQ(two[0].pDevMode->dmPaperSize, DMPAPER_A4);
    const auto three =
        ask<DRIVER_INFO_3W>([&](auto... rest) { return GetPrinterDriverW(shared, nullptr, 3, rest...); });
    // The files are a list with a zero after each and one more at the end: 2 * (10 + 1) + 1 = 23
    // characters. The length is given because an ordinary string comparison would stop at the
    // first zero.
    EXPECT_EQ(std::u16string_view(three[0].pDependentFiles, 23),
              std::u16string_view(u"C:\\d\\3\\one\0C:\\d\\3\\two\0", 23));
    DWORD needed = 0, count = 0;
    // Expected to fail for lack of room; it is called for the size it puts into needed.
    EnumPrintersW(PRINTER_ENUM_LOCAL, nullptr, 4, nullptr, 0, &needed, &count);
    // One element for each needed byte is far more than required, but leaves room for the strings
    // behind the structures and keeps the buffer aligned.
    std::vector<PRINTER_INFO_4W> all(needed);
    ASSERT_TRUE(EnumPrintersW(PRINTER_ENUM_LOCAL, nullptr, 4, reinterpret_cast<LPBYTE>(all.data()), needed,
                              &needed, &count));
    ASSERT_EQ(count, 2u);
    EXPECT_EQ(shown(all[0].pPrinterName), shown(kPrinter));
    EXPECT_EQ(all[0].pServerName, nullptr);
    EXPECT_EQ(shown(all[1].pPrinterName), shown(other.printer.name.c_str()));

    HANDLE none = nullptr;
    EXPECT_FALSE(OpenPrinterW(std::u16string(u"No printer").data(), &none, nullptr));
    EXPECT_EQ(GetLastError(), ERROR_INVALID_PRINTER_NAME);
    EXPECT_FALSE(GetPrinterW(none, 2, nullptr, 0, &needed));
    EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);
}

TEST_F(Spooler, StoresDefaultSettingsForEverybody) {
    const Handle printer(kPrinter, PRINTER_ALL_ACCESS);
    // The whole block is filled with 7, including the 10 bytes of driver data behind the
    // structure, so the comparison below also notices when that tail is lost.
    std::vector<BYTE> settings(sizeof(DEVMODEW) + 10, 7);
    auto* const devmode = reinterpret_cast<DEVMODEW*>(settings.data());
    devmode->dmSize = sizeof *devmode;
    devmode->dmDriverExtra = 10;
    PRINTER_INFO_8W eight{devmode};
    ASSERT_TRUE(SetPrinterW(printer, 8, reinterpret_cast<LPBYTE>(&eight), 0));
    const auto back = ask<PRINTER_INFO_8W>([&](auto... rest) { return GetPrinterW(printer, 8, rest...); });
    EXPECT_EQ(std::memcmp(back[0].pDevMode, settings.data(), settings.size()), 0);

    // Everything but the processor's name goes back as it was read, so that name is the one thing
    // left to refuse.
    auto two = ask<PRINTER_INFO_2W>([&](auto... rest) { return GetPrinterW(printer, 2, rest...); });
    std::u16string unknown = u"unheard of";
    two[0].pPrintProcessor = unknown.data();
    EXPECT_FALSE(SetPrinterW(printer, 2, reinterpret_cast<LPBYTE>(two.data()), 0));
    EXPECT_EQ(GetLastError(), ERROR_UNKNOWN_PRINTPROCESSOR);
}

TEST_F(Spooler, TakesNoStoredSettingsThatEndTooEarly) {
    const platform::StoreKey key =
        platform::findKey(platform::kMachineKey, platform::spooler::printerKey(kPrinter));
    auto stored = platform::findValue(key, u"Default DevMode").value();
    // Claims 6552 bytes of driver data while the stored value keeps its old length. Following that
    // claim would read past the end, so the settings must come back as null, though GetPrinterW
    // itself succeeds.
    reinterpret_cast<DEVMODEW*>(stored.data.data())->dmDriverExtra = 6552;
    platform::putValue(key, stored);
    const Handle printer;
    const auto two = ask<PRINTER_INFO_2W>([&](auto... rest) { return GetPrinterW(printer, 2, rest...); });
    EXPECT_EQ(two[0].pDevMode, nullptr);
}

/// A printer without a driver has no room for all that another one's settings hold.
TEST_F(Spooler, TakesOfLongerSettingsWhatAPlainPrinterHasRoomFor) {
    constexpr WORD kMore = 5000;
    std::vector<BYTE> others(sizeof(DEVMODEW) + kMore);
    auto* const given = reinterpret_cast<DEVMODEW*>(others.data());
    given->dmSize = sizeof(DEVMODEW);
    given->dmDriverExtra = kMore;
    std::u16string name = kPrinter;
    // With mode 0 the call returns the number of bytes needed for the settings.
    const LONG size = DocumentPropertiesW(nullptr, nullptr, name.data(), nullptr, nullptr, 0);
    std::vector<BYTE> taken(sizeof(DEVMODEW));
    // An ASSERT, because the buffer below has just this size and a larger answer would mean
    // writing beyond it.
    ASSERT_EQ(size, static_cast<LONG>(taken.size()));
    auto* const own = reinterpret_cast<DEVMODEW*>(taken.data());
    // The given settings are 5000 bytes longer than the output buffer, so copying them whole would
    // overrun it.
    EXPECT_EQ(DocumentPropertiesW(nullptr, nullptr, name.data(), own, given, DM_IN_BUFFER | DM_OUT_BUFFER),
              1);
    // The sizes written into the result have to describe its own buffer. Had dmDriverExtra been
    // copied over, the sum would be 5000 too large.
    EXPECT_EQ(own->dmSize + own->dmDriverExtra, size);
}

TEST_F(Spooler, AnswersPrinterDataWithItsOwnCodes) {
    const Handle printer(kPrinter, PRINTER_ALL_ACCESS);
    EXPECT_EQ(readNumber(printer, u"InstallationComplete"), 0u);
    EXPECT_EQ(readNumber(printer, u"CombinedMediaStatus"), 0u);
    constexpr char16_t key[] = u"KFGDriverData\\Printing\\OptItems";
    // "Second" is written before "First" so that the enumeration below can tell the order of
    // writing from an alphabetical one.
    ASSERT_EQ(writeText(printer, key, u"Second", u"text"), ERROR_SUCCESS);
    ASSERT_EQ(writeText(printer, key, u"First", u""), ERROR_SUCCESS);
    ASSERT_EQ(SetPrinterDataExW(printer, key, u"Empty", REG_BINARY, nullptr, 0), ERROR_SUCCESS);

    // The stored "text" needs 10 bytes: 0 and 9 are too few, 10 is just enough. The name is found
    // whatever its case. An empty value succeeds without a buffer, as there is nothing to copy,
    // and a missing one needs 0.
    const struct {
        const char16_t* name;
        DWORD bytes, code, needed;
    } cases[] = {{u"second", 0, ERROR_MORE_DATA, 10},
                 {u"Second", 9, ERROR_MORE_DATA, 10},
                 {u"Second", 10, ERROR_SUCCESS, 10},
                 {u"Empty", 0, ERROR_SUCCESS, 0},
                 {u"Missing", 0, ERROR_FILE_NOT_FOUND, 0}};
    for (const auto& one : cases) {
        BYTE data[10];
        // Starts at 99, so the cases that expect 0 show that the call really wrote it.
        DWORD needed = 99;
        EXPECT_EQ(GetPrinterDataExW(printer, key, one.name, nullptr, one.bytes ? data : nullptr, one.bytes,
                                    &needed),
                  one.code)
            << platform::toUtf8(one.name);
        EXPECT_EQ(needed, one.needed);
    }

    DWORD needed = 0, count = 0;
    // Asking for the size answers ERROR_MORE_DATA and already tells the number of values.
    EXPECT_EQ(EnumPrinterDataExW(printer, key, nullptr, 0, &needed, &count), ERROR_MORE_DATA);
    EXPECT_EQ(count, 3u);
    std::vector<PRINTER_ENUM_VALUESW> values(needed);
    ASSERT_EQ(
        EnumPrinterDataExW(printer, key, reinterpret_cast<LPBYTE>(values.data()), needed, &needed, &count),
        ERROR_SUCCESS);
    EXPECT_EQ(shown(values[0].pValueName), shown(u"Second"));
    EXPECT_EQ(shown(reinterpret_cast<LPCWSTR>(values[0].pData)), shown(u"text"));
    EXPECT_EQ(shown(values[1].pValueName), shown(u"First"));
    EXPECT_EQ(EnumPrinterDataExW(printer, u"NoSuchKey", nullptr, 0, &needed, &count), ERROR_FILE_NOT_FOUND);
    // A lone backslash stands for the printer's own key, which can be listed but, as the last
    // check shows, not deleted.
    EXPECT_EQ(EnumPrinterDataExW(printer, u"\\", nullptr, 0, &needed, &count), ERROR_MORE_DATA);
    EXPECT_GT(count, 1u);  // the printer's own key, with its name

    // Deleting the upper key takes those below it along, so the nested key is gone as well.
    EXPECT_EQ(DeletePrinterKeyW(printer, u"KFGDriverData"), ERROR_SUCCESS);
    EXPECT_EQ(EnumPrinterDataExW(printer, key, nullptr, 0, &needed, &count), ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(DeletePrinterKeyW(printer, u"\\"), ERROR_INVALID_PARAMETER);
}

TEST_F(Spooler, GrantedAccessGatesLaterWrites) {
    const Handle reader(kPrinter, PRINTER_ACCESS_USE);
    EXPECT_EQ(writeText(reader, u"Key", u"Name", u"text"), ERROR_ACCESS_DENIED);
    PRINTER_INFO_8W eight{};
    EXPECT_FALSE(SetPrinterW(reader, 8, reinterpret_cast<LPBYTE>(&eight), 0));
    EXPECT_EQ(GetLastError(), ERROR_ACCESS_DENIED);

    // Gives 0 or the error of opening, and closes the handle at once, so that only the decision on
    // opening is tested.
    const auto openCode = [](ACCESS_MASK access) {
        PRINTER_DEFAULTSW defaults{nullptr, nullptr, access};
        HANDLE handle = nullptr;
        if (!OpenPrinterW(std::u16string(kPrinter).data(), &handle, &defaults)) return GetLastError();
        ClosePrinter(handle);
        return ERROR_SUCCESS;
    };
    // PRINTER_ALL_ACCESS contains the refused right and PRINTER_ACCESS_USE doesn't, so one opening
    // fails and the other passes. The mask 0 further down lifts the refusal.
    platform::refuseOpening(kPrinter, PRINTER_ACCESS_ADMINISTER);
    EXPECT_EQ(openCode(PRINTER_ALL_ACCESS), ERROR_ACCESS_DENIED);
    EXPECT_EQ(openCode(PRINTER_ACCESS_USE), ERROR_SUCCESS);
    platform::refuseOpening(kPrinter, 0);
    EXPECT_EQ(openCode(PRINTER_ALL_ACCESS), ERROR_SUCCESS);
    platform::testing::signIn(platform::testing::plainUser());
    EXPECT_EQ(openCode(PRINTER_ALL_ACCESS), ERROR_ACCESS_DENIED);
    // Asks for whatever the user may have instead of for fixed rights, so it succeeds where full
    // access is denied.
    EXPECT_EQ(openCode(MAXIMUM_ALLOWED), ERROR_SUCCESS);
    std::u16string name = u"Form";
    FORM_INFO_1W form{FORM_USER, name.data(), {1000, 1000}, {0, 0, 1000, 1000}};
    EXPECT_FALSE(AddFormW(reader, 1, reinterpret_cast<LPBYTE>(&form)));
    EXPECT_EQ(GetLastError(), ERROR_ACCESS_DENIED);
}

// Replaces the machine while a handle and a thread of the old one still exist. Both must be turned
// away, although the new machine has a printer of the same name.
TEST_F(Spooler, ForgetsWhoseMachineIsGone) {
    const Handle before(kPrinter, PRINTER_ALL_ACCESS);
    struct Late {
        // Manual reset and not signalled at first: it holds the thread back until the new machine
        // is in place.
        HANDLE wake = CreateEventW(nullptr, TRUE, FALSE, nullptr);
        DWORD result = ERROR_SUCCESS;
    } late;
    const LPTHREAD_START_ROUTINE write = [](LPVOID given) -> DWORD {
        auto& late = *static_cast<Late*>(given);
        WaitForSingleObject(late.wake, INFINITE);
        // The handle is opened only after the wake-up, when the new printer exists. It is refused
        // all the same, because the thread was started under the old machine.
        return late.result = writeText(Handle(kPrinter, PRINTER_ALL_ACCESS), u"Key", u"Name", u"late");
    };
    // Must come before the change of folder. A thread started after it would belong to the new
    // machine, and its write would have no reason to fail.
    const HANDLE thread = CreateThread(nullptr, 0, write, &late, 0, nullptr);
    platform::useMachineFolder({});
    platform::addPrinter();
    SetEvent(late.wake);
    // The thread writes into a local variable of this function, so it has to end before the result
    // is read and before the function returns.
    WaitForSingleObject(thread, INFINITE);
    EXPECT_EQ(late.result, ERROR_INVALID_HANDLE);
    EXPECT_EQ(writeText(before, u"Key", u"Name", u"late"), ERROR_INVALID_HANDLE);
    EXPECT_EQ(writeText(Handle(kPrinter, PRINTER_ALL_ACCESS), u"Key", u"Name", u"now"), ERROR_SUCCESS);
    CloseHandle(late.wake);
    CloseHandle(thread);
}

TEST_F(Spooler, NumbersFormsByTheirPlace) {
    const Handle printer;
    const auto list = [&] {
        DWORD needed = 0, count = 0;
        EnumFormsW(printer, 1, nullptr, 0, &needed, &count);
        // The size in bytes also covers the strings, so it is turned into elements and rounded up
        // by one; the vector is cut to the real count after the call.
        std::vector<FORM_INFO_1W> forms(needed / sizeof(FORM_INFO_1W) + 1);
        EXPECT_TRUE(EnumFormsW(printer, 1, reinterpret_cast<LPBYTE>(forms.data()), needed, &needed, &count));
        forms.resize(count);
        return std::pair(std::move(forms), count);
    };
    std::u16string name = u"My card";
    // Form sizes are in thousandths of a millimetre, so this card measures 90 by 55 mm.
    FORM_INFO_1W card{FORM_USER, name.data(), {90000, 55000}, {0, 0, 90000, 55000}};
    ASSERT_TRUE(AddFormW(printer, 1, reinterpret_cast<LPBYTE>(&card)));
    EXPECT_FALSE(AddFormW(printer, 1, reinterpret_cast<LPBYTE>(&card)));
    EXPECT_EQ(GetLastError(), ERROR_FILE_EXISTS);
    // Found by "a4" although the form is called "A4". The expected 210000 by 297000 is 210 by 297
    // mm.
    const auto found = ask<FORM_INFO_1W>(
        [&](auto... rest) { return GetFormW(printer, std::u16string(u"a4").data(), 1, rest...); });
    EXPECT_EQ(found[0].Size.cx, 210000);
    EXPECT_EQ(found[0].Size.cy, 297000);
    // 118 built-in forms and the one added here; deleting the card brings the count back to 118.
    EXPECT_EQ(list().second, 119u);
    card.Size.cx = 0;
    EXPECT_FALSE(SetFormW(printer, name.data(), 1, reinterpret_cast<LPBYTE>(&card)));
    EXPECT_EQ(GetLastError(), ERROR_INVALID_FORM_SIZE);
    // A4 is built in and can't be deleted, unlike the form that was added.
    EXPECT_FALSE(DeleteFormW(printer, std::u16string(u"A4").data()));
    EXPECT_TRUE(DeleteFormW(printer, name.data()));
    EXPECT_EQ(list().second, 118u);
}

TEST_F(Spooler, ScriptsCapabilities) {
    platform::TestPrinter printer;
    printer.printer.name = u"Scripted";
    printer.capabilities[DC_PAPERS] = platform::capability(std::vector<WORD>{1, 9});
    printer.capabilities[DC_BINNAMES] = platform::capabilityNames({u"Upper tray"}, 24);
    platform::addPrinter(printer);
    // The first list holds answers for calls without a buffer, the second for calls with one. Each
    // is used up in turn, after which the printer's own capability answers.
    platform::scriptCapability(u"Scripted", DC_PAPERS, {-1, -1}, {-1});
    WORD papers[2] = {};
    const auto ask = [&](LPVOID out) {
        return DeviceCapabilitiesW(u"Scripted", u"LPT1:", DC_PAPERS, static_cast<LPWSTR>(out), nullptr);
    };
    // Elements in braces are evaluated from left to right, so the calls use up the script in this
    // order: two failed size queries, then the size 2, then one failed fill and one that delivers
    // both papers.
    const int answers[] = {ask(nullptr), ask(nullptr), ask(nullptr), ask(papers), ask(papers)};
    EXPECT_THAT(answers, ElementsAre(-1, -1, 2, -1, 2));
    EXPECT_THAT(papers, ElementsAre(1, 9));
    // The scripted failures count as calls too: three without a buffer and two with one.
    EXPECT_EQ(platform::capabilityCalls(u"Scripted", DC_PAPERS), 5);
    EXPECT_EQ(DeviceCapabilitiesW(u"Nobody", nullptr, DC_PAPERS, nullptr, nullptr), -1);
}

}  // namespace
