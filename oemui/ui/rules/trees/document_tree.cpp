// The printing preferences' tree: each choice has its consequences in the other items and in the settings.
#include "rules/description/feature_xml.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"
#include "rules/trees/tree_constraints.h"
#include "rules/trees/tree_event.h"

namespace {
constexpr WCHAR kPoster[] = u"ZVPosterPrintingOptionSUI";
constexpr WCHAR kMargins[] = u"ZVMinimizeMargins";

class DocumentTree {
public:
    DocumentTree(CZVUiContext& context, const CPSUICBPARAM& event)
        : context(context), event(event), settings(context.workingSettings), ports(context.ports) {}

    LONG answer();

private:
    OptionItems options() const { return context.options(); }
    OPTITEM* itemOf(const WCHAR* feature) const {
        OPTITEM* item;
        return options().find(feature, item) == kOptionDone ? item : nullptr;
    }
    bool isExchange() const { return ports.exchange && ports.exchange->isSettingsExchange(); }
    bool isConversion() const { return ports.exchange && ports.exchange->isDevmodeConversion(); }

    LONG chosen();
    void runDescription();
    void marginsChanged(const OPTITEM& margins);
    void makeRoomForPoster(bool hadBooklet);
    void runQualityMacros();
    bool showButtons();
    LONG buttonPressed();
    LONG apply();
    LONG reverted();
    LONG activated();
    void left();
    void afterEach();

    CZVUiContext& context;
    const CPSUICBPARAM& event;
    PrivateDevmode& settings;
    const RulePorts& ports;
};

LONG DocumentTree::answer() {
    if (!context.storedSettings() || !context.publicPart) return CPSUICB_ACTION_NONE;
    LONG action = CPSUICB_ACTION_NONE;
    switch (event.Reason) {
        case CPSUICB_REASON_SEL_CHANGED:
            action = chosen();
            break;
        case CPSUICB_REASON_UNDO_CHANGES:
            if (event.pCurItem) context.takeOver(*event.pCurItem);
            break;
        case CPSUICB_REASON_EXTPUSH:
            action = buttonPressed();
            break;
        case CPSUICB_REASON_APPLYNOW:
            action = apply();
            break;
        case CPSUICB_REASON_OPTITEM_SETFOCUS:
            if (!std::exchange(context.versionInTitle, true)) context.VAppendVersionToTitle(event.hDlg);
            context.BShowInstallNotice(event.hDlg, FALSE);
            break;
        case CPSUICB_REASON_ITEMS_REVERTED:
            action = reverted();
            break;
        case CPSUICB_REASON_SETACTIVE:
            action = activated();
            break;
        case CPSUICB_REASON_KILLACTIVE:
            left();
            break;
        default:
            break;
    }
    afterEach();
    return action;
}

// --- a choice

LONG DocumentTree::chosen() {
    const OPTITEM* const item = event.pCurItem;
    if (!item) return CPSUICB_ACTION_NONE;
    const bool hadBooklet = settings.booklet != 0;
    context.takeOver(*item);
    runDescription();
    context.BApplyChangeRules();
    if (pdlOf(context) == kPcl6) context.VApplyTextAsBlackRule();
    if (isFeature(item, kMargins)) marginsChanged(*item);

    int size;
    context.posterChosen = context.BGetPosterSelection(&size);
    if (item->DMPubID == DMPUB_FORMNAME) context.BSyncDuplexItem();
    OPTITEM* order;
    if (context.BIsBannerPaperSelected() && options().findById(DMPUB_PAGEORDER, 0, order) == kOptionDone &&
        order->Sel != 1)
        context.BApplyInstallPaperSize();
    if (context.BIsPosterPrintingAvailable()) makeRoomForPoster(hadBooklet);
    if (isFeature(item, u"ZVSendJobAsBitmap")) context.BResetTransverseForBitmap();
    showButtons();
    context.VResetDryTimeValues();
    runQualityMacros();
    context.VUpdateSendAsBitmapFlag();
    return CPSUICB_ACTION_OPTIF_CHANGED;
}

/// What the printer's description says about the choice. A person who is asked and declines gets the earlier
/// option back.
void DocumentTree::runDescription() {
    OPTITEM& item = *event.pCurItem;
    const auto feature = keywordOf(item);
    if (!feature || !context.description || !context.description->isLoaded()) return;
    if (context.constraints && !context.constraints->accept(*feature, event.hDlg)) {
        options().apply(item, {.select = event.OldSel, .unmarked = event.OldSel});
        context.takeOver(item);
        return;
    }
    context.description->BRunNodeMacros(*feature, context.block);
}

void DocumentTree::marginsChanged(const OPTITEM& margins) {
    if (margins.Sel == 1) context.VApplyMinimizeMarginPopup();
    context.marginsChosen = margins.Sel == 1;
    context.marginsOption = margins.Sel;
    if (margins.Sel != 1 || !context.BIsBorderlessPaperSelected()) return;
    context.BApplyInstallPaperSize();
    settings.fitToPaper = settings.scaleToFit = 0;
}

/// A poster leaves no room for two sides, booklets, several pages or the smallest margins.
void DocumentTree::makeRoomForPoster(bool hadBooklet) {
    if (const auto on = options().option(u"ZVPosterPrinting"); on && equalNoCase(*on, u"TRUE"))
        context.VSetPageOrder(0);
    const OPTITEM* const poster = itemOf(kPoster);
    if (!poster || poster->Sel == 0) return;
    settings.duplex = DMDUP_SIMPLEX;
    if (hadBooklet) settings.booklet = 0;
    if (context.papers && !context.BIsPaperBeyondActualRange(*context.papers)) settings.scaleToFit = 0;
    context.BSetDuplexItemFromDevmode(DMDUP_SIMPLEX);
    options().select(u"ZVUseAutoDuplexUnit", 0, kDocumentSheet);
    context.BSyncDuplexItem();
    context.VSetPageOrder(0);
    if (context.BIsBorderlessPaperSelected()) context.BApplyInstallPaperSize();
    settings.pagesPerSheetCode = 1;
    settings.fitToPaper = 0;
    options().selectById(DMPUB_NUP, 0, 0);
    options().select(kMargins, 0, kDocumentSheet);
}

void DocumentTree::runQualityMacros() {
    if (!exists(options(), u"ZVReducedResolution")) return;
    if (!exists(options(), u"ZVOptimizeFor"))
        context.VRunMaximumDetailMacro();
    else if (context.description && context.description->isLoaded())
        context.description->BRunMacro(u"macro_ZVOptimizeFor", context.block);
}

// --- buttons beside items

/// Only an item that is switched on has something to adjust.
bool DocumentTree::showButtons() {
    bool changed = false;
    for (const WCHAR* const feature :
         {u"ZVDryTimeOption", u"ZVInkVolumeOption", u"ZVOverSprayOption", kPoster}) {
        OPTITEM* const item = itemOf(feature);
        if (!item || !(item->Flags & OPTIF_EXT_IS_EXTPUSH)) continue;
        const bool on = feature == kPoster ? item->Sel != 0 : item->Sel == 1;
        if (on != ((item->Flags & OPTIF_EXT_HIDE) != 0)) continue;
        item->Flags = (item->Flags ^ OPTIF_EXT_HIDE) | OPTIF_CHANGED;
        changed = true;
    }
    return changed;
}

LONG DocumentTree::buttonPressed() {
    if (!event.pCurItem || !ports.dialogs) return CPSUICB_ACTION_NONE;
    if (isFeature(event.pCurItem, kPoster)) {
        ports.dialogs->chooseTiles(event.hDlg, *context.block);
        return CPSUICB_ACTION_NONE;
    }
    const auto feature = keywordOf(*event.pCurItem);
    const WCHAR* const value = context.valueBehind(*event.pCurItem);
    if (!value) return CPSUICB_ACTION_NONE;
    ports.dialogs->adjust(event.hDlg, *context.block, value);
    if (!context.BSwitchOffIfDefault(feature->c_str(), value)) return CPSUICB_ACTION_NONE;
    showButtons();
    return CPSUICB_ACTION_OPTIF_CHANGED;
}

// --- the page as a whole

LONG DocumentTree::apply() {
    LONG action = CPSUICB_ACTION_NONE;
    context.VUpdateSendAsBitmapFlag();
    if (context.BIsPosterPrintingAvailable())
        std::copy(std::begin(settings.posterTiles), std::end(settings.posterTiles),
                  context.storedSettings()->posterTiles);
    if (!isExchange() || isConversion()) action = context.BApplyDocumentTreeToSettings();
    if (context.highestActivatedPage == -1 || isConversion()) {
        if (ports.exchange) ports.exchange->exportSettings(u"Printing/");
        if (ports.shortcuts) ports.shortcuts->storeName();
    }
    if (pdlOf(context) == kPcl6) context.VApplyTextAsBlackRule();
    context.BLoadTrayTable(1, FALSE);
    return action;
}

LONG DocumentTree::reverted() {
    const bool changed = context.BRestoreSavedDocumentOptions();
    const bool buttons = showButtons();
    context.VResetDryTimeValues();
    return changed || buttons ? CPSUICB_ACTION_OPTIF_CHANGED : CPSUICB_ACTION_NONE;
}

LONG DocumentTree::activated() {
    context.BApplyChangeRules();
    context.VShowGrayscale();
    if (OPTITEM * colour; options().findById(DMPUB_COLOR, 0, colour) == kOptionDone)
        context.savedOptions.note(u"ColorMode", colour->Sel);
    if (context.description && context.description->isLoaded())
        context.description->scan.mediaType = options().option(u"MediaType").value_or(std::u16string());
    context.BShowInstallNotice(event.hDlg, TRUE);
    if (pdlOf(context) == kPcl6) context.VApplyTextAsBlackRule();
    showButtons();
    const bool poster = context.BIsPosterPrintingAvailable();
    if (poster && options().option(u"ZVPosterPrinting") == u"TRUE") context.VSetPageOrder(0);
    if (const OPTITEM* const size = itemOf(kPoster); size && size->Sel != 0) {
        context.VSetPageOrder(0);
        options().select(kMargins, 0, kDocumentSheet);
    }
    return CPSUICB_ACTION_OPTIF_CHANGED;
}

void DocumentTree::left() {
    context.VSyncPaperSizeWithDeviceList();
    if (!isExchange() && context.papers) context.VApplyPagesPerSheetRule(*context.papers);
    context.storedSettings()->startPage = -1;
    if (ports.shortcuts) ports.shortcuts->deselectIfChanged();
}

/// Also after events that mean nothing else here: the core may have shown items again.
void DocumentTree::afterEach() {
    constexpr int kOwnedByThePages[] = {1504, 1503};
    for (const int control : kOwnedByThePages)
        if (const HWND window = GetDlgItem(event.hDlg, control)) DestroyWindow(window);
    for (const int button : {IDOK, IDCANCEL})
        if (const HWND window = GetDlgItem(event.hDlg, button)) {
            EnableWindow(window, FALSE);
            ShowWindow(window, SW_HIDE);
        }
    context.VApplyTreeItemVisibility();
    if (pdlOf(context) == kPcl3) {
        context.BForceColorModeForPcl3();
        context.VSetBppForPrintQualityGroup();
    }
    if (context.constraints) context.constraints->showTips(event.pCurItem, event.hDlg);
}
}  // namespace

LONG APIENTRY DocTreeCallback(CPSUICBPARAM* event, OEMCUIPPARAM* block) {
    return answerTreeEvent<DocumentTree>(event, block);
}
