// What one use of the user interface knows: the core's parameters of the current call, the working copy of
// the settings, and what the sheet's pages and rules tell each other. The pages edit the working copy; it
// reaches the DEVMODE when the sheet is applied.
#pragma once

#include <array>
#include <span>

#include "frame/czv_ui_common.h"
#include "rules/option_snapshot.h"
#include "rules/ports.h"

class CZVFeatureXml;
class TreeConstraints;
struct MacroScan;

/// Fields of a feature row by row: places of the options to select.
struct PhotoEnhancements {
    int contrast, lighting, sharpness, detail, smoothing, redEyes;
};

/// One entry of the colour page's own lists, which features "ZVHueloom_A_B" describe.
struct HueloomOption {
    int kind = 0;  // 1 a group ("A"), 2 a setting in it ("B"), 3 one of its options
    int offset = -1;
    std::u16string feature, option, text;
    int first = 0, second = 0;
};

class CZVUiContext : public CZVUiCommon {
public:
    PrivateDevmode workingSettings{};
    /// The DEVMODE's own block, as the core hands it over; null outside a call.
    PrivateDevmode* storedSettings() const {
        return block ? static_cast<PrivateDevmode*>(block->pOEMDM) : nullptr;
    }
    OptionItems options() const { return OptionItems(block); }

    // --- the controls of pages, see rules/option_binding.h
    /// item is a standard id, or 0 for the keyword; action one of SyncAction. changed is written by
    /// TestChanged alone, helpIndex by every action (-1 without one). Answers a SyncResult.
    DWORD ISyncOptionControl(BYTE item, const WCHAR* feature, HWND control, BOOL* changed, DWORD mode,
                             int action, BOOL isCheckBox, int previous, int* helpIndex) const;
    /// One entry of a list that its page draws, with the sign of a conflict. FALSE when it can't tell the
    /// option.
    BOOL VDrawOptionListItem(const WCHAR* feature, BYTE item, const DRAWITEMSTRUCT* entry, HWND combo) const;
    static int IGetCustomMediaCategory(const WCHAR* medium);
    int IFindMediaTypeOptionByText(const WCHAR* text) const;

    // --- what the printer is and has: rules/feature_questions.cpp. All answer 0 outside a call of the core,
    // but functions that a driver can only do without (ZVN...) are there unless it says so.
    BOOL BIsPlotvanePrinter() const;  // for wide rolls
    BOOL BIsPlotvaneSimplifiedUI(const PrivateDevmode* settings) const;
    BOOL BHasHueloom() const;
    BOOL BIsWatermarkAvailable() const;
    BOOL BIsBookletAvailable() const;
    BOOL BIsDiffFirstPageAvailable() const;
    BOOL BIsMediaTypeTreeviewPopupInstalled() const;
    BOOL BIsRotate180Available() const;
    BOOL BIsNklPaperSizeTreeview() const;
    BOOL BIsPaperSizeTreeviewPopup() const;
    void VGetNklPaperSizeTreeviewSize(int* first, int* second) const;
    int IGetRecentPaperSizeCount() const;
    int IGetNklMediaTypeTreeviewCount() const;
    BOOL BHasSeveralPaperSources() const;
    BOOL BHasPageExceptions() const;
    BOOL BHasPageExceptionsLowEnd() const;
    static BOOL BIsPrintProofEnabled(HANDLE printer);
    BOOL BIsTransverseSupported() const;
    BOOL BIsMirrorPrintSupported() const;
    BOOL BIsGrayscaleCheckbox() const;
    /// Whether the administrator locked it. The text belongs to the caller; it may be null.
    static BOOL BIsSettingLocked(HANDLE printer, const WCHAR* key, const WCHAR* name, WCHAR** text);
    BOOL BIsMemoryItem(const OPTITEM& item) const;
    int IFindOptionIndexByWindowText(HWND window, const WCHAR* feature) const;

    // Codes of the current options, as the sheet's picture draws them.
    int IGetStapleLocationCode() const;
    int IGetAccessoryOutputBinCode() const;  // -1 for an unknown accessory
    int IGetThriftmodeState() const;         // 1 can't save toner, 2 doesn't, 3 does
    int IGetPunchEdge() const;
    int IGetPunchUnitType() const;  // -1 for an unknown unit
    int IGetFoldCode() const;
    static int IGetScalingMode(BOOL fit, int scalePercent);

    // --- papers: rules/paper_rules.cpp, rules/large_paper.cpp
    BOOL BIsEnvelopeSelected() const;
    BOOL BIsBannerPaperSelected() const;
    BOOL BIsNonStandardBannerName(const WCHAR* paper, const WCHAR* name) const;
    BOOL BIsBorderlessPaperSelected() const;
    /// Also remembers the smaller paper that it is scaled to.
    BOOL BIsLargePaperSelected();
    /// The next smaller papers, to which the selected one can be scaled.
    std::vector<std::u16string> VGetLargePaperNames() const;
    BOOL BIsScaleFromLargePaperInstalled() const;
    void VGetActualCustomRange(int* width, int* length) const;  // thousandths of a millimetre
    BOOL BIsPaperBeyondActualRange(const PaperListCache& lists) const;
    void VSyncPaperSizeWithDeviceList();
    void VUpdateLargePaperSources() const;
    void VUpdateLargePaperSourcesEx() const;  // leaves sources alone that the device doesn't list
    void VUpdateMediaWidthSensor(int mode, const WCHAR* paper) const;
    /// The device's number for an option keyword; the first of the list for an unknown one.
    BOOL BMapMediaTypeName(const WCHAR* medium, const PaperListCache& lists, DWORD* number) const;
    BOOL BMapPaperSourceName(const WCHAR* source, const PaperListCache& lists, DWORD* number) const;
    BOOL BMapPaperSizeName(const WCHAR* paper, const PaperListCache& lists, DWORD* number) const;

    // --- printing on both sides: rules/two_sided.cpp, rules/two_sided_conflicts.cpp, rules/custom_size.cpp
    BOOL BIsDuplexUnitInstalled(BOOL update);
    BOOL BIsManualDuplexAvailable() const;
    int IGetUseAutoDuplexUnit() const;  // 0 can't choose, 1 yes, 2 no
    DWORD BSetDuplexItemFromDevmode(short duplex) const;
    DWORD BSyncDuplexItem();
    void VSetPrintOnBothSidesManually(BOOL on) const;
    void VClearDuplexWithoutDuplexer(PrivateDevmode& settings, const DEVMODEW& publicPart,
                                     PrivateDevmode& copy);
    void VResolveManualDuplexChange();
    static BOOL BFindPaperIdIndex(DWORD medium, const PaperListCache& lists, int* index);
    BOOL BFindSourceOptionIndex(int source, const PaperListCache& lists, int* index) const;
    void VSelectItemOption(BYTE item, int option) const;
    int ICheckCustomSizeDuplexRange() const;  // 0 no custom size, 1 can be printed on both sides, 2 can't
    void VCheckCustomSizeDuplex();
    void VSetStraightPaperPath(BOOL on);

    // --- pages on the sheet: rules/layout_rules.cpp, rules/poster.cpp
    void VReadLayoutSelection();
    void VApplyPagesPerSheetRule(const PaperListCache& lists);
    void VHidePagesPerSheetItem() const;
    void VSetPageOrder(int backToFront) const;
    void VSyncFirstFeatureItem() const;
    void VSyncPageOrderAndOrientation() const;
    BOOL BIsMirrorPrintOn() const;
    /// The place of a PostScript driver's own item for mirrored pages among those without a standard id.
    int IGetMirrorItemIndex() const;
    void VUpdateSendAsBitmapFlag();
    BOOL BResetTransverseForBitmap();
    BOOL BIsPosterPrintingAvailable() const;
    BOOL BGetPosterSelection(int* size) const;
    void VCheckPosterAgainstPaper(const PaperListCache& lists);
    /// A poster and a watermark exclude each other: either the watermark gives way, whose text becomes the
    /// one for none, or the poster, and the button that chooses its tiles is disabled.
    void VTurnOffPosterPrinting(BOOL removeWatermark, const WCHAR* noWatermark, HWND tilesButton);
    int IGetPageTabIndex(const PrivateDevmode* settings, int page) const;  // see rules/page_order.h

    // --- how sheets come out and go in by hand: rules/sheet_path.cpp
    BOOL BIsOutputBinFaceUp();
    int IGetManualFeedOrientation();
    BOOL VApplyManualDuplexDialogItems();
    DWORD VApplyDeviceOutputBinNames() const;

    // --- colour and quality: rules/quality_rules.cpp
    BOOL BClearColorAdjustmentsForMono(BOOL* cleared);
    void BRefreshConstrainedColorItems() const;
    void VSetBppForPrintQualityGroup() const;
    void VSetPhotoEnhancements(const PhotoEnhancements& places) const;
    void VRestoreQualityOptions(const MacroScan& scan) const;
    void VApplyMinimizeMarginPopup();
    void VRunMaximumDetailMacro() const;
    BOOL BIsMediaInGroup(const WCHAR* group) const;
    DWORD VCachePrintQualityOption();
    void BSelectHighQualityOption(const WCHAR* feature) const;

    // --- the document's options as a whole: rules/document_options.cpp
    void VCollectDocumentOptions();
    void VStoreDocumentItemsInSettings();

    // --- the core's trees of options: rules/trees/ (see tree_callbacks.h for their events)
    // While they are built
    BOOL BInitSettingsProductFields();
    BOOL BReadPdlType();
    BOOL BReadJobRetentionConstraints() const;
    void VReadStorageHardware() const;
    void VSaveDocumentOptions();
    /// The record of the help file lives as long as the tree.
    void VAttachItemHelpIndexes(DWORD mode, OIEXT& help) const;
    void VBuildHueloomOptionSets();
    void VApplyDeviceTreeVisibility() const;
    void VStoreCombinedMediaStatus() const;
    // At every event
    void VApplyTreeItemVisibility();
    BOOL BApplyChangeRules() const;
    void VResetQualityFor300Dpi() const;
    void VSwitchGraphicsModeToVector() const;
    void VApplyTextAsBlackRule() const;
    BOOL BForceColorModeForPcl3() const;
    void VResetDryTimeValues() const;
    BOOL BSwitchOffIfDefault(const WCHAR* choice, const WCHAR* value) const;
    /// The feature whose value a switch like "ZVDryTimeOption" lets a person change; null for other items.
    const WCHAR* valueBehind(const OPTITEM& choice) const;
    /// A choice in the tree that the settings keep as well.
    void takeOver(const OPTITEM& chosen);
    BOOL BRestoreSavedDocumentOptions();
    void VShowGrayscale() const;  // the settings' choice, in the tree
    BOOL BApplyDocumentTreeToSettings();
    void VCopyWorkingLayoutToDevmode();
    BOOL BApplyMailboxModesRule() const;

    // --- what the administrator decided: rules/administrator_defaults.cpp
    void VApplyKfgDefaultWatermark() const;
    /// The locks are the states that a scan can find as well.
    void VApplyKfgQualityLocks(const MacroScan& locks) const;

    // --- asking the printer for its setup: rules/auto_configuration.cpp
    BOOL BRunAutoConfiguration() const;
    int BConfigureCartridge() const;  // answers the state of the cartridges
    /// Names of media that people gave at the printer take the free places; answers those that found one.
    std::vector<std::u16string> BAddBidiMediaTypes() const;
    void BSetMediaTypeOptionTexts(std::span<const std::u16string> names) const;

    // --- while the printer is set up: rules/install_time.cpp
    void VGetInstallTimeOption(const WCHAR* feature, WCHAR* option) const;  // 256 characters; empty later
    DWORD BApplyInstallPaperSize() const;
    void VApplyInstallTimeSettings() const;

    // --- what is kept in the printer's data: rules/printer_records.cpp, rules/tray_tables.cpp
    BOOL BStorePaperSizeAlmConstraints() const;
    BOOL BStorePaperSizeDuplexConstraints() const;
    BOOL BStoreMediaTypeDuplexConstraints() const;
    BOOL BStoreCustomDuplexRanges() const;
    BOOL BStoreCustomSizeLimits(HANDLE printer) const;
    BOOL BStoreCustomRange() const;
    static void VWriteNotifyDate(HANDLE printer);
    BOOL BCheckInstallDate(HANDLE printer);
    BOOL BSendHardwareOffJob(HANDLE printer, BOOL send) const;
    BOOL BLoadTrayTable(int kind, BOOL all);
    BOOL BTrayTableChanged();
    BOOL BSelectFreeTrayOptions(OPTITEM& item) const;
    /// After the disk or memory changed: job storage goes on where the printer can have it.
    BOOL BIsJobRetentionTree(BOOL always) const;

    // --- the window around the pages: rules/sheet_window.cpp
    BOOL BShowInstallNotice(HWND page, BOOL isActive) const;
    BOOL BLoadVendorLogo();
    void VAppendVersionToTitle(HWND page) const;

    // --- texts in lists
    static BOOL BStripMarkerPrefix(WCHAR* text);  // "<< "
    static BOOL BHasMarkerPrefix(const WCHAR* text);
    static BOOL BIsStringInList(WCHAR* const* list, DWORD count, const WCHAR* text);

    // What the plug-in object shares with the rules; each may be missing.
    const PaperListCache* papers = nullptr;
    CZVFeatureXml* description = nullptr;
    TreeConstraints* constraints = nullptr;
    RulePorts ports;

    // Selections as they were when the document's options were collected, and when the tree was built.
    OptionSnapshot documentOptions;
    OptionSnapshot savedOptions;

    // What the pages and rules for both sides tell each other
    std::optional<bool> duplexUnit;  // decided once
    bool twoSidedOn = false;
    bool twoSidedReset = false;  // a rule turned it off
    bool manualTwoSidedOn = false;
    bool straightPaperPathOn = false;
    bool bookletPending = false;
    bool largePaperPending = false;
    bool largePaperScaling = false;
    int largePaperNumber = 0;
    int selectedSourceNumber = 0;
    DWORD selectedMediaNumber = 0;
    std::array<std::optional<SourceAndMedia>, 2> fallbackPairs;

    bool servicesOffered = false;        // for the page of services
    bool supportToolsInstalled = false;  // the same in the simplified interface
    bool outputFaceUp = false;
    bool posterOff = false;
    bool marginPopupPending = false;  // the plug-in object wants to ask about the smallest margins
    bool marginPopupShown = false;
    std::u16string printQuality;
    std::vector<LONG> trayOptions[2];
    bool trayOptionsChanged = false;

    // The trees of options
    bool pagesShowFeatures = true;  // else the tree is the only place for them
    bool mediaTypeHidden = false;
    bool posterChosen = false;
    bool marginsChosen = false;
    bool hardwareAutoOffChanged = false;
    LONG marginsOption = 0;  // of "ZVMinimizeMargins"
    std::vector<HueloomOption> hueloomOptions;

    // The pages: the last one in tab order that was shown applies for all.
    int highestActivatedPage = -1;
    bool rightToLeft = false;
    bool versionInTitle = false;

    // What the printer and its driver are
    int pdlType = 0;               // place of the option of "ZVPDLType"; see Pdl
    bool grayscaleOffered = true;  // as far as the pages know; constraints may still forbid it

    Icon warningIcon;             // drawn in lists beside options that conflict
    std::u16string customMedium;  // the whole text, of which the settings keep the beginning

private:
    void hideItemsOfPages(bool simplified, bool postScript);
    /// The driver's feature that stands behind those for layout functions and colour, where it has them.
    OPTITEM* itemBehindColour() const;

    struct PageFacts {
        bool managesColours;
        int grayscaleOff;  // place of the option; -1 without one
    };
    std::optional<PageFacts> pageFacts;
};
