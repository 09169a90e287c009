// Where papers and their types are chosen from trees, lists beside them show only what was used lately. The
// settings keep it.
#pragma once

#include "rules/ui_context.h"

/// By the item's standard id: DMPUB_FORMNAME or DMPUB_MEDIATYPE. The description has the tree.
bool isChosenFromTree(const CZVUiContext& sheet, BYTE item);

/// The paper that is chosen now becomes the latest. At first the description names some sizes.
void VUpdateRecentPaperSizes(CZVUiContext& sheet);
/// The same for a type of that name. At first a wide printer offers its first types.
void VRememberMediaType(CZVUiContext& sheet, std::u16string_view name);
/// Both, as they are chosen now.
void rememberPapers(CZVUiContext& sheet);

/// Places of the options that a list beside the tree shows; the one that is chosen is always among them.
std::vector<LONG> recentPaperSizes(const CZVUiContext& sheet);
std::vector<LONG> recentMediaTypes(const CZVUiContext& sheet);
