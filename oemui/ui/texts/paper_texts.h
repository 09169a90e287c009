// What a page says about the paper: its size as a text, and its diagonal.
#pragma once

#include "printer/device_lists.h"
#include "private_devmode.h"

/// The settings that decide on which paper a document is printed.
struct PaperChoice {
    const PrivateDevmode& settings;
    const DEVMODEW* publicPart;
    const PaperListCache& papers;

    int printedPaper() const;  // the one to fit to, else the document's
    int documentPaper() const;
};

/// The angle of the printed paper's diagonal in whole degrees; 52 for an unknown paper.
int diagonalAngle(const PaperChoice& choice);

/// By which a document must be made smaller or larger to fill other paper in one direction. Nothing for one
/// without a size.
std::optional<float> ratioToFit(SIZE document, SIZE paper);

/// The document's own paper: "210 × 297 mm".
std::u16string paperSizeText(HMODULE texts, const PaperChoice& choice, bool onWidePrinter);
/// "Printed on: 210 × 297 mm", in the user's language.
std::u16string printedOnText(HMODULE texts, const PaperChoice& choice, bool withMargin);
std::u16string documentSizeText(HMODULE texts, const PaperChoice& choice);
