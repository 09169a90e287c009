/*
 * Drives the "Color" page of a printer's property sheet the way a user would, and checks what ends
 * up in the document. Each test opens a PageSheet for one printer and acts on the page inside the
 * function given to use. Once that returns, it reads the result from the private settings, the
 * public devmode, the named options or the inks. One sheet keeps its state between calls of use,
 * so a later visit starts from what the earlier one left, and the order of the visits matters.
 */
#include "resources/colour_page.h"

#include "../page_sheet.h"
#include "printer_data.h"
#include "resources/option_dialogs.h"
#include "spooler/rendering/sheet_settings.h"

using namespace page_tests;
using platform::testing::chooseEntry;
using platform::testing::click;
using platform::testing::textOf;
using platform::testing::whenDialogOpens;

namespace {
constexpr WCHAR kPage[] = u"Color";

using ColourPageTest = PageTest;

/// What the printer makes of a document's colours.
platform::spooler::Inks inksOf(const PageSheet& sheet) {
    // Asks the spooler's rendering side instead of the dialog, so a test sees whether a choice
    // gets through the devmode to the inks.
    return platform::spooler::sheetSettings(sheet.name, sheet.devmode.get()).format.inks;
}

TEST_F(ColourPageTest, GrayscaleAndSepiaReachThePrinter) {
    PageSheet sheet(kInk);
    sheet.use(kPage, [](HWND page) {
        EXPECT_FALSE(canApply(page));
        // The kind of grayscale is already picked while grayscale is off, but it can't be changed
        // until the box is ticked.
        EXPECT_TRUE(isChecked(page, IDC_RB_HIGHQUALITY) && !isEnabled(page, IDC_RB_HIGHQUALITY));
        EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE));
        EXPECT_TRUE(canApply(page));
        EXPECT_TRUE(click(page, IDC_RB_BLACKONLY));
        // Black ink alone leaves no colours to adjust, so the way to the adjustments is closed.
        EXPECT_FALSE(isEnabled(page, IDC_BTN_ADV_COLOR_SETTING));
    });
    // The same choice is kept in the private settings, the public devmode and the option list. All
    // three are checked because each could go out of step on its own.
    EXPECT_EQ(sheet.settings().grayscale, 1);
    EXPECT_EQ(sheet.devmode->dmColor, DMCOLOR_MONOCHROME);
    EXPECT_EQ(sheet.option("ZVPrintInGrayScale"), "BlackOnly");
    EXPECT_EQ(inksOf(sheet).tones, platform::spooler::Inks::Grey);

    sheet.use(kPage, [](HWND page) {
        // This visit builds the page anew, so the ticks show that the choice is read back from the
        // document.
        EXPECT_TRUE(isChecked(page, IDC_CHK_GRAYSCALE) && isChecked(page, IDC_RB_BLACKONLY));
        // Sepia and grayscale exclude each other: one click on sepia also clears grayscale.
        EXPECT_TRUE(click(page, IDC_CHK_PRINTINSEPIA));
        EXPECT_FALSE(isChecked(page, IDC_CHK_GRAYSCALE));
    });
    EXPECT_EQ(sheet.settings().sepia, 1);
    // Sepia needs coloured inks, so the devmode must leave monochrome again.
    EXPECT_EQ(sheet.devmode->dmColor, DMCOLOR_COLOR);
    EXPECT_EQ(sheet.option("ZVPrintInSepia"), "On");
    EXPECT_EQ(inksOf(sheet).tones, platform::spooler::Inks::Sepia);
    EXPECT_EQ(sheet.option("ZVPrintInGrayScale"), "FALSE");

    sheet.use(kPage, [](HWND page) { EXPECT_TRUE(click(page, IDC_CHK_PRINTINSEPIA)); });
    // Sepia that is off reads "Off", while grayscale that is off reads "FALSE"; the two options
    // don't share their words.
    EXPECT_EQ(sheet.option("ZVPrintInSepia"), "Off");
}

TEST_F(ColourPageTest, PhotoPaperTakesGraysOfAllInks) {
    PageSheet sheet(kInk);
    // The answer is prepared before the page is used, because the message box comes up in the
    // middle of choosing the paper.
    platform::testing::answerMessageBoxes({IDOK});  // it tells so
    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE));
        EXPECT_TRUE(click(page, IDC_RB_BLACKONLY));
        // Photo paper rules out black ink alone but not grayscale itself, so the box stays ticked
        // and only the kind moves to high quality.
        EXPECT_TRUE(choose(page, u"Paper type", u"Premium photo paper"));
        EXPECT_TRUE(isChecked(page, IDC_CHK_GRAYSCALE) && isChecked(page, IDC_RB_HIGHQUALITY));
    });
    EXPECT_EQ(sheet.option("ZVPrintInGrayScale"), "HighQuality");
    EXPECT_EQ(inksOf(sheet).tones, platform::spooler::Inks::Grey);
}

TEST_F(ColourPageTest, WhatTheSystemMatchesHasAProfileAndAnIntent) {
    PageSheet sheet(kInk);
    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(click(page, IDC_CHK_PRINTINSEPIA));
        // The intent is shown only once the system does the matching, so this check has to come
        // before that choice.
        EXPECT_FALSE(isShown(page, IDC_CBO_INTENT));
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Matched by the system"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_INTENT, u"Proof"));
        EXPECT_EQ(textOf(page, IDC_STA_PROFILENAME), u"Inkline J350.icm");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRINT_CART, u"Photo and gray"));
        // With the photo and gray cartridges chosen, sepia is no longer ticked and grayscale can't
        // be ticked.
        EXPECT_FALSE(isChecked(page, IDC_CHK_PRINTINSEPIA) || isEnabled(page, IDC_CHK_GRAYSCALE));
    });
    EXPECT_EQ(sheet.devmode->dmICMMethod, DMICMMETHOD_SYSTEM);
    // The entry "Proof" is stored as the colorimetric intent.
    EXPECT_EQ(sheet.devmode->dmICMIntent, DMICM_COLORIMETRIC);
    // The cartridges belong to the printer, so their choice leaves a mark in the printer's data,
    // not in the document.
    EXPECT_EQ(readPrinterNumber(sheet.printer, nullptr, u"PrintCartrigesModified"), 1u);
}

TEST_F(ColourPageTest, LookingAtItChangesNothing) {
    for (const WCHAR* const printer : {kOffice, kPhoto, kInk, kWide, kWidePostScript}) {
        PageSheet sheet(printer);
        // Whatever opening a sheet changes by itself happens in this visit, ahead of the snapshot,
        // so that a later difference comes from the colour page.
        sheet.use(u"Advanced", [](HWND) {});
        // This has to be a copy: a reference to the settings would be compared with itself below.
        const auto before = sheet.settings();
        const DWORD method = sheet.devmode->dmICMMethod;
        sheet.use(kPage, [&](HWND page) { EXPECT_FALSE(canApply(page)) << platform::toUtf8(printer); });
        // Compares the bytes from automaticColour up to, but not including, watermark. A colour
        // field placed outside that stretch of PrivateDevmode would go unchecked.
        EXPECT_EQ(
            std::memcmp(&before.automaticColour, &sheet.settings().automaticColour,
                        offsetof(PrivateDevmode, watermark) - offsetof(PrivateDevmode, automaticColour)),
            0);
        EXPECT_EQ(sheet.devmode->dmICMMethod, method);
    }
}

TEST_F(ColourPageTest, AdjustmentsShowAtOnceAndCanBeCancelled) {
    PageSheet sheet(kInk);
    const auto open = [](HWND page, const std::function<void(HWND)>& act) {
        // The handler is set before the click because the click is what opens the dialog.
        whenDialogOpens(u"More color options", act);
        EXPECT_TRUE(click(page, IDC_BTN_ADV_COLOR_SETTING));
    };
    sheet.use(kPage, [&](HWND page) {
        open(page, [](HWND dialog) {
            const QImage before = platform::testing::picture(GetDlgItem(dialog, IDC_PREVIEW));
            // Without adjustments, the preview and the picture it is compared with are the same.
            EXPECT_EQ(before, platform::testing::picture(GetDlgItem(dialog, IDC_PREVIEW_BEFORE)));
            // -60 is beyond the range, which ends at -50. The slider and the preview follow while
            // the text is still being typed; the text itself is corrected to -50 only when Tab
            // leaves the field.
            typeInto(dialog, IDC_EDIT_SATURATION, u"-60");
            EXPECT_EQ(SendMessageW(GetDlgItem(dialog, IDC_SLIDER_SATURATION), TBM_GETPOS, 0, 0), -50);
            EXPECT_NE(before, platform::testing::picture(GetDlgItem(dialog, IDC_PREVIEW)));
            platform::testing::press(VK_TAB);
            EXPECT_EQ(textOf(dialog, IDC_EDIT_SATURATION), u"-50");
            SetFocus(GetDlgItem(dialog, IDC_SLIDER_CYAN));
            // One step to the right takes cyan from 0 to 1, and the field beside the slider
            // follows.
            platform::testing::press(VK_RIGHT);
            EXPECT_EQ(textOf(dialog, IDC_EDIT_CYAN), u"1");
            EXPECT_TRUE(click(dialog, IDOK));
        });
        EXPECT_TRUE(canApply(page));
        open(page, [](HWND dialog) {
            SetFocus(GetDlgItem(dialog, IDC_SLIDER_CYAN));
            // Home moves cyan to its lowest value, -50. Cancel must drop that, so the 1 accepted
            // before is what the checks below expect.
            platform::testing::press(VK_HOME);
            EXPECT_EQ(textOf(dialog, IDC_EDIT_CYAN), u"-50");
            EXPECT_TRUE(click(dialog, IDCANCEL));
        });
    });
    // Saturation is at index 1 and cyan at index 3 of the seven adjustments.
    EXPECT_THAT(sheet.settings().colourAdjustments, testing::ElementsAre(0, -50, 0, 1, 0, 0, 0));
    EXPECT_EQ(sheet.option("ZVCyanBrightness"), "1");
    // Saturation -50 halves each channel's distance from their mean, here (200 + 100 + 60) / 3 =
    // 120: 200 becomes 160, 100 becomes 110 and 60 becomes 90. Cyan at 1 is too little to show in
    // this colour.
    EXPECT_EQ(inksOf(sheet).printed(qRgb(200, 100, 60)), qRgb(160, 110, 90));
}

TEST_F(ColourPageTest, AdjustmentsOutlastTheProgramsColoursThatGaveWay) {
    PageSheet sheet(kInk);
    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Managed by the program"));
        EXPECT_TRUE(choose(page, u"Paper type", u"Advanced photo paper"));
        whenDialogOpens(u"More color options", [](HWND dialog) {
            typeInto(dialog, IDC_EDIT_SATURATION, u"20");
            EXPECT_TRUE(click(dialog, IDOK));
        });
        EXPECT_TRUE(click(page, IDC_BTN_ADV_COLOR_SETTING));
        // The program's colours need the best quality, so this choice can bring them back. The
        // saturation entered in the meantime must not be undone with it.
        EXPECT_TRUE(choose(page, u"Print quality group", u"Best"));
    });
    EXPECT_EQ(sheet.settings().colourAdjustments[1], 20);
}

TEST_F(ColourPageTest, SettingsThatAreAllAsUsualAreAutomatic) {
    PageSheet sheet(kOfficePostScript);
    const auto chooseGrays = [](HWND page, const WCHAR* grays, int button) {
        // The handler refers to grays and button by reference, so the dialog has to open and close
        // within the click below.
        whenDialogOpens(u"Color Settings", [&](HWND settings) {
            const HWND tree = platform::testing::currentPage(settings);
            EXPECT_TRUE(platform::testing::chooseOption(tree, u"Neutral grays", grays));
            EXPECT_TRUE(click(settings, button));
        });
        EXPECT_TRUE(click(page, IDC_BUT_OPT));
    };
    sheet.use(kPage, [&](HWND page) {
        chooseGrays(page, u"4 colors", IDCANCEL);
        // Cancel leaves the page automatic and with nothing to apply, although an option was
        // changed in the dialog.
        EXPECT_TRUE(isChecked(page, IDC_RB_AUTO) && !canApply(page));
        chooseGrays(page, u"4 colors", IDOK);
        EXPECT_TRUE(isChecked(page, IDC_RB_MANUAL) && canApply(page));
    });
    EXPECT_EQ(sheet.settings().automaticColour, 0);
    EXPECT_EQ(sheet.option("ZVHueloom_Text_NeutralGrays"), "4Color");
    // Only the grays of text were changed. One setting that differs from the usual is enough to
    // make the whole manual.
    EXPECT_EQ(sheet.option("ZVHueloom_Graphics_NeutralGrays"), "Black");
    EXPECT_EQ(sheet.option("ZVHueloom"), "Manual");
    sheet.use(kPage, [&](HWND page) {
        // Putting the one changed setting back makes the page automatic again without a click on
        // that button.
        chooseGrays(page, u"Black only", IDOK);
        EXPECT_TRUE(isChecked(page, IDC_RB_AUTO));
        chooseGrays(page, u"4 colors", IDOK);
        // Automatic drops the 4 colors just chosen, so going to manual afterwards finds black
        // again. Manual with nothing but usual settings is then stored as automatic.
        EXPECT_TRUE(click(page, IDC_RB_AUTO));
        EXPECT_TRUE(click(page, IDC_RB_MANUAL));
    });
    EXPECT_EQ(sheet.option("ZVHueloom_Text_NeutralGrays"), "Black");
    EXPECT_EQ(sheet.option("ZVHueloom"), "Automatic") << "nothing was set by hand";
}

TEST_F(ColourPageTest, SimplifiedPrintersListTheirWaysOfGrayscale) {
    PageSheet sheet(kPhoto);
    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(isChecked(page, IDC_RB_PRINTINCOLOR));
        EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE));
        EXPECT_EQ(shown(page, IDC_CBO_GRAYSCALE), "High quality");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_GRAYSCALE, u"Photocopy"));
        // The list holds only kinds of grayscale; the way back to colour is the button used in the
        // next visit.
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_GRAYSCALE, u"Off"));
    });
    EXPECT_EQ(sheet.option("ZVPrintInGrayScale"), "PhotoCopy");
    sheet.use(kPage, [](HWND page) { EXPECT_TRUE(click(page, IDC_RB_PRINTINCOLOR)); });
    EXPECT_EQ(sheet.option("ZVPrintInGrayScale"), "FALSE");
}

TEST_F(ColourPageTest, WidePrintersLeaveColoursToThePrinterOrTheProgram) {
    PageSheet wide(kWide);
    wide.use(kPage, [](HWND page) {
        // "None" is not on offer as long as the printer manages the colours, yet it is what the
        // disabled list shows once the program does.
        EXPECT_FALSE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"None"));
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Another printer's"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_EMULATEPRINTER, u"Quorvane Breadth 800"));
        EXPECT_TRUE(click(page, IDC_RB_APPLN_MANAGED_SUI));
        EXPECT_EQ(shown(page, IDC_INPUT_COLORSPACE), "None");
        EXPECT_FALSE(isEnabled(page, IDC_INPUT_COLORSPACE) || isShown(page, IDC_CBO_EMULATEPRINTER));
    });
    // The printer chosen for emulation must not linger in the options when the program manages the
    // colours, so a placeholder takes its place.
    EXPECT_EQ(wide.option("ZVEmulatedPrinters"), "EmulatedPrinters_dummy_option");

    PageSheet postScript(kWidePostScript);
    postScript.use(kPage, [](HWND page) {
        // Black point belongs to the "Proof" intent and is closed under the one the page starts
        // with.
        EXPECT_FALSE(isEnabled(page, IDC_CHK_BLACK_POINT));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_INTENT, u"Proof"));
        EXPECT_TRUE(isEnabled(page, IDC_CHK_BLACK_POINT));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_CMYK, u"Coated FOGRA27"));
        EXPECT_TRUE(click(page, IDC_RB_APP_MANAGED_COLORS));
        // Handing colours to the program puts the CMYK profile back from the FOGRA27 chosen above,
        // and locks it.
        EXPECT_EQ(shown(page, IDC_CBO_CMYK), "US Web Coated (SWOP)");
        EXPECT_FALSE(isEnabled(page, IDC_CBO_CMYK));
        EXPECT_TRUE(click(page, IDC_CHK_PANTONE));
        EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE));
        // Grayscale both clears and closes the Pantone box, which was ticked just before.
        EXPECT_FALSE(isChecked(page, IDC_CHK_PANTONE) || isEnabled(page, IDC_CHK_PANTONE));
    });
    EXPECT_EQ(postScript.settings().inputProfiles, 0);
    EXPECT_EQ(postScript.option("ZVNKLColorMgmt"), "ApplicationManagedColors");
}

TEST_F(ColourPageTest, ColoursOfAnotherPrinterAreBackAsOnThatOne) {
    constexpr WCHAR kColours[] = u"Colors of the document";
    for (const WCHAR* const printer : {kWide, u"Quorvane Breadth 600 Proof"}) {
        PageSheet preferences(printer);
        preferences.show([&](HWND sheet, HWND tree) {
            // The order is the point: the second "Another printer's" names no printer, so the
            // Breadth 800 chosen before sRGB has to come back by itself.
            for (const auto& [feature, option] : {std::pair{kColours, u"Another printer's"},
                                                  {u"Colors as on", u"Quorvane Breadth 800"},
                                                  {kColours, u"sRGB"},
                                                  {kColours, u"Another printer's"}})
                EXPECT_TRUE(choose(tree, feature, option)) << platform::toUtf8(option);
            EXPECT_TRUE(click(sheet, IDOK));
        });
        EXPECT_EQ(preferences.option("ZVEmulatedPrinters"), "Breadth800") << platform::toUtf8(printer);
    }
}

TEST_F(ColourPageTest, WhatAChoiceExcludesComesBackWithIt) {
    constexpr WCHAR kCorrection[] = u"Photo correction";
    PageSheet sheet(kInk);
    sheet.use(kPage, [&](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Adobe RGB 1998"));
        EXPECT_EQ(chosen(page, kCorrection), "Off");
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Hueloom"));
        EXPECT_EQ(chosen(page, kCorrection), "Basic");
        // Going to Adobe RGB and back restores "Basic", and the round trip doesn't count as a
        // change.
        EXPECT_FALSE(canApply(page));

        EXPECT_TRUE(choose(page, kCorrection, u"Full"));
        // Two changes in a row: the program's colours exclude the correction, and sRGB, which
        // allows it, must bring back "Full" even though it isn't where the correction was set.
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Managed by the program"));
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"sRGB"));
        EXPECT_EQ(chosen(page, kCorrection), "Full");
        // Nothing excluded it now.
        EXPECT_TRUE(choose(page, kCorrection, u"Off"));
        // "Off" was chosen here while the correction was available, so it is a choice of its own
        // and the earlier "Full" must not replace it.
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Hueloom"));
        EXPECT_EQ(chosen(page, kCorrection), "Off");

        EXPECT_TRUE(click(page, IDC_CHK_PRINTINSEPIA));
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Adobe RGB 1998"));
        EXPECT_FALSE(isChecked(page, IDC_CHK_PRINTINSEPIA));
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Hueloom"));
        EXPECT_TRUE(isChecked(page, IDC_CHK_PRINTINSEPIA));
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Adobe RGB 1998"));
        // Choosing grayscale while sepia is excluded ends the claim of sepia to come back, even
        // after grayscale is cleared again.
        EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE));
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Hueloom"));
        EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE));
        EXPECT_FALSE(isChecked(page, IDC_CHK_PRINTINSEPIA)) << "somebody chose otherwise since";

        EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE) && click(page, IDC_RB_BLACKONLY));
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Managed by the program"));
        // Two-sided printing is chosen while grayscale is excluded. What comes back must fit the
        // document as it is now, so black only returns as high quality.
        EXPECT_TRUE(choose(page, u"Print on both sides", u"Flip on long edge"));
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Hueloom"));
        EXPECT_EQ(chosen(page, u"Print in grayscale"), "High quality") << "black ink alone is for one side";

        // Such colours need the best quality, and take along what they excluded.
        EXPECT_TRUE(choose(page, kCorrection, u"Full"));
        EXPECT_TRUE(choose(page, u"Print quality group", u"Best"));
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Managed by the program"));
        EXPECT_TRUE(choose(page, u"Print quality group", u"Normal"));
        EXPECT_EQ(shown(page, IDC_INPUT_COLORSPACE), "Hueloom");
        EXPECT_EQ(chosen(page, kCorrection), "Full");
        EXPECT_TRUE(choose(page, u"Print quality group", u"Best"));
        // Automatic paper makes the program's colours give way and plain paper brings them back.
        // The third round shows that this works more than once.
        for (const auto& [type, colours] : {std::pair{u"Automatic", "Hueloom"},
                                            {u"Plain paper", "Managed by the program"},
                                            {u"Automatic", "Hueloom"}}) {
            EXPECT_TRUE(choose(page, u"Paper type", type));
            EXPECT_EQ(shown(page, IDC_INPUT_COLORSPACE), colours);
        }
        // Grayscale is back as well; whoever chooses it again keeps it.
        EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE) && click(page, IDC_CHK_GRAYSCALE));
        EXPECT_TRUE(choose(page, u"Paper type", u"Plain paper"));
        EXPECT_TRUE(isChecked(page, IDC_CHK_GRAYSCALE));
    });

    PageSheet wide(kWidePostScript);
    wide.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_INTENT, u"Graphics"));
        // "Pictures" is the intent the page starts with, so returning to it leaves nothing to
        // apply.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_INTENT, u"Pictures"));
        EXPECT_FALSE(canApply(page));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_INTENT, u"Proof"));
        EXPECT_TRUE(click(page, IDC_CHK_BLACK_POINT));
        // "Match" has no black point and clears the tick; "Proof" then brings it back, and it is
        // stored.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_INTENT, u"Match"));
        EXPECT_FALSE(isChecked(page, IDC_CHK_BLACK_POINT));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_INTENT, u"Proof"));
        EXPECT_TRUE(isChecked(page, IDC_CHK_BLACK_POINT));
    });
    EXPECT_EQ(wide.settings().blackPoint, 1);
}

TEST_F(ColourPageTest, AnUndoOffersTheThemeWhereThereAreColours) {
    PageSheet sheet(kOffice);
    // The first round starts in colour and the second in grayscale, which the first leaves behind
    // on the same sheet.
    for (const bool isGrey : {false, true})
        sheet.use(kPage, [&](HWND page) {
            EXPECT_EQ(isEnabled(page, IDC_CBO_RGB_COLOR), !isGrey);
            // This click turns grayscale on in the first round and off in the second; the undo
            // must return to the state the visit began with either way.
            EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE));
            EXPECT_TRUE(platform::testing::undoOptions(platform::testing::showOptions(GetParent(page))));
            // The undo takes place among the options, so the colour page has to be shown again
            // before its controls are checked.
            platform::testing::showPage(GetParent(page), kPage);
            EXPECT_EQ(isEnabled(page, IDC_CBO_RGB_COLOR), !isGrey);
            // Ticks grayscale once more after the undo, so that the next round opens on a grey
            // document.
            if (!isGrey) EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE));
        });
}

TEST_F(ColourPageTest, TheAdministratorsGrayscaleStays) {
    PageSheet sheet(kInk);
    // Grayscale has to be ticked before the lock is written, since the lock closes the box.
    sheet.use(kPage, [](HWND page) { EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE)); });
    // Writing to the printer's data takes administrative rights, hence a handle of its own with
    // full access.
    const Printer administrator(kInk, PRINTER_ALL_ACCESS);
    writePrinterText(administrator.get(), u"KFGLockData\\Printing", u"PrintColorAsGray", u"Lock");
    sheet.use(kPage, [](HWND page) {
        for (const int control : {IDC_CHK_GRAYSCALE, IDC_CHK_PRINTINSEPIA, IDC_RB_BLACKONLY})
            EXPECT_FALSE(isEnabled(page, control)) << control;
        // The entry can be picked, but the page goes back to Hueloom: the program's colours would
        // exclude the grayscale that is locked.
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Managed by the program"));
        EXPECT_EQ(shown(page, IDC_INPUT_COLORSPACE), "Hueloom");
    });
    EXPECT_EQ(sheet.settings().grayscale, 1);
}
}  // namespace
