// What a page offers for the margins of wide paper: the dialog for the whole layout, or a box for larger
// ones.
#pragma once

#include "rules/ui_context.h"

enum class MarginChoice { None, Layout, Extended };
/// The feature description knows which papers have which.
MarginChoice marginChoice(const CZVUiContext& sheet);
/// After the choice of another paper: what nobody could see or change there goes.
void dropMarginsNotOffered(CZVUiContext& sheet);
