#include "device/colour_utility.h"

#include "launch.h"
#include "printer/printer_queries.h"
#include "registry_value.h"
#include "settings/user_locale.h"

std::u16string colourUtility() {
    const auto program = readRegistryValue(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Quorvane\\ZV Hestrel", u"RunCC");
    return program && program->type == REG_SZ ? program->text() : std::u16string();
}

std::optional<std::u16string> addPaperCommandLine(HANDLE printer) {
    const std::u16string program = colourUtility();
    if (program.empty()) return {};
    std::u16string line =
        commandLineOf({program, printerName(printer).value_or(u""), localeTag(), u"add_paper"});
    return line.size() <= kLongestCommandLine ? std::optional(std::move(line)) : std::nullopt;
}
