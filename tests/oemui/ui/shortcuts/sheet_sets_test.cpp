#include "shortcuts/sheet_sets.h"

#include "../rules/printer_rules.h"
#include "rules/layout/mirrored_pages.h"
#include "settings/settings_codes.h"

namespace {
using SheetSets = rules_tests::PrinterRules;

TEST_F(SheetSets, MirrorPagesWhereOnlyTheCoreHasAnItemForIt) {
    useText("*PostScript: TRUE\n*Attribute: ZVPDLType \"PDL_PS\"\n");
    sheet->pdlType = kPostScript;
    QuickSet set{u"Transfers", settings(), {}};
    for (const int mirror : {1, 0}) {
        set.settings.mirror = mirror;
        applySet(*sheet, set);
        EXPECT_EQ(BIsMirrorPrintOn(*sheet), mirror == 1);
    }
}

TEST_F(SheetSets, TakePaperFromTraysThatAreStillThere) {
    useSample("office_pcl.gpd");
    const PaperListCache papers = lists();
    sheet->papers = &papers;
    constexpr int kTray2 = 258, kTray3 = 259;
    QuickSet set{u"Letters", settings(), {}};
    set.settings.firstPage.source = kTray3;
    set.settings.lastPage.source = kTray2;
    applySet(*sheet, set);
    EXPECT_EQ(settings().firstPage.source, DMBIN_AUTO);
    EXPECT_EQ(settings().lastPage.source, kTray2);
}
}  // namespace
