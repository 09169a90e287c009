#include "frame/product_help.h"

#include <algorithm>

#include "frame/option_items.h"
#include "frame/printer_queries.h"
#include "owned.h"
#include "registry_value.h"
#include "text.h"

static constexpr WCHAR kHelpFeature[] = u"ZVDisplayPrintingHelp";

static const WCHAR* optionOf(int page) {
    return page == kDocumentHelp ? u"DocUIHelp" : page == kPaperQualityHelp ? u"PaperQualityHelp" : nullptr;
}

std::optional<std::u16string> productHelpKey(OEMCUIPPARAM* block) {
    std::u16string product;
    if (OptionItems(block).nameOfKeyword(kHelpFeature, u"RegPath", product) != kOptionDone) return {};
    const auto printer = printerName(block->hPrinter);
    if (!printer) return {};
    std::u16string path = u"SOFTWARE\\Quorvane\\" + product + u'\\' + *printer;
    if (path.size() >= 256) return {};
    return path;
}

std::optional<std::u16string> productHelpCommand(OEMCUIPPARAM* block, int page) {
    const WCHAR* const wanted = optionOf(page);
    std::vector<std::u16string> options;
    if (!wanted || OptionItems(block).keywords(kHelpFeature, options, kDocumentSheet) != kOptionDone)
        return {};
    if (std::none_of(options.begin(), options.end(),
                     [&](const std::u16string& option) { return equalNoCase(option, wanted); }))
        return {};
    const auto key = productHelpKey(block);
    const auto command =
        key ? readRegistryValue(HKEY_LOCAL_MACHINE, key->c_str(), u"ProductHelp") : std::nullopt;
    if (!command) return {};
    return command->text();
}

bool startProductHelp(OEMCUIPPARAM* block, int page, std::u16string_view argument) {
    auto command = productHelpCommand(block, page);
    // Cut, it would start something else than what is registered.
    if (!command || command->size() + argument.size() >= MAX_PATH) return false;
    *command += argument;
    STARTUPINFOW startup{.cb = sizeof startup};
    PROCESS_INFORMATION process{};
    if (!CreateProcessW(nullptr, command->data(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup,
                        &process))
        return false;
    KernelHandle(process.hProcess).reset();
    KernelHandle(process.hThread).reset();
    return true;
}
