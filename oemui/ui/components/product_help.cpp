#include "components/product_help.h"

#include <algorithm>

#include "launch.h"
#include "options/option_items.h"
#include "printer/printer_queries.h"
#include "registry_value.h"
#include "text.h"

static constexpr Feature kHelpFeature = Feature::DisplayPrintingHelp;

static const WCHAR* optionOf(int page) {
    return page == kDocumentHelp ? u"DocUIHelp" : page == kPaperQualityHelp ? u"PaperQualityHelp" : nullptr;
}

std::optional<std::u16string> productHelpKey(const OEMCUIPPARAM* core) {
    const auto product = OptionItems(core).nameOfKeyword(kHelpFeature, u"RegPath");
    const auto printer = product ? printerName(core->hPrinter) : std::nullopt;
    if (!printer) return {};
    std::u16string path = u"SOFTWARE\\Quorvane\\" + *product + u'\\' + *printer;
    if (path.size() >= 256) return {};
    return path;
}

std::optional<std::u16string> productHelpCommand(const OEMCUIPPARAM* core, int page) {
    const WCHAR* const wanted = optionOf(page);
    const auto options = wanted ? OptionItems(core).keywords(kHelpFeature) : std::vector<std::u16string>();
    if (std::none_of(options.begin(), options.end(),
                     [&](const std::u16string& option) { return equalNoCase(option, wanted); }))
        return {};
    const auto key = productHelpKey(core);
    const auto command =
        key ? readRegistryValue(HKEY_LOCAL_MACHINE, key->c_str(), u"ProductHelp") : std::nullopt;
    if (!command) return {};
    return command->text();
}

bool startProductHelp(const OEMCUIPPARAM* core, int page) {
    const auto command = productHelpCommand(core, page);
    // Cut, it would start something else than what is registered.
    return command && command->size() < MAX_PATH && launch(*command);
}
