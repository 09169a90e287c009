#include "entry/font_installer.h"

#include <cstdlib>
#include <fstream>

#include "printer_data.h"
#include "resources/font_installer.h"
#include "testing/core.h"
#include "testing/windows.h"
#include "tests/oemui/ui/entry/plugin.h"

using namespace frame_tests;
using namespace platform::testing;

namespace {
void makeFont(const std::u16string& path, const std::string& data) {
    const auto file = platform::hostPath(path);
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << data;
}
std::vector<std::u16string> entries(HWND dialog, int list) {
    std::vector<std::u16string> texts;
    const auto count = SendDlgItemMessageW(dialog, list, LB_GETCOUNT, 0, 0);
    for (LRESULT i = 0; i < count; ++i) {
        WCHAR text[MAX_PATH] = {};
        SendDlgItemMessageW(dialog, list, LB_GETTEXT, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(text));
        texts.emplace_back(text);
    }
    return texts;
}

TEST_F(Plugin, FontsOfAFolderAreKeptInThePrinter) {
    platform::addPrinter({.printer = {.name = name, .port = u"LPT1:"},
                          .driver = {.name = u"Test driver", .driverFile = u"C:\\drivers\\core.dll"}});
    std::filesystem::create_directories(platform::hostPath(u"C:\\drivers"));
    makeFont(u"C:\\WINDOWS\\Fonts\\Kanzlei.ttf", std::string(70'000, 'k'));
    makeFont(u"C:\\WINDOWS\\Fonts\\Zahlen.ttf", "123");
    makeFont(u"C:\\Barcodes\\Code39.sfp", "code");
    makeFont(u"C:\\Barcodes\\readme.txt", "no font");

    auto options =
        platform::PrinterOptions::fromText("*ModelName: \"Test\"\n*Attribute: ZVFontInstaller \"TRUE\"\n");
    OEMCUIPPARAM* const core = options.block();
    core->hPrinter = printer;
    const LoadedPlugin library;
    const Reference plugin(library.create());
    OEMFONTINSTPARAM parameters{.cbSize = sizeof parameters, .hPrinter = printer, .dwFlags = FG_CANCHANGE};
    const HWND owner =
        CreateWindowExW(0, u"Static", u"", WS_POPUP, 0, 0, 10, 10, nullptr, nullptr, nullptr, nullptr);
    const auto open = [&](const Reference<IPrintOemUI2>& plugin, std::function<void(HWND)> act) {
        whenDialogOpens(u"DIMM Font Installer", act);
        EXPECT_EQ(plugin->FontInstallerDlgProc(owner, 0, 0, reinterpret_cast<LPARAM>(&parameters)), S_OK);
    };
    EXPECT_EQ(plugin->FontInstallerDlgProc(owner, 0, 0, reinterpret_cast<LPARAM>(&parameters)), E_NOTIMPL);
    ASSERT_EQ(plugin->CommonUIProp(OEMCUIP_PRNPROP, core), S_OK);
    open(plugin, [&](HWND dialog) {
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDC_ADD_FONTS)));
        EXPECT_TRUE(chooseEntry(dialog, IDC_FONTS_FOUND, u"Kanzlei.ttf"));
        EXPECT_TRUE(click(dialog, IDC_ADD_FONTS));
        SetDlgItemTextW(dialog, IDC_FONT_FOLDER, u"C:\\Barcodes");
        EXPECT_EQ(entries(dialog, IDC_FONTS_FOUND), std::vector<std::u16string>{u"Code39.sfp"});
        EXPECT_TRUE(chooseEntry(dialog, IDC_FONTS_FOUND, u"Code39.sfp"));
        EXPECT_TRUE(click(dialog, IDC_ADD_FONTS));
        if (const char* const folder = std::getenv("PICTURES"))
            savePicture(dialog, folder + std::string("/fonts.png"));
        EXPECT_TRUE(click(dialog, IDOK));
    });
    EXPECT_EQ(plugin->UpdateExternalFonts(printer, nullptr, nullptr), S_OK);
    const auto path = readPrinterText(printer, nullptr, u"ExternalFontFile");
    ASSERT_TRUE(path);
    EXPECT_TRUE(path->starts_with(u"C:\\drivers\\unifont\\{") && path->ends_with(u"}.UFF"));
    const auto fonts = readFontFile(*path);
    ASSERT_TRUE(fonts && fonts->size() == 2);
    EXPECT_EQ((*fonts)[0].data.size(), 70'000u);
    EXPECT_EQ((*fonts)[1].name, u"Code39.sfp");

    // The next time they are there, and Cancel changes nothing.
    platform::useSystem({.userInterfaceLanguage = 0x040D});
    const Reference next(library.create());
    ASSERT_EQ(next->CommonUIProp(OEMCUIP_PRNPROP, core), S_OK);
    open(next, [&](HWND dialog) {
        RECT found{}, installed{};
        GetWindowRect(GetDlgItem(dialog, IDC_FONTS_FOUND), &found);
        GetWindowRect(GetDlgItem(dialog, IDC_FONTS_INSTALLED), &installed);
        EXPECT_GT(found.left, installed.left) << "Hebrew begins at the right";
        if (const char* const folder = std::getenv("PICTURES"))
            savePicture(dialog, folder + std::string("/fonts_mirrored.png"));
        EXPECT_EQ(entries(dialog, IDC_FONTS_INSTALLED).size(), 2u);
        EXPECT_TRUE(chooseEntry(dialog, IDC_FONTS_INSTALLED, u"Kanzlei.ttf"));
        EXPECT_TRUE(click(dialog, IDC_REMOVE_FONTS));
        EXPECT_EQ(entries(dialog, IDC_FONTS_INSTALLED).size(), 1u);
        EXPECT_TRUE(click(dialog, IDCANCEL));
    });
    EXPECT_EQ(plugin->UpdateExternalFonts(printer, nullptr, nullptr), S_OK);
    EXPECT_EQ(readPrinterText(printer, nullptr, u"ExternalFontFile"), path);
    DestroyWindow(owner);
}

TEST_F(Plugin, DamagedFontFilesAreRefused) {
    ASSERT_TRUE(writeFontFile(u"C:\\whole.uff", {{u"a.ttf", {1, 2, 3}}}));
    std::ifstream in(platform::hostPath(u"C:\\whole.uff"), std::ios::binary);
    const std::string whole{std::istreambuf_iterator<char>(in), {}};
    for (std::size_t size = 0; size < whole.size(); ++size) {
        makeFont(u"C:\\cut.uff", whole.substr(0, size));
        const auto fonts = readFontFile(u"C:\\cut.uff");
        EXPECT_TRUE(!fonts || fonts->empty()) << size;
    }
}
}  // namespace
