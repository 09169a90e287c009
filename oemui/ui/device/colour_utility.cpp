#include "device/colour_utility.h"

#include "launch.h"
#include "printer/printer_queries.h"
#include "registry_value.h"
#include "settings/user_locale.h"

static std::u16string programAt(const WCHAR* key, const WCHAR* value) {
    const auto program = readRegistryValue(HKEY_LOCAL_MACHINE, key, value);
    return program && program->type == REG_SZ ? program->text() : std::u16string();
}
static std::optional<std::u16string> ifShortEnough(std::u16string line) {
    return line.size() <= kLongestCommandLine ? std::optional(std::move(line)) : std::nullopt;
}

std::u16string colourUtility() {
    return programAt(u"SOFTWARE\\Quorvane\\ZV Hestrel", u"RunCC");
}

std::optional<std::u16string> addPaperCommandLine(HANDLE printer) {
    const std::u16string program = colourUtility();
    if (program.empty()) return {};
    return ifShortEnough(
        commandLineOf({program, printerName(printer).value_or(u""), localeTag(), u"add_paper"}));
}

std::optional<std::u16string> addOwnPaperCommandLine() {
    const std::u16string program = programAt(u"SOFTWARE\\Quorvane\\AddNewPaper", u"Path");
    if (program.empty()) return {};
    return ifShortEnough(commandLineOf({program}));
}
