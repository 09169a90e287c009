// The plug-in object: the driver core makes one for each of its questions and for each sheet that it opens,
// and asks everything through it. The pages reach each other's services through its context.
#pragma once

#include "device/device_port.h"
#include "device/roll_items.h"
#include "device/sheet_alerts.h"
#include "dialogs/tree_dialogs.h"
#include "entry/font_installer.h"
#include "entry/sheet_pages.h"
#include "exchange/driver_extensions.h"
#include "exchange/exchange_port.h"
#include "rules/description/constraints.h"
#include "rules/description/feature_xml.h"
#include "rules/ui_context.h"
#include "rules/watermark_pool.h"
#include "settings/app_info.h"
#include "shortcuts/shortcuts.h"

class CZVOemUI final : public IPrintOemUI2 {
public:
    CZVOemUI();

    HRESULT QueryInterface(REFIID id, void** object) override;
    ULONG AddRef() override;
    ULONG Release() override;

    HRESULT GetInfo(DWORD mode, PVOID buffer, DWORD bytes, PDWORD needed) override;
    HRESULT DevMode(DWORD mode, POEMDMPARAM parameters) override;
    /// Keeps one interface at each call: the core's procedures first, then its helper.
    HRESULT PublishDriverInterface(IUnknown* core) override;
    HRESULT CommonUIProp(DWORD mode, POEMCUIPPARAM parameters) override;
    HRESULT DocumentPropertySheets(PPROPSHEETUI_INFO information, LPARAM parameter) override;
    HRESULT DevicePropertySheets(PPROPSHEETUI_INFO information, LPARAM parameter) override;
    HRESULT DevQueryPrintEx(POEMUIOBJ, DEVQUERYPRINT_INFO*, PDEVMODEW, PVOID) override;
    HRESULT DeviceCapabilities(POEMUIOBJ object, HANDLE printer, LPWSTR device, WORD capability, PVOID output,
                               PDEVMODEW publicPart, PVOID pluginPart, DWORD oldResult,
                               DWORD* result) override;
    HRESULT UpgradePrinter(DWORD level, PBYTE information) override;
    HRESULT PrinterEvent(LPWSTR printer, INT event, DWORD flags, LPARAM parameter) override;
    HRESULT DriverEvent(DWORD event, DWORD level, LPBYTE information, LPARAM parameter) override;
    HRESULT QueryColorProfile(HANDLE printer, POEMUIOBJ object, PDEVMODEW publicPart, PVOID pluginPart,
                              ULONG mode, PVOID buffer, ULONG* bytes, ULONG* flags) override;
    HRESULT FontInstallerDlgProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) override;
    HRESULT UpdateExternalFonts(HANDLE printer, HANDLE heap, LPWSTR cartridges) override;
    HRESULT QueryJobAttributes(HANDLE, PDEVMODEW, DWORD, LPBYTE) override { return E_NOTIMPL; }
    HRESULT HideStandardUI(DWORD) override { return E_NOTIMPL; }
    HRESULT DocumentEvent(HANDLE printer, HDC context, INT event, ULONG inBytes, PVOID in, ULONG outBytes,
                          PVOID out, INT* result) override;

    /// Knows the core's parameters of the open sheet.
    CZVUiContext sheet;

private:
    ~CZVOemUI();

    BOOL commonUIProp(DWORD mode, OEMCUIPPARAM& parameters);
    void prepareDocumentTree(OEMCUIPPARAM& parameters);
    void prepareDeviceTree(OEMCUIPPARAM& parameters);
    /// Reads the driver's feature description once; without one the sheet does without its rules.
    void loadFeatureXml();
    void loadPictures();
    void attachHelp(DWORD mode);
    bool hasPage(SheetPage page) const;
    HRESULT propertySheets(PROPSHEETUI_INFO* information, LPARAM parameter, DWORD kind);
    void documentEvent(HANDLE printer, HDC deviceContext, INT event, ULONG inBytes, PVOID in, ULONG outBytes,
                       PVOID out, INT* result);
    /// For the open sheet; without one, for the settings that are asked about.
    std::optional<std::u16string> profileOf(OEMCUIPPARAM& asked);
    bool offersFonts() const;

    LONG references = 1;
    std::unique_ptr<AppInfo> caller;  // asked once
    IPrintOemDriverUI* procedures = nullptr;
    CZVFeatureXml features;
    ConstraintSet constraints{sheet, features};
    PaperListCache papers;
    DevicePort device{sheet};
    RollTree rolls{sheet};
    SheetAlerts alerts{sheet};
    WatermarkPool watermarks{sheet};
    Shortcuts shortcuts{sheet};
    TreeDialogs dialogs{sheet};
    DriverExtensions extensions;
    // Asked once a document
    std::optional<bool> printerIsSetUp;
    bool knowsExtensions = false;
    std::optional<bool> postScript;  // the same
    ExchangePort exchange{sheet};
    FontInstaller fonts;
    Library pictures;
    PreviewRenderer picture;
    SheetPages pages{sheet};
    // The items of an open tree refer to both.
    std::u16string helpFile;
    OIEXT help{.cbSize = sizeof help};
};
