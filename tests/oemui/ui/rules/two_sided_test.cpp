/*
 * Checks how printing on both sides is shared between the duplex unit and a person who turns the
 * paper. Most tests open a sample or described printer, set paper and settings, run a rule and
 * compare the options on the sheet with the fields in the settings. The two have to agree: where
 * the unit can't take the paper, its option goes to None and the flag for turning by hand is set
 * instead, if that is possible at all. Paper ids, trays and sizes come from the lists of the
 * device, which a test attaches to the sheet itself.
 */
#include "printer_rules.h"

#include "rules/layout/two_sided.h"
#include "rules/paper/custom_size.h"
#include "testing/system.h"

namespace {
class TwoSided : public rules_tests::PrinterRules {
protected:
    // The wish is written into the settings first; the rule then works out from it what the unit's
    // option and the flag for turning by hand should be.
    void print(short duplex) {
        settings().duplex = duplex;
        BSyncDuplexItem(*sheet);
    }
};

TEST_F(TwoSided, TheAdministratorDecidesAboutTheUnitOnce) {
    struct Case {
        const char* option;
        int disabled;  // -1: nothing said
        bool installed;
    };
    writeNumber(u"QuellorUpdateDuplexSetting", 1);
    // Runs the rule and then reads the option, so calling it twice on a sheet shows whether the
    // first decision holds.
    const auto isShown = [&] {
        showDuplexUnit(*sheet);
        return chosen("DuplexUnit") == "INSTALLED";
    };
    // With nothing said the option stays as chosen. A stored 0 installs the unit even over
    // NOTINSTALLED, and any other number, such as 5, removes it.
    for (const Case& test : {Case{"INSTALLED", -1, true}, Case{"NOTINSTALLED", -1, false},
                             Case{"NOTINSTALLED", 0, true}, Case{"INSTALLED", 5, false}}) {
        // The value left by the case before would otherwise count for this one. It may not exist
        // yet, so the result is not looked at.
        DeletePrinterDataW(printer.get(), const_cast<WCHAR*>(u"QuellorDisableDuplex"));
        if (test.disabled >= 0) writeNumber(u"QuellorDisableDuplex", static_cast<DWORD>(test.disabled));
        useSample("office_pcl.gpd", kPrinterSheet);
        choose({std::string("DuplexUnit.") + test.option});
        EXPECT_FALSE(BIsDuplexUnitInstalled(*sheet));  // this sheet has no item for both sides
        EXPECT_EQ(isShown(), test.installed) << test.option << test.disabled;
        // Writes the opposite of what was decided: where the unit is installed, a 1 that would
        // disable it. The sheet keeps its first decision, while a new sheet reads the value
        // afresh.
        writeNumber(u"QuellorDisableDuplex", test.installed);
        EXPECT_EQ(isShown(), test.installed);
    }
    writeNumber(u"QuellorDisableDuplex", 1);
    useSample("office_pcl.gpd", kPrinterSheet);
    // Created after the sheet is open, so it records only what the rule itself causes: one update,
    // made in the printer's mode.
    platform::CoreUpdates updates;
    showDuplexUnit(*sheet);
    EXPECT_EQ(chosen("DuplexUnit"), "NOTINSTALLED");
    const auto calls = updates.take();
    ASSERT_EQ(calls.size(), 1u);
    EXPECT_EQ(calls[0].mode, kPrinterSheet);
}

TEST_F(TwoSided, TurningByHandNeedsASystemASpoolerAndAPersonBesideThePrinter) {
    useSample("office_ps.gpd");
    EXPECT_TRUE(BIsManualDuplexAvailable(*sheet));
    auto system = platform::systemSettings();
    // Only this field differs from the system for which the same sheet was just accepted.
    system.minorVersion = 0;
    platform::useSystem(system);
    EXPECT_FALSE(BIsManualDuplexAvailable(*sheet));
    // The older system stays in use, yet this printer may still be turned by hand, so the limit on
    // the system does not hold for each driver.
    useSample("office_pcl.gpd");
    EXPECT_TRUE(BIsManualDuplexAvailable(*sheet));
    settings().spoolingMode = 1;
    EXPECT_FALSE(BIsManualDuplexAvailable(*sheet));

    useText("*Feature: ManualDuplex { *Option: True }\n*Attribute: ZVManualDuplexDialogModel \"Modal\"");
    EXPECT_TRUE(BIsManualDuplexAvailable(*sheet));
    platform::addPrinter({.printer = {.name = u"Shared", .server = u"\\\\SERVER", .port = u"LPT1:"}});
    const Printer remote(u"Shared", PRINTER_ACCESS_USE);
    ASSERT_TRUE(remote);
    // Only the handle is exchanged. The description stays the one just accepted, so the refusal
    // comes from the printer being on another machine.
    sheet->core->hPrinter = remote.get();
    EXPECT_FALSE(BIsManualDuplexAvailable(*sheet));
}

TEST_F(TwoSided, ThePaperIsTurnedByHandWhereTheUnitCannot) {
    struct Case {
        const char* file;
        // Made before the duplex wish, so the rule already finds the paper in place.
        std::initializer_list<std::string> choices;
        short duplex;
        std::string unit;
        int byHand;
    };
    // HAGAKI and LABELS are papers that the unit can't turn, and ZVUseAutoDuplexUnit.FALSE rules
    // the unit out by choice. The simplex case shows that such paper alone doesn't ask for turning
    // by hand.
    for (const Case& test : {
             Case{"office_pcl.gpd", {}, DMDUP_VERTICAL, "Vertical", 0},
             Case{"office_pcl.gpd", {}, DMDUP_HORIZONTAL, "Horizontal", 0},
             Case{"office_pcl.gpd", {"PaperSize.HAGAKI"}, DMDUP_VERTICAL, "None", 1},
             Case{"office_pcl.gpd", {"PaperSize.HAGAKI"}, DMDUP_SIMPLEX, "None", 0},
             Case{"office_ps.gpd", {"MediaType.LABELS"}, DMDUP_VERTICAL, "None", 1},
             Case{"photo.gpd", {}, DMDUP_VERTICAL, "Vertical", 0},
             Case{"photo.gpd", {"ZVUseAutoDuplexUnit.FALSE"}, DMDUP_VERTICAL, "None", 1},
         }) {
        SCOPED_TRACE(test.file);
        useSample(test.file);
        choose(test.choices);
        print(test.duplex);
        EXPECT_EQ(chosen("Duplex"), test.unit);
        EXPECT_EQ(settings().manualTwoSided, test.byHand);
        // Drivers name this option with or without the JCL prefix, so the test takes whichever the
        // description has.
        const char* const manual = options->item("ZVPrintOnBothSidesManually")
                                       ? "ZVPrintOnBothSidesManually"
                                       : "JCLZVPrintOnBothSidesManually";
        EXPECT_EQ(chosen(manual), test.byHand ? "TRUE" : "FALSE");
        EXPECT_FALSE(sheet->options().hasConflict());
    }
}

// Only A3 can't be turned. The core doesn't let the unit turn a document for A3, even when it is scaled to
// A4.
TEST_F(TwoSided, TheUnitHasToTakeTheDocumentsPaperAndThePrintedOne) {
    // The last line of the description forbids every duplex option but None together with A3,
    // which is what makes A3 the paper that the unit refuses.
    useText(R"(
*Feature: PaperSize { *Role: PAPER_SIZE *Option: A4 "A4" { *Id: 9 *Size: 210000 297000 }
  *Option: A3 "A3" { *Id: 8 *Size: 297000 420000 } *DefaultOption: A3 }
*Feature: Duplex { *Role: DUPLEX *Option: None { *Id: 1 } *Option: Vertical { *Id: 2 } *Option: Horizontal { *Id: 3 } }
*Switch: ZVPrintOnBothSidesManually
*Feature: ManualDuplex { *Option: TRUE }
*Feature: DuplexUnit { *Option: INSTALLED }
*InvalidCombination: (Duplex.!None, PaperSize.A3))");
    settings().pdl = kPcl3;
    const struct {
        const char* document;
        int printed;
        int byHand;
    } cases[] = {{"A4", DMPAPER_A4, 0}, {"A4", DMPAPER_A3, 1}, {"A3", DMPAPER_A4, 1}};
    // A4 printed on A4 is left to the unit. A4 scaled to A3 fails because of the printed paper and
    // A3 scaled to A4 because of the document's, so both are turned by hand.
    for (const auto& test : cases) {
        choose({std::string("PaperSize.") + test.document});
        settings().fitPaperSize = test.printed;
        settings().fitToPaper = 1;
        print(DMDUP_VERTICAL);
        EXPECT_EQ(settings().manualTwoSided, test.byHand);
        EXPECT_EQ(chosen("Duplex"), test.byHand ? "None" : "Vertical");
        // The conflict must be avoided by giving up the unit, never by changing the document's
        // paper.
        EXPECT_EQ(chosen("PaperSize"), test.document);
        EXPECT_FALSE(sheet->options().hasConflict());
    }
}

TEST_F(TwoSided, WithoutUnitAndPersonNothingOfItStays) {
    useSample("office_pcl.gpd");
    // Sets everything that makes sense only with two sides, so that anything the rule forgets to
    // clear will show.
    const auto fill = [](PrivateDevmode& block) {
        block.duplex = DMDUP_VERTICAL;
        block.booklet = block.fitToPaper = block.flipPagesUp = block.straightPaperPath = 1;
        block.fitPaperSize = 43;
    };
    PrivateDevmode& stored = *sheet->storedSettings();
    fill(settings());
    fill(stored);
    // While the unit is there the rule has to leave the settings alone.
    VClearDuplexWithoutDuplexer(*sheet);
    EXPECT_EQ(settings().duplex, DMDUP_VERTICAL);

    sheet->duplexUnit = false;
    // Without all layout functions nobody can turn the paper by hand either, and only then are the
    // settings cleared. The working and the stored block are both affected, or the old wish would
    // come back from the stored one.
    settings().spoolingMode = 1;
    VClearDuplexWithoutDuplexer(*sheet);
    for (const PrivateDevmode* const block : {&settings(), &stored}) {
        EXPECT_EQ(block->duplex, DMDUP_SIMPLEX);
        EXPECT_EQ(block->booklet + block->fitToPaper + block->flipPagesUp + block->straightPaperPath, 0);
        // The 43 has to go as well: the paper to fit is set back to the document's own.
        EXPECT_EQ(block->fitPaperSize, sheet->core->pPublicDM->dmPaperSize);
    }
}

TEST_F(TwoSided, ConflictsAreSettledInFavourOfTheLastChoice) {
    struct Case {
        const char* file;
        std::initializer_list<std::string> choices;
        std::vector<std::pair<const char*, const char*>> settled;
        // Whether the duplex and booklet settings are given up too, not just the option.
        bool reset;
    };
    const PaperListCache papers = lists();
    // Which side gives way depends on the pair. HAGAKI displaces Duplex or Tray2, but the straight
    // path yields to Duplex although it was chosen later, and ENVELOPE yields to A4. The unit and
    // turning by hand cancel each other, so both go.
    for (const Case& test : {
             Case{"office_pcl.gpd",
                  {"Duplex.Vertical", "PaperSize.HAGAKI"},
                  {{"Duplex", "None"}, {"PaperSize", "HAGAKI"}},
                  true},
             Case{"office_pcl.gpd",
                  {"Duplex.Vertical", "ZVStraightPaperPath.True"},
                  {{"Duplex", "Vertical"}, {"ZVStraightPaperPath", "False"}},
                  false},
             Case{"office_pcl.gpd",
                  {"InputBin.Tray2", "PaperSize.HAGAKI"},
                  {{"InputBin", "AUTO"}, {"PaperSize", "HAGAKI"}},
                  false},
             Case{"office_pcl.gpd",
                  {"PaperSize.A4", "MediaType.ENVELOPE"},
                  {{"MediaType", "AUTO"}, {"PaperSize", "A4"}},
                  false},
             Case{"photo.gpd",
                  {"Duplex.Vertical", "ZVPrintOnBothSidesManually.TRUE"},
                  {{"Duplex", "None"}, {"ZVPrintOnBothSidesManually", "FALSE"}},
                  true},
         }) {
        useSample(test.file);
        sheet->papers = &papers;
        // Both are set in advance so that the end of the loop can tell a reset from a value that
        // was never there.
        settings().duplex = DMDUP_VERTICAL;
        settings().booklet = 1;
        choose(test.choices);
        // Makes sure that the choices really collide; otherwise the checks below could pass
        // without the rule doing anything.
        ASSERT_TRUE(sheet->options().hasConflict());
        VResolveManualDuplexChange(*sheet);
        EXPECT_FALSE(sheet->options().hasConflict());
        for (const auto& [feature, option] : test.settled) EXPECT_EQ(chosen(feature), option) << feature;
        EXPECT_EQ(settings().duplex == DMDUP_SIMPLEX, test.reset);
        EXPECT_EQ(settings().booklet, !test.reset);
    }

    // Nothing to choose a source by: what would come later doesn't.
    useSample("office_pcl.gpd");
    // Never read from a printer, so it lists no trays.
    PaperListCache empty;
    sheet->papers = &empty;
    choose({"InputBin.Tray2", "PaperSize.HAGAKI"});
    VResolveManualDuplexChange(*sheet);
    EXPECT_EQ(chosen("InputBin"), "Tray2");
}

// Film from tray 2 would stick in the unit.
TEST_F(TwoSided, OtherPaperOfTheSameDocumentCountsAsWell) {
    const PaperListCache papers = lists();
    // The two runs differ only in whether the back cover is printed. Its paper counts against the
    // unit only when it is.
    for (const bool isCoverPrinted : {false, true}) {
        useSample("office_pcl.gpd");
        sheet->papers = &papers;
        choose({"Duplex.Vertical", "InputBin.Tray1"});
        settings().duplex = DMDUP_VERTICAL;
        settings().useDifferentPaper = 1;
        // Each pair is a tray and a type from the device's lists: 257 and 1 are Tray 1 with Plain,
        // 258 and 2 are Tray 2 with Transparency.
        settings().firstPage = settings().lastPage = {257, 1};
        settings().backCover = {258, 2};
        settings().backCoverOn = isCoverPrinted;
        VResolveManualDuplexChange(*sheet);
        EXPECT_EQ(chosen("Duplex"), isCoverPrinted ? "None" : "Vertical");
        EXPECT_EQ(settings().duplex, isCoverPrinted ? DMDUP_SIMPLEX : DMDUP_VERTICAL);
        // The document's own paper was never the problem, so type and tray have to stay as they
        // were.
        EXPECT_EQ(chosen("MediaType"), "PLAIN");
        EXPECT_EQ(chosen("InputBin"), "Tray1");
    }
}

TEST_F(TwoSided, SizesOfOnesOwnMustFitTheUnit) {
    struct Case {
        POINT size;
        short orientation;
        // The rule's answer: 1 if the unit takes the size, 2 if it doesn't, and 0 if there is
        // nothing to compare.
        int fits;
    };
    constexpr char kOwnSize[] = R"(
*Feature: PaperSize { *Role: PAPER_SIZE *Option: CUSTOMSIZE "Custom" { *Id: 256 *Size: 210000 297000 } }
*Feature: DuplexUnit { *Option: INSTALLED }
*Feature: Duplex { *Role: DUPLEX *Option: None { *Id: 1 } *Option: Vertical { *Id: 2 } }
*Switch: ZVPrintOnBothSidesManually
*Feature: ZVCustomDUplexableRange { *Option: 10x10x11 *Option: 1x1x2x2 })";
    // Holds the custom paper alone; each case puts its own size in the place that belongs to id
    // 256.
    PaperListCache papers;
    papers.papers = {256};
    // Sizes are in tenths of a millimetre: 8.5 inches are 2159 and 11.7 are 2971.8, rounded to
    // 2972. At 2162 the paper is 0.3 mm too wide.
    for (const Case& test :
         {Case{{2159, 2972}, DMORIENT_PORTRAIT, 1},  // exactly 8.5 x 11.7 inches
          Case{{2162, 2972}, DMORIENT_PORTRAIT, 2}, Case{{2000, 2800}, DMORIENT_LANDSCAPE, 1},
          Case{{2972, 2159}, DMORIENT_LANDSCAPE, 2}}) {  // paper is fed alike, however pages lie on it
        useSample("photo.gpd");
        choose({"PaperSize.CUSTOMSIZE"});
        papers.paperSizes = {test.size};
        sheet->papers = &papers;
        // Choosing the option isn't relied on for this field; the id has to match the entry in
        // papers for its size to be found.
        sheet->core->pPublicDM->dmPaperSize = 256;
        settings().orientation = test.orientation;
        EXPECT_EQ(ICheckCustomSizeDuplexRange(*sheet), test.fits) << test.size.x;
        print(DMDUP_VERTICAL);
        EXPECT_EQ(settings().manualTwoSided, test.fits == 2);
        EXPECT_EQ(chosen("ZVPrintOnBothSidesManually"), test.fits == 2 ? "TRUE" : "FALSE");
        settings().spoolingMode = kNoLayoutFunctions;  // then nobody may turn it by hand
        print(DMDUP_VERTICAL);
        // A size that fits keeps its two sides, since the unit does the work. One that doesn't has
        // neither unit nor person left and falls back to a single side.
        VCheckCustomSizeDuplex(*sheet);
        EXPECT_EQ(settings().duplex, test.fits == 2 ? DMDUP_SIMPLEX : DMDUP_VERTICAL);
    }
    choose({"PaperSize.A4"});
    // A4 is no size of one's own, so the ranges say nothing about it, even though the custom entry
    // is still in the list.
    EXPECT_EQ(ICheckCustomSizeDuplexRange(*sheet), 0);

    useText(kOwnSize);
    sheet->papers = &papers;
    sheet->core->pPublicDM->dmPaperSize = 256;
    EXPECT_EQ(ICheckCustomSizeDuplexRange(*sheet), 0);  // the first range is damaged
    // Storing doesn't judge the ranges: the damaged one is kept as it stands and is counted too.
    EXPECT_TRUE(BStoreCustomDuplexRanges(*sheet));
    const auto stored = readPrinterValue(printer.get(), nullptr, u"ZVCustomPaperSizeDimensions");
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->type, DWORD{REG_MULTI_SZ});
    EXPECT_EQ(stored->text(), u"10x10x11^1x1x2x2");
    // The two ranges have 8 and 7 characters and the sign between them makes 16. The other two are
    // the nulls that end the string and the list, so 36 bytes are stored.
    EXPECT_EQ(stored->bytes.size(), (16 + 2) * sizeof(WCHAR));
    EXPECT_EQ(readPrinterNumber(printer.get(), nullptr, u"ZVCustomPaperSizeCount"), 2u);
}
}  // namespace
