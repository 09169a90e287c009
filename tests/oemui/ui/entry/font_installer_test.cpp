/*
 * Works the dialog for a printer's soft fonts as a person would, then checks the font file that
 * results. Control runs inward through nested handlers: the property sheet opens, its button opens
 * the installer, and the test's own function acts there and closes it. Since each window holds up
 * the call that opened it, a handler has to be registered before that call. The outcome is read
 * back through the printer's data, which names the current font file, and not from the dialog.
 * Separate tests cover a model without the entry and files cut short at every length.
 */
#include "entry/font_installer.h"

#include <gmock/gmock.h>

#include <fstream>

#include "draw/font_files.h"
#include "kernel/machine.h"
#include "owned.h"
#include "printer_data.h"
#include "resources/font_installer.h"
#include "testing/installed_machine.h"
#include "testing/option_page.h"
#include "testing/system.h"
#include "testing/windows.h"

using namespace platform::testing;
using testing::ElementsAre;

namespace {
constexpr WCHAR kPrinter[] = u"Quorvane Officeline C640 PS";

// Creates missing folders and replaces a file that exists. The stream is a temporary, so the file
// is closed and complete on return.
void makeFile(const std::u16string& path, const std::string& data) {
    const auto file = platform::hostPath(path);
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << data;
}

std::vector<std::u16string> entries(HWND dialog, int list) {
    std::vector<std::u16string> texts;
    const auto count = SendDlgItemMessageW(dialog, list, LB_GETCOUNT, 0, 0);
    for (LRESULT i = 0; i < count; ++i) {
        // LB_GETTEXT is told no buffer size, so an entry has to fit in MAX_PATH characters with
        // its terminator.
        WCHAR text[MAX_PATH] = {};
        SendDlgItemMessageW(dialog, list, LB_GETTEXT, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(text));
        texts.emplace_back(text);
    }
    return texts;
}

class Fonts : public testing::Test {
protected:
    void SetUp() override { useInstalledMachine(); }
    void TearDown() override { platform::useMachineFolder({}); }

    /// A person opens the printer's properties, presses the entry's button, acts and closes everything.
    static void open(std::u16string_view entry, const std::function<void(HWND dialog)>& act) {
        // The sheet and the installer are told apart by a control that only the latter has.
        const auto isInstaller = [](HWND window) { return GetDlgItem(window, IDC_FONTS_FOUND) != nullptr; };
        whenDialogOpens([=](HWND window) { return !isInstaller(window); },
                        [&](HWND sheet) {
                            // Registered before the button is pressed, because the press opens the
                            // dialog. The function passed as act has to close it, or the sheet
                            // below is never reached.
                            whenDialogOpens(isInstaller, act);
                            EXPECT_TRUE(pressOptionButton(showOptions(sheet), entry));
                            // The sheet is cancelled, yet fonts confirmed with the installer's own
                            // OK stay installed, as the callers check.
                            EXPECT_TRUE(click(sheet, IDCANCEL));
                        });
        EXPECT_TRUE(PrinterProperties(GetDesktopWindow(), Printer(kPrinter, PRINTER_ALL_ACCESS).get()));
    }
    static void move(HWND dialog, int list, std::u16string_view font, int button) {
        // The button has to be disabled while nothing is chosen. As moves follow one another in
        // one dialog, this also checks that a finished move leaves no choice behind.
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, button)));
        EXPECT_TRUE(chooseEntry(dialog, list, font));
        EXPECT_TRUE(click(dialog, button));
    }
    /// As the rendering side finds them.
    static std::vector<SoftFont> installed() {
        const Printer printer(kPrinter, PRINTER_ACCESS_USE);
        const auto path = readPrinterText(printer.get(), nullptr, u"ExternalFontFile");
        EXPECT_TRUE(path && path->find(u"\\unifont\\{") != path->npos && path->ends_with(u"}.UFF"));
        // A missing or unreadable file counts as no fonts, so that the callers' size checks fail
        // instead of the test breaking off.
        return path ? readFontFile(*path).value_or(std::vector<SoftFont>()) : std::vector<SoftFont>();
    }
};

TEST_F(Fonts, AreInstalledAndRemovedInThePrintersProperties) {
    platform::draw::linkFontFiles();
    makeFile(u"C:\\Barcodes\\Code39.sfp", "code");
    makeFile(u"C:\\Barcodes\\readme.txt", "no font");
    open(u"Fonts in the printer", [](HWND dialog) {
        move(dialog, IDC_FONTS_FOUND, u"DejaVuSans.ttf", IDC_ADD_FONTS);
        // Changing the folder's text is enough to refill the list. readme.txt lies in the same
        // folder but isn't offered.
        SetDlgItemTextW(dialog, IDC_FONT_FOLDER, u"C:\\Barcodes");
        EXPECT_THAT(entries(dialog, IDC_FONTS_FOUND), ElementsAre(u"Code39.sfp"));
        move(dialog, IDC_FONTS_FOUND, u"Code39.sfp", IDC_ADD_FONTS);
        keepPicture(dialog, "fonts");
        EXPECT_TRUE(click(dialog, IDOK));
    });
    const auto both = installed();
    ASSERT_EQ(both.size(), 2u);
    // The font is stored whole: its data is as long as the file it came from.
    EXPECT_EQ(both[0].data.size(),
              std::filesystem::file_size(platform::hostPath(u"C:\\WINDOWS\\Fonts\\DejaVuSans.ttf")));
    EXPECT_EQ(both[1].name, u"Code39.sfp");

    platform::useSystem({.userInterfaceLanguage = 0x040D});
    // Cancel has to come first. It leaves both fonts in place for the second round, whereas OK
    // removes one and the list expected at its start would no longer match.
    for (const int end : {IDCANCEL, IDOK}) {
        open(u"גופנים במדפסת", [&](HWND dialog) {
            keepPicture(dialog, "fonts_mirrored");
            // The dialog lists by name, while the file read above held the fonts in the order in
            // which they were added.
            EXPECT_THAT(entries(dialog, IDC_FONTS_INSTALLED), ElementsAre(u"Code39.sfp", u"DejaVuSans.ttf"));
            move(dialog, IDC_FONTS_INSTALLED, u"DejaVuSans.ttf", IDC_REMOVE_FONTS);
            EXPECT_TRUE(click(dialog, end));
        });
        EXPECT_EQ(installed().size(), end == IDOK ? 1u : 2u);
    }
    const auto path =
        readPrinterText(Printer(kPrinter, PRINTER_ACCESS_USE).get(), nullptr, u"ExternalFontFile");
    const auto folder = platform::hostPath(path.value()).parent_path();
    // Two changes were confirmed, one adding and one removing, but just the file now named by the
    // printer's data may remain.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1) << "former files are left";
}

TEST_F(Fonts, AreOfferedOnlyWhereThePrinterKeepsThem) {
    whenDialogOpens(u"Quorvane Officeline C640 Properties", [](HWND sheet) {
        EXPECT_TRUE(optionLine(showOptions(sheet), u"Fonts in the printer").empty());
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
    const Printer printer(u"Quorvane Officeline C640", PRINTER_ALL_ACCESS);
    EXPECT_TRUE(PrinterProperties(GetDesktopWindow(), printer.get()));
}

TEST_F(Fonts, AreNotReadFromDamagedFiles) {
    ASSERT_TRUE(writeFontFile(u"C:\\whole.uff", {{u"a.ttf", {1, 2, 3}}}));
    std::ifstream in(platform::hostPath(u"C:\\whole.uff"), std::ios::binary);
    const std::string whole{std::istreambuf_iterator<char>(in), {}};
    // Tries each length from 0 to one byte short of the whole. Refusing the file and finding no
    // fonts in it are both accepted; a partly read font isn't.
    for (std::size_t size = 0; size < whole.size(); ++size) {
        makeFile(u"C:\\cut.uff", whole.substr(0, size));
        const auto fonts = readFontFile(u"C:\\cut.uff");
        EXPECT_TRUE(!fonts || fonts->empty()) << size;
    }
}
}  // namespace
