#include "print.h"

#include <unistd.h>

#include <atomic>
#include <csignal>
#include <filesystem>
#include <iostream>

#include "arguments.h"
#include "kernel/text.h"
#include "print_settings.h"
#include "printers.h"
#include "spooler/print_files.h"
#include "window/display.h"

namespace printdesk {
namespace {

std::atomic<bool> interrupted = false;

/// Ctrl-C cancels the job and lets it end cleanly; a second one ends the program at once.
class CancelOnInterrupt {
public:
    CancelOnInterrupt()
        : previous_(std::signal(SIGINT, [](int) {
              interrupted = true;
              std::signal(SIGINT, SIG_DFL);
          })) {}
    ~CancelOnInterrupt() { std::signal(SIGINT, previous_); }

private:
    void (*previous_)(int);
};

bool showProgress(const platform::spooler::PrintProgress& progress) {
    static const bool onTerminal = isatty(STDERR_FILENO);
    if (onTerminal)
        std::cerr << "\r" << progress.state.pages << " pages sent, " << progress.state.pagesPrinted
                  << " printed" << std::flush;
    return !interrupted;
}

}  // namespace

int print(const std::vector<std::string>& words) {
    std::map<std::string, Takes> known = kPrintSettings;
    known.insert({{"--printer", Takes::Value}, {"--raw", Takes::Nothing}, {"-o", Takes::Value}});
    const Arguments arguments(words, known);
    if (arguments.rest().empty()) throw UsageError("say which files to print");
    if (!arguments.value("-o")) throw UsageError("say where the sheets go: -o OUT.pdf");

    OpenPrinter printer(arguments.value("--printer"));
    platform::spooler::FilesToPrint wanted;
    wanted.printer = printer.name();
    for (const std::string& file : arguments.rest()) {
        if (!std::filesystem::is_regular_file(file)) throw UsageError("there is no file " + file);
        wanted.files.emplace_back(file);
    }
    if (arguments.has("--raw")) {
        for (const auto& [setting, takes] : kPrintSettings)
            if (arguments.has(setting)) throw UsageError("--raw sends files as they are, without " + setting);
        wanted.datatype = u"RAW";
    } else {
        wanted.devmode = printSettings(printer.name(), arguments);
    }
    if (!wanted.devmode.empty() && previewComesFirst(printer.name(), wanted.devmode) &&
        !platform::window::hasDisplay())
        throw UsageError("nobody can look at the preview, as there is no display; nothing was printed");
    wanted.output = *arguments.value("-o");
    wanted.progress = showProgress;

    const CancelOnInterrupt guard;
    const platform::spooler::JobResult result = platform::spooler::printFiles(wanted);
    if (isatty(STDERR_FILENO)) std::cerr << '\n';
    if (result.stage == platform::spooler::JobStage::Cancelled)
        throw UsageError("cancelled; nothing was printed");
    if (result.stage != platform::spooler::JobStage::Printed)
        throw UsageError(result.problem.empty() ? "the job failed" : platform::toUtf8(result.problem));
    std::cout << arguments.value("-o").value() << '\n';
    return 0;
}

}  // namespace printdesk
