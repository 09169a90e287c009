// What a printer driver's user-interface module offers to the spooler.
#pragma once

#include <compstui.h>
#include <winspool.h>

// Declares the entry points through which a printer driver's user interface is reached, with the
// records they pass. The two sheet calls take an LPARAM that holds the address of a header record:
// this one for a document, DEVICEPROPERTYHEADER for the printer. The document header carries a
// DEVMODE in and a changed one out, while fMode says which of the two is used. Other calls report
// printer, driver and document events, told apart by a number.
struct DOCUMENTPROPERTYHEADER {
    WORD cbSize;
    WORD Reserved;
    HANDLE hPrinter;
    LPWSTR pszPrinterName;
    PDEVMODEW pdmIn;
    PDEVMODEW pdmOut;
    DWORD cbOut;  // bytes behind pdmOut; the size needed when called without buffers
    DWORD fMode;  // DM_
};
struct DEVICEPROPERTYHEADER {
    WORD cbSize;
    WORD Flags;  // DPS_
    HANDLE hPrinter;
    LPWSTR pszPrinterName;
};
inline constexpr WORD DPS_NOPERMISSION = 0x0001;
// With a null information record a document sheet isn't shown: the DEVMODE is made and checked only.
PLATFORM_API LONG DrvDocumentPropertySheets(PPROPSHEETUI_INFO information, LPARAM header);
PLATFORM_API LONG DrvDevicePropertySheets(PPROPSHEETUI_INFO information, LPARAM header);
PLATFORM_API DWORD DrvDeviceCapabilities(HANDLE printer, LPCWSTR device, WORD capability, LPVOID output,
                                         const DEVMODEW* devmode);
PLATFORM_API BOOL DrvConvertDevMode(LPCWSTR printer, const DEVMODEW* in, PDEVMODEW out, LPDWORD bytes,
                                    DWORD mode);
inline constexpr DWORD CDM_CONVERT = 1;
inline constexpr DWORD CDM_DRIVER_DEFAULT = 4;
PLATFORM_API BOOL DrvQueryJobAttributes(HANDLE printer, PDEVMODEW devmode, DWORD level, LPBYTE attributes);

PLATFORM_API BOOL DrvPrinterEvent(LPWSTR printer, int event, DWORD flags, LPARAM parameter);
inline constexpr int PRINTER_EVENT_ADD_CONNECTION = 1;
inline constexpr int PRINTER_EVENT_DELETE_CONNECTION = 2;
inline constexpr int PRINTER_EVENT_INITIALIZE = 3;
inline constexpr int PRINTER_EVENT_DELETE = 4;
inline constexpr int PRINTER_EVENT_CACHE_REFRESH = 5;
inline constexpr DWORD PRINTER_EVENT_FLAG_NO_UI = 1;
PLATFORM_API BOOL DrvDriverEvent(DWORD event, DWORD level, LPBYTE driverInformation, LPARAM parameter);
inline constexpr DWORD DRIVER_EVENT_INITIALIZE = 1;
inline constexpr DWORD DRIVER_EVENT_DELETE = 2;
struct DRIVER_UPGRADE_INFO_1W {
    LPWSTR pPrinterName;
    LPWSTR pOldDriverDirectory;
};
// Starts with the same two fields as level 1; the level passed to DrvUpgradePrinter tells which
// record the byte pointer addresses, so look at the level before reading past them.
struct DRIVER_UPGRADE_INFO_2W {
    LPWSTR pPrinterName;
    LPWSTR pOldDriverDirectory;
    DWORD cVersion;
    LPWSTR pName;
    LPWSTR pEnvironment;
    LPWSTR pDriverPath;
    LPWSTR pDataFile;
    LPWSTR pConfigFile;
    LPWSTR pHelpFile;
    LPWSTR pDependentFiles;
    LPWSTR pMonitorName;
    LPWSTR pDefaultDataType;
    LPWSTR pszzPreviousNames;
};
PLATFORM_API BOOL DrvUpgradePrinter(DWORD level, LPBYTE information);

PLATFORM_API int DrvDocumentEvent(HANDLE printer, HDC context, int event, ULONG inBytes, PVOID in,
                                  ULONG outBytes, PVOID out);
inline constexpr int DOCUMENTEVENT_CREATEDCPRE = 1;
inline constexpr int DOCUMENTEVENT_CREATEDCPOST = 2;
inline constexpr int DOCUMENTEVENT_RESETDCPRE = 3;
inline constexpr int DOCUMENTEVENT_RESETDCPOST = 4;
inline constexpr int DOCUMENTEVENT_STARTDOC = 5;
inline constexpr int DOCUMENTEVENT_STARTPAGE = 6;
inline constexpr int DOCUMENTEVENT_ENDPAGE = 7;
inline constexpr int DOCUMENTEVENT_ENDDOC = 8;
inline constexpr int DOCUMENTEVENT_ABORTDOC = 9;
// Sent after the document has started, while 5 comes before: the numbers aren't in order of time.
inline constexpr int DOCUMENTEVENT_STARTDOCPOST = 13;
inline constexpr int DOCUMENTEVENT_QUERYFILTER = 14;
inline constexpr int DOCUMENTEVENT_SUCCESS = 1;
inline constexpr int DOCUMENTEVENT_UNSUPPORTED = 0;
// Negative, so a test for non-zero would take a failure for success; compare with the named
// values.
inline constexpr int DOCUMENTEVENT_FAILURE = -1;
struct DOCEVENT_FILTER {
    UINT cbSize;
    UINT cElementsAllocated;
    UINT cElementsNeeded;
    UINT cElementsReturned;
    // Stands for a list of cElementsAllocated entries that runs past the record. Four 4-byte
    // fields precede it, so n entries take 16 + 4n bytes: 10 need 56.
    DWORD aDocEventCall[1];
};
inline constexpr ULONG QCP_DEVICEPROFILE = 0;
inline constexpr ULONG QCP_PROFILEDISK = 2;
