// The base of pages, dialogs and the user-interface context: the common services, and what all of them say
// and show in the same way.
#pragma once

#include "frame/czv_common.h"
#include "frame/device_lists.h"
#include "frame/paper_texts.h"

class CZVUiCommon : public CZVCommon {
public:
    // What a page's owner fills in before the page uses it.
    OEMCUIPPARAM* block = nullptr;  // of the current core call
    DEVMODEW* publicPart = nullptr;
    HMODULE module = nullptr;  // this plug-in
    HMODULE pictures = nullptr;

    // --- texts of windows
    /// The text of that number in the user's language, else the fallback; -1 always means the fallback.
    BOOL SetLocalizedWindowText(int number, HWND window,
                                const WCHAR* fallback) const;  // up to 255 characters
    BOOL SetLocalizedWindowTextLong(int number, HWND window, const WCHAR* fallback) const;  // up to 511
    /// The same with the English text of the table.
    void setText(HWND window, int number) const;
    BOOL BLoadStringArray(const int* numbers, DWORD count, WCHAR*** list) const;
    BOOL BLoadStatusModule(const WCHAR* printerName);

    static BOOL BIsAllDigits(const WCHAR* text);
    static BOOL BIsAlphaNumeric(const WCHAR* text);
    static BOOL BIsDecimalNumberText(const WCHAR* text);
    static int IHexDigitValue(char digit);
    static int IFindTextIndex(const WCHAR* text, WCHAR* const* list, DWORD count);
    static BOOL VFormatDecimal(double value, WCHAR** text);

    // --- windows and pictures
    static void VFitComboDropWidth(HWND combo) { fitComboDropWidth(combo); }
    static void VGetChildRect(HWND parent, HWND child, RECT* area, int* width, int* height);
    static void VSetWindowBounds(HWND window, int x, int y, int width, int height) {
        setWindowBounds(window, x, y, width, height);
    }
    static HTREEITEM HInsertTreeItem(HWND tree, const WCHAR* text, int level) {
        return insertTreeItem(tree, text, level);
    }
    static void VDrawMaskedBitmap(HWND dialog, HDC context, int image, int mask, int control, HMODULE module);
    static void VPaintControlBitmap(HWND dialog, BOOL mirrored, int bitmap, int control, HMODULE module);
    static void VDrawControlBitmap(HWND dialog, HMODULE module, BOOL mirrored, int bitmap, int control);
    static void VDrawTransparentBitmap(HDC context, HBITMAP bitmap, int x, int y);
    /// The preview's texts 889 (dimensions) and 890 (document size) report clicks to the page.
    static void VSubclassDimensionsText(HWND dialog);
    static void VSubclassDocSizeText(HWND dialog);
    static BOOL BIsExistingDirectory(const WCHAR* path);

    // --- paper and watermark
    static BOOL IGetPaperDimensions(int paper, int* width, int* length, const PaperListCache& papers);
    int IGetDiagonalAngle(const PrivateDevmode& settings, const PaperListCache& papers) const;
    void VSetPreviewWatermark(PreviewWatermark& preview, const PrivateDevmode& settings,
                              const PaperListCache& papers, const WatermarkRecord& watermark) const;
    void VSetPrintedOnText(const PrivateDevmode& settings, const PaperListCache& papers, HWND text,
                           BOOL withMargin) const;
    void VSetDocumentSizeText(const PrivateDevmode& settings, const PaperListCache& papers, HWND text) const;
    static int IGetDuplexBinding(int pagesPerSheetCode, int orientation, int flipPagesUp, int booklet);
    static int IGetWatermarkFontSize(int watermark);
    void VGetWatermarkFontName(WCHAR* face) const;  // 256 characters
    /// 25 texts; FALSE when one is missing, and without a list when memory is short.
    static BOOL BLoadStringAllLanguages(HMODULE library, int number, WCHAR*** list);
    static BOOL BIsNoneText(const WCHAR* text, HMODULE library);
    /// A stored "no watermark" of another language takes the words of this one.
    BOOL BLocalizeNoneWatermark(PrivateDevmode* settings) const;

    // --- the driver's features
    static BOOL BIsFinishingDevicePresent(OEMCUIPPARAM* block);
    static BOOL BShowAccountingTab(OEMCUIPPARAM* block);

    // --- settings kept per printer or user: see user_store.h
    static BOOL WriteStoredSetting(HANDLE printer, BOOL perUser, const WCHAR* key, const WCHAR* name,
                                   const void* data, DWORD bytes, DWORD type);
    /// Two zero bytes follow the data, so that a text always ends.
    static BOOL ReadStoredSetting(HANDLE printer, const WCHAR* key, const WCHAR* name, BYTE** data,
                                  DWORD* bytes);
    static BOOL ReadDefaultUserSetting(HANDLE printer, const WCHAR* key, const WCHAR* name, BYTE** data,
                                       DWORD* bytes);
    static BOOL CreateRestrictedUserGuid(const WCHAR* printerName);
    static DWORD DeleteRegistryTree(const WCHAR* path);
    static BOOL WriteRegistryValueFlushed(HKEY root, const WCHAR* key, const WCHAR* name, DWORD type,
                                          const void* data, DWORD bytes);
};
