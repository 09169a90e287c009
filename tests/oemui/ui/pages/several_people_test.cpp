// An administrator asks the printer, and others work at the same computer.
#include "../page_sheet.h"
#include "shortcuts/shortcuts.h"
#include "standins/device/device_file.h"
#include "testing/users.h"

using namespace page_tests;

namespace {
class SeveralPeople : public PageTest {
protected:
    static void askDevice(const std::string& device) {
        const auto file = platform::deviceFile(kOffice);
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file) << "model = Officeline\noutput accessory = QVM3 mailbox\n" << device;
        EXPECT_TRUE(platform::testing::fitPrinter(kOffice, u"Automatic configuration", u"Update now"));
    }
};

TEST_F(SeveralPeople, FindTheNamesThatWereGivenAtThePrinter) {
    askDevice("own media 1 = Maps\nown media 3 = Menus\n[bin 1]\nname = Anna\n[bin 3]\nname = Carl\n");
    platform::testing::signIn(platform::testing::plainUser());
    PageSheet document(kOffice);
    document.use(u"Paper/Quality", [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper type", u"Menus"));
        EXPECT_TRUE(choose(page, u"Output bin", u"Carl"));
    });
    // They are numbered as at the device, where the second ones have no name.
    EXPECT_EQ(document.option("MediaType"), "UserDefined3");
    EXPECT_EQ(document.option("OutputBin"), "OutputBin3");

    platform::User other = platform::testing::plainUser();
    other.sid += u"7";
    platform::testing::signIn(other);
    document.use(u"Paper/Quality", [](HWND) {});
    EXPECT_EQ(document.option("MediaType"), "UserDefined3");

    platform::testing::signIn({});
    askDevice("own media 2 = Menus\n");
    platform::testing::signIn(other);
    document.use(u"Paper/Quality", [](HWND page) { EXPECT_EQ(chosen(page, u"Paper type"), "Menus"); });
    EXPECT_EQ(document.option("MediaType"), "UserDefined2");
}

TEST_F(SeveralPeople, FindThoseNamesInTheShortcutsOfARenewedDriver) {
    askDevice("own media 1 = Maps\nown media 3 = Menus\n");
    PageSheet document(kOffice);
    document.use(u"Paper/Quality", [](HWND page) { EXPECT_TRUE(choose(page, u"Paper type", u"Menus")); });
    startEverybodyWith(document.devmode.get(), kOffice);
    renewDriver(kOffice);
    const auto expectMedium = [&](const char* name) {
        document.use(u"Paper/Quality", [&](HWND page) {
            EXPECT_TRUE(choose(page, u"Paper type", u"Plain"));
            Shortcuts& shortcuts = *contextOf(*pageObject(page)).shortcuts;
            shortcuts.choose(QuickSet(shortcuts.quickSets().front().set));
            EXPECT_EQ(chosen(page, u"Paper type"), name);
        });
    };
    expectMedium("Menus");
    askDevice("own media 2 = Menus\nown media 3 = Cards\n");
    expectMedium("Menus");
    askDevice("own media 3 = Cards\n");
    expectMedium("Plain");
}
}  // namespace
