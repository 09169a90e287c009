// How drawings lie on the paper of wide printers: with margins or past the edges, and how wide margins are.
#pragma once

#include "preview/preview_settings.h"
#include "rules/ui_context.h"

MarginChoices marginChoicesOf(const CZVUiContext& sheet);

/// With margins, the layout is the one that was chosen before.
void printPastEdges(CZVUiContext& sheet, bool borderless);
void chooseMarginLayout(CZVUiContext& sheet, MarginLayout layout);

/// What a layout or a set of margins is good for: the numbers of texts.
int usageOfLayout(const MarginChoices& choices);
int usageOfMarginSet(const MarginChoices& choices);
