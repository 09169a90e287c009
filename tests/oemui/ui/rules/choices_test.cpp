// This printer, this choice: what the settings and the document say afterwards.
#include "options/feature_tests.h"
#include "printer_rules.h"
#include "rules/earlier_choices.h"
#include "rules/finalize_settings.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/margin_choice.h"
#include "rules/paper/paper_choice.h"
#include "rules/trees/tree_callbacks.h"
#include "rules/trees/tree_rules.h"
#include "settings/settings_codes.h"
#include "settings/user_forms.h"

namespace {
// Joins the sample printer of PrinterRules with the lists its device reports. The sheet gets only
// a pointer to papers, so a test can change the lists after opening and the sheet sees it.
class Choices : public rules_tests::PrinterRules {
protected:
    void open(std::string_view sample) {
        useSample(sample);
        // Has to follow useSample, which provides the sheet.
        sheet->papers = &papers;
    }
    PaperListCache papers;

    void SetUp() override {
        PrinterRules::SetUp();
        papers = lists();
    }
};

TEST_F(Choices, OneSideInTheTreeEndsWhatNeededBoth) {
    open("office_pcl.gpd");
    settings().spoolingMode = kNoLayoutFunctions;  // so nobody can be asked to turn the paper
    // Only the settings ask for two sides; the tree still shows one. Applying the tree must let
    // the tree win, and take along the booklet, fitting to paper and the straight paper path.
    settings().duplex = DMDUP_VERTICAL;
    settings().booklet = settings().fitToPaper = settings().straightPaperPath = 1;
    ASSERT_TRUE(BApplyDocumentTreeToSettings(*sheet));
    EXPECT_EQ(settings().duplex, DMDUP_SIMPLEX);
    EXPECT_EQ(settings().booklet, 0);
    EXPECT_EQ(settings().fitToPaper, 0);
    EXPECT_EQ(settings().straightPaperPath, 0);
}

TEST_F(Choices, WhoDeclinesKeepsNumbersAndTheOrderOfCopies) {
    open("office_pcl.gpd");
    OPTITEM& copies = *sheet->options().findById(DMPUB_COPIES_COLLATE);
    OPTITEM& scale = *sheet->options().findById(DMPUB_SCALE);
    scale.Sel = 80;
    copies.Sel = 3;
    copies.Flags |= OPTIF_ECB_CHECKED;
    // The constructor takes the snapshot, so the values to be kept must be set before this line.
    // For the scale, Sel is the number itself; for the copies, the check box for collating lives
    // in Flags and must be restored apart from Sel.
    EarlierChoices before(*sheet);
    scale.Sel = 100;
    copies.Sel = 1;
    copies.Flags &= ~OPTIF_ECB_CHECKED;
    before.putBack();
    EXPECT_EQ(scale.Sel, 80);
    EXPECT_EQ(copies.Sel, 3);
    EXPECT_TRUE(copies.Flags & OPTIF_ECB_CHECKED);
}

TEST_F(Choices, TheDocumentSaysWhatTheSheetShows) {
    open("office_pcl.gpd");
    DEVMODEW& document = *sheet->core->pPublicDM;
    document.dmPaperSize = DMPAPER_A3;
    // Deliberately wrong for A3, which is 2970 wide: the size must come from the chosen paper and
    // not from what the document held before.
    document.dmPaperWidth = document.dmPaperLength = 100;
    settings().grayscale = settings().scaleToFit = 1;
    sheet->options().selectById(DMPUB_MEDIATYPE, 2);
    ASSERT_TRUE(BApplyDocumentTreeToSettings(*sheet));
    EXPECT_EQ(document.dmColor, DMCOLOR_MONOCHROME);
    EXPECT_EQ(document.dmPaperWidth, 2970);
    // Bound by reference, so the checks after the second apply read the newly stored values.
    const PrivateDevmode& stored = *sheet->storedSettings();
    EXPECT_EQ(stored.paperWidth, 2970);
    EXPECT_EQ(stored.otherPages.media, 2);  // as the device numbers it
    EXPECT_EQ(stored.scaleToFit, 1);
    EXPECT_EQ(stored.grayscale, 1);

    // The device may list the same types in another order.
    const auto types = sheet->options().names(*sheet->options().findById(DMPUB_MEDIATYPE));
    // The first and last types change places. The chosen one is matched by its name, so it now
    // takes the number of the first place, 256, although the selection in the tree is still 2.
    papers.mediaNames = {types[2], types[1], types[0]};
    ASSERT_TRUE(BApplyDocumentTreeToSettings(*sheet));
    EXPECT_EQ(stored.otherPages.media, 256);
}

TEST_F(Choices, ProgramsReadTheQualityThatWasChosenLast) {
    open("office_pcl.gpd");
    settings().reportQuality = 1;
    // Chosen after the sample was opened, so the text for programs must be written at the end,
    // from the current option.
    choose({"Resolution.1200dpi"});
    VFinalizeSettings(*sheet);
    EXPECT_EQ(textIn(sheet->storedSettings()->qualityText), u"1200dpi");
}

TEST_F(Choices, LayoutInTheTreeReachesTheSettings) {
    open("office_pcl.gpd");
    // selectById moves only the item in the tree; takeOver then carries that single item into the
    // settings, without applying the rest of the tree.
    const auto choose = [&](BYTE what, int option) {
        sheet->options().selectById(what, option);
        takeOver(*sheet, *sheet->options().findById(what));
    };
    choose(DMPUB_PAGEORDER, 1);
    EXPECT_EQ(settings().pageOrder, 1);
    choose(DMPUB_NUP, kBookletIndex);
    EXPECT_EQ(settings().booklet, 1);
    // Leaving the booklet entry must also clear the setting, not merely set it when chosen.
    choose(DMPUB_NUP, 1);
    EXPECT_EQ(settings().booklet, 0);
}

TEST_F(Choices, APosterTakesThePlaceOfABooklet) {
    open("photo.gpd");
    sheet->publicPart = sheet->core->pPublicDM;
    // DocTreeCallback is handed only the core data, and finds the sheet through this pointer.
    sheet->core->pOEMUserData = sheet.get();
    settings().booklet = 1;
    settings().duplex = DMDUP_VERTICAL;
    // Booklet, small margins and poster are all chosen at once, a state that cannot stay. The
    // event below names the poster as the item just changed, and so the others have to give way.
    choose({"PagesPerSheet.Booklet", "ZVMinimizeMargins.TRUE", "ZVPosterPrintingOptionSUI.2x2"});
    CPSUICBPARAM event{.cbSize = sizeof event, .Reason = CPSUICB_REASON_SEL_CHANGED};
    event.pCurItem = options->item("ZVPosterPrintingOptionSUI");
    DocTreeCallback(&event, sheet->core);
    EXPECT_EQ(settings().booklet, 0);
    EXPECT_EQ(settings().duplex, DMDUP_SIMPLEX);
    EXPECT_EQ(chosen("PagesPerSheet"), "1");
    EXPECT_EQ(chosen("ZVMinimizeMargins"), "FALSE");
}

TEST_F(Choices, OwnSizesOfInkPrintersHaveMarginsToChoose) {
    ASSERT_TRUE(saveUserForm(printer.get(), u"Card", {100000, 150000}, false));
    // The same paper and the same margin feature in both rounds; only the language differs. PCL3
    // must offer the choice of margins, PCL6 must not.
    for (const auto& [language, margins] :
         {std::pair{"PDL_PCL3", MarginChoice::Layout}, {"PDL_PCL6", MarginChoice::None}}) {
        // Number 256 is DMPAPER_USER, where the papers that are not among the standard ones begin.
        useText(std::string("*Attribute: ZVPDLType \"") + language + R"("
*Feature: PaperSize { *Role: PAPER_SIZE *Option: CUSTOMSIZE "Card" { *Id: 256 } }
*Feature: ZVPrintWithMargins { *Option: Standard *Option: OversizePaper })");
        // The settings keep their own copy of the language, which has to agree with the printer
        // text just loaded.
        settings().pdl = sheet->options().pdl();
        EXPECT_EQ(marginChoice(*sheet), margins) << language;
    }
}

TEST_F(Choices, SheetsAreNeitherCutNorTurned) {
    // The two printers name the feature for the paper source differently, so the name travels with
    // the sample.
    for (const auto& [printer, source] : {std::pair{"wide.gpd", "InputBin"}, {"wide_ps.gpd", "InputSlot"}}) {
        open(printer);
        // Options that make sense for a roll are switched on together with the cut sheet; settling
        // must take back all three.
        choose({"ZVSaveRollPaper.TRUE", "ZVDisableAutoCutter.TRUE", "ZVTransverse.On",
                std::string(source) + ".Sheet"});
        settleLayout(*sheet, layoutChoices(*sheet));
        EXPECT_EQ(chosen("ZVSaveRollPaper"), "FALSE") << printer;
        EXPECT_EQ(chosen("ZVDisableAutoCutter"), "FALSE") << printer;
        EXPECT_EQ(chosen("ZVTransverse"), "Off") << printer;
    }
}

TEST_F(Choices, ColoursManagedOutsideNeedTheBestQuality) {
    open("studio.gpd");
    // ICM is chosen anew in each round, so the second does not depend on what the first left. Best
    // keeps it, Normal loses it.
    for (const auto& [quality, staysManaged] : {std::pair{"Best", true}, std::pair{"Normal", false}}) {
        choose({"ZVInputColorSpace.ICM", std::string("PrintQuality.") + quality});
        applyQualityChoice(*sheet);
        EXPECT_EQ(chosen("ZVInputColorSpace") == "ICM", staysManaged) << quality;
    }
}

TEST_F(Choices, ScalingAndRecentPapersAreKeptAtTheEnd) {
    open("office_ps.gpd");
    OPTITEM& scale = *sheet->options().findById(DMPUB_SCALE);
    scale.Flags |= OPTIF_HIDE;  // as the pages do; the driver ignores what is hidden
    settings().scalePercent = 50;
    // Sits in the working settings only; finalizing must carry it into the stored ones.
    settings().recentPaperSizes[0] = 3;
    VFinalizeSettings(*sheet);
    EXPECT_FALSE(scale.Flags & OPTIF_HIDE);
    EXPECT_EQ(sheet->storedSettings()->recentPaperSizes[0], 3);
}
}  // namespace
