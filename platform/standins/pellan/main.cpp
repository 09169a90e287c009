// pellan PRINTER: shows what the printer says of itself.
#include <windows.h>

#include <string>

#include "kernel/machine.h"
#include "kernel/text.h"
#include "standins/device/device_file.h"
#include "window/display.h"

namespace {
constexpr struct {
    const WCHAR* label;
    const char* value;
} kLines[] = {{u"Model: ", "model"},
              {u"Serial number: ", "serial number"},
              {u"Ink cartridges: ", "cartridges"},
              {u"Main tray: ", "tray 1 paper"},
              {u"Photo tray: ", "tray 2 paper"}};

std::u16string describe(const std::u16string& printer) {
    const platform::SimulatedDevice device(printer);
    if (!device.answers()) return u"The printer doesn't answer. Is it switched on?";
    std::u16string text;
    for (const auto& line : kLines)
        if (const auto value = device.text(line.value)) text += line.label + *value + u'\n';
    return text;
}

int show(const std::u16string& printer) {
    if (!platform::window::hasDisplay()) return 1;
    MessageBoxW(nullptr, describe(printer).c_str(), printer.c_str(), MB_OK | MB_ICONINFORMATION);
    return 0;
}
}  // namespace

int main(int count, char** arguments) {
    if (count < 2) return 1;
    platform::endProcess(
        platform::window::runWithDisplay([&] { return show(platform::toUtf16(arguments[1])); }));
}
