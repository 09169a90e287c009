// Paper types of a person's own, from the maker's colour utility. On wide printers that have it the list of
// types ends with "Add Custom Paper...", and with a way to fetch them once it has been started.
#pragma once

#include "sheets/setting_rows.h"

class NewPapers {
public:
    explicit NewPapers(CZVUiContext& shared);
    void addEntries(const SettingRow& row, ListEntries& entries) const;
    /// For any entry of a page's own. Others do nothing here.
    void act(int entry, HWND owner);

private:
    void make(HWND owner);
    void fetch();

    CZVUiContext& sheet;
    const bool isOffered;
    bool mayBeMore = false;
};
