// The list of page exceptions on a page.
#pragma once

#include "rules/page_exceptions.h"
#include "windows/owner_drawn_list.h"

/// Shows the exceptions with their states, and chooses the one with that code. Whether any can't be had now:
/// a sign beside the list tells why. `states` is attached to the list.
bool VRefreshPageExceptionsList(HWND list, OwnerDrawListBox& states, const CZVUiContext& sheet, int code);
/// The code of the chosen entry, of the first one when none is.
int IGetPageExceptionCode(HWND list, const CZVUiContext& sheet);
