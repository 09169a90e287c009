// Starting the maker's other programs: the toolbox, the colour utility, servers that register themselves.
#pragma once

#include <windows.h>
#include <initializer_list>
#include <string>
#include <string_view>

/// These programs take no longer command line. A longer one isn't started at all: cut, it could mean
/// something else.
inline constexpr std::size_t kLongestCommandLine = 511;

/// One argument in double quotes, so that the program gets it as it is, with blanks and quotes of its own.
std::u16string quoted(std::u16string_view argument);
/// Each argument quoted, with blanks between them.
std::u16string commandLineOf(std::initializer_list<std::u16string_view> arguments);

/// Starts a program and doesn't wait for it.
bool launch(std::u16string_view commandLine);

/// Runs a program without a window. False when it can't be started, or hasn't ended after that time.
bool runHidden(std::u16string_view commandLine, DWORD milliseconds);
