/*
 * Drives a ConstraintSet the way a settings page does: a test picks an option, lets the set react
 * through accept, then reads back the chosen options, the disabled flags of the items and the tip
 * texts. The rules come from a sample printer's XML or from XML written in the test, and they are
 * loaded before the printer is opened, because opening builds the set and restores it at once.
 * Message boxes are scripted: answers are queued before the choice, and the boxes shown are taken
 * afterwards. The last two tests need no printer; one works the tip signs beside controls, the
 * other reads constraint records directly.
 */
#include "rules/description/constraints.h"

#include "description.h"
#include "kernel/text.h"
#include "printer_data.h"
#include "testing/dialog_builder.h"
#include "testing/printers.h"
#include "windows/tip_sign.h"

using platform::PrinterOptions;
using testing::HasSubstr;

namespace {
// Keeps one printer, the UI context that points into it and the set that works on this context and
// the inherited xml. Each depends on the one before, so the order of the members matters:
// destruction runs backwards, and the set goes before the sheet and the sheet before the printer.
class Constraints : public rules_tests::Description {
protected:
    // One name stands for a pair of samples: "photo" loads the rules of photo.xml and the printer
    // of photo.gpd. The helper returns nothing because ASSERT_TRUE can only be used in a void
    // function.
    void open(const char* name) {
        const std::string file = name;
        ASSERT_TRUE(loadFile(platform::samplePrinter(file + ".xml")));
        open(PrinterOptions(platform::samplePrinter(file + ".gpd")));
    }
    void open(PrinterOptions opened) {
        // The options move to the heap first, since sheet.core is taken from the object that
        // stays. The set is then built on that sheet, and restore runs once before the first
        // choice.
        printer = std::make_unique<PrinterOptions>(std::move(opened));
        sheet.core = printer->block();
        set = std::make_unique<ConstraintSet>(sheet, xml);
        set->restore();
        // Never shown, as it lacks WS_VISIBLE; it only serves as the window that choose hands to
        // accept.
        owner = CreateWindowExW(0, u"Static", u"", WS_POPUP, 0, 0, 9, 9, nullptr, nullptr, nullptr, nullptr);
    }
    void TearDown() override {
        DestroyWindow(owner);
        // The set was built over xml, so it has to go before the base class closes the document.
        set.reset();
        Description::TearDown();
    }

    /// As a page does it. Whether the person accepted what follows.
    bool choose(const char* feature, const char* option) {
        // This alone changes just the option; the rules come into play with accept. Tests that
        // call printer->choose directly therefore make a choice the set hasn't reacted to yet.
        EXPECT_TRUE(printer->choose(feature, option)) << feature;
        return set->accept(owner);
    }
    // Dereferences the result of the search, so the feature must exist among the sheet's options.
    const OPTITEM& item(Feature feature) const { return *sheet.options().find(feature); }
    // Looks at the flag of the whole item. Single options carry a flag of their own,
    // OPTPF_DISABLED, which this doesn't see.
    bool isEnabled(Feature feature) const { return !(item(feature).Flags & OPTIF_DISABLED); }
    std::string tip(Feature feature) const { return platform::toUtf8(set->tipFor(item(feature))); }

    std::unique_ptr<PrinterOptions> printer;
    CZVUiContext sheet;
    std::unique_ptr<ConstraintSet> set;
    HWND owner = nullptr;
};

TEST_F(Constraints, AskBeforeTheyChangeAnotherOption) {
    open("photo");
    ASSERT_TRUE(choose("ZVPrintInGrayScale", "BlackOnly"));
    // One answer for each of the two attempts below at the same paper. Cancel makes accept return
    // false and leaves BlackOnly and the item's flag as they were; OK lets the rule through, which
    // disables the item.
    platform::testing::answerMessageBoxes({IDCANCEL, IDOK});
    EXPECT_FALSE(choose("MediaType", "PREMIUM_PHOTO"));
    EXPECT_EQ(printer->chosen("ZVPrintInGrayScale"), "BlackOnly");
    EXPECT_TRUE(isEnabled(Feature::PrintInGrayScale));

    EXPECT_TRUE(choose("MediaType", "PREMIUM_PHOTO"));
    EXPECT_FALSE(isEnabled(Feature::PrintInGrayScale));
    EXPECT_THAT(tip(Feature::PrintInGrayScale), HasSubstr("Black ink doesn't dry on photo paper."));
    // Both attempts must have asked, the refused one too, hence two boxes. Taking them also
    // empties the record, so the check at the end of the test sees only later boxes.
    const auto asked = platform::testing::takeMessageBoxes();
    ASSERT_EQ(asked.size(), 2u);
    EXPECT_EQ(asked[0].caption, u"Feature tip");
    EXPECT_NE(asked[0].text.find(u"Photo paper can't be printed with black ink alone."),
              std::u16string::npos);

    // Now nothing speaks against photo paper any more; other paper lifts it all.
    EXPECT_TRUE(printer->choose("ZVPrintInGrayScale", "HighQuality"));
    // From one photo paper to another with HighQuality chosen, no other option has to change, so
    // no question may appear. PLAIN then removes both the lock and its tip.
    EXPECT_TRUE(choose("MediaType", "ADVANCED_PHOTO"));
    EXPECT_TRUE(choose("MediaType", "PLAIN"));
    EXPECT_TRUE(isEnabled(Feature::PrintInGrayScale));
    EXPECT_EQ(tip(Feature::PrintInGrayScale), "");
    EXPECT_TRUE(platform::testing::takeMessageBoxes().empty());
}

TEST_F(Constraints, BoardsNeedMarginsButNoParticularOnes) {
    open("wide");
    // Option 3 of the margins feature and the Borderless item must be free or locked together. The
    // margins feature itself has to stay enabled either way, because a board excludes one of its
    // options and not the choice as a whole. Returns whether that option is free.
    const auto mayHaveNone = [&] {
        const bool option = !(optionAt(item(Feature::PrintWithMargins), 3)->Flags & OPTPF_DISABLED);
        EXPECT_EQ(isEnabled(Feature::Borderless), option);
        EXPECT_TRUE(isEnabled(Feature::PrintWithMargins));
        return option;
    };
    // Set on the printer directly, so the rules first meet this value when the paper changes.
    ASSERT_TRUE(printer->choose("ZVPrintWithMargins", "Clip"));
    EXPECT_TRUE(mayHaveNone());
    choose("MediaType", "RIGID_PHOTO");
    // Clip still leaves margins, so a board has no reason to replace it. Only NoMargins, tried
    // next, is forced to Standard.
    EXPECT_EQ(printer->chosen("ZVPrintWithMargins"), "Clip");
    choose("MediaType", "PLAIN");

    ASSERT_TRUE(printer->choose("ZVPrintWithMargins", "NoMargins"));
    choose("MediaType", "RIGID_PHOTO");
    EXPECT_EQ(printer->chosen("ZVPrintWithMargins"), "Standard");
    EXPECT_FALSE(mayHaveNone());
    EXPECT_THAT(tip(Feature::PrintWithMargins), HasSubstr("Boards are held at their edges"));
    // Leaving the board must free the option again and clear the tip, not merely stop forcing a
    // value.
    choose("MediaType", "GLOSSY_PHOTO");
    EXPECT_TRUE(mayHaveNone());
    EXPECT_EQ(tip(Feature::PrintWithMargins), "");
}

TEST_F(Constraints, SheetsAreFoldedOrStapledAndPunched) {
    open("office_ps");
    choose("StapleLocation", "2left");
    // Folding now has two separate reasons to be locked, the staple and the holes. The steps below
    // take them away one at a time.
    choose("Punching", "Left");
    EXPECT_FALSE(isEnabled(Feature::Folding));
    EXPECT_THAT(tip(Feature::Folding), HasSubstr("Sheets are either folded"));
    choose("StapleLocation", "None");
    // The staple is gone but Punching is still Left, so the lock must hold until the last reason
    // disappears.
    EXPECT_FALSE(isEnabled(Feature::Folding));
    choose("Punching", "None");
    ASSERT_TRUE(isEnabled(Feature::Folding));
    EXPECT_EQ(tip(Feature::Folding), "");

    choose("Folding", "Z_Fold");
    // The rule works the other way round too. Negating the "or" demands that both items are
    // disabled; one alone would not do.
    EXPECT_FALSE(isEnabled(Feature::Stapling) || isEnabled(Feature::Punching));
    choose("Folding", "None");
    EXPECT_TRUE(isEnabled(Feature::Stapling) && isEnabled(Feature::Punching));
}

TEST_F(Constraints, WhatWasForcedDoesntComeBackOverALaterChoice) {
    open("wide");
    ASSERT_TRUE(choose("PrintQuality", "Best"));
    ASSERT_TRUE(choose("ZVMorePasses", "Enabled"));
    // Normal forces ZVMorePasses from Enabled to Disabled and locks it. That forced value is what
    // must not reappear further down.
    choose("PrintQuality", "Normal");
    EXPECT_EQ(printer->chosen("ZVMorePasses"), "Disabled");
    EXPECT_FALSE(isEnabled(Feature::MorePasses));
    choose("PrintQuality", "Best");
    ASSERT_TRUE(choose("ZVMorePasses", "Enabled"));
    // The person has since enabled the passes again under Best. Undoing and reapplying the rules
    // must keep that later choice and not replay the earlier Disabled.
    set->release();
    set->restore();
    EXPECT_EQ(printer->chosen("ZVMorePasses"), "Enabled");
}

// Has just the features that the rules written below refer to; a test can append lines for more.
// Punching and Folding begin with None, and some tests expect that starting value without choosing
// it.
constexpr char kPrinter[] = R"(
*ModelName: "Test"
*Attribute: ZVConstraints "TRUE"
*Feature: MediaType { *Option: PHOTO_RAG "Rag" *Option: UserDefined1 "My rag" *Option: UserDefined2 "Mine"
  *Option: Film "Film" }
*Feature: ZVCovers { *Option: Other_Pages "Other pages" *Option: Back_Cover "Back cover" }
*Feature: Stapling { *Option: None "None" *Option: One "One" }
*Feature: Punching { *Option: None "None" *Option: Two "Two" }
*Feature: Folding { *Option: None "None" *Option: Half "Half" }
)";

TEST_F(Constraints, APaperOfOnesOwnCountsAsWhatItIsMadeOf) {
    // The first record disables Stapling for PHOTO_RAG and the second enables it for UserDefined2.
    // No record mentions UserDefined1, so whatever happens to it has to come from the paper it is
    // based on.
    ASSERT_TRUE(load(R"(<constraints><feature_constraints><feature_name>MediaType</feature_name>
        <constraint_rec><opt_name_list><opt_listitem>PHOTO_RAG</opt_listitem></opt_name_list>
         <ui_action>displaybubble</ui_action><constrained_features><constrained_feature name="Stapling">
         <action>disable</action></constrained_feature></constrained_features></constraint_rec>
        <constraint_rec><opt_name_list><opt_listitem>UserDefined2</opt_listitem></opt_name_list>
         <ui_action>displaybubble</ui_action><unconstrained_features><uc_feature name="Stapling">
         <action>enable</action></uc_feature></unconstrained_features></constraint_rec>
        </feature_constraints></constraints>)"));
    platform::addPrinter({});
    const Printer device(u"Test printer", PRINTER_ALL_ACCESS);
    // The printer's data describes one paper, Paper1, with the name "My rag". That is also the
    // display name of UserDefined1 in kPrinter, while UserDefined2 is called "Mine" and has no
    // entry here.
    constexpr WCHAR kList[] = u"PrinterDriverData\\PaperList",
                    kPaper[] = u"PrinterDriverData\\PaperList\\Paper1";
    ASSERT_TRUE(writePrinterNumber(device.get(), kList, u"PaperCount", 1));
    for (const auto& [name, text] : {std::pair{u"Name", u"My rag"}, std::pair{u"OriginalPaperId", u"4020"}})
        ASSERT_TRUE(writePrinterText(device.get(), kPaper, name, text));
    open(PrinterOptions::fromText(kPrinter));
    // Has to follow open, which points sheet.core at the new printer's block; a handle set earlier
    // would not be in that block.
    sheet.core->hPrinter = device.get();
    choose("MediaType", "UserDefined2");
    EXPECT_TRUE(isEnabled(Feature::Stapling));
    // Stapling is locked just as the PHOTO_RAG record demands, although the chosen option has
    // another name.
    choose("MediaType", "UserDefined1");
    EXPECT_FALSE(isEnabled(Feature::Stapling));

    // Nothing speaks of this one: only an undo goes back to what was before.
    ASSERT_TRUE(printer->choose("MediaType", "Film"));
    // Film was set without accept and no record names it, so Stapling is still locked from
    // UserDefined1. Release takes that back, and restore finds nothing to lock again.
    set->release();
    set->restore();
    EXPECT_TRUE(isEnabled(Feature::Stapling));
}

TEST_F(Constraints, FindWhatSomeDriversCallOtherwise) {
    // The rule speaks of ZVPrintInGrayScale and the value FALSE, while the printer below has
    // JCLZVPrintInGrayScale with Color and Mono. Both the feature and the value need translating
    // before the rule can apply.
    ASSERT_TRUE(load(R"(<constraints><feature_constraints><feature_name>MediaType</feature_name>
        <constraint_rec><opt_name_list><opt_listitem>Film</opt_listitem></opt_name_list>
         <ui_action>displaybubble</ui_action><constrained_features>
         <constrained_feature name="ZVPrintInGrayScale"><force_opt>FALSE</force_opt><action>disable</action>
         </constrained_feature></constrained_features></constraint_rec>
        </feature_constraints></constraints>)"));
    open(PrinterOptions::fromText(std::string(kPrinter) + R"(
*Attribute: ZVPDLType "PDL_PS"
*Feature: JCLZVPrintInGrayScale { *Option: Color "Off" *Option: Mono "On" })"));
    choose("JCLZVPrintInGrayScale", "Mono");
    choose("MediaType", "Film");
    // The forced FALSE arrives as Color, the option that stands for "Off" on this printer.
    EXPECT_EQ(printer->chosen("JCLZVPrintInGrayScale"), "Color");
    EXPECT_FALSE(isEnabled(Feature::PrintInGrayScale));
}

TEST_F(Constraints, AreAboutTheDocumentNotItsCovers) {
    ASSERT_TRUE(load(R"(<constraints><feature_constraints><feature_name>MediaType</feature_name>
        <constraint_rec><opt_name_list><opt_listitem>PHOTO_RAG</opt_listitem></opt_name_list>
         <ui_action>displaybubble</ui_action><constrained_features><constrained_feature name="Stapling">
         <force_opt>None</force_opt></constrained_feature></constrained_features></constraint_rec>
        </feature_constraints></constraints>)"));
    open(PrinterOptions::fromText(kPrinter));
    // Both settings are made before any choice, so that a paper picked under Back_Cover counts as
    // the cover's and not the document's.
    sheet.workingSettings.spoolingMode = kAllLayoutFunctions;
    sheet.workingSettings.useDifferentPaper = 1;
    choose("MediaType", "Film");
    choose("Stapling", "One");
    choose("ZVCovers", "Back_Cover");
    choose("MediaType", "PHOTO_RAG");
    // The paper was picked for the back cover, so the rule that forces Stapling to None stays
    // silent. Going back to Other_Pages makes the same rule take effect.
    EXPECT_EQ(printer->chosen("Stapling"), "One");
    choose("ZVCovers", "Other_Pages");
    EXPECT_EQ(printer->chosen("Stapling"), "None");
}

TEST_F(Constraints, LeaveAloneWhatFits) {
    // A constrained feature may list the options that are acceptable. Stapling is at One, which is
    // in the list, so neither the forced None nor the disabling is carried out.
    ASSERT_TRUE(load(R"(<constraints><feature_constraints><feature_name>MediaType</feature_name>
        <constraint_rec><opt_name_list><opt_listitem>Film</opt_listitem></opt_name_list>
         <ui_action>displaybubble</ui_action><constrained_features><constrained_feature name="Stapling">
         <opt_name_list><opt_listitem>One</opt_listitem></opt_name_list><force_opt>None</force_opt>
         <action>disable</action></constrained_feature></constrained_features></constraint_rec>
        </feature_constraints></constraints>)"));
    open(PrinterOptions::fromText(kPrinter));
    choose("Stapling", "One");
    choose("MediaType", "Film");
    EXPECT_EQ(printer->chosen("Stapling"), "One");
    EXPECT_TRUE(isEnabled(Feature::Stapling));
}

TEST_F(Constraints, ReachAsFarAsTheirConditionsAndEachOther) {
    // Wraps one option of one feature in a complete record. The effect is inserted as it stands
    // and must already be well-formed XML.
    const auto rule = [](const std::string& feature, const std::string& option, const std::string& effect) {
        return "<feature_constraints><feature_name>" + feature +
               "</feature_name><constraint_rec><opt_name_list>" + "<opt_listitem>" + option +
               "</opt_listitem></opt_name_list><ui_action>displaybubble</ui_action>" + effect +
               "</constraint_rec></feature_constraints>";
    };
    // Two rules form a chain: Stapling.One forces Punching.Two, and Punching.Two forces
    // Folding.Half, but the second only while MediaType is UserDefined1.
    ASSERT_TRUE(
        load("<constraints>" +
             rule("Stapling", "One",
                  "<constrained_features><constrained_feature name='Punching'>"
                  "<force_opt>Two</force_opt></constrained_feature></constrained_features>") +
             rule("Punching", "Two",
                  "<multilevel_constrained_features><multilevel_constrained_feature>"
                  "<mc_feature name='MediaType'><l><opt_listitem>UserDefined1</opt_listitem></l></mc_feature>"
                  "<constrained_feature name='Folding'><force_opt>Half</force_opt></constrained_feature>"
                  "</multilevel_constrained_feature></multilevel_constrained_features>") +
             "</constraints>"));
    open(PrinterOptions::fromText(kPrinter));
    choose("Stapling", "One");
    EXPECT_EQ(printer->chosen("Punching"), "Two");
    // The first link has worked, yet the paper isn't UserDefined1, so the chain ends at Punching.
    EXPECT_EQ(printer->chosen("Folding"), "None");
    choose("Stapling", "None");
    // Punching goes back to None so that the second run starts from Stapling again. With the paper
    // now matching, one choice must carry through Punching as far as Folding.
    choose("Punching", "None");
    choose("MediaType", "UserDefined1");
    choose("Stapling", "One");
    EXPECT_EQ(printer->chosen("Folding"), "Half");
}

TEST_F(Constraints, AMissingTextCostsItsLineNotTheQuestion) {
    ASSERT_TRUE(load(R"(<constraints><feature_constraints><feature_name>Stapling</feature_name>
        <constraint_rec><opt_name_list><opt_listitem>One</opt_listitem></opt_name_list>
         <ui_action>displaymsgbox</ui_action><constrained_features><constrained_feature name="Punching">
         <msgbox_str_id>999999</msgbox_str_id><force_opt>Two</force_opt></constrained_feature></constrained_features>
        </constraint_rec></feature_constraints></constraints>)"));
    open(PrinterOptions::fromText(kPrinter));
    // Though no text is found for the message number, the question is still put and its answer
    // still counts: one box appears, Cancel rejects the choice and Punching stays at None.
    platform::testing::answerMessageBoxes({IDCANCEL});
    EXPECT_FALSE(choose("Stapling", "One"));
    EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 1u);
    EXPECT_EQ(printer->chosen("Punching"), "None");
}

TEST_F(Constraints, ASignTellsWhyAndGoesWithItsPage) {
    const auto dialog = platform::testing::DialogBuilder(u"Page", 190, 80, WS_POPUP | WS_VISIBLE)
                            .button(u"Two", 7, 40, 10, 60)
                            .button(u"Three", 8, 40, 40, 60)
                            .build();
    const HWND page = CreateDialogIndirectParamW(nullptr, dialog.data(), nullptr, nullptr, 0);
    const HWND control = GetDlgItem(page, 7), other = GetDlgItem(page, 8);
    // A sign sits directly behind its control in the window order, so the next sibling is the
    // sign, or the following control if there is none. It is looked up anew on each call because
    // signs come and go.
    const auto sign = [&] { return GetWindow(control, GW_HWNDNEXT); };
    // An empty text must not create a sign; the next window is still the other button.
    showTipSign(control, u"", SignSide::Left, u"Tip");
    EXPECT_EQ(sign(), other);
    showTipSign(other, u"Both", SignSide::Left, u"Tip");
    // The same control gets its sign twice, on different sides, while the other button has one as
    // well. The later steps must then find the sign of this control with its own text.
    showTipSign(control, u"Because", SignSide::Right, u"Tip");
    showTipSign(control, u"Because", SignSide::Left, u"Tip");
    // Two answers for the two ways to open the tip: a mouse click, then the space bar while the
    // sign has the focus.
    platform::testing::answerMessageBoxes({IDOK, IDOK});
    ASSERT_TRUE(platform::testing::click(sign()));
    SetFocus(sign());
    platform::testing::press(VK_SPACE);
    const auto told = platform::testing::takeMessageBoxes();
    ASSERT_EQ(told.size(), 2u);
    EXPECT_EQ(told[1].text, u"Because");
    // Keeps the sign of the named control and removes the rest. The other button was created last,
    // so once its sign is gone no sibling follows it.
    removeOtherTipSigns(page, control);
    EXPECT_NE(sign(), other);
    EXPECT_FALSE(GetWindow(other, GW_HWNDNEXT));
    DestroyWindow(page);
}

TEST_F(Constraints, ADamagedRecordCostsItselfAndWhatFollowsIt) {
    const auto constraints = [&](const std::string& text) {
        EXPECT_TRUE(load(text));
        return readConstraints(xml.document());
    };
    // Holds two constrained features, but the first is empty and is dropped, which leaves one. The
    // message number "12a" isn't a number and is read as 0.
    const std::string good =
        "<constraint_rec><opt_name_list><opt_listitem>A</opt_listitem></opt_name_list>"
        "<ui_action/><constrained_features><constrained_feature/>"
        "<constrained_feature name='X'><msgbox_str_id>12a</msgbox_str_id></constrained_feature>"
        "</constrained_features></constraint_rec>";
    // Has no list of options, which makes the record unusable.
    const std::string bad = "<constraint_rec><ui_action>DisplayMsgBox</ui_action></constraint_rec>";
    const std::string head = "<constraints><feature_constraints><feature_name>F</feature_name>";
    const std::string tail = "</feature_constraints></constraints>";
    // Reading stops at the damaged record: of good, bad, good only the first survives. With the
    // bad one in front nothing is left, and the feature itself disappears from the result.
    const auto read = constraints(head + good + bad + good + tail);
    ASSERT_EQ(read.size(), 1u);
    ASSERT_EQ(read[0].records.size(), 1u);
    ASSERT_EQ(read[0].records[0].constrained.size(), 1u);
    EXPECT_EQ(read[0].records[0].constrained[0].message, 0);  // no text
    EXPECT_TRUE(constraints(head + bad + good + tail).empty());
    // Two constraints sections side by side give nothing at all, not the sum of both.
    EXPECT_TRUE(constraints(head + good + tail + head + good + tail).empty());
    EXPECT_TRUE(constraints("").empty());
}
}  // namespace
