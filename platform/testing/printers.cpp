/*
 * Sets up a printer for a test in one call and packs capability names into fixed-width slots. The
 * driver is stored first, then the printer that names it, then its usual data and its scripted
 * answers.
 */
#include "testing/printers.h"

#include <cstring>

#include "spooler/opened_printer.h"

namespace platform {
namespace {

std::vector<BYTE> plainDevmode(const std::u16string& printer) {
    DEVMODEW devmode{};
    // copy writes no terminator, so the zeroed struct and the limit of 31 characters keep the name
    // null-terminated.
    printer.copy(devmode.dmDeviceName, CCHDEVICENAME - 1);
    devmode.dmSpecVersion = DM_SPECVERSION;
    devmode.dmSize = sizeof devmode;
    devmode.dmFields = DM_ORIENTATION | DM_PAPERSIZE | DM_COPIES;
    devmode.dmOrientation = DMORIENT_PORTRAIT;
    devmode.dmPaperSize = DMPAPER_A4;
    devmode.dmCopies = 1;
    return spooler::copyDevmode(&devmode);
}

}  // namespace

Capability capabilityNames(const std::vector<std::u16string>& names, std::size_t slot) {
    std::u16string all;
    for (std::u16string name : names) {
        // Pads a short name with nulls and cuts a long one: two names at slot 24 make 48
        // characters, 96 bytes.
        name.resize(slot);
        all += name;
    }
    Capability answer{static_cast<int>(names.size()), std::vector<BYTE>(all.size() * 2)};
    std::memcpy(answer.data.data(), all.data(), answer.data.size());
    return answer;
}

void addPrinter(TestPrinter wanted) {
    if (!wanted.driver.name.empty()) {
        spooler::storeDriver(wanted.driver);
        wanted.printer.driver = wanted.driver.name;
    }
    if (wanted.printer.devmode.empty()) wanted.printer.devmode = plainDevmode(wanted.printer.name);
    spooler::storePrinter(wanted.printer);
    spooler::storeUsualData(wanted.printer);
    answerWithoutDriver(wanted.printer.name, std::move(wanted.capabilities));
}

}  // namespace platform
