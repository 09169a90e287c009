// pellan PRINTER: shows what the printer says of itself.
#include <windows.h>

#include <algorithm>
#include <string>

#include "kernel/languages.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "own_module.h"
#include "standins/device/device_file.h"
#include "string_table.h"
#include "texts.h"
#include "window/display.h"

namespace {
// Pairs the number of a label with the key under which the device keeps the value. The order here
// is the order of the lines in the message box.
constexpr struct {
    int label;
    const char* value;
} kLines[] = {{IDS_MODEL, "model"},
              {IDS_SERIAL_NUMBER, "serial number"},
              {IDS_CARTRIDGES, "cartridges"},
              {IDS_MAIN_TRAY, "tray 1 paper"},
              {IDS_PHOTO_TRAY, "tray 2 paper"}};

/// The device's words for the cartridges that are in.
constexpr std::pair<std::u16string_view, int> kWords[] = {{u"all", IDS_ALL},
                                                          {u"tricolour", IDS_TRICOLOR},
                                                          {u"black", IDS_BLACK},
                                                          {u"photo", IDS_PHOTO},
                                                          {u"photo and black", IDS_PHOTO_AND_BLACK},
                                                          {u"photo and grey", IDS_PHOTO_AND_GRAY}};

// A number without a string gives an empty text, so a line whose label is missing would begin with
// its colon.
std::u16string textOf(int number) {
    return findText(ownModule(), number).value_or(u"");
}

// Only a value that equals a table entry as a whole is replaced: "photo and grey" becomes the text
// of IDS_PHOTO_AND_GRAY, while a value outside the table, such as a serial number, is shown as the
// device gave it.
std::u16string inTheUsersLanguage(const std::u16string& value) {
    const auto* const word = std::ranges::find(kWords, value, [](const auto& each) { return each.first; });
    return word == std::end(kWords) ? value : textOf(word->second);
}

std::u16string describe(const std::u16string& printer) {
    const platform::SimulatedDevice device(printer);
    if (!device.answers()) return textOf(IDS_NO_ANSWER);
    std::u16string text;
    // A key for which the device has no value drops its whole line, label included.
    for (const auto& line : kLines)
        if (const auto value = device.text(line.value))
            text += textOf(line.label) + u": " + inTheUsersLanguage(*value) + u'\n';
    return text;
}

int show(const std::u16string& printer) {
    // Checked before the box is built; the 1 travels through runWithDisplay() to endProcess().
    if (!platform::window::hasDisplay()) return 1;
    MessageBoxW(nullptr, describe(printer).c_str(), printer.c_str(), MB_OK | MB_ICONINFORMATION);
    return 0;
}
}  // namespace

int main(int count, char** arguments) {
    if (count < 2) return 1;
    // The language has to be settled before show() runs, because describe() looks its strings up
    // at that moment.
    platform::speakThePersonsLanguage();
    resetUiLanguage();
    platform::endProcess(
        platform::window::runWithDisplay([&] { return show(platform::toUtf16(arguments[1])); }));
}
