// printdesk: the printers folder and an application in one program.
#include <algorithm>
#include <functional>
#include <iostream>
#include <utility>

#include "arguments.h"
#include "capabilities.h"
#include "kernel/languages.h"
#include "kernel/leak_noise.h"
#include "kernel/machine.h"
#include "kernel/private_files.h"
#include "kernel/text.h"
#include "kernel/users.h"
#include "print.h"
#include "printers.h"
#include "sheets.h"
#include "spooler/install.h"
#include "window/display.h"

namespace {

// Printed as it stands. Nothing ties it to kCommands or to the options that the commands accept,
// so a change there has to be made here by hand.
constexpr char kHelp[] = R"(Usage: printdesk COMMAND [OPTIONS]

  printers                 lists the printers
  preferences              shows the printing preferences of a printer
  properties               shows the settings of the device itself
  capabilities             lists what a printer can do; * marks what the preferences choose
  print -o OUT.pdf FILE... prints metafiles (one page each) and text files

Options of all but the first:
  --printer NAME           which printer; else the default one

Options of preferences and properties:
  --pictures DIR           saves each page as a picture in DIR instead of showing a window

Options of print, beyond the user's own preferences:
  --paper NAME             the document's paper
  --landscape
  --copies N, --collate
  --pages-per-sheet N      1, 2, 4, 6, 9 or 16, with
    --page-order NAME      right-then-down, down-then-right, left-then-down or down-then-left
    --borders              a frame round each page
  --booklet left|right     to be folded in the middle and bound at that side
  --poster N               each page on N by N sheets
  --two-sided long|short   bound at that edge
  --manual-two-sided       both sides on a printer that prints one: put the stack back in between
  --reverse                the last page first
  --fit PAPER              scaled to another paper
  --watermark TEXT         behind every page
  --preview                shows the pages before paper is spent
  --raw                    sends the files as they are
  -o FILE                  where the sheets go: a .pdf, or a .png for a picture of each side; with --raw
                           any file

What a printer's device has loaded, and how soon it answers, is written in
~/.local/share/printdesk/devices/PRINTER.txt: change it, and the next question gets it.
)";

// Shares its name with printdesk::listPrinters, so the call below needs the namespace. It refuses
// every word, --printer too, as it always lists them all.
int listPrinters(const std::vector<std::string>& words) {
    if (!words.empty()) throw printdesk::UsageError("unexpected " + words.front());
    for (const printdesk::Printer& printer : printdesk::listPrinters())
        std::cout << (printer.isDefault ? "* " : "  ") << platform::toUtf8(printer.name) << "  ("
                  << platform::toUtf8(printer.driver) << " on " << platform::toUtf8(printer.port) << ")\n";
    return 0;
}

// `run` gets the words after the command's name and returns the exit code. `usesDisplay` decides
// whether it is started through runWithDisplay or called directly.
struct Command {
    const char* name;
    int (*run)(const std::vector<std::string>& words);
    bool usesDisplay;
};
constexpr Command kCommands[] = {
    {"printers", listPrinters, false},
    {"preferences", printdesk::showPreferences, true},
    {"properties", printdesk::showProperties, true},
    {"capabilities", printdesk::showCapabilities, true},
    {"print", printdesk::print, true},  // it may have to ask something
};

/// Settings and files stay where they are, whatever he is called.
void useThePersonsName() {
    // The exchange hands the old name on as the folder: a user "x" whose host says "y" is then
    // called "y" and keeps the folder "x". With no name from the host, nothing changes.
    platform::User user = platform::currentUser();
    const std::u16string name = platform::hostUserName();
    if (name.empty()) return;
    user.folder = std::exchange(user.name, name);
    platform::signIn(std::move(user));
}

// Words after "--" don't count, so a file called -h can still be printed. The value of an option
// does count: `print --watermark -h` shows the help.
bool asksForHelp(const std::vector<std::string>& words) {
    return std::any_of(words.begin(), std::find(words.begin(), words.end(), "--"),
                       [](const std::string& word) { return word == "--help" || word == "-h"; });
}

/// The program's result; whatever goes wrong is said in a line.
int reported(const std::function<int()>& work) {
    try {
        return work();
    } catch (const std::exception& error) {
        // UsageError arrives here as well, being a std::runtime_error, so a mistake in the command
        // line and a failed job both give one message on stderr and the result 1.
        std::cerr << "printdesk: " << error.what() << '\n';
        return 1;
    }
}

// Help is answered before the command is looked up, so it works beside a misspelt command and
// needs no printers to be set up.
int run(const std::vector<std::string>& words) {
    if (words.empty()) throw printdesk::UsageError("say what to do; printdesk --help lists it");
    if (asksForHelp(words)) {
        std::cout << kHelp;
        return 0;
    }
    for (const Command& command : kCommands) {
        if (words.front() != command.name) continue;
        // These three come before ensureInstalled and the command, so that both already run with
        // private files, the person's language and the person's name.
        platform::keepNewFilesPrivate();
        platform::speakThePersonsLanguage();
        useThePersonsName();
        const auto start = [&] {
            // Exceptions become a result inside the callback, so that none of them has to pass
            // through runWithDisplay.
            return reported([&] {
                platform::spooler::ensureInstalled([] {
                    std::cerr << "printdesk: waiting for another program that sets the printers up"
                              << std::endl;
                });
                // Drops the command's own name: of `print -o a.pdf b.txt` the command gets the
                // last three words.
                return command.run({words.begin() + 1, words.end()});
            });
        };
        return command.usesDisplay ? platform::window::runWithDisplay(start) : start();
    }
    throw printdesk::UsageError("unknown command " + words.front() + "; printdesk --help lists them");
}

}  // namespace

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    const int result = reported([&] { return run(words); });
    // Text may still wait in the buffer, so a full disk or a closed pipe can show as late as here.
    // The program then ends with 1 even if the command succeeded, and a script doesn't take half a
    // list for a whole one.
    if (!std::cout.flush()) {
        std::cerr << "printdesk: the answer can't be written\n";
        platform::endProcess(1);
    }
    platform::endProcess(result);
}
