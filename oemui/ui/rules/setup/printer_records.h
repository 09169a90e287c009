// What the rules write to the printer's data, for the driver's rendering side and for the next sheet.
#pragma once

#include "rules/ui_context.h"

/// How small and large papers that people name may be. False without a description.
bool BStoreCustomSizeLimits(const CZVUiContext& sheet, HANDLE printer);
/// The largest of them, while the printer is being set up. Whether it was written.
bool BStoreCustomRange(const CZVUiContext& sheet);
/// That the printer was configured just now.
void VWriteNotifyDate(HANDLE printer);
/// Tells the printer whether it may switch itself off. False when that isn't known, or the job can't be sent.
bool BSendHardwareOffJob(const CZVUiContext& sheet, HANDLE printer, bool send);

/// Shows the core each option that the printer could have now, and leaves the chosen one. Whether there was
/// any.
bool BSelectFreeTrayOptions(CZVUiContext& sheet, OPTITEM& item);
/// The same for job storage, after the disk or memory changed. Not while the printer is being set up, unless
/// `always`.
bool BIsJobRetentionTree(CZVUiContext& sheet, bool always);
