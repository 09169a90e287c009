// Which of the driver's features the core's trees of options show. Constraints may show an item again, so
// this is asked after every event.
#include <unordered_set>

#include "frame/czv_ui_context.h"
#include "printer_data.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"
#include "rules/printer_facts.h"

namespace {
enum Language : unsigned char { kAll, kPostScriptOnly, kNotPostScript };
struct HiddenFeature {
    const WCHAR* keyword;
    Language language = kAll;
};

/// What the driver's parts tell each other. Nobody chooses it.
constexpr HiddenFeature kInternal[] = {
    {u"ZVXMLFileUsed"},
    {u"ZVScaleToPaper"},
    {u"ZVOrientation"},
    {u"ZVDriverData"},
    {u"DeviceResolution"},
    {u"ZVRigidMediaMargins"},
    {u"ZVCyanBrightness"},
    {u"ZVMagentaBrightness"},
    {u"ZVYellowBrightness"},
    {u"ZVBlackBrightness"},
    {u"JCLZVDryTime", kPostScriptOnly},
    {u"JCLZVInkVolume", kPostScriptOnly},
    {u"ZVDryTime", kNotPostScript},
    {u"ZVInkVolume", kNotPostScript},
    {u"ZVOverSpray", kNotPostScript},
    {u"ZVImageShiftMerlow"},
    {u"ZVPewtanFoldAdjustments"},
    {u"ZVPaperSizeALMConstraints"},
    {u"ZVAidnest_Onlinediagnostictools"},
    {u"ZVAidnest_Supportandtroubleshooting"},
    {u"ZVAidnest_Productmanuals"},
    {u"ZVAidnest_Checkfordriverupdates"},
    {u"ZVAidnest_Colorprintingaccessusage"},
    {u"ZVAidnest_Ordersupplies"},
    {u"ZVAidnest_Showmehow"},
    {u"PSServices_DeviceandSuppliesStatus"},
    {u"PSServices_Printcolorusagejoblog"},
    {u"PSServices_LaunchEmbeddedWebServer"},
    {u"PSServices_StatusofMyPrinter"},
    {u"PSServices_StatusofMyPrinterMediaInk"},
    {u"PSServices_AccessUserDocumentation"},
    {u"ZVCustomDUplexableRange"},
    {u"ZVReverseOrderForFold_Stitch"},
    {u"ZVColorasGray", kPostScriptOnly},
    {u"ZVLpiSelection"},
    {u"ZVStaplingOpposed"},
    {u"ZVVersionString"},
    {u"ZVTilingSelection"},
    {u"JRConstraints"},
    {u"JRHDInstalled"},
    {u"JRHDNotInstalled"},
    {u"ZVHueloom"},
    {u"ZVPrintQuality"},
    {u"ZVManualDuplexDialogItems"},
    {u"ZVManualFeedOrientation"},
    {u"ZVOutputBinOrientation"},
    {u"ZVPaperSizeDuplexConstraints"},
    {u"ZVMediaTypeDuplexConstraints"},
    {u"First_Page_State"},
    {u"Other_Pages_State"},
    {u"Last_Page_State"},
    {u"Front_Cover_from_Feeder_ChkBox"},
    {u"Front_Cover_ChkBox"},
    {u"Back_Cover_ChkBox"},
    {u"Back_Cover_from_Feeder_ChkBox"},
    {u"ZVMediaTypeTreeviewPopup"},
    {u"ZVLJMargins"},
    {u"ZVSendPJLUsageCmd"},
    {u"PQDPI"},
    {u"ZVDuplicateJobNameOverride"},
    {u"ZVPictavant"},
    {u"ZVAdvancedColorSetting"},
    {u"ZVICCProfileName"},
    {u"PostScriptCustomPageSize"},
    {u"ZVDisplayPrintingHelp"},
    {u"ZVCleaningFilesData"},
    {u"PSServicesOption"},
    {u"ZVReportSymmetricMargins"},
    {u"ZVDocPropResourceData"},
    {u"ZVAidnest"},
    {u"ZVColorOptions"},
    {u"ZVColorMgmt"},
    {u"ZVPaperSizeTreeviewPopup"},
    {u"ZVPageExceptions"},
    {u"ZVNKLPQSettings"},
    {u"StandardPrintQuality"},
};
/// What the pages show in their own way.
constexpr HiddenFeature kOnPages[] = {
    {u"PrintQualityGroup"},
    {u"PrintQuality"},
    {u"PrintFinish"},
    {u"ZVPrintPreview"},
    {u"ZVMarginType"},
    {u"ZVLayoutType"},
    {u"ZVPrintWithMargins"},
    {u"ZVBorderless"},
    {u"ZVCenterOnPage"},
    {u"JCLThriftmode", kPostScriptOnly},
    {u"Thriftmode", kNotPostScript},
    {u"OHTInterleave"},
    {u"OutputBin"},
    {u"StapleLocation", kPostScriptOnly},
    {u"Stapling", kNotPostScript},
    {u"ZVEmulateTonvrelMargins"},
    {u"ZVSymmetricMargins"},
    {u"ZVAutoDuplexScaling"},
    {u"ColorMode"},
    {u"ZVOrientRotate180"},
    {u"ZVTransverse"},
    {u"ZVAutoEnhance"},
    {u"ZVImprava"},
    {u"ZVCMYK"},
    {u"ZVRGB"},
    {u"ZVBlackPoint"},
    {u"ZVNKLColorMgmt"},
    {u"ZVPantone"},
    {u"FaceControl"},
    {u"FoldInward"},
    {u"FoldReverseOpening"},
    {u"FoldReverseStackOrder"},
    {u"FoldCreaseOnly"},
    {u"ZVInputColorSpace"},
    {u"ZVImageShift"},
    {u"CMYKInks", kPostScriptOnly},
    {u"JCLQuickdot", kPostScriptOnly},
    {u"Quickdot"},
    {u"ZVStraightPaperPath"},
    {u"ZVPrintInSepia"},
    {u"JCLZVPrintInGrayScale", kPostScriptOnly},
    {u"ZVPrintInGrayScale", kNotPostScript},
    {u"ZVNeutralGrays"},
    {u"Punching"},
    {u"Folding"},
    {u"ZVBorderLessAutoFit"},
    {u"ZVBorderLessPhoto"},
    {u"ZVCovers"},
    {u"Front_Cover_from_Feeder_InputBin"},
    {u"Front_Cover_InputBin"},
    {u"Back_Cover_from_Feeder_InputBin"},
    {u"Back_Cover_InputBin"},
    {u"JCLZVPrintOnBothSidesManually", kPostScriptOnly},
    {u"ZVPrintOnBothSidesManually", kNotPostScript},
    {u"ZVPosterPrinting"},
    {u"ZVPosterPrintingOption"},
    {u"ZVRedEyeReduction"},
    {u"ZVKeenview"},
    {u"ZVSharpness"},
    {u"ZVLitheglow"},
    {u"ZVContrast"},
    {u"ZVSmoothing"},
    {u"ZVIntent"},
    {u"ZVInstalledPrintCartridges"},
    {u"ZVMaximumDetail"},
    {u"ZVOptimizeFor"},
    {u"ZVDisableAutoCutter"},
    {u"ZVSaveRollPaper"},
    {u"ZVPSAutoScaling"},
    {u"ZVPSDocumentOptions"},
    {u"RGBColor"},
    {u"ZVUseAutoDuplexUnit"},
    {u"ZVAutorotate"},
    {u"ZVAccountingTabDisplay"},
    {u"ZVEmulatedPrinters"},
    {u"ZVColorMgmtOptions"},
    {u"ZVMorePasses"},
    {u"ZVNKLGlossEnhancer"},
    {u"ZVRemoveMarginsBetweenPages"},
};
constexpr HiddenFeature kOnPagesOfFullInterface[] = {
    {u"ZVMirrorPrint"}, {u"ZVQuietPrinting"}, {u"ZVMinimizeMargins"}, {u"ZVPosterPrintingOptionSUI"}};

constexpr BYTE kItemsOnPages[] = {DMPUB_PRINTQUALITY, DMPUB_DEFSOURCE, DMPUB_QUALITY, DMPUB_OUTPUTBIN,
                                  DMPUB_COLOR};
constexpr BYTE kColourManagement[] = {DMPUB_ICMINTENT, DMPUB_ICMMETHOD};

using Keywords = std::unordered_set<std::u16string>;
Keywords keywordsFor(std::span<const HiddenFeature> features, bool postScript) {
    Keywords result;
    for (const HiddenFeature& feature : features)
        if (feature.language == kAll || (feature.language == kPostScriptOnly) == postScript)
            result.insert(upperAscii(feature.keyword));
    return result;
}

/// The lists for one language, made once: they are asked after every event.
struct HiddenFeatures {
    explicit HiddenFeatures(bool postScript)
        : internal(keywordsFor(kInternal, postScript)), onPages(keywordsFor(kOnPages, postScript)) {}
    Keywords internal, onPages;
};
const HiddenFeatures& hiddenFeatures(bool postScript) {
    static const HiddenFeatures lists[] = {HiddenFeatures(false), HiddenFeatures(true)};
    return lists[postScript];
}

void hideAll(const OptionItems& options, std::span<const BYTE> ids) {
    for (const BYTE id : ids) options.hideById(id, 0);
}
}  // namespace

void CZVUiContext::VApplyTreeItemVisibility() {
    if (!storedSettings() || !block->pDrvOptItems) return;
    const bool simplified = exists(options(), u"ZVSimplifiedUI");
    const bool postScript = pdlOf(*this) == kPostScript;
    const HiddenFeatures& hidden = hiddenFeatures(postScript);
    for (DWORD i = 0; i < block->cDrvOptItems; ++i) {
        OPTITEM& item = block->pDrvOptItems[i];
        const auto keyword = item.Flags & OPTIF_HIDE ? std::nullopt : keywordOf(item);
        if (!keyword) continue;
        const std::u16string name = upperAscii(*keyword);
        if (hidden.internal.contains(name) || (pagesShowFeatures && hidden.onPages.contains(name)))
            options().apply(item, {.set = OPTIF_HIDE});
    }
    if (pagesShowFeatures) hideItemsOfPages(simplified, postScript);
    // Its drawings fill the sheet.
    if (exists(options(), u"ZVNoNUP")) options().hideById(DMPUB_NUP, 0);
}

void CZVUiContext::hideItemsOfPages(bool simplified, bool postScript) {
    VHidePagesPerSheetItem();
    hideAll(options(), kItemsOnPages);
    if (simplified || BIsPrintProofEnabled(block->hPrinter)) {
        hideAll(options(), kColourManagement);
        options().hideById(DMPUB_COPIES_COLLATE, 0);
    }
    // Told only by showing every option to the core, so asked once.
    if (!pageFacts) {
        const auto placeOf = [&](const WCHAR* option, const WCHAR* feature) {
            OPTITEM* item;
            const int place =
                options().find(feature, item) == kOptionDone ? options().indexOfKeyword(option, feature) : -1;
            return place < 0 || place >= optionCount(*item) ? -1 : place;
        };
        pageFacts = {placeOf(u"ICM", u"ZVInputColorSpace") >= 0, placeOf(u"FALSE", u"ZVPrintInGrayScale")};
    }
    if (pageFacts->managesColours) hideAll(options(), kColourManagement);
    OPTITEM* grayscale;
    if (pageFacts->grayscaleOff >= 0 && options().find(u"ZVPrintInGrayScale", grayscale) == kOptionDone)
        if (OPTPARAM* const off = optionAt(*grayscale, pageFacts->grayscaleOff)) off->Flags |= OPTPF_HIDE;
    if (simplified) options().hide(u"ManualDuplex", kPrinterSheet);
    if (!simplified)
        for (const HiddenFeature& feature : kOnPagesOfFullInterface)
            options().hide(feature.keyword, kDocumentSheet);
    if (storedSettings()->spoolingMode == kNoLayoutFunctions)
        for (const WCHAR* const feature : {u"ZVMinimizeMargins", u"ZVPosterPrintingOptionSUI"})
            options().hide(feature, kDocumentSheet);
    if (postScript) {
        options().hideById(DMPUB_NONE, IGetMirrorItemIndex());
        options().hideById(DMPUB_SCALE, 0);
        options().hideOptionById(DMPUB_ORIENTATION, 0, 2);
    }
    mediaTypeHidden |= options().hideById(DMPUB_MEDIATYPE, 0) == kOptionDone;
    if (!BIsDuplexUnitInstalled(FALSE) || storedSettings()->spoolingMode != kAllLayoutFunctions)
        options().hide(u"AlternateLetterHead", kDocumentSheet);
}
