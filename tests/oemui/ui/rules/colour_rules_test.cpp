// What a choice of colours does to the others.
#include <algorithm>

#include "kernel/text.h"
#include "options/feature_tests.h"
#include "printer_rules.h"
#include "rules/colour/colour_choice.h"
#include "rules/colour/colour_matching.h"
#include "rules/colour/colour_settings.h"
#include "rules/document_options.h"

using testing::Each;
using testing::ElementsAre;
using testing::Pair;

namespace {
// Adds shortcuts for the colour tests to the sample printers of PrinterRules. The three options in
// colours() have to agree with each other, which is why they are compared together.
class ColourRules : public rules_tests::PrinterRules {
protected:
    // Gives every ink adjustment the same value, so that a single check with Each shows whether
    // they were all reset.
    void adjust(int by) { std::ranges::fill(settings().colourAdjustments, by); }
    /// The option of grayscale printing, of sepia, and of the colour itself.
    std::vector<std::string> colours() {
        return {chosen("ZVPrintInGrayScale"), chosen("ZVPrintInSepia"), chosen("ColorMode")};
    }
};

TEST_F(ColourRules, TheNewestOfGrayscaleSepiaAndColourStays) {
    useSample("photo.gpd");
    adjust(2);
    // Copies the adjustments from the settings into the options of the tree, where 2 becomes the
    // option named "2".
    storeInkAmounts(*sheet);
    EXPECT_EQ(chosen("ZVMagentaBrightness"), "2");
    EXPECT_TRUE(canAdjustColours(*sheet));

    // Grayscale sets its own option, turns sepia off and the colour mode to Mono. The ink
    // adjustments go back to 0 in the settings as well as in the tree, since there is no colour
    // left to adjust.
    chooseColour(*sheet, ColourChoice::Grayscale);
    EXPECT_THAT(colours(), ElementsAre("HighQuality", "Off", "Mono"));
    EXPECT_EQ(chosen("ZVColorOptions"), "Gray");
    EXPECT_EQ(chosen("ZVColorasGray"), "On");
    EXPECT_THAT(settings().colourAdjustments, Each(0));
    EXPECT_EQ(chosen("ZVMagentaBrightness"), "0");
    EXPECT_FALSE(canAdjustColours(*sheet));

    chooseColour(*sheet, ColourChoice::Sepia);
    EXPECT_EQ(colourChoice(*sheet), ColourChoice::Sepia);
    // Sepia is printed with coloured inks, so the mode returns to 24bpp although the picture has
    // one tone.
    EXPECT_THAT(colours(), ElementsAre("FALSE", "On", "24bpp"));
    EXPECT_FALSE(canAdjustColours(*sheet));

    // A way that was chosen before is taken again.
    choose({"ZVPrintInSepia.Off", "ZVPrintInGrayScale.PhotoCopy"});
    chooseColour(*sheet, ColourChoice::Grayscale);
    EXPECT_THAT(colours(), ElementsAre("PhotoCopy", "Off", "Mono"));
    chooseColour(*sheet, ColourChoice::Colour);
    EXPECT_THAT(colours(), ElementsAre("FALSE", "Off", "24bpp"));
    EXPECT_EQ(chosen("ZVColorOptions"), "Color");
}

TEST_F(ColourRules, AProgramsChoiceIsRecognisedByAnyOfItsItems) {
    // Reads the choice afresh from the options at each call; without that step the earlier answer
    // could be seen again.
    const auto read = [&] {
        readColourChoice(*sheet);
        return colourChoice(*sheet);
    };
    useSample("photo.gpd");
    // Set in the settings alone, while the option in the tree is off: the tree decides, so the
    // answer is Colour.
    settings().sepia = 1;
    EXPECT_EQ(read(), ColourChoice::Colour);
    choose({"ZVPrintInSepia.On"});
    EXPECT_EQ(read(), ColourChoice::Sepia);
    // Sepia is still on here, so both claims stand side by side, and Mono outweighs it.
    choose({"ColorMode.Mono"});
    EXPECT_EQ(read(), ColourChoice::Grayscale);
    // The opposite case: the mode says colour, but the grayscale option alone is enough.
    choose({"ColorMode.24bpp", "ZVPrintInSepia.Off", "ZVPrintInGrayScale.PhotoCopy"});
    EXPECT_EQ(read(), ColourChoice::Grayscale);
}

TEST_F(ColourRules, TheQualityGivesWayWhenItDoesntGoWithTheColours) {
    // Mono excludes groups 1 and 3, so from PQGroup_3 the only place to go is PQGroup_2. The
    // colour that was just chosen stays, and the quality moves.
    useText(R"(
*Feature: ColorMode { *Role: COLOR *Option: Mono { *Id: 1 } *Option: 24bpp { *Id: 2 } *DefaultOption: 24bpp }
*Feature: PrintQualityGroup { *Option: PQGroup_1 *Option: PQGroup_2 *Option: PQGroup_3 }
*InvalidCombination: (ColorMode.Mono, PrintQualityGroup.PQGroup_1|PQGroup_3))");
    choose({"PrintQualityGroup.PQGroup_3"});
    chooseColour(*sheet, ColourChoice::Grayscale);
    EXPECT_EQ(chosen("PrintQualityGroup"), "PQGroup_2");
}

TEST_F(ColourRules, GrayscaleIsASwitchOnSomePrinters) {
    for (const char* const printer : {"office_pcl.gpd", "wide.gpd"}) {
        useSample(printer);
        // Remembered instead of written out, because the printers do not name the options of this
        // feature alike: on is TRUE for one and Mono for the other.
        const std::string off = chosen("ZVPrintInGrayScale");
        chooseColour(*sheet, ColourChoice::Grayscale);
        EXPECT_THAT(chosen("ZVPrintInGrayScale"), testing::AnyOf("TRUE", "Mono")) << printer;
        EXPECT_EQ(chosen("ColorMode"), "Mono");
        chooseColour(*sheet, ColourChoice::Colour);
        EXPECT_EQ(chosen("ZVPrintInGrayScale"), off);
    }
}

TEST_F(ColourRules, BlackInkAloneNeedsItsPaper) {
    useSample("studio.gpd");
    // Both lambdas ask about the current sheet, so they can be called again after each change and
    // after another sample is loaded.
    const auto black = [&] { return isGrayscaleModePossible(*sheet, u"BlackOnly"); };
    const auto copy = [&] { return isGrayscaleModePossible(*sheet, u"PhotoCopy"); };
    EXPECT_TRUE(black() && copy());
    // Each of the next steps leaves a single obstacle in place: first the photo paper, then
    // borderless printing on plain paper, then two sides with neither of those.
    choose({"MediaType.PREMIUM_PHOTO"});
    EXPECT_FALSE(black() || copy());
    choose({"MediaType.PLAIN", "ZVBorderLessPhoto.TRUE"});
    EXPECT_FALSE(black() || copy());
    choose({"ZVBorderLessPhoto.FALSE"});
    settings().duplex = DMDUP_VERTICAL;
    EXPECT_FALSE(black() || copy());
    EXPECT_TRUE(isGrayscaleModePossible(*sheet, u"HighQuality"));
    // PhotoCopy is chosen while two-sided printing rules it out, so it must be replaced by
    // HighQuality, which was just shown to be possible.
    choose({"ZVPrintInGrayScale.PhotoCopy"});
    VReplaceBlackOnlyGrayscale(*sheet);
    EXPECT_EQ(chosen("ZVPrintInGrayScale"), "HighQuality");

    useSample("photo.gpd");
    settings().duplex = DMDUP_VERTICAL;
    // With the sides turned by hand, two-sided printing no longer stands in the way of black ink
    // alone.
    settings().manualTwoSided = 1;
    EXPECT_TRUE(black() && copy());
}

TEST_F(ColourRules, SomeQualitiesDecideWhetherThereAreColours) {
    useSample("photo.gpd");
    // This sample must be left as it is: the quality group does not decide, and the user still
    // sees the colour mode.
    VSetBppForPrintQualityGroup(*sheet);
    EXPECT_FALSE(options->item("ColorMode")->Flags & OPTIF_HIDE);
    // With this attribute the quality group decides. Mono is the first option and no default is
    // named, yet the mode must end at 24bpp and its item be hidden.
    useText(R"(*Attribute: ZVSetBPPForSelectedPQGroup "TRUE"
*Feature: PrintQualityGroup { *Option: PQGroup_1 *Option: PQGroup_2 }
*Feature: ColorMode { *Option: Mono *Option: 24bpp })");
    VSetBppForPrintQualityGroup(*sheet);
    EXPECT_EQ(chosen("ColorMode"), "24bpp");
    EXPECT_TRUE(options->item("ColorMode")->Flags & OPTIF_HIDE);
}

TEST_F(ColourRules, ColoursThatOthersMatchStayColours) {
    useSample("photo.gpd");
    // The automatic type is the one to watch: Adobe RGB leaves it alone, but colours managed by
    // the application turn it into PLAIN.
    choose({"MediaType.AUTOMATIC"});
    chooseColour(*sheet, ColourChoice::Sepia);
    choose({"ZVInputColorSpace.ADOBERGB"});
    followColourSpace(*sheet);
    EXPECT_EQ(colourChoice(*sheet), ColourChoice::Colour);
    EXPECT_FALSE(canChooseColour(*sheet, ColourChoice::Sepia));
    EXPECT_EQ(chosen("ZVImprava"), "OFF");
    EXPECT_EQ(chosen("MediaType"), "AUTOMATIC");

    // Grayscale goes with Adobe RGB, unlike sepia, so the colour space stays.
    chooseColour(*sheet, ColourChoice::Grayscale);
    EXPECT_EQ(chosen("ZVInputColorSpace"), "ADOBERGB");
    choose({"ZVInputColorSpace.MANAGEDBYAPPLN"});
    followColourSpace(*sheet);
    EXPECT_EQ(colourChoice(*sheet), ColourChoice::Colour);
    EXPECT_EQ(chosen("MediaType"), "PLAIN");
    // Grayscale does not go with colours managed by the application. The newer choice wins, and
    // the space falls back to HUELOOM.
    chooseColour(*sheet, ColourChoice::Grayscale);
    EXPECT_EQ(chosen("ZVInputColorSpace"), "HUELOOM");

    // What the administrator decided stays.
    writePrinterText(printer.get(), u"KFGLockData\\Printing", u"PrintColorAsGray", u"Lock");
    choose({"ZVInputColorSpace.MANAGEDBYAPPLN"});
    followColourSpace(*sheet);
    EXPECT_EQ(colourChoice(*sheet), ColourChoice::Grayscale);
    EXPECT_EQ(chosen("ZVInputColorSpace"), "HUELOOM");
}

TEST_F(ColourRules, TheSystemMatchesColoursAsTheSpaceAndTheIntentSay) {
    useSample("studio.gpd");
    // The matching is also written to the public DEVMODE, which the checks read through
    // publicPart.
    sheet->publicPart = sheet->core->pPublicDM;
    // Stores the matching first and then reads both options, so each call shows the effect of the
    // choices made just before it.
    const auto stored = [&] {
        storeColourMatching(*sheet);
        return std::pair(chosen("ICMMethod"), chosen("ICMIntent"));
    };
    VCollectDocumentOptions(*sheet);
    EXPECT_THAT(stored(), Pair("Device", "Contrast"));
    choose({"ZVInputColorSpace.ICM", "ZVIntent.RELCOLORIMETRIC"});
    EXPECT_THAT(stored(), Pair("System", "Colorimetric"));
    EXPECT_EQ(sheet->publicPart->dmICMMethod, DMICMMETHOD_SYSTEM);
    EXPECT_EQ(sheet->publicPart->dmICMIntent, DMICM_COLORIMETRIC);
    // sRGB needs no matching by the system, so the method becomes None. On the wide printer
    // further down, Adobe RGB does need it.
    choose({"ZVInputColorSpace.SRGB"});
    EXPECT_EQ(stored().first, "None");

    useSample("wide.gpd");
    VCollectDocumentOptions(*sheet);
    choose({"ZVInputColorSpace.ADOBERGB"});
    EXPECT_EQ(stored().first, "System");
}

TEST_F(ColourRules, WidePrintersImitateOthersAndLeaveColoursToPrograms) {
    useSample("wide.gpd");
    choose({"ZVInputColorSpace.PRINTEREMULATION"});
    followColourSpace(*sheet);
    EXPECT_EQ(chosen("ZVEmulatedPrinters"), "Breadth500");
    // The first round filled in Breadth500 because nothing was chosen yet; a printer picked by
    // hand must survive the second.
    choose({"ZVEmulatedPrinters.Breadth800"});
    followColourSpace(*sheet);
    EXPECT_EQ(chosen("ZVEmulatedPrinters"), "Breadth800");
    // Once the program manages the colours, the space becomes NONE and the emulated printer its
    // dummy option. Handing them back to the printer gives sRGB, not the emulation that was chosen
    // earlier.
    choose({"ZVColorMgmtOptions.ApplicationManagedColors"});
    followColourManager(*sheet);
    EXPECT_EQ(chosen("ZVInputColorSpace"), "NONE");
    EXPECT_EQ(chosen("ZVEmulatedPrinters"), "EmulatedPrinters_dummy_option");
    choose({"ZVColorMgmtOptions.PrinterManagedColors"});
    followColourManager(*sheet);
    EXPECT_EQ(chosen("ZVInputColorSpace"), "SRGB");

    useSample("wide_ps.gpd");
    choose({"ZVIntent.RELCOLORIMETRIC", "ZVCMYK.JAPAN", "ZVBlackPoint.On"});
    // Set together with the options above, so that the intent starts from a state in which the
    // black point applies. Relative colorimetric keeps it; saturation must clear it in the tree
    // and in the settings.
    settings().inputProfiles = settings().blackPoint = 1;
    followIntent(*sheet);
    EXPECT_EQ(chosen("ZVBlackPoint"), "On");
    choose({"ZVIntent.SATURATION"});
    followIntent(*sheet);
    EXPECT_EQ(chosen("ZVBlackPoint"), "Off");
    EXPECT_EQ(settings().blackPoint, 0);
}

TEST_F(ColourRules, TheDriverDescribesSettingsOfColoursInGroups) {
    // The leading options describe the setting and are not offered. From Group_0, Row_21 and
    // Screen_Detail_849 come the group text, help number 21, Detail as the usual choice and the
    // text &OK; a 0 keeps the text of the file. Counted without them, Smooth is 0 and Detail is 1.
    // The Broken feature has no such description and is left out of the list.
    useText(R"(
*Feature: ZVHueloom { *Option: Automatic "Automatic" *Option: Manual "Manual" }
*Feature: ZVHueloom_Text_Halftone "Halftone" {
  *Option: Group_0 *Option: Row_21 *Option: Screen_Detail_849 *Option: Smooth "Glatt" *Option: Detail "Genau" *DefaultOption: Detail }
*Feature: ZVHueloom_Photo_Halftone "Halftone" {
  *Option: Group_850 *Option: Row_22 *Option: Screen_Smooth_0 *Option: Smooth "Glatt" *Option: Detail "Genau" *DefaultOption: Detail }
*Feature: ZVHueloom_Text_Grays "Grays" {
  *Option: Group_0 *Option: Row_23 *Option: Gray_None_0 *Option: Black "Nur Schwarz" *Option: Four "4 Farben" *DefaultOption: Black }
*Feature: ZVHueloom_Text_Broken "Broken" { *Option: One "One" *Option: Two "Two" }
)");
    std::vector<std::string> read;
    // One line for each setting: group, text, chosen option, index of the usual one and help
    // number.
    for (const ColourSetting& each : colourSettings(*sheet))
        read.push_back(platform::toUtf8(each.groupText + u"/" + each.text + u": " +
                                        each.choices[static_cast<std::size_t>(each.chosen)]) +
                       " " + std::to_string(each.usual) + " " + std::to_string(each.help));
    EXPECT_THAT(read, ElementsAre("Text/&OK: Genau 1 21", "Text/Grays: Nur Schwarz 0 23",
                                  "&Cancel/Halftone: Genau 0 22"));

    // The photo halftone stands at Detail while its usual choice is Smooth. A single setting off
    // its usual value is enough to make the whole Manual.
    followColourSettings(*sheet);
    EXPECT_EQ(chosen("ZVHueloom"), "Manual");
    EXPECT_EQ(settings().automaticColour, 0);
    // Puts the settings back to their usual choices, so the photo halftone turns to Smooth.
    adjustColoursAutomatically(*sheet);
    EXPECT_EQ(chosen("ZVHueloom_Photo_Halftone"), "Smooth");
    EXPECT_EQ(chosen("ZVHueloom"), "Automatic");
    // Switches to Manual without moving the settings. As they are still the usual ones, following
    // them afterwards finds automatic colour again.
    adjustColoursByHand(*sheet);
    EXPECT_EQ(chosen("ZVHueloom"), "Manual");
    followColourSettings(*sheet);
    EXPECT_EQ(settings().automaticColour, 1);
}

TEST_F(ColourRules, OfficePrintersStartWithTheUsualColourSettings) {
    for (const char* const file : {"office_pcl.gpd", "office_ps.gpd"}) {
        useSample(file);
        const auto found = colourSettings(*sheet);
        // Guards the loop below, which would pass without checking anything if no settings were
        // found.
        EXPECT_EQ(found.size(), 10u);
        for (const ColourSetting& each : found)
            EXPECT_EQ(each.chosen, each.usual) << platform::toUtf8(each.feature);
    }
}
}  // namespace
