// printdesk: the printers folder and an application in one program.
#include <iostream>

#include "arguments.h"
#include "kernel/text.h"
#include "printers.h"
#include "sheets.h"
#include "spooler/install.h"
#include "window/display.h"

namespace {

constexpr char kHelp[] = R"(Usage: printdesk COMMAND [OPTIONS]

  printers                 lists the printers
  preferences              shows the printing preferences of a printer
  properties               shows the settings of the device itself

Options of preferences and properties:
  --printer NAME           which printer; else the default one
  --pictures DIR           saves each page as a picture in DIR instead of showing a window
)";

int listPrinters(const std::vector<std::string>& words) {
    if (!words.empty()) throw printdesk::UsageError("unexpected " + words.front());
    for (const printdesk::Printer& printer : printdesk::listPrinters())
        std::cout << (printer.isDefault ? "* " : "  ") << platform::toUtf8(printer.name) << "  ("
                  << platform::toUtf8(printer.driver) << " on " << platform::toUtf8(printer.port) << ")\n";
    return 0;
}

struct Command {
    const char* name;
    int (*run)(const std::vector<std::string>& words);
};
constexpr Command kCommands[] = {
    {"printers", listPrinters},
    {"preferences", printdesk::showPreferences},
    {"properties", printdesk::showProperties},
};

int run(const std::vector<std::string>& words) {
    if (words.empty()) throw printdesk::UsageError("say what to do; printdesk --help lists it");
    if (words.front() == "--help" || words.front() == "-h") {
        std::cout << kHelp;
        return 0;
    }
    for (const Command& command : kCommands) {
        if (words.front() != command.name) continue;
        platform::spooler::ensureInstalled();
        return command.run({words.begin() + 1, words.end()});
    }
    throw printdesk::UsageError("unknown command " + words.front() + "; printdesk --help lists them");
}

}  // namespace

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    return platform::window::runWithDisplay([&] {
        try {
            return run(words);
        } catch (const std::exception& error) {
            std::cerr << "printdesk: " << error.what() << '\n';
            return 1;
        }
    });
}
