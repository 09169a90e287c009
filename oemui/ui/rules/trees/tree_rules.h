// What the core's trees of options show, and what follows from a choice in them.
#pragma once

#include "rules/ui_context.h"

// --- while they are built
bool BInitSettingsProductFields(CZVUiContext& sheet);
bool BReadPdlType(CZVUiContext& sheet);
bool BReadJobRetentionConstraints(const CZVUiContext& sheet);
void VReadStorageHardware(const CZVUiContext& sheet);
void VSaveDocumentOptions(CZVUiContext& sheet);
/// What earlier choices disable and hide. Also after an undo.
void restoreRuleStates(CZVUiContext& sheet);
/// The record of the help file lives as long as the tree.
void VAttachItemHelpIndexes(CZVUiContext& sheet, DWORD mode, OIEXT& help);
void VApplyDeviceTreeVisibility(CZVUiContext& sheet);
void VStoreCombinedMediaStatus(const CZVUiContext& sheet);

// --- at every event
void VApplyTreeItemVisibility(CZVUiContext& sheet);
bool BApplyChangeRules(CZVUiContext& sheet);
/// What has no effect beside the other choices can't be chosen, in the tree and in rows of shortcuts.
void disableWithoutUse(CZVUiContext& sheet);
void VReadLayoutSelection(CZVUiContext& sheet);
void VResetQualityFor300Dpi(CZVUiContext& sheet);
void VSwitchGraphicsModeToVector(CZVUiContext& sheet);
void VApplyTextAsBlackRule(CZVUiContext& sheet);
bool BForceColorModeForPcl3(CZVUiContext& sheet);
bool BApplyMailboxModesRule(CZVUiContext& sheet);

/// The feature whose value a switch like "ZVDryTimeOption" lets a person change; nothing for other items.
std::optional<Feature> valueBehind(const OPTITEM& choice);
void VResetDryTimeValues(CZVUiContext& sheet);
bool BSwitchOffIfDefault(CZVUiContext& sheet, OPTITEM& choice);

// --- between the tree and the settings
/// A choice in the tree that the settings keep as well.
void takeOver(CZVUiContext& sheet, const OPTITEM& chosen);
bool BRestoreSavedDocumentOptions(CZVUiContext& sheet);
bool BApplyDocumentTreeToSettings(CZVUiContext& sheet);
void VCopyWorkingLayoutToDevmode(CZVUiContext& sheet);
