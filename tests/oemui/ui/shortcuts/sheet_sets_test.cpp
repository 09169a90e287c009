/*
 * Applies quick sets and single rows of choices to a printer and checks what is left of them where
 * the description or its constraints have a say. A test loads a description, copies the present
 * settings into a set, changes a few and applies it to the shared sheet.
 */
#include "shortcuts/sheet_sets.h"

#include "../rules/printer_rules.h"
#include "rules/description/constraints.h"
#include "rules/layout/mirrored_pages.h"
#include "settings/settings_codes.h"
#include "shortcuts/row_choices.h"

namespace {
using SheetSets = rules_tests::PrinterRules;

TEST_F(SheetSets, MirrorPagesWhereOnlyTheCoreHasAnItemForIt) {
    useText("*PostScript: TRUE\n*Attribute: ZVPDLType \"PDL_PS\"\n");
    sheet->pdlType = kPostScript;
    QuickSet set{u"Transfers", settings(), {}};
    // Mirroring is turned on first, so that 0 has something to turn off.
    for (const int mirror : {1, 0}) {
        set.settings.mirror = mirror;
        applySet(*sheet, set);
        EXPECT_EQ(BIsMirrorPrintOn(*sheet), mirror == 1);
    }
}

TEST_F(SheetSets, TakePaperFromTraysThatAreStillThere) {
    useSample("office_pcl.gpd");
    const PaperListCache papers = lists();
    // The sheet keeps a pointer to this local list, so the set must be applied before the test
    // returns.
    sheet->papers = &papers;
    constexpr int kTray2 = 258, kTray3 = 259;
    QuickSet set{u"Letters", settings(), {}};
    set.settings.firstPage.source = kTray3;
    set.settings.lastPage.source = kTray2;
    applySet(*sheet, set);
    // The sample has no tray 259, so the first page falls back to automatic choice, while tray 258
    // is kept.
    EXPECT_EQ(settings().firstPage.source, DMBIN_AUTO);
    EXPECT_EQ(settings().lastPage.source, kTray2);
}

TEST_F(SheetSets, ARowOfATypeHoldsThoughAnotherOneLedToItsOption) {
    useText(R"(*Feature: MediaType { *Role: MEDIA_TYPE *Option: PLAIN { *Id: 1 } *Option: FILM { *Id: 2 } }
*Feature: Thriftmode { *Option: OFF *Option: ON }
*InvalidCombination: (MediaType.FILM, Thriftmode.ON))");
    const HelperXmlData description;
    ConstraintSet constraints(*sheet, description);
    sheet->constraints = &constraints;
    const auto row = [&](const WCHAR* feature, const WCHAR* option) {
        EXPECT_TRUE(chooseSelected(*sheet, {.name = feature, .options = {{option}}}));
        return chosen("Thriftmode");
    };
    choose({"Thriftmode.ON"});
    // Film excludes ON, so thrift mode is switched off as a consequence, and Plain brings the
    // earlier ON back.
    EXPECT_EQ(row(u"MediaType", u"FILM"), "OFF");
    EXPECT_EQ(row(u"MediaType", u"PLAIN"), "ON");
    row(u"MediaType", u"FILM");
    // Now OFF is chosen in its own right, so going back to Plain must not restore ON.
    row(u"Thriftmode", u"OFF");
    EXPECT_EQ(row(u"MediaType", u"PLAIN"), "OFF");
}
}  // namespace
