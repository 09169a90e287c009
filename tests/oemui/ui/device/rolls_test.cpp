/*
 * Checks which rolls a printer has according to its InstalledRolls option, and how their kept
 * values become text for the pages. The option either counts rolls, as "2Rolls" does, or lists
 * them by name, as "Sheet_Roll1" does. The later tests write values for single rolls and read them
 * back as stored texts, as lines about the loaded paper and as media to look up.
 */
#include "device/rolls.h"

#include "device/loaded_paper.h"
#include "device_printer.h"
#include "kernel/text.h"

using testing::ElementsAre;
using namespace device_tests;

namespace {
struct RollsOf : DevicePrinter {
    // The items are taken before the option is chosen, and yet the rolls follow the choice: they
    // look at the options as these stand.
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
    // Three rolls are present, but the tree shows only two of them.
    EXPECT_THAT(rolls(kOptions, "3Rolls").inTree(), ElementsAre(u"Roll1", u"Roll2"));
    EXPECT_THAT(rolls(kOptions, "Roll1").present(), ElementsAre(u"Roll1"));
    // "Roll1" alone is a single roll and no list, although another option here does list names.
    EXPECT_FALSE(rolls(kOptions, "Roll1").areListed());
    EXPECT_FALSE(Rolls(use("*Switch: Other \"Other\"")).exist());
}

TEST_F(RollsOf, APrinterThatListsThem) {
    constexpr char kOptions[] = "*Option: None *Option: Sheet_Roll *Option: Sheet_Roll1_Roll2";
    const Rolls without = rolls(kOptions, "None");
    EXPECT_THAT(without.present(), ElementsAre());
    // The tree has a place for each name that occurs in an option, once and in order of
    // appearance, even when none is installed.
    EXPECT_THAT(without.inTree(), ElementsAre(u"Sheet", u"Roll", u"Roll1", u"Roll2"));
    const Rolls listed = rolls(kOptions, "Sheet_Roll");
    EXPECT_THAT(listed.present(), ElementsAre(u"Sheet", u"Roll"));
    EXPECT_THAT(listed.all(), ElementsAre(u"Sheet", u"Roll", u"Roll1", u"Roll2"));
    std::vector<int> trays;
    for (const Rolls::Tray& tray : listed.trays()) trays.push_back(tray.number);
    // Trays are numbered anew within each option: "None" has none, "Sheet_Roll" gives 1, 2 and
    // "Sheet_Roll1_Roll2" gives 1, 2, 3.
    EXPECT_THAT(trays, ElementsAre(1, 2, 1, 2, 3));
    EXPECT_EQ(options->chosen("InstalledRolls"), "Sheet_Roll");  // as before
}

TEST_F(RollsOf, ValuesAreKeptForTheUserAndForOtherPrograms) {
    writeRollValue(printer.get(), u"Roll1", RollValue::CustomWidth, u"24.20");
    EXPECT_EQ(readRollValue(printer.get(), u"Roll1", RollValue::CustomWidth), u"24.20");
    // Other programs find the value as printer data under the roll's name joined to that of the
    // value.
    EXPECT_EQ(readPrinterText(printer.get(), nullptr, u"Roll1CustomWidth"), u"24.20");
}

TEST_F(RollsOf, PagesTellWhatTheyHold) {
    // The printer class makes this a wide printer; the end of the test leaves it out and gets no
    // text, with the values still kept.
    const std::string wide =
        "*Attribute: ZVPrinterClass \"ZVPlotvane\"\n*Feature: MediaType { *Option: Bond }\n";
    use(wide + "*Feature: InstalledRolls { *Option: Sheet_Roll1 }");
    EXPECT_EQ(loadedPaperText(*context), u"") << "nobody knows";
    struct Case {
        const WCHAR *name, *type, *width, *customWidth;
        const WCHAR* line;
    };
    // The name comes first and the type takes its place when it is unknown; a custom width is
    // shown as its number. "Unknown" counts in small letters too. A known width drops an unloaded
    // type, and nothing known but an unloaded width leaves an empty line.
    for (const Case& test : {
             Case{u"Bond", u"Plain", u"36 inches", u"", u"Roll 1: Bond, 36 inches\n"},
             Case{u"Unknown", u"Plain", u"Custom", u"24.00", u"Roll 1: Plain, 24.00 inches\n"},
             Case{u"Unknown", u"Unloaded", u"36 inches", u"", u"Roll 1: 36 inches\n"},
             Case{u"Bond", u"Plain", u"Unknown", u"", u"Roll 1: Bond\n"},
             Case{u"Unknown", u"Unknown", u"unknown", u"", u"Roll 1: Unknown\n"},
             Case{u"Unloaded", u"Unloaded", u"Unloaded", u"", u"Roll 1: Unloaded\n"},
             Case{u"Unknown", u"Unknown", u"Unloaded", u"", u"\n"},
         }) {
        // Indexed by the number of the RollValue, so the order has to be that of the enumeration.
        const WCHAR* const values[] = {test.name, test.type, test.width, test.customWidth};
        writeRollValue(printer.get(), u"Sheet", RollValue::Name, u"Film");
        for (const RollValue value : kRollValues)
            writeRollValue(printer.get(), u"Roll1", value, values[static_cast<int>(value)]);
        EXPECT_EQ(loadedPaperText(*context), std::u16string(u"Sheet: Film\n") + test.line);
    }
    writeRollValue(printer.get(), u"Roll1", RollValue::Type, u"Plain and coated paper");
    writeRollValue(printer.get(), u"Roll1", RollValue::Name, u"Quorvane Satin photo paper");
    const LoadedMedia loaded = loadedMedia(*context);
    // Capitals don't matter. A type has to match as a whole, so "Coated paper" is refused below. A
    // name may lack its first words, such as the brand, but only whole ones: "in photo paper"
    // would start within "Satin".
    for (const WCHAR* const medium : {u"plain and coated paper", u"Satin photo paper", u"Film"})
        EXPECT_TRUE(loaded.contains(medium)) << platform::toUtf8(medium);
    for (const WCHAR* const medium : {u"Coated paper", u"in photo paper", u"Unknown", u"Canvas"})
        EXPECT_FALSE(loaded.contains(medium)) << platform::toUtf8(medium);
    use("*Feature: InstalledRolls { *Option: Sheet_Roll1 }");
    EXPECT_EQ(loadedPaperText(*context), u"") << "not a wide printer";
}
}  // namespace
