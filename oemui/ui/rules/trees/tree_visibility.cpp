// Which of the driver's features the core's trees of options show: those that people choose and no page
// shows. Constraints may show an item again, so this is asked after every event.
#include <algorithm>

#include "options/feature_tests.h"
#include "options/trial_choice.h"
#include "rules/colour/colour_matching.h"
#include "rules/finishing/finishing.h"
#include "rules/layout/margin_options.h"
#include "rules/layout/mirrored_pages.h"
#include "rules/layout/poster.h"
#include "rules/layout/rolls.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/borderless.h"
#include "rules/paper/paper_rules.h"
#include "rules/paper/user_media.h"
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
    {Feature::LayoutType},  // repeats what the margins say
    {Feature::PaperSizeTreeviewPopup},
    {Feature::PageExceptions},
    {Feature::NKLPQSettings},
    {Feature::StandardPrintQuality},
};
bool contains(std::span<const HiddenFeature> features, Feature wanted, bool postScript) {
    const auto found = std::find_if(features.begin(), features.end(),
                                    [&](const HiddenFeature& row) { return row.feature == wanted; });
    return found != features.end() &&
           (found->language == kAll || (found->language == kPostScriptOnly) == postScript);
}

/// What does nothing on this printer.
void hideWithoutEffect(CZVUiContext& sheet, bool postScript) {
    ChangeableItems options = sheet.options();
    const int functions = sheet.storedSettings()->spoolingMode;
    if (functions == kNoLayoutFunctions) {
        for (const Feature feature :
             {Feature::MinimizeMargins, Feature::PosterPrintingOptionSUI, Feature::PrintPreview})
            options.hide(feature);
        options.hideById(DMPUB_NUP);
    }
    if (!BIsPosterPrintingAvailable(sheet))
        for (const Feature feature : {Feature::PosterPrinting, Feature::PosterPrintingOption})
            options.hide(feature);
    if (!BIsDuplexUnitInstalled(sheet) && !BIsManualDuplexAvailable(sheet)) {
        options.hideById(DMPUB_DUPLEX);
        options.hide(Feature::PrintOnBothSidesManually);
    }
    if (!BIsDuplexUnitInstalled(sheet) || functions != kAllLayoutFunctions)
        options.hide(Feature::AlternateLetterHead);
    // Its drawings fill the sheet.
    if (exists(options, Feature::NoNUP)) options.hideById(DMPUB_NUP);
    // The settings know a sheet that lies on one side only.
    constexpr int kOtherLandscape = 2;
    if (postScript) options.hideOptionById(DMPUB_ORIENTATION, kOtherLandscape);
}

/// What says again, in the core's words, what a page decides.
void hideTwins(CZVUiContext& sheet, bool postScript) {
    ChangeableItems options = sheet.options();
    if (postScript && options.find(Feature::MirrorPrint))
        options.hideById(DMPUB_NONE, IGetMirrorItemIndex(sheet));
    const OPTITEM* const space = options.find(Feature::InputColorSpace);
    if (std::ranges::find(sheet.itemsOnPages, space) == sheet.itemsOnPages.end() ||
        !options.indexOfKeyword(u"ICM", Feature::InputColorSpace))
        return;
    for (const BYTE matching : {DMPUB_ICMINTENT, DMPUB_ICMMETHOD}) options.hideById(matching);
}

/// Drivers keep places for media that the device or the user names. Pages know how to fill them; in the tree
/// a place without a name says nothing.
void hideUnnamedMedia(ChangeableItems options) {
    OPTITEM* const media = options.findById(DMPUB_MEDIATYPE);
    for (int i = 0; media && i < optionCount(*media); ++i) {
        OPTPARAM* const option = optionAt(*media, i);
        if (option && isPlaceForMedium(*option)) option->Flags |= OPTPF_HIDE;
    }
}

/// The core judges folds by the document's own paper.
bool canFoldPrintedPaper(const CZVUiContext& sheet) {
    const OptionItems options = sheet.options();
    const OPTITEM* const folds = options.find(Feature::Folding);
    const auto printed = printedPaper(sheet);
    if (!folds || !printed || folds->Sel != 0) return true;
    const TrialChoice paper(options, options.findById(DMPUB_FORMNAME), printed);
    for (int fold = 1; fold < optionCount(*folds); ++fold)
        if (!isMarked(optionAt(*folds, fold))) return true;
    return false;
}
}  // namespace

void disableWithoutUse(CZVUiContext& sheet) {
    const auto enable = [&](Feature feature, bool can) {
        OPTITEM* const item = sheet.options().find(feature);
        if (!item || item->Flags & OPTIF_HIDE || can == !(item->Flags & OPTIF_DISABLED)) return;
        const DWORD disabled = can ? 0 : OPTIF_DISABLED;
        sheet.options().apply(*item, {.set = OPTIF_CHANGED | disabled, .clear = OPTIF_DISABLED & ~disabled});
    };
    for (const Feature margins : kMarginOptions) enable(margins, canChooseMargins(sheet, margins));
    for (const Feature feature : kRollOptions) enable(feature, !takesSheets(sheet));
    enable(Feature::Autorotate, canAutorotate(sheet));
    enable(Feature::Transverse, canTurnByQuarter(sheet));
    enable(Feature::Imprava, !keepsPictures(sheet));
    enable(Feature::EmulatedPrinters, imitatesPrinter(sheet));
    enable(Feature::BorderLessAutoFit, borderlessState(sheet).canFit);
    enable(Feature::Folding, isFinishingFree(sheet, Feature::Folding) && canFoldPrintedPaper(sheet));
}

/// The core's own settings, so that only our pages show them.
static void hideNativeItems(ChangeableItems items) {
    for (const Feature feature : {Feature::TextAsBlack, Feature::TTAsBitmapsSetting, Feature::Smoothing,
                                  Feature::TransparencyInterleave})
        items.hide(feature);
    for (const BYTE id :
         {DMPUB_ICMMETHOD, DMPUB_ICMINTENT, DMPUB_TTOPTION, DMPUB_PAGEORDER, DMPUB_COPIES_COLLATE})
        items.hideById(id);
    // Whatever has no standard meaning is a feature of the printer.
    for (int n = 0; items.hideById(DMPUB_NONE, n);) ++n;
}

void VApplyTreeItemVisibility(CZVUiContext& sheet) {
    if (!sheet.storedSettings() || !sheet.core->pDrvOptItems) return;
    const bool postScript = pdlOf(sheet) == kPostScript;
    for (DWORD i = 0; i < sheet.core->cDrvOptItems; ++i) {
        OPTITEM& item = sheet.core->pDrvOptItems[i];
        const auto keyword = item.Flags & OPTIF_HIDE ? std::nullopt : keywordOf(item);
        const auto feature = keyword ? featureNamed(*keyword) : std::nullopt;
        // The other language's word may mean something of its own.
        if (feature && equalNoCase(*keyword, keywordOf(*feature, postScript)) &&
            contains(kInternal, *feature, postScript))
            sheet.options().apply(item, {.set = OPTIF_HIDE});
    }
    for (const OPTITEM* const item : sheet.itemsOnPages)
        if (!(item->Flags & OPTIF_HIDE)) sheet.options().apply(*item, {.set = OPTIF_HIDE});
    hideWithoutEffect(sheet, postScript);
    hideTwins(sheet, postScript);
    disableWithoutUse(sheet);
    hideUnnamedMedia(sheet.options());
    if (sheet.hidesNativeSettings) hideNativeItems(sheet.options());
}
