/*
 * Works out what a printer starts with and records what it can do. A starting option is looked for
 * in the quick sets, then in the driver's defaults, then in the sheet's current choice, and the
 * starting paper is built on that. Both need a printer that is already set up. The device settings
 * of the description and the questions to the driver's library belong to the time while it is
 * being set up.
 */
#include "rules/setup/install_time.h"

#include "printer/network_port.h"
#include "printer/printer_facts.h"
#include "printer/printer_queries.h"
#include "printer_data.h"
#include "rules/description/feature_xml.h"
#include "rules/paper/paper_rules.h"
#include "spooler_query.h"

/// What the driver starts with, whatever somebody chose since.
static std::optional<std::u16string> driverDefault(const CZVUiContext& sheet, FeatureName feature) {
    const auto keyword = narrow(sheet.options().keywordFor(feature));
    LPCSTR option = nullptr;
    const bool known = sheet.helper && keyword &&
                       SUCCEEDED(sheet.helper->GetOption(nullptr, 0, keyword->c_str(), &option)) && option;
    return known ? widen(option) : std::nullopt;
}

std::u16string VGetInstallTimeOption(const CZVUiContext& sheet, FeatureName feature) {
    // The empty text stands for "no option", so callers test for it instead of an error.
    if (!sheet.core || !isSetUp(sheet.core->hPrinter)) return {};
    auto found = sheet.ports.quickSets ? sheet.ports.quickSets->option(sheet.options().keywordFor(feature))
                                       : std::nullopt;
    if (!found) found = driverDefault(sheet, feature);
    if (!found) found = sheet.options().option(feature);
    return found.value_or(std::u16string());
}

bool BApplyInstallPaperSize(CZVUiContext& sheet) {
    ChangeableItems options = sheet.options();
    const std::u16string paper = VGetInstallTimeOption(sheet, Feature::PaperSize);
    const auto form = paper.empty() ? std::nullopt : paperOfWord(sheet, paper);
    if (!form) return false;
    options.selectById(DMPUB_FORMNAME, *form);
    options.select(Feature::BorderLessPhoto, 0);
    options.select(Feature::BorderLessAutoFit, 0);
    // Runs last, when the paper and both borderless options already have their new values.
    runNodeMacros(sheet, Feature::PaperSize);
    return true;
}

void VApplyInstallTimeSettings(CZVUiContext& sheet) {
    if (!sheet.core || !sheet.description || !sheet.description->isLoaded() ||
        !isBeingSetUp(sheet.core->hPrinter))
        return;
    // Splits "Feature.Option" at the first dot, so "A.B.C" selects option "B.C" of feature "A".
    // Text without a dot is skipped.
    const auto select = [&](const std::u16string& setting) {
        const std::size_t dot = setting.find(u'.');
        if (dot != setting.npos)
            sheet.options().select(setting.substr(0, dot), setting.substr(dot + 1), kPrinterSheet);
    };
    for (const XmlNode& node : sheet.description->deviceSettings.all()) {
        const XmlNodes settings = node.children();
        // A node without children is a setting itself; of a node with children only the children
        // are read.
        if (settings.empty()) select(node.text());
        for (const XmlNode& setting : settings) select(setting.text());
    }
}

bool BRunInstallTimeConfig(const CZVUiContext& sheet) {
    using Entry = int (*)(const WCHAR* place, DWORD, BOOL isAddress, std::int32_t* pagesPerMinute,
                          std::int32_t* duplexUnit);
    const auto named = sheet.core && isBeingSetUp(sheet.core->hPrinter)
                           ? sheet.options().option(Feature::PInstallTimeConfig)
                           : std::nullopt;
    // The first underscore separates the two, so the function's name may contain more of them but
    // the library's name can't: "a.DLL_Get_Speed" calls "Get_Speed" in "a.DLL".
    const std::size_t line = named ? named->find(u'_') : std::u16string::npos;  // "library.DLL_Function"
    if (line == std::u16string::npos) return false;
    const HANDLE printer = sheet.core->hPrinter;
    const auto file = driverFile(printer, named->substr(0, line));
    const auto function = narrow(named->substr(line + 1));
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    // Held until the function returns, because `ask` points into this library.
    const Library library(file ? LoadLibraryW(file->c_str()) : nullptr);
    const auto ask = library && function
                         ? reinterpret_cast<Entry>(GetProcAddress(library.get(), function->c_str()))
                         : nullptr;
    if (!ask || !information) return false;

    // The library gets the network address if the port has one, otherwise the port's name; the
    // third argument tells it which.
    const auto address = networkAddressOf(information->pPortName);
    // These values stand if the library succeeds without filling them in: no duplex unit, and a
    // speed that is not recorded.
    std::int32_t pagesPerMinute = -1, duplexUnit = 0;
    if (ask(address ? address->c_str() : information->pPortName, 0, address.has_value(), &pagesPerMinute,
            &duplexUnit) <= 0)
        return false;
    // Written before the speed is tested, so the duplex unit is recorded even when the speed is
    // unknown.
    writePrinterText(printer, nullptr, u"DuplexerInstalled", duplexUnit ? u"TRUE" : u"FALSE");
    if (pagesPerMinute <= 0) return true;
    writePrinterNumber(printer, nullptr, u"updatePPM", 1);
    for (const WCHAR* const name : {u"printRate", u"printPagesPerMinute"})
        writePrinterNumber(printer, nullptr, name, static_cast<DWORD>(pagesPerMinute));
    return true;
}
