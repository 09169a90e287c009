// What the settings take from the driver, the printer and the calling program each time that the printing
// preferences open, before a page shows them.
#pragma once

#include "rules/ui_context.h"

/// What becomes of jobs on their way to the printer: whether their pages can be laid out, or only ordered.
void VSetSpoolingMode(CZVUiContext& sheet);

/// Where one list shows sources and media together, the settings keep the source that was meant.
void keepCombinedSource(CZVUiContext& sheet);

/// A program may have changed the DEVMODE's public part alone: its own settings now say the same of the
/// layout.
void takeOverPublicLayout(CZVUiContext& sheet);
/// The copy that the pages edit.
void VLoadWorkingSettings(CZVUiContext& sheet);
/// What nobody chose on this sheet comes from other times and printers: what can't be printed beside the rest
/// gives way. The question at OK is left to the driver, and so is what it can do all the same.
void settleSettings(CZVUiContext& sheet);

/// The driver's numbers and abilities that the pages, the print processor and other programs look for.
void noteDriverFacts(CZVUiContext& sheet);

/// For programs and for the rendering side, while the printer is being set up.
void noteInstallFacts(CZVUiContext& sheet);

/// The driver's items follow the resolution that a program asked for.
void selectAskedResolution(CZVUiContext& sheet);
/// Names that people gave at the printer, and what the driver no longer offers.
void nameDeviceOptions(CZVUiContext& sheet);
/// Beside options with something to adjust, as far as there are dialogs for it.
void attachButtons(CZVUiContext& sheet);
