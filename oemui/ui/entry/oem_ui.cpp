#include "entry/oem_ui.h"

#include <algorithm>
#include <cstring>
#include <exception>

#include "component_files.h"
#include "components/resource_files.h"
#include "device/cartridges.h"
#include "device/installable_options.h"
#include "device/name_lists.h"
#include "device/new_printer.h"
#include "device/roll_updates.h"
#include "devmode_view.h"
#include "entry/device_capabilities.h"
#include "entry/document_events.h"
#include "entry/module.h"
#include "entry/printer_events.h"
#include "exchange/driver_switches.h"
#include "exchange/install_defaults.h"
#include "exchange/ticket_import.h"
#include "options/colour_profile.h"
#include "options/feature_tests.h"
#include "own_module.h"
#include "printer/printer_facts.h"
#include "printer/printer_queries.h"
#include "rules/colour/colour_choice.h"
#include "rules/paper/user_media.h"
#include "rules/setup/auto_configuration.h"
#include "rules/setup/install_time.h"
#include "rules/trees/device_opening.h"
#include "rules/trees/document_opening.h"
#include "rules/trees/layout_items.h"
#include "rules/trees/tree_callbacks.h"
#include "rules/trees/tree_rules.h"
#include "settings/devmode_handling.h"
#include "spooler_query.h"
#include "string_table.h"
#include "system_version.h"
#include "texts/language_table.h"

namespace {
constexpr int kUnfittingMark = 225;  // beside options that don't go with the others

/// A call that counts as use of the library. Nothing thrown reaches the core.
template <class Body>
HRESULT answer(Body body) {
    markModuleBusy();
    try {
        return body() ? S_OK : E_FAIL;
    } catch (const std::exception& error) {
        OutputDebugStringA(error.what());
        return E_FAIL;
    }
}

template <class Interface>
bool keep(IUnknown* core, REFIID id, Interface*& kept) {
    void* found = nullptr;
    if (core && SUCCEEDED(core->QueryInterface(id, &found))) kept = static_cast<Interface*>(found);
    return kept != nullptr;
}
}  // namespace

CZVOemUI::CZVOemUI() {
    sheet.module = ownModule();
    sheet.pictures = ownModule();
    sheet.picture = &picture;
    sheet.rightToLeft = isRightToLeft(uiLanguage());
    sheet.papers = &papers;
    sheet.papersChanged = [this] {
        sheet.keywords.forget();
        papers.readPapers(sheet.core->pPrinterName, kAnyPort, sheet.core->pPublicDM);
    };
    sheet.description = &features;
    sheet.constraints = &constraints;
    sheet.alerts = &alerts;
    sheet.watermarks = &watermarks;
    sheet.shortcuts = &shortcuts;
    sheet.ports.shortcuts = &shortcuts;
    sheet.ports.device = &device;
    sheet.ports.rolls = &rolls;
    sheet.ports.dialogs = &dialogs;
    sheet.ports.exchange = &exchange;
}

CZVOemUI::~CZVOemUI() {
    if (procedures) procedures->Release();
    if (sheet.helper) sheet.helper->Release();
}

HRESULT CZVOemUI::QueryInterface(REFIID id, void** object) {
    if (!object) return E_INVALIDARG;
    const bool ours = id == IID_IUnknown || id == IID_IPrintOemUI2 || id == IID_IPrintOemUI;
    *object = ours ? static_cast<IPrintOemUI2*>(this) : nullptr;
    if (!ours) return E_NOINTERFACE;
    AddRef();
    return S_OK;
}
ULONG CZVOemUI::AddRef() {
    return static_cast<ULONG>(InterlockedIncrement(&references));
}
ULONG CZVOemUI::Release() {
    const LONG left = InterlockedDecrement(&references);
    if (left == 0) delete this;
    return static_cast<ULONG>(left);
}

// --- settings

HRESULT CZVOemUI::GetInfo(DWORD mode, PVOID buffer, DWORD bytes, PDWORD needed) {
    return answer([&] {
        if (mode != OEMGI_GETREQUESTEDHELPERINTERFACES) return answerInfo(mode, buffer, bytes, needed);
        if (!buffer) return false;
        std::memcpy(buffer, &OEMPUBLISH_IPRINTCOREHELPER, sizeof OEMPUBLISH_IPRINTCOREHELPER);
        if (needed) *needed = sizeof OEMPUBLISH_IPRINTCOREHELPER;
        return true;
    });
}

HRESULT CZVOemUI::DevMode(DWORD mode, POEMDMPARAM parameters) {
    return answer([&] {
        if (!caller) {
            caller = std::make_unique<AppInfo>();
            caller->open();
        }
        if (!handleDevmode(mode, parameters, *caller)) return false;
        if (mode == OEMDM_CONVERT || mode == OEMDM_MERGE) followNamedMedia(*parameters);
        return true;
    });
}

HRESULT CZVOemUI::PublishDriverInterface(IUnknown* offered) {
    if (!procedures && keep(offered, IID_IPrintOemDriverUI, procedures)) return S_OK;
    if (!sheet.helper) return keep(offered, IID_IPrintCoreHelper, sheet.helper) ? S_OK : E_FAIL;
    return procedures ? S_OK : E_FAIL;
}

// --- sheets

HRESULT CZVOemUI::CommonUIProp(DWORD mode, POEMCUIPPARAM parameters) {
    return answer([&] { return parameters && commonUIProp(mode, *parameters); });
}

/// The core asks twice: how many items we may add to its tree, then for them.
BOOL CZVOemUI::commonUIProp(DWORD mode, OEMCUIPPARAM& parameters) {
    if (mode != OEMCUIP_DOCPROP && mode != OEMCUIP_PRNPROP) return FALSE;
    sheet.core = &parameters;
    sheet.keywords.forget();
    sheet.publicPart = parameters.pPublicDM;
    if (!parameters.pOEMOptItems) {
        parameters.cOEMOptItems = mode == OEMCUIP_PRNPROP ? rolls.mostItems() : kLayoutItems;
        return TRUE;
    }
    sheet.texts.load(parameters.hPrinter);
    loadPictures();
    for (const bool alternative : {false, true}) refreshResourceFile(mode, &parameters, alternative);
    // Before the rules, which then judge what an attached library chose.
    const auto printer = printerInfo<PRINTER_INFO_2W>(parameters.hPrinter);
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
    if (pictures) return;
    const auto path = componentPath(sheet.core->hPrinter, Component::StatusResources);
    if (path) pictures = Library(LoadLibraryExW(path->c_str(), nullptr, LOAD_LIBRARY_AS_DATAFILE));
    if (pictures) sheet.pictures = pictures.get();
    picture.setPictures(sheet.pictures);
    sheet.warningIcon = Icon(LoadIconW(sheet.pictures, MAKEINTRESOURCEW(kUnfittingMark)));
}

void CZVOemUI::loadFeatureXml() {
    if (!sheet.core || features.isLoaded()) return;
    const auto file = sheet.options().option(Feature::XMLFileUsed);
    const auto path = file ? driverFile(sheet.core->hPrinter, *file) : std::nullopt;
    if (!path) return;
    if (features.open(path->c_str())) features.load();
    features.texts.load(sheet.core->hPrinter);
}

void CZVOemUI::attachHelp(DWORD mode) {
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
    if (!isCurrentBlock(stored) || !parameters.pPublicDM) return;
    VSetSpoolingMode(sheet);
    localizeNoneWatermark(sheet.texts.get(), *stored);
    BInitSettingsProductFields(sheet);
    papers.read(parameters.pPrinterName, kAnyPort, parameters.pPublicDM);
    loadFeatureXml();
    takeOverStoredSettings(sheet, kDocumentSheet);
    selectAskedResolution(sheet);
    nameDeviceOptions(sheet);
    attachButtons(sheet);
    selectCartridges(sheet);
    VApplyCombinedMediaRule(sheet);
    VLoadWorkingSettings(sheet);
    if (hasPage(SheetPage::Effects)) dropUnknownWatermark(sheet);
    noteDriverFacts(sheet);
    noteInstallFacts(sheet);
    VAutoConfigureRolls(sheet);
    pages.create(procedures);
    alerts.load();
    attachHelp(OEMCUIP_DOCPROP);
    restoreRuleStates(sheet);
    VSaveDocumentOptions(sheet);
    VApplyTreeItemVisibility(sheet);
    BBuildLayoutItems(sheet, help);
    if (sheet.pdlType == kPcl3) {
        BForceColorModeForPcl3(sheet);
        VSetBppForPrintQualityGroup(sheet);
    }
    if (!exchange.isSettingsExchange()) shortcuts.load();
    parameters.pOEMUserData = &sheet;
    parameters.OEMCUIPCallback = DocTreeCallback;
}

void CZVOemUI::prepareDeviceTree(OEMCUIPPARAM& parameters) {
    loadFeatureXml();
    BReadPdlType(sheet);
    attachHelp(OEMCUIP_PRNPROP);
    VApplyDeviceTreeVisibility(sheet);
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
    VDisableDecidedCartridges(sheet);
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
        const HANDLE printer = sheet.core ? sheet.core->hPrinter : nullptr;
        if (sheet.core) extensions.load(printer, sheet.core->pPrinterName);
        const bool extended = !areSheetExtensionsOff(sheet.core ? sheet.storedSettings() : nullptr);
        if (information->Reason == PROPSHEETUI_REASON_INIT) {
            if (extended)
                extensions.call(document ? ::DriverEvent::DocPropSheetInit : ::DriverEvent::DevPropSheetInit,
                                printer, information, parameter);
            // A ticket needs all items.
            if (document && !exchange.isSettingsExchange() && isDriverSwitchOn(printer, kHideNativeSettings))
                hideNativeItems(sheet.options());
        }
        if (extended && information->Reason == PROPSHEETUI_REASON_DESTROY)
            extensions.call(
                document ? ::DriverEvent::DocPropSheetDestroy : ::DriverEvent::DevPropSheetDestroy, printer,
                information, parameter);
        return pages.PropertySheetDispatcher(information, parameter, kind, procedures) >= 0;
    });
}

HRESULT CZVOemUI::DevQueryPrintEx(POEMUIOBJ, DEVQUERYPRINT_INFO*, PDEVMODEW, PVOID) {
    return answer([] { return true; });
}

HRESULT CZVOemUI::DeviceCapabilities(POEMUIOBJ core, HANDLE printer, LPWSTR device, WORD capability,
                                     PVOID output, PDEVMODEW publicPart, PVOID pluginPart, DWORD oldResult,
                                     DWORD* result) {
    markModuleBusy();
    if (result)
        *result =
            answerCapability({capability, printer, device, output, oldResult, core, publicPart, pluginPart});
    return S_OK;
}

// --- events

HRESULT CZVOemUI::UpgradePrinter(DWORD level, PBYTE information) {
    return answer([&] {
        if (information) handleUpgrade(level, information);
        return true;
    });
}

HRESULT CZVOemUI::PrinterEvent(LPWSTR printer, INT event, DWORD flags, LPARAM parameter) {
    return answer([&] {
        handlePrinterEvent(extensions, printer, event, flags, parameter);
        return true;
    });
}

HRESULT CZVOemUI::DriverEvent(DWORD event, DWORD level, LPBYTE information, LPARAM parameter) {
    answer([&] {
        handleDriverEvent(extensions, event, level, information, parameter);
        return true;
    });
    return E_NOTIMPL;
}

static bool isOfPage(INT event) {
    return event == DOCUMENTEVENT_STARTPAGE || event == DOCUMENTEVENT_ENDPAGE;
}

/// What attached libraries hear of it, if anything.
static std::optional<::DriverEvent> extensionOf(INT event) {
    constexpr std::pair<INT, ::DriverEvent> kExtended[] = {
        {DOCUMENTEVENT_CREATEDCPRE, ::DriverEvent::DocEventCreateDCPre},
        {DOCUMENTEVENT_CREATEDCPOST, ::DriverEvent::DocEventCreateDCPost},
        {DOCUMENTEVENT_RESETDCPRE, ::DriverEvent::DocEventResetDCPre},
        {DOCUMENTEVENT_RESETDCPOST, ::DriverEvent::DocEventResetDCPost},
        {DOCUMENTEVENT_STARTDOC, ::DriverEvent::DocEventStartDocPre},
        {DOCUMENTEVENT_STARTPAGE, ::DriverEvent::DocEventStartPage},
        {DOCUMENTEVENT_ENDPAGE, ::DriverEvent::DocEventEndPage},
        {DOCUMENTEVENT_STARTDOCPOST, ::DriverEvent::DocEventStartDocPost}};
    for (const auto& [known, extension] : kExtended)
        if (known == event) return extension;
    return {};
}

HRESULT CZVOemUI::DocumentEvent(HANDLE printer, HDC deviceContext, INT event, ULONG inBytes, PVOID in,
                                ULONG outBytes, PVOID out, INT* result) {
    markModuleBusy();
    // While the printer is being set up, its settings mean nothing yet. Once a document is enough to ask.
    if (!isOfPage(event) || !printerIsSetUp) printerIsSetUp = isSetUp(printer);
    if (!*printerIsSetUp) return S_OK;
    if (!postScript) postScript = writesPostScriptMark(printer);
    if (*postScript) sheet.pdlType = kPostScript;
    if (*postScript && !isSystemAtLeast(5, 1) && !isDriverSwitchOn(printer, kPostScriptEvents)) {
        if (result) *result = DOCUMENTEVENT_UNSUPPORTED;
        return E_NOTIMPL;
    }
    return answer([&] {
        documentEvent(printer, deviceContext, event, inBytes, in, outBytes, out, result);
        return true;
    });
}

void CZVOemUI::documentEvent(HANDLE printer, HDC deviceContext, INT event, ULONG inBytes, PVOID in,
                             ULONG outBytes, PVOID out, INT* result) {
    if (const auto extension = extensionOf(event)) {
        // Once a document is enough here as well: its pages find what is attached already.
        if (!isOfPage(event) || !knowsExtensions) {
            // The fourth level needs no access to a printer's server.
            const auto name = printerInfo<PRINTER_INFO_4W>(printer);
            extensions.load(printer, name ? name->pPrinterName : nullptr);
            knowsExtensions = true;
        }
        extensions.call(*extension, printer, printer, deviceContext, event, inBytes, in, outBytes, out,
                        result);
    }
    if (event == DOCUMENTEVENT_STARTDOCPOST) showStartDocDialogs(printer, deviceContext, in, inBytes);
    if (event == DOCUMENTEVENT_QUERYFILTER) {
        fillEventFilter(out, outBytes);
        if (result) *result = DOCUMENTEVENT_SUCCESS;
    }
}

// --- colours

/// The description knows which profile goes with paper and quality, and chooses it among the items of an open
/// tree.
std::optional<std::u16string> CZVOemUI::profileOf(OEMCUIPPARAM& asked) {
    if (sheet.core) {
        loadFeatureXml();
        if (sheet.options().option(Feature::InputColorSpace) == u"ICM")
            features.runNodeMacros(Feature::ICCProfileFileName, sheet.core);
        features.runMacro(u"macro_ZVICCProfileName", sheet.core);
    }
    const OptionItems items(sheet.core ? sheet.core : &asked);
    const auto profile = colourProfile(items);
    const auto own = profile ? profileOfOwnMedium(items) : std::nullopt;
    return own ? own : profile;
}

HRESULT CZVOemUI::QueryColorProfile(HANDLE printer, POEMUIOBJ object, PDEVMODEW publicPart, PVOID pluginPart,
                                    ULONG mode, PVOID buffer, ULONG* bytes, ULONG* flags) {
    return answer([&] {
        if (printer == INVALID_HANDLE_VALUE || !object || !object->pOemUIProcs || !publicPart ||
            !pluginPart || !bytes || !flags || mode != QCP_DEVICEPROFILE)
            return false;
        OEMCUIPPARAM asked{.cbSize = sizeof asked,
                           .poemuiobj = object,
                           .hPrinter = printer,
                           .pPublicDM = publicPart,
                           .pOEMDM = pluginPart};
        const auto profile = profileOf(asked);
        if (!profile) return false;
        const auto size = static_cast<ULONG>((profile->size() + 1) * sizeof(WCHAR));
        if (!buffer || *bytes < size) {
            *bytes = size;
            SetLastError(ERROR_INSUFFICIENT_BUFFER);
            return false;
        }
        std::memcpy(buffer, profile->c_str(), size);
        *flags = QCP_PROFILEDISK;
        return true;
    });
}

// --- fonts

bool CZVOemUI::offersFonts() const {
    return isOn(sheet.options(), Feature::FontInstaller);
}

HRESULT CZVOemUI::FontInstallerDlgProc(HWND window, UINT, WPARAM, LPARAM lParam) {
    markModuleBusy();
    if (!offersFonts()) return E_NOTIMPL;
    const auto* const parameters = reinterpret_cast<const OEMFONTINSTPARAM*>(lParam);
    if (!window || !parameters || parameters->dwFlags != FG_CANCHANGE) return S_OK;
    return answer([&] {
        fonts.show(window, sheet, parameters->hPrinter);
        return true;
    });
}

HRESULT CZVOemUI::UpdateExternalFonts(HANDLE printer, HANDLE, LPWSTR) {
    if (!offersFonts()) {
        markModuleBusy();
        return E_NOTIMPL;
    }
    return answer([&] { return fonts.install(printer); });
}
