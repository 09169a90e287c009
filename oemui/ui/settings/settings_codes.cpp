/*
 * Translates between fields of the settings block and what is shown or printed: the item for pages
 * per sheet, the binding edge for two-sided printing, and which ways of storing a job are on
 * offer. The functions only read the block and keep no state.
 */
#include "settings/settings_codes.h"

#include <algorithm>

#include "cells.h"

int pagesPerSheetItem(const PrivateDevmode& settings) {
    return settings.booklet ? kBookletIndex : pagesPerSheetIndex(settings.pagesPerSheetCode);
}

// The two conditions cancel out: portrait with a page count that usually lies gives false, and so
// does landscape with one that doesn't.
static bool isSheetUpright(const PrivateDevmode& settings) {
    return (settings.orientation == DMORIENT_PORTRAIT) !=
           pagesUsuallyLie(pagesOfCode(settings.pagesPerSheetCode));
}

short duplexBinding(const PrivateDevmode& settings) {
    const bool flipsUp = settings.flipPagesUp != 0;
    // An upright sheet without flipping binds at the long edge, DMDUP_VERTICAL; flipping makes it
    // DMDUP_HORIZONTAL. For a booklet the sheet's position is left out.
    const bool isLongEdge = settings.booklet ? flipsUp : isSheetUpright(settings) != flipsUp;
    return isLongEdge ? DMDUP_VERTICAL : DMDUP_HORIZONTAL;
}

bool flipsPagesUp(const PrivateDevmode& settings) {
    if (settings.duplex != DMDUP_VERTICAL && settings.duplex != DMDUP_HORIZONTAL) return false;
    if (settings.booklet) return settings.orientation == DMORIENT_LANDSCAPE;
    // Undoes duplexBinding: an upright sheet with DMDUP_HORIZONTAL gives true again.
    return isSheetUpright(settings) != (settings.duplex == DMDUP_VERTICAL);
}

bool canStoreJobs(const PrivateDevmode& settings) {
    if (!settings.jobStorageOn) return false;
    const bool fits = (settings.storageChoice == 0 || settings.storageChoice == settings.storageTarget) &&
                      settings.storageLevel >= settings.storageMinimum;
    if (!fits) return false;
    enum { kAllModes, kSomeModes, kNoModes };
    if (settings.offeredModes != kSomeModes)
        return settings.offeredModes == kNoModes || (settings.offeredModes == kAllModes && settings.hasDisk);
    // The last mode of a set doesn't count.
    const auto& modes = settings.hasDisk ? settings.modesWithDisk : settings.modesWithoutDisk;
    const auto offered = std::count_if(modes, modes + 4, [](std::int32_t mode) { return mode != 0; });
    // One mode among the four is enough only if it isn't the first: {1,0,0,0} gives false,
    // {0,1,0,0} true.
    return offered >= 2 || modes[0] == 0;
}

bool isRetentionOffered(const PrivateDevmode& settings, Retention mode) {
    constexpr int kSomeModes = 1;
    // The mode becomes an array index below, so values outside the enumeration must stop here.
    if (mode < Retention::Off || mode > Retention::StoredJob) return false;  // from another program
    if (settings.offeredModes != kSomeModes) return true;
    const auto& modes = settings.hasDisk ? settings.modesWithDisk : settings.modesWithoutDisk;
    const auto has = [&](Retention wanted) { return modes[static_cast<int>(wanted)] != 0; };
    // A stored job also needs QuickCopy in the same set.
    return has(mode) && (mode != Retention::StoredJob || has(Retention::QuickCopy));
}
