// Which controls a dialog has, asked of its template before there is a window.
#pragma once

#include <windows.h>
#include <vector>

/// Empty when the library has no such template, or one that can't be read.
std::vector<int> controlsOf(HMODULE library, int dialogTemplate);
