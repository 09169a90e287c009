#include "rules/earlier_choices.h"

#include "rules/trees/tree_rules.h"

/// The last one is collating.
static constexpr DWORD kState = OPTIF_HIDE | OPTIF_DISABLED | OPTIF_ECB_CHECKED;

EarlierChoices::EarlierChoices(CZVUiContext& shared)
    : sheet(shared),
      settings(shared.workingSettings),
      wantedMargins(shared.wantedMargins),
      layoutBeforeMargins(shared.layoutBeforeMargins) {
    for (DWORD i = 0; sheet.core && i < sheet.core->cDrvOptItems; ++i)
        items.push_back({sheet.core->pDrvOptItems[i].Sel, sheet.core->pDrvOptItems[i].Flags & kState});
}

void EarlierChoices::note(const OPTITEM& item, LONG selection) {
    for (std::size_t i = 0; i < items.size(); ++i)
        if (&item == &sheet.core->pDrvOptItems[i]) items[i].selection = selection;
}

void EarlierChoices::putBack() const {
    sheet.workingSettings = settings;
    sheet.wantedMargins = wantedMargins;
    sheet.layoutBeforeMargins = layoutBeforeMargins;
    const OptionItems options = sheet.options();
    for (std::size_t i = 0; i < items.size(); ++i) {
        OPTITEM& item = sheet.core->pDrvOptItems[i];
        const auto& [selection, state] = items[i];
        if (item.Sel == selection && (item.Flags & kState) == state) continue;
        // The number of copies is no place among options.
        const bool isPlace = item.DMPubID != DMPUB_COPIES_COLLATE;
        if (!isPlace) options.selectById(item.DMPubID, 0, selection);
        const auto select = isPlace && item.Sel != selection ? std::optional(selection) : std::nullopt;
        options.apply(item, {.select = select, .set = state | OPTIF_CHANGED, .clear = kState & ~state});
    }
    restoreRuleStates(sheet);
}
