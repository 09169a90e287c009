#include "options/option_snapshot.h"

static const OPTITEM* itemOf(const SnapshotRow& row, const OptionItems& options) {
    const BYTE id = row.postScriptItem && options.pdl() == kPostScript ? row.postScriptItem : row.item;
    return id ? options.findById(id) : options.find(row.feature);
}

void OptionSnapshot::capture(const OptionItems& options, std::span<const SnapshotRow> rows) {
    for (const SnapshotRow& row : rows)
        if (const OPTITEM* const item = itemOf(row, options)) note(row.feature, item->Sel);
}

bool OptionSnapshot::restore(ChangeableItems options, std::span<const SnapshotRow> rows) const {
    bool changed = false;
    for (const SnapshotRow& row : rows) {
        const auto noted = selections.find(row.feature);
        const OPTITEM* const item = noted == selections.end() ? nullptr : itemOf(row, options);
        if (!item || item->Sel == noted->second || !optionAt(*item, noted->second)) continue;
        changed |= options.apply(*item, {.select = noted->second, .unmarked = noted->second});
    }
    return changed;
}
