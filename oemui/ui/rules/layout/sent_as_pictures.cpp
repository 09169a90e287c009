/*
 * Reads from the driver's option whether a job goes out as pictures, notes it in the settings and
 * takes back the quarter turn where pages are fixed.
 */
#include "rules/layout/sent_as_pictures.h"

#include "options/feature_tests.h"
#include "rules/layout/rolls.h"

static bool isSentAsBitmap(const CZVUiContext& sheet) {
    const auto mode = sheet.options().option(Feature::SendJobAsBitmap);
    return mode && equalNoCase(*mode, u"VelteMode24bpp");
}

bool arePagesFixed(const CZVUiContext& sheet) {
    return isSentAsBitmap(sheet) && sheet.workingSettings.spoolingMode != kAllLayoutFunctions;
}

void VUpdateSendAsBitmapFlag(CZVUiContext& sheet) {
    if (!sheet.storedSettings() || !exists(sheet.options(), Feature::SendJobAsBitmap)) return;
    // Working and stored settings get the same value, so they can't differ about it.
    sheet.workingSettings.sentAsBitmap = sheet.storedSettings()->sentAsBitmap = isSentAsBitmap(sheet);
}

bool BResetTransverseForBitmap(CZVUiContext& sheet) {
    if (!sheet.storedSettings() || !exists(sheet.options(), Feature::Transverse) || !arePagesFixed(sheet))
        return false;
    // This clears the turn because canTurnByQuarter refuses fixed pages.
    settleQuarterTurn(sheet);
    return true;
}
