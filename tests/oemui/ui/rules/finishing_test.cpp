// What the finisher does together, and what gives way.
#include "rules/finishing/finishing.h"
#include "printer_rules.h"
#include "rules/excludable_options.h"

namespace {
// An exclamation mark in a combination means "anything but": the first line excludes any staple
// together with any bin other than Auto. Folding and the straight paper path appear in none of
// these lines, so whatever happens to them must come from the finishing rules in code.
constexpr char kFinisher[] = R"(
*Attribute: ZVPDLType "PDL_PS"
*Feature: AccessoryOutputBins { *Option: MultiFunctionFinisher }
*Feature: MediaType { *Role: MEDIA_TYPE *Option: PLAIN { *Id: 1 } *Option: CARDSTOCK { *Id: 2 } }
*Feature: PageOrder { *Role: PAGE_ORDER *Option: FrontToBack *Option: BackToFront }
*Feature: Stapling { *Option: None *Option: 1left *Option: 2left }
*Feature: StapleLocation { *Option: None *Option: 1left *Option: 2left }
*Feature: Punching { *Option: None *Option: Left }
*Feature: Folding { *Option: None *Option: HalfFold }
*Feature: OHTInterleave { *Option: Off *Option: Blank }
*Feature: Inserter { *PrinterWide: TRUE *Option: NotInstalled }
*Feature: OutputBin { *Option: Auto *Option: Upper *Option: Left_FaceUp_Large }
*Feature: ZVStraightPaperPath { *Option: False *Option: True }
*Feature: FaceControl { *Option: FaceDown *Option: FaceUp }
*InvalidCombination: (StapleLocation.!None, OutputBin.!Auto)
*InvalidCombination: (StapleLocation.!None, MediaType.CARDSTOCK)
*InvalidCombination: (Punching.!None, OutputBin.Upper)
*InvalidCombination: (OHTInterleave.!Off, Inserter.NotInstalled)
)";

class Finishing : public rules_tests::PrinterRules {
protected:
    // The text replaces what the base class set up, so it comes after it. The language is set to
    // PostScript to fit the ZVPDLType of the text.
    void SetUp() override {
        PrinterRules::SetUp();
        useText(kFinisher);
        sheet->workingSettings.pdl = kPostScript;
    }
    void chooseAndApply(const std::string& choice, Feature feature) {
        // Recorded before the choice, because settling needs to know what was excluded earlier.
        // After it come the finishing rules for the feature, then the exclusions, with the item
        // just chosen passed along as the one that stays.
        const auto before = excludableOptions(*sheet);
        choose({choice});
        applyFinishingChoice(*sheet, feature);
        settleExcluded(*sheet, before, sheet->options().find(feature));
    }
};

TEST_F(Finishing, WhatWasChosenLastStays) {
    choose({"ZVStraightPaperPath.True"});
    // No combination forbids this pair; the straight path gives way through applyFinishingChoice.
    chooseAndApply("StapleLocation.1left", Feature::Stapling);
    EXPECT_EQ(chosen("ZVStraightPaperPath"), "False");
    chooseAndApply("Punching.Left", Feature::Punching);
    EXPECT_EQ(chosen("StapleLocation"), "1left") << "they go together";
    // Upper conflicts with both: the staple allows only Auto, and the holes exclude Upper by name.
    // As the bin was chosen last, both drop to None.
    chooseAndApply("OutputBin.Upper", Feature::OutputBin);
    EXPECT_EQ(chosen("StapleLocation"), "None");
    EXPECT_EQ(chosen("Punching"), "None");
    // The same conflict the other way round: now the staple is the latest choice, so the bin
    // returns to Auto.
    chooseAndApply("StapleLocation.2left", Feature::Stapling);
    EXPECT_EQ(chosen("OutputBin"), "Auto");
    EXPECT_EQ(chosen("StapleLocation"), "2left");
    chooseAndApply("StapleLocation.None", Feature::Stapling);

    chooseAndApply("OutputBin.Left_FaceUp_Large", Feature::OutputBin);
    chooseAndApply("Folding.HalfFold", Feature::Folding);
    EXPECT_EQ(chosen("OutputBin"), "Auto") << "though nothing forbids that";
}

TEST_F(Finishing, OnlyWhatLacksItsUnitIsDropped) {
    // Inserter has NotInstalled as its only option, which rules out Blank sheets. The holes have
    // no such obstacle and must survive the clean-up.
    choose({"Punching.Left", "OHTInterleave.Blank"});
    dropWithoutUnit(*sheet);
    EXPECT_EQ(chosen("OHTInterleave"), "Off");
    EXPECT_EQ(chosen("Punching"), "Left");
}

TEST_F(Finishing, FoldsShutOutStaplesAndHolesButNothingLocksItself) {
    // Collects the free features in one string, so one comparison covers all three. Only "folds"
    // has no space after it, which is why the last expected text ends with one.
    const auto free = [&] {
        std::string names;
        if (isFinishingFree(*sheet, Feature::Stapling)) names += "staples ";
        if (isFinishingFree(*sheet, Feature::Punching)) names += "holes ";
        if (isFinishingFree(*sheet, Feature::Folding)) names += "folds";
        return names;
    };
    EXPECT_EQ(free(), "staples holes folds");
    choose({"Folding.HalfFold"});
    EXPECT_EQ(free(), "folds");
    // Set without the finishing rules, so a staple and a fold stand side by side. A feature in use
    // stays free even if the other one speaks against it; otherwise neither could be switched off
    // again. The holes aren't in use and remain locked.
    choose({"StapleLocation.1left"});  // as only a program can
    EXPECT_EQ(free(), "staples folds");
    choose({"Folding.None"});
    EXPECT_EQ(free(), "staples holes ");
}

TEST_F(Finishing, TheFirstPageLiesOnTopHoweverTheSheetsComeOut) {
    EXPECT_TRUE(isFaceFree(*sheet));
    // The bin dictates the face: FaceControl follows to FaceUp and can't be changed. Sheets lying
    // face up need the last page printed first, so the order becomes BackToFront.
    chooseAndApply("OutputBin.Left_FaceUp_Large", Feature::OutputBin);
    EXPECT_FALSE(isFaceFree(*sheet));
    EXPECT_EQ(chosen("FaceControl"), "FaceUp");
    EXPECT_EQ(chosen("PageOrder"), "BackToFront");
    chooseAndApply("OutputBin.Auto", Feature::OutputBin);
    EXPECT_TRUE(isFaceFree(*sheet));
    // With the bin at Auto the face is a free choice again, and the page order follows it.
    chooseAndApply("FaceControl.FaceDown", Feature::FaceControl);
    EXPECT_EQ(chosen("PageOrder"), "FrontToBack");
    // An order picked by hand must outlast choices that don't touch the face, such as punching.
    choose({"PageOrder.BackToFront"});
    chooseAndApply("Punching.Left", Feature::Punching);
    EXPECT_EQ(chosen("PageOrder"), "BackToFront") << "as somebody wished";
}
}  // namespace
