// Whatever way settings come, by a program, a ticket, a shortcut or from an earlier time: the sheet that
// opens with them settles what can't be printed together, and nothing that somebody chose on purpose.
#include <set>

#include "../page_sheet.h"
#include "../seen_sheet.h"
#include "device/name_lists.h"
#include "drivercore/printer.h"
#include "escape_blocks.h"
#include "exchange/settings_source.h"
#include "kernel/paths.h"
#include "owned.h"
#include "printer_data.h"
#include "resources/group_controls.h"
#include "resources/job_storage_page.h"
#include "rules/colour/colour_choice.h"
#include "settings/settings_codes.h"
#include "settings/user_forms.h"
#include "shortcuts/sheet_sets.h"
#include "spooler/rendering/sheet_settings.h"

using namespace page_tests;

namespace {
using Act = std::function<void(PageSheet& preferences)>;

// Shows the sheet and presses OK without touching a page, so whatever differs afterwards in the
// DEVMODE was settled by opening and closing the sheet, not by a choice made here.
void confirm(PageSheet& preferences) {
    preferences.show([](HWND sheet, HWND) { EXPECT_TRUE(platform::testing::click(sheet, IDOK)); });
}

/// A program changes the DEVMODE, and shows the preferences.
Act byProgram(const std::function<void(DEVMODEW& devmode, PrivateDevmode& settings)>& change) {
    // The change is copied into the closure, because the tables below build their Acts from
    // temporaries and run them much later. Nothing happens until the Act is called with a sheet.
    return [change](PageSheet& preferences) {
        // Both arguments belong to one DEVMODE: the public structure and the driver's private
        // block behind it. The change has to be made before confirm(), since the sheet must open
        // with it.
        change(*preferences.devmode.get(), *settingsBlockOf(preferences.devmode.get()));
        confirm(preferences);
    };
}

/// Options of the driver, without any rule.
void chooseOptions(HANDLE printer, DEVMODEW& devmode,
                   std::initializer_list<std::pair<const char*, const char*>> options) {
    namespace core = platform::drivercore;
    // The printer's settings come first, and the DEVMODE is read over them. What the caller
    // doesn't name therefore keeps its value when updateDevmode() writes the lot back.
    core::Settings settings = core::printerSettings(core::printerOf(printer));
    core::readDevmode(devmode, settings);
    for (const auto& [feature, option] : options) {
        // The index serves twice: it finds the feature's description, in which the option's name
        // is looked up, and it tells choose() which feature to set. Both names must be the
        // driver's own, such as "MediaType" and "CARDSTOCK".
        const int place = settings.choices.description().featureIndex(feature);
        const auto& about = settings.choices.description().features[static_cast<std::size_t>(place)];
        settings.choices.choose(place, core::optionIndex(about, option));
    }
    // Everything is written back into the caller's DEVMODE. Fields that a test sets by hand, such
    // as dmDuplex or dmScale, are therefore set after this function and not before.
    core::updateDevmode(settings, devmode);
}

/// One that has an administrator.
Printer configured(const WCHAR* name) {
    // Full access is needed because the text below, and later the administrator's settings and
    // locks, are written through this same handle. The caller gets the open printer and can pass
    // it straight on to storeLock().
    Printer printer(name, PRINTER_ALL_ACCESS);
    writePrinterText(printer.get(), nullptr, u"KFGExist", u"True");
    return printer;
}

// Holds bare pointers and owns nothing. The tables fill it with string literals, so copies of a
// Word stay good for the whole run.
struct Word {
    const char *feature, *option;
};
/// The ticket's manager is told which settings hold: "applied" and "refused" stand before them.
std::string convert(PageSheet& preferences, const std::vector<Word>& words) {
    // One file serves both ways: the request is written to it, the converter puts its answer into
    // it, and the end of the function reads that answer. Each call overwrites the ticket before.
    constexpr WCHAR kTicket[] = u"C:\\ticket.xml";
    constexpr WCHAR kManager[] = u"C:\\WINDOWS\\system32\\spool\\drivers\\w32x86\\3\\drumlet.DLL";
    constexpr DWORD kAnnotated = 2;
    std::ofstream ticket(platform::hostPath(kTicket));
    ticket << "<configuration><current><printing>";
    // The words go into the XML as they are, without escaping, so a feature or option with an
    // ampersand or an angle bracket would spoil the ticket.
    for (const auto& [feature, option] : words)
        ticket << "<feature><name>" << feature << "</name><value>" << option << "</value></feature>";
    ticket << "</printing></current></configuration>";
    // Closing flushes the stream. Without it the converter could open a file that still lacks its
    // end, for the stream object lives until the function returns.
    ticket.close();
    const Library plugin(LoadLibraryW(u"brenzat.dll"));
    // GetProcAddress() gives an untyped function, so the cast has to repeat the exported signature
    // exactly; the compiler can't check it. The DEVMODE is changed in place, and no sheet is
    // opened here, so a ticket's result can be read straight from the preferences.
    reinterpret_cast<void (*)(const WCHAR*, const WCHAR*, DEVMODEW*, const WCHAR*, DWORD)>(
        GetProcAddress(plugin.get(), "ConvertTicket"))(preferences.name.c_str(), kTicket,
                                                       preferences.devmode.get(), kManager, kAnnotated);
    std::ifstream annotated(platform::hostPath(kTicket));
    // Takes the whole annotated file as one string, line breaks included, for the tests to search.
    // The empty braces are the iterator that marks the end of the stream.
    return {std::istreambuf_iterator<char>(annotated), {}};
}
Act byTicket(std::initializer_list<Word> words) {
    // An initializer list's array is gone once the statement that made it ends, while the Act is
    // kept in a table. So the words are copied into a vector of the closure's own. The annotated
    // text is dropped here; tests that need it call convert() themselves.
    return [words = std::vector(words)](PageSheet& preferences) { convert(preferences, words); };
}

/// Both sides are locked. One ticket makes a booklet of them, the next wants single pages on one side.
Act behindBooklet(const char* orientation) {
    // Expects the lock to outlive both tickets. After a booklet on "Portrait" the sheet must end
    // at "Vertical 1 both sides", after one on "Landscape" at "Horizontal 1 both sides", although
    // the second ticket asks for "OFF".
    return [orientation](PageSheet& preferences) {
        const Printer printer = configured(preferences.name.c_str());
        // The value and its lock go by different names: "DuplexEdge" says which edge, "Duplex" is
        // what gets locked.
        storeAdministratorSetting(printer.get(), kPrintingSection, u"DuplexEdge", u"LongEdge");
        storeLock(printer.get(), kPrintingSection, u"Duplex", true);
        convert(preferences, {{"Orientation", orientation}, {"BookletPrintingChoice", "LeftEdge"}});
        // Makes sure that there is a booklet to come back from. Otherwise the expected single page
        // could be met without the second ticket doing anything. A failure leaves only this
        // closure, and the caller still compares its options.
        ASSERT_EQ(preferences.option("PagesPerSheet"), "Booklet");
        convert(preferences,
                {{"BookletPrintingChoice", "Off"}, {"NUpChoice", "OneUp"}, {"DuplexEdge", "OFF"}});
    };
}

// The order of pages is chosen second and against what both sides bring by themselves: the rows
// with a program or a ticket expect BackToFront there. FrontToBack at the end thus proves that the
// choice was kept.
void chooseFrontToBack(HWND page) {
    EXPECT_TRUE(choose(page, u"Print on both sides", u"Flip on long edge"));
    EXPECT_TRUE(choose(page, u"Page order", u"Front to Back"));
}
/// Kept under a name, and chosen again after something else.
void keepInShortcut(PageSheet& preferences) {
    preferences.use(u"Finishing", [](HWND page) {
        chooseFrontToBack(page);
        auto& sheet = const_cast<CZVUiContext&>(contextOf(*pageObject(page)));
        // The set is taken while both sides and Front to Back are chosen. Switching both sides off
        // afterwards gives applySet() something to bring back; without that step the test would
        // pass even if the shortcut did nothing.
        const QuickSet kept = setOfSheet(sheet, u"Kept");
        EXPECT_TRUE(choose(page, u"Print on both sides", u"Off"));
        applySet(sheet, kept);
    });
}

struct Doors : PageTest {};

// Runs one table through several ways in: a changed DEVMODE, a ticket, a shortcut, a reopened
// sheet, a lock. Each row starts from a fresh machine, performs its act, and compares the options
// that are left with one line of text.
TEST_F(Doors, LeaveWhatWasChosenOnPurposeAndSettleTheRest) {
    // This number goes into dmPaperSize, and the driver is expected to name it ZV_BORDERLESS_A4.
    // In the row with a locked side the same number must end as plain A4, because there the paper
    // gives way.
    constexpr short kBorderlessA4 = 301;
    const auto bothSides = [](DEVMODEW& devmode, PrivateDevmode&) { devmode.dmDuplex = DMDUP_VERTICAL; };
    // The text in "then" lists the options in the order of "features" and ends with what the print
    // processor sees. The two may differ: "TRANSPARENCY None TRUE both sides" means that the unit
    // turns nothing (None), a person does (TRUE), and the job still has two sides.
    const struct {
        const char* what;
        const WCHAR* printer;
        Act act;
        std::vector<std::string> features;
        const char* then;
    } cases[] = {
        // Ink printers need the last page first.
        {"both sides by a program",
         kInk,
         byProgram(bothSides),
         {"Duplex", "PageOrder"},
         "Vertical BackToFront both sides"},
        {"both sides by a ticket",
         kPhoto,
         byTicket({{"DuplexEdge", "LongEdge"}}),
         {"Duplex", "PageOrder"},
         "Vertical BackToFront both sides"},
        {"the order beside them in a ticket",
         kPhoto,
         byTicket({{"DuplexEdge", "LongEdge"}, {"PageOrder", "FrontToBack"}}),
         {"Duplex", "PageOrder"},
         "Vertical FrontToBack both sides"},
        {"the order beside them, reopened",
         kInk,
         [](PageSheet& preferences) {
             // use() makes the choice on the page, and confirm() opens the sheet once more. The
             // second opening is the point here: it must not take the chosen order for a leftover
             // and turn it round.
             preferences.use(u"Finishing", chooseFrontToBack);
             confirm(preferences);
         },
         {"Duplex", "PageOrder"},
         "Vertical FrontToBack both sides"},
        {"the order beside them, in a shortcut",
         kInk,
         keepInShortcut,
         {"Duplex", "PageOrder"},
         "Vertical FrontToBack both sides"},
        {"a locked order beside them",
         kInk,
         [&](PageSheet& preferences) {
             // Only the lock is stored, without an administrator's value, so the order that
             // already holds is what gets locked. That is FrontToBack, which the row expects
             // although both sides would otherwise bring BackToFront.
             const Printer printer = configured(kInk);
             storeLock(printer.get(), kPrintingSection, u"PageOrder", true);
             // Runs at once on the same preferences, after the lock is in place, so the sheet
             // meets the lock when it opens.
             byProgram(bothSides)(preferences);
         },
         {"Duplex", "PageOrder"},
         "Vertical FrontToBack both sides"},
        // Whether anybody looked at the page with the paper or not.
        {"borderless paper by a program",
         kPhoto,
         byProgram([](DEVMODEW& devmode, PrivateDevmode&) { devmode.dmPaperSize = kBorderlessA4; }),
         {"PaperSize", "ZVBorderLessPhoto"},
         "ZV_BORDERLESS_A4 TRUE one side"},
        // In the words that only the printer hears.
        {"landscape by a program",
         kOfficePostScript,
         byProgram([](DEVMODEW& devmode, PrivateDevmode&) { devmode.dmOrientation = DMORIENT_LANDSCAPE; }),
         {"ZVOrientation"},
         "ZVOrientationLandscape one side"},
        {"grayscale by a ticket",
         kPhoto,
         byTicket({{"PrintColorAsGray", "True"}}),
         {"ZVColorOptions"},
         "Gray one side"},
        // A person turns what the unit can't.
        {"transparencies by a ticket",
         kInk,
         byTicket({{"MediaType", "TRANSPARENCY"}, {"DuplexEdge", "LongEdge"}}),
         {"MediaType", "Duplex", "ZVPrintOnBothSidesManually"},
         "TRANSPARENCY None TRUE both sides"},
        {"a poster and both sides by a ticket",
         kOffice,
         byTicket({{"DuplexEdge", "LongEdge"}, {"ZVPosterPrinting", "TRUE"}}),
         {"ZVPosterPrinting", "Duplex", "ZVPrintOnBothSidesManually"},
         "FALSE Vertical FALSE both sides"},
        {"an envelope by a ticket",
         kPhoto,
         byTicket({{"PaperSize", "ENV_10"}, {"DuplexEdge", "LongEdge"}}),
         {"PaperSize", "Duplex", "ZVPrintOnBothSidesManually"},
         "ENV_10 None TRUE both sides"},
        {"the finest dots by a ticket",
         kInk,
         byTicket({{"ZVMaximumDetail", "True"}}),
         {"ZVMaximumDetail", "Resolution"},
         "True 1200dpi one side"},
        {"a banner and both sides by a ticket",
         kPhoto,
         byTicket({{"PaperSize", "A4_BANNER"}, {"DuplexEdge", "LongEdge"}}),
         {"PaperSize", "Duplex", "PageOrder"},
         "ZV_BANNER_A4 None BackToFront one side"},
        {"two kinds of margins by a ticket",
         kPhoto,
         byTicket({{"ZVMinimizeMargins", "TRUE"}, {"ZVSymmetricMargins", "TRUE"}}),
         {"ZVMinimizeMargins", "ZVSymmetricMargins"},
         "FALSE TRUE one side"},
        {"margins and order beside a poster in a ticket",
         kPhoto,
         byTicket({{"ZVPosterPrintingOptionSUI", "2x2"},
                   {"ZVMinimizeMargins", "TRUE"},
                   {"PageOrder", "BackToFront"}}),
         {"ZVPosterPrintingOptionSUI", "ZVMinimizeMargins", "PageOrder"},
         "2x2 TRUE BackToFront one side"},
        {"sheets in a shortcut that saves paper on the roll",
         kWide,
         [](PageSheet& preferences) {
             preferences.use(u"Features", [](HWND page) {
                 auto& sheet = contextOf(*pageObject(page));
                 QuickSet kept = setOfSheet(sheet, u"Kept");
                 // Alters the kept set by hand into one that contradicts itself: cut sheets
                 // together with two options for the roll. The sheets must win, so both options of
                 // the roll are expected to be FALSE afterwards.
                 for (SetOption& each : kept.options) {
                     if (each.feature == u"InputBin") each.option = u"Sheet";
                     if (each.feature == u"ZVSaveRollPaper" || each.feature == u"ZVAutorotate")
                         each.option = u"TRUE";
                 }
                 applySet(sheet, kept);
             });
         },
         {"InputBin", "ZVSaveRollPaper", "ZVAutorotate"},
         "Sheet FALSE FALSE one side"},
        {"the smallest margins and both sides by a ticket",
         kInk,
         byTicket({{"ZVMinimizeMargins", "TRUE"}, {"DuplexEdge", "LongEdge"}}),
         {"ZVMinimizeMargins", "Duplex", "ZVPrintOnBothSidesManually"},
         "FALSE Vertical FALSE both sides"},
        {"the smallest margins and both sides by a program",
         kInk,
         [](PageSheet& preferences) {
             byProgram([&](DEVMODEW& devmode, PrivateDevmode&) {
                 // The driver's option is written first and the public field after it, because
                 // chooseOptions() writes the whole DEVMODE anew. The sheet then opens with
                 // margins and both sides that nobody has reconciled.
                 chooseOptions(preferences.printer, devmode, {{"ZVMinimizeMargins", "TRUE"}});
                 devmode.dmDuplex = DMDUP_VERTICAL;
                 // Marks dmDuplex as a field that counts; a DEVMODE's reader may pass over a value
                 // whose bit isn't set.
                 devmode.dmFields |= DM_DUPLEX;
             })(preferences);
         },
         {"ZVMinimizeMargins", "Duplex", "ZVPrintOnBothSidesManually"},
         "FALSE Vertical FALSE both sides"},
        {"both sides by a program beside the locked smallest margins",
         kInk,
         [&](PageSheet& preferences) {
             // The counterpart of the row before. Unlocked, the margins give way and the unit
             // turns the paper: "FALSE Vertical FALSE". Locked, they stay, and a person has to
             // turn it: "TRUE None TRUE". In both cases the job keeps its two sides.
             const Printer printer = configured(kInk);
             storeAdministratorSetting(printer.get(), kPrintingSection, u"ZVMinimizeMargins", u"TRUE");
             storeLock(printer.get(), kPrintingSection, u"ZVMinimizeMargins", true);
             byProgram(bothSides)(preferences);
         },
         {"ZVMinimizeMargins", "Duplex", "ZVPrintOnBothSidesManually"},
         "TRUE None TRUE both sides"},
        // To come out face down, it would be bent round a roller.
        {"card stock by a ticket",
         kOffice,
         byTicket({{"MediaType", "CARDSTOCK"}}),
         {"MediaType", "FaceControl"},
         "CARDSTOCK FaceUp one side"},
        {"card stock by a program",
         kOfficePostScript,
         [](PageSheet& preferences) {
             byProgram([&](DEVMODEW& devmode, PrivateDevmode&) {
                 // Sets the card stock alone and leaves FaceControl and PageOrder as they were.
                 // Both must follow when the sheet opens: FaceUp, and with it BackToFront, so that
                 // the pile lies in order.
                 chooseOptions(preferences.printer, devmode, {{"MediaType", "CARDSTOCK"}});
             })(preferences);
         },
         {"MediaType", "FaceControl", "PageOrder"},
         "CARDSTOCK FaceUp BackToFront one side"},
        {"card stock and a locked order of pages",
         kOfficePostScript,
         [](PageSheet& preferences) {
             // With the order locked, card stock may still change the bin's side to FaceUp, but
             // the pages stay FrontToBack. The lock stops one consequence, not the whole choice.
             const Printer printer = configured(kOfficePostScript);
             storeLock(printer.get(), kPrintingSection, u"PageOrder", true);
             convert(preferences, {{"MediaType", "CARDSTOCK"}});
         },
         {"MediaType", "FaceControl", "PageOrder"},
         "CARDSTOCK FaceUp FrontToBack one side"},
        {"a bin that takes sheets face up by a ticket",
         kOfficePostScript,
         byTicket({{"OutputBin", "Left_FaceUp"}}),
         {"FaceControl", "PageOrder"},
         "FaceUp BackToFront one side"},
        {"other paper for four pages by a ticket",
         kOffice,
         byTicket({{"NUpChoice", "FourUp"},
                   {"FitToOtherSizeChoice", "FitToOtherSize"},
                   {"TargetSizeChoice", "A5"}}),
         {"PagesPerSheet"},
         "4 one side"},
        // The administrator counts more than a program.
        {"a locked side",
         kInk,
         [](PageSheet& preferences) {
             // Here two things clash that were both asked for, and the lock decides: the sides
             // stay Vertical, and the borderless paper falls back to A4.
             const Printer printer = configured(kInk);
             storeAdministratorSetting(printer.get(), kPrintingSection, u"DuplexEdge", u"LongEdge");
             storeLock(printer.get(), kPrintingSection, u"Duplex", true);
             preferences.devmode->dmPaperSize = kBorderlessA4;
             confirm(preferences);
         },
         {"Duplex", "PaperSize"},
         "Vertical A4 both sides"},
        {"locked sides behind a booklet",
         kOffice,
         behindBooklet("Portrait"),
         {"Duplex", "PagesPerSheet"},
         "Vertical 1 both sides"},
        {"locked sides behind a lying booklet",
         kOffice,
         behindBooklet("Landscape"),
         {"Duplex", "PagesPerSheet"},
         "Horizontal 1 both sides"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        // Rows store locks and administrator's settings in the printer, and these would reach the
        // following rows. So the machine is put back before the sheet of the next row is made.
        platform::testing::useInstalledMachine();
        // Some combinations make the sheet ask which of them should give way. A standing OK keeps
        // such a question from holding up the run.
        platform::testing::answerAllMessageBoxes(IDOK);
        PageSheet preferences(each.printer);
        each.act(preferences);
        std::string options;
        // Each option is followed by a space, so that the sides can be added directly: "Vertical "
        // and "BackToFront " and "both sides" make "Vertical BackToFront both sides".
        for (const std::string& feature : each.features) options += preferences.option(feature) + " ";
        // The print processor looks at the settings.
        options += preferences.settings().duplex == DMDUP_SIMPLEX ? "one side" : "both sides";
        EXPECT_EQ(options, each.then);
    }
}

/// Each brings pages to a size of its own, whatever else is said.
TEST_F(Doors, LeaveNoPercentageWhereItDoesNothing) {
    // Gives four settings that fix the size of a page, each together with 75 percent. The setting
    // must stay and the percentage go back to 100.
    const struct {
        const WCHAR* printer;
        const char *feature, *option;
        // Rows that leave out the last two values print on one side and don't fit to the paper.
        // The fitting is also what the row expects at the end, since only the percentage may
        // change.
        short sides = DMDUP_SIMPLEX;
        int fitToPaper = 0;
    } cases[] = {{kInk, "PagesPerSheet", "4"},
                 {kOffice, "PagesPerSheet", "Booklet", DMDUP_HORIZONTAL, 1},
                 {kOffice, "ZVPosterPrinting", "TRUE"},
                 {kWide, "PaperSize", "A1", DMDUP_SIMPLEX, 1}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.option);
        PageSheet preferences(each.printer);
        byProgram([&](DEVMODEW& devmode, PrivateDevmode& settings) {
            chooseOptions(preferences.printer, devmode, {{each.feature, each.option}});
            devmode.dmDuplex = each.sides;
            // The percentage stands in two places, the public field and the private block. Both
            // are set to 75 and both must end at 100, or a program and the driver would read
            // different sizes from one DEVMODE.
            devmode.dmScale = 75;
            settings.scalePercent = 75;
            settings.fitToPaper = each.fitToPaper;
        })(preferences);
        // Guards against the opposite solution, in which the percentage would survive and the
        // pages per sheet, the poster or the paper would be dropped.
        EXPECT_EQ(preferences.option(each.feature), each.option);
        EXPECT_EQ(preferences.settings().fitToPaper, each.fitToPaper);
        EXPECT_EQ(preferences.settings().scalePercent, 100);
        EXPECT_EQ(preferences.devmode->dmScale, 100);
    }
    PageSheet office(kOffice);
    // The ticket's writer must hear of it too: the percentage is reported as not applied when a
    // poster stands beside it.
    EXPECT_THAT(convert(office, {{"ScaleChoice", "75"}, {"ZVPosterPrinting", "TRUE"}}),
                testing::HasSubstr(R"("ScaleChoice" option="75" applied="false")"));
    PageSheet ink(kInk);
    // "Not applied" means not as asked, rather than left alone: 500 percent is refused in the
    // report, yet 400 is what the settings hold afterwards.
    EXPECT_THAT(convert(ink, {{"ScaleChoice", "500"}}), testing::HasSubstr(R"(applied="false")"));
    EXPECT_EQ(ink.settings().scalePercent, 400) << "the most that the printer takes";

    // The same printer keeps fitToPaper in the table above and drops the percentage. With 75
    // percent locked it is the other way round: 75 stays and fitToPaper returns to 0.
    const Printer printer = configured(kWide);
    storeAdministratorSetting(printer.get(), kPrintingSection, u"ScaleChoice", u"75");
    storeLock(printer.get(), kPrintingSection, u"ScaleChoice", true);
    PageSheet preferences(kWide);
    byProgram([](DEVMODEW&, PrivateDevmode& settings) { settings.fitToPaper = 1; })(preferences);
    EXPECT_EQ(preferences.settings().scalePercent, 75) << "the administrator counts more than a program";
    EXPECT_EQ(preferences.settings().fitToPaper, 0);
}

// Four pages on a sheet and a poster exclude each other. In the sheet that leads to exactly one
// question; a ticket has nobody to ask, so its report must say what became of each wish.
TEST_F(Doors, AskAtTheEndWhatGivesWayAndTellTickets) {
    PageSheet preferences(kOffice);
    // Only one answer is laid ready, and the boxes are counted below, so a second question would
    // be noticed.
    platform::testing::answerMessageBoxes({IDOK});
    byProgram([&](DEVMODEW& devmode, PrivateDevmode& settings) {
        settings.pagesPerSheetCode = 3;
        chooseOptions(preferences.printer, devmode, {{"PagesPerSheet", "4"}, {"ZVPosterPrinting", "TRUE"}});
    })(preferences);
    EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 1u)
        << "a person decides about four pages and a poster";

    PageSheet others(kOffice);
    const std::string ticket =
        convert(others, {{"NUpChoice", "FourUp"}, {"ZVPosterPrinting", "TRUE"}, {"Folding", "HalfFold"}});
    // Doesn't say which setting has to win, only that the report is true. Each entry pairs the
    // ticket's words with the driver's: if ZVPosterPrinting ends as anything but TRUE, the ticket
    // must hold applied="false" for it, otherwise applied="true".
    for (const auto& [setting, feature, option] :
         {std::tuple{R"("NUpChoice" option="FourUp")", "PagesPerSheet", "4"},
          {R"("ZVPosterPrinting" option="TRUE")", "ZVPosterPrinting", "TRUE"},
          {R"("Folding" option="HalfFold")", "Folding", "HalfFold"}})
        EXPECT_THAT(ticket, testing::HasSubstr(std::string("<setting feature=") + setting + " applied=\"" +
                                               (others.option(feature) == option ? "true" : "false")));
}

/// A ticket is often typed by hand.
TEST_F(Doors, KnowSizesThatPeopleMadeInAnyCaseOfLetters) {
    // The size has to exist before the ticket names it. It is stored as "Card" and asked for as
    // "CARD".
    ASSERT_TRUE(saveUserForm(Printer(kOffice, PRINTER_ALL_ACCESS).get(), u"Card", {120000, 180000}, false));
    PageSheet preferences(kOffice);
    EXPECT_THAT(convert(preferences, {{"PaperSize", "CARD"}}), testing::HasSubstr(R"(applied="true")"));
    // The DEVMODE must carry the name as it was saved and not as the ticket spells it, so that
    // later readers find the size under its own name.
    EXPECT_EQ(textIn(preferences.devmode->dmFormName), u"Card");
}

/// A program changes the DEVMODE and prints, or shows the preferences first: the same sheets come out.
TEST_F(Doors, PrintWithoutASheetWhatASheetWouldPrint) {
    using Change = void (*)(DEVMODEW & devmode);
    // The lambdas capture nothing, so they turn into plain function pointers and can be constants.
    // This one sets value and mark together, as a careful program does.
    constexpr Change kBothSides = [](DEVMODEW& devmode) {
        devmode.dmDuplex = DMDUP_VERTICAL;
        devmode.dmFields |= DM_DUPLEX;
    };
    // The value of dmDuplex stays as it was chosen before, and only its mark is taken away.
    // Printing directly and printing after the sheet must read this half statement alike. DWORD
    // makes the complement an unsigned one.
    constexpr Change kNoWordOfSides = [](DEVMODEW& devmode) { devmode.dmFields &= ~DWORD{DM_DUPLEX}; };
    // Changes only the public percentage and not the one in the private block, so the two disagree
    // until somebody settles them.
    constexpr Change kHalfSize = [](DEVMODEW& devmode) { devmode.dmScale = 50; };
    const struct {
        const char* what;
        const WCHAR* printer;
        Change change;
        const WCHAR *page = nullptr, *feature = nullptr, *option = nullptr;  // chosen before
    } cases[] = {
        {"half the size", kOffice, kHalfSize},
        {"a drawing of half the size", kWide, kHalfSize},
        {"half a page without white edges", kPhoto, kHalfSize, u"Features", u"Paper size", u"A4 borderless"},
        {"both sides of a drawing", kWide, kBothSides},
        {"both sides of borderless paper", kPhoto, kBothSides, u"Features", u"Paper size", u"A4 borderless"},
        {"both sides of a roll", kInk, kBothSides, u"Paper/Quality", u"Save paper on the roll", u"On"},
        {"both sides that a program left unmarked", kOffice, kNoWordOfSides, u"Finishing",
         u"Print on both sides", u"Flip on long edge"},
    };
    platform::testing::answerAllMessageBoxes(IDOK);
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        PageSheet preferences(each.printer);
        // Rows that name no feature start from the printer's defaults. The others first choose
        // something on a page that the later change will clash with.
        if (each.feature)
            preferences.use(each.page,
                            [&](HWND page) { EXPECT_TRUE(choose(page, each.feature, each.option)); });
        // Describes each printed side by front or back, paper size and horizontal scale, and keeps
        // equal sides apart by using a multiset. Two pages are printed, so that a sheet with two
        // sides has something on its back. The scale is written with six decimals, which hides
        // smaller differences.
        const auto printed = [&] {
            std::multiset<std::string> pages;  // which of them comes first is the sheet's to say
            for (const auto& side : preferences.print(2).sides)
                pages.insert((side.back ? "back " : "front ") + std::to_string(side.paper.cx) + "x" +
                             std::to_string(side.paper.cy) + " " +
                             std::to_string(side.pages.at(0).world.eM11));
            return pages;
        };
        // The order matters: confirm() rewrites the DEVMODE in place, so the direct print has to
        // come first, while the program's change is still unsettled.
        each.change(*preferences.devmode.get());
        const auto direct = printed();
        confirm(preferences);
        EXPECT_EQ(direct, printed());
    }
}

TEST_F(Doors, PrintAsTheUserPrefersWhereAProgramBringsNoSettings) {
    PageSheet preferences(kOffice);
    // DocumentPropertiesW() wants a device name it could write to, hence a string of its own
    // instead of the constant.
    std::u16string name = kOffice;
    DEVMODEW* const devmode = preferences.devmode.get();
    devmode->dmOrientation = DMORIENT_LANDSCAPE;
    // One buffer serves as input and output, and DM_OUT_DEFAULT stores the result as the user's
    // own preferences. Asserted, because the rest would otherwise measure the old default.
    ASSERT_EQ(DocumentPropertiesW(nullptr, preferences.printer, name.data(), devmode, devmode,
                                  DM_IN_BUFFER | DM_OUT_BUFFER | DM_OUT_DEFAULT),
              IDOK);
    // No DEVMODE is given, so the landscape format can come only from the stored preferences.
    // Wider than high shows that they were used.
    const HDC context = CreateDCW(nullptr, kOffice, nullptr, nullptr);
    EXPECT_GT(GetDeviceCaps(context, HORZSIZE), GetDeviceCaps(context, VERTSIZE));
    DeleteDC(context);
}

/// A program may keep its settings while an earlier type is deleted, which moves the others.
TEST_F(Doors, PrintOnThePaperTypeOfThatNameWithoutASheet) {
    // The driver's numbers for own paper types follow their place in the list. Silk stands second
    // among Menus, Silk and Linen and gets 267; once Menus is gone it stands first and gets 266.
    constexpr DWORD kFirstOwn = 266, kSecondOwn = 267;
    for (const WCHAR* const name : {kOffice, kOfficePostScript}) {
        SCOPED_TRACE(platform::toUtf8(name));
        const Printer printer(name, PRINTER_ALL_ACCESS);
        AnswerCache cache(printer.get());
        cache.put(kUserMedia, std::vector<std::u16string>{u"Menus", u"Silk", u"Linen"});
        PageSheet preferences(name);
        preferences.use(u"Paper/Quality",
                        [](HWND page) { EXPECT_TRUE(choose(page, u"Paper type", u"Silk")); });
        // Reads the paper type from the settings that went along with the printed side. The
        // DEVMODE in the preferences can still hold the old number, for no sheet is opened in
        // between.
        const auto printed = [&] { return preferences.print(1).sides.at(0).settings().dmMediaType; };
        EXPECT_EQ(printed(), kSecondOwn);
        // Takes away the first type behind the back of the kept DEVMODE. By number alone, 267
        // would now mean Linen; the expected 266 shows that the name decided.
        cache.put(kUserMedia, std::vector<std::u16string>{u"Silk", u"Linen"});
        EXPECT_EQ(printed(), kFirstOwn);
    }
}

/// Whoever put its sheets into a bin that takes them face up.
TEST_F(Doors, LeaveAPileInOrderThatAPersonTurns) {
    // Without the unit a person has to turn the pile, so printing stops for a dialog between the
    // two passes.
    EXPECT_TRUE(platform::testing::fitPrinter(kOffice, u"Unit for printing on both sides", u"Not installed"));
    // Sets the bin and nothing that should follow from it, without a ticket or a sheet. The
    // printing itself then has to find the right order.
    const Act byItself = [](PageSheet& preferences) {
        chooseOptions(preferences.printer, *preferences.devmode.get(), {{"OutputBin", "Left_FaceUp"}});
    };
    for (const Act& chooseBin : {byTicket({{"OutputBin", "Left_FaceUp"}}), byItself}) {
        PageSheet preferences(kOffice);
        preferences.use(u"Finishing",
                        [](HWND page) { EXPECT_TRUE(platform::testing::click(page, IDC_CHK_DUPLEX)); });
        chooseBin(preferences);
        // Registered before printing starts, since the dialog appears while print() is still
        // running. Looking for an OK button picks the dialog that waits for the person.
        platform::testing::whenDialogOpens([](HWND dialog) { return GetDlgItem(dialog, IDOK) != nullptr; },
                                           [](HWND dialog) { platform::testing::click(dialog, IDOK); });
        // Five pages make three sheets, the last with an empty back. They must lie in reading
        // order, whichever way the bin was chosen.
        EXPECT_EQ(inWords(printedSheets(preferences.print(5), true)), "1 / 2 | 3 / 4 | 5 / | ");
    }
}

/// Also where somebody chose grayscale in the driver's own words, which no program knows.
TEST_F(Doors, LetProgramsChooseColourUnlessGrayscaleIsLocked) {
    using platform::spooler::Inks;
    // The printers keep the lock on colour under different names: "PrintColorAsGray", "Option" or
    // "ColorMode". The table carries the name, so that one loop can lock them all.
    const struct {
        const WCHAR *printer, *page, *lock;
    } cases[] = {{kOffice, u"Finishing", u"PrintColorAsGray"},
                 {kOfficePostScript, u"Finishing", u"Option"},
                 {kInk, u"Finishing", u"Option"},
                 {kPhoto, u"Features", u"PrintColorAsGray"},
                 {kWide, u"Features", u"ColorMode"}};
    for (const auto& each : cases) {
        SCOPED_TRACE(platform::toUtf8(each.printer));
        PageSheet preferences(each.printer);
        // Asks what the spooler would make of the settings that travelled with the page, and so
        // judges the ink on the paper instead of an option in the driver.
        const auto printed = [&] {
            const auto log = preferences.print(1);
            return platform::spooler::sheetSettings(each.printer, &log.sides.at(0).settings())
                .format.inks.tones;
        };
        // The same comes out whether the program shows the preferences first or not.
        const auto expectWhenAskedFor = [&](short colour, Inks::Tones tones) {
            // Only the public field is changed, as by a program that doesn't know the driver. The
            // private grayscale may still say the opposite; it must agree after the sheet was
            // confirmed.
            preferences.devmode->dmColor = colour;
            EXPECT_EQ(printed(), tones);
            confirm(preferences);
            EXPECT_EQ(printed(), tones);
            EXPECT_EQ(preferences.settings().grayscale, tones == Inks::Grey);
        };
        const auto chooseGrayscale = [&] {
            preferences.use(each.page, [](HWND page) {
                chooseColour(contextOf(*pageObject(page)), ColourChoice::Grayscale);
            });
        };
        // Taken before grayscale is chosen for the first time, so this set holds colour. It is
        // used at the end to try to get past the lock.
        QuickSet inColour;
        preferences.use(each.page,
                        [&](HWND page) { inColour = setOfSheet(contextOf(*pageObject(page)), u"Kept"); });
        chooseGrayscale();
        expectWhenAskedFor(DMCOLOR_COLOR, Inks::Colour);
        expectWhenAskedFor(DMCOLOR_MONOCHROME, Inks::Grey);

        // The last check left the settings at whatever the program asked for, so grayscale is
        // chosen anew before it is locked.
        chooseGrayscale();
        storeLock(configured(each.printer).get(), kPrintingSection, each.lock, true);
        expectWhenAskedFor(DMCOLOR_COLOR, Inks::Grey);
        // Puts both options for grayscale into one string. Comparing it before and after the
        // shortcut shows a change from one way of doing it to the other, which the printed tones
        // alone wouldn't reveal.
        const auto way = [&] {  // in which it is done
            return preferences.option("ZVPrintInGrayScale") + preferences.option("JCLZVPrintInGrayScale");
        };
        const std::string locked = way();
        // The colourful shortcut meets the lock: the print stays grey, in the same way as before,
        // and dmColor must tell programs so.
        preferences.use(each.page, [&](HWND page) { applySet(contextOf(*pageObject(page)), inColour); });
        EXPECT_EQ(printed(), Inks::Grey);
        EXPECT_EQ(way(), locked);
        EXPECT_EQ(preferences.devmode->dmColor, DMCOLOR_MONOCHROME);
    }
}

/// Its own from before the lock, the part alone that all programs know, or another printer's.
TEST_F(Doors, PrintLockedGrayscaleWhateverSettingsAProgramKept) {
    for (const auto& [description, name] : platform::testing::samplePrinters()) {
        SCOPED_TRACE(description);
        platform::testing::useInstalledMachine();
        // The second sheet always belongs to another printer than the one tested: the ink printer
        // lends its settings to the others, and the office printer lends its own to the ink
        // printer.
        PageSheet program(name), others(name == kInk ? kOffice : kInk);
        // Both are confirmed before anything is locked, so these DEVMODEs know nothing of the lock
        // that follows. No sheet is opened afterwards that could tell them.
        for (PageSheet* const each : {&program, &others}) confirm(*each);
        const Printer printer = configured(name.c_str());
        storeAdministratorSetting(printer.get(), kPrintingSection, u"PrintColorAsGray", u"True");
        storeLock(printer.get(), kPrintingSection, u"PrintColorAsGray", true);
        const auto expectGrey = [&] {
            // The kept settings must still ask for colour; otherwise grey on paper would prove
            // nothing about the lock.
            ASSERT_EQ(program.devmode->dmColor, DMCOLOR_COLOR);
            const auto log = program.print(1);
            EXPECT_EQ(
                platform::spooler::sheetSettings(program.name, &log.sides.at(0).settings()).format.inks.tones,
                platform::spooler::Inks::Grey);
        };
        expectGrey();
        // With no driver bytes counted, only the public part remains valid, and the lock has to be
        // found without the private block.
        program.devmode->dmDriverExtra = 0;
        expectGrey();
        // Now the program prints on its own printer with the other one's DEVMODE, whose private
        // block was written for a different model.
        std::swap(program.devmode, others.devmode);
        expectGrey();
    }
}

TEST_F(Doors, TakeNothingFromTicketsThatWouldEndALock) {
    const Printer printer = configured(kOffice);
    PageSheet preferences(kOffice);
    // The locks are stored after the sheet object was made, so they have to be looked up when the
    // ticket is converted.
    for (const auto& [feature, option] : {std::pair{u"Stapling", u"1left"}, {u"Collate", u"True"}}) {
        storeAdministratorSetting(printer.get(), kPrintingSection, feature, option);
        storeLock(printer.get(), kPrintingSection, feature, true);
    }
    // Collate is locked itself. Folding isn't, but half a fold would push out the locked staple,
    // so it is refused as well and ends as None.
    const std::string ticket = convert(preferences, {{"Folding", "HalfFold"}, {"Collate", "False"}});
    for (const char* const refused : {R"("Folding" option="HalfFold")", R"("Collate" option="False")"})
        EXPECT_THAT(ticket,
                    testing::HasSubstr(std::string("<setting feature=") + refused + R"( applied="false")"));
    EXPECT_EQ(preferences.option("Stapling") + " " + preferences.option("Folding"), "1left None");
    EXPECT_EQ(preferences.devmode->dmCollate, DMCOLLATE_TRUE);
}

// --- jobs that wait in the printer for somebody's PIN

/// Chooses nothing but the PIN, and that the job's name needn't be shown.
void typePin(HWND page) {
    // Expects a page on which a private job with a PIN is already chosen, and tests that first.
    // Callers reach this state by a click or find it on a page that the sheet opened by itself.
    EXPECT_TRUE(isChecked(page, IDC_RB_PRIVATE_JOB) && isChecked(page, IDC_CHK_REQ_PIN));
    typeInto(page, IDC_TXT_PIN, u"0042");
    // A click turns the box over, so it is made only where the box is checked.
    if (isChecked(page, IDC_CHK_DISPLAY_JOB_ID))
        EXPECT_TRUE(platform::testing::click(page, IDC_CHK_DISPLAY_JOB_ID));
}
void choosePrivately(PageSheet& preferences) {
    preferences.use(u"Job Storage", [](HWND page) {
        EXPECT_TRUE(platform::testing::click(page, IDC_RB_PRIVATE_JOB));
        // Some printers may check the box together with the private job. Clicking then would
        // switch the PIN off again.
        if (!isChecked(page, IDC_CHK_REQ_PIN)) EXPECT_TRUE(platform::testing::click(page, IDC_CHK_REQ_PIN));
        typePin(page);
    });
}

/// As programs ask for them before they print, with their own settings or those of another printer.
void takeOver(PageSheet& preferences, const PageSheet& chosen) {
    // The result is worked out completely before the old block is replaced, because "chosen" may
    // be the same object as "preferences". Its size may also differ from the old block's, so a new
    // one is made to measure.
    const auto own = platform::spooler::printingPreferences(preferences.name, chosen.devmode.get());
    preferences.devmode = platform::drivercore::DevmodeBlock(own.size());
    std::memcpy(preferences.devmode.get(), own.data(), own.size());
}

/// Prints, and reads what the printer hears of the job.
std::string wayOfJob(const PageSheet& preferences) {
    // Gives "openly" where no job record was sent or the last one names no user. Otherwise the
    // words come from the settings that went with the page, as in "privately, PIN 42"; the PIN is
    // kept as a number, so 0042 loses its zeros.
    const auto log = preferences.print(1);
    const auto records = log.escapesOf(escape::kJobRecord);
    if (records.empty() || !*records.back().block<JobRecord>().userName) return "openly";
    const PrivateDevmode& settings = *settingsBlockOf(&log.sides.at(0).settings());
    return (settings.retentionMode == static_cast<int>(Retention::PrivateJob) ? "privately, " : "stored, ") +
           (settings.pinRequired ? "PIN " + std::to_string(settings.pin) : "no PIN");
}

// Job storage can be switched off, on, or missing in the stored defaults, and a DEVMODE passes
// through all of these states here. Merging it with the defaults may not lose the private job;
// only a confirmed sheet without storage may.
TEST_F(Doors, KeepPrivateJobsPrivateWhateverTheStoredDefaultsKnow) {
    constexpr short kTray2 = 258;
    for (const auto& [name, another] :
         {std::pair{kOffice, kOfficePostScript}, {kOfficePostScript, kOffice}}) {
        SCOPED_TRACE(platform::toUtf8(name));
        PageSheet preferences(name), defaults(name), taken(name), others(another);
        const auto switchStorage = [&](const WCHAR* state) {
            EXPECT_TRUE(platform::testing::fitPrinter(preferences.name, u"Job storage", state));
        };
        // The defaults for everybody are made while job storage is disabled, so they hold nothing
        // that a private job could be built on.
        switchStorage(u"Disabled");
        confirm(defaults);
        startEverybodyWith(defaults.devmode.get(), name);

        switchStorage(u"Enabled");
        choosePrivately(preferences);
        takeOver(preferences, preferences);
        EXPECT_EQ(wayOfJob(preferences), "privately, PIN 42");
        choosePrivately(others);
        takeOver(taken, others);
        EXPECT_EQ(wayOfJob(taken), "privately, PIN 42") << "with another printer's settings";

        // A program may keep its settings for long.
        switchStorage(u"Disabled");
        // With storage disabled the job prints openly, but the choice is only set aside. Enabling
        // storage again, without choosing anything, must bring back the same job and PIN.
        takeOver(preferences, preferences);
        EXPECT_EQ(wayOfJob(preferences), "openly");
        switchStorage(u"Enabled");
        EXPECT_EQ(wayOfJob(preferences), "privately, PIN 42");
        switchStorage(u"Disabled");
        // Confirming the sheet is different from merging: it clears the mode and the PIN for good.
        confirm(preferences);
        EXPECT_EQ(preferences.settings().retentionMode, 0) << "no page can tell any more";
        EXPECT_EQ(preferences.settings().pin, 0);
        switchStorage(u"Enabled");

        const int language = preferences.settings().pdl;
        for (const bool isGone : {false, true}) {
            PageSheet ink(kInk);  // which keeps no jobs
            // The changed first letter makes the defaults name a device that doesn't exist, so
            // they can't be understood through that device's own printer.
            if (isGone) ink.devmode->dmDeviceName[0] = u'?';
            preferences.devmode->dmDefaultSource = kTray2;
            choosePrivately(preferences);
            startEverybodyWith(ink.devmode.get(), name);
            takeOver(preferences, preferences);
            EXPECT_EQ(wayOfJob(preferences), "privately, PIN 42") << "behind the defaults of another model";
            // The tray was set before the defaults changed. It shows that the program's other
            // choices survive along with the PIN.
            EXPECT_EQ(preferences.devmode->dmDefaultSource, kTray2);
            if (!isGone) EXPECT_EQ(preferences.settings().pdl, language);
        }
    }
}

/// This printer keeps no private job without one.
TEST_F(Doors, AskForThePinOfAPrivateJobWhoeverChoseIt) {
    // Being static, the name can be used inside lambdas that capture nothing.
    static constexpr WCHAR kMode[] = u"JobRetentionModeChoice";
    const auto nothing = [](HWND) {};
    // Filled by the first step of the last row and applied by its second step, so it has to live
    // outside the table.
    QuickSet kept;
    const struct {
        const char* who;
        Act before;
        std::function<void(HWND page)> within;
    } cases[] = {
        {"a ticket", byTicket({{"JobRetentionModeChoice", "PrivatePrint"}}), nothing},
        {"an administrator",
         [](PageSheet& preferences) {
             const Printer printer = configured(preferences.name.c_str());
             storeAdministratorSetting(printer.get(), kPrintingSection, kMode, u"PrivatePrint");
             storeLock(printer.get(), kPrintingSection, kMode, true);
         },
         nothing},
        {"somebody at a printer that needs none",
         [](PageSheet& preferences) {
             // Takes the settings from a printer where a private job was chosen without any click
             // on the PIN's box. Only the merge brings them here, so the gap shows up when this
             // printer's sheet opens.
             PageSheet others(kOfficePostScript);
             others.use(u"Job Storage",
                        [](HWND page) { EXPECT_TRUE(platform::testing::click(page, IDC_RB_PRIVATE_JOB)); });
             takeOver(preferences, others);
         },
         nothing},
        {"a shortcut, which has no PIN",
         [&](PageSheet&) {
             // The earlier sheet does have a PIN, but the set made from it carries only the
             // private job. Applying it leaves the new sheet without a PIN.
             PageSheet earlier(kOffice);
             choosePrivately(earlier);
             earlier.use(u"Finishing",
                         [&](HWND page) { kept = setOfSheet(contextOf(*pageObject(page)), u"Kept"); });
         },
         [&](HWND page) { applySet(contextOf(*pageObject(page)), kept); }},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.who);
        platform::testing::useInstalledMachine();
        platform::testing::answerAllMessageBoxes(IDOK);
        PageSheet preferences(kOffice);
        each.before(preferences);
        preferences.show([&](HWND sheet, HWND) {
            // Another page is shown first, so that finding the PIN's field afterwards proves that
            // the sheet itself turned to its page.
            if (const HWND page = platform::testing::showPage(sheet, u"Finishing")) each.within(page);
            // The first OK must not close the sheet. It has to lead to the missing PIN, with the
            // focus in its field and its box locked on; only the second OK, after typing, ends the
            // sheet.
            platform::testing::click(sheet, IDOK);
            const HWND page = platform::testing::currentPage(sheet);
            ASSERT_TRUE(page && GetDlgItem(page, IDC_TXT_PIN)) << "nobody asked";
            EXPECT_FALSE(isEnabled(page, IDC_CHK_REQ_PIN));
            EXPECT_EQ(GetFocus(), GetDlgItem(page, IDC_TXT_PIN));
            typePin(page);
            EXPECT_TRUE(platform::testing::click(sheet, IDOK));
        });
        EXPECT_EQ(wayOfJob(preferences), "privately, PIN 42");
    }
}

TEST_F(Doors, LeaveStoredJobsTheirPinWhereHowTheyAreStoredIsLocked) {
    PageSheet preferences(kOffice);
    preferences.use(u"Job Storage", [](HWND page) {
        // The usual settings are kept before the stored job is chosen, so applying them later
        // would end the storing and take the PIN along.
        const QuickSet usual = setOfSheet(contextOf(*pageObject(page)), u"Usual");
        EXPECT_TRUE(platform::testing::click(page, IDC_RB_STORED_JOB));
        EXPECT_TRUE(platform::testing::click(page, IDC_CHK_REQ_PIN));
        platform::testing::type(u"0042");
        // Locked while the sheet is open and after the choice. The shortcut has to respect a lock
        // that wasn't there when the sheet opened.
        storeLock(configured(kOffice).get(), kPrintingSection, u"JobRetentionModeChoice", true);
        applySet(contextOf(*pageObject(page)), usual);
    });
    EXPECT_EQ(preferences.settings().retentionMode, static_cast<int>(Retention::StoredJob));
    EXPECT_EQ(preferences.settings().pinRequired, 1);

    // The administrator now sets the locked mode to OFF. The PIN that was protected until here has
    // lost its job, so confirming must clear both.
    storeAdministratorSetting(configured(kOffice).get(), kPrintingSection, u"JobRetentionModeChoice", u"OFF");
    confirm(preferences);
    EXPECT_EQ(preferences.settings().retentionMode, 0);
    EXPECT_EQ(preferences.settings().pinRequired, 0) << "there is nothing to ask for";
}
}  // namespace
