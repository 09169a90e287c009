// The plug-in's own group in the document's tree, "Layout Options": it shows orientation and page order in
// the place of the driver's items, which follow it. Pages and shortcuts look for them by their identifiers.
#pragma once

#include "rules/ui_context.h"

/// With their heading.
inline constexpr DWORD kLayoutItems = 3;
/// Fills the room that the core made for them. The record of the help file lives as long as the tree.
void BBuildLayoutItems(CZVUiContext& sheet, OIEXT& help);

/// Each choice is shown once: by the plug-in's item, or on a page. Also after rules changed the driver's.
void followLayoutItems(CZVUiContext& sheet);
