// How pages come onto the sheets: how many, in which order, which way round. The driver's items, the
// plug-in's own ones and the settings say the same.
#include "frame/czv_ui_context.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"
#include "rules/printer_facts.h"

namespace {
constexpr BYTE kOwnOrientation = 103;
constexpr BYTE kOwnPageOrder = 104;
// Place of the booklet among the options of the DMPUB_NUP item.
constexpr int kBookletIndex = 6;
// A printer without this feature counts as not sending bitmaps.
bool isSentAsBitmap(const OptionItems& options) {
    const auto mode = options.option(u"ZVSendJobAsBitmap");
    return mode && equalNoCase(*mode, u"VelteMode24bpp");
}
}  // namespace

// Takes the selection from the driver's third item without a standard id, counted from 0. A
// missing item or a selection outside 0 to 3 leaves general2 as it was.
void CZVUiContext::VReadLayoutSelection() {
    constexpr int kPlace = 2;
    OPTITEM* item;
    if (options().findById(DMPUB_NONE, kPlace, item) == kOptionDone && item->Sel >= 0 && item->Sel <= 3)
        workingSettings.general2 = item->Sel;
}

// Brings the DMPUB_NUP item in line with the working settings. A booklet overrides the number of
// pages per sheet, but pagesPerSheetCode itself is kept then. Paper beyond the range is tested for
// sheets that aren't booklets.
void CZVUiContext::VApplyPagesPerSheetRule(const PaperListCache& lists) {
    if (!block || !block->poemuiobj || !block->pPublicDM || !storedSettings()) return;
    PrivateDevmode& settings = workingSettings;
    int index = IPagesPerSheetToIndex(settings.pagesPerSheetCode);
    if (settings.booklet) {
        // A PostScript booklet that is turned by hand selects option 0 instead of the driver's
        // booklet; with manualTwoSided at 0 the same booklet selects 6.
        const bool byHand = pdlOf(*this) == kPostScript && settings.manualTwoSided == 1;
        index = byHand ? 0 : kBookletIndex;
    } else if (index != 0 && BIsPaperBeyondActualRange(lists)) {
        // The setting goes back together with the index; otherwise the next call would start from
        // the old number again.
        settings.pagesPerSheetCode = 1;
        index = 0;
    }
    options().selectById(DMPUB_NUP, 0, index);
    // A booklet by hand has index 0 here, so it doesn't touch the duplex item.
    if (index == kBookletIndex) BSyncDuplexItem();
    VHidePagesPerSheetItem();
}

void CZVUiContext::VHidePagesPerSheetItem() const {
    OPTITEM* item;
    if (pagesShowFeatures && options().findById(DMPUB_NUP, 0, item) == kOptionDone) item->Flags = OPTIF_HIDE;
}

void CZVUiContext::VSetPageOrder(int backToFront) const {
    // Exactly 1 means back to front; other values, such as 2 or -1, give 0. Both items get the
    // same order, so that VSyncPageOrderAndOrientation() finds nothing to correct.
    const LONG order = backToFront == 1;
    OPTITEM *own, *driver;
    if (options().findPluginItem(kOwnPageOrder, own) == kOptionDone) {
        own->Sel = order;
        own->Flags |= OPTIF_CHANGED;
    }
    if (options().findById(DMPUB_PAGEORDER, 0, driver) == kOptionDone)
        options().apply(*driver, {.select = order, .previous = order});
}

// The plug-in's own items win: with 1 in the own item and 0 in the driver's, the driver's becomes
// 1. Pairs that agree, or that lack one of the two, aren't touched.
void CZVUiContext::VSyncPageOrderAndOrientation() const {
    struct Pair {
        BYTE driver, own;
    };
    for (const Pair& pair :
         {Pair{DMPUB_PAGEORDER, kOwnPageOrder}, Pair{DMPUB_ORIENTATION, kOwnOrientation}}) {
        OPTITEM *driver, *own;
        if (options().findById(pair.driver, 0, driver) == kOptionDone &&
            options().findPluginItem(pair.own, own) == kOptionDone && driver->Sel != own->Sel)
            options().apply(*driver, {.select = own->Sel, .previous = own->Sel});
    }
}

// The driver's first feature of its own switches the layout functions on. What needs them takes the choice
// away.
void CZVUiContext::VSyncFirstFeatureItem() const {
    // The result of the search for the page order isn't looked at, so order has to start as null
    // to show that the item is missing.
    OPTITEM *functions, *order = nullptr;
    if (!storedSettings() || options().findById(DMPUB_NONE, 0, functions) != kOptionDone) return;
    options().findById(DMPUB_PAGEORDER, 0, order);
    // One reason is enough. Going from 2 pages per sheet back to 1 frees the item again if the
    // order is 0 and no booklet is set; option 0 stays selected. An item that isn't disabled keeps
    // what a person selected.
    const bool needed =
        (order && order->Sel == 1) || workingSettings.pagesPerSheetCode != 1 || workingSettings.booklet != 0;
    constexpr DWORD kTold = OPTIF_CHANGED | OPTIF_CALLBACK;
    if (needed)
        options().apply(*functions, {.select = 0, .set = kTold | OPTIF_DISABLED});
    else if (functions->Flags & OPTIF_DISABLED)
        options().apply(*functions, {.select = 0, .set = kTold, .clear = OPTIF_DISABLED});
}

// --- mirrored pages

int CZVUiContext::IGetMirrorItemIndex() const {
    // Counts among the driver's items without a standard id, for the PostScript case in
    // BIsMirrorPrintOn().
    return block && keepsPages(block->hPrinter) ? 6 : 5;
}

BOOL CZVUiContext::BIsMirrorPrintOn() const {
    OPTITEM* item = nullptr;
    if (!storedSettings()) return FALSE;
    if (BIsMirrorPrintSupported())
        options().find(u"ZVMirrorPrint", item);
    else if (pdlOf(*this) == kPostScript)
        options().findById(DMPUB_NONE, IGetMirrorItemIndex(), item);
    // Option 0 is the one that means mirrored. A printer where neither search finds an item gives
    // FALSE.
    return item && item->Sel == 0;
}

// --- jobs sent as pictures

void CZVUiContext::VUpdateSendAsBitmapFlag() {
    if (!storedSettings() || !exists(options(), u"ZVSendJobAsBitmap")) return;
    // Working and stored settings change together, so that a reader of either sees the same
    // answer.
    workingSettings.sentAsBitmap = storedSettings()->sentAsBitmap = isSentAsBitmap(options());
}

// TRUE says that the conditions held and the reset was carried out, not that the value was
// different before. With all layout functions on, the choice is kept even for a bitmap.
BOOL CZVUiContext::BResetTransverseForBitmap() {
    OPTITEM* transverse;
    if (!storedSettings() || options().find(u"ZVTransverse", transverse) != kOptionDone ||
        !isSentAsBitmap(options()) || workingSettings.spoolingMode == kAllLayoutFunctions)
        return FALSE;
    options().select(u"ZVTransverse", 0, kDocumentSheet);
    workingSettings.rotate90 = 0;
    return TRUE;
}
