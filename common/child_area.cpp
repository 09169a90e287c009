/*
 * Finds a child window's place in its parent's coordinates, and moves windows.
 */
#include "child_area.h"

#include <utility>

std::optional<RECT> childArea(HWND parent, HWND child) {
    RECT area;
    if (!child || !GetWindowRect(child, &area)) return {};
    // GetWindowRect answers in screen coordinates, which the null source window stands for.
    MapWindowPoints(nullptr, parent, reinterpret_cast<POINT*>(&area), 2);
    // In a mirrored parent the corners change sides.
    if (area.left > area.right) std::swap(area.left, area.right);
    return area;
}

void setWindowBounds(HWND window, int x, int y, int width, int height) {
    SetWindowPos(window, nullptr, x, y, width, height, SWP_NOZORDER | SWP_NOCOPYBITS);
}
