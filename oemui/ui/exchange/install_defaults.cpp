/*
 * Brings what an administrator stored and locked for a printer into a sheet that is opening.
 * Locked values come first, on the document sheet alone. A program's ticket follows, and the
 * defaults for a printer that isn't set up yet are reached only if no ticket was applied. Items
 * and qualities are locked last. The printer's value KFGExist decides whether there is anything to
 * take over, and KFGStatus records what was found.
 */
#include "exchange/install_defaults.h"

#include <algorithm>

#include "device/answer_cache.h"
#include "exchange/locks.h"
#include "exchange/print_quality.h"
#include "exchange/settings_applier.h"
#include "exchange/settings_reader.h"
#include "exchange/ticket_import.h"
#include "printer/printer_facts.h"
#include "rules/layout/layout_choices.h"
#include "rules/ui_context.h"
#include "settings/user_store.h"
#include "text.h"

namespace {
constexpr const WCHAR* kBindings[] = {u"Stapling", u"StaplerChoice", u"Folding"};

/// What kind of configuration the printer has, for the administrator's tools. The first finding stays.
enum class Found : DWORD { DeviceAlone = 1, Nothing = 2, Settings = 3 };
void note(HANDLE printer, Found found) {
    constexpr WCHAR kStatus[] = u"KFGStatus";
    if (!readPrinterValue(printer, nullptr, kStatus))
        writePrinterNumber(printer, nullptr, kStatus, static_cast<DWORD>(found));
}

void applyToDocument(CZVUiContext& sheet, AdministratorSettings& source) {
    const HANDLE printer = sheet.core->hPrinter;
    SettingsApplier(sheet, source).applyToDocument();

    constexpr DWORD kByStatusText = 3;
    const auto way = readStoredSetting(printer, kDeviceAnswers, u"EACStatus");
    const bool isDeviceAlone =
        !source.list(SettingsTree::Physical).empty() && way && way->number() == kByStatusText;
    // Settings for documents outweigh the finding about the device: with entries under both
    // Physical and OptionItems, 3 is noted even if EACStatus is 3. Physical entries alone give 1
    // with that status, and 2 with another or none.
    const bool left =
        !source.list(SettingsTree::DevmodeItems).empty() || !source.list(SettingsTree::OptionItems).empty();
    note(printer, left ? Found::Settings : isDeviceAlone ? Found::DeviceAlone : Found::Nothing);
}

// When nothing physical was applied, no status is written, which leaves the document sheet free to
// note its own finding.
void applyToPrinter(CZVUiContext& sheet, AdministratorSettings& source) {
    if (SettingsApplier(sheet, source).applyPhysical()) note(sheet.core->hPrinter, Found::Settings);
}

/// Somebody may have had other settings before they were locked.
void applyLockedValues(CZVUiContext& sheet) {
    LockedSettingValues values(sheet.core->hPrinter);
    SettingsReader reader(sheet);
    PrivateDevmode& settings = *sheet.storedSettings();
    const auto isThere = [&](const NamedText& value) {
        // Several pages on a sheet have no percentage.
        if (equalNoCase(value.name, u"ScaleChoice") && settings.pagesPerSheetCode != 1) return true;
        // At which edge sheets are turned follows from how the pages lie.
        if (equalNoCase(value.name, u"DuplexEdge"))
            return reader.has(u"Duplex", equalNoCase(value.text, u"OFF") ? u"FALSE" : u"TRUE");
        return equalNoCase(value.name, u"Duplex") || reader.has(value.name, value.text);
    };
    const auto isAllThere = [&](SettingsTree tree) {
        return std::ranges::all_of(values.list(tree), isThere);
    };
    const auto isMissing = [&](const WCHAR* binding) {
        const auto option = values.read(SettingsTree::OptionItems, binding);
        return option && reader.printing(binding) && !reader.has(binding, *option);
    };
    // Sheets that a person turns can't have it.
    if (settings.manualTwoSided && std::ranges::any_of(kBindings, isMissing)) {
        // dropBothSides gets the sheet and not this block, so the settings go through
        // workingSettings and back. As a reference, settings writes straight into the stored ones.
        sheet.workingSettings = settings;
        dropBothSides(sheet);
        settings = sheet.workingSettings;
    }
    // A single locked value that isn't there gets the whole set applied again. With all of them
    // there, what the user chose stays untouched.
    if (!isAllThere(SettingsTree::DevmodeItems) || !isAllThere(SettingsTree::OptionItems))
        SettingsApplier(sheet, values).applyToDocument();
    makeRoomForLocks(sheet);
}

void applyInstallDefaults(CZVUiContext& sheet, DWORD kind) {
    if (isSetUp(sheet.core->hPrinter)) return;
    AdministratorSettings source(sheet.core->hPrinter);
    kind == kPrinterSheet ? applyToPrinter(sheet, source) : applyToDocument(sheet, source);
}
}  // namespace

void takeOverStoredSettings(CZVUiContext& sheet, DWORD kind) {
    if (!sheet.storedSettings()) return;
    const bool isConfigured = readPrinterValue(sheet.core->hPrinter, nullptr, u"KFGExist").has_value();
    if (isConfigured && kind == kDocumentSheet) applyLockedValues(sheet);
    // An applied ticket ends the work here, before any defaults or item locks. A printer that is
    // already set up skips only the defaults: its items are still locked below.
    if (applyTicket(sheet, kind) || !isConfigured) return;
    applyInstallDefaults(sheet, kind);
    if (kind != kDocumentSheet) return;
    lockItems(*sheet.core);
    lockQualities(sheet, AdministratorSettings(sheet.core->hPrinter));
}
