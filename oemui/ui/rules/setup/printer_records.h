// What the rules write to the printer's data, for the driver's rendering side and for the next sheet.
#pragma once

#include "rules/ui_context.h"

bool BStoreCustomSizeLimits(const CZVUiContext& sheet, HANDLE printer);
bool BStoreCustomRange(const CZVUiContext& sheet);
void VWriteNotifyDate(HANDLE printer);
bool BCheckInstallDate(CZVUiContext& sheet, HANDLE printer);
bool BSendHardwareOffJob(const CZVUiContext& sheet, HANDLE printer, bool send);
bool BLoadVendorLogo(CZVUiContext& sheet);

// The selections of the device's items, to see whether trays changed.
bool BLoadTrayTable(CZVUiContext& sheet, int kind, bool all);
bool BTrayTableChanged(CZVUiContext& sheet);
bool BSelectFreeTrayOptions(const CZVUiContext& sheet, OPTITEM& item);
/// After the disk or memory changed: job storage goes on where the printer can have it.
bool BIsJobRetentionTree(const CZVUiContext& sheet, bool always);
