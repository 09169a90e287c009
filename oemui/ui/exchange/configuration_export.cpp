#include "exchange/configuration_export.h"

#include "exchange/configuration_files.h"
#include "exchange/convert_session.h"
#include "exchange/export_turn.h"
#include "exchange/feature_tables.h"
#include "exchange/kfg_library.h"
#include "exchange/settings_reader.h"
#include "printer_data.h"
#include "settings/app_info.h"
#include "text.h"

namespace {
/// Others see by it that the settings are changed by the driver itself.
class ExportMark {
public:
    explicit ExportMark(HANDLE printer) : printer(printer) { writePrinterNumber(printer, nullptr, kName, 1); }
    ~ExportMark() {
        if (printer) DeletePrinterDataW(printer, const_cast<WCHAR*>(kName));
    }
    ExportMark(const ExportMark&) = delete;

private:
    static constexpr WCHAR kName[] = u"KFGExportActive";
    HANDLE printer;
};

bool isWanted(HANDLE printer) {
    for (const WCHAR* const sign : {u"KFGExist", u"KFGExportOnly", u"ExportTicketLocation"})
        if (readPrinterValue(printer, nullptr, sign)) return true;
    return false;
}

void exportPhysical(const KfgLibrary& library, const SettingsReader& settings) {
    library->KFGSetContextPRV(u"factory/physical/");
    const auto features = library.features();
    library->KFGSetContextPRV(u"current/physical/");
    for (const std::u16string& feature : features)
        for (const std::u16string& option : settings.physical(feature))
            if (library->KFGSetExport(feature.c_str(), option.c_str())) break;
}

void exportPrinting(const KfgLibrary& library, const CZVUiContext& context, SettingsReader& settings) {
    library->KFGSetContextPRV(u"factory/Printing/");
    const auto features = library.features();
    library->KFGSetContextPRV(u"current/Printing/");
    library.visit(kPrintingSection, features, [&](const std::u16string& feature) {
        const auto option = settings.printing(feature);
        if (!option || option->empty() || library->KFGSetExport(feature.c_str(), option->c_str())) return;
        // Some list the types that people named, by the driver's keywords.
        if (isMediaFeature(feature))
            library->KFGSetExport(feature.c_str(), driversOption(context, feature, *option).c_str());
    });
}

void exportSettings(const CZVUiContext& context, bool isPhysical) {
    const HANDLE printer = context.core->hPrinter;
    const ConfigurationFiles files = configurationFiles(printer);
    if (!isWanted(printer) || files.library.empty() ||
        (files.configuration.empty() && files.exportTemplate.empty()))
        return;
    const auto library = KfgLibrary::load(files.library, KfgLibrary::Functions::Exchange);
    if (!library) return;
    KfgDocument configuration =
        KfgDocument::forExport(*library, std::u16string(textAt(context.core->pPrinterName)));
    if (!configuration) return;
    SettingsReader settings(context);
    if (isPhysical)
        exportPhysical(*library, settings);
    else
        exportPrinting(*library, context, settings);
    if (!configuration.close()) return;
    writePrinterText(printer, nullptr, u"Stale", u"False");
    if (isConvertingToTicket(nullptr)) noteWrittenPart(isPhysical ? kPrinterPart : kDocumentPart);
}
}  // namespace

void exportAfterApply(const CZVUiContext& context, std::u16string_view section) {
    if (!context.core || !context.storedSettings()) return;
    const HANDLE printer = context.core->hPrinter;
    const bool isPhysical = equalNoCase(section, u"Physical/");
    if (!isPhysical && !equalNoCase(section, u"Printing/")) return;
    const auto isWantedHere = [&] { return isCalledBy(kPrintersFolder) || isExportRequested(printer); };
    if (!isWantedHere()) return;
    const ExportTurn turn{std::u16string(textAt(context.core->pPrinterName))};
    if (!turn) return;
    if (!isConvertingToTicket(nullptr)) {
        // Whoever made a ticket is done with it, or was killed. It gets nobody else's settings.
        if (!dropTicketRequest(printer) || !isWantedHere()) return;
    }
    const ExportMark mark(printer);
    exportSettings(context, isPhysical);
}
