// How the colours of a document become those of the printer: which colours it means, and who matches them.
#pragma once

#include "rules/ui_context.h"

/// After another colour space was chosen. What it has no room for becomes colour again; an administrator's
/// grayscale stays, and the space gives way.
void followColourSpace(CZVUiContext& sheet);
/// Whether pictures are printed as they come: nobody corrects them then.
bool keepsPictures(const CZVUiContext& sheet);
/// Only a printer that imitates another one is told which.
bool imitatesPrinter(const CZVUiContext& sheet);

// --- wide printers: the program matches the colours, or the printer does
bool isMatchedByProgram(const CZVUiContext& sheet);
void followColourManager(CZVUiContext& sheet);
/// Those that the printer was set up with, once nobody chooses them any more.
void useInstalledProfiles(CZVUiContext& sheet);
bool canKeepBlackPoint(const CZVUiContext& sheet);
void followIntent(CZVUiContext& sheet);

// --- when the sheet is applied, or saved as a shortcut
/// For the system's own matching of colours, where the space or the intent changed.
void storeColourMatching(CZVUiContext& sheet);
/// Whether that feature of the driver says just what follows from them, and so isn't a choice of its own.
bool followsColourMatching(const CZVUiContext& sheet, std::u16string_view feature);
