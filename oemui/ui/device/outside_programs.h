// The maker's programs that pages start.
#pragma once

#include <windows.h>
#include <string_view>

struct CZVUiContext;

/// The program that looks after the printer. False when there is none, and for the one of the services, which
/// answers to nobody.
bool BLaunchToolbox(const CZVUiContext& sheet);
/// Whether the services have such a program.
bool BHasServicesToolboxKey(const CZVUiContext& sheet);

/// Tells the user which command line can't be started.
bool BLaunchProcess(std::u16string_view commandLine);
/// Tells the user when the program can't be started.
bool BLaunchHelperProgram(std::u16string_view commandLine);

/// The same for one that shows its pages in the user's browser: some browsers can't.
bool BLaunchWithBrowserCheck(std::u16string_view commandLine);
