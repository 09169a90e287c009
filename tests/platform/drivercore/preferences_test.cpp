// The sample printers as a person meets them: installed, their preferences opened and changed.
#include <winspool.h>

#include <fstream>
#include <regex>

#include "drivercore/job_settings.h"
#include "drivercore/options.h"
#include "drivercore/packages.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "support.h"
#include "testing/installed_machine.h"
#include "testing/option_page.h"
#include "testing/system.h"
#include "testing/windows.h"

using namespace platform::testing;

/// The printers' plug-in takes what its pages show out of the tree.
static void useCoreAlone() {
    // Each PrintingPreferences test calls this before it opens a Preferences. The SamplePrinters
    // tests leave it out, because they read the driver disk directly and open no sheet.
    useInstalledMachine();
    platform::addModule(u"C:\\WINDOWS\\system32\\spool\\drivers\\w32x86\\3\\brenzat.dll", {});
}

// Shows the same DEVMODE in a sheet twice: OK has to write the choices into it, and Cancel has to
// leave it as the first round left it.
TEST(PrintingPreferences, ShowConflictsAndKeepWhatIsChosen) {
    useCoreAlone();
    Preferences preferences(u"Quorvane Officeline C640");
    // Asks the driver what it makes of the DEVMODE instead of reading the page, so the test sees
    // what was stored. The pointer is fetched anew at each call.
    const auto medium = [&] {
        return platform::drivercore::jobSettings(preferences.name, preferences.devmode.get())
            ->options.at("MediaType");
    };
    const LONG confirmed = preferences.show([&](HWND sheet, HWND page) {
        EXPECT_TRUE(chooseOption(page, u"Print on both sides", u"Flip on long edge"));
        EXPECT_TRUE(chooseOption(page, u"Paper type", u"Transparency"));
        // Both choices are taken although they exclude each other, and the sign stands at the
        // two-sided setting even though the paper type was chosen last.
        EXPECT_TRUE(hasConflictSign(page, u"Print on both sides"));
        keepPicture(sheet, "preferences");
        EXPECT_TRUE(chooseOption(page, u"Paper type", u"Labels"));
        // With two-sided printing off again, the pair from above is gone before OK. A conflict
        // that is still there on OK brings up a question, as SayWhatGivesWayBeforeItDoes shows,
        // and no answer is prepared here.
        EXPECT_TRUE(chooseOption(page, u"Print on both sides", u"Off"));
        EXPECT_TRUE(click(sheet, IDOK));
    });
    EXPECT_EQ(confirmed, IDOK);
    EXPECT_EQ(medium(), "LABELS");
    const LONG cancelled = preferences.show([&](HWND sheet, HWND page) {
        EXPECT_EQ(optionLine(page, u"Paper type"), u"Paper type: Labels");
        EXPECT_TRUE(chooseOption(page, u"Paper type", u"Plain"));
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
    EXPECT_EQ(cancelled, IDCANCEL);
    EXPECT_EQ(medium(), "LABELS");
}

// One undo takes back both choices, not just the latest. OK then writes what the sheet opened
// with.
TEST(PrintingPreferences, UndoneChoicesStayUndone) {
    useCoreAlone();
    Preferences preferences(u"Quorvane Officeline C640");
    // The default paper is up to the printer, so it is noted before the sheet can write to the
    // DEVMODE.
    const SHORT paper = preferences.devmode->dmPaperSize;
    preferences.show([&](HWND sheet, HWND page) {
        EXPECT_TRUE(chooseOption(page, u"Print on both sides", u"Flip on long edge"));
        EXPECT_TRUE(chooseOption(page, u"Paper size", u"A3"));
        EXPECT_TRUE(undoOptions(page));
        EXPECT_TRUE(click(sheet, IDOK));
    });
    EXPECT_EQ(preferences.devmode->dmDuplex, DMDUP_SIMPLEX);
    EXPECT_EQ(preferences.devmode->dmPaperSize, paper);
}

// Suppose Badge, Card and Flyer stand at places n, n+1 and n+2 of the paper list. Once Badge is
// deleted, Card is at n and Flyer at n+1. An undo that went back to the noted place n+1 would land
// on Flyer, so the test expects the name Card.
TEST(PrintingPreferences, GoBackToAPaperThatHasAnotherPlaceByNow) {
    useCoreAlone();
    Preferences preferences(u"Quorvane Officeline C640");
    for (const WCHAR* const name : {u"Badge", u"Card", u"Flyer"}) {
        // Forms are measured in thousandths of a millimetre: 120 by 180 mm, printable to the
        // edges. The three have the same size, so a wrong paper shows by its name alone.
        FORM_INFO_1W form{FORM_USER, const_cast<LPWSTR>(name), {120000, 180000}, {0, 0, 120000, 180000}};
        ASSERT_TRUE(AddFormW(preferences.printer, 1, reinterpret_cast<LPBYTE>(&form)));
    }
    preferences.show([&](HWND sheet, HWND page) {
        EXPECT_TRUE(chooseOption(page, u"Paper size", u"Card"));
        // Apply moves the point that undo returns to: from here on it is Card, not the paper the
        // sheet opened with.
        EXPECT_TRUE(click(sheet, kApplyButton));
        EXPECT_TRUE(chooseOption(page, u"Paper size", u"A4"));
        ASSERT_TRUE(DeleteFormW(preferences.printer, const_cast<LPWSTR>(u"Badge")));
        EXPECT_TRUE(chooseOption(page, u"Print on both sides", u"Flip on long edge"));
        EXPECT_TRUE(undoOptions(page));
        EXPECT_EQ(optionLine(page, u"Paper size"), u"Paper size: Card");
        EXPECT_TRUE(click(sheet, IDOK));
    });
}

TEST(PrintingPreferences, SayWhatGivesWayBeforeItDoes) {
    useCoreAlone();
    Preferences preferences(u"Quorvane Officeline C640");
    // The answers have to be queued before the sheet opens, because the boxes come up inside the
    // clicks on OK. The first click gets Cancel and the sheet stays open; the second gets OK and
    // closes it.
    answerMessageBoxes({IDCANCEL, IDOK});
    const LONG confirmed = preferences.show([&](HWND sheet, HWND page) {
        EXPECT_TRUE(chooseOption(page, u"Paper size", u"A6"));
        EXPECT_TRUE(chooseOption(page, u"Print on both sides", u"Flip on long edge"));
        EXPECT_TRUE(click(sheet, IDOK));
        EXPECT_EQ(optionLine(page, u"Paper size"), u"Paper size: A6");  // declined: nothing has changed
        EXPECT_TRUE(click(sheet, IDOK));
    });
    EXPECT_EQ(confirmed, IDOK);
    const auto told = takeMessageBoxes();
    ASSERT_EQ(told.size(), 2u);
    // The first text has to name both sides of the conflict and what comes instead. A6 is to
    // become A4, since two-sided printing was chosen later and stays.
    for (const char16_t* line : {u"Paper size: A6\n", u"Print on both sides: Flip on long edge\n",
                                 u"instead:\n\n    Paper size: A4\n"})
        EXPECT_NE(told[0].text.find(line), std::u16string::npos) << platform::toUtf8(told[0].text);
    EXPECT_EQ(preferences.devmode->dmDuplex, DMDUP_VERTICAL);
}

TEST(PrintingPreferences, SayThatATrayHasGone) {
    useCoreAlone();
    // 7 is the system's DMBIN_AUTO; 258 lies above DMBIN_USER, 256, where drivers number their own
    // trays.
    constexpr short kAutomatic = 7, kTray2 = 258;
    EXPECT_TRUE(fitPrinter(u"Quorvane Officeline C640", u"Tray 2", u"Not available"));
    Preferences preferences(u"Quorvane Officeline C640");
    // The source is written straight into the DEVMODE, as in a document from the time when the
    // tray was there. Nothing is chosen in the sheet, so OK has to find a conflict that came in
    // with the document.
    preferences.devmode->dmDefaultSource = kTray2;
    answerMessageBoxes({IDOK});
    preferences.show([](HWND sheet, HWND) { EXPECT_TRUE(click(sheet, IDOK)); });
    const auto told = takeMessageBoxes();
    ASSERT_EQ(told.size(), 1u);
    EXPECT_NE(told[0].text.find(u"    Paper source: Tray 2\n    Tray 2: Not available\n"),
              std::u16string::npos)
        << platform::toUtf8(told[0].text);
    EXPECT_EQ(preferences.devmode->dmDefaultSource, kAutomatic);
}

// Once something has been applied, Cancel drops only what came after it: Landscape stays, Labels
// does not, and show reports IDOK although the sheet was left with Cancel.
TEST(PrintingPreferences, ApplyCountsAtOnce) {
    useCoreAlone();
    Preferences preferences(u"Quorvane Officeline C640");
    const LONG closed = preferences.show([&](HWND sheet, HWND page) {
        EXPECT_TRUE(chooseOption(page, u"Orientation", u"Landscape"));
        EXPECT_TRUE(click(sheet, kApplyButton));
        // Checked while the sheet is still open, which proves that Apply itself wrote the DEVMODE
        // and not the closing of the sheet.
        EXPECT_EQ(preferences.devmode->dmOrientation, DMORIENT_LANDSCAPE);
        EXPECT_TRUE(chooseOption(page, u"Paper type", u"Labels"));
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
    EXPECT_EQ(closed, IDOK);
    EXPECT_EQ(preferences.devmode->dmOrientation, DMORIENT_LANDSCAPE);
    // Asks only that Labels was dropped, so the test does not depend on the printer's default
    // paper type.
    EXPECT_NE(platform::drivercore::jobSettings(preferences.name, preferences.devmode.get())
                  ->options.at("MediaType"),
              "LABELS");
}

TEST(PrintingPreferences, TakeFormsThatUsersAdd) {
    useCoreAlone();
    Preferences preferences(u"Quorvane Officeline C640");
    const auto add = [&](const char16_t* name, LONG width, LONG length) {
        FORM_INFO_1W form{FORM_USER, const_cast<LPWSTR>(name), {width, length}, {0, 0, width, length}};
        EXPECT_TRUE(AddFormW(preferences.printer, 1, reinterpret_cast<LPBYTE>(&form)));
    };
    const auto remove = [&](const char16_t* name) {
        EXPECT_TRUE(DeleteFormW(preferences.printer, const_cast<LPWSTR>(name)));
    };
    // Without an output buffer DeviceCapabilities returns the number of entries.
    const auto count = [&](WORD which) {
        return DeviceCapabilitiesW(preferences.name.c_str(), nullptr, which, nullptr, nullptr);
    };
    const int papers = count(DC_PAPERS);
    add(u"Badge", 98000, 148000);
    add(u"Wallpaper", 2000000, 3000000);  // no paper for this printer
    // Two forms were added but just one fits: Badge is 98 by 148 mm, Wallpaper 2 by 3 m. Numbers
    // and names have to grow alike, since programs match the two lists by position.
    EXPECT_EQ(count(DC_PAPERS), papers + 1);
    EXPECT_EQ(count(DC_PAPERNAMES), papers + 1);

    preferences.show([&](HWND sheet, HWND page) {
        add(u"Card", 120000, 160000);  // as a page of the sheet would
        EXPECT_TRUE(chooseOption(page, u"Paper size", u"Card"));
        EXPECT_TRUE(click(sheet, IDOK));
    });
    EXPECT_EQ(std::u16string_view(preferences.devmode->dmFormName), u"Card");
    // dmPaperWidth counts tenths of a millimetre, forms count thousandths: 120000 becomes 1200.
    EXPECT_EQ(preferences.devmode->dmPaperWidth, 1200);
    remove(u"Badge");  // the card's number moves
    preferences.show([&](HWND sheet, HWND page) {
        EXPECT_EQ(optionLine(page, u"Paper size"), u"Paper size: Card");
        // The paper vanishes while it is selected in the open sheet, and its line has to fall back
        // to A4.
        remove(u"Card");
        EXPECT_TRUE(selectOption(page, u"Paper size"));
        EXPECT_EQ(optionLine(page, u"Paper size"), u"Paper size: A4");
        // Cancel matters here: the DEVMODE goes on asking for Card, which the next steps need.
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
    add(u"CARD", 130000, 160000);  // the same name to the spooler
    // The DEVMODE still carries the width 1200 of the old Card. 130000 therefore shows that the
    // name is found whatever its case, and that the form's present size counts.
    EXPECT_EQ(platform::drivercore::jobSettings(preferences.name, preferences.devmode.get())->paper.cx,
              130000);
    remove(u"CARD");
    preferences.show([&](HWND sheet, HWND page) {  // the document still asks for the card
        EXPECT_EQ(optionLine(page, u"Paper size"), u"Paper size: A4");
        EXPECT_TRUE(click(sheet, IDOK));
    });
    EXPECT_EQ(preferences.devmode->dmPaperSize, DMPAPER_A4);
}

/// DEVMODEs have room for 31 letters of a form's name.
TEST(PrintingPreferences, TellFormsApartWhoseNamesBeginAlike) {
    useCoreAlone();
    Preferences preferences(u"Quorvane Officeline C640");
    LONG width = 100000;
    // The two invitations share their first 31 letters, up to and including the comma, and so look
    // alike in dmFormName. The widths tell them apart: Badge gets 110000, the narrow one 120000
    // and the wide one 130000.
    for (const WCHAR* const name :
         {u"Badge", u"Invitation to our summer party, narrow", u"Invitation to our summer party, wide"}) {
        width += 10000;
        FORM_INFO_1W form{FORM_USER, const_cast<LPWSTR>(name), {width, 180000}, {0, 0, width, 180000}};
        ASSERT_TRUE(AddFormW(preferences.printer, 1, reinterpret_cast<LPBYTE>(&form)));
    }
    const auto printedWidth = [&](const DEVMODEW* settings) {
        return platform::drivercore::jobSettings(preferences.name, settings)->paper.cx;
    };
    preferences.show([](HWND sheet, HWND page) {
        EXPECT_TRUE(chooseOption(page, u"Paper size", u"Invitation to our summer party, wide"));
        EXPECT_TRUE(click(sheet, IDOK));
    });
    EXPECT_EQ(preferences.devmode->dmPaperWidth, 1300);
    DEVMODEW program = *preferences.devmode.get();  // without what the driver keeps behind it
    // The copy holds the public fields alone. If dmDriverExtra kept its value, a reader would look
    // for private data behind the copy, where there is none.
    program.dmDriverExtra = 0;
    EXPECT_EQ(printedWidth(&program), 130000);
    // Without Badge both invitations move up one place, so the number noted for the wide one no
    // longer stands for it.
    ASSERT_TRUE(DeleteFormW(preferences.printer, const_cast<LPWSTR>(u"Badge")));
    EXPECT_EQ(printedWidth(preferences.devmode.get()), 130000);
}

TEST(SamplePrinters, CanAlwaysBeBroughtToPeace) {
    const auto packages = platform::drivercore::packagesIn(platform::driverDisk());
    // An empty disk would let the loop pass without checking anything.
    EXPECT_FALSE(packages.empty());
    for (const auto& package : packages) {
        const auto description = platform::drivercore::readDescription(platform::driverDisk() /
                                                                       platform::toUtf8(package.dataFile));
        platform::drivercore::Choices choices(description);
        EXPECT_FALSE(choices.hasConflict()) << description->modelName;
        // A fixed start makes a failure repeatable. Each later round begins with what the resolve
        // before it left, so the choices wander through many states.
        std::uint32_t random = 7;
        for (int round = 0; round < 200; ++round) {
            for (int i = 0; i < static_cast<int>(description->features.size()); ++i) {
                // The product wraps at 32 bits, which is defined for unsigned numbers. The low
                // bits of such a generator repeat quickly, hence the shift by 8 before the
                // remainder picks an option in range.
                random = random * 1664525 + 1013904223;
                choices.choose(
                    i, static_cast<int>((random >> 8) %
                                        description->features[static_cast<std::size_t>(i)].options.size()));
            }
            choices.resolve();
            // A conflict at a printer-wide feature is let pass after resolve; at the other
            // features none may be left.
            for (int i = 0; i < static_cast<int>(description->features.size()); ++i)
                EXPECT_FALSE(choices.conflicts(i, choices.chosen(i)) &&
                             !description->features[static_cast<std::size_t>(i)].printerWide)
                    << description->modelName << " "
                    << description->features[static_cast<std::size_t>(i)].keyword;
        }
        for (const std::u16string& file : package.dependentFiles) {
            // Libraries are built, the rest must have come along.
            const bool exists = std::filesystem::exists(platform::driverDisk() / platform::toUtf8(file));
            EXPECT_TRUE(exists || platform::foldCase(file).ends_with(u".dll")) << platform::toUtf8(file);
        }
    }
}

TEST(SamplePrinters, FeatureFilesNameWhatThePrinterHas) {
    for (const auto& package : platform::drivercore::packagesIn(platform::driverDisk())) {
        const std::filesystem::path file = platform::driverDisk() / platform::toUtf8(package.dataFile);
        const auto description = platform::drivercore::readDescription(file);
        const auto rules = std::find_if(description->attributes.begin(), description->attributes.end(),
                                        [](const auto& one) { return one.keyword == "ZVXMLFileUsed"; });
        ASSERT_NE(rules, description->attributes.end()) << file;
        // A file that cannot be opened gives an empty text, no matches and a count of 0, which the
        // last check of the loop reports.
        std::ifstream in(platform::driverDisk() / rules->value);
        const std::string text{std::istreambuf_iterator<char>(in), {}};
        // The first group ends at the first dot, the second at the next tag: Duplex.None would
        // give the feature Duplex and the option None. Elements without a dot are passed over.
        const std::regex choice("<(?:select_option|setting)>([^.<]*)\\.([^<]*)<");
        int count = 0;
        for (std::sregex_iterator found(text.begin(), text.end(), choice), end; found != end;
             ++found, ++count) {
            const int feature = description->featureIndex((*found)[1].str());
            ASSERT_GE(feature, 0) << found->str();
            // How a shortcut asks for a booklet; the driver has no such option.
            if ((*found)[2].str().ends_with("EdgeBinding")) continue;
            EXPECT_GE(platform::drivercore::optionIndex(
                          description->features[static_cast<std::size_t>(feature)], (*found)[2].str()),
                      0)
                << found->str();
        }
        EXPECT_GT(count, 0) << file;
    }
}
