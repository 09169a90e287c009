// Which of the driver's own pages a sheet has, and where it opens.
#include <gmock/gmock.h>
#include <prsht.h>

#include <map>
#include <QChar>

#include "kernel/machine.h"
#include "kernel/system_settings.h"
#include "kernel/text.h"
#include "owned.h"
#include "printer_data.h"
#include "testing/installed_machine.h"
#include "testing/option_page.h"
#include "testing/shell.h"
#include "testing/windows.h"

using platform::testing::Preferences;
using platform::testing::showPage;

namespace {
class SheetPages : public testing::Test {
protected:
    void SetUp() override { platform::testing::useInstalledMachine(); }
    void TearDown() override { platform::useMachineFolder({}); }
};

TEST_F(SheetPages, TheServicesComeFromALibraryOfThePrinters) {
    Preferences preferences(u"Quorvane Officeline C640 PS");
    const Printer printer(preferences.name.c_str(), PRINTER_ALL_ACCESS);
    writePrinterText(printer.get(), nullptr, u"ZVEWSIPAddress", u"192.168.1.20,0");
    preferences.show([](HWND sheet, HWND) {
        const HWND page = showPage(sheet, u"Services");
        ASSERT_TRUE(page);
        EXPECT_TRUE(platform::testing::click(page, 1002));
        if (const char* const folder = std::getenv("PICTURES"))
            platform::testing::savePicture(sheet, std::string(folder) + "/services.png");
        EXPECT_TRUE(platform::testing::click(sheet, IDCANCEL));
    });
    writePrinterText(printer.get(), u"KFGDriverData\\Printing\\OptItems", u"ServicesTab", u"false");
    preferences.show([](HWND sheet, HWND) {
        EXPECT_FALSE(showPage(sheet, u"Services"));
        EXPECT_TRUE(platform::testing::click(sheet, IDCANCEL));
    });
}

std::u16string classOf(HWND control) {
    WCHAR name[40] = {};
    GetClassNameW(control, name, static_cast<int>(std::size(name)));
    return name;
}

/// The letter that is underlined, which the keyboard reaches a control by.
char16_t letterOf(const std::u16string& text) {
    for (std::size_t i = 0; i + 1 < text.size(); ++i) {
        if (text[i] != u'&') continue;
        if (text[i + 1] != u'&') return static_cast<char16_t>(QChar(text[i + 1]).toLower().unicode());
        ++i;
    }
    return 0;
}

/// Whether the text has the room that it needs; a check box or radio button needs some for itself.
bool fits(HWND control, const std::u16string& text) {
    const HDC context = GetDC(control);
    SelectObject(context, reinterpret_cast<HFONT>(SendMessageW(control, WM_GETFONT, 0, 0)));
    RECT room{}, needed{};
    GetClientRect(control, &room);
    const LONG kind = GetWindowLongW(control, GWL_STYLE) & BS_TYPEMASK;
    const bool isButton = classOf(control) == u"Button";
    if (isButton && kind == BS_OWNERDRAW) return true;  // shows something else
    if (isButton && kind != BS_PUSHBUTTON && kind != BS_DEFPUSHBUTTON) room.right -= 16;
    needed.right = room.right;
    DrawTextW(context, text.c_str(), static_cast<int>(text.size()), &needed, DT_CALCRECT | DT_WORDBREAK);
    ReleaseDC(control, context);
    return needed.right <= room.right && needed.bottom <= room.bottom + 1;
}

TEST_F(SheetPages, TextsFitAndEachLetterLeadsToOneControl) {
    for (const LANGID language : {0x0407, 0x040D})
        for (const WCHAR* const printer :
             {u"Quorvane Inkline J350", u"Quorvane Breadth 700", u"Quorvane Officeline C640 PS"}) {
            SCOPED_TRACE(platform::toUtf8(printer) + ' ' + std::to_string(language));
            platform::useSystem({.userInterfaceLanguage = language});
            Preferences(printer).show([](HWND sheet, HWND) {
                for (WPARAM number = 0; SendMessageW(sheet, PSM_INDEXTOPAGE, number, 0); ++number) {
                    SendMessageW(sheet, PSM_SETCURSEL, number, 0);
                    SCOPED_TRACE(number);
                    std::map<char16_t, std::string> letters;
                    for (const HWND parent : {sheet, platform::testing::currentPage(sheet)})
                        for (HWND control = GetWindow(parent, GW_CHILD); control;
                             control = GetWindow(control, GW_HWNDNEXT)) {
                            const std::u16string text = platform::testing::textOf(control);
                            const std::u16string kind = classOf(control);
                            if (!IsWindowVisible(control) || (kind != u"Button" && kind != u"Static"))
                                continue;
                            EXPECT_TRUE(fits(control, text)) << platform::toUtf8(text) << " is cut";
                            const char16_t letter = letterOf(text);
                            const auto [known, isNew] = letters.emplace(letter, platform::toUtf8(text));
                            EXPECT_TRUE(isNew || !letter)
                                << known->second << " and " << platform::toUtf8(text) << " share a letter";
                        }
                }
                EXPECT_TRUE(platform::testing::click(sheet, IDCANCEL));
            });
        }
}
}  // namespace
