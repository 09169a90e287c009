/*
 * Checks the paper rules on a sheet built from a printer description, either a sample or one
 * written in the test. A test loads the description first, since choosing options and calling a
 * rule both work on the sheet that this prepares. The rules return little, so the outcome is
 * mostly read back from the chosen options, the settings and the numbers stored with the printer.
 */
#include "rules/paper/paper_rules.h"
#include "printer_rules.h"
#include "rules/paper/large_paper.h"
#include "rules/paper/paper_restrictions.h"

using testing::ElementsAre;

namespace {
class PaperRules : public rules_tests::PrinterRules {
protected:
    // Sizes are in thousandths of a millimetre, so A4 is 210000 by 297000. The name comes by value
    // because FORM_INFO_1W wants a writable string, and the copy lives until AddFormW returns.
    void addForm(std::u16string name, SIZEL size) {
        FORM_INFO_1W form{FORM_USER, name.data(), size, {0, 0, size.cx, size.cy}};
        ASSERT_TRUE(AddFormW(printer.get(), 1, reinterpret_cast<BYTE*>(&form)));
    }
    // Compares the names as displayed. A paper that is missing fails the test, because the
    // returned false would otherwise pass for "not hidden".
    bool isHidden(const OPTITEM& item, std::u16string_view name) {
        for (int i = 0; i < optionCount(item); ++i)
            if (textAt(nameOf(*optionAt(item, i))) == name) return optionAt(item, i)->Flags & OPTPF_HIDE;
        ADD_FAILURE() << "no such paper";
        return false;
    }
};

TEST_F(PaperRules, KnowEnvelopesBannersAndPaperWithoutMargins) {
    struct Case {
        const char* paper;
        bool envelope, banner, borderless;
    };
    useSample("photo.gpd");
    for (const Case& test :
         {Case{"A4", false, false, false}, Case{"ENV_10", true, false, false},
          Case{"ZV_BANNER_A4", false, true, false}, Case{"ZV_BORDERLESS_A4", false, false, true}}) {
        choose({std::string("PaperSize.") + test.paper});
        EXPECT_EQ(BIsEnvelopeSelected(*sheet), test.envelope) << test.paper;
        EXPECT_EQ(BIsBannerPaperSelected(*sheet), test.banner) << test.paper;
        EXPECT_EQ(BIsBorderlessPaperSelected(*sheet), test.borderless) << test.paper;
    }
    // A size of the user's own that the driver serves by such a paper is neither.
    addForm(u"A4 banner", {210000, 900000});
    addForm(u"A4 borderless", {210000, 297000});
    // The loop ended with ZV_BORDERLESS_A4 chosen and answered true for it, so the forms just
    // added are what turns the answer to false.
    EXPECT_FALSE(BIsBorderlessPaperSelected(*sheet));
    choose({"PaperSize.ZV_BANNER_A4"});
    EXPECT_FALSE(BIsBannerPaperSelected(*sheet));
}

TEST_F(PaperRules, ScaleWhatThePrinterCannotTake) {
    useText(R"(
*Feature: PaperSize { *Role: PAPER_SIZE *Option: A4 "A4" { *Id: 9 *Size: 210000 297000 }
  *Option: A3 "A3" { *Id: 8 *Size: 297000 420000 } }
*Switch: ZVPosterPrinting
*Feature: ScaleFromLargePaper { *Option: FALSE *Option: Installed }
*Attribute: ActualCustomRange "297000_400000")");
    // The three lists run in parallel: index 1 is A3 with number 8 and 2970 by 4200. These sizes
    // are tenths of a millimetre, while the description above counts thousandths.
    PaperListCache papers = lists();
    papers.papers = {9, 8};
    papers.paperNames = {u"A4", u"A3"};
    papers.paperSizes = {{2100, 2970}, {2970, 4200}};
    // The sheet holds a pointer to this list, so shortening it further down reaches the rules too.
    sheet->papers = &papers;
    choose({"PaperSize.A3", "ZVPosterPrinting.TRUE"});
    EXPECT_FALSE(isPaperTooLarge(*sheet));
    // A3 is 420000 long and exceeds the 400000 of the range, but it counts as too large only once
    // the scaling unit is installed. A4 with 297000 stays within it.
    choose({"ScaleFromLargePaper.Installed"});
    EXPECT_TRUE(isPaperTooLarge(*sheet));

    settings().pagesPerSheetCode = 3;
    settings().fitPaperSize = 8;
    VApplyPaperSizeRestrictions(*sheet);
    EXPECT_EQ(chosen("ZVPosterPrinting"), "FALSE");
    EXPECT_EQ(settings().fitToPaper, 1);
    // The target was A3 (8), which is itself too large, so the pages are now fitted to A4 (9).
    EXPECT_EQ(settings().fitPaperSize, 9);
    EXPECT_EQ(settings().pagesPerSheetCode, 1);

    // The device may list fewer papers than the driver has.
    papers.paperSizes.resize(1);
    // A3 is still at index 1 of the numbers but has no size there any more. The rule has to answer
    // false instead of reading past the end.
    EXPECT_FALSE(isPaperTooLarge(*sheet));
    choose({"PaperSize.A4"});
    EXPECT_FALSE(BIsLargePaperSelected(*sheet));
}

TEST_F(PaperRules, OfferNoPaperForATrayThatIsTooSmall) {
    useSample("wide.gpd", kPrinterSheet);
    choose({"ScaleFromLargePaper.Installed", "InstalledRolls.NONE"});  // 914.4 mm wide
    OPTITEM* const trays = sheet->core->pDrvOptItems;
    VUpdateLargePaperSources(*sheet);
    EXPECT_FALSE(isHidden(trays[1], u"A3"));  // nobody said how many trays there are

    // A real A0 is 841 mm wide and would fit into 914.4 mm. This one exceeds that in both
    // directions, so turning it does not help either.
    addForm(u"A0", {1200000, 1189000});
    writeNumber(u"ZVTrayCount", 4);
    platform::CoreUpdates updates;
    VUpdateLargePaperSources(*sheet, true);  // the device lists no rolls
    EXPECT_EQ(updates.take().size(), 1u);
    EXPECT_TRUE(isHidden(trays[1], u"A0"));
    EXPECT_FALSE(isHidden(trays[1], u"A3"));
    VUpdateLargePaperSources(*sheet);
    EXPECT_EQ(updates.take().size(), 4u);
    writeNumber(u"ZVTrayCount", 0xFFFFFFFF);
    // Nothing is expected afterwards: with a count far beyond the sheet's items the call just has
    // to return.
    VUpdateLargePaperSources(*sheet);
}

TEST_F(PaperRules, StoreTheDevicesNumbersOfWhatCannotBeCombined) {
    useSample("office_pcl.gpd");
    const PaperListCache papers = lists();
    sheet->papers = &papers;
    EXPECT_TRUE(BStorePaperSizeDuplexConstraints(*sheet));  // the postcard and four envelopes
    // Twenty bytes are five little-endian DWORDs, matching the count below: 43 for the postcard
    // and four zeros.
    EXPECT_THAT(bytes(u"ZVFORMINFOREGDATA"),
                ElementsAre(43, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0));
    EXPECT_EQ(readPrinterNumber(printer.get(), nullptr, u"ZVFormCount"), 5u);
    EXPECT_TRUE(BStoreMediaTypeDuplexConstraints(*sheet));
    EXPECT_THAT(bytes(u"ZVMediaTypeInfoRegKey"), ElementsAre(2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0));
    // Working out the combinations must leave the choice of paper as it was.
    EXPECT_EQ(chosen("PaperSize"), "A4");

    EXPECT_EQ(BMapPaperSizeName(*sheet, u"A3", papers), 8u);
    EXPECT_EQ(BMapPaperSourceName(*sheet, u"Tray2", papers), 258u);
    EXPECT_EQ(BMapMediaTypeName(*sheet, u"LABELS", papers), 256u);  // not listed: the first
}

TEST_F(PaperRules, FollowThePaperElsewhere) {
    useText(R"(
*Feature: PaperSize { *Role: PAPER_SIZE *Option: A4 "A4" { *Id: 9 *Size: 210000 297000 }
  *Option: A3 "A3" { *Id: 8 *Size: 297000 420000 } }
*Feature: MediaType { *Role: MEDIA_TYPE *Option: Plain { *Id: 1 } *Option: Film { *Id: 2 } }
*Feature: MediaWidthSensor { *Option: NotInstalled *Option: Wide }
*InvalidCombination: (MediaType.Film, PaperSize.A3))");
    settings().fitPaperSize = DMPAPER_A3;
    VSyncPaperSizeWithDeviceList(*sheet);
    EXPECT_EQ(settings().fitPaperSize, DMPAPER_A3);
    // Film excludes A3, so the same call that kept A3 above now falls back to the document's own
    // paper and clears the manual two-sided setting.
    choose({"MediaType.Film"});
    settings().fitPaperManualTwoSided = 1;
    VSyncPaperSizeWithDeviceList(*sheet);
    EXPECT_EQ(settings().fitPaperSize, sheet->core->pPublicDM->dmPaperSize);
    EXPECT_EQ(settings().fitPaperManualTwoSided, 0);

    for (const auto& [paper, sensor] : {std::pair(u"A4", "NotInstalled"), {u"A3_EXTRA", "Wide"}}) {
        VUpdateMediaWidthSensor(*sheet, paper);
        EXPECT_EQ(chosen("MediaWidthSensor"), sensor);
    }
}
}  // namespace
