#include "sheets.h"

#include <prsht.h>

#include <filesystem>
#include <iostream>

#include "arguments.h"
#include "dialogs.h"
#include "draw/font_files.h"
#include "kernel/system_settings.h"
#include "kernel/text.h"
#include "printers.h"
#include "spooler/user_output.h"
#include "window/automation.h"
#include "window/display.h"

namespace printdesk {
namespace {

namespace fs = std::filesystem;

constexpr char kNoDisplay[] =
    "there is no display to show the settings on; --pictures DIR saves them as pictures";

std::string fileNameFor(std::u16string_view title) {
    std::string name;
    for (const char c : platform::toUtf8(title))
        name += std::isalnum(static_cast<unsigned char>(c)) || (c & 0x80) ? c : '-';
    return name;
}

std::u16string tabTitle(HWND tabs, int index) {
    char16_t text[100] = {};
    TCITEMW item{};
    item.mask = TCIF_TEXT;
    item.pszText = text;
    item.cchTextMax = 100;
    SendMessageW(tabs, TCM_GETITEMW, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&item));
    return text;
}

/// Turns to each page of an open sheet, saves it and closes the sheet without keeping anything.
void savePages(HWND sheet, const fs::path& folder, const std::string& prefix) {
    const HWND tabs = reinterpret_cast<HWND>(SendMessageW(sheet, PSM_GETTABCONTROL, 0, 0));
    const int pages = static_cast<int>(SendMessageW(tabs, TCM_GETITEMCOUNT, 0, 0));
    for (int page = 0; page < pages; ++page) {
        SendMessageW(sheet, PSM_SETCURSEL, static_cast<WPARAM>(page), 0);
        platform::automation::pump();
        const fs::path file = folder / (prefix + "-" + std::to_string(page + 1) + "-" +
                                        fileNameFor(tabTitle(tabs, page)) + ".png");
        platform::spooler::keepPicture(platform::automation::picture(sheet), file);
        std::cout << file.string() << '\n';
    }
    SendMessageW(sheet, PSM_PRESSBUTTON, PSBTN_CANCEL, 0);
}

/// Runs what opens a sheet, on the display or, when a folder is given, for its pictures.
template <class Open>
int showSheet(const Arguments& arguments, const std::string& prefix, Open open) {
    const auto folder = arguments.value("--pictures");
    if (!folder) {
        if (!platform::window::hasDisplay()) throw UsageError(kNoDisplay);
        const int result = open();
        waitForDialogs([] { return true; });
        return result;
    }
    std::error_code error;
    fs::create_directories(*folder, error);
    if (error) throw UsageError("can't make the folder " + *folder + ": " + error.message());
    std::exception_ptr failure;
    platform::automation::whenDialogOpens([](HWND) { return true; },
                                          [&](HWND sheet) {
                                              try {
                                                  savePages(sheet, *folder, prefix);
                                              } catch (...) {
                                                  failure = std::current_exception();
                                                  SendMessageW(sheet, PSM_PRESSBUTTON, PSBTN_CANCEL, 0);
                                              }
                                          });
    const int result = open();
    if (failure) std::rethrow_exception(failure);
    return result;
}

/// Drivers ask which program shows their sheets: here it is the one that shows folders.
void beThePrintersFolder() {
    platform::SystemSettings system = platform::systemSettings();
    system.processPath = u"C:\\WINDOWS\\explorer.exe";
    platform::useSystem(std::move(system));
}

const std::map<std::string, Takes> kKnown = {{"--printer", Takes::Value}, {"--pictures", Takes::Value}};

Arguments readArguments(const std::vector<std::string>& words) {
    Arguments arguments(words, kKnown);
    if (!arguments.rest().empty()) throw UsageError("unexpected " + arguments.rest().front());
    return arguments;
}

}  // namespace

int showPreferences(const std::vector<std::string>& words) {
    const Arguments arguments = readArguments(words);
    beThePrintersFolder();
    OpenPrinter printer(arguments.value("--printer"));
    return showSheet(arguments, "preferences", [&] {
        const LONG bytes =
            DocumentPropertiesW(nullptr, printer.handle(), printer.name().data(), nullptr, nullptr, 0);
        if (bytes <= 0) throw UsageError("the driver doesn't answer for " + platform::toUtf8(printer.name()));
        std::vector<BYTE> settings(static_cast<std::size_t>(bytes));
        const LONG answer = DocumentPropertiesW(GetDesktopWindow(), printer.handle(), printer.name().data(),
                                                reinterpret_cast<DEVMODEW*>(settings.data()), nullptr,
                                                DM_IN_PROMPT | DM_OUT_BUFFER | DM_UPDATE);
        if (answer < 0) throw UsageError("the preferences can't be shown");
        return 0;
    });
}

int showProperties(const std::vector<std::string>& words) {
    const Arguments arguments = readArguments(words);
    beThePrintersFolder();
    platform::draw::linkFontFiles();  // some printers keep fonts that a person chooses
    OpenPrinter printer(arguments.value("--printer"), PRINTER_ALL_ACCESS);
    return showSheet(arguments, "properties", [&] {
        if (!PrinterProperties(GetDesktopWindow(), printer.handle()))
            throw UsageError("the properties can't be shown");
        return 0;
    });
}

}  // namespace printdesk
