// How drawings lie on the paper of wide printers: with margins or past the edges, and how wide margins are.
#pragma once

#include "preview/preview_settings.h"
#include "rules/ui_context.h"

MarginChoices marginChoicesOf(const CZVUiContext& sheet);

/// With margins, the layout is the one that was chosen before.
void VSetBorderless(CZVUiContext& sheet, bool borderless);
void VSetMarginLayout(CZVUiContext& sheet, MarginLayout layout);

/// What a layout or a set of margins is good for: the numbers of texts.
int IGetLayoutUsage(const MarginChoices& choices);
int IGetMarginSetUsage(const MarginChoices& choices);
