// Beside the value that the tree's page shows: why its choices are limited.
#pragma once

#include "rules/ui_context.h"

/// item: whose value it is; null for none.
void showValueSign(const CZVUiContext& sheet, HWND page, const OPTITEM* item);
