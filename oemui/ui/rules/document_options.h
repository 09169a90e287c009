// The document's options as a whole: noted when the tree of options was built, and carried into the settings.
#pragma once

#include "rules/ui_context.h"

void VCollectDocumentOptions(CZVUiContext& sheet);
void VStoreDocumentItemsInSettings(CZVUiContext& sheet);
