// What an administrator locked stays, whatever a person chooses and wherever he does.
#include "../page_sheet.h"
#include "drivercore/printer.h"
#include "exchange/configuration_import.h"
#include "exchange/settings_source.h"
#include "exchange/unattended_sheets.h"
#include "owned.h"
#include "printer_data.h"
#include "resources/group_controls.h"
#include "resources/output_page.h"
#include "resources/page_controls.h"

using namespace page_tests;
using platform::testing::answerMessageBoxes;
using platform::testing::chooseEntry;
using platform::testing::click;
using platform::testing::takeMessageBoxes;
using testing::AllOf;
using testing::HasSubstr;

namespace {
// Tests that an administrator's locks prevail on the pages, in the tree and without any window. A
// typical test lets a person choose something in a PageSheet, stores a decision with decide() or
// lock(), opens the sheet again and compares the options that come out. Decisions lie in the
// printer's data and choices in the sheet's settings, so they meet when the sheet is next opened
// or a job is printed. Tables of cases renew the machine where decisions of one row would disturb
// the next.
constexpr WCHAR kPrinter[] = u"Quorvane Officeline C640 PS";  // with toner saving locked

// Writes the lock directly into the printer's data, without a value and without the mark that
// decide() sets. A failed assertion leaves only this function, and the test goes on.
void lock(const WCHAR* feature) {
    const Printer printer(kPrinter, PRINTER_ALL_ACCESS);
    ASSERT_TRUE(writePrinterText(printer.get(), u"KFGLockData\\Printing", feature, u"Lock"));
}

struct Locks : PageTest {};

/// What the administrator decides for a printer, and locks.
struct Decision {
    // A null option leaves the value alone, so that only the lock changes.
    const WCHAR *feature, *option;
};
void decide(const WCHAR* name, std::initializer_list<Decision> decisions, bool isLocked = true) {
    const Printer printer(name, PRINTER_ALL_ACCESS);
    // The same mark that an import leaves on the printer.
    ASSERT_TRUE(writePrinterText(printer.get(), nullptr, u"KFGExist", u"True"));
    for (const auto& [feature, option] : decisions) {
        if (option) ASSERT_TRUE(storeAdministratorSetting(printer.get(), kPrintingSection, feature, option));
        // With isLocked false this lifts the lock, but a value stored earlier stays with the
        // printer.
        ASSERT_TRUE(storeLock(printer.get(), kPrintingSection, feature, isLocked));
    }
}
/// Opens the preferences and confirms them.
void confirm(PageSheet& preferences) {
    preferences.use(u"Finishing", [](HWND) {});
}
// Each option is followed by a blank, the last one too, hence the expected texts that end in one,
// such as "A4 None Mono ".
std::string shownBy(const PageSheet& preferences, std::initializer_list<const char*> features) {
    std::string options;
    for (const char* const feature : features) options += preferences.option(feature) + " ";
    return options;
}

TEST_F(Locks, GiveEverybodyTheAdministratorsValue) {
    for (const WCHAR* const printer : {kOffice, kInk}) {
        SCOPED_TRACE(platform::toUtf8(printer));
        const auto shown = [](const PageSheet& preferences) {
            return shownBy(preferences, {"PaperSize", "Duplex", "ColorMode"});
        };
        PageSheet preferences(printer);
        preferences.use(u"Finishing", [](HWND page) { choose(page, u"Paper size", u"Letter"); });
        ASSERT_EQ(shown(preferences), "LETTER None 24bpp ");
        // The driver has other names for some of these: Duplex with DuplexEdge becomes "Vertical"
        // in its one feature for both sides, and gray printing becomes "Mono" in ColorMode.
        decide(printer, {{u"PaperSize", u"A4"},
                         {u"Duplex", u"TRUE"},
                         {u"DuplexEdge", u"LongEdge"},
                         {u"PrintColorAsGray", u"True"}});
        // The second round starts from settings that already follow the decision, and must not
        // change them again.
        for (const char* const opening : {"first", "second"}) {
            confirm(preferences);
            EXPECT_EQ(shown(preferences), "A4 Vertical Mono ") << opening;
        }
        // Color isn't decided anew, so "Mono" stays locked from before.
        decide(printer, {{u"PaperSize", u"A6"}, {u"Duplex", u"FALSE"}, {u"DuplexEdge", u"OFF"}});
        confirm(preferences);
        EXPECT_EQ(shown(preferences), "A6 None Mono ") << "the configuration has changed";

        // Only size and gray are released. The stored A6 remains as a value, yet it must not
        // replace the A4 that a person chooses next.
        decide(printer, {{u"PaperSize", nullptr}, {u"PrintColorAsGray", nullptr}}, false);
        preferences.use(u"Finishing", [](HWND page) { EXPECT_TRUE(choose(page, u"Paper size", u"A4")); });
        confirm(preferences);
        EXPECT_EQ(shown(preferences), "A4 None Mono ") << "an ordinary choice by now";
    }
}

TEST_F(Locks, ReplaceWhatWasChosenWhateverItIsCalled) {
    struct Case {
        const WCHAR *printer, *item, *option;  // chosen before
        Decision decided;
        const char *feature, *then;
    };
    // The decision uses the configurations' words, and the last two columns those of the driver.
    // Thus B5_JIS arrives as "B5", ColorMode as ColorModel on the PostScript printer, and a
    // rotated portrait as ZVOrientRotate180 with "True".
    constexpr Case kCases[] = {
        {kOffice, u"Output bin", u"Top bin", {u"OutputBin", u"Left"}, "OutputBin", "Left"},
        {kOffice, u"Paper size", u"A6", {u"PaperSize", u"B5_JIS"}, "PaperSize", "B5"},
        {kOfficePostScript, u"Paper size", u"A4", {u"ColorMode", u"Gray"}, "ColorModel", "Gray"},
        {kOffice, u"Paper size", u"A4", {u"LayoutFunctions", u"Off"}, "LayoutFunctions", "Off"},
        {kOffice, u"Paper size", u"A4", {u"ZVPrintPreview", u"TRUE"}, "ZVPrintPreview", "TRUE"},  // no box
        {kOffice, u"Fold", u"In half", {u"Stapling", u"1left"}, "Stapling", "1left"},
        {kOfficePostScript, u"Fold", u"In half", {u"Punching", u"Left"}, "Punching", "Left"},
        {kOffice, u"Paper size", u"A4", {u"Orientation", u"RotatedPortrait"}, "ZVOrientRotate180", "True"},
    };
    for (const Case& each : kCases) {
        SCOPED_TRACE(each.feature);
        // Decisions outlast the sheet, so without a new machine the bin locked in the first row
        // would still hold in later rows for the same printer.
        platform::testing::useInstalledMachine();
        PageSheet preferences(each.printer);
        preferences.use(u"Finishing", [&](HWND page) { choose(page, each.item, each.option); });
        // If the option were there already, the row would pass without the lock doing anything.
        ASSERT_NE(preferences.option(each.feature), each.then);
        decide(each.printer, {each.decided});
        confirm(preferences);
        EXPECT_EQ(preferences.option(each.feature), each.then);
    }
}

/// Actual size, other paper and a percentage are one choice.
TEST_F(Locks, OfOneSizeReplaceWhateverPeopleHad) {
    constexpr Decision kActualSize = {u"FitToOtherSizeChoice", u"PrintActualSize"};
    constexpr Decision kOtherPaper = {u"FitToOtherSizeChoice", u"FitToOtherSize"};
    constexpr Decision kLetter = {u"TargetSizeChoice", u"LETTER"};
    // The person clicks "button" first. After the decision "then" must be the checked one, with
    // "percent" left in the settings.
    struct Case {
        const char* had;
        int button;
        std::initializer_list<Decision> decided;
        int then, percent;
    };
    // A scale of 100 checks the button for actual size, not the one for scaling with 100 in its
    // field. A scale of 75 does check scaling.
    const Case cases[] = {
        {"75 %", IDC_RB_SCALING, {kActualSize}, IDC_RB_ACTUAL_SIZE, 100},
        {"75 %", IDC_RB_SCALING, {kOtherPaper, kLetter}, IDC_RB_PRINT_DOC_ON, 100},
        {"other paper", IDC_RB_PRINT_DOC_ON, {{u"ScaleChoice", u"100"}}, IDC_RB_ACTUAL_SIZE, 100},
        {"other paper", IDC_RB_PRINT_DOC_ON, {{u"ScaleChoice", u"75"}}, IDC_RB_SCALING, 75}};
    for (const Case& each : cases) {
        SCOPED_TRACE(std::string(each.had) + ", " + platform::toUtf8(each.decided.begin()->option));
        platform::testing::useInstalledMachine();
        PageSheet preferences(kOffice);
        preferences.use(u"Effects", [&](HWND page) {
            EXPECT_TRUE(click(page, each.button));
            if (each.button == IDC_RB_SCALING) typeInto(page, IDC_TXT_NORMAL_SIZE, u"75");
        });
        decide(kOffice, each.decided);
        preferences.use(u"Effects", [&](HWND page) {
            EXPECT_TRUE(isChecked(page, each.then));
            // The answer is laid ready first, because the box appears while the click is still
            // being handled.
            answerMessageBoxes({IDOK});
            // Tries a button other than the locked one: actual size if other paper is locked,
            // otherwise other paper.
            click(page, each.then == IDC_RB_PRINT_DOC_ON ? IDC_RB_ACTUAL_SIZE : IDC_RB_PRINT_DOC_ON);
            EXPECT_TRUE(isChecked(page, each.then));
            takeMessageBoxes();
            EXPECT_TRUE(choose(page, u"Paper size", u"Envelope #10")) << "which is no size of the pages";
        });
        // In the first two cases the person had typed 75, which must not survive beside another
        // kind of size.
        EXPECT_EQ(preferences.settings().scalePercent, each.percent);
    }
}

TEST_F(Locks, LeaveTheRestAsAProgramAskedForIt) {
    for (const WCHAR* const name : {kOffice, kOfficePostScript, kWide}) {
        SCOPED_TRACE(platform::toUtf8(name));
        // Neither of these says anything about orientation or sides, so both remain the program's
        // business.
        decide(name, {{u"Watermarks", u"Draft"}, {u"OutputBin", u"Mailbox1"}});
        DevmodeBuffer settings = confirmDocumentSheet(nullptr, name, nullptr);
        for (const short orientation : {DMORIENT_LANDSCAPE, DMORIENT_PORTRAIT}) {
            // The sides change together with the orientation, so that in each round both fields
            // differ from what the previous one left. The wide printer is asked for its
            // orientation only.
            const short sides = orientation == DMORIENT_LANDSCAPE ? DMDUP_HORIZONTAL : DMDUP_SIMPLEX;
            settings.get()->dmOrientation = orientation;
            if (name != kWide) settings.get()->dmDuplex = sides;
            // The old buffer is replaced only after the call has returned, so the pointer passed
            // in stays valid throughout.
            settings = confirmDocumentSheet(nullptr, name, settings.get());
            EXPECT_EQ(settings.get()->dmOrientation, orientation);
            if (name != kWide) EXPECT_EQ(settings.get()->dmDuplex, sides);
        }
    }
}

TEST_F(Locks, WaitForTheUnitThatTheyNeed) {
    decide(kOffice, {{u"Duplex", u"TRUE"}, {u"DuplexEdge", u"LongEdge"}});
    PageSheet preferences(kOffice);
    // The lock isn't touched between the rounds. It has no effect while the unit is missing, and
    // must take hold by itself once the unit is there.
    for (const auto& [unit, sides] : {std::pair{"NOTINSTALLED", "None "}, {"INSTALLED", "Vertical "}}) {
        const Printer printer(kOffice, PRINTER_ALL_ACCESS);
        // Without this, turning the paper by hand could take the place of the missing unit.
        platform::drivercore::storePrinterOption(printer.get(), "ManualDuplex", "False");
        platform::drivercore::storePrinterOption(printer.get(), "DuplexUnit", unit);
        confirm(preferences);
        EXPECT_EQ(shownBy(preferences, {"Duplex"}), sides);
    }
}

TEST_F(Locks, MakeWhatExcludesThemGiveWay) {
    struct Case {
        const char* what;
        const WCHAR *feature, *option;  // chosen before
        bool isHandAllowed;
        std::initializer_list<Decision> decided;
        const char* then;  // paper type, size, pages on both sides by the unit, by hand
    };
    constexpr Decision kSides = {u"DuplexEdge", u"LongEdge"}, kLocked = {u"Duplex", u"TRUE"};
    // What gives way depends on whether another route is left. Transparencies stay if a person may
    // turn them: the unit is off and the last value "TRUE". If nobody may, the paper becomes
    // "PLAIN" and the unit prints "Vertical". Borderless paper and the banner give way to ordinary
    // A4, the banner because of four pages per sheet.
    const Case cases[] = {
        {"a person turns it",
         u"Paper type",
         u"Transparency",
         true,
         {kLocked, kSides},
         "TRANSPARENCY A4 None TRUE "},
        {"nobody can turn it",
         u"Paper type",
         u"Transparency",
         false,
         {kLocked, kSides},
         "PLAIN A4 Vertical FALSE "},
        {"without margins",
         u"Paper size",
         u"A4 borderless",
         false,
         {kLocked, kSides},
         "PLAIN A4 Vertical FALSE "},
        {"as long as a banner",
         u"Paper size",
         u"A4 banner",
         true,
         {{u"NUpChoice", u"FourUp"}},
         "PLAIN A4 None FALSE "},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        platform::testing::useInstalledMachine();
        PageSheet preferences(kInk);
        const char* const byHand = each.isHandAllowed ? "True" : "False";
        // Asserted because the expected result rests on this option. The temporary handle lives
        // until the end of the statement.
        ASSERT_EQ(platform::drivercore::storePrinterOption(Printer(kInk, PRINTER_ALL_ACCESS).get(),
                                                           "ManualDuplex", byHand),
                  DWORD{ERROR_SUCCESS});
        preferences.use(u"Finishing",
                        [&](HWND page) { EXPECT_TRUE(choose(page, each.feature, each.option)); });
        decide(kInk, each.decided);
        confirm(preferences);
        EXPECT_EQ(shownBy(preferences, {"MediaType", "PaperSize", "Duplex", "ZVPrintOnBothSidesManually"}),
                  each.then);
    }
}

TEST_F(Locks, OfStaplesReplaceEnvelopesAndTurningByHand) {
    const Printer printer(kOffice, PRINTER_ALL_ACCESS);
    // With the unit gone, ticking the box for both sides means turning by hand, which the
    // assertion further down confirms before the lock is set.
    platform::drivercore::storePrinterOption(printer.get(), "DuplexUnit", "NOTINSTALLED");
    // Two sheets of one printer, each with settings of its own, so that a single decision can be
    // tried on two different obstacles.
    PageSheet envelopes(kOffice), byHand(kOffice);
    envelopes.use(u"Finishing", [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper size", u"Envelope #10"));
        EXPECT_TRUE(choose(page, u"Paper type", u"Envelope"));
    });
    byHand.use(u"Finishing", [](HWND page) { EXPECT_TRUE(click(page, IDC_CHK_DUPLEX)); });
    ASSERT_EQ(byHand.option("ZVPrintOnBothSidesManually"), "TRUE");
    decide(kOffice, {{u"Stapling", u"1left"}});
    // Both must end alike: the staples are in, the envelope has become plain A4, and nothing is
    // turned by hand.
    for (PageSheet* const preferences : {&envelopes, &byHand}) {
        confirm(*preferences);
        EXPECT_EQ(shownBy(*preferences, {"Stapling", "PaperSize", "MediaType", "ZVPrintOnBothSidesManually"}),
                  "1left A4 PLAIN FALSE ");
    }
}

TEST_F(Locks, HoldAgainstWhatFollowsFromAChoice) {
    struct Choice {
        const WCHAR *feature, *option;
    };
    struct Case {
        const WCHAR* lock;
        Choice decided;  // before it was locked
        Choice wanted;
    };
    // A null lock marks the rows that rely on the toner saving already locked for this printer.
    // The last row needs its own: the person first chooses the long edge, and only then is Duplex
    // locked.
    constexpr Case kCases[] = {
        {nullptr, {u"Save toner", u"On"}, {u"Print quality", u"Best"}},
        {nullptr, {u"Save toner", u"On"}, {u"Resolution", u"1200 dpi"}},
        {u"Duplex", {u"Print on both sides", u"Flip on long edge"}, {u"Pages per sheet", u"2 x 2 poster"}},
    };
    for (const Case& each : kCases) {
        const Choice &decided = each.decided, &wanted = each.wanted;
        SCOPED_TRACE(platform::toUtf8(wanted.feature));
        PageSheet preferences(kPrinter);
        preferences.use(u"Paper/Quality", [&](HWND page) {
            if (each.lock) EXPECT_TRUE(choose(page, decided.feature, decided.option));
        });
        if (each.lock) lock(each.lock);
        preferences.use(u"Paper/Quality", [&](HWND page) {
            // Remembers the wanted feature's option, since the refusal has to restore it and not
            // merely keep the new one away.
            const std::string before = chosen(page, wanted.feature);
            answerMessageBoxes({IDOK});
            choose(page, wanted.feature, wanted.option);
            const auto told = takeMessageBoxes();
            // Checked before the first box is read. The assertion leaves only the callback, not
            // the test.
            ASSERT_EQ(told.size(), 1u);
            EXPECT_THAT(
                platform::toUtf8(told[0].text),
                AllOf(HasSubstr(platform::toUtf8(decided.feature) + ": " + platform::toUtf8(decided.option)),
                      HasSubstr("Your administrator")));
            // Both sides of the conflict count. Keeping the wanted option while its consequence is
            // blocked would leave two settings that don't go together.
            EXPECT_EQ(chosen(page, decided.feature), platform::toUtf8(decided.option));
            EXPECT_EQ(chosen(page, wanted.feature), before);
        });
    }
}

TEST_F(Locks, OfThePaperLeaveItToWhoTurnsIt) {
    PageSheet preferences(kInk);
    preferences.use(u"Finishing", [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper type", u"Transparency"));
        EXPECT_TRUE(click(page, IDC_CHK_DUPLEX));
        EXPECT_TRUE(choose(page, u"Paper size", u"Letter"));
    });
    // Only the size is decided, so Letter becomes A4. The type of paper and the turning by hand
    // were possible with either size and have to stay.
    decide(kInk, {{u"PaperSize", u"A4"}});
    confirm(preferences);
    EXPECT_EQ(shownBy(preferences, {"MediaType", "PaperSize", "Duplex", "ZVPrintOnBothSidesManually"}),
              "TRANSPARENCY A4 None TRUE ");
}

TEST_F(Locks, HoldWhatTheDriverCallsOtherwise) {
    struct Case {
        const WCHAR *printer, *lock, *item, *option;
    };
    static constexpr WCHAR kPlotter[] = u"Quorvane Breadth 700";
    // The lock's name and the item's differ on purpose. PrintQuality also holds the resolution,
    // and Orientation also holds the turn by 180 degrees.
    constexpr Case kCases[] = {{kOfficePostScript, u"LanguageLevel", u"Language level", u"2"},
                               {kOffice, u"PrintQuality", u"Print quality", u"Best"},
                               {kOfficePostScript, u"PrintQuality", u"Print quality", u"Fast draft"},
                               {kOfficePostScript, u"PrintQuality", u"Resolution", u"300 dpi"},
                               {kInk, u"MirrorPrint", u"Mirror the page", u"On"},
                               {kPhoto, u"MirrorPrint", u"Mirror the page", u"On"},
                               {kWide, u"MirrorPrint", u"Mirror the drawing", u"On"},
                               {kPlotter, u"Orientation", u"Turn by 180 degrees", u"On"},
                               {kInk, u"Orientation", u"Turn by 180 degrees", u"On"}};
    for (const Case& each : kCases) {
        SCOPED_TRACE(platform::toUtf8(each.printer) + ": " + platform::toUtf8(each.item));
        platform::testing::useInstalledMachine();
        PageSheet preferences(each.printer);
        // Tries the item on the first page that has a page object, and cancels the sheet, so that
        // the second attempt starts from the same settings as the first.
        const auto tryIt = [&](HWND sheet) {
            HWND page = nullptr;
            // PSM_INDEXTOPAGE gives null past the last page, which ends the search.
            for (WPARAM place = 0; !page && SendMessageW(sheet, PSM_INDEXTOPAGE, place, 0); ++place) {
                SendMessageW(sheet, PSM_SETCURSEL, place, 0);
                if (pageObject(platform::testing::currentPage(sheet)))
                    page = platform::testing::currentPage(sheet);
            }
            const std::string before = chosen(page, each.item);
            // A choice that is accepted and then put back counts as refused, so the shown option
            // must have changed as well.
            const bool isChosen = choose(page, each.item, each.option) && chosen(page, each.item) != before;
            click(sheet, IDCANCEL);
            return isChosen;
        };
        // Shows that the item can be changed at all. Otherwise the refusal after the lock would
        // prove nothing.
        preferences.show([&](HWND sheet, HWND) { EXPECT_TRUE(tryIt(sheet)); });
        decide(each.printer, {{each.lock, nullptr}});
        preferences.show([&](HWND sheet, HWND) { EXPECT_FALSE(tryIt(sheet)); });
    }
}

TEST_F(Locks, HoldWhereAPageShowsWhatTheCoreMirrors) {
    PageSheet preferences(kOfficePostScript);
    // The unlocked round comes first for comparison. The box is shown in both, so a lock disables
    // it but doesn't hide it.
    for (const bool isLocked : {false, true}) {
        if (isLocked) decide(kOfficePostScript, {{u"MirrorPrint", nullptr}});
        preferences.use(u"Finishing", [&](HWND page) {
            EXPECT_TRUE(isShown(page, IDC_CHK_MIRROR));
            EXPECT_EQ(isEnabled(page, IDC_CHK_MIRROR), !isLocked);
        });
    }
}

/// A program may ask for others.
TEST_F(Locks, OfTheQualityHoldItsDots) {
    for (const WCHAR* const name : {kOffice, kOfficePostScript, kInk, kPhoto, kWide}) {
        SCOPED_TRACE(platform::toUtf8(name));
        PageSheet preferences(name);
        // Hides the function of the same name: this one presses OK on the sheet as it opens,
        // without going to a page, and returns the three options that describe the quality.
        const auto confirm = [&] {
            preferences.show([](HWND sheet, HWND) { EXPECT_TRUE(click(sheet, IDOK)); });
            return shownBy(preferences, {"PrintQualityGroup", "PrintQuality", "Resolution"});
        };
        confirm();  // from now on the sheet opens on the tree, and nobody looks at a page
        decide(name, {{u"PrintQuality", u"Best"}});
        const std::string decided = confirm();
        // A positive number asks for dots per inch, while DMRES_DRAFT is one of the negative
        // constants for a quality. The lock has to withstand both ways of asking.
        for (const short asked : {short{300}, short{DMRES_DRAFT}}) {
            preferences.devmode->dmPrintQuality = asked;
            // The job is looked at before the sheet is confirmed, because confirming would replace
            // the number asked for and hide what printing does by itself.
            EXPECT_EQ(preferences.print(1).sides.at(0).settings().dmPrintQuality, 1200) << "without a sheet";
            EXPECT_EQ(confirm(), decided);
        }
    }
}

/// Though better ones would correct photos, and types of documents do in each that can.
TEST_F(Locks, OfUncorrectedPhotosLeaveTheQualityFree) {
    const WCHAR* const pages[] = {u"Features", u"Printing Shortcuts"};
    for (const WCHAR* const title : pages) {
        SCOPED_TRACE(platform::toUtf8(title));
        PageSheet preferences(kPhoto);
        // Changes the quality on the page in question and insists that no message appears, so the
        // choice was neither refused nor questioned.
        const auto chooseQuality = [&](const WCHAR* quality) {
            preferences.use(title, [&](HWND page) {
                EXPECT_TRUE(choose(page, u"Print quality group", quality));
                EXPECT_EQ(takeMessageBoxes().size(), 0u);
            });
            return preferences.option("PrintQuality");
        };
        // The machine isn't renewed between the two titles, so the second round has to lift the
        // lock that the first one left.
        decide(kPhoto, {{u"ZVImprava", nullptr}}, false);
        chooseQuality(u"Fast normal");
        decide(kPhoto, {{u"ZVImprava", nullptr}});
        EXPECT_EQ(chooseQuality(u"Normal"), "Normal");
        EXPECT_EQ(chooseQuality(u"Best"), "Best");
        // The locked feature must still be off after both better qualities, which otherwise would
        // have switched it on.
        EXPECT_EQ(preferences.option("ZVImprava"), "OFF");
    }
}

/// Both printers have groups of qualities, in another order.
TEST_F(Locks, OfTheQualityHoldBehindAnotherPrintersSettings) {
    DevmodeBuffer offices = confirmDocumentSheet(nullptr, kOffice, nullptr);
    decide(kInk, {{u"PrintQuality", u"Best"}});
    ASSERT_TRUE(completeInstallation(kInk));  // everybody starts with it
    // The settings come from the office printer, so a group's place in its list means another
    // quality here. The decision has to win over whatever such a place would select: 1200 dots for
    // "Best".
    DevmodeBuffer confirmed = confirmDocumentSheet(nullptr, kInk, offices.get());
    EXPECT_EQ(confirmed.get()->dmPrintQuality, 1200);
}

TEST_F(Locks, AreNamedWhereOnlyTheSettingsKnowThem) {
    PageSheet preferences(kOffice);
    preferences.use(u"Finishing", [](HWND page) {
        EXPECT_TRUE(choose(page, u"Print on both sides", u"Flip on long edge"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_BOOKLET_PRINTING, u"Left Edge Binding"));
    });
    // Locks the binding just chosen, whatever it is, since the option is null.
    decide(kOffice, {{u"BookletPrintingChoice", nullptr}});
    preferences.use(u"Finishing", [](HWND page) {
        answerMessageBoxes({IDOK});
        // Unticking both sides would end the booklet. The click has to be refused with a message
        // that names the booklet and its option, and the box stays ticked.
        click(page, IDC_CHK_DUPLEX);
        const auto told = takeMessageBoxes();
        ASSERT_EQ(told.size(), 1u);
        EXPECT_THAT(platform::toUtf8(told[0].text), HasSubstr("Booklet Printing: Left Edge Binding\n"));
        EXPECT_TRUE(isChecked(page, IDC_CHK_DUPLEX));
    });
}

TEST_F(Locks, HoldWhileConstraintsComeAndGoAndPicturesAreClicked) {
    PageSheet preferences(kPrinter);
    for (const WCHAR* const feature : {u"Stapling", u"Orientation"}) lock(feature);
    preferences.use(u"Output", [](HWND page) {
        EXPECT_FALSE(isEnabled(page, IDC_CBO_STAPLE));
        // Folding and unfolding changes the constraints on other options. When they are lifted
        // again, the locked list must not become available with them.
        for (const WCHAR* const fold : {u"In half", u"None"}) {
            EXPECT_TRUE(choose(page, u"Fold", fold));
            EXPECT_FALSE(isEnabled(page, IDC_CBO_STAPLE));
        }
        answerMessageBoxes({IDOK});
        const HWND finishing = platform::testing::showPage(GetParent(page), u"Finishing");
        // The picture stays clickable although the orientation is locked, so the lock has to show
        // in a message instead.
        EXPECT_TRUE(click(finishing, IDC_BTN_PREVIEW_PORT));
        EXPECT_EQ(takeMessageBoxes().size(), 1u);
    });
    EXPECT_EQ(preferences.devmode->dmOrientation, DMORIENT_PORTRAIT);
}

TEST_F(Locks, OfCollatingLeaveTheNumberOfCopiesFree) {
    for (const WCHAR* const name : {kOffice, kOfficePostScript, kInk}) {
        SCOPED_TRACE(platform::toUtf8(name));
        PageSheet preferences(name);
        const short before = preferences.devmode->dmCollate;
        // Decides the opposite of what the settings say, so that the difference at the end proves
        // that the decision arrived.
        decide(name, {{u"Collate", before == DMCOLLATE_TRUE ? u"False" : u"True"}});
        preferences.use(u"Printing Shortcuts", [](HWND page) {
            // Copies and collating are one item with two controls. Only the row for the number may
            // stay enabled, so the item can't be locked as a whole.
            for (const SettingRow& row : pageObject(page)->allRows())
                if (row.item == DMPUB_COPIES_COLLATE)
                    EXPECT_EQ(isEnabled(page, row.control), row.kind == RowKind::Number);
            const OPTITEM* const copies =
                contextOf(*pageObject(page)).options().findById(DMPUB_COPIES_COLLATE);
            // The tree has the same division in its flags: OPTIF_EXT_DISABLED blocks the check box
            // attached to the item, while OPTIF_DISABLED would block the number too and must be
            // absent.
            EXPECT_EQ(copies->Flags & (OPTIF_DISABLED | OPTIF_EXT_DISABLED), OPTIF_EXT_DISABLED)
                << "in the tree";
        });
        EXPECT_NE(preferences.devmode->dmCollate, before);
    }
}
}  // namespace
