// The device settings' tree: what is fitted, what the printer says about itself, and the paper on its rolls.
#include <algorithm>
#include <cstdio>
#include <cstring>

#include "frame/user_store.h"
#include "rules/auto_configuration.h"
#include "rules/feature_tests.h"
#include "rules/printer_facts.h"
#include "rules/trees/tree_event.h"

namespace {
constexpr int kUnknown = 5089, kUnloaded = 5092, kInches = 3333;
constexpr std::size_t kTextRoom = 256;

/// The plug-in's own items for one roll: a list of widths, whose last option is a width typed in the other.
struct RollWidth {
    BYTE list, custom;
};
constexpr RollWidth kRollWidths[] = {{107, 105}, {108, 106}, {122, 119}, {123, 120}, {124, 121}};
/// Their changes concern no other item.
constexpr BYTE kLonelyItems[] = {105, 106, 109, 110, 113, 114, 115, 119, 120, 121};

class DeviceTree {
public:
    DeviceTree(CZVUiContext& context, const CPSUICBPARAM& event) : context(context), event(event) {}

    LONG answer() {
        switch (event.Reason) {
            case CPSUICB_REASON_SEL_CHANGED:
                return event.pCurItem ? chosen(*event.pCurItem) : CPSUICB_ACTION_NONE;
            case CPSUICB_REASON_APPLYNOW:
                apply();
                return CPSUICB_ACTION_NONE;
            case CPSUICB_REASON_OPTITEM_SETFOCUS:
                context.BShowInstallNotice(event.hDlg, FALSE);
                return CPSUICB_ACTION_NONE;
            case CPSUICB_REASON_SETACTIVE:
                return activated();
            default:
                return CPSUICB_ACTION_NONE;
        }
    }

private:
    OptionItems options() const { return context.options(); }
    HANDLE printer() const { return context.block->hPrinter; }

    LONG chosen(OPTITEM& item);
    void configure(OPTITEM& command);
    void checkCartridges();
    void typed(OPTITEM& width);
    void widthChosen(const OPTITEM& list, BYTE custom);
    void setText(OPTITEM& item, std::u16string_view text) const;
    void setUnit(OPTITEM& item, bool shown) const;
    void apply();
    LONG activated();

    CZVUiContext& context;
    const CPSUICBPARAM& event;
};

LONG DeviceTree::chosen(OPTITEM& item) {
    if (isFeature(&item, u"ZVHardwareAutoOff")) context.hardwareAutoOffChanged = true;
    if (isFeature(&item, u"AutoConfiguration")) configure(item);
    checkCartridges();
    context.BApplyMailboxModesRule();
    if (isFeature(&item, u"PrinterHardDisk") || context.BIsMemoryItem(item))
        context.BIsJobRetentionTree(FALSE);
    context.VUpdateLargePaperSources();

    OPTITEM* own;
    for (const RollWidth& roll : kRollWidths) {
        if (options().findPluginItem(roll.list, own) == kOptionDone && own == &item)
            widthChosen(item, roll.custom);
        if (options().findPluginItem(roll.custom, own) == kOptionDone && own == &item) typed(item);
    }
    const bool isLonely =
        std::find(std::begin(kLonelyItems), std::end(kLonelyItems), item.DMPubID) != std::end(kLonelyItems);
    return isLonely ? CPSUICB_ACTION_NONE : CPSUICB_ACTION_OPTIF_CHANGED;
}

/// "Update now" is a command, not a state: the item goes back to what it was.
void DeviceTree::configure(OPTITEM& command) {
    if (!isInstalled(options(), u"AutoConfiguration")) return;
    DeviceQuery* const device = context.ports.device;
    if (device && device->update(*context.block)) {
        context.BIsJobRetentionTree(FALSE);
    } else if (exists(options(), u"ZVEnableDeviceIDEAC") && DeviceIdAutoConfigure(context)) {
        if (device) device->noteStatusUsed();
    } else if (device) {
        device->showError(event.hDlg);
    }
    options().apply(command, {.select = event.OldSel, .mode = kPrinterSheet});
}

/// Some sets of cartridges leave nothing to decide.
void DeviceTree::checkCartridges() {
    constexpr int kNothingToDecide[] = {-1, 0, 6, 7, 8};
    if (!context.ports.device || !exists(options(), u"ZVConfigureCartridge")) return;
    const int state = context.BConfigureCartridge();
    if (std::find(std::begin(kNothingToDecide), std::end(kNothingToDecide), state) !=
        std::end(kNothingToDecide))
        options().disable(u"ZVConfigureCartridge", kPrinterSheet);
}

// --- widths of rolls

void DeviceTree::setText(OPTITEM& item, std::u16string_view text) const {
    const OPTPARAM* const room = optionAt(item, 1);
    if (item.pSel && room && room->IconID)
        copyText(item.pSel, std::min<std::size_t>(room->IconID, kTextRoom), text);
}

void DeviceTree::setUnit(OPTITEM& item, bool shown) const {
    OPTPARAM* const unit = optionAt(item, 0);
    if (!unit) return;
    unit->pData = nullptr;
    if (!shown) return;
    // The core frees it with its heap.
    unit->pData =
        static_cast<WCHAR*>(HeapAlloc(context.block->hOEMHeap, HEAP_ZERO_MEMORY, kTextRoom * sizeof(WCHAR)));
    if (unit->pData) copyText(unit->pData, kTextRoom, context.text(kInches));
}

void DeviceTree::typed(OPTITEM& width) {
    std::u16string text(textAt(width.pSel));
    const bool isWidth = text != context.text(kUnknown) && text != context.text(kUnloaded);
    if (isWidth) {
        if (context.ports.rolls) context.ports.rolls->limitWidth(text);
        char number[kTextRoom];
        std::snprintf(number, sizeof number, "%1.2f", leadingDecimal(text).value_or(0));
        setText(width, widen(number).value_or(text));
    }
    setUnit(width, isWidth);
    width.Flags |= OPTIF_CHANGED;
}

void DeviceTree::widthChosen(const OPTITEM& list, BYTE custom) {
    OPTITEM* width;
    if (options().findPluginItem(custom, width) != kOptionDone) return;
    const bool isCustom = list.Sel == optionCount(list) - 1;
    width->Flags = (width->Flags & ~OPTIF_DISABLED) | OPTIF_CHANGED | (isCustom ? 0 : OPTIF_DISABLED);
    if (isCustom) return;
    setText(*width, context.text(kUnknown));
    setUnit(*width, false);
}

// --- the page as a whole

void DeviceTree::apply() {
    CZVCommon::VUpdateEwsAddress(context.block);
    context.BSendHardwareOffJob(printer(), context.hardwareAutoOffChanged || isBeingSetUp(printer()));
    context.hardwareAutoOffChanged = false;
    context.VStoreCombinedMediaStatus();
    CZVUiContext::VWriteNotifyDate(printer());
    if (context.ports.rolls) {
        const auto rolls = options().option(u"InstalledRolls");
        context.ports.rolls->store(*context.block, rolls && rolls->find(u'_') != rolls->npos);
    }
    if (context.ports.exchange) context.ports.exchange->exportSettings(u"Physical/");
}

LONG DeviceTree::activated() {
    context.BIsDuplexUnitInstalled(TRUE);
    BOOL changed = context.BApplyMailboxModesRule();
    context.BStoreCustomRange();
    if (readStoredSetting(printer(), u"ZVBIDIInfo", u"DevSetUpdate"))
        changed = context.BIsJobRetentionTree(TRUE);
    context.BShowInstallNotice(event.hDlg, TRUE);
    context.BCheckInstallDate(printer());
    return changed;
}
}  // namespace

// Only mailboxes have modes.
BOOL CZVUiContext::BApplyMailboxModesRule() const {
    constexpr int kMailboxes[] = {3, 4, 5, 11};
    OPTITEM* modes;
    if (options().find(u"MailboxModes", modes) != kOptionDone) return FALSE;
    const bool wanted = std::find(std::begin(kMailboxes), std::end(kMailboxes),
                                  IGetAccessoryOutputBinCode()) != std::end(kMailboxes);
    if (wanted == !(modes->Flags & OPTIF_DISABLED)) return FALSE;
    constexpr DWORD kTold = OPTIF_CHANGED | OPTIF_CALLBACK;
    if (wanted)
        options().apply(*modes, {.set = kTold, .clear = OPTIF_DISABLED, .mode = kPrinterSheet});
    else
        options().apply(*modes, {.select = 0, .set = kTold | OPTIF_DISABLED, .mode = kPrinterSheet});
    return TRUE;
}

LONG APIENTRY DeviceTreeCallback(CPSUICBPARAM* event, OEMCUIPPARAM* block) {
    return answerTreeEvent<DeviceTree>(event, block);
}
