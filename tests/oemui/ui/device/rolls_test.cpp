#include "device/rolls.h"

#include "device_printer.h"

using testing::ElementsAre;
using namespace device_tests;

namespace {
struct RollsOf : DevicePrinter {
    Rolls rolls(const std::string& optionKeywords, const std::string& current) {
        const OptionItems items =
            use("*Feature: InstalledRolls \"Rolls\" { *PrinterWide: TRUE " + optionKeywords + " }");
        EXPECT_TRUE(options->choose("InstalledRolls", current));
        return Rolls(items);
    }
};

TEST_F(RollsOf, APrinterThatCountsThem) {
    constexpr char kOptions[] = "*Option: 2Rolls *Option: 3Rolls *Option: Roll1 *Option: Sheet_Roll1";
    EXPECT_THAT(rolls(kOptions, "2Rolls").present(), ElementsAre(u"Roll1", u"Roll2"));
    EXPECT_THAT(rolls(kOptions, "3Rolls").present(), ElementsAre(u"Roll1", u"Roll2", u"Roll3"));
    EXPECT_THAT(rolls(kOptions, "3Rolls").inTree(), ElementsAre(u"Roll1", u"Roll2"));
    EXPECT_THAT(rolls(kOptions, "Roll1").present(), ElementsAre(u"Roll1"));
    EXPECT_FALSE(rolls(kOptions, "Roll1").areListed());
    EXPECT_FALSE(Rolls(use("*Switch: Other \"Other\"")).exist());
}

TEST_F(RollsOf, APrinterThatListsThem) {
    const Rolls listed = rolls("*Option: None *Option: Sheet_Roll *Option: Sheet_Roll1_Roll2", "Sheet_Roll");
    EXPECT_THAT(listed.present(), ElementsAre(u"Sheet", u"Roll"));
    EXPECT_THAT(listed.all(), ElementsAre(u"Sheet", u"Roll", u"Roll1", u"Roll2"));
    std::vector<int> trays;
    for (const Rolls::Tray& tray : listed.trays()) trays.push_back(tray.number);
    EXPECT_THAT(trays, ElementsAre(1, 2, 1, 2, 3));
    EXPECT_EQ(options->chosen("InstalledRolls"), "Sheet_Roll");  // as before
}

TEST_F(RollsOf, ValuesAreKeptForTheUserAndForOtherPrograms) {
    writeRollValue(printer.get(), u"Roll1", RollValue::CustomWidth, u"24.20");
    EXPECT_EQ(readRollValue(printer.get(), u"Roll1", RollValue::CustomWidth), u"24.20");
    EXPECT_EQ(readPrinterText(printer.get(), nullptr, u"Roll1CustomWidth"), u"24.20");
}
}  // namespace
