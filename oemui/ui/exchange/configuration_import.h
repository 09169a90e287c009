// An administrator's configuration that comes with the driver is copied to the data of each new printer,
// where the options are told to take it over.
#pragma once

#include <windows.h>

/// Renewed says that the driver of an existing printer was replaced. False when the driver brings none, or
/// not the library to read it.
bool importConfiguration(const WCHAR* printerName, bool renewed);

/// Runs the printer's sheets once, so that all rules see its first settings, and keeps what comes out as the
/// default for everybody. Until then "InstallationComplete" is 1 in the printer's data; document events and
/// conversions wait for 0.
bool completeInstallation(const WCHAR* printerName);
