// What the core's trees of options show, and what follows from a choice in them.
#pragma once

#include "rules/ui_context.h"

// --- while they are built
/// What the settings tell of the printer: its kind, language, bins, and how it keeps jobs. False without
/// settings.
bool BInitSettingsProductFields(CZVUiContext& sheet);
/// Whether the driver tells its language.
bool BReadPdlType(CZVUiContext& sheet);
/// Which ways of keeping jobs the driver offers. False when it doesn't say.
bool BReadJobRetentionConstraints(CZVUiContext& sheet);
/// The disk and the memory that they need.
void VReadStorageHardware(CZVUiContext& sheet);
/// For undoing in the tree.
void VSaveDocumentOptions(CZVUiContext& sheet);
/// What earlier choices disable and hide. Also after an undo.
void restoreRuleStates(CZVUiContext& sheet);
/// The record of the help file lives as long as the tree.
void VAttachItemHelpIndexes(CZVUiContext& sheet, DWORD mode, OIEXT& help);
void VApplyDeviceTreeVisibility(CZVUiContext& sheet);
void VStoreCombinedMediaStatus(const CZVUiContext& sheet);

// --- at every event
void VApplyTreeItemVisibility(CZVUiContext& sheet);
/// What follows from any change, whatever it was. False without settings.
bool BApplyChangeRules(CZVUiContext& sheet);
/// What has no effect beside the other choices can't be chosen, in the tree and in rows of shortcuts.
void disableWithoutUse(CZVUiContext& sheet);
void VReadLayoutSelection(CZVUiContext& sheet);
void VResetQualityFor300Dpi(CZVUiContext& sheet);
void VSwitchGraphicsModeToVector(CZVUiContext& sheet);
void VApplyTextAsBlackRule(CZVUiContext& sheet);
/// The driver's own item for colours is on, and nobody sees it. False where there is none.
bool BForceColorModeForPcl3(CZVUiContext& sheet);
/// Only mailboxes have modes. Whether that changed something.
bool BApplyMailboxModesRule(CZVUiContext& sheet);

/// The feature whose value a switch like "ZVDryTimeOption" lets a person change; nothing for other items.
std::optional<Feature> valueBehind(const OPTITEM& choice);
void VResetDryTimeValues(CZVUiContext& sheet);
/// One whose value is the usual one goes off. Whether it did.
bool BSwitchOffIfDefault(CZVUiContext& sheet, OPTITEM& choice);

// --- between the tree and the settings
/// A choice in the tree that the settings keep as well.
void takeOver(CZVUiContext& sheet, const OPTITEM& chosen);
/// Undoes what was chosen in the tree. Whether that changed an option.
bool BRestoreSavedDocumentOptions(CZVUiContext& sheet);
bool BApplyDocumentTreeToSettings(CZVUiContext& sheet);
void VCopyWorkingLayoutToDevmode(CZVUiContext& sheet);
