/*
 * Notes the selections of a table of features under their names and later puts them back into the
 * items. Both directions find an item by itemOf(), so they need the same rows and printer language
 * to reach the same items. capture() replaces or adds notes but removes none; forget() empties
 * them.
 */
#include "rules/option_snapshot.h"

#include "private_devmode.h"

// An id goes before a keyword. A PostScript row without an id of its own falls back to the common
// one, and its PostScript keyword counts when neither is set.
static OPTITEM* itemOf(const SnapshotRow& row, const OptionItems& options, int pdl) {
    const bool postScript = pdl == kPostScript;
    const BYTE id = postScript && row.postScriptItem ? row.postScriptItem : row.item;
    OPTITEM* item = nullptr;
    if (id)
        options.findById(id, 0, item);
    else
        options.find(postScript && row.postScript ? row.postScript : row.feature, item);
    return item;
}

void OptionSnapshot::capture(const OptionItems& options, int pdl, std::span<const SnapshotRow> rows) {
    for (const SnapshotRow& row : rows)
        if (const OPTITEM* const item = itemOf(row, options, pdl)) note(row.feature, item->Sel);
}

bool OptionSnapshot::restore(const OptionItems& options, int pdl, std::span<const SnapshotRow> rows) const {
    bool changed = false;
    for (const SnapshotRow& row : rows) {
        const auto noted = selections.find(std::u16string_view(row.feature));
        OPTITEM* const item = noted == selections.end() ? nullptr : itemOf(row, options, pdl);
        // Skips rows without a note or item, selections that are already right, and options that
        // no longer exist.
        if (!item || item->Sel == noted->second || !optionAt(*item, noted->second)) continue;
        changed |= options.apply(*item, {.select = noted->second, .unmarked = noted->second}) == kOptionDone;
    }
    return changed;
}

LONG OptionSnapshot::selection(std::u16string_view feature) const {
    const auto noted = selections.find(feature);
    // The 0 can't be told from a noted selection of 0.
    return noted == selections.end() ? 0 : noted->second;
}

void OptionSnapshot::note(std::u16string_view feature, LONG selection) {
    selections.insert_or_assign(std::u16string(feature), selection);
}
