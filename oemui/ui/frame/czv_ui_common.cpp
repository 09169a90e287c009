#include "frame/czv_ui_common.h"

#include <algorithm>

#include "component_files.h"
#include "frame/language_table.h"
#include "frame/user_store.h"
#include "string_table.h"
#include "text.h"

namespace {
enum : int { kDimensionsText = 889, kDocumentSizeText = 890, kNoneText = 874 };

bool isDigit(WCHAR c) {
    return c >= u'0' && c <= u'9';
}
bool isLetter(WCHAR c) {
    const WCHAR upper = upperAscii(c);
    if (upper < 0x80) return upper >= u'A' && upper <= u'Z';
    const bool sign = c < 0xC0 || c == u'×' || c == u'÷' || (c >= 0x2000 && c < 0x3040);
    return !sign;
}

template <class Test>
BOOL allOf(const WCHAR* text, Test test) {
    const auto all = textAt(text);
    return std::all_of(all.begin(), all.end(), test);
}

BOOL handOut(const std::optional<StoredValue>& value, BYTE** data, DWORD* bytes) {
    if (!data || !bytes) return FALSE;
    *data = nullptr;
    auto copy = value ? localBlock<BYTE>(value->bytes.size() + sizeof(WCHAR)) : nullptr;
    if (!copy) return FALSE;
    std::copy(value->bytes.begin(), value->bytes.end(), copy.get());
    *bytes = static_cast<DWORD>(value->bytes.size());
    *data = copy.release();
    return TRUE;
}

// Null when memory is short; empty texts keep their place as null unless they are to be written out.
WCHAR** listOf(const std::vector<std::u16string>& texts, bool withEmpty) {
    auto list = localBlock<WCHAR*>(texts.size() * sizeof(WCHAR*));
    for (std::size_t i = 0; list && i < texts.size(); ++i) {
        if (texts[i].empty() && !withEmpty) continue;
        list.get()[i] = localText(texts[i]).release();
        if (list.get()[i]) continue;
        CZVCommon::VFreeStringArray(list.release(), static_cast<DWORD>(i));
    }
    return list.release();
}

BOOL setWindowText(HMODULE library, int number, HWND window, const WCHAR* fallback, std::size_t longest) {
    return SetWindowTextW(window, textOr(library, number, textAt(fallback)).substr(0, longest).c_str());
}
}  // namespace

// --- texts of windows

BOOL CZVUiCommon::SetLocalizedWindowText(int number, HWND window, const WCHAR* fallback) const {
    return setWindowText(texts, number, window, fallback, 255);
}
BOOL CZVUiCommon::SetLocalizedWindowTextLong(int number, HWND window, const WCHAR* fallback) const {
    return setWindowText(texts, number, window, fallback, 511);
}
void CZVUiCommon::setText(HWND window, int number) const {
    SetWindowTextW(window, text(number).c_str());
}

BOOL CZVUiCommon::BLoadStringArray(const int* numbers, DWORD count, WCHAR*** list) const {
    std::vector<std::u16string> found;
    for (DWORD i = 0; i < count; ++i)
        found.push_back(numbers[i] ? findText(texts, numbers[i]).value_or(u"") : u"");
    *list = listOf(found, false);
    return *list != nullptr;
}

BOOL CZVUiCommon::BLoadStatusModule(const WCHAR* printerName) {
    Printer printer(printerName, PRINTER_ALL_ACCESS);
    if (!printer) printer = Printer(printerName, PRINTER_ACCESS_USE);
    const auto path = printer ? componentPath(printer.get(), Component::Texts) : std::nullopt;
    if (!path) return FALSE;
    if (!texts) loadTexts(path->c_str());
    return TRUE;
}

BOOL CZVUiCommon::BIsAllDigits(const WCHAR* text) {
    return allOf(text, isDigit);
}
BOOL CZVUiCommon::BIsAlphaNumeric(const WCHAR* text) {
    return allOf(text, [](WCHAR c) { return isDigit(c) || isLetter(c); });
}
BOOL CZVUiCommon::BIsDecimalNumberText(const WCHAR* text) {
    const auto all = textAt(text);
    return std::count(all.begin(), all.end(), u'.') <= 1 &&
           allOf(text, [](WCHAR c) { return isDigit(c) || c == u'.'; });
}
int CZVUiCommon::IHexDigitValue(char digit) {
    if (digit >= '0' && digit <= '9') return digit - '0';
    const WCHAR upper = upperAscii(static_cast<BYTE>(digit));
    return upper >= u'A' && upper <= u'F' ? upper - u'A' + 10 : 0;
}
int CZVUiCommon::IFindTextIndex(const WCHAR* text, WCHAR* const* list, DWORD count) {
    for (DWORD i = 0; text && list && i < count; ++i)
        if (list[i] && textAt(text) == list[i]) return static_cast<int>(i);
    return 0;
}
BOOL CZVUiCommon::VFormatDecimal(double value, WCHAR** text) {
    *text = localText(formatDecimal(value)).release();
    return *text != nullptr;
}

// --- windows and pictures

void CZVUiCommon::VGetChildRect(HWND parent, HWND child, RECT* area, int* width, int* height) {
    const auto found = childArea(parent, child);
    if (!found) return;
    *area = *found;
    *width = found->right - found->left;
    *height = found->bottom - found->top;
}
void CZVUiCommon::VDrawMaskedBitmap(HWND dialog, HDC context, int image, int mask, int control,
                                    HMODULE module) {
    drawMaskedPicture(dialog, context, module, {image, mask, control});
}
void CZVUiCommon::VPaintControlBitmap(HWND dialog, BOOL mirrored, int bitmap, int control, HMODULE module) {
    paintControlBitmap(dialog, module, bitmap, control, mirrored);
}
void CZVUiCommon::VDrawControlBitmap(HWND dialog, HMODULE module, BOOL mirrored, int bitmap, int control) {
    drawControlBitmap(dialog, module, bitmap, control, mirrored);
}
void CZVUiCommon::VDrawTransparentBitmap(HDC context, HBITMAP bitmap, int x, int y) {
    drawTransparentBitmap(context, bitmap, x, y);
}
void CZVUiCommon::VSubclassDimensionsText(HWND dialog) {
    reportClicks(GetDlgItem(dialog, kDimensionsText));
}
void CZVUiCommon::VSubclassDocSizeText(HWND dialog) {
    reportClicks(GetDlgItem(dialog, kDocumentSizeText));
}

BOOL CZVUiCommon::BIsExistingDirectory(const WCHAR* path) {
    const DWORD attributes = path ? GetFileAttributesW(path) : INVALID_FILE_ATTRIBUTES;
    return attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_DIRECTORY);
}

// --- paper and watermark

BOOL CZVUiCommon::IGetPaperDimensions(int paper, int* width, int* length, const PaperListCache& papers) {
    const auto size = papers.sizeOf(paper);
    if (!size) return FALSE;
    *width = size->x;
    *length = size->y;
    return TRUE;
}
int CZVUiCommon::IGetDiagonalAngle(const PrivateDevmode& settings, const PaperListCache& papers) const {
    return diagonalAngle({settings, publicPart, papers});
}
void CZVUiCommon::VSetPreviewWatermark(PreviewWatermark& preview, const PrivateDevmode& settings,
                                       const PaperListCache& papers, const WatermarkRecord& watermark) const {
    describeWatermark(preview, {settings, publicPart, papers}, watermark);
}
void CZVUiCommon::VSetPrintedOnText(const PrivateDevmode& settings, const PaperListCache& papers, HWND window,
                                    BOOL withMargin) const {
    SetWindowTextW(window, printedOnText(texts, {settings, publicPart, papers}, withMargin).c_str());
}
void CZVUiCommon::VSetDocumentSizeText(const PrivateDevmode& settings, const PaperListCache& papers,
                                       HWND window) const {
    SetWindowTextW(window, documentSizeText(texts, {settings, publicPart, papers}).c_str());
}

int CZVUiCommon::IGetDuplexBinding(int pagesPerSheetCode, int orientation, int flipPagesUp, int booklet) {
    if (booklet) return flipPagesUp == 1 ? DMDUP_VERTICAL : DMDUP_HORIZONTAL;
    const bool turned = pagesPerSheetCode == 2 || pagesPerSheetCode == 4;
    const bool upright =
        (orientation == DMORIENT_PORTRAIT && !turned) || (orientation == DMORIENT_LANDSCAPE && turned);
    const bool lying =
        (orientation == DMORIENT_PORTRAIT && turned) || (orientation == DMORIENT_LANDSCAPE && !turned);
    return (upright && flipPagesUp == 0) || (lying && flipPagesUp == 1) ? DMDUP_VERTICAL : DMDUP_HORIZONTAL;
}

int CZVUiCommon::IGetWatermarkFontSize(int watermark) {
    return watermarkFontSize(watermark);
}
void CZVUiCommon::VGetWatermarkFontName(WCHAR* face) const {
    copyText(face, 256, watermarkFontName(texts));
}

BOOL CZVUiCommon::BLoadStringAllLanguages(HMODULE library, int number, WCHAR*** list) {
    const AllLanguages all = textInAllLanguages(library, number);
    *list = listOf(all.texts, true);
    return *list && all.complete;
}
BOOL CZVUiCommon::BIsNoneText(const WCHAR* text, HMODULE library) {
    return isNoneText(library, textAt(text));
}

BOOL CZVUiCommon::BLocalizeNoneWatermark(PrivateDevmode* settings) const {
    if (!settings) return FALSE;
    const auto stored = textIn(settings->watermark.text);
    const auto languages = languageTable();
    const bool none = std::any_of(languages.begin(), languages.end(),
                                  [&](const LanguageRow& row) { return stored == row.noneText; });
    if (!none) return FALSE;
    const std::u16string ours = text(kNoneText);
    copyText(settings->watermark.text, ours);
    copyText(settings->watermark.name, ours);
    return TRUE;
}

// --- the driver's features

BOOL CZVUiCommon::BIsFinishingDevicePresent(OEMCUIPPARAM* block) {
    const OptionItems items(block);
    const auto bins = items.option(u"AccessoryOutputBins");
    if (!bins) return FALSE;
    for (const WCHAR* const plain : {u"QBX3Stacker", u"QBX3FunctionSeparator", u"NONE"})
        if (equalNoCase(*bins, plain)) return FALSE;
    for (const WCHAR* const feature : {u"Stapling", u"StapleLocation", u"Punching", u"Folding", u"OutputBin"})
        if (items.option(feature)) return TRUE;
    return FALSE;
}
BOOL CZVUiCommon::BShowAccountingTab(OEMCUIPPARAM* block) {
    return OptionItems(block).option(u"ZVAccountingTabDisplay").has_value();
}

// --- settings kept per printer or user

BOOL CZVUiCommon::WriteStoredSetting(HANDLE printer, BOOL perUser, const WCHAR* key, const WCHAR* name,
                                     const void* data, DWORD bytes, DWORD type) {
    return printer && writeStoredSetting(printer, perUser, key, name, type, data, bytes);
}
BOOL CZVUiCommon::ReadStoredSetting(HANDLE printer, const WCHAR* key, const WCHAR* name, BYTE** data,
                                    DWORD* bytes) {
    return handOut(readStoredSetting(printer, key, name), data, bytes);
}
BOOL CZVUiCommon::ReadDefaultUserSetting(HANDLE printer, const WCHAR* key, const WCHAR* name, BYTE** data,
                                         DWORD* bytes) {
    return handOut(readStoredSetting(printer, key, name, StoreOwner::DefaultUser), data, bytes);
}
BOOL CZVUiCommon::CreateRestrictedUserGuid(const WCHAR* printerName) {
    return createRestrictedUserGuid(printerName);
}
DWORD CZVUiCommon::DeleteRegistryTree(const WCHAR* path) {
    return static_cast<DWORD>(deleteRegistryTree(textAt(path)));
}
BOOL CZVUiCommon::WriteRegistryValueFlushed(HKEY root, const WCHAR* key, const WCHAR* name, DWORD type,
                                            const void* data, DWORD bytes) {
    return writeRegistryValueFlushed(root, key, name, type, data, bytes);
}
