// What an administrator's settings do to a printer's options and settings.
#include "device/answer_cache.h"
#include "device/device_query.h"
#include "exchange/default_watermark.h"
#include "exchange/locks.h"
#include "exchange/settings_applier.h"
#include "exchange/settings_reader.h"
#include "exchange_test.h"
#include "rules/watermark_pool.h"

using namespace exchange_tests;

namespace {

// Each test stores an administrator's words for a printer, applies them and looks at what the
// driver's options and the private settings became. What was stored stays in the store between
// calls of apply(), so later steps of a test build on earlier ones.
class AdministratorsSettings : public ExchangeTest {
protected:
    void store(std::initializer_list<std::pair<const WCHAR*, const WCHAR*>> settings,
               const WCHAR* section = kPrintingSection) {
        // A failed ASSERT leaves only this helper, not the test that called it, so the remaining
        // pairs aren't stored but the test goes on.
        for (const auto& [feature, option] : settings)
            ASSERT_TRUE(storeAdministratorSetting(printer.get(), section, feature, option));
    }
    void apply() {
        // The source is opened anew on each call, so it also sees what was stored or forgotten
        // since the last one.
        AdministratorSettings source(printer.get());
        CZVUiContext sheet = openSheet();
        SettingsApplier applier(sheet, source);
        applier.applyDevmodeItems();
        applier.applyOptionItems();
    }
    CZVUiContext openSheet() {
        // The papers are read for the public DEVMODE as it is now. The returned context only
        // points to the fixture's list and to the block, so it must not be used after the fixture
        // is gone.
        papers.read(name.c_str(), kAnyPort, block().pPublicDM);
        CZVUiContext sheet;
        sheet.core = &block();
        sheet.papers = &papers;
        return sheet;
    }

    PaperListCache papers;
};

// The stored words aren't the driver's keywords, and some belong to a feature of another name:
// B4_JIS selects B4, StaplerChoice ends up in Stapling, and FourUp becomes 4 in PagesPerSheet.
TEST_F(AdministratorsSettings, ReachTheDriversOptions) {
    open(kOffice);
    store({{u"PaperSize", u"B4_JIS"},
           {u"OutputBin", u"Mailbox3"},
           {u"StaplerChoice", u"2left"},
           {u"Thriftmode", u"TRUE"},
           {u"InputBin", u"Tray3_500"},
           {u"MediaType", u"BOND"},
           {u"DuplexEdge", u"LongEdge"},
           {u"NUpChoice", u"FourUp"},
           {u"Orientation", u"RotatedLandscape"},
           {u"PageOrder", u"BackToFront"},
           {u"Copies", u"3"},
           {u"RasterizationChoice", u"RasterizationGRaster"},
           {u"PrintColorAsGray", u"True"}});
    apply();
    EXPECT_EQ(chosen("PaperSize"), "B4");
    EXPECT_EQ(chosen("OutputBin"), "OutputBin3");
    EXPECT_EQ(chosen("Stapling"), "2left");
    EXPECT_EQ(chosen("Thriftmode"), "ON");
    EXPECT_EQ(chosen("InputBin"), "Tray3");
    EXPECT_EQ(chosen("MediaType"), "BOND");
    EXPECT_EQ(chosen("Duplex"), "Vertical");
    EXPECT_EQ(chosen("PagesPerSheet"), "4");
    // One word can need two options: RotatedLandscape turns the page through Orientation and adds
    // the half turn through ZVOrientRotate180.
    EXPECT_EQ(chosen("Orientation"), "LANDSCAPE_CC90");
    EXPECT_EQ(chosen("ZVOrientRotate180"), "True");
    EXPECT_EQ(chosen("PageOrder"), "BackToFront");
    EXPECT_EQ(chosen("GraphicsMode"), "RASTERMODE");
    EXPECT_EQ(chosen("ColorMode"), "Mono");
    // Copies have no option keyword that chosen() could compare. The item is found by its id, and
    // Sel holds the number itself.
    const OPTITEM* const copies = OptionItems(&block()).findById(DMPUB_COPIES_COLLATE);
    ASSERT_TRUE(copies);
    EXPECT_EQ(copies->Sel, 3);
    // Without a first page of its own, the one tray goes to the first and the last page alike. 259
    // is the source of Tray3 and 261 the media of BOND.
    EXPECT_EQ(settings().firstPage.source, 259);
    EXPECT_EQ(settings().lastPage.source, 259);
    EXPECT_EQ(settings().otherPages.media, 261);
    EXPECT_EQ(settings().flipPagesUp, 1);

    // Gray is switched on first so that False has something to undo. It has to reach the driver's
    // option, the color mode and the private flag together.
    options->choose("ZVPrintInGrayScale", "TRUE");
    store({{u"PrintColorAsGray", u"False"}});
    apply();
    EXPECT_EQ(chosen("ZVPrintInGrayScale"), "FALSE");
    EXPECT_EQ(chosen("ColorMode"), "24bpp");
    EXPECT_EQ(settings().grayscale, 0);
}

TEST_F(AdministratorsSettings, AreForgottenOnceThePrinterShowsThem) {
    open(kOffice);
    // The first two words can be fulfilled. The printer has no stapling called unknown, and the
    // empty text selects nothing, so these two can never be seen as done.
    store({{u"MediaType", u"BOND"}, {u"OutputBin", u"Top"}, {u"Stapling", u"unknown"}, {u"Folding", u""}});
    apply();
    // A setting is forgotten when apply() finds it already in force, not when it sets it. The
    // second call finds BOND and drops MediaType, but finds Left and sets Upper again. The third
    // finds Upper and drops OutputBin, so the user's later choices of Left and PLAIN survive the
    // fourth.
    options->choose("OutputBin", "Left");
    apply();  // the paper type is settled, the user's bin isn't
    EXPECT_EQ(chosen("OutputBin"), "Upper");
    apply();
    options->choose("OutputBin", "Left");
    options->choose("MediaType", "PLAIN");
    apply();
    EXPECT_EQ(chosen("OutputBin"), "Left");
    EXPECT_EQ(chosen("MediaType"), "PLAIN");
    std::vector<std::u16string> left;
    for (const NamedText& item : AdministratorSettings(printer.get()).list(SettingsTree::OptionItems))
        left.push_back(item.name);
    EXPECT_THAT(left, testing::UnorderedElementsAre(u"Stapling", u"Folding"));
}

TEST_F(AdministratorsSettings, LeaveThePaperWhereTheyTellNoMeasures) {
    open(kInk);
    const std::string usual = chosen("PaperSize");
    // Both spellings ask for a custom size without giving a width or a height, so the paper that
    // was selected before has to stay.
    for (const WCHAR* const anySize : {u"CUSTOMIZE", u"CUSTOMSIZE"}) {
        store({{u"PaperSize", anySize}});
        apply();
        EXPECT_EQ(chosen("PaperSize"), usual);
    }
}

TEST_F(AdministratorsSettings, GiveTheFirstPageAndTheCoverPaperOfTheirOwn) {
    open(kOffice);
    // With a different first page, InputBin and MediaType speak of that page alone, and the words
    // ending in Rest decide what the driver's own options select. The back cover follows the first
    // page here.
    store({{u"UseDiffFirstPageChoice", u"DifferentFirstPage"},
           {u"BackCoverChoice", u"UseFirstPage"},
           {u"InputBin", u"Tray3_500"},
           {u"InputBinRest", u"Tray2"},
           {u"MediaType", u"LETTERHEAD"},
           {u"MediaTypeRest", u"RECYCLED"}});
    apply();
    EXPECT_EQ(chosen("InputBin"), "Tray2");
    EXPECT_EQ(chosen("MediaType"), "RECYCLED");
    EXPECT_EQ(settings().useDifferentPaper, 1);
    EXPECT_EQ(settings().firstPage.source, 259);
    EXPECT_EQ(settings().firstPage.media, 258);
    EXPECT_EQ(settings().backCover.source, 259);
    EXPECT_EQ(settings().backCover.media, 258);
    // The last page goes with the other pages, not with the first: Tray2 is 258 and RECYCLED is
    // 262.
    for (const SourceAndMedia& rest : {settings().otherPages, settings().lastPage}) {
        EXPECT_EQ(rest.source, 258);
        EXPECT_EQ(rest.media, 262);
    }

    const CZVUiContext sheet = openSheet();
    SettingsReader reader(sheet);
    // Reading goes the same way back: InputBin tells the first page's tray, though the driver's
    // option now stands at Tray2. The back cover's media is told as LETTERHEAD, which it took over
    // from the first page.
    EXPECT_EQ(reader.printing(u"InputBin"), u"Tray3");
    EXPECT_EQ(reader.printing(u"InputBinRest"), u"Tray2");
    EXPECT_EQ(reader.printing(u"MediaType"), u"LETTERHEAD");
    EXPECT_EQ(reader.printing(u"BackCoverMediaTypeSetting"), u"LETTERHEAD");

    // Now the back cover has a source of its own, Tray1 with 257 and BOND with 261, and the first
    // page must keep its 259.
    store({{u"BackCoverChoice", u"UseAlternateSource"},
           {u"BackCoverTrayChoice", u"Tray1"},
           {u"BackCoverMediaTypeSetting", u"BOND"}});
    apply();
    EXPECT_EQ(settings().firstPage.source, 259);
    EXPECT_EQ(settings().backCover.source, 257);
    EXPECT_EQ(settings().backCover.media, 261);

    // An empty text counts as no word at all. The first page then has no wish of its own, and the
    // words for the rest must still reach the driver's options.
    store(
        {{u"InputBin", u""}, {u"InputBinRest", u"Tray1"}, {u"MediaType", u""}, {u"MediaTypeRest", u"BOND"}});
    apply();
    EXPECT_EQ(chosen("InputBin"), "Tray1") << "without a word for the first page";
    EXPECT_EQ(chosen("MediaType"), "BOND");
}

TEST_F(AdministratorsSettings, OfALayoutAgreeWithEachOther) {
    open(kOffice);
    // The three wishes can't all hold. The booklet wins: PagesPerSheet becomes Booklet instead of
    // 9, the scale goes to 100 percent, and both sides are printed.
    store({{u"BookletPrintingChoice", u"RightEdge"}, {u"NUpChoice", u"NineUp"}, {u"ScaleChoice", u"75"}});
    apply();
    EXPECT_EQ(settings().booklet, 2);
    EXPECT_EQ(settings().scalePercent, 100);
    EXPECT_EQ(chosen("PagesPerSheet"), "Booklet");
    EXPECT_EQ(chosen("Duplex"), "Horizontal");

    // A smaller page needs a sheet of its own, whatever the document had before.
    store({{u"BookletPrintingChoice", u"OFF"}, {u"NUpChoice", u"OneUp"}, {u"DuplexEdge", u"OFF"}});
    apply();
    // The scale wasn't stored again. The 75 from the first step was never in force, so it was
    // still in the store and takes effect once booklet and shared sheets are off. The factor is
    // the same number as a fraction, 75 / 100.
    EXPECT_EQ(settings().scalePercent, 75);
    EXPECT_FLOAT_EQ(settings().scaleFactor, 0.75F);
    EXPECT_EQ(chosen("PagesPerSheet"), "1");
    EXPECT_EQ(chosen("Duplex"), "None");

    store({{u"FitToOtherSizeChoice", u"FitToOtherSize"}, {u"TargetSizeChoice", u"A3"}});
    apply();
    EXPECT_EQ(settings().fitToPaper, 1);
    EXPECT_EQ(settings().fitPaperSize, DMPAPER_A3);

    // What pages would be brought to, if they were, changes nothing about their size.
    store({{u"FitToOtherSizeChoice", u"PrintActualSize"},
           {u"TargetSizeChoice", u"Somebody's"},
           {u"ScaleChoice", u"75"}});
    apply();
    EXPECT_FLOAT_EQ(settings().scaleFactor, 0.75F);

    // Pages that share a sheet are as large as their places.
    open(kOfficePostScript);
    // Set beforehand to show that several pages on a sheet clear it, just as they turn the stored
    // 75 percent back into 100.
    settings().scaleToFit = 1;
    store({{u"NUpChoice", u"FourUp"}, {u"ScaleChoice", u"75"}});
    apply();
    EXPECT_EQ(settings().scalePercent, 100);
    EXPECT_EQ(settings().scaleToFit, 0);
}

TEST_F(AdministratorsSettings, BringAWatermarkOfTheirOwn) {
    open(kOffice);
    CZVUiContext sheet;
    // The pool is made from the context and the context then points back to it, so the block has
    // to be in place before either is used.
    sheet.core = &block();
    WatermarkPool pool(sheet);
    sheet.watermarks = &pool;
    // apply() works on a context of its own that has no pool. The watermark is therefore applied
    // in a second step, with the context that has one and with settings read anew. The result is
    // the text now in force.
    const auto choose = [&](const WCHAR* name) {
        store({{u"WMFirstPageOnly", u"AllPages"}, {u"Watermarks", name}});
        apply();
        applyOwnWatermark(sheet, AdministratorSettings(printer.get()));
        return std::u16string(settings().watermark.text);
    };
    choose(u"");
    EXPECT_EQ(settings().watermarkOn, 0) << "there are pages for it, but no watermark";
    EXPECT_EQ(choose(u"Draft"), u"Draft");
    EXPECT_EQ(choose(u"Town hall"), u"Town hall");
    EXPECT_EQ(choose(u"Town hall"), u"Town hall");
    // A second pool sees what was really stored. Town hall was chosen twice but added once, so 5
    // entries are the driver's 4 and this one.
    WatermarkPool stored(sheet);
    EXPECT_EQ(stored.entries().size(), 5u) << "once, beside the driver's";
    EXPECT_TRUE(stored.find(u"Town hall"));
    EXPECT_EQ(settings().watermarkOn, 1);

    // One that people know already stays theirs, whatever it is called here.
    sheet.texts.load(printer.get());
    store({{u"WMFontSize", u"20"}});
    EXPECT_EQ(choose(u"Entwurf"), u"Draft");
    // Two entries may share a name. The number sign picks among them, so Draft #2 is the second
    // one called Draft, recognizable by its different text.
    Watermark second{};
    copyText(second.name, u"Draft");
    copyText(second.text, u"Only a draft");
    pool.add(second);
    EXPECT_EQ(choose(u"Draft #2"), u"Only a draft");
    EXPECT_EQ(settings().watermark.size, 20);
    // The administrator's size goes into the settings' copy only. The entry in the pool keeps its
    // own, or other documents would get it too.
    EXPECT_NE(pool.entries()[*pool.find(u"Draft")].watermark.size, 20);
    store({{u"WMFirstPageOnly", u"NoPages"}});
    apply();
    EXPECT_EQ(settings().watermarkOn, 0);
}

TEST_F(AdministratorsSettings, SayHowThePrinterIsFitted) {
    // The same word, Memory, has to find a feature that the two drivers name differently.
    for (const auto& [sample, memory] :
         {std::pair{kOffice, "Memory"}, {kOfficePostScript, "InstalledMemory"}}) {
        // How a printer is fitted belongs to the printer's properties, so the sheet is opened as
        // that one and not as a document's.
        open(sample, OEMCUIP_PRNPROP);
        const auto fit = [&](std::initializer_list<std::pair<const WCHAR*, const WCHAR*>> settings) {
            store(settings, kPhysicalSection);
            AdministratorSettings source(printer.get());
            CZVUiContext sheet = openSheet();
            SettingsApplier(sheet, source).applyPhysical();
        };
        const auto before = chosen(memory);
        // What the printer itself has answered outranks the administrator: Memory stays as it was,
        // while ManualDuplex, which it can't answer, is taken over.
        fit({{u"Memory", u"300"}, {u"ManualDuplex", u"Enabled"}});
        EXPECT_EQ(chosen(memory), before) << "the printer told";
        EXPECT_EQ(chosen("ManualDuplex"), "True") << "no printer can tell";
        // Once this entry is gone from the cache, the stored words count for everything, Memory
        // included.
        AnswerCache(printer.get()).remove(kAnswersWait);
        fit({{u"AccessoryOutputBins", u"AX115"},
             {u"JobRetention", u"Disabled"},
             {u"ManualDuplex", u"Disabled"},
             {u"OptionalPaperSources", u"Tray3_Tray5"},
             {u"Memory", u"300"}});
        EXPECT_EQ(chosen("AccessoryOutputBins"), "500Stapler");
        EXPECT_EQ(chosen("JobRetention"), "NotInstalled");
        EXPECT_EQ(chosen("ManualDuplex"), "False");
        EXPECT_EQ(chosen("OptionalPaperSources"), "Tray3_Tray5");
        // The amount is brought to one the driver offers: 300 becomes 256MB, 64 is raised to the
        // 128MB option, and 4096 is cut to 512MB.
        EXPECT_EQ(chosen(memory), "256MB");
        fit({{u"Memory", u"64"}});
        EXPECT_EQ(chosen(memory), "128MB");
        fit({{u"Memory", u"4096"}});
        EXPECT_EQ(chosen(memory), "512MB");
    }
}

TEST_F(AdministratorsSettings, LockItems) {
    open(kOfficePostScript);
    for (const WCHAR* const feature :
         {u"Duplex", u"PrintColorAsGray", u"StapleLocation", u"Folding", u"Nothing"})
        ASSERT_TRUE(storeLock(printer.get(), kPrintingSection, feature, true));
    // The lock on Folding is taken back before lockItems runs, so that item must stay usable.
    // Nothing names no feature of the printer, and its lock is passed over.
    ASSERT_TRUE(storeLock(printer.get(), kPrintingSection, u"Folding", false));
    options->item("StapleLocation")->Flags |= OPTIF_DISABLED;
    lockItems(block());
    // Both signs are needed. The flag alone also stands on items disabled for another reason, as
    // StapleLocation was just before, and only the help topic tells that a lock did it.
    const auto isLocked = [&](const char* feature) {
        const OPTITEM& item = *options->item(feature);
        return (item.Flags & OPTIF_DISABLED) && item.HelpIndex == kLockedHelpTopic;
    };
    EXPECT_TRUE(isLocked("Duplex"));
    // The lock was stored for PrintColorAsGray, which this driver knows as ColorModel, so locks go
    // through the same translation as settings.
    EXPECT_TRUE(isLocked("ColorModel"));
    EXPECT_FALSE(isLocked("StapleLocation")) << "it has its own reason";
    EXPECT_FALSE(options->item("Folding")->Flags & OPTIF_DISABLED);
}

TEST_F(AdministratorsSettings, AreToldInTheirOwnWords) {
    open(kOffice);
    const CZVUiContext sheet = openSheet();
    const auto told = [&] {
        SettingsReader reader(sheet);
        return std::pair(reader.printing(u"InputBin"), reader.printing(u"StaplerChoice"));
    };
    // Even untouched options are told in the administrator's words, not the driver's: AUTO reads
    // as AutomaticallySelect and None as FALSE.
    EXPECT_EQ(told(), std::pair(std::optional<std::u16string>(u"AutomaticallySelect"),
                                std::optional<std::u16string>(u"FALSE")));
    // The words needn't come back as they were stored. Tray3_500 is told as Tray3, and for 1left
    // only TRUE is told, that there is stapling.
    store({{u"InputBin", u"Tray3_500"}, {u"StaplerChoice", u"1left"}});
    apply();
    EXPECT_EQ(told(),
              std::pair(std::optional<std::u16string>(u"Tray3"), std::optional<std::u16string>(u"TRUE")));
    // The words told at the start can be stored again, and they bring back the options they were
    // told for.
    store({{u"InputBin", u"AutomaticallySelect"}, {u"StaplerChoice", u"FALSE"}});
    apply();
    EXPECT_EQ(chosen("InputBin"), "AUTO");
    EXPECT_EQ(chosen("Stapling"), "None");
}

// --- settings that no option of the driver stands for

struct Written {
    const WCHAR *feature, *option, *readBack;  // null: nothing can be told
};

TEST_F(AdministratorsSettings, OfWatermarksScalingAndStorageAreWrittenAndReadBack) {
    open(kOffice);
    EXPECT_FALSE(writeSetting(settings(), u"Watermarks", u"Draft")) << "there is none yet";
    EXPECT_FALSE(writeSetting(settings(), u"JobRetentionModeChoice", u"QuickCopy"))
        << "the printer can't keep jobs";
    // Both flags have to be set before QuickCopy can be written in the rows below; without them it
    // was just refused.
    settings().jobStorageOn = settings().hasDisk = 1;
    // The rows run in order on the same settings, so they can't be sorted. The first switches the
    // watermark on for those after it, a value that can't be used leaves the last good one, as -3
    // leaves 48, and WMColor Red is told as Gray because gray printing was switched on the row
    // before.
    constexpr Written kWritten[] = {
        {u"WMFirstPageOnly", u"FirstPageOnly", u"FirstPageOnly"},
        {u"Watermarks", u"Draft", u"Draft"},
        {u"Watermarks", u"Our own", u"Draft"},
        {u"WMFont", u"Courier New", u"Courier New"},
        {u"WMFontSize", u"48", u"48"},
        {u"WMFontSize", u"-3", u"48"},
        {u"WMFontSize", u"large", u"48"},
        {u"WMFontEscapement", u"Vertical", u"Custom"},
        {u"WMCustomAngle", u"45", u"45"},
        {u"WMColor", u"blue", u"Blue"},
        {u"WMShadeLevel", u"VeryDark", u"VeryDark"},
        {u"WMFontStyle", u"BoldItalic", u"BoldItalic"},
        {u"ScaleChoice", u"75", u"75"},
        {u"ScaleChoice", u"99999", u"75"},
        {u"NUpChoice", u"SixUp", u"SixUp"},
        {u"ScaleChoice", u"75", nullptr},
        {u"NUpBordersChoice", u"PrintBorders", u"PrintBorders"},
        {u"NUpPageOrderChoice", u"LeftThenDown", u"LeftThenDown"},
        {u"JobRetentionModeChoice", u"QuickCopy", u"QuickCopy"},
        {u"FitToOtherSizeChoice", u"FitToOtherSize", u"FitToOtherSize"},
        {u"ScalePageChoice", u"ScaleToFit", u"ScaleToFit"},
        {u"UseDiffFirstPageChoice", u"DifferentFirstPage", u"DifferentFirstPage"},
        {u"BackCoverChoice", u"UseAlternateSource", u"UseAlternateSource"},
        {u"ZVHueloom", u"Manual", u"Manual"},
        {u"DuplexEdge", u"ShortEdge", u"ShortEdge"},
        {u"PrintColorAsGray", u"True", u"True"},
        {u"WMColor", u"Red", u"Gray"},  // now that everything is
        {u"BookletPrintingChoice", u"Reverse", u"RightEdge"},
    };
    for (const Written& row : kWritten) {
        // True means only that the feature was dealt with. It is also the answer for unusable
        // values such as 99999, so what happened shows only in reading back.
        EXPECT_TRUE(writeSetting(settings(), row.feature, row.option));
        // No value is an answer too: once SixUp is written, there is no scale to tell, although
        // writing 75 didn't fail.
        const auto option = readSetting(block(), settings(), row.feature);
        EXPECT_EQ(option.value_or(u"(nothing)"), row.readBack ? row.readBack : u"(nothing)")
            << "after " << testing::PrintToString(std::u16string(row.option));
    }
    EXPECT_FALSE(writeSetting(settings(), u"PrintQuality", u"Best"));
    EXPECT_EQ(settings().watermarkOn, 1);
    // DMDUP_HORIZONTAL turns on the short edge, as the DuplexEdge row asked, and it still holds
    // after the booklet that is written last.
    EXPECT_EQ(settings().duplex, DMDUP_HORIZONTAL);
}

}  // namespace
