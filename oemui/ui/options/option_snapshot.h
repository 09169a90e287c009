// Selections of many options at one moment: to see later what changed, or to put them back.
#pragma once

#include <map>
#include <span>

#include "options/option_items.h"

struct SnapshotRow {
    Feature feature;                   // also what the selection is kept under
    BYTE item = DMPUB_NONE;            // the standard id of an item that is found by it
    BYTE postScriptItem = DMPUB_NONE;  // the same for PostScript alone
};

class OptionSnapshot {
public:
    /// A feature that the printer lacks now keeps what was noted before.
    void capture(const OptionItems& options, std::span<const SnapshotRow> rows);
    /// Selects what was noted, where that option still exists. Whether anything changed.
    bool restore(ChangeableItems options, std::span<const SnapshotRow> rows) const;

    void note(Feature feature, LONG selection) { selections.insert_or_assign(feature, selection); }
    void forget() { selections.clear(); }

private:
    std::map<Feature, LONG> selections;
};
