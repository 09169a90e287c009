// The sheets of options: the trees that the core builds, and the pages beside them.
#include "entry/oem_ui.h"

#include <algorithm>

#include "component_files.h"
#include "components/resource_files.h"
#include "device/cartridges.h"
#include "device/installable_options.h"
#include "device/new_printer.h"
#include "device/roll_updates.h"
#include "devmode_view.h"
#include "entry/core_call.h"
#include "exchange/driver_switches.h"
#include "exchange/install_defaults.h"
#include "exchange/ticket_import.h"
#include "printer/printer_queries.h"
#include "rules/colour/colour_choice.h"
#include "rules/setup/auto_configuration.h"
#include "rules/setup/install_time.h"
#include "rules/trees/device_opening.h"
#include "rules/trees/document_opening.h"
#include "rules/trees/layout_items.h"
#include "rules/trees/tree_callbacks.h"
#include "rules/trees/tree_rules.h"
#include "spooler_query.h"
#include "texts/language_table.h"

constexpr int kUnfittingMark = 225;  // beside options that don't go with the others

HRESULT CZVOemUI::CommonUIProp(DWORD mode, POEMCUIPPARAM parameters) {
    return answer([&] { return parameters && commonUIProp(mode, *parameters); });
}

/// The core asks twice: how many items we may add to its tree, then for them.
BOOL CZVOemUI::commonUIProp(DWORD mode, OEMCUIPPARAM& parameters) {
    if (mode != OEMCUIP_DOCPROP && mode != OEMCUIP_PRNPROP) return FALSE;
    // Borrowed from the core. The helpers below reach the printer and the items through it, so it
    // is set before them, and keywords remembered from an earlier block are dropped with it.
    sheet.core = &parameters;
    sheet.keywords.forget();
    sheet.publicPart = parameters.pPublicDM;
    // The first pass has no array yet and only tells its size: kLayoutItems for a document,
    // mostItems() for a printer. The second pass must not build more than that.
    if (!parameters.pOEMOptItems) {
        parameters.cOEMOptItems = mode == OEMCUIP_PRNPROP ? rolls.mostItems() : kLayoutItems;
        return TRUE;
    }
    sheet.texts.load(parameters.hPrinter);
    loadPictures();
    for (const bool alternative : {false, true}) refreshResourceFile(mode, &parameters, alternative);
    // Before the rules, which then judge what an attached library chose.
    const auto printer = printerInfo<PRINTER_INFO_2W>(parameters.hPrinter);
    // The driver's name is used here, or the printer's when the level 2 query fails.
    if (extensions.load(parameters.hPrinter, printer ? printer->pDriverName : parameters.pPrinterName))
        extensions.call(::DriverEvent::CommonUIProp, parameters.hPrinter, mode, &parameters);
    if (mode == OEMCUIP_DOCPROP)
        prepareDocumentTree(parameters);
    else
        prepareDeviceTree(parameters);
    hideCustomPageSize(sheet);
    publishDriverFacts(sheet);
    return TRUE;
}

/// Without the library of pictures, what this one has must do.
void CZVOemUI::loadPictures() {
    // Tried again at each opening until it succeeds. Until then sheet.pictures stays this module,
    // as the constructor set it, and serves both the renderer and the icon. Loaded as a data file,
    // the library runs no code of its own.
    if (pictures) return;
    const auto path = componentPath(sheet.core->hPrinter, Component::StatusResources);
    if (path) pictures = Library(LoadLibraryExW(path->c_str(), nullptr, LOAD_LIBRARY_AS_DATAFILE));
    if (pictures) sheet.pictures = pictures.get();
    picture.setPictures(sheet.pictures);
    sheet.warningIcon = Icon(LoadIconW(sheet.pictures, MAKEINTRESOURCEW(kUnfittingMark)));
}

void CZVOemUI::loadFeatureXml() {
    // Does nothing without an open sheet, whose options name the file. When there is no path to
    // it, nothing has been loaded and the next caller, one of the trees or profileOf(), tries
    // again.
    if (!sheet.core || features.isLoaded()) return;
    const auto file = sheet.options().option(Feature::XMLFileUsed);
    const auto path = file ? driverFile(sheet.core->hPrinter, *file) : std::nullopt;
    if (!path) return;
    if (features.open(path->c_str())) features.load();
    features.texts.load(sheet.core->hPrinter);
}

void CZVOemUI::attachHelp(DWORD mode) {
    // The string is assigned before its address is taken, as an assignment may move the
    // characters. Without a help file it is empty, and pHelpFile still points to a terminator.
    helpFile = helpFilePath(sheet.core->hPrinter, HelpFile::PopUps).value_or(std::u16string());
    help.pHelpFile = helpFile.data();
    VAttachItemHelpIndexes(sheet, mode, help);
}

bool CZVOemUI::hasPage(SheetPage page) const {
    const auto pages = sheetPages(sheet, sheet.workingSettings);
    return std::ranges::find(pages, page) != pages.end();
}

void CZVOemUI::prepareDocumentTree(OEMCUIPPARAM& parameters) {
    PrivateDevmode* const stored = sheet.storedSettings();
    // Leaves before any rule, page or callback is set up, so such a tree stays without ours.
    if (!isCurrentBlock(stored) || !parameters.pPublicDM) return;
    VSetSpoolingMode(sheet);
    localizeNoneWatermark(sheet.texts.get(), *stored);
    BInitSettingsProductFields(sheet);
    papers.read(parameters.pPrinterName, kAnyPort, parameters.pPublicDM);
    loadFeatureXml();
    takeOverPublicLayout(sheet);
    takeOverStoredSettings(sheet, kDocumentSheet);
    selectAskedResolution(sheet);
    nameDeviceOptions(sheet);
    attachButtons(sheet);
    selectCartridges(sheet);
    keepCombinedSource(sheet);
    VLoadWorkingSettings(sheet);
    // hasPage() judges by sheet.workingSettings, so it is asked only after VLoadWorkingSettings().
    if (hasPage(SheetPage::Effects)) dropUnknownWatermark(sheet);
    noteDriverFacts(sheet);
    noteInstallFacts(sheet);
    VAutoConfigureRolls(sheet);
    pages.create(procedures);
    alerts.load();
    attachHelp(OEMCUIP_DOCPROP);
    restoreRuleStates(sheet);
    VSaveDocumentOptions(sheet);
    // A ticket needs all items.
    sheet.hidesNativeSettings =
        !exchange.isSettingsExchange() && isDriverSwitchOn(parameters.hPrinter, kHideNativeSettings);
    VApplyTreeItemVisibility(sheet);
    // Takes help as attachHelp() filled it above, and has the kLayoutItems places that the first
    // pass asked for.
    BBuildLayoutItems(sheet, help);
    if (sheet.pdlType == kPcl3) {
        BForceColorModeForPcl3(sheet);
        VSetBppForPrintQualityGroup(sheet);
    }
    if (!exchange.isSettingsExchange()) shortcuts.load();
    // From here on the callback finds the context through this pointer. sheet is a member, so this
    // object has to outlive the tree. Both fields are set last, when items and rules are ready.
    parameters.pOEMUserData = &sheet;
    parameters.OEMCUIPCallback = DocTreeCallback;
}

void CZVOemUI::prepareDeviceTree(OEMCUIPPARAM& parameters) {
    loadFeatureXml();
    BReadPdlType(sheet);
    attachHelp(OEMCUIP_PRNPROP);
    VApplyDeviceTreeVisibility(sheet);
    // Unlike the document tree, this one takes over stored settings only after the steps of
    // configuration. An exchange of settings leaves out VApplyInstallTimeSettings(), while the
    // other steps run for it too.
    BRunInstallTimeConfig(sheet);
    if (!exchange.isSettingsExchange()) VApplyInstallTimeSettings(sheet);
    configureNewPrinter(sheet);
    BRunAutoConfiguration(sheet);
    VHideInstallableTrayItems(sheet);
    ApplyBidiResults(sheet);
    takeOverStoredSettings(sheet, kPrinterSheet);
    VStoreCombinedMediaStatus(sheet);
    VAutoConfigureRolls(sheet);
    offerDeviceTrays(sheet);
    disableDecidedCartridges(sheet);
    // Fills the places that mostItems() asked for in the first pass, and needs help as
    // attachHelp() left it.
    rolls.build(help);
    parameters.pOEMUserData = &sheet;
    parameters.OEMCUIPCallback = DeviceTreeCallback;
}

HRESULT CZVOemUI::DocumentPropertySheets(PPROPSHEETUI_INFO information, LPARAM parameter) {
    return propertySheets(information, parameter, kDocumentSheet);
}
HRESULT CZVOemUI::DevicePropertySheets(PPROPSHEETUI_INFO information, LPARAM parameter) {
    return propertySheets(information, parameter, kPrinterSheet);
}

HRESULT CZVOemUI::propertySheets(PROPSHEETUI_INFO* information, LPARAM parameter, DWORD kind) {
    return answer([&] {
        if (!information) return false;
        const bool document = kind == kDocumentSheet;
        // Where CommonUIProp() hasn't set sheet.core, the printer is null and no library is loaded
        // here.
        const HANDLE printer = sheet.core ? sheet.core->hPrinter : nullptr;
        if (sheet.core) extensions.load(printer, sheet.core->pPrinterName);
        // Attached libraries hear of two reasons only, and of both before our pages do: at INIT
        // ahead of our dispatcher's work, at DESTROY before it handles the end of the sheet.
        const bool extended = !areSheetExtensionsOff(sheet.core ? sheet.storedSettings() : nullptr);
        if (extended && information->Reason == PROPSHEETUI_REASON_INIT)
            extensions.call(document ? ::DriverEvent::DocPropSheetInit : ::DriverEvent::DevPropSheetInit,
                            printer, information, parameter);
        if (extended && information->Reason == PROPSHEETUI_REASON_DESTROY)
            extensions.call(
                document ? ::DriverEvent::DocPropSheetDestroy : ::DriverEvent::DevPropSheetDestroy, printer,
                information, parameter);
        // The dispatcher gets each reason, also where extensions are off. Its number becomes a yes
        // or no: 0 and above is success, -1 a failure.
        return pages.PropertySheetDispatcher(information, parameter, kind, procedures) >= 0;
    });
}
