// Printing to the edges of the paper. The driver has papers of its own for it, each the twin of a bordered
// one as the feature description pairs them.
#pragma once

#include "rules/ui_context.h"

/// The keyword of the selected paper's twin; nothing when it has none.
std::optional<std::u16string> BGetBorderlessCounterpartPaper(const CZVUiContext& sheet);
/// Chooses the twin. False when there is none.
bool BSelectBorderlessCounterpart(CZVUiContext& sheet);

/// What a person sees. The paper decides: borderless is on exactly on a borderless one.
struct BorderlessState {
    bool isOn = false;
    bool canChange = false;
    bool canFit = false;  // the page may be enlarged a little, to leave no white edge
    bool operator==(const BorderlessState&) const = default;
};
BorderlessState borderlessState(const CZVUiContext& sheet);
/// Changes to the twin; off without one, to the paper that the printer was installed with.
void setBorderless(CZVUiContext& sheet, bool on);
/// The driver's features follow the paper, after each choice of one.
void syncBorderlessFeatures(CZVUiContext& sheet);
/// The other way round: something else, as a medium's macro or black ink alone, forbade it.
void followBorderlessFeature(CZVUiContext& sheet);
