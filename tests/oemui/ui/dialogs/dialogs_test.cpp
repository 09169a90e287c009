// The dialogs behind the pages' buttons, as a person uses them: what is chosen there reaches the printer.
#include <commctrl.h>
#include <fstream>

#include "../rules/printer_rules.h"
#include "dialogs/custom_paper_dialog.h"
#include "dialogs/custom_print_quality_dialog.h"
#include "dialogs/image_enhancement_dialog.h"
#include "dialogs/margins_dialog.h"
#include "dialogs/tree_view_slider_dialog.h"
#include "resources/option_dialogs.h"
#include "rules/description/feature_xml.h"
#include "rules/paper/page_exceptions.h"
#include "settings/user_forms.h"
#include "string_table.h"
#include "testing/installed_machine.h"
#include "testing/windows.h"

using platform::testing::click;
using platform::testing::press;

namespace {
// No feature here names a default, and the tests start from the first option of each, such as
// "Fast False Disabled " for the three qualities.
constexpr char kWide[] = R"(
*Feature: ZVPrintWithMargins { *Option: Standard *Option: OversizePaper *Option: Clip *Option: NoMargins }
*Feature: ZVLayoutType { *Option: Standard *Option: Oversize *Option: Clip }
*Feature: ZVMarginType { *Option: Normal *Option: Extended *Option: Small }
*Feature: ZVBorderless { *Option: Automatic *Option: Manual }
*Feature: MediaType { *Role: MEDIA_TYPE *Option: Plain { *Id: 1 } *Option: Glossy { *Id: 2 } }
*Feature: PrintQuality { *Option: Fast *Option: Best }
*Feature: PrintQualityGroup "Level" { *Option: PQGroup_1 "Fast" *Option: PQGroup_2 "Best" }
*Feature: ZVMaximumDetail { *Option: False *Option: True }
*Feature: ZVMorePasses { *Option: Disabled *Option: Enabled }
*Feature: ZVNKLGlossEnhancer { *Option: Off "Off" *Option: WholePage "Whole page" }
*Feature: Resolution { *Role: RESOLUTION *Option: 600dpi "600 dots" { *Dpi: 600 } }
)";
// The dialog offers the levels of PrintQualityGroup, and the macro turns them into options of
// PrintQuality: PQGroup_2 selects Best. The two groups at the end name Glossy as the paper for the
// gloss enhancer and for more passes.
constexpr char kQualities[] = R"(<device><software><component><name>telro</name><helper>
<features><feature><name>PrintQualityGroup</name><macro_name>level</macro_name></feature></features>
<macros><macro><name>level</name><switch><name>PrintQualityGroup</name>
 <case><name>PQGroup_1</name><select_option>PrintQuality.Fast</select_option></case>
 <case><name>PQGroup_2</name><select_option>PrintQuality.Best</select_option></case></switch></macro></macros>
<groups><group><groupname>ZVGlossEnhancerMediaGroup</groupname><list><about>x</about><item>Glossy</item></list></group>
 <group><groupname>ZVMorePassesMediaGroup</groupname><list><about>x</about><item>Glossy</item></list></group></groups>
</helper></component></software></device>)";

// Runs the dialogs with their real templates, taken from the driver's library, and reads the
// result from the printer's options instead of from the controls.
class OptionDialogs : public rules_tests::PrinterRules {
protected:
    void SetUp() override {
        PrinterRules::SetUp();
        // The library is loaded by its path on the test's machine, so it has to be copied there
        // first.
        std::filesystem::copy_file(platform::driverDisk() / "brenzat.dll",
                                   platform::hostPath(u"C:\\brenzat.dll"));
        // Loaded as data: its resources can be used, but none of its code is run.
        templates = Library(LoadLibraryExW(u"C:\\brenzat.dll", nullptr, LOAD_LIBRARY_AS_DATAFILE));
        ASSERT_TRUE(templates);
    }
    void TearDown() override {
        // The description and the library are let go before the base class clears up, in the
        // reverse order of SetUp.
        description.close();
        templates.reset();
        PrinterRules::TearDown();
    }
    // To be called before a dialog is made, as the dialogs are built on the sheet that gets its
    // features and its templates here.
    void open(const std::string& features) {
        useText(features);
        sheet->module = templates.get();
    }
    template <class AnyDialog, class Act>
    bool use(AnyDialog& dialog, Act act) {
        // The action is registered first because open() returns only after the dialog is closed.
        // The tests rely on its result: true when the choices are kept, false when they are
        // dropped.
        platform::testing::whenDialogOpens([](HWND) { return true; }, act);
        return dialog.open(nullptr);
    }
    std::string all(std::initializer_list<const char*> features) {
        std::string options;
        // A space follows every option, the last one too, which is why the expected texts end in
        // one.
        for (const char* feature : features) options += chosen(feature) + ' ';
        return options;
    }
    Library templates;
    CZVFeatureXml description;
};

TEST_F(OptionDialogs, MarginsAreChosenByKeyboardAndPutBackByCancel) {
    open(kWide);
    const auto margins = [&] {
        return all({"ZVPrintWithMargins", "ZVLayoutType", "ZVMarginType", "ZVBorderless"});
    };
    CZVMarginsDlg dialog(*sheet);
    EXPECT_TRUE(use(dialog, [](HWND) {
        // Each Tab goes to another group and each Down to its next option: the layout goes from
        // Standard to Oversize and the margin from Normal to Extended. Return then closes the
        // dialog as OK does.
        for (const int key : {VK_TAB, VK_DOWN, VK_TAB, VK_DOWN, VK_RETURN}) press(key);
    }));
    EXPECT_EQ(margins(), "OversizePaper Oversize Extended Automatic ");
    EXPECT_FALSE(use(dialog, [&](HWND window) {
        press(VK_RIGHT);
        EXPECT_FALSE(click(window, IDC_RB_CLIP)) << "there is nothing to clip";
        click(window, IDC_RB_MANUALLY_PRINTER);
        // The choices reach the options at once, before OK. ZVLayoutType still says Oversize
        // although the page is now printed without margins.
        EXPECT_EQ(margins(), "NoMargins Oversize Extended Manual ");
        press(VK_ESCAPE);
    }));
    // Escape has to put back all that was written while the dialog was open: NoMargins and Manual
    // are gone again.
    EXPECT_EQ(margins(), "OversizePaper Oversize Extended Automatic ");
    EXPECT_TRUE(use(dialog, [&](HWND window) {
        // Borderless and back again: ZVPrintWithMargins alone has lost the layout by then, so
        // OversizePaper must come from ZVLayoutType, which kept Oversize.
        click(window, IDC_RB_BORDERLESS);
        click(window, IDC_RB_PRINTMARGINS);
        click(window, IDOK);
    }));
    EXPECT_EQ(margins(), "OversizePaper Oversize Extended Automatic ") << "the layout is remembered";
}

TEST_F(OptionDialogs, PhotoSettingsAreAutomaticOrTheSliders) {
    // The contrast has Off and On in front of its three strengths. The slider moves among the
    // strengths, and the default puts it on Low.
    open(
        R"(*Feature: ZVContrast { *Option: Off *Option: On *Option: Low *Option: Medium *Option: High *DefaultOption: Low }
            *Feature: ZVRedEyeReduction { *Option: Off *Option: On })");
    CZVImageEnhancementDlg dialog(*sheet);
    EXPECT_TRUE(use(dialog, [&](HWND window) {
        // The features above have nothing for this control, so it is hidden and not just disabled.
        EXPECT_FALSE(IsWindowVisible(GetDlgItem(window, IDC_SMOOTHING)));
        click(window, IDC_ONREDEYE);
        SetFocus(GetDlgItem(window, IDC_SLIDER_CONTRAST));
        // One step to the right, from Low to Medium.
        press(VK_RIGHT);
        EXPECT_EQ(chosen("ZVContrast"), "Medium");
        click(window, IDC_CONTRAST_AUTO);
        EXPECT_EQ(chosen("ZVContrast"), "Off");
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(window, IDC_SLIDER_CONTRAST)));
        // The second click takes the automatic choice back. The slider kept its place meanwhile,
        // so the contrast is Medium again and not the default Low.
        click(window, IDC_CONTRAST_AUTO);
        click(window, IDOK);
    }));
    EXPECT_EQ(all({"ZVContrast", "ZVRedEyeReduction"}), "Medium On ");
}

TEST_F(OptionDialogs, ASliderEndsBeforeWhatOnlyLeadsToHelp) {
    open(R"(*PostScript: TRUE
*Attribute: ZVPDLType "PDL_PS"
*Feature: JCLZVDryTime "Drying time" { *Option: 0 "Short" *Option: 5 "Long" *Option: HelpIndex "HelpIndex 5123" })");
    CZVTreeViewSliderDlg dialog(*sheet, Feature::DryTime);
    EXPECT_TRUE(use(dialog, [](HWND window) {
        EXPECT_EQ(platform::testing::textOf(window, IDC_STA_MORE), u"Long");
        // End goes to the last place of the slider. If the third option counted as a place, it
        // would be chosen here instead of 5, and the label above would not read Long.
        press(VK_END);
        press(VK_RETURN);
    }));
    EXPECT_EQ(chosen("JCLZVDryTime"), "5");
}

TEST_F(OptionDialogs, BestQualityOnGlossyPaperOffersAndForcesMore) {
    open(kWide);
    std::ofstream(platform::hostPath(u"C:\\rules.xml")) << kQualities;
    ASSERT_TRUE(description.open(u"C:\\rules.xml") && description.load());
    sheet->description = &description;
    const auto qualities = [&] { return all({"PrintQuality", "ZVMaximumDetail", "ZVMorePasses"}); };
    const auto enabled = [](HWND window, int control) {
        return IsWindowEnabled(GetDlgItem(window, control)) != FALSE;
    };
    // Both extras are meant for glossy paper. It is chosen before the dialog opens, so that the
    // quality level alone decides in there whether they are enabled.
    choose({"MediaType.Glossy"});
    CZVCustomPrintQualityDlg dialog(*sheet);
    EXPECT_FALSE(use(dialog, [&](HWND window) {
        EXPECT_EQ(platform::testing::textOf(window, IDC_PQ_STATIC_RENDER_DPI), u"Render dpi: 600 dots");
        // Fast is still chosen, so even the right paper doesn't offer them.
        EXPECT_FALSE(enabled(window, IDC_PQ_CBO_GLOSS_ENHANCER) || enabled(window, IDC_PQ_CHECK_MORE_PASSES));
        platform::testing::chooseEntry(window, IDC_PQ_CBO_QUALITY_LEVEL, u"Best");
        EXPECT_TRUE(enabled(window, IDC_PQ_CBO_GLOSS_ENHANCER) && enabled(window, IDC_PQ_CHECK_MORE_PASSES));
        // Maximum detail brings more passes with it: the box is switched on and then locked, so
        // that nobody can take it back while the detail is chosen.
        click(window, IDC_PQ_CHECK_MAX_DETAIL);
        EXPECT_FALSE(enabled(window, IDC_PQ_CHECK_MORE_PASSES));
        EXPECT_EQ(qualities(), "Best True Enabled ");
        click(window, IDCANCEL);
    }));
    // Cancel puts back all three, also the passes that the dialog itself had switched on.
    EXPECT_EQ(qualities(), "Fast False Disabled ");
    EXPECT_TRUE(use(dialog, [](HWND window) {
        platform::testing::chooseEntry(window, IDC_PQ_CBO_QUALITY_LEVEL, u"Best");
        // Unlike Cancel, closing the window keeps the choices, so use() answers true and Best
        // stays.
        SendMessageW(window, WM_CLOSE, 0, 0);  // the cross in the corner
    }));
    EXPECT_EQ(qualities(), "Best False Disabled ");
}
TEST_F(OptionDialogs, PageExceptionsAreEditedByTheDriversLibrary) {
    platform::testing::useInstalledMachine();
    // The base class's printer is replaced by an installed one, because the exceptions are edited
    // by the library that comes with that printer.
    printer = Printer(u"Quorvane Officeline C640 PS", PRINTER_ALL_ACCESS);
    useSample("office_ps.gpd");
    const auto states = [&] {
        std::string all;
        // One sign for each exception: a star when it is in use, a plus when it is possible, a
        // minus when it is not possible. What is in use but not possible shows as a minus.
        for (const PageException& each : pageExceptions(*sheet))
            all += each.possible ? each.inUse ? '*' : '+' : '-';
        return all;
    };
    EXPECT_EQ(states(), "++++");
    const auto edit = [&](int button) {
        // Copies what it uses, and is registered first because editPageExceptions returns only
        // when the window is closed. Both runs make the same entries, so the button alone makes
        // the difference.
        platform::testing::whenDialogOpens(u"Exceptions for single pages", [=](HWND window) {
            SetDlgItemTextW(window, 1006, u"2,5-7");
            click(window, 1001);
            click(window, 1005);
            click(window, button);
        });
        return editPageExceptions(*sheet, nullptr, nullptr, kChapterPages);
    };
    EXPECT_FALSE(edit(IDCANCEL));
    EXPECT_EQ(states(), "++++");
    EXPECT_TRUE(edit(IDOK));
    EXPECT_EQ(states(), "*++*");
    EXPECT_EQ(textIn(settings().pageExceptions.text), u"2,5-7");

    // The changes from here on add up. With this code only the first exception stays possible.
    settings().pagesPerSheetCode = 2;
    EXPECT_EQ(states(), "*---");
    settings().booklet = 1;
    // The fourth is back with its star: it was not possible for a while, but its setting was never
    // cleared.
    EXPECT_EQ(states(), "*--*");
    settings().manualTwoSided = 1;
    // The booklet is still on, but turning the sheets by hand takes the fourth away again.
    EXPECT_EQ(states(), "*---");
}

TEST_F(OptionDialogs, OwnSizesAreSavedChangedAndDeletedForAllPrograms) {
    // The sizes are in thousandths of a millimetre: 210000 is 210 mm, which the dialog shows as
    // 210.00.
    open(R"(*Attribute: ZVCustomBorderless "TRUE"
*Feature: PaperSize { *Role: PAPER_SIZE *Option: A4 "A4" { *Id: 9 *Size: 210000 297000 } })");
    // The sheet keeps a pointer to this list, so it has to live as long as the dialogs do.
    const PaperListCache papers = lists();
    sheet->papers = &papers;
    settings().metric = 1;
    const auto saved = [&] {
        const auto form = findForm(printer.get(), u"Card");
        // A form that doesn't exist gives a pair of zeros, which is how the test later sees that
        // it was deleted.
        return form ? std::pair(form->size.cx, form->size.cy) : std::pair<LONG, LONG>();
    };
    const auto fill = [](HWND window, int id, const WCHAR* text) {
        click(window, id);
        // Selects what the field holds, so that the typing replaces it instead of adding to it.
        press('A', {.control = true});
        platform::testing::type(text);
    };
    CZVCustomPaperDlg dialog(*sheet);
    EXPECT_TRUE(use(dialog, [&](HWND window) {
        EXPECT_EQ(platform::testing::textOf(window, IDC_TXT_WIDTH), u"210.00");
        EXPECT_FALSE(click(window, IDOK)) << "it has no name yet";
        fill(window, IDC_TXT_PAPER_NAME, u"A4");
        EXPECT_FALSE(click(window, IDOK)) << "the system's own stay as they are";
        fill(window, IDC_TXT_PAPER_NAME, u"A4 - oversize");
        EXPECT_FALSE(click(window, IDOK)) << "it would be saved as A4";
        fill(window, IDC_TXT_PAPER_NAME, u"Card");
        click(window, IDC_RB_INCHES);
        EXPECT_FALSE(IsDlgButtonChecked(window, IDC_RB_MILLIMETERS));
        fill(window, IDC_TXT_WIDTH, u"4,35");  // as many people write it
        fill(window, IDC_TXT_LENGTH, u"6");
        click(window, IDC_CHK_BORDERLESS);
        press(VK_RETURN);
    }));
    // 4.35 inches times 25400 are 110490 and 6 inches are 152400. The comma was taken as a decimal
    // point although the dialog is in English.
    EXPECT_EQ(saved(), std::pair(LONG{110490}, LONG{152400}));
    EXPECT_TRUE(isBorderlessForm(u"Card"));
    // A companion of the saved size, 10 mm larger each way. It is made here to see that it is
    // deleted together with Card.
    ASSERT_TRUE(saveUserForm(printer.get(), u"Card - oversize", {120490, 162400}, true));
    EXPECT_TRUE(use(dialog, [&](HWND window) {
        // The small letter is meant: the name finds Card all the same. With the same size, now in
        // millimetres, the button offers to delete instead of to save.
        fill(window, IDC_TXT_PAPER_NAME, u"card");
        fill(window, IDC_TXT_WIDTH, u"110.49");
        fill(window, IDC_TXT_LENGTH, u"152.40");
        click(window, IDC_CHK_BORDERLESS);
        EXPECT_EQ(platform::testing::textOf(window, IDC_BTN_SAVE), u"&Delete");
        // Deleting asks first, so the answer must be ready before the click.
        platform::testing::answerMessageBoxes({IDOK});
        click(window, IDC_BTN_SAVE);
        click(window, IDOK);  // doesn't save it again
    }));
    EXPECT_EQ(saved(), std::pair(LONG{0}, LONG{0}));
    EXPECT_FALSE(isBorderlessForm(u"Card"));
    EXPECT_FALSE(findForm(printer.get(), u"Card - oversize")) << "it goes with the size that it belongs to";

    // The language is not part of the dialog or the sheet, so it has to be put back at the end.
    const LANGID before = uiLanguage();
    setUiLanguage(0x0407);
    EXPECT_FALSE(use(dialog, [&](HWND window) {
        EXPECT_EQ(platform::testing::textOf(window, IDC_TXT_WIDTH), u"210,00");
        click(window, IDC_TXT_PAPER_NAME);
        platform::testing::type(u"Karte");
        EXPECT_EQ(platform::testing::textOf(window, IDC_TXT_PAPER_NAME), u"Karte");
        fill(window, IDC_TXT_WIDTH, u"85,5");
        // Leaving the field is what makes the dialog look at the number. 85,5 needs no correction,
        // so it isn't rewritten as 85,50.
        click(window, IDC_TXT_LENGTH);
        EXPECT_EQ(platform::testing::textOf(window, IDC_TXT_WIDTH), u"85,5") << "good as it was typed";
        press(VK_ESCAPE);
    }));
    setUiLanguage(before);
}

TEST_F(OptionDialogs, OwnSizesKeepToTheLimitsAndStayOpenWhenNotSaved) {
    open("*Feature: PaperSize { *Role: PAPER_SIZE *Option: A4 \"A4\" { *Id: 9 *Size: 210000 297000 } }");
    // The limits are in thousandths of a millimetre: 1117600 is 44 inches at most for the width
    // and 127000 is 5 inches at least for the length.
    std::ofstream(platform::hostPath(u"C:\\rules.xml"))
        << R"(<device><software><component><name>telro</name><helper>
<features><feature><name>CustomSize</name><macro_name>limits</macro_name></feature></features>
<macros><macro><name>limits</name><option_name>max_width.1117600</option_name>
<option_name>min_length.127000</option_name></macro></macros>
</helper></component></software></device>)";
    ASSERT_TRUE(description.open(u"C:\\rules.xml") && description.load());
    sheet->description = &description;
    CZVCustomPaperDlg dialog(*sheet);
    EXPECT_FALSE(use(dialog, [&](HWND window) {
        click(window, IDC_TXT_PAPER_NAME);
        platform::testing::type(u" one");
        click(window, IDC_TXT_WIDTH);
        platform::testing::type(u"100");
        click(window, IDC_TXT_LENGTH);
        // 100 inches are more than allowed, and leaving the field set the width to the largest
        // one.
        EXPECT_EQ(platform::testing::textOf(window, IDC_TXT_WIDTH), u"44.00");
        platform::testing::type(u"1");
        // The length of 1 is too short. Return corrects it to 5.00 and leaves the dialog open, so
        // that the person sees what would be saved.
        press(VK_RETURN);
        EXPECT_EQ(platform::testing::textOf(window, IDC_TXT_LENGTH), u"5.00");
        platform::testing::type(u"10");
        EXPECT_EQ(platform::testing::textOf(window, IDC_TXT_LENGTH), u"10") << "in place of what was shown";
        // Without a printer the form can't be saved. The dialog must then stay open with its
        // entries, and only Escape closes it.
        sheet->core->hPrinter = nullptr;
        press(VK_RETURN);
        EXPECT_TRUE(IsWindow(window)) << "nothing was saved";
        press(VK_ESCAPE);
    }));
}
}  // namespace
