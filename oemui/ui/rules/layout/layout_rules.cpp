// The driver's items, the plug-in's own ones and the settings say the same.
#include "rules/layout/layout_rules.h"

#include <algorithm>

#include "options/feature_tests.h"
#include "printer/printer_facts.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/large_paper.h"
#include "rules/paper/paper_rules.h"
#include "settings/settings_codes.h"

namespace {
bool isSentAsBitmap(const OptionItems& options) {
    const auto mode = options.option(Feature::SendJobAsBitmap);
    return mode && equalNoCase(*mode, u"VelteMode24bpp");
}
}  // namespace

// Takes the choice over from the driver's item at place 2 among those without a standard id. A
// missing item, or a selection outside 0 to 3, leaves the setting as it was.
void VReadLayoutSelection(CZVUiContext& sheet) {
    constexpr int kPlace = 2;
    const OPTITEM* const item = sheet.options().findById(DMPUB_NONE, kPlace);
    if (item && item->Sel >= 0 && item->Sel <= 3) sheet.workingSettings.thirdOwnOption = item->Sel;
}

// A booklet on PostScript with `manualTwoSided` at 1 gives place 0. With `manualTwoSided` at 0 the
// same booklet gets the place that `pagesPerSheetItem` finds.
int pagesPerSheetOption(const CZVUiContext& sheet) {
    const PrivateDevmode& settings = sheet.workingSettings;
    // A PostScript driver that makes booklets by itself doesn't wait for the paper to be turned.
    const bool byHand = pdlOf(sheet) == kPostScript && settings.manualTwoSided == 1;
    return settings.booklet && byHand ? 0 : pagesPerSheetItem(settings);
}

void VApplyPagesPerSheetRule(CZVUiContext& sheet) {
    if (!sheet.core || !sheet.core->poemuiobj || !sheet.core->pPublicDM || !sheet.storedSettings()) return;
    PrivateDevmode& settings = sheet.workingSettings;
    // This has to come before the place is worked out, as `pagesPerSheetOption` reads the code. A
    // booklet keeps its code even on paper that is too large.
    if (!settings.booklet && isPaperTooLarge(sheet)) settings.pagesPerSheetCode = 1;
    const int index = pagesPerSheetOption(sheet);
    sheet.options().selectById(DMPUB_NUP, index);
    if (index == kBookletIndex) BSyncDuplexItem(sheet);
}

// The value 1 means back to front; anything else gives 0. The plug-in's own item is written
// directly, so it is flagged as changed here, while the driver's goes through `apply`.
void VSetPageOrder(CZVUiContext& sheet, int backToFront) {
    const LONG order = backToFront == 1;
    if (OPTITEM* const own = sheet.options().findPluginItem(kOwnPageOrder)) {
        own->Sel = order;
        own->Flags |= OPTIF_CHANGED;
    }
    if (OPTITEM* const driver = sheet.options().findById(DMPUB_PAGEORDER))
        sheet.options().apply(*driver, {.select = order, .previous = order});
}

// Both sides give order 1 and one side gives 0, so an order chosen earlier is overwritten. Other
// printers keep theirs.
void orderPagesForSides(CZVUiContext& sheet) {
    // Ink printers lay their sheets down face up.
    if (pdlOf(sheet) == kPcl3 && exists(sheet.options(), Feature::OutputOrderReverse))
        VSetPageOrder(sheet, sheet.workingSettings.duplex != DMDUP_SIMPLEX);
}

// The copying goes one way, from the plug-in's items to the driver's. A pair with one half missing
// is passed over.
void VSyncPageOrderAndOrientation(CZVUiContext& sheet) {
    struct Pair {
        BYTE driver, own;
    };
    for (const Pair& pair :
         {Pair{DMPUB_PAGEORDER, kOwnPageOrder}, Pair{DMPUB_ORIENTATION, kOwnOrientation}}) {
        OPTITEM* const driver = sheet.options().findById(pair.driver);
        const OPTITEM* const own = sheet.options().findPluginItem(pair.own);
        if (driver && own && driver->Sel != own->Sel)
            sheet.options().apply(*driver, {.select = own->Sel, .previous = own->Sel});
    }
}

// The settings take the new value before the rules at the end run: `settleQuarterTurn` asks
// `canTurnByQuarter`, which reads the orientation from there. Landscape is place 1 in both items,
// portrait place 0.
void setOrientation(CZVUiContext& sheet, short orientation) {
    const LONG lying = orientation == DMORIENT_LANDSCAPE;
    sheet.workingSettings.orientation = orientation;
    sheet.options().selectById(DMPUB_ORIENTATION, lying);
    // PostScript printers are told in words of their own.
    sheet.options().select(Feature::Orientation,
                           lying ? u"ZVOrientationLandscape" : u"ZVOrientationPortrait");
    if (OPTITEM* const own = sheet.options().findPluginItem(kOwnOrientation)) {
        own->Sel = lying;
        own->Flags |= OPTIF_CHANGED;
    }
    settleBinding(sheet);
    settleQuarterTurn(sheet);
    // Staples may not go with the new way.
    runMacro(sheet, u"macro_StaplingConstraints");
}

void switchOrientation(CZVUiContext& sheet) {
    const bool stands = sheet.workingSettings.orientation == DMORIENT_PORTRAIT;
    setOrientation(sheet, stands ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT);
}

// The driver's first feature of its own switches the layout functions on. What needs them takes the choice
// away.
void VSyncFirstFeatureItem(CZVUiContext& sheet) {
    OPTITEM* const functions = sheet.options().findById(DMPUB_NONE);
    if (!sheet.storedSettings() || !functions) return;
    const OPTITEM* const order = sheet.options().findById(DMPUB_PAGEORDER);
    // One of three is enough: order 1, a pages-per-sheet code other than 1, or a booklet. A
    // missing page order item doesn't count.
    const bool needed = (order && order->Sel == 1) || sheet.workingSettings.pagesPerSheetCode != 1 ||
                        sheet.workingSettings.booklet != 0;
    constexpr DWORD kTold = OPTIF_CHANGED | OPTIF_CALLBACK;
    // With code 2 the item goes to option 0 and is disabled. Back at code 1, with no other need,
    // the flag is cleared. An item that wasn't disabled is left alone, so a person's choice there
    // survives.
    if (needed)
        sheet.options().apply(*functions, {.select = 0, .set = kTold | OPTIF_DISABLED});
    else if (functions->Flags & OPTIF_DISABLED)
        sheet.options().apply(*functions, {.select = 0, .set = kTold, .clear = OPTIF_DISABLED});
}

// --- mirrored pages

int IGetMirrorItemIndex(const CZVUiContext& sheet) {
    return sheet.core && keepsPages(sheet.core->hPrinter) ? 6 : 5;
}

/// The core's own, where the driver has no feature for it. "On" is its first option.
static OPTITEM* coresMirrorItem(const CZVUiContext& sheet) {
    return sheet.options().findById(DMPUB_NONE, IGetMirrorItemIndex(sheet));
}

// The driver's feature decides wherever it exists. Without it the core's item is asked, and just
// for PostScript; a missing item means off.
bool BIsMirrorPrintOn(const CZVUiContext& sheet) {
    if (!sheet.storedSettings()) return false;
    if (exists(sheet.options(), Feature::MirrorPrint)) return isOn(sheet.options(), Feature::MirrorPrint);
    if (pdlOf(sheet) != kPostScript) return false;
    const OPTITEM* const item = coresMirrorItem(sheet);
    return item && item->Sel == 0;
}

bool isMirroringOffered(const CZVUiContext& sheet) {
    return (pdlOf(sheet) == kPostScript || BIsMirrorPrintSupported(sheet)) &&
           !exists(sheet.options(), Feature::SimplifiedUI);
}

// The setting is written in any case. If the feature takes the choice, the core's item isn't
// touched. Otherwise that item changes when it differs: switching on at selection 1 applies 0.
void mirrorPages(CZVUiContext& sheet, bool on) {
    sheet.workingSettings.mirror = on;
    if (sheet.options().select(Feature::MirrorPrint, on ? u"TRUE" : u"FALSE")) return;
    if (OPTITEM* const item = coresMirrorItem(sheet); item && (item->Sel == 0) != on)
        sheet.options().apply(*item, {.select = on ? 0 : 1});
}

// --- rolls and sheets

bool takesSheets(const CZVUiContext& sheet) {
    const auto source = sheet.options().option(Feature::InputBin);
    return (source && equalNoCase(*source, u"Sheet")) || hasNoRolls(sheet.options());
}

// The three options are reset for sheets alone, but both steps after that run for rolls as well.
// `syncAutorotation` must be first, because it writes the `autoRotate` that `canTurnByQuarter`
// reads.
void settleRollOptions(CZVUiContext& sheet) {
    if (takesSheets(sheet))
        for (const Feature feature :
             {Feature::SaveRollPaper, Feature::DisableAutoCutter, Feature::RemoveMarginsBetweenPages})
            sheet.options().select(feature, 0);
    syncAutorotation(sheet);
    settleQuarterTurn(sheet);
}

// --- jobs sent as pictures

void VUpdateSendAsBitmapFlag(CZVUiContext& sheet) {
    if (!sheet.storedSettings() || !exists(sheet.options(), Feature::SendJobAsBitmap)) return;
    sheet.workingSettings.sentAsBitmap = sheet.storedSettings()->sentAsBitmap =
        isSentAsBitmap(sheet.options());
}

// True tells the caller that the rule applied, even where the item stood at 0 already.
bool BResetTransverseForBitmap(CZVUiContext& sheet) {
    const OPTITEM* const transverse = sheet.options().find(Feature::Transverse);
    if (!sheet.storedSettings() || !transverse || !isSentAsBitmap(sheet.options()) ||
        sheet.workingSettings.spoolingMode == kAllLayoutFunctions)
        return false;
    sheet.options().select(Feature::Transverse, 0);
    sheet.workingSettings.rotate90 = 0;
    return true;
}

bool canTurnByQuarter(const CZVUiContext& sheet) {
    constexpr DWORD kProgramTurnsPages = 0x100;
    constexpr double kTenthsPerInch = 254;
    const PrivateDevmode& settings = sheet.workingSettings;
    if (settings.applicationFlags & kProgramTurnsPages) return false;
    if (isSentAsBitmap(sheet.options()) && settings.spoolingMode != kAllLayoutFunctions) return false;
    if (!BIsPlotvanePrinter(sheet)) return true;
    if (takesSheets(sheet)) return false;
    // PostScript is answered before autorotation and the roll's width are looked at, but after
    // sheets have been refused.
    if (pdlOf(sheet) == kPostScript) return true;
    if (settings.autoRotate || settings.rollValue == 1) return false;
    const auto roll = sheet.ports.rolls ? sheet.ports.rolls->loaded() : std::nullopt;
    const SIZE paper = documentSize(sheet);
    // Paper is in tenths of a millimetre, the roll's width in inches. A roll of 24 gives 6096, so
    // landscape paper of 5940 by 8410 is refused for its longer side. Portrait passes, and so does
    // a roll that isn't known.
    return !roll || settings.orientation != DMORIENT_LANDSCAPE ||
           std::max(paper.cx, paper.cy) <= roll->width * kTenthsPerInch;
}

// This takes a turn away but never sets one. Item and setting are cleared together to stay in
// step.
void settleQuarterTurn(CZVUiContext& sheet) {
    if (canTurnByQuarter(sheet)) return;
    sheet.options().select(Feature::Transverse, 0);
    sheet.workingSettings.rotate90 = 0;
}

bool canAutorotate(const CZVUiContext& sheet) {
    const bool isWhole =
        isSentAsBitmap(sheet.options()) && sheet.workingSettings.spoolingMode != kAllLayoutFunctions;
    // Without a port for rolls the width counts as known.
    const bool hasWidth = !sheet.ports.rolls || sheet.ports.rolls->isAnyWidthKnown();
    return !isWhole && hasWidth && !takesSheets(sheet);
}

// The item is read back after the reset, so the setting follows what it shows then; place 1 is on.
void syncAutorotation(CZVUiContext& sheet) {
    if (!canAutorotate(sheet)) sheet.options().select(Feature::Autorotate, 0);
    sheet.workingSettings.autoRotate = sheet.options().selectedIndex(Feature::Autorotate) == 1;
}
