/*
 * Checks the items that stand for a printer's rolls, from the stored values to the sheet and back.
 * Building reads what is kept for each roll and fills the option items; storing writes back what
 * people changed in them. Between the two, a test edits the items as the sheet would, and then
 * reads the printer's values again. The last tests ask the same tree about the rolls' widths, for
 * turning pages and for the chosen paper source.
 */
#include "device/roll_items.h"

#include "device/device_query.h"
#include "device/roll_updates.h"
#include "device_printer.h"
#include "rules/layout/rolls.h"

using namespace device_tests;

namespace {
// The order of the widths gives the Sel of the width item: 0 is unknown, 1 is 24 inches, and 2 is
// custom, marked by -1. Custom widths have to lie between 10 and 60.
constexpr char kDescription[] = R"(
<NKLRollSheetData><MinJobPageWidth>10</MinJobPageWidth><MaxJobPageWidth>60</MaxJobPageWidth></NKLRollSheetData>
<NKLDeviceSetting>
  <RollWidth>
    <Option><resource_id>5090</resource_id><bidi_value>0</bidi_value></Option>
    <Option><resource_id>9360</resource_id><bidi_value>24</bidi_value></Option>
    <Option><resource_id>5088</resource_id><bidi_value>-1</bidi_value></Option>
  </RollWidth>
  <RollType><Option><resource_id>9355</resource_id><bidi_value>1</bidi_value></Option></RollType>
</NKLDeviceSetting>)";

struct RollItemsOf : DevicePrinter {
    void SetUp() override {
        DevicePrinter::SetUp();
        use("*Feature: InstalledRolls \"Rolls\" { *PrinterWide: TRUE *Option: 2Rolls *Option: 3Rolls "
            "*Option: Roll1 }"
            "*Feature: AutoConfiguration \"Ask\" { *PrinterWide: TRUE *Option: Off *Option: On }");
        ASSERT_TRUE(load(kDescription));
        context->description = &description;
        // The tree has items only while this is 0; with 1 it is empty, as the first test shows at
        // its end.
        ASSERT_TRUE(writePrinterNumber(printer.get(), nullptr, u"InstallationComplete", 0));
    }
    // The items need their room before build() fills them, so the count starts as the most there
    // can be and ends as the number used, such as 25 and then 10. Earlier items are cleared, so
    // get them from item() again after each build.
    void build() {
        const RollTree tree(*context);
        items.assign(tree.mostItems(), {});
        context->core->pOEMOptItems = items.data();
        context->core->cOEMOptItems = static_cast<DWORD>(items.size());
        tree.build(help);
    }
    // Falls back to the first item, so that a missing one fails the test without a null reference.
    // This needs a build() beforehand.
    OPTITEM& item(BYTE id) {
        OPTITEM* const found = context->options().findPluginItem(id);
        EXPECT_TRUE(found);
        return found ? *found : items[0];
    }
    // Uses a new RollTree, so nothing may depend on the one that built the items: all it needs is
    // in the items and the printer's values.
    void store() { RollTree(*context).store(*context->core); }
    std::u16string kept(std::u16string_view source, RollValue value) {
        return readRollValue(printer.get(), source, value).value_or(u"(nothing)");
    }

    std::vector<OPTITEM> items;
    OIEXT help{};
};

// The tests use these with item() to reach the paper, the width and the custom width of Roll1.
constexpr BYTE kPaper = 109, kWidth = 107, kCustomWidth = 105;

TEST_F(RollItemsOf, ShowWhatIsKnown) {
    EXPECT_EQ(RollTree(*context).mostItems(), 25u);
    build();
    EXPECT_EQ(context->core->cOEMOptItems, 10u);
    EXPECT_EQ(textAt(item(kPaper).pSel), u"Unknown");
    EXPECT_EQ(item(kWidth).Sel, 0);
    // Kept in capitals, the text still picks the 24-inch choice at index 1.
    writeRollValue(printer.get(), u"Roll1", RollValue::Width, u"24 INCHES");
    writeRollValue(printer.get(), u"Roll1", RollValue::CustomWidth, u"Unknown");
    build();
    EXPECT_EQ(item(kWidth).Sel, 1);
    // The custom width can be edited, and has a unit behind it, only while the width is "Custom".
    EXPECT_TRUE(item(kCustomWidth).Flags & OPTIF_DISABLED);
    EXPECT_FALSE(item(kCustomWidth).pOptType->pOptParam[0].pData);
    writeRollValue(printer.get(), u"Roll1", RollValue::Width, u"Custom");
    writeRollValue(printer.get(), u"Roll1", RollValue::CustomWidth, u"42.50");
    build();
    EXPECT_FALSE(item(kCustomWidth).Flags & OPTIF_DISABLED);
    EXPECT_EQ(textAt(item(kCustomWidth).pOptType->pOptParam[0].pData), u"inches");

    ASSERT_TRUE(options->choose("InstalledRolls", "Roll1"));
    build();
    EXPECT_EQ(context->core->cOEMOptItems, 4u);  // a single roll has no type
    ASSERT_TRUE(writePrinterNumber(printer.get(), nullptr, u"InstallationComplete", 1));
    build();
    EXPECT_EQ(context->core->cOEMOptItems, 0u);
}

TEST_F(RollItemsOf, KeepWhatPeopleCorrect) {
    build();
    item(kPaper).Flags |= OPTIF_CHANGED;  // as the sheet marks what people choose and type
    const auto typed = [&](const WCHAR* width) {
        // Index 2 is the custom width, without which the typed text wouldn't count.
        item(kWidth).Sel = 2;
        copyText(item(kCustomWidth).pSel, 32, width);
        store();
        return kept(u"Roll1", RollValue::CustomWidth);
    };
    // A plain number within the limits is kept as typed, with a comma turned into a point.
    // Anything else is written anew with two decimals: 100 is cut to the widest, 60.00, and "12.5
    // or so" keeps the number it begins with.
    EXPECT_EQ(typed(u"42"), u"42");
    EXPECT_EQ(kept(u"Roll1", RollValue::Width), u"Custom");
    EXPECT_EQ(typed(u"100"), u"60.00");
    EXPECT_EQ(typed(u"5"), u"60.00");
    EXPECT_EQ(typed(u"12.5 or so"), u"12.50");
    EXPECT_EQ(typed(u"42,5"), u"42.5");
    // A width from the list makes the custom width "Unknown", and so does an emptied name for the
    // paper. Roll3 gets no values at all.
    item(kWidth).Sel = 1;
    item(kPaper).pSel[0] = 0;
    store();
    EXPECT_EQ(kept(u"Roll1", RollValue::CustomWidth), u"Unknown");
    EXPECT_EQ(kept(u"Roll1", RollValue::Name), u"Unknown");
    EXPECT_EQ(kept(u"Roll3", RollValue::Name), u"(nothing)");
}

TEST_F(RollItemsOf, LeaveWhatThePrinterToldMeanwhile) {
    writeRollValue(printer.get(), u"Roll1", RollValue::Name, u"Bond");
    writeRollValue(printer.get(), u"Roll2", RollValue::Name, u"Bond");
    build();
    // The items still say "Bond" from the build, while the printer's values have moved on. Only an
    // item marked as changed may be written, or storing would put the old "Bond" over Roll2's
    // "Canvas".
    for (const WCHAR* const roll : {u"Roll1", u"Roll2"})  // another sheet asks it
        writeRollValue(printer.get(), roll, RollValue::Name, u"Canvas");
    copyText(item(kPaper).pSel, 32, u"Silk");
    item(kPaper).Flags |= OPTIF_CHANGED;
    store();
    EXPECT_EQ(kept(u"Roll1", RollValue::Name), u"Silk");
    EXPECT_EQ(kept(u"Roll2", RollValue::Name), u"Canvas");
}

TEST_F(RollItemsOf, FollowThePrinterEachTimeWhereThatIsWanted) {
    connect("model = M\n[roll 1]\ninstalled = yes\nmedia = Bond");
    // The option isn't "On" yet, so the connected printer isn't followed and nothing is stored.
    VAutoConfigureRolls(*context);
    EXPECT_EQ(kept(u"Roll1", RollValue::Name), u"(nothing)");
    ASSERT_TRUE(options->choose("AutoConfiguration", "On"));
    VAutoConfigureRolls(*context);
    EXPECT_EQ(kept(u"Roll1", RollValue::Name), u"Bond");
    // Without an answer each value becomes "Unknown", so the paper of an earlier answer isn't
    // taken for the present one.
    connect("answers = no");
    VAutoConfigureRolls(*context);
    for (const RollValue value : kRollValues) EXPECT_EQ(kept(u"Roll1", value), u"Unknown");
}

TEST_F(RollItemsOf, LetPagesTurnWhereAWidthIsKnown) {
    RollTree tree(*context);
    // canAutorotate gets the rolls through this port. The tree reads the values afresh each time,
    // as the one object gives different answers below.
    context->ports.rolls = &tree;
    EXPECT_TRUE(canAutorotate(*context)) << "nobody asked the printer yet";
    // "Unknown" and "Unloaded" are answers without a width, unlike no value at all, which leaves
    // turning allowed. One roll with a width is enough to allow it again.
    writeRollValue(printer.get(), u"Roll1", RollValue::Width, u"Unknown");
    writeRollValue(printer.get(), u"Roll2", RollValue::Width, u"Unloaded");
    EXPECT_FALSE(canAutorotate(*context));
    writeRollValue(printer.get(), u"Roll2", RollValue::Width, u"24 INCHES");
    EXPECT_TRUE(canAutorotate(*context));
}

TEST_F(RollItemsOf, TellWhatTheChosenSourceHolds) {
    use("*Attribute: ZVPrinterClass \"ZVPlotvane\"\n"
        "*Feature: InputBin { *Role: PAPER_SOURCE *Option: Roll1 { *Id: 257 } *Option: Roll2 { *Id: 258 } }");
    context->description = &description;
    // No loaded roll counts as a default LoadedRoll, whose width is 0.
    const auto width = [&] { return RollTree(*context).loaded().value_or(LoadedRoll()).width; };
    EXPECT_EQ(width(), 0);
    writeRollValue(printer.get(), u"Roll1", RollValue::Width, u"24 INCHES");
    EXPECT_EQ(width(), 24);
    // 5088 is the text of the custom choice in the description, so the number comes from the
    // custom width: "31.50" gives 31.5. The widest, 60, is the description's MaxJobPageWidth.
    writeRollValue(printer.get(), u"Roll1", RollValue::Width, context->text(5088));
    writeRollValue(printer.get(), u"Roll1", RollValue::CustomWidth, u"31.50");
    EXPECT_EQ(width(), 31.5);
    EXPECT_EQ(RollTree(*context).loaded()->widest, 60);
}
}  // namespace
