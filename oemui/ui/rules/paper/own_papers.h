// Single pages and covers may have paper of their own, but the document has one size, and both sides of all
// sheets or of none. What doesn't go together gives way to the newest choice, and the person is told.
#pragma once

#include "rules/ui_context.h"

/// After the choice of a type or a source for some pages, of a cover, or of pages that differ.
void fitDocumentToOwnPapers(CZVUiContext& sheet);
/// After the choice of the document's size.
void fitOwnPapersToSize(CZVUiContext& sheet);
/// After the choice of both sides, which nobody can have on some paper.
void fitSidesToOwnPapers(CZVUiContext& sheet);
