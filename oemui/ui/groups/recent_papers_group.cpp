/*
 * Cuts the list of a row whose choice comes from a tree down to the papers used lately, an entry
 * that opens the tree, and the entries with negative values. A paper picked in the tree is chosen
 * first and remembered after that.
 */
#include "groups/recent_papers_group.h"

#include <algorithm>

#include "dialogs/paper_trees.h"
#include "rules/paper/recent_papers.h"

static constexpr int kMoreText = 3119;

void RecentPapersGroup::changeEntries(const SettingRow& row, ListEntries& entries) const {
    if (!isChosenFromTree(sheet, row.item)) return;
    // The outer loop runs over the recent places, so their order decides that of the list, and a
    // place without an entry drops out.
    ListEntries recent;
    for (const LONG place : row.item == DMPUB_FORMNAME ? recentPaperSizes(sheet) : recentMediaTypes(sheet))
        std::ranges::copy_if(entries, std::back_inserter(recent),
                             [&](const ListEntry& entry) { return entry.value == place; });
    recent.push_back({sheet.text(kMoreText), kMorePapersEntry});
    std::ranges::copy_if(entries, std::back_inserter(recent),
                         [](const ListEntry& entry) { return entry.value < 0; });
    entries = std::move(recent);
}

void RecentPapersGroup::onOwnEntry(const SettingRow& row, int value) {
    const auto paper = value == kMorePapersEntry ? choosePaperFromTree(sheet, row, window()) : std::nullopt;
    if (!paper) return;
    choose(row, *paper);
    rememberPapers(sheet);
}

void RecentPapersGroup::onActivate() {
    rememberPapers(sheet);
}
