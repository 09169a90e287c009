// What a print processor offers to the spooler, and the playback of spooled metafile jobs that it calls.
#pragma once

#include <winspool.h>

struct PRINTPROCESSOROPENDATA {
    PDEVMODEW pDevMode;
    LPWSTR pDatatype;
    LPWSTR pParameters;
    LPWSTR pDocumentName;
    DWORD JobId;
    LPWSTR pOutputFile;
    LPWSTR pPrinterName;
};
struct PRINTPROCESSOR_CAPS_1 {
    DWORD dwLevel;
    DWORD dwNupOptions;
    DWORD dwPageOrderFlags;
    DWORD dwNumberOfCopies;
};
inline constexpr DWORD REVERSE_PRINT = 1;
inline constexpr DWORD BOOKLET_PRINT = 2;

// What the driver tells the processor of a job.
struct ATTRIBUTE_INFO_1 {
    DWORD dwJobNumberOfPagesPerSide;
    DWORD dwDrvNumberOfPagesPerSide;
    DWORD dwNupBorderFlags;
    DWORD dwJobPageOrderFlags;
    DWORD dwDrvPageOrderFlags;
    DWORD dwJobNumberOfCopies;
    DWORD dwDrvNumberOfCopies;
};
struct ATTRIBUTE_INFO_2 : ATTRIBUTE_INFO_1 {
    DWORD dwColorOptimization;
};
struct ATTRIBUTE_INFO_3 : ATTRIBUTE_INFO_2 {
    SHORT dmPrintQuality;
    SHORT dmYResolution;
};
inline constexpr DWORD NO_BORDER_PRINT = 1;
inline constexpr DWORD NORMAL_PRINT = 0;
inline constexpr DWORD COLOR_OPTIMIZATION = 1;
PLATFORM_API BOOL GetJobAttributes(LPWSTR printer, LPDEVMODEW devmode, ATTRIBUTE_INFO_3* attributes);

inline constexpr DWORD EMF_PP_COLOR_OPTIMIZATION = 1;
// Kinds of a page: one of the document, or an overlay that the document brings along.
inline constexpr DWORD EMF_PP_NORMAL = 0x1;
PLATFORM_API HANDLE GdiGetSpoolFileHandle(LPWSTR printer, LPDEVMODEW devmode, LPWSTR document);
PLATFORM_API BOOL GdiDeleteSpoolFileHandle(HANDLE spoolFile);
// Waits for the whole document.
PLATFORM_API DWORD GdiGetPageCount(HANDLE spoolFile);
PLATFORM_API HDC GdiGetDC(HANDLE spoolFile);
// Waits for a page that is still being written; past the last one: null and ERROR_NO_MORE_ITEMS.
PLATFORM_API HANDLE GdiGetPageHandle(HANDLE spoolFile, DWORD page, LPDWORD pageType);
PLATFORM_API BOOL GdiStartDocEMF(HANDLE spoolFile, DOCINFOW* document);
PLATFORM_API BOOL GdiStartPageEMF(HANDLE spoolFile);
PLATFORM_API BOOL GdiPlayPageEMF(HANDLE spoolFile, HANDLE page, RECT* document, RECT* border, RECT* clip);
PLATFORM_API BOOL GdiEndPageEMF(HANDLE spoolFile, DWORD optimisation);
PLATFORM_API BOOL GdiEndDocEMF(HANDLE spoolFile);
// The job's own records: a change stays, and pages of one DEVMODE share it. `last` is the one of the page
// before.
PLATFORM_API BOOL GdiGetDevmodeForPage(HANDLE spoolFile, DWORD page, PDEVMODEW* current, PDEVMODEW* last);
// Sizes and resolution follow the DEVMODE; the context's graphics mode is the compatible one again.
PLATFORM_API BOOL GdiResetDCEMF(HANDLE spoolFile, PDEVMODEW devmode);
