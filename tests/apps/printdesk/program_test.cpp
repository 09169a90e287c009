// The program as a person starts it, without a display and with a home of its own.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>
#include <QImageReader>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <sstream>
#include <thread>

#include "devmode_view.h"
#include "drivercore/description.h"
#include "drivercore/devmode.h"
#include "drivercore/opened_printer.h"
#include "drivercore/printer.h"
#include "kernel/file_lock.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "kernel/users.h"
#include "spooler/print_files.h"
#include "testing/soon.h"

namespace fs = std::filesystem;
using platform::testing::soon;
using testing::AllOf;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// The exit code, or the negative number of the signal that ended the program, and what it wrote.
struct Ended {
    int code = -1;
    std::string out, errors;
};

// Runs the built program as a process of its own and judges it by exit code, output and files. The
// tests of one run share a folder and the home in it, so printers and preferences that one test
// sets up are still there for the next. That is why several tests put a preference back before
// they end.
class Program : public testing::Test {
protected:
    static void SetUpTestSuite() {
        std::string pattern = (fs::temp_directory_path() / "program-XXXXXX").string();
        // mkdtemp replaces the X's within the string itself, so the pattern holds the real name
        // afterwards.
        ASSERT_NE(mkdtemp(pattern.data()), nullptr);
        folder = pattern;
    }
    static void TearDownTestSuite() { fs::remove_all(folder); }

    static fs::path write(const char* name, const std::string& text) {
        std::ofstream(folder / name) << text;
        return folder / name;
    }
    /// Starts `printdesk ARGUMENTS` in the test's folder by a shell, which may lead its output elsewhere.
    static pid_t start(const std::string& arguments, const std::string& environment = {}) {
        // The program is expected beside the test's own executable. Its path is absolute, so it
        // still holds after the shell has changed folder.
        const std::string program = (fs::read_symlink("/proc/self/exe").parent_path() / "printdesk").string();
        // The paths come as arguments, since folders may have any name.
        const std::string command = R"(cd "$0" && exec env -u DISPLAY -u WAYLAND_DISPLAY )"
                                    "PRINTDESK_HOME=home LC_ALL=C " +
                                    environment + R"( "$1" )" + arguments;
        // The shell and env each replace themselves by what they start, so this process id becomes
        // the program's own and a signal sent to it reaches the program, not a shell around it.
        // The extra variables come after the fixed ones, so a test can override PRINTDESK_HOME or
        // LC_ALL.
        const pid_t child = fork();
        if (child == 0) {
            // What follows the command text becomes $0 and $1: the folder and the program.
            execl("/bin/sh", "sh", "-c", command.c_str(), folder.c_str(), program.c_str(), nullptr);
            // Reached only if the shell can't be started; _exit keeps the child from running the
            // test program's own exit handlers.
            _exit(127);
        }
        return child;
    }
    static int codeOf(pid_t child) {
        int status = 0;
        waitpid(child, &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
    }
    static std::string contentOf(const fs::path& file) {
        std::ifstream stream(file);
        return {std::istreambuf_iterator<char>(stream), {}};
    }
    static Ended run(const std::string& arguments, const std::string& environment = {}) {
        Ended ended;
        // The redirections come first, so one among the arguments wins: with "printers >
        // /dev/full" the output goes there and the file "out" stays empty.
        ended.code = codeOf(start("> out 2> errors " + arguments, environment));
        ended.out = contentOf(folder / "out");
        ended.errors = contentOf(folder / "errors");
        return ended;
    }
    /// Changes the user's preferences for the default printer.
    static void prefer(const std::function<void(DEVMODEW& settings)>& change) {
        EXPECT_EQ(run("printers").code, 0);  // sets the machine up
        // From here the test's own spooler calls work in the same home as the program, until the
        // folder is set back below.
        platform::useMachineFolder(folder / "home");
        std::u16string printer = platform::spooler::defaultPrinter();
        std::vector<BYTE> settings = platform::spooler::printingPreferences(printer), kept = settings;
        change(*reinterpret_cast<DEVMODEW*>(settings.data()));
        // The changed settings go in as the input and DM_UPDATE has them stored; the copy merely
        // serves as the buffer for the output.
        EXPECT_GT(DocumentPropertiesW(
                      nullptr, nullptr, printer.data(), reinterpret_cast<DEVMODEW*>(kept.data()),
                      reinterpret_cast<DEVMODEW*>(settings.data()), DM_IN_BUFFER | DM_OUT_BUFFER | DM_UPDATE),
                  0);
        platform::useMachineFolder({});
    }
    static void prefer(const char* feature, const char* option) {
        namespace core = platform::drivercore;
        // Goes through the driver's own model: the preferences are read into its settings, the
        // option is chosen there by name, and the result is written back into the DEVMODE.
        prefer([=](DEVMODEW& preferences) {
            const core::OpenedPrinter opened(platform::spooler::defaultPrinter());
            core::Settings settings = core::printerSettings(core::printerOf(opened.get()));
            core::readDevmode(preferences, settings);
            const int number = settings.choices.description().featureIndex(feature);
            const auto& options =
                settings.choices.description().features.at(static_cast<std::size_t>(number));
            settings.choices.choose(number, optionIndex(options, option));
            core::updateDevmode(settings, preferences);
        });
    }
    // Names of the files in the home's folders for temporary files and for ports; a folder that
    // doesn't exist yet counts as empty.
    static std::vector<std::string> leftFiles() {
        std::vector<std::string> names;
        for (const char* const place : {"c/WINDOWS/Temp", "c/WINDOWS/system32/spool/PORTS"})
            if (fs::exists(folder / "home" / place))
                for (const auto& entry : fs::directory_iterator(folder / "home" / place))
                    names.push_back(entry.path().filename());
        return names;
    }

    static inline fs::path folder;
};

TEST_F(Program, SaysInOneLineWhatIsWrong) {
    write("text.txt", "text");
    fs::create_directory(folder / "open");
    // Set explicitly, because the umask takes rights away from a newly created folder. The case
    // with PRINTDESK_HOME=open needs them all.
    fs::permissions(folder / "open", fs::perms::all);
    constexpr struct {
        const char* arguments;
        const char* environment;
        const char* problem;
    } kCases[] = {
        {"print text.txt -o ''", "", "say where the sheets go"},
        {"print text.txt -o text.txt", "", "is neither"},
        {"print text.txt -o nowhere/out.pdf", "", "\"nowhere\" is no folder"},
        {"printers", "PRINTDESK_HOME= HOME= XDG_DATA_HOME=", "HOME names no folder"},
        {"printers", "PRINTDESK_HOME=open", "anybody may write in"},
        {"printers > /dev/full", "", "the answer can't be written"},
    };
    for (const auto& one : kCases) {
        SCOPED_TRACE(one.arguments);
        const Ended ended = run(one.arguments, one.environment);
        EXPECT_EQ(ended.code, 1);
        EXPECT_THAT(ended.errors, HasSubstr(one.problem));
        // Counts line ends, so a second line of explanation fails as much as a missing one.
        EXPECT_EQ(std::ranges::count(ended.errors, '\n'), 1) << ended.errors;
    }
    const Ended help = run("print --help");
    EXPECT_EQ(help.code, 0);
    EXPECT_THAT(help.out, HasSubstr("--booklet"));
}

TEST_F(Program, WorksInSilenceWhateverTheEnvironmentSays) {
    write("text.txt", "text");
    // DISPLAY is set again here although start removes it, since env applies its assignments after
    // its removals. The run must neither fail nor write a word about any of these values.
    const Ended ended = run("print text.txt -o out.pdf",
                            "TMPDIR=/nowhere XDG_RUNTIME_DIR=/ QT_STYLE_OVERRIDE=none DISPLAY=:99");
    EXPECT_EQ(ended.code, 0);
    EXPECT_EQ(ended.errors, "");
}

TEST_F(Program, SpeaksThePersonsLanguage) {
    // Files are named after the pages' titles, which come from the driver and from the system.
    const auto pages = [](const char* environment) {
        // The output lists the picture files by name, which is where the titles are looked for.
        return run("preferences --pictures pictures", environment).out;
    };
    // With nothing added, the LC_ALL=C from start holds and the titles are English; the second
    // call overrides it.
    EXPECT_THAT(pages(""), AllOf(HasSubstr("1-Printing-Shortcuts"), HasSubstr("-Advanced")));
    EXPECT_THAT(pages("LC_ALL=de_AT.UTF-8"),
                AllOf(HasSubstr("1-Druckverknüpfungen"), HasSubstr("-Erweitert")));
}

TEST_F(Program, LeavesFilesAloneToWhichPicturesAreLed) {
    const Ended pages = run("preferences --pictures shown");
    const std::string first = pages.out.substr(0, pages.out.find('\n'));
    EXPECT_EQ(run("preferences --pictures shown").code, 0);  // they take the older ones' place
    fs::remove(folder / first);
    // The first picture's name now leads to a letter. Writing through the link would destroy the
    // letter, so the run has to fail, name the picture and leave the text as it was.
    fs::create_symlink(write("letter.txt", "precious"), folder / first);
    const Ended led = run("preferences --pictures shown");
    EXPECT_EQ(led.code, 1);
    EXPECT_THAT(led.errors, HasSubstr(first));
    EXPECT_EQ(contentOf(folder / "letter.txt"), "precious");
}

TEST_F(Program, TellsHowToTurnThePaperWithoutADisplay) {
    write("text.txt", "one\ftwo\fthree");
    const auto instructions = [](const std::string& layout) {
        // Without a display the instructions come on the error output, although the run succeeds.
        const Ended ended = run("print text.txt -o sides.pdf --manual-two-sided " + layout);
        EXPECT_EQ(ended.code, 0) << ended.errors;
        EXPECT_THAT(ended.errors, HasSubstr("paper stack"));
        return ended.errors;
    };
    EXPECT_THAT(instructions(""), HasSubstr("top of the pages toward the device"));
    EXPECT_THAT(instructions("--two-sided short"), Not(HasSubstr("top of the pages")));
    // Long sheets stay upright for six pages.
    write("text.txt", "1\f2\f3\f4\f5\f6\f7");
    // Seven pages at six to a side need two sides, so there is a back for which the paper must be
    // turned. The edge chosen decides whether the instructions speak of the top of the pages.
    const std::string sixOnLegal = "--paper Legal --pages-per-sheet 6 --two-sided ";
    EXPECT_THAT(instructions(sixOnLegal + "long"), HasSubstr("top of the pages toward the device"));
    EXPECT_THAT(instructions(sixOnLegal + "short"), Not(HasSubstr("top of the pages")));
}

TEST_F(Program, TakesLayoutsThatThePreferencesExclude) {
    write("text.txt", "one\ftwo");
    // The preference stands against printing on both sides, yet a layout asked for on the command
    // line has to go through.
    prefer("ZVStraightPaperPath", "True");
    for (const char* const bothSides : {"--two-sided long", "--booklet left"}) {
        const Ended ended = run("print text.txt -o sides.pdf " + std::string(bothSides));
        EXPECT_EQ(ended.code, 0) << ended.errors;
    }
    prefer("ZVStraightPaperPath", "False");
    // Now the other way round: both sides are preferred, and the layouts asked for don't go with
    // that. The value counts only with its bit in dmFields.
    prefer([](DEVMODEW& settings) {
        settings.dmDuplex = DMDUP_VERTICAL;
        settings.dmFields |= DM_DUPLEX;
    });
    for (const char* const layout : {"--manual-two-sided", "--poster 2"}) {
        const Ended ended = run("print text.txt -o sides.pdf " + std::string(layout));
        EXPECT_EQ(ended.code, 0) << ended.errors;
    }
    // Nor does another paper or a scale among them change what is asked for.
    const auto sheet = [] {
        EXPECT_EQ(run("print text.txt -o sheet.png --pages-per-sheet 4").code, 0);
        return contentOf(folder / "sheet.png");
    };
    // Taken before the paper and scale are preferred, as the measure for the picture taken after.
    const std::string usual = sheet();
    prefer([](DEVMODEW& settings) {
        settingsBlockOf(&settings)->fitToPaper = 1;
        settingsBlockOf(&settings)->fitPaperSize = DMPAPER_A5;
    });
    // Compared as a plain truth value, so that a failure doesn't print the bytes of two pictures.
    EXPECT_TRUE(sheet() == usual);
    prefer([](DEVMODEW& settings) { settingsBlockOf(&settings)->fitToPaper = 0; });
}

TEST_F(Program, PrintsOnThePaperThatIsNamed) {
    write("text.txt", "one");
    prefer([](DEVMODEW& settings) {
        const platform::drivercore::OpenedPrinter printer(platform::spooler::defaultPrinter());
        std::u16string names[] = {u"Card", u"Flyer"};
        // Form sizes are in thousandths of a millimetre: the card is 100 by 200 mm and the flyer
        // 150 by 200 mm. Their widths per height, 0.5 and 0.75, tell below which paper was used.
        for (LONG width = 100000; std::u16string & name : names) {
            FORM_INFO_1W form{FORM_USER, name.data(), {width, 200000}, {0, 0, width, 200000}};
            EXPECT_TRUE(AddFormW(printer.get(), 1, reinterpret_cast<BYTE*>(&form)));
            width += 50000;
        }
        names[0].copy(settings.dmFormName, CCHFORMNAME);
    });
    const auto widthPerHeight = [](const std::string& options) {
        const Ended ended = run("print text.txt -o sheet.png " + options);
        EXPECT_EQ(ended.code, 0) << ended.errors;
        const QSize sheet = QImageReader((folder / "sheet.png").c_str()).size();
        // The size in pixels depends on the resolution, the ratio hardly does; rounding to whole
        // pixels is what the tolerance is for.
        return static_cast<double>(sheet.width()) / sheet.height();
    };
    // Nothing is named here, so the card from the preferences has to be taken; the next line names
    // the flyer against them.
    EXPECT_NEAR(widthPerHeight(""), 0.5, 0.001);
    EXPECT_NEAR(widthPerHeight("--paper Flyer"), 0.75, 0.001);
    // Six pages stand on the long card, and lie on the flyer that it is brought to.
    write("pages.txt", "1\f2\f3\f4\f5\f6\f7");
    const Ended onFlyers = run(
        "print pages.txt -o sides.pdf --manual-two-sided --two-sided short --pages-per-sheet 6 --fit Flyer");
    EXPECT_THAT(onFlyers.errors, HasSubstr("top of the pages toward the device"));
    EXPECT_NEAR(widthPerHeight("--printer 'Quorvane Inkline J350' --paper Custom"), 0.667, 0.001);
    // The preferences outlive the test, so the paper is set back to a standard size.
    prefer([](DEVMODEW& settings) { settings.dmPaperSize = DMPAPER_A4; });
}

TEST_F(Program, NeitherStaplesNorFoldsSheetsThatAPersonTurns) {
    write("text.txt", "one\ftwo");
    const auto sheet = [](const std::string& sides) {
        EXPECT_EQ(run("print text.txt -o sheet.png " + sides).code, 0);
        return contentOf(folder / "sheet.png");
    };
    // Both pictures are taken before any finishing is preferred.
    const std::string byHand = sheet("--manual-two-sided"), usual = sheet("");
    for (const auto& [feature, option] : {std::pair{"Stapling", "2left"}, {"Folding", "Z_Fold"}}) {
        prefer(feature, option);
        // Shows that the option changes an ordinary sheet at all. Without this, the equality on
        // the next line would prove nothing.
        EXPECT_FALSE(sheet("") == usual) << option;
        EXPECT_TRUE(sheet("--manual-two-sided") == byHand) << option;
        // Taken back within the loop, so that folding is tried without stapling.
        prefer(feature, "None");
    }
}

TEST_F(Program, RefusesByNameWhatExcludesEachOther) {
    write("text.txt", "one\ftwo");
    for (const auto& [layout, names] :
         {std::pair{"--poster 2 --two-sided long", "--poster and printing on both sides"},
          std::pair{"--poster 2 --pages-per-sheet 4", "--pages-per-sheet and --poster"}}) {
        const Ended ended = run("print text.txt -o sheet.pdf " + std::string(layout));
        // Any failure will do here; what matters is that the message names both sides of the
        // conflict.
        EXPECT_NE(ended.code, 0);
        EXPECT_THAT(ended.errors, HasSubstr(names));
    }
}

TEST_F(Program, PrintsTheLastSheetFirstWhereTheyComeOutFaceUp) {
    write("text.txt", "one\ftwo\fthree\ffour\ffive");
    const auto firstSide = [](const std::string& options) {
        const Ended ended = run("print text.txt -o side.png --printer 'Quorvane Lumina P220' " + options);
        EXPECT_EQ(ended.code, 0) << ended.errors;
        return contentOf(folder / "side.png");
    };
    // Five pages on both sides take three sheets, with page five alone on the last. Printed last
    // sheet first, they begin with page five, just as single sides do with --reverse.
    EXPECT_TRUE(firstSide("--two-sided long") == firstSide("--reverse"));
    // The counterpart: plain single sides begin with another page, so the match above isn't one of
    // pictures that all look alike.
    EXPECT_FALSE(firstSide("") == firstSide("--reverse"));
}

TEST_F(Program, CollatesCopiesWhereAsked) {
    write("text.txt", "one\ftwo");
    const auto sheets = [](const std::string& options) {
        const std::string printer = "--printer 'Quorvane Lumina P220' ";
        // The output names one picture file per line, and their order is taken as the order of the
        // sheets.
        std::istringstream files(run("print text.txt -o copy.png --copies 2 " + printer + options).out);
        std::string sheets, first;
        for (std::string file; std::getline(files, file);) {
            const std::string sheet = contentOf(folder / file);
            if (first.empty()) first = sheet;
            // Each picture is compared with the first: '1' is page one again, '2' is the other
            // page. Two copies of two pages give 1122 when each page is repeated, and 1212 when
            // the copies are collated.
            sheets += sheet == first ? '1' : '2';
        }
        return sheets;
    };
    EXPECT_EQ(sheets(""), "1122");
    EXPECT_EQ(sheets("--collate"), "1212");
}

TEST_F(Program, TellsUnderWhichNameAJobIsStored) {
    write("text.txt", "one");
    prefer([](DEVMODEW& settings) {
        settingsBlockOf(&settings)->retentionMode = 3;
        settingsBlockOf(&settings)->showJobId = 1;
    });
    // The name under which the job is stored is made of the host's user and the name of the
    // printed file.
    const Ended ended = run("print text.txt -o stored.pdf");
    EXPECT_THAT(ended.errors, HasSubstr("User Name: " + platform::toUtf8(platform::hostUserName()) +
                                        " Job Name: text.txt"));
    // Set back, since later prints with the default printer would be stored as well.
    prefer([](DEVMODEW& settings) { settingsBlockOf(&settings)->retentionMode = 0; });
}

TEST_F(Program, LeavesNothingBehindHoweverItEnds) {
    std::string lines;
    // About 2.2 MB of text, 22 bytes a line, to keep the program busy until the signal comes.
    for (int i = 0; i < 100'000; ++i) lines += "A line of a long text\n";
    write("long.txt", lines);
    EXPECT_EQ(run("printers").code, 0);
    // Files that setting up the printers leaves are there before any print and don't count as left
    // behind.
    const auto sentAtSetUp = leftFiles();
    const auto left = [&] {
        auto names = leftFiles();
        for (const std::string& known : sentAtSetUp) std::erase(names, known);
        return names;
    };
    for (const int signal : {SIGTERM, SIGKILL}) {
        const pid_t child = start("print long.txt -o long.pdf 2> errors");
        // Waits until the job has files of its own; a signal before that would leave nothing to
        // clear away.
        ASSERT_TRUE(soon([&] { return !left().empty(); }));
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        kill(child, signal);
        // SIGTERM can be handled, so the program is expected to tidy up and end with 1. SIGKILL
        // can't, so the process dies of it.
        EXPECT_EQ(codeOf(child), signal == SIGKILL ? -SIGKILL : 1);
        // After SIGKILL it is the next start, with whatever command, that has to clear away the
        // files.
        if (signal == SIGKILL) EXPECT_EQ(run("printers").code, 0);
        EXPECT_THAT(left(), IsEmpty());
        EXPECT_FALSE(fs::exists(folder / "long.pdf"));
    }
    const auto others = fs::perms::group_all | fs::perms::others_all;
    // Nothing in the home may be open to group or others. Links are passed over, because status()
    // would tell the rights of what they lead to.
    for (const auto& entry : fs::recursive_directory_iterator(folder / "home"))
        if (!entry.is_symlink())
            EXPECT_EQ(entry.status().permissions() & others, fs::perms::none) << entry.path();
}

TEST_F(Program, ClosesAFolderThatAGroupMayWrite) {
    fs::create_directory(folder / "shared");
    fs::permissions(folder / "shared", fs::perms(0770));
    run("printers",
        "PRINTDESK_HOME=shared PRINTDESK_DRIVERS=none");  // the first start, without printers to set up
    // A folder open to everybody is refused in the first test; one open to its group only is taken
    // and narrowed from 0770 to 0700.
    EXPECT_EQ(fs::status(folder / "shared").permissions(), fs::perms::owner_all);
}

TEST_F(Program, SaysForWhomItWaits) {
    // Sets the home up first, so the second start has nothing but the lock to wait for.
    EXPECT_EQ(run("printers").code, 0);
    platform::FileLock stopped(folder / "home" / "installation.lock");
    ASSERT_TRUE(stopped.take());
    // Only started and not waited for: run would wait for a program that in turn waits for the
    // lock held here.
    const pid_t child = start("printers > out 2> errors");
    // The message has to come while the lock is still held, not once the wait is over.
    ASSERT_TRUE(soon([&] { return !contentOf(folder / "errors").empty(); }));
    EXPECT_THAT(contentOf(folder / "errors"), HasSubstr("another program"));
    stopped.giveBack();
    EXPECT_EQ(codeOf(child), 0);
}

TEST_F(Program, ClearsAwayWhatItLeftInAPersonsFolder) {
    // 50 MB, so that handing the file over lasts long enough to be interrupted.
    write("large.prn", std::string(50'000'000, 'x'));
    fs::create_directory(folder / "given");
    // Named much like the program's own unfinished files, but put there by somebody else; it has
    // to survive the clearing.
    write("given/large.prn.new-1", "somebody's own");
    const auto files = [] {
        std::vector<std::string> names;
        for (const auto& entry : fs::directory_iterator(folder / "given"))
            names.push_back(entry.path().filename());
        return names;
    };
    const auto killWhileHandingOver = [&] {
        fs::remove(folder / "given/large.prn");
        const pid_t child = start("print --raw large.prn -o given/large.prn 2> errors");
        // Two files are somebody's own and one from the program, which may be unfinished or
        // complete already.
        soon([&] { return files().size() == 2; });
        kill(child, SIGKILL);
        // True only if the signal struck while the file was still under its passing name: the
        // process died of it and the final name doesn't exist. Otherwise the attempt is repeated,
        // after the finished file has been removed.
        return codeOf(child) == -SIGKILL && !fs::exists(folder / "given/large.prn");
    };
    ASSERT_TRUE(soon(killWhileHandingOver));  // which may be over too soon
    ASSERT_EQ(files().size(), 2u);
    // Another command, which has nothing to do with that folder, must still find the unfinished
    // file there and remove it.
    EXPECT_EQ(run("printers").code, 0);
    EXPECT_THAT(files(), testing::ElementsAre("large.prn.new-1"));
}

}  // namespace
