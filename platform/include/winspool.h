// The spooler's client functions: printers, drivers, forms, printer data, jobs, printing preferences.
#pragma once

#include <windows.h>

struct PRINTER_DEFAULTSW {
    LPWSTR pDatatype;
    LPDEVMODEW pDevMode;
    ACCESS_MASK DesiredAccess;
};
inline constexpr ACCESS_MASK PRINTER_ACCESS_ADMINISTER = 0x0004;
inline constexpr ACCESS_MASK PRINTER_ACCESS_USE = 0x0008;
inline constexpr ACCESS_MASK PRINTER_ALL_ACCESS = 0x000F000C;
PLATFORM_API BOOL OpenPrinterW(LPWSTR name, HANDLE* printer, PRINTER_DEFAULTSW* defaults);
PLATFORM_API BOOL ClosePrinter(HANDLE printer);

struct PRINTER_INFO_2W {
    LPWSTR pServerName;
    LPWSTR pPrinterName;
    LPWSTR pShareName;
    LPWSTR pPortName;
    LPWSTR pDriverName;
    LPWSTR pComment;
    LPWSTR pLocation;
    LPDEVMODEW pDevMode;
    LPWSTR pSepFile;
    LPWSTR pPrintProcessor;
    LPWSTR pDatatype;
    LPWSTR pParameters;
    PSECURITY_DESCRIPTOR pSecurityDescriptor;
    DWORD Attributes;
    DWORD Priority;
    DWORD DefaultPriority;
    DWORD StartTime;
    DWORD UntilTime;
    DWORD Status;
    DWORD cJobs;
    DWORD AveragePPM;
};
struct PRINTER_INFO_4W {
    LPWSTR pPrinterName;
    LPWSTR pServerName;
    DWORD Attributes;
};
struct PRINTER_INFO_8W {
    LPDEVMODEW pDevMode;
};
inline constexpr DWORD PRINTER_ATTRIBUTE_QUEUED = 0x0001;
inline constexpr DWORD PRINTER_ATTRIBUTE_DIRECT = 0x0002;
inline constexpr DWORD PRINTER_ATTRIBUTE_DEFAULT = 0x0004;
inline constexpr DWORD PRINTER_ATTRIBUTE_NETWORK = 0x0010;
inline constexpr DWORD PRINTER_ATTRIBUTE_LOCAL = 0x0040;
inline constexpr DWORD PRINTER_ATTRIBUTE_RAW_ONLY = 0x1000;
inline constexpr DWORD PRINTER_STATUS_INITIALIZING = 0x8000;
inline constexpr DWORD PRINTER_ENUM_LOCAL = 0x0002;
PLATFORM_API BOOL GetPrinterW(HANDLE printer, DWORD level, LPBYTE buffer, DWORD bytes, LPDWORD needed);
PLATFORM_API BOOL SetPrinterW(HANDLE printer, DWORD level, LPBYTE information, DWORD command);
PLATFORM_API BOOL DeletePrinter(HANDLE printer);
// Printers that a machine shares, by names such as "\\\\server\\printer".
PLATFORM_API BOOL EnumPrintersW(DWORD flags, LPWSTR name, DWORD level, LPBYTE buffer, DWORD bytes,
                                LPDWORD needed, LPDWORD returned);
PLATFORM_API BOOL GetDefaultPrinterW(LPWSTR buffer, LPDWORD characters);

struct DRIVER_INFO_1W {
    LPWSTR pName;
};
struct DRIVER_INFO_2W {
    DWORD cVersion;
    LPWSTR pName;
    LPWSTR pEnvironment;
    LPWSTR pDriverPath;
    LPWSTR pDataFile;
    LPWSTR pConfigFile;
};
struct DRIVER_INFO_3W {
    DWORD cVersion;
    LPWSTR pName;
    LPWSTR pEnvironment;
    LPWSTR pDriverPath;
    LPWSTR pDataFile;
    LPWSTR pConfigFile;
    LPWSTR pHelpFile;
    LPWSTR pDependentFiles;  // texts one after another, an empty one ends them
    LPWSTR pMonitorName;
    LPWSTR pDefaultDataType;
};
PLATFORM_API BOOL GetPrinterDriverW(HANDLE printer, LPWSTR environment, DWORD level, LPBYTE buffer,
                                    DWORD bytes, LPDWORD needed);
PLATFORM_API BOOL GetPrinterDriverDirectoryW(LPWSTR server, LPWSTR environment, DWORD level, LPBYTE buffer,
                                             DWORD bytes, LPDWORD needed);
PLATFORM_API BOOL GetPrintProcessorDirectoryW(LPWSTR server, LPWSTR environment, DWORD level, LPBYTE buffer,
                                              DWORD bytes, LPDWORD needed);
PLATFORM_API BOOL EnumPrintProcessorDatatypesW(LPWSTR server, LPWSTR processor, DWORD level, LPBYTE buffer,
                                               DWORD bytes, LPDWORD needed, LPDWORD returned);
struct DATATYPES_INFO_1W {
    LPWSTR pName;
};

struct FORM_INFO_1W {
    DWORD Flags;
    LPWSTR pName;
    SIZEL Size;  // thousandths of a millimetre
    RECTL ImageableArea;
};
inline constexpr DWORD FORM_USER = 0;
inline constexpr DWORD FORM_BUILTIN = 1;
inline constexpr DWORD FORM_PRINTER = 2;
PLATFORM_API BOOL AddFormW(HANDLE printer, DWORD level, LPBYTE form);
PLATFORM_API BOOL SetFormW(HANDLE printer, LPWSTR name, DWORD level, LPBYTE form);
PLATFORM_API BOOL DeleteFormW(HANDLE printer, LPWSTR name);
PLATFORM_API BOOL GetFormW(HANDLE printer, LPWSTR name, DWORD level, LPBYTE buffer, DWORD bytes,
                           LPDWORD needed);
PLATFORM_API BOOL EnumFormsW(HANDLE printer, DWORD level, LPBYTE buffer, DWORD bytes, LPDWORD needed,
                             LPDWORD returned);

// Printer data. Calls answer a system error code; a size query answers ERROR_MORE_DATA.
struct PRINTER_ENUM_VALUESW {
    LPWSTR pValueName;
    DWORD cbValueName;
    DWORD dwType;
    LPBYTE pData;
    DWORD cbData;
};
PLATFORM_API DWORD GetPrinterDataW(HANDLE printer, LPWSTR name, LPDWORD type, LPBYTE data, DWORD bytes,
                                   LPDWORD needed);
PLATFORM_API DWORD GetPrinterDataExW(HANDLE printer, LPCWSTR key, LPCWSTR name, LPDWORD type, LPBYTE data,
                                     DWORD bytes, LPDWORD needed);
PLATFORM_API DWORD SetPrinterDataW(HANDLE printer, LPWSTR name, DWORD type, LPBYTE data, DWORD bytes);
PLATFORM_API DWORD SetPrinterDataExW(HANDLE printer, LPCWSTR key, LPCWSTR name, DWORD type, LPBYTE data,
                                     DWORD bytes);
PLATFORM_API DWORD EnumPrinterDataExW(HANDLE printer, LPCWSTR key, LPBYTE values, DWORD bytes, LPDWORD needed,
                                      LPDWORD returned);
PLATFORM_API DWORD DeletePrinterDataW(HANDLE printer, LPWSTR name);
PLATFORM_API DWORD DeletePrinterDataExW(HANDLE printer, LPCWSTR key, LPCWSTR name);
PLATFORM_API DWORD DeletePrinterKeyW(HANDLE printer, LPCWSTR key);

// --- jobs
struct DOC_INFO_1W {
    LPWSTR pDocName;
    LPWSTR pOutputFile;
    LPWSTR pDatatype;
};
struct JOB_INFO_1W {
    DWORD JobId;
    LPWSTR pPrinterName;
    LPWSTR pMachineName;
    LPWSTR pUserName;
    LPWSTR pDocument;
    LPWSTR pDatatype;
    LPWSTR pStatus;
    DWORD Status;
    DWORD Priority;
    DWORD Position;
    DWORD TotalPages;
    DWORD PagesPrinted;
    SYSTEMTIME Submitted;
};
inline constexpr DWORD JOB_CONTROL_PAUSE = 1;
inline constexpr DWORD JOB_CONTROL_RESUME = 2;
inline constexpr DWORD JOB_CONTROL_CANCEL = 3;
inline constexpr DWORD JOB_CONTROL_RESTART = 4;
inline constexpr DWORD JOB_CONTROL_DELETE = 5;
inline constexpr DWORD JOB_STATUS_PAUSED = 0x0001;
inline constexpr DWORD JOB_STATUS_ERROR = 0x0002;
inline constexpr DWORD JOB_STATUS_DELETING = 0x0004;
inline constexpr DWORD JOB_STATUS_SPOOLING = 0x0008;
inline constexpr DWORD JOB_STATUS_PRINTING = 0x0010;
inline constexpr DWORD JOB_STATUS_PRINTED = 0x0080;
PLATFORM_API DWORD StartDocPrinterW(HANDLE printer, DWORD level, LPBYTE document);
PLATFORM_API BOOL StartPagePrinter(HANDLE printer);
PLATFORM_API BOOL WritePrinter(HANDLE printer, LPVOID data, DWORD bytes, LPDWORD written);
PLATFORM_API BOOL ReadPrinter(HANDLE printer, LPVOID buffer, DWORD bytes, LPDWORD read);
PLATFORM_API BOOL EndPagePrinter(HANDLE printer);
PLATFORM_API BOOL EndDocPrinter(HANDLE printer);
PLATFORM_API BOOL AbortPrinter(HANDLE printer);
PLATFORM_API BOOL GetJobW(HANDLE printer, DWORD job, DWORD level, LPBYTE buffer, DWORD bytes, LPDWORD needed);
PLATFORM_API BOOL SetJobW(HANDLE printer, DWORD job, DWORD level, LPBYTE information, DWORD command);

// --- settings and capabilities
inline constexpr DWORD DM_UPDATE = 1;
inline constexpr DWORD DM_COPY = 2;
inline constexpr DWORD DM_PROMPT = 4;
inline constexpr DWORD DM_MODIFY = 8;
inline constexpr DWORD DM_IN_BUFFER = DM_MODIFY;
inline constexpr DWORD DM_IN_PROMPT = DM_PROMPT;
inline constexpr DWORD DM_OUT_BUFFER = DM_COPY;
inline constexpr DWORD DM_OUT_DEFAULT = DM_UPDATE;
PLATFORM_API LONG DocumentPropertiesW(HWND owner, HANDLE printer, LPWSTR device, PDEVMODEW out, PDEVMODEW in,
                                      DWORD mode);
PLATFORM_API BOOL PrinterProperties(HWND owner, HANDLE printer);
inline constexpr WORD DC_FIELDS = 1;
inline constexpr WORD DC_PAPERS = 2;
inline constexpr WORD DC_PAPERSIZE = 3;
inline constexpr WORD DC_MINEXTENT = 4;
inline constexpr WORD DC_MAXEXTENT = 5;
inline constexpr WORD DC_BINS = 6;
inline constexpr WORD DC_DUPLEX = 7;
inline constexpr WORD DC_SIZE = 8;
inline constexpr WORD DC_EXTRA = 9;
inline constexpr WORD DC_VERSION = 10;
inline constexpr WORD DC_DRIVER = 11;
inline constexpr WORD DC_BINNAMES = 12;
inline constexpr WORD DC_ENUMRESOLUTIONS = 13;
inline constexpr WORD DC_FILEDEPENDENCIES = 14;
inline constexpr WORD DC_TRUETYPE = 15;
inline constexpr WORD DC_PAPERNAMES = 16;
inline constexpr WORD DC_ORIENTATION = 17;
inline constexpr WORD DC_COPIES = 18;
inline constexpr WORD DC_COLLATE = 22;
inline constexpr WORD DC_PRINTRATE = 26;
inline constexpr WORD DC_PRINTRATEPPM = 31;
inline constexpr WORD DC_COLORDEVICE = 32;
inline constexpr WORD DC_NUP = 33;
inline constexpr WORD DC_MEDIATYPENAMES = 34;
inline constexpr WORD DC_MEDIATYPES = 35;
PLATFORM_API int DeviceCapabilitiesW(LPCWSTR device, LPCWSTR port, WORD capability, LPWSTR output,
                                     const DEVMODEW* devmode);
