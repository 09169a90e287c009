// What the printer is and has, and its current options as codes: one question each.
#include <algorithm>

#include "frame/czv_ui_context.h"
#include "printer_data.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"

namespace {
// As the sheet's picture draws them.
constexpr KeywordCode kStaples[] = {
    {u"Default", 0},   {u"None", 0},      {u"1parallel", 1}, {u"2parallel", 2}, {u"2left", 2},
    {u"3parallel", 3}, {u"6parallel", 6}, {u"Custom", 7},    {u"1diagonal", 8}, {u"1left", 8},
    {u"Stitching", 9}, {u"1right", 10},   {u"2Right", 11},   {u"2top", 12},     {u"3top", 13}};
constexpr KeywordCode kPunchEdges[] = {{u"Default", 0}, {u"Left", 1}, {u"Right", 2}, {u"Top", 3}};
constexpr KeywordCode kFolds[] = {{u"Default", 0},       {u"TriFoldInward", 1},  {u"TriFoldOutward", 2},
                                  {u"ZFold", 3},         {u"HalfFoldInward", 6}, {u"HalfFoldOutward", 7},
                                  {u"FoldAndStitch", 8}, {u"HalfFold", 9},       {u"HalfFoldNarrow", 10},
                                  {u"LetterFold", 11},   {u"Z_Fold", 12}};

constexpr KeywordCode kAccessories[] = {{u"None", 1},
                                        {u"QBX5Mailbox", 3},
                                        {u"QBX8Mailbox", 4},
                                        {u"QBX7Mailbox", 5},
                                        {u"3000Stapler", 6},
                                        {u"3000Stacker", 7},
                                        {u"500Stapler", 8},
                                        {u"500Stacker", 9},
                                        {u"MultiFunctionFinisher", 10},
                                        {u"QBX3Mailbox", 11},
                                        {u"750Stapler", 12},
                                        {u"SS3MailboxMode", 13},
                                        {u"SS3StackerMode", 14},
                                        {u"BookletMakerFinisher", 15},
                                        {u"InLineFolder", 16}};
constexpr KeywordCode kPunchUnits[] = {
    {u"NotInstalled", 0}, {u"ZV2HolePunch", 1}, {u"ZV3HolePunch", 2}, {u"ZV4HolePunch", 3}};

constexpr int kRecentPlaces = 3;
}  // namespace

BOOL CZVUiContext::BIsPlotvanePrinter() const {
    return options().option(u"ZVPrinterClass") == u"ZVPlotvane";
}
BOOL CZVUiContext::BIsPlotvaneSimplifiedUI(const PrivateDevmode* settings) const {
    return settings && settings->pdl != kPostScript && exists(options(), u"ZVSimplifiedUI") &&
           BIsPlotvanePrinter();
}

BOOL CZVUiContext::BHasHueloom() const {
    return exists(options(), u"ZVHueloom");
}
BOOL CZVUiContext::BIsRotate180Available() const {
    return exists(options(), u"ZVOrientRotate180");
}
BOOL CZVUiContext::BHasPageExceptionsLowEnd() const {
    return exists(options(), u"ZVPageExceptionsLowEnd");
}
BOOL CZVUiContext::BIsTransverseSupported() const {
    return exists(options(), u"ZVTransverse");
}
BOOL CZVUiContext::BIsMirrorPrintSupported() const {
    return storedSettings() && exists(options(), u"ZVMirrorPrint");
}
BOOL CZVUiContext::BIsNklPaperSizeTreeview() const {
    return exists(options(), u"ZVNKLPaperSizeTreeview");
}
BOOL CZVUiContext::BIsPaperSizeTreeviewPopup() const {
    return exists(options(), u"ZVPaperSizeTreeviewPopup") || BIsNklPaperSizeTreeview();
}

BOOL CZVUiContext::BIsWatermarkAvailable() const {
    return isOffered(options(), u"ZVNWatermark");
}
BOOL CZVUiContext::BIsBookletAvailable() const {
    return isOffered(options(), u"ZVNBooklet");
}
BOOL CZVUiContext::BIsDiffFirstPageAvailable() const {
    return isOffered(options(), u"ZVNUseDiffFirstPageChoice");
}
BOOL CZVUiContext::BIsMediaTypeTreeviewPopupInstalled() const {
    return isInstalled(options(), u"ZVMediaTypeTreeviewPopup");
}
BOOL CZVUiContext::BIsScaleFromLargePaperInstalled() const {
    return isInstalled(options(), u"ScaleFromLargePaper");
}

BOOL CZVUiContext::BHasSeveralPaperSources() const {
    OPTITEM* sources;
    return options().findById(DMPUB_DEFSOURCE, 0, sources) == kOptionDone && optionCount(*sources) > 2;
}
BOOL CZVUiContext::BHasPageExceptions() const {
    OPTITEM* exceptions;
    return options().find(u"ZVPageExceptions", exceptions) == kOptionDone;
}
BOOL CZVUiContext::BIsPrintProofEnabled(HANDLE printer) {
    return readPrinterNumber(printer, nullptr, u"ZVPrintProof") == 1u;
}

BOOL CZVUiContext::BIsGrayscaleCheckbox() const {
    std::vector<std::u16string> keywords;
    if (options().keywords(keywordOf(DriverFeature::GrayScale, *this), keywords, kDocumentSheet))
        return FALSE;
    const std::size_t most = pdlOf(*this) == kPostScript ? 3 : 2;  // PostScript drivers add one for help
    return keywords.size() >= 2 && keywords.size() <= most && equalNoCase(keywords[0], u"FALSE") &&
           equalNoCase(keywords[1], u"TRUE");
}

BOOL CZVUiContext::BIsSettingLocked(HANDLE printer, const WCHAR* key, const WCHAR* name, WCHAR** text) {
    const auto value = readPrinterText(printer, key, name);
    if (text) *text = value ? localText(*value).release() : nullptr;
    return value && equalNoCase(*value, u"Lock");
}

BOOL CZVUiContext::BIsMemoryItem(const OPTITEM& item) const {
    const auto keyword = keywordOf(item);
    return keyword && (equalNoCase(*keyword, u"PrinterHardDisk") ||
                       equalNoCase(*keyword, keywordOf(DriverFeature::Memory, *this)));
}

int CZVUiContext::IFindOptionIndexByWindowText(HWND window, const WCHAR* feature) const {
    OPTITEM* item;
    if (!feature || options().find(feature, item) != kOptionDone) return -1;
    WCHAR text[256] = {};
    GetWindowTextW(window, text, static_cast<int>(std::size(text)));
    for (int i = 0; i < optionCount(*item); ++i) {
        const OPTPARAM* const option = optionAt(*item, i);
        if (!option || !option->pData) return -1;
        if (nameOf(*option) && textAt(nameOf(*option)).starts_with(textIn(text))) return i;
    }
    return -1;
}

// --- codes

int CZVUiContext::IGetStapleLocationCode() const {
    return codeOfOption(options(), keywordOf(DriverFeature::Stapling, *this), kStaples, 0);
}
int CZVUiContext::IGetAccessoryOutputBinCode() const {
    return codeOfOption(options(), u"AccessoryOutputBins", kAccessories, -1);
}
int CZVUiContext::IGetPunchEdge() const {
    return codeOfOption(options(), u"Punching", kPunchEdges, 0);
}
int CZVUiContext::IGetPunchUnitType() const {
    return codeOfOption(options(), u"ZVPunchUnitType", kPunchUnits, -1);
}
int CZVUiContext::IGetFoldCode() const {
    return codeOfOption(options(), u"Folding", kFolds, 0);
}
int CZVUiContext::IGetThriftmodeState() const {
    OPTITEM* item;
    if (!storedSettings() ||
        options().find(keywordOf(DriverFeature::TonerSaving, *this), item) != kOptionDone)
        return 1;
    return item->Sel == 0 ? 2 : 3;
}
int CZVUiContext::IGetScalingMode(BOOL fit, int scalePercent) {
    if (fit) return fit == 1 ? 1 : 0;
    return scalePercent != 100 ? 2 : 0;
}

// --- lists of recent choices

void CZVUiContext::VGetNklPaperSizeTreeviewSize(int* first, int* second) const {
    readPair(options(), u"ZVNKLPaperSizeTreeview", first, second);
}
int CZVUiContext::IGetRecentPaperSizeCount() const {
    if (!BIsPlotvanePrinter()) return kRecentPlaces;
    int levels = 0, places = 0;
    VGetNklPaperSizeTreeviewSize(&levels, &places);
    return places;
}
int CZVUiContext::IGetNklMediaTypeTreeviewCount() const {
    if (!BIsPlotvanePrinter()) return kRecentPlaces;
    const auto count = options().option(u"ZVNKLMediaTypeTreeviewCount");
    return count ? leadingNumber(*count).value_or(0) : 0;
}

// --- texts in lists

static constexpr std::u16string_view kMarker = u"<< ";

BOOL CZVUiContext::BHasMarkerPrefix(const WCHAR* text) {
    return textAt(text).find(kMarker) != std::u16string_view::npos;
}
BOOL CZVUiContext::BStripMarkerPrefix(WCHAR* text) {
    if (!BHasMarkerPrefix(text)) return FALSE;
    const std::u16string_view rest = textAt(text).substr(kMarker.size());
    std::copy(rest.begin(), rest.end() + 1, text);
    return TRUE;
}
BOOL CZVUiContext::BIsStringInList(WCHAR* const* list, DWORD count, const WCHAR* text) {
    return list && text && std::any_of(list, list + count, [&](const WCHAR* entry) {
               return entry && textAt(entry) == text;
           });
}
