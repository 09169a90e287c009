// What the pages' picture makes of settings and options.
#include "sheets/sheet_picture.h"

#include <gtest/gtest.h>

#include "kernel/machine.h"
#include "testing/core.h"
#include "text.h"

namespace {

// A roll printer with one option for each thing the picture asks about. Paper can be cut in two
// ways here: by its source, Sheet, or by its size, A1_SHEET.
constexpr char kPlotter[] = R"(
*ModelName: "Test"
*Attribute: ZVPrinterClass "ZVPlotvane"
*Feature: PaperSize { *Role: PAPER_SIZE *Option: A1 "A1" { *Id: 1 } *Option: A1_SHEET "A1 sheet" { *Id: 2 } }
*Feature: InputBin { *Role: PAPER_SOURCE *Option: Roll1 "Roll" { *Id: 1 } *Option: Sheet "Sheet" { *Id: 2 } *Option: Tray1 "Tray" { *Id: 3 } }
*Feature: InstalledRolls { *Option: Roll1 *Option: None }
*Switch: ZVDisableAutoCutter "Uncut"
*Switch: ZVSaveRollPaper "Save"
*Feature: ZVTransverse { *Option: Off "Off" *Option: On "On" }
*Feature: ZVPrintWithMargins { *Option: Standard "S" *Option: OversizePaper "O" *Option: Clip "C" *Option: NoMargins "N" }
)";

class Described : public testing::Test {
protected:
    // The sheet refers to the printer's own block, so an option chosen later shows in the next
    // describeSheet without further steps.
    void SetUp() override { sheet.core = printer.block(); }
    void TearDown() override { platform::useMachineFolder({}); }

    platform::PrinterOptions printer = platform::PrinterOptions::fromText(kPlotter);
    CZVUiContext sheet;
};

TEST_F(Described, PaperComesOffTheRollUnlessItIsCut) {
    ASSERT_TRUE(printer.choose("ZVTransverse", "On"));
    EXPECT_TRUE(describeSheet(sheet).rollSource);
    EXPECT_TRUE(describeSheet(sheet).rotated);
    EXPECT_TRUE(describeSheet(sheet).autoCutter);
    ASSERT_TRUE(printer.choose("ZVDisableAutoCutter", "TRUE"));
    EXPECT_FALSE(describeSheet(sheet).autoCutter);
    ASSERT_TRUE(printer.choose("InputBin", "Sheet"));
    // The switch for transverse printing is still On. Rotation goes away because the paper no
    // longer comes off a roll.
    EXPECT_FALSE(describeSheet(sheet).rollSource);
    EXPECT_FALSE(describeSheet(sheet).rotated);
    // The source is the roll again, but the size names a cut sheet, and that alone rules the roll
    // out.
    ASSERT_TRUE(printer.choose("InputBin", "Roll1") && printer.choose("PaperSize", "A1_SHEET"));
    EXPECT_FALSE(describeSheet(sheet).rollSource);
    ASSERT_TRUE(printer.choose("PaperSize", "A1"));
    EXPECT_TRUE(describeSheet(sheet).rollSource);
    // Source and size both fit a roll now, so the missing roll is the one reason left for the
    // answer.
    ASSERT_TRUE(printer.choose("InstalledRolls", "None"));
    EXPECT_FALSE(describeSheet(sheet).rollSource);
}

TEST_F(Described, OnlyPaperOfARollIsSaved) {
    ASSERT_TRUE(printer.choose("ZVSaveRollPaper", "TRUE"));
    EXPECT_TRUE(describeSheet(sheet).saveRollPaper);
    // The switch stays TRUE; a tray has no roll whose paper could be saved.
    ASSERT_TRUE(printer.choose("InputBin", "Tray1"));
    EXPECT_FALSE(describeSheet(sheet).saveRollPaper);
}

TEST_F(Described, MarginsDecideWhatReachesTheEdge) {
    // The two flags aren't opposites. Clip has margins and is borderless as well, while NoMargins
    // is neither, so each needs its own column.
    const struct {
        const char* option;
        MarginLayout layout;
        bool withMargins, borderless;
    } cases[] = {{"Standard", MarginLayout::Standard, true, false},
                 {"OversizePaper", MarginLayout::OversizePaper, true, false},
                 {"Clip", MarginLayout::Clip, true, true},
                 {"NoMargins", MarginLayout::None, false, false}};
    for (const auto& test : cases) {
        ASSERT_TRUE(printer.choose("ZVPrintWithMargins", test.option));
        const PreviewSettings picture = describeSheet(sheet);
        EXPECT_EQ(picture.marginLayout, test.layout);
        EXPECT_EQ(picture.printWithMargins, test.withMargins);
        EXPECT_EQ(picture.borderless, test.borderless) << test.option;
    }
}

TEST_F(Described, NoneIsNoWatermark) {
    // The watermark stays switched on throughout, so the text alone decides. The second one starts
    // with a space before the bracket, and this form must count as none.
    sheet.workingSettings.watermarkOn = 1;
    copyText(sheet.workingSettings.watermark.text, u"Draft");
    EXPECT_TRUE(describeSheet(sheet).watermark.shown);
    copyText(sheet.workingSettings.watermark.text, u" [none]");
    EXPECT_FALSE(describeSheet(sheet).watermark.shown);
}

}  // namespace
