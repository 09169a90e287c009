#include "rules/trees/device_opening.h"

#include <algorithm>

#include "component_files.h"
#include "options/feature_tests.h"
#include "printer/printer_facts.h"
#include "printer_data.h"
#include "rules/paper/large_paper.h"
#include "rules/setup/auto_configuration.h"

void offerDeviceTrays(CZVUiContext& sheet) {
    constexpr int kManualFeed = 724;
    if (pdlOf(sheet) == kPostScript) {
        VUpdateLargePaperSources(sheet, true);
        return;
    }
    VUpdateLargePaperSources(sheet);
    const auto trays = readPrinterNumber(sheet.core->hPrinter, nullptr, u"ZVTrayCount");
    if (!trays || !exists(sheet.options(), Feature::HideManualFeed)) return;
    // They stand in front, behind their heading.
    for (DWORD i = 1; i <= *trays && i < sheet.core->cDrvOptItems; ++i) {
        OPTITEM& tray = sheet.core->pDrvOptItems[i];
        if (IS_INTRESOURCE(tray.pName)) return;
        if (tray.pOptType && equalNoCase(textAt(tray.pName), sheet.text(kManualFeed)))
            sheet.options().apply(tray, {.set = OPTIF_HIDE, .sheet = kPrinterSheet});
    }
}

void disableDecidedCartridges(CZVUiContext& sheet) {
    constexpr int kNothingToDecide[] = {-1, 0, 6, 7, 8};
    if (!sheet.ports.device || !exists(sheet.options(), Feature::ConfigureCartridge)) return;
    const int state = BConfigureCartridge(sheet);
    if (std::find(std::begin(kNothingToDecide), std::end(kNothingToDecide), state) !=
        std::end(kNothingToDecide))
        sheet.options().disable(Feature::ConfigureCartridge, kPrinterSheet);
}

void hideCustomPageSize(CZVUiContext& sheet) {
    const OPTITEM* const custom = sheet.options().find(Feature::PostScriptCustomPageSize);
    OPTITEM* const sizes = custom && custom->Sel == 0 ? sheet.options().find(Feature::PaperSize) : nullptr;
    if (pdlOf(sheet) != kPostScript || !sizes) return;
    const auto keywords = sheet.options().keywords(Feature::PaperSize);
    if (!keywords.empty() && equalNoCase(keywords.back(), u"CustomPageSize"))
        if (OPTPARAM* const last = optionAt(*sizes, optionCount(*sizes) - 1)) last->Flags |= OPTPF_HIDE;
}

void publishDriverFacts(const CZVUiContext& sheet) {
    const HANDLE printer = sheet.core->hPrinter;
    if (!isBeingSetUp(printer)) return;
    const auto number = [&](const WCHAR* name, int value) {
        writePrinterNumber(printer, nullptr, name, static_cast<DWORD>(value));
    };
    const auto plugin = componentPath(printer, Component::UserInterface);
    if (plugin && exists(sheet.options(), Feature::CORVALASupported))
        writePrinterText(printer, nullptr, u"ConvertTicketModule", *plugin);
    if (isOn(sheet.options(), Feature::ReportPQToApplication)) number(u"ReportPQToApplication", 1);
    constexpr std::size_t kLongest = 255;
    const auto version = sheet.options().option(Feature::ConvertAPIVersionOverride);
    if (version && version->size() <= kLongest)
        writePrinterText(printer, nullptr, u"ZVConvertAPIVersionOverride", *version);
    if (exists(sheet.options(), Feature::RegionalPenErrorRecovery)) number(u"ZVRegionalPenErrorRecovery", 1);
    if (const auto pens = sheet.options().option(Feature::SupportRegionalPenQuery)) {
        number(u"ZVSupportRegionalPenQuery", 1);
        // "Pens_4": how many digits of the status text tell of them
        if (!wordIn(*pens, 1).empty()) number(u"ZVDynCtrDigits", numberIn(*pens, 1));
        number(u"ZVPrintingLanguage", pdlOf(sheet));
    }
}
