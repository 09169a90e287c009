// The device settings' tree: what is fitted, what the printer says about itself, and the paper on its rolls.
#include <algorithm>

#include "options/edit_item.h"
#include "printer/printer_facts.h"
#include "rules/feature_questions.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/large_paper.h"
#include "rules/setup/auto_configuration.h"
#include "rules/setup/printer_records.h"
#include "rules/sheet_window.h"
#include "rules/trees/device_opening.h"
#include "rules/trees/tree_event.h"
#include "rules/trees/tree_rules.h"
#include "settings/maker_records.h"
#include "settings/user_store.h"

namespace {
constexpr int kUnknown = 5089, kUnloaded = 5092, kInches = 3333;

/// The plug-in's own items for one roll: a list of widths, whose last option is a width typed in the other.
struct RollWidth {
    BYTE list, custom;
};
constexpr RollWidth kRollWidths[] = {{107, 105}, {108, 106}, {122, 119}, {123, 120}, {124, 121}};
/// Their changes concern no other item.
constexpr BYTE kLonelyItems[] = {105, 106, 109, 110, 113, 114, 115, 119, 120, 121};

class DeviceTree {
public:
    DeviceTree(CZVUiContext& sheet, const CPSUICBPARAM& event) : sheet(sheet), event(event) {}

    LONG answer() {
        switch (event.Reason) {
            case CPSUICB_REASON_SEL_CHANGED:
                return event.pCurItem ? chosen(*event.pCurItem) : CPSUICB_ACTION_NONE;
            case CPSUICB_REASON_APPLYNOW:
                apply();
                return CPSUICB_ACTION_NONE;
            case CPSUICB_REASON_OPTITEM_SETFOCUS:
                BShowInstallNotice(sheet, event.hDlg, FALSE);
                return CPSUICB_ACTION_NONE;
            case CPSUICB_REASON_SETACTIVE:
                return activated();
            default:
                return CPSUICB_ACTION_NONE;
        }
    }

private:
    ChangeableItems options() { return sheet.options(); }
    HANDLE printer() const { return sheet.core->hPrinter; }

    LONG chosen(OPTITEM& item);
    void configure(OPTITEM& command);
    void typed(OPTITEM& width);
    void widthChosen(const OPTITEM& list, BYTE custom);
    void showUnit(OPTITEM& item, bool shown) const {
        setItemUnit(item, sheet.core->hOEMHeap, shown ? sheet.text(kInches) : std::u16string());
    }
    void apply();
    LONG activated();

    CZVUiContext& sheet;
    const CPSUICBPARAM& event;
};

LONG DeviceTree::chosen(OPTITEM& item) {
    if (isFeature(&item, Feature::HardwareAutoOff)) sheet.hardwareAutoOffChanged = true;
    if (isFeature(&item, Feature::AutoConfiguration)) configure(item);
    disableDecidedCartridges(sheet);
    BApplyMailboxModesRule(sheet);
    if (BIsMemoryItem(item)) BIsJobRetentionTree(sheet, false);
    VUpdateLargePaperSources(sheet);

    for (const RollWidth& roll : kRollWidths) {
        if (options().findPluginItem(roll.list) == &item) widthChosen(item, roll.custom);
        if (options().findPluginItem(roll.custom) == &item) typed(item);
    }
    const bool isLonely =
        std::find(std::begin(kLonelyItems), std::end(kLonelyItems), item.DMPubID) != std::end(kLonelyItems);
    return isLonely ? CPSUICB_ACTION_NONE : CPSUICB_ACTION_OPTIF_CHANGED;
}

/// "Update now" is a command, not a state: the item goes back to what it was.
void DeviceTree::configure(OPTITEM& command) {
    if (!isInstalled(options(), Feature::AutoConfiguration)) return;
    DeviceQuery* const device = sheet.ports.device;
    if (device && device->update(*sheet.core)) {
        BIsJobRetentionTree(sheet, false);
    } else if (exists(options(), Feature::EnableDeviceIDEAC) && DeviceIdAutoConfigure(sheet)) {
        if (device) device->noteStatusUsed();
    } else if (device) {
        device->showError(event.hDlg);
    }
    options().apply(command, {.select = event.OldSel, .sheet = kPrinterSheet});
}

// --- widths of rolls

void DeviceTree::typed(OPTITEM& width) {
    const std::u16string text(textAt(width.pSel));
    const bool isWidth = text != sheet.text(kUnknown) && text != sheet.text(kUnloaded);
    if (isWidth && sheet.ports.rolls) setItemText(width, sheet.ports.rolls->keptWidth(text));
    showUnit(width, isWidth);
    width.Flags |= OPTIF_CHANGED;
}

void DeviceTree::widthChosen(const OPTITEM& list, BYTE custom) {
    OPTITEM* const width = options().findPluginItem(custom);
    if (!width) return;
    const bool isCustom = list.Sel == optionCount(list) - 1;
    width->Flags = (width->Flags & ~OPTIF_DISABLED) | OPTIF_CHANGED | (isCustom ? 0 : OPTIF_DISABLED);
    if (isCustom) return;
    setItemText(*width, sheet.text(kUnknown));
    showUnit(*width, false);
}

// --- the page as a whole

void DeviceTree::apply() {
    updateWebAddress(*sheet.core);
    const bool isNew = isBeingSetUp(printer());
    BSendHardwareOffJob(sheet, printer(), sheet.hardwareAutoOffChanged || isNew);
    sheet.hardwareAutoOffChanged = false;
    VStoreCombinedMediaStatus(sheet);
    if (!isNew) VWriteNotifyDate(printer());  // the day on which a person configured it
    if (sheet.ports.rolls) sheet.ports.rolls->store(*sheet.core);
    if (sheet.ports.exchange) sheet.ports.exchange->exportSettings(u"Physical/");
}

LONG DeviceTree::activated() {
    showDuplexUnit(sheet);
    bool changed = BApplyMailboxModesRule(sheet);
    BStoreCustomRange(sheet);
    if (readStoredSetting(printer(), u"ZVBIDIInfo", u"DevSetUpdate"))
        changed = BIsJobRetentionTree(sheet, true);
    BShowInstallNotice(sheet, event.hDlg, TRUE);
    return changed;
}
}  // namespace

bool BApplyMailboxModesRule(CZVUiContext& sheet) {
    OPTITEM* const modes = sheet.options().find(Feature::MailboxModes);
    if (!modes) return false;
    const bool wanted = hasMailbox(sheet.options());
    if (wanted == !(modes->Flags & OPTIF_DISABLED)) return false;
    constexpr DWORD kTold = OPTIF_CHANGED | OPTIF_CALLBACK;
    if (wanted)
        sheet.options().apply(*modes, {.set = kTold, .clear = OPTIF_DISABLED, .sheet = kPrinterSheet});
    else
        sheet.options().apply(*modes, {.select = 0, .set = kTold | OPTIF_DISABLED, .sheet = kPrinterSheet});
    return true;
}

LONG APIENTRY DeviceTreeCallback(CPSUICBPARAM* event, OEMCUIPPARAM* core) {
    return answerTreeEvent<DeviceTree>(event, core);
}
