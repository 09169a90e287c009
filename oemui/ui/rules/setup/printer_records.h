// What the rules write to the printer's data, for the driver's rendering side and for the next sheet.
#pragma once

#include "rules/ui_context.h"

bool BStoreCustomSizeLimits(const CZVUiContext& sheet, HANDLE printer);
bool BStoreCustomRange(const CZVUiContext& sheet);
void VWriteNotifyDate(HANDLE printer);
bool BSendHardwareOffJob(const CZVUiContext& sheet, HANDLE printer, bool send);

bool BSelectFreeTrayOptions(CZVUiContext& sheet, OPTITEM& item);
/// After the disk or memory changed: job storage goes on where the printer can have it.
bool BIsJobRetentionTree(CZVUiContext& sheet, bool always);
