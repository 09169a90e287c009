/*
 * Asks a printer's features simple questions and compares the answers with tables: the code of a
 * chosen option, what a sample printer can do, which pages its sheet shows and in which order, and
 * which settings are locked. A last part saves selections and puts them back. Each test first sets
 * up a printer from a sample or from a line of text, then puts the question to the shared sheet.
 */
#include "rules/feature_questions.h"
#include "printer/printer_facts.h"
#include "printer_rules.h"
#include "rules/layout/mirrored_pages.h"
#include "rules/layout/poster.h"
#include "rules/tab_order.h"

using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {
class FeatureQuestions : public rules_tests::PrinterRules {};

TEST_F(FeatureQuestions, TellCodesOfOptions) {
    struct Case {
        std::string feature, option;
        // All these questions have the same signature, so a plain function pointer lets one table
        // cover them.
        int (*code)(const CZVUiContext&);
        int expected;
    };
    // What "unknown" looks like depends on the question: an unheard staple option gives 0, an
    // unheard output bin -1, and a missing punch unit feature also -1. Callers can't test for one
    // common value. The spelling matters as well, as zfold gives 3 and Z_Fold gives 12.
    for (const Case& test : {Case{"Stapling", "2RIGHT", &IGetStapleLocationCode, 11},
                             {"Stapling", "Unheard", &IGetStapleLocationCode, 0},
                             {"StapleLocation", "1left", &IGetStapleLocationCode, 0},  // for PostScript
                             {"AccessoryOutputBins", "none", &IGetAccessoryOutputBinCode, 1},
                             {"AccessoryOutputBins", "BookletMakerFinisher", &IGetAccessoryOutputBinCode, 15},
                             {"AccessoryOutputBins", "Unheard", &IGetAccessoryOutputBinCode, -1},
                             {"Punching", "top", &IGetPunchEdge, 3},
                             {"ZVPunchUnitType", "notinstalled", &IGetPunchUnitType, 0},
                             {"Unheard", "Left", &IGetPunchUnitType, -1},
                             {"Folding", "zfold", &IGetFoldCode, 3},
                             {"Folding", "Z_Fold", &IGetFoldCode, 12}}) {
        // The printer gets a single feature with a single option, so that option is the selected
        // one without a choice being made.
        useText("*Feature: " + test.feature + " { *Option: " + test.option + " }");
        EXPECT_EQ(test.code(*sheet), test.expected) << test.feature << "." << test.option;
    }
}

TEST_F(FeatureQuestions, KnowTheSamplePrinters) {
    struct Case {
        const char* file;
        // The rows below fill these by position, so a new column has to go to the same place in
        // every row.
        bool wide, watermark, booklet, poster, hueloom, manySources, paperTree;
        int tonerSaving;
    };
    for (const Case& test : {Case{"office_pcl.gpd", false, true, true, true, true, true, false, 2},
                             Case{"office_ps.gpd", false, true, true, true, true, true, false, 2},
                             Case{"photo.gpd", false, true, true, true, false, true, true, 1},
                             Case{"studio.gpd", false, true, true, true, false, true, true, 2},
                             Case{"wide.gpd", true, false, false, false, false, true, true, 1}}) {
        SCOPED_TRACE(test.file);
        useSample(test.file);
        EXPECT_EQ(BIsPlotvanePrinter(*sheet), test.wide);
        EXPECT_EQ(BIsWatermarkAvailable(*sheet), test.watermark);
        EXPECT_EQ(BIsBookletAvailable(*sheet), test.booklet);
        EXPECT_EQ(BIsPosterPrintingAvailable(*sheet), test.poster);
        EXPECT_EQ(BHasHueloom(*sheet), test.hueloom);
        EXPECT_EQ(BHasSeveralPaperSources(*sheet), test.manySources);
        EXPECT_EQ(BIsPaperSizeTreeviewPopup(*sheet), test.paperTree);
        EXPECT_EQ(IGetThriftmodeState(*sheet), test.tonerSaving);
        EXPECT_EQ(IGetNklMediaTypeTreeviewCount(*sheet), test.wide ? 5 : 3);
        EXPECT_FALSE(BIsMirrorPrintOn(*sheet));
        // The preceding check needs the printer's untouched state, so mirror printing is switched
        // on only after the other questions.
        choose({"ZVMirrorPrint.TRUE"});
        EXPECT_TRUE(BIsMirrorPrintOn(*sheet));
    }
    // A context without a printer still has to answer: watermarks count as available, the wide
    // format doesn't.
    const CZVUiContext none;
    EXPECT_TRUE(BIsWatermarkAvailable(none));
    EXPECT_FALSE(BIsPlotvanePrinter(none));
}

TEST_F(FeatureQuestions, PutThePagesInOrderWithoutGaps) {
    // Sets the same conditions for every printer, so that the differences below come from the
    // sample and the language alone.
    const auto pages = [&](const char* file, int pdl) {
        useSample(file);
        settings().pdl = pdl;
        settings().colourMode = 2;
        settings().hasShortcuts = 1;
        settings().storageChoice = 1;  // no job storage
        return sheetPages(*sheet, settings());
    };
    using enum SheetPage;
    EXPECT_THAT(pages("office_pcl.gpd", kPcl6),
                ElementsAre(Shortcuts, PaperQuality, Effects, Finishing, Output, Colour));
    // The photo printer has one Features page where the others spread their settings over
    // PaperQuality and further pages.
    EXPECT_THAT(pages("photo.gpd", kPcl3), ElementsAre(Shortcuts, Features, Colour));
    EXPECT_THAT(pages("wide.gpd", kPlotterLanguage),
                ElementsAre(Shortcuts, PaperQuality, WideFeatures, Colour, Services));
    EXPECT_THAT(pages("wide_ps.gpd", kPostScript),
                ElementsAre(Shortcuts, PaperQuality, Effects, Finishing, Colour, Services));
    EXPECT_THAT(pages("studio.gpd", kPcl3),
                ElementsAre(Shortcuts, PaperQuality, Effects, Finishing, Colour, Services));
    useText("*Attribute: ZVSimplifiedUI \"TRUE\"\n*Attribute: ZVTarnwick \"TRUE\"");
    // The Services page of this printer depends on a number stored with it: 1 removes the page and
    // 0 brings it back.
    writeNumber(u"InstallationComplete", 1);
    EXPECT_THAT(sheetPages(*sheet, settings()), Not(Contains(Services)));
    writeNumber(u"InstallationComplete", 0);
    EXPECT_THAT(sheetPages(*sheet, settings()), Contains(Services)) << "the support's tools are there";
    // Comes last, because this number replaces all other pages with a single one, even on a
    // printer that otherwise shows several.
    writeNumber(u"ZVPrintProof", 1);
    EXPECT_THAT(pages("office_ps.gpd", kPostScript), ElementsAre(SettingsInformation));
}

TEST_F(FeatureQuestions, TellWhatIsLocked) {
    // A lock is a text stored under the name of the setting. Color has no such text and so isn't
    // locked.
    ASSERT_TRUE(writePrinterText(printer.get(), u"KFGLockData\\Printing", u"Duplex", u"LOCK"));
    EXPECT_TRUE(BIsSettingLocked(printer.get(), u"Duplex"));
    EXPECT_FALSE(BIsSettingLocked(printer.get(), u"Color"));
}

TEST_F(FeatureQuestions, RememberSelectionsAndPutThemBack) {
    // Capturing and restoring use the same rows; only the features listed here are remembered.
    constexpr SnapshotRow kRows[] = {{Feature::Stapling}, {Feature::Punching}, {Feature::Covers}};
    useSample("office_ps.gpd");
    choose({"StapleLocation.2left"});
    OptionSnapshot snapshot;
    settings().pdl = kPostScript;
    snapshot.capture(sheet->options(), kRows);
    // The result tells whether something had to change. Right after capturing nothing differs, so
    // it is false.
    EXPECT_FALSE(snapshot.restore(sheet->options(), kRows));
    choose({"StapleLocation.None", "Punching.Left"});
    // Two rows differ now: the staple goes back from None to 2left and the holes from Left to
    // None.
    EXPECT_TRUE(snapshot.restore(sheet->options(), kRows));
    EXPECT_EQ(chosen("StapleLocation"), "2left");
    EXPECT_EQ(chosen("Punching"), "None");
    // Overwrites the remembered position for Punching with one that the feature doesn't have. Such
    // a value is passed over instead of being applied, so nothing changes.
    snapshot.note(Feature::Punching, 40);  // of another driver version
    EXPECT_FALSE(snapshot.restore(sheet->options(), kRows));
}
}  // namespace
