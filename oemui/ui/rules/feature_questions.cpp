#include "rules/feature_questions.h"

#include <objbase.h>

#include <algorithm>

#include "printer/printer_queries.h"
#include "printer_data.h"
#include "settings/maker_records.h"
#include "settings/user_store.h"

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

bool BIsPlotvanePrinter(const CZVUiContext& sheet) {
    return sheet.options().option(Feature::PrinterClass) == u"ZVPlotvane";
}
bool BIsPlotvaneSimplifiedUI(const CZVUiContext& sheet, const PrivateDevmode* settings) {
    return settings && settings->pdl != kPostScript && exists(sheet.options(), Feature::SimplifiedUI) &&
           BIsPlotvanePrinter(sheet);
}

bool hasSimplifiedShortcuts(const CZVUiContext& sheet) {
    return exists(sheet.options(), Feature::SimplifiedUI) || exists(sheet.options(), Feature::DocUISUI);
}
bool BHasHueloom(const CZVUiContext& sheet) {
    return exists(sheet.options(), Feature::Hueloom);
}
bool BHasPageExceptionsLowEnd(const CZVUiContext& sheet) {
    return exists(sheet.options(), Feature::PageExceptionsLowEnd);
}
bool BIsMirrorPrintSupported(const CZVUiContext& sheet) {
    return sheet.storedSettings() && exists(sheet.options(), Feature::MirrorPrint);
}
bool BIsNklPaperSizeTreeview(const CZVUiContext& sheet) {
    return exists(sheet.options(), Feature::NKLPaperSizeTreeview);
}
bool mayWritePrinterData(const CZVUiContext& sheet) {
    if (!sheet.core) return false;
    if (!sheet.writesPrinterData) {
        Printer reopened;
        sheet.writesPrinterData = !isPrinterDataReadOnly(sheet.core->hPrinter, sheet.core->pPrinterName,
                                                         sheet.core->pPublicDM, reopened);
    }
    return *sheet.writesPrinterData;
}
bool hasOwnSizeButton(const CZVUiContext& sheet) {
    return exists(sheet.options(), Feature::ConsumerCustomPaper) && !BIsNklPaperSizeTreeview(sheet) &&
           (BIsPlotvanePrinter(sheet) || mayWritePrinterData(sheet));
}
std::vector<std::u16string> offeredServices(const CZVUiContext& sheet) {
    const auto feature = narrow(keywordOf(Feature::PSServicesOption));
    LPCSTR* options = nullptr;
    DWORD count = 0;
    if (!sheet.helper || !feature || FAILED(sheet.helper->EnumOptions(feature->c_str(), &options, &count)))
        return sheet.options().keywords(Feature::PSServicesOption);
    std::vector<std::u16string> services;
    for (DWORD i = 0; i < count; ++i) services.push_back(widen(options[i]).value_or(u""));
    CoTaskMemFree(options);
    return services;
}
bool isPreviewOffered(const CZVUiContext& sheet) {
    if (!sheet.core || !exists(sheet.options(), Feature::PrintPreview)) return false;
    const HANDLE printer = sheet.core->hPrinter;
    const bool isLaidOutHere = sheet.workingSettings.spoolingMode == kAllLayoutFunctions &&
                               (pdlOf(sheet) == kPcl3 || BIsPlotvanePrinter(sheet));
    return isLocalPrinter(printer) &&
           (isLaidOutHere || offeredServices(sheet).empty() || isWebLinkUsable(printer));
}
bool hasOwnSizeEntry(const CZVUiContext& sheet) {
    return exists(sheet.options(), Feature::ConsumerCustomPaper) &&
           (BIsNklPaperSizeTreeview(sheet) ||
            (exists(sheet.options(), Feature::SimplifiedUI) && mayWritePrinterData(sheet)));
}
bool BIsPaperSizeTreeviewPopup(const CZVUiContext& sheet) {
    return exists(sheet.options(), Feature::PaperSizeTreeviewPopup) || BIsNklPaperSizeTreeview(sheet);
}

bool BIsWatermarkAvailable(const CZVUiContext& sheet) {
    return isOffered(sheet.options(), Feature::NoWatermark);
}
bool BIsBookletAvailable(const CZVUiContext& sheet) {
    return isOffered(sheet.options(), Feature::NoBooklet);
}
bool BIsDiffFirstPageAvailable(const CZVUiContext& sheet) {
    return isOffered(sheet.options(), Feature::NoUseDiffFirstPageChoice);
}
bool BIsMediaTypeTreeviewPopupInstalled(const CZVUiContext& sheet) {
    return isInstalled(sheet.options(), Feature::MediaTypeTreeviewPopup);
}

bool BHasSeveralPaperSources(const CZVUiContext& sheet) {
    const OPTITEM* const sources = sheet.options().findById(DMPUB_DEFSOURCE);
    return sources && optionCount(*sources) > 2;
}
bool BHasPageExceptions(const CZVUiContext& sheet) {
    return sheet.options().find(Feature::PageExceptions) != nullptr;
}
bool BIsFinishingDevicePresent(const CZVUiContext& sheet) {
    const OptionItems options = sheet.options();
    const auto bins = options.option(Feature::AccessoryOutputBins);
    if (!bins) return false;
    for (const WCHAR* const plain : {u"QBX3Stacker", u"QBX3FunctionSeparator", u"NONE"})
        if (equalNoCase(*bins, plain)) return false;
    for (const Feature feature : {Feature::Stapling, Feature::Punching, Feature::Folding, Feature::OutputBin})
        if (exists(options, feature)) return true;
    return false;
}
bool hasMailbox(const OptionItems& options) {
    constexpr int kMailboxes[] = {3, 4, 5, 11};
    const int accessory = codeOfOption(options, Feature::AccessoryOutputBins, kAccessories, -1);
    return std::ranges::find(kMailboxes, accessory) != std::end(kMailboxes);
}
bool hasNoRolls(const OptionItems& options) {
    const auto rolls = options.option(Feature::InstalledRolls);
    return rolls && equalNoCase(*rolls, u"None");
}
bool BIsPrintProofEnabled(HANDLE printer) {
    return readPrinterNumber(printer, nullptr, u"ZVPrintProof") == 1u;
}

bool BIsGrayscaleCheckbox(const CZVUiContext& sheet) {
    const auto keywords = sheet.options().keywords(Feature::PrintInGrayScale);
    const std::size_t most = pdlOf(sheet) == kPostScript ? 3 : 2;  // PostScript drivers add one for help
    return keywords.size() >= 2 && keywords.size() <= most && equalNoCase(keywords[0], u"FALSE") &&
           equalNoCase(keywords[1], u"TRUE");
}

bool BIsSettingLocked(HANDLE printer, const WCHAR* name) {
    const auto value = readPrinterText(printer, u"KFGLockData\\Printing", name);
    return value && equalNoCase(*value, u"Lock");
}

bool BIsMemoryItem(const OPTITEM& item) {
    return isFeature(&item, Feature::PrinterHardDisk) || isFeature(&item, Feature::Memory);
}

// --- codes

int IGetStapleLocationCode(const CZVUiContext& sheet) {
    return codeOfOption(sheet.options(), Feature::Stapling, kStaples, 0);
}
int IGetAccessoryOutputBinCode(const CZVUiContext& sheet) {
    return codeOfOption(sheet.options(), Feature::AccessoryOutputBins, kAccessories, -1);
}
int IGetPunchEdge(const CZVUiContext& sheet) {
    return codeOfOption(sheet.options(), Feature::Punching, kPunchEdges, 0);
}
int IGetPunchUnitType(const CZVUiContext& sheet) {
    return codeOfOption(sheet.options(), Feature::PunchUnitType, kPunchUnits, -1);
}
int IGetFoldCode(const CZVUiContext& sheet) {
    return codeOfOption(sheet.options(), Feature::Folding, kFolds, 0);
}
int IGetThriftmodeState(const CZVUiContext& sheet) {
    const OPTITEM* const item = sheet.storedSettings() ? sheet.options().find(Feature::Thriftmode) : nullptr;
    if (!item) return 1;
    return item->Sel == 0 ? 2 : 3;
}

// --- lists of recent choices

std::optional<NumberPair> VGetNklPaperSizeTreeviewSize(const CZVUiContext& sheet) {
    return readPair(sheet.options(), Feature::NKLPaperSizeTreeview);
}
int IGetRecentPaperSizeCount(const CZVUiContext& sheet) {
    if (!BIsPlotvanePrinter(sheet)) return kRecentPlaces;
    return VGetNklPaperSizeTreeviewSize(sheet).value_or(NumberPair()).second;
}
int IGetNklMediaTypeTreeviewCount(const CZVUiContext& sheet) {
    if (!BIsPlotvanePrinter(sheet)) return kRecentPlaces;
    const auto count = sheet.options().option(Feature::NKLMediaTypeTreeviewCount);
    return count ? leadingNumber(*count).value_or(0) : 0;
}
