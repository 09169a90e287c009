// The printing preferences' tree: each choice has its consequences in the other items and in the settings.
#include <algorithm>

#include "options/feature_tests.h"
#include "options/trial_choice.h"
#include "rules/colour/colour_choice.h"
#include "rules/colour/colour_matching.h"
#include "rules/description/constraints.h"
#include "rules/description/feature_xml.h"
#include "rules/document_options.h"
#include "rules/earlier_choices.h"
#include "rules/excludable_options.h"
#include "rules/excluded.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/margin_options.h"
#include "rules/layout/orientation.h"
#include "rules/layout/page_order.h"
#include "rules/layout/pages_per_sheet.h"
#include "rules/layout/poster.h"
#include "rules/layout/sent_as_pictures.h"
#include "rules/layout/two_sided.h"
#include "rules/layout/two_sided_choice.h"
#include "rules/paper/paper_choice.h"
#include "rules/paper/paper_restrictions.h"
#include "rules/paper/paper_rules.h"
#include "rules/quality/custom_quality.h"
#include "rules/quality/photo_settings.h"
#include "rules/sheet_window.h"
#include "rules/trees/layout_items.h"
#include "rules/trees/tree_event.h"
#include "rules/trees/tree_rules.h"
#include "rules/trees/value_sign.h"

namespace {
constexpr Feature kPoster = Feature::PosterPrintingOptionSUI;

// Holds only references, so whatever must outlast one event belongs in the sheet: the put-off
// choices, the saved settings, the mark that the title has its version. `settings` is the sheet's
// working copy itself, and writing to it changes the sheet.
class DocumentTree {
public:
    DocumentTree(CZVUiContext& sheet, const CPSUICBPARAM& event)
        : sheet(sheet), event(event), settings(sheet.workingSettings), ports(sheet.ports) {}

    LONG answer();

private:
    ChangeableItems options() { return sheet.options(); }
    // A settings exchange and a DEVMODE conversion are asked separately because `apply` treats a
    // conversion like an ordinary sheet even when both are true.
    bool isExchange() const { return ports.exchange && ports.exchange->isSettingsExchange(); }
    bool isConversion() const { return ports.exchange && ports.exchange->isDevmodeConversion(); }

    LONG chosen();
    bool take(OPTITEM& item);
    std::pair<std::set<LayoutChoice>, ExcludableOptions> choicesBefore(OPTITEM& item) const;
    bool acceptsConstraints() const;
    void followLayout(const OPTITEM& item);
    void settleColour(const OPTITEM& item);
    bool showButtons();
    LONG buttonPressed();
    LONG apply();
    void undone();
    LONG reverted();
    LONG activated();
    void left();
    void afterEach();

    CZVUiContext& sheet;
    const CPSUICBPARAM& event;
    PrivateDevmode& settings;
    const RulePorts& ports;
};

LONG DocumentTree::answer() {
    // This return also skips `afterEach`. The methods below rely on the test and use the stored
    // settings without asking again.
    if (!sheet.storedSettings() || !sheet.publicPart) return CPSUICB_ACTION_NONE;
    LONG action = CPSUICB_ACTION_NONE;
    switch (event.Reason) {
        case CPSUICB_REASON_SEL_CHANGED:
            action = chosen();
            break;
        case CPSUICB_REASON_UNDO_CHANGES:
            // Also when the sheet settled a conflict and stays open.
            if (event.pCurItem) takeOver(sheet, *event.pCurItem);
            if (isFeature(event.pCurItem, Feature::PrintQuality)) bringQualityGroup(sheet);
            if (event.pCurItem && event.pCurItem->DMPubID == DMPUB_DUPLEX) orderPagesForSides(sheet);
            undone();
            break;
        case CPSUICB_REASON_EXTPUSH:
            action = buttonPressed();
            break;
        case CPSUICB_REASON_APPLYNOW:
            action = apply();
            break;
        case CPSUICB_REASON_OPTITEM_SETFOCUS:
            BShowInstallNotice(sheet, event.hDlg, FALSE);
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
    OPTITEM* const item = event.pCurItem;
    if (!item) return CPSUICB_ACTION_NONE;
    // The old selection is noted before a rule runs, since the item itself already holds the new
    // one. If `take` refuses, the locks aren't asked about any more; either refusal puts the
    // earlier choices back.
    EarlierChoices before(sheet);
    before.note(*item, event.OldSel);
    if (!take(*item) || !before.areLocksKept(event.hDlg)) before.putBack();
    showButtons();
    // Also after a refusal, because items that were put back have changed for the core as well.
    return CPSUICB_ACTION_OPTIF_CHANGED;
}

// A sheet without constraints accepts everything.
bool DocumentTree::acceptsConstraints() const {
    return !sheet.constraints || sheet.constraints->accept(event.hDlg);
}

/// False when the person doesn't want what follows from the choice.
bool DocumentTree::take(OPTITEM& item) {
    // Both lists must be made before anything else moves, as they show what was possible under the
    // old selection. The last two rules of this method get them to settle what the choice has
    // changed.
    const auto [layout, others] = choicesBefore(item);
    // Asked before the settings are touched, so a refusal here leaves them as they were.
    if (!acceptsConstraints()) return false;
    // The next steps depend on this one: `followLayout` reads the booklet flag, the pages per
    // sheet and the page order that it has just set. Turned round, they would act on the previous
    // choice.
    takeOver(sheet, item);
    followLayout(item);
    settleColour(item);
    if (const auto feature = keywordOf(item)) runNodeMacros(sheet, *feature);
    if (item.DMPubID == DMPUB_MEDIATYPE) settleAskedSource(sheet);
    if (isFeature(&item, Feature::PrintQuality)) applySingleQuality(sheet);
    // Must precede BApplyChangeRules, whose PostScript rule tests the value that is read here.
    // Afterwards it would judge by the selection before this one.
    if (pdlOf(sheet) == kPostScript) VReadLayoutSelection(sheet);
    BApplyChangeRules(sheet);
    if (pdlOf(sheet) == kPcl6) VApplyTextAsBlackRule(sheet);
    for (const Feature margins : kMarginOptions)
        if (isFeature(&item, margins)) settleMarginChoice(sheet, margins);
    VResetDryTimeValues(sheet);
    if (exists(options(), Feature::ReducedResolution)) followDetail(sheet);
    VUpdateSendAsBitmapFlag(sheet);
    settleLayout(sheet, layout);
    settleExcluded(sheet, others, &item);
    // What these rules chose has consequences, too.
    return acceptsConstraints();
}

/// The core has the choice already, the settings don't.
std::pair<std::set<LayoutChoice>, ExcludableOptions> DocumentTree::choicesBefore(OPTITEM& item) const {
    // `earlier` isn't used by name; it works by being alive while both lists are built, so that
    // they see the item with its old selection. Both are complete before it goes out of scope.
    const TrialChoice earlier(sheet.options(), &item, event.OldSel);
    return {layoutChoices(sheet), excludableOptions(sheet)};
}

/// What follows from a choice about the layout.
void DocumentTree::followLayout(const OPTITEM& item) {
    // Items with a public identifier are told apart here, the rest by their keyword below. The
    // rules called return nothing; `return` merely ends the search at the first match.
    switch (item.DMPubID) {
        case DMPUB_DUPLEX:
            return settleBothSides(sheet);
        case DMPUB_ORIENTATION:
        case kOwnOrientation:
            return settleBinding(sheet);
        case DMPUB_PAGEORDER:
        case kOwnPageOrder:
            forgetExcluded(sheet, Feature::PageOrder);
            // Banners end with their first page.
            if (!settings.pageOrder && BIsBannerPaperSelected(sheet)) useInstallPaper(sheet);
            return;
        case DMPUB_NUP:
            // `takeOver` has set the flag already, so the settings decide between the two and not
            // the item's index.
            return settings.booklet ? chooseBooklet(sheet, settings.booklet)
                                    : choosePagesPerSheet(sheet, settings.pagesPerSheetCode);
        case DMPUB_FORMNAME:
            VReplaceBlackOnlyGrayscale(sheet);
            VApplyPaperSizeRestrictions(sheet);
            return BSyncDuplexItem(sheet);
        default:
            break;
    }
    if (isFeature(&item, Feature::PrintOnBothSidesManually)) return settleBothSides(sheet);
    if (isFeature(&item, Feature::UseAutoDuplexUnit)) return chooseUnit(sheet, item.Sel == 1);
    if (isFeature(&item, Feature::StraightPaperPath)) return VSetStraightPaperPath(sheet, item.Sel == 1);
    if (isFeature(&item, Feature::AutoDuplexScaling)) return reportMargins(sheet);
    // A poster comes in two forms. In the first, a switch has a separate item for the size:
    // changing either one leads here, but only while the switch is on, and the size's index is
    // what counts.
    const OPTITEM* const size = options().find(Feature::PosterPrintingOption);
    const bool isPoster = isOn(options(), Feature::PosterPrinting);
    if (isPoster && size && (isFeature(&item, Feature::PosterPrinting) || &item == size))
        return choosePoster(sheet, size->Sel);
    // In the second form one item is both switch and size. Index 0 means no poster and so starts
    // nothing.
    if (item.Sel != 0 && isFeature(&item, kPoster)) choosePoster(sheet, item.Sel);
}

/// Colour, grayscale and sepia are items of their own, and one choice. So is the colour of text.
void DocumentTree::settleColour(const OPTITEM& item) {
    // The items count in opposite directions. For the colour item any index but 0 is colour, while
    // for grayscale and sepia 0 is: PrintInSepia at 1 gives sepia, back at 0 it gives colour.
    const auto choose = [&](bool inColour, ColourChoice otherwise) {
        chooseColour(sheet, inColour ? ColourChoice::Colour : otherwise);
    };
    if (item.DMPubID == DMPUB_COLOR) choose(item.Sel != 0, ColourChoice::Grayscale);
    if (isFeature(&item, Feature::PrintInGrayScale)) choose(item.Sel == 0, ColourChoice::Grayscale);
    if (isFeature(&item, Feature::PrintInSepia)) choose(item.Sel == 0, ColourChoice::Sepia);
    if (isFeature(&item, Feature::InputColorSpace)) followColourSpace(sheet);
    if (!isFeature(&item, Feature::TextAsBlack)) return;
    // Black text excludes coloured text. The index that ColouredText has now is passed on with the
    // exclusion, so that the earlier choice isn't lost when 0 takes its place.
    const auto coloured = options().selectedIndex(Feature::ColouredText);
    if (item.Sel != 0 && coloured)
        noteExcluded(sheet, Feature::ColouredText, *coloured, 0);
    else if (!allow(sheet, Feature::ColouredText))
        options().select(Feature::ColouredText, u"On");  // else it would be black all the same
}

// --- buttons beside items

/// Only an item that is switched on has something to adjust.
bool DocumentTree::showButtons() {
    bool changed = false;
    for (const Feature feature :
         {Feature::DryTimeOption, Feature::InkVolumeOption, Feature::OverSprayOption, kPoster}) {
        OPTITEM* const item = options().find(feature);
        if (!item || !(item->Flags & OPTIF_EXT_IS_EXTPUSH)) continue;
        // The poster has several sizes, so any index but 0 is on; the other switches are on at 1.
        const bool on = feature == kPoster ? item->Sel != 0 : item->Sel == 1;
        // The button is right when exactly one of "on" and "hidden" holds. If both or neither do,
        // the flag is flipped: a switch that is on with a hidden button gets it shown, one that is
        // off with a visible button gets it hidden.
        if (on != ((item->Flags & OPTIF_EXT_HIDE) != 0)) continue;
        item->Flags = (item->Flags ^ OPTIF_EXT_HIDE) | OPTIF_CHANGED;
        changed = true;
    }
    return changed;
}

LONG DocumentTree::buttonPressed() {
    if (!event.pCurItem || !ports.dialogs) return CPSUICB_ACTION_NONE;
    // Looked up before a dialog opens. An item that is neither the poster nor a switch with a
    // value opens none.
    const auto value = valueBehind(*event.pCurItem);
    bool changed = false;
    if (isFeature(event.pCurItem, kPoster)) changed = ports.dialogs->chooseTiles(event.hDlg);
    if (value) changed = ports.dialogs->adjust(event.hDlg, *value);
    // A person may have set the usual value in the dialog. The switch then goes off by itself, and
    // its button has to go with it.
    if (BSwitchOffIfDefault(sheet, *event.pCurItem)) changed |= showButtons();
    return changed ? CPSUICB_ACTION_OPTIF_CHANGED : CPSUICB_ACTION_NONE;
}

// --- the page as a whole

LONG DocumentTree::apply() {
    LONG action = CPSUICB_ACTION_NONE;
    // Brought up to date before either branch below, since both store the document's items.
    VUpdateSendAsBitmapFlag(sheet);
    if (!isExchange() || isConversion()) {
        // The bool becomes the answer: true is 1, which is CPSUICB_ACTION_OPTIF_CHANGED, and false
        // is 0, CPSUICB_ACTION_NONE.
        action = BApplyDocumentTreeToSettings(sheet);
    } else {
        // A ticket's settings are in the DEVMODE already; the rules may have settled some otherwise.
        VStoreDocumentItemsInSettings(sheet);
        VCopyWorkingLayoutToDevmode(sheet);
        ports.exchange->annotateTicket();
    }
    if (sheet.highestActivatedPage == -1 || isConversion()) {
        if (ports.exchange) ports.exchange->exportSettings(u"Printing/");
        if (ports.quickSets) ports.quickSets->storeName();
    }
    // This can still change and lock an item, so it comes before the options are saved.
    if (pdlOf(sheet) == kPcl6) VApplyTextAsBlackRule(sheet);
    VSaveDocumentOptions(sheet);
    return action;
}

/// What choices had excluded doesn't return any more: they are gone themselves.
void DocumentTree::undone() {
    sheet.putOff.excluded.clear();
    restoreRuleStates(sheet);
    // As when the sheet opened.
    expectPhotoCorrection(sheet);
    noteBesideColours(sheet);
}

LONG DocumentTree::reverted() {
    const bool changed = BRestoreSavedDocumentOptions(sheet);
    // This overwrites the sheet's working settings as a whole, through the reference. The put-off
    // choices are emptied next, as they belong to the state that was just thrown away.
    settings = sheet.savedSettings;
    sheet.putOff = {};
    showColourChoice(sheet);  // the rules judge by the driver's items
    undone();
    if (ports.quickSets) ports.quickSets->findChosen();
    // Kept in a variable of its own: called inside the condition below, it would be skipped
    // whenever `changed` is already true, and the buttons would stay wrong.
    const bool buttons = showButtons();
    VResetDryTimeValues(sheet);
    return changed || buttons ? CPSUICB_ACTION_OPTIF_CHANGED : CPSUICB_ACTION_NONE;
}

LONG DocumentTree::activated() {
    // The exchange sets the mark and returns its old value, so coming back to the page doesn't
    // append the version a second time.
    if (!std::exchange(sheet.versionInTitle, true)) VAppendVersionToTitle(sheet, event.hDlg);
    BApplyChangeRules(sheet);
    showColourChoice(sheet);
    // Noted after the rules and the shown colour, so that the colour saved is the one they left in
    // the item.
    if (const OPTITEM* const colour = options().findById(DMPUB_COLOR))
        sheet.savedOptions.note(Feature::ColorMode, colour->Sel);
    if (sheet.description && sheet.description->isLoaded()) {
        MacroScan& scan = sheet.description->scan;
        // A feature that the printer lacks gives an empty string, which clears what an earlier
        // scan may have left here.
        scan.mediaType = options().option(Feature::MediaType).value_or(std::u16string());
        scan.mapText = options().option(Feature::PrintQualityGroup).value_or(std::u16string());
    }
    BShowInstallNotice(sheet, event.hDlg, TRUE);
    if (pdlOf(sheet) == kPcl6) VApplyTextAsBlackRule(sheet);
    showButtons();
    return CPSUICB_ACTION_OPTIF_CHANGED;
}

void DocumentTree::left() {
    VSyncPaperSizeWithDeviceList(sheet);
    if (!isExchange()) VApplyPagesPerSheetRule(sheet);
    // No test for null is needed, because `answer` has already made sure of the stored settings.
    sheet.storedSettings()->startPage = -1;
}

/// Also after events that mean nothing else here: the core may have shown items again.
void DocumentTree::afterEach() {
    // Once destroyed, a control is no longer found, so on later events the loop passes over it.
    constexpr int kOwnedByThePages[] = {1504, 1503};
    for (const int control : kOwnedByThePages)
        if (const HWND window = GetDlgItem(event.hDlg, control)) DestroyWindow(window);
    for (const int button : {IDOK, IDCANCEL})
        if (const HWND window = GetDlgItem(event.hDlg, button)) {
            // Hiding a button doesn't disable it, so both are done.
            EnableWindow(window, FALSE);
            ShowWindow(window, SW_HIDE);
        }
    VApplyTreeItemVisibility(sheet);
    // Has to follow the general visibility: it hides the driver's orientation and page order
    // again, whatever the call before it decided for them.
    followLayoutItems(sheet);
    if (pdlOf(sheet) == kPcl3) {
        // The colour item is forced on each event, as the core may have shown it again. It comes
        // after the layout items, when the general visibility has been settled.
        BForceColorModeForPcl3(sheet);
        VSetBppForPrintQualityGroup(sheet);
    }
    showValueSign(sheet, event.hDlg, event.pCurItem);
    // Other pages may have nothing left to apply, or something new.
    SendMessageW(GetParent(event.hDlg), PSM_QUERYSIBLINGS, 0, 0);
}
}  // namespace

LONG APIENTRY DocTreeCallback(CPSUICBPARAM* event, OEMCUIPPARAM* core) {
    return answerTreeEvent<DocumentTree>(event, core);
}
