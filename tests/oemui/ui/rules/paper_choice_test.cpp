// What follows from the choice of a paper: borderless printing, the layout on it, and the sizes that people
// may type.
#include "rules/paper/paper_choice.h"
#include "description.h"
#include "printer_rules.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/orientation.h"
#include "rules/layout/two_sided_choice.h"
#include "rules/paper/borderless.h"
#include "rules/paper/custom_limits.h"
#include "rules/paper/paper_restrictions.h"
#include "rules/paper/user_media.h"

namespace {
class PaperChoice : public rules_tests::PrinterRules {
protected:
    // The description is closed while what the base class set up still stands.
    void TearDown() override {
        xml.close();
        PrinterRules::TearDown();
    }
    void describe(const std::string& sections) {
        // The stream is a temporary, so the file is written out and closed at the end of this
        // statement, before it is opened for reading.
        std::ofstream(platform::hostPath(u"C:\\rules.xml"))
            << "<device><software><component><name>telro</name><helper>" << sections
            << "</helper></component></software></device>";
        // A failed assertion leaves only this helper, and the sheet then stays without the new
        // description.
        ASSERT_TRUE(xml.open(u"C:\\rules.xml") && xml.load());
        sheet->description = &xml;
    }
    // The rules know one pair: A4 and its borderless twin. What the tests expect of other papers
    // rests on their being absent here.
    void usePhotoPrinter() {
        useSample("photo.gpd");
        describe(R"(<BorderlessSettings><Borderless><Paper>A4</Paper>
            <Borderless_Paper>ZV_BORDERLESS_A4</Borderless_Paper></Borderless></BorderlessSettings>)");
    }

    CZVFeatureXml xml;
};

TEST_F(PaperChoice, ThePaperDecidesWhetherItIsPrintedToTheEdges) {
    usePhotoPrinter();
    struct Case {
        const char* paper;
        BorderlessState state;
    };
    // The second flag is true just for the two papers of the pair. ZV_BORDERLESS_A6 counts as
    // borderless although the rules don't list it, while an envelope and a banner have none of the
    // flags.
    for (const Case& test :
         {Case{"A4", {false, true, false}}, Case{"ZV_BORDERLESS_A4", {true, true, true}}, Case{"ENV_10", {}},
          Case{"ZV_BANNER_A4", {}}, Case{"ZV_BORDERLESS_A6", {true, false, true}}}) {
        choose({std::string("PaperSize.") + test.paper});
        EXPECT_EQ(borderlessState(*sheet), test.state) << test.paper;
        // The option is brought into line with the paper. As the loop goes from on to off and on
        // again, it has to work both ways.
        syncBorderlessFeatures(*sheet);
        EXPECT_EQ(chosen("ZVBorderLessPhoto") == "TRUE", test.state.isOn) << test.paper;
    }
}

TEST_F(PaperChoice, BorderlessChangesToTheTwinAndBack) {
    usePhotoPrinter();
    choose({"PaperSize.A4"});
    choose({"ZVSymmetricMargins.TRUE"});
    // The wish for symmetric margins is held in two places, the option and the put-off choice.
    // Borderless printing must clear both, or the margins could come back later.
    sheet->putOff.wantedMargins = Feature::SymmetricMargins;
    applyBorderlessChoice(*sheet, true);
    EXPECT_EQ(chosen("PaperSize"), "ZV_BORDERLESS_A4");
    EXPECT_EQ(chosen("ZVSymmetricMargins"), "FALSE");
    EXPECT_FALSE(sheet->putOff.wantedMargins);
    choose({"ZVBorderLessAutoFit.TRUE"});
    // Asking for what is already so must change nothing, or the automatic fit chosen just before
    // would be lost.
    setBorderless(*sheet, true);  // it is already
    EXPECT_EQ(chosen("ZVBorderLessAutoFit"), "TRUE");
    setBorderless(*sheet, false);
    EXPECT_EQ(chosen("PaperSize"), "A4");
    EXPECT_EQ(chosen("ZVBorderLessPhoto"), "FALSE");
    // Going back to the bordered paper also resets the fit, which belongs to borderless printing.
    EXPECT_EQ(chosen("ZVBorderLessAutoFit"), "FALSE");
}

TEST_F(PaperChoice, AMediumThatKeepsItsEdgesTakesTheBorderedPaper) {
    usePhotoPrinter();
    choose({"PaperSize.A4"});
    applyBorderlessChoice(*sheet, true);
    applyMediaChoice(*sheet, u"");
    // The borderless option is still on, so the medium has no quarrel with the paper.
    EXPECT_EQ(chosen("PaperSize"), "ZV_BORDERLESS_A4");
    choose({"ZVBorderLessPhoto.FALSE"});  // as its macro does
    applyMediaChoice(*sheet, u"");
    // It is the option that decides: once a macro has turned it off, the next choice of a medium
    // brings A4 back.
    EXPECT_EQ(chosen("PaperSize"), "A4");
}

TEST_F(PaperChoice, TheDescriptionHearsOfBorderlessPaperAndOfTurnedSheets) {
    useSample("photo.gpd");
    // Two ways into the description are tested: a macro named by the feature PaperSize, and one
    // found by its own fixed name.
    describe(R"(<features><feature><name>PaperSize</name><macro_name>gray</macro_name></feature></features>
        <macros><macro><name>gray</name><select_option>ZVPrintInGrayScale.HighQuality</select_option></macro>
        <macro><name>macro_StaplingConstraints</name><select_option>ZVContrast.High</select_option></macro>
        </macros><BorderlessSettings><Borderless><Paper>A4</Paper>
        <Borderless_Paper>ZV_BORDERLESS_A4</Borderless_Paper></Borderless></BorderlessSettings>)");
    choose({"PaperSize.A4"});
    applyBorderlessChoice(*sheet, true);
    EXPECT_EQ(chosen("ZVPrintInGrayScale"), "HighQuality");
    // Set to Off first, so that High below can only come from turning the sheet.
    choose({"ZVContrast.Off"});
    switchOrientation(*sheet);
    EXPECT_EQ(settings().orientation, DMORIENT_LANDSCAPE);
    EXPECT_EQ(chosen("ZVContrast"), "High");
}

/// Nobody knows the colours of a paper that the printer finds out itself.
TEST_F(PaperChoice, ColoursOfTheProgramNeedTheBestQualityAndAKnownMedium) {
    useSample("photo.gpd");
    struct Case {
        const char *medium, *quality;
        bool isKept;
    };
    for (const Case& test : {Case{"PREMIUM_PHOTO", "Best", true}, Case{"PREMIUM_PHOTO", "Normal", false},
                             Case{"AUTOMATIC", "Best", false}}) {
        // All three are chosen before the rule runs, because it judges the medium and the quality
        // together. Only the first case meets both conditions.
        choose({std::string("MediaType.") + test.medium, std::string("PrintQuality.") + test.quality,
                "ZVInputColorSpace.MANAGEDBYAPPLN"});
        applyMediaChoice(*sheet, u"");
        EXPECT_EQ(chosen("ZVInputColorSpace") == "MANAGEDBYAPPLN", test.isKept)
            << test.medium << test.quality;
    }
}

TEST_F(PaperChoice, MostDotsAreWarnedOfAndColoursFollowTheQuality) {
    useText(R"(*Attribute: ZVSetBPPForSelectedPQGroup "TRUE"
*Feature: MediaType { *Role: MEDIA_TYPE *Option: PLAIN { *Id: 1 } }
*Feature: PrintQuality { *Option: Best *Option: 4800x1200 }
*Feature: PrintQualityGroup { *Option: PQGroup_1 *Option: PQGroup_2 }
*Feature: Warned { *Option: No *Option: Yes }
*Feature: ColorMode { *Option: Mono *Option: 24bpp })");
    describe(R"(<macros><macro><name>macro_pop_up_4800_1200_warning</name>
        <select_option>Warned.Yes</select_option></macro></macros>)");
    // The first run has the default quality and shows that the macro doesn't run for each medium,
    // only for 4800x1200.
    applyMediaChoice(*sheet, u"");
    EXPECT_EQ(chosen("Warned"), "No");
    choose({"PrintQuality.4800x1200"});
    applyMediaChoice(*sheet, u"");
    EXPECT_EQ(chosen("Warned"), "Yes");
    // The colour mode follows from noteQuality and not from the medium, and the language of the
    // job is set before it.
    settings().pdl = kPcl3;
    noteQuality(*sheet);
    EXPECT_EQ(chosen("ColorMode"), "24bpp");
}

TEST_F(PaperChoice, SomePapersTakeOnePageAsItIs) {
    useSample("photo.gpd");
    struct Case {
        const char* paper;
        int booklet, pages, scale;
    };
    // A4 keeps everything, and the banner and borderless A4 lose it all. The borderless Hagaki
    // lies between: it keeps the booklet and the code 3 for pages per sheet, but its scale goes
    // from 50 to 100.
    for (const Case& test : {Case{"A4", 1, 3, 50}, Case{"ZV_BANNER_A4", 0, 1, 100},
                             Case{"ZV_BORDERLESS_A4", 0, 1, 100}, Case{"ZV_BORDERLESS_HAGAKI", 1, 3, 100}}) {
        choose({std::string("PaperSize.") + test.paper});
        // Set anew for each paper, as the restrictions overwrite these values and the next case
        // must not start from their result.
        settings().booklet = settings().fitToPaper = settings().scaleToFit = 1;
        settings().pagesPerSheetCode = 3;
        settings().scalePercent = 50;
        VApplyPaperSizeRestrictions(*sheet);
        EXPECT_EQ(settings().booklet, test.booklet) << test.paper;
        EXPECT_EQ(settings().pagesPerSheetCode, test.pages) << test.paper;
        EXPECT_EQ(settings().scalePercent, test.scale) << test.paper;
        // Fitting to the paper goes together with the scale: it stays on only where 50 survives.
        EXPECT_EQ(settings().fitToPaper, test.scale == 50) << test.paper;
    }
}

TEST_F(PaperChoice, PagesAreInOrderAgainAfterABannerAndBothSides) {
    useSample("studio.gpd");
    const auto chooseBanner = [&] {
        choose({"PaperSize.ZV_BANNER_A4"});
        // The second argument is the paper that was chosen before. The rule needs it to notice a
        // change from or to a banner, as the option already holds the new paper.
        applyPaperChoice(*sheet, u"A4");
        EXPECT_EQ(chosen("PageOrder"), "BackToFront");
    };
    chooseBanner();
    choose({"PaperSize.A4"});
    applyPaperChoice(*sheet, u"ZV_BANNER_A4");
    EXPECT_EQ(chosen("PageOrder"), "FrontToBack");
    chooseBanner();
    // Several pages on a sheet can't go with a banner, so making room for them also ends the order
    // that the banner brought.
    makeRoomFor(*sheet, LayoutChoice::SeveralPages);
    EXPECT_EQ(chosen("PageOrder"), "FrontToBack");
    choose({"PaperSize.A4"});
    chooseBothSides(*sheet, true);
    // Both sides turn the order round as a banner does, and centring undoes it in the same way.
    EXPECT_EQ(chosen("PageOrder"), "BackToFront");
    makeRoomFor(*sheet, LayoutChoice::Centring);
    EXPECT_EQ(chosen("PageOrder"), "FrontToBack");
}

TEST_F(PaperChoice, AMediumOfTheUsersOwnBringsWhatItCanDo) {
    useSample("wide.gpd");
    // Goes below the first entry of the list. PaperCount tells how many such entries there are, so
    // a second medium would need a key and a higher count.
    const auto put = [&](const WCHAR* name, DWORD number) {
        EXPECT_TRUE(writePrinterNumber(printer.get(), u"PrinterDriverData\\PaperList\\Paper1", name, number));
    };
    const auto write = [&](const WCHAR* name, const WCHAR* text) {
        EXPECT_TRUE(writePrinterText(printer.get(), u"PrinterDriverData\\PaperList\\Paper1", name, text));
    };
    EXPECT_TRUE(writePrinterNumber(printer.get(), u"PrinterDriverData\\PaperList", u"PaperCount", 1));
    write(u"Id", u"own-canvas-17");
    write(u"OriginalPaperId", u"canvas");
    write(u"Name", u"Canvas");
    for (const WCHAR* const name :
         {u"MaxDetailSupport", u"CutterSupport", u"ExtraPassesSupport", u"Profile2-ExtraPasses",
          u"Profile1-MaxDetail", u"Profile2-GlossEnhancer"})
        put(name, 1);
    // The two profiles differ on purpose: only the first has the most detail, and only the second
    // has extra passes and the name Best.
    put(u"ProfileCount", 2);
    write(u"Profile2-Name", u"Best");
    // One line for all six options, so a single comparison shows whether any of them moved.
    const auto all = [&] {
        return chosen("PrintQuality") + ' ' + chosen("PrintQualityGroup") + ' ' + chosen("ZVMaximumDetail") +
               ' ' + chosen("ZVDisableAutoCutter") + ' ' + chosen("ZVMorePasses") + ' ' +
               chosen("ZVNKLGlossEnhancer");
    };
    const std::string before = all();
    applyMediaChoice(*sheet, u"");
    // The medium of the user's own is in the registry but not chosen, so it must have no effect.
    EXPECT_EQ(all(), before) << "another medium";
    // Detail and gloss are first set to values that the rule has to change, or the result could be
    // true by chance.
    choose({"MediaType.Canvas", "ZVMaximumDetail.True", "ZVNKLGlossEnhancer.EconoMode"});
    applyMediaChoice(*sheet, u"");
    // This is the second profile: quality Best and more passes, but no full detail, which only the
    // first profile offers.
    EXPECT_EQ(all(), "Best PQGroup_3 False TRUE Enabled Off");
    noteDerivedPaper(*sheet);
    // The settings hold just the first nine characters of the id, so two ids that are alike up to
    // there can't be told apart by this field.
    EXPECT_EQ(textIn(settings().customMedium), u"own-canva");
}

TEST_F(PaperChoice, BlackInkAloneSuitsPlainPaper) {
    useText(R"(*Attribute: ZVBlackOnlyWithPlain "TRUE"
*Feature: MediaType { *Role: MEDIA_TYPE *Option: PLAIN { *Id: 1 } *Option: PHOTO { *Id: 2 } }
*Feature: ZVPrintInGrayScale { *Option: FALSE *Option: HighQuality *Option: BlackOnly })");
    settings().grayscale = 1;
    choose({"ZVPrintInGrayScale.BlackOnly"});
    applyMediaChoice(*sheet, u"");
    // Plain paper may keep black ink alone, so the choice stands.
    EXPECT_EQ(chosen("ZVPrintInGrayScale"), "BlackOnly");
    choose({"MediaType.PHOTO"});
    applyMediaChoice(*sheet, u"PLAIN");
    // The photo medium takes away only the way of printing grey. It stays grey, now in
    // HighQuality, and doesn't go back to colour.
    EXPECT_EQ(chosen("ZVPrintInGrayScale"), "HighQuality");
}

TEST_F(PaperChoice, PagesAreTurnedToSavePaperOnRollsAlone) {
    useSample("wide.gpd");
    struct Case {
        const char *source, *asPicture;
        int spoolingMode;
        bool isTurned;
    };
    // A sheet is not turned. On a roll the page is turned, but a job sent as a bitmap needs the
    // spooling mode 3 for that, as the last two rows show.
    for (const Case& test :
         {Case{"Roll1", "Disabled", 1, true}, Case{"Sheet", "Disabled", 3, false},
          Case{"Roll1", "VelteMode24bpp", 3, true}, Case{"Roll1", "VelteMode24bpp", 1, false}}) {
        choose({std::string("InputBin.") + test.source, "ZVAutorotate.TRUE",
                std::string("ZVSendJobAsBitmap.") + test.asPicture});
        settings().spoolingMode = test.spoolingMode;
        settleLayout(*sheet, layoutChoices(*sheet));
        EXPECT_EQ(settings().autoRotate, test.isTurned) << test.source << test.asPicture;
        // The setting and the option have to agree, since both carry the choice.
        EXPECT_EQ(chosen("ZVAutorotate") == "TRUE", test.isTurned);
    }
}

TEST_F(PaperChoice, ADiscTakesOneMirroredPage) {
    useText(
        R"(*Feature: MediaType { *Role: MEDIA_TYPE *Option: PLAIN { *Id: 1 } *Option: ZV_CD_TATTOO_PAPER { *Id: 2 } }
*Feature: PaperSize { *Role: PAPER_SIZE *Option: A4 { *Id: 9 } *Option: ZV_BORDERLESS_A4 { *Id: 300 } }
*Feature: ZVBorderLessPhoto { *Option: FALSE *Option: TRUE }
*Feature: ZVPosterPrinting { *Option: FALSE *Option: TRUE })");
    // The pair is needed here, because it tells which bordered paper to return to.
    describe(R"(<BorderlessSettings><Borderless><Paper>A4</Paper>
        <Borderless_Paper>ZV_BORDERLESS_A4</Borderless_Paper></Borderless></BorderlessSettings>)");
    // The job starts with everything that a disc can't take, so each line below shows one thing
    // removed.
    choose({"PaperSize.ZV_BORDERLESS_A4", "ZVBorderLessPhoto.TRUE", "ZVPosterPrinting.TRUE",
            "MediaType.ZV_CD_TATTOO_PAPER"});
    settings().pagesPerSheetCode = 3;
    settings().scalePercent = 50;
    applyMediaChoice(*sheet, u"PLAIN");
    EXPECT_EQ(settings().pagesPerSheetCode, 1);
    EXPECT_EQ(settings().scalePercent, 100);
    EXPECT_EQ(settings().mirror, 1);
    EXPECT_EQ(chosen("ZVPosterPrinting"), "FALSE");
    // Borderless A4 has become A4, found through the pair in the description.
    EXPECT_EQ(chosen("PaperSize"), "A4");
}

// --- the user's own sizes

struct Rolls : RollItems {
    std::u16string keptWidth(std::u16string typed) const override { return typed; }
    void store(OEMCUIPPARAM&) override {}
    std::optional<LoadedRoll> loaded() const override { return roll; }
    bool isAnyWidthKnown() const override { return true; }
    // No value means that the width of the loaded roll is not known.
    std::optional<LoadedRoll> roll;
};

TEST_F(PaperChoice, ASourceGivesWayToWhatItCantTake) {
    useText(R"(
*Feature: InputBin { *Role: PAPER_SOURCE *Option: AUTO { *Id: 7 } *Option: Manual { *Id: 4 } }
*Feature: MediaType { *Role: MEDIA_TYPE *Option: PLAIN { *Id: 1 } *Option: FILM { *Id: 2 } }
*Feature: Duplex { *Role: DUPLEX *Option: None { *Id: 1 } *Option: Long { *Id: 2 } *Option: Short { *Id: 3 } }
*Feature: DuplexUnit { *Option: NOTINSTALLED *Option: INSTALLED *DefaultOption: INSTALLED }
*InvalidCombination: (InputBin.Manual, MediaType.FILM)
*InvalidCombination: (InputBin.Manual, Duplex.!None)
)");
    choose({"InputBin.Manual", "MediaType.FILM"});
    applyMediaChoice(*sheet, u"PLAIN");
    // The newly chosen medium is kept and the source yields to AUTO, which nothing excludes.
    EXPECT_EQ(chosen("InputBin"), "AUTO");
    // The medium is chosen first, so that Manual fits again and only the two sides can drive it
    // out.
    choose({"MediaType.PLAIN", "InputBin.Manual"});
    chooseBothSides(*sheet, true);
    EXPECT_EQ(chosen("InputBin"), "AUTO");
    EXPECT_NE(chosen("Duplex"), "None");
}

TEST_F(PaperChoice, LimitsOfOwnSizesFollowTheSource) {
    // The order is greatest width, greatest length, least width, least length.
    const auto limits = [&](const PrivateDevmode& block) {
        return std::vector{block.customMaxWidth, block.customMaxLength, block.customMinWidth,
                           block.customMinLength};
    };
    using testing::ElementsAre;
    useSample("wide.gpd");
    Rolls rolls;
    sheet->ports.rolls = &rolls;
    choose({"InputBin.Sheet"});
    BUpdateCustomSizeLimits(*sheet);
    EXPECT_THAT(limits(settings()), ElementsAre(10668, 14478, 2794, 2794));
    // The description gives inches and the settings count 254 to the inch: 17.5 becomes 4445, 4
    // becomes 1016, and 590.5 becomes 149987. No least height is given, so that limit is 0.
    describe(R"(<NKLRollSheetData><MinJobPageWidth>4</MinJobPageWidth><MaxJobPageWidth>17.5</MaxJobPageWidth>
        <MaxJobPageHeight>590.5</MaxJobPageHeight></NKLRollSheetData>)");
    BUpdateCustomSizeLimits(*sheet);
    EXPECT_THAT(limits(*sheet->storedSettings()), ElementsAre(4445, 149987, 1016, 0));

    // However often it runs, and also where nobody knows the roll.
    choose({"InputBin.Roll1"});
    rolls.roll = LoadedRoll{.width = 24.2};
    // Run three times, because a rule that worked on its own last result would shift the limits
    // with each opening.
    for (int i = 0; i < 3; ++i) BUpdateCustomSizeLimits(*sheet);
    // The roll of 24.2 counts as 24, and 24 * 254 is 6096.
    EXPECT_THAT(limits(settings()), ElementsAre(6096, 899922, 2100, 2100));
    // The two blocks differ in their least sizes: the stored one keeps 1016 and 0 from the
    // description, the other has 2100.
    EXPECT_THAT(limits(*sheet->storedSettings()), ElementsAre(6096, 899922, 1016, 0));
    rolls.roll.reset();
    BUpdateCustomSizeLimits(*sheet);
    // Without a known roll the last width stays, and is not set to 0.
    EXPECT_EQ(settings().customMaxWidth, 6096);

    useSample("office_pcl.gpd");
    const int before = settings().customMaxWidth;
    for (int i = 0; i < 3; ++i) BUpdateCustomSizeLimits(*sheet);
    // This printer's limits must stay as they are, however often the rule runs.
    EXPECT_EQ(settings().customMaxWidth, before);
}
}  // namespace
