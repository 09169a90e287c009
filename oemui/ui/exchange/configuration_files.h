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
