#include "description.h"
#include "dialog_blocks.h"
#include "private_devmode.h"
#include "testing/printers.h"
#include "text.h"

using platform::PrinterOptions;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {
constexpr char kPrinter[] = R"(
*ModelName: "Test"
*Feature: MediaType { *Option: Plain "Plain" *Option: Film "Film" *Option: Photo "Photo" }
*Feature: Duplex { *Option: None "Off" *Option: Long "Long edge" { *Constraints: (MediaType.Film) } }
*Feature: Staple { *Option: Off "Off" *Option: One "One" *Option: Two "Two" }
*Feature: Colour { *Option: Yes "Yes" *Option: No "No" }
)";

class Macros : public rules_tests::Description {
protected:
    /// Runs "m" of these macros.
    void run(const std::string& macros) {
        ASSERT_TRUE(load("<macros>" + macros + "</macros>"));
        xml.runMacro(u"M", printer.block());
    }
    std::string state() {
        return printer.chosen("MediaType") + " " + printer.chosen("Duplex") + " " + printer.chosen("Staple") +
               " " + printer.chosen("Colour");
    }
    PrinterOptions printer = PrinterOptions::fromText(kPrinter);
};

TEST_F(Macros, CalledMacrosRunBehindTheBody) {
    run("<macro><name>m</name><call>later</call><select_option>Staple.One</select_option></macro>"
        "<macro><name>later</name>"
        "<switch><name>Staple</name><case><name>One</name><select_option>Colour.No</select_option></case></"
        "switch>"
        "</macro>");
    EXPECT_EQ(state(), "Plain None One No");
}

TEST_F(Macros, ASwitchWithoutMatchEndsTheBodyButNotItsCalls) {
    run("<macro><name>m</name>"
        "<switch><name>MediaType</name><case><name>Film</name><hide>Colour</hide></case></switch>"
        "<select_option>Staple.One</select_option><call>later</call></macro>"
        "<macro><name>later</name><select_option>Colour.No</select_option></macro>");
    EXPECT_EQ(state(), "Plain None Off No");
}

TEST_F(Macros, ACaseOfTheSwitchItselfComesBeforeNestedOnes) {
    run("<macro><name>m</name><switch><name>MediaType</name>"
        "<case><name>Film</name><switch><name>Colour</name>"
        "<case><name>Plain</name><hide>Colour</hide></case></switch></case>"
        "<case><name>Photo</name><name>PLAIN</name><select_option>Staple.Two</select_option></case>"
        "</switch></macro>");
    EXPECT_EQ(state(), "Plain None Two Yes");
}

TEST_F(Macros, ItemsAndOptionsAreChangedOnceAndTheCoreHearsOfIt) {
    platform::CoreUpdates updates;
    run("<macro><name>m</name><disable>Staple</disable><hide>Colour</hide><disable>Colour</disable></macro>");
    EXPECT_EQ(printer.item("Staple")->Flags & (OPTIF_DISABLED | OPTIF_CHANGED),
              OPTIF_DISABLED | OPTIF_CHANGED);
    EXPECT_EQ(printer.item("Colour")->Flags & (OPTIF_HIDE | OPTIF_DISABLED), OPTIF_HIDE);
    EXPECT_EQ(updates.take().size(), 2u);
    run("<macro><name>m</name><disable>Staple</disable><enable>Colour</enable><enable>Nothing</enable></"
        "macro>");
    EXPECT_EQ(printer.item("Colour")->Flags & (OPTIF_HIDE | OPTIF_DISABLED), 0u);
    EXPECT_EQ(updates.take().size(), 1u);
}

TEST_F(Macros, AnOptionInConflictCanBeChosenAndStaysMarked) {
    ASSERT_TRUE(printer.choose("MediaType", "Film"));
    ASSERT_TRUE(printer.conflicts("Duplex", "Long"));
    printer.item("Duplex")->pOptType->pOptParam[1].Flags |= OPTPF_HIDE;
    platform::CoreUpdates updates;
    run("<macro><name>m</name><select_option>Duplex.long</select_option></macro>");
    EXPECT_EQ(state(), "Film Long Off Yes");
    EXPECT_TRUE(printer.conflicts("Duplex", "Long"));
    EXPECT_FALSE(printer.item("Duplex")->pOptType->pOptParam[1].Flags & OPTPF_HIDE);
    EXPECT_FALSE(updates.take().back().marked);
}

TEST_F(Macros, WhatTheDriverLacksIsPassedOver) {
    run("<macro><name>m</name><select_option>Staple.Three</select_option><hide_option>Staple.Three</"
        "hide_option>"
        "<select_option>Staple</select_option><select_option>.</select_option><call>nobody</call>"
        "<select_option>Nothing.One</select_option><select_option>Colour.No</select_option></macro>");
    EXPECT_EQ(state(), "Plain None Off No");
}

TEST_F(Macros, LimitsAndMessagesAreLeftForThePage) {
    SizeLimits page{1, 2, 3, 4};
    xml.results.customSizeTarget = &page;
    xml.results.messages = {7, 8, 9};
    run("<macro><name>m</name><resource_id>501</resource_id><resource_id>502</resource_id>"
        "<option_name>max_width.900</option_name><option_name>INPUTBIN_MIN_LENGTH.-5</option_name></macro>");
    EXPECT_THAT(xml.results.messages, ElementsAre(501, 502, 9));
    EXPECT_EQ(xml.results.customSize.maxWidth, 900);
    EXPECT_EQ(page.maxWidth, 900);
    EXPECT_EQ(page.minWidth, 1);
    EXPECT_EQ(xml.results.inputBin.minLength, -5);

    run("<macro><name>m</name><resource_id>1</resource_id><resource_id>2</resource_id>"
        "<resource_id>3</resource_id><resource_id>4</resource_id><option_name>none.1</option_name></macro>");
    EXPECT_THAT(xml.results.messages, ElementsAre(1, 2, 3));
    EXPECT_EQ(page.maxWidth, 0);
    EXPECT_EQ(xml.results.customSize.maxWidth, 900);
}

TEST_F(Macros, MacrosThatCallEachOtherEnd) {
    std::string calls;
    for (int i = 0; i < 50; ++i) calls += "<call>m</call>";
    run("<macro><name>m</name><select_option>Staple.One</select_option>" + calls + "</macro>");
    EXPECT_EQ(printer.chosen("Staple"), "One");
    run("<macro><name>m</name><call>a</call></macro><macro><name>a</name><call>b</call></macro>"
        "<macro><name>b</name><call>c</call></macro><macro><name>c</name><call>d</call></macro>"
        "<macro><name>d</name><call>e</call></macro>"
        "<macro><name>e</name><select_option>Staple.Two</select_option><call>f</call></macro>"
        "<macro><name>f</name><select_option>Colour.No</select_option></macro>");
    EXPECT_EQ(state(), "Plain None Two Yes");  // the sixth still runs
}

// --- pop-ups

constexpr char kQuestion[] =
    "<macro><name>macro_POP_UP_q</name><title>9300</title><icon>MB_ICONWARNING</icon>"
    "<message_type>MB_OKCANCEL</message_type><string_id>9301:N</string_id><string_id>9303</string_id>"
    "<showpopup>TRUE</showpopup><select_option>Staple.One</select_option></macro>";

TEST_F(Macros, AQuestionIsAskedOnceAndItsAnswerStays) {
    platform::testing::answerMessageBoxes({IDCANCEL});
    run(std::string("<macro><name>m</name><call>MACRO_pop_up_q</call></macro>") + kQuestion);
    const auto asked = platform::testing::takeMessageBoxes();
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_EQ(asked[0].caption, u"Printing preferences");
    EXPECT_EQ(
        asked[0].text,
        u"Envelopes can't be taken from this tray. The paper source is now Tray 1.\nDo you want to print "
        u"like this?");
    EXPECT_EQ(asked[0].type, static_cast<UINT>(MB_ICONWARNING | MB_OKCANCEL));
    EXPECT_EQ(xml.popupResult, IDCANCEL);
    EXPECT_EQ(printer.chosen("Staple"), "One");

    // One that is never shown leaves the answer alone.
    xml.runMacro(u"unknown", printer.block());
    EXPECT_EQ(xml.popupResult, IDCANCEL);
}

TEST_F(Macros, ACaseMayAsk) {
    platform::testing::answerMessageBoxes({IDOK});
    run(std::string("<macro><name>m</name><switch><name>MediaType</name>"
                    "<case><name>Plain</name><call>macro_POP_UP_q</call></case></switch></macro>") +
        kQuestion);
    EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 1u);
    EXPECT_EQ(xml.popupResult, IDOK);
}

TEST_F(Macros, PopupsThatCallEachOtherAreShownOnceEach) {
    platform::testing::answerAllMessageBoxes(IDOK);
    run("<macro><name>m</name><call>macro_POP_UP_a</call></macro>"
        "<macro><name>macro_POP_UP_a</name><string_id>9301</string_id><showpopup>1</showpopup>"
        "<call>macro_POP_UP_b</call></macro>"
        "<macro><name>macro_POP_UP_b</name><string_id>9302</string_id><showpopup>1</showpopup>"
        "<call>macro_POP_UP_a</call><call>macro_POP_UP_b</call></macro>");
    EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 2u);
}

WarningBlock shownWarning;
int showWarning(HANDLE, WarningBlock block, HMODULE) {
    shownWarning = block;
    return block.okButton;
}

TEST_F(Macros, WarningsAreShownByTheLibraryOfJobDialogs) {
    platform::addPrinter({.driver = {.name = u"Test driver", .driverFile = u"C:\\drivers\\core.dll"}});
    const Printer opened(u"Test printer", PRINTER_ALL_ACCESS);
    ASSERT_TRUE(opened);
    printer.block()->hPrinter = opened.get();
    platform::addModule(u"doravik.DLL", {{kWarningDialog, reinterpret_cast<void*>(showWarning)}});
    const std::string warning =
        "<macro><name>m</name><call>macro_POP_UP_w</call></macro>"
        "<macro><name>macro_POP_UP_w</name><message_type>MB_YESNO</message_type>"
        "<message_type>MODAL_DLG</message_type><dialog_id>12</dialog_id><help_id>5</help_id>"
        "<checkbox_present>true</checkbox_present><string_id>9302:T</string_id>"
        "<butt1>1</butt1><butt2>9303</butt2><showpopup>TRUE</showpopup></macro>";
    run(warning);
    EXPECT_EQ(xml.popupResult, 1);
    EXPECT_EQ(shownWarning.kind, 1);
    EXPECT_EQ(shownWarning.buttonStyle, MB_YESNO);
    EXPECT_EQ(shownWarning.hasCheckBox, 1);
    EXPECT_EQ(shownWarning.cancelButton, 9303);
    EXPECT_TRUE(textIn(shownWarning.message).ends_with(u"photo paper only.\t"));
    EXPECT_TRUE(textIn(shownWarning.textLibrary).ends_with(u"tamsel.DLL"));
    EXPECT_EQ(platform::moduleUse(u"doravik.DLL").references, 0);

    // Newer systems show it in the user's session, from the library that stays.
    platform::useSystem({.majorVersion = 6});
    run(warning);
    EXPECT_EQ(platform::moduleUse(u"doravik.DLL").references, 1);
}

// --- the sample printers: what a choice leads to

struct Choice {
    const char* printer;
    const char* rules;
    std::vector<std::pair<const char*, const char*>> before;  // the last one is the choice
    std::vector<std::pair<const char*, const char*>> after;
    std::u16string told;
};
void PrintTo(const Choice& choice, std::ostream* out) {
    *out << choice.printer << ": " << choice.before.back().first << "." << choice.before.back().second;
}
class Samples : public rules_tests::Description, public testing::WithParamInterface<Choice> {};

TEST_P(Samples, AChoiceTakesOthersAlong) {
    const Choice& choice = GetParam();
    PrinterOptions printer(platform::samplePrinter(choice.printer));
    ASSERT_TRUE(loadFile(platform::samplePrinter(choice.rules)));
    platform::testing::answerAllMessageBoxes(IDOK);
    for (const auto& [feature, option] : choice.before)
        ASSERT_TRUE(printer.choose(feature, option)) << feature;
    const std::string changed = choice.before.back().first;
    xml.runNodeMacros(std::u16string(changed.begin(), changed.end()), printer.block());
    for (const auto& [feature, option] : choice.after) EXPECT_EQ(printer.chosen(feature), option) << feature;
    std::u16string told;
    for (const auto& box : platform::testing::takeMessageBoxes()) told += box.text;
    EXPECT_EQ(told, choice.told);
}

INSTANTIATE_TEST_SUITE_P(
    AllPrinters, Samples,
    testing::Values(
        Choice{
            "office_pcl.gpd",
            "office_pcl.xml",
            {{"Stapling", "1left"}, {"Punching", "Left"}, {"InputBin", "Tray3"}, {"MediaType", "ENVELOPE"}},
            {{"Stapling", "None"}, {"Punching", "None"}, {"InputBin", "Tray1"}},
            u"Envelopes can't be taken from this tray. The paper source is now Tray 1."},
        Choice{"office_pcl.gpd",
               "office_pcl.xml",
               {{"Thriftmode", "ON"}, {"PrintQualityGroup", "PQGroup_3"}},
               {{"Thriftmode", "OFF"}, {"Resolution", "1200dpi"}},
               {}},
        Choice{"office_ps.gpd",
               "office_ps.xml",
               {{"OutputBin", "Left"}, {"StapleLocation", "2left"}},
               {{"StapleLocation", "2left"}, {"OutputBin", "Stapler"}},
               u"Stapled sheets go to the stapler bin."},
        Choice{"photo.gpd",
               "photo.xml",
               {{"PrintQuality", "FastDraft"}, {"MediaType", "PREMIUM_PHOTO"}},
               {{"PrintQuality", "Normal"}},
               {}},
        Choice{"wide.gpd",
               "wide.xml",
               {{"InputBin", "Roll1"},
                {"ZVSaveRollPaper", "TRUE"},
                {"ZVNKLGlossEnhancer", "WholePage"},
                {"MediaType", "RIGID_PHOTO"}},
               {{"InputBin", "Sheet"}, {"ZVSaveRollPaper", "FALSE"}, {"ZVNKLGlossEnhancer", "Off"}},
               {}}));

// A rule that leaves the printer in conflict with itself would be none.
TEST_F(Macros, NoSampleRuleEndsInAConflictOfItsOwnFeatures) {
    for (const auto& [file, rules] : {std::pair("office_pcl.gpd", "office_pcl.xml"),
                                      {"photo.gpd", "photo.xml"},
                                      {"studio.gpd", "studio.xml"},
                                      {"wide.gpd", "wide.xml"}}) {
        ASSERT_TRUE(loadFile(platform::samplePrinter(rules)));
        platform::testing::answerAllMessageBoxes(IDOK);
        for (const XmlNode& feature : xml.features.all()) {
            PrinterOptions options{platform::samplePrinter(file)};
            const OptionItems items(options.block());
            const std::u16string name = feature.childText(u"name");
            if (!items.find(name)) continue;  // an attribute, which nobody chooses
            for (const std::u16string& keyword : items.keywords(name)) {
                PrinterOptions fresh{platform::samplePrinter(file)};
                ChangeableItems all(fresh.block());
                ASSERT_TRUE(all.select(name, keyword));
                const bool before = all.hasConflict();
                xml.runNodeMacros(name, fresh.block());
                EXPECT_TRUE(before || !all.hasConflict())
                    << file << " " << testing::PrintToString(name) << testing::PrintToString(keyword);
            }
        }
        platform::testing::takeMessageBoxes();
    }
}

// --- scans

TEST_F(Macros, AScanTranslatesTheQualityWithoutTouchingAnOption) {
    ASSERT_TRUE(loadFile(platform::samplePrinter("photo.xml")));
    platform::CoreUpdates updates;
    xml.scan.unmapText = u"Draft";
    EXPECT_TRUE(xml.scanFeatureMacros(xml.events, u"kfginstalltime"));
    EXPECT_EQ(xml.scan.selectedGroup, 2);
    EXPECT_EQ(xml.scan.printQuality, u"PQGroup_3");
    xml.scan.mapText = u"PQGroup_1";
    EXPECT_TRUE(xml.scanFeatureMacros(xml.events, u"KFGUpgradeTime"));
    EXPECT_EQ(xml.scan.unmapText, u"Best");
    EXPECT_THAT(updates.take(), IsEmpty());
    EXPECT_FALSE(xml.scanFeatureMacros(xml.events, u"Nothing"));
}

constexpr char kFeatureOfM[] =
    "<features><feature><name>F</name><macro_name>m</macro_name></feature></features>";

TEST_F(Macros, AScanKeepsWithinItsGroups) {
    ASSERT_TRUE(load(std::string(kFeatureOfM) +
                     "<macros><macro><name>m</name><hide_option>PrintQualityGroup.PQGroup_6</hide_option>"
                     "<hide_option>PrintQualityGroup.PQGroup_7</hide_option>"
                     "<hide_option>PrintQualityGroup.PQGroup_0</hide_option>"
                     "<select_option>PrintQualityGroup.PQGroup_9999999999</select_option>"
                     "<disable>ZVTurboMode</disable><call>m</call><call>m</call></macro></macros>"));
    EXPECT_TRUE(xml.scanFeatureMacros(xml.features, u"F"));
    EXPECT_THAT(xml.scan.groupHidden, ElementsAre(false, false, false, false, false, true));
    EXPECT_EQ(xml.scan.selectedGroup, 0);
    EXPECT_EQ(xml.scan.turboMode, ScanState::Disabled);
}

TEST_F(Macros, AScanReadsACaseOnlyAsFarAsItGoes) {
    ASSERT_TRUE(load(std::string(kFeatureOfM) +
                     "<macros><macro><name>m</name><switch><name>MediaType</name>"
                     "<case><name>A</name><select_option>PrintQuality.Best</select_option>"
                     "<switch><name>MediaType</name><case_default><select_option>Resolution.1</select_option>"
                     "</case_default></switch></case>"
                     "<case_default><select_option>PrintQuality.Draft</select_option><name>end</name>"
                     "<select_option>Resolution.2</select_option></case_default></switch></macro></macros>"));
    for (const auto& [medium, quality] : {std::pair{u"A", u"Best"}, std::pair{u"B", u"Draft"}}) {
        xml.scan.mediaType = medium;
        EXPECT_TRUE(xml.scanFeatureMacros(xml.features, u"F"));
        EXPECT_EQ(xml.scan.printQuality, quality);
        EXPECT_EQ(xml.scan.resolution, u"");
    }
}
}  // namespace
