// What the rules do to the window around the pages.
#pragma once

#include "rules/ui_context.h"

/// Whether a program drives the sheet. It closes itself then, as soon as a page is active.
bool BShowInstallNotice(const CZVUiContext& sheet, HWND page, bool isActive);
void VAppendVersionToTitle(const CZVUiContext& sheet, HWND page);
