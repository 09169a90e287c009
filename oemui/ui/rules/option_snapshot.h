// Selections of many options at one moment: to see later what changed, or to put them back.
#pragma once

#include <map>
#include <span>

#include "frame/option_items.h"

struct SnapshotRow {
    const WCHAR* feature;               // also the name that the selection is kept under
    const WCHAR* postScript = nullptr;  // the keyword for PostScript, where it differs
    BYTE item = 0;                      // the standard id of an item that is found by it
    BYTE postScriptItem = 0;            // the same for PostScript alone
};

class OptionSnapshot {
public:
    /// A feature that the printer lacks now keeps what was noted before.
    void capture(const OptionItems& options, int pdl, std::span<const SnapshotRow> rows);
    /// Selects what was noted, where that option still exists. Whether anything changed.
    bool restore(const OptionItems& options, int pdl, std::span<const SnapshotRow> rows) const;

    /// 0 for a feature that was never noted.
    LONG selection(std::u16string_view feature) const;
    void note(std::u16string_view feature, LONG selection);
    void forget() { selections.clear(); }

private:
    std::map<std::u16string, LONG, std::less<>> selections;
};
