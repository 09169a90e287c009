// The maker's colour utility, a program that makes and keeps paper types. It comes with other software.
#pragma once

#include <windows.h>
#include <optional>
#include <string>

/// Its program file; empty when it isn't installed.
std::u16string colourUtility();

/// What starts it to make a new paper for the printer. Nothing when it isn't installed, or for a line that
/// would be too long: then pages offer no new papers.
std::optional<std::u16string> addPaperCommandLine(HANDLE printer);
/// The same for a paper that the user has on all printers.
std::optional<std::u16string> addOwnPaperCommandLine();
