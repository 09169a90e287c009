// How large pages come out: as they are, brought to other paper, or at a percentage of their size.
#pragma once

#include "rules/ui_context.h"

enum class Resizing { None, OtherPaper, Percentage };
Resizing resizingOf(const PrivateDevmode& settings);
/// What doesn't go with it gives way. A percentage begins at 100.
void chooseResizing(CZVUiContext& sheet, Resizing resizing);
/// Whether pages may go on other paper without being scaled to it.
bool canKeepSize(const CZVUiContext& sheet);
/// Not what is transferred to a disc, nor where the printer gets whole pictures that nobody lays out.
bool canResize(const CZVUiContext& sheet);

// --- other paper

struct OutputPaper {
    std::u16string name;
    int number;  // the device's
};
/// What the printer can take now, and what is chosen.
std::vector<OutputPaper> outputPapers(const CZVUiContext& sheet);
/// The chosen one by the device's number; else the document's own, or what comes next to that.
int outputPaper(const CZVUiContext& sheet);
void chooseOutputPaper(CZVUiContext& sheet, int number);
/// Once the device's papers were read anew: the same one may have another number, or none any more.
void followOutputPaper(CZVUiContext& sheet, const PaperListCache& before);
/// Keeps the name of a size that somebody made, for settings that are read when numbers have moved.
void noteOutputPaper(const CZVUiContext& sheet, PrivateDevmode& settings);

// --- percentages

std::pair<int, int> scaleRange(const CZVUiContext& sheet);
void chooseScale(CZVUiContext& sheet, int percent);
/// At which pages are printed, also on other paper.
int printedScale(const CZVUiContext& sheet);

/// What others read of all this: the factor, and a PostScript driver's own options. Papers may have changed
/// since the choice.
void settleResizing(CZVUiContext& sheet);
