// Everything that a choice may change: macros and constraints reach further than the setting itself.
#pragma once

#include <vector>

#include "rules/ui_context.h"

/// That the administrator locked these; a line for each, see LockedSettings.
void tellLocked(const CZVUiContext& sheet, HWND page, const std::u16string& lines);

class EarlierChoices {
public:
    explicit EarlierChoices(CZVUiContext& sheet);
    EarlierChoices(const EarlierChoices&) = delete;
    EarlierChoices& operator=(const EarlierChoices&) = delete;

    /// For a choice that was made already.
    void note(OPTITEM& item, LONG selection);
    /// After a choice, with all that followed from it. False when it touched what the administrator locked:
    /// who chose puts everything back. The person is told, where there is a page.
    bool areLocksKept(HWND page) const;
    /// The rules hold for them again.
    void putBack();

private:
    void noteLocks();

    struct Item {
        LONG selection;
        DWORD state;
    };
    CZVUiContext& sheet;
    const PrivateDevmode settings;
    const CZVUiContext::PutOff putOff;
    std::vector<Item> items;
    std::unique_ptr<LockedSettings> locked;  // null when nothing is
};

/// For what follows from settings that nobody chose just now. False when it would have changed what is
/// locked: then all is as it was.
bool doWithinLocks(CZVUiContext& sheet, const std::function<void(CZVUiContext& sheet)>& act);
