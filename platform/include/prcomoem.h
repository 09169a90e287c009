// The printer driver core and its plug-ins: the records and component interfaces they meet through.
#pragma once

#include <compstui.h>
#include <unknwn.h>
#include <winddiui.h>

// --- what the core hands to a plug-in
struct OEMUIPROCS {
    BOOL(APIENTRY* DrvGetDriverSetting)
    (PVOID object, LPCSTR feature, PVOID output, DWORD bytes, PDWORD needed, PDWORD optionsReturned);
    BOOL(APIENTRY* DrvUpgradeRegistrySetting)(HANDLE printer, LPCSTR feature, LPCSTR option);
    BOOL(APIENTRY* DrvUpdateUISetting)(PVOID object, PVOID item, DWORD previousSelection, DWORD mode);
};
struct OEMUIOBJ {
    DWORD cbSize;
    OEMUIPROCS* pOemUIProcs;
};
using POEMUIOBJ = OEMUIOBJ*;

// What UserData of a driver's item points at.
struct USERDATA {
    DWORD dwSize;
    ULONG_PTR dwItemID;
    LPSTR pKeyWordName;  // the feature's keyword; may be missing
    DWORD dwReserved[8];
};

struct OEMCUIPPARAM;
using OEMCUIPCALLBACK = LONG(APIENTRY*)(PCPSUICBPARAM parameters, OEMCUIPPARAM* block);
struct OEMCUIPPARAM {
    DWORD cbSize;
    POEMUIOBJ poemuiobj;
    HANDLE hPrinter;
    LPWSTR pPrinterName;
    HANDLE hModule;
    HANDLE hOEMHeap;
    PDEVMODEW pPublicDM;
    PVOID pOEMDM;
    DWORD dwFlags;
    POPTITEM pDrvOptItems;
    DWORD cDrvOptItems;
    POPTITEM pOEMOptItems;
    DWORD cOEMOptItems;
    PVOID pOEMUserData;
    OEMCUIPCALLBACK OEMCUIPCallback;
};
using POEMCUIPPARAM = OEMCUIPPARAM*;
inline constexpr DWORD OEMCUIP_DOCPROP = 1;
inline constexpr DWORD OEMCUIP_PRNPROP = 2;

struct OEMUIPSPARAM {
    DWORD cbSize;
    POEMUIOBJ poemuiobj;
    HANDLE hPrinter;
    LPWSTR pPrinterName;
    HANDLE hModule;
    HANDLE hOEMHeap;
    PDEVMODEW pPublicDM;
    PVOID pOEMDM;
    PVOID pOEMUserData;
    DWORD dwFlags;
    OEMCUIPCALLBACK OEMCUIPCallback;
};

// --- the plug-in's part of a DEVMODE
struct OEM_DMEXTRAHEADER {
    DWORD dwSize;
    DWORD dwSignature;
    DWORD dwVersion;
};
static_assert(sizeof(OEM_DMEXTRAHEADER) == 12);
struct OEMDMPARAM {
    DWORD cbSize;
    PVOID pdriverobj;
    HANDLE hPrinter;
    HANDLE hModule;
    PDEVMODEW pPublicDMIn;
    PDEVMODEW pPublicDMOut;
    PVOID pOEMDMIn;
    PVOID pOEMDMOut;
    DWORD cbBufSize;
};
using POEMDMPARAM = OEMDMPARAM*;
inline constexpr DWORD OEMDM_SIZE = 1;
inline constexpr DWORD OEMDM_DEFAULT = 2;
inline constexpr DWORD OEMDM_CONVERT = 3;
inline constexpr DWORD OEMDM_MERGE = 4;

inline constexpr DWORD OEMGI_GETSIGNATURE = 1;
inline constexpr DWORD OEMGI_GETINTERFACEVERSION = 2;
inline constexpr DWORD OEMGI_GETVERSION = 3;
inline constexpr DWORD OEMGI_GETPUBLISHERINFO = 4;
inline constexpr DWORD OEMGI_GETREQUESTEDHELPERINTERFACES = 5;
inline constexpr DWORD OEMPUBLISH_IPRINTCOREHELPER = 1;
inline constexpr DWORD OEM_HIDESTANDARDUI_DOC = 1;
inline constexpr DWORD OEM_HIDESTANDARDUI_PRN = 2;

struct OEMFONTINSTPARAM {
    DWORD cbSize;
    HANDLE hPrinter;
    HANDLE hModule;
    HANDLE hHeap;
    DWORD dwFlags;
    LPWSTR pFontInstaller;
};
inline constexpr DWORD FG_CANCHANGE = 0x80;

struct DEVQUERYPRINT_INFO {
    WORD cbSize;
    WORD Level;
    HANDLE hPrinter;
    PDEVMODEW pDevMode;
    LPWSTR pszErrorStr;
    DWORD cchErrorStr;
    DWORD cchNeeded;
};

// --- interfaces that a plug-in implements
inline constexpr IID IID_IPrintOemUI = {
    0xC6A7A9D0, 0x774C, 0x11D1, {0x94, 0x7F, 0x00, 0xA0, 0xC9, 0x06, 0x40, 0xB8}};
struct IPrintOemUI : IUnknown {
    virtual HRESULT GetInfo(DWORD mode, PVOID buffer, DWORD bytes, PDWORD needed) = 0;
    virtual HRESULT DevMode(DWORD mode, POEMDMPARAM parameters) = 0;
    virtual HRESULT PublishDriverInterface(IUnknown* core) = 0;
    virtual HRESULT CommonUIProp(DWORD mode, POEMCUIPPARAM parameters) = 0;
    virtual HRESULT DocumentPropertySheets(PPROPSHEETUI_INFO information, LPARAM parameter) = 0;
    virtual HRESULT DevicePropertySheets(PPROPSHEETUI_INFO information, LPARAM parameter) = 0;
    virtual HRESULT DevQueryPrintEx(POEMUIOBJ object, DEVQUERYPRINT_INFO* query, PDEVMODEW publicPart,
                                    PVOID pluginPart) = 0;
    virtual HRESULT DeviceCapabilities(POEMUIOBJ object, HANDLE printer, LPWSTR device, WORD capability,
                                       PVOID output, PDEVMODEW publicPart, PVOID pluginPart, DWORD oldResult,
                                       DWORD* result) = 0;
    virtual HRESULT UpgradePrinter(DWORD level, PBYTE information) = 0;
    virtual HRESULT PrinterEvent(LPWSTR printer, INT event, DWORD flags, LPARAM parameter) = 0;
    virtual HRESULT DriverEvent(DWORD event, DWORD level, LPBYTE driverInformation, LPARAM parameter) = 0;
    virtual HRESULT QueryColorProfile(HANDLE printer, POEMUIOBJ object, PDEVMODEW publicPart,
                                      PVOID pluginPart, ULONG mode, PVOID buffer, ULONG* bytes,
                                      ULONG* flags) = 0;
    virtual HRESULT FontInstallerDlgProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) = 0;
    virtual HRESULT UpdateExternalFonts(HANDLE printer, HANDLE heap, LPWSTR cartridges) = 0;

protected:
    ~IPrintOemUI() = default;
};
inline constexpr IID IID_IPrintOemUI2 = {
    0x292515F9, 0xB54B, 0x489B, {0x92, 0x75, 0xBA, 0xB5, 0x68, 0x21, 0x39, 0x5E}};
struct IPrintOemUI2 : IPrintOemUI {
    virtual HRESULT QueryJobAttributes(HANDLE printer, PDEVMODEW devmode, DWORD level, LPBYTE attributes) = 0;
    virtual HRESULT HideStandardUI(DWORD mode) = 0;
    virtual HRESULT DocumentEvent(HANDLE printer, HDC context, INT event, ULONG inBytes, PVOID in,
                                  ULONG outBytes, PVOID out, INT* result) = 0;

protected:
    ~IPrintOemUI2() = default;
};
inline constexpr IID IID_IPrintOemPrintTicketProvider = {
    0xBCF5E011, 0xF60A, 0x49FF, {0xAB, 0x2F, 0xE0, 0x6F, 0x4A, 0xBD, 0xF2, 0x81}};
struct IXMLDOMDocument;
struct OEMPTOPTS {
    DWORD cbSize;
    DWORD dwFlags;
};
struct IPrintOemPrintTicketProvider : IUnknown {
    virtual HRESULT GetSupportedVersions(HANDLE printer, INT** versions,
                                         INT* count) = 0;  // freed with CoTaskMemFree
    virtual HRESULT BindPrinter(HANDLE printer, INT version, OEMPTOPTS* options, INT* namespaceCount,
                                LPWSTR** namespaces) = 0;
    virtual HRESULT PublishPrintTicketHelperInterface(IUnknown* helper) = 0;
    virtual HRESULT QueryDeviceDefaultNamespace(LPWSTR* name) = 0;
    virtual HRESULT ConvertPrintTicketToDevMode(IXMLDOMDocument* ticket, ULONG bytes, PDEVMODEW devmode,
                                                ULONG privateBytes, PVOID privatePart) = 0;
    virtual HRESULT ConvertDevModeToPrintTicket(ULONG bytes, PDEVMODEW devmode, ULONG privateBytes,
                                                PVOID privatePart, IXMLDOMDocument* ticket) = 0;
    virtual HRESULT CompletePrintCapabilities(IXMLDOMDocument* ticket, IXMLDOMDocument* capabilities) = 0;
    virtual HRESULT ExpandIntentOptions(IXMLDOMDocument* ticket) = 0;
    virtual HRESULT ValidatePrintTicket(IXMLDOMDocument* ticket) = 0;

protected:
    ~IPrintOemPrintTicketProvider() = default;
};
inline constexpr HRESULT S_PT_NO_CONFLICT = 0x00040001;

// --- interfaces that the core publishes to a plug-in
inline constexpr IID IID_IPrintOemDriverUI = {
    0x92B05D50, 0x78BC, 0x11D1, {0x94, 0x80, 0x00, 0xA0, 0xC9, 0x06, 0x40, 0xB8}};
struct IPrintOemDriverUI : IUnknown {
    virtual HRESULT DrvGetDriverSetting(PVOID object, LPCSTR feature, PVOID output, DWORD bytes,
                                        PDWORD needed, PDWORD optionsReturned) = 0;
    virtual HRESULT DrvUpgradeRegistrySetting(HANDLE printer, LPCSTR feature, LPCSTR option) = 0;
    virtual HRESULT DrvUpdateUISetting(PVOID object, PVOID item, DWORD previousSelection, DWORD mode) = 0;

protected:
    ~IPrintOemDriverUI() = default;
};
struct PRINT_FEATURE_OPTION {
    LPCSTR pszFeature;
    LPCSTR pszOption;
};
inline constexpr IID IID_IPrintCoreHelper = {
    0xA89EC53E, 0x3905, 0x49C6, {0x9C, 0x1A, 0xC0, 0xA8, 0x81, 0x17, 0xFD, 0xB6}};
inline constexpr DWORD SETOPTIONS_RESULT_NO_CONFLICT = 1;
inline constexpr DWORD SETOPTIONS_RESULT_CONFLICT_RESOLVED = 2;
inline constexpr DWORD SETOPTIONS_RESULT_CONFLICT_REMAINED = 3;
struct IPrintCoreHelper : IUnknown {
    virtual HRESULT GetOption(const DEVMODEW* devmode, DWORD bytes, LPCSTR feature, LPCSTR* option) = 0;
    virtual HRESULT SetOptions(PDEVMODEW devmode, DWORD bytes, BOOL resolveConflicts,
                               const PRINT_FEATURE_OPTION* pairs, DWORD count, PDWORD written,
                               PDWORD result) = 0;
    virtual HRESULT EnumConstrainedOptions(const DEVMODEW* devmode, DWORD bytes, LPCSTR feature,
                                           LPCSTR** options, PDWORD count) = 0;
    /// Lists of texts and of choices are freed with CoTaskMemFree; what they point to isn't.
    virtual HRESULT WhyConstrained(const DEVMODEW* devmode, DWORD bytes, LPCSTR feature, LPCSTR option,
                                   const PRINT_FEATURE_OPTION** reasons, PDWORD count) = 0;
    virtual HRESULT EnumFeatures(LPCSTR** features, PDWORD count) = 0;
    virtual HRESULT EnumOptions(LPCSTR feature, LPCSTR** options, PDWORD count) = 0;
    virtual HRESULT GetFontSubstitution(LPCWSTR font, LPCWSTR* deviceFont) = 0;
    virtual HRESULT SetFontSubstitution(LPCWSTR font, LPCWSTR deviceFont) = 0;
    virtual HRESULT CreateInstanceOfMSXMLObject(REFCLSID classId, IUnknown* outer, DWORD context, REFIID id,
                                                void** object) = 0;

protected:
    ~IPrintCoreHelper() = default;
};
/// The same for printers that aren't driven in PostScript.
inline constexpr IID IID_IPrintCoreHelperUni = {
    0x7E8E51D6, 0xE5EE, 0x4426, {0x81, 0x7B, 0x95, 0x8B, 0x94, 0x44, 0xEB, 0x79}};
struct IStream;
struct IPrintCoreHelperUni : IPrintCoreHelper {
    virtual HRESULT CreateGDLSnapshot(DEVMODEW* devmode, DWORD bytes, DWORD flags, IStream** snapshot) = 0;
    virtual HRESULT CreateDefaultGDLSnapshot(DWORD flags, IStream** snapshot) = 0;

protected:
    ~IPrintCoreHelperUni() = default;
};
