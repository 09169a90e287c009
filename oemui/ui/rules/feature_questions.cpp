#include "rules/feature_questions.h"

#include <algorithm>

#include "printer/printer_queries.h"
#include "printer_data.h"
#include "rules/finishing/finishing_codes.h"
#include "settings/maker_records.h"
#include "settings/user_store.h"

namespace {
constexpr KeywordCode kStaples[] = {{u"Default", Staples::None},
                                    {u"None", Staples::None},
                                    {u"1parallel", Staples::OneParallel},
                                    {u"2parallel", Staples::Two},
                                    {u"2left", Staples::Two},
                                    {u"3parallel", Staples::Three},
                                    {u"6parallel", Staples::Six},
                                    {u"Custom", Staples::Custom},
                                    {u"1diagonal", Staples::OneDiagonal},
                                    {u"1left", Staples::OneDiagonal},
                                    {u"Stitching", Staples::Stitching},
                                    {u"1right", Staples::OneRight},
                                    {u"2Right", Staples::TwoRight},
                                    {u"2top", Staples::TwoTop},
                                    {u"3top", Staples::ThreeTop}};
constexpr KeywordCode kPunchEdges[] = {{u"Default", PunchEdge::None},
                                       {u"Left", PunchEdge::Left},
                                       {u"Right", PunchEdge::Right},
                                       {u"Top", PunchEdge::Top}};
constexpr KeywordCode kFolds[] = {{u"Default", SheetFold::None},
                                  {u"TriFoldInward", SheetFold::ThirdsInward},
                                  {u"TriFoldOutward", SheetFold::ThirdsOutward},
                                  {u"ZFold", SheetFold::ZFold},
                                  {u"HalfFoldInward", SheetFold::HalfInward},
                                  {u"HalfFoldOutward", SheetFold::HalfOutward},
                                  {u"FoldAndStitch", SheetFold::HalfAndStitched},
                                  {u"HalfFold", SheetFold::Half},
                                  {u"HalfFoldNarrow", SheetFold::HalfLengthwise},
                                  {u"LetterFold", SheetFold::Letter},
                                  {u"Z_Fold", SheetFold::LetterZFold}};

constexpr KeywordCode kAccessories[] = {{u"None", OutputAccessory::None},
                                        {u"QBX5Mailbox", OutputAccessory::FiveBinMailbox},
                                        {u"QBX8Mailbox", OutputAccessory::EightBinMailbox},
                                        {u"QBX7Mailbox", OutputAccessory::SevenBinMailbox},
                                        {u"3000Stapler", OutputAccessory::LargeStapler},
                                        {u"3000Stacker", OutputAccessory::LargeStacker},
                                        {u"500Stapler", OutputAccessory::SmallStapler},
                                        {u"500Stacker", OutputAccessory::SmallStacker},
                                        {u"MultiFunctionFinisher", OutputAccessory::MultiFunctionFinisher},
                                        {u"QBX3Mailbox", OutputAccessory::ThreeBinMailbox},
                                        {u"750Stapler", OutputAccessory::MediumStapler},
                                        {u"SS3MailboxMode", OutputAccessory::StapleStackMailbox},
                                        {u"SS3StackerMode", OutputAccessory::StapleStackStacker},
                                        {u"BookletMakerFinisher", OutputAccessory::BookletMaker},
                                        {u"InLineFolder", OutputAccessory::InLineFolder}};
constexpr KeywordCode kPunchUnits[] = {{u"NotInstalled", PunchUnit::None},
                                       {u"ZV2HolePunch", PunchUnit::TwoHoles},
                                       {u"ZV3HolePunch", PunchUnit::ThreeHoles},
                                       {u"ZV4HolePunch", PunchUnit::FourHoles}};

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
    const auto listed = listedOptions(sheet.helper, Feature::PSServicesOption);
    return listed ? *listed : sheet.options().keywords(Feature::PSServicesOption);
}
bool isPreviewOffered(const CZVUiContext& sheet) {
    if (!sheet.core || !exists(sheet.options(), Feature::PrintPreview)) return false;
    const HANDLE printer = sheet.core->hPrinter;
    const int functions = sheet.workingSettings.spoolingMode;
    const bool isLaidOutHere =
        functions == kAllLayoutFunctions && (pdlOf(sheet) == kPcl3 || BIsPlotvanePrinter(sheet));
    // What goes to the device at once can't be looked at before.
    return functions != kNoLayoutFunctions && isLocalPrinter(printer) &&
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
