/*
 * Takes a copy of the settings, the choices and what was put off, so that a choice with all its
 * consequences can be undone. Make the object before the change, or correct it with note()
 * afterwards; then ask areLocksKept() and, when it says no, call putBack(). doWithinLocks() runs
 * these steps around a function.
 */
#include "rules/earlier_choices.h"

#include "options/trial_choice.h"
#include "rules/description/constraints.h"
#include "rules/trees/layout_items.h"
#include "rules/trees/tree_rules.h"

/// The last one is collating.
static constexpr DWORD kState = OPTIF_HIDE | OPTIF_DISABLED | OPTIF_ECB_CHECKED;

EarlierChoices::EarlierChoices(CZVUiContext& shared)
    : sheet(shared), settings(shared.workingSettings), putOff(shared.putOff) {
    for (DWORD i = 0; sheet.core && i < sheet.core->cDrvOptItems; ++i)
        items.push_back({sheet.core->pDrvOptItems[i].Sel, sheet.core->pDrvOptItems[i].Flags & kState});
    noteLocks();
}

void EarlierChoices::noteLocks() {
    if (sheet.ports.exchange) locked = sheet.ports.exchange->lockedSettings();
}

// Finds the item by its address, so it must be one of the core's. Its flags stay as noted; the
// locked settings are read again while the earlier selection is in place on trial.
void EarlierChoices::note(OPTITEM& item, LONG selection) {
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (&item != &sheet.core->pDrvOptItems[i]) continue;
        items[i].selection = selection;
        if (!locked) continue;
        // The core has judged all others by the choice.
        const TrialChoice earlier(sheet.options(), &item, selection);
        noteLocks();
    }
}

bool EarlierChoices::areLocksKept(HWND page) const {
    const auto broken = locked ? locked->broken() : std::nullopt;
    if (broken && page) tellLocked(sheet, page, *broken);
    return !broken;
}

void tellLocked(const CZVUiContext& sheet, HWND page, const std::u16string& lines) {
    constexpr int kDoesntFit = 5800, kIsAdministrators = 9426;
    const std::u16string text = sheet.text(kDoesntFit) + u"\n\n" + lines + (lines.empty() ? u"" : u"\n") +
                                sheet.text(kIsAdministrators);
    MessageBoxW(page, text.c_str(), sheet.text(kFeatureTip).c_str(), MB_ICONINFORMATION | MB_OK);
}

void EarlierChoices::putBack() {
    sheet.workingSettings = settings;
    ChangeableItems options = sheet.options();
    for (std::size_t i = 0; i < items.size(); ++i) {
        OPTITEM& item = sheet.core->pDrvOptItems[i];
        const auto& [selection, state] = items[i];
        // Items that are as before are left out, so that they don't get OPTIF_CHANGED.
        if (item.Sel == selection && (item.Flags & kState) == state) continue;
        const auto select = item.Sel != selection ? std::optional(selection) : std::nullopt;
        // With OPTIF_DISABLED noted and OPTIF_HIDE there now, this sets the first and clears the
        // second, along with the check.
        options.apply(item, {.select = select, .set = state | OPTIF_CHANGED, .clear = kState & ~state});
    }
    followLayoutItems(sheet);  // the plug-in's own items say the same as the driver's
    restoreRuleStates(sheet);
    // Last, since the calls above work on the sheet and could put off something anew.
    sheet.putOff = putOff;
}

bool doWithinLocks(CZVUiContext& sheet, const std::function<void(CZVUiContext& sheet)>& act) {
    EarlierChoices earlier(sheet);
    act(sheet);
    const bool areKept = earlier.areLocksKept(nullptr);
    if (!areKept) earlier.putBack();
    return areKept;
}
