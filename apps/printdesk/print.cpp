/*
 * Turns a command line into one print job and follows it to its end. The words are checked and
 * merged with the user's preferences before the job starts, so a mistake there costs no paper.
 * Signals just set a flag, which the progress callback and the wait for dialogs read. Progress and
 * warnings go to stderr, and stdout gets only the files of the sheets, so a script can read them.
 */
#include "print.h"

#include <unistd.h>

#include <atomic>
#include <csignal>
#include <filesystem>
#include <iostream>

#include "arguments.h"
#include "common/component_files.h"
#include "dialogs.h"
#include "drivercore/opened_printer.h"
#include "kernel/text.h"
#include "print_settings.h"
#include "printers.h"
#include "spooler/print_files.h"
#include "spooler/user_output.h"
#include "window/display.h"

namespace printdesk {
namespace {

// Atomic because the signal handler writes it while other code reads it. It is never set back, as
// the program runs one job.
std::atomic<bool> interrupted = false;

/// Ctrl-C, a closed terminal or whoever ends programs cancels the job and lets it end cleanly; a second time
/// ends the program at once.
void cancelWhenInterrupted() {
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) {
        // std::signal returns the setting before, so this line both asks for it and, if the signal
        // was ignored, leaves it so.
        if (std::signal(signal, SIG_IGN) == SIG_IGN) continue;  // as nohup wants it
        std::signal(signal, [](int which) {
            interrupted = true;
            // Gives the default back to this signal alone: after one Ctrl-C a second one ends the
            // program, while a first SIGTERM would still only set the flag.
            std::signal(which, SIG_DFL);
        });
    }
}

bool showProgress(const platform::spooler::PrintProgress& progress) {
    static const bool onTerminal = isatty(STDERR_FILENO);
    if (onTerminal)
        std::cerr << "\r" << progress.state.pages << " pages sent, " << progress.state.pagesPrinted
                  << " printed" << std::flush;
    // False once a signal has come; this is how the interrupt reaches printFiles.
    return !interrupted;
}

/// What the command line asks for; UsageError when that can't be printed.
platform::spooler::FilesToPrint wantedBy(const Arguments& arguments) {
    if (arguments.rest().empty()) throw UsageError("say which files to print");
    const std::filesystem::path output = arguments.value("-o").value_or("");
    if (output.empty()) throw UsageError("say where the sheets go: -o OUT.pdf");
    if (!arguments.has("--raw") && !platform::spooler::namesSheets(output))
        throw UsageError("the sheets go into a .pdf, or into pictures: a .png; \"" + output.string() +
                         "\" is neither");

    OpenPrinter printer(arguments.value("--printer"));
    platform::spooler::FilesToPrint wanted;
    wanted.printer = printer.name();
    for (const std::string& file : arguments.rest()) {
        if (!std::filesystem::is_regular_file(file)) throw UsageError("there is no file " + file);
        wanted.files.emplace_back(file);
    }
    if (arguments.has("--raw")) {
        // Goes through the whole table, so an option added there is refused beside --raw without a
        // change here.
        for (const auto& [setting, takes] : kPrintSettings)
            if (arguments.has(setting)) throw UsageError("--raw sends files as they are, without " + setting);
        wanted.datatype = u"RAW";
    } else {
        wanted.devmode = printSettings(printer.name(), arguments);
    }
    // Raw files have no devmode and skip this. The preview may also come from the user's
    // preferences, not just from --preview.
    if (!wanted.devmode.empty() && previewComesFirst(printer.name(), wanted.devmode) &&
        !platform::window::hasDisplay())
        throw UsageError("nobody can look at the preview, as there is no display; nothing was printed");
    wanted.output = output;
    wanted.progress = showProgress;
    return wanted;
}

}  // namespace

int print(const std::vector<std::string>& words) {
    std::map<std::string, Takes> known = kPrintSettings;
    known.insert({{"--printer", Takes::Value}, {"--raw", Takes::Nothing}, {"-o", Takes::Value}});
    const platform::spooler::FilesToPrint wanted = wantedBy(Arguments(words, known));
    cancelWhenInterrupted();
    writeDialogsWithoutDisplay();
    const platform::spooler::JobResult result = platform::spooler::printFiles(wanted);
    // Ends the progress line, which "\r" kept writing over.
    if (isatty(STDERR_FILENO)) std::cerr << '\n';
    if (result.stage == platform::spooler::JobStage::Cancelled)
        throw UsageError("cancelled; nothing was printed");
    if (result.stage != platform::spooler::JobStage::Printed)
        throw UsageError(result.problem.empty() ? "the job failed" : platform::toUtf8(result.problem));
    for (const std::u16string& line : result.lacks)
        std::cerr << "printdesk: " << platform::toUtf8(line) << '\n';
    for (const std::filesystem::path& file : platform::spooler::filesOfSheets(wanted.output))
        std::cout << file.string() << '\n';
    // The wait below can last as long as a dialog stays open, and the names should be seen before
    // it.
    std::cout.flush();
    const platform::drivercore::OpenedPrinter printer(wanted.printer);
    // An interrupt only ends the wait here: the sheets are done, and the result stays 0.
    waitForDialogs([] { return !interrupted; }, componentName(printer.get(), Component::EventDialogs));
    return 0;
}

}  // namespace printdesk
