// Asks a printer for its setup while it is being set up itself: nothing is registered yet.
#pragma once

#include "device/device_query.h"

struct CZVUiContext;

enum class NewPrinterAnswer {
    NoServer,  // the driver can't ask it
    Silent,
    Answered,  // what it said waits to be taken over
};
/// Lets the maker's installer register the server where that lacks, and notes how the setup became known.
NewPrinterAnswer queryNewPrinter(HANDLE printer, const HelperXmlData* description);

/// When the device's sheet opens for that: takes over what a new printer answers, also about its rolls, or
/// what its status text says. Does nothing for others.
void configureNewPrinter(CZVUiContext& sheet);
