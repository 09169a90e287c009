#include "exchange/install_defaults.h"

#include "device/answer_cache.h"
#include "exchange/default_watermark.h"
#include "exchange/locks.h"
#include "exchange/print_quality.h"
#include "exchange/settings_applier.h"
#include "exchange/ticket_import.h"
#include "printer/printer_facts.h"
#include "rules/ui_context.h"
#include "settings/user_store.h"

namespace {
/// What kind of configuration the printer has, for the administrator's tools. The first finding stays.
enum class Found : DWORD { DeviceAlone = 1, Nothing = 2, Settings = 3 };
void note(HANDLE printer, Found found) {
    constexpr WCHAR kStatus[] = u"KFGStatus";
    if (!readPrinterValue(printer, nullptr, kStatus))
        writePrinterNumber(printer, nullptr, kStatus, static_cast<DWORD>(found));
}

void applyToDocument(CZVUiContext& sheet, AdministratorSettings& source) {
    const HANDLE printer = sheet.core->hPrinter;
    SettingsApplier applier(sheet, source);
    applier.applyDevmodeItems();
    applyOwnWatermark(sheet, source);
    applyStoredQuality(sheet, source);
    applier.applyOptionItems();

    constexpr DWORD kByStatusText = 3;
    const auto way = readStoredSetting(printer, kDeviceAnswers, u"EACStatus");
    const bool isDeviceAlone =
        !source.list(SettingsTree::Physical).empty() && way && way->number() == kByStatusText;
    const bool left =
        !source.list(SettingsTree::DevmodeItems).empty() || !source.list(SettingsTree::OptionItems).empty();
    note(printer, left ? Found::Settings : isDeviceAlone ? Found::DeviceAlone : Found::Nothing);
}

void applyToPrinter(CZVUiContext& sheet, AdministratorSettings& source) {
    if (SettingsApplier(sheet, source).applyPhysical()) note(sheet.core->hPrinter, Found::Settings);
}

void applyInstallDefaults(CZVUiContext& sheet, DWORD kind) {
    if (isSetUp(sheet.core->hPrinter)) return;
    AdministratorSettings source(sheet.core->hPrinter);
    kind == kPrinterSheet ? applyToPrinter(sheet, source) : applyToDocument(sheet, source);
}
}  // namespace

void takeOverStoredSettings(CZVUiContext& sheet, DWORD kind) {
    if (!sheet.storedSettings() || applyTicket(sheet, kind)) return;
    if (!readPrinterValue(sheet.core->hPrinter, nullptr, u"KFGExist")) return;
    applyInstallDefaults(sheet, kind);
    if (kind != kDocumentSheet) return;
    lockItems(*sheet.core);
    lockQualities(sheet, AdministratorSettings(sheet.core->hPrinter));
}
