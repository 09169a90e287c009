/*
 * Joins the driver core's questions to the parts of the plug-in that answer them. The constructor
 * wires the member objects into one context, sheet, through which they find each other, and
 * PublishDriverInterface() adds the core's own interfaces. Settings, colour profiles and fonts are
 * answered here, mostly by a function inside answer() that reports success as a bool. A font
 * choice spans two calls: it waits in fonts until UpdateExternalFonts() stores it, so both must
 * reach the same object.
 */
#include "entry/oem_ui.h"

#include <cstring>

#include "device/name_lists.h"
#include "entry/core_call.h"
#include "entry/device_capabilities.h"
#include "exchange/locks.h"
#include "options/colour_profile.h"
#include "options/feature_tests.h"
#include "own_module.h"
#include "rules/layout/resizing.h"
#include "rules/paper/user_media.h"
#include "settings/devmode_handling.h"
#include "string_table.h"

namespace {

template <class Interface>
bool keep(IUnknown* core, REFIID id, Interface*& kept) {
    void* found = nullptr;
    if (core && SUCCEEDED(core->QueryInterface(id, &found))) kept = static_cast<Interface*>(found);
    return kept != nullptr;
}
}  // namespace

// The context gets plain addresses of members, so the object has to stay where it was made. sheet
// is declared ahead of the members that take it in their initializers, hence exists before them
// and outlasts them.
CZVOemUI::CZVOemUI() {
    sheet.module = ownModule();
    sheet.pictures = ownModule();
    sheet.picture = &picture;
    sheet.rightToLeft = isRightToLeft(uiLanguage());
    sheet.papers = &papers;
    // Needs an open sheet, as it reads through sheet.core. The old list is copied before
    // readPapers() replaces it, because followOutputPaper() takes it. isChanged() is asked first
    // too: later it could also see what the new list altered, and a shortcut that held until now
    // wouldn't be noted again.
    sheet.papersChanged = [this] {
        const PaperListCache before = papers;
        const bool isShortcut = !shortcuts.isChanged();
        sheet.keywords.forget();
        papers.readPapers(sheet.core->pPrinterName, kAnyPort, sheet.core->pPublicDM);
        followOutputPaper(sheet, before);
        if (isShortcut) shortcuts.noteChoice();
    };
    sheet.description = &features;
    sheet.constraints = &constraints;
    sheet.alerts = &alerts;
    sheet.watermarks = &watermarks;
    sheet.shortcuts = &shortcuts;
    sheet.ports.quickSets = &shortcuts;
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
        // For these two modes the steps surround handleDevmode(): keepLockedDots() has to see the
        // block before it, while followNamedMedia() and keepLockedGrayscale() work on its outcome
        // and are left out when it fails.
        const bool isTakenOver = mode == OEMDM_CONVERT || mode == OEMDM_MERGE;
        if (isTakenOver && parameters) keepLockedDots(*parameters);
        if (!handleDevmode(mode, parameters, *caller)) return false;
        if (!isTakenOver) return true;
        followNamedMedia(*parameters);
        keepLockedGrayscale(*parameters);
        return true;
    });
}

HRESULT CZVOemUI::PublishDriverInterface(IUnknown* offered) {
    // At the first call procedures is null and gets filled. At the second it is set, so the helper
    // is sought instead. An offer without IPrintOemDriverUI goes on to the helper within the same
    // call. The references gained here are given back by the destructor.
    if (!procedures && keep(offered, IID_IPrintOemDriverUI, procedures)) return S_OK;
    if (!sheet.helper) return keep(offered, IID_IPrintCoreHelper, sheet.helper) ? S_OK : E_FAIL;
    return procedures ? S_OK : E_FAIL;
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

// --- colours

/// The description knows which profile goes with paper and quality, and chooses it among the items of an open
/// tree.
std::optional<std::u16string> CZVOemUI::profileOf(OEMCUIPPARAM& asked) {
    // With a sheet open, macros run on its tree first, so the items have to be read after them.
    // The node macros run just for ICM, macro_ZVICCProfileName whatever the colour space. Without
    // a sheet, the items come from asked alone.
    if (sheet.core) {
        loadFeatureXml();
        if (sheet.options().option(Feature::InputColorSpace) == u"ICM")
            features.runNodeMacros(Feature::ICCProfileFileName, sheet.core);
        features.runMacro(u"macro_ZVICCProfileName", sheet.core);
    }
    const OptionItems items(sheet.core ? sheet.core : &asked);
    const auto profile = colourProfile(items);
    // The profile of an own medium wins, but it is looked for only when colourProfile() found one;
    // otherwise the result is empty.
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
        // In bytes and with the terminator: a name of 8 characters needs (8 + 1) * 2 = 18. A null
        // or smaller buffer gets that number in *bytes and ERROR_INSUFFICIENT_BUFFER, so the core
        // can call again with enough room.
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
