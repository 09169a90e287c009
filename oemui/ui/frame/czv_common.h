// The common service object: the services of this folder under the names by which the pages, rules and stores
// call them. Texts, lists and records handed out belong to the caller, who frees them with LocalFree, and
// lists of texts with VFreeStringArray; nothing is handed out on failure.
#pragma once

#include <winsplp.h>
#include <memory>

#include "control_draw.h"
#include "frame/app_info.h"
#include "frame/option_items.h"
#include "frame/window_tools.h"
#include "owned.h"
#include "private_devmode.h"
#include "text.h"

class CZVCommon {
public:
    /// Also puts the language of the texts back to the user's.
    CZVCommon();
    ~CZVCommon();
    CZVCommon(const CZVCommon&) = delete;
    CZVCommon& operator=(const CZVCommon&) = delete;

    /// The library that texts are looked up in. Dialogs copy the handle from the object that opened it, which
    /// lives longer; whoever loaded it here frees it with this object.
    HMODULE texts = nullptr;

    // --- the core's questions
    static BOOL GetInfo(DWORD mode, void* buffer, DWORD bytes, DWORD* needed);
    BOOL BDevMode(DWORD type, OEMDMPARAM* parameters);

    // --- texts
    /// The texts of the printer's driver, unless the object has a library already.
    void VLoadResourceLibrary(HANDLE printer);
    BOOL BLoadString(int number, WCHAR* buffer) const;      // 256 characters
    BOOL BLoadLongString(int number, WCHAR* buffer) const;  // 512 characters
    /// The text, else the English one.
    std::u16string text(int number) const;

    // --- options: see option_items.h for what each does and answers
    using Block = OEMCUIPPARAM*;
    static DWORD DWFindDriverItem(Block block, const WCHAR* feature, OPTITEM** item);
    static DWORD DWFindDriverItemById(Block block, BYTE id, int n, OPTITEM** item);
    static DWORD DWFindPluginItem(Block block, BYTE id, OPTITEM** item);
    static DWORD DWGetFeatureOption(Block block, const WCHAR* feature, WCHAR** option);
    static DWORD DWGetFeatureSelectionIndex(Block block, const WCHAR* feature, int* index);
    static DWORD DWGetFeatureOptionKeywords(Block block, const WCHAR* feature, WCHAR*** options, DWORD* count,
                                            DWORD mode);
    static DWORD DWGetFeatureOptionNames(Block block, const WCHAR* feature, WCHAR*** names, DWORD* count);
    static DWORD DWGetItemOptionNamesById(Block block, BYTE id, int n, WCHAR*** names, DWORD* count);
    static DWORD DWGetSelectedOptionNameById(Block block, BYTE id, WCHAR** name);
    static DWORD DWGetOptionNameFromKeyword(Block block, const WCHAR* feature, const WCHAR* option,
                                            WCHAR** name);
    static DWORD DWGetOptionKeywordFromName(Block block, const WCHAR* feature, const WCHAR* name,
                                            WCHAR** option);
    static BOOL BHasConflictWarning(Block block);
    static DWORD DWGetAllFeatureSettings(Block block, WCHAR*** features, WCHAR*** options, DWORD* count);
    static DWORD DWGetStandardSettings(Block block, WCHAR*** names, WCHAR*** values, DWORD* count);
    static DWORD DWSetFeatureSelection(Block block, const WCHAR* feature, int index, DWORD mode);
    static DWORD DWSelectFeatureOption(Block block, const WCHAR* feature, const WCHAR* option, DWORD mode);
    static DWORD DWSelectItemOptionByName(Block block, OPTITEM* item, const WCHAR* name, DWORD mode);
    static DWORD DWSetItemSelectionById(Block block, BYTE id, int n, int index);
    static DWORD DWSetItemSelectionByIdAndNotify(Block block, BYTE id, int n, int index);
    static DWORD DWHideDriverItem(Block block, const WCHAR* feature, DWORD mode);
    static DWORD DWDisableDriverItem(Block block, const WCHAR* feature, DWORD mode);
    static DWORD DWHideDriverItemById(Block block, BYTE id, int n);
    static DWORD DWDisableDriverItemById(Block block, BYTE id, int n);
    static DWORD DWHideItemOptionById(Block block, BYTE id, int n, int index);
    static int IGetOptionIndexByKeyword(Block block, const WCHAR* option, const WCHAR* feature,
                                        OPTITEM* item = nullptr);
    /// The option whose name the combo box's entry shows, or -1.
    static int IGetComboOptionIndex(int entry, HWND combo, const OPTITEM* item);
    static int IFindComboString(const WCHAR* text, HWND combo) { return findComboText(combo, textAt(text)); }

    // --- conversions
    static BOOL BWideToMultiByte(const WCHAR* text, char** converted, UINT codePage);
    static BOOL BMultiByteToWide(const char* text, WCHAR** converted, UINT codePage);
    static void VFreeStringArray(WCHAR** list, DWORD count);

    // --- device lists: (device, port, DEVMODE or null, out count, out entries)
    static BOOL BGetPaperSizeNames(const WCHAR* device, const WCHAR* port, DEVMODEW* devmode, DWORD* count,
                                   WCHAR** names);
    static BOOL BGetPaperSizes(const WCHAR* device, const WCHAR* port, DEVMODEW* devmode, DWORD* count,
                               POINT** sizes);
    static BOOL BGetPaperSizeIndices(const WCHAR* device, const WCHAR* port, DEVMODEW* devmode, DWORD* count,
                                     WORD** papers);
    static BOOL BGetPaperSourceNames(const WCHAR* device, const WCHAR* port, DEVMODEW* devmode, DWORD* count,
                                     WCHAR** names);
    static BOOL BGetPaperSourceIndices(const WCHAR* device, const WCHAR* port, DEVMODEW* devmode,
                                       DWORD* count, WORD** sources);
    static BOOL BGetMediaTypeNames(const WCHAR* device, const WCHAR* port, DEVMODEW* devmode, DWORD* count,
                                   WCHAR** names);
    static BOOL BGetMediaTypeIndices(const WCHAR* device, const WCHAR* port, DEVMODEW* devmode, DWORD* count,
                                     DWORD** types);

    // --- printer and driver
    static BOOL BGetPrinterInfo2(HANDLE printer, const WCHAR* name, DEVMODEW* devmode,
                                 PRINTER_INFO_2W** information);
    static BOOL BGetDriverInfo3(HANDLE printer, const WCHAR* name, DEVMODEW* devmode,
                                DRIVER_INFO_3W** information);
    static BOOL BGetDriverInfo3ByHandle(HANDLE printer, DRIVER_INFO_3W** information);
    static BOOL BGetPrinterName(HANDLE printer, WCHAR** name);
    /// Answers the spooler's code; 6 without a printer name or DEVMODE.
    static DWORD DWGetPrinterDataEx(HANDLE printer, const WCHAR* printerName, const DEVMODEW* devmode,
                                    const WCHAR* key, const WCHAR* name, DWORD bytes, void* buffer);
    static BOOL BGetDriverDirFilePath(HANDLE printer, WCHAR** path, const WCHAR* file);
    static BOOL BIsDependentFile(HANDLE printer, const WCHAR* file);
    BOOL BGetDriverRegistryPath(HANDLE printer, const WCHAR* tail, WCHAR** path);
    void VSetDriverEnvironment(const WCHAR* environment);
    static int IGetPortClass(HANDLE printer);
    /// Both look for the mark "PRIV", which PostScript drivers write.
    static BOOL BIsUnidrvDevmode(HANDLE printer);
    static BOOL BHasPrivSignature(const PRINTER_INFO_2W* information);
    static BOOL BIsMetricLocale();
    static BOOL BGetFormSize(HANDLE printer, const DEVMODEW* devmode, int paper, int* width, int* length);
    static BOOL BIsLocalPrinter(HANDLE printer);
    /// TRUE when it can't be written. Sets reopened to 1 when the caller must close the usable handle.
    static BOOL BPrinterDataReadOnly(HANDLE printer, const WCHAR* name, DEVMODEW* devmode, HANDLE* usable,
                                     BOOL* reopened);

    static BOOL BGetPrintProcCaps(HANDLE printer, PRINTPROCESSOR_CAPS_1* capabilities);
    static BOOL BPrintProcCanReverse(HANDLE printer);
    /// address has room for 256 characters and is empty when the port leads to no network device.
    static BOOL BIsNetworkPort(const WCHAR* port, WCHAR* address);

    // --- what the maker's programs keep: see maker_records.h
    static BOOL BGetBorderlessFormValue(const WCHAR* form);
    static BOOL BGetToolboxPath(HANDLE printer);
    static BOOL BSyncToolboxPaths(HANDLE printer);
    static BOOL BIsEwsLinkUsable(HANDLE printer);
    static void VUpdateEwsAddress(Block block);
    static BOOL BUpdateSerialNumber(Block block);
    static BOOL BCreateMakerUserKey(const WCHAR* subKey, const WCHAR* name, const void* data, DWORD bytes);
    /// A value of this user for this printer, made first when it is missing: one byte, 1.
    static BOOL BReadJobStorageDialogFlag(HANDLE printer, const WCHAR* subKey, const WCHAR* name, BYTE** data,
                                          DWORD* bytes);

    // --- jobs and options in words
    static BOOL BGetJobUserName(WCHAR** name, BOOL remember);
    /// Changes the text in place; see job_text.h.
    static BOOL BSanitizeJobText(WCHAR* text, const WCHAR* encoding);
    static BOOL VFormatDate(const SYSTEMTIME& date, WCHAR** text);
    /// Megabytes; both 0 for an option that names no size.
    static BOOL BParseMemoryRange(int pdl, const char* option, int* lower, int* upper);
    static int IParseMemorySize(const char* option);

    // --- help and files by language: see product_help.h and resource_files.h
    /// Shows the topic of one control in a small window beside it.
    static HWND HShowControlHelp(HWND window, int control, int topic, const WCHAR* helpFile);
    static BOOL BIsProductHelpAvailable(Block block, int page);
    static BOOL BLaunchProductHelp(Block block, int page, const WCHAR* argument);
    static BOOL BGetHelpFilePath(HANDLE printer, WCHAR** path);
    static BOOL BGetHlpFilePath(HANDLE printer, WCHAR** path);
    static void VCleanOldResourceFiles(DWORD sheet, Block block);
    static void VCleanOldResourceFilesAlt(DWORD sheet, Block block);
    static BOOL BIsTarnwickInstallDone(Block block);

    // --- the settings block
    static BOOL BGetDevmodeExtraVersion(const PrivateDevmode* block, DWORD* version);
    static BOOL BIsJobStorageSelectionValid(const PrivateDevmode* block);
    static int IPagesPerSheetToIndex(int code) { return code >= 2 && code <= 6 ? code - 1 : 0; }
    static int IIndexToPagesPerSheet(int index) { return index >= 1 && index <= 5 ? index + 1 : 1; }
    static int IClampSelection(int value) { return value >= 1 && value <= 3 ? value : 0; }
    static int IGetNupCode(const PrivateDevmode* block);
    // Each takes one section from another block (see private_sections.h).
    using To = PrivateDevmode*;
    using From = const PrivateDevmode*;
    static void VCopyOrientationSettings(To block, DEVMODEW* devmode, From from);
    static void VCopyLayoutSettings(To block, DEVMODEW* devmode, From from);  // colour
    static void VCopyEffectsSettings(To block, DEVMODEW* devmode, From from);
    static void VCopyFinishingSettings(To block, DEVMODEW* devmode, From from);
    static void VCopyQualitySettings(To block, DEVMODEW* devmode, From from);
    static void VCopyJobStorageSettings(To block, DEVMODEW* devmode, From from);
    static void VCopyServiceSettings(To block, DEVMODEW* devmode, From from);  // shortcuts
    static void VCopyAccountingTexts(To block, DEVMODEW* devmode, From from);
    static void VCopySmallSection(To block, DEVMODEW* devmode, From from);
    static void VCopyTaggedText(To block, DEVMODEW* devmode, From from);
    static void VCopySectionA(To block, DEVMODEW* devmode, From from);
    static void VCopySectionB(To block, DEVMODEW* devmode, From from);
    static void VCopyDevmodeSection(To block, DEVMODEW* devmode, From from);
    static void VResetDevmodeSection(To block);
    static void VCopySessionTag(To block, DEVMODEW* devmode, From from);

    // --- windows
    static BOOL BIsWindowVisible(HWND window);
    static void VCreateSlider(HWND dialog, HMODULE module, SliderRecord* slider);
    static void BDrawMaskedBitmap(HWND dialog, HDC context, int image, int mask, int control, HMODULE module);

protected:
    /// Makes a library the one for texts; it is freed with this object.
    bool loadTexts(const WCHAR* path);

private:
    Library ownTexts;
    std::unique_ptr<AppInfo> caller;
    std::u16string driverEnvironment;
};
