// Where papers and their types are chosen from trees, their lists show what was used lately, with "More..."
// for the tree. For pages that have one of these lists or both.
#pragma once

#include "dialogs/paper_trees.h"
#include "sheets/settings_group.h"

class RecentPapersGroup final : public SettingsGroup {
public:
    using SettingsGroup::SettingsGroup;

    void changeEntries(const SettingRow& row, ListEntries& entries) const override {
        offerRecentPapers(sheet, row, entries);
    }
    void onOwnEntry(const SettingRow& row, int value) override {
        const auto paper =
            value == kMorePapersEntry ? choosePaperFromTree(sheet, row, window()) : std::nullopt;
        if (!paper) return;
        choose(row, *paper);
        rememberPapers(sheet);
    }
    void onActivate() override { rememberPapers(sheet); }
};
