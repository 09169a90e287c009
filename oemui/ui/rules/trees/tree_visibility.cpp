// Which of the driver's features the core's trees of options show. Constraints may show an item again, so
// this is asked after every event.
#include <algorithm>

#include "printer/printer_facts.h"
#include "printer_data.h"
#include "rules/feature_questions.h"
#include "rules/layout/layout_rules.h"
#include "rules/layout/two_sided.h"
#include "rules/trees/tree_rules.h"

namespace {
enum Language : unsigned char { kAll, kPostScriptOnly, kNotPostScript };
struct HiddenFeature {
    Feature feature;
    Language language = kAll;
};

/// What the driver's parts tell each other. Nobody chooses it.
constexpr HiddenFeature kInternal[] = {
    {Feature::XMLFileUsed},
    {Feature::ScaleToPaper},
    {Feature::Orientation},
    {Feature::DriverData},
    {Feature::DeviceResolution},
    {Feature::RigidMediaMargins},
    {Feature::CyanBrightness},
    {Feature::MagentaBrightness},
    {Feature::YellowBrightness},
    {Feature::BlackBrightness},
    {Feature::DryTime},
    {Feature::InkVolume},
    {Feature::OverSpray, kNotPostScript},
    {Feature::ImageShiftMerlow},
    {Feature::PewtanFoldAdjustments},
    {Feature::PaperSizeALMConstraints},
    {Feature::Aidnest_Onlinediagnostictools},
    {Feature::Aidnest_Supportandtroubleshooting},
    {Feature::Aidnest_Productmanuals},
    {Feature::Aidnest_Checkfordriverupdates},
    {Feature::Aidnest_Colorprintingaccessusage},
    {Feature::Aidnest_Ordersupplies},
    {Feature::Aidnest_Showmehow},
    {Feature::PSServices_DeviceandSuppliesStatus},
    {Feature::PSServices_Printcolorusagejoblog},
    {Feature::PSServices_LaunchEmbeddedWebServer},
    {Feature::PSServices_StatusofMyPrinter},
    {Feature::PSServices_StatusofMyPrinterMediaInk},
    {Feature::PSServices_AccessUserDocumentation},
    {Feature::CustomDUplexableRange},
    {Feature::ReverseOrderForFold_Stitch},
    {Feature::ColorasGray, kPostScriptOnly},
    {Feature::LpiSelection},
    {Feature::StaplingOpposed},
    {Feature::VersionString},
    {Feature::TilingSelection},
    {Feature::JRConstraints},
    {Feature::JRHDInstalled},
    {Feature::JRHDNotInstalled},
    {Feature::Hueloom},
    {Feature::ZVPrintQuality},
    {Feature::ManualDuplexDialogItems},
    {Feature::ManualFeedOrientation},
    {Feature::OutputBinOrientation},
    {Feature::PaperSizeDuplexConstraints},
    {Feature::MediaTypeDuplexConstraints},
    {Feature::First_Page_State},
    {Feature::Other_Pages_State},
    {Feature::Last_Page_State},
    {Feature::Front_Cover_from_Feeder_ChkBox},
    {Feature::Front_Cover_ChkBox},
    {Feature::Back_Cover_ChkBox},
    {Feature::Back_Cover_from_Feeder_ChkBox},
    {Feature::MediaTypeTreeviewPopup},
    {Feature::LJMargins},
    {Feature::SendPJLUsageCmd},
    {Feature::PQDPI},
    {Feature::DuplicateJobNameOverride},
    {Feature::Pictavant},
    {Feature::AdvancedColorSetting},
    {Feature::ICCProfileName},
    {Feature::PostScriptCustomPageSize},
    {Feature::DisplayPrintingHelp},
    {Feature::CleaningFilesData},
    {Feature::PSServicesOption},
    {Feature::ReportSymmetricMargins},
    {Feature::DocPropResourceData},
    {Feature::Aidnest},
    {Feature::ColorOptions},
    {Feature::ColorMgmt},
    {Feature::PaperSizeTreeviewPopup},
    {Feature::PageExceptions},
    {Feature::NKLPQSettings},
    {Feature::StandardPrintQuality},
};
/// What the pages show in their own way.
constexpr HiddenFeature kOnPages[] = {
    {Feature::PrintQualityGroup},
    {Feature::PrintQuality},
    {Feature::PrintFinish},
    {Feature::PrintPreview},
    {Feature::MarginType},
    {Feature::LayoutType},
    {Feature::PrintWithMargins},
    {Feature::Borderless},
    {Feature::CenterOnPage},
    {Feature::Thriftmode},
    {Feature::OHTInterleave},
    {Feature::OutputBin},
    {Feature::Stapling},
    {Feature::EmulateTonvrelMargins},
    {Feature::SymmetricMargins},
    {Feature::AutoDuplexScaling},
    {Feature::ColorMode},
    {Feature::OrientRotate180},
    {Feature::Transverse},
    {Feature::AutoEnhance},
    {Feature::Imprava},
    {Feature::CMYK},
    {Feature::RGB},
    {Feature::BlackPoint},
    {Feature::NKLColorMgmt},
    {Feature::Pantone},
    {Feature::FaceControl},
    {Feature::FoldInward},
    {Feature::FoldReverseOpening},
    {Feature::FoldReverseStackOrder},
    {Feature::FoldCreaseOnly},
    {Feature::InputColorSpace},
    {Feature::ImageShift},
    {Feature::CMYKInks, kPostScriptOnly},
    {Feature::Quickdot},
    {Feature::StraightPaperPath},
    {Feature::PrintInSepia},
    {Feature::PrintInGrayScale},
    {Feature::NeutralGrays},
    {Feature::Punching},
    {Feature::Folding},
    {Feature::BorderLessAutoFit},
    {Feature::BorderLessPhoto},
    {Feature::Covers},
    {Feature::Front_Cover_from_Feeder_InputBin},
    {Feature::Front_Cover_InputBin},
    {Feature::Back_Cover_from_Feeder_InputBin},
    {Feature::Back_Cover_InputBin},
    {Feature::PrintOnBothSidesManually},
    {Feature::PosterPrinting},
    {Feature::PosterPrintingOption},
    {Feature::RedEyeReduction},
    {Feature::Keenview},
    {Feature::Sharpness},
    {Feature::Litheglow},
    {Feature::Contrast},
    {Feature::ZVSmoothing},
    {Feature::Intent},
    {Feature::InstalledPrintCartridges},
    {Feature::MaximumDetail},
    {Feature::OptimizeFor},
    {Feature::DisableAutoCutter},
    {Feature::SaveRollPaper},
    {Feature::PSAutoScaling},
    {Feature::PSDocumentOptions},
    {Feature::RGBColor},
    {Feature::UseAutoDuplexUnit},
    {Feature::Autorotate},
    {Feature::AccountingTabDisplay},
    {Feature::EmulatedPrinters},
    {Feature::ColorMgmtOptions},
    {Feature::MorePasses},
    {Feature::NKLGlossEnhancer},
    {Feature::RemoveMarginsBetweenPages},
};
constexpr Feature kOnPagesOfFullInterface[] = {Feature::MirrorPrint, Feature::QuietPrinting,
                                               Feature::MinimizeMargins, Feature::PosterPrintingOptionSUI};

constexpr BYTE kItemsOnPages[] = {DMPUB_PRINTQUALITY, DMPUB_DEFSOURCE, DMPUB_QUALITY, DMPUB_OUTPUTBIN,
                                  DMPUB_COLOR};
constexpr BYTE kColourManagement[] = {DMPUB_ICMINTENT, DMPUB_ICMMETHOD};

bool contains(std::span<const HiddenFeature> features, Feature wanted, bool postScript) {
    const auto found = std::find_if(features.begin(), features.end(),
                                    [&](const HiddenFeature& row) { return row.feature == wanted; });
    return found != features.end() &&
           (found->language == kAll || (found->language == kPostScriptOnly) == postScript);
}

void hideAll(const OptionItems& options, std::span<const BYTE> ids) {
    for (const BYTE id : ids) options.hideById(id);
}

void hideItemsOfPages(CZVUiContext& sheet, bool simplified, bool postScript) {
    VHidePagesPerSheetItem(sheet);
    hideAll(sheet.options(), kItemsOnPages);
    if (simplified || BIsPrintProofEnabled(sheet.core->hPrinter)) {
        hideAll(sheet.options(), kColourManagement);
        sheet.options().hideById(DMPUB_COPIES_COLLATE);
    }
    // Told only by showing every option to the core, so asked once.
    if (!sheet.pageFacts) {
        const OptionItems options = sheet.options();
        sheet.pageFacts = {options.indexOfKeyword(u"ICM", Feature::InputColorSpace).has_value(),
                           options.indexOfKeyword(u"FALSE", Feature::PrintInGrayScale)};
    }
    if (sheet.pageFacts->managesColours) hideAll(sheet.options(), kColourManagement);
    const OPTITEM* const grayscale = sheet.options().find(Feature::PrintInGrayScale);
    if (sheet.pageFacts->grayscaleOff && grayscale)
        if (OPTPARAM* const off = optionAt(*grayscale, *sheet.pageFacts->grayscaleOff))
            off->Flags |= OPTPF_HIDE;
    if (simplified) sheet.options().hide(Feature::ManualDuplex, kPrinterSheet);
    if (!simplified)
        for (const Feature feature : kOnPagesOfFullInterface) sheet.options().hide(feature);
    if (sheet.storedSettings()->spoolingMode == kNoLayoutFunctions)
        for (const Feature feature : {Feature::MinimizeMargins, Feature::PosterPrintingOptionSUI})
            sheet.options().hide(feature);
    if (postScript) {
        sheet.options().hideById(DMPUB_NONE, IGetMirrorItemIndex(sheet));
        sheet.options().hideById(DMPUB_SCALE);
        sheet.options().hideOptionById(DMPUB_ORIENTATION, 0, 2);
    }
    sheet.mediaTypeHidden |= sheet.options().hideById(DMPUB_MEDIATYPE);
    if (!BIsDuplexUnitInstalled(sheet, false) || sheet.storedSettings()->spoolingMode != kAllLayoutFunctions)
        sheet.options().hide(Feature::AlternateLetterHead);
}

/// Drivers keep places for media that the device or the user names. Pages know how to fill them; in the tree
/// a place without a name says nothing.
void hideUnnamedMedia(const OptionItems& options) {
    const OPTITEM* const media = options.findById(DMPUB_MEDIATYPE);
    for (int i = 0; media && i < optionCount(*media); ++i) {
        OPTPARAM* const option = optionAt(*media, i);
        const std::u16string_view name = option ? textAt(nameOf(*option)) : std::u16string_view();
        if (name == u" " || name.starts_with(u"ZV_CUSTOM_MEDIA") || name.starts_with(u"ZV_BASE_MEDIA"))
            option->Flags |= OPTPF_HIDE;
    }
}
}  // namespace

void VApplyTreeItemVisibility(CZVUiContext& sheet) {
    if (!sheet.storedSettings() || !sheet.core->pDrvOptItems) return;
    const bool simplified = exists(sheet.options(), Feature::SimplifiedUI);
    const bool postScript = pdlOf(sheet) == kPostScript;
    for (DWORD i = 0; i < sheet.core->cDrvOptItems; ++i) {
        OPTITEM& item = sheet.core->pDrvOptItems[i];
        const auto keyword = item.Flags & OPTIF_HIDE ? std::nullopt : keywordOf(item);
        if (!keyword) continue;
        const auto feature = featureNamed(*keyword);
        // The other language's word may mean something of its own.
        if (feature && equalNoCase(*keyword, keywordOf(*feature, postScript)) &&
            (contains(kInternal, *feature, postScript) ||
             (sheet.pagesShowFeatures && contains(kOnPages, *feature, postScript))))
            sheet.options().apply(item, {.set = OPTIF_HIDE});
    }
    if (sheet.pagesShowFeatures)
        hideItemsOfPages(sheet, simplified, postScript);
    else
        hideUnnamedMedia(sheet.options());
    for (OPTITEM* const item : sheet.itemsOnPages)
        if (!(item->Flags & OPTIF_HIDE)) sheet.options().apply(*item, {.set = OPTIF_HIDE});
    // Its drawings fill the sheet.
    if (exists(sheet.options(), Feature::NoNUP)) sheet.options().hideById(DMPUB_NUP);
}
