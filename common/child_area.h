// Where windows lie, and moving them.
#pragma once

#include <windows.h>
#include <optional>

/// Where a child lies in its parent's client area; nothing without a child.
std::optional<RECT> childArea(HWND parent, HWND child);
/// Moves and sizes a window without changing its place in the order or copying its picture.
void setWindowBounds(HWND window, int x, int y, int width, int height);
