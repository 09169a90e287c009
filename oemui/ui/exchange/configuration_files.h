// The files by which an administrator configures printers.
#pragma once

#include <windows.h>
#include <string>

/// What the printer's driver brings, as whole paths; empty where it is missing.
struct ConfigurationFiles {
    std::u16string library;
    std::u16string configuration;   // what the administrator decided
    std::u16string exportTemplate;  // what could be decided
};
ConfigurationFiles configurationFiles(HANDLE printer);

/// The printer's own configuration, by the printer's name: a whole path, empty when it has none.
std::u16string configurationFileOf(const WCHAR* printerName);
bool setConfigurationFile(const WCHAR* printerName, const std::u16string& path);
