// The document's options as a whole: noted to see later what changed, and carried into the settings.
#pragma once

#include "rules/ui_context.h"

/// The selection, together with the box beside it: collating is one beside the copies. Papers go by their
/// names, since those that people add and remove move the others.
ChoiceMark choiceOf(const OPTITEM& item);
/// Notes all choices as they are now, when the sheet opens and at each apply.
void VCollectDocumentOptions(CZVUiContext& sheet);
bool hasChanged(const CZVUiContext& sheet, const OPTITEM& item);
/// For a feature that belonged to another choice, which was taken back: nothing is left to apply.
void takeBack(CZVUiContext& sheet, Feature feature);
void VStoreDocumentItemsInSettings(CZVUiContext& sheet);
/// For programs that look for a quality in the settings, where the driver reports it.
void noteReportedQuality(CZVUiContext& sheet);
