// Papers and their types as trees: in the groups of the feature description, under the names that the driver
// gives them. An item's value is its option's place, counted from 1; headings have 0.
#pragma once

#include "rules/ui_context.h"

void fillPaperSizeTree(HWND tree, const CZVUiContext& sheet);
void fillMediaTypeTree(HWND tree, const CZVUiContext& sheet);
