#include "printer_rules.h"
#include "rules/page_order.h"
#include "rules/printer_facts.h"

using testing::ElementsAre;

namespace {
class FeatureQuestions : public rules_tests::PrinterRules {};

TEST_F(FeatureQuestions, TellCodesOfOptions) {
    struct Case {
        std::string feature, option;
        int (CZVUiContext::*code)() const;
        int expected;
    };
    using C = CZVUiContext;
    for (const Case& test :
         {Case{"Stapling", "2RIGHT", &C::IGetStapleLocationCode, 11},
          {"Stapling", "Unheard", &C::IGetStapleLocationCode, 0},
          {"StapleLocation", "1left", &C::IGetStapleLocationCode, 0},  // for PostScript
          {"AccessoryOutputBins", "none", &C::IGetAccessoryOutputBinCode, 1},
          {"AccessoryOutputBins", "BookletMakerFinisher", &C::IGetAccessoryOutputBinCode, 15},
          {"AccessoryOutputBins", "Unheard", &C::IGetAccessoryOutputBinCode, -1},
          {"Punching", "top", &C::IGetPunchEdge, 3},
          {"ZVPunchUnitType", "notinstalled", &C::IGetPunchUnitType, 0},
          {"Unheard", "Left", &C::IGetPunchUnitType, -1},
          {"Folding", "zfold", &C::IGetFoldCode, 3},
          {"Folding", "Z_Fold", &C::IGetFoldCode, 12}}) {
        useText("*Feature: " + test.feature + " { *Option: " + test.option + " }");
        EXPECT_EQ((context.get()->*test.code)(), test.expected) << test.feature << "." << test.option;
    }
}

TEST_F(FeatureQuestions, KnowTheSamplePrinters) {
    struct Case {
        const char* file;
        bool wide, watermark, booklet, poster, hueloom, manySources, paperTree;
        int tonerSaving;
    };
    for (const Case& test : {Case{"office_pcl.gpd", false, true, true, true, true, true, false, 2},
                             Case{"office_ps.gpd", false, true, true, true, true, true, false, 2},
                             Case{"photo.gpd", false, true, true, true, false, true, false, 1},
                             Case{"wide.gpd", true, false, false, false, false, true, true, 1}}) {
        SCOPED_TRACE(test.file);
        useSample(test.file);
        EXPECT_EQ(context->BIsPlotvanePrinter(), test.wide);
        EXPECT_EQ(context->BIsWatermarkAvailable(), test.watermark);
        EXPECT_EQ(context->BIsBookletAvailable(), test.booklet);
        EXPECT_EQ(context->BIsPosterPrintingAvailable(), test.poster);
        EXPECT_EQ(context->BHasHueloom(), test.hueloom);
        EXPECT_EQ(context->BHasSeveralPaperSources(), test.manySources);
        EXPECT_EQ(context->BIsPaperSizeTreeviewPopup(), test.paperTree);
        EXPECT_EQ(context->IGetThriftmodeState(), test.tonerSaving);
        EXPECT_EQ(context->IGetNklMediaTypeTreeviewCount(), test.wide ? 5 : 3);
        EXPECT_FALSE(context->BIsMirrorPrintOn());
        choose({"ZVMirrorPrint.TRUE"});
        EXPECT_TRUE(context->BIsMirrorPrintOn());
    }
    const CZVUiContext none;
    EXPECT_TRUE(none.BIsWatermarkAvailable());
    EXPECT_FALSE(none.BIsPlotvanePrinter());
}

TEST_F(FeatureQuestions, PutThePagesInOrderWithoutGaps) {
    const auto pages = [&](const char* file, int pdl) {
        useSample(file);
        settings().pdl = pdl;
        settings().colourMode = 2;
        settings().hasShortcuts = 1;
        settings().storageChoice = 1;  // no job storage
        return sheetPages(*context, settings());
    };
    using enum SheetPage;
    EXPECT_THAT(pages("office_pcl.gpd", kPcl6),
                ElementsAre(Shortcuts, PaperQuality, Effects, Finishing, Output, Colour));
    EXPECT_EQ(context->IGetPageTabIndex(&settings(), static_cast<int>(Colour)), 5);
    EXPECT_EQ(context->IGetPageTabIndex(&settings(), static_cast<int>(JobStorage)), 5);  // would stand there
    EXPECT_EQ(context->IGetPageTabIndex(&settings(), 14), 6);
    EXPECT_EQ(context->IGetPageTabIndex(&settings(), 99), 0);
    EXPECT_THAT(pages("photo.gpd", kPcl3), ElementsAre(Shortcuts, Features, Colour));
    EXPECT_THAT(pages("wide.gpd", kPlotterLanguage),
                ElementsAre(Shortcuts, PaperQuality, Effects, Finishing, Colour, Services));
    writeNumber(u"ZVPrintProof", 1);
    EXPECT_THAT(pages("office_ps.gpd", kPostScript), ElementsAre(SettingsInformation));
}

TEST_F(FeatureQuestions, HandleTextsInLists) {
    WCHAR text[] = u"<< Back cover";
    EXPECT_TRUE(CZVUiContext::BStripMarkerPrefix(text));
    EXPECT_EQ(textAt(text), u"Back cover");
    EXPECT_FALSE(CZVUiContext::BStripMarkerPrefix(text));
    EXPECT_EQ(CZVUiContext::IGetScalingMode(1, 50), 1);
    EXPECT_EQ(CZVUiContext::IGetScalingMode(0, 50), 2);
    EXPECT_EQ(CZVUiContext::IGetScalingMode(0, 100), 0);
    WCHAR* locked = nullptr;
    ASSERT_TRUE(writePrinterText(printer.get(), u"KFGLockData\\Printing", u"Duplex", u"LOCK"));
    EXPECT_TRUE(CZVUiContext::BIsSettingLocked(printer.get(), u"KFGLockData\\Printing", u"Duplex", &locked));
    EXPECT_EQ(textAt(locked), u"LOCK");
    LocalFree(locked);
    EXPECT_FALSE(CZVUiContext::BIsSettingLocked(printer.get(), u"KFGLockData\\Printing", u"Color", &locked));
    EXPECT_EQ(locked, nullptr);
}

TEST_F(FeatureQuestions, RememberSelectionsAndPutThemBack) {
    constexpr SnapshotRow kRows[] = {{u"Stapling", u"StapleLocation"}, {u"Punching"}, {u"Unheard"}};
    useSample("office_ps.gpd");
    choose({"StapleLocation.2left"});
    OptionSnapshot snapshot;
    snapshot.capture(context->options(), kPostScript, kRows);
    EXPECT_EQ(snapshot.selection(u"Stapling"), 3);
    EXPECT_FALSE(snapshot.restore(context->options(), kPostScript, kRows));
    choose({"StapleLocation.None", "Punching.Left"});
    EXPECT_TRUE(snapshot.restore(context->options(), kPostScript, kRows));
    EXPECT_EQ(chosen("StapleLocation"), "2left");
    EXPECT_EQ(chosen("Punching"), "None");
    snapshot.note(u"Punching", 40);  // of another driver version
    EXPECT_FALSE(snapshot.restore(context->options(), kPostScript, kRows));
}
}  // namespace
